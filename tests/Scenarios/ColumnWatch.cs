using System.Reflection;

namespace Orvane.Scenarios;

/// <summary>
/// Logs an error when the game reads a column that the service's reply does not have. Missing columns read as 0, so a
/// misspelled column name would otherwise go unnoticed.
/// </summary>
internal static class ColumnWatch
{
    /// <summary>Columns that some replies leave out, from the attributes of the code that reads them.</summary>
    private static readonly HashSet<(KQ_API, string)> Optional =
    [
        .. typeof(GameAssembly)
            .Assembly.GetTypes()
            .SelectMany(type => type.GetCustomAttributes<OptionalColumnsAttribute>())
            .SelectMany(mark => mark.Names, (mark, name) => (mark.Call, name)),
    ];

    /// <summary>Checks all columns that the game will read from this reply.</summary>
    public static void Watch(KQ_API call, JsonNode reply)
    {
        // A refusal consists of its error code.
        if (KQ_AccountCtrl.GetResultCode(reply, iDefault: 0) < 0 && reply["table1"] == null)
            return;

        var rows = GetRows(reply).ToList();
        var existingColumns = rows.SelectMany(row => row.Members, (_, column) => column.Key).ToHashSet();
        rows.ForEach(row => row.OnMemberRead = Check);

        void Check(string column)
        {
            // An attribute without a call is for all calls, and its call is then "count".
            bool isOptional = Optional.Contains((KQ_API.count, column)) || Optional.Contains((call, column));
            if (isOptional)
                return;

            // Adding the column reports each one only once.
            bool isMissing = existingColumns.Add(column);
            if (isMissing)
            {
                Log.Error(
                    $"The reply to {CallTable.NameOf(call)} has no column \"{column}\". "
                        + "Send it, or name it in [OptionalColumns] on its reader."
                );
            }
        }
    }

    /// <summary>Returns the rows of all tables. "DATA" contains further replies with their own tables.</summary>
    private static IEnumerable<JsonNode> GetRows(JsonNode reply) =>
        reply
            .Members.Where(table => table.Value.Kind == JsonKind.Array)
            .SelectMany(table => table.Key == "DATA" ? table.Value.SelectMany(GetRows) : table.Value);
}
