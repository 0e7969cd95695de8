namespace Orvane.Game;

/// <summary>A row of the catalogue together with the player's own state for it.</summary>
public sealed class KQ_ShopBase
{
    /// <summary>The purchases of today; for a running package, the days for which it still runs.</summary>
    public int m_iDailyBuyCount;

    /// <summary>
    /// When it can be bought again. The smallest date stands for no timer, and the largest for never.
    /// </summary>
    public DateTime m_dtEnableBuyTime;

    public DateTime m_dtPackageStartTime;
    public int m_iPackageLevel;
    public KQ_ShopData m_vShopData = new();

    public KQ_ShopData a_vShopData => m_vShopData;
    public int a_iDailyBuyCount
    {
        get => m_iDailyBuyCount;
        set => m_iDailyBuyCount = value;
    }
    public DateTime a_dtEnableBuyTime
    {
        get => m_dtEnableBuyTime;
        set => m_dtEnableBuyTime = value;
    }
    public DateTime a_dtPackageStartTime
    {
        get => m_dtPackageStartTime;
        set => m_dtPackageStartTime = value;
    }
    public int a_iPackageLevel
    {
        get => m_iPackageLevel;
        set => m_iPackageLevel = value;
    }

    /// <summary>It costs nothing, and the player may take it now.</summary>
    public bool IsGift =>
        m_vShopData is { a_bEnable: true, a_ePriceType: KQ_ShopPriceType.none }
        && m_dtEnableBuyTime <= Account.GetServerDateNow();

    /// <summary>
    /// An entry for a row of the catalogue. A timed one can be bought at once until the service says otherwise.
    /// </summary>
    public static KQ_ShopBase CreateShopItem(JsonNode vDATA)
    {
        var vItem = new KQ_ShopBase();
        vItem.Initialize(vDATA);
        if (vItem.m_vShopData.a_iResetTime > 0)
        {
            vItem.m_dtEnableBuyTime = Account.GetServerDateNow();
            vItem.m_iDailyBuyCount = Math.Max(0, vItem.m_vShopData.a_iDailyLimit);
        }

        return vItem;
    }

    public void Initialize(JsonNode vDATA)
    {
        m_vShopData = new KQ_ShopData();
        m_vShopData.FromJSON(vDATA);
    }

    /// <summary>Takes the player's own state.</summary>
    public void FromJSON(JsonNode vDATA)
    {
        m_iDailyBuyCount = KQ_JSONCtrl.GetINT(vDATA, "DailyBuyCount");
        m_dtEnableBuyTime = KQ_JSONCtrl.GetDateTime(vDATA, "EnableTime", true);
        m_dtPackageStartTime = KQ_JSONCtrl.GetDateTime(vDATA, "PackageStart");
        m_iPackageLevel = KQ_JSONCtrl.GetINT(vDATA, "PackageLevel");
    }
}
