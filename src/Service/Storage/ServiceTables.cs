using System.Collections.Frozen;
using System.ComponentModel;
using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks a record as the row of <c>content/service/NAME.csv</c>. Each parameter is the column of its name behind a
/// prefix: <c>int Count</c> reads "iCount". An enumeration may be spelt by name, and an empty cell gives the
/// parameter's default.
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

    private static readonly FrozenDictionary<string, Type> Records = typeof(ServiceTables)
        .Assembly.GetTypes()
        .Where(type => type.IsDefined(typeof(ServiceTableAttribute)))
        .ToFrozenDictionary(type => type.GetCustomAttribute<ServiceTableAttribute>()!.Name);

    private readonly Dictionary<Type, object> loaded = [];

    /// <summary>Changes whenever a record takes other columns than before.</summary>
    public static string Shape =>
        string.Join(
            '\n',
            Records
                .OrderBy(table => table.Key, StringComparer.Ordinal)
                .Select(table => $"{table.Key}: {table.Value.GetConstructors().Single()}")
        );

    private JsonNode Document =>
        field ??= KQ_JSONCtrl.LoadFromTextFile(Path.Combine(contentFolder, KQ_ChartFILE.m_strServiceFile))!;

    /// <summary>For the content build: why the service can't read a table's cell, or null if it can.</summary>
    public static string? MistakeIn(string table, string column, string text)
    {
        if (!Records.TryGetValue(table, out var record))
            return $"No record of the service reads the table \"{table}\"";
        try
        {
            Read(ParameterOf(record, column), text);
            return null;
        }
        catch (InvalidDataException mistake)
        {
            return mistake.Message;
        }
    }

    /// <summary>In table order.</summary>
    /// <exception cref="InvalidDataException">A column is no parameter of the record, or a cell does not fit its
    /// type.</exception>
    public IReadOnlyList<T> Rows<T>()
    {
        if (!loaded.TryGetValue(typeof(T), out object? rows))
        {
            string name = typeof(T).GetCustomAttribute<ServiceTableAttribute>()!.Name;
            loaded[typeof(T)] = rows = Document.Rows(name).Select(Read<T>).ToList();
        }

        return (IReadOnlyList<T>)rows;
    }

    private static T Read<T>(JsonNode row)
    {
        var make = typeof(T).GetConstructors().Single();
        object?[] values = Array.ConvertAll(make.GetParameters(), one => one.HasDefaultValue ? one.DefaultValue
            : one.ParameterType == typeof(string) ? ""
            : null);
        foreach (var (column, _) in row.Members)
        {
            var parameter = ParameterOf(typeof(T), column);
            values[parameter.Position] = Read(parameter, KQ_JSONCtrl.Get(row, column, ""));
        }

        return (T)make.Invoke(values);
    }

    private static ParameterInfo ParameterOf(Type record, string column) =>
        record
            .GetConstructors()
            .Single()
            .GetParameters()
            .FirstOrDefault(one =>
                Prefixes.Any(prefix => column.Equals(prefix + one.Name, StringComparison.OrdinalIgnoreCase))
            )
        ?? throw new InvalidDataException($"{record.Name} has no parameter for the column {column}");

    private static object? Read(ParameterInfo parameter, string text)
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
