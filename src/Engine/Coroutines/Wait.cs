namespace Orvane.Engine;

/// <summary>
/// Something that a routine can yield to wait until it is done: a job, a load, a request, another routine.
/// </summary>
public interface IWaitable
{
    bool IsDone { get; }
}

/// <summary>Work that can say how far it is, from 0 to 1.</summary>
public interface IHasProgress : IWaitable
{
    float Progress { get; }
}

/// <summary>
/// What a routine yields besides an <see cref="IWaitable"/>: <c>null</c> waits for the next frame, and another iterator
/// runs as a part of the same routine.
/// </summary>
public sealed class Wait
{
    public static readonly Wait EndOfFrame = new(0, false);

    private Wait(float duration, bool unscaled) => (Duration, IsUnscaled) = (duration, unscaled);

    internal float Duration { get; }
    internal bool IsUnscaled { get; }

    /// <summary>Stands still at time scale 0. The result can be kept and yielded again.</summary>
    public static Wait Seconds(float seconds) => new(seconds, false);

    public static Wait UnscaledSeconds(float seconds) => new(seconds, true);
}
