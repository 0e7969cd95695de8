namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ReinforceGainListCtrl? m_vReinforceGainListCtrl;

    public KQ_ReinforceGainListCtrl? a_vReinforceGainListCtrl
    {
        get => m_vReinforceGainListCtrl.OrNull();
        set => m_vReinforceGainListCtrl = value;
    }

    public void BeginLevelupLabelUI() => AddDynamicUI(KQ_Constant.m_strLevelupNotice, m_vPopupUIs);
}
