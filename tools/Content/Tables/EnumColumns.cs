using System.Globalization;
using System.Reflection;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// Replaces the names of enum values in a table with their numbers, because the game can only read numbers.
/// </summary>
internal sealed class EnumColumns
{
    private readonly string[] header;
    private readonly EnumColumnAttribute?[] enumOfColumn;

    /// <param name="rowClass">
    /// The class that the game uses for the rows of this table. Null if the game does not read this table.
    /// </param>
    public EnumColumns(Type? rowClass, string[] header)
    {
        this.header = header;
        var all = rowClass?.GetCustomAttributes<EnumColumnAttribute>().ToDictionary(column => column.Name) ?? [];
        enumOfColumn = Array.ConvertAll(header, column =>
            all.GetValueOrDefault(column) ?? all.GetValueOrDefault(column.TrimEnd([.. "0123456789"]))
        );
    }

    /// <summary>
    /// Replaces the names of enum values in the cells of a row with numbers. Reports unknown names, and clears their
    /// cells.
    /// </summary>
    public void ReplaceNames(string[] cells, Action<string> report)
    {
        for (int i = 0; i < cells.Length; i++)
        {
            if (enumOfColumn[i] is not { } column || !IsName(cells[i]))
                continue;

            if (Enum.TryParse(column.Type, cells[i], out object? value))
            {
                int number = Convert.ToInt32(value, CultureInfo.InvariantCulture);
                cells[i] = (column.IsPlusOne ? number + 1 : number).ToString(CultureInfo.InvariantCulture);
            }
            else
            {
                report($"{header[i]} must be a value of {column.Type.Name}, not \"{cells[i]}\"");
                cells[i] = "";
            }
        }
    }

    private static bool IsName(string cell) => cell != "" && !long.TryParse(cell, CultureInfo.InvariantCulture, out _);
}
