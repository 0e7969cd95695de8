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
        // The shop counts how often it has loaded its entries. After the next time, the screen shows the new ones.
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
        // The odin tab ends with a list of other ways to get odin. That list is kept, so it leaves the grid before all
        // cards are destroyed.
        var vOdinSources = OdinSourceList;
        vOdinSources.SetParent(m_vShelf);
        vOdinSources.SetActive(m_eType == KQ_ShopTabType.jewel);
        foreach (var vCard in m_vGrid.Owner.Children.ToList())
            vCard.DestroyNow();

        a_vShopItemList.Clear();
        if (m_eType != KQ_ShopTabType.package)
        {
            foreach (var (iIndex, vEntry) in GetShownEntries(m_eType))
                AddCard(iIndex, vEntry);
        }

        bool isEmpty = !GetShownEntries(m_eType).Any();
        m_vEmpty.SetActive(isEmpty);

        // Gear ends with a card that leads to the item book.
        if (m_eType == KQ_ShopTabType.gear && !isEmpty)
            AddPotalItem();
        else if (m_eType == KQ_ShopTabType.jewel)
            vOdinSources.SetParent(m_vGrid.Owner);

        ArrangeCards();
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

    /// <summary>
    /// Adapts the width of the cards to their number. A few cards become wider and are centred. Many cards can be
    /// scrolled, and the last visible one is cut in half, so that players notice it.
    /// </summary>
    private void ArrangeCards()
    {
        var vCards = m_vGrid.Owner.Children;

        // Each cell contains a card and the gap after it. The last gap may lie outside the panel.
        float fAvailableWidth = m_vListPanel.Panel!.Width + CardGap;
        bool isScrollable = vCards.Count > MaxVisibleCards;
        float fVisibleCards = isScrollable ? MaxVisibleCards - 0.5f : Math.Max(1, vCards.Count);
        float fCellWidth = MathF.Min(MathF.Floor(fAvailableWidth / fVisibleCards), MaxCardWidth);
        float fTotalWidth = MathF.Max(fAvailableWidth - CardGap, fCellWidth * vCards.Count - CardGap);

        m_vGrid.Cell = m_vGrid.Cell with { X = fCellWidth };
        m_vGrid.Owner.Get<Widget>()!.Size = m_vGrid.Cell with { X = fTotalWidth };
        foreach (var vCard in vCards)
        {
            var vWidget = vCard.Get<Widget>()!;
            vWidget.Size = vWidget.Size with { X = fCellWidth - CardGap };
        }

        m_vGrid.RepositionNow();
        m_vListPanel.ResetToStart();
    }
}
