namespace Orvane.Game;

/// <summary>
/// The shop: a row of cards for each tab under a strip of banners, and the packages as pages of their own.
/// </summary>
public class KQ_ShopUI : KQ_UIBase
{
    private const float CardGap = 8;
    private const int MostCardsInSight = 8;
    private const float WidestCell = 244;

    private static readonly IReadOnlyList<(string Icon, string NameKey, string HelpKey)> SourcesOfOdin =
    [
        ("menu_mission", "text_key_shop_earn_missions", "text_key_shop_earn_missions_help"),
        ("content_kaya", "text_key_shop_earn_tower", "text_key_shop_earn_tower_help"),
        ("content_arena", "text_key_shop_earn_arena", "text_key_shop_earn_arena_help"),
        ("shop_gift", "text_key_shop_earn_gift", "text_key_shop_earn_gift_help"),
    ];

    /// <summary>The tabs' buttons, by <see cref="KQ_ShopTabType"/>.</summary>
    public Button?[]? m_vTabList;

    /// <summary>What each tab shows while it is the chosen one.</summary>
    public SceneObject?[]? m_vTabSelectList;

    /// <summary>Each tab's event mark.</summary>
    public SceneObject?[]? m_vTabEffect;

    /// <summary>Marks each tab that has something for nothing.</summary>
    public SceneObject?[]? m_vTabGift;

    /// <summary>Holds the banners and the cards.</summary>
    [Needed]
    public SceneObject m_vShelf = null!;

    [Needed]
    public ScrollView m_vListPanel = null!;

    [Needed]
    public Grid m_vGrid = null!;

    [Needed]
    public SceneObject m_vEmpty = null!;

    [Needed]
    public PageStrip m_vBannerStrip = null!;

    [Needed]
    public PageStrip m_vPackageStrip = null!;

    /// <summary>The template of a banner.</summary>
    [Needed]
    public SceneObject m_vBanner = null!;

    /// <summary>The template of a package's page.</summary>
    [Needed]
    public SceneObject m_vPackage = null!;

    /// <summary>The ways to earn odin, which end the cards of that tab.</summary>
    [Needed]
    public Grid m_vFriendGrid = null!;

    public SceneObject? m_vPlusClubMark;
    public SceneObject? m_vPlusClubTabMark;
    public Label? m_vPlusClubTabTitle;

    private readonly List<KQ_ShopItemCtrl> m_vPackageSet = [];
    private KQ_ShopTabType m_eType = KQ_ShopTabType.package;
    private int m_iShownEdition;

    // The day for which the catalogue was loaded. Sales, limits and packages end at midnight.
    private DateTime m_dtDay;

    public List<KQ_ShopItemCtrl> a_vShopItemList { get; } = [];

    /// <summary>The catalogue and the pictures of this visit have arrived.</summary>
    public bool IsOpen { get; private set; }

    private static KQ_AccountCtrl a_vAccountCtrl => Account;

    private static KQ_ShopMGR Shop => KQ_ShopMGR.a_inst;

    public virtual Button? GetTab(KQ_ShopTabType eTab) => m_vTabList.At((int)eTab);

    public virtual SceneObject? GetTabSelect(KQ_ShopTabType eTab) => m_vTabSelectList.At((int)eTab);

    public void ResetTabType(KQ_ShopTabType eTab) => OnTabChanged(GetTabSelect(eTab));

    public void OnTabChanged(SceneObject? vSelected)
    {
        if (Array.IndexOf(m_vTabSelectList ?? [], vSelected) is not (>= 0 and var iTab))
            return;

        m_eType = (KQ_ShopTabType)iTab;
        m_vTabSelectList.ShowOnly(iTab);
        for (var eTab = KQ_ShopTabType.gear; eTab < KQ_ShopTabType.count; eTab++)
            GetTab(eTab).OrNull()?.Chosen = eTab == m_eType;

        a_vTopMenu.OrNull()?.ShowBoxesForShopTab(m_eType);
        m_vPackageStrip.Owner.SetActive(m_eType == KQ_ShopTabType.package);
        m_vShelf.SetActive(m_eType != KQ_ShopTabType.package);
        ResetList();
    }

