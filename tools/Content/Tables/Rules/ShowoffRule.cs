using Orvane.Game;
using P6NetCommon;

namespace Orvane.Content;

/// <summary>Checks the messages that the chat shows, for example when a player gets a rare item.</summary>
internal sealed class ShowoffRule : TableRule
{
    protected override void Check()
    {
        var groups = Tables[KQ_ChartType.Showoff]
            .GroupBy(row => (Type: (SHOW_TYPE)row.Int("btType"), Kind: (SHOW_KIND)row.Int("btKind")));
        foreach (var rows in groups)
        {
            var (type, kind) = rows.Key;
            foreach (var row in rows)
            {
                int availableValues = KQ_ShowoffData.ArgumentsOf(type, kind, (GROUP_TYPE)row.Int("btGroup"));
                int neededValues = Build.TextArguments.GetValueOrDefault(row["strTextKEY"] ?? "");
                Require(
                    neededValues <= availableValues,
                    row,
                    $"Its text needs {neededValues} values, but the game only has {availableValues}"
                );
            }

            if (type == SHOW_TYPE.Item && kind != SHOW_KIND.Level)
                CheckOrder([.. rows]);
        }
    }

    private void CheckOrder(List<TableRow> rows)
    {
        for (int i = 1; i < rows.Count; i++)
        {
            bool isLower = rows[i].Int("iValue") < rows[i - 1].Int("iValue");
            Require(isLower, rows[i], "iValue must be lower than in the row before, or this row is never chosen");
        }
    }
}
