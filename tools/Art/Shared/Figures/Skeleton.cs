namespace Orvane.Art;

/// <summary>
/// A joint at rest, in the figure's space. At rest no bone is turned, so all turns are about the figure's own axes.
/// </summary>
public sealed record Bone(string Name, int Parent, Vector3 Position);

/// <summary>
/// Two bones that bend towards <see cref="Bend"/> so that the third gets where the pose wants it. An arm holds a tool.
/// </summary>
public sealed record Limb(int Upper, int Lower, int End, Vector3 Bend, int? Tool = null, float ToolLength = 0);

/// <summary>
/// Bones, each the parent of the next, that lag behind the figure and swing out: a cape, a tail, a braid, an ear.
/// </summary>
public sealed record Chain(string[] Bones, Vector3 Tip)
{
    /// <summary>How hard it is pulled to its pose: 15 for cloth, 100 for a tail, 400 for an ear.</summary>
    public float Stiffness { get; init; } = 100;

    /// <summary>1 hangs like cloth, 0 carries itself.</summary>
    public float Weight { get; init; }

    /// <summary>How soon it comes to rest, and how much the wind of a run takes it.</summary>
    public float Drag { get; init; } = 7;

    /// <summary>The share of that wind that reaches it, less in the lee of a body.</summary>
    public float Wind { get; init; } = 1;

    /// <summary>
    /// It stays on the side <see cref="Away"/> of these joints, by at least the distance given with each.
    /// </summary>
    public (string Bone, float Distance)[] Avoids { get; init; } = [];

    public Vector3 Away { get; init; } = -Vector3.UnitZ;
}

/// <summary>
/// Named bones below "root". Whatever is declared for a name ending in _r (the +x side) is declared for its twin _l
/// too.
/// </summary>
public sealed class Skeleton
{
    private readonly List<Bone> bones = [new("root", -1, Vector3.Zero)];
    private readonly Dictionary<string, int> places = new() { ["root"] = 0 };

    /// <summary>What the root turns about when the whole figure spins, rolls or falls.</summary>
    public Vector3 Pivot { get; init; }

    /// <summary>Parents stand before their children.</summary>
    public IReadOnlyList<Bone> Bones => bones;

    public List<Bone> Docks { get; } = [];

    public List<Limb> Limbs { get; } = [];

    public List<Chain> Chains { get; } = [];

    public int this[string name] =>
        places.TryGetValue(name, out int place) ? place : throw new ArgumentException($"There is no bone \"{name}\"");

    public static string TwinOf(string name) =>
        name.EndsWith("_r", StringComparison.Ordinal) ? name[..^1] + "l"
        : name.EndsWith("_l", StringComparison.Ordinal) ? name[..^1] + "r"
        : name;

    /// <summary>For <see cref="Shape.Mirrored"/>. The right hand's "weapon" is the twin of "weapon_l".</summary>
    public int Twin(int bone) =>
        places.GetValueOrDefault(bones[bone].Name == "weapon" ? "weapon_l" : TwinOf(bones[bone].Name), bone);

    public Vector3 At(string name) => bones[this[name]].Position;

    public Binding Between(string bone, string other, float share = 0.5f) => new(this[bone], this[other], share);

    public Skeleton Add(string name, string parent, Vector3 position)
    {
        places.Add(name, bones.Count);
        bones.Add(new Bone(name, this[parent], position));
        return IsRight(name) ? Add(TwinOf(name), TwinOf(parent), Flipped(position)) : this;
    }

    public Skeleton Dock(string name, string parent, Vector3 position)
    {
        Docks.Add(new Bone(name, this[parent], position));
        return this;
    }

    /// <summary>
    /// This foot stays where it stands whatever the body does, until <see cref="Pose.Step"/> puts it elsewhere.
    /// </summary>
    public Skeleton Leg(string foot, Vector3 kneeTowards)
    {
        Limbs.Add(LimbTo(foot, kneeTowards));
        return IsRight(foot) ? Leg(TwinOf(foot), Flipped(kneeTowards)) : this;
    }

    /// <summary>
    /// This one arm is posed by <see cref="Pose.Reach"/> and its tool by <see cref="Pose.Aim"/>, instead of joint by
    /// joint.
    /// </summary>
    /// <param name="toolLength">So much of the tool stays above the ground, however it is aimed.</param>
    public Skeleton Arm(string hand, string tool, float toolLength = 0)
    {
        Limbs.Add(LimbTo(hand, -Vector3.UnitZ) with { Tool = this[tool], ToolLength = toolLength });
        return this;
    }

    public Skeleton Lag(Chain chain)
    {
        Chains.Add(chain);
        return IsRight(chain.Bones[0])
            ? Lag(
                chain with
                {
                    Bones = Array.ConvertAll(chain.Bones, TwinOf),
                    Tip = Flipped(chain.Tip),
                    Avoids = Array.ConvertAll(chain.Avoids, avoided => (TwinOf(avoided.Bone), avoided.Distance)),
                    Away = Flipped(chain.Away),
                }
            )
            : this;
    }

    private static bool IsRight(string name) => name.EndsWith("_r", StringComparison.Ordinal);

    private static Vector3 Flipped(Vector3 point) => point with { X = -point.X };

    private Limb LimbTo(string end, Vector3 bend) =>
        new(bones[bones[this[end]].Parent].Parent, bones[this[end]].Parent, this[end], bend);
}
