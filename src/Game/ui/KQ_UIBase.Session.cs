namespace Orvane.Game;

// What the real-time sessions report to the current screen, and what the player sees of it.
public partial class KQ_UIBase
{
    private const int SignedInElsewhere = 5;
    private const int WrongVersion = 6;
    private const int DelayedAttempts = 2;
    private const int SecondsBetweenAttempts = 3;

    // A shared screen gathers these during a frame and sends them together at its end.
    protected readonly List<CS_DEFEND_REQ> m_vDefendPackets = [];
    protected readonly List<CS_OBJACTION> m_vObjActPackets = [];

    private SceneObject? m_vReConnectUI;

    /// <summary>Connects to the game room behind the wait popup.</summary>
    public virtual void InitGameSession()
    {
        if (KQ_ResMGR.a_inst.a_bOFFLINE)
            return;

        BeginNetworkWaitUI();
        Start(ConnectOnceSeen());

        // A screen can load while the game is paused, and its hero would stand among the others without acting.
        static IEnumerator ConnectOnceSeen()
        {
            while (Client.Current.IsPaused)
                yield return null;
            KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)?.TryConnect();
        }
    }

    public virtual IEnumerator ReConnectSession(KQ_Session? vSession)
    {
        if (vSession?.a_eType != GROUP_TYPE.GAME_ROOM)
            yield break;

        BeginNetworkWaitUI();
        yield return Wait.EndOfFrame;
        vSession.TryConnect();
    }

    /// <summary>True when the game room can be used; an override goes on only then.</summary>
    public virtual bool OnSessionLogin(KQ_Session vSession)
    {
        var bReady = KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady();
        if (bReady)
            CloseNetworkWaitUI();

        return bReady;
    }

    /// <summary>True when the player has not been told, and the caller has to decide.</summary>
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

        // Whoever has taken the account over waits a moment for what was earned here.
        Client.Current.WorkBeforeQuit?.Invoke();
        return false;
    }

    public virtual void OnSessionClose(KQ_Session vSession, SOCK_ERROR eError)
    {
        if (eError is SOCK_ERROR.NONE or SOCK_ERROR.SELF || !CanTryConnect() || !a_bUseNET)
            return;

        if (eError is not (SOCK_ERROR.CONNECT or SOCK_ERROR.HOST_CLOSED))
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

    /// <summary>False while the player is being asked whether to retry.</summary>
    public bool CanTryConnect() => !m_vReConnectUI.Exists() || m_vReConnectUI.IsPendingDestroy;

    public virtual void OnCS_MAINTAIN_ACK(KQ_Session vSession, CS_MAINTAIN_ACK vRecord) =>
        BeginAutoUpdate(KQ_AutoExitType.Maintenance);

    /// <summary>A record that another player has sent through the server.</summary>
    public virtual void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        if (eKind == CC_PROTOCOL.CC_CHAT && vRecord.sub is CC_CHAT vChat)
            OnCC_CHAT(vChat);
    }

    /// <summary>Follows the inviting player into that group.</summary>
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
