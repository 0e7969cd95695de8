using Orvane.Game;

namespace Orvane.Content;

internal sealed class SpawnRule : TableRule
{
    private const int MaxSpawnId = 9999;

    protected override void Check()
    {
        foreach (var spawn in Tables[KQ_ChartType.Spawn])
        {
            Require(spawn.Id <= MaxSpawnId, spawn, $"Above {MaxSpawnId}, the id belongs to a unit of the scene");
            Require(spawn.Int("iRate") > 0, spawn, "Without an iRate, the game never chooses this row");
        }

        foreach (var group in Tables[KQ_ChartType.SpawnGroup])
        {
            int minCount = group.Int("iCountMIN");
            Require(
                minCount >= 1 && group.Int("iCountMAX") >= minCount,
                group,
                "iCountMIN must be from 1 to iCountMAX: players can't defeat an empty group"
            );
        }

        foreach (var unit in Tables[KQ_ChartType.Unit])
        {
            if (unit.Int("btCanAttack") == 0)
                continue;
            bool hasFirstSet = Tables
                .RowsForLevel(KQ_ChartType.AI, unit.Level)
                .Any(ai => ai.Int("iUnitID") == unit.Id && ai.Int("iSetID") == 0);
            Require(hasFirstSet, unit, "A unit that attacks needs a row of ai with iSetID 0, with which it begins");
        }
    }
}
