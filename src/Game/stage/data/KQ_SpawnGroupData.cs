namespace Orvane.Game;

/// <summary>Group of spawn rows. Each time the level script spawns the group, some of its rows are chosen.</summary>
[ChartRow(KQ_ChartType.SpawnGroup)]
public partial class KQ_SpawnGroupData : KQ_ChartData
{
    /// <summary>Value of a rate that means 100 percent.</summary>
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
    /// Chooses rows at random, or none. All clients of a room must draw the same random numbers in the same order.
    /// </summary>
    public KQ_SpawnData[]? Pick()
    {
        if (m_vSpawnData is not { Length: > 0 } vRows || KQ_Util.Random(m_iRateMAX) > m_iRate)
            return null;

        int iCount = KQ_Util.Random(m_iCountMIN, m_iCountMAX + 1);
        int[] vRates = Array.ConvertAll(vRows, vRow => vRow.a_iRate);
        if (KQ_Util.Pick(vRates, iCount) is not { } vIndexes)
            return null;

        return NullIfEmpty(vIndexes.Select(iIndex => vRows[iIndex]).ToArray());
    }
}
