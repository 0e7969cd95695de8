namespace Orvane.Content;

/// <summary>
/// Cuts triangles into pieces that can be culled one by one and whose corners can be counted in 16 bits.
/// </summary>
internal static class MeshChunker
{
    /// <summary>Of pieces of scenery.</summary>
    private const float LargestSize = 7f;

    /// <summary>Below this a further draw call costs more than culling can save.</summary>
    private const int FewestTriangles = 500;

    /// <param name="isFigure">It moves as a whole, and is seen as a whole.</param>
    public static IEnumerable<Geometry> Split(Vertex[] vertices, List<(int A, int B, int C)> triangles, bool isFigure)
    {
        Vector3 Middle((int A, int B, int C) corners) =>
            (vertices[corners.A].Position + vertices[corners.B].Position + vertices[corners.C].Position) / 3f;

        var size = triangles.Aggregate(Box3.Empty, (box, triangle) => box.Including(Middle(triangle))).Size;
        var longest =
            size.X >= size.Y && size.X >= size.Z ? 0
            : size.Z >= size.Y ? 2
            : 1;
        var fits = Math.Min(vertices.Length, triangles.Count * 3) <= Geometry.MaxVertices;
        if (fits && (isFigure || size[longest] <= LargestSize || triangles.Count < FewestTriangles * 2))
            return [Gather(vertices, triangles)];

        // Both halves keep the order of the file, in which neighbouring triangles share their corners.
        var lower = Enumerable
            .Range(0, triangles.Count)
            .OrderBy(index => Middle(triangles[index])[longest])
            .Take(triangles.Count / 2);
        var isLower = lower.ToHashSet();
        return Split(vertices, [.. triangles.Where((_, index) => isLower.Contains(index))], isFigure)
            .Concat(Split(vertices, [.. triangles.Where((_, index) => !isLower.Contains(index))], isFigure));
    }

    private static Geometry Gather(Vertex[] vertices, List<(int A, int B, int C)> triangles)
    {
        var used = new OrderedDictionary<Vertex, ushort>();
        var indices = new List<ushort>(triangles.Count * 3);
        foreach (var corner in triangles.SelectMany(triangle => new[] { triangle.A, triangle.B, triangle.C }))
        {
            used.TryAdd(vertices[corner], (ushort)used.Count);
            indices.Add(used[vertices[corner]]);
        }

        return new Geometry([.. used.Keys], [.. indices]);
    }
}
