namespace Orvane.Game;

// What other features keep here. It outlives every level.
public partial class KQ_GameMGR
{
    /// <summary>An automatic repeat run is going on.</summary>
    public static bool a_bConsecutivelyFlag
    {
        get => Kept.m_bConsecutivelyFlag;
        set => Kept.m_bConsecutivelyFlag = value;
    }

    /// <summary>The nickname that the player last searched for.</summary>
    public static string a_strFindTargetName
    {
        get => Kept.m_strFindTargetName;
        set => Kept.m_strFindTargetName = value;
    }

    /// <summary>Above 0 once a real-time raid has started.</summary>
    public static float a_fRealTimeRaidStartOldTime
    {
        get => Kept.m_fRealTimeRaidStartElapsedTime;
        set => Kept.m_fRealTimeRaidStartElapsedTime = value;
    }

    public static KQ_SubjugateBossAppear a_vSubjugateBossAppear => Kept.m_vSubjugateBossAppear;

    private static AllLevels Kept => Client.State<AllLevels>();

    private sealed class AllLevels
    {
        public readonly KQ_SubjugateBossAppear m_vSubjugateBossAppear = new();
        public bool m_bConsecutivelyFlag;
        public string m_strFindTargetName = "";
        public float m_fRealTimeRaidStartElapsedTime;
    }
}

/// <summary>The last notice that a boss has appeared on a trial's map.</summary>
public sealed class KQ_SubjugateBossAppear
{
    /// <summary>Values of <see cref="m_btAction"/>.</summary>
    public const byte Removed = 0,
        Appeared = 1;

    public byte m_btAction;
    public int m_iMapID;
    public int m_iChannel;
    public string m_strMapNameKey = "";
    public KQ_Difficulty m_eDifficultyLevel;
}
