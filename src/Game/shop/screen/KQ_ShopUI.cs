namespace Orvane.Game;

/// <summary>
/// The screen of the shop. Most tabs list their entries as cards, below a row of banners. Packages have a page each.
/// </summary>
public partial class KQ_ShopUI : KQ_UIBase
{
    private const float CardGap = 8;

    /// <summary>The largest number of cards that are shown without scrolling.</summary>
    private const int MaxVisibleCards = 8;

    private const float MaxCardWidth = 244;

    /// <summary>Each card flies in a little later than the one before it.</summary>
    private const float SecondsBetweenCards = 0.03f;

    /// <summary>Ways to get odin without buying it.</summary>
    private static readonly IReadOnlyList<(string Icon, string NameKey, string HelpKey)> OdinSources =
    [
        ("menu_mission", "text_key_shop_earn_missions", "text_key_shop_earn_missions_help"),
        ("content_kaya", "text_key_shop_earn_tower", "text_key_shop_earn_tower_help"),
        ("content_arena", "text_key_shop_earn_arena", "text_key_shop_earn_arena_help"),
        ("shop_gift", "text_key_shop_earn_gift", "text_key_shop_earn_gift_help"),
    ];

    /// <summary>
    /// Buttons of the tabs. The index is a <see cref="KQ_ShopTabType"/>, as in the next three arrays.
    /// </summary>
    public Button?[]? m_vTabList;

    /// <summary>Lines that mark the selected tab.</summary>
    public SceneObject?[]? m_vTabSelectList;

    /// <summary>Marks for tabs with special offers.</summary>
    public SceneObject?[]? m_vTabEffect;

    /// <summary>Marks for tabs on which the player can get something for free.</summary>
    public SceneObject?[]? m_vTabGift;

    /// <summary>Parent of the banners and the cards. It is hidden on the tab with the packages.</summary>
    [Needed]
    public SceneObject m_vBannersAndCards = null!;

    /// <summary>The scroll view with the cards.</summary>
    [Needed]
    public ScrollView m_vListPanel = null!;

    [Needed]
    public Grid m_vGrid = null!;

    /// <summary>A text for tabs without entries.</summary>
    [Needed]
    public SceneObject m_vEmpty = null!;

    [Needed]
    public PageStrip m_vBannerStrip = null!;

    [Needed]
    public PageStrip m_vPackageStrip = null!;

    /// <summary>Template of a banner.</summary>
    [Needed]
    public SceneObject m_vBanner = null!;

    /// <summary>Template of a package's page.</summary>
    [Needed]
    public SceneObject m_vPackage = null!;

    /// <summary>The list of ways to get odin. It follows the last card of the odin tab.</summary>
    [Needed]
    public Grid m_vFriendGrid = null!;

    public SceneObject? m_vPlusClubMark;
    public SceneObject? m_vPlusClubTabMark;
    public Label? m_vPlusClubTabTitle;

    /// <summary>The pages of the packages.</summary>
    private readonly List<KQ_ShopItemCtrl> m_vPackageSet = [];
    private KQ_ShopTabType m_eType = KQ_ShopTabType.package;

    /// <summary>The <see cref="KQ_ShopMGR.LoadCount"/> whose entries the screen shows.</summary>
    private int m_iShownLoad;

    /// <summary>
    /// The day on which the entries were loaded. They are loaded again after midnight, because sales, limits and
    /// packages end then.
    /// </summary>
    private DateTime m_dtLoadedDay;

    /// <summary>The cards of the selected tab.</summary>
    public List<KQ_ShopItemCtrl> a_vShopItemList { get; } = [];

    /// <summary>True as soon as the entries, banners and advertisements have been loaded.</summary>
    public bool IsOpen { get; private set; }

    private static KQ_AccountCtrl a_vAccountCtrl => Account;

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    private SceneObject OdinSourceList => m_vFriendGrid.Owner;

    public virtual Button? GetTab(KQ_ShopTabType eTab) => m_vTabList.At((int)eTab);