    /// <summary>
    /// Goes to the tab that was asked for; to the packages if none was, or one that this screen lacks.
    /// </summary>
    public void OpenAskedTab()
    {
        ResetTabType(GetTabSelect(Shop.a_eShopCallTabType).Exists() ? Shop.a_eShopCallTabType : KQ_ShopTabType.package);
        Shop.a_eShopCallTabType = KQ_ShopTabType.count;
    }

    public void ChangeSelectBanner(int iShopID)
    {
        if (PageOf(iShopID) is >= 0 and var iPage)
            m_vPackageStrip.JumpTo(iPage);
    }

    public void ShowPackage(int iShopID)
    {
        ResetTabType(KQ_ShopTabType.package);
        ChangeSelectBanner(iShopID);
    }

    public void AddPotalItem() =>
        AddItem<KQ_ShopPotalItemCtrl>(KQ_Constant.m_strShopPotalItem, m_vGrid.Owner)
            .OrNull()
            ?.ResetINFO(
                KQ_ShopPotalType.chemi_shop,
                "text_key_ui_set_item",
                "text_key_ui_chemi_shop_sell_grade",
                "text_key_ui_buy"
            );

    public void ResetPlusClubUI()
    {
        var fShare = Shop.GetPlusConsumer()?.a_fBuffValue ?? 0;
        ResetFormatKEY(m_vPlusClubTabTitle, "text_key_ui_plus_club_tab_mark", fShare);
        m_vPlusClubMark.OrNull()?.SetActive(fShare > 0);
        m_vPlusClubTabMark.OrNull()?.SetActive(fShare > 0);
    }

    /// <summary>Has the catalogue loaded anew once nothing lies over it.</summary>
    public void ForgetPrices()
    {
        m_dtDay = default;
        CloseUpgradeStoneSelector();
        CloseAncientTributeSelector();
    }

    public void OnLoadBannerComplete()
    {
        Start(BuildStrips(BeginWaitUI()));
        ResetPlusClubUI();
    }

    public void OnAPI_SHOP_PURCHASE_COMPLETE(Callback? onFinish)
    {
        var vGoods = Shop.GetShopData(KQ_ShopItemCtrl.m_iClickedShopID);
        if (vGoods is { a_bOnlyOnece: true })
        {
            vGoods.a_bEnable = false;
            ResetPackages();
            ResetList();
        }

        ResetCards();
        if (m_eType == KQ_ShopTabType.gear)
        {
            KQ_ShopResultItemCtrl.Open(KQ_RewardType.Shop, SHOW_ACTION_TYPE.Pick, Shop.a_vPurchaseGearGUID.Count);
        }
        else
        {
            Sounds.Play("ui_coin");
            MessageBox(
                KQ_MBType.OneButton,
                WordPurchase(vGoods),
                [m_strOkKEY],
                [
                    [onFinish],
                    [onFinish],
                ],
                bTimer: true
            );
        }
    }

    /// <summary>Loading the account anew, as after a lost answer, replaces the entries that the cards hold.</summary>
    public override void AddShownValues(ref StateHash hash)
    {
        base.AddShownValues(ref hash);
        hash.Add(IsOpen && Account.IsSyncAPI() ? Shop.Edition : m_iShownEdition);
        for (var eTab = KQ_ShopTabType.gear; eTab < KQ_ShopTabType.count; eTab++)
            hash.Add(Shop.HasGiftOn(eTab));
    }

    public override void Redraw()
    {
        base.Redraw();
        ShowSourcesOfOdin();
        ResetGiftMarks();

        // The cards see to themselves, and one of them may have asked whether to buy.
        if (!IsOpen || m_iShownEdition == Shop.Edition)
            return;

        ResetPackages();
        ResetList();
        ResetTabMarks();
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
        a_vTopMenu.OrNull()?.SetNewSkillMARK(a_bHasNewSKILL, a_bNewSkillCheckAtOnce);
        a_vTopMenu.OrNull()?.SwitchCurrSceneMark(KQ_CurrnetSceneMark.Shop);
        a_vTopMenu.OrNull()?.SwitchShortCutButton(KQ_CurrnetSceneMark.Shop);
        foreach (var (iPlace, _) in SourcesOfOdin.Index())
            AddItem<ShopLine>(KQ_Constant.m_strFriendGetItemUI, m_vFriendGrid.Owner)?.Owner.Name = $"{iPlace}";
        ShowSourcesOfOdin();
    }

