using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_TotalRankMainCategory;

namespace Orvane.Game;

/// <summary>The rankings of the rankings window.</summary>
public enum KQ_TotalRankMainCategory
{
    Character = 0,
    Equipment = 1,
    Guild = 2,
    Mercenary = 3,
    Count = 4,
}

/// <summary>
/// Window with all rankings. It shows a page of the selected ranking, and below it the player's own entry. Most
/// rankings have several lists, such as one for each class.
/// </summary>
public class KQ_TotalRankingCtrl : KQ_SimpleComp, ILiveView
{
    /// <summary>Number of entries on a page.</summary>
    public const int MAXIMUM_ITEM_COUNT = KQ_Constant.m_iRankPageLength;
    public const int SUB_CATEGORY_CLASS_COUNT = 4;
    public const int SUB_CATEGORY_EQUIPMENT_COUNT = 10;

    /// <summary>
    /// Number of the first weekly list of mercenaries. The order is: total points as a mercenary, total command points,
    /// weekly points as a mercenary, weekly command points.
    /// </summary>
    private const int FirstWeeklyList = 2;

    /// <summary>Names of the rankings, by <see cref="KQ_TotalRankMainCategory"/>.</summary>
    private static readonly string[] m_strMainCategotyKEYs =
    [
        "text_key_ui_ranking_main_category_01",
        "text_key_ui_ranking_main_category_02",
        "text_key_ui_lobby_guild",
        "text_key_mercenary",
    ];

    private static readonly string[] m_strSubCategotyClassKEYs = ItemCategoryKEYs(11, SUB_CATEGORY_CLASS_COUNT);
    private static readonly string[] m_strSubCategotyEquipmentKEYs = ItemCategoryKEYs(1, SUB_CATEGORY_EQUIPMENT_COUNT);

    /// <summary>Names of the mercenaries' lists.</summary>
    private static readonly string[] m_strSubmercenaryMercenaryKEY =
    [
        "text_key_ui_mercenary_all_selection",
        "text_key_ui_mercenary_all_command",
        "text_key_ui_mercenary_week_selection",
        "text_key_ui_mercenary_week_command",
    ];

    [Needed]
    public LocalizedLabel m_vMainCategoryLabel = null!,
        m_vSubCategoryLabel = null!;

    [Needed]
    public CountdownLabel m_vRankingRefreshTimerLabel = null!;

    /// <summary>Button that opens the names of the lists.</summary>
    [Needed]
    public Widget m_vSubCategoryBtn = null!;

    [Needed]
    public RankPager m_vPager = null!;

    [Needed]
    public ListView m_vList = null!;

    /// <summary>The player's own entry.</summary>
    [Needed]
    public KQ_TotalRankingItemCtrl m_vMyItem = null!;

    /// <summary>Icons, by <see cref="KQ_TotalRankMainCategory"/>.</summary>
    [Needed]
    public SceneObject?[] m_vCategoryIcons = [];

    /// <summary>[0] previous ranking, [1] next ranking.</summary>
    [Needed]
    public SceneObject[] m_vMainCategoryChangeButtons = [];

    /// <summary>Contains the page. Hidden after a change of the list until the page has been loaded.</summary>
    [Needed]
    public SceneObject m_vPage = null!;

    private KQ_TotalRankMainCategory m_eMainCategoryIndex;

    /// <summary>Number of the selected list in the selected ranking.</summary>
    private int m_iSubCategoryIndex;

    public int a_iCurrentPage => m_vPager.Page;

    /// <summary>Names of the lists in the selected ranking. Guilds have a single list without a name.</summary>
    private string[] SubCategoryKEYs =>
        m_eMainCategoryIndex switch
        {
            Character => m_strSubCategotyClassKEYs,
            Equipment => m_strSubCategotyEquipmentKEYs,
            Mercenary => m_strSubmercenaryMercenaryKEY,
            _ => [],
        };

    /// <summary>
    /// Slot of the hero whose rank is shown below the ranking of heroes: the selected hero if the list has all classes,
    /// and otherwise the player's hero of the list's class. Each slot belongs to a class.
    /// </summary>
    private byte RankedSlot => m_iSubCategoryIndex == 0 ? Account.a_btSlotIndex : (byte)(m_iSubCategoryIndex - 1);

