namespace Orvane.Art.People;

internal sealed partial class Burster
{
    private const float BothHands = 0.3f;

    private static readonly Pose Stance = Poses
        .Planted.Trunk(8, 22, 0.09f)
        .Left(0.2f, -0.7f, 0.5f)
        .Right(-0.08f, -0.58f, 0.76f, -36, 8)
        .Hold("hand_l", -0.16f);
    private static readonly Pose Shouldered = Pose.Rest.Right(0.3f, -0.12f, 0.55f, -140, -14, 35);
    private static readonly Pose AtEase = Poses
        .Upright.Both(pose => pose.Step("foot_r", 0.09f, 0, 0))
        .Trunk(-4, 8, 0.025f)
        .With(Shouldered)
        .LeftOnHip();

    private static readonly Pose BackRight = Stance.Trunk(4, 72, 0.14f, -0.06f).Cut(-22, 140, -90, BothHands);
    private static readonly Pose BackLeft = Stance.Trunk(12, -62, 0.15f).Cut(18, -130, 90, BothHands);
    private static readonly Pose SweptLeft = Stance.Lunge(18, -68).Cut(8, -128, -90, BothHands);
    private static readonly Pose Raised = Stance.Trunk(-14, 58, 0.05f, -0.07f).Right(0.55f, 0.5f, 0.3f, -152, -8);
    private static readonly Pose Buried = Stance.Lunge(44, -6, 0.3f).Right(-0.36f, -0.6f, 0.66f, 18, -3);
    private static readonly Pose Low = Stance.Trunk(30, 62, 0.26f, -0.04f).Right(0.35f, -0.8f, 0.1f, 14, 150, -130);

    protected override Bearing Bearing { get; } = new(Stance, Shouldered);

    protected override string[] Swishes => ["swing_heavy"];

    protected override IEnumerable<Motion> Blows() =>
        [
            Bearing.Blow("attack", 0.17f, BackRight, Stance.Lunge(16, 0).Cut(-2, 5, -90, BothHands), SweptLeft, 0.35f),
            Bearing.Blow(
                "attack_1",
                0.19f,
                BackLeft,
                Stance.Lunge(12, 0).Cut(-4, -5, 100, BothHands),
                Stance.Lunge(0, 66).Cut(-32, 128, 110, BothHands),
                0.33f
            ),
            Bearing.Blow(
                "attack_2",
                0.28f,
                Raised,
                Stance.Lunge(24, 4, 0.24f).Cut(-24, 0, 0, BothHands),
                Buried,
                0.48f
            ),
            Bearing.Leap("skill", Stance.Trunk(24, 40, 0.24f), 0.26f, Raised.Aloft(0.45f), Buried),
            Bearing.Rise(
                "skill_1",
                Low,
                Stance.Lunge(12, 10).Cut(6, 15, -170, BothHands),
                Stance.Trunk(-18, -20, 0).Right(-0.2f, 0.6f, 0.7f, -105, -10, -180).Aloft(0.6f)
            ),
            Bearing.Burst(
                "skill_2",
                0.4f,
                Stance.Trunk(38, 0, 0.24f).Head(35).Right(0.1f, -0.6f, 0.5f, 0, 50).Left(0.3f, -0.3f, 0.5f).EyesShut(),
                Stance.Trunk(-22, 0, 0.13f, 0.06f).Head(-28).Arms(0.85f, -0.1f, -0.1f, -45, 85)
            ),
            Bearing.Leap("skill_3", Low, 0.45f, Raised.Trunk(-26, 52, 0).Aloft(1.3f), Buried),
            Bearing.Whirl(
                "skill_4",
                2,
                0.34f,
                BackRight,
                Stance.Trunk(-6, 15, 0.04f).Cut(-4, 35, -90, BothHands).Aloft(0.1f),
                SweptLeft
            ),
            Bearing.Blow("skill_5", 0.3f, Low.Left(0.3f, -0.3f, 0.4f), Rammed(0.22f), Rammed(0.3f), 0.4f).Moving(2),
            Bearing.Leap(
                "skill_6",
                Stance.Trunk(20, 20, 0.22f),
                0.28f,
                Stance.Trunk(-10, 10, 0).Right(-0.3f, 0.35f, 0.75f, 62).Aloft(0.8f),
                Stance.Lunge(30, 0, 0.28f).Right(-0.35f, -0.1f, 0.8f, 58)
            ),
            Bearing.Leap(
                "skill_7",
                Low,
                0.36f,
                BackRight.Cut(-60, 130, -60, BothHands).Aloft(1.1f),
                Stance.Lunge(38, -35, 0.28f).Cut(20, -50, -45, BothHands)
            ),
            Bearing.Blow(
                "skill_8",
                0.32f,
                Stance.Trunk(2, 70, 0.16f, -0.1f).Right(0.5f, -0.3f, 0.1f, -4, -8, -90),
                Thrust(0.22f),
                Thrust(0.3f),
                0.38f
            ),
            Bearing.Leap(
                "skill_9",
                BackRight.Trunk(25, 72, 0.28f),
                0.6f,
                Raised.Aloft(1.5f).Spun(-360),
                Buried.Spun(-360)
            ),
            Bearing.Leap("skill_10", BackRight.Trunk(16, 66, 0.24f), 0.24f, Raised.Aloft(0.6f), Buried),
        ];

    protected override IEnumerable<Motion> Shows()
    {
        var seated = Bearing.Seated(Shouldered.Left(0.05f, -0.72f, 0.55f));
        var salute = AtEase.Trunk(-10, -12, 0.02f).Head(-12, 10).Right(0.3f, 0.9f, 0.25f, -86, 0, 80);
        return
        [
            Bearing.Dash(Pose.Rest.Right(0.5f, -0.65f, -0.4f, 6, 165)),
            Bearing.Roll(0.48f, Pose.Rest.Right(0.4f, -0.3f, 0.5f, 0, 90).Left(0, -0.4f, 0.6f)),
            Bearing.Spawn(Buried.Step("foot_l", -0.07f, 0, 0.2f).Trunk(40, 0, 0.36f)),
            Bearing.Breathing("ui", AtEase),
            Bearing.Breathing("ui_sit", seated),
            Bearing.Gesture(
                "emote",
                Stance,
                Stance.Right(0.4f, -0.7f, 0.3f, 10, 40).Left(-0.6f, -0.3f, 0.5f),
                Stance.Trunk(14, 0, 0.05f).Head(18).Right(0.4f, -0.8f, 0.2f, 15, 35).Left(0.45f, -0.15f, 0.5f, -60, 60),
                0.6f
            ),
            Bearing.Gesture(
                "emote_1",
                Stance,
                Low,
                salute.With(Poses.Planted).Trunk(-10, -5, 0.06f).Left(-0.5f, -0.4f, 0.3f, -70),
                1
            ),
            Bearing.Gesture("ui_action", AtEase, AtEase.Trunk(12, 30, 0.09f).Cut(5, 70, -60), salute, 1),
            Bearing.Gesture(
                "ui_sit_action",
                seated,
                seated.Head(8, -25),
                seated.Trunk(-4, -10, 0.4f, -0.04f).Head(0, -20).Left(-0.6f, 0.25f, 0.2f, -120),
                0.9f
            ),
        ];
    }

    private static Pose Rammed(float depth) =>
        Stance.Lunge(32, 70, depth).Right(0.3f, -0.7f, -0.4f, 0, 160).Left(0.45f, -0.2f, 0.3f, -40, 80);

    private static Pose Thrust(float depth) => Stance.Lunge(22, -20, depth).Right(-0.25f, -0.1f, 0.95f, 0, 0, -90);
}
