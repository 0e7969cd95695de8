namespace Orvane.Game;

// The popup with the channels of the town or field.
public partial class KQ_UIBase
{
    protected KQ_ChannelChangeCtrl? m_vChannelCTRL;

    /// <summary>Opens the list of channels, which are copies of the town, and asks the room server for them.</summary>
    public virtual void OpenChannelPopup()
    {
        if (m_vChannelCTRL.Exists())
            return;

        var vPopup = AddDynamicUI(KQ_Constant.m_strChannelPopupUI, m_vPopupUIs).OrNull();
        if (vPopup == null)
            return;

        m_vChannelCTRL = vPopup.Get<KQ_ChannelChangeCtrl>();
        var vSession = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM);
        if (vSession != null)
            new CS_GAMEROOMLIST_REQ().Send(vSession);
    }

    public virtual void CloseChannelPopup() => ClosePopup(ref m_vChannelCTRL);

    public virtual void OnCS_GAMEROOMLIST_ACK(KQ_Session vSession, CS_GAMEROOMLIST_ACK vRecord)
    {
        if (vSession == KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM))
            m_vChannelCTRL.OrNull()?.ResetChannelCtrl(vRecord, vSession.a_iGroupID);
    }
}
