namespace P6NetLib;

// Notices when the other side no longer answers. One timer, m_keepAlive, has three tasks one after the other:
// 1. It ends the session if connecting takes too long.
// 2. If no message has arrived for some time, it asks the other side for a sign of life.
// 3. It ends the session if no answer comes. Its interval is then exactly ReplyTimeout, which no other task uses.
public sealed partial class CSession
{
    /// <summary>The shortest time after which a silent connection is checked, in milliseconds.</summary>
    public const int CheckInvterval = 3500;

    // How long the other side may take to answer, in milliseconds.
    private const int ReplyTimeout = CheckInvterval - 1;

    private readonly TimeProvider m_clock;
    private ITimer? m_keepAlive;

    // How long the connection may be silent before it is checked, in milliseconds.
    private long m_nKeepAliveInterval = int.MaxValue;

    // The interval for which the timer was last started, in milliseconds.
    private long m_nInterval;

    // The time at which the timer was last started, or null if it is stopped.
    private long? m_lStartedAt;

    /// <summary>
    /// Sets after how many milliseconds without a message the connection is checked. Without this call, or with 0, it
    /// is never checked.
    /// </summary>
    public void KeepAlive(int nMilliSecond)
    {
        if (nMilliSecond <= 0)
            return;

        // The time of silence has to be longer than CheckInvterval, because KeepAliveSendInterval compares the two.
        const int minSilence = CheckInvterval + 100;

        lock (m_lock)
        {
            EndTimer();
            m_nKeepAliveInterval = nMilliSecond > CheckInvterval ? nMilliSecond : minSilence;
            m_nInterval = nMilliSecond;
            m_keepAlive = m_clock.CreateTimer(
                _ => OnTimedEvent(),
                null,
                Timeout.InfiniteTimeSpan,
                Timeout.InfiniteTimeSpan
            );
        }
    }

    /// <summary>Starts to watch the connection.</summary>
    public void StartTimer()
    {
        lock (m_lock)
            RestartTimer(CheckInvterval);
    }

    /// <summary>Stops watching the connection until <see cref="StartTimer"/> is called again.</summary>
    public void StopTimer()
    {
        lock (m_lock)
        {
            m_lStartedAt = null;
            m_keepAlive?.Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        }
    }

    /// <summary>Removes the timer. The connection is no longer watched.</summary>
    public void EndTimer()
    {
        lock (m_lock)
        {
            m_lStartedAt = null;
            m_keepAlive?.Dispose();
            m_keepAlive = null;
        }
    }

    /// <summary>
    /// Called before each read. Restarts the time of silence, and makes it 0 to 9 seconds longer, so that many sessions
    /// are not all checked at the same moment.
    /// </summary>
    private void KeepAliveRecvInterval()
    {
        const int variants = 10;
        const long millisecondsPerVariant = 1000;

        lock (m_lock)
            ChangeInterval(m_nKeepAliveInterval + (m_nRecvNum % variants * millisecondsPerVariant));
    }

    /// <summary>
    /// Called after each send. The first message after a time of silence makes the next check come sooner. Later
    /// messages do not restart the timer, because then frequent sending would delay the check forever.
    /// </summary>
    private void KeepAliveSendInterval()
    {
        if (m_nInterval >= m_nKeepAliveInterval)
            ChangeInterval(CheckInvterval);
    }

    /// <summary>Ends a graceful shutdown by force if the other side does not read the last messages in time.</summary>
    private void LimitShutdownTime() => RestartTimer(ReplyTimeout);

    /// <summary>Changes the interval, and restarts the timer if it is running.</summary>
    private void ChangeInterval(long interval)
    {
        if (m_bShutdown)
            return;

        m_nInterval = interval;
        if (m_lStartedAt != null)
            RestartTimer(interval);
    }

    private void RestartTimer(long interval)
    {
        m_nInterval = interval;
        m_lStartedAt = m_keepAlive == null ? null : m_clock.GetTimestamp();
        m_keepAlive?.Change(TimeSpan.FromMilliseconds(interval), Timeout.InfiniteTimeSpan);
    }

    /// <summary>Called when the timer has elapsed. See the three tasks at the top of this file.</summary>
    private void OnTimedEvent()
    {
        lock (m_lock)
        {
            if (m_lStartedAt == null)
                return;

            // The timer may have been restarted just after it had elapsed. Then the rest of the new interval remains.
            var elapsed = (long)m_clock.GetElapsedTime(m_lStartedAt.Value).TotalMilliseconds;
            var left = m_nInterval - elapsed;
            if (left > 0)
            {
                m_keepAlive?.Change(TimeSpan.FromMilliseconds(left), Timeout.InfiniteTimeSpan);
                return;
            }

            var isWaitingForReply = m_nInterval == ReplyTimeout;
            var isRequestSent = !isWaitingForReply && Send(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_REQ));
            if (isRequestSent)
            {
                RestartTimer(ReplyTimeout);
                return;
            }

            // Without a connection, nothing could be sent: connecting has taken too long.
            Fail(IsValid() ? SOCK_ERROR.TIMEOUT : SOCK_ERROR.CONNECT);
        }
    }
}
