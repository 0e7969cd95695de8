namespace Orvane.Content;

internal sealed class TextKeyRule : TableRule
{
    protected override void Check()
    {
        foreach (var row in Tables.AllTables.SelectMany(rows => rows))
        {
            foreach (string text in row.Cells.Values)
            {
                bool isTextKey = text.StartsWith("text_key_", StringComparison.Ordinal);
                if (isTextKey && !Build.TextKeys.Contains(text))
                    Report(row, $"There is no text \"{text}\"");
            }
        }
    }
}
