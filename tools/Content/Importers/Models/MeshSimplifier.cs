namespace Orvane.Content;

/// <summary>
/// Creates simpler versions of a mesh for distant objects (levels of detail). To remove triangles, the simplifier
/// merges neighbouring points. A triangle disappears when two of its corners become the same point.
/// </summary>
internal sealed class MeshSimplifier
{
    /// <summary>With a higher value, simplified meshes keep more of their colours, but less of their shape.</summary>
    private const float ColourWeight = 0.25f;

    private const int MinTriangles = 24;
    private const float RadiusOfThinParts = 0.06f;
    private const float MaxImportance = 2.2f;

    /// <summary>
    /// The first three corners belong to the first triangle, the next three to the second triangle, and so on.
    /// </summary>
    private readonly Vertex[] corners;

    /// <summary>The point of each corner. Corners with the same position and the same bones share a point.</summary>
    private readonly Point[] pointOf;

    private readonly bool[] isTriangleRemoved;
    private readonly List<Point> points = [];
    private readonly PriorityQueue<Merge, (float Error, int Order)> possibleMerges = new();

    private int triangleCount;
    private int mergeCount;
    private float largestError;

    private MeshSimplifier(Geometry original, string[] bones)
    {
        corners = [.. original.Indices.Select(index => original.Vertices[index])];
        pointOf = new Point[corners.Length];
        triangleCount = corners.Length / 3;
        isTriangleRemoved = new bool[triangleCount];
        CreatePoints();
        if (bones.Length > 0)
            FindImportantParts(bones);
        for (int triangle = 0; triangle < isTriangleRemoved.Length; triangle++)
            AddPlanes(triangle);
        points.ForEach(AddBestMerge);
    }

    /// <summary>Returns the original mesh, followed by versions with fewer and fewer triangles.</summary>
    /// <param name="bones">Names of the bones that move the mesh. Empty for scenery.</param>
    public static Geometry[] CreateLevels(Geometry original, string[] bones)
    {
        var simplifier = new MeshSimplifier(original, bones);
        List<Geometry> levels = [original];

        // Figures have more levels of detail than scenery, with smaller steps between them. So the first levels still
        // look almost like the original, and the game can show them even at short distances. This saves time when many
        // figures are visible.
        bool isFigure = bones.Length > 0;
        int maxLevels = isFigure ? 7 : 5;
        int trianglesKeptInPercent = isFigure ? 60 : 45;
        while (levels.Count < maxLevels && simplifier.triangleCount >= MinTriangles * 2)
        {
            int countBefore = simplifier.triangleCount;
            simplifier.ReduceTo(countBefore * trianglesKeptInPercent / 100);

            // A level with nearly as many triangles as the previous level would waste memory.
            bool hasChangedEnough = simplifier.triangleCount <= countBefore * 0.85f;
            if (simplifier.triangleCount == 0 || !hasChangedEnough)
                break;
            if (simplifier.CreateGeometry() is not { } level)
                break;
            levels.Add(level);
        }

        return [.. levels];
    }

    private static int NextInTriangle(int corner) => corner % 3 == 2 ? corner - 2 : corner + 1;

    private static int PreviousInTriangle(int corner) => NextInTriangle(NextInTriangle(corner));

    private static float ColourDifference(in Vertex first, in Vertex second) =>
        Vector4.Distance(first.Colour.ToFractions(), second.Colour.ToFractions()) * 0.5f;

    private static bool HaveSameColour(in Vertex first, in Vertex second) =>
        first.Colour == second.Colour && first.U == second.U && first.V == second.V;

    private void CreatePoints()
    {
        var pointsByKey = new Dictionary<(Vector3, Bytes4, Bytes4), Point>();
        for (int corner = 0; corner < corners.Length; corner++)
        {
            var vertex = corners[corner];

            // Positions count as equal if they differ by less than a tenth of a millimetre.
            var key = (Vector3.Round(vertex.Position * 10000f), vertex.Bones, vertex.Weights);
            if (!pointsByKey.TryGetValue(key, out var point))
            {
                point = new Point(vertex);
                pointsByKey[key] = point;
                points.Add(point);
            }

            pointOf[corner] = point;
        }

        for (int corner = 0; corner < corners.Length; corner++)
        {
            var point = pointOf[corner];
            var next = pointOf[NextInTriangle(corner)];
            var previous = pointOf[PreviousInTriangle(corner)];
            bool hasMergedCorners = point == next || next == previous || previous == point;
            if (hasMergedCorners)
                RemoveTriangleOf(corner);
            else
                point.Corners.Add(corner);
        }
    }

