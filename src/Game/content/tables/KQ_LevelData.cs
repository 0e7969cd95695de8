namespace Orvane.Game;

/// <summary>A character level: the experience it takes and the core level it gives.</summary>
[ChartRow(KQ_ChartType.Level)]
public partial class KQ_LevelData : KQ_ChartData
{
    [NoColumn]
    private long m_lTotalEXP;
    private long m_lEXP;
    private int m_iCoreLevel;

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

    public static int LevelOf(long lEXP) => ExpToLevelData(lEXP)?.a_iLevel ?? 1;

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

    /// <summary>The row of a level, or of the next higher level that has one.</summary>
    public static KQ_LevelData? GetLevelData(int iLevel)
    {
        if (Client.State<Levels>().m_vLevelData is not { } vLevels)
            return null;
        int iSlot = Math.Clamp(iLevel, 1, vLevels.Length) - 1;
        while (vLevels[iSlot] == null && iSlot < vLevels.Length - 1)
            iSlot++;
        return vLevels[iSlot];
    }

    private sealed class Levels
    {
        public KQ_LevelData?[]? m_vLevelData;
        public int m_iLevelMAX;
    }
}
