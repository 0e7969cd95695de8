namespace Orvane.Art;

/// <summary>An animation clip. The poses come from keyframes, or from a function if the clip is a loop.</summary>
public sealed class Motion(string name, Pose firstPose)
{
    private const float MaxStepHeight = 0.13f;

    private readonly List<(float Time, Pose Pose, Ease Ease)> keyframes = [(Time: 0, firstPose, Ease.Smooth)];
    private readonly List<(float Time, string Call)> events = [];
    private Func<float, Pose>? poseAtPhase;

    public string Name { get; } = name;

    public float Length => keyframes[^1].Time;

    public bool Loops => poseAtPhase != null;

    /// <summary>
    /// How fast the game moves the figure during the clip, in metres per second. Capes and tails swing more at a higher
    /// speed.
    /// </summary>
    public float Speed { get; private set; }

    public IEnumerable<(float Time, string Call)> Events => events.OrderBy(calledEvent => calledEvent.Time);

    /// <summary>Periods in which the attack hits, in seconds after the start of the clip.</summary>
    public List<(float From, float To)> HitWindows { get; } = [];

    /// <summary>
    /// Until this time in seconds, parts of the figure may be below the ground. For example, some monsters climb out of
    /// the ground when they appear.
    /// </summary>
    public float IgnoresGroundUntil { get; init; }

    /// <param name="poseAt">Returns the pose at a moment of the loop, from 0 (start) to 1 (end).</param>
    public static Motion Loop(string name, float seconds, Func<float, Pose> poseAt) =>
        new Motion(name, Pose.Rest) { poseAtPhase = poseAt }.Keyframe(seconds, Pose.Rest);

    public Motion Keyframe(float time, Pose pose, Ease ease = Ease.Smooth)
    {
        ArgumentOutOfRangeException.ThrowIfLessThanOrEqual(time, Length, $"time in {Name}");
        keyframes.Add((time, pose, ease));
        return this;
    }

    /// <summary>
    /// Makes the game call a method of the unit, such as "EnableWeapon(0)", when the clip reaches a certain time.
    /// </summary>
    public Motion Event(float time, string call)
    {
        events.Add((time, call));
        return this;
    }

    public Motion HitWindow(float from, float to)
    {
        HitWindows.Add((from, to));
        return this;
    }

    /// <summary>Makes the game move the unit forwards during the clip, at first fast and then slower.</summary>
    public Motion Travel(float time, float metres, float seconds) =>
        Event(time, FormattableString.Invariant($"Travel({metres:0.0##}, {seconds:0.0##})"));

    /// <summary>Makes the unit hold an enemy during a part of the clip, and then throw them.</summary>
    public Motion HoldVictim(float from, float to) =>
        Event(from - 0.12f, "OnGrab(@Prefabs/FX/grip)")
            .Event(from - 0.1f, "OnGrabPull(0)")
            .Event((from + to) / 2, "ApplyJoyDIR()")
            .HitWindow(to + 0.02f, to + 0.12f)
            .Event(to, "ReleasePull(0)")
            .Event(to + 0.05f, "CheckGrabFall()");

    public Motion ShowEffect(float time, string effect) => Event(time, $"ExecFX(@Prefabs/FX/{effect})");

    public Motion PlaySound(float time, string sound) => Event(time, $"PlaySound('{sound}')");

    public Motion WithFootsteps(int count, bool heavy = false)
    {
        const float secondsAfterContact = 0.02f;
        for (int step = 0; step < count; step++)
        {
            string sound = heavy ? "step_heavy" : $"step_grass_{step % 3 + 1}";
            PlaySound(Length * step / count + secondsAfterContact, sound);
        }
        return this;
    }

    public Motion WithSwingSounds(string sound)
    {
        const float secondsBeforeHit = 0.05f;
        foreach (var (from, _) in HitWindows)
            PlaySound(Math.Max(0, from - secondsBeforeHit), sound);
        return this;
    }

