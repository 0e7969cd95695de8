namespace Orvane.Content;

/// <summary>Every text key in a cell must have its text.</summary>
internal sealed class TextKeyRule : TableRule
{
    protected override void Check()
    {
        foreach (var row in Tables.All.SelectMany(rows => rows))
        {
            foreach (
                string key in row.Cells.Values.Where(text => text.StartsWith("text_key_", StringComparison.Ordinal))
            )
            {
                Require(Build.TextKeys.Contains(key), row, $"There is no text \"{key}\"");
            }
        }
    }
}
