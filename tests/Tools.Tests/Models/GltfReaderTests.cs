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
    // Number of vertices at each side of the landscape.
    private const int LandscapeSide = 270;

    // How far a simplified landscape may be from the original surface, in metres.
    private const float AllowedError = 0.02f;

    // Hills and valleys with many triangles. Importing them takes seconds, so several tests share them.
    private static readonly Lazy<MeshChunk[]> Landscape = new(ImportLandscape);
    private static readonly int[] LandscapeIndices = CreateGridIndices(LandscapeSide);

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
        // If only its corners were mirrored, the triangle would face downwards.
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
    public void A_material_keeps_its_texture_and_its_transparency()
    {
        var primitive = AddMesh(Scene.CreateNode("water"), Floor, indices: [0, 1, 2]);
        var colour = new SKColor(255, 0, 0, 64);
        primitive.Material = CreateTransparentMaterial(colourOfTexture: colour);

        var material = Import().Find<MeshRenderer>()!.Materials[0]!;

        // "Blend" means that the material is transparent.
        Assert.Equal(Shading.Blend, material.Shading);
        Assert.Equal(new Bytes4(colour.Red, colour.Green, colour.Blue, colour.Alpha), material.Texture!.Pixels[0]);
    }

    /// <summary>Artists write settings that only this game has into the "extras" of a material.</summary>
    [Fact]
    public void A_material_gets_the_speed_of_its_texture_from_its_extras()
    {
        var primitive = AddMesh(Scene.CreateNode("water"), Floor, indices: [0, 1, 2]);
        primitive.Material = file.CreateMaterial("flowing");
        primitive.Material.Extras = Json.Parse("""{ "_ScrollU": 0.5 }""");

        var material = Import().Find<MeshRenderer>()!.Materials[0]!;

        Assert.Equal(0.5f, material.GetFloat("_ScrollU"));
    }

    [Fact]
    public void A_mesh_follows_its_bones()
    {
        // In the game, the arm reaches from the shoulder at x = -1 to the hand at x = -4.
        var arm = AddBodyThatFollowsArm();
        // Raise the arm by 90 degrees.
        var raised = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.PI / 2);
        var rotations = new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [0.5f] = raised };
        file.CreateAnimation("raise").CreateRotationChannel(arm, rotations);

        var renderer = Import("play='raise'").Find<SkinnedMeshRenderer>()!;
        game.Wait(1);

        // Now the hand is above the shoulder. The distance between them is still 3 m.
        var shoulder = new Vector3(-1, 0, 0);
        var hand = renderer.Mesh!.Chunks[0].Levels[0].Vertices.Single(vertex => vertex.Position.X == -4);
        Near.Equal(shoulder + new Vector3(0, 3, 0), renderer.ToWorld(hand));
    }

    /// <summary>A helmet, for example, then has one bone instead of sixty.</summary>
    [Fact]
    public void A_mesh_forgets_bones_that_do_not_move_it()
    {
        // The body has two bones, "root" and "arm", but only the arm moves it.
        AddBodyThatFollowsArm();

        var mesh = Import().Find<SkinnedMeshRenderer>()!.Mesh!;

        Assert.Equal(["arm"], mesh.BoneNames);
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
    public void A_node_called_navigation_becomes_walkable_ground_and_is_not_drawn()
    {
        // Artists mark walkable ground with this name. Here it is 2 m high.
        var node = Scene.CreateNode("navigation");
        node.LocalMatrix = Matrix4x4.CreateTranslation(0, 2, 0);
        AddMesh(node, Floor, indices: [0, 1, 2]);

        var place = Import("position='0 0 10'");

        Assert.Empty(place.FindAll<Renderer>());
        // This point is on the triangle, which is 2 m high and begins at z = 10. Search it from 1 m above.
        var pointOnGround = new Vector3(-1, 2, 11);
        Assert.True(Navigation.TryFindNearest(pointOnGround + Vector3.UnitY, within: 1.5f, out var foundPoint));
        Near.Equal(pointOnGround, foundPoint);
    }

    /// <summary>The game then only draws the chunks that the camera sees.</summary>
    [Fact]
    public void A_large_landscape_is_cut_into_small_chunks()
    {
        var chunks = Landscape.Value;

        // The landscape is 54 m wide, and each chunk at most 13 m.
        Assert.All(chunks, chunk => Assert.InRange(chunk.Bounds.Size.X, 0, 13));
        // No triangle is missing.
        Assert.Equal(LandscapeIndices.Length, chunks.Sum(chunk => chunk.Levels[0].Indices.Length));
    }

    /// <summary>The game draws a simplified version of each chunk that is far away.</summary>
    [Fact]
    public void A_simplified_landscape_has_at_most_a_quarter_of_the_triangles()
    {
        Assert.All(Landscape.Value, chunk =>
        {
            var original = chunk.Levels[0];
            var simplified = chunk.Within(AllowedError);

            Assert.InRange(simplified.Indices.Length, 1, original.Indices.Length / 4);
        });
    }

    [Fact]
    public void A_simplified_landscape_has_no_holes_and_is_close_to_the_original_surface()
    {
        Assert.All(Landscape.Value, chunk =>
        {
            var original = chunk.Levels[0];
            var simplified = chunk.Within(AllowedError);

            // With a hole, the area would be smaller.
            Assert.Equal(AreaFromAbove(original), AreaFromAbove(simplified), tolerance: 0.5f);

            Assert.All(TrianglesOf(simplified), triangle =>
            {
                var middle = (triangle[0] + triangle[1] + triangle[2]) / 3;
                Assert.Equal(HeightOfLandscapeAt(middle), middle.Y, tolerance: 0.08f);
            });
        });
    }

    /// <summary>A simplified mesh could leave out thin blades, but players would see that.</summary>
    [Fact]
    public void Near_the_camera_all_blades_of_grass_are_drawn()
    {
        int[] indices = AddGrass(bladeCount: 100);

        var chunk = Import().Find<Renderer>()!.Mesh!.Chunks[0];

        // Near the camera, a mesh may differ from the original by 1 cm.
        var nearMesh = chunk.Within(0.01f);
        Assert.Equal(indices.Length, nearMesh.Indices.Length);
    }

    /// <summary>Players look at the face of a figure first.</summary>
    [Fact]
    public void A_distant_figure_keeps_more_detail_in_its_head_than_in_its_chest()
    {
        const float ClearlyMore = 1.3f;

        // The head and the chest have the same uneven surface.
        AddFigureWithEqualHeadAndChest();

        var mesh = Import().Find<SkinnedMeshRenderer>()!.Mesh!;

        // The first version is the original, and each further one is simpler.
        var distantVersion = mesh.Chunks[0].Levels[2];
        int headDetail = CountCornersOf("head");
        int chestDetail = CountCornersOf("chest");
        Assert.True(
            headDetail > chestDetail * ClearlyMore,
            $"{headDetail} corners of the head, {chestDetail} of the chest"
        );

        int CountCornersOf(string bone) =>
            distantVersion.Indices.Count(index => mesh.BoneNames[distantVersion.Vertices[index].Bones.X] == bone);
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
    [InlineData("""{ "time": 3, "call": "Late()" }""", "only lasts")] // The clip ends after one second.
    [InlineData("""{ "time": 0, "call": "Open(" }""", "is no call")] // The closing bracket is missing.
    public void A_clip_event_that_can_never_run_is_reported(string clipEvent, string reason)
    {
        var clip = CreateClip("wave", Scene.CreateNode("arm"));
        clip.Extras = Json.Parse($$"""{ "events": [{{clipEvent}}] }""");

        Assert.Contains(reason, Record.Exception(() => Import()).Message);
    }

    /// <summary>Imports hills with a vertex every 20 cm.</summary>
    private static MeshChunk[] ImportLandscape()
    {
        var vertices = new List<Vector3>();
        for (int i = 0; i < LandscapeSide * LandscapeSide; i++)
        {
            var position = new Vector3(i % LandscapeSide, 0, i / LandscapeSide) * 0.2f;
            // The importer mirrors x.
            position.Y = HeightOfLandscapeAt(position with { X = -position.X });
            vertices.Add(position);
        }

        var file = Gltf.ModelRoot.CreateModel();
        AddMesh(file.UseScene(0).CreateNode("hills"), [.. vertices], LandscapeIndices);
        var model = ModelFile.Read(ModelFile.Write(Read(file)));
        return model.Meshes[0].Chunks;
    }

    /// <summary>Returns how high the imported landscape is at a position.</summary>
    private static float HeightOfLandscapeAt(Vector3 position) =>
        MathF.Sin(-position.X * 0.4f) * MathF.Cos(position.Z * 0.3f);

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
        TestModels.Open(Read(file));
        return game.CreateFromLayout($"<model src='figure' {settings}/>");
    }

    private static Model Read(Gltf.ModelRoot file)
    {
        var bytes = file.WriteGLB(new Gltf.WriteSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip });
        return GltfReader.Read([.. bytes]);
    }

    /// <summary>
    /// Adds a triangle that follows the bone "arm", and returns this bone. The arm begins at x = 1, and the triangle
    /// reaches to x = 4. In the game, these are -1 and -4.
    /// </summary>
    private Gltf.Node AddBodyThatFollowsArm()
    {
        var root = Scene.CreateNode("root");
        var arm = root.CreateNode("arm");
        arm.LocalTransform = new SharpGLTF.Transforms.AffineTransform(null, null, new Vector3(1, 0, 0));
        var body = Scene.CreateNode("body");
        var primitive = AddMesh(body, Floor, indices: [0, 1, 2]);
        const byte Arm = 1;
        Set(primitive, "JOINTS_0", [.. Floor.Select(_ => new Bytes4(0, Arm, 0, 0))], BoneFormat);
        Set(primitive, "WEIGHTS_0", [.. Floor.Select(_ => new Vector4(0, 0.9f, 0, 0))]);
        body.Skin = file.CreateSkin();
        body.Skin.BindJoints(root, arm);
        return arm;
    }

    /// <summary>Adds blades, each of which is a triangle with two sides. Returns the indices of the mesh.</summary>
    private int[] AddGrass(int bladeCount)
    {
        var vertices = new List<Vector3>();
        var indices = new List<int>();
        for (int blade = 0; blade < bladeCount; blade++)
        {
            int first = vertices.Count;
            vertices.AddRange([new(0, 0, blade), new(0.05f, 0, blade), new(0, 0.3f, blade)]);
            indices.AddRange([first, first + 1, first + 2]);
            indices.AddRange([first, first + 2, first + 1]);
        }

        AddMesh(Scene.CreateNode("grass"), [.. vertices], [.. indices]);
        return [.. indices];
    }

    /// <summary>Adds two equal, uneven surfaces side by side, which follow the bones "head" and "chest".</summary>
    private void AddFigureWithEqualHeadAndChest()
    {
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
    }

    /// <summary>Adds a clip that moves a node for a second.</summary>
    private Gltf.Animation CreateClip(string name, Gltf.Node node)
    {
        var clip = file.CreateAnimation(name);
        clip.CreateTranslationChannel(node, new Dictionary<float, Vector3> { [0] = Vector3.Zero, [1] = Vector3.One });
        return clip;
    }

    private Gltf.Material CreateTransparentMaterial(SKColor colourOfTexture)
    {
        using var picture = new SKBitmap(1, 1, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        picture.SetPixel(0, 0, colourOfTexture);
        var material = file.CreateMaterial("material");
        material.Alpha = Gltf.AlphaMode.BLEND;
        material.InitializePBRMetallicRoughness();
        var image = file.UseImage(picture.Encode(SKEncodedImageFormat.Png, 100).ToArray());
        material.FindChannel("BaseColor")!.Value.SetTexture(0, image);
        return material;
    }

    private static Gltf.MeshPrimitive AddMesh(Gltf.Node node, Vector3[] vertices, int[] indices)
    {
        var file = node.LogicalParent;
        node.Mesh = file.CreateMesh(node.Name);
        var primitive = node.Mesh.CreatePrimitive();
        Set(primitive, "POSITION", vertices, AttributeFormat.Float3);
        var accessor = file.CreateAccessor();
        accessor.SetIndexData(Store(file, indices), 0, indices.Length, Gltf.IndexEncodingType.UNSIGNED_INT);
        primitive.SetIndexAccessor(accessor);
        return primitive;
    }

    private static void Set(Gltf.MeshPrimitive primitive, string attribute, Vector4[] values) =>
        Set(primitive, attribute, values, AttributeFormat.Float4);

    /// <summary>Gives each vertex a value of an attribute.</summary>
    private static void Set<T>(Gltf.MeshPrimitive primitive, string attribute, T[] values, AttributeFormat format)
        where T : unmanaged
    {
        var file = primitive.LogicalParent.LogicalParent;
        var accessor = file.CreateAccessor();
        accessor.SetVertexData(Store(file, values), 0, values.Length, format);
        primitive.SetVertexAccessor(attribute, accessor);
    }

    private static Gltf.BufferView Store<T>(Gltf.ModelRoot file, T[] values)
        where T : unmanaged => file.UseBufferView(MemoryMarshal.AsBytes(values.AsSpan()).ToArray());
}
