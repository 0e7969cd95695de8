namespace Orvane.Game;

/// <summary>One size of the inventory and its price.</summary>
[ChartRow(KQ_ChartType.InvenLevel)]
public partial class KQ_InvenLevelData : KQ_ChartData
{
    public int m_iMAX;
    public int m_iNeedOdin;

    public int a_iMAX => m_iMAX;
    public int a_iNeedOdin => m_iNeedOdin;

    public static KQ_InvenLevelData? GetInvenLevelData(int iLevel) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_InvenLevelData>(KQ_ChartType.InvenLevel, iLevel);
}
