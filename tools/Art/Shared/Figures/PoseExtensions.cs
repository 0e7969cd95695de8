namespace Orvane.Art;

public static class PoseExtensions
{
    /// <summary>
    /// Moves the right hand to a position relative to the shoulder, in multiples of the arm's length. The angles rotate
    /// the tool in the hand, in degrees.
    /// </summary>
    public static Pose RightHand(
        this Pose pose,
        float x,
        float y,
        float z,
        float pitch = 0,
        float yaw = 0,
        float roll = 0
    ) => pose.PlaceHand("hand_r", x, y, z).Aim("hand_r", pitch, yaw, roll);

    public static Pose LeftHand(
        this Pose pose,
        float x,
        float y,
        float z,
        float pitch = 0,
        float yaw = 0,
        float roll = 0
    ) =>
        pose.PlaceHand("hand_l", x, y, z)
            .Aim("hand_l", pitch, yaw, roll)
            .GripTool("hand_l", pose["hand_l", Channel.Grip].Z, share: 0);

    public static Pose BothHands(
        this Pose pose,
        float x,
        float y,
        float z,
        float pitch = 0,
        float yaw = 0,
        float roll = 0
    ) => pose.RightHand(x, y, z, pitch, yaw, roll).LeftHand(-x, y, z, pitch, yaw: -yaw, roll: -roll);

    public static Pose OpenJaw(this Pose pose, float degrees) => pose.Turn("jaw", degrees);

    public static Pose RaisedBy(this Pose pose, float metres) => pose + Pose.Rest.Move("root", 0, metres, 0);

    public static Pose ScaleEvenly(this Pose pose, string bone, float size) => pose.Scale(bone, size, size, size);
}
