namespace Orvane.Engine.Tests;

public sealed class PhysicsTests : IDisposable
{
    private const string Sphere = "<SphereCollider Radius='0.5'/>";
    private const string Capsule = "<CapsuleCollider Radius='0.5' Height='4'/>";
    private const string Box = "<BoxCollider Size='2 2 2'/>";

    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(Sphere, Sphere, "position='0.99 0 0'", true)]
    [InlineData(Sphere, Sphere, "position='0.72 0.72 0'", false)]
    [InlineData(Sphere, Sphere, "position='1.9 0 0' scale='1 3 1'", true)]
    [InlineData(Capsule, Sphere, "position='0 2.45 0'", true)]
    [InlineData(Capsule, Sphere, "position='0.8 2.3 0'", false)]
    [InlineData(Capsule, Capsule, "position='1 1 0.95' rotation='0 0 90'", true)]
    [InlineData(Capsule, Capsule, "position='1.2 2.2 0' rotation='0 0 45'", false)]
    [InlineData(Capsule, Capsule, "position='0.9 3 0'", true)]
    [InlineData(Box, Sphere, "position='1.3 1.3 0'", true)]
    [InlineData(Box, Sphere, "position='1.4 1.4 0'", false)]
    [InlineData(Box, Capsule, "position='1.8 0.8 0' rotation='0 0 45'", true)]
    [InlineData(Box, Capsule, "position='1.9 0.9 0' rotation='0 0 45'", false)]
    [InlineData(Box, Box, "position='2.3 0 0' rotation='0 45 0'", true)]
    [InlineData(Box, Box, "position='1.8 0 1.8' rotation='0 45 0'", false)]
    [InlineData(Box, Box, "position='2.5 0 2.5' rotation='0 45 0' scale='0.1 1 3'", true)]
    public void Colliders_touch_by_their_exact_shape(string first, string second, string placement, bool touch)
    {
        var witness = game.Make($"<object>{first}</object>").Add<Witness>();
        game.Make($"<object name='b' {placement}>{second}</object>");
        Step();
        Assert.Equal(touch ? "enter b" : "", witness.Heard);
    }

    [Fact]
    public void Both_colliders_are_notified_of_entering_staying_and_leaving()
    {
        var (a, b) = (Ball("a"), Ball("b"));
        Step(3);
        b.Owner.Position = new Vector3(5, 0, 0);
        Step(2);
        Assert.Equal(("enter b, stay b, stay b, exit b", "enter a, stay a, stay a, exit a"), (a.Heard, b.Heard));
    }

    [Fact]
    public void A_weapon_switched_off_and_on_between_two_steps_hits_again()
    {
        var (body, weapon) = (Ball("body"), Ball("weapon").Owner.Get<Collider>()!);
        Step();
        weapon.Enabled = false;
        weapon.Enabled = true;
        Step();
        Assert.Equal("enter weapon, exit weapon, enter weapon", body.Heard);
    }

    [Fact]
    public void A_missile_that_ends_on_its_first_hit_touches_no_other_collider()
    {
        var missile = Ball("missile", 0);
        missile.OnEnter = () => missile.Owner.Get<Collider>()!.Enabled = false;
        var (left, right) = (Ball("left", -0.9f), Ball("right", 0.9f));
        Step(3);
        Assert.Equal("enter left, exit left", missile.Heard);
        Assert.Equal("", right.Heard);
        Assert.Equal("enter missile, exit missile", left.Heard);
    }

    [Fact]
    public void A_failing_contact_hook_is_logged_and_the_other_collider_is_still_notified()
    {
        game.ExpectError("OnContactEnter of Witness");
        Ball("a").OnEnter = () => throw new InvalidOperationException();
        var b = Ball("b");
        Step();
        Assert.Equal("enter a", b.Heard);
    }

    [Theory]
    [InlineData(Sphere, 0, 4.5f)]
    [InlineData(Capsule, 1, 4.5f)]
    [InlineData(Capsule, 1.9f, 4.7f)]
    [InlineData(Capsule, 2.1f, null)]
    [InlineData(Box, 0.9f, 4f)]
    [InlineData(Box, 1.1f, null)]
    public void A_ray_stops_at_the_nearest_surface(string shape, float height, float? distance)
    {
        game.Make($"<object position='0 0 9'>{shape}</object>");
        game.Make($"<object position='0 0 5'>{shape}</object>");
        game.Make($"<object position='0 0 -5'>{shape}</object>");
        Assert.Equal(distance != null, Physics.Raycast(new Ray(new(0, height, 0), Vector3.UnitZ), 20, out var hit));
        Assert.Equal(distance ?? 0, hit.Distance, 0.001f);
    }

    [Fact]
    public void A_view_narrower_than_the_minimum_aspect_ratio_loses_nothing_at_the_sides()
    {
        float SeenAt(string width) =>
            game.Make($"<camera position='0 0 -9' leastAspect='1.6' viewport='0 0 {width} 1'/>")
                .Get<Camera>()!
                .HalfSizeAtOneMetre.X;

        Assert.Equal(SeenAt("0.5"), SeenAt("0.2"), 4);
        Assert.True(SeenAt("1") > SeenAt("0.5"));
    }

    [Fact]
    public void A_touch_reaches_what_the_camera_shows_at_that_point()
    {
        var camera = game.Make("<camera position='3 4 -9' lookAt='0 0 0' layers='Default' viewport='0.5 0 0.5 1'/>")
            .Get<Camera>()!;
        var (aimed, unseen) = (Ball("aimed", 1.5f), Ball("unseen"));
        unseen.Owner.Position = Vector3.Lerp(aimed.Owner.Position, camera.Owner.Position, 0.5f);
        unseen.Owner.Layer = "DefaultEX";
        var point = camera.WorldToViewport(aimed.Owner.Position);

        Assert.InRange(point.X, 0.8f, 0.95f);
        game.TapAt(Screen.FromViewport(new Vector2(point.X, point.Y)));
        Assert.Equal(("touched", ""), (aimed.Heard, unseen.Heard));
    }

    [Theory]
    [InlineData("", false)]
    [InlineData("<ui><veil/></ui>", true)]
    public void A_3D_button_is_clicked_through_other_colliders_but_not_through_a_widget(string widgets, bool stillThere)
    {
        var scene = game.Make(
            $"""
            <object>
              <camera position="0 0 -9" />
              <object position="0 0 -3"><BoxCollider /></object>
              <object id="seat"><BoxCollider /><Button Clicked="#seat.SetActive(false)" /></object>
              {widgets}
            </object>
            """
        );
        game.Step();
        game.TapAt(Vector2.Zero);
        Assert.Equal(stillThere, scene.FindChild("seat")!.Active);
    }

    [Theory]
    [InlineData("<NavSurface Polygons='-1 1 -1, 1 1 -1, 0 1 1'/>", "", 1.5f)]
    [InlineData("<BoxCollider IsTrigger='false' Size='4 4 4'/>", "", 2.5f)]
    [InlineData("", "Constraints='PositionY'", 5f)]
    [InlineData("<NavSurface Polygons='1 1 -1, 3 1 -1, 2 1 1'/><BoxCollider/>", "", -14.8f)]
    public void A_body_falls_until_something_holds_it(string below, string settings, float height)
    {
        game.Make($"<object>{below}</object>");
        var body = game.Make($"<object position='0 5 0'><RigidBody {settings}/><BoxCollider/></object>");
        Step(100);
        Near.Equal(new Vector3(0, height, 0), body.Position, 0.05f);
    }

    private static Witness Ball(string name, float x = 0) =>
        new SceneObject(name) { Position = new Vector3(x, 0, 0) }
            .Add<SphereCollider>()
            .Owner.Add<Witness>();

    private void Step(int steps = 1) => game.Step(steps, Time.FixedDelta + 1e-6f);

    private sealed class Witness : Component
    {
        private readonly List<string> heard = [];

        public Action? OnEnter { get; set; }

        public string Heard => string.Join(", ", heard);

        protected override void OnContactEnter(Collider other)
        {
            heard.Add($"enter {other.Owner.Name}");
            OnEnter?.Invoke();
        }

        protected override void OnContactStay(Collider other) => heard.Add($"stay {other.Owner.Name}");

        protected override void OnContactExit(Collider other) => heard.Add($"exit {other.Owner.Name}");

        protected override void OnTouched() => heard.Add("touched");
    }
}
