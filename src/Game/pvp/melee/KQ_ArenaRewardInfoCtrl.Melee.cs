namespace Orvane.Game;

// The tab with the rewards of the free fights, by group of leagues and by grade.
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

    /// <summary>
    /// Shows the rewards for the group of leagues that contains a league. The last grade is left out, because it brings
    /// nothing. Does nothing if the group is already selected.
    /// </summary>
    public void MeleeInfo(KQ_ArenaLeagueType eLeague)
    {
        // Each group is named after its highest league.
        var vGroup = m_vMeleeLeagueList.Find(vRow => vRow.a_eMinLeague <= eLeague && eLeague <= vRow.a_eMaxLeague);
        var eGroup = vGroup?.a_eMaxLeague ?? eLeague;
        bool bIsNewSelection = m_vMeleeLeagueButtonCtrl.SelectMeleeLeague(eGroup);
        if (!bIsNewSelection)
            return;

        var vGrades = KQ_MeleeGradeData.a_dicMeleeGradeData.GetValueOrDefault(eGroup);
        if (vGrades == null)
            return;

        m_vMeleeRewardList.Show(vGrades.SkipLast(1), (KQ_MeleeRewardCtrl vRow, KQ_MeleeGradeData vGrade) =>
            vRow.ResetCTRL(vGrade)
        );
    }

    public void OnFreeFightSchedule() => KQ_ArenaPrepareSubCtrl.Current.OrNull()?.OnFreeFightSchedule();
}

public partial class KQ_StatusButtonCtrl
{
    /// <summary>Shows the rewards for the group of leagues of this button.</summary>
    public void SelectMeleeLeague() =>
        Owner.FindAbove<KQ_ArenaRewardInfoCtrl>().OrNull()?.MeleeInfo((KQ_ArenaLeagueType)a_iIndex);
}
