namespace Orvane.Game;

/// <summary>Shows an entry of the shop: as a card in the list, or as a page for a package.</summary>
public class KQ_ShopItemCtrl : KQ_SimpleComp, ILiveView
{
    [TextKey]
    private const string ClaimedKey = "text_key_shop_purchase_complete";

    [TextKey]
    private const string FreeKey = "text_key_shop_free_purchase";

    [TextKey]
    private const string FreeNowKey = "text_key_shop_free_purchase_enable";

    [TextKey]
    private const string PurchaseKey = "text_key_ui_purchase";

    public Label? m_vNameLabel;
    public Label? m_vContentsLabel;
    public Sprite? m_vIcon;

    /// <summary>Copies of the icon behind it. They show that the player gets several items, or a larger pack.</summary>
    public Sprite[] m_vCardSet = [];

    /// <summary>The large picture of a package.</summary>
    public Sprite? m_vPicture;

    /// <summary>Rows that list what a package contains.</summary>
    public ShopLine[] m_vParts = [];

    /// <summary>Parent of the price and its icon.</summary>
    public SceneObject? m_vPriceSet;

    public Label? m_vPrice;
    public Sprite? m_vPriceIcon;

    /// <summary>Shown instead of the price if the entry is free, or if the player has to wait for it.</summary>
    public SceneObject? m_vMessageSet;

    /// <summary>A countdown until the player can get the entry again, or a text that they can get it now.</summary>
    public Label? m_vMessage;

    /// <summary>The word "Free" or "Claimed".</summary>
    public LocalizedLabel? m_vFree;

    /// <summary>
    /// Background of the price. It looks like a button, which is disabled while the player has to wait.
    /// </summary>
    public Sprite? m_vFoot;

    /// <summary>How often the player can still buy the entry, or for how many days a package is still active.</summary>
    public Label? m_vLimitLabel;

    /// <summary>The additional odin for members of the Plus Club.</summary>
    public Label? m_vPlusConsumerLabel;

    /// <summary>The discount of a sale.</summary>
    public Label? m_vEventBonusLabel;

    /// <summary>The name of a limited offer.</summary>
    public Label? m_vEventFinalLabel;
    public Colour m_vEventLabelColor = Colour.White;

    /// <summary>The state that the card shows, or null if it must be shown again.</summary>
    private PurchaseState? m_eShownState;

    private enum PurchaseState
    {
        /// <summary>The player can buy the entry for its price.</summary>
        Priced,

        /// <summary>The player can get the entry for free now.</summary>
        Free,

        /// <summary>The player can get the entry again later.</summary>
        Waiting,

        /// <summary>The player cannot buy the entry again.</summary>
        Locked,
    }

    /// <summary>
    /// Id of the entry that the player is buying. The popups in which players select what a bundle contains also set
    /// it.
    /// </summary>
    public static int m_iClickedShopID
    {
        get => Client.State<Clicked>().m_iShopID;
        set => Client.State<Clicked>().m_iShopID = value;
    }

    /// <summary>False if the entry that the player has clicked last is a draw of items for odin.</summary>
    public static bool a_bFreeTry
    {
        get => Client.State<Clicked>().m_bFreeTry;
        set => Client.State<Clicked>().m_bFreeTry = value;
    }

    public KQ_ShopBase? a_vShopItem { get; private set; }

    /// <summary>True if the player can get the entry for free now.</summary>
    public bool IsFree => m_eShownState == PurchaseState.Free;

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    private KQ_ShopData Goods => a_vShopItem!.a_vShopData;

    private bool IsOnSale => Goods.a_eEventCode.HasFlag(KQ_ShopEventFlag.sale_event);

    /// <summary>
    /// Text key of what the player has not enough of, or null if they can pay. Prices in dungeon keys are checked only
    /// by the service.
    /// </summary>
    private string? ShortageTextKey =>
        Goods.a_ePriceType switch
        {
            KQ_ShopPriceType.gold when Account.a_lGold < Goods.a_iPriceValue => "text_key_ui_gold_shortage",
            KQ_ShopPriceType.odin when Account.a_lOdin < Goods.a_iPriceValue => "text_key_ui_odin_shortage",
            KQ_ShopPriceType.friendshippoint when Account.a_iFriendshipPoint < Goods.a_iPriceValue =>
                "text_key_ui_friendshippoint_shortage",
            KQ_ShopPriceType.honorpoint when Account.a_lFame < Goods.a_iPriceValue => "text_key_ui_honorpoint_shortage",
            _ => null,
        };

    /// <summary>Number of days for which a package is still active. 0 for other entries.</summary>
    private int PackageDaysLeft => Goods.a_iGroupID >= 1 ? a_vShopItem!.a_iDailyBuyCount : 0;

