namespace Orvane.Content;

/// <summary>
/// Creates versions of a geometry with fewer triangles, which are drawn when it is far away. It moves one point after
/// the other onto a neighbour, so that triangles between them disappear, and begins with those that players notice
/// least. A "corner" belongs to one triangle and has its own colour and normal. A "point" is a position that several
/// corners share.
/// </summary>
internal sealed class MeshSimplifier
{
    /// <summary>
    /// How much a wrong colour counts. A change from black to white is as bad as a dent whose depth is this share of
    /// the distance moved.
    /// </summary>
    private const float ColourWeight = 0.25f;

    /// <summary>Geometry with fewer triangles is not simplified further.</summary>
    private const int MinTriangles = 24;

    /// <summary>
    /// Thin parts of figures, such as tails, horns and ribs, are rounder than this radius in metres. They keep more of
    /// their shape than other parts.
    /// </summary>
    private const float ThinRadius = 0.06f;

    /// <summary>How much more a dent counts in the face and in the thinnest parts of a figure.</summary>
    private const float MaxImportance = 2.2f;

    /// <summary>Three corners for each triangle, one triangle after the other.</summary>
    private readonly Vertex[] corners;

    /// <summary>The point of each corner.</summary>
    private readonly Point[] pointOf;

    /// <summary>For each triangle, whether it has disappeared.</summary>
    private readonly bool[] isRemoved;

    private readonly List<Point> points = [];

    /// <summary>
    /// The possible moves, the least noticeable first. Equal ones have the order in which they were found, so that the
    /// result is always the same.
    /// </summary>
    private readonly PriorityQueue<Move, (float Error, int Order)> moves = new();

    private int triangleCount;
    private int moveCount;
    private float largestError;

    /// <summary>Prepares the original geometry: finds its points, and the best move for each of them.</summary>
    private MeshSimplifier(Geometry original, string[] bones)
    {
        corners = [.. original.Indices.Select(index => original.Vertices[index])];
        pointOf = new Point[corners.Length];
        triangleCount = corners.Length / 3;
        isRemoved = new bool[triangleCount];
        CreatePoints();
        if (bones.Length > 0)
            FindImportantParts(bones);
        for (int triangle = 0; triangle < isRemoved.Length; triangle++)
            AddPlanes(triangle);
        points.ForEach(AddBestMove);
    }

    /// <summary>Returns the original, followed by versions with fewer and fewer triangles.</summary>
    /// <param name="bones">The names of the bones that move the vertices. None for scenery.</param>
    public static Geometry[] CreateLevels(Geometry original, string[] bones)
    {
        var simplifier = new MeshSimplifier(original, bones);
        List<Geometry> levels = [original];

        // There are often many figures, so they have more versions, which are closer to each other.
        bool isFigure = bones.Length > 0;
        int maxLevels = isFigure ? 7 : 5;
        int trianglesKeptInPercent = isFigure ? 60 : 45;
        while (levels.Count < maxLevels && simplifier.triangleCount >= MinTriangles * 2)
        {
            int countBefore = simplifier.triangleCount;
            simplifier.ReduceTo(countBefore * trianglesKeptInPercent / 100);

            // A version that has hardly fewer triangles is not worth its memory.
            bool hasChangedEnough = simplifier.triangleCount <= countBefore * 0.85f;
            if (simplifier.triangleCount == 0 || !hasChangedEnough)
                break;
            if (simplifier.CreateGeometry() is not { } level)
                break;
            levels.Add(level);
        }

        return [.. levels];
    }

    /// <summary>Returns the next corner of the same triangle.</summary>
    private static int NextCorner(int corner) => corner % 3 == 2 ? corner - 2 : corner + 1;

    /// <summary>Returns the previous corner of the same triangle.</summary>
    private static int PreviousCorner(int corner) => NextCorner(NextCorner(corner));

    private static float ColourDifference(in Vertex first, in Vertex second) =>
        Vector4.Distance(first.Colour.ToFractions(), second.Colour.ToFractions()) * 0.5f;

    private static bool HaveSameColour(in Vertex first, in Vertex second) =>
        first.Colour == second.Colour && first.U == second.U && first.V == second.V;

