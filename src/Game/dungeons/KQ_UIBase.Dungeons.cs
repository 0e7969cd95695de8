namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_RaidSelecterCtrl? m_vRaidSelectCTRL;
    protected KQ_ContentsRewardPopupCtrl? m_vContentsRewardPopupCtrl;

    public KQ_RaidSelecterCtrl? a_vRaidSelectCTRL => m_vRaidSelectCTRL.OrNull();

    public KQ_ContentsRewardPopupCtrl? a_vContentsRewardPopupCtrl
    {
        get => m_vContentsRewardPopupCtrl.OrNull();
        set => m_vContentsRewardPopupCtrl = value;
    }

    /// <summary>Lets the player choose between party raid and live raid. The tutorial skips this choice.</summary>
    public void OpenRaidSelect()
    {
        bool bTutorialDue = KQ_TutorialMGR.a_inst.a_vCanEXEC[(int)KQ_TutorialTYPE.Raid];
        if (bTutorialDue)
        {
            a_vCurrentUI.OrNull()?.RaidPrepareBegin();
            return;
        }

        CloseRaidSelect();
        m_vRaidSelectCTRL = AddPopup<KQ_RaidSelecterCtrl>(KQ_Constant.m_strRaidSelectPopupUI);
    }

    public void CloseRaidSelect() => ClosePopup(ref m_vRaidSelectCTRL);
}
