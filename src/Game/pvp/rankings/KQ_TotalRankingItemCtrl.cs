using static Orvane.Game.GuildUiHelper;

namespace Orvane.Game;

public enum KQ_RankStateType
{
    Char,
    Item,
    Guild,
    Mercenary,
    Count,
}

/// <summary>A row of the ranking window, in the layout of the ranking that is shown.</summary>
public partial class KQ_TotalRankingItemCtrl : KQ_SimpleComp
{
    private const string Percentage = "text_key_ui_format_val_rate";

    /// <summary>By <see cref="KQ_RankStateType"/>.</summary>
    [Needed]
    public SceneObject?[] m_vRankingType = [];

    /// <summary>Face, level and name.</summary>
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

    /// <summary>With an item, and without one.</summary>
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

    /// <summary>Whose profile was asked for last: its answer does not name him.</summary>
    public static string a_strNickName => Client.State<Picked>().m_strPickName;

    public void InitBoard(bool bMY) => m_vBoard.Chosen = bMY;

    public void ResetCharacterRankInfo(tagRANKINGINFO vINFO)
    {
        if (ResetBasicLabel(KQ_RankStateType.Char, vINFO) is not { } vLevel)
            return;

        ResetFormatKEY(m_vEXP, "text_key_format_result_exp", vINFO.m_lEXP);
        ResetGauge(m_vExpGauge, m_vExpPer, vINFO.m_lEXP + vLevel.a_lEXP - vLevel.a_lTotalEXP, vLevel.a_lEXP);
    }

    public void ResetEquipmentRankInfo(tagRANKINGINFO vINFO)
    {
        ResetBasicLabel(KQ_RankStateType.Item, vINFO);
        ResetItemInfo(vINFO.m_vGearITEM);
    }

    /// <param name="btType">The list: of all time or of the week, and its kind in the lowest bit.</param>
    public void ResetMercenaryRankInfo(tagRANKINGINFO vINFO, byte btType)
    {
        ResetBasicLabel(KQ_RankStateType.Mercenary, vINFO);
        var eKind = (KQ_MercenaryKindType)(btType & 1);
        var (strPointKEY, strGradeKEY) =
            eKind == KQ_MercenaryKindType.Selection
                ? ("text_key_ui_ranking_selection_point", "text_key_ui_ranking_selection_grade")
                : ("text_key_ui_ranking_command_point", "text_key_ui_ranking_command_grade");
        var strGrade =
            btType < KQ_TotalRankingCtrl.FirstWeeklyList
                ? KQ_MercenaryGradeData
                    .GetRankedGradeData(eKind, vINFO.m_iRanking, vINFO.m_iMercenaryPoint)
                    ?.a_strGradeName
            : vINFO.m_iRanking is > 0 and <= RankBadge.Medals
                ? KQ_WeekMercenaryGradeData.GetMercenaryGradeData(eKind, vINFO.m_iRanking)?.a_strRankTitleKEY
            : null;
        ResetFormatKEY(m_vMercenaryPoint, strPointKEY, vINFO.m_iMercenaryPoint);
        m_vMercenaryGrade.Owner.SetActive(strGrade != null);
        if (strGrade != null)
            ResetFormatKEY(m_vMercenaryGrade, strGradeKEY, new LocalizedText(strGrade));
    }

