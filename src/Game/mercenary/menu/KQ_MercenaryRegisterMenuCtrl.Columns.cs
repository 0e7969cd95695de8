namespace Orvane.Game;

// The three columns, and the reward that the week's standing earns.
public partial class KQ_MercenaryRegisterMenuCtrl
{
    /// <summary>The class of the week's best while there is none.</summary>
    public const byte Nobody = 255;

    [TextKey]
    private const string NoDataKey = "text_key_ui_none_data";

    private const float LastBand = 100;

    /// <summary>By <see cref="KQ_MercenaryInfoType"/>.</summary>
    [Needed]
    public LocalizedLabel[] m_vTitleValueLocalizations = [];

    /// <summary>By column.</summary>
    [Needed]
    public Label[] m_vRankingValueLabels = [],
        m_vPointValueLabels = [];

    /// <summary>By column: the badge of the grade.</summary>
    [Needed]
    public KQ_IconCtrl[] m_vIconCtrls = [];

    /// <summary>By class.</summary>
    public SceneObject?[]? m_vFirstClassICONs;

    public SceneObject? m_vFirstClassIconBack;
    public Label? m_vFirstName,
        m_vFirstLevel,
        m_vCurrentRewardLabel;
    public KQ_IconCtrl? m_vCurrentRewardIcon;

    public enum KQ_MercenaryInfoType
    {
        MyWeek,
        FirstWeek,
        MyTotal,
        count,
    }

    /// <summary>The seconds until the weekly reward, as of the last load.</summary>
    public float a_fRankingRefreshTime { get; private set; }

    private KQ_MercenaryGradeType LowestGrade =>
        m_eCurrentKindType == KQ_MercenaryKindType.Command
            ? KQ_MercenaryGradeType.Command_1
            : KQ_MercenaryGradeType.Selection_1;

    private KQ_MercenaryGradeType HighestGrade =>
        m_eCurrentKindType == KQ_MercenaryKindType.Command
            ? KQ_MercenaryGradeType.Command_8
            : KQ_MercenaryGradeType.Selection_8;

    public void ResetWeekInfoData(int iRanking, tagRANKINGINFO vRanking, float fPercent, int iSecond, int iWeekPoint)
    {
        ResetMyWeekInfoData(iRanking, fPercent, iSecond, iWeekPoint);
        ResetFirstWeekInfoData(vRanking);
    }

    public void ResetMyWeekInfoData(int iRanking, float fPercent, int iSecond, int iWeekPoint)
    {
        if (Hero?.a_vMercenaryData is not { } vRecord)
            return;

        vRecord.SetWeekPoint(m_eCurrentKindType, iWeekPoint);
        var iPoint = vRecord.GetPoint(m_eCurrentKindType, bWeek: true);
        var vRow = GetWeekMercenaryGradeData(iRanking, fPercent, iPoint);
        ResetColumn(
            KQ_MercenaryInfoType.MyWeek,
            iPoint == 0 ? 0 : iRanking,
            iPoint,
            vRow?.a_strRankTitleKEY,
            vRow?.a_eGrade ?? LowestGrade
        );
        ResetReward(vRow, iSecond);
    }

    public void ResetFirstWeekInfoData(tagRANKINGINFO vRanking)
    {
        var bSomebody = vRanking.m_btClassID != Nobody;
        var vRow = bSomebody
            ? KQ_WeekMercenaryGradeData.GetMercenaryGradeData(m_eCurrentKindType, vRanking.m_iRanking)
            : null;
        m_vFirstClassIconBack.OrNull()?.SetActive(bSomebody);
        m_vFirstClassICONs.ShowOnly(vRanking.m_btClassID - 1);
        ResetFormatKEY(
            m_vFirstName,
            m_strValueKEY,
            bSomebody ? ColourTags.Escape(vRanking.m_strNickName) : Localization.Get(NoDataKey)
        );
        ResetFormatKEY(
            m_vFirstLevel,
            bSomebody ? "text_key_ui_format_level" : NoDataKey,
            KQ_LevelData.ExpToLevelData(vRanking.m_lEXP)?.a_iLevel
        );
        ResetColumn(
            KQ_MercenaryInfoType.FirstWeek,
            vRanking.m_iRanking,
            bSomebody ? vRanking.m_iMercenaryPoint : null,
            vRow?.a_strRankTitleKEY,
            vRow?.a_eGrade ?? HighestGrade
        );
    }

