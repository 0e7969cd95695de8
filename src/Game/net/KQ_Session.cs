namespace Orvane.Game;

/// <summary>
/// Connection of the client to one group on the room server: a room, a chat channel or a guild chat. The session stays
/// when its connection is lost, and can connect again.
/// </summary>
public partial class KQ_Session : CSessionHost
{
    private const int IdleMilliseconds = 30000;

    // Results of a refused login that concern the whole client.
    private const int AccountUsedElsewhere = 5;
    private const int WrongVersion = 6;

    // Group in which the session was logged in last, which it has to name when it leaves.
    private int m_iPrevGroupID;
    private string? m_strIP;
    private int m_iPort;

    // These two can also be cleared on other threads, when too many messages are waiting.
    private volatile bool m_bConnect;
    private volatile bool m_bReady;

    /// <summary>Number of the room, channel or guild.</summary>
    public int a_iGroupID { get; set; }

    /// <summary>Id of the stage, or 0 for the town.</summary>
    public int a_iMapID { get; set; }

    /// <summary>True if the client closes the connection for a pause, and connects again afterwards.</summary>
    public bool a_bCloseForPauseAPP { get; set; }

    /// <summary>True from the start of a connection until the session is closed or has left.</summary>
    public bool a_bConnect => m_bConnect;

    /// <summary>True if the session has logged in.</summary>
    public bool a_bReady => m_bReady;

    /// <summary>Number of attempts to connect since the last login.</summary>
    public int a_iDelayConnect { get; set; }

    /// <summary>Team to which the room has assigned the player.</summary>
    public byte a_btTEAM { get; private set; }

    public GROUP_TYPE a_eType { get; private set; } = GROUP_TYPE.COUNT;

    protected static KQ_UIBase? CurrentScreen => KQ_UIBase.a_vCurrentUI.OrNull();

    private bool IsGameRoom => a_eType == GROUP_TYPE.GAME_ROOM;

    /// <summary>Creates the session of a kind, or returns null if there is no such kind.</summary>
    public static KQ_Session? CreateSession(GROUP_TYPE eType)
    {
        KQ_Session? vSession = eType switch
        {
            GROUP_TYPE.GAME_ROOM => new KQ_GameSession(),
            GROUP_TYPE.CHAT_CHANNEL => new KQ_ChatSession(),
            GROUP_TYPE.CHAT_GUILD => new KQ_GuildSession(),
            _ => null,
        };
        vSession?.m_bHostType = HOST_TYPE.HOST_CLIENT;
        vSession?.KeepAlive = IdleMilliseconds;
        vSession?.a_eType = eType;
        return vSession;
    }

    /// <summary>
    /// True if a refused login closes all connections: another device uses the account, or the game is outdated.
    /// </summary>
    public static bool EndsAllSessions(int nError) => nError is AccountUsedElsewhere or WrongVersion;

    /// <summary>Sets the address for the next connection. Ignores an incomplete one.</summary>
    public virtual void SetConnectionInfo(string? strIP, int iPort)
    {
        if (string.IsNullOrEmpty(strIP) || iPort <= 0)
            return;

        m_strIP = strIP;
        m_iPort = iPort;
        Protocol.Prepare();
    }

    /// <summary>Connects, unless the session is already connected or connecting. Returns false in that case.</summary>
    public virtual bool TryConnect()
    {
        if (m_bConnect)
            return false;

        Connect();
        return true;
    }

    public virtual void Connect()
    {
        a_bCloseForPauseAPP = false;
        Connect(m_strIP, m_iPort);
        m_bConnect = true;
        m_bReady = false;
    }

    /// <summary>Called when the connection is open: logs in.</summary>
    public virtual void OnConnect(long lSeqNo) => SendCS_LOGIN_REQ(lSeqNo);

