using System.Globalization;
using Microsoft.Data.Sqlite;

namespace Orvane.Service;

/// <summary>The current row of a query, read by column name. A name that the query lacks throws.</summary>
public readonly struct DatabaseRow(SqliteDataReader reader)
{
    /// <summary>Any number, flag, enumeration, text or date; null gives the type's default.</summary>
    public T? Get<T>(string column) => At<T>(reader.GetOrdinal(column));

    public int Int(string column) => Get<int>(column);

    public long Long(string column) => Get<long>(column);

    public bool Flag(string column) => Get<bool>(column);

    public string Text(string column) => Get<string>(column) ?? "";

    public DateTime Date(string column) => Get<DateTime>(column);

    /// <summary>Every column under its own name, as a row of a reply.</summary>
    public ReplyRow ToRow()
    {
        var row = new ReplyRow();
        for (int column = 0; column < reader.FieldCount; column++)
            row[reader.GetName(column)] = reader.IsDBNull(column) ? null : reader.GetValue(column);
        return row;
    }

    internal T? At<T>(int column)
    {
        if (reader.IsDBNull(column))
            return default;
        return typeof(T) == typeof(DateTime)
            ? (T)
                (object)
                    DateTime.ParseExact(reader.GetString(column), FieldText.DateFormat, CultureInfo.InvariantCulture)
            : reader.GetFieldValue<T>(column);
    }
}
