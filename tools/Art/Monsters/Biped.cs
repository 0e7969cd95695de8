namespace Orvane.Art.Monsters;

/// <summary>
/// Where the joints of a monster on two legs lie, in centimetres; of those that come in pairs, the right one.
/// </summary>
internal sealed record Build(Vector3 Chest, Vector3 Head, Vector3 Jaw, Vector3[] Arm, Vector3[] Leg, float Top)
{
    public Skeleton Bones()
    {
        var hips = Leg[0] with { X = 0 };
        return new Skeleton { Pivot = hips * Monster.Centimetre }
            .Joint("hips", "root", hips)
            .Joint("chest", "hips", Chest)
            .Joint("head", "chest", Head)
            .Joint("jaw", "head", Head + Jaw)
            .Joint("thigh_r", "hips", Leg[0])
            .Joint("shin_r", "thigh_r", Leg[1])
            .Joint("foot_r", "shin_r", Leg[2])
            .Joint("arm_r", "chest", Arm[0])
            .Joint("forearm_r", "arm_r", Arm[1])
            .Joint("hand_r", "forearm_r", Arm[2])
            .Joint("weapon", "hand_r", Arm[3])
            .Joint("weapon_l", "hand_l", Arm[3] with { X = -Arm[3].X })
            .Leg("foot_r", new Vector3(0.25f, 0, 1))
            .Arm("hand_r", "weapon")
            .Arm("hand_l", "weapon_l")
            .Docked(Top)
            .Dock("dock_grab", "hand_l", Arm[3] with { X = -Arm[3].X } * Monster.Centimetre);
    }
}

