using System.Text.Json.Nodes;
using Gltf = SharpGLTF.Schema2;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Orvane.Content;

/// <summary>
/// Turns a binary glTF file into a model. That format is right-handed and we are not, so x is mirrored throughout.
/// </summary>
public sealed partial class GltfReader
{
    private const string GroundNode = "navigation";

    private readonly Gltf.ModelRoot file;
    private readonly List<Gltf.Node> nodes = [];
    private readonly OrderedDictionary<(Gltf.Mesh, Gltf.Skin?), Mesh> meshes = [];
    private readonly Texture[] textures;
    private readonly Material[] materials;

    private GltfReader(Gltf.ModelRoot file)
    {
        this.file = file;
        textures = [.. file.LogicalImages.Select(ReadTexture)];
        materials = [.. file.LogicalMaterials.Select(ReadMaterial)];
        foreach (var root in (file.DefaultScene ?? file.LogicalScenes.FirstOrDefault())?.VisualChildren ?? [])
            Collect(root);
    }

    public static Model Read(byte[] bytes)
    {
        // The checks that matter to us are made below, with messages that an artist understands.
        var settings = new Gltf.ReadSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip };
        return new GltfReader(Gltf.ModelRoot.ParseGLB(bytes, settings)).Build();
    }

    private static Vector3 Mirrored(Vector3 point) => point with { X = -point.X };

    private static Quaternion Mirrored(Quaternion turn) => new(turn.X, -turn.Y, -turn.Z, turn.W);

    private static Matrix4x4 Mirrored(Matrix4x4 matrix) =>
        Matrix4x4.CreateScale(-1, 1, 1) * matrix * Matrix4x4.CreateScale(-1, 1, 1);

    /// <summary>
    /// The file's colours are amounts of light; ours are as seen on screen, and the shaders square them.
    /// </summary>
    private static Vector4 AsSeen(Vector4 light) =>
        new(Vector3.SquareRoot(Vector3.Max(light.AsVector3(), Vector3.Zero)), light.W);

    private static JsonNode? Extra(JsonNode? extras, string name) => (extras as JsonObject)?[name];

    // Modelling programs write a ticked box as true or as 1.
    private static bool? Flag(JsonNode? extras, string name) =>
        Extra(extras, name)?.ToJsonString() is { } text ? text is "true" or "1" : null;

    private static string NameOf(Gltf.Node node) => node.Name ?? $"node{node.LogicalIndex}";

    private static Texture ReadTexture(Gltf.Image image)
    {
        var texture = TextureImporter.Decode(image.Content.Content.Span);
        texture.Name = image.Name ?? $"texture{image.LogicalIndex}";
        return texture;
    }

    private Material ReadMaterial(Gltf.Material source)
    {
        var paint = source.FindChannel("BaseColor");
        var colour = AsSeen(paint?.Color ?? Vector4.One);
        var shading =
            Flag(source.Extras, "additive") == true ? Shading.Additive
            : source.Alpha == Gltf.AlphaMode.BLEND ? Shading.Blend
            : Shading.Lit;
        var material = new Material(shading)
        {
            Name = source.Name ?? $"material{source.LogicalIndex}",
            TwoSided = source.DoubleSided,
            Colour = new Colour(colour.X, colour.Y, colour.Z, colour.W),
            Texture = paint?.Texture?.PrimaryImage is { } image ? textures[image.LogicalIndex] : null,
        };
        foreach (var (name, value) in (source.Extras as JsonObject ?? []).Where(extra => extra.Key.StartsWith('_')))
        {
            if (!material.Has(name))
            {
                throw new InvalidDataException(
                    $"The material \"{material.Name}\" sets \"{name}\", which no material has"
                );
            }
            material.SetFloat(name, value?.GetValue<float>() ?? 0);
        }

        return material;
    }

    private void Collect(Gltf.Node node)
    {
        nodes.Add(node);
        foreach (var child in node.VisualChildren)
            Collect(child);
    }

    private Model Build()
    {
        ModelNode[] tree = [.. nodes.Select(ReadNode)];
        Clip[] clips = [.. file.LogicalAnimations.Select(ReadClip)];
        var usedByName = clips
            .SelectMany(clip => clip.Tracks)
            .Select(track => tree[track.Node].Name)
            .Union(meshes.Values.SelectMany(mesh => mesh.BoneNames));
        if (usedByName.FirstOrDefault(name => tree.Count(node => node.Name == name) > 1) is { } shared)
        {
            throw new InvalidDataException(
                $"Several nodes are called \"{shared}\": bones and animated nodes need names of their own"
            );
        }
        return new Model
        {
            Nodes = tree,
            Meshes = [.. meshes.Values],
            Materials = materials,
            Textures = textures,
            Clips = clips,
            Ground = [.. nodes.Where(IsGround).SelectMany(ReadGround)],
        };
    }

    private static bool IsGround(Gltf.Node node) =>
        node.Mesh != null && NameOf(node).StartsWith(GroundNode, StringComparison.Ordinal);

    private static LocalTransform RestOf(Gltf.Node node)
    {
        var local = node.LocalTransform.GetDecomposed();
        return new LocalTransform(Mirrored(local.Translation), Mirrored(local.Rotation), local.Scale);
    }

    private ModelNode ReadNode(Gltf.Node node)
    {
        var marks =
            (Flag(node.Extras, "hidden") == true ? NodeMarks.Hidden : 0)
            | (Flag(node.Extras, "detail") == true ? NodeMarks.Detail : 0)
            | (Flag(node.Extras, "shadow") == false ? NodeMarks.NoShadow : 0);
        bool drawn = node.Mesh != null && !IsGround(node);
        if (drawn && !meshes.ContainsKey((node.Mesh!, node.Skin)))
            meshes[(node.Mesh!, node.Skin)] = ReadMesh(node);
        int mesh = drawn ? meshes.IndexOf((node.Mesh!, node.Skin)) : -1;
        return new ModelNode(NameOf(node), nodes.IndexOf(node.VisualParent), RestOf(node), mesh, marks);
    }

    private static IEnumerable<Vector3[]> ReadGround(Gltf.Node node) =>
        from primitive in node.Mesh.Primitives
        let points = primitive.GetVertexAccessor("POSITION").AsVector3Array()
        from triangle in primitive.GetTriangleIndices()
        let corners = Array.ConvertAll([triangle.A, triangle.B, triangle.C], index =>
            Mirrored(Vector3.Transform(points[index], node.WorldMatrix))
        )
        where NavOutlines.IsUsable(corners)
        select corners;
}
