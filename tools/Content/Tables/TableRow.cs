using System.Globalization;

namespace Orvane.Content;

/// <param name="Cells">
/// The text of each cell, by column name. Empty cells are left out, so that the game uses default values.
/// </param>
public sealed record TableRow(string File, int Line, OrderedDictionary<string, string> Cells)
{
    /// <summary>Name of the level to which the row belongs. Null if the row applies to all levels.</summary>
    public string? Level { get; init; }

    public int Id => Int("iID");

    public string? this[string column] => Cells.GetValueOrDefault(column);

    /// <param name="absent">The result if the cell is empty or contains no number.</param>
    public int Int(string column, int absent = 0) =>
        int.TryParse(this[column], CultureInfo.InvariantCulture, out int value) ? value : absent;

    public double Number(string column) =>
        double.TryParse(this[column], CultureInfo.InvariantCulture, out double value) ? value : 0;

    public bool HasBit(string column, int bit) => (Int(column) & (1 << bit)) != 0;

    /// <summary>Returns the numbers of a list that has one column for each number, such as iTrap0 and iTrap1.</summary>
    /// <param name="column">Name of these columns without the digit, such as "iTrap".</param>
    /// <param name="countColumn">Name of the column that contains the length of the list, such as "iTrapCount".</param>
    public int[] Ints(string column, string countColumn) =>
        [.. Enumerable.Range(0, Math.Max(0, Int(countColumn))).Select(i => Int(column + i))];

    /// <summary>
    /// Returns the names of all numbered columns that are not empty in this row, such as "iPart0" and "iPart1".
    /// </summary>
    /// <param name="column">Name of these columns without the digit, such as "iPart".</param>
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
