namespace Orvane.Game;

public partial class KQ_UIBase
{
    protected KQ_ReinforceGainListCtrl? m_vReinforceGainListCtrl;

    /// <summary>Open list of the notable drops, or null.</summary>
    public KQ_ReinforceGainListCtrl? a_vReinforceGainListCtrl
    {
        get => m_vReinforceGainListCtrl.OrNull();
        set => m_vReinforceGainListCtrl = value;
    }

    /// <summary>Announces that the hero has reached a new level.</summary>
    public void BeginLevelupLabelUI() => AddDynamicUI(KQ_Constant.m_strLevelupNotice, m_vPopupUIs);
}
