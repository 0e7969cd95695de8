using static Orvane.Art.Curves;

namespace Orvane.Art.People;

/// <summary>How one person stands and carries things, and the motions that all people make of that.</summary>
/// <param name="Stance">What actions start from and return to.</param>
/// <param name="Carry">The arms that do not swing in a walk or a run.</param>
internal sealed record Bearing(Pose Stance, Pose Carry)
{
    /// <summary>Metres a second at which the feet of each gait stand still on the ground.</summary>
    public const float WalkSpeed = 1.1f,
        RunSpeed = 4.5f,
        DashSpeed = 7;

    private const float WalkSeconds = 0.9f;

    /// <summary>Metres that the heels fly up behind whoever runs. In a long robe they would lift all of it.</summary>
    public float Kick { get; init; } = 0.36f;

    public static Motion Breathing(string name, Pose pose, float depth = 1) => Motion.Loop(name, 3.6f, phase =>
        {
            var (breath, late) = (Wave(phase * 2), Wave(phase * 2 - 0.12f));
            var living = Pose
                .Rest.Move("hips", Wave(phase) * 0.008f, (breath - 1) * 0.006f, 0)
                .Turn("chest", -late * 1.8f)
                .Turn("head", late * 1.5f, Wave(phase) * 4)
                .Aim("hand_r", late * 1.2f);
            return Pose.Mix(pose, pose.EyesShut(), Math.Max(0, 1 - Math.Abs(phase - 0.7f) * 40)) + living * depth;
        });

    public static Pose Seated(Pose arms) =>
        Poses
            .Upright.Trunk(12, 0, 0.4f, -0.04f)
            .Step("foot_r", 0.09f, 0, 0.3f)
            .Step("foot_l", -0.07f, 0, 0.42f)
            .With(arms);

    public Motion Walk(string name, int rounds = 1) =>
        Motion
            .Loop(name, WalkSeconds * rounds, whole =>
            {
                float phase = whole * rounds;
                float swing = Wave(phase + 0.25f);
                return Legs(phase, WalkSpeed * WalkSeconds, 0.56f, 0.08f)
                    .Trunk(3, -swing * 5, 0.036f + 0.02f * Wave(phase * 2 + 0.2f), 0, Wave(phase) * 1.5f)
                    .Right(0.3f, -0.88f, 0.08f - swing * 0.26f)
                    .Left(-0.3f, -0.88f, 0.08f + swing * 0.26f)
                    .With(Carry);
            })
            .Moving(WalkSpeed)
            .Footfalls(2 * rounds);

    public Motion Run(string name) => Running(name, RunSpeed, 0.62f, 0.25f, 15, Carry);

    public Motion Dash(Pose arms) => Running("dash", DashSpeed, 0.5f, 0.2f, 34, arms);

    /// <summary>Winds up, speeds up into the contact, dies away in the follow-through, and recovers.</summary>
    public Motion Blow(string name, float winding, Pose windUp, Pose contact, Pose through, float recovery)
    {
        float hit = winding + 0.09f;
        return new Motion(name, Stance)
            .Key(winding, windUp)
            .Key(hit, contact, Ease.In)
            .Key(hit + 0.17f, through, Ease.Out)
            .Key(hit + 0.17f + recovery, Stance)
            .Strike(hit - 0.05f, hit + 0.09f)
            .Event(hit + 0.17f, "CheckSkillBreak()");
    }

    /// <summary>Crouches, hangs at the top of a jump, and comes down with the blow.</summary>
    public Motion Leap(string name, Pose crouch, float rising, Pose top, Pose landing)
    {
        float hit = 0.2f + rising + 0.15f;
        var spin = Pose.Rest.Turn("root", landing["root", Channel.Turn].X, landing["root", Channel.Turn].Y);
        return new Motion(name, Stance)
            .Key(0.2f, crouch)
            .Key(0.2f + rising, top, Ease.Out)
            .Key(hit, landing, Ease.In)
            .Key(hit + 0.22f, landing + Pose.Rest.Move("hips", 0, -0.04f, 0).Turn("head", 8), Ease.Out)
            .Key(hit + 0.58f, Stance.With(spin))
            .Strike(hit - 0.06f, hit + 0.1f)
            .Event(hit + 0.25f, "CheckSkillBreak()");
    }

