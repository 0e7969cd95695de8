namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    protected virtual void ArrangeSkillLevel()
    {
        foreach (
            var vLevels in GetRows<KQ_CharSkillLevelData>(KQ_ChartType.CharSkillLevel).GroupBy(vRow => vRow.a_iSkillID)
        )
        {
            GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, vLevels.Key)?.a_vSkillLevelData = [
                .. vLevels.OrderBy(vRow => vRow.a_iLevel),
            ];
        }
    }

    private void ArrangeMeleeBuffLinkData()
    {
        BuffLinkData.a_dicBuffLinkData.Clear();
        foreach (var vLinks in GetRows<BuffLinkData>(KQ_ChartType.BuffLink).GroupBy(vRow => vRow.a_iBuffID))
            BuffLinkData.a_dicBuffLinkData.Add(vLinks.Key, [.. vLinks.Select(vRow => vRow.a_iOptionID)]);
    }
}