    /// <summary>
    /// Number of purchases that count for the limit of an entry that can be bought now. Players who reach the limit get
    /// a time until which they have to wait. After it, the old purchases no longer count.
    /// </summary>
    private int PurchasesInPeriod
    {
        get
        {
            bool hasWaited = a_vShopItem!.a_dtEnableBuyTime != DateTime.MinValue;
            return hasWaited ? 0 : a_vShopItem.a_iDailyBuyCount;
        }
    }

    /// <summary>Shows an entry. Null leaves the card as it is.</summary>
    public void ResetITEM(KQ_ShopBase? vItem)
    {
        if (vItem == null)
            return;

        a_vShopItem = vItem;

        // Lets ResetMessage update the card even if the state is the same as before.
        m_eShownState = null;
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
        ShowText(m_vContentsLabel, Goods.a_strContents != "", Goods.a_strContents, Goods.a_iBonusCount);
    }

    /// <summary>Shows whether the entry is a limited offer, and its discount during a sale.</summary>
    public void ResetEventBonus()
    {
        bool isLimited = Goods.a_eEventCode.HasFlag(KQ_ShopEventFlag.limited_time_event);
        string strEventName = isLimited ? Localization.Get(Goods.a_strEventContentKey) : "";
        ShowText(m_vEventFinalLabel, isLimited, "text_key_ui_format_val", strEventName);
        ShowText(m_vEventBonusLabel, IsOnSale, "text_key_ui_shop_event_sale_format", Goods.a_fSaleRate);
        m_vEventBonusLabel.OrNull()?.Colour = m_vEventLabelColor;
    }

    /// <summary>On the odin tab, shows how much more odin a member of the Plus Club gets.</summary>
    public void ResetValue()
    {
        bool isOdin = Goods.a_eTabType == KQ_ShopTabType.jewel;
        float fBonusPercent = isOdin ? Shop.GetPlusConsumer()?.a_fBuffValue ?? 0 : 0;
        ShowText(
            m_vPlusConsumerLabel,
            fBonusPercent > 0,
            "text_key_ui_plus_club_bonus_format",
            Goods.a_iCount * fBonusPercent / 100
        );
    }

    public void ResetIcon()
    {
        m_vIcon.OrNull()?.SpriteName = Goods.a_strIcon;
        m_vPicture.OrNull()?.SpriteName = Goods.a_strSubIcon;

        bool isStack = IsShownAsStack(Goods);
        foreach (var vCopy in m_vCardSet)
        {
            vCopy.SpriteName = Goods.a_strIcon;
            vCopy.Owner.SetActive(isStack);
        }
    }

    /// <summary>Shows the price: in red if the player cannot pay it, and in another colour during a sale.</summary>
    public void ResetPrice()
    {
        m_vPriceIcon.OrNull()?.SpriteName = Goods.a_strPriceIcon;
        if (!m_vPrice.Exists())
            return;

        m_vPrice.Text = $" {InsertComma(FieldText.Format(Goods.a_iPriceValue))}";
        if (ShortageTextKey != null)
            m_vPrice.Colour = Theme.Colours["danger"];
        else
            m_vPrice.Colour = IsOnSale ? m_vEventLabelColor : Theme.Colours["text1"];
    }

    /// <summary>The card is shown again when the player can pay the price, or no longer can.</summary>
    public void AddShownValues(ref StateHash hash) => hash.Add(a_vShopItem != null && ShortageTextKey != null);

    public void Redraw() => ResetITEM(a_vShopItem);

    /// <summary>
    /// Shows whether the player can buy the entry now. Runs in every frame, but changes something only if the answer is
    /// new.
    /// </summary>
    public void ResetMessage()
    {
        if (a_vShopItem == null)
            return;

        var eState = GetPurchaseState(a_vShopItem);
        if (eState == m_eShownState)
            return;

        m_eShownState = eState;
        bool isPriced = eState == PurchaseState.Priced;
        m_vPriceSet.OrNull()?.SetActive(isPriced);
        m_vFoot.OrNull()?.SpriteName = GetButtonSprite(eState);
        ResetLimit(isPriced);
        bool isFree = eState == PurchaseState.Free;
        ShowMessageInsteadOfPrice(isFree, isWaiting: eState == PurchaseState.Waiting);

        // A free entry looks like a default button, so Enter must click it.
        Owner.Get<Button>().OrNull()?.Shortcut = isFree ? Key.Enter : Key.None;
    }

