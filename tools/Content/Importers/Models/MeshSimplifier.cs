namespace Orvane.Content;

/// <summary>
/// Creates simpler versions of a mesh (levels of detail), which are drawn for distant objects. The simplifier merges a
/// point into a neighbouring point, which removes the triangles between the two. It repeats this, beginning with the
/// least visible changes. In this class, a "corner" belongs to one triangle and has its own colour and normal. A
/// "point" is a position that several corners share.
/// </summary>
internal sealed class MeshSimplifier
{
    /// <summary>With a higher value, simplified meshes keep more of their colours, but less of their shape.</summary>
    private const float ColourWeight = 0.25f;

    /// <summary>
    /// Meshes with less than twice this number of triangles are not simplified further. Another step would remove about
    /// half of the triangles and leave too few.
    /// </summary>
    private const int MinTriangles = 24;

    /// <summary>
    /// Parts of a figure with a smaller radius than this, in metres, are simplified less. Examples are tails, horns and
    /// ribs.
    /// </summary>
    private const float ThinRadius = 0.06f;

    /// <summary>
    /// Changes to the face or to very thin parts of a figure count this many times, so that these parts are simplified
    /// less.
    /// </summary>
    private const float MaxImportance = 2.2f;

    /// <summary>
    /// The corners of all triangles. [0] to [2] belong to the first triangle, [3] to [5] to the second, and so on.
    /// </summary>
    private readonly Vertex[] corners;

    /// <summary>The point of each corner. Corners with the same position and the same bones share a point.</summary>
    private readonly Point[] pointOf;

    private readonly bool[] isTriangleRemoved;
    private readonly List<Point> points = [];

    /// <summary>
    /// Each entry merges a point of the mesh into a neighbouring point. The least visible merge comes first. "Order" is
    /// a running number that decides between merges with equal errors.
    /// </summary>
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

