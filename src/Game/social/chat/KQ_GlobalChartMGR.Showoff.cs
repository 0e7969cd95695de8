namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    protected virtual void ArrangeShowoffData()
    {
        KQ_ShowoffData.ClearShowOffData();
        foreach (var vRow in GetRows<KQ_ShowoffData>(KQ_ChartType.Showoff))
            KQ_ShowoffData.Add(vRow);
    }
}
