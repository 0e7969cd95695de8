using static Orvane.Game.GuildUiHelper;
using static Orvane.Game.KQ_TotalRankMainCategory;

namespace Orvane.Game;

public enum KQ_TotalRankMainCategory
{
    Character = 0,
    Equipment = 1,
    Guild = 2,
    Mercenary = 3,
    Count = 4,
}

/// <summary>All rankings in one window: a page of one of them, and the player's own row below it.</summary>
public class KQ_TotalRankingCtrl : KQ_SimpleComp, ILiveView
{
    public const int MAXIMUM_ITEM_COUNT = KQ_Constant.m_iRankPageLength;
    public const int SUB_CATEGORY_CLASS_COUNT = 4;
    public const int SUB_CATEGORY_EQUIPMENT_COUNT = 10;

    /// <summary>The mercenaries' lists are those of all time and then those of the week, each for both kinds.</summary>
    public const int FirstWeeklyList = 2;

    private static readonly string[] m_strMainCategotyKEYs =
    [
        "text_key_ui_ranking_main_category_01",
        "text_key_ui_ranking_main_category_02",
        "text_key_ui_lobby_guild",
        "text_key_mercenary",
    ];

    private static readonly string[] m_strSubCategotyClassKEYs = ItemCategoryKEYs(11, SUB_CATEGORY_CLASS_COUNT);
    private static readonly string[] m_strSubCategotyEquipmentKEYs = ItemCategoryKEYs(1, SUB_CATEGORY_EQUIPMENT_COUNT);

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

    [Needed]
    public Widget m_vSubCategoryBtn = null!;

    [Needed]
    public RankPager m_vPager = null!;

    [Needed]
    public ListView m_vList = null!;

    [Needed]
    public KQ_TotalRankingItemCtrl m_vMyItem = null!;

    /// <summary>By category.</summary>
    [Needed]
    public SceneObject?[] m_vCategoryIcons = [];

    /// <summary>Previous and next.</summary>
    [Needed]
    public SceneObject[] m_vMainCategoryChangeButtons = [];

    /// <summary>All that an answer fills. It is hidden from a change of ranking until then.</summary>
    [Needed]
    public SceneObject m_vPage = null!;

    private KQ_TotalRankMainCategory m_eMainCategoryIndex;
    private int m_iSubCategoryIndex;

    public int a_iCurrentPage => m_vPager.Page;

    private string[] SubCategoryKEYs =>
        m_eMainCategoryIndex switch
        {
            Character => m_strSubCategotyClassKEYs,
            Equipment => m_strSubCategotyEquipmentKEYs,
            Mercenary => m_strSubmercenaryMercenaryKEY,
            _ => [],
        };

    /// <summary>The hero whose rank the character list tells. Slot and class go together.</summary>
    private byte RankedSlot => m_iSubCategoryIndex == 0 ? Account.a_btSlotIndex : (byte)(m_iSubCategoryIndex - 1);

    private KQ_GearItem? WornItem => Account.GetCharacterDB()?.GetGearItem((KQ_EquipPart)m_iSubCategoryIndex);

    public virtual void InitCtrl() => InitCtrl(Character, 0);

    /// <param name="iIndex">For the mercenaries, the kind whose weekly list is shown.</param>
    public virtual void InitCtrl(KQ_TotalRankMainCategory eRankingType, int iIndex) =>
        ChangeInfo(eRankingType, eRankingType != Mercenary ? 0 : FirstWeeklyList + (iIndex == 0 ? 0 : 1));

    public void ChangeCategoryTab(KQ_TotalRankMainCategory eType)
    {
        if (eType != m_eMainCategoryIndex)
            ChangeInfo(eType, 0);
    }

    public void OnChangeMainCategory(SceneObject vButton)
    {
        var iStep = vButton == m_vMainCategoryChangeButtons[0] ? (int)Count - 1 : 1;
        ChangeCategoryTab((KQ_TotalRankMainCategory)(((int)m_eMainCategoryIndex + iStep) % (int)Count));
    }

