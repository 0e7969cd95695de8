namespace Orvane.Wire.Tests;

/// <summary>A clock with one timer. It advances only when the test tells it to.</summary>
internal sealed class ManualClock : TimeProvider, ITimer
{
    private TimerCallback? onExpired;
    private long now;
    private long expiresAt = long.MaxValue;

    /// <summary>Ticks per second. One tick of this clock is a millisecond.</summary>
    public override long TimestampFrequency => 1000;

    /// <summary>Milliseconds until the timer expires.</summary>
    public long MillisecondsLeft => Volatile.Read(ref expiresAt) - now;

    public override long GetTimestamp() => Volatile.Read(ref now);

    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        onExpired = callback;
        return this;
    }

    public void Advance(long milliseconds)
    {
        long newTime = Interlocked.Add(ref now, milliseconds);
        if (newTime >= Volatile.Read(ref expiresAt))
            onExpired!(null);
    }

    public bool Change(TimeSpan dueTime, TimeSpan period)
    {
        bool isStopped = dueTime == Timeout.InfiniteTimeSpan;
        Volatile.Write(ref expiresAt, isStopped ? long.MaxValue : GetTimestamp() + (long)dueTime.TotalMilliseconds);
        return true;
    }

    public void Dispose() => Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);

    public ValueTask DisposeAsync() => default;
}
