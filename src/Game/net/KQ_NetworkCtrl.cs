namespace Orvane.Game;

/// <summary>
/// Manages the three connections to the room server: game room, chat channel and guild chat. Connects them in this
/// order, handles their messages on the main thread, and reconnects them.
/// </summary>
public partial class KQ_NetworkCtrl : KQ_Component
{
    // If more messages wait for the main thread, all connections are closed and start again.
    private const int MaxWaitingMessages = 200;

    // If this many messages wait, the connections pause reading, until the main thread has handled some or too much
    // time has passed.
    private const int ManyWaitingMessages = 100;
    private const int MaxPauseMilliseconds = 1000;
    private const int MillisecondsBetweenChecks = 10;

    private const int ChatReconnectSeconds = 10;

    // The sessions. The index is a GROUP_TYPE.
    private readonly KQ_Session[] m_vHOSTs = new KQ_Session[(int)GROUP_TYPE.COUNT];

    // Messages that wait for the main thread. Locked, because connections add them from other threads.
    private readonly Queue<CPacket> m_vMSGs = new();

    // Number that the service has given to this client. Another device with the same account gets another number.
    private long m_lClientSeqNo;

    // How often all sessions have been closed for good, as at a logout.
    private int m_iLogouts;

    // True if the main thread has handled no messages for so long that the connections no longer wait for it.
    private volatile bool m_bMainThreadStuck;
    private LogBook m_vLog = null!;

    /// <summary>
    /// Adds a message or event of a session to the queue. Can be called on any thread. If the main thread has fallen
    /// too far behind, all sessions are closed and connect again.
    /// </summary>
    public virtual void OnSESSION_MSG(CPacket vMSG)
    {
        lock (m_vMSGs)
        {
            if (m_vMSGs.Count <= MaxWaitingMessages)
            {
                m_vMSGs.Enqueue(vMSG);
                return;
            }

            DropAllConnections();

            // The new message may also say that a session was closed. Only these messages stay in the queue, because
            // they make the sessions connect again.
            m_vMSGs.Enqueue(vMSG);
            KeepOnlyCloseEvents();
        }

        m_vLog.Write(
            LogLevel.Warning,
            $"More than {MaxWaitingMessages} messages were waiting: all sessions start over"
        );
    }

    /// <summary>
    /// Closes all sessions as for a pause, because they then connect again. They do not send that the player leaves:
    /// the room would not let them into the same fight again.
    /// </summary>
    private void DropAllConnections()
    {
        foreach (var vHost in m_vHOSTs)
        {
            vHost.a_bCloseForPauseAPP |= vHost.a_bConnect;
            vHost.DropConnection();
        }
    }

    /// <summary>Removes all messages from the queue, except for those that say that a session was closed.</summary>
    private void KeepOnlyCloseEvents()
    {
        CPacket[] vCloseEvents = [.. m_vMSGs.Where(vWaiting => vWaiting.GetID() == (short)LOCAL_EVENT.SESSION_CLOSE)];
        m_vMSGs.Clear();
        foreach (var vEvent in vCloseEvents)
            m_vMSGs.Enqueue(vEvent);
    }

    /// <summary>Called when a session is connected: logs in.</summary>
    public virtual void OnConnect(KQ_Session? vHOST) => vHOST?.OnConnect(m_lClientSeqNo);

    /// <summary>
    /// Called when a connection is closed. The chat connects again after some seconds. The game room connects again
    /// through its screen.
    /// </summary>
    public virtual void OnClose(CSessionHost? sh)
    {
        if (sh == null)
            return;

        // Stops the regular messages that keep the connection open.
        CheckAliveChatSession(sh, LOCAL_EVENT.SESSION_CLOSE);

        // The reply to a request for a plunder would have come through the guild's chat.
        if (sh is KQ_Session { a_eType: GROUP_TYPE.CHAT_GUILD })
            CurrentScreen?.ForgetPlunderReq();

        // An old connection, which a newer one has replaced, has another type.
        var isCurrent = sh.m_bHostType == HOST_TYPE.HOST_CLIENT;
        if (!isCurrent)
            sh.Disconnected();
        else if (sh is KQ_Session vSession)
            OnSessionClosed(vSession);
    }