    /// <summary>The hero's equipped item of the kind that the selected list ranks.</summary>
    private KQ_GearItem? EquippedItem => Account.GetCharacterDB()?.GetGearItem((KQ_EquipPart)m_iSubCategoryIndex);

    /// <summary>True for the mercenary lists of this week, false for those with all points.</summary>
    public static bool IsWeekly(int iList) => iList >= FirstWeeklyList;

    /// <summary>Returns whether a list ranks mercenaries, or the players who hire them.</summary>
    public static KQ_MercenaryKindType MercenaryKindOf(int iList) => (KQ_MercenaryKindType)(iList % 2);

    public virtual void InitCtrl() => InitCtrl(Character, 0);

    /// <summary>Opens the window with a ranking.</summary>
    /// <param name="iIndex">
    /// For mercenaries, the <see cref="KQ_MercenaryKindType"/> whose weekly list is shown. Otherwise ignored.
    /// </param>
    public virtual void InitCtrl(KQ_TotalRankMainCategory eRankingType, int iIndex)
    {
        int iList = 0;
        if (eRankingType == Mercenary)
            iList = iIndex == 0 ? FirstWeeklyList : FirstWeeklyList + 1;

        ChangeInfo(eRankingType, iList);
    }

    public void ChangeCategoryTab(KQ_TotalRankMainCategory eType)
    {
        if (eType != m_eMainCategoryIndex)
            ChangeInfo(eType, iSubCategory: 0);
    }

    /// <summary>Shows the previous or next ranking. After the last comes the first.</summary>
    public void OnChangeMainCategory(SceneObject vButton)
    {
        bool bIsPrevious = vButton == m_vMainCategoryChangeButtons[0];
        int iStep = bIsPrevious ? (int)Count - 1 : 1;
        ChangeCategoryTab((KQ_TotalRankMainCategory)(((int)m_eMainCategoryIndex + iStep) % (int)Count));
    }

    /// <summary>Opens the list of rankings below a button.</summary>
    public void OnClickCategoryTab(Widget vBtn) =>
        CurrentScreen
            ?.AddPopup<KQ_SelectRankingTabCtrl>(KQ_Constant.m_strSelectRankingTabPopupUI)
            ?.Open(vBtn, m_eMainCategoryIndex);

    /// <summary>Opens the names of the lists in the selected ranking.</summary>
    public void OnSubCategoryOnOff() =>
        DropDownList.Open(m_vSubCategoryBtn, SubCategoryKEYs, m_iSubCategoryIndex, OnSubCategoryItemSelect);

    /// <summary>Shows another list. The names stay open, so that the player can look through several lists.</summary>
    public void OnSubCategoryItemSelect(int iIndex)
    {
        if (iIndex == m_iSubCategoryIndex || iIndex >= SubCategoryKEYs.Length)
            return;

        ChangeInfo(m_eMainCategoryIndex, iIndex);
        OnSubCategoryOnOff();
    }

    public void OnCloseRanking() => CurrentScreen?.OnCloseTotalRanking();

    /// <summary>The player's own entry can change, and so can the button to join a guild.</summary>
    public void AddShownValues(ref StateHash hash)
    {
        hash.AddHero();
        hash.AddGuildMembership();
        if (m_eMainCategoryIndex == Guild)
            hash.Add(Account.a_vGuild?.a_iHonor ?? 0);
    }

    public void Redraw()
    {
        if (m_vPage.Active)
            m_vPager.Reload();
    }

    public void TryResetGuildRanking()
    {
        if (m_eMainCategoryIndex == Guild)
            m_vPager.Reload();
    }

    /// <summary>
    /// Shows a page of the ranking of heroes. A hero without a rank is shown with class and experience.
    /// </summary>
    public void RankCharacterResult(
        tagRANKINGINFO vMYINFO,
        float fRefreshTime,
        IReadOnlyList<tagRANKINGINFO> vRANKINGINFOs
    )
    {
        if (!TryShowPage(Character, vRANKINGINFOs.Count, fRefreshTime, "text_key_ui_rank_last_page"))
            return;

        if (vMYINFO.m_iRanking == 0)
        {
            vMYINFO.m_btClassID = (byte)(RankedSlot + 1);
            vMYINFO.m_lEXP = Account.GetCharDB(RankedSlot)?.a_lEXP ?? 0;
        }

        ResetRankingList(vMYINFO, vRANKINGINFOs, (vRow, vINFO) => vRow.ResetCharacterRankInfo(vINFO));
    }

