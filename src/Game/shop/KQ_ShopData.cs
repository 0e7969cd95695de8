namespace Orvane.Game;

/// <summary>What an entry of the shop sells, and at what price. The service sends these values.</summary>
public sealed class KQ_ShopData
{
    public int m_iID;
    public KQ_ShopTabType m_eTabType = KQ_ShopTabType.count;

    /// <summary>
    /// For a package that runs for several days, and for its parts: the id of the package. Otherwise 0.
    /// </summary>
    public int m_iGroupID;
    public KQ_ShopGoodsType m_eGoodsType = KQ_ShopGoodsType.count;

    /// <summary>If the entry is a part of a package: the id of the package. Otherwise 0.</summary>
    public int m_iUseClientGroup;

    /// <summary>Text key of the name. Its text can contain the amount.</summary>
    public string m_strName = "";

    /// <summary>Text key of a second line, such as a bonus amount.</summary>
    public string m_strContents = "";
    public string m_strIcon = "";

    /// <summary>The large picture of a package.</summary>
    public string m_strSubIcon = "";
    public int m_iCostumeID;

    /// <summary>Id of the random draw that decides what the player gets, or 0.</summary>
    public int m_iGambleGroupID;

    /// <summary>Amount that the player gets.</summary>
    public int m_iCount;
    public int m_iBonusCount;
    public KQ_ShopPriceType m_ePriceType = KQ_ShopPriceType.count;
    public int m_iPriceValue;

    /// <summary>Discount in percent, during a sale.</summary>
    public float m_fSaleRate;

    /// <summary>How often the player can buy the entry each day or week, or 0 for no limit.</summary>
    public int m_iDailyLimit;
    public string m_strPriceIcon = "";

    /// <summary>For a free entry: hours until the player can get it again. Otherwise 0.</summary>
    public int m_iResetTime;
    public byte m_btDifficult;
    public int m_iRateMax;

    /// <summary>For a part of a package: the level at which the hero gets it, or 0.</summary>
    public int m_iRank;
    public int m_iDiffDayPrice;

    /// <summary>The smallest amount of a random draw.</summary>
    public int m_iCountMIN;

    /// <summary>The largest amount of a random draw.</summary>
    public int m_iCountMAX;

    /// <summary>True if each player can buy the entry only once.</summary>
    public bool m_bOnlyOnece;

    /// <summary>True if the shop shows the entry.</summary>
    public bool m_bEnable;

    /// <summary>Strength of the buff that the entry gives, in percent.</summary>
    public float m_fBuffValue;
    public byte m_btBuffID = byte.MaxValue;
    public KQ_ShopEventFlag m_eEventCode;

    /// <summary>Text key of the label for a limited offer.</summary>
    public string m_strEventContentKey = "";

    public int a_iID => m_iID;
    public KQ_ShopTabType a_eTabType => m_eTabType;
    public int a_iGroupID => m_iGroupID;
    public KQ_ShopGoodsType a_eGoodsType => m_eGoodsType;
    public int a_iUseClientGroup => m_iUseClientGroup;
    public string a_strName => m_strName;
    public string a_strContents => m_strContents;
    public string a_strIcon => m_strIcon;
    public string a_strSubIcon => m_strSubIcon;
    public int a_iCostumeID => m_iCostumeID;
    public int a_iGambleGroupID => m_iGambleGroupID;
    public int a_iCount => m_iCount;
    public int a_iBonusCount => m_iBonusCount;
    public KQ_ShopPriceType a_ePriceType => m_ePriceType;
    public int a_iPriceValue => m_iPriceValue;
    public float a_fSaleRate => m_fSaleRate;
    public int a_iDailyLimit => m_iDailyLimit;
    public string a_strPriceIcon => m_strPriceIcon;
    public int a_iResetTime => m_iResetTime;
    public byte a_btDifficult => m_btDifficult;
    public int a_iRateMax => m_iRateMax;
    public int a_iRank => m_iRank;
    public int a_iDiffDayPrice => m_iDiffDayPrice;
    public int a_iCountMIN => m_iCountMIN;
    public int a_iCountMAX => m_iCountMAX;
    public bool a_bOnlyOnece => m_bOnlyOnece;
    public bool a_bEnable
    {
        get => m_bEnable;
        set => m_bEnable = value;
    }
    public float a_fBuffValue => m_fBuffValue;
    public byte a_btBuffID => m_btBuffID;
    public KQ_ShopEventFlag a_eEventCode => m_eEventCode;
    public string a_strEventContentKey => m_strEventContentKey;

