namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    /// <summary>Gives each hero skill the rows of its levels, sorted by level.</summary>
    protected virtual void ArrangeSkillLevel()
    {
        var vAllLevels = GetRows<KQ_CharSkillLevelData>(KQ_ChartType.CharSkillLevel);
        foreach (var vLevelsOfSkill in vAllLevels.GroupBy(vRow => vRow.a_iSkillID))
        {
            var vSkill = GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, vLevelsOfSkill.Key);
            if (vSkill != null)
                vSkill.a_vSkillLevelData = [.. vLevelsOfSkill.OrderBy(vRow => vRow.a_iLevel)];
        }
    }

    /// <summary>Lists the options of each buff. All buffs are included, not only those of the melee field.</summary>
    private void ArrangeMeleeBuffLinkData()
    {
        BuffLinkData.a_dicBuffLinkData.Clear();
        foreach (var vLinksOfBuff in GetRows<BuffLinkData>(KQ_ChartType.BuffLink).GroupBy(vRow => vRow.a_iBuffID))
        {
            List<int> vOptionIDs = [.. vLinksOfBuff.Select(vRow => vRow.a_iOptionID)];
            BuffLinkData.a_dicBuffLinkData.Add(vLinksOfBuff.Key, vOptionIDs);
        }
    }
}