    /// <summary>Strikes on the way up, and drops back onto both feet.</summary>
    public Motion Rise(string name, Pose crouch, Pose contact, Pose top)
    {
        var landed = Stance.Spun(top["root", Channel.Turn].Y);
        return new Motion(name, Stance)
            .Key(0.26f, crouch)
            .Key(0.35f, contact, Ease.In)
            .Key(0.62f, top, Ease.Out)
            .Key(0.82f, landed.Trunk(14, 15, 0.14f), Ease.In)
            .Key(0.92f, landed.Trunk(26, 15, 0.26f), Ease.Out)
            .Key(1.15f, landed)
            .Strike(0.3f, 0.48f)
            .Event(0.92f, "CheckSkillBreak()")
            .Effect(0.82f, "fx_dust");
    }

    /// <summary>Whole turns to the left, off the ground.</summary>
    public Motion Whirl(string name, int turns, float secondsATurn, Pose windUp, Pose whirling, Pose through)
    {
        var (yaw, end) = (turns * -360f, 0.34f + (turns - 0.3f) * secondsATurn);
        return new Motion(name, Stance)
            .Key(0.24f, windUp)
            .Key(0.34f, whirling.Spun(-60), Ease.In)
            .Key(end, whirling.Spun(yaw + 48), Ease.Even)
            .Key(end + 0.18f, through.Spun(yaw), Ease.Out)
            .Key(end + 0.5f, Stance.Spun(yaw))
            .Strike(0.3f, end + 0.05f)
            .Event(end + 0.18f, "CheckSkillBreak()");
    }

    /// <summary>Gathers strength, lets it burst, and holds the pose trembling.</summary>
    public Motion Burst(string name, float gathering, Pose gathered, Pose released)
    {
        float hit = gathering + 0.16f;
        return new Motion(name, Stance)
            .Key(gathering * 0.7f, gathered)
            .Key(gathering, Pose.Mix(Stance, gathered, 1.08f))
            .Key(hit, released, Ease.Snap)
            .Key(hit + 0.12f, released.Head(-3, 3))
            .Key(hit + 0.26f, released.Head(2, -2))
            .Key(hit + 0.6f, Stance)
            .Strike(hit - 0.1f, hit + 0.08f)
            .Event(hit + 0.26f, "CheckSkillBreak()");
    }

    /// <summary>Dips, strikes a pose and holds it, swaying a little.</summary>
    public static Motion Gesture(string name, Pose from, Pose dip, Pose held, float seconds) =>
        new Motion(name, from)
            .Key(0.35f, dip)
            .Key(0.7f, held, Ease.Snap)
            .Key(0.7f + seconds / 2, held + Pose.Rest.Move("hips", 0, -0.012f, 0).Turn("chest", 2).Turn("head", 0, 6))
            .Key(0.7f + seconds, held)
            .Key(1.2f + seconds, from);

    /// <summary>Head over heels, at the height of a roll or of a somersault.</summary>
    public Motion Roll(float height, Pose arms)
    {
        var ball = Stance.With(arms);
        return new Motion("dodge", Stance)
            .Key(0.07f, ball.Trunk(45, 0, 0.24f, 0.1f))
            .Key(0.17f, ball.Tumbling(95, height + 0.12f))
            .Key(0.27f, ball.Tumbling(190, height))
            .Key(0.37f, ball.Tumbling(285, height * 0.5f + 0.25f))
            .Key(0.47f, ball.Trunk(48, 10, 0.36f).Turn("root", 360))
            .Key(0.68f, Stance.Turn("root", 360))
            .Moving(3)
            .Sound(0.2f, "dodge");
    }

    public Motion Spawn(Pose landed) =>
        new Motion("spawn", landed.Trunk(-5, 0, 0).Aloft(2.2f))
            .Key(0.3f, landed.Trunk(20, 10, 0.15f), Ease.In)
            .Key(0.5f, landed, Ease.Out)
            .Key(0.7f, landed.Head(-10))
            .Key(1.2f, Stance)
            .Effect(0.3f, "fx_dust");

