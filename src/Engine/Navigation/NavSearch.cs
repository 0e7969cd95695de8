namespace Orvane.Engine;

/// <summary>Finds the chain of polygons between two spots and pulls a string tight through it.</summary>
internal sealed class NavSearch(NavMap map, int polygonCount)
{
    private readonly Visit[] visits = new Visit[polygonCount];
    private readonly PriorityQueue<NavPolygon, float> open = new(polygonCount * 2);
    private readonly List<NavPortal> gates = new(polygonCount + 1);
    private int searchNumber;

    public void Find(NavSpot start, NavSpot goal, NavPath path)
    {
        path.Clear();
        path.Result = NavPathResult.Complete;
        path.Points.Add(start.Point);
        if (
            !map.Trace(start, goal.Point, out var reached, out _)
            && Vector3.DistanceSquared(reached.Point, goal.Point) < 0.01f
        )
        {
            path.Points.Add(goal.Point);
            return;
        }

        var last = Explore(start, goal);
        if (last != goal.Polygon)
        {
            path.Result = NavPathResult.Partial;
            goal = new NavSpot(last, last.Nearest(goal.Point));
        }

        CollectGates(start, goal);
        PullString(NavPolygon.Flat(start.Point), path.Points);
        if (path.Points.Count == 1 || path.Points[^1] != goal.Point)
            path.Points.Add(goal.Point);
        DropNeedlessCorners(start, path.Points);
    }

    // Answers the goal's polygon, or the one that comes nearest to the goal.
    private NavPolygon Explore(NavSpot start, NavSpot goal)
    {
        var target = NavPolygon.Flat(goal.Point);
        var nearest = start.Polygon;
        var least = float.MaxValue;
        searchNumber++;
        open.Clear();
        visits[start.Polygon.Index] = new Visit { Search = searchNumber, Entry = NavPolygon.Flat(start.Point) };
        open.Enqueue(start.Polygon, 0f);
        while (open.TryDequeue(out var polygon, out _))
        {
            if (polygon == goal.Polygon)
                return polygon;
            if (visits[polygon.Index].Done)
                continue;
            visits[polygon.Index].Done = true;
            var gap = Vector3.DistanceSquared(polygon.Nearest(goal.Point), goal.Point);
            if (gap < least)
                (least, nearest) = (gap, polygon);
            foreach (var portal in polygon.Portals)
                Enter(polygon, portal, target);
        }

        return nearest;
    }

    private void Enter(NavPolygon from, in NavPortal portal, Vector2 target)
    {
        ref var before = ref visits[from.Index];
        ref var visit = ref visits[portal.Target.Index];
        var entry = Crossing(before.Entry, target, portal);
        var cost = before.Cost + Vector2.Distance(before.Entry, entry);
        var estimate = cost + Vector2.Distance(entry, target);
        if (visit.Search == searchNumber && (visit.Done || visit.Estimate <= estimate))
            return;
        visit = new Visit
        {
            Search = searchNumber,
            From = from,
            Through = portal,
            Entry = entry,
            Cost = cost,
            Estimate = estimate,
        };
        open.Enqueue(portal.Target, estimate);
    }

    // The point of the portal that makes the way from one point to the other shortest.
    private static Vector2 Crossing(Vector2 from, Vector2 to, in NavPortal portal)
    {
        var edge = portal.Left - portal.Right;
        var before = MathF.Abs(NavPolygon.Turn(edge, from - portal.Right));
        var after = MathF.Abs(NavPolygon.Turn(edge, to - portal.Right));
        var between = Vector2.Lerp(from, to, before / MathF.Max(before + after, 1e-6f));
        return NavPolygon.NearestOnSegment(between, portal.Right, portal.Left);
    }

    private void CollectGates(NavSpot start, NavSpot goal)
    {
        var end = NavPolygon.Flat(goal.Point);
        gates.Clear();
        gates.Add(new NavPortal(goal.Polygon, end, end));
        for (var polygon = goal.Polygon; polygon != start.Polygon; polygon = visits[polygon.Index].From)
            gates.Add(visits[polygon.Index].Through);
        gates.Reverse();
    }

    private void PullString(Vector2 apex, List<Vector3> corners)
    {
        Vector2 left = apex,
            right = apex;
        int leftGate = 0,
            rightGate = 0;
        for (var i = 0; i < gates.Count; i++)
        {
            var gate = gates[i];

            // A gate that the string already touches hides nothing, and seen edge-on it has no left and right.
            if (left == apex && right == apex && i + 1 < gates.Count && Touches(apex, gate))
                continue;
            var pastLeft = NavPolygon.Turn(left - apex, gate.Right - apex) > 0f;
            if (pastLeft || NavPolygon.Turn(right - apex, gate.Left - apex) < 0f)
            {
                (apex, i) = pastLeft ? (left, leftGate) : (right, rightGate);
                corners.Add(gates[i].Target.Lift(apex));
                left = right = apex;
                continue;
            }

            if (NavPolygon.Turn(right - apex, gate.Right - apex) >= 0f)
                (right, rightGate) = (gate.Right, i);
            if (NavPolygon.Turn(left - apex, gate.Left - apex) <= 0f)
                (left, leftGate) = (gate.Left, i);
        }
    }

    private static bool Touches(Vector2 point, in NavPortal gate) =>
        Vector2.DistanceSquared(point, NavPolygon.NearestOnSegment(point, gate.Left, gate.Right)) < 1e-7f;

    // On finely tiled ground the chain of polygons bends where no wall is.
    private void DropNeedlessCorners(NavSpot from, List<Vector3> corners)
    {
        for (var i = 1; i + 1 < corners.Count; )
        {
            if (
                !map.Trace(from, corners[i + 1], out var end, out _)
                && Vector3.DistanceSquared(end.Point, corners[i + 1]) < 0.01f
            )
            {
                corners.RemoveAt(i);
            }
            else
            {
                map.Trace(from, corners[i++], out from, out _);
            }
        }
    }

    private struct Visit
    {
        public int Search;
        public bool Done;
        public NavPolygon From;
        public NavPortal Through;
        public Vector2 Entry;
        public float Cost;
        public float Estimate;
    }
}
