namespace Orvane.Engine;

/// <summary>
/// Moves all agents in every frame. Agents walk around others that are in their way, and are pushed apart if they
/// overlap.
/// </summary>
internal sealed class Crowd
{
    /// <summary>Gap in metres to another agent at which an agent begins to walk around it.</summary>
    private const float LookAhead = 1.2f;

    /// <summary>How quickly two agents that overlap are pushed apart, per second.</summary>
    private const float PushRate = 25;

    /// <summary>
    /// How much more slowly an agent makes elbow room while it stands. Its feet don't move then, so it seems to slide.
    /// </summary>
    private const float StandingPushShare = 0.2f;

    // Both arrays are kept, so that a frame allocates nothing. Their contents are only valid during a step.
    private Member[] members = [];
    private float[] sortKeys = [];

    public void Step(ReadOnlySpan<NavAgent> agents, float seconds)
    {
        if (seconds <= 0)
            return;

        // The members are sorted by their left edges, so each one is only compared with those that begin before its
        // right edge.
        var sortedMembers = CollectMembers(agents, seconds);
        float pushShare = 1 - MathF.Exp(-PushRate * seconds);
        for (int i = 0; i < sortedMembers.Length; i++)
        {
            float rightEdge = sortedMembers[i].Position.X + sortedMembers[i].Radius + LookAhead;
            for (int k = i + 1; k < sortedMembers.Length && sortedMembers[k].LeftEdge <= rightEdge; k++)
            {
                // Any angle will do, but it should differ from pair to pair.
                KeepApart(ref sortedMembers[i], ref sortedMembers[k], pushShare, angleIfEqual: k);
            }
        }

        foreach (ref var member in sortedMembers)
        {
            // Walking around somebody changes the direction, but not the speed.
            var velocity = member.Velocity + member.Detour;
            if (member.Detour != Vector2.Zero)
                velocity = Vector2.Normalize(velocity) * member.Velocity.Length();
            member.Agent.Move(velocity, member.Push, seconds);
        }

        // Otherwise the array would keep destroyed agents in memory.
        sortedMembers.Clear();
    }

    /// <summary>
    /// Makes one of two agents that are close give way: the one with the higher priority number, or both if the numbers
    /// are equal.
    /// </summary>
    /// <param name="angleIfEqual">
    /// Direction in radians in which the agents part if they are at exactly the same position. It must be the same in
    /// every run of the game, so it cannot depend on instance ids.
    /// </param>
    private static void KeepApart(ref Member first, ref Member second, float pushShare, float angleIfEqual)
    {
        var offset = second.Position - first.Position;
        float touchingDistance = first.Radius + second.Radius;
        float maxDistance = touchingDistance + LookAhead;
        if (offset.LengthSquared() > maxDistance * maxDistance)
            return;

        var firstAgent = first.Agent;
        var secondAgent = second.Agent;
        bool isOneAboveOther =
            firstAgent.GroundHeight > secondAgent.GroundHeight + secondAgent.Height
            || secondAgent.GroundHeight > firstAgent.GroundHeight + firstAgent.Height;
        if (isOneAboveOther)
            return;

        float distance = offset.Length();
        var direction =
            distance > 1e-4f ? offset / distance : new Vector2(MathF.Cos(angleIfEqual), MathF.Sin(angleIfEqual));
        float elbowRoom = MathF.Min(
            firstAgent.ElbowRoom * firstAgent.Owner.WorldScale.X,
            secondAgent.ElbowRoom * secondAgent.Owner.WorldScale.X
        );

        // With equal priorities, each one makes half of the room.
        bool areEqual = firstAgent.Priority == secondAgent.Priority;
        float share = (areEqual ? 0.5f : 1) * pushShare;
        if (firstAgent.Priority >= secondAgent.Priority)
            GiveWay(ref first, direction, distance, touchingDistance, elbowRoom, share);
        if (secondAgent.Priority >= firstAgent.Priority)
            GiveWay(ref second, -direction, distance, touchingDistance, elbowRoom, share);
    }

