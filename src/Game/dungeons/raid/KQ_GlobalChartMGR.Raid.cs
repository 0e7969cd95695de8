namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    /// <summary>Creates the skills and gear of the raid helpers after the tables have been loaded.</summary>
    private void ArrangeRaidHelperData()
    {
        foreach (var vHelper in GetRows<KQ_RaidHelperData>(KQ_ChartType.RaidHelper))
            vHelper.UpdateINFO(GetChartDB(KQ_ChartType.CharSkill)!.GetDIC());
    }
}
