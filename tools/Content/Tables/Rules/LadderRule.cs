/*
 * Checks tables in which the place of a row matters. Check first compares ids with row positions,
 * then walks the core levels in table order and compares each with its neighbour before it.
 */
using Orvane.Game;

namespace Orvane.Content;

internal sealed class LadderRule : TableRule
{
    private static readonly KQ_ChartType[] NumberedTables =
    [
        KQ_ChartType.Level,
        KQ_ChartType.CoreLevel,
        KQ_ChartType.Reinforce,
    ];

    private static readonly string[] StrengthColumns = ["fLC", "lSearchAP", "lSearchDP", "lSearchHP"];

    protected override void Check()
    {
        // The game expects ID 1 in the first row of these tables, ID 2 in the second row, and so on.
        foreach (var type in NumberedTables)
        {
            RequireRows(type);
            // The order counts as well as the set of ids: 1, 3, 2 fails at the second row, where
            // index 1 expects 2. One gap shifts the rows after it, so only the first wrong row is
            // reported.
            var wrongRow = Tables[type].Where((row, index) => row.Id != index + 1).FirstOrDefault();
            if (wrongRow != null)
                Report(wrongRow, "The ids of this table must count up from 1 without a gap");
        }

        var coreLevels = Tables[KQ_ChartType.CoreLevel];
        for (int i = 0; i < coreLevels.Count; i++)
        {
            var row = coreLevels[i];
            Require(
                row.Number("lTotalEXP") > 0,
                row,
                "lTotalEXP must be positive, or no item could grow beyond this core level"
            );
            if (i == 0)
                continue;
            foreach (string column in StrengthColumns)
            {
                // Equal strength passes.
                bool isStronger = row.Number(column) >= coreLevels[i - 1].Number(column);
                Require(isStronger, row, $"{column} is lower than in the core level before");
            }
        }
    }
}