    private void OnSessionClosed(KQ_Session vSession)
    {
        var isClosedByClient = vSession.OnClose() == SOCK_ERROR.SELF;
        if (!isClosedByClient && vSession.a_eType != GROUP_TYPE.GAME_ROOM)
            Start(DelayReconnect(vSession, ChatReconnectSeconds));
    }

    /// <summary>
    /// Called when a session has logged in. Connects the next session: after the game room the chat channel, and then
    /// the guild chat.
    /// </summary>
    public virtual void OnLogin(KQ_Session? vHOST, int nGroupID, byte btTeam)
    {
        if (vHOST == null)
            return;

        vHOST.OnLogin(nGroupID, btTeam);

        // The types of the groups are in the order in which the sessions connect.
        var vNextSession = GetHost(vHOST.a_eType + 1);
        Start(DelayReconnect(vNextSession, iWaitForSeconds: 0));

        // Starts the regular messages that keep the connection open.
        CheckAliveChatSession(vHOST, LOCAL_EVENT.SESSION_CONNECT);
    }

    public virtual void OnLoginError(KQ_Session? vHOST, int nError) => vHOST?.OnLoginError(nError);

    /// <summary>Returns the session of a kind, or null if there is no such kind.</summary>
    public virtual KQ_Session? GetHost(GROUP_TYPE eType) => (uint)eType < m_vHOSTs.Length ? m_vHOSTs[(int)eType] : null;

    public virtual void SetConnectionInfo(GROUP_TYPE eType, string? strIP, int iPort) =>
        GetHost(eType)?.SetConnectionInfo(strIP, iPort);

    public virtual void ResetGuildID(int iGuildID) => GetHost(GROUP_TYPE.CHAT_GUILD)?.a_iGroupID = iGuildID;

    /// <summary>
    /// Sets the map of the game room before a new scene connects to it. On a new map, the service chooses the channel.
    /// </summary>
    public virtual void ResetMapID(int iMapID)
    {
        if (GetHost(GROUP_TYPE.GAME_ROOM) is not { } vRoom || vRoom.a_iMapID == iMapID)
            return;

        vRoom.a_iGroupID = 0;
        vRoom.a_iMapID = iMapID;
    }

    /// <summary>
    /// Connects the game room to the town again, after it was prepared for a place to which the player does not go.
    /// </summary>
    public void StayInTown()
    {
        ResetMapID(iMapID: 0);
        GetHost(GROUP_TYPE.GAME_ROOM)?.Connect();
    }

    public virtual void Connect(GROUP_TYPE eType, string? strIP, int iPort)
    {
        SetConnectionInfo(eType, strIP, iPort);
        GetHost(eType)?.Connect();
    }

    /// <summary>Leaves the group of a session, and closes its connection.</summary>
    public virtual IEnumerator Close(GROUP_TYPE eType)
    {
        if (GetHost(eType) is { a_bConnect: true } vHost)
            vHost.SendCS_LEAVE_REQ();

        yield break;
    }

    /// <summary>Closes a connection while the game is paused by the system. It connects again afterwards.</summary>
    public virtual void CloseForPauseAPP(GROUP_TYPE eType)
    {
        if (GetHost(eType) is not { a_bConnect: true } vHost)
            return;

        vHost.a_bCloseForPauseAPP = true;
        vHost.ShutDown(bAtOnce: false);
    }

    public virtual void CloseAllForPauseAPP()
    {
        foreach (var vHost in m_vHOSTs)
            CloseForPauseAPP(vHost.a_eType);
    }

    /// <summary>Closes all connections for good, for example at a logout.</summary>
    public virtual void CloseAllSession()
    {
        m_lClientSeqNo = 0;
        m_iLogouts++;
        foreach (var vHost in m_vHOSTs)
        {
            vHost.a_iGroupID = 0;
            vHost.a_bCloseForPauseAPP = false;
            vHost.ShutDown(bAtOnce: true);
        }
    }

    /// <summary>True if the session is connected and logged in.</summary>
    public virtual bool CanUSE(GROUP_TYPE eType) => GetHost(eType) is { a_bReady: true };

    /// <summary>True if the client is logged in to the game room.</summary>
    public virtual bool IsReady() => CanUSE(GROUP_TYPE.GAME_ROOM);

