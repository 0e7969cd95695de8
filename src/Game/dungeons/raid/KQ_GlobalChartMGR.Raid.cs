namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    private void ArrangeRaidHelperData()
    {
        foreach (var vHelper in GetRows<KQ_RaidHelperData>(KQ_ChartType.RaidHelper))
            vHelper.UpdateINFO(GetChartDB(KQ_ChartType.CharSkill)!.GetDIC());
    }
}
