namespace Orvane.Engine;

/// <summary>
/// Something that a coroutine can yield to wait until it is done: a job, a web request, another coroutine.
/// </summary>
public interface IWaitable
{
    bool IsDone { get; }
}

public interface IHasProgress : IWaitable
{
    /// <summary>Finished share of the work, from 0 to 1.</summary>
    float Progress { get; }
}

/// <summary>
/// Makes a coroutine wait for a time. A coroutine can also yield an <see cref="IWaitable"/>, <c>null</c> to wait for
/// the next frame, or another iterator, which then runs to its end as a part of the same coroutine.
/// </summary>
public sealed class Wait
{
    /// <summary>Waits until the current frame has been drawn.</summary>
    public static readonly Wait EndOfFrame = new(duration: 0, isUnscaled: false);

    private Wait(float duration, bool isUnscaled)
    {
        Duration = duration;
        IsUnscaled = isUnscaled;
    }

    /// <summary>Length of the wait in seconds.</summary>
    internal float Duration { get; }

    /// <summary>True to count real seconds, false to count game seconds.</summary>
    internal bool IsUnscaled { get; }

    /// <summary>
    /// Waits for game seconds, which stand still at time scale 0. A coroutine can keep the result and yield it again
    /// and again, so that a loop allocates nothing.
    /// </summary>
    public static Wait Seconds(float seconds) => new(seconds, isUnscaled: false);

    /// <summary>Waits for real seconds.</summary>
    public static Wait UnscaledSeconds(float seconds) => new(seconds, isUnscaled: true);
}
