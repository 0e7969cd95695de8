namespace Orvane.Game;

// Creates the cards of the selected tab, the pages of the packages, and the banners.
public partial class KQ_ShopUI
{
    /// <summary>Loads the banners, and shows a random one first.</summary>
    private IEnumerator LoadBanners(SceneObject? vWaitUI)
    {
        // The banners are added together. Otherwise the first one would be visible until the random one is shown.
        List<(KQ_WebDownData, Texture)> vBanners = [];
        yield return Shop.LoadRemoteFiles<Texture>(
            FindForShownPackages(Shop.a_vShopBannerData),
            vWaitUI,
            (vRow, vPicture) => vBanners.Add((vRow, vPicture))
        );
        foreach (var (vRow, vPicture) in vBanners)
            AddBanner(vRow, vPicture);

        m_vBannerStrip.AddPoints();
        m_vBannerStrip.JumpTo(KQ_Util.Random(m_vBannerStrip.Count));
    }

    /// <summary>Loads the advertisements of the selected tab. How often this happens depends on the tab.</summary>
    /// <param name="vAdverts">Gets the loaded advertisements.</param>
    private IEnumerator LoadAdverts(List<KQ_ADScreenItemDATA> vAdverts, SceneObject? vWaitUI)
    {
        if (Shop.a_dicShopPopUpData.GetValueOrDefault(m_eType) is not { Count: > 0 } vRows)
            yield break;

        // The first row has the chance for all of them.
        int iChanceInPercent = vRows[0].a_btEnableRate;
        bool isShown = KQ_Util.Random(100) < iChanceInPercent;
        if (!isShown)
            yield break;

        yield return Shop.LoadRemoteFiles<Texture>(FindForShownPackages(vRows), vWaitUI, (vRow, vPicture) =>
            vAdverts.Add(new(vRow, vPicture))
        );
    }

    /// <summary>Returns the pictures that lead to a package which the shop shows.</summary>
    private List<KQ_WebDownData> FindForShownPackages(List<KQ_WebDownData> vRows) =>
        vRows.FindAll(vRow => FindPageOf(vRow.a_iLinkIndex) >= 0);

    private void AddBanner(KQ_WebDownData vRow, Texture vPicture)
    {
        var vPage = m_vBanner.Clone(m_vBannerStrip.m_vPages.Owner);
        vPage.Get<KQ_ShopBannerCtrl>()!.a_iBannerIndex = vRow.a_iLinkIndex;
        vPage.Get<WebPicture>()!.Show(vRow, vPicture);
    }

    /// <summary>Creates the pages of the packages again.</summary>
    private void ResetPackages()
    {
        // Redraw compares this with LoadCount to notice that the entries have been loaded again.
        m_iShownLoad = Shop.LoadCount;

        m_vPackageStrip.Clear();
        m_vPackageSet.Clear();
        foreach (var (_, vEntry) in GetShownEntries(KQ_ShopTabType.package))
        {
            var vPage = m_vPackage.Clone(m_vPackageStrip.m_vPages.Owner).Get<KQ_ShopItemCtrl>()!;
            m_vPackageSet.Add(vPage);
            vPage.ResetITEM(vEntry);
        }

        m_vPackageStrip.AddPoints();

        // PERF: drawing the large picture of a package takes several frames, so this begins before the page is visible.
        Ui.Current.Preloader.Expect(m_vPackageSet.Select(vPage => vPage.Owner));
    }

    /// <summary>Creates the cards of the selected tab again.</summary>
    private void ResetList()
    {
        ClearCards();
        var vEntries = GetShownEntries(m_eType).ToList();
        m_vEmpty.SetActive(vEntries.Count == 0);
        if (m_eType != KQ_ShopTabType.package)
            vEntries.ForEach(vEntry => AddCard(vEntry.Index, vEntry.Entry));

        // The gear ends with a card that leads to the item book, and the odin with a list of other ways to get it.
        if (m_eType == KQ_ShopTabType.gear && vEntries.Count > 0)
            AddPotalItem();
        else if (m_eType == KQ_ShopTabType.jewel)
            OdinSourceList.SetParent(m_vGrid.Owner);

        OdinSourceList.SetActive(m_eType == KQ_ShopTabType.jewel);
        ArrangeCards();
    }

    /// <summary>Destroys all cards, but takes the list of odin sources out of the grid to keep it.</summary>
    private void ClearCards()
    {
        OdinSourceList.SetParent(m_vBannersAndCards);
        foreach (var vCard in m_vGrid.Owner.Children.ToList())
            vCard.DestroyNow();

        a_vShopItemList.Clear();
    }

    private void AddCard(int iIndex, KQ_ShopBase vEntry)
    {
        if (AddItem<KQ_ShopItemCtrl>(KQ_Constant.m_strShopItemUI, m_vGrid.Owner) is not { } vCard)
            return;

        vCard.Owner.Name = $"{iIndex}";
        int iDelayedCards = Math.Min(a_vShopItemList.Count, MaxVisibleCards);
        vCard.Owner.Get<MotionTween>()?.Delay = iDelayedCards * SecondsBetweenCards;
        vCard.ResetITEM(vEntry);
        a_vShopItemList.Add(vCard);
    }

    /// <summary>Adapts the width of the cards to their number, and scrolls to the first one.</summary>
    private void ArrangeCards()
    {
        var vCards = m_vGrid.Owner.Children;
        float fPanelWidth = m_vListPanel.Panel!.Width;

        // Each cell contains a card and the gap after it. The last gap lies outside the panel.
        float fCellWidth = CellWidthFor(vCards.Count, fPanelWidth + CardGap);
        float fTotalWidth = MathF.Max(fPanelWidth, fCellWidth * vCards.Count - CardGap);

        m_vGrid.Cell = m_vGrid.Cell with { X = fCellWidth };
        m_vGrid.Owner.Get<Widget>()!.Size = new Vector2(fTotalWidth, m_vGrid.Cell.Y);
        foreach (var vCard in vCards)
        {
            var vWidget = vCard.Get<Widget>()!;
            vWidget.Size = vWidget.Size with { X = fCellWidth - CardGap };
        }

        m_vGrid.RepositionNow();
        m_vListPanel.ResetToStart();
    }

    /// <summary>
    /// Returns the width of a card and its gap. If there are too many cards, the last visible one is cut in half, so
    /// that players notice that they can scroll.
    /// </summary>
    private static float CellWidthFor(int iCards, float fAvailableWidth)
    {
        bool isScrollable = iCards > MaxVisibleCards;
        float fVisibleCards = isScrollable ? MaxVisibleCards - 0.5f : Math.Max(1, iCards);
        return MathF.Min(MathF.Floor(fAvailableWidth / fVisibleCards), MaxCardWidth);
    }
}
