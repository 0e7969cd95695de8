namespace Orvane.Art.Monsters;

/// <summary>
/// Base class of monsters on four legs. Distances in poses are multiples of the height of the hips, so that the same
/// pose fits a wolf and a large dragon.
/// </summary>
internal abstract class Beast(string name, Skeleton bones, float shadowRadius) : Monster(name, bones, shadowRadius)
{
    protected float Height => Bones.PositionOf("hips").Y;

    /// <summary>Distance in metres from the spine to the ground when the monster lies on its side.</summary>
    protected abstract float BodyThickness { get; }

    protected override Pose Stance => BendBody(sink: 0.06f, forward: 0, bow: 2, neck: 4);

    protected override Pose Crouch => BendBody(sink: 0.26f, forward: -0.16f, bow: 9, neck: 16).OpenJaw(10);

    protected override Pose Roar =>
        BendBody(sink: 0.24f, forward: -0.06f, bow: -17, neck: -26).Turn("head", pitch: -22).OpenJaw(34);

    protected override Pose Boast =>
        BendBody(sink: 0.2f, forward: 0.1f, bow: 8, neck: -4)
            .Turn("head", pitch: 2)
            .OpenJaw(44)
            .BothSides(side => side.PlaceFoot("hand_r", 0.12f * Height, 0, 0.16f * Height));

    protected override CameraAngle BoastCamera => new(FromDegrees: 64, ToDegrees: 34, DegreesFromAbove: 1);

    protected override Pose Recoiling =>
        BendBody(sink: 0.16f, forward: -0.2f, bow: -5, neck: -22, look: 26)
            .Turn("head", pitch: 6, yaw: 18, roll: 14)
            .OpenJaw(26);

    protected override Pose Thrown =>
        BendBody(sink: 0, forward: 0, bow: -10, neck: -22)
            .Turn("root", pitch: -8, yaw: 0, roll: 42)
            .RaisedBy(0.1f)
            .OpenJaw(30)
            .BothSides(side =>
                side.PlaceFoot("hand_r", 0, 0.25f * Height, 0.25f * Height)
                    .PlaceFoot("foot_r", 0, 0.15f * Height, -0.1f * Height)
            );

    protected override Pose Dead =>
        BendBody(sink: 0, forward: 0, bow: 0, neck: 14)
            .Turn("root", pitch: 0, yaw: 0, roll: 88)
            .RaisedBy(BodyThickness - Bones.Pivot.Y)
            .Turn("neck", pitch: 14, yaw: -12)
            .Turn("head", pitch: 0, yaw: -6)
            .OpenJaw(16)
            .PlaceFoot("hand_r", -BodyThickness * 1.2f, 0.15f * Height, 0.3f * Height)
            .Aim("hand_r", pitch: 40)
            .PlaceFoot("hand_l", 0, 0.2f * Height, -0.05f * Height)
            .Aim("hand_l", pitch: 60)
            .PlaceFoot("foot_r", -BodyThickness * 1.2f, 0.15f * Height, -0.3f * Height)
            .Aim("foot_r", pitch: 40)
            .PlaceFoot("foot_l", 0, 0.1f * Height, 0.1f * Height);

    /// <summary>
    /// Adds four legs to a skeleton. "front" and "hind" are the joint positions of the right front leg and the right
    /// hind leg, from top to bottom, in centimetres. The left legs are mirror images.
    /// </summary>
    protected static Skeleton WithLegs(Skeleton trunk, Vector3[] front, Vector3[] hind) =>
        trunk
            .AddJoint("arm_r", "chest", front[0])
            .AddJoint("forearm_r", "arm_r", front[1])
            .AddJoint("hand_r", "forearm_r", front[2])
            .AddLeg("hand_r", -Vector3.UnitZ)
            .AddJoint("thigh_r", "hips", hind[0])
            .AddJoint("shin_r", "thigh_r", hind[1])
            .AddJoint("foot_r", "shin_r", hind[2])
            .AddLeg("foot_r", Vector3.UnitZ);