    /// <summary>Shows a page of the ranking of items, and the hero's own equipped item below it.</summary>
    public void RankEquipmentResult(
        tagRANKINGINFO vMYINFO,
        float fRefreshTime,
        IReadOnlyList<tagRANKINGINFO> vRANKINGINFOs
    )
    {
        if (!TryShowPage(Equipment, vRANKINGINFOs.Count, fRefreshTime, "text_key_ui_ranking_renewaling_msg"))
            return;

        vMYINFO.m_vGearITEM = EquippedItem;
        ResetRankingList(vMYINFO, vRANKINGINFOs, (vRow, vINFO) => vRow.ResetEquipmentRankInfo(vINFO));
    }

    /// <summary>Shows a page of the ranking of mercenaries.</summary>
    public void RankMercenaryResult(
        tagRANKINGINFO vMYINFO,
        float fRefreshTime,
        IReadOnlyList<tagRANKINGINFO> vRANKINGINFOs
    )
    {
        if (!TryShowPage(Mercenary, vRANKINGINFOs.Count, fRefreshTime))
            return;

        byte btList = (byte)m_iSubCategoryIndex;
        ResetRankingList(vMYINFO, vRANKINGINFOs, (vRow, vINFO) => vRow.ResetMercenaryRankInfo(vINFO, btList));
    }

    /// <summary>Shows a page of the ranking of guilds, and the player's own guild.</summary>
    public void ResetGuildRankInfo(
        KQ_GuildRankingDATA[] vRankDATA,
        int iGuildRank,
        int iGuildHonor,
        int iMyHonor,
        int iSecond,
        int iMemberCount
    )
    {
        if (!TryShowPage(Guild, vRankDATA.Length, iSecond))
            return;

        var vOwnGuild = new KQ_GuildRankingDATA
        {
            a_iRank = iGuildRank,
            a_iGuildHonor = iGuildHonor,
            a_iMemberCount = iMemberCount,
            a_iSymbolID = Account.a_vGuild?.a_iSymbolID ?? KQ_GuildListBase.NoSymbol,
            a_strGuildName = Account.a_vGuild?.a_strGuildName ?? "",
        };
        ResetRankingList(vOwnGuild, vRankDATA, (vRow, vGuild) =>
        {
            bool bIsOwnEntry = vGuild == vOwnGuild;
            vRow.ResetGuildRankInfo(vGuild, bIsOwnEntry, bIsOwnEntry ? iMyHonor : 0);
        });
    }

    private static string[] ItemCategoryKEYs(int iFirst, int iCount) =>
        [.. Enumerable.Range(iFirst, iCount).Select(iNumber => $"text_key_ui_ranking_item_category_{iNumber:00}")];

    /// <summary>Selects a list of a ranking, and loads its first page.</summary>
    private void ChangeInfo(KQ_TotalRankMainCategory eCategory, int iSubCategory)
    {
        m_eMainCategoryIndex = eCategory;
        m_iSubCategoryIndex = iSubCategory;
        ResetLocalizeKEY(m_vMainCategoryLabel, m_strMainCategotyKEYs[(int)eCategory]);
        m_vCategoryIcons.ShowOnly((int)eCategory);
        m_vSubCategoryBtn.Owner.SetActive(eCategory != Guild);
        if (eCategory != Guild)
            ResetLocalizeKEY(m_vSubCategoryLabel, SubCategoryKEYs[iSubCategory]);

        // Hide the old rows. TryShowPage shows m_vPage again when the new list has been loaded.
        m_vPage.SetActive(false);

        // The pager sends the requests that ResetRankList creates.
        m_vPager.Open(ResetRankList);
    }