        // Many figures can be visible at once, so they have more versions than scenery, with smaller steps between
        // them.
        bool isFigure = bones.Length > 0;
        int maxLevels = isFigure ? 7 : 5;
        int trianglesKeptInPercent = isFigure ? 60 : 45;
        while (levels.Count < maxLevels && simplifier.triangleCount >= MinTriangles * 2)
        {
            int countBefore = simplifier.triangleCount;
            simplifier.ReduceTo(countBefore * trianglesKeptInPercent / 100);

            // Don't keep a version that has nearly as many triangles as the previous one, because it would waste
            // memory.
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

    /// <summary>Creates one point for all corners that have the same position and the same bones.</summary>
    private void CreatePoints()
    {
        var pointsByKey = new Dictionary<(Vector3, Bytes4, Bytes4), Point>();
        for (int corner = 0; corner < corners.Length; corner++)
        {
            var vertex = corners[corner];

            // Positions are equal if they differ by less than a tenth of a millimetre.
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
            // In a very thin triangle, two corners can belong to the same point. Such a triangle has no area, so remove
            // it.
            var point = pointOf[corner];
            var next = pointOf[NextInTriangle(corner)];
            var previous = pointOf[PreviousInTriangle(corner)];
            if (point == next || next == previous || previous == point)
                RemoveTriangleOf(corner);
            else
                point.Corners.Add(corner);
        }
    }

    /// <summary>
    /// Gives a higher importance to the face and to thin parts of a figure, so that they are simplified less.
    /// </summary>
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

    /// <summary>
    /// Returns a value above 1 if the surface is strongly curved between two corners, as in thin parts of a figure.
    /// Otherwise returns 1.
    /// </summary>
    private static float ImportanceOfEdge(in Vertex first, in Vertex second)
    {
        float curvature = Vector3.Distance(first.Normal, second.Normal);
        float radius = Vector3.Distance(first.Position, second.Position) / MathF.Max(curvature, 1e-3f);
        return Math.Clamp(ThinRadius / MathF.Max(radius, 1e-3f), 1f, MaxImportance);
    }

    private void RemoveTriangleOf(int corner)
    {
        int triangle = corner / 3;
        if (isTriangleRemoved[triangle])
            return;
        isTriangleRemoved[triangle] = true;
        triangleCount--;
    }

    /// <summary>
    /// Adds the plane of a triangle to its three points. The distance to these planes later shows how much a merge
    /// would change the shape.
    /// </summary>
    private void AddPlanes(int triangle)
    {
        int firstCorner = triangle * 3;
        var normal = NormalOf(firstCorner, pointOf[firstCorner].Position);
        if (isTriangleRemoved[triangle] || normal.LengthSquared() < 1e-18f)
            return;
        float area = normal.Length();
        normal /= area;
        for (int corner = firstCorner; corner < firstCorner + 3; corner++)
        {
            var point = pointOf[corner];
            point.Planes.Add(normal, point.Position, area);
            if (!IsBorder(corner, normal))
                continue;

            // At a border, also add a plane that is at a right angle to the triangle. Otherwise, merges could move the
            // border along the surface, which would enlarge holes and widen coloured stripes.
            var next = pointOf[NextInTriangle(corner)];
            var edge = next.Position - point.Position;
            var borderNormal = Vector3.Normalize(Vector3.Cross(edge, normal));
            point.Planes.Add(borderNormal, point.Position, edge.LengthSquared());
            next.Planes.Add(borderNormal, point.Position, edge.LengthSquared());
        }
    }

    /// <summary>
    /// Returns true if the surface ends at the edge between this corner and the next one, or if its colour changes
    /// there.
    /// </summary>
    private bool IsBorder(int corner, Vector3 normal)
    {
        foreach (int other in pointOf[corner].Corners)
        {
            bool hasSameEdge = pointOf[PreviousInTriangle(other)] == pointOf[NextInTriangle(corner)];
            if (!hasSameEdge || !HaveSameColour(corners[other], corners[corner]))
                continue;

            // The front and the back of a leaf are separate triangles with the same edges. The surface still ends at
            // these edges, so ignore triangles that face the other way.
            var otherNormal = Vector3.Normalize(NormalOf(other, pointOf[other].Position));
            if (Vector3.Dot(otherNormal, normal) > -0.7f)
                return false;
        }

        return true;
    }

    /// <summary>
    /// Returns the normal that a corner's triangle would have if the corner were at another position. The length of the
    /// normal is twice the area of the triangle.
    /// </summary>
    private Vector3 NormalOf(int corner, Vector3 position) =>
        Vector3.Cross(
            pointOf[NextInTriangle(corner)].Position - position,
            pointOf[PreviousInTriangle(corner)].Position - position
        );

    /// <summary>
    /// Chooses the neighbour into which a point can be merged with the least visible change. Adds this merge to the
    /// queue.
    /// </summary>
    private void AddBestMerge(Point point)
    {
        // Changing the version makes earlier merges of this point invalid.
        point.Version++;
        point.Corners.RemoveAll(corner => isTriangleRemoved[corner / 3]);
        Point? bestTarget = null;
        float smallestError = float.MaxValue;
        foreach (int corner in point.Corners)
        {
            foreach (int neighbour in (ReadOnlySpan<int>)[NextInTriangle(corner), PreviousInTriangle(corner)])
            {
                float error = ErrorOfMerge(corner, neighbour);
                if (error < smallestError && !WouldFold(point, pointOf[neighbour]))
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

    /// <summary>
    /// Returns how visible the change is if a corner moves to the position of its neighbour. The result is in metres: a
    /// dent of this depth would look equally bad.
    /// </summary>
    private float ErrorOfMerge(int corner, int neighbour)
    {
        var point = pointOf[corner];
        var target = pointOf[neighbour];
        float distance = Vector3.Distance(point.Position, target.Position);
        float colourError = ColourDifference(corners[corner], corners[neighbour]) * ColourWeight;

        // Points with different bones are at a joint. They are needed when the joint bends, even if the surface is flat
        // in the rest pose.
        bool hasSameBones = point.Skin.Bones == target.Skin.Bones && point.Skin.Weights == target.Skin.Weights;
        float jointError = hasSameBones ? 0f : 0.08f;
        const float minError = 0.002f;
        float shapeError = point.Planes.DistanceTo(target.Position);
        return (shapeError + distance * (colourError + jointError + minError)) * point.Importance;
    }

    /// <summary>Returns true if merging a point into another would flip a triangle, or tilt it strongly.</summary>
    private bool WouldFold(Point point, Point target)
    {
        foreach (int corner in point.Corners)
        {
            // Skip triangles between the two points, because the merge removes them.
            if (pointOf[NextInTriangle(corner)] == target || pointOf[PreviousInTriangle(corner)] == target)
                continue;
            var normalBefore = NormalOf(corner, point.Position);
            var normalAfter = NormalOf(corner, target.Position);
            if (Vector3.Dot(normalBefore, normalAfter) < 0.3f * normalBefore.Length() * normalAfter.Length())
                return true;
        }

        return false;
    }

    /// <summary>Merges points until the mesh has few enough triangles, or no merge is possible.</summary>
    private void ReduceTo(int maxTriangles)
    {
        while (triangleCount > maxTriangles && possibleMerges.TryDequeue(out var merge, out var priority))
        {
            if (merge.Version != merge.Point.Version)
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

        // A point can have several vertices, such as a red one and a blue one at the edge of a stripe. The triangles
        // between the two points show which vertex of the target replaces which vertex of the old point.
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

        target.Planes.Add(point.Planes);
        point.Corners.Clear();
        point.Version++;
        neighbours.ForEach(AddBestMerge);
    }

    /// <summary>Returns the remaining triangles as a mesh, or null if they have too many vertices.</summary>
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

    /// <summary>A possible merge of a point into a neighbour.</summary>
    /// <param name="Version">The merge is only valid as long as the point has this version.</param>
    private readonly record struct Merge(Point Point, Point Target, int Version);

    /// <summary>A position that several corners share.</summary>
    private sealed class Point(Vertex vertex)
    {
        /// <summary>The planes of all triangles that have ever been at this point, including removed ones.</summary>
        public PlaneSum Planes;

        /// <summary>Increases whenever a triangle at this point changes.</summary>
        public int Version;

        /// <summary>
        /// With a higher value, this point is simplified less. The value is 1 for most points, and above 1 in faces and
        /// thin parts.
        /// </summary>
        public float Importance = 1f;

        /// <summary>
        /// Any vertex of this point. Only use its bones and weights, because all vertices of the point have the same.
        /// </summary>
        public Vertex Skin { get; } = vertex;

        public Vector3 Position { get; } = vertex.Position;

        public List<int> Corners { get; } = [];
    }
}
