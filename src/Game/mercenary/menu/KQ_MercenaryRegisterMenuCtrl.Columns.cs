namespace Orvane.Game;

// The three columns with the week's own rank, the week's best mercenary and the total rank, and the weekly reward.
public partial class KQ_MercenaryRegisterMenuCtrl
{
    /// <summary>Class id that means that no mercenary has points this week.</summary>
    public const byte Nobody = 255;

    [TextKey]
    private const string NoDataKey = "text_key_ui_none_data";

    /// <summary>Percentage that includes the whole ranking. Heroes without points are at its end.</summary>
    private const float WholeRanking = 100;

    private const float UnearnedBadgeAlpha = 0.3f;

    /// <summary>Titles, by <see cref="KQ_MercenaryInfoType"/>.</summary>
    [Needed]
    public LocalizedLabel[] m_vTitleValueLocalizations = [];

    /// <summary>Ranks and points, by <see cref="KQ_MercenaryInfoType"/>.</summary>
    [Needed]
    public Label[] m_vRankingValueLabels = [],
        m_vPointValueLabels = [];

    /// <summary>Badges of the grades, by <see cref="KQ_MercenaryInfoType"/>.</summary>
    [Needed]
    public KQ_IconCtrl[] m_vIconCtrls = [];

    /// <summary>Pictures of the week's best mercenary, by class.</summary>
    public SceneObject?[]? m_vFirstClassICONs;

    public SceneObject? m_vFirstClassIconBack;
    public Label? m_vFirstName,
        m_vFirstLevel,
        m_vCurrentRewardLabel;
    public KQ_IconCtrl? m_vCurrentRewardIcon;

    /// <summary>The columns of the menu.</summary>
    public enum KQ_MercenaryInfoType
    {
        MyWeek,
        FirstWeek,
        MyTotal,
        count,
    }

    /// <summary>Seconds until the weekly reward, counted from the last time that the ranks were loaded.</summary>
    public float a_fSecondsToReward { get; private set; }

    private KQ_MercenaryGradeType LowestGrade =>
        m_eCurrentKindType == KQ_MercenaryKindType.Command
            ? KQ_MercenaryGradeType.Command_1
            : KQ_MercenaryGradeType.Selection_1;

    private KQ_MercenaryGradeType HighestGrade =>
        m_eCurrentKindType == KQ_MercenaryKindType.Command
            ? KQ_MercenaryGradeType.Command_8
            : KQ_MercenaryGradeType.Selection_8;

    /// <summary>Shows the hero's weekly rank and reward, and the week's best mercenary.</summary>
    /// <param name="vRanking">The week's best mercenary.</param>
    /// <param name="fPercent">The hero's place in the ranking in percent.</param>
    /// <param name="iSecond">Seconds until the weekly reward.</param>
    public void ResetWeekInfoData(int iRanking, tagRANKINGINFO vRanking, float fPercent, int iSecond, int iWeekPoint)
    {
        ResetMyWeekInfoData(iRanking, fPercent, iSecond, iWeekPoint);
        ResetFirstWeekInfoData(vRanking);
    }

    /// <summary>Shows the hero's weekly rank, points and title, and the reward that they bring.</summary>
    /// <param name="fPercent">Upper part of the ranking to which the hero belongs, in percent.</param>
    /// <param name="iSecond">Seconds until the reward is paid.</param>
    public void ResetMyWeekInfoData(int iRanking, float fPercent, int iSecond, int iWeekPoint)
    {
        var vRecord = Hero?.a_vMercenaryData;
        if (vRecord == null)
            return;

        // If the reply has no points, iWeekPoint is -1 and the points that are known stay.
        vRecord.SetWeekPoint(m_eCurrentKindType, iWeekPoint);
        int iPoint = vRecord.GetPoint(m_eCurrentKindType, bWeek: true);
        var vRow = GetWeekMercenaryGradeData(iRanking, fPercent, iPoint);

        // Without points, the hero has no rank.
        ResetColumn(
            KQ_MercenaryInfoType.MyWeek,
            iRanking: iPoint == 0 ? 0 : iRanking,
            iPoint,
            strTitleKEY: vRow?.a_strRankTitleKEY,
            eGrade: vRow?.a_eGrade ?? LowestGrade
        );
        ResetReward(vRow, iSecond);
    }

    /// <summary>Shows the week's best mercenary. The class id <see cref="Nobody"/> means that there is none.</summary>
    public void ResetFirstWeekInfoData(tagRANKINGINFO vRanking)
    {
        bool bExists = vRanking.m_btClassID != Nobody;
        m_vFirstClassIconBack.OrNull()?.SetActive(bExists);
        if (!bExists)
        {
            ShowNobody(vRanking.m_iRanking);
            return;
        }

        m_vFirstClassICONs.ShowOnly(vRanking.m_btClassID - 1);
        int? iLevel = KQ_LevelData.ExpToLevelData(vRanking.m_lEXP)?.a_iLevel;
        ResetFormatKEY(m_vFirstName, PlainValueKey, ColourTags.Escape(vRanking.m_strNickName));
        ResetFormatKEY(m_vFirstLevel, "text_key_ui_format_level", iLevel);

        var vRow = KQ_WeekMercenaryGradeData.GetMercenaryGradeData(m_eCurrentKindType, vRanking.m_iRanking);
        ResetColumn(
            KQ_MercenaryInfoType.FirstWeek,
            vRanking.m_iRanking,
            vRanking.m_iMercenaryPoint,
            strTitleKEY: vRow?.a_strRankTitleKEY,
            eGrade: vRow?.a_eGrade ?? HighestGrade
        );
    }

