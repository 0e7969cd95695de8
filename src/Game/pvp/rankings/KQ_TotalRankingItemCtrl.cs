using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

/// <summary>Kinds of rows in the rankings window.</summary>
public enum KQ_RankStateType
{
    Char,
    Item,
    Guild,
    Mercenary,
    Count,
}

/// <summary>Row of the rankings window. It has a layout for each kind of ranking.</summary>
public partial class KQ_TotalRankingItemCtrl : KQ_SimpleComp
{
    private const string Percentage = "text_key_ui_format_val_rate";

    /// <summary>Layouts, by <see cref="KQ_RankStateType"/>.</summary>
    [Needed]
    public SceneObject?[] m_vRankingType = [];

    /// <summary>Contains the player's picture, level and name.</summary>
    [Needed]
    public SceneObject m_vPlayer = null!;

    [Needed]
    public Button m_vBoard = null!;

    [Needed]
    public RankBadge m_vRank = null!;

    [Needed]
    public Sprite m_vClassIcon = null!;

    [Needed]
    public Label m_vLevel = null!,
        m_vNickname = null!,
        m_vEXP = null!,
        m_vExpPer = null!,
        m_vItemName = null!;

    [Needed]
    public ProgressBar m_vExpGauge = null!;

    [Needed]
    public KQ_ItemCtrl m_vItemCTRL = null!;

    /// <summary>[0] values of the item, [1] note that the player has no such item.</summary>
    [Needed]
    public SceneObject?[] m_vItemEquipState = [];

    [Needed]
    public Label[] m_vItemStatNames = [],
        m_vItemStatValues = [];

    [Needed]
    public Label m_vMercenaryPoint = null!,
        m_vMercenaryGrade = null!;

    private KQ_RankStateType m_eRankType = KQ_RankStateType.Count;
    private tagRANKINGINFO m_vINFO;

    /// <summary>
    /// Name of the player whose profile was last requested from a ranking. The reply does not contain the name.
    /// </summary>
    public static string a_strNickName => Client.State<RequestedProfile>().m_strNickName;

    public void InitBoard(bool bMY) => m_vBoard.Chosen = bMY;

    /// <summary>Shows a hero with experience, and how close the hero is to the next level.</summary>
    public void ResetCharacterRankInfo(tagRANKINGINFO vINFO)
    {
        ResetBasicLabel(KQ_RankStateType.Char, vINFO);
        var vLevel = KQ_LevelData.ExpToLevelData(vINFO.m_lEXP);
        if (vLevel == null)
            return;

        // a_lTotalEXP is the experience at the end of the level, a_lEXP that of this level alone.
        long lExpInLevel = vINFO.m_lEXP - (vLevel.a_lTotalEXP - vLevel.a_lEXP);
        ResetFormatKEY(m_vEXP, "text_key_format_result_exp", vINFO.m_lEXP);
        ResetGauge(m_vExpGauge, m_vExpPer, lExpInLevel, vLevel.a_lEXP);
    }

    public void ResetEquipmentRankInfo(tagRANKINGINFO vINFO)
    {
        ResetBasicLabel(KQ_RankStateType.Item, vINFO);
        ResetItemInfo(vINFO.m_vGearITEM);
    }

    /// <summary>
    /// Shows a player with mercenary points and title. Players get points when they are hired (Selection) and when they
    /// hire others (Command).
    /// </summary>
    /// <param name="btType">Number of one of the four lists: Selection or Command, weekly or total.</param>
    public void ResetMercenaryRankInfo(tagRANKINGINFO vINFO, byte btType)
    {
        ResetBasicLabel(KQ_RankStateType.Mercenary, vINFO);

        var eKind = KQ_TotalRankingCtrl.MercenaryKindOf(btType);
        bool bIsSelection = eKind == KQ_MercenaryKindType.Selection;
        string strPointKey = bIsSelection ? "text_key_ui_ranking_selection_point" : "text_key_ui_ranking_command_point";
        ResetFormatKEY(m_vMercenaryPoint, strPointKey, vINFO.m_iMercenaryPoint);

        bool bIsWeekly = KQ_TotalRankingCtrl.IsWeekly(btType);
        string? strTitle = bIsWeekly ? FindWeeklyTitle(vINFO, eKind) : FindTotalTitle(vINFO, eKind);
        m_vMercenaryGrade.Owner.SetActive(strTitle != null);
        if (strTitle == null)
            return;

        string strGradeKey = bIsSelection ? "text_key_ui_ranking_selection_grade" : "text_key_ui_ranking_command_grade";
        ResetFormatKEY(m_vMercenaryGrade, strGradeKey, new LocalizedText(strTitle));
    }

    private static string? FindTotalTitle(tagRANKINGINFO vINFO, KQ_MercenaryKindType eKind) =>
        KQ_MercenaryGradeData.GetRankedGradeData(eKind, vINFO.m_iRanking, vINFO.m_iMercenaryPoint)?.a_strGradeName;

