namespace Orvane.Content;

/// <summary>The game drops a row without an id above 0, and a row whose id comes again.</summary>
internal sealed class IdRule : TableRule
{
    protected override void Check()
    {
        foreach (var alike in Tables.All.SelectMany(rows => rows.GroupBy(row => row.Id)))
        {
            foreach (var row in alike)
            {
                var first = alike.First(other => other.Level == row.Level);
                Require(row.Id > 0, row, "iID must be above 0");
                Require(
                    row.Id <= 0 || first == row,
                    row,
                    $"iID {row.Id} is taken by {Path.GetFileName(first.File)}, line {first.Line}"
                );
            }
        }
    }
}
