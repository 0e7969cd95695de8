namespace Orvane.Content;

/// <summary>
/// Divides a mesh into parts. Parts of scenery that the camera does not see are not drawn. Each part also has few
/// enough vertices for the graphics card.
/// </summary>
internal static class MeshChunker
{
    /// <summary>Parts of scenery are smaller than this in every direction, in metres.</summary>
    private const float MaxSize = 7f;

    /// <summary>
    /// Smaller parts are not divided. Another draw call would take longer than the triangles that it saves.
    /// </summary>
    private const int MinTriangles = 500;

    /// <summary>Divides triangles into halves, again and again, until all parts are small enough.</summary>
    /// <param name="triangles">For each triangle, the indices of its vertices.</param>
    /// <param name="isFigure">True for a figure. It is only divided if it has too many vertices.</param>
    public static IEnumerable<Geometry> Split(Vertex[] vertices, List<(int A, int B, int C)> triangles, bool isFigure)
    {
        var bounds = triangles.Aggregate(Box3.Empty, (box, triangle) => box.Including(MiddleOf(triangle)));
        int longestAxis = LongestAxisOf(bounds.Size);
        bool hasFewVertices = Math.Min(vertices.Length, triangles.Count * 3) <= Geometry.MaxVertices;
        bool isSmall = bounds.Size[longestAxis] <= MaxSize || triangles.Count < MinTriangles * 2;
        if (hasFewVertices && (isFigure || isSmall))
            return [CreateGeometry(vertices, triangles)];

        // Both halves keep the order of the file, because neighbouring triangles are drawn faster one after the other.
        var lowerHalf = Enumerable
            .Range(0, triangles.Count)
            .OrderBy(index => MiddleOf(triangles[index])[longestAxis])
            .Take(triangles.Count / 2)
            .ToHashSet();
        List<(int A, int B, int C)> lower = [.. triangles.Where((_, index) => lowerHalf.Contains(index))];
        List<(int A, int B, int C)> upper = [.. triangles.Where((_, index) => !lowerHalf.Contains(index))];
        return Split(vertices, lower, isFigure).Concat(Split(vertices, upper, isFigure));

        Vector3 MiddleOf((int A, int B, int C) triangle) =>
            (vertices[triangle.A].Position + vertices[triangle.B].Position + vertices[triangle.C].Position) / 3f;
    }

    /// <summary>Returns 0 for x, 1 for y and 2 for z.</summary>
    private static int LongestAxisOf(Vector3 size)
    {
        if (size.X >= size.Y && size.X >= size.Z)
            return 0;
        return size.Z >= size.Y ? 2 : 1;
    }

    /// <summary>Creates a geometry that contains only the vertices of the given triangles.</summary>
    private static Geometry CreateGeometry(Vertex[] vertices, List<(int A, int B, int C)> triangles)
    {
        var usedVertices = new OrderedDictionary<Vertex, ushort>();
        var indices = new List<ushort>(triangles.Count * 3);
        foreach (var (a, b, c) in triangles)
        {
            foreach (int corner in (ReadOnlySpan<int>)[a, b, c])
            {
                usedVertices.TryAdd(vertices[corner], (ushort)usedVertices.Count);
                indices.Add(usedVertices[vertices[corner]]);
            }
        }

        return new Geometry([.. usedVertices.Keys], [.. indices]);
    }
}
