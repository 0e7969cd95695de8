namespace Orvane.Game;

/// <summary>A mercenary grade and the points it takes.</summary>
[ChartRow(KQ_ChartType.MercenaryGrade)]
public partial class KQ_MercenaryGradeData : KQ_ChartData
{
    public static OrderedDictionary<KQ_MercenaryKindType, List<KQ_MercenaryGradeData>> a_dicMercenaryGradeData =>
        RowIndex<KQ_MercenaryKindType, KQ_MercenaryGradeData>.Lists;

    [Column(DefaultValue = 0)]
    public KQ_MercenaryKindType m_eMercenaryType = KQ_MercenaryKindType.None;

    [Column("iGradeType")]
    public KQ_MercenaryGradeType m_eGrade;

    [Column("strNameKey")]
    public string m_strGradeName = "";

    [NoColumn]
    public bool m_bRanking;

    [Column("iPointValue")]
    public int m_iGradeValue;

    public KQ_MercenaryKindType a_eMercenaryType => m_eMercenaryType;
    public KQ_MercenaryGradeType a_eGrade => m_eGrade;
    public string a_strGradeName => m_strGradeName;
    public bool a_bRanking => m_bRanking;
    public int a_iGradeValue => m_iGradeValue;
    public bool a_bIsLastByPoints => m_eGrade is KQ_MercenaryGradeType.Selection_5 or KQ_MercenaryGradeType.Command_5;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_bRanking = KQ_JSONCtrl.GetBYTE(vData, "btRankType") == 1;
    }

    private bool GivenByRank =>
        m_eGrade
            is (>= KQ_MercenaryGradeType.Selection_6 and <= KQ_MercenaryGradeType.Selection_8)
                or (>= KQ_MercenaryGradeType.Command_6 and <= KQ_MercenaryGradeType.Command_8);

    /// <summary>The grade of the points, which the ranks 1 to 3 raise for one who has reached the fifth.</summary>
    public static KQ_MercenaryGradeData? GetRankedGradeData(KQ_MercenaryKindType eKindType, int iRanking, int iPoint)
    {
        var vGrade = GetMercenaryGradeData(eKindType, iPoint);
        var eEnd =
            eKindType == KQ_MercenaryKindType.Command
                ? KQ_MercenaryGradeType.Command_end
                : KQ_MercenaryGradeType.Selection_end;
        return vGrade is { a_bIsLastByPoints: true } && iRanking is >= 1 and <= 3
            ? GetMercenaryGradeData(eKindType, eEnd - iRanking)
            : vGrade;
    }

    /// <summary>The highest grade that points alone reach.</summary>
    public static KQ_MercenaryGradeData? GetMercenaryGradeData(KQ_MercenaryKindType eKindType, int iPoint) =>
        a_dicMercenaryGradeData
            .GetValueOrDefault(eKindType)
            ?.FindLast(vRow => !vRow.GivenByRank && vRow.m_iGradeValue <= iPoint);

    public static KQ_MercenaryGradeData? GetMercenaryGradeData(
        KQ_MercenaryKindType eKindType,
        KQ_MercenaryGradeType eGrade
    ) => a_dicMercenaryGradeData.GetValueOrDefault(eKindType)?.Find(vRow => vRow.m_eGrade == eGrade);
}
