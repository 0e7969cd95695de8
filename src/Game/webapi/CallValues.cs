namespace Orvane.Game;

/// <summary>
/// A call's values go by position alone. The prefix of a parameter's name tells its type, which shows up a mix-up.
/// </summary>
internal static class CallValues
{
    public static void Check(KQ_API eAPI, object?[] vPARAMs)
    {
        var vNames = CallTable.ParametersOf(eAPI);
        for (var i = 0; i < vNames.Count; i++)
        {
            if (Wanted(vNames[i], vPARAMs[i]) is { } strWanted)
            {
                string strGiven = vPARAMs[i]?.GetType().Name ?? "nothing";
                Log.Error($"{CallTable.NameOf(eAPI)} takes {strWanted} as {vNames[i]}, but was given {strGiven}.");
            }
        }
    }

    /// <summary>What the parameter takes, if the value is not that.</summary>
    private static string? Wanted(string strName, object? vValue) =>
        strName switch
        {
            "TOKEN" or "DATA" or ['s', 't', 'r', ..] => vValue is string ? null : "a text",

            // These two are ints whatever their names say: -1 leaves the choice to the service.
            "btTerri1" or "btTerri2" => vValue is int ? null : "an int",
            ['b', 't', ..] => vValue is byte or Enum or (int and >= 0 and <= byte.MaxValue) ? null : "a byte",
            // For a whisper's room it carries the partner's account number.
            "iGroupID" when vValue is long => null,
            ['i', ..] => vValue is int or short or Enum ? null : "an int",
            ['l', ..] => vValue is long or int ? null : "a long",
            ['f', ..] => vValue is float or double ? null : "a float",
            _ => vValue is long or int or byte or Enum ? null : "a number",
        };
}
