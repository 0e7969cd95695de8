namespace Orvane.Game;

/// <summary>A row of the catalogue together with the player's own state for it.</summary>
public sealed class KQ_ShopBase
{
    public int a_iDailyBuyCount { get; set; }

    public DateTime a_dtEnableBuyTime { get; set; }

    public DateTime a_dtPackageStartTime { get; set; }

    public int a_iPackageLevel { get; set; }

    public KQ_ShopData a_vShopData { get; } = new();

    /// <summary>An entry for a row of the catalogue. A timed one can be bought at once until the service says otherwise.</summary>
    public static KQ_ShopBase CreateShopItem(JsonNode vDATA)
    {
        var vItem = new KQ_ShopBase();
        vItem.a_vShopData.FromJSON(vDATA);
        if (vItem.a_vShopData.a_iResetTime > 0)
        {
            vItem.a_dtEnableBuyTime = Account.GetServerDateNow();
            vItem.a_iDailyBuyCount = Math.Max(0, vItem.a_vShopData.a_iDailyLimit);
        }

        return vItem;
    }

    public void FromJSON(JsonNode vDATA)
    {
        a_iDailyBuyCount = KQ_JSONCtrl.GetINT(vDATA, "DailyBuyCount");
        a_dtEnableBuyTime = KQ_JSONCtrl.GetDateTime(vDATA, "EnableTime", true);
        a_dtPackageStartTime = KQ_JSONCtrl.GetDateTime(vDATA, "PackageStart");
        a_iPackageLevel = KQ_JSONCtrl.GetINT(vDATA, "PackageLevel");
    }
}
