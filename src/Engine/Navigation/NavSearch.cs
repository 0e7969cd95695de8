namespace Orvane.Engine;

/// <summary>
/// Finds the shortest path between two points of a <see cref="NavMap"/>. First an A* search finds the polygons through
/// which the path leads, and then the path is pulled tight within them.
/// </summary>
internal sealed class NavSearch(NavMap map, int polygonCount)
{
    // What the search has found out about each polygon. Visits of earlier searches have a lower search number, and
    // don't count.
    private readonly Visit[] visits = new Visit[polygonCount];
    private readonly PriorityQueue<NavPolygon, float> openPolygons = new(polygonCount * 2);

    // The portals from the start to the goal. The last one is the goal itself, without any width.
    private readonly List<NavPortal> gates = new(polygonCount + 1);
    private int searchNumber;

    /// <summary>Fills the path. If the goal cannot be reached, the path leads as near to it as possible.</summary>
    public void Find(NavSpot start, NavSpot goal, NavPath path)
    {
        path.Clear();
        path.Result = NavPathResult.Complete;
        path.Points.Add(start.Point);
        if (CanWalkStraight(start, goal.Point))
        {
            path.Points.Add(goal.Point);
            return;
        }

        var lastPolygon = FindPolygons(start, goal);
        if (lastPolygon != goal.Polygon)
        {
            path.Result = NavPathResult.Partial;
            goal = new NavSpot(lastPolygon, lastPolygon.FindNearest(goal.Point));
        }

        CollectGates(start, goal);
        AddCorners(NavPolygon.ToFlat(start.Point), path.Points);
        if (path.Points.Count == 1 || path.Points[^1] != goal.Point)
            path.Points.Add(goal.Point);
        RemoveNeedlessCorners(start, path.Points);
    }

    /// <summary>Returns the point of a portal through which the way between two points is the shortest.</summary>
    private static Vector2 FindCrossing(Vector2 from, Vector2 to, in NavPortal portal)
    {
        // The straight line between the points crosses the line of the portal here. The crossing must be between the
        // portal's ends.
        var edge = portal.Left - portal.Right;
        float distanceBefore = MathF.Abs(NavPolygon.Cross(edge, from - portal.Right));
        float distanceAfter = MathF.Abs(NavPolygon.Cross(edge, to - portal.Right));
        float share = distanceBefore / MathF.Max(distanceBefore + distanceAfter, 1e-6f);
        var crossing = Vector2.Lerp(from, to, share);
        return NavPolygon.NearestOnSegment(crossing, portal.Right, portal.Left);
    }

    private static bool IsOnGate(Vector2 point, in NavPortal gate)
    {
        var nearest = NavPolygon.NearestOnSegment(point, gate.Left, gate.Right);
        return Vector2.DistanceSquared(point, nearest) < 1e-7f;
    }

    /// <summary>Returns true if no wall is between two points, and they are on the same level.</summary>
    private bool CanWalkStraight(NavSpot from, Vector3 to)
    {
        bool isBlocked = map.TraceLine(from, to, out var end, out _);

        // Without a wall, the line can still end below or above the point, for example under a bridge.
        return !isBlocked && Vector3.DistanceSquared(end.Point, to) < 0.01f;
    }

    /// <summary>
    /// Searches the polygons between two points with A*. Returns the polygon of the goal, or the one nearest to it if
    /// it cannot be reached.
    /// </summary>
    private NavPolygon FindPolygons(NavSpot start, NavSpot goal)
    {
        var target = NavPolygon.ToFlat(goal.Point);
        var nearestPolygon = start.Polygon;
        float nearestDistance = float.MaxValue;
        searchNumber++;
        openPolygons.Clear();
        visits[start.Polygon.Index] = new Visit { Search = searchNumber, Entry = NavPolygon.ToFlat(start.Point) };
        openPolygons.Enqueue(start.Polygon, 0f);
        while (openPolygons.TryDequeue(out var polygon, out _))
        {
            if (polygon == goal.Polygon)
                return polygon;

            // A polygon is in the queue twice if a shorter way to it was found later.
            if (visits[polygon.Index].IsDone)
                continue;
            visits[polygon.Index].IsDone = true;

            float distance = Vector3.DistanceSquared(polygon.FindNearest(goal.Point), goal.Point);
            if (distance < nearestDistance)
            {
                nearestDistance = distance;
                nearestPolygon = polygon;
            }

            foreach (var portal in polygon.Portals)
                VisitNeighbour(polygon, portal, target);
        }

        return nearestPolygon;
    }

