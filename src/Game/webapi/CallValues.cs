namespace Orvane.Game;

/// <summary>
/// Checks the types of the values of a web call. They are passed by position, so this finds values in the wrong order.
/// The prefix of each parameter's name is its type.
/// </summary>
internal static class CallValues
{
    /// <summary>Logs an error for each value that has the wrong type.</summary>
    public static void Check(KQ_API eAPI, object?[] vPARAMs)
    {
        var vNames = CallTable.ParametersOf(eAPI);
        for (var i = 0; i < vNames.Count; i++)
        {
            if (FindExpectedType(vNames[i], vPARAMs[i]) is { } strExpected)
            {
                var strGiven = vPARAMs[i]?.GetType().Name ?? "nothing";
                Log.Error($"{CallTable.NameOf(eAPI)} takes {strExpected} as {vNames[i]}, but was given {strGiven}.");
            }
        }
    }

    /// <summary>Returns the type that a parameter must have, or null if the value has the right type.</summary>
    private static string? FindExpectedType(string strName, object? vValue) =>
        strName switch
        {
            "TOKEN" or "DATA" or ['s', 't', 'r', ..] => vValue is string ? null : "a text",

            // These two are ints in spite of their prefix, because -1 means that the service chooses the territory.
            "btTerri1" or "btTerri2" => vValue is int ? null : "an int",
            ['b', 't', ..] => vValue is byte or Enum or (int and >= 0 and <= byte.MaxValue) ? null : "a byte",

            // For whispers, this is the account number of the other player, which is a long.
            "iGroupID" when vValue is long => null,
            ['i', ..] => vValue is int or short or Enum ? null : "an int",
            ['l', ..] => vValue is long or int ? null : "a long",
            ['f', ..] => vValue is float or double ? null : "a float",
            _ => vValue is long or int or byte or Enum ? null : "a number",
        };
}
