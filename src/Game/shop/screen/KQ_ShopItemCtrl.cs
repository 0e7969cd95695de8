namespace Orvane.Game;

/// <summary>One entry of the catalogue, as a card or as the page of a package.</summary>
public class KQ_ShopItemCtrl : KQ_SimpleComp, ILiveView
{
    [TextKey]
    private const string CompleteKey = "text_key_shop_purchase_complete";

    [TextKey]
    private const string FreeKey = "text_key_shop_free_purchase";

    [TextKey]
    private const string FreeNowKey = "text_key_shop_free_purchase_enable";

    [TextKey]
    private const string PurchaseKey = "text_key_ui_purchase";

    public Label? m_vNameLabel;
    public Label? m_vContentsLabel;
    public Sprite? m_vIcon;

    /// <summary>
    /// The copies of the icon that fan out behind it, for a draw of many and for the larger packs of boosts.
    /// </summary>
    public Sprite[] m_vCardSet = [];

    /// <summary>The poster of a package.</summary>
    public Sprite? m_vPicture;

    /// <summary>The rows that say what a package holds.</summary>
    public ShopLine[] m_vParts = [];

    /// <summary>Holds price and currency.</summary>
    public SceneObject? m_vPriceSet;

    public Label? m_vPrice;
    public Sprite? m_vPriceIcon;

    /// <summary>Shown in place of the price while the entry is free or has to be waited for.</summary>
    public SceneObject? m_vMessageSet;

    public Label? m_vMessage;
    public LocalizedLabel? m_vFree;

    /// <summary>The plate of the price, which greys out while the entry has to be waited for.</summary>
    public Sprite? m_vFoot;

    /// <summary>How many are left, or for how many days a package still runs.</summary>
    public Label? m_vLimitLabel;

    public Label? m_vPlusConsumerLabel;
    public Label? m_vEventBonusLabel;
    public Label? m_vEventFinalLabel;
    public Colour m_vEventLabelColor = Colour.White;

    private Offer? m_eShown;

    private enum Offer
    {
        Priced,
        Free,
        Waiting,
        Locked,
    }

    /// <summary>The entry that is being bought. The selectors set it too.</summary>
    public static int m_iClickedShopID
    {
        get => Client.State<Clicked>().m_iShopID;
        set => Client.State<Clicked>().m_iShopID = value;
    }

    /// <summary>False when the entry last tapped is a draw of gear that costs odin.</summary>
    public static bool a_bFreeTry
    {
        get => Client.State<Clicked>().m_bFreeTry;
        set => Client.State<Clicked>().m_bFreeTry = value;
    }

    public KQ_ShopBase? a_vShopItem { get; private set; }

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    private KQ_ShopData Goods => a_vShopItem!.a_vShopData;

    private bool IsOnSale => Goods.a_eEventCode.HasFlag(KQ_ShopEventFlag.sale_event);

    /// <summary>Null while the player can pay. Prices in keys are left to the service.</summary>
    private string? ShortageKey =>
        Goods.a_ePriceType switch
        {
            KQ_ShopPriceType.gold when Account.a_lGold < Goods.a_iPriceValue => "text_key_ui_gold_shortage",
            KQ_ShopPriceType.odin when Account.a_lOdin < Goods.a_iPriceValue => "text_key_ui_odin_shortage",
            KQ_ShopPriceType.friendshippoint when Account.a_iFriendshipPoint < Goods.a_iPriceValue =>
                "text_key_ui_friendshippoint_shortage",
            KQ_ShopPriceType.honorpoint when Account.a_lFame < Goods.a_iPriceValue => "text_key_ui_honorpoint_shortage",
            _ => null,
        };

    private int DaysLeft => Goods.a_iGroupID >= 1 ? a_vShopItem!.a_iDailyBuyCount : 0;

    public void ResetITEM(KQ_ShopBase? vItem)
    {
        if (vItem == null)
            return;

        (a_vShopItem, m_eShown) = (vItem, null);
        ResetName();
        ResetValue();
        ResetIcon();
        ResetPrice();
        ResetParts();
        ResetMessage();
    }

    public void ResetName()
    {
        ResetFormatKEY(m_vNameLabel, Goods.a_strName, Goods.a_iCount);
        ResetEventBonus();
        Write(m_vContentsLabel, Goods.a_strContents != "", Goods.a_strContents, Goods.a_iBonusCount);
    }

    public void ResetEventBonus()
    {
        var bLimited = Goods.a_eEventCode.HasFlag(KQ_ShopEventFlag.limited_time_event);
        Write(
            m_vEventFinalLabel,
            bLimited,
            "text_key_ui_format_val",
            bLimited ? Localization.Get(Goods.a_strEventContentKey) : ""
        );
        Write(m_vEventBonusLabel, IsOnSale, "text_key_ui_shop_event_sale_format", Goods.a_fSaleRate);
        m_vEventBonusLabel.OrNull()?.Colour = m_vEventLabelColor;
    }

