using System.Globalization;
using Orvane.Game;
using Orvane.Service;

namespace Orvane.Content;

/// <summary>
/// The row's own class, or the service's record, must read every filled cell, and be able to: the game takes a misspelt
/// column or a malformed number silently for the default.
/// </summary>
internal sealed class ColumnRule : TableRule
{
    protected override void Check()
    {
        // Some rows note their id on the client.
        var outer = Client.HasCurrent ? Client.Current : null;
        using (new Client())
        {
            foreach (var type in TableSet.Types)
                CheckTable(type);
        }

        outer?.MakeCurrent();

        foreach (var (table, rows) in Tables.OfService)
            CheckServiceTable(table, rows);
    }

    private void CheckTable(KQ_ChartType type)
    {
        HashSet<(string File, string Column)> reported = [];
        foreach (var row in Tables[type])
        {
            if (KQ_ChartData.CreateChartData(type) is not { } loaded)
            {
                Require(false, row, "The game makes no rows of this table");
                return;
            }

            HashSet<string> asked = [];
            var json = row.ToJson();
            json.Asked = column => asked.Add(column);
            loaded.Load(json);
            foreach (
                string column in row.Cells.Keys.Where(column =>
                    !asked.Contains(column) && reported.Add((row.File, column))
                )
            )
            {
                Require(
                    false,
                    row,
                    $"The game does not read {column} of this row: check its spelling and its count column"
                );
            }
            CheckCells(type, row);
        }
    }

    // A wrong column is one mistake, not one for each row.
    private void CheckServiceTable(string table, List<TableRow> rows)
    {
        HashSet<(string File, string Mistake)> reported = [];
        foreach (var row in rows)
        {
            foreach (var (column, text) in row.Cells)
            {
                if (ServiceTables.MistakeIn(table, column, text) is { } mistake && reported.Add((row.File, mistake)))
                    Require(false, row, mistake);
            }
        }
    }

    private void CheckCells(KQ_ChartType type, TableRow row)
    {
        foreach (var (column, text) in row.Cells)
        {
            if (ExpectedFor(type, column, text) is { } expected)
                Require(false, row, $"{column} must be {expected}, not \"{text}\"");
        }
    }

    // A column's prefix tells its type.
    private static string? ExpectedFor(KQ_ChartType type, string column, string text) =>
        (type, column) switch
        {
            (KQ_ChartType.Buff, "fVersion") or (_, ['b', 't', ..]) => byte.TryParse(text, out _)
                ? null
                : "a whole number from 0 to 255",
            (KQ_ChartType.BuffOption, "fRate") or (_, ['i', ..]) => int.TryParse(text, out _) ? null : "a whole number",
            (_, ['l', ..]) => long.TryParse(text, out _) ? null : "a whole number",
            (_, ['f', ..]) => float.TryParse(text, NumberStyles.Float, null, out float number) && float.IsFinite(number)
                ? null
                : "a number",
            _ => null,
        };
}
