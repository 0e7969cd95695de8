namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ChannelChangeCtrl? m_vChannelCTRL;

    /// <summary>The list stays empty until the game room has answered.</summary>
    public virtual void OpenChannelPopup()
    {
        if (
            m_vChannelCTRL.Exists()
            || AddDynamicUI(KQ_Constant.m_strChannelPopupUI, m_vPopupUIs).OrNull() is not { } vPopup
        )
        {
            return;
        }

        m_vChannelCTRL = vPopup.Get<KQ_ChannelChangeCtrl>();
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM) is { } vRoom)
            new CS_GAMEROOMLIST_REQ().Send(vRoom);
    }

    public virtual void CloseChannelPopup() => ClosePopup(ref m_vChannelCTRL);

    public virtual void OnCS_GAMEROOMLIST_ACK(KQ_Session vSession, CS_GAMEROOMLIST_ACK vRecord)
    {
        if (vSession == KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM))
            m_vChannelCTRL.OrNull()?.ResetChannelCtrl(vRecord, vSession.a_iGroupID);
    }
}
