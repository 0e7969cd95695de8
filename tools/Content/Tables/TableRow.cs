using System.Globalization;

namespace Orvane.Content;

/// <summary>One line of a table's source. An empty cell is left out, so the game reads the column's default.</summary>
public sealed record TableRow(string File, int Line, OrderedDictionary<string, string> Cells)
{
    /// <summary>The level that a row of a level table belongs to; none when every level has it.</summary>
    public string? Level { get; init; }

    public int Id => Int("iID");

    public string? this[string column] => Cells.GetValueOrDefault(column);

    public int Int(string column, int absent = 0) =>
        int.TryParse(this[column], CultureInfo.InvariantCulture, out int value) ? value : absent;

    public double Number(string column) =>
        double.TryParse(this[column], CultureInfo.InvariantCulture, out double value) ? value : 0;

    public bool HasBit(string column, int bit) => (Int(column) & (1 << bit)) != 0;

    /// <summary>A repeated column: as many whole numbers as the count column says.</summary>
    public int[] Ints(string column, string countColumn) =>
        [.. Enumerable.Range(0, Math.Max(0, Int(countColumn))).Select(i => Int(column + i))];

    /// <summary>The filled cells of a column and of its numbered repetitions.</summary>
    public IEnumerable<KeyValuePair<string, string>> CellsOf(string column) =>
        Cells.Where(cell =>
            cell.Key.StartsWith(column, StringComparison.Ordinal) && cell.Key[column.Length..].All(char.IsAsciiDigit)
        );

    public JsonNode ToJson()
    {
        var row = JsonNode.Object(Cells.Count);
        foreach (var (column, text) in Cells)
            KQ_JSONCtrl.Set(row, column, text);
        return row;
    }
}
