using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>Gathers rows by the file that they go to. A file has the columns of all its rows.</summary>
internal sealed class Sheets
{
    private readonly Dictionary<string, List<Dictionary<string, string>>> files = [];

    public static (string, object?)[] Numbered(string column, IEnumerable<int> values) =>
        [.. values.Select((value, i) => (column + i, (object?)value))];

    public void Add(string table, params (string Column, object? Value)[] cells) =>
        AddTo($"tables/{table}/campaign.csv", cells);

    /// <summary>Answers the key.</summary>
    public string Text(string name, Words words)
    {
        AddTo("text/campaign.csv", [("key", $"text_key_{name}"), ("한국어", words.Korean), ("English", words.English)]);
        return $"text_key_{name}";
    }

    public void Write(ArtOutput output)
    {
        foreach (var (file, rows) in files)
        {
            var columns = rows.SelectMany(row => row.Keys).Distinct().ToList();
            var lines = rows.Select(row => string.Join(',', columns.Select(row.GetValueOrDefault))).Distinct();
            output.Write(file, string.Join('\n', lines.Prepend(string.Join(',', columns))) + "\n");
        }
    }

    private static string Cell(object? value) =>
        value switch
        {
            float number => (Math.Round(number, 4) + 0).ToString(CultureInfo.InvariantCulture),
            string text when text.Contains(',') => $"\"{text}\"",
            _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
        };

    private void AddTo(string file, (string Column, object? Value)[] cells)
    {
        files.TryAdd(file, []);
        files[file].Add(cells.ToDictionary(cell => cell.Column, cell => Cell(cell.Value)));
    }
}
