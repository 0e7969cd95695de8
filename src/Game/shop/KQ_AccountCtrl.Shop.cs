namespace Orvane.Game;

// The web calls that load the shop and buy from it.
public partial class KQ_AccountCtrl
{
    public const int NotEnoughFame = -20;

    /// <summary>Error code for a price that has changed since the shop was loaded.</summary>
    public const int PriceHasChanged = -21;

    /// <summary>A draw of this many items contains one of a guaranteed grade.</summary>
    private const int LargeDrawCount = 10;

    /// <summary>The shop entry that is being bought.</summary>
    private KQ_ShopData? m_vBoughtGoods;

    /// <summary>
    /// Buys an entry of the shop. If items are bought that do not fit into the inventory, says so instead.
    /// </summary>
    /// <param name="OnFinish">Is passed on to the screen, which runs it after it has shown what was bought.</param>
    public IEnumerator DoAPI_SHOP_PURCHASE(int iShopID, Callback? OnFinish)
    {
        if (iShopID < 1)
            yield break;
        if (KQ_ShopMGR.a_inst.GetShopData(iShopID) is not { } vGoods || GetCharacterDB() is not { } vHero)
            yield break;

        bool isItem = vGoods.a_eGoodsType == KQ_ShopGoodsType.item;
        if (isItem && vHero.IsFullInventory(vGoods.a_iCount))
        {
            PopupFullInventory(vGoods.a_iCount);
            yield break;
        }

        m_vBoughtGoods = vGoods;
        var onBought = CreateEventDelegate(this, nameof(OnAPIUpdateComplete), STEP.API_SHOP_PURCHASE, OnFinish);
        yield return APIUpdate(
            STEP.API_SHOP_PURCHASE,
            onBought,
            m_strGameDB,
            Device.Current.Id,
            m_lSerialNO,
            vHero.a_lSerialNO,
            vHero.a_vClassData?.a_iClassCode ?? 0,
            iShopID
        );
    }

    public void OnAPI_SHOP_PURCHASE(JsonNode? vRESULT, bool bERROR, string? strERROR) =>
        Reply(vRESULT, bERROR)
            .OnErrorBriefly(NotEnoughFame, "text_key_ui_honorpoint_shortage")
            .OnError(PriceHasChanged, ShowPriceChange)
            .RetryOnOtherErrors()
            .Apply(ApplyPurchase);

    /// <summary>Reads everything that the shop sells. Offers to retry if the reply is not valid.</summary>
    public void OnAPI_LOAD_SHOP(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var vShop = KQ_ShopMGR.a_inst;
        if (!IsValidReply(vRESULT, bERROR) || GetResultCode(vRESULT) != 0 || !vShop.LoadShopData(vRESULT["table1"]))
        {
            RetryLOAD(ConnectError, STEP.API_LOAD_SHOP);
            return;
        }

        var vEarlierPurchases = vRESULT.Rows("table2");
        var vRandomAmounts = vRESULT.Rows("table3");
        var vDailyDungeonPrices = vRESULT.Rows("table4");
        var vTabs = vRESULT["table5"];
        vShop.LoadShopInst(vEarlierPurchases);
        vShop.LoadShopGambleData(vRandomAmounts);
        vShop.LoadShopDayliInsertCost(vDailyDungeonPrices);
        vShop.LoadShopTabData(vTabs);
        m_eSTEP = STEP.Completed;
    }

    /// <summary>Tells the player that a price has changed, and loads the new prices.</summary>
    private void ShowPriceChange()
    {
        ShowMessage("text_key_shop_price_risen");
        if ((CurrentScreen as KQ_ShopUI).OrNull() is { } vShopScreen)
            vShopScreen.ReloadPricesSoon();
        else
            Start(LoadShopDataFromAPI(vWaitUI: null));
    }

    /// <summary>Adds what the player has bought to the account, and counts the purchase for missions.</summary>
    private void ApplyPurchase(JsonNode vReply)
    {
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        var vShop = KQ_ShopMGR.a_inst;
        vShop.LoadShopInst(vReply.Rows("table2"));

        // Clear what the last reward of a mission may have left here. The popup that opens next could show it.
        vShop.a_vRandResourceItem.Clear();
        var vItemSerials = vShop.a_vPurchaseGearGUID;
        vItemSerials.Clear();
        vItemSerials.AddRange(AddBoughtItems(vReply["table3"]));

        // The shop sells gear only as random draws.
        if (m_vBoughtGoods?.a_eTabType == KQ_ShopTabType.gear)
            CountDrawnItems(vItemSerials.Count, isPaidWithOdin: m_vBoughtGoods.a_ePriceType == KQ_ShopPriceType.odin);

        // One item of a large draw has a guaranteed grade. The player turns its card last.
        ShowGuaranteedGradeLast(vItemSerials);

        // Packages are sent by mail. A hint at the mail button says so, as for the mail that a new level brings.
        if (vReply.Rows("table4") is [var vMail, ..])
            a_iLevelupMail = KQ_JSONCtrl.GetINT(vMail, "Levelup Mail");
    }

    /// <summary>Adds items to the inventory, and returns their serial numbers.</summary>
    private IEnumerable<long> AddBoughtItems(JsonNode? vItems)
    {
        bool isAdded = vItems is { Count: > 0 } && AddNewItems(vItems);
        return isAdded ? vItems!.Select(vRow => KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY)) : [];
    }

    /// <summary>Counts randomly drawn items for missions. Some missions count only those that cost odin.</summary>
    private static void CountDrawnItems(int iCount, bool isPaidWithOdin)
    {
        KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.gacha_try, iCount);
        if (isPaidWithOdin)
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.gacha_cash, iCount);
    }

    /// <summary>
    /// In a large draw, the first item has the guaranteed grade. This lets it change places with the last one, so that
    /// the player turns its card last.
    /// </summary>
    private static void ShowGuaranteedGradeLast(List<long> vSerials)
    {
        if (vSerials.Count < LargeDrawCount)
            return;

        long lGuaranteed = vSerials[0];
        vSerials[0] = vSerials[LargeDrawCount - 1];
        vSerials[LargeDrawCount - 1] = lGuaranteed;
    }
}
