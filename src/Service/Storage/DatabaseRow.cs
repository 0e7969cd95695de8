using System.Globalization;
using Microsoft.Data.Sqlite;

namespace Orvane.Service;

/// <summary>
/// The current row of a query. Its values are read by the names of their columns. A name that the query does not have
/// throws an exception.
/// </summary>
public readonly struct DatabaseRow(SqliteDataReader reader)
{
    /// <summary>
    /// Returns a number, boolean, enum value, text or date. For a database null, returns the default value of the type.
    /// </summary>
    public T? Get<T>(string column) => At<T>(reader.GetOrdinal(column));

    public int Int(string column) => Get<int>(column);

    public long Long(string column) => Get<long>(column);

    public bool Flag(string column) => Get<bool>(column);

    public string Text(string column) => Get<string>(column) ?? "";

    public DateTime Date(string column) => Get<DateTime>(column);

    /// <summary>Returns all columns as a row for a reply.</summary>
    public ReplyRow ToRow()
    {
        var row = new ReplyRow();
        for (int column = 0; column < reader.FieldCount; column++)
            row[reader.GetName(column)] = reader.IsDBNull(column) ? null : reader.GetValue(column);
        return row;
    }

    internal T? At<T>(int columnIndex)
    {
        if (reader.IsDBNull(columnIndex))
            return default;
        if (typeof(T) != typeof(DateTime))
            return reader.GetFieldValue<T>(columnIndex);

        // Dates are stored as texts.
        string text = reader.GetString(columnIndex);
        object date = DateTime.ParseExact(text, FieldText.DateFormat, CultureInfo.InvariantCulture);
        return (T)date;
    }
}