    protected override void OnFrame()
    {
        base.OnFrame();

        foreach (var vCard in m_eType == KQ_ShopTabType.package ? m_vPackageSet : a_vShopItemList)
            vCard.ResetMessage();

        if (IsOpen && !a_bShowsPopup && m_dtDay != a_vAccountCtrl.GetServerDateNow().Date)
            Start(Renew());
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        Ui.Current.Preloader.Expect([]);
    }

    private static string WordPurchase(KQ_ShopData? vGoods)
    {
        if (vGoods is not { a_strName.Length: > 0 })
            return "";

        var strName = Localization.Format(vGoods.a_strName, vGoods.a_iCount);
        return vGoods.a_strContents == ""
            ? Localization.Format("text_key_shop_get_item_no_bonus", strName)
            : Localization.Format(
                "text_key_shop_get_item",
                strName,
                Localization.Format(vGoods.a_strContents, vGoods.a_iBonusCount)
            );
    }

    private static IEnumerable<(int Place, KQ_ShopBase Entry)> Offered(KQ_ShopTabType eTab) =>
        (Shop.a_dicShop.GetValueOrDefault(eTab) ?? []).Index().Where(vOne => vOne.Item.a_vShopData.a_bEnable);

    private void ShowSourcesOfOdin()
    {
        foreach (var (vLine, (strIcon, strNameKEY, strHelpKEY)) in m_vFriendGrid.Owner.Children.Zip(SourcesOfOdin))
            vLine.Get<ShopLine>()?.Show(strIcon, Localization.Get(strNameKEY), Localization.Get(strHelpKEY));
    }

    private int PageOf(int iShopID) =>
        m_vPackageSet.FindLastIndex(vPage => vPage.a_vShopItem!.a_vShopData.a_iID == iShopID);

    private IEnumerator Renew()
    {
        m_dtDay = a_vAccountCtrl.GetServerDateNow().Date;
        var vWaitUI = BeginWaitUI();
        yield return a_vAccountCtrl.LoadShopDataFromAPI(vWaitUI);
        DestroyUI(vWaitUI);
        ResetCards();
        ResetTabMarks();
    }

    private void ResetCards()
    {
        ResetPlusClubUI();
        foreach (var vCard in a_vShopItemList.Concat(m_vPackageSet))
            vCard.ResetITEM(Shop.GetShopItem(vCard.a_vShopItem!.a_vShopData.a_iID));
    }

    private void ResetGiftMarks()
    {
        for (var eTab = KQ_ShopTabType.gear; eTab < KQ_ShopTabType.count; eTab++)
            m_vTabGift.At((int)eTab).OrNull()?.SetActive(Shop.HasGiftOn(eTab));
    }

    private void ResetTabMarks()
    {
        ResetGiftMarks();
        foreach (var vTab in Shop.a_vShopTabData)
            m_vTabEffect.At(vTab.a_iIndex).OrNull()?.SetActive(vTab.a_IsActive);
    }

    private IEnumerator BuildStrips(SceneObject? vWaitUI)
    {
        m_dtDay = a_vAccountCtrl.GetServerDateNow().Date;
        ResetPackages();
        OpenAskedTab();
        ChangeSelectBanner(Shop.a_iShopPakegeIndex);
        Shop.a_iShopPakegeIndex = -1;
        ResetTabMarks();

        // All at once, or the first would be seen until the one that opens the strip has come.
        List<(KQ_WebDownData, Texture)> vBanners = [];
        yield return Shop.LoadPictures<Texture>(Linked(Shop.a_vShopBannerData), vWaitUI, (vRow, vPicture) =>
            vBanners.Add((vRow, vPicture))
        );
        foreach (var (vRow, vPicture) in vBanners)
            AddBanner(vRow, vPicture);

        m_vBannerStrip.AddPoints();
        m_vBannerStrip.JumpTo(KQ_Util.Random(m_vBannerStrip.Count));

        List<KQ_ADScreenItemDATA> vPages = [];
        if (
            Shop.a_dicShopPopUpData.GetValueOrDefault(m_eType) is [var vFirst, ..] vPopups
            && KQ_Util.Random(100) < vFirst.a_btEnableRate
        )
        {
            yield return Shop.LoadPictures<Texture>(Linked(vPopups), vWaitUI, (vRow, vPicture) =>
                vPages.Add(new(vRow, vPicture))
            );
        }

        DestroyUI(vWaitUI);
        if (vPages.Count > 0)
            CreatePackagePopup(vPages);

        IsOpen = true;
        if (
            a_vShopItemList.Find(static vCard =>
                vCard.a_vShopItem!.a_vShopData.a_eGoodsType == Shop.a_eShopCallGoods
            ) is
            { } vWanted
        )
        {
            // He may be striking on from the question that has led here.
            MisclickGuard.NotePayment();
            FocusOrder.MoveFocusTo(vWanted.Owner);
        }

        Shop.a_eShopCallGoods = KQ_ShopGoodsType.count;
    }

