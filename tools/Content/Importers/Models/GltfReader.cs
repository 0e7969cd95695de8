using System.Text.Json.Nodes;
using Gltf = SharpGLTF.Schema2;
using JsonNode = System.Text.Json.Nodes.JsonNode;

namespace Orvane.Content;

/// <summary>
/// Converts a binary glTF file into a model. The x axis of glTF points in the opposite direction to the game's x axis,
/// so all positions and rotations are mirrored.
/// </summary>
public sealed partial class GltfReader
{
    /// <summary>
    /// Nodes whose names begin with this word are the ground on which figures can walk. Their triangles are invisible.
    /// </summary>
    private const string GroundNode = "navigation";

    private readonly Gltf.ModelRoot file;

    /// <summary>All nodes of the scene. Parents come before their children.</summary>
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

    /// <exception cref="InvalidDataException">The game can't use the file. The message contains the reason.</exception>
    public static Model Read(byte[] bytes)
    {
        // Switch off the checks of the library. This class checks what the game needs, with messages that artists
        // understand.
        var settings = new Gltf.ReadSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip };
        return new GltfReader(Gltf.ModelRoot.ParseGLB(bytes, settings)).CreateModel();
    }

    private static Vector3 Mirror(Vector3 position) => position with { X = -position.X };

    private static Quaternion Mirror(Quaternion rotation) => new(rotation.X, -rotation.Y, -rotation.Z, rotation.W);

    private static Matrix4x4 Mirror(Matrix4x4 matrix) =>
        Matrix4x4.CreateScale(-1, 1, 1) * matrix * Matrix4x4.CreateScale(-1, 1, 1);

    /// <summary>
    /// Converts a linear colour, as in glTF files, to a screen colour (approximately sRGB), as in the game.
    /// </summary>
    private static Vector4 ToScreenColour(Vector4 light)
    {
        var brightness = Vector3.SquareRoot(Vector3.Max(light.AsVector3(), Vector3.Zero));
        return new Vector4(brightness, light.W);
    }

    /// <summary>
    /// Returns a custom property that an artist has set in the modelling program, or null if it is not set.
    /// </summary>
    private static JsonNode? FindProperty(JsonNode? properties, string name) => (properties as JsonObject)?[name];

    private static bool? FindBoolProperty(JsonNode? properties, string name)
    {
        // Some programs write "true" for a checked box, and others write 1.
        string? text = FindProperty(properties, name)?.ToJsonString();
        return text == null ? null : text is "true" or "1";
    }

    private static string NameOf(Gltf.Node node) => node.Name ?? $"node{node.LogicalIndex}";

    private static Texture ReadTexture(Gltf.Image image)
    {
        var texture = TextureImporter.Decode(image.Content.Content.Span);
        texture.Name = image.Name ?? $"texture{image.LogicalIndex}";
        return texture;
    }

    /// <summary>
    /// Converts a material. Custom properties whose names begin with an underscore are copied to the game's material.
    /// </summary>
    private Material ReadMaterial(Gltf.Material source)
    {
        var baseColour = source.FindChannel("BaseColor");
        var colour = ToScreenColour(baseColour?.Color ?? Vector4.One);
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
        if (FindBoolProperty(material.Extras, "additive") == true)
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
        CheckNames(modelNodes, clips);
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

    /// <summary>
    /// Throws an exception if a bone or an animated node has the same name as another node. The game finds bones and
    /// animated nodes by name.
    /// </summary>
    private void CheckNames(ModelNode[] modelNodes, Clip[] clips)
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
        if (FindBoolProperty(node.Extras, "hidden") == true)
            marks |= NodeMarks.Hidden;
        if (FindBoolProperty(node.Extras, "detail") == true)
            marks |= NodeMarks.Detail;
        if (FindBoolProperty(node.Extras, "shadow") == false)
            marks |= NodeMarks.NoShadow;

        var local = node.LocalTransform.GetDecomposed();
        var transform = new LocalTransform(Mirror(local.Translation), Mirror(local.Rotation), local.Scale);
        int parent = nodes.IndexOf(node.VisualParent);
        return new ModelNode(NameOf(node), parent, transform, GetMeshIndex(node), marks);
    }

    /// <summary>
    /// Returns the index of the node's mesh, or -1 if the node has none. Several nodes can use the same mesh.
    /// </summary>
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
