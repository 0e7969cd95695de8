using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// A stage states its extra reward and its limits, and a mission has the id and the figures that map and sweep count
/// on.
/// </summary>
internal sealed class StageRule : TableRule
{
    private const int PerfectRate = 2;

    protected override void Check()
    {
        foreach (var stage in Tables[KQ_ChartType.Stage])
        {
            Require(
                stage.Int("btAddRewardsType") >= (int)KQ_ExtraRewardTYPE.count || stage.Int("iAddRewardsID") > 0,
                stage,
                "btAddRewardsType must be 255 where there is no extra reward"
            );
            Require(
                KQ_StageData.HasMode((KQ_StageType)stage.Int("btType")),
                stage,
                $"No class is marked [ModeOf(KQ_StageType.{(KQ_StageType)stage.Int("btType")})], so this stage "
                    + "would never begin"
            );
            if (stage.Int("btType") == (int)KQ_StageType.mission)
                CheckMission(stage);
        }
    }

    private void CheckMission(TableRow stage)
    {
        int ordinal = Math.DivRem(stage.Id - stage.Int("iChapter") * 10000, 100, out int rest);
        Require(
            rest == 0 && ordinal is >= 1 and <= KQ_Constant.m_iMaxChapterStageCount,
            stage,
            "The world map shows only the ids chapter x 10000 + 100, 200 and so on to 1200"
        );
        Require(
            stage.Number("fTime0") > 0
                && stage.Number("fTime0") < stage.Number("fTime1")
                && stage.Number("fTime1") < stage.Number("fTime2"),
            stage,
            "The three time limits must rise"
        );

        string? level = stage["strChartPath"];
        var units = Tables.Rows(KQ_ChartType.Unit, level).ToLookup(unit => unit.Id);
        foreach (
            var (stated, cleared, drop) in new[]
            {
                ("lGoldinfo", "lGold", "lDropGold"),
                ("lEXPinfo", "lEXP", "lDropEXP"),
            }
        )
        {
            double dropped = Tables
                .Rows(KQ_ChartType.SpawnGroup, level)
                .Sum(group =>
                    MeanDrop(
                        group,
                        Tables.Rows(KQ_ChartType.Spawn, level).Where(spawn => spawn.Int("iGroupID") == group.Id),
                        units,
                        drop
                    )
                );
            double expected = PerfectRate * (stage.Number(cleared) + dropped);
            Require(
                Math.Abs(stage.Number(stated) - expected) <= expected * 0.02,
                stage,
                $"A sweep pays by {stated}, which must be {PerfectRate} x ({cleared} + all {drop}): {expected:0}"
            );
        }
    }

    private static double MeanDrop(
        TableRow group,
        IEnumerable<TableRow> spawns,
        ILookup<int, TableRow> units,
        string drop
    )
    {
        double[] drops = [.. spawns.Select(spawn => units[spawn.Int("iUnitID")].Sum(unit => unit.Number(drop)))];
        return drops.Length == 0
            ? 0
            : drops.Average() * Math.Min(drops.Length, (group.Int("iCountMIN") + group.Int("iCountMAX")) / 2.0);
    }
}
