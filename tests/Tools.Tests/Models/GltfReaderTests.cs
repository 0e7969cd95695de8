using System.Runtime.InteropServices;
using Orvane.Content;
using SharpGLTF.Memory;
using SkiaSharp;
using Gltf = SharpGLTF.Schema2;

namespace Orvane.Tools.Tests;

public sealed class GltfReaderTests : IDisposable
{
    private static readonly Vector3[] Floor = [new(0, 0, 0), new(0, 0, 4), new(4, 0, 0)];

    private readonly TestClient game = new();
    private readonly Gltf.ModelRoot file = Gltf.ModelRoot.CreateModel();

    private Gltf.Scene Scene => file.UseScene(0);

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_mesh_is_mirrored_and_still_faces_outwards()
    {
        var node = Scene.CreateNode("grass");
        node.Extras = Json("""{ "detail": true }""");
        var primitive = AddMesh(node, Floor, [0, 1, 2]);
        Set(primitive, "COLOR_0", [.. Floor.Select(_ => new Vector4(0.25f, 1, 0, 0.5f))]);
        primitive.Material = PaintedMaterial();

        var renderer = Import().Find<MeshRenderer>()!;
        var corners = renderer.Mesh!.Chunks[0].Levels[0].Vertices;
        Assert.Equal(new Box3(new(-4, 0, 0), new(0, 0, 4)), renderer.Mesh.Bounds);
        Assert.Equal((Vector3.UnitY, new Bytes4(128, 255, 0, 128)), (corners[0].Normal, corners[0].Colour));
        Assert.Equal((true, false), (renderer.IsDetail, renderer.CastsShadow));
        var material = renderer.Materials[0]!;
        Assert.Equal(
            (Shading.Blend, 0.5f, new Bytes4(255, 0, 0, 64)),
            (material.Shading, material.GetFloat("_ScrollU"), material.Texture!.Pixels[0])
        );
    }

    [Fact]
    public void A_skin_bends_as_in_the_file_and_keeps_only_the_bones_it_uses()
    {
        var root = Scene.CreateNode("root");
        var arm = root.CreateNode("arm");
        arm.LocalTransform = new SharpGLTF.Transforms.AffineTransform(null, null, new Vector3(1, 0, 0));
        var body = Scene.CreateNode("body");
        var primitive = AddMesh(body, Floor, [0, 1, 2]);
        Set(
            primitive,
            "JOINTS_0",
            [.. Floor.Select(_ => new Bytes4(0, 1, 0, 0))],
            new AttributeFormat(Gltf.DimensionType.VEC4, Gltf.EncodingType.UNSIGNED_BYTE)
        );
        Set(primitive, "WEIGHTS_0", [.. Floor.Select(_ => new Vector4(0, 0.9f, 0, 0))]);
        body.Skin = file.CreateSkin();
        body.Skin.BindJoints(root, arm);
        var raise = file.CreateAnimation("raise");
        var upright = Quaternion.CreateFromAxisAngle(Vector3.UnitZ, MathF.PI / 2);
        raise.CreateRotationChannel(
            arm,
            new Dictionary<float, Quaternion> { [0] = Quaternion.Identity, [0.5f] = upright }
        );
        raise.Extras = Json("""{ "events": [{ "time": 0.25, "call": "SetLayerOfTree('struck')" }] }""");

        var figure = Import("play='raise'");
        game.Wait(1);
        var skin = figure.Find<SkinnedMeshRenderer>()!;
        var tip = skin.Mesh!.Chunks[0].Levels[0].Vertices.Single(corner => corner.Position.X == -4);
        Assert.Equal(["arm"], skin.Mesh.BoneNames);
        Near.Equal(new Vector3(-1, 3, 0), skin.ToWorld(tip));
        Assert.Equal("struck", figure.Layer);
    }

    [Fact]
    public void The_navigation_node_becomes_ground_and_is_not_drawn()
    {
        var node = Scene.CreateNode("navigation");
        node.LocalMatrix = Matrix4x4.CreateTranslation(0, 2, 0);
        AddMesh(node, Floor, [0, 1, 2]);

        Assert.Empty(Import("position='0 0 10'").FindAll<Renderer>());
        Assert.True(Navigation.TryFindNearest(new Vector3(-1, 3, 11), 1.5f, out var ground));
        Near.Equal(new Vector3(-1, 2, 11), ground);
    }

