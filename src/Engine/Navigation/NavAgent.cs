namespace Orvane.Engine;

/// <summary>
/// Moves its object over the walkable ground: along a path to a destination, or with a velocity that the game sets. It
/// keeps its distance from other agents.
/// </summary>
public sealed class NavAgent : RegisteredComponent<NavAgent>
{
    /// <summary>Distance in metres from which an agent counts as arrived.</summary>
    private const float ArrivalDistance = 0.02f;

    /// <summary>
    /// Radius in metres, which keeps other agents away. Walls need no distance, because the walkable ground ends before
    /// them.
    /// </summary>
    public float Radius = 0.5f;

    /// <summary>
    /// Additional distance in metres between two agents that both have one. It keeps wide figures from standing inside
    /// each other.
    /// </summary>
    public float ElbowRoom;

    public float Height = 2;

    /// <summary>Speed in metres per second.</summary>
    public float Speed = 3.5f;

    /// <summary>Acceleration in metres per second squared. It also applies to stopping.</summary>
    public float Acceleration = 60;

    /// <summary>
    /// Degrees per second by which the object turns in the direction of its path. 0 if other code turns the object.
    /// </summary>
    public float TurnSpeed = 720;

    /// <summary>Distance from the destination at which the agent stops, in metres.</summary>
    public float StoppingDistance;

    /// <summary>
    /// From 0 to 99. An agent gives way to others with the same or a lower number. Those with higher numbers cannot
    /// push it.
    /// </summary>
    public int Priority = 50;

    private readonly NavPath path = new();

    // The position on the ground. It is searched again if the ground has changed or other code has moved the object.
    private NavMap? map;
    private NavSpot spot;
    private Vector3 lastObjectPosition;

    private Vector3 goal;
    private int nextCorner;
    private Vector3 velocity;
    private bool isVelocitySet;

    /// <summary>True if the agent is shown and close enough to walkable ground.</summary>
    public bool IsOnGround => IsShown && UpdateGroundPosition();

    public bool HasPath => nextCorner < path.Points.Count;

    /// <summary>The point to which the agent walks, or its own position if it has no path.</summary>
    public Vector3 Destination => HasPath ? goal : Owner.Position;

    /// <summary>
    /// Current velocity in metres per second. Setting it moves the agent with this velocity for one frame, and ignores
    /// its path.
    /// </summary>
    [NotContent]
    public Vector3 Velocity
    {
        get => velocity;
        set
        {
            velocity = value with { Y = 0 };
            isVelocitySet = true;
        }
    }

    /// <summary>Position on the ground, seen from above.</summary>
    internal Vector2 FlatPosition => NavPolygon.ToFlat(spot.Point);

    internal float GroundHeight => spot.Point.Y;

    /// <summary>
    /// Finds a path to a point, and walks there from the next frame on. Returns false if the agent or the point is too
    /// far from any walkable ground.
    /// </summary>
    public bool SetDestination(Vector3 point)
    {
        ClearPath();
        goal = point;

        // The first corner of a path is its start.
        nextCorner = 1;
        return IsOnGround && Navigation.FindPathFrom(spot, point, path);
    }

    public void ClearPath() => path.Clear();

    /// <summary>
    /// Moves the agent at once to the ground near a point, where it stands still. Returns false and does not move it if
    /// there is no ground.
    /// </summary>
    public bool Warp(Vector3 point)
    {
        if (!Navigation.Map.TryLocate(point, MathF.Max(Navigation.Reach, Height), out var found))
            return false;
        ClearPath();
        map = Navigation.Map;
        velocity = Vector3.Zero;
        MoveTo(found);
        return true;
    }

    /// <summary>Moves the agent by an offset at once. It slides along walls and never goes through them.</summary>
    public void Carry(Vector3 way)
    {
        if (IsOnGround)
            MoveTo(map!.Slide(spot, spot.Point + way));
    }

    /// <summary>
    /// Finds the position on the ground again if other code has moved the object or the ground has changed. Returns
    /// false if there is no ground near the object.
    /// </summary>
    internal bool UpdateGroundPosition()
    {
        var currentMap = Navigation.Map;
        bool isUnchanged = map == currentMap && Owner.Position == lastObjectPosition;
        if (isUnchanged)
            return spot.Polygon != null;

        map = currentMap;
        lastObjectPosition = Owner.Position;
        if (!currentMap.TryLocate(lastObjectPosition, MathF.Max(Navigation.Reach, Height), out spot))
        {
            ClearPath();
            return false;
        }

        if (HasPath)
            SetDestination(goal);
        return true;
    }

