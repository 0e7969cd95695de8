namespace Orvane.Art.People;

internal sealed partial class Saber
{
    private static readonly Pose Stance = Poses
        .Planted.Trunk(12, 26, 0.12f)
        .Right(0.55f, -0.55f, 0.15f, -18, 30)
        .Left(0, -0.45f, 0.6f, -34, -18);
    private static readonly Pose Trailing = Pose.Rest.Arms(0.5f, -0.62f, -0.45f, 8, 155);
    private static readonly Pose AtEase = Poses
        .Upright.Step("foot_l", -0.07f, 0, 0.1f)
        .Trunk(-3, 10, 0.025f, 0, 5)
        .Head(0, 0, 4)
        .Arms(0.42f, -0.86f, 0.1f, 34, 42);

    private static readonly Pose Crossed = Stance.Trunk(24, 0, 0.22f).Cut(-20, -110, 90).CutLeft(-5, 110, -90);
    private static readonly Pose Opened = Stance.Lunge(26, 0, 0.26f).Cut(-6, 125, 90).CutLeft(-6, -125, -90);
    private static readonly Pose Raised = Stance.Trunk(-16, 0, 0.04f).Arms(0.5f, 0.75f, 0.1f, -140, -25, -25);
    private static readonly Pose Fallen = Stance.Lunge(42, 0, 0.3f).Arms(-0.15f, -0.6f, 0.72f, 24, -32, -25);
    private static readonly Pose Coiled = Stance.Trunk(14, 66, 0.18f, -0.05f).Cut(-28, 135, -70).CutLeft(-10, 50, -90);
    private static readonly Pose Unwound = Stance.Lunge(22, -52).Cut(16, -105, -70).CutLeft(-10, -150, -90);
    private static readonly Pose Spread = Stance
        .Trunk(0, 0, 0.02f)
        .Right(0.95f, -0.1f, 0.1f, 0, 100, -90)
        .Left(-0.95f, -0.1f, -0.1f, 0, -80, -90);

    protected override Bearing Bearing { get; } = new(Stance, Pose.Rest.Arms(0.5f, -0.7f, -0.2f, 14, 148));

    protected override IEnumerable<Motion> Blows()
    {
        var level = Stance.Lunge(18, 0).Cut(-4, 5, -70).CutLeft(-10, -70, -90);
        var crossing = Stance.Lunge(22, 0, 0.22f).Cut(-10, 5, 90).CutLeft(0, -5, -90);
        var drawn = Stance
            .Trunk(6, 68, 0.16f, -0.08f)
            .Right(0.3f, -0.15f, -0.2f, 0, -5, -90)
            .Left(0, -0.1f, 0.85f, -15, 20);
        var crouched = Stance.Trunk(36, 10, 0.32f).With(Trailing);
        return
        [
            Bearing.Blow("attack", 0.12f, Coiled, level, Unwound, 0.16f),
            Bearing.Blow(
                "attack_1",
                0.12f,
                Stance.Trunk(12, -40, 0.16f).CutLeft(-35, -130, 65),
                Stance.Lunge(18, 15).CutLeft(-4, -5, 65).Cut(0, 90),
                Stance.Lunge(22, 62).CutLeft(18, 100, 65).Cut(-10, 145),
                0.16f
            ),
            Bearing.Blow("attack_2", 0.2f, Crossed, crossing, Opened, 0.28f),
            Bearing.Whirl(
                "skill",
                1,
                0.34f,
                Coiled.Trunk(28, 66, 0.3f),
                Spread.Trunk(30, 0, 0.42f).Step("foot_r", 0.5f, 0.04f, 0).Step("foot_l", 0.06f, 0.02f, 0),
                Unwound.Lunge(30, -45, 0.3f)
            ),
            Bearing.Rise(
                "skill_1",
                crouched,
                Stance.Lunge(10, 0).Arms(0.1f, -0.5f, 0.8f, 5, 10, 170),
                Stance.Trunk(-18, 0, 0).Arms(0.45f, 0.8f, 0.3f, -100, 20, 180).Aloft(0.95f).Spun(-360)
            ),
            Bearing.Blow("skill_2", 0.26f, drawn, Thrust(0.24f, 0), Thrust(0.32f, 0), 0.3f),
            Bearing.Leap("skill_3", crouched, 0.32f, Raised.Aloft(1), Fallen),
            Bearing.Whirl("skill_4", 3, 0.24f, Coiled, Spread.Aloft(0.22f), Unwound),
            Bearing
                .Blow(
                    "skill_5",
                    0.4f,
                    Stance.Trunk(30, -50, 0.28f, -0.05f).Cut(12, -150, 90).CutLeft(10, -160),
                    crossing.CutLeft(0, -140),
                    Stance.Lunge(32, 55, 0.32f).Cut(-12, 120, 90).CutLeft(0, -110),
                    0.4f
                )
                .Moving(2),
            Bearing.Leap(
                "skill_6",
                drawn,
                0.22f,
                drawn.Right(0.4f, 0.5f, 0, 35, -10, -90).Aloft(0.5f),
                Thrust(0.32f, 36)
            ),
            Bearing.Leap("skill_7", crouched, 0.45f, Spread.Aloft(1.25f).Spun(-620), Fallen.Spun(-720)),
            Bearing
                .Blow(
                    "skill_8",
                    0.24f,
                    Crossed.Trunk(36, 0, 0.32f, -0.08f),
                    crossing,
                    Opened.Lunge(40, 0, 0.33f),
                    0.36f
                )
                .Moving(2),
            Bearing.Leap("skill_9", Crossed, 0.55f, Raised.Aloft(1.4f).Turn("root", 320), Opened.Turn("root", 360)),
            Bearing.Whirl("skill_10", 2, 0.26f, Crossed, Spread, Opened),
        ];
    }