    /// <summary>Reads the tab of a row. The service counts the tabs from 1.</summary>
    public static KQ_ShopTabType ReadTab(JsonNode vDATA) =>
        (KQ_ShopTabType)(KQ_JSONCtrl.GetBYTE(vDATA, "TabIndex") - 1);

    /// <summary>Reads the entry from a row of the service. The fields say what the columns mean.</summary>
    public void FromJSON(JsonNode vDATA)
    {
        m_iID = KQ_JSONCtrl.GetINT(vDATA, "ID");
        m_eTabType = ReadTab(vDATA);
        m_iGroupID = KQ_JSONCtrl.GetINT(vDATA, "PackageGroupID");
        m_eGoodsType = (KQ_ShopGoodsType)KQ_JSONCtrl.GetBYTE(vDATA, "GoodsType");
        m_iUseClientGroup = KQ_JSONCtrl.GetINT(vDATA, "iUseClientGroup");
        m_strName = KQ_JSONCtrl.Get(vDATA, "Name", "");
        m_strContents = KQ_JSONCtrl.Get(vDATA, "Contents", "");
        m_strIcon = KQ_JSONCtrl.Get(vDATA, "Icon", "");
        m_strSubIcon = KQ_JSONCtrl.Get(vDATA, "SubIcon", "");
        m_iCostumeID = KQ_JSONCtrl.GetINT(vDATA, "CostumeID");
        m_iGambleGroupID = KQ_JSONCtrl.GetINT(vDATA, "GambleGroupID");
        m_iCount = KQ_JSONCtrl.GetINT(vDATA, "Count");
        m_iBonusCount = KQ_JSONCtrl.GetINT(vDATA, "iBonusCount");
        m_ePriceType = (KQ_ShopPriceType)KQ_JSONCtrl.GetBYTE(vDATA, "PriceType");
        m_iPriceValue = KQ_JSONCtrl.GetINT(vDATA, "PriceValue");
        m_fSaleRate = KQ_JSONCtrl.GetFLOAT(vDATA, "SaleRate");
        m_iDailyLimit = KQ_JSONCtrl.GetINT(vDATA, "DailyLimit");
        m_strPriceIcon = KQ_JSONCtrl.Get(vDATA, "PriceIcon", "");
        m_iResetTime = KQ_JSONCtrl.GetINT(vDATA, "ResetTime");
        m_iRank = KQ_JSONCtrl.GetINT(vDATA, "Rank");
        m_bOnlyOnece = KQ_JSONCtrl.GetBYTE(vDATA, "OnlyOnece") != 0;
        m_bEnable = KQ_JSONCtrl.GetBYTE(vDATA, "Enable") != 0;
        m_fBuffValue = KQ_JSONCtrl.GetFLOAT(vDATA, "BuffValue");
        m_btBuffID = KQ_JSONCtrl.GetBYTE(vDATA, "BuffType");
        m_eEventCode = (KQ_ShopEventFlag)KQ_JSONCtrl.GetBYTE(vDATA, "btEventCode");
        m_strEventContentKey = KQ_JSONCtrl.Get(vDATA, "strEventKey", "");

        // The game makes no use of these.
        m_btDifficult = KQ_JSONCtrl.GetBYTE(vDATA, "Difficult");
        m_iRateMax = KQ_JSONCtrl.GetINT(vDATA, "RateMax");
        m_iDiffDayPrice = KQ_JSONCtrl.GetINT(vDATA, "DiffDayPrice");
    }

    /// <summary>Reads the smallest and the largest amount of the entry's random draw.</summary>
    public void SetGambleData(JsonNode vDATA)
    {
        m_iCountMIN = KQ_JSONCtrl.GetINT(vDATA, "CountMIN");
        m_iCountMAX = KQ_JSONCtrl.GetINT(vDATA, "CountMAX");
    }
}
