namespace Orvane.Game;

/// <summary>What a mystery box is opened with.</summary>
public enum KQ_MysteryBoxPriceType
{
    Key,
}

// What the popup of an extra reward asks of the shop. No stage gives a key before there is a box to open.
public partial class KQ_UIBase
{
    public void OnClickItemChest() => IsYetReady();

    public void SendMysteryBoxAPI(KQ_MysteryBoxPriceType eType) => IsYetReady();
}

public partial class KQ_ShopMGR
{
    public KQ_ShopData? GetShopDataByGambleID(KQ_ShopTabType eTab, int iGambleID) =>
        a_dicShop.GetValueOrDefault(eTab)?.Find(vGoods => vGoods.a_vShopData.a_iGambleGroupID == iGambleID)?.a_vShopData;
}
