namespace Orvane.Game;

public partial class KQ_UIBase
{
    /// <summary>Shows what a run of repeated stages has brought, once it is over and if it has brought anything.</summary>
    public virtual void CheckContinuityExploreRsult()
    {
        if (KQ_GameMGR.a_bConsecutivelyFlag || KQ_AccountMGR.a_inst.a_vContinuityReward is not { m_lGold: > 0, m_lExp: > 0 })
            return;

        ClosePopup(ref m_vContinuityExploreResultCTRL);
        m_vContinuityExploreResultCTRL = AddPopup<KQ_ContinuityExploreResultCtrl>(KQ_Constant.m_strContinuityResultInfoPopupUI);
        m_vContinuityExploreResultCTRL.OrNone()?.ShowContentsLabel();
    }

    public void OnCheckContinuityExploreRsult() => CheckContinuityExploreRsult();
}