    /// <summary>Pushes an agent away from another one, and makes it walk around that one.</summary>
    /// <param name="direction">Direction to the other agent.</param>
    /// <param name="pushShare">Share of the missing room that the agent makes in this frame.</param>
    private static void GiveWay(
        ref Member member,
        Vector2 direction,
        float distance,
        float touchingDistance,
        float elbowRoom,
        float pushShare
    )
    {
        if (distance < touchingDistance)
            member.Push -= direction * ((touchingDistance - distance) * pushShare);

        float missingElbowRoom = Math.Clamp(touchingDistance + elbowRoom - distance, 0, elbowRoom);
        member.Push += LimitElbowPush(member, direction * (missingElbowRoom * -pushShare));

        // An agent without a path is moved by the player, and goes exactly where the player wants.
        bool isApproaching = member.Agent.HasPath && Vector2.Dot(member.Velocity, direction) > 0;
        if (!isApproaching)
            return;

        // The other agent stands at the destination, for example as the target of an attack. There is no need to walk
        // around it.
        float distanceToDestination = Vector2.Distance(NavPolygon.ToFlat(member.Agent.Destination), member.Position);
        if (distanceToDestination < distance + touchingDistance)
            return;

        member.Detour += GetDetour(member.Velocity, direction, distance, touchingDistance);
    }

    /// <summary>
    /// Returns the part of a push for elbow room that an agent follows. While it walks, it is only pushed sideways. If
    /// it were also held back, a group of monsters would get stuck in a narrow door.
    /// </summary>
    private static Vector2 LimitElbowPush(in Member member, Vector2 push)
    {
        bool isStanding = member.Velocity == Vector2.Zero;
        if (isStanding)
            return push * StandingPushShare;
        var partAlongWay = member.Velocity * (Vector2.Dot(push, member.Velocity) / member.Velocity.LengthSquared());
        return push - partAlongWay;
    }

    /// <summary>
    /// Returns the sideways movement that leads around another agent. It is stronger the nearer the other one is, and
    /// the more it is in the middle of the way. Returns zero if the agent will pass it anyway.
    /// </summary>
    private static Vector2 GetDetour(Vector2 velocity, Vector2 direction, float distance, float touchingDistance)
    {
        float speed = velocity.Length();
        var heading = velocity / speed;
        float distanceFromWay = NavPolygon.Cross(heading, direction) * distance;
        if (MathF.Abs(distanceFromWay) >= touchingDistance)
            return Vector2.Zero;

        float centrality = 1 - MathF.Abs(distanceFromWay) / touchingDistance;
        float nearness = MathF.Min(1 - (distance - touchingDistance) / LookAhead, 1);
        var rightSide = new Vector2(heading.Y, -heading.X);
        bool isOtherOnLeft = distanceFromWay >= 0;
        return rightSide * (isOtherOnLeft ? 1 : -1) * (centrality * nearness * speed * 2);
    }

    /// <summary>Returns all agents that are on walkable ground, sorted by their left edges.</summary>
    private Span<Member> CollectMembers(ReadOnlySpan<NavAgent> agents, float seconds)
    {
        if (members.Length < agents.Length)
        {
            members = new Member[agents.Length * 2];
            sortKeys = new float[agents.Length * 2];
        }

        int count = 0;
        foreach (var agent in agents)
        {
            if (!agent.UpdateGroundPosition())
                continue;
            members[count] = new Member
            {
                Agent = agent,
                Position = agent.FlatPosition,
                Radius = agent.Radius * agent.Owner.WorldScale.X,
                Velocity = agent.ChooseVelocity(seconds),
            };
            sortKeys[count] = members[count].LeftEdge;
            count++;
        }

        Array.Sort(sortKeys, members, 0, count);
        return members.AsSpan(0, count);
    }

    /// <summary>An agent during one step. Positions and velocities are seen from above.</summary>
    private struct Member
    {
        public NavAgent Agent;
        public Vector2 Position;
        public float Radius;

        /// <summary>The velocity that the agent would have if it were alone.</summary>
        public Vector2 Velocity;

        /// <summary>Added to the velocity to walk around others.</summary>
        public Vector2 Detour;

        /// <summary>Distance by which the agent is pushed aside in this frame.</summary>
        public Vector2 Push;

        public readonly float LeftEdge => Position.X - Radius;
    }
}
