namespace Orvane.Art.Places;

/// <summary>
/// The corners are clockwise, as seen from above. Methods that clip or subtract only work with convex polygons.
/// </summary>
internal sealed record Polygon(params Vector2[] Corners)
{
    public Vector2 Centre => Corners.Aggregate(Vector2.Add) / Corners.Length;

    public float Area => Edges.Sum(edge => edge.To.X * edge.From.Y - edge.From.X * edge.To.Y) / 2;

    public IEnumerable<(Vector2 From, Vector2 To)> Edges =>
        Corners.Select((corner, i) => (corner, Corners[(i + 1) % Corners.Length]));

    /// <summary>
    /// "radius" is the distance from the centre to the middle of an edge, not to a corner. One edge is in the north.
    /// </summary>
    public static Polygon Regular(int sides, float radius, Vector2 centre = default)
    {
        float cornerDistance = radius / MathF.Cos(MathF.PI / sides);
        var bearings = EvenBearings(sides, first: 180f / sides);
        return new([.. bearings.Select(bearing => centre + Polar(bearing, cornerDistance))]);
    }

    public static Polygon Rectangle(Vector2 southWest, Vector2 northEast) =>
        new(southWest, new(southWest.X, northEast.Y), northEast, new(northEast.X, southWest.Y));

    /// <summary>
    /// Returns a vector of length 1 that points out of a polygon, at a right angle to one of its edges. "from" and "to"
    /// are the ends of this edge, in clockwise order.
    /// </summary>
    public static Vector2 OutwardNormal(Vector2 from, Vector2 to) =>
        Vector2.Normalize(new Vector2(from.Y - to.Y, to.X - from.X));

    /// <summary>
    /// Returns the part of the polygon on one side of a line. For example, "Clip(Vector2.UnitX, limit: 3)" returns the
    /// part where X is at most 3.
    /// </summary>
    public Polygon Clip(Vector2 direction, float limit)
    {
        var kept = new List<Vector2>();
        foreach (var (from, to) in Edges)
        {
            float fromBeyond = Vector2.Dot(from, direction) - limit;
            float toBeyond = Vector2.Dot(to, direction) - limit;
            if (fromBeyond <= 0)
                kept.Add(from);

            bool crossesLine = fromBeyond * toBeyond < 0;
            if (crossesLine)
                kept.Add(Vector2.Lerp(from, to, fromBeyond / (fromBeyond - toBeyond)));
        }

        return new Polygon([.. kept]).WithoutShortEdges(0.002f);
    }

    /// <summary>
    /// Returns the part that both polygons cover. If they do not overlap, its <see cref="Area"/> is 0.
    /// </summary>
    public Polygon Intersect(Polygon other) =>
        other.Edges.Aggregate(this, (rest, edge) => rest.ClipToInside(edge.From, edge.To));

    /// <summary>Returns the part of the polygon that is outside of the hole, divided into convex pieces.</summary>
    public IEnumerable<Polygon> Subtract(Polygon hole)
    {
        if (Intersect(hole).Area < 1e-4f)
            return [this];

        var pieces = new List<Polygon>();
        var rest = this;
        var edges = hole.Edges.ToList();
        while (edges.Count > 0)
        {
            // Cut off large pieces first, to avoid narrow ones.
            var edge = edges.MaxBy(candidate => PieceOutside(candidate).Area);
            pieces.Add(PieceOutside(edge));
            rest = rest.ClipToInside(edge.From, edge.To);
            edges.Remove(edge);
        }

        return pieces.Where(piece => piece.Area > 1e-3f);

        Polygon PieceOutside((Vector2 From, Vector2 To) holeEdge) => rest.ClipToInside(holeEdge.To, holeEdge.From);
    }

    public Polygon WithoutShortEdges(float minLength) =>
        new([.. Edges.Where(edge => Vector2.Distance(edge.From, edge.To) >= minLength).Select(edge => edge.From)]);

    public Polygon Inset(float margin)
    {
        return new([.. Corners.Select((_, index) => InsetCorner(index))]);

        Vector2 InsetCorner(int index)
        {
            var corner = Corners[index];
            var normalBefore = OutwardNormal(Corners[(index + Corners.Length - 1) % Corners.Length], corner);
            var normalAfter = OutwardNormal(corner, Corners[(index + 1) % Corners.Length]);

            const float minBluntness = 0.3f;
            float bluntness = MathF.Max(1 + Vector2.Dot(normalBefore, normalAfter), minBluntness);
            return corner - (normalBefore + normalAfter) * margin / bluntness;
        }
    }

    /// <summary>
    /// Returns how far a position is outside of the polygon, in metres. Negative for positions inside.
    /// </summary>
    public float DistanceOutside(Vector2 spot) =>
        Edges.Max(edge => Vector2.Dot(spot - edge.From, OutwardNormal(edge.From, edge.To)));

    /// <summary>True if the polygons touch along at least ten centimetres, so that figures can walk across.</summary>
    public bool SharesEdgeWith(Polygon other) =>
        Edges.Any(edge => other.Edges.Any(otherEdge => AreTouching(edge, otherEdge)));

    private static bool AreTouching((Vector2 From, Vector2 To) edge, (Vector2 From, Vector2 To) otherEdge)
    {
        var along = Vector2.Normalize(edge.To - edge.From);
        var outwards = OutwardNormal(edge.From, edge.To);

        var reversedOther = (From: otherEdge.To, To: otherEdge.From);
        var otherStart = reversedOther.From - edge.From;
        var otherEnd = reversedOther.To - edge.From;
        float sharedStart = MathF.Max(Vector2.Dot(otherStart, along), 0);
        float sharedEnd = MathF.Min(Vector2.Dot(otherEnd, along), Vector2.Distance(edge.From, edge.To));
        float gap = MathF.Abs(Vector2.Dot(otherStart, outwards)) + MathF.Abs(Vector2.Dot(otherEnd, outwards));
        return sharedEnd - sharedStart > 0.1f && gap < 0.01f;
    }

    private Polygon ClipToInside(Vector2 from, Vector2 to)
    {
        var outwards = OutwardNormal(from, to);
        return Clip(outwards, limit: Vector2.Dot(from, outwards));
    }
}
