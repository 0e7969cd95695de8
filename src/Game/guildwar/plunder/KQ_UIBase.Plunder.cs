namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_GuildPlunderPopupCtrl? m_vPlunderMgrCTRL;
    protected KQ_GuildTeamInfoPopupCtrl? m_vGuildTeamInfoPopupCtrl;

    /// <summary>Runs when the pending request for a plunder room is granted.</summary>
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

    /// <summary>Opens the list of the sides that can be plundered.</summary>
    public void ResetPlunderMGR()
    {
        Account.a_bPlunderCall = false;
        m_vPlunderMgrCTRL = m_vPlunderMgrCTRL.OrNull()
            ?? AddPopup<KQ_GuildPlunderPopupCtrl>(KQ_Constant.m_strGuildPlunderPopupUI);
        m_vPlunderMgrCTRL.OrNull()?.Activate();
    }

    /// <summary>One request at a time.</summary>
    public virtual void PlunderReq(int iMapID, int iGuildNo, Callback? onGranted)
    {
        if (
            m_OnPlunderReq != null
            || KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.CHAT_GUILD) is not { } vSession
        )
        {
            return;
        }

        if (CheckSession(GROUP_TYPE.CHAT_GUILD) != null)
        {
            m_OnPlunderReq = onGranted;
            vSession.SendCS_PLUNDER_REQ(iMapID, iGuildNo);
        }
        else if (vSession.a_iGroupID > 0)
        {
            vSession.TryConnect();
        }
    }

    /// <summary>A list that has been closed meanwhile has no more use for the room.</summary>
    public bool AwaitsPlunderRoom => m_OnPlunderReq?.Target != null;

    public virtual void OnPlunderReq(byte btResult)
    {
        var onGranted = m_OnPlunderReq;
        m_OnPlunderReq = null;
        if (btResult == 0)
            ExecDelegate(onGranted);
    }

    /// <summary>The session that would have brought the answer has closed.</summary>
    public void ForgetPlunderReq() => m_OnPlunderReq = null;
}
