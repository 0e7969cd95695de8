namespace Orvane.Art.Monsters;

/// <summary>
/// Positions of the joints of a monster on two legs, in centimetres. The origin is on the ground between the feet.
/// </summary>
/// <param name="Arm">Right shoulder, elbow, wrist and fist.</param>
/// <param name="Leg">Right hip, knee and ankle.</param>
internal sealed record BipedBuild(
    Vector3 Chest,
    Vector3 Head,
    Vector3 Jaw,
    Vector3[] Arm,
    Vector3[] Leg,
    float NamePlateHeight
)
{
    public Skeleton CreateSkeleton()
    {
        var hips = Leg[0] with { X = 0 };
        return new Skeleton { Pivot = hips * Monster.Centimetre }
            .AddJoint("hips", "root", hips)
            .AddJoint("chest", "hips", Chest)
            .AddJoint("head", "chest", Head)
            .AddJoint("jaw", "head", Jaw)
            .AddJoint("thigh_r", "hips", Leg[0])
            .AddJoint("shin_r", "thigh_r", Leg[1])
            .AddJoint("foot_r", "shin_r", Leg[2])
            .AddJoint("arm_r", "chest", Arm[0])
            .AddJoint("forearm_r", "arm_r", Arm[1])
            .AddJoint("hand_r", "forearm_r", Arm[2])
            .AddJoint("weapon", "hand_r", Arm[3])
            .AddJoint("weapon_l", "hand_l", Arm[3] with { X = -Arm[3].X })
            .AddLeg("foot_r", new Vector3(0.25f, 0, 1))
            .AddArm("hand_r", "weapon")
            .AddArm("hand_l", "weapon_l")
            .AddDocks(NamePlateHeight)
            .AddDock("dock_grab", "hand_l", Arm[3] with { X = -Arm[3].X } * Monster.Centimetre);
    }
}