    public void ResetValue()
    {
        var fShare = Goods.a_eTabType == KQ_ShopTabType.jewel ? Shop.GetPlusConsumer()?.a_fBuffValue ?? 0 : 0;
        Write(m_vPlusConsumerLabel, fShare > 0, "text_key_ui_plus_club_bonus_format", Goods.a_iCount * fShare / 100);
    }

    public void ResetIcon()
    {
        var bStack = Goods.a_eGoodsType switch
        {
            KQ_ShopGoodsType.item => Goods.a_iCount > 1,
            >= KQ_ShopGoodsType.supp_boost and <= KQ_ShopGoodsType.item_boost or KQ_ShopGoodsType.UpgradeStone_bundle =>
                Goods.a_iBonusCount > 0,
            _ => false,
        };
        m_vIcon.OrNull()?.SpriteName = Goods.a_strIcon;
        m_vPicture.OrNull()?.SpriteName = Goods.a_strSubIcon;
        foreach (var vCopy in m_vCardSet)
        {
            vCopy.SpriteName = Goods.a_strIcon;
            vCopy.Owner.SetActive(bStack);
        }
    }

    public void ResetPrice()
    {
        m_vPriceIcon.OrNull()?.SpriteName = Goods.a_strPriceIcon;
        m_vPrice.OrNull()?.Text = $" {InsertComma(FieldText.Format(Goods.a_iPriceValue))}";
        m_vPrice
            .OrNull()
            ?.Colour =
                ShortageKey != null ? Theme.Colours["danger"]
                : IsOnSale ? m_vEventLabelColor
                : Theme.Colours["text1"];
    }

    public void AddShownValues(ref StateHash hash) => hash.Add(a_vShopItem != null && ShortageKey != null);

    /// <summary>
    /// Whether the price can be paid changes with the purse, which a letter fills as well as a purchase empties it.
    /// </summary>
    public void Redraw() => ResetITEM(a_vShopItem);

    /// <summary>For every frame: it writes only when the entry has become free, or can be bought again.</summary>
    public void ResetMessage()
    {
        if (a_vShopItem is not { a_dtEnableBuyTime: var dtEnable })
            return;

        var eOffer =
            dtEnable == DateTime.MaxValue ? Offer.Locked
            : dtEnable > Account.GetServerDateNow() ? Offer.Waiting
            : Goods.a_ePriceType == KQ_ShopPriceType.none ? Offer.Free
            : Offer.Priced;
        if (eOffer == m_eShown)
            return;

        m_eShown = eOffer;
        m_vPriceSet.OrNull()?.SetActive(eOffer == Offer.Priced);
        m_vMessageSet.OrNull()?.SetActive(eOffer is Offer.Free or Offer.Waiting);
        m_vFoot
            .OrNull()
            ?.SpriteName =
                eOffer == Offer.Free ? "btn_primary"
                : eOffer == Offer.Priced ? "btn_secondary"
                : "btn_secondary_disabled";
        m_vFree.OrNull()?.Owner.Get<Label>()?.Colour = Theme.Colours[eOffer == Offer.Free ? "accentInk" : "text3"];
        ResetLocalizeKEY(m_vFree, eOffer == Offer.Free ? FreeKey : CompleteKey);
        ResetLimit(eOffer == Offer.Priced);

        // What costs nothing is what Enter takes, like any other amber button.
        Owner.Get<Button>().OrNull()?.Shortcut = eOffer == Offer.Free ? Key.Enter : Key.None;

        var vCountdown = m_vMessage.OrNull()?.Owner.Get<CountdownLabel>();
        vCountdown?.Stop();
        if (eOffer == Offer.Waiting)
            vCountdown?.RunUntil(dtEnable);
        else
            ResetFormatKEY(m_vMessage, FreeNowKey);
    }

    public void OnItemClick(SceneObject? vOBJ)
    {
        if (
            vOBJ.OrNull()?.Get<KQ_ShopItemCtrl>().OrNull() is { a_vShopItem: not null } vTapped
            && KQ_UIBase.a_vCurrentUI.OrNull() is { } vScreen
        )
        {
            vTapped.Ask(vScreen);
        }
    }

