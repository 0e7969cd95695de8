using System.Reflection;

namespace Orvane.Scenarios;

/// <summary>
/// Logs an error when the game reads a column that the service's reply does not have. Missing columns read as 0, so a
/// misspelled column name would otherwise go unnoticed.
/// </summary>
internal static class ColumnWatch
{
    private static readonly HashSet<(KQ_API, string)> Optional =
    [
        .. typeof(GameAssembly)
            .Assembly.GetTypes()
            .SelectMany(type => type.GetCustomAttributes<OptionalColumnsAttribute>())
            .SelectMany(mark => mark.Names, (mark, name) => (mark.Call, name)),
    ];

    public static void Watch(KQ_API call, JsonNode reply)
    {
        var rows = RowsOf(reply).ToList();
        var known = rows.SelectMany(row => row.Members, (_, column) => column.Key).ToHashSet();
        rows.ForEach(row => row.OnMemberRead = Check);

        void Check(string column)
        {
            if (!Optional.Contains((KQ_API.count, column)) && !Optional.Contains((call, column)) && known.Add(column))
            {
                Log.Error(
                    $"The reply to {CallTable.NameOf(call)} has no column \"{column}\". "
                        + "Send it, or name it in [OptionalColumns] on its reader."
                );
            }
        }
    }

    private static IEnumerable<JsonNode> RowsOf(JsonNode reply) =>
        reply
            .Members.Where(table => table.Value.Kind == JsonKind.Array)
            .SelectMany(table => table.Key == "DATA" ? table.Value.SelectMany(RowsOf) : table.Value);
}
