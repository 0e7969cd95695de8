namespace Orvane.Art;

/// <summary>
/// A bone in the rest pose, with its position in the figure's space. At rest no bone is turned, so every rotation is
/// about the axes of the figure.
/// </summary>
public sealed record Bone(string Name, int Parent, Vector3 Position);

/// <summary>
/// A leg or an arm: two bones with a joint that points to <see cref="BendDirection"/>, and a foot or hand at the end
/// that the pose places. Only arms have a tool.
/// </summary>
public sealed record Limb(int Upper, int Lower, int End, Vector3 BendDirection, int? Tool = null, float ToolLength = 0);

/// <summary>
/// Bones that swing by themselves, such as a cape, a tail, a braid or an ear. Each is the parent of the next.
/// </summary>
public sealed record BoneChain(string[] Bones, Vector3 Tip)
{
    /// <summary>How strongly the chain is pulled to its pose: 15 for cloth, 100 for a tail, 400 for an ear.</summary>
    public float Stiffness { get; init; } = 100;

    /// <summary>Share of gravity that pulls the chain down: 1 for cloth, 0 for something that carries itself.</summary>
    public float GravityShare { get; init; }

    /// <summary>How soon the chain comes to rest, and how strongly the wind of a run moves it.</summary>
    public float Drag { get; init; } = 7;

    /// <summary>Share of the wind that reaches the chain. It is smaller where the body shields the chain.</summary>
    public float WindShare { get; init; } = 1;

    /// <summary>
    /// Joints that the chain keeps away from, each with its distance in metres. The chain stays on the side given by
    /// <see cref="AvoidDirection"/>.
    /// </summary>
    public (string Bone, float Distance)[] Avoids { get; init; } = [];

    public Vector3 AvoidDirection { get; init; } = -Vector3.UnitZ;
}

/// <summary>
/// The bones of a figure, below "root". Everything that is added for a name ending in "_r" (the right side, +x) is also
/// added for the left side, "_l".
/// </summary>
public sealed class Skeleton
{
    private readonly List<Bone> bones = [new("root", Parent: -1, Vector3.Zero)];
    private readonly Dictionary<string, int> indices = new() { ["root"] = 0 };

    /// <summary>The point about which the whole figure turns when it spins, rolls or falls.</summary>
    public Vector3 Pivot { get; init; }

    /// <summary>Parents come before their children.</summary>
    public IReadOnlyList<Bone> Bones => bones;

    /// <summary>Points without skin to which the game attaches effects, name plates and grabbed victims.</summary>
    public List<Bone> Docks { get; } = [];

    public List<Limb> Limbs { get; } = [];

    public List<BoneChain> Chains { get; } = [];

    public int this[string name] =>
        indices.TryGetValue(name, out int place) ? place : throw new ArgumentException($"There is no bone \"{name}\"");

    /// <summary>Returns the name of the same bone on the other side, or the same name if there is only one.</summary>
    public static string MirroredName(string name) =>
        name.EndsWith("_r", StringComparison.Ordinal) ? name[..^1] + "l"
        : name.EndsWith("_l", StringComparison.Ordinal) ? name[..^1] + "r"
        : name;

    /// <summary>
    /// Returns the bone on the other side, for <see cref="Shape.AddMirrored"/>. The "weapon" in the right hand belongs
    /// to "weapon_l".
    /// </summary>
    public int MirroredBone(int bone) =>
        indices.GetValueOrDefault(bones[bone].Name == "weapon" ? "weapon_l" : MirroredName(bones[bone].Name), bone);

    public Vector3 PositionOf(string name) => bones[this[name]].Position;

    /// <summary>Lets skin follow two bones. The share is the weight of the second one.</summary>
    public Binding Blend(string bone, string other, float share = 0.5f) => new(this[bone], this[other], share);

    /// <summary>Adds a bone with its position in the figure's space.</summary>
    public Skeleton AddBone(string name, string parent, Vector3 position)
    {
        indices.Add(name, bones.Count);
        bones.Add(new Bone(name, this[parent], position));
        return IsRight(name) ? AddBone(MirroredName(name), MirroredName(parent), Mirror(position)) : this;
    }

    public Skeleton AddDock(string name, string parent, Vector3 position)
    {
        Docks.Add(new Bone(name, this[parent], position));
        return this;
    }

    /// <summary>Adds a leg, whose foot stays where it is until <see cref="Pose.PlaceFoot"/> moves it.</summary>
    public Skeleton AddLeg(string foot, Vector3 kneeTowards)
    {
        Limbs.Add(LimbTo(foot, kneeTowards));
        return IsRight(foot) ? AddLeg(MirroredName(foot), Mirror(kneeTowards)) : this;
    }

    /// <summary>
    /// Adds an arm that is posed by <see cref="Pose.PlaceHand"/> and <see cref="Pose.Aim"/> instead of joint by joint.
    /// The other side is not added automatically.
    /// </summary>
    /// <param name="toolLength">So much of the tool stays above the ground, however it is aimed.</param>
    public Skeleton AddArm(string hand, string tool, float toolLength = 0)
    {
        Limbs.Add(LimbTo(hand, -Vector3.UnitZ) with { Tool = this[tool], ToolLength = toolLength });
        return this;
    }

    /// <summary>Adds bones that swing by themselves, and their mirror image if they are on the right side.</summary>
    public Skeleton AddChain(BoneChain chain)
    {
        Chains.Add(chain);
        return IsRight(chain.Bones[0])
            ? AddChain(
                chain with
                {
                    Bones = Array.ConvertAll(chain.Bones, MirroredName),
                    Tip = Mirror(chain.Tip),
                    Avoids = Array.ConvertAll(chain.Avoids, avoided => (MirroredName(avoided.Bone), avoided.Distance)),
                    AvoidDirection = Mirror(chain.AvoidDirection),
                }
            )
            : this;
    }

    private static bool IsRight(string name) => name.EndsWith("_r", StringComparison.Ordinal);

    private static Vector3 Mirror(Vector3 point) => point with { X = -point.X };

    /// <summary>Returns the limb that ends in a foot or hand: this bone and the two bones above it.</summary>
    private Limb LimbTo(string end, Vector3 bend) =>
        new(bones[bones[this[end]].Parent].Parent, Lower: bones[this[end]].Parent, End: this[end], BendDirection: bend);
}
