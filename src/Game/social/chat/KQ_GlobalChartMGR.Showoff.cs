namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    /// <summary>
    /// Sorts the rows of the table of announcements by type and kind, after all tables have been loaded.
    /// </summary>
    protected virtual void ArrangeShowoffData()
    {
        KQ_ShowoffData.ClearShowOffData();
        foreach (var vRow in GetRows<KQ_ShowoffData>(KQ_ChartType.Showoff))
            KQ_ShowoffData.Add(vRow);
    }
}
