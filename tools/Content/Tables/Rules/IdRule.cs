namespace Orvane.Content;

/// <summary>
/// Checks that each row has a unique ID above 0. Otherwise, the game would ignore the row. If a table has separate rows
/// for each level, the ID only has to be unique within the level.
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
