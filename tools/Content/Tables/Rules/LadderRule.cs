using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Tables that are read by position count 1, 2, 3 from their first line on: the last core level read is taken for the
/// highest, and the n-th reinforcement row is step n. Core levels must also never get weaker.
/// </summary>
internal sealed class LadderRule : TableRule
{
    protected override void Check()
    {
        foreach (var type in (KQ_ChartType[])[KQ_ChartType.Level, KQ_ChartType.CoreLevel, KQ_ChartType.Reinforce])
        {
            Require(Tables[type].Count > 0, type, "");
            if (Tables[type].Where((row, index) => row.Id != index + 1).FirstOrDefault() is { } stray)
                Require(false, stray, "The ids of this table must count up from 1 without a gap");
        }

        var coreLevels = Tables[KQ_ChartType.CoreLevel];
        foreach (var row in coreLevels)
        {
            Require(
                row.Number("lTotalEXP") > 0,
                row,
                "lTotalEXP must be positive, or no item could grow beyond this core level"
            );
        }
        foreach (var (lower, higher) in coreLevels.Zip(coreLevels.Skip(1)))
        {
            foreach (string column in (string[])["fLC", "lSearchAP", "lSearchDP", "lSearchHP"])
            {
                Require(
                    higher.Number(column) >= lower.Number(column),
                    higher,
                    $"{column} is lower than in the core level before"
                );
            }
        }
    }
}
