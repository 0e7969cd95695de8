namespace Orvane.Art.Places;

/// <summary>An outline on the ground, clockwise seen from above. Cutting needs it convex.</summary>
internal sealed record Polygon(params Vector2[] Corners)
{
    public Vector2 Middle => Corners.Aggregate(Vector2.Add) / Corners.Length;

    public float Area => Edges.Sum(edge => edge.To.X * edge.From.Y - edge.From.X * edge.To.Y) / 2;

    public IEnumerable<(Vector2 From, Vector2 To)> Edges =>
        Corners.Select((corner, i) => (corner, Corners[(i + 1) % Corners.Length]));

    /// <summary>With an edge towards north; the radius is that of the circle inside it.</summary>
    public static Polygon Regular(int sides, float radius, Vector2 middle = default) =>
        new([
            .. Around(sides, 180f / sides)
                .Select(bearing => middle + Polar(bearing, radius / MathF.Cos(MathF.PI / sides))),
        ]);

    public static Polygon Between(Vector2 low, Vector2 high) => new(low, new(low.X, high.Y), high, new(high.X, low.Y));

    public static Vector2 Outwards(Vector2 from, Vector2 to) =>
        Vector2.Normalize(new Vector2(from.Y - to.Y, to.X - from.X));

    /// <summary>What lies no further than the limit in that direction.</summary>
    public Polygon Cut(Vector2 direction, float limit)
    {
        var kept = new List<Vector2>();
        foreach (var (from, to) in Edges)
        {
            var (before, after) = (Vector2.Dot(from, direction) - limit, Vector2.Dot(to, direction) - limit);
            if (before <= 0)
                kept.Add(from);
            if (before * after < 0)
                kept.Add(Vector2.Lerp(from, to, before / (before - after)));
        }

        return new Polygon([.. kept]).WithoutEdgesUnder(0.002f);
    }

    public Polygon Within(Polygon other) =>
        other.Edges.Aggregate(this, (rest, edge) => rest.Behind(edge.From, edge.To));

    /// <summary>The convex pieces that are left round a hole.</summary>
    public IEnumerable<Polygon> Without(Polygon hole)
    {
        if (Within(hole).Area < 1e-4f)
            return [this];

        // The largest piece is cut off first, which leaves the fewest slivers.
        var (pieces, rest, edges) = (new List<Polygon>(), this, hole.Edges.ToList());
        while (edges.Count > 0)
        {
            var edge = edges.MaxBy(each => rest.Behind(each.To, each.From).Area);
            pieces.Add(rest.Behind(edge.To, edge.From));
            rest = rest.Behind(edge.From, edge.To);
            edges.Remove(edge);
        }

        return pieces.Where(piece => piece.Area > 1e-3f);
    }

    public Polygon WithoutEdgesUnder(float length) =>
        new([.. Edges.Where(edge => Vector2.Distance(edge.From, edge.To) >= length).Select(edge => edge.From)]);

    public Polygon Shrunk(float margin) =>
        new([
            .. Corners.Select(
                (corner, i) =>
                {
                    var before = Outwards(Corners[(i + Corners.Length - 1) % Corners.Length], corner);
                    var after = Outwards(corner, Corners[(i + 1) % Corners.Length]);
                    return corner - (before + after) * margin / MathF.Max(1 + Vector2.Dot(before, after), 0.3f);
                }
            ),
        ]);

    /// <summary>How far a spot is outside the furthest edge; below 0 it is inside.</summary>
    public float Outside(Vector2 spot) =>
        Edges.Max(edge => Vector2.Dot(spot - edge.From, Outwards(edge.From, edge.To)));

    /// <summary>Whether the two run along each other far enough to step across.</summary>
    public bool Borders(Polygon other) =>
        Edges.Any(edge =>
            other.Edges.Any(theirs =>
            {
                var (along, outwards) = (Vector2.Normalize(edge.To - edge.From), Outwards(edge.From, edge.To));
                var (first, last) = (theirs.To - edge.From, theirs.From - edge.From);
                float shared =
                    MathF.Min(Vector2.Dot(last, along), Vector2.Distance(edge.From, edge.To))
                    - MathF.Max(Vector2.Dot(first, along), 0);
                return shared > 0.1f
                    && MathF.Abs(Vector2.Dot(first, outwards)) + MathF.Abs(Vector2.Dot(last, outwards)) < 0.01f;
            })
        );

    private Polygon Behind(Vector2 from, Vector2 to) => Cut(Outwards(from, to), Vector2.Dot(from, Outwards(from, to)));
}
