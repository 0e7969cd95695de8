namespace Orvane.Content;

/// <summary>
/// Checks that each row has a unique ID above 0. Otherwise, the game would ignore the row. Rows of different levels can
/// have the same ID.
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

    /// <summary>Checks all rows of a table that have the same ID. Each level may only have one of them.</summary>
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
