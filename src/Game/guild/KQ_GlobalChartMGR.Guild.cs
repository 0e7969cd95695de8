using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    /// <summary>
    /// Hands the guild tables over to <see cref="KQ_GuildChartDataMgr"/> after all tables have been loaded.
    /// </summary>
    protected virtual void ArrangeGuildData()
    {
        ClearGuildData();
        ArrangeBasicData(GetRows<KQ_GuildBasicData>(KQ_ChartType.GuildBasic));
        ArrangeSymbolData(KQ_GuildSymbolPartType.Mark, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolMark));
        ArrangeSymbolData(KQ_GuildSymbolPartType.Mark_color, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolColor));
        ArrangeSymbolData(KQ_GuildSymbolPartType.Frame, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolFrame));
        ArrangeSymbolData(KQ_GuildSymbolPartType.Frame_color, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolColor));
        ArrangeRecruitConditionData(
            KQ_GuildRecruitCondition.Recruit_Level,
            GetRows<KQ_ChartData>(KQ_ChartType.GuildRecruitLevel)
        );
        ArrangeRecruitConditionData(
            KQ_GuildRecruitCondition.Recruit_Type,
            GetRows<KQ_ChartData>(KQ_ChartType.GuildRecruitType)
        );
        ArrangeGradeData(GetRows<KQ_GuildGradeData>(KQ_ChartType.GuildGrade));
        ArrangePositionData(GetRows<KQ_GuildPositionData>(KQ_ChartType.GuildPosition));
        ArrangeTerritoryMapData(GetRows<KQ_GuildTerritoryMapData>(KQ_ChartType.GuildTerritoryMap));
        ArrageSkillData(GetRows<KQ_GuildSkillData>(KQ_ChartType.GuildSkill));
        ArrageRewardData(GetRows<KQ_GuildTerritoryRewardData>(KQ_ChartType.GuildTerritoyReward));
        ArrageGetMethodData(GetRows<KQ_GuildExpMethodData>(KQ_ChartType.GuildExpMethod));
        ArrageTerritoryBaiscData(GetRows<KQ_GuildTerritoryBasicData>(KQ_ChartType.GuildTerritoryBasic));
        ArrageTierData(GetRows<KQ_GuildTierData>(KQ_ChartType.GuildTier));
        ArrageBounsReinforceData(GetRows<KQ_GuildBonusReinforceData>(KQ_ChartType.GuildBonusReinforce));
        ArrangePlunderRewardData(GetRows<KQ_GuildPlunderRewardData>(KQ_ChartType.GuildPlunderReward));
    }
}