    /// <summary>
    /// Returns the velocity that the agent would have if it were alone: the one that the game has set, or else along
    /// its path. Ends the path if the agent has arrived.
    /// </summary>
    internal Vector2 ChooseVelocity(float seconds)
    {
        if (isVelocitySet)
            return NavPolygon.ToFlat(velocity);

        SkipReachedCorners();
        float distanceLeft = GetPathLengthLeft() - StoppingDistance;
        if (distanceLeft <= ArrivalDistance)
        {
            ClearPath();
            return Vector2.Zero;
        }

        // Slows down early enough to stop at the destination, and does not go beyond it within this frame.
        float brakingSpeed = MathF.Sqrt(2 * Acceleration * distanceLeft);
        float speed = MathF.Min(Speed, MathF.Min(brakingSpeed, distanceLeft / seconds));
        var toCorner = NavPolygon.ToFlat(path.Points[nextCorner]) - FlatPosition;
        return Vector2.Normalize(toCorner) * speed;
    }

    /// <summary>Moves the agent in this frame.</summary>
    /// <param name="wantedVelocity">Velocity in metres per second, seen from above.</param>
    /// <param name="push">Distance by which other agents push this one aside.</param>
    internal void Move(Vector2 wantedVelocity, Vector2 push, float seconds)
    {
        Accelerate(new Vector3(wantedVelocity.X, 0, wantedVelocity.Y), seconds);
        bool isSteered = isVelocitySet;
        isVelocitySet = false;

        var way = LimitToNextCorner(velocity * seconds) + new Vector3(push.X, 0, push.Y);
        if (way != Vector3.Zero)
            MoveTo(isSteered ? map!.SlideRound(spot, way) : map!.Slide(spot, spot.Point + way));
        else if (lastObjectPosition != spot.Point)
            MoveTo(spot);

        if (!HasPath)
            return;
        TurnAlongPath(seconds);

        // After a push, there may be a wall between the agent and its next corner.
        if (way != Vector3.Zero && !CanSeeCorner(nextCorner))
            SetDestination(goal);
    }

    protected override void OnHidden()
    {
        base.OnHidden();
        ClearPath();
        map = null;
        velocity = Vector3.Zero;
        isVelocitySet = false;
    }

    /// <summary>
    /// Changes the velocity as much as the acceleration allows. A velocity that the game has set applies at once.
    /// </summary>
    private void Accelerate(Vector3 wantedVelocity, float seconds)
    {
        var change = wantedVelocity - velocity;
        float maxChange = Acceleration * seconds;
        bool isLimited = !isVelocitySet && change.Length() > maxChange;
        velocity += isLimited ? Vector3.Normalize(change) * maxChange : change;
    }

    /// <summary>
    /// Shortens a movement that would go beyond the next corner. Some corners can only see the next one from their
    /// exact position.
    /// </summary>
    private Vector3 LimitToNextCorner(Vector3 movement)
    {
        if (!HasPath)
            return movement;
        var toCorner = (path.Points[nextCorner] - spot.Point) with { Y = 0 };
        return toCorner.LengthSquared() < movement.LengthSquared() ? toCorner : movement;
    }

    private bool IsAtCorner(Vector3 corner) => Vector2.Distance(FlatPosition, NavPolygon.ToFlat(corner)) < 1e-4f;

    /// <summary>Returns true if no wall is between the agent and a corner of its path.</summary>
    private bool CanSeeCorner(int corner)
    {
        bool isBlocked = map!.TraceLine(spot, path.Points[corner], out var end, out _);
        return !isBlocked || Vector3.DistanceSquared(end.Point, path.Points[corner]) < 1e-4f;
    }

    private void SkipReachedCorners()
    {
        while (nextCorner + 1 < path.Points.Count)
        {
            bool canSkip = IsAtCorner(path.Points[nextCorner]) || CanSeeCorner(nextCorner + 1);
            if (!canSkip)
                return;
            nextCorner++;
        }
    }

    /// <summary>Returns the length of the path from the agent to the destination.</summary>
    private float GetPathLengthLeft()
    {
        float length = 0;
        var from = FlatPosition;
        for (int i = nextCorner; i < path.Points.Count; i++)
        {
            var corner = NavPolygon.ToFlat(path.Points[i]);
            length += Vector2.Distance(from, corner);
            from = corner;
        }

        return length;
    }

    private void MoveTo(NavSpot newSpot)
    {
        spot = newSpot;
        Owner.Position = newSpot.Point;
        lastObjectPosition = Owner.Position;
    }

    private void TurnAlongPath(float seconds)
    {
        bool isAlmostStanding = velocity.LengthSquared() < 0.01f;
        if (TurnSpeed <= 0 || isAlmostStanding)
            return;

        // The remainder is from -180 to 180, so the object turns the shorter way.
        float bearing = Rotations.Bearing(Owner.Forward);
        float turn = MathF.IEEERemainder(Rotations.Bearing(velocity) - bearing, 360);
        float maxTurn = TurnSpeed * seconds;
        Owner.Euler = new Vector3(0, bearing + Math.Clamp(turn, -maxTurn, maxTurn), 0);
    }
}
