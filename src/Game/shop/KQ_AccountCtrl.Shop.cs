namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    private const int ShopFameShort = -20;
    private const int ShopPriceRisen = -21;
    private const int CardsOfLargeDraw = 10;

    private KQ_ShopData? m_vOrdered;

    public IEnumerator DoAPI_SHOP_PURCHASE(int iShopID, Callback? OnFinish)
    {
        if (
            iShopID < 1
            || KQ_ShopMGR.a_inst.GetShopData(iShopID) is not { } vGoods
            || GetCharacterDB() is not { } vHero
        )
        {
            yield break;
        }

        if (vGoods.a_eGoodsType == KQ_ShopGoodsType.item && vHero.IsFullInventory(vGoods.a_iCount))
        {
            PopupFullInventory(vGoods.a_iCount);
            yield break;
        }

        m_vOrdered = vGoods;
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
            .OnError(ShopFameShort, "text_key_ui_honorpoint_shortage")
            .OnError(ShopPriceRisen, TellPriceRisen)
            .RetryOnOtherErrors()
            .Apply(ReadPurchase);

    public void OnAPI_LOAD_SHOP(JsonNode? vRESULT, bool bERROR, string? strERROR)
    {
        var vShop = KQ_ShopMGR.a_inst;
        if (!IsValidReply(vRESULT, bERROR) || GetResultCode(vRESULT) != 0 || !vShop.LoadShopData(vRESULT["table1"]))
        {
            RetryLOAD(ConnectError, STEP.API_LOAD_SHOP);
            return;
        }

        vShop.LoadShopInst(vRESULT.Rows("table2"));
        vShop.LoadShopGambleData(vRESULT.Rows("table3"));
        vShop.LoadShopDayliInsertCost(vRESULT.Rows("table4"));
        vShop.LoadShopTabData(vRESULT["table5"]);
        m_eSTEP = STEP.Completed;
    }

    private void TellPriceRisen()
    {
        ShowMessage("text_key_shop_price_risen");
        if ((CurrentScreen as KQ_ShopUI).OrNull() is { } vShelves)
            vShelves.ForgetPrices();
        else
            Start(LoadShopDataFromAPI(null));
    }

    private void ReadPurchase(JsonNode vReply)
    {
        // Whatever it was paid with.
        MisclickGuard.NotePayment();
        var vShop = KQ_ShopMGR.a_inst;
        var vSerials = vShop.a_vPurchaseGearGUID;
        vSerials.Clear();
        vShop.a_vRandResourceItem.Clear();
        OnAPI_RESOURCE_UPDATE(vReply["table1"]);
        vShop.LoadShopInst(vReply.Rows("table2"));
        if (vReply["table3"] is { Count: > 0 } vItems && OnAPI_ITEM_ADD(vItems, false, null, STEP.API_BEGIN_UPDATE))
            vSerials.AddRange(vItems.Select(vRow => KQ_JSONCtrl.GetLONG(vRow, KQ_ItemBase.m_strGUIDKEY)));

        if (m_vOrdered?.a_eTabType == KQ_ShopTabType.gear)
        {
            KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.gacha_try, vSerials.Count);
            if (m_vOrdered.a_ePriceType == KQ_ShopPriceType.odin)
                KQ_MissionMGR.a_inst.AddMissionValue(KQ_MissionConditionType.gacha_cash, vSerials.Count);
        }

        // The promised piece comes first, and its card is turned last.
        if (vSerials.Count >= CardsOfLargeDraw)
            (vSerials[0], vSerials[CardsOfLargeDraw - 1]) = (vSerials[CardsOfLargeDraw - 1], vSerials[0]);

        if (vReply.Rows("table4") is [var vMail, ..])
            a_iLevelupMail = KQ_JSONCtrl.GetINT(vMail, "Levelup Mail");
    }
}
