namespace Orvane.Game;

// What the last purchase or reward has brought, for the cards that show it.
public partial class KQ_ShopMGR
{
    public List<long> a_vPurchaseGearGUID { get; } = [];

    public List<KQ_RandomResourceItem> a_vRandResourceItem { get; } = [];
}
