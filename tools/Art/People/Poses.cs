namespace Orvane.Art.People;

/// <summary>The poses that fit every person, all being built alike.</summary>
internal static class Poses
{
    /// <summary>The fighting stand: left foot ahead. Blows leave the right foot where it is.</summary>
    public static readonly Pose Planted = Pose
        .Rest.Step("foot_l", -0.07f, 0, 0.2f)
        .Step("foot_r", 0.09f, 0, -0.2f)
        .Aim("foot_l", 0, -5)
        .Aim("foot_r", 0, 40);

    public static readonly Pose Upright = Pose
        .Rest.Both(pose => pose.Step("foot_r", 0.035f, 0, 0).Aim("foot_r", 0, 14))
        .Arms(0.32f, -0.88f, 0.12f)
        .Trunk(0, 0, 0.012f);

    /// <summary>Bends forwards and twists to the right through the whole back, while the eyes stay ahead.</summary>
    public static Pose Trunk(this Pose pose, float bow, float twist, float sink, float forward = 0, float lean = 0) =>
        pose.Move("hips", 0, -sink, forward)
            .Turn("hips", bow * 0.3f, twist * 0.45f, -lean * 0.5f)
            .Turn("spine", bow * 0.35f, twist * 0.25f, lean * 0.75f)
            .Turn("chest", bow * 0.35f, twist * 0.3f, lean * 0.75f)
            .Turn("head", -bow * 0.6f, -twist * 0.75f, -lean * 0.6f);

    public static Pose Head(this Pose pose, float nod, float turn = 0, float tilt = 0) =>
        pose + Pose.Rest.Turn("head", nod, turn, tilt);

    public static Pose EyesShut(this Pose pose) => pose.Scale("eyes", 1, 0.14f, 1);

    public static Pose LeftOnHip(this Pose pose) => pose.Left(-0.14f, -0.62f, 0.04f, 20, 40).Swivel("hand_l", -30);

    /// <summary>
    /// A moment of a cut: the blade points there, and the arm follows it part of the way. Roll -90 leads with the edge
    /// to the left.
    /// </summary>
    public static Pose Cut(
        this Pose pose,
        float pitch,
        float yaw,
        float roll = 0,
        float inwards = 0,
        string hand = "hand_r"
    )
    {
        var reach = Vector3.Transform(Vector3.UnitZ * 0.9f, Turns.Euler(pitch * 0.52f + 17, yaw * 0.66f));
        return pose.Reach(hand, reach.X - inwards, reach.Y, reach.Z).Aim(hand, pitch, yaw, roll);
    }

    public static Pose CutLeft(this Pose pose, float pitch, float yaw, float roll = 0) =>
        pose.Cut(pitch, yaw, roll, hand: "hand_l");

    /// <summary>A long step with the left foot, and the weight thrown after it.</summary>
    public static Pose Lunge(this Pose pose, float bow, float twist, float depth = 0.2f) =>
        pose.Step("foot_l", -0.07f, 0, 0.3f + depth).Trunk(bow, twist, depth, 0.04f + depth * 0.6f);

    public static Pose Aloft(this Pose pose, float height) =>
        pose.Move("root", 0, height, 0)
            .Step("foot_l", -0.03f, 0.32f, 0.14f)
            .Aim("foot_l", 30)
            .Step("foot_r", 0.04f, 0.16f, -0.22f)
            .Aim("foot_r", 55, 10);

    public static Pose Spun(this Pose pose, float yaw) => pose.Turn("root", 0, yaw);

    /// <summary>Curled up and turned head over heels, with the middle of the ball at this height.</summary>
    public static Pose Tumbling(this Pose pose, float pitch, float height)
    {
        var middle =
            Physique.Pivot + Vector3.Transform(new Vector3(0, 0.56f, 0.16f) - Physique.Pivot, Turns.Euler(pitch));
        return pose.Trunk(78, 0, 0.42f, -0.06f)
            .Turn("head", 25)
            .Turn("root", pitch)
            .Move("root", 0, height - middle.Y, -middle.Z)
            .Both(side => side.Step("foot_r", 0.03f, 0.12f, 0.05f).Aim("foot_r", 35));
    }

    /// <summary>
    /// Flat on the back, or tipped so far towards it with the hips at this height, and all limbs flung out.
    /// </summary>
    public static Pose Sprawled(this Pose pose, float pitch = -90, float height = 0.17f) =>
        pose.Trunk(0, 0, 0)
            .Turn("head", 8, 25)
            .Turn("root", pitch)
            .Move("root", 0, height - Physique.Pivot.Y, -0.25f)
            .Arms(0.85f, -0.35f, -0.12f, 62, 90)
            .Step("foot_r", 0.1f, 0.01f, -0.05f)
            .Aim("foot_r", 20, 35)
            .Step("foot_l", -0.06f, 0.14f, -0.05f)
            .Aim("foot_l", 45, -20);
}
