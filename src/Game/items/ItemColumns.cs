namespace Orvane.Game;

/// <summary>Column shapes that several item tables share.</summary>
internal static class ItemColumns
{
    private static readonly string[] BasicStatNames =
    [
        .. Enumerable.Range(0, (int)KQ_StatType.BasicCount).Select(i => "fStat" + i),
    ];

    /// <summary>Reads the nine basic stats; an absent column keeps its value.</summary>
    public static void ReadBasicStats(JsonNode row, float[] stats)
    {
        for (int i = 0; i < stats.Length; i++)
            stats[i] = KQ_JSONCtrl.GetFLOAT(row, BasicStatNames[i], stats[i]);
    }

    /// <summary>Tables store a stat type plus 1; an absent column and 0 give values that match no stat.</summary>
    public static KQ_StatType ReadStatType(JsonNode row, string column) =>
        (KQ_StatType)unchecked((byte)(KQ_JSONCtrl.GetBYTE(row, column, (byte)KQ_StatType.None) - 1));
}
