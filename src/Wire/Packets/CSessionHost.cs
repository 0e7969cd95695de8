namespace P6NetLib;

/// <summary>Says to which side a host belongs.</summary>
public enum HOST_TYPE
{
    HOST_NULL,
    HOST_CLIENT,
    HOST_SERVER,
}

/// <summary>
/// Keeps the connection to one server. A <see cref="CSession"/> ends with its connection, so each call of Connect
/// creates a new one, while the host and its settings stay. Any thread may call a host.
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

    /// <summary>
    /// After how many milliseconds without a message the connection is checked. Applies to the next sessions.
    /// </summary>
    public int KeepAlive
    {
        set => m_nKeepAliveInterval = value;
    }

    /// <summary>The clock of the keep-alive timers. Applies to the next sessions.</summary>
    public TimeProvider Clock { get; set; } = TimeProvider.System;

    /// <summary>See <see cref="CSession.WaitBeforeRead"/>. Applies to the next sessions.</summary>
    public Func<Task>? WaitBeforeRead { get; set; }

    /// <summary>
    /// Called with a text for the log when a message is not sent because its values did not fit into it.
    /// </summary>
    public Action<string>? OnOverflow { get; set; }

    /// <summary>See <see cref="CSession.Traffic"/>. Null if the host is not connected.</summary>
    public (uint Sent, uint Received)? Traffic
    {
        get
        {
            var session = Current;
            return session != null && session.IsValid() ? session.Traffic : null;
        }
    }

    /// <summary>Sets the callback for the events of the next sessions. It runs on threads of the thread pool.</summary>
    public void SetEventCallback(Action<CPacket> cb) => m_onSessionEvent = cb;

    /// <summary>Replaces the session with a new one that is not connected yet.</summary>
    public void InitConnect() => ReplaceSession();

    public void Connect(string? ip, int port) => ReplaceSession().Connect(ip, port);

    /// <summary>Writes the length into a packet and sends it. Returns false if that is not possible.</summary>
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
    /// Closes the session. Its error becomes <see cref="SOCK_ERROR.SELF"/>, even if it had failed before. Returns false
    /// if there is no session.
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

    /// <summary>
    /// Closes the session and forgets it. Packets that still arrive from the session no longer refer to this host.
    /// </summary>
    public void DetachSession(bool bAtOnce)
    {
        lock (m_lock)
        {
            m_session?.Host = null;
            ShutDown(bAtOnce);
            m_session = null;
        }
    }

    /// <summary>Forgets the session. Call this after its close event. Returns false if there is no session.</summary>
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

    /// <summary>Creates a session with the settings of this host and closes the previous one.</summary>
    private CSession ReplaceSession()
    {
        var session = new CSession(clock: Clock) { Host = this, WaitBeforeRead = WaitBeforeRead };
        session.SetEventCallback(m_onSessionEvent);
        session.KeepAlive(m_nKeepAliveInterval);
        lock (m_lock)
        {
            DetachSession(bAtOnce: true);
            m_session = session;
            return session;
        }
    }
}