    [Harmless]
    public void OnPopupGoShop()
    {
        if (Shop.a_eShopCallTabType == KQ_ShopTabType.count)
            return;

        // Loading the shop over itself would make it its own way back.
        if (KQ_UIBase.a_vCurrentUI.OrNull() is KQ_ShopUI vShop)
            vShop.OpenAskedTab();
        else
            KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneShop);
    }

    public void OnAPIShopPurchase() => Start(Account.DoAPI_SHOP_PURCHASE(m_iClickedShopID, null));

    /// <summary>Names the goods and what they cost.</summary>
    public static string Question(KQ_ShopData vGoods)
    {
        var strPriceKEY = vGoods.a_ePriceType switch
        {
            KQ_ShopPriceType.gold => "text_key_shop_ask_gold",
            KQ_ShopPriceType.odin => "text_key_shop_ask_odin",
            KQ_ShopPriceType.friendshippoint => "text_key_shop_ask_friendship",
            KQ_ShopPriceType.honorpoint => "text_key_shop_ask_fame",
            KQ_ShopPriceType.none => "text_key_shop_ask_free",
            _ => "text_key_shop_purchase_check",
        };
        return TextFormatter.QuestionAbout(
            Localization.Format(vGoods.a_strName, vGoods.a_iCount),
            Localization.Format(strPriceKEY, vGoods.a_iPriceValue)
        );
    }

    private static void Tell(KQ_UIBase vScreen, string strText) => vScreen.ShowBriefMessage(strText);

    private void Ask(KQ_UIBase vScreen)
    {
        m_iClickedShopID = Goods.a_iID;
        a_bFreeTry = Goods is not { a_eTabType: KQ_ShopTabType.gear, a_ePriceType: KQ_ShopPriceType.odin };
        if (a_vShopItem!.a_dtEnableBuyTime > Account.GetServerDateNow())
            return;

        // What is running needs no odin, so that is said before any shortage.
        if (DaysLeft >= 1)
        {
            Tell(vScreen, Localization.Format("text_key_daily_package_remain", DaysLeft));
        }
        else if (ShortageKey is { } strShortage)
        {
            TellShortage(vScreen, strShortage);
        }
        else if (Goods.a_eGoodsType == KQ_ShopGoodsType.UpgradeStone_bundle)
        {
            vScreen.OpenUpgradeStoneSelector(Goods.a_iID, null);
        }
        else if (Goods.a_eGoodsType == KQ_ShopGoodsType.tribute_choice)
        {
            vScreen.OpenAncientTributeSelector(Goods.a_iID);
        }
        else
        {
            var bFree = Goods.a_ePriceType == KQ_ShopPriceType.none;
            vScreen.AskToConfirm(
                Question(Goods),
                CreateEventDelegate(this, nameof(OnAPIShopPurchase)),
                bFree ? "text_key_ui_defore_accept" : PurchaseKey,
                KQ_Constant.m_strCancelBT
            );
        }
    }

    private void TellShortage(KQ_UIBase vScreen, string strKEY)
    {
        var bOdin = Goods.a_ePriceType == KQ_ShopPriceType.odin;
        Shop.a_eShopCallTabType = bOdin ? KQ_ShopTabType.jewel : KQ_ShopTabType.count;
        if (!bOdin)
        {
            Tell(vScreen, Localization.Get(strKEY));
            return;
        }

        vScreen.AskToConfirm(
            Localization.Get(strKEY),
            CreateEventDelegate(this, nameof(OnPopupGoShop)),
            PurchaseKey,
            KQ_Constant.m_strCancelBT,
            onNo: CreateEventDelegate(this, nameof(ForgetTab))
        );
    }

    private void ForgetTab() => Shop.a_eShopCallTabType = KQ_ShopTabType.count;

    private void ResetLimit(bool bPriced)
    {
        // A time that has passed was the turnover at which the count fell.
        var iLeft =
            Goods.a_iDailyLimit
            - (a_vShopItem!.a_dtEnableBuyTime == DateTime.MinValue ? a_vShopItem.a_iDailyBuyCount : 0);
        if (DaysLeft >= 1)
            Write(m_vLimitLabel, true, "text_key_shop_days_left", DaysLeft);
        else if (Goods.a_bOnlyOnece)
            Write(m_vLimitLabel, true, "text_key_shop_once");
        else
            Write(m_vLimitLabel, bPriced && Goods.a_iDailyLimit > 0, "text_key_shop_left", iLeft, Goods.a_iDailyLimit);
    }

    private void ResetParts()
    {
        if (m_vParts.Length == 0)
            return;

        var vParts = Shop.a_dicShop[Goods.a_eTabType]
            .Select(vOne => vOne.a_vShopData)
            .Where(vOne => vOne.a_iUseClientGroup == Goods.a_iID)
            .ToList();
        foreach (var (iPlace, vLine) in m_vParts.Index())
        {
            vLine.Owner.SetActive(iPlace < vParts.Count);
            if (vParts.ElementAtOrDefault(iPlace) is not { } vPart)
                continue;

            var strWhen =
                vPart.a_iRank > 0 ? Localization.Format("text_key_shop_at_level", vPart.a_iRank)
                : vPart.a_iGroupID > 0 ? Localization.Get("text_key_shop_every_day")
                : "";
            vLine.Show(vPart.a_strIcon, Localization.Format(vPart.a_strName, vPart.a_iCount), strWhen);
        }
    }

    private void Write(Label? vLabel, bool bShown, string strKEY, params object?[] vPARAMs)
    {
        vLabel.OrNull()?.Owner.SetActive(bShown);
        if (bShown)
            ResetFormatKEY(vLabel, strKEY, vPARAMs);
    }

    private sealed class Clicked
    {
        public int m_iShopID;
        public bool m_bFreeTry = true;
    }
}
