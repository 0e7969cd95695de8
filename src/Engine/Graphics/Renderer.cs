namespace Orvane.Engine;

/// <summary>
/// Colours that replace those of a figure's clothes: one for cloth, gems and blades, and one for armour plates.
/// </summary>
public sealed record Dye(Colour Cloth, Colour Plate);

public abstract class Renderer : RegisteredComponent<Renderer>
{
    private Material?[]? materials;

    /// <summary>The mesh. Layouts write it as "model path:mesh name".</summary>
    public Mesh? Mesh { get; set; }

    /// <summary>
    /// One material for each slot of the mesh. If there are more, each further material draws the whole mesh again,
    /// over the others. Set a new array to change them.
    /// </summary>
    public Material?[] Materials
    {
        get => materials ?? Mesh.OrNull()?.Materials ?? [];
        set => materials = value;
    }

    /// <summary>
    /// Dyes the parts of a figure that were made for it, whatever materials it has. Null for no change.
    /// </summary>
    public Dye? Dye { get; set; }

    public bool CastsShadow { get; set; } = true;

    /// <summary>True for grass and other small things. They are not drawn at low quality or far away.</summary>
    public bool IsDetail { get; set; }

    /// <summary>Returns where a vertex of the mesh is in the world now.</summary>
    public abstract Vector3 ToWorld(in Vertex vertex);
}

/// <summary>Shows a mesh that moves as a whole with its object.</summary>
public sealed class MeshRenderer : Renderer
{
    public override Vector3 ToWorld(in Vertex vertex) => Owner.ToWorld(vertex.Position);
}

/// <summary>Shows a mesh whose vertices follow bones, such as a figure.</summary>
public sealed class SkinnedMeshRenderer : Renderer
{
    private const int BonesPerVertex = 4;

    private SceneObject?[]? bones;
    private SceneObject?[] bonesFoundByName = [];
    private Mesh? meshOfFoundBones;

    /// <summary>
    /// The bones, in the order of <see cref="Mesh.BoneNames"/>. Missing ones are null. If no bones have been set,
    /// objects of the same figure with these names are used.
    /// </summary>
    public SceneObject?[] Bones
    {
        get => bones ?? GetBonesByName();
        set => bones = value;
    }

    /// <summary>
    /// Vertices whose bone is missing follow this object, or the renderer's own object if it is null.
    /// </summary>
    public SceneObject? RootBone { get; set; }

    /// <summary>
    /// A box around the root bone. The figure is drawn if this box is in sight, even if its mesh does not seem to be.
    /// </summary>
    public Box3 LocalBounds { get; set; }

    /// <summary>
    /// Returns the matrix from the space of the mesh to the world, for vertices that follow this bone.
    /// </summary>
    public Matrix4x4 MatrixOf(int bone)
    {
        var allBones = Bones;
        var bindPoses = Mesh.OrNull()?.BindPoses ?? [];
        var boneObject = bone < allBones.Length && bone < bindPoses.Length ? allBones[bone].OrNull() : null;
        if (boneObject != null)
            return bindPoses[bone] * boneObject.WorldMatrix;
        return (RootBone.OrNull() ?? Owner).WorldMatrix;
    }

    /// <summary>Returns where a vertex is now: the average of where each of its bones would move it.</summary>
    public override Vector3 ToWorld(in Vertex vertex)
    {
        var sum = Vector3.Zero;
        for (int i = 0; i < BonesPerVertex; i++)
        {
            if (vertex.Weights[i] == 0)
                continue;
            float weight = vertex.Weights[i] / 255f;
            sum += Vector3.Transform(vertex.Position, MatrixOf(vertex.Bones[i])) * weight;
        }

        return sum;
    }

    private SceneObject?[] GetBonesByName()
    {
        if (meshOfFoundBones != Mesh)
        {
            meshOfFoundBones = Mesh;
            bonesFoundByName = Array.ConvertAll(Mesh.OrNull()?.BoneNames ?? [], FindBone);
        }

        return bonesFoundByName;
    }

    private SceneObject? FindBone(string name)
    {
        // All figures have bones of the same names, so only objects below the animator of this figure are searched.
        var figure = Owner.FindAbove<Animator>().OrNull()?.Owner ?? Owner.Parent.OrNull() ?? Owner;
        return figure.FindDescendant(name);
    }
}

/// <summary>Draws a soft dark spot on the ground below a figure.</summary>
public sealed class GroundShadow : RegisteredComponent<GroundShadow>
{
    /// <summary>Radius in metres, before the object's scale.</summary>
    public float Radius { get; set; } = 0.6f;
}
