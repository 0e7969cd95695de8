namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    protected virtual void ArrangeMissionData()
    {
        foreach (var vCondition in GetRows<KQ_MissionConditionData>(KQ_ChartType.MissionCondition))
        {
            GetData<KQ_MissionData>(KQ_ChartType.Mission, vCondition.a_iMissionID)?.a_vCondition.Add(vCondition);
        }

        Index(KQ_ChartType.Mission, (KQ_MissionData vRow) => vRow.a_eMissionType);
    }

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
