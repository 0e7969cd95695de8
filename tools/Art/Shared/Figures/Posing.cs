namespace Orvane.Art;

/// <summary>
/// The words in which all figures are posed. Angles are degrees, hands are placed in arm's lengths from their
/// shoulders.
/// </summary>
public static class Posing
{
    /// <summary>Where the right hand reaches, and how what it holds is turned.</summary>
    public static Pose Right(
        this Pose pose,
        float x,
        float y,
        float z,
        float pitch = 0,
        float yaw = 0,
        float roll = 0
    ) => pose.Reach("hand_r", x, y, z).Aim("hand_r", pitch, yaw, roll);

    /// <summary>Lets go of a weapon that both hands held.</summary>
    public static Pose Left(
        this Pose pose,
        float x,
        float y,
        float z,
        float pitch = 0,
        float yaw = 0,
        float roll = 0
    ) =>
        pose.Reach("hand_l", x, y, z).Aim("hand_l", pitch, yaw, roll).Hold("hand_l", pose["hand_l", Channel.Hold].Z, 0);

    /// <summary>The right arm so, and the left as its mirror image.</summary>
    public static Pose Arms(
        this Pose pose,
        float x,
        float y,
        float z,
        float pitch = 0,
        float yaw = 0,
        float roll = 0
    ) => pose.Right(x, y, z, pitch, yaw, roll).Left(-x, y, z, pitch, -yaw, -roll);

    public static Pose Jaw(this Pose pose, float degrees) => pose.Turn("jaw", degrees);

    public static Pose Raised(this Pose pose, float metres) => pose + Pose.Rest.Move("root", 0, metres, 0);

    public static Pose Sized(this Pose pose, string bone, float size) => pose.Scale(bone, size, size, size);
}
