namespace Orvane.Art;

/// <summary>
/// A clip being made: key poses at their seconds, or a pose for every phase of a loop, and its events.
/// </summary>
public sealed class Motion(string name, Pose first)
{
    private const float HighestStep = 0.13f;

    private readonly List<(float Time, Pose Pose, Ease Ease)> keys = [(0, first, Ease.Flow)];
    private readonly List<(float Time, string Call)> events = [];
    private Func<float, Pose>? poseAtPhase;

    public string Name { get; } = name;

    public float Length => keys[^1].Time;

    public bool Loops => poseAtPhase != null;

    /// <summary>Metres a second at which the game carries the figure meanwhile: the wind for capes and tails.</summary>
    public float Speed { get; private set; }

    public IEnumerable<(float Time, string Call)> Events => events.OrderBy(each => each.Time);

    /// <summary>The times in which it hurts; an <see cref="Arsenal"/> makes events of them.</summary>
    public List<(float From, float To)> Blows { get; } = [];

    /// <summary>Until this second the ground is not in its way: it rises out of it, or drops over an edge.</summary>
    public float GroundlessUntil { get; init; }

    /// <summary>The phase runs from 0 to 1.</summary>
    public static Motion Loop(string name, float seconds, Func<float, Pose> poseAt) =>
        new Motion(name, Pose.Rest) { poseAtPhase = poseAt }.Key(seconds, Pose.Rest);

    /// <summary>Keys come in the order of their times.</summary>
    public Motion Key(float time, Pose pose, Ease ease = Ease.Flow)
    {
        ArgumentOutOfRangeException.ThrowIfLessThanOrEqual(time, Length, $"time in {Name}");
        keys.Add((time, pose, ease));
        return this;
    }

    public Motion Event(float time, string call)
    {
        events.Add((time, call));
        return this;
    }

    public Motion Strike(float from, float to)
    {
        Blows.Add((from, to));
        return this;
    }

    /// <summary>The game carries the figure so far forward, fast at first.</summary>
    public Motion Travel(float time, float metres, float seconds) =>
        Event(time, FormattableString.Invariant($"Travel({metres:0.0##}, {seconds:0.0##})"));

    /// <summary>The time in which a victim hangs on "dock_grab", to be thrown at its end.</summary>
    public Motion Hold(float from, float to) =>
        Event(from - 0.12f, "OnGrab(@Prefabs/FX/grip)")
            .Event(from - 0.1f, "OnGrabPull(0)")
            .Event((from + to) / 2, "ApplyJoyDIR()")
            .Strike(to + 0.02f, to + 0.12f)
            .Event(to, "ReleasePull(0)")
            .Event(to + 0.05f, "CheckGrabFall()");

    /// <summary>Shows one of the templates in Prefabs/FX.</summary>
    public Motion Effect(float time, string effect) => Event(time, $"ExecFX(@Prefabs/FX/{effect})");

    public Motion Sound(float time, string sound) => Event(time, $"PlaySound('{sound}')");

    /// <summary>So many footfalls, evenly spread from the start on.</summary>
    public Motion Footfalls(int count, bool heavy = false) =>
        Enumerable
            .Range(0, count)
            .Aggregate(this, (motion, step) =>
                motion.Sound(Length * step / count + 0.02f, heavy ? "step_heavy" : $"step_grass_{step % 3 + 1}")
            );

    /// <summary>The rush of air, a little ahead of each blow with the weapon.</summary>
    public Motion Swishing(string sound) =>
        Blows.Aggregate(this, (motion, blow) => motion.Sound(Math.Max(0, blow.From - 0.05f), sound));

    /// <summary>A motion that stays where this one ends.</summary>
    public Motion Ended(string clip) => new Motion(clip, At(Length)).Key(0.1f, At(Length));

    /// <summary>Slows what comes before the first strike, if that would come sooner.</summary>
    public void WindUpFor(float seconds)
    {
        float strike = Blows[0].From;
        float delay = Math.Max(0, seconds - strike);
        float Later(float time) => time + delay * Math.Min(1, time / strike);
        for (int i = 0; i < keys.Count; i++)
            keys[i] = keys[i] with { Time = Later(keys[i].Time) };
        for (int i = 0; i < events.Count; i++)
            events[i] = events[i] with { Time = Later(events[i].Time) };
        for (int i = 0; i < Blows.Count; i++)
            Blows[i] = (Later(Blows[i].From), Later(Blows[i].To));
    }

    public Motion Moving(float speed)
    {
        Speed = speed;
        return this;
    }

    public Pose At(float time)
    {
        if (poseAtPhase != null)
            return poseAtPhase(time / Length);
        int next = keys.FindIndex(key => key.Time > time);
        if (next < 0)
            return keys[^1].Pose;
        var channels = keys[next - 1].Pose.Channels.Union(keys[next].Pose.Channels);
        return new Pose(channels.ToDictionary(key => key, key => Between(next - 1, key.Bone, key.Channel, time)));
    }

    private Vector4 Between(int key, string bone, Channel channel, float time)
    {
        var (from, to) = (keys[key].Pose[bone, channel], keys[key + 1].Pose[bone, channel]);
        float seconds = keys[key + 1].Time - keys[key].Time;
        float share = (time - keys[key].Time) / seconds;
        if (channel == Channel.Step && Math.Max(from.Y, to.Y) < HighestStep / 2)
        {
            float lift = Math.Min(Vector4.Distance(from, to) * 0.45f, HighestStep) * MathF.Sin(share * MathF.PI);
            return Vector4.Lerp(from, to, Curves.Eased(Ease.Flow, share)) + Vector4.UnitY * lift;
        }

        var value = Vector4.Lerp(from, to, Curves.Eased(keys[key + 1].Ease, share));
        for (int i = 0; i < 4 && keys[key + 1].Ease == Ease.Flow; i++)
            value[i] = Curves.Hermite(from[i], Slope(key, i) * seconds, to[i], Slope(key + 1, i) * seconds, share);
        return value;

        // The harmonic mean of the slopes on either side never carries a curve beyond its keys.
        float Slope(int at, int part)
        {
            if (
                at == 0
                || at == keys.Count - 1
                || keys[at].Ease is Ease.Out or Ease.Snap
                || keys[at + 1].Ease == Ease.In
            )
            {
                return 0;
            }
            var (before, after) = (Rate(at - 1)[part], Rate(at)[part]);
            return before * after > 0 ? 2 * before * after / (before + after) : 0;
        }

        Vector4 Rate(int at) =>
            (keys[at + 1].Pose[bone, channel] - keys[at].Pose[bone, channel]) / (keys[at + 1].Time - keys[at].Time);
    }
}
