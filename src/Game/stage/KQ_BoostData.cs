namespace Orvane.Game;

/// <summary>
/// How much a boost raises the gold, experience or items of a run. The ids are 1 for gold, 2 for experience and 3 for
/// items.
/// </summary>
[ChartRow(KQ_ChartType.Boost)]
public partial class KQ_BoostData : KQ_ChartData
{
    [Column(DefaultValue = 0)]
    public KQ_BoostType a_eType { get; private set; } = KQ_BoostType.none;
    public float a_fRate { get; private set; }

    /// <summary>Rate of a boost. For example, 0.5 means 50 percent more.</summary>
    public static float RateOf(KQ_BoostType eType) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BoostData>(KQ_ChartType.Boost, (int)eType + 1)?.a_fRate ?? 0;
}
