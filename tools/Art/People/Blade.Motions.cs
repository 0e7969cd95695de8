namespace Orvane.Art.People;

internal sealed partial class Blade
{
    private static readonly Pose Stance = Poses
        .Planted.Trunk(4, 24, 0.07f)
        .Right(0.55f, -0.42f, 0.55f, -74, 35)
        .Left(-0.3f, -0.45f, 0.55f, -50, -20);
    private static readonly Pose StaffUpright = Pose.Rest.Right(0.55f, -0.42f, 0.42f, -87, 60);
    private static readonly Pose AtEase = Poses
        .Upright.Step("foot_r", 0.01f, 0, 0.06f)
        .Trunk(-3, -6, 0.018f, 0, -4)
        .With(StaffUpright)
        .Move("weapon", 0, 0, -0.2f)
        .LeftOnHip();

    /// <summary>The staff held by its foot, with the blade of light drawn.</summary>
    private static readonly Pose Drawn = Stance
        .Move("weapon", 0, 0, 0.66f)
        .Scale("light", LightGrowth, LightGrowth, LightGrowth)
        .Left(-0.75f, -0.35f, -0.1f, -30, -60);
    private static readonly Pose Lifted = Stance
        .Trunk(-14, -8, 0.05f)
        .Head(-16)
        .Right(0.5f, 0.75f, 0.35f, -90)
        .Left(-0.8f, -0.2f, 0.1f, -40, -70)
        .Move("weapon", 0, 0, 0.3f);
    private static readonly Pose Gathered = Stance
        .Trunk(22, 10, 0.18f, -0.04f)
        .Head(22)
        .Right(-0.05f, -0.35f, 0.7f, -80)
        .Left(0.2f, -0.3f, 0.55f, -60, 40)
        .EyesShut();
    private static readonly Pose Grounded = Stance
        .Lunge(26, 0, 0.26f)
        .Right(0.1f, -0.2f, 0.85f, -88)
        .Left(-0.8f, -0.3f, -0.2f, 0, -80);
    private static readonly Pose Pointing = Stance
        .Lunge(14, -38)
        .Right(0.05f, -0.05f, 0.96f, -14)
        .Left(-0.6f, -0.4f, -0.5f, 0, -90)
        .Move("weapon", 0, 0, 0.5f);

    protected override Bearing Bearing { get; } =
        new(Stance, Pose.Rest.Right(0.55f, -0.5f, 0.25f, -52, 6)) { Kick = 0.2f };

    protected override IEnumerable<Motion> Blows()
    {
        var (right, left) = (
            Drawn.Trunk(2, 62, 0.11f, -0.04f).Cut(-24, 130, -90),
            Drawn.Lunge(14, -55, 0.16f).Cut(4, -105, -90)
        );
        var palm = Stance.Lunge(12, 52, 0.18f).Left(0.1f, 0.05f, 0.97f, -85).Right(0.5f, -0.4f, -0.3f, -60, 150);
        var wide = Stance.Trunk(-16, 0, 0.02f).Head(-14).Arms(0.92f, 0.25f, 0.1f, -80, 80);
        return
        [
            Bearing.Blow("attack", 0.14f, right, Drawn.Lunge(12, 0, 0.16f).Cut(-4, 5, -90), left, 0.28f),
            Bearing.Blow(
                "attack_1",
                0.18f,
                Drawn.Trunk(8, -50, 0.12f).Cut(-6, -110, 90),
                Drawn.Lunge(10, 0, 0.16f).Cut(-6, -5, 90),
                Drawn.Lunge(2, 58, 0.16f).Cut(-20, 120, 90),
                0.24f
            ),
            Bearing.Blow(
                "attack_2",
                0.27f,
                Drawn.Trunk(-14, 34, 0.05f, -0.05f).Right(0.55f, 0.7f, 0.1f, -140, -10),
                Drawn.Lunge(16, -15).Cut(-30, 0),
                Drawn.Lunge(32, -28, 0.26f).Cut(10, -4),
                0.34f
            ),
            Bearing.Burst(
                "skill",
                0.38f,
                Stance.Trunk(-4, -35, 0.12f, -0.08f).Left(-0.35f, -0.2f, -0.15f, -80).Right(0.2f, -0.3f, 0.8f, -80),
                palm
            ),
            Bearing.Rise(
                "skill_1",
                Stance.Trunk(26, 50, 0.24f).Right(0.5f, -0.7f, -0.1f, 15, 130),
                Pointing,
                Lifted.Aloft(0.45f)
            ),
            Bearing.Leap("skill_2", Gathered, 0.26f, Lifted.Aloft(0.3f), Grounded),
            Bearing.Burst("skill_3", 0.65f, Lifted, Pointing.Lunge(28, -38, 0.24f).Cut(14, 0)),
            Bearing.Burst("skill_4", 0.5f, Grounded.Left(-0.1f, -0.8f, 0.5f), Lifted.Left(-0.45f, 0.8f, 0.35f, -150)),
            Bearing.Whirl("skill_5", 1, 0.5f, Gathered, wide.Aloft(0.2f), Pointing),
            Bearing.Burst(
                "skill_6",
                0.32f,
                Stance.Trunk(-10, 20, 0.05f).Left(-0.55f, 0.7f, 0.3f, -120),
                palm.Lunge(40, 30, 0.3f).Left(0.1f, -0.75f, 0.6f)
            ),
            Bearing.Blow(
                "skill_7",
                0.34f,
                Drawn.Trunk(-6, 66, 0.14f, -0.08f).Right(0.45f, -0.4f, -0.4f, -24, -6),
                Lance(0.18f),
                Lance(0.25f),
                0.36f
            ),
            Bearing.Burst("skill_8", 0.42f, Gathered, wide.Lunge(8, 0, 0.2f)),
            Bearing.Leap("skill_9", Gathered, 0.75f, wide.Aloft(1).Spun(-360), Grounded.Spun(-360)),
            Bearing.Blow(
                "skill_10",
                0.26f,
                Drawn.Trunk(-10, 60, 0.1f, -0.06f).Right(0.45f, 0.3f, -0.2f, -90, -6),
                Lance(0.2f),
                Lance(0.26f),
                0.4f
            ),
        ];
    }

