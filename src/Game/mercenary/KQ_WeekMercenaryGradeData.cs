namespace Orvane.Game;

/// <summary>The weekly title and reward of a rank, or of a band of the ranking that ends at a percentage.</summary>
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

    [NoColumn]
    public bool m_bRanking;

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
    public bool a_bRanking => m_bRanking;
    public int a_iRewardGrade => m_iRewardGrade;
    public KQ_ResourceType a_eRewardType => m_eRewardType;
    public int a_iRewardVaiue => m_iRewardVaiue;
    public string a_strRankTitleKEY => m_strRankTitleKEY;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_bRanking = KQ_JSONCtrl.GetBYTE(vData, "btRankType") == 1;
    }

    public static KQ_WeekMercenaryGradeData? GetMercenaryGradeData(KQ_MercenaryKindType eKindType, int iRanking) =>
        a_dicWeekMercenaryGradeData
            .GetValueOrDefault(eKindType)
            ?.Find(vRow => vRow.m_bRanking && vRow.m_iRewardGrade == iRanking);

    /// <summary>The narrowest band that holds the value; of two equal bands the later.</summary>
    public static KQ_WeekMercenaryGradeData? GetMercenaryGradeData(
        KQ_MercenaryKindType eKindType,
        float fValue,
        bool bRanking
    )
    {
        KQ_WeekMercenaryGradeData? vBand = null;
        foreach (var vRow in a_dicWeekMercenaryGradeData.GetValueOrDefault(eKindType) ?? [])
        {
            if (
                vRow.m_bRanking == bRanking
                && vRow.m_iRewardGrade >= fValue
                && vRow.m_iRewardGrade <= (vBand?.m_iRewardGrade ?? 100)
            )
            {
                vBand = vRow;
            }
        }
        return vBand;
    }
}
