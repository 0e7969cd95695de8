using Orvane.Art;
using SharpGLTF.Schema2;

namespace Orvane.Tools.Tests;

/// <summary>Tests the shapes from which the generated models are made.</summary>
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

    /// <summary>Surfaces that face inwards are not drawn.</summary>
    [Theory]
    [MemberData(nameof(Names))]
    public void All_surfaces_of_a_solid_face_outwards(string name)
    {
        var triangles = BuildTriangles(name);

        Assert.All(triangles, triangle =>
        {
            // The middle of the solid is at (0, 0, 0), so this vector points outwards.
            var outwards = triangle.Corner;
            Assert.True(Vector3.Dot(outwards, triangle.Normal) > 0);
        });
    }

    [Theory]
    [MemberData(nameof(Names))]
    public void The_surface_of_a_solid_has_no_hole(string name)
    {
        var sumOfNormals = Vector3.Zero;
        foreach (var triangle in BuildTriangles(name))
            sumOfNormals += triangle.Normal;

        // Larger triangles have longer normals. On a closed surface, all normals cancel each other out.
        Assert.InRange(sumOfNormals.Length(), 0, 0.01f);
    }

    [Fact]
    public void The_ground_under_a_roof_is_darker_than_the_ground_in_the_open()
    {
        // The ground is ten metres long. A low roof covers the first two metres.
        var ground = new Shape();
        ground.Sheet(columns: 10, rows: 1, (column, row) => ground.VertexAt(new Vector3(column, 0, row)));
        var roof = new Shape();
        roof.Box(centre: new Vector3(0, 0.3f, 0), size: new Vector3(4, 0.1f, 4), bevel: 0.02f);

        new AmbientOcclusion(ground, roof).Bake(ground, reach: 2);

        // The openness says how much light reaches a point, from 0 to 1.
        var underTheRoof = ground.Vertices[0];
        var inTheOpen = ground.Vertices[^1];
        Assert.InRange(underTheRoof.Openness, 0, 0.5f);
        Assert.Equal(1, inTheOpen.Openness);
    }

    private static List<Triangle> BuildTriangles(string solid)
    {
        var shape = new Shape();
        Solids[solid](shape);
        var file = new GlbFile();
        file.AddNode("solid").Mesh = file.AddMesh("solid", shape);

        var mesh = ModelRoot.ParseGLB(file.ToBytes()).LogicalMeshes[0].Primitives[0];
        var vertices = mesh.GetVertexAccessor("POSITION").AsVector3Array();
        return
        [
            .. mesh.GetTriangleIndices()
                .Select(indices =>
                {
                    var corner = vertices[indices.A];
                    var normal = Vector3.Cross(vertices[indices.B] - corner, vertices[indices.C] - corner);
                    return new Triangle(corner, normal);
                }),
        ];
    }

    /// <param name="Normal">Its length is twice the area of the triangle.</param>
    private sealed record Triangle(Vector3 Corner, Vector3 Normal);
}
