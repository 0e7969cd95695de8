namespace Orvane.Engine.Tests;

/// <summary>Tests colliders, rays, touches of 3D objects, and falling bodies.</summary>
public sealed class PhysicsTests : IDisposable
{
    // A ball of radius 0.5, an upright capsule from y = -2 to y = 2, and a cube from -1 to 1.
    private const string Sphere = "<SphereCollider Radius='0.5'/>";
    private const string Capsule = "<CapsuleCollider Radius='0.5' Height='4'/>";
    private const string Cube = "<BoxCollider Size='2 2 2'/>";

    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void Two_balls_touch_if_their_distance_is_smaller_than_both_radii_together()
    {
        // Each ball has a radius of half a metre.
        Assert.True(AreTouching(Sphere, Sphere, "position='0.99 0 0'"));

        // This distance is 1.02 metres, although it is less than 1 metre along each axis.
        Assert.False(AreTouching(Sphere, Sphere, "position='0.72 0.72 0'"));
    }

    [Fact]
    public void A_ball_grows_in_all_directions_with_the_largest_scale_of_its_object()
    {
        // The radii are 0.5 and 1.5 metres.
        Assert.True(AreTouching(Sphere, Sphere, "position='1.9 0 0' scale='1 3 1'"));
    }

    [Fact]
    public void The_ends_of_a_capsule_are_round()
    {
        // The capsule is upright, and its upper end is at y = 2. This ball reaches down to y = 1.95.
        Assert.True(AreTouching(Capsule, Sphere, "position='0 2.45 0'"));

        // This ball reaches further down, but beside the middle. There, it would only touch a flat end.
        Assert.False(AreTouching(Capsule, Sphere, "position='0.8 2.3 0'"));
    }

    /// <summary>
    /// Capsules are round, with a radius of half a metre. They touch if their middle lines are less than 1 metre apart.
    /// </summary>
    [Fact]
    public void Two_capsules_can_touch_at_any_angle()
    {
        // The first capsule is upright. This one lies 0.95 metres behind it.
        Assert.True(AreTouching(Capsule, Capsule, "position='1 1 0.95' rotation='0 0 90'"));

        // This one is also upright, but higher, and 0.9 metres beside the first one.
        Assert.True(AreTouching(Capsule, Capsule, "position='0.9 3 0'"));

        // This one leans over the upper end of the first one. Their middle lines are 1.3 metres apart.
        Assert.False(AreTouching(Capsule, Capsule, "position='1.2 2.2 0' rotation='0 0 45'"));
    }

    [Fact]
    public void A_ball_touches_the_edge_of_a_cube_only_if_its_round_surface_reaches_it()
    {
        // The edge is at x = 1 and y = 1, and the ball has a radius of half a metre. Its centre is 0.42 metres away.
        Assert.True(AreTouching(Cube, Sphere, "position='1.3 1.3 0'"));

        // This one is 0.57 metres away, although it is less than half a metre along each axis.
        Assert.False(AreTouching(Cube, Sphere, "position='1.4 1.4 0'"));
    }

    [Fact]
    public void A_capsule_can_lean_against_the_edge_of_a_cube()
    {
        // The capsule has a radius of half a metre. Its middle line is 0.42 metres from the edge.
        Assert.True(AreTouching(Cube, Capsule, "position='1.8 0.8 0' rotation='0 0 45'"));

        // This capsule is a little further away: 0.57 metres.
        Assert.False(AreTouching(Cube, Capsule, "position='1.9 0.9 0' rotation='0 0 45'"));
    }

    /// <summary>Seen from above, the cube has a corner where it had a side before, and the other way round.</summary>
    [Fact]
    public void A_cube_that_is_turned_by_45_degrees_reaches_further_to_the_sides_but_less_far_diagonally()
    {
        // The cubes have sides of 2 metres, so they would not touch here without the rotation.
        Assert.True(AreTouching(Cube, Cube, "position='2.3 0 0' rotation='0 45 0'"));

        // Here, they would touch without the rotation.
        Assert.False(AreTouching(Cube, Cube, "position='1.8 0 1.8' rotation='0 45 0'"));
    }

