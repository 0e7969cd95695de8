namespace Orvane.Desktop;

/// <summary>
/// Measures the real time between frames. On some systems, the stopwatch stops while the computer sleeps. The time of
/// day then tells how much time has passed. Without it, the game's idea of the service's clock would be hours late.
/// </summary>
internal sealed class FrameTimer(TimeProvider time)
{
    /// <summary>If more time has passed between two updates, the computer was asleep.</summary>
    private static readonly TimeSpan MinSleep = TimeSpan.FromSeconds(30);

    private long lastTimestamp = time.GetTimestamp();
    private DateTimeOffset lastTimeOfDay = time.GetUtcNow();
    private TimeSpan elapsed;

    /// <summary>
    /// Measures the time since the last update. Returns true if the computer was asleep in the meantime.
    /// </summary>
    public bool Update()
    {
        long timestamp = time.GetTimestamp();
        var timeOfDay = time.GetUtcNow();
        var elapsedOnStopwatch = time.GetElapsedTime(lastTimestamp, timestamp);
        var elapsedTimeOfDay = timeOfDay - lastTimeOfDay;
        lastTimestamp = timestamp;
        lastTimeOfDay = timeOfDay;

        bool wasAsleep = elapsedTimeOfDay > MinSleep;
        bool didStopwatchStop = wasAsleep && elapsedTimeOfDay > elapsedOnStopwatch;
        elapsed += didStopwatchStop ? elapsedTimeOfDay : elapsedOnStopwatch;
        return wasAsleep;
    }

    /// <summary>Returns the seconds of all updates since the last call.</summary>
    public float TakeSeconds()
    {
        var seconds = elapsed.TotalSeconds;
        elapsed = TimeSpan.Zero;
        return (float)seconds;
    }
}
