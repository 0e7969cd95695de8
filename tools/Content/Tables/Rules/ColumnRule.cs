using System.Globalization;
using Orvane.Game;
using Orvane.Service;

namespace Orvane.Content;

/// <summary>
/// Reports misspelt columns, and cells with a wrong format. The game would silently use default values instead.
/// </summary>
internal sealed class ColumnRule : TableRule
{
    protected override void Check()
    {
        // Loading a row can change the current client. For example, it can raise the highest level of heroes.
        var previousClient = Client.HasCurrent ? Client.Current : null;
        using (new Client())
        {
            foreach (var type in TableSet.Types)
                CheckTable(type);
        }

        previousClient?.MakeCurrent();
        foreach (var (table, rows) in Tables.ServiceTables)
            CheckServiceTable(table, rows);
    }

    private void CheckTable(KQ_ChartType type)
    {
        HashSet<(string File, string Column)> reportedColumns = [];
        foreach (var row in Tables[type])
        {
            if (KQ_ChartData.CreateChartData(type) is not { } gameRow)
            {
                Report(row, "The game has no class for the rows of this table");
                return;
            }

            HashSet<string> readColumns = [];
            var json = row.ToJson();
            json.OnMemberRead = column => readColumns.Add(column);
            gameRow.Load(json);
            foreach (string column in row.Cells.Keys)
            {
                if (readColumns.Contains(column) || !reportedColumns.Add((row.File, column)))
                    continue;
                Report(row, $"The game does not read {column} of this row: check its spelling and its count column");
            }

            foreach (var (column, text) in row.Cells)
            {
                if (FindExpectedFormat(type, column, text) is { } expected)
                    Report(row, $"{column} must be {expected}, not \"{text}\"");
            }
        }
    }

    private void CheckServiceTable(string table, List<TableRow> rows)
    {
        HashSet<(string File, string Mistake)> reportedMistakes = [];
        foreach (var row in rows)
        {
            foreach (var (column, text) in row.Cells)
            {
                string? mistake = ServiceTables.FindMistake(table, column, text);
                if (mistake != null && reportedMistakes.Add((row.File, mistake)))
                    Report(row, mistake);
            }
        }
    }

    private static string? FindExpectedFormat(KQ_ChartType type, string column, string text)
    {
        bool isByte =
            column.StartsWith("bt", StringComparison.Ordinal) || (type, column) == (KQ_ChartType.Buff, "fVersion");
        bool isInt = column.StartsWith('i') || (type, column) == (KQ_ChartType.BuffOption, "fRate");
        if (isByte)
            return byte.TryParse(text, out _) ? null : "a whole number from 0 to 255";
        if (isInt)
            return int.TryParse(text, out _) ? null : "a whole number";
        if (column.StartsWith('l'))
            return long.TryParse(text, out _) ? null : "a whole number";
        if (!column.StartsWith('f'))
            return null;
        bool isNumber = float.TryParse(text, NumberStyles.Float, null, out float number) && float.IsFinite(number);
        return isNumber ? null : "a number";
    }
}
