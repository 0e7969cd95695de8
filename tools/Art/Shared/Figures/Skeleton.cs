namespace Orvane.Art;

/// <summary>
/// A bone in the rest pose, in which no bone is rotated. "Parent" is the index of the parent bone, or -1 for the root.
/// The position is relative to the figure, not to the parent.
/// </summary>
public sealed record Bone(string Name, int Parent, Vector3 Position);

/// <summary>A leg or an arm. The knee or elbow points in the direction <see cref="BendDirection"/>.</summary>
/// <param name="Upper">Index of the thigh or upper arm.</param>
/// <param name="Lower">Index of the lower leg or forearm.</param>
/// <param name="End">Index of the foot or hand.</param>
/// <param name="Tool">Index of the bone of the tool in the hand. Null for legs.</param>
/// <param name="ToolLength">Length of the tool in metres, or 0 if the tool may be below the ground.</param>
public sealed record Limb(int Upper, int Lower, int End, Vector3 BendDirection, int? Tool = null, float ToolLength = 0);

/// <summary>
/// Bones that swing by themselves, such as those of a cape, a tail, a braid or an ear. Each bone is the parent of the
/// next one. "Tip" is the end of the last bone in the rest pose.
/// </summary>
public sealed record BoneChain(string[] Bones, Vector3 Tip)
{
    /// <summary>
    /// How strongly the chain is pulled back to its pose: 15 for cloth, 100 for a tail, 400 for an ear.
    /// </summary>
    public float Stiffness { get; init; } = 100;

    /// <summary>
    /// Share of gravity that pulls the chain down: 1 for cloth, and 0 for parts that carry their own weight.
    /// </summary>
    public float GravityShare { get; init; }

    /// <summary>
    /// Air resistance: 7 for most chains, and 12 for a wing. With a higher value, the chain swings less by itself, and
    /// the wind moves it more.
    /// </summary>
    public float Drag { get; init; } = 7;

    /// <summary>
    /// Share of the wind that reaches the chain. Lower it if the body protects the chain from the wind.
    /// </summary>
    public float WindShare { get; init; } = 1;

    /// <summary>
    /// Bones that must not touch the chain, such as the legs under a cape. "Distance" is the smallest distance in
    /// metres between the start of such a bone and the chain. If it is closer, the chain is pushed in the direction
    /// <see cref="AvoidDirection"/>.
    /// </summary>
    public (string Bone, float Distance)[] Avoids { get; init; } = [];

    public Vector3 AvoidDirection { get; init; } = -Vector3.UnitZ;
}

/// <summary>
/// The bones of a figure. All of them are below "root". Names of bones on the right side (+x) end in "_r". Adding such
/// a bone also adds its mirror image for the left side, whose name ends in "_l".
/// </summary>
public sealed class Skeleton
{
    private readonly List<Bone> bones = [new("root", Parent: -1, Vector3.Zero)];
    private readonly Dictionary<string, int> indices = new() { ["root"] = 0 };

    /// <summary>The point around which the whole figure rotates when it spins, rolls or falls.</summary>
    public Vector3 Pivot { get; init; }

    /// <summary>All bones. Parents come before their children.</summary>
    public IReadOnlyList<Bone> Bones => bones;

    /// <summary>
    /// Points to which the game attaches effects, name plates and grabbed enemies. They don't move any part of the
    /// mesh.
    /// </summary>
    public List<Bone> Docks { get; } = [];

    public List<Limb> Limbs { get; } = [];

    public List<BoneChain> Chains { get; } = [];

    public int this[string name] =>
        indices.TryGetValue(name, out int place) ? place : throw new ArgumentException($"There is no bone \"{name}\"");

    /// <summary>
    /// Returns the name of the bone on the opposite side, such as "foot_l" for "foot_r". Bones in the middle keep their
    /// name.
    /// </summary>
    public static string MirroredName(string name) =>
        name.EndsWith("_r", StringComparison.Ordinal) ? name[..^1] + "l"
        : name.EndsWith("_l", StringComparison.Ordinal) ? name[..^1] + "r"
        : name;

    /// <summary>
    /// Returns the index of the bone on the opposite side, for <see cref="Shape.AddMirrored"/>. Returns the same index
    /// for bones in the middle. The opposite of "weapon" is "weapon_l", the weapon in the left hand.
    /// </summary>
    public int MirroredBone(int bone) =>
        indices.GetValueOrDefault(bones[bone].Name == "weapon" ? "weapon_l" : MirroredName(bones[bone].Name), bone);

    public Vector3 PositionOf(string name) => bones[this[name]].Position;

    /// <summary>
    /// Returns a binding for vertices that are moved by two bones. "share" is the weight of the second bone.
    /// </summary>
    public Binding Blend(string bone, string other, float share = 0.5f) => new(this[bone], this[other], share);

    /// <summary>Adds a bone. The position is relative to the figure, not to the parent.</summary>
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

    /// <summary>
    /// Adds the leg that ends in this foot. A right leg is also added to the left side. Poses only move the foot, with
    /// <see cref="Pose.PlaceFoot"/>, and the knee then bends automatically.
    /// </summary>
    /// <param name="kneeTowards">Direction in which the knee points, such as +z for forwards.</param>
    public Skeleton AddLeg(string foot, Vector3 kneeTowards)
    {
        Limbs.Add(LimbTo(foot, kneeTowards));
        return IsRight(foot) ? AddLeg(MirroredName(foot), Mirror(kneeTowards)) : this;
    }

    /// <summary>
    /// Adds the arm that ends in this hand. Poses only move the hand, with <see cref="Pose.PlaceHand"/> and
    /// <see cref="Pose.Aim"/>, and the elbow then bends automatically. Each arm has to be added separately.
    /// </summary>
    /// <param name="tool">Name of the bone that moves the tool in the hand, such as "weapon".</param>
    /// <param name="toolLength">
    /// Length of the tool in metres. The tool stays above the ground in all poses, unless its length is 0.
    /// </param>
    public Skeleton AddArm(string hand, string tool, float toolLength = 0)
    {
        Limbs.Add(LimbTo(hand, -Vector3.UnitZ) with { Tool = this[tool], ToolLength = toolLength });
        return this;
    }

    /// <summary>
    /// Adds a chain of bones that swings by itself. A chain on the right side is also added to the left side.
    /// </summary>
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

    private Limb LimbTo(string footOrHand, Vector3 bendDirection) =>
        new(
            Upper: bones[bones[this[footOrHand]].Parent].Parent,
            Lower: bones[this[footOrHand]].Parent,
            End: this[footOrHand],
            bendDirection
        );
}
