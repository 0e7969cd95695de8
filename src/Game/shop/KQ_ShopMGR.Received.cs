namespace Orvane.Game;

// What the player has got from the last purchase or reward. KQ_ShopResultItemCtrl shows it on cards.
public partial class KQ_ShopMGR
{
    /// <summary>Serial numbers of the items.</summary>
    public List<long> a_vPurchaseGearGUID { get; } = [];

    public List<KQ_RandomResourceItem> a_vRandResourceItem { get; } = [];
}