    [Fact]
    public void A_long_thin_box_touches_the_edge_of_a_cube_with_its_end()
    {
        // The scale turns the second cube into a thin box of 6 metres, which points at the edge of the first one.
        // Without the scale, it would be too far away.
        Assert.True(AreTouching(Cube, Cube, "position='2.5 0 2.5' rotation='0 45 0' scale='0.1 1 3'"));
    }

    [Fact]
    public void Both_colliders_are_told_when_they_touch_stay_in_contact_and_separate()
    {
        // Both balls are at the same place for three steps of the physics.
        var hero = AddBall("hero");
        var door = AddBall("door");
        StepPhysics(3);

        // Now the door is far away.
        door.Owner.Position = new Vector3(5, 0, 0);
        StepPhysics(2);

        Assert.Equal("enter door, stay door, stay door, exit door", hero.Events);
        Assert.Equal("enter hero, stay hero, stay hero, exit hero", door.Events);
    }

    /// <summary>Each attack switches the weapon on, and must be able to hit the same enemy again.</summary>
    [Fact]
    public void A_weapon_that_is_switched_off_and_on_again_hits_again()
    {
        // The weapon is inside the enemy, so it hits at once.
        var enemy = AddBall("enemy");
        var weapon = AddBall("weapon").Owner.Get<Collider>()!;
        StepPhysics();

        // This happens between two steps of the physics.
        weapon.Enabled = false;
        weapon.Enabled = true;
        StepPhysics();

        Assert.Equal("enter weapon, exit weapon, enter weapon", enemy.Events);
    }

    [Fact]
    public void A_missile_that_switches_itself_off_at_its_first_hit_touches_no_second_target()
    {
        var missile = AddBall("missile", x: 0);
        missile.OnEnter = () => missile.Owner.Get<Collider>()!.Enabled = false;
        // The missile touches both targets at the same time.
        var first = AddBall("first", x: -0.9f);
        var second = AddBall("second", x: 0.9f);

        StepPhysics(3);

        Assert.Equal("enter first, exit first", missile.Events);
        Assert.Equal("enter missile, exit missile", first.Events);
        Assert.Equal("", second.Events);
    }

    [Fact]
    public void If_one_collider_fails_during_a_contact_the_other_one_is_still_told()
    {
        var broken = AddBall("broken");
        // This ball throws an exception when it touches another one.
        broken.OnEnter = () => throw new InvalidOperationException();
        var other = AddBall("other");

        game.ExpectError("OnContactEnter of ContactLog");
        StepPhysics();

        Assert.Equal("enter broken", other.Events);
    }

    [Fact]
    public void A_ray_hits_the_nearest_object_in_front_of_it()
    {
        game.CreateFromLayout($"<object name='further' position='0 0 9'>{Sphere}</object>");
        game.CreateFromLayout($"<object name='nearest' position='0 0 5'>{Sphere}</object>");
        game.CreateFromLayout($"<object name='behind' position='0 0 -5'>{Sphere}</object>");

        var ray = new Ray(Vector3.Zero, Vector3.UnitZ);
        Assert.True(Physics.Raycast(ray, within: 20, out var hit));

        Assert.Equal("nearest", hit.Collider.Owner.Name);
    }

    [Theory]
    // The centre of the shape is 5 metres away. The ball has a radius of half a metre, and the cube sides of 2 metres.
    [InlineData(Sphere, 0, 0.5f)]
    [InlineData(Cube, 0.9f, 1)]
    // The upright capsule has the same radius as the ball. Near its round upper end, only 0.3 metres of it are left.
    [InlineData(Capsule, 1, 0.5f)]
    [InlineData(Capsule, 1.9f, 0.3f)]
    public void A_ray_stops_at_the_surface_of_a_shape(string shape, float rayHeight, float fromCentreToSurface)
    {
        game.CreateFromLayout($"<object position='0 0 5'>{shape}</object>");

        var ray = new Ray(new Vector3(0, rayHeight, 0), Vector3.UnitZ);
        Assert.True(Physics.Raycast(ray, within: 20, out var hit));

        Assert.Equal(5 - fromCentreToSurface, hit.Distance, 0.001f);
    }

