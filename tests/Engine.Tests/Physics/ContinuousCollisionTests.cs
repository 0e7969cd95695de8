using static Orvane.Testing.TestModels;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests a fast attack, which must have the same effect at any frame rate. The arm with the weapon moves 20 metres
/// within half a second.
/// </summary>
public sealed class ContinuousCollisionTests : IDisposable
{
    public static readonly TheoryData<int> FrameRates = [20, 60, 240];

    // The weapon is active while the arm is between these distances from its start, in metres.
    private const float WeaponActiveFrom = 8.4f;
    private const float WeaponActiveUntil = 9.2f;

    private readonly TestClient game = new();
    private readonly SceneObject figure;
    private readonly SceneObject arm;

    public ContinuousCollisionTests()
    {
        // The arm moves 40 metres per second.
        (float Time, string Call)[] eventsOfAttack =
        [
            (WeaponActiveFrom / 40, "SetWeaponActive(true)"),
            (WeaponActiveUntil / 40, "SetWeaponActive(false)"),
            (0.3f, "Travel(3, 0.1)"),
        ];
        Open(
            Figure(
                Slide("idle", seconds: 1, from: 0, to: 0),
                Slide("attack", seconds: 0.5f, from: 0, to: 20, eventsOfAttack),
                Slide("hit", seconds: 0.25f, from: 0, to: 0)
            )
        );
        game.CreateFromLayout("<object><NavSurface Polygons='-9 0 -9, 9 0 -9, 9 0 9, -9 0 9'/></object>");
        figure = game.CreateFromLayout(
            """
            <model src="figure" graph="unit">
              <NavAgent />
              <node name="arm"><SphereCollider Radius="0.05" Sweeps="true" enabled="false" /></node>
            </model>
            """
        );
        figure.Add<Swordsman>();
        arm = figure.FindDescendant("arm")!;
        game.Step();
    }

    public void Dispose() => game.Dispose();

    [Theory]
    [MemberData(nameof(FrameRates))]
    public void At_any_frame_rate_an_active_weapon_hits_each_target_on_its_way_once(int framesPerSecond)
    {
        // The weapon moves straight ahead, and is only active on a part of its way.
        var passedTooEarly = AddTarget(distance: WeaponActiveFrom - 0.4f);
        var passedWhileActive = AddTarget(distance: WeaponActiveFrom + 0.4f);
        var passedTooLate = AddTarget(distance: WeaponActiveUntil + 0.4f);

        // At 20 frames per second, the weapon moves 2 metres in each frame, so it jumps over the second target.
        Attack(framesPerSecond);

        Assert.Equal(0, passedTooEarly.HitCount);
        Assert.Equal(1, passedWhileActive.HitCount);
        Assert.Equal(0, passedTooLate.HitCount);
    }

    [Theory]
    [MemberData(nameof(FrameRates))]
    public void An_attack_moves_the_figure_forward_by_the_same_distance_at_any_frame_rate(int framesPerSecond)
    {
        Attack(framesPerSecond);

        // The clip says "Travel(3, 0.1)": 3 metres in 0.1 seconds.
        Assert.Equal(3, figure.Position.Z, 0.001f);
    }

    [Fact]
    public void An_attack_that_a_hit_interrupts_no_longer_moves_the_figure()
    {
        const int Hit = 300;
        var animator = figure.Get<Animator>()!;
        animator.Play("attack", fade: 0);

        // The attack would move the figure after 0.3 seconds. The hit comes just before that.
        game.Step(frames: 29, secondsPerFrame: 0.01f);
        animator.SetInt(NameHash.Of("m_iAnimState"), Hit);
        game.Step(frames: 20, secondsPerFrame: 0.01f);

        Assert.Equal(0, figure.Position.Z);
    }

    /// <summary>Plays the attack, and waits until it is over.</summary>
    private void Attack(int framesPerSecond)
    {
        figure.Get<Animator>()!.Play("attack", fade: 0);
        game.Step(framesPerSecond, secondsPerFrame: 1f / framesPerSecond);
    }

    /// <summary>Adds a target on the way of the arm, in metres from its start.</summary>
    private Target AddTarget(float distance)
    {
        var position = arm.Parent!.ToWorld(arm.LocalPosition with { X = distance });
        var target = new SceneObject("target") { Position = position };
        target.Add(new SphereCollider { Radius = 0.05f });
        return target.Add<Target>();
    }

    private sealed class Swordsman : Component
    {
        public void SetWeaponActive(bool isActive) => Owner.Find<Collider>()!.Enabled = isActive;
    }

    private sealed class Target : Component
    {
        public int HitCount { get; private set; }

        protected override void OnContactEnter(Collider other)
        {
            base.OnContactEnter(other);
            HitCount++;
        }
    }
}
