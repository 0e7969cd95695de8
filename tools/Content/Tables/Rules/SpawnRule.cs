using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// A spawned monster needs a registry id of its own, a chance to be picked and, if it fights, a first AI set.
/// </summary>
internal sealed class SpawnRule : TableRule
{
    private const int HighestId = 9999;

    protected override void Check()
    {
        foreach (var spawn in Tables[KQ_ChartType.Spawn])
        {
            Require(
                spawn.Id <= HighestId,
                spawn,
                $"Above {HighestId} a monster takes the registry id of a unit of the scene"
            );
            Require(spawn.Int("iRate") > 0, spawn, "Without an iRate this row is never picked");
        }

        foreach (var group in Tables[KQ_ChartType.SpawnGroup])
        {
            Require(
                group.Int("iCountMIN") >= 1 && group.Int("iCountMAX") >= group.Int("iCountMIN"),
                group,
                "A group that may place nobody is never wiped out: iCountMIN must be from 1 to iCountMAX"
            );
        }

        foreach (var unit in Tables[KQ_ChartType.Unit].Where(unit => unit.Int("btCanAttack") != 0))
        {
            Require(
                Tables
                    .Rows(KQ_ChartType.AI, unit.Level)
                    .Any(ai => ai.Int("iUnitID") == unit.Id && ai.Int("iSetID") == 0),
                unit,
                "A unit starts with AI set 0, and this one has no row in it"
            );
        }
    }
}
