/*
 * Counts time in milliseconds: Change turns a delay into an absolute expiry time, and Advance runs
 * the callback before returning once the count reaches it.
 */
namespace Orvane.Wire.Tests;

/// <summary>A clock with one timer. It advances only when the test tells it to.</summary>
internal sealed class HandClock : TimeProvider, ITimer
{
    private TimerCallback? expired;
    private long now;
    /// <summary>
    /// The maximum value means that the timer is stopped.
    /// </summary>
    private long due = long.MaxValue;

    public override long TimestampFrequency => 1000;

    /// <summary>Milliseconds until the timer expires.</summary>
    public long Left => Volatile.Read(ref due) - now;

    public override long GetTimestamp() => Volatile.Read(ref now);

    /// <summary>
    /// Only the callback is kept, so the timer stays stopped until Change sets a delay.
    /// </summary>
    public override ITimer CreateTimer(TimerCallback callback, object? state, TimeSpan dueTime, TimeSpan period)
    {
        expired = callback;
        return this;
    }

    public void Advance(long milliseconds)
    {
        // At 100, a delay of 50 expires at exactly 150. The expiry time stays set until Change
        // replaces it.
        if (Interlocked.Add(ref now, milliseconds) >= Volatile.Read(ref due))
            expired!(null);
    }

    public bool Change(TimeSpan dueTime, TimeSpan period)
    {
        Volatile.Write(
            ref due,
            dueTime == Timeout.InfiniteTimeSpan ? long.MaxValue : GetTimestamp() + (long)dueTime.TotalMilliseconds
        );
        return true;
    }

    public void Dispose() => Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);

    public ValueTask DisposeAsync() => default;
}
