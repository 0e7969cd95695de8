namespace Orvane.Game;

/// <summary>
/// The weekly title and reward of a rank (1 to 3), or of a percentage of the ranking, such as the best 10 %.
/// </summary>
[ChartRow(KQ_ChartType.WeekMercenaryGrade)]
public partial class KQ_WeekMercenaryGradeData : KQ_ChartData
{
    public static OrderedDictionary<
        KQ_MercenaryKindType,
        List<KQ_WeekMercenaryGradeData>
    > a_dicWeekMercenaryGradeData => RowIndex<KQ_MercenaryKindType, KQ_WeekMercenaryGradeData>.Lists;

    [Column(DefaultValue = 0)]
    public KQ_MercenaryKindType m_eMercenaryType = KQ_MercenaryKindType.None;

    [Column("iGradeType")]
    public KQ_MercenaryGradeType m_eGrade;

    /// <summary>True for a row of a rank, false for a row of a percentage.</summary>
    [NoColumn]
    public bool m_bRanking;

    /// <summary>The rank, or the percentage at which the row's part of the ranking ends.</summary>
    [Column("iValue")]
    public int m_iRewardGrade;

    [Column("iRewardType", DefaultValue = 0)]
    public KQ_ResourceType m_eRewardType = KQ_ResourceType.count;

    [Column("iRewardValue")]
    public int m_iRewardVaiue;

    [Column("strNameKey")]
    public string m_strRankTitleKEY = "";

    public KQ_MercenaryKindType a_eMercenaryType => m_eMercenaryType;
    public KQ_MercenaryGradeType a_eGrade => m_eGrade;
    public bool IsForSingleRank => m_bRanking;

    /// <summary>Where the rewarded part of the ranking ends, in percent. Only for rows without a single rank.</summary>
    public int EndPercent => m_iRewardGrade;

    public KQ_ResourceType a_eRewardType => m_eRewardType;
    public int a_iRewardVaiue => m_iRewardVaiue;
    public string a_strRankTitleKEY => m_strRankTitleKEY;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_bRanking = KQ_JSONCtrl.GetBYTE(vData, "btRankType") == 1;
    }

    /// <summary>Returns the title and reward of a rank from 1 to 3.</summary>
    public static KQ_WeekMercenaryGradeData? GetMercenaryGradeData(KQ_MercenaryKindType eKindType, int iRanking) =>
        a_dicWeekMercenaryGradeData
            .GetValueOrDefault(eKindType)
            ?.Find(vRow => vRow.m_bRanking && vRow.m_iRewardGrade == iRanking);

    /// <summary>
    /// Returns the row with the smallest limit that is not below the value. If two rows have the same limit, returns
    /// the later one. Ignores limits above 100.
    /// </summary>
    public static KQ_WeekMercenaryGradeData? GetMercenaryGradeData(
        KQ_MercenaryKindType eKindType,
        float fValue,
        bool bRanking
    ) =>
        a_dicWeekMercenaryGradeData
            .GetValueOrDefault(eKindType)
            ?.Where(vRow => vRow.m_bRanking == bRanking && vRow.m_iRewardGrade >= fValue && vRow.m_iRewardGrade <= 100)
            .OrderByDescending(vRow => vRow.m_iRewardGrade)
            .LastOrDefault();
}
