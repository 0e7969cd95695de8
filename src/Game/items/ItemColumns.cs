namespace Orvane.Game;

/// <summary>Reads columns that several item tables have in the same format.</summary>
internal static class ItemColumns
{
    private static readonly string[] BasicStatColumns =
    [
        .. Enumerable.Range(0, (int)KQ_StatType.BasicCount).Select(i => "fStat" + i),
    ];

    /// <summary>Reads the nine basic stats. A stat without a column keeps its value.</summary>
    public static void ReadBasicStats(JsonNode row, float[] stats)
    {
        for (int i = 0; i < stats.Length; i++)
            stats[i] = KQ_JSONCtrl.GetFLOAT(row, BasicStatColumns[i], stats[i]);
    }

    /// <summary>
    /// Reads a stat type, which the tables store plus 1. If the column is missing or 0, the result is no valid stat.
    /// </summary>
    public static KQ_StatType ReadStatType(JsonNode row, string column)
    {
        byte btStored = KQ_JSONCtrl.GetBYTE(row, column, (byte)KQ_StatType.None);
        return (KQ_StatType)unchecked((byte)(btStored - 1));
    }
}