    /// <summary>
    /// Shows that the entry is free, or when the player can get it again. Otherwise hides this message.
    /// </summary>
    private void ShowMessageInsteadOfPrice(bool isFree, bool isWaiting)
    {
        bool isShown = isFree || isWaiting;
        m_vMessageSet.OrNull()?.SetActive(isShown);
        var vCountdown = m_vMessage.OrNull()?.Owner.Get<CountdownLabel>();
        vCountdown?.Stop();
        if (!isShown)
            return;

        // The first line says "Free" or "Claimed".
        m_vFree.OrNull()?.Owner.Get<Label>()?.Colour = Theme.Colours[isFree ? "accentInk" : "text3"];
        ResetLocalizeKEY(m_vFree, isFree ? FreeKey : ClaimedKey);

        // The second line counts down, or says that the player can get the entry now.
        if (isWaiting)
            vCountdown?.RunUntil(a_vShopItem!.a_dtEnableBuyTime);
        else
            ResetFormatKEY(m_vMessage, FreeNowKey);
    }

    /// <summary>Called by a click on a card. Asks whether to buy its entry.</summary>
    public void OnItemClick(SceneObject? vOBJ)
    {
        var vClicked = vOBJ.OrNull()?.Get<KQ_ShopItemCtrl>().OrNull();
        if (vClicked?.a_vShopItem != null && KQ_UIBase.a_vCurrentUI.OrNull() is { } vScreen)
            vClicked.TryToBuy(vScreen);
    }

    /// <summary>
    /// Called when the player agrees to buy what they have not enough of. Opens the tab that sells it.
    /// </summary>
    public void OnPopupGoShop()
    {
        if (Shop.a_eShopCallTabType == KQ_ShopTabType.count)
            return;

        // If the shop is open, loading it again would make the "Back" button lead from the shop to the shop.
        if (KQ_UIBase.a_vCurrentUI.OrNull() is KQ_ShopUI vShop)
            vShop.OpenRequestedTab();
        else
            KQ_ResMGR.a_inst.LoadScene(KQ_Constant.m_strSceneShop);
    }

    public void OnAPIShopPurchase() => Start(Account.DoAPI_SHOP_PURCHASE(m_iClickedShopID, OnFinish: null));

    private static PurchaseState GetPurchaseState(KQ_ShopBase vItem)
    {
        if (vItem.a_dtEnableBuyTime == DateTime.MaxValue)
            return PurchaseState.Locked;
        if (vItem.a_dtEnableBuyTime > Account.GetServerDateNow())
            return PurchaseState.Waiting;

        bool isFree = vItem.a_vShopData.a_ePriceType == KQ_ShopPriceType.none;
        return isFree ? PurchaseState.Free : PurchaseState.Priced;
    }

    private static string GetButtonSprite(PurchaseState eState) =>
        eState switch
        {
            PurchaseState.Free => "btn_primary",
            PurchaseState.Priced => "btn_secondary",
            _ => "btn_secondary_disabled",
        };

    /// <summary>Returns true for draws of several items, and for larger packs of boosts and upgrade stones.</summary>
    private static bool IsShownAsStack(KQ_ShopData vGoods)
    {
        if (vGoods.a_eGoodsType == KQ_ShopGoodsType.item)
            return vGoods.a_iCount > 1;

        bool isBoost = vGoods.a_eGoodsType is >= KQ_ShopGoodsType.supp_boost and <= KQ_ShopGoodsType.item_boost;
        bool isStoneBundle = vGoods.a_eGoodsType == KQ_ShopGoodsType.UpgradeStone_bundle;
        return (isBoost || isStoneBundle) && vGoods.a_iBonusCount > 0;
    }

    /// <summary>Remembers what the player is buying, for the calls and popups that follow.</summary>
    private void NoteEntryForLaterSteps()
    {
        bool isDrawForOdin = Goods is { a_eTabType: KQ_ShopTabType.gear, a_ePriceType: KQ_ShopPriceType.odin };
        m_iClickedShopID = Goods.a_iID;
        a_bFreeTry = !isDrawForOdin;
    }

    /// <summary>
    /// Continues the purchase of the entry if the player can buy it now. Otherwise tells them what prevents it.
    /// </summary>
    private void TryToBuy(KQ_UIBase vScreen)
    {
        NoteEntryForLaterSteps();

        // The card itself already says that the entry can't be bought now.
        bool isWaiting = a_vShopItem!.a_dtEnableBuyTime > Account.GetServerDateNow();
        if (isWaiting)
            return;

        if (ShortageTextKey != null)
        {
            ShowShortage(vScreen, ShortageTextKey);
            return;
        }

        if (PackageDaysLeft >= 1)
        {
            vScreen.ShowBriefMessage(Localization.Format("text_key_daily_package_remain", PackageDaysLeft));
            return;
        }

        ChooseOrConfirm(vScreen);
    }

