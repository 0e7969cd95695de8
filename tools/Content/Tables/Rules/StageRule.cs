using Orvane.Game;

namespace Orvane.Content;

internal sealed class StageRule : TableRule
{
    public const int PerfectRewardRate = 2;

    // These monsters come to a boss's aid. They are not part of what a run pays for sure, because the run ends with the
    // boss, whether or not they are still alive.
    private const int MinionGroup = 4;

    protected override void Check()
    {
        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            bool hasExtraReward = stage.Int("btAddRewardsType") < (int)KQ_ExtraRewardTYPE.count;
            if (hasExtraReward && stage.Int("iAddRewardsID") <= 0)
                Report(stage, "btAddRewardsType must be none if there is no extra reward (iAddRewardsID)");
            var type = (KQ_StageType)stage.Int("btType");
            Require(
                KQ_StageData.HasMode(type),
                stage,
                $"No class is marked [ModeOf(KQ_StageType.{type})], so this stage would never begin"
            );
            if (type == KQ_StageType.mission)
                CheckCampaignStage(stage);
        }
    }

    private void CheckCampaignStage(TableRow stage)
    {
        int idInChapter = stage.Id - stage.Int("iChapter") * 10000;
        bool isOnMap = idInChapter % 100 == 0 && idInChapter / 100 is >= 1 and <= KQ_Constant.m_iMaxChapterStageCount;
        Require(isOnMap, stage, "The world map shows only the ids chapter x 10000 + 100, 200 and so on to 1200");

        double first = stage.Number("fTime0");
        double second = stage.Number("fTime1");
        double third = stage.Number("fTime2");
        Require(first > 0 && first < second && second < third, stage, "The three time limits must rise");

        CheckSweep(stage, sweepColumn: "lGoldinfo", stageColumn: "lGold", dropColumn: "lDropGold");
        CheckSweep(stage, sweepColumn: "lEXPinfo", stageColumn: "lEXP", dropColumn: "lDropEXP");
    }

    private void CheckSweep(TableRow stage, string sweepColumn, string stageColumn, string dropColumn)
    {
        const double tolerance = 0.02;
        string? level = stage["strChartPath"];
        var unitsById = Tables.RowsForLevel(KQ_ChartType.Unit, level).ToLookup(unit => unit.Id);
        var spawnsByGroup = Tables.RowsForLevel(KQ_ChartType.Spawn, level).ToLookup(spawn => spawn.Int("iGroupID"));
        double drops = Tables
            .RowsForLevel(KQ_ChartType.SpawnGroup, level)
            .Where(group => group.Id != MinionGroup)
            .Sum(group => AverageDrops(group, spawnsByGroup[group.Id], unitsById, dropColumn));
        double expected = PerfectRewardRate * (stage.Number(stageColumn) + drops);
        Require(
            Math.Abs(stage.Number(sweepColumn) - expected) <= expected * tolerance,
            stage,
            $"A sweep pays by {sweepColumn}, which must be {PerfectRewardRate} x ({stageColumn} + all {dropColumn} "
                + $"without a boss's minions): {expected:0}"
        );
    }

    /// <summary>
    /// Returns how much gold or experience a group of monsters drops on average. The amount varies, because the game
    /// only spawns a random selection of the group.
    /// </summary>
    private static double AverageDrops(
        TableRow group,
        IEnumerable<TableRow> spawns,
        ILookup<int, TableRow> unitsById,
        string dropColumn
    )
    {
        var drops = spawns
            .Select(spawn => unitsById[spawn.Int("iUnitID")].Sum(unit => unit.Number(dropColumn)))
            .ToList();
        if (drops.Count == 0)
            return 0;
        double averageCount = (group.Int("iCountMIN") + group.Int("iCountMAX")) / 2.0;
        return drops.Average() * Math.Min(drops.Count, averageCount);
    }
}
