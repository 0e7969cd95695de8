namespace Orvane.Game;

/// <summary>
/// A core level. Stats of heroes, items and skills are computed from their core level, and so are prices and
/// experience.
/// </summary>
[ChartRow(KQ_ChartType.CoreLevel)]
[EnumColumn("iRatingCode", typeof(KQ_ItemGradeType))]
public partial class KQ_CoreLevelData : KQ_ChartData
{
    /// <summary>The level coefficient, a factor of all stats.</summary>
    private float m_fLC;

    /// <summary>Experience that an item of this core level needs for its next level.</summary>
    private long m_lTotalEXP;

    /// <summary>Experience that an item of this core level gives when it is used as material.</summary>
    private long m_lMatEXP;

    /// <summary>Gold for selling an item of this core level.</summary>
    private int m_iSalePrice;

    /// <summary>Battle rating of heroes: a number within a league.</summary>
    private int m_iRatingLevel;

    /// <summary>Battle rating of heroes: the league.</summary>
    private int m_iRatingCode;

    [Column("strRatingKey")]
    private string? m_strRatingKEY = "";

    /// <summary>Attack from which a hero has a higher core level than this one.</summary>
    private long m_lSearchAP;
    private long m_lSearchDP;
    private long m_lSearchHP;

    public float a_fLC => m_fLC;
    public long a_lTotalEXP => m_lTotalEXP;
    public long a_lMatEXP => m_lMatEXP;
    public int a_iSalePrice => m_iSalePrice;
    public int a_iRatingLevel => m_iRatingLevel;
    public int a_iRatingCode => m_iRatingCode;
    public string? a_strRatingKEY => m_strRatingKEY;
    public long a_lSearchAP => m_lSearchAP;
    public long a_lSearchDP => m_lSearchDP;
    public long a_lSearchHP => m_lSearchHP;

    /// <summary>League and number in one value, as other players get it.</summary>
    public int a_iRatingCodeAndLevel => m_iRatingLevel + m_iRatingCode * 10000;

    /// <summary>The highest core level. This is the last row, because the table is sorted.</summary>
    private static ref int m_iMaximumCoreLavel => ref Client.State<LastRow>().m_iID;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iMaximumCoreLavel = m_iID;
    }

    /// <summary>Returns a core level. For a value beyond the table, returns the highest one.</summary>
    public static KQ_CoreLevelData? GetCoreLevelData(int iCoreLevel) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_CoreLevelData>(
            KQ_ChartType.CoreLevel,
            Math.Min(m_iMaximumCoreLavel, iCoreLevel)
        );

    /// <summary>Returns the level coefficient, a factor of all stats.</summary>
    public static float GetLC(int iCoreLevel) => GetCoreLevelData(iCoreLevel)?.m_fLC ?? 0;

    /// <summary>
    /// Returns the core level that fits a hero's attack, defence and health. It is the average of the core levels that
    /// the three stats have reached.
    /// </summary>
    // PERF: this runs whenever a hero's stats change, so the table is only read once for all three stats.
    public static KQ_CoreLevelData? GetStatAverage(long lAP, long lDP, long lHP)
    {
        var vCharts = KQ_GlobalChartMGR.a_inst;
        int? iAttackLevel = null;
        int? iDefenceLevel = null;
        int? iHealthLevel = null;
        for (int iLevel = 1; iLevel <= m_iMaximumCoreLavel; iLevel++)
        {
            var vRow = vCharts.GetData<KQ_CoreLevelData>(KQ_ChartType.CoreLevel, iLevel);
            if (vRow == null)
                continue;

            // The first row that requires too much is one above the level that the stat has reached.
            int iLevelBefore = Math.Max(1, iLevel - 1);
            iAttackLevel ??= vRow.m_lSearchAP > lAP ? iLevelBefore : null;
            iDefenceLevel ??= vRow.m_lSearchDP > lDP ? iLevelBefore : null;
            iHealthLevel ??= vRow.m_lSearchHP > lHP ? iLevelBefore : null;
            bool hasAll = iAttackLevel != null && iDefenceLevel != null && iHealthLevel != null;
            if (hasAll)
                break;
        }

        int iMax = m_iMaximumCoreLavel;
        int iAverage = ((iAttackLevel ?? iMax) + (iDefenceLevel ?? iMax) + (iHealthLevel ?? iMax)) / 3;

        // The average is 0 only if the table is empty.
        return iAverage >= 1 ? GetCoreLevelData(iAverage) : null;
    }

    private sealed class LastRow
    {
        public int m_iID;
    }
}