    private void FindImportantParts(string[] bones)
    {
        for (int corner = 0; corner < corners.Length; corner++)
        {
            int next = NextInTriangle(corner);
            bool isFace = bones[corners[corner].Bones.X] is "head" or "jaw";
            float importance = isFace ? MaxImportance : ImportanceOfEdge(corners[corner], corners[next]);
            pointOf[corner].Importance = MathF.Max(pointOf[corner].Importance, importance);
            pointOf[next].Importance = MathF.Max(pointOf[next].Importance, importance);
        }
    }

    private static float ImportanceOfEdge(in Vertex first, in Vertex second)
    {
        float curvature = Vector3.Distance(first.Normal, second.Normal);
        float radius = Vector3.Distance(first.Position, second.Position) / MathF.Max(curvature, 1e-3f);
        return Math.Clamp(RadiusOfThinParts / MathF.Max(radius, 1e-3f), 1f, MaxImportance);
    }

    private void RemoveTriangleOf(int corner)
    {
        int triangle = corner / 3;
        if (isTriangleRemoved[triangle])
            return;
        isTriangleRemoved[triangle] = true;
        triangleCount--;
    }

    private void AddPlanes(int triangle)
    {
        int firstCorner = triangle * 3;
        var normal = NormalOf(firstCorner, pointOf[firstCorner].Position);
        if (isTriangleRemoved[triangle] || normal.LengthSquared() < 1e-18f)
            return;
        float twiceArea = normal.Length();
        normal /= twiceArea;
        for (int corner = firstCorner; corner < firstCorner + 3; corner++)
        {
            var point = pointOf[corner];
            point.OriginalPlanes.Add(normal, point.Position, twiceArea);
            if (IsBorder(corner, normal))
                KeepEdgeInPlace(point, pointOf[NextInTriangle(corner)], normal);
        }
    }

    private static void KeepEdgeInPlace(Point start, Point end, Vector3 triangleNormal)
    {
        var edge = end.Position - start.Position;
        var borderNormal = Vector3.Normalize(Vector3.Cross(edge, triangleNormal));
        start.OriginalPlanes.Add(borderNormal, start.Position, edge.LengthSquared());
        end.OriginalPlanes.Add(borderNormal, start.Position, edge.LengthSquared());
    }

    /// <summary>
    /// Returns true if the surface ends or changes its colour at the edge from this corner to the next one.
    /// </summary>
    private bool IsBorder(int corner, Vector3 normal)
    {
        foreach (int other in pointOf[corner].Corners)
        {
            bool hasSameEdge = pointOf[PreviousInTriangle(other)] == pointOf[NextInTriangle(corner)];
            if (!hasSameEdge || !HaveSameColour(corners[other], corners[corner]))
                continue;

            // The back of a thin sheet has the same edges, but faces the other way.
            var otherNormal = Vector3.Normalize(NormalOf(other, pointOf[other].Position));
            bool isOnSameSide = Vector3.Dot(otherNormal, normal) > -0.7f;
            if (isOnSameSide)
                return false;
        }

        return true;
    }

    private Vector3 NormalOf(int corner, Vector3 cornerPosition) =>
        Vector3.Cross(
            pointOf[NextInTriangle(corner)].Position - cornerPosition,
            pointOf[PreviousInTriangle(corner)].Position - cornerPosition
        );

    private void AddBestMerge(Point point)
    {
        point.CancelPlannedMerge();
        point.Corners.RemoveAll(corner => isTriangleRemoved[corner / 3]);
        Point? bestTarget = null;
        float smallestError = float.MaxValue;
        foreach (int corner in point.Corners)
        {
            foreach (int neighbour in (ReadOnlySpan<int>)[NextInTriangle(corner), PreviousInTriangle(corner)])
            {
                float error = ErrorOfMerge(corner, neighbour);
                if (error < smallestError && !WouldFlipOrTiltTriangle(point, pointOf[neighbour]))
                {
                    bestTarget = pointOf[neighbour];
                    smallestError = error;
                }
            }
        }

        if (bestTarget == null)
            return;
        possibleMerges.Enqueue(new Merge(point, bestTarget, point.Version), (smallestError, mergeCount));
        mergeCount++;
    }

