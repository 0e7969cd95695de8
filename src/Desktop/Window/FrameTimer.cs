namespace Orvane.Desktop;

/// <summary>
/// Measures the real time between frames. On some systems the stopwatch stands still while the machine sleeps, so then
/// the calendar counts: otherwise the game would take the service to be where it was the evening before.
/// </summary>
internal sealed class FrameTimer(TimeProvider time)
{
    /// <summary>No frame takes this long unless the machine slept.</summary>
    private static readonly TimeSpan LeastSleep = TimeSpan.FromSeconds(30);

    private long last = time.GetTimestamp();
    private DateTimeOffset lastOfDay = time.GetUtcNow();
    private TimeSpan waiting;

    /// <summary>Counts what has passed since the last look, and tells whether the machine slept meanwhile.</summary>
    public bool Look()
    {
        var (now, ofDay) = (time.GetTimestamp(), time.GetUtcNow());
        var (passed, passedOfDay) = (time.GetElapsedTime(last, now), ofDay - lastOfDay);
        (last, lastOfDay) = (now, ofDay);
        bool slept = passedOfDay > LeastSleep;
        waiting += slept && passedOfDay > passed ? passedOfDay : passed;
        return slept;
    }

    /// <summary>All that was counted since the last frame.</summary>
    public float TakeSeconds()
    {
        var taken = waiting;
        waiting = TimeSpan.Zero;
        return (float)taken.TotalSeconds;
    }
}
