namespace Orvane.Content;

/// <summary>
/// Reports rows without a valid ID, and rows with the same ID as an earlier row. The game would ignore these rows.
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
