namespace Orvane.Engine;

/// <summary>
/// The walkable ground of a scene: convex polygons that are connected where their edges meet. Finds the ground near a
/// point, and moves along the ground without leaving it.
/// </summary>
internal sealed class NavMap
{
    private const float CellSize = 4f;

    /// <summary>Distance in metres from which a point counts as in a portal, because of rounding errors.</summary>
    private const float PortalTolerance = 1e-3f;

    /// <summary>How far the way around an obstacle may lead to the side, in metres.</summary>
    private const float MaxDetour = 1.5f;

    /// <summary>How far the way past an obstacle must be free, in metres.</summary>
    private const float MinWayBehindObstacle = 1f;

    // The polygons in each square of a grid, so that a search only has to look at a few.
    private readonly Dictionary<(int X, int Z), List<NavPolygon>> cells = [];
    private readonly Box3 bounds = Box3.Empty;

    // For each polygon, the number of the last line that has crossed it.
    private readonly int[] lastLineAcross;
    private int lineNumber;

    /// <summary>Creates the map, and connects polygons whose edges meet.</summary>
    public NavMap(IEnumerable<Vector3[]> outlines)
    {
        int count = 0;
        foreach (var corners in outlines)
        {
            var polygon = new NavPolygon(index: count, corners);
            count++;
            bounds = bounds.Including(polygon.Bounds);
            AddToCells(polygon);
        }

        lastLineAcross = new int[count];
        Paths = new NavSearch(this, count);
    }

    public NavSearch Paths { get; }

    /// <summary>Finds the point of the ground that is nearest to a point.</summary>
    /// <param name="within">Largest distance in metres.</param>
    public bool TryLocate(Vector3 point, float within, out NavSpot spot)
    {
        const float shortDistance = 1f;
        spot = default;
        var area = new Box3(point, point).Grown(within);
        if (!area.Overlaps(bounds))
            return false;

        // Most points are on the ground or close to it. A search nearby then saves the time to look at many cells.
        if (within > shortDistance && TryLocate(point, shortDistance, out spot))
            return true;

        var (minX, minZ) = CellOf(Vector3.Max(area.Min, bounds.Min));
        var (maxX, maxZ) = CellOf(Vector3.Min(area.Max, bounds.Max));
        float nearestDistance = within;
        for (int x = minX; x <= maxX; x++)
        {
            for (int z = minZ; z <= maxZ; z++)
            {
                if (cells.TryGetValue((x, z), out var cell))
                    KeepNearest(cell, point, ref nearestDistance, ref spot);
            }
        }

        return spot.Polygon != null;
    }

    /// <summary>
    /// Follows a line along the ground that is straight when seen from above. Returns true if a wall has stopped it.
    /// </summary>
    /// <param name="end">Where the line ends: at its goal, or at the wall.</param>
    /// <param name="wall">Direction of the wall, if there is one.</param>
    public bool TraceLine(NavSpot from, Vector3 to, out NavSpot end, out Vector2 wall)
    {
        var start = NavPolygon.ToFlat(from.Point);
        var line = NavPolygon.ToFlat(to) - start;
        var polygon = from.Polygon;
        lineNumber++;
        while (true)
        {
            lastLineAcross[polygon.Index] = lineNumber;
            float exit = polygon.FindExit(start, line, out wall);
            var exitPoint = start + line * exit;
            bool endsInside = exit >= 1f;
            var next = endsInside ? null : FindNextOnLine(polygon, exitPoint, start, line);
            if (next == null)
            {
                end = new NavSpot(polygon, polygon.AddHeight(exitPoint));
                return !endsInside;
            }

            polygon = next;
        }
    }

    /// <summary>
    /// Moves towards a point as far as the ground allows. At a wall, the movement continues along the wall.
    /// </summary>
    public NavSpot Slide(NavSpot from, Vector3 to)
    {
        const int maxWalls = 3;
        var spot = from;
        var goal = to;
        for (int i = 0; i < maxWalls; i++)
        {
            bool isBlocked = TraceLine(spot, goal, out spot, out var wall);
            if (!isBlocked)
                break;

            // Only the part of the remaining way that is parallel to the wall is left.
            var wayAlongWall = wall * Vector2.Dot(NavPolygon.ToFlat(goal - spot.Point), wall);
            goal = spot.Point + new Vector3(wayAlongWall.X, 0f, wayAlongWall.Y);
        }

        return new NavSpot(spot.Polygon, spot.Polygon.FindNearest(spot.Point));
    }

