namespace Orvane.Game;

// The panel holds the potion's button.
public partial class KQ_GamePanelCtrl
{
    public KQ_PotionCtrl? a_vPotionCtrl => m_vPotionCtrl;

    public void UsingPotionResponse()
    {
        if (m_vPotionCtrl.OrNone() is { Owner.Active: true } vPotion)
            vPotion.UsingPotionResponse();
    }
}