    /// <summary>
    /// Returns the weekly title and reward: by rank for the best three, and for all others by their percentage.
    /// </summary>
    public KQ_WeekMercenaryGradeData? GetWeekMercenaryGradeData(int iRanking, float fPercent, int iPoint)
    {
        bool hasTitledRank = iPoint != 0 && iRanking is >= 1 and <= KQ_MercenaryGradeData.TitledRanks;
        if (hasTitledRank)
            return KQ_WeekMercenaryGradeData.GetMercenaryGradeData(m_eCurrentKindType, iRanking);

        float fShownPercent = iPoint == 0 ? WholeRanking : fPercent;
        return KQ_WeekMercenaryGradeData.GetMercenaryGradeData(m_eCurrentKindType, fShownPercent, bRanking: false);
    }

    /// <summary>Shows that the week has no best mercenary yet.</summary>
    private void ShowNobody(int iRanking)
    {
        m_vFirstClassICONs.HideAll();
        ResetFormatKEY(m_vFirstName, PlainValueKey, Localization.Get(NoDataKey));
        ResetFormatKEY(m_vFirstLevel, NoDataKey);

        // Without a title, the badge is faint. It shows the grade that the best mercenary gets.
        ResetColumn(KQ_MercenaryInfoType.FirstWeek, iRanking, iPoint: null, strTitleKEY: null, eGrade: HighestGrade);
    }

    /// <summary>Shows the weekly reward and notes when it is paid.</summary>
    /// <param name="iSecond">Seconds until the reward is paid.</param>
    public void ResetReward(KQ_WeekMercenaryGradeData? vDATA, int iSecond)
    {
        if (vDATA == null)
            return;

        m_vCurrentRewardIcon.OrNull()?.ShowResource(vDATA.a_eRewardType, iShopID: 0);
        var strAmount = Localization.Format("text_key_ui_format_wealth", vDATA.a_iRewardVaiue);
        ResetFormatKEY(m_vCurrentRewardLabel, "text_key_ui_format_magnification_val", strAmount);
        a_fSecondsToReward = iSecond;
    }

    /// <summary>Shows the hero's total rank, points and title.</summary>
    public void ResetTotalInfoData(int iRanking)
    {
        int iPoint = Hero?.a_vMercenaryData.GetPoint(m_eCurrentKindType, bWeek: false) ?? 0;
        var vGrade = GetMercenaryGradeData(iRanking, iPoint);
        ResetColumn(
            KQ_MercenaryInfoType.MyTotal,
            iRanking: iPoint == 0 ? 0 : iRanking,
            iPoint,
            strTitleKEY: vGrade?.a_strGradeName,
            eGrade: vGrade?.a_eGrade ?? LowestGrade
        );
    }

    public KQ_MercenaryGradeData? GetMercenaryGradeData(int iRanking, int iMercenaryPoint) =>
        KQ_MercenaryGradeData.GetRankedGradeData(m_eCurrentKindType, iRanking, iMercenaryPoint);

    /// <summary>Empties the columns, so that they don't show the other tab's values if the request fails.</summary>
    private void ClearColumns()
    {
        ResetColumn(KQ_MercenaryInfoType.MyWeek, iRanking: 0, iPoint: null, strTitleKEY: null, LowestGrade);
        ResetColumn(KQ_MercenaryInfoType.MyTotal, iRanking: 0, iPoint: null, strTitleKEY: null, LowestGrade);
        ResetFirstWeekInfoData(new tagRANKINGINFO { m_btClassID = Nobody });
        m_vCurrentRewardIcon.OrNull()?.DisableImgs();
        ResetFormatKEY(m_vCurrentRewardLabel, NoDataKey);
    }

    /// <summary>Shows rank, points, title and badge in a column.</summary>
    /// <param name="iRanking">The rank, or 0 if there is none.</param>
    /// <param name="iPoint">The points, or null if they are unknown.</param>
    /// <param name="strTitleKEY">Text key of the title. Without a title, the badge is faint.</param>
    private void ResetColumn(
        KQ_MercenaryInfoType eColumn,
        int iRanking,
        int? iPoint,
        string? strTitleKEY,
        KQ_MercenaryGradeType eGrade
    )
    {
        int iColumn = (int)eColumn;
        bool bHasTitle = !string.IsNullOrEmpty(strTitleKEY);
        ResetFormatKEY(m_vRankingValueLabels[iColumn], iRanking == 0 ? NoDataKey : "text_key_format_ranking", iRanking);
        ResetFormatKEY(m_vPointValueLabels[iColumn], iPoint == null ? NoDataKey : "text_key_ui_format_wealth", iPoint);
        ResetLocalizeKEY(m_vTitleValueLocalizations[iColumn], bHasTitle ? strTitleKEY : NoDataKey);

        var vBadge = m_vIconCtrls[iColumn].SetMercenaryImage(eGrade)?.m_SPRITE.OrNull();
        vBadge?.Alpha = bHasTitle ? 1 : UnearnedBadgeAlpha;
    }
}
