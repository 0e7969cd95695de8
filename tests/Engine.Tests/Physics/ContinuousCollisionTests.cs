using static Orvane.Testing.TestModels;

namespace Orvane.Engine.Tests;

public sealed class ContinuousCollisionTests : IDisposable
{
    private readonly TestClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(20)]
    [InlineData(60)]
    [InlineData(240)]
    public void A_moving_weapon_hits_only_what_it_passes_while_active_at_any_frame_rate(int framesASecond)
    {
        // The arm moves 40 cm in 10 ms. Its weapon is active only from 8.4 m to 9.2 m.
        Open(
            Figure(
                Slide("idle", 1, 0, 0),
                Slide("attack", 0.5f, 0, 20, (0.21f, "Arm(true)"), (0.23f, "Arm(false)"), (0.3f, "Travel(3, 0.1)"))
            )
        );
        game.Make("<object><NavSurface Polygons='-9 0 -9, 9 0 -9, 9 0 9, -9 0 9'/></object>");
        var figure = game.Make(
            """
            <model src='figure' graph='unit'>
              <NavAgent/>
              <node name='arm'><SphereCollider Radius='0.05' Sweeps='true' enabled='false'/></node>
            </model>
            """
        );
        figure.Add<Swordsman>();
        var arm = figure.FindDescendant("arm")!;
        game.Step();
        var posts = Array.ConvertAll([8, 8.8f, 9.6f], x => Post(arm.Parent!.ToWorld(arm.LocalPosition with { X = x })));

        figure.Get<Animator>()!.Play("attack", fade: 0);
        game.Step(framesASecond, 1f / framesASecond);

        Assert.Equal([0, 1, 0], posts.Select(post => post.Struck));
        Assert.Equal(3, figure.Position.Z, 0.001f);
    }

    private static Target Post(Vector3 place)
    {
        var post = new SceneObject("post") { Position = place };
        post.Add(new SphereCollider { Radius = 0.05f });
        return post.Add<Target>();
    }

    private sealed class Swordsman : Component
    {
        public void Arm(bool on) => Owner.Find<Collider>()!.Enabled = on;
    }

    private sealed class Target : Component
    {
        public int Struck { get; private set; }

        protected override void OnContactEnter(Collider other)
        {
            base.OnContactEnter(other);
            Struck++;
        }
    }
}
