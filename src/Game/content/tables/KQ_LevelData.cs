namespace Orvane.Game;

/// <summary>A level of heroes.</summary>
[ChartRow(KQ_ChartType.Level)]
public partial class KQ_LevelData : KQ_ChartData
{
    /// <summary>All experience that a hero needs to reach the next level, counted from level 1.</summary>
    [NoColumn]
    private long m_lTotalEXP;

    /// <summary>Experience that a hero needs from this level to the next one.</summary>
    private long m_lEXP;
    private int m_iCoreLevel;

    /// <summary>The highest level.</summary>
    public static int a_iLevelMAX => Client.State<Levels>().m_iLevelMAX;

    public int a_iLevel => m_iID;
    public long a_lTotalEXP => m_lTotalEXP;
    public long a_lEXP => m_lEXP;
    public int a_iCoreLevel => m_iCoreLevel;

    public override void Load(JsonNode vData)
    {
        base.Load(vData);
        Client.State<Levels>().m_iLevelMAX = Math.Max(a_iLevelMAX, m_iID);
    }

    /// <summary>Sums up the experience of all levels after the table has been loaded.</summary>
    public static void ArrangeData()
    {
        if (a_iLevelMAX < 1)
            return;

        var vLevels = new KQ_LevelData?[a_iLevelMAX];
        long lTotal = 0;
        for (int i = 0; i < vLevels.Length; i++)
        {
            if (KQ_GlobalChartMGR.a_inst.GetData<KQ_LevelData>(KQ_ChartType.Level, i + 1) is { } vLevel)
            {
                lTotal += vLevel.m_lEXP;
                vLevel.m_lTotalEXP = lTotal;
                vLevels[i] = vLevel;
            }
        }
        Client.State<Levels>().m_vLevelData = vLevels;
    }

    /// <summary>Returns the level of a hero with this experience.</summary>
    public static int LevelOf(long lEXP) => ExpToLevelData(lEXP)?.a_iLevel ?? 1;

    /// <summary>Returns the level of a hero with this experience. Returns null if the table is not loaded.</summary>
    public static KQ_LevelData? ExpToLevelData(long lEXP)
    {
        if (Client.State<Levels>().m_vLevelData is not { } vLevels)
            return null;

        foreach (var vLevel in vLevels)
        {
            if (vLevel?.m_lTotalEXP > lEXP)
                return vLevel;
        }
        return vLevels[^1];
    }

    /// <summary>Returns the row of a level. If the table does not have it, returns the next higher one.</summary>
    public static KQ_LevelData? GetLevelData(int iLevel)
    {
        if (Client.State<Levels>().m_vLevelData is not { } vLevels)
            return null;

        int iIndex = Math.Clamp(iLevel, 1, vLevels.Length) - 1;
        while (vLevels[iIndex] == null && iIndex < vLevels.Length - 1)
            iIndex++;
        return vLevels[iIndex];
    }

    private sealed class Levels
    {
        /// <summary>All levels. Index 0 is level 1. Levels that the table does not have are null.</summary>
        public KQ_LevelData?[]? m_vLevelData;
        public int m_iLevelMAX;
    }
}
