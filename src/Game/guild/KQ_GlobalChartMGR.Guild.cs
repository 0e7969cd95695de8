using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    protected virtual void ArrangeGuildData()
    {
        ClearGuildData();
        m_vGuildGradeDATA.AddRange(GetRows<KQ_GuildGradeData>(KQ_ChartType.GuildGrade));
        m_vGuildTerritoryMapDATA.AddRange(GetRows<KQ_GuildTerritoryMapData>(KQ_ChartType.GuildTerritoryMap));
        m_vGuildRewardDATA.AddRange(GetRows<KQ_GuildTerritoryRewardData>(KQ_ChartType.GuildTerritoyReward));
        m_vGuildTierDATA.AddRange(GetRows<KQ_GuildTierData>(KQ_ChartType.GuildTier));
        m_vGuildBounsReinforceDATA.AddRange(GetRows<KQ_GuildBonusReinforceData>(KQ_ChartType.GuildBonusReinforce));
        m_vGuildPlunderRewardData.AddRange(GetRows<KQ_GuildPlunderRewardData>(KQ_ChartType.GuildPlunderReward));

        m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark] = [.. GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolMark)];
        m_dicSymbolDATA[KQ_GuildSymbolPartType.Mark_color] = [.. GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolColor)];
        m_dicSymbolDATA[KQ_GuildSymbolPartType.Frame] = [.. GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolFrame)];
        m_dicSymbolDATA[KQ_GuildSymbolPartType.Frame_color] = [.. GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolColor)];
        m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Level] = [.. GetRows<KQ_ChartData>(KQ_ChartType.GuildRecruitLevel)];
        m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Type] = [.. GetRows<KQ_ChartData>(KQ_ChartType.GuildRecruitType)];

        Map(m_dicBasicDATA, KQ_ChartType.GuildBasic,
            (KQ_GuildBasicData vRow) => ((KQ_GuildBasicType)vRow.a_iID, vRow.a_iDATA));
        Map(m_dicExpMethodDATA, KQ_ChartType.GuildExpMethod,
            (KQ_GuildExpMethodData vRow) => ((KQ_GuildMethodType)vRow.a_iID, vRow.a_iGuildExp));
        Map(m_dicTerritoryBasicDATA, KQ_ChartType.GuildTerritoryBasic,
            (KQ_GuildTerritoryBasicData vRow) => ((KQ_GuildTerritoryBasicType)vRow.a_iID, vRow.a_fDATA));
        Map(m_dicGuildPositionDATA, KQ_ChartType.GuildPosition,
            (KQ_GuildPositionData vRow) => (vRow.a_ePosition, vRow));
        Map(m_dicGuildSkillDATA, KQ_ChartType.GuildSkill,
            (KQ_GuildSkillData vRow) => ((KQ_GuildSkillKind)vRow.a_iID, vRow));
    }

    private void Map<TRow, TKey, TValue>(Dictionary<TKey, TValue> dicMap, KQ_ChartType eType, Func<TRow, (TKey, TValue)> vEntryOf)
        where TRow : KQ_ChartData where TKey : notnull
    {
        foreach (var (key, value) in GetRows<TRow>(eType).Select(vEntryOf))
            dicMap[key] = value;
    }
}