    public virtual SceneObject? GetTabSelect(KQ_ShopTabType eTab) => m_vTabSelectList.At((int)eTab);

    public void ResetTabType(KQ_ShopTabType eTab) => OnTabChanged(GetTabSelect(eTab));

    /// <summary>Selects a tab, and lists its entries.</summary>
    /// <param name="vSelected">The line that marks the tab.</param>
    public void OnTabChanged(SceneObject? vSelected)
    {
        int iTab = Array.IndexOf(m_vTabSelectList ?? [], vSelected);
        if (iTab < 0)
            return;

        m_eType = (KQ_ShopTabType)iTab;
        MarkSelectedTab();
        a_vTopMenu.OrNull()?.ShowFamePoint(m_eType == KQ_ShopTabType.suppboost);
        bool isPackageTab = m_eType == KQ_ShopTabType.package;
        m_vPackageStrip.Owner.SetActive(isPackageTab);
        m_vBannersAndCards.SetActive(!isPackageTab);
        ResetList();
        FocusFirstCard();
    }

    /// <summary>Shows the line of the selected tab, and draws the tab itself as selected.</summary>
    private void MarkSelectedTab()
    {
        m_vTabSelectList.ShowOnly((int)m_eType);
        for (var eTab = KQ_ShopTabType.gear; eTab < KQ_ShopTabType.count; eTab++)
            GetTab(eTab).OrNull()?.Chosen = eTab == m_eType;
    }

    /// <summary>
    /// Moves the keyboard focus to a free entry, or else to the first one. Nobody buys by accident, because the card
    /// asks first.
    /// </summary>
    private void FocusFirstCard()
    {
        var vCard = a_vShopItemList.Find(static vCard => vCard.IsFree) ?? a_vShopItemList.FirstOrDefault();
        if (vCard != null)
            FocusOrder.MoveFocusTo(vCard.Owner);
    }

    /// <summary>
    /// Opens the tab that another screen has requested. Opens the packages if there was no request, or if the tab
    /// belongs to another menu.
    /// </summary>
    public void OpenRequestedTab()
    {
        bool hasTab = GetTabSelect(Shop.a_eShopCallTabType).Exists();
        ResetTabType(hasTab ? Shop.a_eShopCallTabType : KQ_ShopTabType.package);
        Shop.a_eShopCallTabType = KQ_ShopTabType.count;
    }

    /// <summary>Turns to the page of a package, if there is one.</summary>
    public void ChangeSelectBanner(int iShopID)
    {
        int iPage = FindPageOf(iShopID);
        if (iPage >= 0)
            m_vPackageStrip.JumpTo(iPage);
    }

    public void ShowPackage(int iShopID)
    {
        ResetTabType(KQ_ShopTabType.package);
        ChangeSelectBanner(iShopID);
    }

    /// <summary>Adds the card that leads to the sets of the item book.</summary>
    public void AddPotalItem() =>
        AddItem<KQ_ShopPotalItemCtrl>(KQ_Constant.m_strShopPotalItem, m_vGrid.Owner)
            .OrNull()
            ?.ResetINFO(
                KQ_ShopPotalType.chemi_shop,
                "text_key_ui_set_item",
                "text_key_ui_chemi_shop_sell_grade",
                "text_key_ui_buy"
            );

    /// <summary>Shows the odin bonus if the player is a member of the Plus Club.</summary>
    public void ResetPlusClubUI()
    {
        float fBonusPercent = Shop.GetPlusConsumer()?.a_fBuffValue ?? 0;
        ResetFormatKEY(m_vPlusClubTabTitle, "text_key_ui_plus_club_tab_mark", fBonusPercent);
        m_vPlusClubMark.OrNull()?.SetActive(fBonusPercent > 0);
        m_vPlusClubTabMark.OrNull()?.SetActive(fBonusPercent > 0);
    }

