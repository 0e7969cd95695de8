namespace Orvane.Game;

/// <summary>A bundle of spawn rows, of which some appear each time the level asks for the group.</summary>
[ChartRow(KQ_ChartType.SpawnGroup)]
public partial class KQ_SpawnGroupData : KQ_ChartData
{
    public const int m_iRateMAX = 10000;

    private KQ_SpawnData[]? m_vSpawnData;
    private int m_iCountMIN;
    private int m_iCountMAX;
    private int m_iRate;

    public KQ_SpawnData[]? a_vSpawnData
    {
        get => m_vSpawnData;
        set => m_vSpawnData = value;
    }
    public int a_iCountMIN => m_iCountMIN;
    public int a_iCountMAX => m_iCountMAX;
    public int a_iRate => m_iRate;

    /// <summary>
    /// The rows to place this time, or none. The clients of a room must all draw the same numbers in the same order.
    /// </summary>
    public KQ_SpawnData[]? Pick()
    {
        if (m_vSpawnData is not { Length: > 0 } vRows || KQ_Util.Random(m_iRateMAX) > m_iRate)
            return null;
        int iCount = KQ_Util.Random(m_iCountMIN, m_iCountMAX + 1);
        var vPicked = KQ_Util.Pick(Array.ConvertAll(vRows, vRow => vRow.a_iRate), iCount);
        return vPicked == null ? null : NullIfEmpty(vPicked.Select(i => vRows[i]).ToArray());
    }
}
