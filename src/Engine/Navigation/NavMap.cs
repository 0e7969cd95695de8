namespace Orvane.Engine;

/// <summary>Walkable ground as connected convex polygons: finds points on it and follows lines along it.</summary>
internal sealed class NavMap
{
    private const float CellSize = 4f;
    private const float PortalSlack = 1e-3f;

    /// <summary>
    /// How far aside a way past a wall may lie for whoever runs square against it, and how far it must lead on.
    /// </summary>
    private const float Aside = 1.3f,
        Onward = 1f;

    private readonly Dictionary<(int X, int Z), List<NavPolygon>> cells = [];
    private readonly List<NavPolygon> polygons = [];
    private readonly int[] crossedBy;
    private readonly Box3 bounds = Box3.Empty;
    private int lineNumber;

    public NavMap(IEnumerable<Vector3[]> outlines)
    {
        foreach (var corners in outlines)
        {
            var polygon = new NavPolygon(polygons.Count, corners);
            bounds = bounds.Including(polygon.Bounds);
            polygons.Add(polygon);
            File(polygon);
        }

        crossedBy = new int[polygons.Count];
        Paths = new NavSearch(this, polygons.Count);
    }

    public NavSearch Paths { get; }

    public bool Locate(Vector3 point, float within, out NavSpot spot)
    {
        spot = default;
        var area = new Box3(point, point).Grown(within);
        if (!area.Overlaps(bounds))
            return false;

        // Most points lie on the ground or close to it, and then the cells further out need no look.
        if (within > 1f && Locate(point, 1f, out spot))
            return true;
        var (left, near) = CellOf(Vector3.Max(area.Min, bounds.Min));
        var (right, far) = CellOf(Vector3.Min(area.Max, bounds.Max));
        for (var x = left; x <= right; x++)
        {
            for (var z = near; z <= far; z++)
            {
                if (cells.TryGetValue((x, z), out var cell))
                    TakeNearest(cell, point, ref within, ref spot);
            }
        }

        return spot.Polygon != null;
    }

    /// <summary>Follows a straight line, seen from above; true when a wall stopped it.</summary>
    public bool Trace(NavSpot from, Vector3 to, out NavSpot end, out Vector2 wall)
    {
        var start = NavPolygon.Flat(from.Point);
        var line = NavPolygon.Flat(to) - start;
        var polygon = from.Polygon;
        lineNumber++;
        while (true)
        {
            crossedBy[polygon.Index] = lineNumber;
            var exit = polygon.Exit(start, line, out wall);
            var point = start + line * exit;
            if (exit >= 1f || Beyond(polygon, point, start, line) is not { } next)
            {
                end = new NavSpot(polygon, polygon.Lift(point));
                return exit < 1f;
            }

            polygon = next;
        }
    }

    /// <summary>Moves as far as the ground allows, gliding along walls.</summary>
    public NavSpot Slide(NavSpot from, Vector3 to)
    {
        for (var walls = 0; walls < 3 && Trace(from, to, out from, out var wall); walls++)
        {
            var rest = wall * Vector2.Dot(NavPolygon.Flat(to - from.Point), wall);
            to = from.Point + new Vector3(rest.X, 0f, rest.Y);
        }

        return new NavSpot(from.Polygon, from.Polygon.Nearest(from.Point));
    }

    /// <summary>The same for a stride that knows no goal: one who runs square against a post goes round it.</summary>
    public NavSpot SlideRound(NavSpot from, Vector3 way)
    {
        var end = Slide(from, from.Point + way);
        float full = way.Length();
        if (Vector3.Distance(end.Point, from.Point) > full / 4)
            return end;

        var ahead = way / full;
        for (float reach = Aside / 8; reach <= Aside; reach += Aside / 8)
        {
            foreach (var side in (ReadOnlySpan<Vector3>)[new(ahead.Z, 0, -ahead.X), new(-ahead.Z, 0, ahead.X)])
            {
                Trace(end, end.Point + side * reach, out var beside, out _);
                if (!Trace(beside, beside.Point + ahead * Onward, out _, out _))
                    return Slide(end, end.Point + side * MathF.Min(full, reach));
            }
        }

        return end;
    }

    private static (int X, int Z) CellOf(Vector3 point) =>
        ((int)MathF.Floor(point.X / CellSize), (int)MathF.Floor(point.Z / CellSize));

    private static void TakeNearest(List<NavPolygon> candidates, Vector3 point, ref float within, ref NavSpot spot)
    {
        foreach (var polygon in candidates)
        {
            if (polygon.Bounds.DistanceTo(point) > within)
                continue;
            var nearest = polygon.Nearest(point);
            var distance = Vector3.Distance(nearest, point);
            if (distance <= within)
                (within, spot) = (distance, new NavSpot(polygon, nearest));
        }
    }

    // At a corner several portals meet: the line goes on in the neighbour that carries it furthest.
    private NavPolygon? Beyond(NavPolygon polygon, Vector2 point, Vector2 start, Vector2 line)
    {
        NavPolygon? best = null;
        var furthest = -1f;
        foreach (var portal in polygon.Portals)
        {
            var gap = Vector2.Distance(point, NavPolygon.NearestOnSegment(point, portal.Left, portal.Right));
            if (gap > PortalSlack || crossedBy[portal.Target.Index] == lineNumber)
                continue;
            var exit = portal.Target.Exit(start, line, out _);
            if (exit > furthest)
                (furthest, best) = (exit, portal.Target);
        }

        return best;
    }

    private void File(NavPolygon polygon)
    {
        var reach = polygon.Bounds.Grown(0.5f);
        var (left, near) = CellOf(reach.Min);
        var (right, far) = CellOf(reach.Max);
        var met = new HashSet<NavPolygon>();
        for (var x = left; x <= right; x++)
        {
            for (var z = near; z <= far; z++)
            {
                if (!cells.TryGetValue((x, z), out var cell))
                    cells[(x, z)] = cell = [];
                foreach (var other in cell.Where(other => other.Bounds.Overlaps(reach) && met.Add(other)))
                {
                    polygon.Connect(other);
                    other.Connect(polygon);
                }

                cell.Add(polygon);
            }
        }
    }
}
