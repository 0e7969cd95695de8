using System.Runtime.InteropServices;
using Orvane.Content;
using SharpGLTF.Memory;
using SkiaSharp;
using Gltf = SharpGLTF.Schema2;
using Json = System.Text.Json.Nodes.JsonNode;

namespace Orvane.Tools.Tests;

/// <summary>
/// Tests how models are imported. Each test writes a glTF file. In such files x points to the other side than in the
/// game, so the importer mirrors everything.
/// </summary>
public sealed class GltfReaderTests : IDisposable
{
    /// <summary>A triangle on the ground.</summary>
    private static readonly Vector3[] Floor = [new(0, 0, 0), new(0, 0, 4), new(4, 0, 0)];

    private static readonly AttributeFormat BoneFormat = new(Gltf.DimensionType.VEC4, Gltf.EncodingType.UNSIGNED_BYTE);

    private readonly TestClient game = new();
    private readonly Gltf.ModelRoot file = Gltf.ModelRoot.CreateModel();

    private Gltf.Scene Scene => file.UseScene(0);

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_mesh_is_mirrored_and_still_faces_upwards()
    {
        // The file contains a triangle on the ground.
        AddMesh(Scene.CreateNode("floor"), Floor, indices: [0, 1, 2]);

        var mesh = Import().Find<MeshRenderer>()!.Mesh!;

        // In the file, x goes from 0 to 4. In the game, x points to the other side.
        Assert.Equal(new Box3(new(-4, 0, 0), new(0, 0, 4)), mesh.Bounds);
        Assert.Equal(Vector3.UnitY, mesh.Chunks[0].Levels[0].Vertices[0].Normal);
    }

    [Fact]
    public void Vertex_colours_are_converted_from_linear_to_screen_colours()
    {
        var primitive = AddMesh(Scene.CreateNode("floor"), Floor, indices: [0, 1, 2]);
        Set(primitive, "COLOR_0", [.. Floor.Select(_ => new Vector4(0.25f, 1, 0, 0.5f))]);

        var vertex = Import().Find<MeshRenderer>()!.Mesh!.Chunks[0].Levels[0].Vertices[0];

        // The root of 0.25 is a half. The alpha stays the same.
        Assert.Equal(new Bytes4(128, 255, 0, 128), vertex.Colour);
    }

    [Fact]
    public void Small_details_such_as_grass_cast_no_shadow()
    {
        var node = Scene.CreateNode("grass");
        // The file says that this is only a detail.
        node.Extras = Json.Parse("""{ "detail": true }""");
        AddMesh(node, Floor, indices: [0, 1, 2]);

        var renderer = Import().Find<MeshRenderer>()!;

        Assert.True(renderer.IsDetail);
        Assert.False(renderer.CastsShadow);
    }

    [Fact]
    public void A_material_keeps_its_texture_its_transparency_and_the_numbers_in_its_extras()
    {
        var primitive = AddMesh(Scene.CreateNode("water"), Floor, indices: [0, 1, 2]);
        var paint = new SKColor(255, 0, 0, 64);
        primitive.Material = CreateTransparentMaterial(paint, extras: """{ "_ScrollU": 0.5 }""");

        var material = Import().Find<MeshRenderer>()!.Materials[0]!;

        // "Blend" means that the material is transparent.
        Assert.Equal(Shading.Blend, material.Shading);
        Assert.Equal(0.5f, material.GetFloat("_ScrollU"));
        Assert.Equal(new Bytes4(paint.Red, paint.Green, paint.Blue, paint.Alpha), material.Texture!.Pixels[0]);
    }

