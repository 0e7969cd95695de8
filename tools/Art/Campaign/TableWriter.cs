using System.Globalization;

namespace Orvane.Art.Campaign;

/// <summary>Collects the rows of the generated CSV files. Rows of the same file can have different columns.</summary>
internal sealed class TableWriter
{
    /// <summary>Rows of each file. A row maps the names of its columns to the texts in its cells.</summary>
    private readonly Dictionary<string, List<Dictionary<string, string>>> files = [];

    public static (string Column, object? Value)[] NumberedCells(string column, IEnumerable<int> values) =>
        [.. values.Select((value, index) => (column + index, (object?)value))];

    public void Add(string table, params (string Column, object? Value)[] cells) =>
        AddToFile($"tables/{table}/campaign.csv", cells);

    public string AddText(string name, BilingualText text)
    {
        string key = $"text_key_{name}";
        AddToFile("text/campaign.csv", [("key", key), ("한국어", text.Korean), ("English", text.English)]);
        return key;
    }

    /// <summary>
    /// Writes the CSV files. Several stages can add the same row, such as the name of a monster, so equal rows of a
    /// file are written only once.
    /// </summary>
    public void Write(ArtOutput output)
    {
        foreach (var (file, rows) in files)
        {
            var columns = rows.SelectMany(row => row.Keys).Distinct().ToList();
            string header = string.Join(',', columns);
            var lines = rows.Select(row => string.Join(',', columns.Select(row.GetValueOrDefault))).Distinct();
            output.Write(file, string.Join('\n', lines.Prepend(header)) + "\n");
        }
    }

    private static string CellText(object? value) =>
        value switch
        {
            // Adding zero turns -0 into 0.
            float number => (Math.Round(number, 4) + 0).ToString(CultureInfo.InvariantCulture),
            string text when text.Contains(',') => $"\"{text}\"",
            _ => Convert.ToString(value, CultureInfo.InvariantCulture) ?? "",
        };

    private void AddToFile(string file, (string Column, object? Value)[] cells)
    {
        files.TryAdd(file, []);
        files[file].Add(cells.ToDictionary(cell => cell.Column, cell => CellText(cell.Value)));
    }
}
