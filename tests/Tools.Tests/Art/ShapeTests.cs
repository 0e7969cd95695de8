using Orvane.Art;
using SharpGLTF.Schema2;

namespace Orvane.Tools.Tests;

public sealed class ShapeTests
{
    private static readonly Dictionary<string, Action<Shape>> Solids = new()
    {
        ["box"] = shape => shape.Box(Vector3.Zero, new(1, 2, 3), Turns.Euler(20, 30)),
        ["bevelled box"] = shape => shape.Box(Vector3.Zero, new(1, 2, 3), bevel: 0.2f),
        ["ball"] = shape => shape.Ball(Vector3.Zero, Vector3.One, turn: Turns.Euler(120)),
        ["loft downwards"] = shape => shape.Loft([new(Vector3.UnitY, 1), new(-Vector3.UnitY, 1)], 6),
        ["rod"] = shape => shape.Rod(-Vector3.UnitZ, Vector3.UnitZ, 0.3f),
        ["mirrored"] = shape => shape.AddMirrored(() => shape.Box(Vector3.UnitX * 0.1f, Vector3.One)),
    };

    public static TheoryData<string> Names => [.. Solids.Keys];

    [Theory]
    [MemberData(nameof(Names))]
    public void Every_solid_is_closed_and_faces_outwards_in_its_file(string name)
    {
        var shape = new Shape();
        Solids[name](shape);
        var file = new GlbFile();
        file.AddNode("solid").Mesh = file.AddMesh("solid", shape);

        var read = ModelRoot.ParseGLB(file.ToBytes()).LogicalMeshes[0].Primitives[0];

        var points = read.GetVertexAccessor("POSITION").AsVector3Array();
        var faces = read.GetTriangleIndices()
            .Select(three =>
                (points[three.A], Vector3.Cross(points[three.B] - points[three.A], points[three.C] - points[three.A]))
            )
            .ToList();
        Assert.All(faces, face => Assert.True(Vector3.Dot(face.Item1, face.Item2) > 0));
        Assert.True(faces.Aggregate(Vector3.Zero, (sum, face) => sum + face.Item2).Length() < 0.01f);
    }

    [Fact]
    public void Ground_under_a_roof_is_darker_than_in_the_open()
    {
        var (ground, roof) = (new Shape(), new Shape());
        ground.Sheet(10, 1, (column, row) => ground.VertexAt(new(column, 0, row)));
        roof.Box(new(0, 0.3f, 0), new(4, 0.1f, 4), bevel: 0.02f);

        new AmbientOcclusion(ground, roof).Bake(ground, reach: 2);

        Assert.InRange(ground.Vertices[0].Openness, 0, 0.5f);
        Assert.Equal(1, ground.Vertices[^1].Openness);
    }
}
