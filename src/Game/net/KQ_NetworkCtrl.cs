namespace Orvane.Game;

/// <summary>
/// Owns the three real-time sessions, brings their messages to the main thread and runs their life cycle.
/// </summary>
public partial class KQ_NetworkCtrl : KQ_Component
{
    private const int MostWaitingMessages = 200;

    // With so many waiting the sockets are read on only after a frame, or once the game has stood still for too long.
    private const int ManyWaitingMessages = 100;
    private const int MillisecondsToCatchUp = 1000;
    private const int MillisecondsBetweenLooks = 10;

    private const int ChatReconnectSeconds = 10;

    private readonly KQ_Session[] m_vHOSTs = new KQ_Session[(int)GROUP_TYPE.COUNT];
    private readonly Queue<CPacket> m_vMSGs = new();
    private long m_lClientSeqNo;
    private int m_iTownChannel;
    private int m_iTimesAllClosed;
    private volatile bool m_bStandsStill;
    private LogBook m_vLog = null!;

    /// <summary>
    /// Takes a message or event from any thread. When the main thread has fallen too far behind, sessions start over.
    /// </summary>
    public virtual void OnSESSION_MSG(CPacket vMSG)
    {
        lock (m_vMSGs)
        {
            if (m_vMSGs.Count <= MostWaitingMessages)
            {
                m_vMSGs.Enqueue(vMSG);
                return;
            }

            // As after a pause they come back, or a stage would stand still for good after one long frame. Who says
            // that he leaves is not let into the same fight again.
            foreach (var vHost in m_vHOSTs)
            {
                vHost.a_bCloseForPauseAPP |= vHost.a_bConnect;
                vHost.DropConnection();
            }

            // A session that had closed by itself says so only once, and comes back only if that is heard.
            CPacket[] vCloses =
            [
                .. m_vMSGs.Append(vMSG).Where(vOne => vOne.GetID() == (short)LOCAL_EVENT.SESSION_CLOSE),
            ];
            m_vMSGs.Clear();
            foreach (var vClose in vCloses)
                m_vMSGs.Enqueue(vClose);
        }

        m_vLog.Write(
            LogLevel.Warning,
            $"More than {MostWaitingMessages} messages were waiting: all sessions start over"
        );
    }

    public virtual void OnConnect(KQ_Session? vHOST) => vHOST?.OnConnect(m_lClientSeqNo);

    public virtual void OnClose(CSessionHost? sh)
    {
        if (sh == null)
            return;
        CheckAliveChatSession(sh, LOCAL_EVENT.SESSION_CLOSE);

        if (sh is KQ_Session { a_eType: GROUP_TYPE.CHAT_GUILD })
            CurrentScreen?.ForgetPlunderReq();

        // The close of a socket that a new connect has replaced comes with a host of its own.
        if (sh.m_bHostType != HOST_TYPE.HOST_CLIENT)
            sh.Disconnected();
        else if (sh is KQ_Session vHost && vHost.OnClose() != SOCK_ERROR.SELF && vHost.a_eType != GROUP_TYPE.GAME_ROOM)
            Start(DelayReconnect(vHost, ChatReconnectSeconds));
    }

    /// <summary>Each login starts the next session of the chain: game room, chat channel, guild chat.</summary>
    public virtual void OnLogin(KQ_Session? vHOST, int nGroupID, byte btTeam)
    {
        if (vHOST == null)
            return;
        if (vHOST is { a_eType: GROUP_TYPE.GAME_ROOM, a_iMapID: 0 })
            m_iTownChannel = nGroupID;
        vHOST.OnLogin(nGroupID, btTeam);
        Start(DelayReconnect(GetHost(vHOST.a_eType + 1), 0));
        CheckAliveChatSession(vHOST, LOCAL_EVENT.SESSION_CONNECT);
    }

    public virtual void OnLoginError(KQ_Session? vHOST, int nError) => vHOST?.OnLoginError(nError);

    public virtual KQ_Session? GetHost(GROUP_TYPE eType) => (uint)eType < m_vHOSTs.Length ? m_vHOSTs[(int)eType] : null;

    public virtual void SetConnectionInfo(GROUP_TYPE eType, string? strIP, int iPort) =>
        GetHost(eType)?.SetConnectionInfo(strIP, iPort);

    public virtual void ResetGuildID(int iGuildID) => GetHost(GROUP_TYPE.CHAT_GUILD)?.a_iGroupID = iGuildID;

    /// <summary>
    /// On another map the game room's channel is forgotten. Only the town's is kept, where friends have met.
    /// </summary>
    public virtual void ResetMapID(int iMapID)
    {
        if (GetHost(GROUP_TYPE.GAME_ROOM) is { } vHost && vHost.a_iMapID != iMapID)
            (vHost.a_iGroupID, vHost.a_iMapID) = (iMapID == 0 ? m_iTownChannel : 0, iMapID);
    }