/// <summary>
/// A monster on two legs. Its poses are measured in its own legs and arms, so that they fit a goblin as well as an
/// ogre.
/// </summary>
internal abstract partial class Biped(string name, Skeleton bones, float shadowRadius)
    : Monster(name, bones, shadowRadius)
{
    /// <summary>Degrees by which it stoops.</summary>
    protected abstract float Hunch { get; }

    /// <summary>How it carries its hands when it is doing nothing with them.</summary>
    protected abstract Pose Guard { get; }

    /// <summary>Metres from its spine to the ground when it lies on its back.</summary>
    protected virtual float Girth => 0.13f;

    /// <summary>How a giant is seen: from the height of his knees.</summary>
    protected static Shot FromBelow => new(30, -8, -14);

    protected float LegLength => Bones.At("thigh_r").Y - Bones.At("foot_r").Y;

    protected override Pose Stance => Trunk(0, 12);

    protected override Pose Crouch => Trunk(24, 8, 0.34f, -0.08f).Arms(0.25f, -0.6f, 0.35f, -25, 15);

    protected override Pose Roar =>
        Trunk(-22, 0, 0.1f, 0.06f).Turn("head", -14).Jaw(28).Arms(0.62f, 0.45f, 0.2f, -120, 30);

    protected override Pose Recoil =>
        Trunk(-30, -14, 0.16f, -0.22f, 8)
            .Turn("head", -22, -15)
            .Jaw(22)
            .Right(0.6f, -0.3f, 0.45f, -55, 45)
            .Left(-0.6f, -0.1f, 0.45f, -70, -30);

    protected override Pose Thrown =>
        Sprawl(-52, 0.1f)
            .Turn("chest", 14)
            .Turn("head", 14)
            .Step("foot_r", 0.03f, LegLength * 0.35f, LegLength * 0.4f)
            .Step("foot_l", -0.05f, LegLength * 0.15f, LegLength * 0.2f)
            .Arms(0.55f, 0, 0.7f, -70, 40);

    protected override Pose Dead =>
        Sprawl(-90, Girth - Bones.Pivot.Y)
            .Turn("chest", 4)
            .Turn("head", 6, 38)
            .Step("foot_r", LegLength * 0.25f, LegLength * 0.06f, -Girth * 0.3f)
            .Aim("foot_r", 20, 40)
            .Step("foot_l", -LegLength * 0.15f, LegLength * 0.22f, -Girth * 0.3f)
            .Aim("foot_l", 35, -25)
            .Right(0.9f, 0.2f, -0.08f, -90, 0, 90)
            .Left(-0.8f, -0.45f, -0.08f, 0, -90);

    /// <summary>
    /// The stance, bowed and twisted by degrees, lowered and shifted by legs' lengths. The head keeps looking ahead.
    /// </summary>
    protected Pose Trunk(float bow, float twist, float sink = 0.1f, float forward = 0, float tilt = 0) =>
        Guard
            .Move("hips", 0, -sink * LegLength, forward * LegLength)
            .Turn("hips", (bow + Hunch) * 0.4f, twist * 0.45f, tilt * 0.3f)
            .Turn("chest", (bow + Hunch) * 0.6f, twist * 0.55f, tilt * 0.7f)
            .Turn("head", -Hunch - bow * 0.65f - 4, -twist * 0.8f, -tilt * 0.5f)
            .Step("foot_r", 0.08f * LegLength, 0, -0.16f * LegLength)
            .Aim("foot_r", 0, 24)
            .Step("foot_l", -0.08f * LegLength, 0, 0.16f * LegLength)
            .Aim("foot_l", 0, -10);

    /// <summary>The same with the left foot a long step ahead.</summary>
    protected Pose Lunge(float bow, float twist, float sink = 0.26f, float tilt = 0) =>
        Trunk(bow, twist, sink, 0.3f, tilt).Step("foot_l", -0.08f * LegLength, 0, 0.72f * LegLength);

    /// <summary>Off the ground by that many metres, with the knees drawn up.</summary>
    protected Pose Leap(float bow, float height) =>
        Trunk(bow, 0, 0)
            .Raised(height)
            .Step("foot_r", 0.03f, 0.3f * LegLength, -0.4f * LegLength)
            .Aim("foot_r", 50)
            .Step("foot_l", -0.03f, 0.45f * LegLength, 0.25f * LegLength)
            .Aim("foot_l", 20);

    protected override Pose Breath(float phase) =>
        Pose
            .Rest.Move("hips", 0.03f * LegLength * Curves.Wave(phase), 0.022f * LegLength * Curves.Wave(phase * 2), 0)
            .Turn("chest", 2.5f * Curves.Wave(phase * 2 - 0.15f), 0, 2 * Curves.Wave(phase))
            .Turn("head", -2.5f * Curves.Wave(phase * 2 - 0.3f), 9 * Curves.Wave(phase + 0.1f))
            .Jaw(3 + 3 * Curves.Wave(phase * 2))
            .Aim("hand_r", 4 * Curves.Wave(phase * 2 - 0.3f));

    /// <summary>
    /// A run, or from a ground share of a half on a walk. The body is lowest while a foot bears it, and rolls over that
    /// foot.
    /// </summary>
    protected Pose Stepping(float phase, float distance, float groundShare, float lean, float waddle, float armSwing)
    {
        float swing = Curves.Wave(phase + 0.3f);
        float bearing = Curves.Wave(phase + 0.25f - groundShare / 2);
        float rise = -Curves.Wave(phase * 2 + 0.25f - groundShare * 0.8f);
        var hands = Pose
            .Rest.Reach("hand_r", 0, 0, -armSwing * swing)
            .Aim("hand_r", 35 * armSwing * swing)
            .Reach("hand_l", 0, 0, armSwing * swing)
            .Aim("hand_l", -35 * armSwing * swing);
        var arms = Guard + hands;
        var body =
            Trunk(lean - 3 * rise, 14 * swing, 0.17f - 0.06f * rise, 0, -waddle * bearing)
            + Pose.Rest.Move("hips", waddle * 0.008f * LegLength * bearing, 0, 0)
                .Turn("hips", 0, -16 * swing)
                .Turn("chest", 0, 16 * swing);
        return body.With(arms)
            .Jaw(8 - 6 * rise)
            .Stride("foot_r", phase, distance, groundShare, 0.34f * LegLength)
            .Stride("foot_l", phase + 0.5f, distance, groundShare, 0.34f * LegLength);
    }

    private static Pose Sprawl(float pitch, float height) =>
        Pose.Rest.Turn("root", pitch).Move("root", 0, height, -0.25f).Jaw(20);
}
