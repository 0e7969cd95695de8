namespace P6NetLib;

public enum HOST_TYPE
{
    HOST_NULL,
    HOST_CLIENT,
    HOST_SERVER,
}

/// <summary>
/// The long-lived owner of a connection: every connect gives it a fresh session. Any thread may call it.
/// </summary>
public class CSessionHost
{
    private readonly Lock m_lock = new();
    private CSession? m_session;
    private Action<CPacket>? m_onSessionEvent;
    private int m_nKeepAliveInterval;

    public CSessionHost(CSession? session = null)
    {
        m_session = session;
        session?.Host = this;
    }

    public HOST_TYPE m_bHostType { get; set; }

    /// <summary>The idle time of future sessions, in milliseconds.</summary>
    public int KeepAlive
    {
        set => m_nKeepAliveInterval = value;
    }

    /// <summary>What the keep-alive timers of future sessions run on.</summary>
    public TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>What future sessions await before each read.</summary>
    public Func<Task>? Pace { get; set; }

    /// <summary>Gets a line for the log when a message is dropped because a value did not fit into it.</summary>
    public Action<string>? OnOverflow { get; set; }

    /// <summary>Of the present session, while it is connected.</summary>
    public (uint Sent, uint Received)? Traffic => Current is { } session && session.IsValid() ? session.Traffic : null;

    /// <summary>Sets who gets the events of future sessions, on the library's threads.</summary>
    public void SetEventCallback(Action<CPacket> cb) => m_onSessionEvent = cb;

    public void InitConnect() => ReplaceSession();

    public void Connect(string? ip, int port) => ReplaceSession().Connect(ip, port);

    public bool Send(CPacket p)
    {
        if (p.IsOverflowed)
        {
            OnOverflow?.Invoke(
                $"Message {(CS_PROTOCOL)p.GetID()} was dropped: it does not fit into {CPacket.MaxSize} bytes."
            );
            return false;
        }

        lock (m_lock)
        {
            p.SetSize();
            return m_session?.Send(p) ?? false;
        }
    }

    public bool Send(short wID, object obj) => Send(new CPacket(wID), obj);

    public bool Send(CPacket p, object obj)
    {
        p.Write(obj);
        return Send(p);
    }

    /// <summary>
    /// Closes the session; whatever failed before, the error then reads <see cref="SOCK_ERROR.SELF"/>.
    /// </summary>
    public bool ShutDown(bool bAtOnce)
    {
        lock (m_lock)
        {
            m_session?.SetErrorSelf();
            m_session?.Shutdown(bAtOnce);
            return m_session != null;
        }
    }

    /// <summary>Closes the session and lets go of it: its remaining events no longer find this host.</summary>
    public void DetachSession(bool bAtOnce)
    {
        lock (m_lock)
        {
            m_session?.Host = null;
            ShutDown(bAtOnce);
            m_session = null;
        }
    }

    /// <summary>Releases the session after its close event.</summary>
    public bool Disconnected()
    {
        lock (m_lock)
        {
            var session = m_session;
            m_session = null;
            session?.Host = null;
            session?.Close();
            return session != null;
        }
    }

    public void StartCheckAlive() => Current?.StartTimer();

    public void StopCheckAlive() => Current?.StopTimer();

    public void SetErrorSelf() => Current?.SetErrorSelf();

    public SOCK_ERROR GetSockError() => Current?.GetError() ?? SOCK_ERROR.NONE;

    private CSession? Current => Volatile.Read(ref m_session);

    private CSession ReplaceSession()
    {
        var session = new CSession(clock: Clock) { Host = this, Pace = Pace };
        session.SetEventCallback(m_onSessionEvent);
        session.KeepAlive(m_nKeepAliveInterval);
        lock (m_lock)
        {
            DetachSession(bAtOnce: true);
            return m_session = session;
        }
    }
}
