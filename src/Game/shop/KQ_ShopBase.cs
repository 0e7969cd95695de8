namespace Orvane.Game;

/// <summary>An entry of the shop, with how often the player has bought it and when they can buy it again.</summary>
public sealed class KQ_ShopBase
{
    /// <summary>
    /// How often the player has bought the entry in the current day or week. For a package that runs for several days:
    /// the number of days that are left.
    /// </summary>
    public int m_iDailyBuyCount;

    /// <summary>
    /// When the player can buy the entry again. <see cref="DateTime.MinValue"/> means that it has no timer, and
    /// <see cref="DateTime.MaxValue"/> that it cannot be bought again.
    /// </summary>
    public DateTime m_dtEnableBuyTime;

    /// <summary>
    /// When the player has bought the package that is active now, or <see cref="DateTime.MinValue"/>.
    /// </summary>
    public DateTime m_dtPackageStartTime;

    /// <summary>For a package that pays something at certain levels: the next of these levels.</summary>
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

    /// <summary>True if the entry is free and the player can get it now.</summary>
    public bool IsGift =>
        m_vShopData is { a_bEnable: true, a_ePriceType: KQ_ShopPriceType.none }
        && m_dtEnableBuyTime <= Account.GetServerDateNow();

    /// <summary>
    /// Creates an entry from a row of the service. An entry with a timer can be bought at once, until
    /// <see cref="FromJSON"/> reads another time.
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

    /// <summary>Reads how often the player has bought the entry, and when they can buy it again.</summary>
    public void FromJSON(JsonNode vDATA)
    {
        m_iDailyBuyCount = KQ_JSONCtrl.GetINT(vDATA, "DailyBuyCount");
        m_dtEnableBuyTime = KQ_JSONCtrl.GetDateTime(vDATA, "EnableTime", bDefaultMax: true);
        m_dtPackageStartTime = KQ_JSONCtrl.GetDateTime(vDATA, "PackageStart");
        m_iPackageLevel = KQ_JSONCtrl.GetINT(vDATA, "PackageLevel");
    }
}