    /// <summary>
    /// Finds corners at the same position that move with the same bones, and gives them a common point.
    /// </summary>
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
            // A very thin triangle can have two corners at the same point, so nothing is left of it.
            var point = pointOf[corner];
            var next = pointOf[NextCorner(corner)];
            var previous = pointOf[PreviousCorner(corner)];
            if (point == next || next == previous || previous == point)
                RemoveTriangleOf(corner);
            else
                point.Corners.Add(corner);
        }
    }

    /// <summary>Makes dents count more in the face and in thin parts of a figure.</summary>
    private void FindImportantParts(string[] bones)
    {
        for (int corner = 0; corner < corners.Length; corner++)
        {
            int next = NextCorner(corner);
            bool isFace = bones[corners[corner].Bones.X] is "head" or "jaw";
            float importance = isFace ? MaxImportance : ImportanceOfEdge(corners[corner], corners[next]);
            pointOf[corner].Importance = MathF.Max(pointOf[corner].Importance, importance);
            pointOf[next].Importance = MathF.Max(pointOf[next].Importance, importance);
        }
    }

    /// <summary>Returns more than 1 if the surface is strongly curved between two corners, as on a thin part.</summary>
    private static float ImportanceOfEdge(in Vertex first, in Vertex second)
    {
        float curvature = Vector3.Distance(first.Normal, second.Normal);
        float radius = Vector3.Distance(first.Position, second.Position) / MathF.Max(curvature, 1e-3f);
        return Math.Clamp(ThinRadius / MathF.Max(radius, 1e-3f), 1f, MaxImportance);
    }

    private void RemoveTriangleOf(int corner)
    {
        int triangle = corner / 3;
        if (isRemoved[triangle])
            return;
        isRemoved[triangle] = true;
        triangleCount--;
    }

    /// <summary>
    /// Adds the plane of a triangle to its points. A point can later move along its planes, but should stay close to
    /// them.
    /// </summary>
    private void AddPlanes(int triangle)
    {
        int firstCorner = triangle * 3;
        var normal = NormalOf(firstCorner, pointOf[firstCorner].Position);
        if (isRemoved[triangle] || normal.LengthSquared() < 1e-18f)
            return;
        float area = normal.Length();
        normal /= area;
        for (int corner = firstCorner; corner < firstCorner + 3; corner++)
        {
            var point = pointOf[corner];
            point.Planes.Add(normal, point.Position, area);
            if (!IsBorder(corner, normal))
                continue;

            // At a border, a second plane is added at a right angle. Otherwise the border could move within the
            // surface, so that a hole gets larger or a coloured stripe gets wider.
            var next = pointOf[NextCorner(corner)];
            var edge = next.Position - point.Position;
            var borderNormal = Vector3.Normalize(Vector3.Cross(edge, normal));
            point.Planes.Add(borderNormal, point.Position, edge.LengthSquared());
            next.Planes.Add(borderNormal, point.Position, edge.LengthSquared());
        }
    }

    /// <summary>
    /// Returns true if the surface ends at the edge between a corner and the next one, or if its colour changes there.
    /// </summary>
    private bool IsBorder(int corner, Vector3 normal)
    {
        foreach (int other in pointOf[corner].Corners)
        {
            bool hasSameEdge = pointOf[PreviousCorner(other)] == pointOf[NextCorner(corner)];
            if (!hasSameEdge || !HaveSameColour(corners[other], corners[corner]))
                continue;

            // The back of a thin leaf has the same edge as its front, but the surface does not continue there.
            var otherNormal = Vector3.Normalize(NormalOf(other, pointOf[other].Position));
            if (Vector3.Dot(otherNormal, normal) > -0.7f)
                return false;
        }

        return true;
    }

    /// <summary>
    /// Returns the normal of a corner's triangle, if the corner were at the given position. Its length is twice the
    /// area.
    /// </summary>
    private Vector3 NormalOf(int corner, Vector3 position) =>
        Vector3.Cross(
            pointOf[NextCorner(corner)].Position - position,
            pointOf[PreviousCorner(corner)].Position - position
        );

    /// <summary>Finds the neighbour onto which a point can move with the smallest error.</summary>
    private void AddBestMove(Point point)
    {
        // Earlier moves of this point are not valid any more.
        point.Version++;
        point.Corners.RemoveAll(corner => isRemoved[corner / 3]);
        Point? bestTarget = null;
        float smallestError = float.MaxValue;
        foreach (int corner in point.Corners)
        {
            foreach (int neighbour in (ReadOnlySpan<int>)[NextCorner(corner), PreviousCorner(corner)])
            {
                float error = ErrorOfMove(corner, neighbour);
                if (error < smallestError && !WouldFold(point, pointOf[neighbour]))
                {
                    bestTarget = pointOf[neighbour];
                    smallestError = error;
                }
            }
        }

        if (bestTarget == null)
            return;
        moves.Enqueue(new Move(point, bestTarget, point.Version), (smallestError, moveCount));
        moveCount++;
    }

    /// <summary>Returns how much players notice if a corner moves onto a neighbour, in metres.</summary>
    private float ErrorOfMove(int corner, int neighbour)
    {
        var point = pointOf[corner];
        var target = pointOf[neighbour];
        float distance = Vector3.Distance(point.Position, target.Position);
        float colourError = ColourDifference(corners[corner], corners[neighbour]) * ColourWeight;

        // Points that follow different bones are at a joint. It needs them when it bends, even if it is straight now.
        bool hasSameBones = point.Skin.Bones == target.Skin.Bones && point.Skin.Weights == target.Skin.Weights;
        float jointError = hasSameBones ? 0f : 0.08f;
        const float minError = 0.002f;
        float shapeError = point.Planes.DistanceTo(target.Position);
        return (shapeError + distance * (colourError + jointError + minError)) * point.Importance;
    }

    /// <summary>Returns true if a triangle would turn over or get very steep when a point moves onto another.</summary>
    private bool WouldFold(Point point, Point target)
    {
        foreach (int corner in point.Corners)
        {
            // Triangles between both points disappear.
            if (pointOf[NextCorner(corner)] == target || pointOf[PreviousCorner(corner)] == target)
                continue;
            var normalBefore = NormalOf(corner, point.Position);
            var normalAfter = NormalOf(corner, target.Position);
            if (Vector3.Dot(normalBefore, normalAfter) < 0.3f * normalBefore.Length() * normalAfter.Length())
                return true;
        }

        return false;
    }

    /// <summary>Moves points until the geometry has few enough triangles, or no move is left.</summary>
    private void ReduceTo(int maxTriangles)
    {
        while (triangleCount > maxTriangles && moves.TryDequeue(out var move, out var priority))
        {
            if (move.Version != move.Point.Version)
                continue;
            largestError = MathF.Max(largestError, priority.Error);
            MergeInto(move.Point, move.Target);
        }
    }

    /// <summary>Moves all corners of a point onto another point.</summary>
    private void MergeInto(Point point, Point target)
    {
        var neighbours = point
            .Corners.SelectMany(corner => new[] { pointOf[NextCorner(corner)], pointOf[PreviousCorner(corner)] })
            .Distinct()
            .ToList();

        // A triangle between both points disappears. It shows which vertex of the target has the colour and normal that
        // belong to each vertex of the point.
        var replacements = new Dictionary<Vertex, Vertex>();
        foreach (int corner in point.Corners)
        {
            int next = NextCorner(corner);
            int previous = PreviousCorner(corner);
            if (pointOf[next] != target && pointOf[previous] != target)
                continue;
            replacements[corners[corner]] = corners[pointOf[next] == target ? next : previous];
            RemoveTriangleOf(corner);
        }

        foreach (int corner in point.Corners)
        {
            if (isRemoved[corner / 3])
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
        neighbours.ForEach(AddBestMove);
    }

    /// <summary>Returns the triangles that are left, or null if they have too many vertices.</summary>
    private Geometry? CreateGeometry()
    {
        var vertices = new OrderedDictionary<Vertex, ushort>();
        var indices = new List<ushort>();
        for (int corner = 0; corner < corners.Length; corner++)
        {
            if (isRemoved[corner / 3])
                continue;
            vertices.TryAdd(corners[corner], (ushort)vertices.Count);
            indices.Add(vertices[corners[corner]]);
        }

        return vertices.Count > Geometry.MaxVertices
            ? null
            : new Geometry([.. vertices.Keys], [.. indices], largestError);
    }

    /// <summary>A possible move of a point onto a neighbour.</summary>
    /// <param name="Version">The point's version when the move was found. The move is only valid for this
    /// version.</param>
    private readonly record struct Move(Point Point, Point Target, int Version);

    /// <summary>A position that several corners share. It can move onto a neighbour.</summary>
    private sealed class Point(Vertex vertex)
    {
        /// <summary>The planes of all triangles around the point, also of those that have disappeared.</summary>
        public PlaneSum Planes;

        /// <summary>Changes whenever the surroundings of the point change.</summary>
        public int Version;

        /// <summary>How much an error counts at this point. At least 1.</summary>
        public float Importance = 1f;

        /// <summary>A vertex at this point. All of them follow the same bones.</summary>
        public Vertex Skin { get; } = vertex;

        public Vector3 Position { get; } = vertex.Position;

        public List<int> Corners { get; } = [];
    }
}