    public void OnClickCategoryTab(Widget vBtn) =>
        CurrentScreen
            ?.AddPopup<KQ_SelectRankingTabCtrl>(KQ_Constant.m_strSelectRankingTabPopupUI)
            ?.Open(vBtn, m_eMainCategoryIndex);

    public void OnSubCategoryOnOff() =>
        DropDownList.Open(m_vSubCategoryBtn, SubCategoryKEYs, m_iSubCategoryIndex, OnSubCategoryItemSelect);

    public void OnSubCategoryItemSelect(int iIndex)
    {
        if (iIndex != m_iSubCategoryIndex && iIndex < SubCategoryKEYs.Length)
            ChangeInfo(m_eMainCategoryIndex, iIndex);
    }

    public void OnCloseRanking() => CurrentScreen?.OnCloseTotalRanking();

    /// <summary>The own row, and the buttons of guilds for one who has none.</summary>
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
            Reload();
    }

    /// <summary>The lists are made anew every hour.</summary>
    public void Reload() => m_vPager.Reload();

    public void TryResetGuildRanking()
    {
        if (m_eMainCategoryIndex == Guild)
            m_vPager.Reload();
    }

    public void RankCharacterResult(
        tagRANKINGINFO vMYINFO,
        float fRefreshTime,
        IReadOnlyList<tagRANKINGINFO> vRANKINGINFOs
    )
    {
        if (!TakePage(Character, vRANKINGINFOs.Count, fRefreshTime, "text_key_ui_rank_last_page"))
            return;

        if (vMYINFO.m_iRanking == 0)
        {
            (vMYINFO.m_btClassID, vMYINFO.m_lEXP) = (
                (byte)(RankedSlot + 1),
                Account.GetCharDB(RankedSlot)?.a_lEXP ?? 0
            );
        }
        ResetRankingList(vMYINFO, vRANKINGINFOs, (vRow, vINFO) => vRow.ResetCharacterRankInfo(vINFO));
    }

    public void RankEquipmentResult(
        tagRANKINGINFO vMYINFO,
        float fRefreshTime,
        IReadOnlyList<tagRANKINGINFO> vRANKINGINFOs
    )
    {
        if (!TakePage(Equipment, vRANKINGINFOs.Count, fRefreshTime, "text_key_ui_ranking_renewaling_msg"))
            return;

        vMYINFO.m_vGearITEM = WornItem;
        ResetRankingList(vMYINFO, vRANKINGINFOs, (vRow, vINFO) => vRow.ResetEquipmentRankInfo(vINFO));
    }

    public void RankMercenaryResult(
        tagRANKINGINFO vMYINFO,
        float fRefreshTime,
        IReadOnlyList<tagRANKINGINFO> vRANKINGINFOs
    )
    {
        var btType = (byte)m_iSubCategoryIndex;
        if (TakePage(Mercenary, vRANKINGINFOs.Count, fRefreshTime))
            ResetRankingList(vMYINFO, vRANKINGINFOs, (vRow, vINFO) => vRow.ResetMercenaryRankInfo(vINFO, btType));
    }

    public void ResetGuildRankInfo(
        KQ_GuildRankingDATA[] vRankDATA,
        int iGuildRank,
        int iGuildHonor,
        int iMyHonor,
        int iSecond,
        int iMemberCount
    )
    {
        if (!TakePage(Guild, vRankDATA.Length, iSecond))
            return;

        var vOwn = new KQ_GuildRankingDATA
        {
            a_iRank = iGuildRank,
            a_iGuildHonor = iGuildHonor,
            a_iMemberCount = iMemberCount,
            a_iSymbolID = Account.a_vGuild?.a_iSymbolID ?? -1,
            a_strGuildName = Account.a_vGuild?.a_strGuildName ?? "",
        };
        ResetRankingList(vOwn, vRankDATA, (vRow, vGuild) =>
            vRow.ResetGuildRankInfo(vGuild, vGuild == vOwn, vGuild == vOwn ? iMyHonor : 0)
        );
    }

    private static string[] ItemCategoryKEYs(int iFirst, int iCount) =>
        [.. Enumerable.Range(iFirst, iCount).Select(iNumber => $"text_key_ui_ranking_item_category_{iNumber:00}")];

    private void ChangeInfo(KQ_TotalRankMainCategory eCategory, int iSubCategory)
    {
        (m_eMainCategoryIndex, m_iSubCategoryIndex) = (eCategory, iSubCategory);
        ResetLocalizeKEY(m_vMainCategoryLabel, m_strMainCategotyKEYs[(int)eCategory]);
        m_vCategoryIcons.ShowOnly((int)eCategory);
        m_vSubCategoryBtn.Owner.SetActive(eCategory != Guild);
        if (eCategory != Guild)
            ResetLocalizeKEY(m_vSubCategoryLabel, SubCategoryKEYs[iSubCategory]);
        m_vPage.SetActive(false);
        m_vPager.Open(ResetRankList);
    }

    private IEnumerator? ResetRankList(int iPage)
    {
        var btType = (byte)m_iSubCategoryIndex;
        return m_eMainCategoryIndex switch
        {
            Character => Account.DoAPI_RANKING_CHARACTER(
                Account.GetCharDB(RankedSlot)?.a_lSerialNO ?? 0,
                btType,
                iPage
            ),
            Equipment when Account.GetCharacterDB() is { } vHero => Account.DoAPI_RANKING_EQUIPMENT(
                vHero.a_lSerialNO,
                WornItem?.a_lGUID ?? 0,
                btType,
                iPage
            ),
            Guild => Account.DoAPI_GUILD_LOAD_RANK(iPage, CreateEventDelegate(this, nameof(ResetGuildRankInfo))),
            Mercenary => Account.DoAPI_RANKING_MERCENARY(
                (byte)(btType & 1),
                iPage,
                (byte)(btType < FirstWeeklyList ? 1 : 0),
                null
            ),
            _ => null,
        };
    }

    /// <summary>An answer may also be meant for a window that was closed before this one opened.</summary>
    private bool TakePage(KQ_TotalRankMainCategory eCategory, int iRows, float fRefreshTime, string? strEmptyKEY = null)
    {
        if (eCategory != m_eMainCategoryIndex || !m_vPager.AcceptPage(iRows))
            return false;

        if (iRows == 0 && strEmptyKEY != null)
            ShowMessage(strEmptyKEY);
        m_vPage.SetActive(true);
        m_vRankingRefreshTimerLabel.RunFor(fRefreshTime);
        return true;
    }

    private void ResetRankingList<T>(T vOwn, IEnumerable<T> vRows, Action<KQ_TotalRankingItemCtrl, T> onFill)
    {
        m_vMyItem.InitBoard(true);
        onFill(m_vMyItem, vOwn);
        m_vList.Show(vRows, onFill);
        if (!m_vPager.HasRenewed)
            m_vList.Scroll.ResetToStart();
    }
}

/// <summary>The four rankings to pick from, under the window's category button.</summary>
public class KQ_SelectRankingTabCtrl : KQ_Component
{
    private const float Gap = 4;

    [Needed]
    public Widget m_vPlate = null!;

    /// <summary>By category.</summary>
    [Needed]
    public Button[] m_vTabs = [];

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

    public void OnClickTab(KQ_IndexCtrl? vTab)
    {
        if (vTab.OrNull()?.a_iIndex is not (>= 0 and < (int)Count and var iIndex))
            return;

        Close();
        CurrentScreen?.a_vTotalRankingCTRL?.ChangeCategoryTab((KQ_TotalRankMainCategory)iIndex);
    }

    public void Close() => Discard(this);
}
