namespace Orvane.Engine;

/// <summary>
/// What one model file holds: a tree of named nodes with their meshes, the clips that move them, and walkable ground.
/// </summary>
public sealed class Model : Asset
{
    /// <summary>Parents stand before their children.</summary>
    public ModelNode[] Nodes { get; init; } = [];

    public Mesh[] Meshes { get; init; } = [];
    public Material[] Materials { get; init; } = [];
    public Texture[] Textures { get; init; } = [];
    public Clip[] Clips { get; init; } = [];

    /// <summary>Convex polygons in the model's space.</summary>
    public Vector3[][] Ground { get; init; } = [];

    /// <summary>The clip of that name or, with a variant, the one called "name_variant".</summary>
    public Clip? FindClip(string name, int? variant = null)
    {
        foreach (var clip in Clips)
        {
            if (!clip.Name.StartsWith(name, StringComparison.Ordinal))
                continue;
            var rest = clip.Name.AsSpan(name.Length);
            if (
                variant == null
                    ? rest.IsEmpty
                    : rest is ['_', .. var digits] && int.TryParse(digits, out int number) && number == variant
            )
            {
                return clip;
            }
        }

        return null;
    }

    public override EngineObject? FindPart(string name, Type type) =>
        Meshes
            .Concat<Asset>(Materials)
            .Concat(Textures)
            .FirstOrDefault(part => part.Name == name && type.IsInstanceOfType(part));

    /// <summary>Builds the nodes below an object, which also receives the walkable ground if there is any.</summary>
    public void PlaceUnder(SceneObject root)
    {
        var made = new SceneObject[Nodes.Length];
        for (int i = 0; i < Nodes.Length; i++)
        {
            var node = Nodes[i];
            made[i] = new SceneObject(node.Name, node.Parent < 0 ? root : made[node.Parent]) { Layer = root.Layer };
            node.Rest.ApplyTo(made[i]);
            made[i].SetActive(!node.Marks.HasFlag(NodeMarks.Hidden));
            if (node.Mesh >= 0)
                made[i].Add(ViewOf(node));
        }

        if (Ground.Length > 0)
            root.Add(new NavSurface { Model = this });
    }

    private Renderer ViewOf(ModelNode node)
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
    Hidden = 1,
    Detail = 2,
    NoShadow = 4,
}

/// <summary>
/// A bone, a docking point or the holder of a mesh. Parent and mesh are places in the model's lists, or -1.
/// </summary>
public readonly record struct ModelNode(
    string Name,
    int Parent,
    LocalTransform Rest,
    int Mesh = -1,
    NodeMarks Marks = NodeMarks.None
);
