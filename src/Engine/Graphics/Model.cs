namespace Orvane.Engine;

/// <summary>
/// The content of a model file: a tree of named nodes with their meshes, the clips that animate them, and the ground on
/// which figures can walk.
/// </summary>
public sealed class Model : Asset
{
    /// <summary>The nodes. Parents come before their children.</summary>
    public ModelNode[] Nodes { get; init; } = [];

    public Mesh[] Meshes { get; init; } = [];
    public Material[] Materials { get; init; } = [];
    public Texture[] Textures { get; init; } = [];
    public Clip[] Clips { get; init; } = [];

    /// <summary>The walkable ground: the corners of convex polygons, in the space of the model.</summary>
    public Vector3[][] Ground { get; init; } = [];

    /// <summary>Returns the clip with this name, or null if there is none.</summary>
    /// <param name="variant">If given, the clip "name_variant" is returned instead, for example "attack_2".</param>
    public Clip? FindClip(string name, int? variant = null)
    {
        foreach (var clip in Clips)
        {
            if (!clip.Name.StartsWith(name, StringComparison.Ordinal))
                continue;

            var suffix = clip.Name.AsSpan(name.Length);
            bool isMatch = variant == null ? suffix.IsEmpty : IsVariant(suffix, variant.Value);
            if (isMatch)
                return clip;
        }

        return null;
    }

    /// <summary>Finds a mesh, material or texture by its name.</summary>
    public override EngineObject? FindPart(string name, Type type) =>
        Meshes
            .Concat<Asset>(Materials)
            .Concat(Textures)
            .FirstOrDefault(part => part.Name == name && type.IsInstanceOfType(part));

    /// <summary>
    /// Creates scene objects for all nodes below an object. If the model has walkable ground, the object also gets a
    /// <see cref="NavSurface"/>.
    /// </summary>
    public void PlaceUnder(SceneObject root)
    {
        var objects = new SceneObject[Nodes.Length];
        for (int i = 0; i < Nodes.Length; i++)
        {
            var node = Nodes[i];
            var parent = node.Parent == ModelNode.None ? root : objects[node.Parent];
            var nodeObject = new SceneObject(node.Name, parent) { Layer = root.Layer };
            node.Rest.ApplyTo(nodeObject);
            nodeObject.SetActive(!node.Marks.HasFlag(NodeMarks.Hidden));
            if (node.Mesh != ModelNode.None)
                nodeObject.Add(CreateRenderer(node));
            objects[i] = nodeObject;
        }

        if (Ground.Length > 0)
            root.Add(new NavSurface { Model = this });
    }

    /// <summary>Returns true if the end of a clip's name is an underscore and the variant.</summary>
    private static bool IsVariant(ReadOnlySpan<char> suffix, int variant) =>
        suffix.StartsWith("_") && int.TryParse(suffix[1..], out int number) && number == variant;

    private Renderer CreateRenderer(ModelNode node)
    {
        var mesh = Meshes[node.Mesh];
        Renderer renderer = mesh.BoneNames.Length > 0 ? new SkinnedMeshRenderer() : new MeshRenderer();
        renderer.Mesh = mesh;
        renderer.IsDetail = node.Marks.HasFlag(NodeMarks.Detail);
        renderer.CastsShadow = !renderer.IsDetail && !node.Marks.HasFlag(NodeMarks.NoShadow);
        return renderer;
    }
}

[Flags]
public enum NodeMarks
{
    None = 0,

    /// <summary>The object of the node is inactive at first.</summary>
    Hidden = 1,

    /// <summary>Grass and other small things (see <see cref="Renderer.IsDetail"/>).</summary>
    Detail = 2,
    NoShadow = 4,
}

/// <summary>A node of a model: a bone, an attachment point, or an object with a mesh.</summary>
/// <param name="Parent">Index in <see cref="Model.Nodes"/>, or <see cref="None"/>.</param>
/// <param name="Rest">Where the node is while no clip moves it.</param>
/// <param name="Mesh">Index in <see cref="Model.Meshes"/>, or <see cref="None"/>.</param>
public readonly record struct ModelNode(
    string Name,
    int Parent,
    LocalTransform Rest,
    int Mesh = ModelNode.None,
    NodeMarks Marks = NodeMarks.None
)
{
    /// <summary>Index of a missing parent or mesh.</summary>
    public const int None = -1;
}
