namespace Orvane.Game;

/// <summary>The panel over a running stage.</summary>
public partial class KQ_GamePanelCtrl : KQ_SimpleComp
{
    /// <summary>The potion's button.</summary>
    public KQ_PotionCtrl? m_vPotionCtrl;
}

/// <summary>What the options ask of the potion's button. It stays abstract until that button is built.</summary>
public abstract partial class KQ_PotionCtrl : KQ_Component
{
    /// <summary>Shows the threshold of automatic use as it is now.</summary>
    public abstract void ResetAutoPotionLimitLabel();
}