    /// <summary>
    /// Loads all entries again as soon as no popup is open. Closes the popups in which the player selects what a bundle
    /// contains, because they show old prices.
    /// </summary>
    public void ReloadPricesSoon()
    {
        m_dtLoadedDay = default;
        CloseUpgradeStoneSelector();
        CloseAncientTributeSelector();
    }

    public void OnLoadBannerComplete()
    {
        Start(ShowLoadedShop(BeginWaitUI()));
        ResetPlusClubUI();
    }

    /// <summary>Shows what the player has bought: items on cards, and everything else in a message.</summary>
    public void OnAPI_SHOP_PURCHASE_COMPLETE(Callback? onFinish)
    {
        var vGoods = Shop.GetShopData(KQ_ShopItemCtrl.m_iClickedShopID);
        if (vGoods is { a_bOnlyOnece: true })
            RemoveFromShop(vGoods);

        ResetCards();
        if (m_eType == KQ_ShopTabType.gear)
        {
            // Gear has no callback, because it is not chosen in a popup.
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Shop, SHOW_ACTION_TYPE.Pick, Shop.a_vPurchaseGearGUID.Count);
            return;
        }

        // The callback closes the popup in which the player has chosen what to buy.
        Sounds.Play("ui_coin");
        ExecDelegate(onFinish);

