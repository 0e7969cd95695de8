namespace Orvane.Game;

/// <summary>A mercenary grade, its title, and the points that it requires.</summary>
[ChartRow(KQ_ChartType.MercenaryGrade)]
public partial class KQ_MercenaryGradeData : KQ_ChartData
{
    /// <summary>Number of ranks with a title and a grade of their own.</summary>
    public const int TitledRanks = 3;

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
    public bool IsForSingleRank => m_bRanking;
    public int a_iGradeValue => m_iGradeValue;

    /// <summary>True for the highest grade that a hero can reach by points alone.</summary>
    public bool a_bIsLastByPoints => m_eGrade is KQ_MercenaryGradeType.Selection_5 or KQ_MercenaryGradeType.Command_5;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_bRanking = KQ_JSONCtrl.GetBYTE(vData, "btRankType") == 1;
    }

    /// <summary>True for the three grades that only the best three of the ranking get.</summary>
    private bool IsGivenByRank =>
        m_eGrade
            is (>= KQ_MercenaryGradeType.Selection_6 and <= KQ_MercenaryGradeType.Selection_8)
                or (>= KQ_MercenaryGradeType.Command_6 and <= KQ_MercenaryGradeType.Command_8);

    /// <summary>
    /// Returns the grade for a number of points and a rank. The first ranks raise the grade of heroes who have reached
    /// the highest grade by points.
    /// </summary>
    public static KQ_MercenaryGradeData? GetRankedGradeData(KQ_MercenaryKindType eKindType, int iRanking, int iPoint)
    {
        var vGradeByPoints = GetMercenaryGradeData(eKindType, iPoint);
        bool bIsRaisedByRank = vGradeByPoints?.a_bIsLastByPoints == true && iRanking is >= 1 and <= TitledRanks;
        if (!bIsRaisedByRank)
            return vGradeByPoints;

        return GetMercenaryGradeData(eKindType, GradeOfRank(eKindType, iRanking));
    }

    /// <summary>
    /// Returns the grade of a rank. Rank 1 has the last grade of its kind, rank 2 the one before, and so on.
    /// </summary>
    public static KQ_MercenaryGradeType GradeOfRank(KQ_MercenaryKindType eKindType, int iRank) =>
        EndOf(eKindType) - iRank;

    /// <summary>Returns the rank to which a grade belongs.</summary>
    public static int RankOfGrade(KQ_MercenaryKindType eKindType, KQ_MercenaryGradeType eGrade) =>
        EndOf(eKindType) - eGrade;

    private static KQ_MercenaryGradeType EndOf(KQ_MercenaryKindType eKindType) =>
        eKindType == KQ_MercenaryKindType.Command
            ? KQ_MercenaryGradeType.Command_end
            : KQ_MercenaryGradeType.Selection_end;

    /// <summary>Returns the highest grade that a hero reaches with these points alone.</summary>
    public static KQ_MercenaryGradeData? GetMercenaryGradeData(KQ_MercenaryKindType eKindType, int iPoint) =>
        a_dicMercenaryGradeData
            .GetValueOrDefault(eKindType)
            ?.FindLast(vRow => !vRow.IsGivenByRank && vRow.m_iGradeValue <= iPoint);

    public static KQ_MercenaryGradeData? GetMercenaryGradeData(
        KQ_MercenaryKindType eKindType,
        KQ_MercenaryGradeType eGrade
    ) => a_dicMercenaryGradeData.GetValueOrDefault(eKindType)?.Find(vRow => vRow.m_eGrade == eGrade);
}