    /// <summary>
    /// Connects a session after some seconds. Makes only one attempt, and none if another attempt was made meanwhile.
    /// </summary>
    public IEnumerator DelayReconnect(KQ_Session? vHost, int iWaitForSeconds)
    {
        if (vHost == null)
            yield break;

        // This property counts the attempts since the last login.
        var iAttemptsBefore = vHost.a_iDelayConnect;
        var iLogoutsBefore = m_iLogouts;
        if (iWaitForSeconds >= 1)
            yield return WaitToReconnect(iWaitForSeconds);

        // After a logout, the player may be signing in with another account.
        var hasLoggedOut = m_iLogouts != iLogoutsBefore;
        var bWasAttemptedMeanwhile = vHost.a_iDelayConnect != iAttemptsBefore;
        if (hasLoggedOut || bWasAttemptedMeanwhile || !CanConnectNow(vHost.a_eType))
            yield break;

        if (vHost.TryConnect())
            vHost.a_iDelayConnect++;
    }

    /// <summary>
    /// Waits also while the game is paused. Only a stage without a room can be paused, and game time stands still then.
    /// The chat has to connect anyway, because through it the client learns that another device has signed in with the
    /// account.
    /// </summary>
    private static object WaitToReconnect(int iSeconds) =>
        Stage is { a_bUseNET: false } ? Wait.UnscaledSeconds(iSeconds) : Wait.Seconds(iSeconds);

    /// <summary>Starts or stops the regular messages that keep a connection open.</summary>
    public void CheckAliveChatSession(CSessionHost sh, LOCAL_EVENT eAction)
    {
        if (eAction == LOCAL_EVENT.SESSION_CLOSE)
            sh.StopCheckAlive();
        else if (eAction == LOCAL_EVENT.SESSION_CONNECT)
            sh.StartCheckAlive();
    }

    /// <summary>Creates the three sessions. They do not connect yet.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        m_vLog = Client.Current.Log;
        for (int i = 0; i < m_vHOSTs.Length; i++)
        {
            var vSession = KQ_Session.CreateSession((GROUP_TYPE)i)!;
            vSession.SetEventCallback(OnSESSION_MSG);
            vSession.WaitBeforeRead = WaitForMainThread;
            vSession.OnOverflow = strLine => m_vLog.Write(LogLevel.Error, strLine);
            m_vHOSTs[i] = vSession;
        }
    }

    /// <summary>Handles the messages that have arrived since the last frame.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        m_bMainThreadStuck = false;

        // Messages that arrive during this loop wait for the next frame. Otherwise a busy room could keep it running.
        for (int iLeft = m_vMSGs.Count; iLeft > 0 && KQ_UIBase.a_vCurrentUI.Exists(); iLeft--)
        {
            if (TakeMessage() is not { } vMSG)
                break;

            try
            {
                DoSESSION_MSG(vMSG);
            }
            catch (Exception failure)
            {
                Log.Error($"Handling the message {(CS_PROTOCOL)vMSG.GetID()} failed", failure);
            }
        }
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        CloseAllSession();
    }

    /// <summary>
    /// Called on a connection's thread before it reads on. Waits while many messages wait for the main thread, but not
    /// longer than a second.
    /// </summary>
    private async Task WaitForMainThread()
    {
        var iWaited = 0;
        while (!m_bMainThreadStuck && HasManyMessages())
        {
            await Task.Delay(MillisecondsBetweenChecks).ConfigureAwait(false);
            if (iWaited >= MaxPauseMilliseconds)
                m_bMainThreadStuck = true;

            iWaited += MillisecondsBetweenChecks;
        }
    }

    private bool HasManyMessages()
    {
        lock (m_vMSGs)
            return m_vMSGs.Count > ManyWaitingMessages;
    }

    /// <summary>Removes the first message from the queue. Returns null if the queue is empty.</summary>
    private CPacket? TakeMessage()
    {
        lock (m_vMSGs)
            return m_vMSGs.TryDequeue(out var vMSG) ? vMSG : null;
    }

    /// <summary>True if a session may connect now. Each one waits until the session before it has logged in.</summary>
    private bool CanConnectNow(GROUP_TYPE eType) =>
        eType switch
        {
            GROUP_TYPE.GAME_ROOM => true,

            // On screens without a game room, the chat does not wait for it.
            GROUP_TYPE.CHAT_CHANNEL => !KQ_UIBase.a_bCanWaitForNET || CanUSE(GROUP_TYPE.GAME_ROOM),
            GROUP_TYPE.CHAT_GUILD => CanUSE(GROUP_TYPE.CHAT_CHANNEL),
            _ => false,
        };
}
