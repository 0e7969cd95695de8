namespace Orvane.Game;

public partial class KQ_UIBase
{
    /// <summary>Opens the list of the guilds that can be plundered.</summary>
    public void ResetPlunderMGR() =>
        m_vPlunderMgrCTRL = m_vPlunderMgrCTRL.OrNone() ?? AddPopup<KQ_GuildPlunderPopupCtrl>(KQ_Constant.m_strGuildPlunderPopupUI);
}
