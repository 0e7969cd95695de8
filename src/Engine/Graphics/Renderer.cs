namespace Orvane.Engine;

/// <summary>
/// The colours that a figure's clothes are dyed with: cloth, gems and blades the first, plates the second.
/// </summary>
public sealed record Dye(Colour Cloth, Colour Plate);

/// <summary>Shows a mesh.</summary>
public abstract class Renderer : RegisteredComponent<Renderer>
{
    private Material?[]? materials;

    /// <summary>The shape, as "model path:mesh name".</summary>
    public Mesh? Mesh { get; set; }

    /// <summary>
    /// One for each slot of the mesh, swapped as a whole; any further one draws the whole mesh once more, over the
    /// others.
    /// </summary>
    public Material?[] Materials
    {
        get => materials ?? Mesh.OrNull()?.Materials ?? [];
        set => materials = value;
    }

    /// <summary>Whatever its materials are, a mesh with a skin takes these colours where it was made to.</summary>
    public Dye? Dye { get; set; }

    /// <summary>Whether the sun throws its shadow.</summary>
    public bool CastsShadow { get; set; } = true;

    /// <summary>Grass and the like: left out at low quality and far away.</summary>
    public bool IsDetail { get; set; }

    /// <summary>It is left out while it fills less than this share of the picture's height.</summary>
    public float SmallestShare { get; set; }

    /// <summary>Where a corner of the mesh is in the world now.</summary>
    public abstract Vector3 ToWorld(in Vertex vertex);
}

/// <summary>Shows a mesh that moves with its object as one piece.</summary>
public sealed class MeshRenderer : Renderer
{
    public override Vector3 ToWorld(in Vertex vertex) => Owner.ToWorld(vertex.Position);
}

/// <summary>Shows a mesh that bends with bones.</summary>
public sealed class SkinnedMeshRenderer : Renderer
{
    private SceneObject?[]? bones;
    private SceneObject?[] bonesByName = [];
    private Mesh? namesOf;

    /// <summary>
    /// In the mesh's order; entries may be empty. Until they are set, they are found by the mesh's bone names nearby.
    /// </summary>
    public SceneObject?[] Bones
    {
        get => bones ?? BonesByName();
        set => bones = value;
    }

    /// <summary>What corners follow whose own bone is missing; without it they stay with this object.</summary>
    public SceneObject? RootBone { get; set; }

    /// <summary>
    /// A box round the root bone that counts as part of the figure when it is tested for being in sight.
    /// </summary>
    public Box3 LocalBounds { get; set; }

    /// <summary>From the mesh's space to the world, for corners that follow this bone.</summary>
    public Matrix4x4 MatrixOf(int bone)
    {
        var (all, poses) = (Bones, Mesh.OrNull()?.BindPoses ?? []);
        if (bone < all.Length && bone < poses.Length && all[bone].OrNull() is { } joint)
            return poses[bone] * joint.WorldMatrix;
        return (RootBone.OrNull() ?? Owner).WorldMatrix;
    }

    public override Vector3 ToWorld(in Vertex vertex)
    {
        var sum = Vector3.Zero;
        for (int i = 0; i < 4; i++)
        {
            if (vertex.Weights[i] > 0)
                sum += Vector3.Transform(vertex.Position, MatrixOf(vertex.Bones[i])) * (vertex.Weights[i] / 255f);
        }

        return sum;
    }

    private SceneObject?[] BonesByName()
    {
        if (namesOf != Mesh)
        {
            namesOf = Mesh;
            bonesByName = Array.ConvertAll(Mesh.OrNull()?.BoneNames ?? [], Nearest);
        }

        return bonesByName;
    }

    // The search ends at the figure's animator, or it would take the bones of the figure beside it.
    private SceneObject? Nearest(string name)
    {
        var top = Owner.FindAbove<Animator>().OrNull()?.Owner ?? Owner.Parent.OrNull() ?? Owner;
        return top.FindDescendant(name);
    }
}

/// <summary>A soft dark spot on the ground under something that stands.</summary>
public sealed class GroundShadow : RegisteredComponent<GroundShadow>
{
    /// <summary>In metres, before the object's scale.</summary>
    public float Radius { get; set; } = 0.6f;
}
