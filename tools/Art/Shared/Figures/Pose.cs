namespace Orvane.Art;

public enum Channel
{
    Turn,
    Move,
    Scale,
    FootPosition,
    HandPosition,
    Aim,
    Swivel,
    Grip,
}

/// <summary>
/// How a figure differs from its rest pose, with angles in degrees. Each method returns a changed copy.
/// </summary>
public sealed class Pose
{
    public static readonly Pose Rest = new([]);

    private readonly Dictionary<(string Bone, Channel Channel), Vector4> values;

    internal Pose(Dictionary<(string, Channel), Vector4> values) => this.values = values;

    public IEnumerable<(string Bone, Channel Channel)> Channels => values.Keys;

    public Vector4 this[string bone, Channel channel] => values.GetValueOrDefault((bone, channel));

    /// <summary>Adds the changes of two poses, for example to let a figure breathe while it stands.</summary>
    public static Pose operator +(Pose pose, Pose other) =>
        new(
            pose.Channels.Union(other.Channels)
                .ToDictionary(key => key, key => pose[key.Bone, key.Channel] + other[key.Bone, key.Channel])
        );

    public static Pose operator *(Pose pose, float factor) =>
        new(pose.values.ToDictionary(pair => pair.Key, pair => pair.Value * factor));

    /// <summary>Blends two poses. A share above 1 exaggerates the second pose.</summary>
    public static Pose Mix(Pose from, Pose to, float share) => from * (1 - share) + to * share;

    /// <summary>
    /// Turns a bone relative to its parent. The feet stay in place, except if the bone "root" turns the whole figure.
    /// To turn a foot itself, use <see cref="Aim"/>.
    /// </summary>
    /// <param name="pitch">Positive angles tilt upright bones forwards, and hanging bones backwards.</param>
    /// <param name="yaw">Positive angles turn the front of the bone to the figure's right.</param>
    /// <param name="roll">Positive angles tilt upright bones to the left, and hanging bones to the right.</param>
    public Pose Turn(string bone, float pitch, float yaw = 0, float roll = 0) =>
        Set(bone, Channel.Turn, new(pitch, yaw, roll, 0));

    public Pose Move(string bone, float x, float y, float z) => Set(bone, Channel.Move, new(x, y, z, 0));

    /// <summary>Scales a bone together with its children.</summary>
    public Pose Scale(string bone, float x, float y, float z) => Set(bone, Channel.Scale, new(x - 1, y - 1, z - 1, 0));

    /// <summary>Moves a foot away from its position in the rest pose, in metres.</summary>
    public Pose PlaceFoot(string foot, float x, float y, float z) => Set(foot, Channel.FootPosition, new(x, y, z, 0));

    public Pose PlaceHand(string hand, float x, float y, float z) =>
        Set(hand, Channel.HandPosition, new(x, y, z, new Vector3(x, y, z).Length()));

    /// <summary>Turns a foot, or the tool in a hand.</summary>
    public Pose Aim(string footOrHand, float pitch, float yaw = 0, float roll = 0) =>
        Set(footOrHand, Channel.Aim, new(pitch, yaw, roll, 0));

    /// <summary>Turns a knee or elbow to the side, while the foot or hand stays where it is.</summary>
    public Pose Swivel(string footOrHand, float degrees) => Set(footOrHand, Channel.Swivel, new(0, degrees, 0, 0));

    /// <summary>Makes a hand hold the tool that is in the other hand.</summary>
    public Pose GripTool(string hand, float metresTowardsTip, float share = 1) =>
        Set(hand, Channel.Grip, new(0, 0, metresTowardsTip, share));

    /// <summary>Combines two poses. If both change the same property, <paramref name="other"/> wins.</summary>
    public Pose With(Pose other) => new(other.values.UnionBy(values, pair => pair.Key).ToDictionary());

    public Pose Mirrored() =>
        new(
            values.ToDictionary(
                pair => (Skeleton.MirroredName(pair.Key.Bone), pair.Key.Channel),
                pair => pair.Value * MirrorSigns(pair.Key.Channel)
            )
        );

    /// <summary>
    /// Changes the right side with <paramref name="poseRightSide"/>, and mirrors the changes to the left side.
    /// </summary>
    public Pose BothSides(Func<Pose, Pose> poseRightSide)
    {
        var rightSide = poseRightSide(Rest);
        return With(rightSide.Mirrored()).With(rightSide);
    }

    /// <summary>Moves a foot as in walking or running. The foot lands at phase 0.</summary>
    /// <param name="distance">How far the figure moves in a cycle, in metres.</param>
    /// <param name="groundShare">Share of the cycle in which the foot is on the ground.</param>
    /// <param name="lift">Largest height of the foot, in metres.</param>
    public Pose Stride(
        string foot,
        float phase,
        float distance,
        float groundShare,
        float lift,
        float x = 0,
        float z = 0
    )
    {
        phase -= MathF.Floor(phase);
        float halfStep = distance * groundShare / 2;
        if (phase < groundShare)
            return PlaceFoot(foot, x, 0, z + halfStep - distance * phase).Aim(foot, pitch: 0);

        float airShare = (phase - groundShare) / (1 - groundShare);
        float slope = -Math.Min(distance * (1 - groundShare), halfStep * 4);
        float forwards = Curves.Hermite(from: -halfStep, fromSlope: slope, to: halfStep, toSlope: slope, airShare);
        float height = MathF.Sin(MathF.PI * MathF.Pow(airShare, 0.8f));
        float footPitch = Math.Min(lift * 300, 80) * height * (1 - 1.35f * airShare);
        return PlaceFoot(foot, x, lift * Math.Max(height, 0), z + forwards).Aim(foot, footPitch);
    }

    private static Vector4 MirrorSigns(Channel channel) =>
        channel switch
        {
            Channel.Turn or Channel.Aim or Channel.Swivel => new Vector4(1, -1, -1, 1),
            Channel.Scale => Vector4.One,
            _ => new Vector4(-1, 1, 1, 1),
        };

    private Pose Set(string bone, Channel channel, Vector4 value) => new(new(values) { [(bone, channel)] = value });
}
