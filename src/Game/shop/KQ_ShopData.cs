namespace Orvane.Game;

/// <summary>One row of the catalogue that the service sends.</summary>
public sealed class KQ_ShopData
{
    public int a_iID { get; private set; }

    public KQ_ShopTabType a_eTabType { get; private set; } = KQ_ShopTabType.count;

    public int a_iGroupID { get; private set; }

    public KQ_ShopGoodsType a_eGoodsType { get; private set; } = KQ_ShopGoodsType.count;

    public int a_iUseClientGroup { get; private set; }

    public string a_strName { get; private set; } = "";

    public string a_strContents { get; private set; } = "";

    public string a_strIcon { get; private set; } = "";

    public string a_strSubIcon { get; private set; } = "";

    public int a_iCostumeID { get; private set; }

    public int a_iGambleGroupID { get; private set; }

    public int a_iCount { get; private set; }

    public int a_iBonusCount { get; private set; }

    public KQ_ShopPriceType a_ePriceType { get; private set; } = KQ_ShopPriceType.count;

    public int a_iPriceValue { get; private set; }

    public float a_fSaleRate { get; private set; }

    public int a_iDailyLimit { get; private set; }

    public string a_strPriceIcon { get; private set; } = "";

    public int a_iResetTime { get; private set; }

    public byte a_btDifficult { get; private set; }

    public int a_iRateMax { get; private set; }

    public int a_iRank { get; private set; }

    public int a_iDiffDayPrice { get; private set; }

    public int a_iCountMIN { get; private set; }

    public int a_iCountMAX { get; private set; }

    public bool a_bOnlyOnece { get; private set; }

    public bool a_bEnable { get; set; }

    public float a_fBuffValue { get; private set; }

    public byte a_btBuffID { get; private set; } = byte.MaxValue;

    public KQ_ShopEventFlag a_eEventCode { get; private set; }

    public string a_strEventContentKey { get; private set; } = "";

    /// <summary>The service counts the tabs from 1.</summary>
    public static KQ_ShopTabType TabOf(JsonNode vDATA) => (KQ_ShopTabType)(KQ_JSONCtrl.GetBYTE(vDATA, "TabIndex") - 1);

    public void FromJSON(JsonNode vDATA)
    {
        a_iID = KQ_JSONCtrl.GetINT(vDATA, "ID");
        a_eTabType = TabOf(vDATA);
        a_iGroupID = KQ_JSONCtrl.GetINT(vDATA, "PackageGroupID");
        a_eGoodsType = (KQ_ShopGoodsType)KQ_JSONCtrl.GetBYTE(vDATA, "GoodsType");
        a_iUseClientGroup = KQ_JSONCtrl.GetINT(vDATA, "iUseClientGroup");
        a_strName = KQ_JSONCtrl.Get(vDATA, "Name", "");
        a_strContents = KQ_JSONCtrl.Get(vDATA, "Contents", "");
        a_strIcon = KQ_JSONCtrl.Get(vDATA, "Icon", "");
        a_strSubIcon = KQ_JSONCtrl.Get(vDATA, "SubIcon", "");
        a_iCostumeID = KQ_JSONCtrl.GetINT(vDATA, "CostumeID");
        a_iGambleGroupID = KQ_JSONCtrl.GetINT(vDATA, "GambleGroupID");
        a_iCount = KQ_JSONCtrl.GetINT(vDATA, "Count");
        a_iBonusCount = KQ_JSONCtrl.GetINT(vDATA, "iBonusCount");
        a_ePriceType = (KQ_ShopPriceType)KQ_JSONCtrl.GetBYTE(vDATA, "PriceType");
        a_iPriceValue = KQ_JSONCtrl.GetINT(vDATA, "PriceValue");
        a_fSaleRate = KQ_JSONCtrl.GetFLOAT(vDATA, "SaleRate");
        a_iDailyLimit = KQ_JSONCtrl.GetINT(vDATA, "DailyLimit");
        a_strPriceIcon = KQ_JSONCtrl.Get(vDATA, "PriceIcon", "");
        a_iResetTime = KQ_JSONCtrl.GetINT(vDATA, "ResetTime");
        a_btDifficult = KQ_JSONCtrl.GetBYTE(vDATA, "Difficult");
        a_iRateMax = KQ_JSONCtrl.GetINT(vDATA, "RateMax");
        a_iRank = KQ_JSONCtrl.GetINT(vDATA, "Rank");
        a_iDiffDayPrice = KQ_JSONCtrl.GetINT(vDATA, "DiffDayPrice");
        a_bOnlyOnece = KQ_JSONCtrl.GetBYTE(vDATA, "OnlyOnece") != 0;
        a_bEnable = KQ_JSONCtrl.GetBYTE(vDATA, "Enable") != 0;
        a_fBuffValue = KQ_JSONCtrl.GetFLOAT(vDATA, "BuffValue");
        a_btBuffID = KQ_JSONCtrl.GetBYTE(vDATA, "BuffType");
        a_eEventCode = (KQ_ShopEventFlag)KQ_JSONCtrl.GetBYTE(vDATA, "btEventCode");
        a_strEventContentKey = KQ_JSONCtrl.Get(vDATA, "strEventKey", "");
    }

    /// <summary>Takes the range of amounts that the entry's random draw gives.</summary>
    public void SetGambleData(JsonNode vDATA)
    {
        a_iCountMIN = KQ_JSONCtrl.GetINT(vDATA, "CountMIN");
        a_iCountMAX = KQ_JSONCtrl.GetINT(vDATA, "CountMAX");
    }
}