    protected override IEnumerable<Motion> Shows()
    {
        var seated = Bearing.Seated(
            Pose.Rest.Arms(0.3f, -0.72f, 0.45f, 22, 35).Step("foot_r", -0.02f, 0, 0.34f).Step("foot_l", 0.02f, 0, 0.46f)
        );
        var flourish = Pose.Rest.Right(0.55f, 0.75f, 0.25f, -70 - 360, 60).Left(-0.6f, -0.7f, -0.1f, 25, -70);
        return
        [
            Bearing.Dash(Trailing),
            Bearing.Roll(1, Pose.Rest.Arms(0.7f, -0.3f, 0.3f, 0, 100)),
            Bearing.Spawn(Stance.Trunk(42, 0, 0.38f).Arms(0.8f, -0.4f, -0.2f, -10, 115, 90)),
            Bearing.Breathing("ui", AtEase),
            Bearing.Breathing("ui_sit", seated),
            Bearing.Gesture(
                "emote",
                Stance,
                Stance.Trunk(-4, 0, 0.06f).Right(-0.2f, -0.2f, 0.55f, -88),
                Stance.Trunk(34, 0, 0.14f, -0.05f).Head(25).Arms(0.75f, -0.55f, -0.1f, 20, 100),
                0.5f
            ),
            Twirl("emote_1", Stance, Crossed, Stance.Trunk(-8, 10, 0.06f, 0, 6).Head(-6, 8).With(flourish), 1),
            Twirl(
                "ui_action",
                AtEase,
                AtEase.Trunk(10, 20, 0.07f).Cut(10, 70),
                AtEase.Trunk(-6, -8, 0.025f, 0, 6).With(flourish),
                0.9f
            ),
            Bearing.Gesture(
                "ui_sit_action",
                seated,
                seated.Head(10, 20),
                seated.Head(4, 18, -8).Right(0.1f, -0.25f, 0.75f, -65, -25, 60),
                1.2f
            ),
        ];
    }

    /// <summary>The right sabre has spun once round on its way up, and does not spin back.</summary>
    private static Motion Twirl(string name, Pose from, Pose dip, Pose held, float seconds) =>
        new Motion(name, from)
            .Key(0.3f, dip)
            .Key(0.85f, held, Ease.Out)
            .Key(0.85f + seconds, held.Head(0, 6, 4))
            .Key(1.35f + seconds, from + Pose.Rest.Aim("hand_r", -360));

    private static Pose Thrust(float depth, float pitch) =>
        Stance
            .Lunge(22 + pitch / 2, -50, depth)
            .Cut(pitch, 0, -90)
            .Reach("hand_r", -0.1f, -pitch / 70, 0.98f)
            .Left(-0.4f, -0.1f, -0.8f, -10, -165);
}