    [Fact]
    public void A_mesh_follows_its_bones_and_forgets_those_that_it_does_not_use()
    {
        // The arm is 1 m beside the root. The whole floor follows the arm.
        var root = Scene.CreateNode("root");
        var arm = root.CreateNode("arm");
        arm.LocalTransform = new SharpGLTF.Transforms.AffineTransform(null, null, new Vector3(1, 0, 0));
        var body = Scene.CreateNode("body");
        var primitive = AddMesh(body, Floor, indices: [0, 1, 2]);
        Set(primitive, "JOINTS_0", [.. Floor.Select(_ => new Bytes4(0, 1, 0, 0))], BoneFormat);
        Set(primitive, "WEIGHTS_0", [.. Floor.Select(_ => new Vector4(0, 0.9f, 0, 0))]);
        body.Skin = file.CreateSkin();
        body.Skin.BindJoints(root, arm);

        // The clip turns the arm by 90 degrees.
        var raise = file.CreateAnimation("raise");
        var upright = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.PI / 2);
        var rotations = new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [0.5f] = upright };
        raise.CreateRotationChannel(arm, rotations);

        var renderer = Import("play='raise'").Find<SkinnedMeshRenderer>()!;
        game.Wait(1);

        // The corner was 3 m beside the arm. Now it is 3 m above it. The game mirrors x, so the arm is at -1.
        Assert.Equal(["arm"], renderer.Mesh!.BoneNames);
        var corner = renderer.Mesh.Chunks[0].Levels[0].Vertices.Single(vertex => vertex.Position.X == -4);
        Near.Equal(new Vector3(-1, 3, 0), renderer.ToWorld(corner));
    }

    [Fact]
    public void A_clip_calls_the_methods_that_its_extras_name()
    {
        var node = Scene.CreateNode("arm");
        var clip = CreateClip("strike", node);
        // After a quarter of a second, the clip changes the layer of the figure.
        clip.Extras = Json.Parse("""{ "events": [{ "time": 0.25, "call": "SetLayerOfTree('struck')" }] }""");

        var figure = Import("play='strike'");
        game.Wait(1);

        Assert.Equal("struck", figure.Layer);
    }

    [Fact]
    public void The_node_navigation_becomes_walkable_ground_and_is_not_drawn()
    {
        // Artists mark walkable ground with this name.
        var node = Scene.CreateNode("navigation");
        node.LocalMatrix = Matrix4x4.CreateTranslation(0, 2, 0);
        AddMesh(node, Floor, indices: [0, 1, 2]);

        Assert.Empty(Import("position='0 0 10'").FindAll<Renderer>());
        // The ground is 2 m high, and x is mirrored. Search it from a point one metre above.
        Assert.True(Navigation.TryFindNearest(new Vector3(-1, 3, 11), within: 1.5f, out var ground));
        Near.Equal(new Vector3(-1, 2, 11), ground);
    }

    [Fact]
    public void A_large_landscape_is_cut_into_chunks_whose_simplified_versions_keep_its_shape()
    {
        // Hills with a vertex every 20 cm.
        const int Side = 270;
        var vertices = new List<Vector3>();
        for (int i = 0; i < Side * Side; i++)
        {
            float x = i % Side * 0.2f;
            float z = i / Side * 0.2f;
            vertices.Add(new Vector3(x, HeightAt(x, z), z));
        }

        AddMesh(Scene.CreateNode("hills"), [.. vertices], CreateGridIndices(Side));

        var chunks = Import().Find<Renderer>()!.Mesh!.Chunks;

        Assert.Equal(CreateGridIndices(Side).Length, chunks.Sum(chunk => chunk.Levels[0].Indices.Length));
        Assert.All(chunks, chunk =>
        {
            // The whole landscape has a width of 54 m.
            Assert.InRange(chunk.Bounds.Size.X, 0, 13);

            // The simplified version may differ by 2 cm.
            var detailed = chunk.Levels[0];
            var simplified = chunk.Within(0.02f);
            Assert.InRange(simplified.Indices.Length, 1, detailed.Indices.Length / 4);
            Assert.Equal(AreaFromAbove(detailed), AreaFromAbove(simplified), tolerance: 0.5f);
            foreach (var triangle in TrianglesOf(simplified))
            {
                var middle = (triangle[0] + triangle[1] + triangle[2]) / 3;
                Assert.Equal(HeightAt(-middle.X, middle.Z), middle.Y, tolerance: 0.08f);
            }
        });

        static float HeightAt(float x, float z) => MathF.Sin(x * 0.4f) * MathF.Cos(z * 0.3f);
    }

    [Fact]
    public void Near_blades_of_grass_are_not_simplified_away()
    {
        // Each blade is a triangle with a front and a back.
        const int BladeCount = 100;
        var vertices = new List<Vector3>();
        var indices = new List<int>();
        for (int blade = 0; blade < BladeCount; blade++)
        {
            int first = vertices.Count;
            vertices.AddRange([new(0, 0, blade), new(0.05f, 0, blade), new(0, 0.3f, blade)]);
            indices.AddRange([first, first + 1, first + 2]);
            indices.AddRange([first, first + 2, first + 1]);
        }

        AddMesh(Scene.CreateNode("grass"), [.. vertices], [.. indices]);

        var mesh = Import().Find<Renderer>()!.Mesh!;

        // Seen from near, a mesh may differ from the original by 1 cm, and all blades must be there.
        Assert.Equal(indices.Count, mesh.Chunks[0].Within(0.01f).Indices.Length);
    }

    [Fact]
    public void A_distant_figure_keeps_more_detail_in_its_face_than_in_its_chest()
    {
        // Two equal, uneven surfaces side by side. The first belongs to the head, and the second to the chest.
        const int Side = 24;
        const int VerticesOfPart = Side * Side;
        const int Head = 0;
        const int Chest = 1;
        var vertices = new List<Vector3>();
        var bones = new List<Bytes4>();
        foreach (byte bone in (byte[])[Head, Chest])
        {
            for (int i = 0; i < VerticesOfPart; i++)
            {
                int column = i % Side;
                int row = i / Side;
                float height = MathF.Sin(column) * MathF.Cos(row);
                vertices.Add(new Vector3(column, height, row) * 0.1f + new Vector3(9 * bone, 0, 0));
                bones.Add(new Bytes4(bone, 0, 0, 0));
            }
        }

        int[] indices = CreateGridIndices(Side);
        var body = Scene.CreateNode("body");
        var primitive = AddMesh(body, [.. vertices], [.. indices, .. indices.Select(index => index + VerticesOfPart)]);
        Set(primitive, "JOINTS_0", [.. bones], BoneFormat);
        Set(primitive, "WEIGHTS_0", [.. bones.Select(_ => Vector4.UnitX)]);
        body.Skin = file.CreateSkin();
        var chest = Scene.CreateNode("chest");
        body.Skin.BindJoints(chest.CreateNode("head"), chest);

        var mesh = Import().Find<SkinnedMeshRenderer>()!.Mesh!;

        // The game draws this version when the figure is far away.
        var simplified = mesh.Chunks[0].Levels[2];
        int headDetail = CountCornersOf("head");
        int chestDetail = CountCornersOf("chest");
        Assert.True(headDetail > chestDetail * 1.3f, $"{headDetail} corners of the head, {chestDetail} of the chest");

        int CountCornersOf(string bone) =>
            simplified.Indices.Count(index => mesh.BoneNames[simplified.Vertices[index].Bones.X] == bone);
    }

    [Fact]
    public void Two_nodes_with_the_same_name_are_reported()
    {
        Scene.CreateNode("arm");
        // The clip moves one of the two nodes, and could not say which.
        CreateClip("wave", Scene.CreateNode("arm"));

        Assert.Contains("Several nodes have the name \"arm\"", Record.Exception(() => Import()).Message);
    }

    [Theory]
    // The clip only lasts one second, and the second call has no closing bracket.
    [InlineData("""{ "time": 3, "call": "Late()" }""", "only lasts")]
    [InlineData("""{ "time": 0, "call": "Open(" }""", "is no call")]
    public void A_clip_event_that_can_never_run_is_reported(string clipEvent, string reason)
    {
        var clip = CreateClip("wave", Scene.CreateNode("arm"));
        clip.Extras = Json.Parse($$"""{ "events": [{{clipEvent}}] }""");

        Assert.Contains(reason, Record.Exception(() => Import()).Message);
    }

    /// <summary>Returns the triangles of a square grid of vertices.</summary>
    private static int[] CreateGridIndices(int side)
    {
        var indices = new List<int>();
        for (int row = 0; row < side - 1; row++)
        {
            for (int column = 0; column < side - 1; column++)
            {
                int corner = row * side + column;
                indices.AddRange([corner, corner + side, corner + 1]);
                indices.AddRange([corner + 1, corner + side, corner + side + 1]);
            }
        }

        return [.. indices];
    }

    private static IEnumerable<Vector3[]> TrianglesOf(Geometry geometry) =>
        geometry.Indices.Select(index => geometry.Vertices[index].Position).Chunk(3);

    private static float AreaFromAbove(Geometry geometry) =>
        TrianglesOf(geometry).Sum(corners => Vector3.Cross(corners[1] - corners[0], corners[2] - corners[0]).Y / 2);

    /// <summary>Imports the file and creates an object from it.</summary>
    private SceneObject Import(string settings = "")
    {
        var bytes = file.WriteGLB(new Gltf.WriteSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip });
        TestModels.Open(GltfReader.Read([.. bytes]));
        return game.Make($"<model src='figure' {settings}/>");
    }

    /// <summary>Adds a clip that moves a node for a second.</summary>
    private Gltf.Animation CreateClip(string name, Gltf.Node node)
    {
        var clip = file.CreateAnimation(name);
        clip.CreateTranslationChannel(node, new Dictionary<float, Vector3> { [0] = Vector3.Zero, [1] = Vector3.One });
        return clip;
    }

    private Gltf.Material CreateTransparentMaterial(SKColor colourOfTexture, string extras)
    {
        using var picture = new SKBitmap(1, 1, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        picture.SetPixel(0, 0, colourOfTexture);
        var material = file.CreateMaterial("material");
        material.Alpha = Gltf.AlphaMode.BLEND;
        material.Extras = Json.Parse(extras);
        material.InitializePBRMetallicRoughness();
        var image = file.UseImage(picture.Encode(SKEncodedImageFormat.Png, 100).ToArray());
        material.FindChannel("BaseColor")!.Value.SetTexture(0, image);
        return material;
    }

    private Gltf.MeshPrimitive AddMesh(Gltf.Node node, Vector3[] vertices, int[] indices)
    {
        node.Mesh = file.CreateMesh(node.Name);
        var primitive = node.Mesh.CreatePrimitive();
        Set(primitive, "POSITION", vertices, AttributeFormat.Float3);
        var accessor = file.CreateAccessor();
        accessor.SetIndexData(Store(indices), 0, indices.Length, Gltf.IndexEncodingType.UNSIGNED_INT);
        primitive.SetIndexAccessor(accessor);
        return primitive;
    }

    private void Set(Gltf.MeshPrimitive primitive, string attribute, Vector4[] values) =>
        Set(primitive, attribute, values, AttributeFormat.Float4);

    /// <summary>Gives each vertex a value of an attribute.</summary>
    private void Set<T>(Gltf.MeshPrimitive primitive, string attribute, T[] values, AttributeFormat format)
        where T : unmanaged
    {
        var accessor = file.CreateAccessor();
        accessor.SetVertexData(Store(values), 0, values.Length, format);
        primitive.SetVertexAccessor(attribute, accessor);
    }

    private Gltf.BufferView Store<T>(T[] values)
        where T : unmanaged => file.UseBufferView(MemoryMarshal.AsBytes(values.AsSpan()).ToArray());
}
