namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    /// <summary>
    /// Gives each mission its conditions, and sorts the missions by type, after all tables have been loaded.
    /// </summary>
    protected virtual void ArrangeMissionData()
    {
        var vConditions = GetRows<KQ_MissionConditionData>(KQ_ChartType.MissionCondition)
            .ToLookup(vRow => vRow.a_iMissionID);
        foreach (var vMission in GetRows<KQ_MissionData>(KQ_ChartType.Mission))
        {
            // If the file could not be read, the rows of the previous load are still there, and have conditions.
            vMission.a_vCondition.Clear();
            vMission.a_vCondition.AddRange(vConditions[vMission.a_iID]);
        }

        Index(KQ_ChartType.Mission, (KQ_MissionData vRow) => vRow.a_eMissionType);
    }

    /// <summary>
    /// Hands the steps of each tutorial over to <see cref="KQ_TutorialMGR"/>, after all tables have been loaded.
    /// </summary>
    protected virtual void ArrangeTutorialData()
    {
        var vSteps = GetRows<KQ_TutorialData>(KQ_ChartType.Tutorial).ToLookup(vRow => vRow.a_eTYPE);
        var vGroups = GetRows<KQ_TutorialGroupData>(KQ_ChartType.TutorialGroup).ToLookup(vRow => vRow.a_eTYPE);
        for (var eTYPE = KQ_TutorialTYPE.Adventure; eTYPE < KQ_TutorialTYPE.Count; eTYPE++)
        {
            KQ_TutorialMGR.a_inst.ResetDATA(eTYPE, vSteps[eTYPE]);
            KQ_TutorialMGR.a_inst.ResetGROUPs(eTYPE, vGroups[eTYPE]);
        }
    }
}
