namespace Orvane.Engine;

/// <summary>Finds walkable ground and paths in the current scene.</summary>
public sealed class Navigation
{
    /// <summary>Largest distance in metres at which a start or an agent still counts as on the ground.</summary>
    internal const float Reach = 2;

    /// <summary>
    /// Largest distance in metres between a goal and the ground. The path then ends at the point of the ground that is
    /// nearest to the goal.
    /// </summary>
    private const float GoalReach = 20;

    private readonly Crowd crowd = new();
    private NavMap? map;

    /// <summary>The ground of all shown surfaces. It is calculated again after a surface was shown or hidden.</summary>
    internal static NavMap Map
    {
        get
        {
            var navigation = Client.State<Navigation>();
            navigation.map ??= CreateMap();
            return navigation.map;
        }
    }

    /// <summary>Finds the point of the ground that is nearest to a point.</summary>
    /// <param name="within">Largest distance in metres.</param>
    public static bool TryFindNearest(Vector3 point, float within, out Vector3 nearest)
    {
        bool isFound = Map.TryLocate(point, within, out var spot);
        nearest = isFound ? spot.Point : point;
        return isFound;
    }

    /// <summary>
    /// Follows a straight line along the ground. Returns true if a wall is in the way, or if the line does not begin on
    /// the ground.
    /// </summary>
    /// <param name="stop">Where the line ends: above or below its goal, or at the wall.</param>
    public static bool IsBlocked(Vector3 from, Vector3 to, out Vector3 stop)
    {
        if (!Map.TryLocate(from, Reach, out var start))
        {
            stop = from;
            return true;
        }

        bool isBlocked = Map.TraceLine(start, to, out var end, out _);
        stop = end.Point;
        return isBlocked;
    }

    /// <summary>
    /// Fills the path with the way between two points. Returns false if one of them is too far from the ground. If
    /// there is no complete way, the path leads as near to the goal as possible.
    /// </summary>
    public static bool TryFindPath(Vector3 from, Vector3 to, NavPath path)
    {
        path.Clear();
        return Map.TryLocate(from, Reach, out var start) && FindPathFrom(start, to, path);
    }

    internal static bool FindPathFrom(NavSpot start, Vector3 to, NavPath path)
    {
        path.Clear();
        if (!Map.TryLocate(to, GoalReach, out var goal))
            return false;
        Map.Paths.Find(start, goal, path);
        if (Vector3.Distance(goal.Point, to) > Reach)
            path.Result = NavPathResult.Partial;
        return true;
    }

    /// <summary>Returns the height of the ground exactly above or below a point, or null if there is none.</summary>
    /// <param name="within">Largest distance in metres.</param>
    internal static float? HeightUnder(Vector3 point, float within)
    {
        if (!Map.TryLocate(point, within, out var spot))
            return null;
        bool isAboveOrBelow = NavPolygon.ToFlat(spot.Point - point).LengthSquared() < 1e-6f;
        return isAboveOrBelow ? spot.Point.Y : null;
    }

    /// <summary>Makes the next search calculate the map again, because the ground has changed.</summary>
    internal static void ForgetMap() => Client.State<Navigation>().map = null;

    internal static void Step() => Client.State<Navigation>().crowd.Step(ComponentRegistry<NavAgent>.Shown, Time.Delta);

    private static NavMap CreateMap()
    {
        var surfaces = ComponentRegistry<NavSurface>.Shown.ToArray();
        return new NavMap(surfaces.SelectMany(surface => surface.GetWorldPolygons()));
    }
}
