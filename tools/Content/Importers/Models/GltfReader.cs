using System.Text.Json.Nodes;
using Gltf = SharpGLTF.Schema2;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Orvane.Content;

/// <summary>
/// Converts a binary glTF file into a model. All positions and rotations are mirrored, because the x axis of glTF
/// points in the opposite direction to the game's x axis.
/// </summary>
public sealed partial class GltfReader
{
    /// <summary>
    /// Nodes whose names begin with this word are invisible. Their triangles are the ground on which heroes and
    /// monsters can walk.
    /// </summary>
    private const string GroundNode = "navigation";

    private readonly Gltf.ModelRoot file;

    /// <summary>Parents come before their children.</summary>
    private readonly List<Gltf.Node> nodes = [];

    private readonly OrderedDictionary<(Gltf.Mesh, Gltf.Skin?), Mesh> meshes = [];
    private readonly Texture[] textures;
    private readonly Material[] materials;

    private GltfReader(Gltf.ModelRoot file)
    {
        this.file = file;
        textures = [.. file.LogicalImages.Select(ReadTexture)];
        materials = [.. file.LogicalMaterials.Select(ReadMaterial)];
        var scene = file.DefaultScene ?? file.LogicalScenes.FirstOrDefault();
        foreach (var root in scene?.VisualChildren ?? [])
            AddNodes(root);
    }

    /// <exception cref="InvalidDataException">The game can't use the file. The message says why.</exception>
    public static Model Read(byte[] bytes)
    {
        // Skip the checks of the library, because artists would not understand its messages. This class has its own
        // checks for mistakes that matter to the game.
        var settings = new Gltf.ReadSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip };
        return new GltfReader(Gltf.ModelRoot.ParseGLB(bytes, settings)).CreateModel();
    }

    private static Vector3 Mirror(Vector3 position) => position with { X = -position.X };

    private static Quaternion Mirror(Quaternion rotation) => new(rotation.X, -rotation.Y, -rotation.Z, rotation.W);

    private static Matrix4x4 Mirror(Matrix4x4 matrix) =>
        Matrix4x4.CreateScale(-1, 1, 1) * matrix * Matrix4x4.CreateScale(-1, 1, 1);

    private static Vector4 ToSrgb(Vector4 linearColour)
    {
        var approximateSrgb = Vector3.SquareRoot(Vector3.Max(linearColour.AsVector3(), Vector3.Zero));
        return new Vector4(approximateSrgb, linearColour.W);
    }

    private static JsonNode? FindCustomProperty(JsonNode? properties, string name) => (properties as JsonObject)?[name];

    private static bool? FindCustomBool(JsonNode? properties, string name)
    {
        // Some modelling programs write "true" for a checked box, and others write 1.
        string? text = FindCustomProperty(properties, name)?.ToJsonString();
        return text == null ? null : text is "true" or "1";
    }

    private static string NameOf(Gltf.Node node) => node.Name ?? $"node{node.LogicalIndex}";

    private static Texture ReadTexture(Gltf.Image image)
    {
        var texture = TextureImporter.Decode(image.Content.Content.Span);
        texture.Name = image.Name ?? $"texture{image.LogicalIndex}";
        return texture;
    }

    private Material ReadMaterial(Gltf.Material source)
    {
        var baseColour = source.FindChannel("BaseColor");
        var colour = ToSrgb(baseColour?.Color ?? Vector4.One);
        var image = baseColour?.Texture?.PrimaryImage;
        var material = new Material(ShadingOf(source))
        {
            Name = source.Name ?? $"material{source.LogicalIndex}",
            TwoSided = source.DoubleSided,
            Colour = new Colour(colour.X, colour.Y, colour.Z, colour.W),
            Texture = image == null ? null : textures[image.LogicalIndex],
        };
        foreach (var (name, value) in source.Extras as JsonObject ?? [])
        {
            if (!name.StartsWith('_'))
                continue;
            if (!material.Has(name))
            {
                throw new InvalidDataException(
                    $"The material \"{material.Name}\" sets \"{name}\", but materials have no such property"
                );
            }

            material.SetFloat(name, value?.GetValue<float>() ?? 0);
        }

        return material;
    }

    private static Shading ShadingOf(Gltf.Material material)
    {
        if (FindCustomBool(material.Extras, "additive") == true)
            return Shading.Additive;
        return material.Alpha == Gltf.AlphaMode.BLEND ? Shading.Blend : Shading.Lit;
    }

    private void AddNodes(Gltf.Node node)
    {
        nodes.Add(node);
        foreach (var child in node.VisualChildren)
            AddNodes(child);
    }

    private Model CreateModel()
    {
        ModelNode[] modelNodes = [.. nodes.Select(ReadNode)];
        Clip[] clips = [.. file.LogicalAnimations.Select(ReadClip)];
        ThrowIfNamesAreAmbiguous(modelNodes, clips);
        return new Model
        {
            Nodes = modelNodes,
            Meshes = [.. meshes.Values],
            Materials = materials,
            Textures = textures,
            Clips = clips,
            Ground = [.. nodes.Where(IsGround).SelectMany(ReadGround)],
        };
    }

    private void ThrowIfNamesAreAmbiguous(ModelNode[] modelNodes, Clip[] clips)
    {
        var animatedNodes = clips.SelectMany(clip => clip.Tracks).Select(track => modelNodes[track.Node].Name);
        var bones = meshes.Values.SelectMany(mesh => mesh.BoneNames);
        foreach (string name in animatedNodes.Union(bones))
        {
            if (modelNodes.Count(node => node.Name == name) > 1)
            {
                throw new InvalidDataException(
                    $"Several nodes have the name \"{name}\": each bone and each animated node needs its own name"
                );
            }
        }
    }

    private static bool IsGround(Gltf.Node node) =>
        node.Mesh != null && NameOf(node).StartsWith(GroundNode, StringComparison.Ordinal);

    private ModelNode ReadNode(Gltf.Node node)
    {
        var marks = default(NodeMarks);
        if (FindCustomBool(node.Extras, "hidden") == true)
            marks |= NodeMarks.Hidden;
        if (FindCustomBool(node.Extras, "detail") == true)
            marks |= NodeMarks.Detail;
        if (FindCustomBool(node.Extras, "shadow") == false)
            marks |= NodeMarks.NoShadow;

        var local = node.LocalTransform.GetDecomposed();
        var transform = new LocalTransform(Mirror(local.Translation), Mirror(local.Rotation), local.Scale);
        int parent = nodes.IndexOf(node.VisualParent);
        return new ModelNode(NameOf(node), parent, transform, GetMeshIndex(node), marks);
    }

    private int GetMeshIndex(Gltf.Node node)
    {
        if (node.Mesh == null || IsGround(node))
            return -1;
        var key = (node.Mesh, node.Skin);
        if (!meshes.ContainsKey(key))
            meshes[key] = ReadMesh(node);
        return meshes.IndexOf(key);
    }

    private static IEnumerable<Vector3[]> ReadGround(Gltf.Node node)
    {
        foreach (var primitive in node.Mesh.Primitives)
        {
            var positions = primitive.GetVertexAccessor("POSITION").AsVector3Array();
            foreach (var (a, b, c) in primitive.GetTriangleIndices())
            {
                int[] indices = [a, b, c];
                var corners = Array.ConvertAll(indices, index =>
                    Mirror(Vector3.Transform(positions[index], node.WorldMatrix))
                );
                if (NavOutlines.IsUsable(corners))
                    yield return corners;
            }
        }
    }
}
