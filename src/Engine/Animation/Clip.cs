namespace Orvane.Engine;

/// <summary>
/// The movement of one node, as samples spread evenly over the clip. An empty list leaves that part at rest.
/// </summary>
public sealed record ClipTrack(int Node, Vector3[] Positions, Quaternion[] Rotations, Vector3[] Scales);

/// <summary>An operation that is called on the animated object when a clip passes this time.</summary>
public readonly record struct ClipEvent(float Time, NamedCall Call);

/// <summary>A movement of a model's nodes.</summary>
public sealed class Clip(string name, float length, ClipTrack[] tracks, ClipEvent[] events)
{
    public string Name { get; } = name;

    public float Length { get; } = length;

    public ClipTrack[] Tracks { get; } = tracks;

    public ClipEvent[] Events { get; } = [.. events.OrderBy(happening => happening.Time)];

    /// <summary>Writes what the clip moves into a pose that has one placement for each node.</summary>
    public void Sample(float time, Span<LocalTransform> pose)
    {
        float share = Length > 0 ? Math.Clamp(time / Length, 0, 1) : 0;
        foreach (var track in Tracks)
        {
            ref var placement = ref pose[track.Node];
            if (Around(track.Positions, share, out var from, out var to, out float part))
                placement.Position = Vector3.Lerp(from, to, part);
            if (Around(track.Rotations, share, out var before, out var after, out part))
                placement.Rotation = LocalTransform.Turn(before, after, part);
            if (Around(track.Scales, share, out from, out to, out part))
                placement.Scale = Vector3.Lerp(from, to, part);
        }
    }

    private static bool Around<T>(T[] samples, float share, out T from, out T to, out float part)
        where T : struct
    {
        float place = share * (samples.Length - 1);
        int index = (int)place;
        part = place - index;
        (from, to) = samples.Length == 0 ? default : (samples[index], samples[Math.Min(index + 1, samples.Length - 1)]);
        return samples.Length > 0;
    }
}

/// <summary>How far a clip has played. Without a clip it is over at once.</summary>
internal struct Playhead(Clip? clip, bool loop)
{
    private int nextEvent;

    public Clip? Clip { get; } = clip;

    /// <summary>Seconds into this round.</summary>
    public float Time { get; private set; }

    /// <summary>Rounds played, which goes on counting past the end.</summary>
    public float Progress { get; private set; }

    /// <summary>
    /// Seconds until the next event. A loop is never waited for, so that a leap in time stays one step.
    /// </summary>
    public readonly float UntilEvent =>
        Clip != null && !loop && nextEvent < Clip.Events.Length ? Clip.Events[nextEvent].Time - Time : float.MaxValue;

    /// <summary>
    /// Moves on and lists the events passed, each once. After a hitch, whole rounds of a loop are left out.
    /// </summary>
    public void Advance(float seconds, List<NamedCall> due)
    {
        if (Clip == null)
        {
            Progress = float.MaxValue;
            return;
        }

        Progress = Clip.Length > 0 ? Progress + seconds / Clip.Length : float.MaxValue;
        Time += seconds;
        Collect(Clip.Events, due);
        if (!loop || Time < Clip.Length || Clip.Length <= 0)
            return;
        (Time, nextEvent) = (Time % Clip.Length, 0);
        Collect(Clip.Events, due);
    }

    private void Collect(ClipEvent[] events, List<NamedCall> due)
    {
        while (nextEvent < events.Length && events[nextEvent].Time <= Time)
            due.Add(events[nextEvent++].Call);
    }
}