    /// <summary>The game room has been pointed at a place that the player does not go to after all.</summary>
    public void StayInTown()
    {
        if (GetHost(GROUP_TYPE.GAME_ROOM) is not { } vHost)
            return;
        (vHost.a_iGroupID, vHost.a_iMapID) = (m_iTownChannel, 0);
        vHost.Connect();
    }

    public virtual void Connect(GROUP_TYPE eType, string? strIP, int iPort)
    {
        SetConnectionInfo(eType, strIP, iPort);
        GetHost(eType)?.Connect();
    }

    public virtual IEnumerator Close(GROUP_TYPE eType)
    {
        if (GetHost(eType) is { a_bConnect: true } vHost)
            vHost.SendCS_LEAVE_REQ();
        yield break;
    }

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

    public virtual void CloseAllSession()
    {
        (m_lClientSeqNo, m_iTownChannel) = (0, 0);
        m_iTimesAllClosed++;
        foreach (var vHost in m_vHOSTs)
        {
            vHost.a_iGroupID = 0;
            vHost.a_bCloseForPauseAPP = false;
            vHost.ShutDown(bAtOnce: true);
        }
    }

    public virtual bool CanUSE(GROUP_TYPE eType) => GetHost(eType) is { a_bReady: true };

    public virtual bool IsReady() => CanUSE(GROUP_TYPE.GAME_ROOM);

    /// <summary>Makes at most one attempt, and none if another was made during the wait.</summary>
    public IEnumerator DelayReconnect(KQ_Session? vHost, int iWaitForSeconds)
    {
        if (vHost == null)
            yield break;

        // After all sessions were closed the player may be signing in as somebody else, so an old reconnect must not
        // come due.
        var vBefore = (vHost.a_iDelayConnect, m_iTimesAllClosed);

        // A stage that is paused must hear at any time that another window takes the account over.
        if (iWaitForSeconds >= 1)
        {
            yield return Stage is { a_bUseNET: false }
                ? Wait.UnscaledSeconds(iWaitForSeconds)
                : Wait.Seconds(iWaitForSeconds);
        }
        if (vBefore == (vHost.a_iDelayConnect, m_iTimesAllClosed) && IsTurnOf(vHost.a_eType) && vHost.TryConnect())
            vHost.a_iDelayConnect++;
    }

    public void CheckAliveChatSession(CSessionHost sh, LOCAL_EVENT eAction)
    {
        if (eAction == LOCAL_EVENT.SESSION_CLOSE)
            sh.StopCheckAlive();
        else if (eAction == LOCAL_EVENT.SESSION_CONNECT)
            sh.StartCheckAlive();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vLog = Client.Current.Log;
        for (int i = 0; i < m_vHOSTs.Length; i++)
        {
            m_vHOSTs[i] = KQ_Session.CreateSession((GROUP_TYPE)i)!;
            m_vHOSTs[i].SetEventCallback(OnSESSION_MSG);
            m_vHOSTs[i].Pace = LetCatchUp;
            m_vHOSTs[i].OnOverflow = strLine => m_vLog.Write(LogLevel.Error, strLine);
        }
    }

    protected override void OnFrame()
    {
        base.OnFrame();

        m_bStandsStill = false;

        // What arrives meanwhile waits for the next frame, so a busy room can't hold this one.
        for (int iDue = m_vMSGs.Count; iDue > 0 && KQ_UIBase.a_vCurrentUI.Exists() && TakeMessage() is { } vMSG; iDue--)
        {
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

    private async Task LetCatchUp()
    {
        for (int iWaited = 0; !m_bStandsStill && IsBehind(); iWaited += MillisecondsBetweenLooks)
        {
            await Task.Delay(MillisecondsBetweenLooks).ConfigureAwait(false);
            m_bStandsStill |= iWaited >= MillisecondsToCatchUp;
        }
    }

    private bool IsBehind()
    {
        lock (m_vMSGs)
            return m_vMSGs.Count > ManyWaitingMessages;
    }

    private CPacket? TakeMessage()
    {
        lock (m_vMSGs)
            return m_vMSGs.TryDequeue(out var vMSG) ? vMSG : null;
    }

    private bool IsTurnOf(GROUP_TYPE eType) =>
        eType switch
        {
            GROUP_TYPE.GAME_ROOM => true,

            // The guild hall counts as a shared screen, but never enters a game room that the chat could wait for.
            GROUP_TYPE.CHAT_CHANNEL => !KQ_UIBase.a_bCanWaitForNET || CanUSE(GROUP_TYPE.GAME_ROOM),
            GROUP_TYPE.CHAT_GUILD => CanUSE(GROUP_TYPE.CHAT_CHANNEL),
            _ => false,
        };
}
