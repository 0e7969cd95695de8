using System.ComponentModel;
using System.Reflection;

namespace Orvane.Service;

/// <summary>
/// Marks a record as the row of <c>content/service/NAME.csv</c>. Each parameter is the column of its name behind a prefix:
/// <c>int Count</c> reads "iCount". An enumeration may be spelt by name, and an empty cell gives the parameter's default.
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

    private readonly Dictionary<Type, object> loaded = [];

    private JsonNode Document => field ??= KQ_JSONCtrl.LoadFromTextFile(Path.Combine(contentFolder, KQ_ChartFILE.m_strServiceFile))!;

    /// <summary>In table order.</summary>
    /// <exception cref="InvalidDataException">A column is no parameter of the record, or a cell does not fit its type.</exception>
    public IReadOnlyList<T> Rows<T>()
    {
        if (!loaded.TryGetValue(typeof(T), out object? rows))
            loaded[typeof(T)] = rows = Read(typeof(T)).Cast<T>().ToList();
        return (IReadOnlyList<T>)rows;
    }

    /// <summary>Reads every table, to find what is wrong with any of them.</summary>
    public void Check()
    {
        var types = typeof(ServiceTables).Assembly.GetTypes().Where(type => type.IsDefined(typeof(ServiceTableAttribute))).ToList();
        types.ForEach(type => Read(type));
        if (Document.Members.Select(table => table.Key).Except(types.Select(NameOf)).FirstOrDefault() is { } unread)
            throw new InvalidDataException($"No record reads the table \"{unread}\".");
    }

    private static string NameOf(Type row) => row.GetCustomAttribute<ServiceTableAttribute>()!.Name;

    private List<object> Read(Type type)
    {
        var make = type.GetConstructors().Single();
        var parameters = make.GetParameters();
        var places = (from parameter in parameters from prefix in Prefixes select (prefix + parameter.Name, parameter.Position))
            .ToDictionary(StringComparer.OrdinalIgnoreCase);
        object?[] defaults =
            [.. parameters.Select(one => one.HasDefaultValue ? one.DefaultValue : one.ParameterType == typeof(string) ? "" : null)];
        return [.. Document.Rows(NameOf(type)).Select(MakeRow)];

        object MakeRow(JsonNode row)
        {
            object?[] values = [.. defaults];
            foreach (var (column, _) in row.Members)
            {
                try
                {
                    var cellType = parameters[places[column]].ParameterType;
                    string text = KQ_JSONCtrl.Get(row, column, "");
                    values[places[column]] =
                        cellType == typeof(bool) ? text != "0" : TypeDescriptor.GetConverter(cellType).ConvertFromInvariantString(text);
                }
                catch (Exception failure) when (failure is KeyNotFoundException or ArgumentException or FormatException)
                {
                    throw new InvalidDataException($"{type.Name} can't read {column} of row {KQ_JSONCtrl.Get(row, "iID")}.", failure);
                }
            }

            return make.Invoke(values);
        }
    }
}
