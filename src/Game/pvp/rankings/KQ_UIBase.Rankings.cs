namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_TotalRankingCtrl? m_vRankingCTRL;

    public KQ_TotalRankingCtrl? a_vTotalRankingCTRL => m_vRankingCTRL.OrNull();

    /// <summary>Opens the rankings window, unless it is open.</summary>
    public virtual void OpenTotalRanking()
    {
        if (!m_vRankingCTRL.Exists())
        {
            m_vRankingCTRL = AddPopupUnchecked<KQ_TotalRankingCtrl>(KQ_Constant.m_strTotalRankingPopupUI);
            m_vRankingCTRL.OrNull()?.InitCtrl();
        }
    }

    /// <summary>Opens the rankings window with a certain ranking, unless it is open.</summary>
    public virtual void SelectOpenTotalRanking(KQ_TotalRankMainCategory eCategory, int iIndex)
    {
        if (!m_vRankingCTRL.Exists())
        {
            m_vRankingCTRL = AddPopupUnchecked<KQ_TotalRankingCtrl>(KQ_Constant.m_strTotalRankingPopupUI);
            m_vRankingCTRL.OrNull()?.InitCtrl(eCategory, iIndex);
        }
    }

    public void OnCloseTotalRanking() => ClosePopup(ref m_vRankingCTRL);
}
