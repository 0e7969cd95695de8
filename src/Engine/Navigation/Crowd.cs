namespace Orvane.Engine;

/// <summary>Moves all agents of a frame: each swerves round those ahead of it, and overlaps are eased apart.</summary>
internal sealed class Crowd
{
    /// <summary>Metres beyond touching at which an agent begins to swerve.</summary>
    private const float Foresight = 1.2f;

    /// <summary>How quickly an overlap closes, per second.</summary>
    private const float Firmness = 25;

    /// <summary>How much more slowly somebody who stands makes room for elbows, since his feet slide.</summary>
    private const float Gentleness = 0.2f;

    private Member[] members = [];
    private float[] leftEdges = [];

    public void Step(ReadOnlySpan<NavAgent> agents, float seconds)
    {
        if (seconds <= 0)
            return;
        var all = Gather(agents, seconds);
        float easing = 1 - MathF.Exp(-Firmness * seconds);
        for (int i = 0; i < all.Length; i++)
        {
            float reach = all[i].Place.X + all[i].Radius + Foresight;
            for (int k = i + 1; k < all.Length && leftEdges[k] <= reach; k++)
                Meet(ref all[i], ref all[k], easing, parting: k);
        }

        foreach (ref var member in all)
        {
            var wish = member.Wish + member.Swerve;
            if (member.Swerve != Vector2.Zero)
                wish = Vector2.Normalize(wish) * member.Wish.Length();
            member.Agent.Move(wish, member.Shove, seconds);
        }

        all.Clear();
    }

    /// <param name="parting">
    /// Where both stand on one spot, the angle at which they part. It must not hang on ids, which tell of other clients
    /// in the process.
    /// </param>
    private static void Meet(ref Member first, ref Member second, float easing, float parting)
    {
        var apart = second.Place - first.Place;
        float touching = first.Radius + second.Radius;
        if (apart.LengthSquared() > (touching + Foresight) * (touching + Foresight))
            return;
        var (one, other) = (first.Agent, second.Agent);
        if (one.Level > other.Level + other.Height || other.Level > one.Level + one.Height)
            return;

        float distance = apart.Length();
        float elbows = MathF.Min(one.ElbowRoom * one.Owner.WorldScale.X, other.ElbowRoom * other.Owner.WorldScale.X);
        var direction = distance > 1e-4f ? apart / distance : new Vector2(MathF.Cos(parting), MathF.Sin(parting));
        float share = one.Priority == other.Priority ? 0.5f : 1;
        if (one.Priority >= other.Priority)
            GiveWay(ref first, direction, distance, touching, elbows, share * easing);
        if (other.Priority >= one.Priority)
            GiveWay(ref second, -direction, distance, touching, elbows, share * easing);
    }

    private static void GiveWay(
        ref Member member,
        Vector2 towards,
        float distance,
        float touching,
        float elbows,
        float share
    )
    {
        if (distance < touching)
            member.Shove -= towards * ((touching - distance) * share);

        // Who is on his way is nudged aside alone: held back, a pack would stick in its first door.
        var nudge = towards * (Math.Clamp(touching + elbows - distance, 0, elbows) * -share);
        member.Shove +=
            member.Wish == Vector2.Zero
                ? nudge * Gentleness
                : nudge - member.Wish * (Vector2.Dot(nudge, member.Wish) / member.Wish.LengthSquared());

        // Whoever is steered by hand goes where he is told, and nobody swerves round the one he is walking up to.
        if (!member.Agent.HasPath || Vector2.Dot(member.Wish, towards) <= 0)
            return;
        if (Vector2.Distance(NavPolygon.Flat(member.Agent.Destination), member.Place) < distance + touching)
            return;
        float speed = member.Wish.Length();
        var heading = member.Wish / speed;
        float aside = NavPolygon.Turn(heading, towards) * distance;
        if (MathF.Abs(aside) >= touching)
            return;
        float urgency = (1 - MathF.Abs(aside) / touching) * MathF.Min(1 - (distance - touching) / Foresight, 1);
        member.Swerve += new Vector2(heading.Y, -heading.X) * (aside >= 0 ? 1 : -1) * (urgency * speed * 2);
    }

    private Span<Member> Gather(ReadOnlySpan<NavAgent> agents, float seconds)
    {
        if (members.Length < agents.Length)
            (members, leftEdges) = (new Member[agents.Length * 2], new float[agents.Length * 2]);
        int count = 0;
        foreach (var agent in agents)
        {
            if (!agent.Settle())
                continue;
            float radius = agent.Radius * agent.Owner.WorldScale.X;
            members[count] = new Member
            {
                Agent = agent,
                Place = agent.Place,
                Radius = radius,
                Wish = agent.Wish(seconds),
            };
            leftEdges[count++] = agent.Place.X - radius;
        }

        Array.Sort(leftEdges, members, 0, count);
        return members.AsSpan(0, count);
    }

    private struct Member
    {
        public NavAgent Agent;
        public Vector2 Place;
        public float Radius;
        public Vector2 Wish;
        public Vector2 Swerve;
        public Vector2 Shove;
    }
}