    private float ErrorOfMerge(int corner, int neighbour)
    {
        var point = pointOf[corner];
        var target = pointOf[neighbour];
        float distance = Vector3.Distance(point.Position, target.Position);
        float colourError = ColourDifference(corners[corner], corners[neighbour]) * ColourWeight;

        // Avoid merges between points that have different bones. Otherwise, joints would not bend smoothly.
        bool hasSameBones = point.Skin == target.Skin;
        float jointError = hasSameBones ? 0f : 0.08f;
        const float minError = 0.002f;
        float shapeError = point.OriginalPlanes.AverageDistanceTo(target.Position);
        return (shapeError + distance * (colourError + jointError + minError)) * point.Importance;
    }

    private bool WouldFlipOrTiltTriangle(Point point, Point target)
    {
        foreach (int corner in point.Corners)
        {
            bool willDisappear =
                pointOf[NextInTriangle(corner)] == target || pointOf[PreviousInTriangle(corner)] == target;
            if (willDisappear)
                continue;
            var normalBefore = NormalOf(corner, point.Position);
            var normalAfter = NormalOf(corner, target.Position);
            if (Vector3.Dot(normalBefore, normalAfter) < 0.3f * normalBefore.Length() * normalAfter.Length())
                return true;
        }

        return false;
    }

    private void ReduceTo(int maxTriangles)
    {
        while (triangleCount > maxTriangles && possibleMerges.TryDequeue(out var merge, out var priority))
        {
            bool isCancelled = merge.Version != merge.Point.Version;
            if (isCancelled)
                continue;
            largestError = MathF.Max(largestError, priority.Error);
            MergeInto(merge.Point, merge.Target);
        }
    }

    private void MergeInto(Point point, Point target)
    {
        var neighbours = point
            .Corners.SelectMany(corner =>
                new[] { pointOf[NextInTriangle(corner)], pointOf[PreviousInTriangle(corner)] }
            )
            .Distinct()
            .ToList();

        // The triangles between the two points disappear. In them, each vertex is next to the one that replaces it.
        var replacements = new Dictionary<Vertex, Vertex>();
        foreach (int corner in point.Corners)
        {
            int next = NextInTriangle(corner);
            int previous = PreviousInTriangle(corner);
            if (pointOf[next] != target && pointOf[previous] != target)
                continue;
            replacements[corners[corner]] = corners[pointOf[next] == target ? next : previous];
            RemoveTriangleOf(corner);
        }

        foreach (int corner in point.Corners)
        {
            if (isTriangleRemoved[corner / 3])
                continue;
            if (!replacements.TryGetValue(corners[corner], out var replacement))
            {
                replacement = corners[corner] with
                {
                    Position = target.Position,
                    Bones = target.Skin.Bones,
                    Weights = target.Skin.Weights,
                };
            }

            corners[corner] = replacement;
            pointOf[corner] = target;
            target.Corners.Add(corner);
        }

        target.OriginalPlanes.Add(point.OriginalPlanes);
        point.Corners.Clear();
        point.CancelPlannedMerge();
        neighbours.ForEach(AddBestMerge);
    }

    /// <summary>
    /// Returns a mesh of the remaining triangles, or null if these triangles have more than
    /// <see cref="Geometry.MaxVertices"/> vertices.
    /// </summary>
    private Geometry? CreateGeometry()
    {
        var vertices = new OrderedDictionary<Vertex, ushort>();
        var indices = new List<ushort>();
        for (int corner = 0; corner < corners.Length; corner++)
        {
            if (isTriangleRemoved[corner / 3])
                continue;
            vertices.TryAdd(corners[corner], (ushort)vertices.Count);
            indices.Add(vertices[corners[corner]]);
        }

        return vertices.Count > Geometry.MaxVertices
            ? null
            : new Geometry([.. vertices.Keys], [.. indices], largestError);
    }

    private readonly record struct Merge(Point Point, Point Target, int Version);

    private sealed class Point(Vertex vertex)
    {
        public PlaneSum OriginalPlanes;
        public float Importance = 1f;

        public (Bytes4 Bones, Bytes4 Weights) Skin { get; } = (vertex.Bones, vertex.Weights);

        public Vector3 Position { get; } = vertex.Position;

        public List<int> Corners { get; } = [];

        public int Version { get; private set; }

        public void CancelPlannedMerge() => Version++;
    }
}