    [Fact]
    public void A_large_landscape_is_split_into_chunks_whose_simplified_versions_keep_its_shape()
    {
        const int side = 270;
        static float Height(float x, float z) => MathF.Sin(x * 0.4f) * MathF.Cos(z * 0.3f);
        var grid = Enumerable.Range(0, side * side);
        AddMesh(
            Scene.CreateNode("hills"),
            [
                .. grid.Select(i => new Vector2(i % side, i / side) * 0.2f)
                    .Select(at => new Vector3(at.X, Height(at.X, at.Y), at.Y)),
            ],
            [
                .. grid.Where(i => i % side < side - 1 && i / side < side - 1)
                    .SelectMany(i => new[] { i, i + side, i + 1, i + 1, i + side, i + side + 1 }),
            ]
        );

        var chunks = Import().Find<Renderer>()!.Mesh!.Chunks;
        Assert.Equal((side - 1) * (side - 1) * 6, chunks.Sum(chunk => chunk.Levels[0].Indices.Length));
        Assert.All(chunks, chunk =>
        {
            var coarse = chunk.Within(0.02f);
            var triangles = coarse.Indices.Select(index => coarse.Vertices[index].Position).Chunk(3).ToList();
            Assert.True(chunk.Bounds.Size.X < 13 && coarse.Indices.Length < chunk.Levels[0].Indices.Length / 4);
            Assert.All(triangles.Select(t => (t[0] + t[1] + t[2]) / 3), middle =>
                Assert.Equal(Height(-middle.X, middle.Z), middle.Y, 0.08f)
            );
            Assert.Equal(AreaFromAbove(chunk.Levels[0]), AreaFromAbove(coarse), 0.5f);
        });
    }

    [Fact]
    public void Two_sided_grass_blades_are_not_simplified_away_up_close()
    {
        var blades = Enumerable.Range(0, 100);
        AddMesh(
            Scene.CreateNode("grass"),
            [.. blades.SelectMany(i => new Vector3[] { new(0, 0, i), new(0.05f, 0, i), new(0, 0.3f, i) })],
            [.. blades.SelectMany(i => new[] { 0, 1, 2, 0, 2, 1 }.Select(corner => i * 3 + corner))]
        );
        Assert.Equal(600, Import().Find<Renderer>()!.Mesh!.Chunks[0].Within(0.01f).Indices.Length);
    }

    [Fact]
    public void A_distant_figure_keeps_more_detail_in_its_face_than_in_its_back()
    {
        const int side = 24;
        var grid = Enumerable.Range(0, side * side);
        Vector3[] relief =
        [
            .. grid.Select(i => new Vector3(i % side, MathF.Sin(i % side) * MathF.Cos(i / side), i / side) * 0.1f),
        ];
        var body = Scene.CreateNode("body");
        var primitive = AddMesh(
            body,
            [.. relief, .. relief.Select(at => at + new Vector3(9, 0, 0))],
            [
                .. grid.Where(i => i % side < side - 1 && i / side < side - 1)
                    .SelectMany(i => new[] { i, i + side, i + 1, i + 1, i + side, i + side + 1 })
                    .SelectMany(i => new[] { i, i + side * side })
                    .Chunk(6)
                    .SelectMany(six => new[] { six[0], six[2], six[4], six[1], six[3], six[5] }),
            ]
        );
        Set(
            primitive,
            "JOINTS_0",
            [.. Enumerable.Range(0, side * side * 2).Select(i => new Bytes4((byte)(i / side / side), 0, 0, 0))],
            new AttributeFormat(Gltf.DimensionType.VEC4, Gltf.EncodingType.UNSIGNED_BYTE)
        );
        Set(primitive, "WEIGHTS_0", [.. Enumerable.Range(0, side * side * 2).Select(_ => Vector4.UnitX)]);
        body.Skin = file.CreateSkin();
        var chest = Scene.CreateNode("chest");
        body.Skin.BindJoints(chest.CreateNode("head"), chest);

        var mesh = Import().Find<SkinnedMeshRenderer>()!.Mesh!;
        var coarse = mesh.Chunks[0].Levels[2];
        var left = coarse.Indices.CountBy(index => mesh.BoneNames[coarse.Vertices[index].Bones.X]).ToDictionary();
        Assert.True(
            left["head"] > left["chest"] * 1.3f,
            $"{left["head"]} corners of the face, {left["chest"]} of the back"
        );
    }