    /// <summary>
    /// Asks whether to buy the entry. For a bundle, opens the popup in which the player selects what they get.
    /// </summary>
    private void ChooseOrConfirm(KQ_UIBase vScreen)
    {
        if (Goods.a_eGoodsType == KQ_ShopGoodsType.UpgradeStone_bundle)
        {
            vScreen.OpenUpgradeStoneSelector(Goods.a_iID, vMission: null);
            return;
        }

        if (Goods.a_eGoodsType == KQ_ShopGoodsType.tribute_choice)
        {
            vScreen.OpenAncientTributeSelector(Goods.a_iID);
            return;
        }

        vScreen.AskToConfirm(
            Localization.Get("text_key_shop_purchase_check"),
            CreateEventDelegate(this, nameof(OnAPIShopPurchase)),
            PurchaseKey,
            KQ_Constant.m_strCancelBT
        );
    }

    /// <summary>
    /// Tells the player what they have not enough of. If it is odin, offers to open the tab of the shop that sells it.
    /// </summary>
    private void ShowShortage(KQ_UIBase vScreen, string strKEY)
    {
        if (Goods.a_ePriceType != KQ_ShopPriceType.odin)
        {
            // An earlier message may have requested a tab that the player has not opened. Without this, the shop would
            // open it the next time.
            ForgetRequestedTab();
            vScreen.ShowBriefMessage(Localization.Get(strKEY));
            return;
        }

        Shop.a_eShopCallTabType = KQ_ShopTabType.jewel;
        vScreen.AskToConfirm(
            Localization.Get(strKEY),
            CreateEventDelegate(this, nameof(OnPopupGoShop)),
            PurchaseKey,
            KQ_Constant.m_strCancelBT,
            onNo: CreateEventDelegate(this, nameof(ForgetRequestedTab))
        );
    }

    private void ForgetRequestedTab() => Shop.a_eShopCallTabType = KQ_ShopTabType.count;

    /// <summary>
    /// Shows how often the player can still buy the entry, or for how many days a package is still active.
    /// </summary>
    /// <param name="bPriced">True if the entry has a price and can be bought now.</param>
    private void ResetLimit(bool bPriced)
    {
        if (PackageDaysLeft >= 1)
        {
            ShowText(m_vLimitLabel, bShown: true, "text_key_shop_days_left", PackageDaysLeft);
            return;
        }

        if (Goods.a_bOnlyOnece)
        {
            ShowText(m_vLimitLabel, bShown: true, "text_key_shop_once");
            return;
        }

        bool hasLimit = bPriced && Goods.a_iDailyLimit > 0;
        int iLeft = Goods.a_iDailyLimit - PurchasesInPeriod;
        ShowText(m_vLimitLabel, hasLimit, "text_key_shop_left", iLeft, Goods.a_iDailyLimit);
    }

    /// <summary>Lists what a package contains.</summary>
    private void ResetParts()
    {
        if (m_vParts.Length == 0)
            return;

        // The parts are entries of their own, which refer to the package.
        var vParts = Shop.a_dicShop[Goods.a_eTabType]
            .Select(vEntry => vEntry.a_vShopData)
            .Where(vPart => vPart.a_iUseClientGroup == Goods.a_iID)
            .ToList();
        foreach (var (i, vRow) in m_vParts.Index())
        {
            bool isUsed = i < vParts.Count;
            vRow.Owner.SetActive(isUsed);
            if (!isUsed)
                continue;

            string strName = Localization.Format(vParts[i].a_strName, vParts[i].a_iCount);
            vRow.Show(vParts[i].a_strIcon, strName, GetDeliveryText(vParts[i]));
        }
    }

    /// <summary>
    /// Returns when the player gets a part of a package: at a level or every day. Empty if they get it at once.
    /// </summary>
    private static string GetDeliveryText(KQ_ShopData vPart)
    {
        if (vPart.a_iRank > 0)
            return Localization.Format("text_key_shop_at_level", vPart.a_iRank);

        return vPart.a_iGroupID > 0 ? Localization.Get("text_key_shop_every_day") : "";
    }

    /// <summary>Shows a text in a label, or hides the label.</summary>
    private void ShowText(Label? vLabel, bool bShown, string strKEY, params object?[] vPARAMs)
    {
        vLabel.OrNull()?.Owner.SetActive(bShown);
        if (bShown)
            ResetFormatKEY(vLabel, strKEY, vPARAMs);
    }

    /// <summary>Values of the static properties. Each client has its own.</summary>
    private sealed class Clicked
    {
        public int m_iShopID;
        public bool m_bFreeTry = true;
    }
}
