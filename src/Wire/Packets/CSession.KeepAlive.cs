namespace P6NetLib;

// One timer guards the connect, probes a quiet peer and ends a session whose probe goes unanswered. Its interval is
// also its state.
public sealed partial class CSession
{
    public const int CheckInvterval = 3500;

    private const int ProbeWindow = CheckInvterval - 1;

    private readonly TimeProvider m_clock;
    private ITimer? m_keepAlive;
    private long m_nKeepAliveInterval = int.MaxValue;
    private long m_nInterval;
    private long? m_lArmedAt;

    /// <summary>
    /// Sets how long the connection may be idle before it is probed; without a positive time nothing is ever checked.
    /// </summary>
    public void KeepAlive(int nMilliSecond)
    {
        if (nMilliSecond <= 0)
            return;

        lock (m_lock)
        {
            EndTimer();
            m_nKeepAliveInterval = nMilliSecond > CheckInvterval ? nMilliSecond : CheckInvterval + 100;
            m_nInterval = nMilliSecond;
            m_keepAlive = m_clock.CreateTimer(
                _ => OnTimedEvent(),
                null,
                Timeout.InfiniteTimeSpan,
                Timeout.InfiniteTimeSpan
            );
        }
    }

    public void StartTimer()
    {
        lock (m_lock)
            Arm(CheckInvterval);
    }

    public void StopTimer()
    {
        lock (m_lock)
        {
            m_lArmedAt = null;
            m_keepAlive?.Change(Timeout.InfiniteTimeSpan, Timeout.InfiniteTimeSpan);
        }
    }

    public void EndTimer()
    {
        lock (m_lock)
        {
            m_lArmedAt = null;
            m_keepAlive?.Dispose();
            m_keepAlive = null;
        }
    }

    // The spread keeps the probes of many sessions from falling together.
    private void KeepAliveRecvInterval()
    {
        lock (m_lock)
            ChangeInterval(m_nKeepAliveInterval + (m_nRecvNum % 10 * 1000L));
    }

    // Only the first send into an idle connection asks for a sign of life, so a burst does not keep pushing the check
    // back.
    private void KeepAliveSendInterval()
    {
        if (m_nInterval >= m_nKeepAliveInterval)
            ChangeInterval(CheckInvterval);
    }

    // A peer that has stopped reading must not hold a graceful shutdown up for good.
    private void AwaitLastSends() => Arm(ProbeWindow);

    private void ChangeInterval(long interval)
    {
        if (m_bShutdown)
            return;

        m_nInterval = interval;
        if (m_lArmedAt != null)
            Arm(interval);
    }

    private void Arm(long interval)
    {
        m_nInterval = interval;
        m_lArmedAt = m_keepAlive == null ? null : m_clock.GetTimestamp();
        m_keepAlive?.Change(TimeSpan.FromMilliseconds(interval), Timeout.InfiniteTimeSpan);
    }

    private void OnTimedEvent()
    {
        lock (m_lock)
        {
            if (m_lArmedAt is not { } armedAt)
                return;

            // The countdown may have been restarted while this expiry was on its way.
            var left = m_nInterval - (long)m_clock.GetElapsedTime(armedAt).TotalMilliseconds;
            if (left > 0)
            {
                m_keepAlive?.Change(TimeSpan.FromMilliseconds(left), Timeout.InfiniteTimeSpan);
                return;
            }

            if (m_nInterval != ProbeWindow && Send(new CPacket((short)LOCAL_EVENT.SESSION_ALIVE_REQ)))
            {
                Arm(ProbeWindow);
                return;
            }

            Fail(IsValid() ? SOCK_ERROR.TIMEOUT : SOCK_ERROR.CONNECT);
        }
    }
}
