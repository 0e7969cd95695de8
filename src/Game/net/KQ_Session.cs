namespace Orvane.Game;

/// <summary>
/// The game's side of one real-time connection. It outlives its sockets: every connect makes a new one.
/// </summary>
public partial class KQ_Session : CSessionHost
{
    private const int IdleMilliseconds = 30000;
    private const int OtherDevice = 5;
    private const int WrongVersion = 6;

    private int m_iPrevGroupID;
    private string? m_strIP;
    private int m_iPort;

    // A socket thread clears these two when the message queue overflows.
    private volatile bool m_bConnect;
    private volatile bool m_bReady;

    /// <summary>The room, channel or guild number.</summary>
    public int a_iGroupID { get; set; }

    public int a_iMapID { get; set; }

    public bool a_bCloseForPauseAPP { get; set; }

    /// <summary>A connect was started, and the session has neither closed nor left since.</summary>
    public bool a_bConnect => m_bConnect;

    /// <summary>Logged in.</summary>
    public bool a_bReady => m_bReady;

    /// <summary>Reconnect attempts since the last login.</summary>
    public int a_iDelayConnect { get; set; }

    public byte a_btTEAM { get; private set; }

    public GROUP_TYPE a_eType { get; private set; } = GROUP_TYPE.COUNT;

    protected static KQ_UIBase? CurrentScreen => KQ_UIBase.a_vCurrentUI.OrNull();

    private bool IsGameRoom => a_eType == GROUP_TYPE.GAME_ROOM;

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
    /// Whether a refused login concerns the whole client: another device has the account, or the version is refused.
    /// </summary>
    public static bool EndsAllSessions(int nError) => nError is OtherDevice or WrongVersion;

    public virtual void SetConnectionInfo(string? strIP, int iPort)
    {
        if (string.IsNullOrEmpty(strIP) || iPort <= 0)
            return;
        (m_strIP, m_iPort) = (strIP, iPort);
        Protocol.Prepare();
    }

    /// <summary>False while already connecting; true otherwise, even when <see cref="Connect()"/> declines.</summary>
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

    public virtual void OnConnect(long lSeqNo) => SendCS_LOGIN_REQ(lSeqNo);

    public virtual SOCK_ERROR OnClose()
    {
        // A close for a pause passes for the server's, so that the session comes back afterwards.
        var eError = a_bCloseForPauseAPP && GetSockError() == SOCK_ERROR.SELF ? SOCK_ERROR.HOST_CLOSED : GetSockError();
        a_bCloseForPauseAPP = false;
        m_iPrevGroupID = 0;
        m_bConnect = false;
        m_bReady = false;
        Disconnected();
        Log.Info($"The session {a_eType} has closed: {eError}");
        if (IsGameRoom)
            CurrentScreen.OrNull()?.OnSessionClose(this, eError);
        else if (a_eType == GROUP_TYPE.CHAT_CHANNEL)
            CurrentScreen.OrNull()?.ForceAutoUpdate();
        return eError;
    }

    public virtual void OnLogin(int iGroupID, byte btTEAM)
    {
        if (!IsGameRoom || CurrentScreen.OrNull()?.a_eUITYPE != KQ_UITYPE.GuildUI)
            m_iPrevGroupID = iGroupID;
        a_iGroupID = iGroupID;
        m_bReady = true;
        a_btTEAM = btTEAM;
        a_iDelayConnect = 0;
        if (IsGameRoom)
        {
            CurrentScreen.OrNull()?.OnSessionLogin(this);
        }
        else if (a_eType == GROUP_TYPE.CHAT_CHANNEL)
        {
            CurrentScreen.OrNull()?.a_vChattingCTRL.OrNull()?.ResendWhisperView();
            if (Plunder.IsOpen)
                Plunder.AskForBattles();
        }
    }

    public virtual void OnLoginError(int nError)
    {
        Log.Warning($"The login of the session {a_eType} was refused with result {nError}");
        if (IsGameRoom || EndsAllSessions(nError))
            CurrentScreen.OrNull()?.OnSessionLoginError(nError);
        ShutDown(bAtOnce: true);
    }

    /// <summary>Logged in, or not needed at present.</summary>
    public virtual bool IsReady() => m_bReady;

    /// <summary>Wraps a record as the object's next action.</summary>
    public virtual CS_OBJACTION MakeObjAction(KQ_NetOBJType eObjTYPE, long lObjID, CC_RECORD vCC)
    {
        int iSEQ = unchecked(KQ_NetworkCtrl.GetNetSEQ(eObjTYPE, lObjID) + 1);
        KQ_NetworkCtrl.ResetNetSEQ(eObjTYPE, lObjID, iSEQ);
        var vAction = new CS_OBJACTION(vCC);
        vAction.SetObj((byte)eObjTYPE, lObjID, iSEQ);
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
