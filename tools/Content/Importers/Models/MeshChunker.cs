namespace Orvane.Content;

/// <summary>
/// Divides large meshes into parts, so that the game can skip the parts that the camera does not see.
/// </summary>
internal static class MeshChunker
{
    private const float MaxMetres = 7f;
    private const int MinTriangles = 500;

    public static IEnumerable<Geometry> Split(Vertex[] vertices, List<(int A, int B, int C)> triangles, bool isFigure)
    {
        var bounds = triangles.Aggregate(Box3.Empty, (box, triangle) => box.Including(MiddleOf(triangle)));
        int longestAxis = LongestAxisOf(bounds.Size);
        bool hasFewVertices = Math.Min(vertices.Length, triangles.Count * 3) <= Geometry.MaxVertices;
        bool isSmall = bounds.Size[longestAxis] <= MaxMetres || triangles.Count < MinTriangles * 2;
        if (hasFewVertices && (isFigure || isSmall))
            return [CreateGeometry(vertices, triangles)];

        var indicesOfLowerHalf = Enumerable
            .Range(0, triangles.Count)
            .OrderBy(index => MiddleOf(triangles[index])[longestAxis])
            .Take(triangles.Count / 2)
            .ToHashSet();

        // Keep the triangles of each half in their original order. The graphics card draws them faster in this order
        // than if they were sorted by position.
        List<(int A, int B, int C)> lower = [.. triangles.Where((_, index) => indicesOfLowerHalf.Contains(index))];
        List<(int A, int B, int C)> upper = [.. triangles.Where((_, index) => !indicesOfLowerHalf.Contains(index))];
        return Split(vertices, lower, isFigure).Concat(Split(vertices, upper, isFigure));

        Vector3 MiddleOf((int A, int B, int C) triangle) =>
            (vertices[triangle.A].Position + vertices[triangle.B].Position + vertices[triangle.C].Position) / 3f;
    }

    private static int LongestAxisOf(Vector3 size)
    {
        if (size.X >= size.Y && size.X >= size.Z)
            return 0;
        return size.Z >= size.Y ? 2 : 1;
    }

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