    /// <summary>Returns a standing pose with a bent body.</summary>
    /// <param name="sink">How far the body is lowered, as a multiple of the height of the hips.</param>
    /// <param name="forward">How far the body is moved forwards, as a multiple of the height of the hips.</param>
    /// <param name="bow">Degrees by which the front of the body is tilted down.</param>
    /// <param name="neck">Degrees by which the neck is bent down.</param>
    /// <param name="look">Degrees by which the head is turned to the right.</param>
    protected virtual Pose BendBody(float sink, float forward, float bow, float neck, float look = 0) =>
        Pose
            .Rest.Move("hips", 0, -sink * Height + bow * 0.004f * Height, forward * Height)
            .Turn("hips", bow)
            .Turn("chest", pitch: 0, look * 0.3f)
            .Turn("neck", neck, look)
            .Turn("head", -(bow + neck) * 0.8f, -look * 0.4f)
            .OpenJaw(4);

    protected Pose Rearing(float degrees) =>
        BendBody(sink: 0.14f, forward: -0.1f, bow: 0, neck: degrees * 0.4f)
            .Turn("hips", -degrees)
            .Turn("head", degrees * 0.3f)
            .OpenJaw(30)
            .BothSides(side =>
                side.PlaceFoot("hand_r", 0, degrees * 0.021f * Height, 0.05f * Height).Aim("hand_r", pitch: 35)
            );

    protected override Pose BreathingPose(float phase) =>
        Pose
            .Rest.Move("hips", 0, 0.012f * Height * Curves.Wave(phase * 2), 0.015f * Height * Curves.Wave(phase))
            .Turn("neck", 2.5f * Curves.Wave(phase * 2 - 0.2f), 6 * Curves.Wave(phase))
            .Turn("head", pitch: 0, 5 * Curves.Wave(phase - 0.1f))
            .Turn("tail_1", pitch: 0, 16 * Curves.Wave(phase))
            .Turn("tail_2", pitch: 0, 12 * Curves.Wave(phase - 0.15f))
            .OpenJaw(5 + 4 * Curves.Wave(phase * 2));

    protected Motion Bite(string clip, float seconds, float degreesToTheRight)
    {
        Pose Reaching(float neck, float look, float jaw) =>
            BendBody(sink: 0.16f, forward: 0.34f, bow: 4, neck, look)
                .OpenJaw(jaw)
                .PlaceFoot("hand_r", 0, 0, 0.55f * Height)
                .PlaceFoot("hand_l", 0, 0, 0.2f * Height);
        return new Motion(clip, Stance)
            .Keyframe(
                0.34f * seconds,
                BendBody(sink: 0.2f, forward: -0.24f, bow: 3, neck: -16, look: degreesToTheRight).OpenJaw(18)
            )
            .Keyframe(
                0.46f * seconds,
                Reaching(neck: 12, look: 0, jaw: 48)
                    + Pose.Rest.Turn("head", pitch: -16, yaw: 0, roll: degreesToTheRight),
                Ease.In
            )
            .Keyframe(0.52f * seconds, Reaching(22, -degreesToTheRight * 0.3f, jaw: 0), Ease.Out)
            .Keyframe(
                0.66f * seconds,
                Reaching(24, -degreesToTheRight * 0.7f - 8, jaw: 0)
                    + Pose.Rest.Turn("head", pitch: 0, yaw: 0, roll: -20)
            )
            .Keyframe(seconds, Stance)
            .HitWindow(0.42f * seconds, 0.58f * seconds);
    }

    protected void Paw(string bone, float ahead, Vector3 radii, Paint claws)
    {
        var middle = JointPosition(bone) with { Y = radii.Y * 0.8f } + Vector3.UnitZ * ahead;
        With(Body.Paint, bone).Ball(middle, radii, sides: 6, bands: 3, squareness: 2.8f);
        With(claws);
        for (int toe = -1; toe <= 1; toe++)
        {
            Thorn(
                middle + new Vector3(toe * 0.55f, 0, 0.75f) * radii,
                new Vector3(toe * 0.2f, -0.7f, 0.7f) * radii,
                radii.X * 0.36f
            );
        }
    }
}
