namespace Orvane.Game;

// Messages from the room server, and what the player sees while the connection is lost.
public partial class KQ_UIBase
{
    // Error codes of the login to the room server.
    private const int SignedInElsewhere = 5;
    private const int WrongVersion = 6;

    private const int DelayedAttempts = 2;
    private const int SecondsBetweenAttempts = 3;

    // Screens that share a room collect these during a frame, and send them together at its end.
    protected readonly List<CS_DEFEND_REQ> m_vDefendPackets = [];
    protected readonly List<CS_OBJACTION> m_vObjActPackets = [];

    private SceneObject? m_vReConnectUI;

    /// <summary>Connects to the room of this screen. The player has to wait until that has succeeded.</summary>
    public virtual void InitGameSession()
    {
        if (KQ_ResMGR.a_inst.a_bOFFLINE)
            return;

        BeginNetworkWaitUI();
        Start(ConnectAfterPause());

        // The game may be paused while the screen loads, for example because its window is minimised. Without this, the
        // hero would stand in the room and do nothing.
        static IEnumerator ConnectAfterPause()
        {
            while (Client.Current.IsPaused)
                yield return null;

            KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)?.TryConnect();
        }
    }

    /// <summary>Connects to the room again. The player has to wait until that has succeeded.</summary>
    public virtual IEnumerator ReConnectSession(KQ_Session? vSession)
    {
        if (vSession?.a_eType != GROUP_TYPE.GAME_ROOM)
            yield break;

        BeginNetworkWaitUI();
        yield return Wait.EndOfFrame;
        vSession.TryConnect();
    }

    /// <summary>
    /// Runs when a session has logged in. Returns true if all sessions that the screen needs are ready. Overrides call
    /// the base first, and continue only if it returns true.
    /// </summary>
    public virtual bool OnSessionLogin(KQ_Session vSession)
    {
        var bReady = KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady();
        if (bReady)
            CloseNetworkWaitUI();

        return bReady;
    }

    /// <summary>
    /// Shows the player why the room server has refused the login. Returns true if there is no message for this error,
    /// so that the caller has to handle it.
    /// </summary>
    public virtual bool OnSessionLoginError(int iError)
    {
        CloseNetworkWaitUI();
        switch (iError)
        {
            case SignedInElsewhere:
                DoLoginErrorMSG();
                break;
            case WrongVersion:
                DoVersionErrorMSG();
                break;
            default:
                return true;
        }

        // In both cases, the player cannot go on here, so save what they have earned. If they have signed in on another
        // device, that one waits a moment for this save.
        Client.Current.WorkBeforeQuit?.Invoke();
        return false;
    }

    /// <summary>
    /// Connects again after a connection was lost. If the server cannot be reached, tries it a few times and then asks
    /// the player whether to retry.
    /// </summary>
    public virtual void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError)
    {
        var bClosedOnPurpose = eError is SOCK_ERROR.NONE or SOCK_ERROR.SELF;
        if (bClosedOnPurpose || !CanTryConnect() || !a_bUseNET)
            return;

        var bServerIsGone = eError is SOCK_ERROR.CONNECT or SOCK_ERROR.HOST_CLOSED;
        if (!bServerIsGone)
        {
            Start(ReConnectSession(vSession));
        }
        else if (vSession.a_iDelayConnect < DelayedAttempts)
        {
            Start(KQ_ResMGR.a_inst.a_vNetworkCtrl.DelayReconnect(vSession, SecondsBetweenAttempts));
        }
        else
        {
            var vRetry = CreateEventDelegate(this, nameof(InitGameSession));
            m_vReConnectUI = AskOrQuit("text_key_error_connect", "text_key_ui_popup_retry", vRetry);
            CloseNetworkWaitUI();
        }
    }

    /// <summary>False while the player is asked whether to retry.</summary>
    public bool CanTryConnect() => !m_vReConnectUI.Exists() || m_vReConnectUI.IsPendingDestroy;

    public virtual void OnCS_MAINTAIN_ACK(KQ_Session vSession, CS_MAINTAIN_ACK vRecord) =>
        BeginAutoUpdate(KQ_AutoExitType.Maintenance);

    /// <summary>Handles a record that another player in the room has sent.</summary>
    public virtual void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        if (eKind == CC_PROTOCOL.CC_CHAT && vRecord.sub is CC_CHAT vChat)
            OnCC_CHAT(vChat);
    }

    /// <summary>Goes to the room of the player who has sent an invitation.</summary>
    public virtual void OnRealTimeInviteAgree(int iGroupID, int iMapID, long lTargetID) =>
        CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_CHANGEGROUP_REQ(iGroupID, iMapID, lTargetID);

    public virtual void OnOBJACTION_MSG(CS_OBJACTION vRecord, CC_PROTOCOL eKind, KQ_NetOBJType eType, long lObjID) { }

    public virtual void OnCS_LEAVE_ACK(KQ_Session vSession, CS_LEAVE_ACK vRecord) { }

    public virtual void OnCS_OBJACT_LIST_ACK(KQ_Session vSession, CS_OBJACT_LIST_ACK vRecord) { }

    public virtual void OnCS_DEFEND_ACK(KQ_Session vSession, CS_DEFEND_ACK vRecord) { }

    public virtual void OnCS_MONITEMDROP_ACK(CS_MONITEMDROP_ACK vRecord) { }

    public virtual void OnCS_MONSPAWN_ACK(CS_MONSPAWN_ACK vRecord) { }

    public virtual void AddCS_DEFEND_REQ(CS_DEFEND_REQ vRecord) { }

    public virtual void AddCS_OBJACTION(CS_OBJACTION vRecord) { }
}
