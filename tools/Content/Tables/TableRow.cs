using System.Globalization;

namespace Orvane.Content;

/// <param name="Cells">
/// The text of each cell, by the name of its column. Empty cells are left out, so that the game uses default values.
/// </param>
public sealed record TableRow(string File, int Line, OrderedDictionary<string, string> Cells)
{
    /// <summary>The level to which a row of a level table belongs. Null for rows that apply to all levels.</summary>
    public string? Level { get; init; }

    public int Id => Int("iID");

    /// <summary>Returns the text of a cell, or null if it is empty.</summary>
    public string? this[string column] => Cells.GetValueOrDefault(column);

    /// <summary>Returns a cell as a whole number.</summary>
    /// <param name="absent">The result if the cell is empty or contains no number.</param>
    public int Int(string column, int absent = 0) =>
        int.TryParse(this[column], CultureInfo.InvariantCulture, out int value) ? value : absent;

    /// <summary>Returns a cell as a number, or 0 if it is empty or contains no number.</summary>
    public double Number(string column) =>
        double.TryParse(this[column], CultureInfo.InvariantCulture, out double value) ? value : 0;

    public bool HasBit(string column, int bit) => (Int(column) & (1 << bit)) != 0;

    /// <summary>
    /// Returns the numbers of a repeated column, such as iTrap0 and iTrap1. The cell in the count column says how many
    /// of these columns the row has.
    /// </summary>
    public int[] Ints(string column, string countColumn) =>
        [.. Enumerable.Range(0, Math.Max(0, Int(countColumn))).Select(i => Int(column + i))];

    /// <summary>Returns the names of all filled cells of a repeated column, such as iPart0 and iPart1.</summary>
    public IEnumerable<string> FilledColumns(string column) =>
        Cells.Keys.Where(name =>
            name.StartsWith(column, StringComparison.Ordinal) && name[column.Length..].All(char.IsAsciiDigit)
        );

    public JsonNode ToJson()
    {
        var row = JsonNode.Object(Cells.Count);
        foreach (var (column, text) in Cells)
            KQ_JSONCtrl.Set(row, column, text);
        return row;
    }
}