    /// <summary>Seizes with the left hand, heaves the victim up and hurls it down.</summary>
    public Motion Grab()
    {
        var free = Stance.With(Carry);
        var hurled = free.Lunge(36, 40, 0.26f).Left(0.1f, -0.35f, 0.9f, -50);
        return new Motion("grab", Stance)
            .Key(0.16f, free.Trunk(6, -25, 0.14f, -0.05f).Left(-0.45f, -0.2f, 0.1f, -70))
            .Key(0.28f, free.Lunge(20, 45).Left(0.05f, 0, 0.98f, -90), Ease.In)
            .Key(0.42f, free.Lunge(12, 30, 0.24f).Left(0, -0.1f, 0.75f, -90), Ease.Out)
            .Key(0.74f, free.Trunk(-12, 10, 0.08f).Head(-18).Left(-0.15f, 0.75f, 0.6f, -140))
            .Key(0.96f, free.Trunk(-20, -25, 0.1f, -0.08f).Head(-10).Left(-0.35f, 0.9f, 0.1f, -170))
            .Key(1.1f, hurled, Ease.In)
            .Key(1.28f, hurled.Lunge(42, 48, 0.3f).Left(0.25f, -0.6f, 0.65f, -30), Ease.Out)
            .Key(1.65f, Stance)
            .Hold(0.28f, 1.1f);
    }

    public Motion Flinch() =>
        new Motion("hit", Stance)
            .Key(0.09f, Stance.Trunk(-20, 35, 0.09f, -0.1f).Head(-22, 10).EyesShut(), Ease.Out)
            .Key(0.24f, Stance.Trunk(16, 15, 0.13f, -0.04f).Head(10))
            .Key(0.44f, Stance);

    /// <param name="lying">Added to his pose on the ground, where a cape or a robe would stand up.</param>
    public Motion Die(Pose? lying = null)
    {
        var flat = lying ?? Pose.Rest;
        var kneeling = Stance.Trunk(32, 0, 0.3f, -0.05f).Head(35).Arms(0.45f, -0.8f, 0.2f, 15, 50).EyesShut();
        return new Motion("die", Stance)
            .Key(0.14f, Thrown(Stance), Ease.Out)
            .Key(0.55f, kneeling)
            .Key(0.7f, kneeling.Trunk(12, 0, 0.33f, -0.16f).Head(-20))
            .Key(0.9f, Tipped(kneeling, 0.4f) + flat, Ease.In)
            .Key(1.02f, kneeling.Sprawled() + flat, Ease.Even)
            .Key(1.14f, kneeling.Sprawled(-85, 0.23f).Head(14) + flat, Ease.Out)
            .Key(1.3f, kneeling.Sprawled() + flat, Ease.In)
            .Key(1.7f, kneeling.Sprawled().Head(0, 18) + flat);
    }

    /// <summary>Being knocked down, thrown up, stunned, held, and pushed over an edge.</summary>
    public IEnumerable<Motion> Mishaps()
    {
        yield return Floored("power_hit", 0.2f, 0.75f);
        yield return Floored("power_hit_1", 0.42f, 1.9f);

        var dazed = Stance.Arms(0.4f, -0.85f, 0.2f, 22, 30).EyesShut();
        yield return new Motion("power_hit_2", Stance)
            .Key(0.1f, Thrown(Stance), Ease.Out)
            .Key(0.45f, dazed.Trunk(20, -10, 0.14f, 0, 9).Head(25, 0, 16))
            .Key(0.85f, dazed.Trunk(8, 20, 0.1f, -0.04f, -9).Head(12, 0, -16))
            .Key(1.25f, dazed.Trunk(22, 5, 0.15f).Head(28))
            .Effect(0.1f, "fx_stun");

        var flat = Stance.EyesShut().Sprawled();
        var pinned = new Motion("power_hit_3", Stance)
            .Key(0.14f, flat, Ease.In)
            .Effect(0.1f, "fx_pin")
            .Event(0.12f, "BlockByPowerHIT()")
            .Key(0.45f, flat.Head(-24, 20).Arms(0.5f, -0.2f, 0.4f, -20, 60))
            .Key(0.7f, flat.Head(-24, -20));
        yield return GettingUp(pinned, 0.95f).Event(1.95f, "ReleaseBLOCK()");

        var hanging = Thrown(Stance).Aloft(0.4f);
        var kicking = hanging.Mirrored().Arms(0.7f, -0.3f, 0.5f, -20, 60);
        var grabbed = new Motion("grabbed", Stance)
            .Key(0.2f, hanging, Ease.Out)
            .Key(0.42f, kicking)
            .Key(0.64f, hanging)
            .Key(0.86f, kicking)
            .Key(1.08f, hanging)
            .Travel(1.12f, -2.6f, 0.45f)
            .Key(1.24f, Stance.EyesShut().Sprawled(-62, 0.6f).Trunk(24, 0, 0.06f));
        yield return GettingUp(grabbed, 1.4f);
        yield return new Motion("fall", Stance) { GroundlessUntil = float.MaxValue }
            .Key(0.3f, hanging.Turn("root", -30).Arms(0.7f, 0.6f, 0.3f, -70, 60), Ease.Out)
            .Key(1.1f, kicking.Turn("root", -115).Move("root", 0, -6, 0), Ease.In);
    }

