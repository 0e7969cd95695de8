namespace Orvane.Game;

// The tab with what the grades of each band pay.
public partial class KQ_ArenaRewardInfoCtrl
{
    [Needed]
    public KQ_MeleeLeagueButtonCtrl m_vMeleeLeagueButtonCtrl = null!;

    [Needed]
    public ListView m_vMeleeRewardList = null!;

    [Needed]
    public Label m_vMeleeTimeLabel = null!;

    private List<KQ_MeleeLeague> m_vMeleeLeagueList = [];

    public void InitMeleeInfo()
    {
        m_vMeleeLeagueList = [.. KQ_GlobalChartMGR.a_inst.GetRows<KQ_MeleeLeague>(KQ_ChartType.MeleeLeague)];
        m_vMeleeLeagueButtonCtrl.ResetCTRL(m_vMeleeLeagueList);
        KQ_ArenaPrepareSubCtrl.ShowMeleeTime(m_vMeleeTimeLabel);
    }

    /// <summary>The lowest grade pays nothing, and is left out.</summary>
    public void MeleeInfo(KQ_ArenaLeagueType eLeague)
    {
        var eBand = m_vMeleeLeagueList
            .Find(vBand => vBand.a_eMinLeague <= eLeague && eLeague <= vBand.a_eMaxLeague)
            ?.a_eMaxLeague
            ?? eLeague;
        if (
            m_vMeleeLeagueButtonCtrl.SelectMeleeLeague(eBand)
            && KQ_MeleeGradeData.a_dicMeleeGradeData.TryGetValue(eBand, out var vGrades)
        )
        {
            m_vMeleeRewardList.Show(vGrades.SkipLast(1), (KQ_MeleeRewardCtrl vRow, KQ_MeleeGradeData vGrade) =>
                vRow.ResetCTRL(vGrade)
            );
        }
    }

    public void OnFreeFightSchedule() => KQ_ArenaPrepareSubCtrl.Current.OrNull()?.OnFreeFightSchedule();
}

public partial class KQ_StatusButtonCtrl
{
    public void SelectMeleeLeague() =>
        Owner.FindAbove<KQ_ArenaRewardInfoCtrl>().OrNull()?.MeleeInfo((KQ_ArenaLeagueType)a_iIndex);
}