    public Motion HoldLastPose(string clip) => new Motion(clip, PoseAt(Length)).Keyframe(0.1f, PoseAt(Length));

    /// <summary>
    /// Slows down the beginning of the clip, so that the first hit comes after at least <paramref name="minSeconds"/>.
    /// </summary>
    public void DelayFirstHit(float minSeconds)
    {
        float firstHit = HitWindows[0].From;
        float delay = Math.Max(0, minSeconds - firstHit);
        for (int i = 0; i < keyframes.Count; i++)
            keyframes[i] = keyframes[i] with { Time = Delayed(keyframes[i].Time) };
        for (int i = 0; i < events.Count; i++)
            events[i] = events[i] with { Time = Delayed(events[i].Time) };
        for (int i = 0; i < HitWindows.Count; i++)
            HitWindows[i] = (Delayed(HitWindows[i].From), Delayed(HitWindows[i].To));

        float Delayed(float time) => time + delay * Math.Min(1, time / firstHit);
    }

    public Motion AtSpeed(float speed)
    {
        Speed = speed;
        return this;
    }

    public Pose PoseAt(float time)
    {
        if (poseAtPhase != null)
            return poseAtPhase(time / Length);

        int next = keyframes.FindIndex(keyframe => keyframe.Time > time);
        if (next < 0)
            return keyframes[^1].Pose;

        var channels = keyframes[next - 1].Pose.Channels.Union(keyframes[next].Pose.Channels);
        return new Pose(
            channels.ToDictionary(
                channel => channel,
                channel => Interpolate(next - 1, channel.Bone, channel.Channel, time)
            )
        );
    }

    private Vector4 Interpolate(int previousKeyframe, string bone, Channel channel, float time)
    {
        var previous = keyframes[previousKeyframe];
        var next = keyframes[previousKeyframe + 1];
        var from = previous.Pose[bone, channel];
        var to = next.Pose[bone, channel];
        float seconds = next.Time - previous.Time;
        float share = (time - previous.Time) / seconds;

        bool isStepOnGround = channel == Channel.FootPosition && Math.Max(from.Y, to.Y) < MaxStepHeight / 2;
        if (isStepOnGround)
        {
            float stepHeight = Math.Min(Vector4.Distance(from, to) * 0.45f, MaxStepHeight);
            float lift = stepHeight * MathF.Sin(share * MathF.PI);
            return Vector4.Lerp(from, to, Curves.Apply(Ease.Smooth, share)) + Vector4.UnitY * lift;
        }
        if (next.Ease != Ease.Smooth)
            return Vector4.Lerp(from, to, Curves.Apply(next.Ease, share));

        var value = Vector4.Zero;
        for (int i = 0; i < 4; i++)
        {
            float fromSlope = SlopeAt(previousKeyframe, bone, channel, i) * seconds;
            float toSlope = SlopeAt(previousKeyframe + 1, bone, channel, i) * seconds;
            value[i] = Curves.Hermite(from[i], fromSlope, to[i], toSlope, share);
        }
        return value;
    }

    private float SlopeAt(int keyframe, string bone, Channel channel, int component)
    {
        if (keyframe == 0 || keyframe == keyframes.Count - 1)
            return 0;
        bool stopsHere = keyframes[keyframe].Ease is Ease.Out or Ease.Overshoot;
        bool startsHere = keyframes[keyframe + 1].Ease == Ease.In;
        if (stopsHere || startsHere)
            return 0;

        float before = AverageSpeed(keyframe - 1);
        float after = AverageSpeed(keyframe);
        return before * after > 0 ? 2 * before * after / (before + after) : 0;

        float AverageSpeed(int from)
        {
            var distance = keyframes[from + 1].Pose[bone, channel] - keyframes[from].Pose[bone, channel];
            return (distance / (keyframes[from + 1].Time - keyframes[from].Time))[component];
        }
    }
}
