namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_TotalRankingCtrl? m_vRankingCTRL;

    public KQ_TotalRankingCtrl? a_vTotalRankingCTRL => m_vRankingCTRL.OrNone();

    public virtual void OpenTotalRanking()
    {
        if (!m_vRankingCTRL.Exists())
        {
            m_vRankingCTRL = AddPopupAsItIs<KQ_TotalRankingCtrl>(KQ_Constant.m_strTotalRankingPopupUI);
            m_vRankingCTRL.OrNone()?.InitCtrl();
        }
    }

    public virtual void SelectOpenTotalRanking(KQ_TotalRankMainCategory eCategory, int iIndex)
    {
        if (!m_vRankingCTRL.Exists())
        {
            m_vRankingCTRL = AddPopupAsItIs<KQ_TotalRankingCtrl>(KQ_Constant.m_strTotalRankingPopupUI);
            m_vRankingCTRL.OrNone()?.InitCtrl(eCategory, iIndex);
        }
    }

    public void OnCloseTotalRanking() => ClosePopup(ref m_vRankingCTRL);
}
