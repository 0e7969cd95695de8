namespace Orvane.Game;

/// <summary>
/// A core level, the common measure of characters, items and skills: its stat coefficient, prices and rating.
/// </summary>
[ChartRow(KQ_ChartType.CoreLevel)]
public partial class KQ_CoreLevelData : KQ_ChartData
{
    private float m_fLC;
    private long m_lTotalEXP;
    private long m_lMatEXP;
    private int m_iSalePrice;
    private int m_iRatingLevel;
    private int m_iRatingCode;

    [Column("strRatingKey")]
    private string? m_strRatingKEY = "";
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
    public int a_iRatingCodeAndLevel => m_iRatingLevel + m_iRatingCode * 10000;

    private static ref int m_iMaximumCoreLavel => ref Client.State<LastRow>().m_iID;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        m_iMaximumCoreLavel = m_iID;
    }

    public static KQ_CoreLevelData? GetCoreLevelData(int iCoreLevel) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_CoreLevelData>(
            KQ_ChartType.CoreLevel,
            Math.Min(m_iMaximumCoreLavel, iCoreLevel)
        );

    public static float GetLC(int iCoreLevel) => GetCoreLevelData(iCoreLevel)?.m_fLC ?? 0;

    /// <summary>The core level that attack, defence and health reach on average.</summary>
    public static KQ_CoreLevelData? GetStatAverage(long lAP, long lDP, long lHP)
    {
        var vCharts = KQ_GlobalChartMGR.a_inst;
        int iMAX = m_iMaximumCoreLavel;
        int? iAttack = null,
            iDefence = null,
            iHealth = null;
        for (int k = 1; k <= iMAX && (iAttack == null || iDefence == null || iHealth == null); k++)
        {
            if (vCharts.GetData<KQ_CoreLevelData>(KQ_ChartType.CoreLevel, k) is { } vRow)
            {
                int iReached = Math.Max(1, k - 1);
                iAttack ??= vRow.m_lSearchAP > lAP ? iReached : null;
                iDefence ??= vRow.m_lSearchDP > lDP ? iReached : null;
                iHealth ??= vRow.m_lSearchHP > lHP ? iReached : null;
            }
        }
        int iSum = (iAttack ?? iMAX) + (iDefence ?? iMAX) + (iHealth ?? iMAX);
        return iSum >= 3 ? GetCoreLevelData(iSum / 3) : null;
    }

    private sealed class LastRow
    {
        public int m_iID;
    }
}
