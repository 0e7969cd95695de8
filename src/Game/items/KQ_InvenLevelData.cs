namespace Orvane.Game;

/// <summary>A size of the inventory. Players buy one size after the other.</summary>
[ChartRow(KQ_ChartType.InvenLevel)]
public partial class KQ_InvenLevelData : KQ_ChartData
{
    /// <summary>Number of items that fit into the inventory.</summary>
    public int m_iMAX;

    /// <summary>Price of this size in odin.</summary>
    public int m_iNeedOdin;

    public int a_iMAX => m_iMAX;
    public int a_iNeedOdin => m_iNeedOdin;

    public static KQ_InvenLevelData? GetInvenLevelData(int iLevel) =>
        KQ_GlobalChartMGR.a_inst.GetData<KQ_InvenLevelData>(KQ_ChartType.InvenLevel, iLevel);
}
