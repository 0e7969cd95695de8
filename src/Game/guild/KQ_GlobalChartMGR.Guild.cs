/*
 * Fills the guild tables of KQ_GuildChartDataMgr from the loaded chart rows. ArrangeGuildData runs
 * the whole pass: it empties the tables, then hands each chart's rows to the matching method, with
 * the symbol, recruiting and war charts grouped in helpers. Until it has run, lookups such as
 * GetGrade and Basic find no rows and return 0.
 */
using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Game;

public partial class KQ_GlobalChartMGR
{
    /// <summary>
    /// Hands the guild tables over to <see cref="KQ_GuildChartDataMgr"/> after all tables have been loaded.
    /// </summary>
    protected virtual void ArrangeGuildData()
    {
        // Must stay first. It swaps in a new, empty set of tables, so rows handed over before this
        // call would be lost.
        ClearGuildData();
        ArrangeBasicData(GetRows<KQ_GuildBasicData>(KQ_ChartType.GuildBasic));
        ArrangeSymbols();
        ArrangeRecruitConditions();
        ArrangeGradeData(GetRows<KQ_GuildGradeData>(KQ_ChartType.GuildGrade));
        ArrangePositionData(GetRows<KQ_GuildPositionData>(KQ_ChartType.GuildPosition));
        ArrageSkillData(GetRows<KQ_GuildSkillData>(KQ_ChartType.GuildSkill));
        ArrageGetMethodData(GetRows<KQ_GuildExpMethodData>(KQ_ChartType.GuildExpMethod));
        ArrageTierData(GetRows<KQ_GuildTierData>(KQ_ChartType.GuildTier));
        ArrangeWarData();
    }

    /// <summary>Hands over the choices for a guild's symbol.</summary>
    private void ArrangeSymbols()
    {
        ArrangeSymbolData(KQ_GuildSymbolPartType.Mark, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolMark));
        // Mark and frame take their colours from the same chart but need separate entries, because
        // each colour has its own byte in the symbol ID. In 0x03020105 the mark has index 5, its
        // colour 1, the frame 2 and its colour 3.
        ArrangeSymbolData(KQ_GuildSymbolPartType.Mark_color, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolColor));
        ArrangeSymbolData(KQ_GuildSymbolPartType.Frame, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolFrame));
        ArrangeSymbolData(KQ_GuildSymbolPartType.Frame_color, GetRows<KQ_ChartData>(KQ_ChartType.GuildSymbolColor));
    }

    /// <summary>Hands over the conditions that a guild can have for new members.</summary>
    private void ArrangeRecruitConditions()
    {
        ArrangeRecruitConditionData(
            KQ_GuildRecruitCondition.Recruit_Level,
            GetRows<KQ_ChartData>(KQ_ChartType.GuildRecruitLevel)
        );
        ArrangeRecruitConditionData(
            KQ_GuildRecruitCondition.Recruit_Type,
            GetRows<KQ_ChartData>(KQ_ChartType.GuildRecruitType)
        );
    }

    /// <summary>Hands over the tables of the guild wars: territories and plunder.</summary>
    private void ArrangeWarData()
    {
        ArrangeTerritoryMapData(GetRows<KQ_GuildTerritoryMapData>(KQ_ChartType.GuildTerritoryMap));
        ArrageRewardData(GetRows<KQ_GuildTerritoryRewardData>(KQ_ChartType.GuildTerritoyReward));
        ArrageTerritoryBaiscData(GetRows<KQ_GuildTerritoryBasicData>(KQ_ChartType.GuildTerritoryBasic));
        ArrageBounsReinforceData(GetRows<KQ_GuildBonusReinforceData>(KQ_ChartType.GuildBonusReinforce));
        ArrangePlunderRewardData(GetRows<KQ_GuildPlunderRewardData>(KQ_ChartType.GuildPlunderReward));
    }
}
