namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    /// <summary>Sorts the weekly arena rewards by league and grade after the tables have been loaded.</summary>
    protected virtual void ArrangeWeeklyRewardData()
    {
        KQ_1vs1ArenaRewardData.a_dicArenaWeeklyRewarDATA.Clear();
        foreach (var vRow in GetRows<KQ_1vs1ArenaRewardData>(KQ_ChartType.ArenaReward))
            KQ_1vs1ArenaRewardData.EntryDATA(vRow);

        KQ_1vs1ArenaRewardData.Sort();
    }

    private void ArrangeMeleeGradeData() =>
        Index(KQ_ChartType.MeleeGrade, (KQ_MeleeGradeData vRow) => vRow.a_eLeagueType);
}