    private static Pose Thrown(Pose pose) =>
        pose.Trunk(-28, 0, 0.07f, -0.1f).Head(-32).Arms(0.7f, -0.3f, 0.45f, -20, 60).EyesShut();

    /// <summary>Half way between sitting and lying, with the heels on the ground.</summary>
    private static Pose Tipped(Pose pose, float height) =>
        pose.Sprawled(-48, height)
            .Trunk(16, 0, 0)
            .Both(side => side.Step("foot_r", 0.08f, 0.32f, 0.58f - height).Aim("foot_r", 20, 20));

    private static Pose Legs(float phase, float distance, float groundShare, float lift) =>
        Pose
            .Rest.Stride("foot_r", phase, distance, groundShare, lift, -0.015f)
            .Stride("foot_l", phase + 0.5f, distance, groundShare, lift, 0.015f);

    private Motion Running(string name, float speed, float seconds, float groundShare, float bow, Pose arms) =>
        Motion
            .Loop(name, seconds, phase =>
            {
                var (swing, bounce) = (Wave(phase + 0.3f), Wave((phase - groundShare / 2) * 2 + 0.25f));
                return Legs(phase, speed * seconds, groundShare, Kick)
                        .Trunk(bow + bounce * 2, swing * 13, 0.085f + bounce * 0.035f, 0.03f)
                        .Right(0.28f, -0.5f - swing * 0.16f, 0.1f - swing * 0.4f, -50 + swing * 35)
                        .Left(-0.28f, -0.5f + swing * 0.16f, 0.1f + swing * 0.4f, -50 - swing * 35)
                        .With(arms) + Pose.Rest.Aim("hand_r", Wave(phase * 2 - 0.15f) * 2.5f);
            })
            .Moving(speed)
            .Footfalls(2);

    private Motion Floored(string name, float flight, float height) =>
        GettingUp(
            new Motion(name, Stance).Key(flight, Stance.EyesShut().Sprawled(-62, height).Trunk(24, 0, 0.06f), Ease.Out),
            flight * 1.9f
        );

    /// <summary>Hits the ground at that second, lies a moment and gets up.</summary>
    private Motion GettingUp(Motion falling, float down)
    {
        var limp = Stance.EyesShut();
        var sitting = Stance.Trunk(42, 0, 0.62f, -0.25f).Arms(0.6f, -0.7f, 0, 0, 60);
        return falling
            .Key(down, limp.Sprawled(), Ease.In)
            .Effect(down, "fx_dust")
            .Key(down + 0.1f, limp.Sprawled(-96, 0.26f), Ease.Out)
            .Key(down + 0.22f, limp.Sprawled(), Ease.In)
            .Key(down + 0.42f, limp.Sprawled())
            .Key(down + 0.6f, Tipped(Stance, 0.24f))
            .Key(down + 0.76f, sitting)
            .Key(down + 0.92f, Stance.Trunk(45, 10, 0.32f))
            .Key(down + 1.15f, Stance);
    }
}