    [Theory]
    // The top of the cube is at a height of 1 metre, and that of the capsule at 2 metres.
    [InlineData(Cube, 1.1f)]
    [InlineData(Capsule, 2.1f)]
    public void A_ray_that_passes_above_a_shape_hits_nothing(string shape, float rayHeight)
    {
        game.CreateFromLayout($"<object position='0 0 5'>{shape}</object>");

        var ray = new Ray(new Vector3(0, rayHeight, 0), Vector3.UnitZ);

        Assert.False(Physics.Raycast(ray, within: 20, out _));
    }

    /// <summary>Otherwise, players with a narrow window would see less of a fight.</summary>
    [Fact]
    public void A_camera_always_shows_a_minimum_width_however_narrow_its_part_of_the_window_is()
    {
        // The minimum width belongs to an aspect ratio of 1.6. The whole window has 1.78, and its parts have less.
        float wide = GetVisibleWidth(shareOfWindow: 1);
        float narrow = GetVisibleWidth(shareOfWindow: 0.5f);
        float narrowest = GetVisibleWidth(shareOfWindow: 0.2f);

        Assert.True(wide > narrow);
        Assert.Equal(narrow, narrowest, precision: 4);

        float GetVisibleWidth(float shareOfWindow) =>
            game.CreateFromLayout($"<camera leastAspect='1.6' viewport='0 0 {shareOfWindow} 1'/>")
                .Get<Camera>()!
                .HalfSizeAtOneMetre.X;
    }

    [Fact]
    public void A_touch_reaches_what_is_visible_there_even_if_the_camera_fills_only_half_of_the_window()
    {
        // The camera draws only into the right half of the window.
        var camera = game.CreateFromLayout("<camera position='3 4 -9' lookAt='0 0 0' viewport='0.5 0 0.5 1'/>")
            .Get<Camera>()!;
        var target = AddBall("target", x: 1.5f);

        // The target appears near the right edge. Points in the window go from 0 at the left to 1 at the right.
        var pointInWindow = camera.WorldToViewport(target.Owner.Position).AsVector2();
        Assert.InRange(pointInWindow.X, 0.8f, 0.95f);

        game.TapAt(Screen.FromViewport(pointInWindow));

        Assert.Equal("touched", target.Events);
    }

    [Fact]
    public void A_touch_goes_through_objects_on_a_layer_that_the_camera_does_not_show()
    {
        game.CreateFromLayout("<camera position='0 0 -9' layers='Default'/>");
        var target = AddBall("target");
        // This ball is between the camera and the target, but on another layer.
        var invisible = AddBall("invisible");
        invisible.Owner.Position = new Vector3(0, 0, -3);
        invisible.Owner.Layer = "DefaultEX";

        // This is the middle of the window.
        game.TapAt(Vector2.Zero);

        Assert.Equal("touched", target.Events);
        Assert.Equal("", invisible.Events);
    }

    /// <summary>Colliders are invisible, so players do not know that one is in front of the button.</summary>
    [Fact]
    public void A_3D_button_can_be_clicked_through_other_colliders()
    {
        var chair = MakeChairBehindCollider(widgetInFront: "");

        game.TapAt(Vector2.Zero);

        Assert.False(chair.Active);
    }

    [Fact]
    public void A_3D_button_cannot_be_clicked_through_a_widget()
    {
        // Clicks go through the collider, but not through the veil, which covers the whole screen.
        var chair = MakeChairBehindCollider(widgetInFront: "<ui><veil /></ui>");

        game.TapAt(Vector2.Zero);

        Assert.True(chair.Active);
    }

    [Fact]
    public void A_body_falls_until_it_lies_on_walkable_ground()
    {
        // This triangle is at a height of 1 metre.
        game.CreateFromLayout("<object><NavSurface Polygons='-1 1 -1, 1 1 -1, 0 1 1'/></object>");
        var cube = AddFallingCube();

        StepPhysics(100);

        // The cube has sides of one metre, so its centre is half a metre above the ground.
        Near.Equal(new Vector3(0, 1 + 0.5f, 0), cube.Position, within: 0.05f);
    }

    [Fact]
    public void A_body_falls_until_it_lies_on_a_solid_collider()
    {
        // The upper side of this collider is at a height of 2 metres.
        game.CreateFromLayout("<object><BoxCollider IsTrigger='false' Size='4 4 4'/></object>");
        var cube = AddFallingCube();

        StepPhysics(100);

        // The cube has sides of one metre, so its centre is half a metre higher.
        Near.Equal(new Vector3(0, 2 + 0.5f, 0), cube.Position, within: 0.05f);
    }