    [Theory]
    [InlineData("arm", """{ "events": [] }""", "Several nodes have the name \"arm\"")]
    [InlineData("leg", """{ "events": [{ "time": 3, "call": "Late()" }] }""", "only lasts")]
    [InlineData("leg", """{ "events": [{ "time": 0, "call": "Open(" }] }""", "is no call")]
    public void Mistakes_in_a_model_file_are_explained(string otherNode, string extras, string message)
    {
        Scene.CreateNode(otherNode);
        var clip = file.CreateAnimation("wave");
        clip.CreateTranslationChannel(
            Scene.CreateNode("arm"),
            new Dictionary<float, Vector3> { [0] = Vector3.Zero, [1] = Vector3.One }
        );
        clip.Extras = Json(extras);
        Assert.Contains(message, Record.Exception(() => Import()).Message);
    }

    private static System.Text.Json.Nodes.JsonNode Json(string text) => System.Text.Json.Nodes.JsonNode.Parse(text)!;

    private static float AreaFromAbove(Geometry geometry) =>
        geometry
            .Indices.Select(index => geometry.Vertices[index].Position)
            .Chunk(3)
            .Sum(t => Vector3.Cross(t[1] - t[0], t[2] - t[0]).Y / 2);

    private SceneObject Import(string settings = "")
    {
        var bytes = file.WriteGLB(new Gltf.WriteSettings { Validation = SharpGLTF.Validation.ValidationMode.Skip });
        TestModels.Open(GltfReader.Read([.. bytes]));
        return game.Make($"<model src='figure' {settings}/>");
    }

    private Gltf.Material PaintedMaterial()
    {
        using var picture = new SKBitmap(1, 1, SKColorType.Rgba8888, SKAlphaType.Unpremul);
        picture.SetPixel(0, 0, new SKColor(255, 0, 0, 64));
        var material = file.CreateMaterial("water");
        (material.Alpha, material.Extras) = (Gltf.AlphaMode.BLEND, Json("""{ "_ScrollU": 0.5 }"""));
        material.InitializePBRMetallicRoughness();
        material
            .FindChannel("BaseColor")!
            .Value.SetTexture(0, file.UseImage(picture.Encode(SKEncodedImageFormat.Png, 100).ToArray()));
        return material;
    }

    private Gltf.MeshPrimitive AddMesh(Gltf.Node node, Vector3[] points, int[] indices)
    {
        node.Mesh = file.CreateMesh(node.Name);
        var primitive = node.Mesh.CreatePrimitive();
        Set(primitive, "POSITION", points, AttributeFormat.Float3);
        var accessor = file.CreateAccessor();
        accessor.SetIndexData(Stored(indices), 0, indices.Length, Gltf.IndexEncodingType.UNSIGNED_INT);
        primitive.SetIndexAccessor(accessor);
        return primitive;
    }

    private void Set(Gltf.MeshPrimitive primitive, string name, Vector4[] values) =>
        Set(primitive, name, values, AttributeFormat.Float4);

    private void Set<T>(Gltf.MeshPrimitive primitive, string name, T[] values, AttributeFormat format)
        where T : unmanaged
    {
        var accessor = file.CreateAccessor();
        accessor.SetVertexData(Stored(values), 0, values.Length, format);
        primitive.SetVertexAccessor(name, accessor);
    }

    private Gltf.BufferView Stored<T>(T[] values)
        where T : unmanaged => file.UseBufferView(MemoryMarshal.AsBytes(values.AsSpan()).ToArray());
}
