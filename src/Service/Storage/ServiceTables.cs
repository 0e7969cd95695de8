using System.Collections.Frozen;
using System.ComponentModel;
using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks a record as a row of the table <c>content/service/NAME.csv</c>. Each parameter of the record reads a column,
/// whose name has a prefix for its type: <c>int Count</c> reads "iCount". Enum values can be written as names. An empty
/// cell gives the default value of the parameter.
/// </summary>
[AttributeUsage(AttributeTargets.Class)]
public sealed class ServiceTableAttribute(string name) : Attribute
{
    public string Name => name;
}

/// <summary>The tables that only the service reads.</summary>
public sealed class ServiceTables(string contentFolder)
{
    private static readonly string[] Prefixes = ["i", "l", "bt", "f", "str"];

    /// <summary>The records by the names of their tables.</summary>
    private static readonly FrozenDictionary<string, Type> Records = typeof(ServiceTables)
        .Assembly.GetTypes()
        .Where(type => type.IsDefined(typeof(ServiceTableAttribute)))
        .ToFrozenDictionary(type => type.GetCustomAttribute<ServiceTableAttribute>()!.Name);

    /// <summary>The tables that have been read already: a list of rows for each type of record.</summary>
    private readonly Dictionary<Type, object> loadedTables = [];

    /// <summary>
    /// Describes the columns of all tables. The content build compares it, to check the tables again when a record has
    /// changed.
    /// </summary>
    public static string Shape =>
        string.Join(
            '\n',
            Records
                .OrderBy(table => table.Key, StringComparer.Ordinal)
                .Select(table => $"{table.Key}: {table.Value.GetConstructors().Single()}")
        );

    /// <summary>The content of all tables, in the file that the content build has written.</summary>
    private JsonNode Document =>
        field ??= KQ_JSONCtrl.LoadFromTextFile(Path.Combine(contentFolder, KQ_ChartFILE.m_strServiceFile))!;

    /// <summary>
    /// Returns why the service cannot read a cell of a table, or null if it can. The content build checks all tables
    /// with this method. The service reads each row into a C# record, which has a parameter for each column.
    /// </summary>
    public static string? FindMistake(string table, string column, string text)
    {
        if (!Records.TryGetValue(table, out var record))
            return $"No record of the service reads the table \"{table}\"";
        try
        {
            ParseCell(FindParameter(record, column), text);
            return null;
        }
        catch (InvalidDataException mistake)
        {
            return mistake.Message;
        }
    }

    /// <summary>Returns all rows of a table, in their original order.</summary>
    /// <exception cref="InvalidDataException">A column is no parameter of the record, or a cell does not fit its
    /// type.</exception>
    public IReadOnlyList<T> Rows<T>()
    {
        if (!loadedTables.TryGetValue(typeof(T), out object? rows))
        {
            string tableName = typeof(T).GetCustomAttribute<ServiceTableAttribute>()!.Name;
            rows = Document.Rows(tableName).Select(ReadRow<T>).ToList();
            loadedTables.Add(typeof(T), rows);
        }

        return (IReadOnlyList<T>)rows;
    }

    /// <summary>Creates a record from a row. Empty cells are not in the row, and keep the default values.</summary>
    private static T ReadRow<T>(JsonNode row)
    {
        var constructor = typeof(T).GetConstructors().Single();
        object?[] values = Array.ConvertAll(constructor.GetParameters(), GetDefaultValue);
        foreach (var (column, _) in row.Members)
        {
            var parameter = FindParameter(typeof(T), column);
            values[parameter.Position] = ParseCell(parameter, KQ_JSONCtrl.Get(row, column, ""));
        }

        return (T)constructor.Invoke(values);
    }

    private static object? GetDefaultValue(ParameterInfo parameter)
    {
        if (parameter.HasDefaultValue)
            return parameter.DefaultValue;

        // For numbers, the constructor turns null into 0.
        return parameter.ParameterType == typeof(string) ? "" : null;
    }

    /// <summary>Returns the parameter of a record that has the name of a column, without the prefix.</summary>
    private static ParameterInfo FindParameter(Type record, string column)
    {
        var parameters = record.GetConstructors().Single().GetParameters();
        return parameters.FirstOrDefault(HasNameOfColumn)
            ?? throw new InvalidDataException($"{record.Name} has no parameter for the column {column}");

        bool HasNameOfColumn(ParameterInfo parameter) =>
            Prefixes.Any(prefix => column.Equals(prefix + parameter.Name, StringComparison.OrdinalIgnoreCase));
    }

    /// <summary>Converts the text of a cell to the type of its parameter.</summary>
    private static object? ParseCell(ParameterInfo parameter, string text)
    {
        try
        {
            return parameter.ParameterType == typeof(bool)
                ? text != "0"
                : TypeDescriptor.GetConverter(parameter.ParameterType).ConvertFromInvariantString(text);
        }
        catch (Exception failure) when (failure is ArgumentException or FormatException)
        {
            throw new InvalidDataException(
                $"{parameter.Member.DeclaringType!.Name} can't read \"{text}\" as its {parameter.Name}",
                failure
            );
        }
    }
}
