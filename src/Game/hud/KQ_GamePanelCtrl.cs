namespace Orvane.Game;

/// <summary>The panel over a running stage.</summary>
public partial class KQ_GamePanelCtrl : KQ_SimpleComp
{
    /// <summary>The potion's button.</summary>
    public KQ_PotionCtrl? m_vPotionCtrl;
}