    /// <summary>Called when the connection is closed. Informs the screen, and returns the reason.</summary>
    public virtual SOCK_ERROR OnClose()
    {
        // After a close for a pause, the session has to connect again, so it counts as closed by the server.
        var eError = GetSockError();
        if (a_bCloseForPauseAPP && eError == SOCK_ERROR.SELF)
            eError = SOCK_ERROR.HOST_CLOSED;

        a_bCloseForPauseAPP = false;
        m_iPrevGroupID = 0;
        m_bConnect = false;
        m_bReady = false;
        Disconnected();
        Log.Info($"The session {a_eType} has closed: {eError}");

        if (IsGameRoom)
            CurrentScreen.OrNull()?.OnSessionClose(this, eError);

        // If the service has announced a restart, it is shutting down now. Then the game restarts at once, and does not
        // wait for the end of the stage.
        if (a_eType == GROUP_TYPE.CHAT_CHANNEL)
            CurrentScreen.OrNull()?.ForceAutoUpdate();

        return eError;
    }

    /// <summary>Called when the session has logged in. Informs the screen or the chat.</summary>
    public virtual void OnLogin(int iGroupID, byte btTEAM)
    {
        // When the session leaves, it tells the service this group. The guild screen has no room of its own, so a login
        // there does not change the group.
        var isAtGuildScreen = CurrentScreen.OrNull()?.a_eUITYPE == KQ_UITYPE.GuildUI;
        var isWithoutRoom = IsGameRoom && isAtGuildScreen;
        if (!isWithoutRoom)
            m_iPrevGroupID = iGroupID;

        a_iGroupID = iGroupID;
        m_bReady = true;
        a_btTEAM = btTEAM;
        a_iDelayConnect = 0;
        if (IsGameRoom)
            CurrentScreen.OrNull()?.OnSessionLogin(this);
        else if (a_eType == GROUP_TYPE.CHAT_CHANNEL)
            SendWaitingChatRequests();
    }

    /// <summary>Sends the requests that use the chat channel, and had to wait for its login.</summary>
    private static void SendWaitingChatRequests()
    {
        CurrentScreen.OrNull()?.a_vChattingCTRL.OrNull()?.ResendWhisperView();
        if (Plunder.IsOpen)
            Plunder.RequestBattles();
    }

    /// <summary>
    /// Called when the service has refused the login. Informs the screen if it concerns the game room or the whole
    /// client.
    /// </summary>
    public virtual void OnLoginError(int nError)
    {
        Log.Warning($"The login of the session {a_eType} was refused with result {nError}");
        if (IsGameRoom || EndsAllSessions(nError))
            CurrentScreen.OrNull()?.OnSessionLoginError(nError);

        ShutDown(bAtOnce: true);
    }

    /// <summary>True if the session is logged in, or not needed on this screen.</summary>
    public virtual bool IsReady() => m_bReady;

    /// <summary>Creates the message that changes a shared object, with the next number of that object.</summary>
    public virtual CS_OBJACTION MakeObjAction(KQ_NetOBJType eObjTYPE, long lObjID, CC_RECORD vCC)
    {
        int iNumber = unchecked(KQ_NetworkCtrl.GetNetSEQ(eObjTYPE, lObjID) + 1);
        KQ_NetworkCtrl.ResetNetSEQ(eObjTYPE, lObjID, iNumber);
        var vAction = new CS_OBJACTION(vCC);
        vAction.SetObj((byte)eObjTYPE, lObjID, iNumber);
        return vAction;
    }

    public virtual void OnCS_LEAVE_ACK(CS_LEAVE_ACK vMSG) { }

    public virtual void OnCS_OBJACT_LIST_ACK(CS_OBJACT_LIST_ACK vMSG) { }

    public virtual void OnCS_DEFEND_ACK(CS_DEFEND_ACK vMSG) { }

    public virtual void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vMSG) =>
        CurrentScreen.OrNull()?.OnCS_MONITEMDROP_ACK(vMSG);

    public virtual void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vMSG) => CurrentScreen.OrNull()?.OnCS_MONSPAWN_ACK(vMSG);

    public virtual void OnCS_BOSSSPAWN_ACK(CS_BOSSSPAWN_ACK vMSG) => CurrentScreen.OrNull()?.OnCS_BOSSSPAWN_ACK(vMSG);

    public virtual void OnCS_MAINTAIN_ACK(CS_MAINTAIN_ACK vMSG) =>
        CurrentScreen.OrNull()?.OnCS_MAINTAIN_ACK(this, vMSG);

    public virtual void OnCS_GAMEROOMLIST_ACK(CS_GAMEROOMLIST_ACK vMSG) =>
        CurrentScreen.OrNull()?.OnCS_GAMEROOMLIST_ACK(this, vMSG);
}
