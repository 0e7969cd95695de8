/*
 * Supplies the basic stands and the building blocks from which motions assemble their poses. The
 * methods extend Pose and return the changed pose, so they are chained, and the order matters
 * where two of them touch the same joint. BendTrunk is the base for lunging, rolling up and lying
 * down, which then place head, hands or feet on top of it.
 */
namespace Orvane.Art.People;

internal static class PersonPoses
{
    /// <summary>
    /// The left foot is 0.2 metres ahead and the right one as far behind, turned outwards by 40
    /// degrees.
    /// </summary>
    public static readonly Pose FightingStance = Pose
        .Rest.PlaceFoot("foot_l", -0.07f, 0, 0.2f)
        .PlaceFoot("foot_r", 0.09f, 0, -0.2f)
        .Aim("foot_l", pitch: 0, yaw: -5)
        .Aim("foot_r", pitch: 0, yaw: 40);

    public static readonly Pose StandingUpright = Pose
        .Rest.BothSides(pose => pose.PlaceFoot("foot_r", 0.035f, 0, 0).Aim("foot_r", pitch: 0, yaw: 14))
        .BothHands(0.32f, -0.88f, 0.12f)
        .BendTrunk(bow: 0, twist: 0, sink: 0.012f);

    /// <summary>
    /// The shares of hips, spine and chest add up to 1 for bow, twist and lean, so the chest ends
    /// up turned by the full angle. The head turns part of the way back to keep looking ahead: a
    /// bow of 20 gives 6 + 7 + 7, and then -12 for the head.
    /// </summary>
    public static Pose BendTrunk(
        this Pose pose,
        float bow,
        float twist,
        float sink,
        float forward = 0,
        float lean = 0
    ) =>
        pose.Move("hips", 0, -sink, forward)
            .Turn("hips", pitch: bow * 0.3f, yaw: twist * 0.45f, roll: -lean * 0.5f)
            .Turn("spine", pitch: bow * 0.35f, yaw: twist * 0.25f, roll: lean * 0.75f)
            .Turn("chest", pitch: bow * 0.35f, yaw: twist * 0.3f, roll: lean * 0.75f)
            .Turn("head", pitch: -bow * 0.6f, yaw: -twist * 0.75f, roll: -lean * 0.6f);

    /// <summary>
    /// Adds to the present turn of the head, so the counter-turn from BendTrunk is kept. Call it
    /// after BendTrunk.
    /// </summary>
    public static Pose TurnHead(this Pose pose, float nod, float turn = 0, float tilt = 0) =>
        pose + Pose.Rest.Turn("head", pitch: nod, yaw: turn, roll: tilt);

    public static Pose CloseEyes(this Pose pose) => pose.Scale("eyes", 1, 0.14f, 1);

    public static Pose LeftHandOnHip(this Pose pose) =>
        pose.LeftHand(-0.14f, -0.62f, 0.04f, pitch: 20, yaw: 40).Swivel("hand_l", degrees: -30);

    public static Pose SwingRight(
        this Pose pose,
        float pitch,
        float yaw,
        float roll = 0,
        float inwards = 0,
        string hand = "hand_r"
    )
    {
        // The arm follows only part of the aim and hangs 17 degrees lower. With pitch and yaw 0,
        // the hand is 0.86 metres ahead and 0.26 below the shoulder.
        var reach = Vector3.Transform(Vector3.UnitZ * 0.9f, Turns.Euler(pitch * 0.52f + 17, yaw * 0.66f));
        return pose.PlaceHand(hand, reach.X - inwards, reach.Y, reach.Z).Aim(hand, pitch, yaw, roll);
    }

    /// <summary>
    /// Passes the angles on without mirroring them, so a yaw means the same direction for both
    /// hands.
    /// </summary>
    public static Pose SwingLeft(this Pose pose, float pitch, float yaw, float roll = 0) =>
        pose.SwingRight(pitch, yaw, roll, hand: "hand_l");

    /// <summary>
    /// Depth drives three things at once: 0.2 puts the left foot 0.5 metres ahead, sinks the hips
    /// by 0.2 and moves them 0.16 forward.
    /// </summary>
    public static Pose Lunge(this Pose pose, float bow, float twist, float depth = 0.2f) =>
        pose.PlaceFoot("foot_l", -0.07f, 0, 0.3f + depth)
            .BendTrunk(bow, twist, sink: depth, forward: 0.04f + depth * 0.6f);

    public static Pose InAir(this Pose pose, float height) =>
        pose.Move("root", 0, height, 0)
            .PlaceFoot("foot_l", -0.03f, 0.32f, 0.14f)
            .Aim("foot_l", pitch: 30)
            .PlaceFoot("foot_r", 0.04f, 0.16f, -0.22f)
            .Aim("foot_r", pitch: 55, yaw: 10);

    public static Pose Spun(this Pose pose, float yaw) => pose.Turn("root", pitch: 0, yaw);

    /// <summary>
    /// Rolls up the body like a ball, and turns the ball forwards by "pitch" degrees. "height" is the distance in
    /// metres from the ground to the middle of the ball.
    /// </summary>
    public static Pose RolledUp(this Pose pose, float pitch, float height)
    {
        // Where the middle of the curled body ends up once the root has turned about the pivot.
        // The move below subtracts it, so the ball turns about its own middle. At pitch 0 and
        // height 0.45, the body moves by -0.11 upwards and -0.16 forwards.
        var middle =
            BodyShape.Pivot + Vector3.Transform(new Vector3(0, 0.56f, 0.16f) - BodyShape.Pivot, Turns.Euler(pitch));
        return pose.BendTrunk(bow: 78, twist: 0, sink: 0.42f, forward: -0.06f)
            .Turn("head", pitch: 25)
            .Turn("root", pitch)
            .Move("root", 0, height - middle.Y, -middle.Z)
            .BothSides(side => side.PlaceFoot("foot_r", 0.03f, 0.12f, 0.05f).Aim("foot_r", pitch: 35));
    }

    /// <summary>
    /// Straightens the trunk first, then tips the body and lowers the pivot to hipHeight. Head,
    /// hands and feet are placed here too, so callers make their own changes to them afterwards;
    /// closed eyes are kept.
    /// </summary>
    public static Pose LyingOnBack(this Pose pose, float pitch = -90, float hipHeight = 0.17f) =>
        pose.BendTrunk(bow: 0, twist: 0, sink: 0)
            .Turn("head", pitch: 8, yaw: 25)
            .Turn("root", pitch)
            .Move("root", 0, hipHeight - BodyShape.Pivot.Y, -0.25f)
            .BothHands(0.85f, -0.35f, -0.12f, pitch: 62, yaw: 90)
            .PlaceFoot("foot_r", 0.1f, 0.01f, -0.05f)
            .Aim("foot_r", pitch: 20, yaw: 35)
            .PlaceFoot("foot_l", -0.06f, 0.14f, -0.05f)
            .Aim("foot_l", pitch: 45, yaw: -20);
}
