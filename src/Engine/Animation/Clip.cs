namespace Orvane.Engine;

/// <summary>
/// The movement of one node of a model. Each array has its samples at equal distances from the start to the end of the
/// clip. If an array is empty, that property does not change.
/// </summary>
/// <param name="Node">Index in <see cref="Model.Nodes"/>.</param>
public sealed record ClipTrack(int Node, Vector3[] Positions, Quaternion[] Rotations, Vector3[] Scales);

/// <summary>A method that is called on the animated object when the clip reaches this time.</summary>
public readonly record struct ClipEvent(float Time, NamedCall Call);

/// <summary>An animation of a model, such as "walk".</summary>
public sealed class Clip(string name, float length, ClipTrack[] tracks, ClipEvent[] events)
{
    public string Name { get; } = name;

    /// <summary>Length in seconds.</summary>
    public float Length { get; } = length;

    public ClipTrack[] Tracks { get; } = tracks;

    /// <summary>Sorted by time.</summary>
    public ClipEvent[] Events { get; } = [.. events.OrderBy(clipEvent => clipEvent.Time)];

    /// <summary>
    /// Updates the pose of a model to this time of the clip. Nodes that the clip does not move stay the same.
    /// </summary>
    /// <param name="pose">One transform for each node of the model.</param>
    public void Sample(float time, Span<LocalTransform> pose)
    {
        float progress = Length > 0 ? Math.Clamp(time / Length, 0, 1) : 0;
        foreach (var track in Tracks)
        {
            ref var transform = ref pose[track.Node];
            if (TryGetSamples(track.Positions, progress, out var position, out var nextPosition, out float share))
                transform.Position = Vector3.Lerp(position, nextPosition, share);
            if (TryGetSamples(track.Rotations, progress, out var rotation, out var nextRotation, out share))
                transform.Rotation = LocalTransform.LerpRotation(rotation, nextRotation, share);
            if (TryGetSamples(track.Scales, progress, out var scale, out var nextScale, out share))
                transform.Scale = Vector3.Lerp(scale, nextScale, share);
        }
    }

    /// <summary>Returns the samples before and after a point of the clip, or false if there are none.</summary>
    /// <param name="progress">The point of the clip, from 0 to 1.</param>
    /// <param name="share">Where the point is between the two samples, from 0 to 1.</param>
    private static bool TryGetSamples<T>(T[] samples, float progress, out T before, out T after, out float share)
        where T : struct
    {
        if (samples.Length == 0)
        {
            before = default;
            after = default;
            share = 0;
            return false;
        }

        int lastIndex = samples.Length - 1;
        float position = progress * lastIndex;
        int index = (int)position;
        before = samples[index];
        after = samples[Math.Min(index + 1, lastIndex)];
        share = position - index;
        return true;
    }
}

/// <summary>The position in a clip that is being played. A playhead without a clip is finished at once.</summary>
internal struct Playhead(Clip? clip, bool loop)
{
    /// <summary>Progress of a clip that has no length or is missing.</summary>
    private const float Finished = float.MaxValue;

    private int nextEvent;

    public Clip? Clip { get; } = clip;

    /// <summary>Seconds since the clip began, or since the loop last began again.</summary>
    public float Time { get; private set; }

    /// <summary>How many times the clip has played, with fractions. Keeps rising after the end of the clip.</summary>
    public float Progress { get; private set; }

    /// <summary>
    /// Seconds until the next event of the clip, or <see cref="float.MaxValue"/> if there is none. Always the latter
    /// for a loop, because a long frame would otherwise be cut into very many steps.
    /// </summary>
    public readonly float SecondsToEvent
    {
        get
        {
            bool hasNextEvent = Clip != null && !loop && nextEvent < Clip.Events.Length;
            return hasNextEvent ? Clip!.Events[nextEvent].Time - Time : float.MaxValue;
        }
    }

    /// <summary>
    /// Plays on, and adds the events that were reached to the list. If a loop begins again several times within a long
    /// frame, each event is added only once or twice.
    /// </summary>
    public void Advance(float seconds, List<NamedCall> dueEvents)
    {
        if (Clip == null)
        {
            Progress = Finished;
            return;
        }

        Progress = Clip.Length > 0 ? Progress + seconds / Clip.Length : Finished;
        Time += seconds;
        AddReachedEvents(Clip.Events, dueEvents);

        bool beginsAgain = loop && Clip.Length > 0 && Time >= Clip.Length;
        if (beginsAgain)
        {
            Time %= Clip.Length;
            nextEvent = 0;
            AddReachedEvents(Clip.Events, dueEvents);
        }
    }

    private void AddReachedEvents(ClipEvent[] events, List<NamedCall> dueEvents)
    {
        while (nextEvent < events.Length && events[nextEvent].Time <= Time)
        {
            dueEvents.Add(events[nextEvent].Call);
            nextEvent++;
        }
    }
}
