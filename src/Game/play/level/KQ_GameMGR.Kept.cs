namespace Orvane.Game;

// Values that other features store here. They stay when another level is loaded.
public partial class KQ_GameMGR
{
    /// <summary>True while the game repeats an adventure automatically.</summary>
    public static bool a_bConsecutivelyFlag
    {
        get => Kept.m_bConsecutivelyFlag;
        set => Kept.m_bConsecutivelyFlag = value;
    }

    /// <summary>Nickname that the player has searched for last.</summary>
    public static string a_strFindTargetName
    {
        get => Kept.m_strFindTargetName;
        set => Kept.m_strFindTargetName = value;
    }

    /// <summary>Greater than 0 after a live raid has started.</summary>
    public static float a_fRealTimeRaidStartOldTime
    {
        get => Kept.m_fRealTimeRaidStartElapsedTime;
        set => Kept.m_fRealTimeRaidStartElapsedTime = value;
    }

    /// <summary>Latest notice about a boss of a trial.</summary>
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

/// <summary>Latest notice about the boss of a trial: whether it has appeared or its time is up, and where.</summary>
public sealed class KQ_SubjugateBossAppear
{
    /// <summary>Possible values of <see cref="m_btAction"/>: the boss's time is up, or the boss has appeared.</summary>
    public const byte Removed = 0,
        Appeared = 1;

    public byte m_btAction;
    public int m_iMapID;
    public int m_iChannel;
    public string m_strMapNameKey = "";
    public KQ_Difficulty m_eDifficultyLevel;
}
