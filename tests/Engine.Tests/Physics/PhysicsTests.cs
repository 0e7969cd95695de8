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

    /// <summary>
    /// The first shape is at the origin. The second one is moved and turned, so that it just touches the first or just
    /// misses it. A ball has a radius of 0.5 metres, a capsule also has a height of 4, and a cube has sides of 2
    /// metres.
    /// </summary>
    [Theory]
    // Two balls touch up to a distance of 1 metre. The second distance is 1.02 metres, although it is less than 1 metre
    // along each axis.
    [InlineData(Sphere, Sphere, "position='0.99 0 0'", true)]
    [InlineData(Sphere, Sphere, "position='0.72 0.72 0'", false)]
    // A ball grows in all directions with the largest scale of its object.
    [InlineData(Sphere, Sphere, "position='1.9 0 0' scale='1 3 1'", true)]
    // The ends of a capsule are round. So it touches a ball above it, but not one that is beside its upper end.
    [InlineData(Capsule, Sphere, "position='0 2.45 0'", true)]
    [InlineData(Capsule, Sphere, "position='0.8 2.3 0'", false)]
    // The second capsule lies behind the first, leans against the air beside its upper end, or stands higher beside it.
    [InlineData(Capsule, Capsule, "position='1 1 0.95' rotation='0 0 90'", true)]
    [InlineData(Capsule, Capsule, "position='1.2 2.2 0' rotation='0 0 45'", false)]
    [InlineData(Capsule, Capsule, "position='0.9 3 0'", true)]
    // Something round comes close to an edge of a cube.
    [InlineData(Cube, Sphere, "position='1.3 1.3 0'", true)]
    [InlineData(Cube, Sphere, "position='1.4 1.4 0'", false)]
    [InlineData(Cube, Capsule, "position='1.8 0.8 0' rotation='0 0 45'", true)]
    [InlineData(Cube, Capsule, "position='1.9 0.9 0' rotation='0 0 45'", false)]
    // A cube that is turned by 45 degrees reaches further along the axes, but less far along the diagonal.
    [InlineData(Cube, Cube, "position='2.3 0 0' rotation='0 45 0'", true)]
    [InlineData(Cube, Cube, "position='1.8 0 1.8' rotation='0 45 0'", false)]
    // A long and thin box points at the edge of the cube.
    [InlineData(Cube, Cube, "position='2.5 0 2.5' rotation='0 45 0' scale='0.1 1 3'", true)]
    public void Colliders_touch_only_if_their_exact_shapes_overlap(
        string firstShape,
        string secondShape,
        string placementOfSecond,
        bool isContactExpected
    )
    {
        var first = game.Make($"<object>{firstShape}</object>").Add<ContactLog>();
        game.Make($"<object name='second' {placementOfSecond}>{secondShape}</object>");

        StepPhysics();

        Assert.Equal(isContactExpected ? "enter second" : "", first.Text);
    }

    [Fact]
    public void Both_colliders_are_told_when_they_touch_stay_in_contact_and_separate()
    {
        var hero = AddBall("hero");
        var door = AddBall("door");

        // At first, both are at the same place. Then the door moves away.
        StepPhysics(3);
        door.Owner.Position = new Vector3(5, 0, 0);
        StepPhysics(2);

        Assert.Equal("enter door, stay door, stay door, exit door", hero.Text);
        Assert.Equal("enter hero, stay hero, stay hero, exit hero", door.Text);
    }

    [Fact]
    public void A_weapon_that_is_switched_off_and_on_again_hits_again()
    {
        var body = AddBall("body");
        var weapon = AddBall("weapon").Owner.Get<Collider>()!;
        // The weapon is inside the body, so it hits at once.
        StepPhysics();

        // This happens between two steps of the physics.
        weapon.Enabled = false;
        weapon.Enabled = true;
        StepPhysics();

        Assert.Equal("enter weapon, exit weapon, enter weapon", body.Text);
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

        Assert.Equal("enter first, exit first", missile.Text);
        Assert.Equal("enter missile, exit missile", first.Text);
        Assert.Equal("", second.Text);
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

        Assert.Equal("enter broken", other.Text);
    }

    [Theory]
    // The centre of the nearest shape is 5 metres away. The ball has a radius of 0.5 metres, and the cube sides of 2.
    [InlineData(Sphere, 0, 4.5f)]
    [InlineData(Cube, 0.9f, 4)]
    // The side of the capsule, and its round end, which is further away.
    [InlineData(Capsule, 1, 4.5f)]
    [InlineData(Capsule, 1.9f, 4.7f)]
    public void A_ray_stops_at_the_nearest_surface_in_front_of_it(string shape, float rayHeight, float expectedDistance)
    {
        game.Make($"<object position='0 0 9'>{shape}</object>");
        game.Make($"<object name='nearest' position='0 0 5'>{shape}</object>");
        game.Make($"<object name='behind' position='0 0 -5'>{shape}</object>");

        var ray = new Ray(new Vector3(0, rayHeight, 0), Vector3.UnitZ);
        Assert.True(Physics.Raycast(ray, within: 20, out var hit));

        Assert.Equal("nearest", hit.Collider.Owner.Name);
        Assert.Equal(expectedDistance, hit.Distance, 0.001f);
    }

    [Theory]
    // The top of the cube is at a height of 1 metre, and that of the capsule at 2 metres.
    [InlineData(Cube, 1.1f)]
    [InlineData(Capsule, 2.1f)]
    public void A_ray_that_passes_above_a_shape_hits_nothing(string shape, float rayHeight)
    {
        game.Make($"<object position='0 0 5'>{shape}</object>");

        var ray = new Ray(new Vector3(0, rayHeight, 0), Vector3.UnitZ);

        Assert.False(Physics.Raycast(ray, within: 20, out _));
    }

    /// <summary>Otherwise, players with a narrow window would see less of a fight.</summary>
    [Fact]
    public void A_camera_shows_the_same_width_in_every_view_that_is_narrower_than_its_minimum_aspect_ratio()
    {
        // The cameras use the whole window, its left half, and its left fifth. Only the whole window is wide enough for
        // the minimum, 1.6.
        float wide = WidthOfView(viewport: "0 0 1 1");
        float narrow = WidthOfView(viewport: "0 0 0.5 1");
        float narrowest = WidthOfView(viewport: "0 0 0.2 1");

        Assert.True(wide > narrow);
        Assert.Equal(narrow, narrowest, precision: 4);

        float WidthOfView(string viewport) =>
            game.Make($"<camera position='0 0 -9' leastAspect='1.6' viewport='{viewport}'/>")
                .Get<Camera>()!
                .HalfSizeAtOneMetre.X;
    }

    [Fact]
    public void A_touch_reaches_what_the_camera_shows_at_this_point()
    {
        // The camera draws only into the right half of the window, and does not show the layer "DefaultEX".
        var camera = game.Make("<camera position='3 4 -9' lookAt='0 0 0' layers='Default' viewport='0.5 0 0.5 1'/>")
            .Get<Camera>()!;
        var target = AddBall("target", x: 1.5f);
        var invisible = AddBall("invisible");
        invisible.Owner.Layer = "DefaultEX";
        // This ball is between the camera and the target.
        invisible.Owner.Position = (target.Owner.Position + camera.Owner.Position) / 2;

        // The target appears near the right edge of the window, because the left half shows nothing.
        var point = camera.WorldToViewport(target.Owner.Position).AsVector2();
        Assert.InRange(point.X, 0.8f, 0.95f);
        game.TapAt(Screen.FromViewport(point));

        Assert.Equal("touched", target.Text);
        Assert.Equal("", invisible.Text);
    }

    [Fact]
    public void A_3D_button_can_be_clicked_through_other_colliders()
    {
        var chair = MakeChairThatDisappearsWhenClicked(widgetInFront: "");

        // There is a collider between the camera and the chair.
        game.TapAt(Vector2.Zero);

        Assert.False(chair.Active);
    }

    [Fact]
    public void A_3D_button_cannot_be_clicked_through_a_widget()
    {
        var chair = MakeChairThatDisappearsWhenClicked(widgetInFront: "<ui><veil /></ui>");

        // The veil covers the whole screen.
        game.TapAt(Vector2.Zero);

        Assert.True(chair.Active);
    }

    [Theory]
    // One ground is 1 metre high, and the other 2. The body is a cube with sides of one metre, so its centre is half a
    // metre higher.
    [InlineData("<NavSurface Polygons='-1 1 -1, 1 1 -1, 0 1 1'/>", 1.5f)]
    [InlineData("<BoxCollider IsTrigger='false' Size='4 4 4'/>", 2.5f)]
    public void A_body_falls_until_it_lies_on_walkable_ground_or_on_a_solid_collider(
        string ground,
        float expectedHeight
    )
    {
        game.Make($"<object>{ground}</object>");
        var body = game.Make("<object position='0 5 0'><RigidBody/><BoxCollider/></object>");

        StepPhysics(100);

        Near.Equal(new Vector3(0, expectedHeight, 0), body.Position, within: 0.05f);
    }

    [Fact]
    public void A_body_falls_past_ground_that_is_not_below_it_and_through_triggers()
    {
        // The ground begins one metre beside the middle of the body, and the collider is only a trigger.
        game.Make("<object><NavSurface Polygons='1 1 -1, 3 1 -1, 2 1 1'/><BoxCollider/></object>");
        var body = game.Make("<object position='0 5 0'><RigidBody/><BoxCollider/></object>");

        const float Seconds = 2;
        StepPhysics((int)(Seconds / Time.FixedDelta));

        // The formula of the free fall: half the acceleration, times the square of the time.
        float expectedFall = 9.81f / 2 * Seconds * Seconds;
        Assert.Equal(5 - expectedFall, body.Position.Y, 0.3f);
    }

    [Fact]
    public void A_body_with_a_fixed_height_does_not_fall()
    {
        var body = game.Make("<object position='0 5 0'><RigidBody Constraints='PositionY'/><BoxCollider/></object>");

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

    /// <summary>Returns a chair in the middle of the screen, behind a collider and this widget.</summary>
    private SceneObject MakeChairThatDisappearsWhenClicked(string widgetInFront)
    {
        var scene = game.Make(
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

        public string Text => string.Join(", ", entries);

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