    protected override IEnumerable<Motion> Shows()
    {
        var seated = Bearing.Seated(
            StaffUpright
                .Move("weapon", 0, 0, 0.2f)
                .Left(0.15f, -0.72f, 0.45f)
                .Step("foot_r", -0.02f, 0, 0.34f)
                .Step("foot_l", 0.02f, 0, 0.4f)
        );
        var gliding = Stance.Trunk(16, 0, 0.1f).Arms(0.7f, -0.4f, 0.1f, -70, 60).Aloft(0.16f);
        var hatTipped = Pose.Rest.Left(-0.1f, 0.62f, 0.5f, -100, 40);
        return
        [
            Bearing.Dash(Pose.Rest.Right(0.55f, -0.7f, -0.2f, -14, 2).Left(-0.5f, -0.6f, -0.5f)),
            new Motion("dodge", Stance)
                .Key(0.07f, Stance.Trunk(22, 45, 0.2f))
                .Key(0.2f, gliding.Spun(-130))
                .Key(0.34f, gliding.Spun(-290))
                .Key(0.46f, Stance.Trunk(20, 5, 0.22f).Spun(-360))
                .Key(0.66f, Stance.Spun(-360))
                .Moving(3),
            Bearing.Spawn(Grounded.Step("foot_l", -0.07f, 0, 0.2f).Trunk(28, 0, 0.3f)),
            Bearing.Breathing("ui", AtEase),
            Bearing.Breathing("ui_sit", seated),
            Bearing.Gesture(
                "emote",
                Stance,
                Stance.With(hatTipped),
                Stance.Trunk(20, 0, 0.15f).Head(22, 0, 8).Left(-0.8f, -0.5f, 0.1f, 0, -60).EyesShut(),
                0.5f
            ),
            Bearing.Gesture("emote_1", Stance, Gathered, Lifted.Head(14, 0, -8).LeftOnHip(), 1),
            Bearing.Gesture(
                "ui_action",
                AtEase,
                AtEase.Trunk(8, 12, 0.05f).Head(12),
                AtEase.Head(6, -10, 8).With(hatTipped),
                1
            ),
            Bearing.Gesture(
                "ui_sit_action",
                seated,
                seated.Head(10),
                seated.Trunk(-8, 0, 0.4f, -0.04f).Head(-18).Left(0.28f, 0.15f, 0.42f, -90, 70).EyesShut(),
                0.9f
            ),
        ];
    }

    private static Pose Lance(float depth) => Drawn.Lunge(8, -42, depth).Right(0, 0.3f, 0.93f, -26);
}
