namespace Orvane.Engine;

/// <summary>Questions about the scene's walkable ground.</summary>
public sealed class Navigation
{
    /// <summary>How far from the ground, in metres, a start or an agent may be and still count as on it.</summary>
    internal const float Reach = 2;

    /// <summary>A goal may be further off: one walks to the ground that is nearest to it.</summary>
    private const float GoalReach = 20;

    private readonly Crowd crowd = new();
    private NavMap? map;

    internal static NavMap Map =>
        Client.State<Navigation>().map ??= new NavMap(
            ComponentRegistry<NavSurface>.Shown.ToArray().SelectMany(surface => surface.InWorld())
        );

    /// <summary>The point of the ground that lies nearest, if any is within the distance.</summary>
    public static bool TryFindNearest(Vector3 point, float within, out Vector3 nearest)
    {
        bool found = Map.Locate(point, within, out var spot);
        nearest = found ? spot.Point : point;
        return found;
    }

    /// <summary>
    /// Follows a straight line along the ground to where it ends or leaves it. A start off the ground is blocked at
    /// once.
    /// </summary>
    public static bool IsBlocked(Vector3 from, Vector3 to, out Vector3 stop)
    {
        stop = from;
        if (!Map.Locate(from, Reach, out var start))
            return true;
        bool blocked = Map.Trace(start, to, out var end, out _);
        stop = end.Point;
        return blocked;
    }

    /// <summary>Fills the path; false when there is none, not even a partial one.</summary>
    public static bool TryFindPath(Vector3 from, Vector3 to, NavPath path)
    {
        path.Clear();
        return Map.Locate(from, Reach, out var start) && FindPathFrom(start, to, path);
    }

    internal static bool FindPathFrom(NavSpot start, Vector3 to, NavPath path)
    {
        path.Clear();
        if (!Map.Locate(to, GoalReach, out var goal))
            return false;
        Map.Paths.Find(start, goal, path);
        if (Vector3.Distance(goal.Point, to) > Reach)
            path.Result = NavPathResult.Partial;
        return true;
    }

    /// <summary>The height of the ground straight above or below a point.</summary>
    internal static float? HeightUnder(Vector3 point, float within) =>
        Map.Locate(point, within, out var spot) && NavPolygon.Flat(spot.Point - point).LengthSquared() < 1e-6f
            ? spot.Point.Y
            : null;

    internal static void Forget() => Client.State<Navigation>().map = null;

    internal static void Step() => Client.State<Navigation>().crowd.Step(ComponentRegistry<NavAgent>.Shown, Time.Delta);
}
