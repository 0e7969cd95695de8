namespace Orvane.Game;

/// <summary>What a boost adds to a run. Row 1 is the gold boost, 2 the experience boost and 3 the item boost.</summary>
[ChartRow(KQ_ChartType.Boost)]
public partial class KQ_BoostData : KQ_ChartData
{
    [Column(DefaultValue = 0)]
    public KQ_BoostType a_eType { get; private set; } = KQ_BoostType.none;
    public float a_fRate { get; private set; }

    public static float RateOf(KQ_BoostType eType) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_BoostData>(KQ_ChartType.Boost, (int)eType + 1)?.a_fRate ?? 0;
}