    /// <summary>
    /// Remembers the way through a portal, unless the search already knows a shorter way to that polygon.
    /// </summary>
    private void VisitNeighbour(NavPolygon from, in NavPortal portal, Vector2 target)
    {
        ref var previous = ref visits[from.Index];
        ref var visit = ref visits[portal.Target.Index];
        var entry = FindCrossing(previous.Entry, target, portal);
        float length = previous.Length + Vector2.Distance(previous.Entry, entry);
        float estimatedTotal = length + Vector2.Distance(entry, target);

        bool isKnown = visit.Search == searchNumber;
        if (isKnown && (visit.IsDone || visit.EstimatedTotal <= estimatedTotal))
            return;

        visit = new Visit
        {
            Search = searchNumber,
            From = from,
            Through = portal,
            Entry = entry,
            Length = length,
            EstimatedTotal = estimatedTotal,
        };
        openPolygons.Enqueue(portal.Target, estimatedTotal);
    }

    private void CollectGates(NavSpot start, NavSpot goal)
    {
        var end = NavPolygon.ToFlat(goal.Point);
        gates.Clear();
        gates.Add(new NavPortal(goal.Polygon, end, end));
        for (var polygon = goal.Polygon; polygon != start.Polygon; polygon = visits[polygon.Index].From)
            gates.Add(visits[polygon.Index].Through);
        gates.Reverse();
    }

    /// <summary>
    /// Adds the corners of the shortest way through all gates, with the funnel algorithm. The funnel is the area that
    /// can be seen from the last corner through the gates so far. When a gate is outside of the funnel, the way must
    /// turn, and has another corner.
    /// </summary>
    private void AddCorners(Vector2 start, List<Vector3> corners)
    {
        var lastCorner = start;
        var left = start;
        var right = start;
        int leftGate = 0;
        int rightGate = 0;
        int gateIndex = 0;
        while (gateIndex < gates.Count)
        {
            var gate = gates[gateIndex];

            // A gate that contains the corner does not limit the view. From there, it also has no left and right side.
            bool isFunnelOpen = left == lastCorner && right == lastCorner;
            bool isGoal = gateIndex + 1 == gates.Count;
            if (isFunnelOpen && !isGoal && IsOnGate(lastCorner, gate))
            {
                gateIndex++;
                continue;
            }

            bool mustTurnLeft = NavPolygon.Cross(left - lastCorner, gate.Right - lastCorner) > 0f;
            bool mustTurnRight = NavPolygon.Cross(right - lastCorner, gate.Left - lastCorner) < 0f;
            if (mustTurnLeft || mustTurnRight)
            {
                // The funnel begins again at the new corner, behind the gate of that corner.
                lastCorner = mustTurnLeft ? left : right;
                int cornerGate = mustTurnLeft ? leftGate : rightGate;
                corners.Add(gates[cornerGate].Target.AddHeight(lastCorner));
                left = lastCorner;
                right = lastCorner;
                gateIndex = cornerGate + 1;
                continue;
            }

            // The gate makes the funnel narrower on the sides where it is inside.
            if (NavPolygon.Cross(right - lastCorner, gate.Right - lastCorner) >= 0f)
            {
                right = gate.Right;
                rightGate = gateIndex;
            }

            if (NavPolygon.Cross(left - lastCorner, gate.Left - lastCorner) <= 0f)
            {
                left = gate.Left;
                leftGate = gateIndex;
            }

            gateIndex++;
        }
    }

    /// <summary>
    /// Removes corners that the path does not need. The search may have chosen polygons that make a small detour
    /// although there is no wall.
    /// </summary>
    private void RemoveNeedlessCorners(NavSpot start, List<Vector3> corners)
    {
        var from = start;
        int i = 1;
        while (i + 1 < corners.Count)
        {
            if (CanWalkStraight(from, corners[i + 1]))
            {
                corners.RemoveAt(i);
                continue;
            }

            // Goes on from this corner. The line also finds the polygon there.
            map.TraceLine(from, corners[i], out from, out _);
            i++;
        }
    }

    /// <summary>The shortest way to a polygon that the search has found so far.</summary>
    private struct Visit
    {
        /// <summary>Number of the search that has made this visit.</summary>
        public int Search;

        /// <summary>True if the neighbours of the polygon have been visited, too.</summary>
        public bool IsDone;

        public NavPolygon From;
        public NavPortal Through;

        /// <summary>Point at which the way enters the polygon.</summary>
        public Vector2 Entry;

        /// <summary>Length of the way from the start to the entry.</summary>
        public float Length;

        /// <summary>Length of the way to the entry and from there straight to the goal.</summary>
        public float EstimatedTotal;
    }
}