    /// <summary>
    /// Like <see cref="Slide"/>, but also walks around a small obstacle. Used for heroes that the player moves: they
    /// have no path, and would otherwise stop if they walked straight against a post.
    /// </summary>
    public NavSpot SlideRound(NavSpot from, Vector3 way)
    {
        var end = Slide(from, from.Point + way);
        float wantedLength = way.Length();
        bool isMoving = Vector3.Distance(end.Point, from.Point) > wantedLength / 4;
        if (isMoving)
            return end;

        // Looks further and further to both sides for a point from which the way ahead is free.
        const float searchStep = MaxDetour / 8;
        var ahead = way / wantedLength;
        var right = new Vector3(ahead.Z, 0, -ahead.X);
        for (float distance = searchStep; distance <= MaxDetour; distance += searchStep)
        {
            if (IsFreeBeside(end, right * distance, ahead))
                return Slide(end, end.Point + right * MathF.Min(wantedLength, distance));
            if (IsFreeBeside(end, -right * distance, ahead))
                return Slide(end, end.Point - right * MathF.Min(wantedLength, distance));
        }

        return end;
    }

    private static (int X, int Z) CellOf(Vector3 point) =>
        ((int)MathF.Floor(point.X / CellSize), (int)MathF.Floor(point.Z / CellSize));

    /// <summary>Replaces the spot if one of the polygons has a nearer one.</summary>
    private static void KeepNearest(
        List<NavPolygon> polygons,
        Vector3 point,
        ref float nearestDistance,
        ref NavSpot nearestSpot
    )
    {
        foreach (var polygon in polygons)
        {
            if (polygon.Bounds.DistanceTo(point) > nearestDistance)
                continue;
            var candidate = polygon.FindNearest(point);
            float distance = Vector3.Distance(candidate, point);
            if (distance <= nearestDistance)
            {
                nearestDistance = distance;
                nearestSpot = new NavSpot(polygon, candidate);
            }
        }
    }

    /// <summary>Returns true if a step to the side leads to a point from which the way ahead is free.</summary>
    private bool IsFreeBeside(NavSpot spot, Vector3 step, Vector3 ahead)
    {
        TraceLine(spot, spot.Point + step, out var beside, out _);
        bool isBlocked = TraceLine(beside, beside.Point + ahead * MinWayBehindObstacle, out _, out _);
        return !isBlocked;
    }

    /// <summary>
    /// Returns the polygon in which a line continues after it has left another one, or null if there is a wall. At a
    /// corner, several polygons are possible, and the one in which the line goes furthest is returned.
    /// </summary>
    private NavPolygon? FindNextOnLine(NavPolygon polygon, Vector2 exitPoint, Vector2 start, Vector2 line)
    {
        NavPolygon? best = null;
        float furthestExit = -1f;
        foreach (var portal in polygon.Portals)
        {
            var nearest = NavPolygon.NearestOnSegment(exitPoint, portal.Left, portal.Right);
            bool isAtPortal = Vector2.Distance(exitPoint, nearest) <= PortalTolerance;
            bool wasCrossed = lastLineAcross[portal.Target.Index] == lineNumber;
            if (!isAtPortal || wasCrossed)
                continue;

            float exit = portal.Target.FindExit(start, line, out _);
            if (exit > furthestExit)
            {
                furthestExit = exit;
                best = portal.Target;
            }
        }

        return best;
    }

    /// <summary>Adds a polygon to all cells that it touches, and connects it with its neighbours there.</summary>
    private void AddToCells(NavPolygon polygon)
    {
        const float margin = 0.5f;
        var area = polygon.Bounds.Grown(margin);
        var (minX, minZ) = CellOf(area.Min);
        var (maxX, maxZ) = CellOf(area.Max);
        var checkedPolygons = new HashSet<NavPolygon>();
        for (int x = minX; x <= maxX; x++)
        {
            for (int z = minZ; z <= maxZ; z++)
            {
                if (!cells.TryGetValue((x, z), out var cell))
                {
                    cell = [];
                    cells[(x, z)] = cell;
                }

                foreach (var other in cell)
                {
                    // Two polygons can share several cells, but must be connected only once.
                    bool isNewNeighbour = other.Bounds.Overlaps(area) && checkedPolygons.Add(other);
                    if (!isNewNeighbour)
                        continue;
                    polygon.Connect(other);
                    other.Connect(polygon);
                }

                cell.Add(polygon);
            }
        }
    }
}