    private List<KQ_WebDownData> Linked(List<KQ_WebDownData> vRows) =>
        vRows.FindAll(vRow => PageOf(vRow.a_iLinkIndex) >= 0);

    private void AddBanner(KQ_WebDownData vRow, Texture vPicture)
    {
        var vPage = m_vBanner.Clone(m_vBannerStrip.m_vPages.Owner);
        vPage.Get<KQ_ShopBannerCtrl>()!.a_iBannerIndex = vRow.a_iLinkIndex;
        vPage.Get<WebPicture>()!.Show(vRow, vPicture);
    }

    private void ResetPackages()
    {
        m_iShownEdition = Shop.Edition;
        m_vPackageStrip.Clear();
        m_vPackageSet.Clear();
        foreach (var (_, vEntry) in Offered(KQ_ShopTabType.package))
        {
            m_vPackageSet.Add(m_vPackage.Clone(m_vPackageStrip.m_vPages.Owner).Get<KQ_ShopItemCtrl>()!);
            m_vPackageSet[^1].ResetITEM(vEntry);
        }

        m_vPackageStrip.AddPoints();

        // PERF: a poster takes several frames to paint.
        Ui.Current.Preloader.Expect(m_vPackageSet.Select(vPage => vPage.Owner));
    }

    private void ResetList()
    {
        var vSources = m_vFriendGrid.Owner;
        vSources.SetParent(m_vShelf);
        vSources.SetActive(m_eType == KQ_ShopTabType.jewel);
        foreach (var vCard in m_vGrid.Owner.Children.ToList())
            vCard.DestroyNow();

        a_vShopItemList.Clear();
        foreach (var (iPlace, vEntry) in m_eType == KQ_ShopTabType.package ? [] : Offered(m_eType))
        {
            if (AddItem<KQ_ShopItemCtrl>(KQ_Constant.m_strShopItemUI, m_vGrid.Owner) is not { } vCard)
                continue;

            vCard.Owner.Name = $"{iPlace}";
            vCard.Owner.Get<MotionTween>()?.Delay = Math.Min(a_vShopItemList.Count, 8) * 0.03f;
            vCard.ResetITEM(vEntry);
            a_vShopItemList.Add(vCard);
        }

        var bEmpty = !Offered(m_eType).Any();
        m_vEmpty.SetActive(bEmpty);
        if (m_eType == KQ_ShopTabType.gear && !bEmpty)
            AddPotalItem();
        else if (m_eType == KQ_ShopTabType.jewel)
            vSources.SetParent(m_vGrid.Owner);

        ShareOutWidth();
    }

    // A few cards grow wider and stand in the middle; many start at the left and scroll, and one cut in half says so.
    private void ShareOutWidth()
    {
        var vCards = m_vGrid.Owner.Children;
        var fRoom = m_vListPanel.Panel!.Width + CardGap;
        var fInSight = vCards.Count > MostCardsInSight ? MostCardsInSight - 0.5f : Math.Max(1, vCards.Count);
        var fCell = MathF.Min(MathF.Floor(fRoom / fInSight), WidestCell);
        m_vGrid.Cell = m_vGrid.Cell with { X = fCell };
        m_vGrid.Owner.Get<Widget>()!.Size = m_vGrid.Cell with
        {
            X = MathF.Max(fRoom - CardGap, fCell * vCards.Count - CardGap),
        };
        foreach (var vCard in vCards.Select(vOBJ => vOBJ.Get<Widget>()!))
            vCard.Size = vCard.Size with { X = fCell - CardGap };

        m_vGrid.RepositionNow();
        m_vListPanel.ResetToStart();
    }
}