    public KQ_WeekMercenaryGradeData? GetWeekMercenaryGradeData(int iRanking, float fPercent, int iPoint) =>
        iPoint != 0 && iRanking is >= 1 and <= 3
            ? KQ_WeekMercenaryGradeData.GetMercenaryGradeData(m_eCurrentKindType, iRanking)
            : KQ_WeekMercenaryGradeData.GetMercenaryGradeData(
                m_eCurrentKindType,
                iPoint == 0 ? LastBand : fPercent,
                bRanking: false
            );

    public void ResetReward(KQ_WeekMercenaryGradeData? vDATA, int iSecond)
    {
        if (vDATA == null)
            return;

        string? strExplain = null;
        m_vCurrentRewardIcon
            .OrNull()
            ?.SetResourceImage(vDATA.a_eRewardType, 0, KQ_IconCtrl.m_iPlainPicture, ref strExplain);
        var strAmount = Localization.Format("text_key_ui_format_wealth", vDATA.a_iRewardVaiue);
        ResetFormatKEY(m_vCurrentRewardLabel, "text_key_ui_format_magnification_val", strAmount);
        a_fRankingRefreshTime = iSecond;
    }

    public void ResetTotalInfoData(int iRanking)
    {
        var iPoint = Hero?.a_vMercenaryData.GetPoint(m_eCurrentKindType, bWeek: false) ?? 0;
        var vGrade = GetMercenaryGradeData(iRanking, iPoint);
        ResetColumn(
            KQ_MercenaryInfoType.MyTotal,
            iPoint == 0 ? 0 : iRanking,
            iPoint,
            vGrade?.a_strGradeName,
            vGrade?.a_eGrade ?? LowestGrade
        );
    }

    public KQ_MercenaryGradeData? GetMercenaryGradeData(int iRanking, int iMercenaryPoint) =>
        KQ_MercenaryGradeData.GetRankedGradeData(m_eCurrentKindType, iRanking, iMercenaryPoint);

    /// <summary>Nothing of the other tab stays, should the load fail.</summary>
    private void ClearColumns()
    {
        ResetColumn(KQ_MercenaryInfoType.MyWeek, 0, null, null, LowestGrade);
        ResetColumn(KQ_MercenaryInfoType.MyTotal, 0, null, null, LowestGrade);
        ResetFirstWeekInfoData(new tagRANKINGINFO { m_btClassID = Nobody });
        m_vCurrentRewardIcon.OrNull()?.DisableImgs();
        ResetFormatKEY(m_vCurrentRewardLabel, NoDataKey);
    }

    /// <summary>A badge that comes without a title has yet to be earned, and is faint.</summary>
    private void ResetColumn(
        KQ_MercenaryInfoType eColumn,
        int iRanking,
        int? iPoint,
        string? strTitleKEY,
        KQ_MercenaryGradeType eGrade
    )
    {
        var (i, bTitled) = ((int)eColumn, !string.IsNullOrEmpty(strTitleKEY));
        ResetFormatKEY(m_vRankingValueLabels[i], iRanking == 0 ? NoDataKey : "text_key_format_ranking", iRanking);
        ResetFormatKEY(m_vPointValueLabels[i], iPoint == null ? NoDataKey : "text_key_ui_format_wealth", iPoint);
        ResetLocalizeKEY(m_vTitleValueLocalizations[i], bTitled ? strTitleKEY : NoDataKey);
        m_vIconCtrls[i].SetMercenaryImage(eGrade)?.m_SPRITE.OrNull()?.Alpha = bTitled ? 1 : 0.3f;
    }
}
