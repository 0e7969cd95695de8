namespace Orvane.Art;

/// <param name="Parent">Index of the parent bone, or -1 for the root.</param>
/// <param name="Position">Position in the rest pose, relative to the figure and not to the parent bone.</param>
public sealed record Bone(string Name, int Parent, Vector3 Position);

/// <summary>A leg or an arm.</summary>
/// <param name="Upper">Index of the thigh or upper arm.</param>
/// <param name="Lower">Index of the lower leg or forearm.</param>
/// <param name="End">Index of the foot or hand.</param>
/// <param name="BendDirection">Direction in which the knee or elbow points.</param>
/// <param name="Tool">Index of the bone that moves the tool in the hand. Null for legs.</param>
/// <param name="ToolLength">
/// Length of the tool in metres, which is needed to keep its tip above the ground. With 0, the tip can be below the
/// ground.
/// </param>
public sealed record Limb(int Upper, int Lower, int End, Vector3 BendDirection, int? Tool = null, float ToolLength = 0);

/// <summary>Bones that swing by themselves, such as those of a cape or a tail.</summary>
/// <param name="Bones">Names of the bones. Each bone is the parent of the next one.</param>
/// <param name="Tip">Position of the end of the last bone in the rest pose, relative to the figure.</param>
public sealed record BoneChain(string[] Bones, Vector3 Tip)
{
    /// <summary>
    /// How strongly the chain is pulled back to its pose: 15 for cloth, 100 for a tail, 400 for an ear.
    /// </summary>
    public float Stiffness { get; init; } = 100;

    /// <summary>Factor for gravity: 1 for cloth, and 0 for an ear.</summary>
    public float GravityShare { get; init; }

    /// <summary>Air resistance. With a higher value, the chain stops swinging sooner.</summary>
    public float Drag { get; init; } = 7;

    /// <summary>Factor for the wind. Lower values are for chains that the body protects from the wind.</summary>
    public float WindShare { get; init; } = 1;

    /// <summary>
    /// Bones that push the chain away, such as the legs under a cape. "Distance" is how far away from the bone the
    /// chain must stay, in metres.
    /// </summary>
    public (string Bone, float Distance)[] Avoids { get; init; } = [];

    public Vector3 AvoidDirection { get; init; } = -Vector3.UnitZ;
}

public sealed class Skeleton
{
    private readonly List<Bone> bones = [new("root", Parent: -1, Vector3.Zero)];
    private readonly Dictionary<string, int> indices = new() { ["root"] = 0 };

    public Vector3 Pivot { get; init; }

    /// <summary>All bones. Parents come before their children.</summary>
    public IReadOnlyList<Bone> Bones => bones;

    /// <summary>Points to which the game attaches effects and name plates.</summary>
    public List<Bone> Docks { get; } = [];

    public List<Limb> Limbs { get; } = [];

    public List<BoneChain> Chains { get; } = [];

    public int this[string name] =>
        indices.TryGetValue(name, out int place) ? place : throw new ArgumentException($"There is no bone \"{name}\"");

    public static string MirroredName(string name) =>
        name.EndsWith("_r", StringComparison.Ordinal) ? name[..^1] + "l"
        : name.EndsWith("_l", StringComparison.Ordinal) ? name[..^1] + "r"
        : name;

    public int MirroredBone(int bone) =>
        indices.GetValueOrDefault(bones[bone].Name == "weapon" ? "weapon_l" : MirroredName(bones[bone].Name), bone);

    public Vector3 PositionOf(string name) => bones[this[name]].Position;

    /// <summary>
    /// Returns a binding for vertices that follow two bones. "share" is the weight of the second bone, from 0 to 1.
    /// </summary>
    public Binding Blend(string bone, string other, float share = 0.5f) => new(this[bone], this[other], share);

    /// <summary>Adds a bone. A bone such as "foot_r" is also added to the left side, as "foot_l".</summary>
    /// <param name="position">Position relative to the figure, not to the parent bone.</param>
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
    /// Adds a leg, whose knee bends automatically when a pose moves the foot. If the foot is on the right side, such as
    /// "foot_r", the left leg is added, too.
    /// </summary>
    /// <param name="kneeTowards">Direction in which the knee points, such as +z for forwards.</param>
    public Skeleton AddLeg(string foot, Vector3 kneeTowards)
    {
        Limbs.Add(LimbTo(foot, kneeTowards));
        return IsRight(foot) ? AddLeg(MirroredName(foot), Mirror(kneeTowards)) : this;
    }

    /// <summary>
    /// Adds an arm, whose elbow bends automatically when a pose moves the hand. Call this method once for each arm.
    /// </summary>
    /// <param name="tool">Name of the bone that moves the tool in the hand, such as "weapon".</param>
    public Skeleton AddArm(string hand, string tool, float toolLength = 0)
    {
        Limbs.Add(LimbTo(hand, -Vector3.UnitZ) with { Tool = this[tool], ToolLength = toolLength });
        return this;
    }

    /// <summary>Adds a chain. If its bones are on the right, also adds the same chain on the left.</summary>
    public Skeleton AddChain(BoneChain chain)
    {
        Chains.Add(chain);
        if (!IsRight(chain.Bones[0]))
            return this;

        var leftChain = chain with
        {
            Bones = Array.ConvertAll(chain.Bones, MirroredName),
            Tip = Mirror(chain.Tip),
            Avoids = Array.ConvertAll(chain.Avoids, avoided => (MirroredName(avoided.Bone), avoided.Distance)),
            AvoidDirection = Mirror(chain.AvoidDirection),
        };
        return AddChain(leftChain);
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