        // The text about a package is too long for the top of the screen, where the other texts appear.
        if (m_eType == KQ_ShopTabType.package)
            ShowBriefMessage(GetPurchaseText(vGoods));
        else
            ShowGainMessage(GetPurchaseText(vGoods));
    }

    /// <summary>Removes an entry that the player can't buy again.</summary>
    private void RemoveFromShop(KQ_ShopData vGoods)
    {
        vGoods.a_bEnable = false;
        ResetPackages();
        ResetList();
    }

    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);

        // All entries are loaded again after midnight. Then the cards must show the new ones.
        bool isReady = IsOpen && Account.IsSyncAPI();
        hash.Add(isReady ? Shop.LoadCount : m_iShownLoad);
        for (var eTab = KQ_ShopTabType.gear; eTab < KQ_ShopTabType.count; eTab++)
            hash.Add(Shop.HasGiftOn(eTab));
    }

    /// <summary>Updates the marks of the tabs. Creates all cards again if the shop has been loaded again.</summary>
    public override void Redraw()
    {
        base.Redraw();
        ShowOdinSources();
        MarkTabsWithFreeGoods();

        // Cards update themselves. They are replaced only if necessary, because a card may have opened a dialog.
        if (!IsOpen || m_iShownLoad == Shop.LoadCount)
            return;

        ResetPackages();
        ResetList();
        MarkTabsWithOffersAndFreeGoods();

        // Members of the Plus Club get more odin for their money.
        ResetPlusClubUI();
    }

    public override void OnTouchBackButton()
    {
        if (Input.Back)
            m_vBackLoader.OrNull()?.GoPREV();
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        Start(a_vAccountCtrl.DoAPI_LOAD_BANNER(CreateEventDelegate(this, nameof(OnLoadBannerComplete))));
    }

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        CheckServerADMessage();
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL);
        a_vTopMenu.OrNull()?.SwitchCurrSceneMark(KQ_CurrnetSceneMark.Shop);
        a_vTopMenu.OrNull()?.SwitchShortCutButton(KQ_CurrnetSceneMark.Shop);
        for (int i = 0; i < OdinSources.Count; i++)
            AddItem<ShopLine>(KQ_Constant.m_strFriendGetItemUI, OdinSourceList)?.Owner.Name = $"{i}";
        ShowOdinSources();
    }

    protected override void OnFrame()
    {
        base.OnFrame();

        foreach (var vCard in m_eType == KQ_ShopTabType.package ? m_vPackageSet : a_vShopItemList)
            vCard.ResetMessage();

        bool isOutdated = m_dtLoadedDay != a_vAccountCtrl.GetServerDateNow().Date;
        if (IsOpen && !a_bShowsPopup && isOutdated)
            Start(ReloadShop());
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Ui.Current.Preloader.Expect([]);
    }

    private static string GetPurchaseText(KQ_ShopData? vGoods)
    {
        if (vGoods is not { a_strName.Length: > 0 })
            return "";

        string strName = Localization.Format(vGoods.a_strName, vGoods.a_iCount);
        if (vGoods.a_strContents == "")
            return Localization.Format("text_key_shop_get_item_no_bonus", strName);

        string strBonus = Localization.Format(vGoods.a_strContents, vGoods.a_iBonusCount);
        return Localization.Format("text_key_shop_get_item", strName, strBonus);
    }

    /// <summary>Returns the entries that a tab shows, with their indices among all entries of the tab.</summary>
    private static IEnumerable<(int Index, KQ_ShopBase Entry)> GetShownEntries(KQ_ShopTabType eTab) =>
        (Shop.a_dicShop.GetValueOrDefault(eTab) ?? []).Index().Where(vOne => vOne.Item.a_vShopData.a_bEnable);

    private void ShowOdinSources()
    {
        foreach (var (vRow, vSource) in OdinSourceList.Children.Zip(OdinSources))
        {
            string strName = Localization.Get(vSource.NameKey);
            vRow.Get<ShopLine>()?.Show(vSource.Icon, strName, Localization.Get(vSource.HelpKey));
        }
    }

    /// <summary>Returns the page of a package, or -1 if the shop does not show it.</summary>
    private int FindPageOf(int iShopID) =>
        m_vPackageSet.FindLastIndex(vPage => vPage.a_vShopItem!.a_vShopData.a_iID == iShopID);

    /// <summary>Loads all entries again, because the day or a price has changed.</summary>
    private IEnumerator ReloadShop()
    {
        m_dtLoadedDay = a_vAccountCtrl.GetServerDateNow().Date;
        var vWaitUI = BeginWaitUI();
        yield return a_vAccountCtrl.LoadShopDataFromAPI(vWaitUI);
        DestroyUI(vWaitUI);
        ResetCards();
        MarkTabsWithOffersAndFreeGoods();
    }

    /// <summary>Shows the current values of all cards and packages.</summary>
    private void ResetCards()
    {
        ResetPlusClubUI();
        foreach (var vCard in a_vShopItemList.Concat(m_vPackageSet))
            vCard.ResetITEM(Shop.GetShopItem(vCard.a_vShopItem!.a_vShopData.a_iID));
    }

    private void MarkTabsWithFreeGoods()
    {
        for (var eTab = KQ_ShopTabType.gear; eTab < KQ_ShopTabType.count; eTab++)
            m_vTabGift.At((int)eTab).OrNull()?.SetActive(Shop.HasGiftOn(eTab));
    }

    private void MarkTabsWithOffersAndFreeGoods()
    {
        MarkTabsWithFreeGoods();
        foreach (var vTab in Shop.a_vShopTabData)
            m_vTabEffect.At(vTab.a_iIndex).OrNull()?.SetActive(vTab.a_IsActive);
    }

    /// <summary>
    /// Opens the requested tab after the shop has been loaded. Then loads the banners and, by chance, an advertisement.
    /// </summary>
    /// <param name="vWaitUI">The wait popup, which closes at the end.</param>
    private IEnumerator ShowLoadedShop(SceneObject? vWaitUI)
    {
        m_dtLoadedDay = a_vAccountCtrl.GetServerDateNow().Date;
        ResetPackages();
        OpenRequestedTab();

        // If another screen has requested a package, ChangeSelectBanner turns to its page. The request counts only
        // once.
        ChangeSelectBanner(Shop.a_iShopPakegeIndex);
        Shop.a_iShopPakegeIndex = -1;
        MarkTabsWithOffersAndFreeGoods();

        yield return LoadBanners(vWaitUI);
        List<KQ_ADScreenItemDATA> vAdverts = [];
        yield return LoadAdverts(vAdverts, vWaitUI);
        DestroyUI(vWaitUI);
        if (vAdverts.Count > 0)
            CreatePackagePopup(vAdverts);

        IsOpen = true;
    }
}
