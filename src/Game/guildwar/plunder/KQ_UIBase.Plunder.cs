namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_GuildPlunderPopupCtrl? m_vPlunderMgrCTRL;
    protected KQ_GuildTeamInfoPopupCtrl? m_vGuildTeamInfoPopupCtrl;

    /// <summary>Runs when the service has assigned the requested plunder room. Null if there is no request.</summary>
    protected Callback? m_OnPlunderReq;

    public KQ_GuildPlunderPopupCtrl? a_vPlunderMgrCTRL
    {
        get => m_vPlunderMgrCTRL.OrNull();
        set => m_vPlunderMgrCTRL = value;
    }

    public KQ_GuildTeamInfoPopupCtrl? a_vGuildTeamInfoPopupCtrl
    {
        get => m_vGuildTeamInfoPopupCtrl.OrNull();
        set => m_vGuildTeamInfoPopupCtrl = value;
    }

    /// <summary>Opens the popup in which the player attacks or defends a side.</summary>
    public void ResetPlunderMGR()
    {
        OnPlunderOutlune(bActive: false);
        m_vPlunderMgrCTRL = m_vPlunderMgrCTRL.OrNull()
            ?? AddPopup<KQ_GuildPlunderPopupCtrl>(KQ_Constant.m_strGuildPlunderPopupUI);
        m_vPlunderMgrCTRL.OrNull()?.Activate();
    }

    /// <summary>
    /// Requests a plunder room through the guild chat's session. Does nothing while an earlier request is unanswered.
    /// If the session is disconnected, only connects it, and the player has to try again.
    /// </summary>
    /// <param name="iGuildNo">Number of the side whose core the player wants to attack or defend.</param>
    public virtual void PlunderReq(int iMapID, int iGuildNo, Callback? onGranted)
    {
        var vSession = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_GUILD);
        if (m_OnPlunderReq != null || vSession == null)
            return;

        // The session's group is the player's guild.
        bool bHasGuild = vSession.a_iGroupID > 0;
        bool bIsConnected = CheckSession(GROUP_TYPE.CHAT_GUILD) != null;
        if (bIsConnected)
        {
            m_OnPlunderReq = onGranted;
            vSession.SendCS_PLUNDER_REQ(iMapID, iGuildNo);
        }
        else if (bHasGuild)
        {
            vSession.TryConnect();
        }
    }

    /// <summary>
    /// True while the player still wants the requested plunder room. False if the popup that requested it was closed.
    /// </summary>
    public bool AwaitsPlunderRoom => m_OnPlunderReq?.Target != null;

    /// <summary>Called when the service has replied to the request for a plunder room.</summary>
    /// <param name="btResult">0 if a room was assigned.</param>
    public virtual void OnPlunderReq(byte btResult)
    {
        var onGranted = m_OnPlunderReq;
        m_OnPlunderReq = null;
        if (btResult == 0)
            ExecDelegate(onGranted);
    }

    /// <summary>
    /// Drops the request for a plunder room, because the session that would bring the reply has closed.
    /// </summary>
    public void ForgetPlunderReq() => m_OnPlunderReq = null;
}