    public void OnClickItem()
    {
        if (KQ_UIBase.a_vCurrentUI.OrNull() is not { } vScreen)
            return;

        (vScreen as KQ_SquareUI)?.OnCloseMercenaryRegisterMenu();
        switch (m_eRankType)
        {
            case KQ_RankStateType.Char or KQ_RankStateType.Mercenary when !CheckMyChar():
                Client.State<Picked>().m_strPickName = m_vINFO.m_strNickName;
                vScreen.StartWithInputLocked(
                    Account.DoAPI_RANK_LOAD_CHARPOWERINFO($"{m_vINFO.m_btGameDB}", m_vINFO.m_lCharNo, null)
                );
                break;
            case KQ_RankStateType.Item when m_vINFO.m_vGearITEM is { } vItem && !CheckMyChar():
                vScreen.StartWithInputLocked(Account.DoAPI_ITEM_INFO($"{m_vINFO.m_btItemGameDB}", vItem.a_lGUID));
                break;
            case KQ_RankStateType.Guild when m_vGuildRankingDATA is { a_strGuildName: not "" and var strName }:
                vScreen.StartWithInputLocked(
                    Account.DoAPI_GUILD_SEARCH(strName, CreateEventDelegate(this, nameof(OnGuildDetailInfoResponse)))
                );
                break;
        }
    }

    private void ResetGauge(ProgressBar vGauge, Label vPercentage, long lHas, long lNeeds)
    {
        var dFill = lNeeds > 0 ? Math.Clamp((double)lHas / lNeeds, 0, 1) : 1;
        vGauge.Value = (float)dFill;
        ResetFormatKEY(vPercentage, Percentage, (int)(dFill * 100));
    }

    private bool CheckMyChar()
    {
        var bOwn = m_vINFO.m_strNickName == Account.a_strNickName;
        if (bOwn)
            ShowMessage("text_key_ui_filter_my_nickname");
        return bOwn;
    }

    private void OnSelectRankType(KQ_RankStateType eType, int iRank)
    {
        m_eRankType = eType;
        m_vRankingType.ShowOnly((int)eType);
        m_vPlayer.SetActive(eType != KQ_RankStateType.Guild);
        m_vRank.Owner.SetActive(true);
        m_vRank.Show(iRank, "text_key_format_ranking", "-- ");
    }

    private KQ_LevelData? ResetBasicLabel(KQ_RankStateType eType, tagRANKINGINFO vINFO)
    {
        var vLevel = KQ_LevelData.ExpToLevelData(vINFO.m_lEXP);
        (m_vINFO, m_vGuildRankingDATA) = (vINFO, null);
        OnSelectRankType(eType, vINFO.m_iRanking);
        var eClass = (KQ_ClassType)vINFO.m_btClassID;
        eClass = KQ_ClassData.GetClassData(eClass) == null ? KQ_ClassType.burster : eClass;
        ShowPlayer(m_vClassIcon, m_vLevel, m_vNickname, eClass, vLevel?.a_iLevel ?? 1, vINFO.m_strNickName);
        return vLevel;
    }

    private void ResetItemInfo(KQ_GearItem? vItem)
    {
        m_vItemEquipState.ShowOnly(vItem?.a_vItemData != null ? 0 : 1);
        if (vItem?.a_vItemData is not { } vData)
            return;

        m_vItemCTRL.ResetToEmpty();
        m_vItemCTRL.ResetITEM(vItem, KQ_InventoryIconType.small, true);
        ResetFormatKEY(
            m_vItemName,
            PlainFormatKey,
            $"[{KQ_ResMGR.GetRatingColorHex(vItem.a_eGrade)}]{Localization.Get(vData.a_strNameKey)}[-]"
        );
        for (var i = 0; i < m_vItemStatNames.Length; i++)
        {
            // A low grade has not all of its row's stats yet.
            var iValue = i < vData.a_vUseSTATs.Length ? vItem.GetSTAT(vData.a_vUseSTATs[i]) : 0;
            m_vItemStatNames[i].Owner.SetActive(iValue > 0);
            m_vItemStatValues[i].Owner.SetActive(iValue > 0);
            if (iValue <= 0)
                continue;

            ResetFormatKEY(m_vItemStatNames[i], KQ_FormulaData.GetStatTypename(vData.a_vUseSTATs[i]));
            ResetWealth(m_vItemStatValues[i], iValue);
        }
    }

    private sealed class Picked
    {
        public string m_strPickName = "";
    }
}
