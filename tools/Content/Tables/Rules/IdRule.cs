namespace Orvane.Content;

/// <summary>
/// Each row of a table needs a unique id above 0, because the game ignores others. The same id may be used in several
/// levels.
/// </summary>
internal sealed class IdRule : TableRule
{
    protected override void Check()
    {
        foreach (var rows in Tables.AllTables)
        {
            foreach (var rowsWithId in rows.GroupBy(row => row.Id))
                CheckRows(rowsWithId);
        }
    }

    /// <summary>Checks all rows of a table that have the same id. Each level may have one of them.</summary>
    private void CheckRows(IGrouping<int, TableRow> rowsWithId)
    {
        foreach (var row in rowsWithId)
        {
            if (row.Id <= 0)
            {
                Report(row, "iID must be above 0");
                continue;
            }

            var firstRow = rowsWithId.First(other => other.Level == row.Level);
            if (firstRow != row)
                Report(row, $"iID {row.Id} is taken by {Path.GetFileName(firstRow.File)}, line {firstRow.Line}");
        }
    }
}