    /// <summary>
    /// Creates the request for a page of the selected list. The caller has to send it. The reply also contains the
    /// player's own rank.
    /// </summary>
    private IEnumerator? ResetRankList(int iPage)
    {
        const byte WeeklyRanking = 0;
        const byte TotalRanking = 1;

        byte btList = (byte)m_iSubCategoryIndex;
        switch (m_eMainCategoryIndex)
        {
            case Character:
                // In the list of a class, the player is ranked with their hero of that class.
                long lRankedHero = Account.GetCharDB(RankedSlot)?.a_lSerialNO ?? 0;
                return Account.DoAPI_RANKING_CHARACTER(lRankedHero, btList, iPage);
            case Equipment:
                var vSelectedHero = Account.GetCharacterDB();
                if (vSelectedHero == null)
                    return null;

                long lOwnItem = EquippedItem?.a_lGUID ?? 0;
                return Account.DoAPI_RANKING_EQUIPMENT(vSelectedHero.a_lSerialNO, lOwnItem, btList, iPage);
            case Guild:
                return Account.DoAPI_GUILD_LOAD_RANK(iPage, CreateEventDelegate(this, nameof(ResetGuildRankInfo)));
            case Mercenary:
                byte btKind = (byte)MercenaryKindOf(btList);
                byte btPeriod = IsWeekly(btList) ? WeeklyRanking : TotalRanking;
                return Account.DoAPI_RANKING_MERCENARY(btKind, iPage, btPeriod, vResultDelegate: null);
            default:
                return null;
        }
    }

    /// <summary>
    /// Shows the area of the page if the loaded page belongs to the selected ranking. It may belong to another one if
    /// the player has changed the ranking, or has closed the window and opened it again.
    /// </summary>
    /// <param name="strEmptyKEY">Text key of the message for an empty page.</param>
    private bool TryShowPage(
        KQ_TotalRankMainCategory eCategory,
        int iRows,
        float fRefreshTime,
        string? strEmptyKEY = null
    )
    {
        if (eCategory != m_eMainCategoryIndex || !m_vPager.TryShowPage(iRows))
            return false;

        if (iRows == 0 && strEmptyKEY != null)
            ShowMessage(strEmptyKEY);

        m_vPage.SetActive(true);
        m_vRankingRefreshTimerLabel.RunFor(fRefreshTime);
        return true;
    }

    /// <summary>
    /// Fills the player's own entry and the list. If the same page was only loaded again, it stays scrolled.
    /// </summary>
    private void ResetRankingList<T>(T vOwn, IEnumerable<T> vRows, Action<KQ_TotalRankingItemCtrl, T> onFill)
    {
        m_vMyItem.InitBoard(bMY: true);
        onFill(m_vMyItem, vOwn);
        m_vList.Show(vRows, onFill);
        if (!m_vPager.IsSamePageReloaded)
            m_vList.Scroll.ResetToStart();
    }
}

/// <summary>List of the four rankings, which opens below a button of the rankings window.</summary>
public class KQ_SelectRankingTabCtrl : KQ_Component
{
    private const float Gap = 4;

    [Needed]
    public Widget m_vPlate = null!;

    /// <summary>Buttons, by <see cref="KQ_TotalRankMainCategory"/>.</summary>
    [Needed]
    public Button[] m_vTabs = [];

    /// <summary>Opens the list below a widget.</summary>
    /// <param name="eShown">The selected ranking, which is highlighted.</param>
    public void Open(Widget vUnder, KQ_TotalRankMainCategory eShown)
    {
        var vBounds = vUnder.ScreenBounds;
        m_vPlate.Owner.Position = new Vector3(
            vBounds.Centre.X,
            vBounds.Centre.Y - (vBounds.Height + m_vPlate.Size.Y) / 2 - Gap,
            0
        );
        m_vTabs.At((int)eShown)?.Chosen = true;
    }

    /// <summary>Shows the ranking of the pressed button, and closes the list.</summary>
    public void OnClickTab(KQ_IndexCtrl? vTab)
    {
        if (!vTab.Exists())
            return;

        int iIndex = vTab.a_iIndex;
        if (iIndex < 0 || iIndex >= (int)Count)
            return;

        Close();
        CurrentScreen?.a_vTotalRankingCTRL?.ChangeCategoryTab((KQ_TotalRankMainCategory)iIndex);
    }

    public void Close() => DestroyObjectOf(this);
}
