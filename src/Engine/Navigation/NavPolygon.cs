namespace Orvane.Engine;

/// <summary>A convex piece of walkable ground and the openings that lead out of it.</summary>
internal sealed class NavPolygon
{
    /// <summary>Edges that lie this close to each other count as one, in metres.</summary>
    private const float Seam = 0.02f;

    private const float HighestStep = 0.5f;

    // Counter-clockwise on the (x, z) plane, so that the inside lies left of every edge.
    private readonly Vector2[] outline;
    private readonly float[] heights;

    public NavPolygon(int index, ReadOnlySpan<Vector3> corners)
    {
        Index = index;
        var ordered = corners.ToArray();
        if (SignedArea(ordered) < 0f)
            Array.Reverse(ordered);
        outline = [.. ordered.Select(Flat)];
        heights = [.. ordered.Select(corner => corner.Y)];
        Bounds = ordered.Aggregate(Box3.Empty, (box, corner) => box.Including(corner));
    }

    public int Index { get; }

    public Box3 Bounds { get; }

    public List<NavPortal> Portals { get; } = [];

    public static Vector2 Flat(Vector3 point) => new(point.X, point.Z);

    /// <summary>Positive when the second direction points to the left of the first.</summary>
    public static float Turn(Vector2 first, Vector2 second) => first.X * second.Y - first.Y * second.X;

    public static bool IsConvex(ReadOnlySpan<Vector3> corners)
    {
        var area = SignedArea(corners);
        for (var i = 0; i < corners.Length; i++)
        {
            var edge = Flat(corners[(i + 1) % corners.Length] - corners[i]);
            foreach (var corner in corners)
            {
                if (
                    edge == Vector2.Zero
                    || Turn(Vector2.Normalize(edge), Flat(corner - corners[i])) * MathF.Sign(area) < -Seam
                )
                {
                    return false;
                }
            }
        }

        return MathF.Abs(area) > 1e-6f;
    }

    public static Vector2 NearestOnSegment(Vector2 point, Vector2 start, Vector2 end)
    {
        var edge = end - start;
        return start + edge * Math.Clamp(Vector2.Dot(point - start, edge) / edge.LengthSquared(), 0f, 1f);
    }

    /// <summary>The point of this polygon that lies nearest when seen from above.</summary>
    public Vector3 Nearest(Vector3 point)
    {
        var flat = Flat(point);
        var nearest = flat;
        var least = float.MaxValue;
        for (var i = 0; i < outline.Length; i++)
        {
            var next = outline[(i + 1) % outline.Length];
            if (Turn(next - outline[i], flat - outline[i]) >= 0f)
                continue;
            var candidate = NearestOnSegment(flat, outline[i], next);
            var distance = Vector2.DistanceSquared(candidate, flat);
            if (distance < least)
                (least, nearest) = (distance, candidate);
        }

        return Lift(nearest);
    }

    /// <summary>Gives a point its height on this polygon, which need not be level or even flat.</summary>
    public Vector3 Lift(Vector2 point)
    {
        var offset = point - outline[0];
        var height = heights[0];
        for (var i = 1; i + 1 < outline.Length; i++)
        {
            var first = outline[i] - outline[0];
            var second = outline[i + 1] - outline[0];
            var area = Turn(first, second);
            if (area < 1e-6f)
                continue;
            var rise =
                Turn(offset, second) * (heights[i] - heights[0]) + Turn(first, offset) * (heights[i + 1] - heights[0]);
            height = heights[0] + rise / area;
            if (Turn(second, offset) <= 0f)
                break;
        }

        return new Vector3(point.X, height, point.Y);
    }

    /// <summary>The fraction of the line at which it leaves this polygon; 1 when it ends inside.</summary>
    public float Exit(Vector2 start, Vector2 line, out Vector2 wall)
    {
        var exit = 1f;
        wall = default;
        for (var i = 0; i < outline.Length; i++)
        {
            var edge = Vector2.Normalize(outline[(i + 1) % outline.Length] - outline[i]);
            var outwards = -Turn(edge, line);
            var depth = Turn(edge, start - outline[i]);

            // A line that runs along an edge or ends on it stays inside, however its numbers were rounded.
            if (outwards <= 1e-6f || depth - outwards > -1e-4f)
                continue;
            var at = MathF.Max(depth, 0f) / outwards;
            if (at < exit)
                (exit, wall) = (at, edge);
        }

        return exit;
    }

    /// <summary>
    /// Opens a portal wherever an edge of the other polygon runs along one of ours, in whole or in part.
    /// </summary>
    public void Connect(NavPolygon other)
    {
        for (var i = 0; i < outline.Length; i++)
        {
            var start = outline[i];
            var length = Vector2.Distance(start, outline[(i + 1) % outline.Length]);
            var edge = (outline[(i + 1) % outline.Length] - start) / length;
            for (var k = 0; k < other.outline.Length; k++)
            {
                // Neighbours walk their common edge in opposite directions.
                var last = other.outline[k] - start;
                var first = other.outline[(k + 1) % other.outline.Length] - start;
                var from = MathF.Max(Vector2.Dot(first, edge), 0f);
                var to = MathF.Min(Vector2.Dot(last, edge), length);
                if (to - from < Seam || MathF.Abs(Turn(edge, first)) > Seam || MathF.Abs(Turn(edge, last)) > Seam)
                    continue;
                var middle = start + edge * ((from + to) * 0.5f);
                if (MathF.Abs(Lift(middle).Y - other.Lift(middle).Y) <= HighestStep)
                    Portals.Add(new NavPortal(other, start + edge * to, start + edge * from));
            }
        }
    }

    private static float SignedArea(ReadOnlySpan<Vector3> corners)
    {
        var area = 0f;
        for (var i = 1; i + 1 < corners.Length; i++)
            area += Turn(Flat(corners[i] - corners[0]), Flat(corners[i + 1] - corners[0]));
        return area * 0.5f;
    }
}

/// <summary>An opening into a neighbouring polygon, with its ends as someone walking through sees them.</summary>
internal readonly record struct NavPortal(NavPolygon Target, Vector2 Left, Vector2 Right);

/// <summary>A point on the walkable ground together with the polygon that holds it.</summary>
internal readonly record struct NavSpot(NavPolygon Polygon, Vector3 Point);