/// <summary>
/// Base class of monsters on two legs. Poses move the hands by multiples of the arm's length, and the body by multiples
/// of the leg's length, so that the same pose fits a goblin and a large ogre.
/// </summary>
internal abstract partial class Biped(string name, Skeleton bones, float shadowRadius)
    : Monster(name, bones, shadowRadius)
{
    protected abstract float StoopDegrees { get; }

    protected abstract Pose RestingHands { get; }

    /// <summary>Distance in metres from the spine to the ground when the monster lies on its back.</summary>
    protected virtual float BodyThickness => 0.13f;

    protected static CameraAngle SeenFromBelow => new(FromDegrees: 30, ToDegrees: -8, DegreesFromAbove: -14);

    protected float LegLength => Bones.PositionOf("thigh_r").Y - Bones.PositionOf("foot_r").Y;

    protected override Pose Stance => BendBody(bow: 0, twist: 12);

    protected override Pose Crouch =>
        BendBody(bow: 24, twist: 8, sink: 0.34f, forward: -0.08f).BothHands(0.25f, -0.6f, 0.35f, pitch: -25, yaw: 15);

    protected override Pose Roar =>
        BendBody(bow: -22, twist: 0, sink: 0.1f, forward: 0.06f)
            .Turn("head", pitch: -14)
            .OpenJaw(28)
            .BothHands(0.62f, 0.45f, 0.2f, pitch: -120, yaw: 30);

    protected override Pose Recoiling =>
        BendBody(bow: -30, twist: -14, sink: 0.16f, forward: -0.22f, tilt: 8)
            .Turn("head", pitch: -22, yaw: -15)
            .OpenJaw(22)
            .RightHand(0.6f, -0.3f, 0.45f, pitch: -55, yaw: 45)
            .LeftHand(-0.6f, -0.1f, 0.45f, pitch: -70, yaw: -30);

    protected override Pose Thrown =>
        LyingPose(pitch: -52, height: 0.1f)
            .Turn("chest", pitch: 14)
            .Turn("head", pitch: 14)
            .PlaceFoot("foot_r", 0.03f, LegLength * 0.35f, LegLength * 0.4f)
            .PlaceFoot("foot_l", -0.05f, LegLength * 0.15f, LegLength * 0.2f)
            .BothHands(0.55f, 0, 0.7f, pitch: -70, yaw: 40);

    protected override Pose Dead =>
        LyingPose(-90, BodyThickness - Bones.Pivot.Y)
            .Turn("chest", pitch: 4)
            .Turn("head", pitch: 6, yaw: 38)
            .PlaceFoot("foot_r", LegLength * 0.25f, LegLength * 0.06f, -BodyThickness * 0.3f)
            .Aim("foot_r", pitch: 20, yaw: 40)
            .PlaceFoot("foot_l", -LegLength * 0.15f, LegLength * 0.22f, -BodyThickness * 0.3f)
            .Aim("foot_l", pitch: 35, yaw: -25)
            .RightHand(0.9f, 0.2f, -0.08f, pitch: -90, yaw: 0, roll: 90)
            .LeftHand(-0.8f, -0.45f, -0.08f, pitch: 0, yaw: -90);

    /// <summary>Returns a standing pose with a bent body.</summary>
    /// <param name="bow">Degrees by which the body is bent forwards.</param>
    /// <param name="twist">Degrees by which the body is turned to the right.</param>
    /// <param name="sink">How far the hips are lowered, as a multiple of the length of the legs.</param>
    /// <param name="forward">How far the hips are moved forwards, as a multiple of the length of the legs.</param>
    /// <param name="tilt">Degrees by which the body is bent to the left.</param>
    protected Pose BendBody(float bow, float twist, float sink = 0.1f, float forward = 0, float tilt = 0) =>
        RestingHands
            .Move("hips", 0, -sink * LegLength, forward * LegLength)
            .Turn("hips", pitch: (bow + StoopDegrees) * 0.4f, yaw: twist * 0.45f, roll: tilt * 0.3f)
            .Turn("chest", pitch: (bow + StoopDegrees) * 0.6f, yaw: twist * 0.55f, roll: tilt * 0.7f)
            .Turn("head", pitch: -StoopDegrees - bow * 0.65f - 4, yaw: -twist * 0.8f, roll: -tilt * 0.5f)
            .PlaceFoot("foot_r", 0.08f * LegLength, 0, -0.16f * LegLength)
            .Aim("foot_r", pitch: 0, yaw: 24)
            .PlaceFoot("foot_l", -0.08f * LegLength, 0, 0.16f * LegLength)
            .Aim("foot_l", pitch: 0, yaw: -10);

    protected Pose Lunge(float bow, float twist, float sink = 0.26f, float tilt = 0) =>
        BendBody(bow, twist, sink, forward: 0.3f, tilt).PlaceFoot("foot_l", -0.08f * LegLength, 0, 0.72f * LegLength);

    protected Pose Leap(float bow, float height) =>
        BendBody(bow, twist: 0, sink: 0)
            .RaisedBy(height)
            .PlaceFoot("foot_r", 0.03f, 0.3f * LegLength, -0.4f * LegLength)
            .Aim("foot_r", pitch: 50)
            .PlaceFoot("foot_l", -0.03f, 0.45f * LegLength, 0.25f * LegLength)
            .Aim("foot_l", pitch: 20);

    protected override Pose BreathingPose(float phase) =>
        Pose
            .Rest.Move("hips", 0.03f * LegLength * Curves.Wave(phase), 0.022f * LegLength * Curves.Wave(phase * 2), 0)
            .Turn("chest", pitch: 2.5f * Curves.Wave(phase * 2 - 0.15f), yaw: 0, roll: 2 * Curves.Wave(phase))
            .Turn("head", -2.5f * Curves.Wave(phase * 2 - 0.3f), 9 * Curves.Wave(phase + 0.1f))
            .OpenJaw(3 + 3 * Curves.Wave(phase * 2))
            .Aim("hand_r", 4 * Curves.Wave(phase * 2 - 0.3f));

    /// <summary>Returns the pose at a phase of walking or running, from 0 to 1.</summary>
    /// <param name="distance">Metres that the monster moves in one cycle.</param>
    /// <param name="groundShare">
    /// Share of the cycle in which each foot is on the ground. In a run, it is below 0.5.
    /// </param>
    /// <param name="lean">Degrees by which the body leans forwards.</param>
    /// <param name="waddle">Degrees by which the body leans to the side of the foot on the ground.</param>
    /// <param name="armSwing">How far the hands swing, as a multiple of the length of the arms.</param>
    protected Pose WalkingPose(float phase, float distance, float groundShare, float lean, float waddle, float armSwing)
    {
        float swing = Curves.Wave(phase + 0.3f);
        float carryingSide = Curves.Wave(phase + 0.25f - groundShare / 2);
        float rise = -Curves.Wave(phase * 2 + 0.25f - groundShare * 0.8f);
        var swingingHands = Pose
            .Rest.PlaceHand("hand_r", 0, 0, -armSwing * swing)
            .Aim("hand_r", 35 * armSwing * swing)
            .PlaceHand("hand_l", 0, 0, armSwing * swing)
            .Aim("hand_l", -35 * armSwing * swing);

        var twist = Pose
            .Rest.Move("hips", waddle * 0.008f * LegLength * carryingSide, 0, 0)
            .Turn("hips", pitch: 0, yaw: -16 * swing)
            .Turn("chest", pitch: 0, yaw: 16 * swing);
        var body = BendBody(
            bow: lean - 3 * rise,
            twist: 14 * swing,
            sink: 0.17f - 0.06f * rise,
            forward: 0,
            tilt: -waddle * carryingSide
        );
        float footLift = 0.34f * LegLength;
        return (body + twist)
            .With(RestingHands + swingingHands)
            .OpenJaw(8 - 6 * rise)
            .Stride("foot_r", phase, distance, groundShare, footLift)
            .Stride("foot_l", phase + 0.5f, distance, groundShare, footLift);
    }

    private static Pose LyingPose(float pitch, float height) =>
        Pose.Rest.Turn("root", pitch).Move("root", 0, height, -0.25f).OpenJaw(20);
}
