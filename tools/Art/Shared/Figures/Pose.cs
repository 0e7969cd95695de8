namespace Orvane.Art;

public enum Channel
{
    Turn,
    Move,
    Grow,
    Step,
    Reach,
    Aim,
    Swivel,
    Hold,
}

/// <summary>
/// How a figure differs from its rest. A pose never changes: each call gives a new one, so poses are made from each
/// other. Angles are those of <see cref="Turns.Euler"/> and are blended as numbers: 360 is a whole spin. Positive pitch
/// bows what stands upright forwards, tips what points forwards down, and swings what hangs backwards.
/// </summary>
public sealed class Pose
{
    public static readonly Pose Rest = new([]);

    private readonly Dictionary<(string Bone, Channel Channel), Vector4> values;

    internal Pose(Dictionary<(string, Channel), Vector4> values) => this.values = values;

    public IEnumerable<(string Bone, Channel Channel)> Channels => values.Keys;

    public Vector4 this[string bone, Channel channel] => values.GetValueOrDefault((bone, channel));

    /// <summary>Adds the second pose's numbers: a breath or a tremble on top of a stance.</summary>
    public static Pose operator +(Pose pose, Pose more) =>
        new(
            pose.Channels.Union(more.Channels)
                .ToDictionary(key => key, key => pose[key.Bone, key.Channel] + more[key.Bone, key.Channel])
        );

    public static Pose operator *(Pose pose, float factor) =>
        new(pose.values.ToDictionary(pair => pair.Key, pair => pair.Value * factor));

    /// <summary>A share above 1 overshoots.</summary>
    public static Pose Mix(Pose from, Pose to, float share) => from * (1 - share) + to * share;

    /// <summary>Against its parent. Turning or moving "root" takes the feet and hands along.</summary>
    public Pose Turn(string bone, float pitch, float yaw = 0, float roll = 0) =>
        Set(bone, Channel.Turn, new(pitch, yaw, roll, 0));

    /// <summary>An arm's tool slides through the hand along its own axes.</summary>
    public Pose Move(string bone, float x, float y, float z) => Set(bone, Channel.Move, new(x, y, z, 0));

    /// <summary>Squash and stretch; limbs take no notice of it.</summary>
    public Pose Scale(string bone, float x, float y, float z) => Set(bone, Channel.Grow, new(x - 1, y - 1, z - 1, 0));

    /// <summary>
    /// Puts a leg's foot this far from where it rests. From one place on the ground to another it is lifted by itself.
    /// </summary>
    public Pose Step(string foot, float x, float y, float z) => Set(foot, Channel.Step, new(x, y, z, 0));

    /// <summary>
    /// Puts an arm's hand there, counted from its shoulder in arm's lengths along the root's axes. It travels on an
    /// arc.
    /// </summary>
    public Pose Reach(string hand, float x, float y, float z) =>
        Set(hand, Channel.Reach, new(x, y, z, new Vector3(x, y, z).Length()));

    /// <summary>
    /// Turns a leg's foot, or the tool in an arm's hand, against the root, whatever the joints above it do.
    /// </summary>
    public Pose Aim(string end, float pitch, float yaw = 0, float roll = 0) =>
        Set(end, Channel.Aim, new(pitch, yaw, roll, 0));

    /// <summary>Swings the knee or elbow above this foot or hand about the line of its limb.</summary>
    public Pose Swivel(string end, float degrees) => Set(end, Channel.Swivel, new(0, degrees, 0, 0));

    /// <summary>
    /// The second arm's hand takes hold of the first arm's tool, this far along it; with a share of 0 it lets go.
    /// </summary>
    public Pose Hold(string hand, float along, float share = 1) => Set(hand, Channel.Hold, new(0, 0, along, share));

    /// <summary>This pose with all that the other one sets.</summary>
    public Pose With(Pose other) => new(other.values.UnionBy(values, pair => pair.Key).ToDictionary());

    /// <summary>Left and right exchanged.</summary>
    public Pose Mirrored() =>
        new(
            values.ToDictionary(
                pair => (Skeleton.TwinOf(pair.Key.Bone), pair.Key.Channel),
                pair =>
                    pair.Value
                    * pair.Key.Channel switch
                    {
                        Channel.Turn or Channel.Aim or Channel.Swivel => new Vector4(1, -1, -1, 1),
                        Channel.Grow => Vector4.One,
                        _ => new Vector4(-1, 1, 1, 1),
                    }
            )
        );

    /// <summary>Sets something for the right side, and its mirror image for the left.</summary>
    public Pose Both(Func<Pose, Pose> right) => With(right(Rest).Mirrored()).With(right(Rest));

    /// <summary>
    /// A foot in a gait, which lands at phase 0. For its share of the round it passes backwards along the ground at an
    /// even pace, so it stands still under a figure that covers <paramref name="distance"/> in a round.
    /// </summary>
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
        float half = distance * groundShare / 2;
        if (phase < groundShare)
            return Step(foot, x, 0, z + half - distance * phase).Aim(foot, 0);

        // It leaves and meets the ground still moving backwards, and is highest soon after leaving.
        float air = (phase - groundShare) / (1 - groundShare);
        float slope = -Math.Min(distance * (1 - groundShare), half * 4);
        float height = MathF.Sin(MathF.PI * MathF.Pow(air, 0.8f));
        return Step(foot, x, lift * Math.Max(height, 0), z + Curves.Hermite(-half, slope, half, slope, air))
            .Aim(foot, Math.Min(lift * 300, 80) * height * (1 - 1.35f * air));
    }

    private Pose Set(string bone, Channel channel, Vector4 value) => new(new(values) { [(bone, channel)] = value });
}