    [Fact]
    public void A_body_falls_past_ground_that_is_not_below_it()
    {
        // The ground begins one metre beside the middle of the cube.
        game.CreateFromLayout("<object><NavSurface Polygons='1 0 -1, 3 0 -1, 2 0 1'/></object>");
        var cube = AddFallingCube();

        StepPhysics(100);

        Assert.True(cube.Position.Y < -1, "The cube has not fallen past the ground");
    }

    [Fact]
    public void A_body_falls_through_a_trigger()
    {
        game.CreateFromLayout("<object><BoxCollider IsTrigger='true'/></object>");
        var cube = AddFallingCube();

        StepPhysics(100);

        Assert.True(cube.Position.Y < -1, "The cube has not fallen through the trigger");
    }

    [Fact]
    public void A_body_falls_with_the_acceleration_of_gravity()
    {
        var cube = AddFallingCube();
        float startHeight = cube.Position.Y;

        const float Seconds = 2;
        StepPhysics((int)(Seconds / Time.FixedDelta));

        // The formula of the free fall: half the acceleration, times the square of the time.
        float expectedFall = 9.81f / 2 * Seconds * Seconds;
        Assert.Equal(startHeight - expectedFall, cube.Position.Y, 0.3f);
    }

    [Fact]
    public void A_body_with_a_fixed_height_does_not_fall()
    {
        var body = game.CreateFromLayout(
            "<object position='0 5 0'><RigidBody Constraints='PositionY'/><BoxCollider/></object>"
        );

        // In this time, it would fall through many metres.
        StepPhysics(100);

        Assert.Equal(5, body.Position.Y, 0.05f);
    }

    private static ContactLog AddBall(string name, float x = 0)
    {
        var ball = new SceneObject(name) { Position = new Vector3(x, 0, 0) };
        ball.Add<SphereCollider>();
        return ball.Add<ContactLog>();
    }

    /// <summary>
    /// Returns whether two shapes touch. The first one is at the origin, and the second one has this position, rotation
    /// and scale.
    /// </summary>
    private bool AreTouching(string firstShape, string secondShape, string placementOfSecond)
    {
        var first = game.CreateFromLayout($"<object>{firstShape}</object>");
        var second = game.CreateFromLayout($"<object name='second' {placementOfSecond}>{secondShape}</object>");
        var log = first.Add<ContactLog>();
        StepPhysics();
        string events = log.Events;

        first.DestroyNow();
        second.DestroyNow();
        return events == "enter second";
    }

    /// <summary>Adds a cube with sides of one metre, at a height of 5 metres.</summary>
    private SceneObject AddFallingCube() =>
        game.CreateFromLayout("<object position='0 5 0'><RigidBody/><BoxCollider/></object>");

    /// <summary>
    /// Returns a chair in the middle of the screen, behind a collider and this widget. A click makes it disappear.
    /// </summary>
    private SceneObject MakeChairBehindCollider(string widgetInFront)
    {
        var scene = game.CreateFromLayout(
            $"""
            <object>
              <camera position="0 0 -9" />
              <object position="0 0 -3"><BoxCollider /></object>
              <object id="chair"><BoxCollider /><Button Clicked="#chair.SetActive(false)" /></object>
              {widgetInFront}
            </object>
            """
        );
        game.Step();
        return scene.FindChild("chair")!;
    }

    /// <summary>Runs frames that are just long enough for one step of the physics each.</summary>
    private void StepPhysics(int steps = 1) => game.Step(steps, Time.FixedDelta + 1e-6f);

    /// <summary>Records what the hooks for contacts and touches are told.</summary>
    private sealed class ContactLog : Component
    {
        private readonly List<string> entries = [];

        public Action? OnEnter { get; set; }

        public string Events => string.Join(", ", entries);

        protected override void OnContactEnter(Collider other)
        {
            entries.Add($"enter {other.Owner.Name}");
            OnEnter?.Invoke();
        }

        protected override void OnContactStay(Collider other) => entries.Add($"stay {other.Owner.Name}");

        protected override void OnContactExit(Collider other) => entries.Add($"exit {other.Owner.Name}");

        protected override void OnTouched() => entries.Add("touched");
    }
}
