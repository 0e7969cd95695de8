namespace Orvane.Art;

/// <summary>The properties that a pose can set for a bone, foot or hand.</summary>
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
/// How a figure differs from its rest pose, such as turned bones and moved feet. Poses are immutable: each method
/// returns a changed copy. Angles are in degrees. A change from 0 to 360 between two keyframes is a full turn. A
/// positive pitch tilts upright bones forwards, and swings hanging bones backwards.
/// </summary>
public sealed class Pose
{
    public static readonly Pose Rest = new([]);

    private readonly Dictionary<(string Bone, Channel Channel), Vector4> values;

    internal Pose(Dictionary<(string, Channel), Vector4> values) => this.values = values;

    /// <summary>The bones that this pose changes, with the changed properties.</summary>
    public IEnumerable<(string Bone, Channel Channel)> Channels => values.Keys;

    public Vector4 this[string bone, Channel channel] => values.GetValueOrDefault((bone, channel));

    /// <summary>Adds the values of both poses, for example to let a figure breathe in its stance.</summary>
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
    /// Turns a bone relative to its parent. Feet and hands stay where they are, unless the bone is "root".
    /// </summary>
    public Pose Turn(string bone, float pitch, float yaw = 0, float roll = 0) =>
        Set(bone, Channel.Turn, new(pitch, yaw, roll, 0));

    /// <summary>
    /// Moves a bone by a distance in metres, along the axes of its parent bone. Only tools move along their own axes,
    /// so that they slide through the hand.
    /// </summary>
    public Pose Move(string bone, float x, float y, float z) => Set(bone, Channel.Move, new(x, y, z, 0));

    /// <summary>Scales the mesh that is attached to a bone. Hands and feet still reach the same positions.</summary>
    public Pose Scale(string bone, float x, float y, float z) => Set(bone, Channel.Scale, new(x - 1, y - 1, z - 1, 0));

    /// <summary>
    /// Moves a foot by a distance in metres, compared with the rest pose. Between two positions on the ground, the foot
    /// is lifted automatically.
    /// </summary>
    public Pose PlaceFoot(string foot, float x, float y, float z) => Set(foot, Channel.FootPosition, new(x, y, z, 0));

    /// <summary>
    /// Moves a hand to a position relative to its shoulder. Distances are multiples of the arm's length, along the axes
    /// of the root. Between two positions, the hand moves along an arc.
    /// </summary>
    public Pose PlaceHand(string hand, float x, float y, float z) =>
        Set(hand, Channel.HandPosition, new(x, y, z, new Vector3(x, y, z).Length()));

    /// <summary>
    /// Sets the direction of a foot, or of the tool in a hand, relative to the root. The direction does not depend on
    /// how the leg or arm bends.
    /// </summary>
    public Pose Aim(string footOrHand, float pitch, float yaw = 0, float roll = 0) =>
        Set(footOrHand, Channel.Aim, new(pitch, yaw, roll, 0));

    /// <summary>
    /// Turns a knee or elbow to the side, while the foot or hand stays where it is. Positive angles turn a knee to the
    /// figure's left, and an elbow to its right.
    /// </summary>
    public Pose Swivel(string footOrHand, float degrees) => Set(footOrHand, Channel.Swivel, new(0, degrees, 0, 0));

    /// <summary>
    /// Lets the second hand hold the tool of the first hand, at a distance in metres along the tool. A share of 0
    /// releases the tool.
    /// </summary>
    public Pose GripTool(string hand, float distanceAlongTool, float share = 1) =>
        Set(hand, Channel.Grip, new(0, 0, distanceAlongTool, share));

    /// <summary>
    /// Returns a copy of this pose. Properties that <paramref name="other"/> sets replace those of this pose.
    /// </summary>
    public Pose With(Pose other) => new(other.values.UnionBy(values, pair => pair.Key).ToDictionary());

    public Pose Mirrored() =>
        new(
            values.ToDictionary(
                pair => (Skeleton.MirroredName(pair.Key.Bone), pair.Key.Channel),
                pair => pair.Value * MirrorSigns(pair.Key.Channel)
            )
        );

    /// <summary>
    /// Applies the same changes to both sides. The function changes the right side, and the left side gets the mirror
    /// image.
    /// </summary>
    public Pose BothSides(Func<Pose, Pose> poseRightSide)
    {
        var rightSide = poseRightSide(Rest);
        return With(rightSide.Mirrored()).With(rightSide);
    }

    /// <summary>
    /// Moves a foot as in walking or running. The foot lands at phase 0, and then moves backwards on the ground for
    /// <paramref name="groundShare"/> of the cycle. It does not slide if the figure moves by <paramref
    /// name="distance"/> metres in a cycle.
    /// </summary>
    /// <param name="lift">Largest height of the foot in metres.</param>
    /// <param name="x">
    /// Distance in metres by which the foot is moved to the side, as in <see cref="PlaceFoot"/>.
    /// </param>
    /// <param name="z">Distance in metres by which the foot is moved forwards.</param>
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

        // The foot still moves backwards just after it leaves the ground, and again just before it lands. It is highest
        // in the first half of its way through the air.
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