    /// <summary>Returns the title of the best three mercenaries of the week, and null for all others.</summary>
    private static string? FindWeeklyTitle(tagRANKINGINFO vINFO, KQ_MercenaryKindType eKind)
    {
        bool bHasMedal = vINFO.m_iRanking is > 0 and <= RankBadge.Medals;
        return bHasMedal
            ? KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKind, vINFO.m_iRanking)?.a_strRankTitleKEY
            : null;
    }

    /// <summary>
    /// Loads and shows the profile of the player, the item or the guild in this row. For the player's own entry, shows
    /// a message instead.
    /// </summary>
    public void OnClickItem()
    {
        var vScreen = KQ_UIBase.a_vCurrentUI.OrNull();
        if (vScreen == null)
            return;

        // If the player has opened the rankings from this menu, it is still open behind them.
        (vScreen as KQ_SquareUI)?.OnCloseMercenaryRegisterMenu();
        switch (m_eRankType)
        {
            case KQ_RankStateType.Char or KQ_RankStateType.Mercenary:
                RequestProfile(vScreen);
                break;
            case KQ_RankStateType.Item:
                RequestItem(vScreen);
                break;
            case KQ_RankStateType.Guild:
                RequestGuild(vScreen);
                break;
        }
    }

    private void RequestGuild(KQ_UIBase vScreen)
    {
        string strGuildName = m_vGuildRankingDATA?.a_strGuildName ?? "";
        if (strGuildName == "")
            return;

        vScreen.StartWithInputLocked(
            Account.DoAPI_GUILD_SEARCH(strGuildName, CreateEventDelegate(this, nameof(OnGuildDetailInfoResponse)))
        );
    }

    private void RequestItem(KQ_UIBase vScreen)
    {
        var vItem = m_vINFO.m_vGearITEM;
        if (vItem == null)
            return;

        bool bIsOwnEntry = CheckMyChar();
        if (!bIsOwnEntry)
            vScreen.StartWithInputLocked(Account.DoAPI_ITEM_INFO($"{m_vINFO.m_btItemGameDB}", vItem.a_lGUID));
    }

    private void RequestProfile(KQ_UIBase vScreen)
    {
        bool bIsOwnEntry = CheckMyChar();
        if (bIsOwnEntry)
            return;

        Client.State<RequestedProfile>().m_strNickName = m_vINFO.m_strNickName;
        vScreen.StartWithInputLocked(
            Account.DoAPI_RANK_LOAD_CHARPOWERINFO($"{m_vINFO.m_btGameDB}", m_vINFO.m_lCharNo, onFinish: null)
        );
    }

    /// <summary>Shows a value as a gauge and in percent. If nothing is required, the gauge is full.</summary>
    private void ResetGauge(ProgressBar vGauge, Label vPercentage, long lValue, long lRequired)
    {
        double dFill = lRequired > 0 ? Math.Clamp((double)lValue / lRequired, 0, 1) : 1;
        vGauge.Value = (float)dFill;
        ResetFormatKEY(vPercentage, Percentage, (int)(dFill * 100));
    }

    /// <summary>Returns whether this is the player's own entry. If so, a message says that it has no profile.</summary>
    private bool CheckMyChar()
    {
        bool bIsOwnEntry = m_vINFO.m_strNickName == Account.a_strNickName;
        if (bIsOwnEntry)
            ShowMessage("text_key_ui_filter_my_nickname");

        return bIsOwnEntry;
    }

    /// <summary>Shows the layout for a kind of ranking, with the rank.</summary>
    private void OnSelectRankType(KQ_RankStateType eType, int iRank)
    {
        m_eRankType = eType;
        m_vRankingType.ShowOnly((int)eType);
        m_vPlayer.SetActive(eType != KQ_RankStateType.Guild);
        m_vRank.Owner.SetActive(true);
        m_vRank.Show(iRank, "text_key_format_ranking", "-- ");
    }

    /// <summary>Shows rank, picture, level and name of a player.</summary>
    private void ResetBasicLabel(KQ_RankStateType eType, tagRANKINGINFO vINFO)
    {
        m_vINFO = vINFO;
        m_vGuildRankingDATA = null;
        OnSelectRankType(eType, vINFO.m_iRanking);

        // An unknown class has no picture, so show that of the first class.
        var eClass = (KQ_ClassType)vINFO.m_btClassID;
        bool bIsKnownClass = KQ_ClassData.GetClassData(eClass) != null;
        if (!bIsKnownClass)
            eClass = KQ_ClassType.burster;

        int iLevel = KQ_LevelData.ExpToLevelData(vINFO.m_lEXP)?.a_iLevel ?? 1;
        ShowPlayer(m_vClassIcon, m_vLevel, m_vNickname, eClass, iLevel, vINFO.m_strNickName);
    }

    /// <summary>Shows an item with its name and values, or a note that there is none.</summary>
    private void ResetItemInfo(KQ_GearItem? vItem)
    {
        const int ValuesOfItem = 0;
        const int NoteWithoutItem = 1;
        var vData = vItem?.a_vItemData;
        m_vItemEquipState.ShowOnly(vData != null ? ValuesOfItem : NoteWithoutItem);
        if (vItem == null || vData == null)
            return;

        m_vItemCTRL.ResetToEmpty();
        m_vItemCTRL.ResetITEM(vItem, KQ_InventoryIconType.small, bEnableDIFF: true);
        string strColour = KQ_ResMGR.GetRatingColorHex(vItem.a_eGrade);
        string strName = Localization.Get(vData.a_strNameKey);
        ResetFormatKEY(m_vItemName, PlainFormatKey, $"[{strColour}]{strName}[-]");
        ShowStats(vItem, vData);
    }

    private void ShowStats(KQ_GearItem vItem, KQ_ItemData vData)
    {
        for (int i = 0; i < m_vItemStatNames.Length; i++)
        {
            bool bHasStat = i < vData.a_vUseSTATs.Length;
            m_vItemStatNames[i].Owner.SetActive(bHasStat);
            m_vItemStatValues[i].Owner.SetActive(bHasStat);
            if (!bHasStat)
                continue;

            ResetFormatKEY(m_vItemStatNames[i], KQ_FormulaData.GetStatTypename(vData.a_vUseSTATs[i]));
            ResetWealth(m_vItemStatValues[i], vItem.GetSTAT(vData.a_vUseSTATs[i]));
        }
    }

    private sealed class RequestedProfile
    {
        public string m_strNickName = "";
    }
}
