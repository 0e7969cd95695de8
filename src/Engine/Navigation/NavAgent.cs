namespace Orvane.Engine;

/// <summary>
/// Walks its object over the ground, to a destination or with a velocity that it is given, and keeps clear of others.
/// </summary>
public sealed class NavAgent : RegisteredComponent<NavAgent>
{
    private const float Arrived = 0.02f;

    /// <summary>
    /// Metres that it keeps between its middle and other agents' edges. Walls need none: the ground ends before them.
    /// </summary>
    public float Radius = 0.5f;

    /// <summary>
    /// Metres by which it stays further from others that want them too, so that wide bodies don't stand in one another.
    /// </summary>
    public float ElbowRoom;

    public float Height = 2;

    /// <summary>Metres a second.</summary>
    public float Speed = 3.5f;

    /// <summary>Metres a second squared, also for stopping.</summary>
    public float Acceleration = 60;

    /// <summary>Degrees a second at which it turns its object along its path; 0 leaves the turning to others.</summary>
    public float TurnSpeed = 720;

    /// <summary>It stops so far before its destination.</summary>
    public float StoppingDistance;

    /// <summary>
    /// 0 to 99. An agent gives way to those with the same or a lower number and is never pushed by the others.
    /// </summary>
    public int Priority = 50;

    private readonly NavPath path = new();
    private NavMap? map;
    private NavSpot spot;
    private Vector3 placedAt;
    private Vector3 goal;
    private Vector3 motion;
    private bool motionGiven;
    private int nextCorner;

    public bool IsOnGround => IsShown && Settle();

    public bool HasPath => nextCorner < path.Points.Count;

    /// <summary>Where it was sent; its own place when it has no path.</summary>
    public Vector3 Destination => HasPath ? goal : Owner.Position;

    /// <summary>Writing it moves the agent so in this frame, whatever its path says.</summary>
    [NotContent]
    public Vector3 Velocity
    {
        get => motion;
        set => (motion, motionGiven) = (value with { Y = 0 }, true);
    }

    internal Vector2 Place => NavPolygon.Flat(spot.Point);

    internal float Level => spot.Point.Y;

    /// <summary>Finds the path at once; false when the agent or the point is too far from any ground.</summary>
    public bool SetDestination(Vector3 point)
    {
        ClearPath();
        (goal, nextCorner) = (point, 1);
        return IsOnGround && Navigation.FindPathFrom(spot, point, path);
    }

    public void ClearPath() => path.Clear();

    /// <summary>
    /// Puts it on the ground near a point, standing and without a path; false, and unmoved, when there is none.
    /// </summary>
    public bool Warp(Vector3 point)
    {
        if (!Navigation.Map.Locate(point, MathF.Max(Navigation.Reach, Height), out var found))
            return false;
        ClearPath();
        (map, motion) = (Navigation.Map, Vector3.Zero);
        Stand(found);
        return true;
    }

    /// <summary>Moves it at once, along walls and never through them.</summary>
    public void Carry(Vector3 way)
    {
        if (IsOnGround)
            Stand(map!.Slide(spot, spot.Point + way));
    }

    /// <summary>Finds its polygon again after somebody else has moved the object or the ground has changed.</summary>
    internal bool Settle()
    {
        var ground = Navigation.Map;
        if (map == ground && Owner.Position == placedAt)
            return spot.Polygon != null;
        (map, placedAt) = (ground, Owner.Position);
        if (!ground.Locate(placedAt, MathF.Max(Navigation.Reach, Height), out spot))
        {
            ClearPath();
            return false;
        }

        if (HasPath)
            SetDestination(goal);
        return true;
    }

    /// <summary>The velocity that it would like for this frame.</summary>
    internal Vector2 Wish(float seconds)
    {
        if (motionGiven)
            return NavPolygon.Flat(motion);
        float left = WayLeft() - StoppingDistance;
        if (left <= Arrived)
        {
            ClearPath();
            return Vector2.Zero;
        }

        var toCorner = NavPolygon.Flat(path.Points[nextCorner]) - Place;
        float speed = MathF.Min(Speed, MathF.Min(MathF.Sqrt(2 * Acceleration * left), left / seconds));
        return Vector2.Normalize(toCorner) * speed;
    }

    internal void Move(Vector2 wish, Vector2 shove, float seconds)
    {
        var change = new Vector3(wish.X, 0, wish.Y) - motion;
        float most = Acceleration * seconds;
        motion += motionGiven || change.Length() <= most ? change : Vector3.Normalize(change) * most;
        bool isSteered = motionGiven;
        motionGiven = false;
        var way = Stride(motion * seconds) + new Vector3(shove.X, 0, shove.Y);
        if (way != Vector3.Zero)
            Stand(isSteered ? map!.SlideRound(spot, way) : map!.Slide(spot, spot.Point + way));
        else if (placedAt != spot.Point)
            Stand(spot);
        if (!HasPath)
            return;
        Turn(seconds);

        // Pushed aside or carried past a corner, it may have a wall between itself and the next one.
        if (way != Vector3.Zero && !Sees(nextCorner))
            SetDestination(goal);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        ClearPath();
        (map, motion, motionGiven) = (null, Vector3.Zero, false);
    }

    // A stride ends on a corner, since what comes next may be in sight from there alone.
    private Vector3 Stride(Vector3 full)
    {
        var toCorner = HasPath ? (path.Points[nextCorner] - spot.Point) with { Y = 0 } : full;
        return toCorner.LengthSquared() < full.LengthSquared() ? toCorner : full;
    }

    private bool StandsOn(Vector3 corner) => Vector2.Distance(Place, NavPolygon.Flat(corner)) < 1e-4f;

    private bool Sees(int corner) =>
        !map!.Trace(spot, path.Points[corner], out var end, out _)
        || Vector3.DistanceSquared(end.Point, path.Points[corner]) < 1e-4f;

    private float WayLeft()
    {
        var corners = path.Corners;
        while (nextCorner + 1 < corners.Length && (StandsOn(corners[nextCorner]) || Sees(nextCorner + 1)))
            nextCorner++;
        float left = 0;
        var from = Place;
        for (int i = nextCorner; i < corners.Length; from = NavPolygon.Flat(corners[i++]))
            left += Vector2.Distance(from, NavPolygon.Flat(corners[i]));
        return left;
    }

    private void Stand(NavSpot at)
    {
        spot = at;
        Owner.Position = at.Point;
        placedAt = Owner.Position;
    }

    private void Turn(float seconds)
    {
        if (TurnSpeed <= 0 || motion.LengthSquared() < 0.01f)
            return;
        float bearing = Rotations.Bearing(Owner.Forward);
        float turn = MathF.IEEERemainder(Rotations.Bearing(motion) - bearing, 360);
        Owner.Euler = new Vector3(0, bearing + Math.Clamp(turn, -TurnSpeed * seconds, TurnSpeed * seconds), 0);
    }
}
