namespace Orvane.Game;

// A hero's league, points and record in arena and melee.
public partial class KQ_CharacterDB
{
    public KQ_ArenaLeagueType m_eArenaLeague = KQ_ArenaLeagueType.None;
    public int m_iArenaRanking;
    public int m_iArenaPoint;

    /// <summary>[0] victories, [1] defeats, [2] current winning streak, [3] longest winning streak.</summary>
    public int[] m_iArenaRecord = new int[4];
    public KQ_ArenaRewardGradeType m_eArenaRewardGrade = KQ_ArenaRewardGradeType.Count;
    public float m_fArenaRewardRemainTime;

    /// <summary>Number of the arena match for which an opponent has been found, or 0.</summary>
    public int m_iArenaSerialNo;
    public KQ_ArenaLeagueType m_eMeleeLeagueMin = KQ_ArenaLeagueType.None;
    public KQ_ArenaLeagueType m_eMeleeLeagueMax = KQ_ArenaLeagueType.None;
    public int m_iMeleeStageID;

    /// <summary>Server time at which <see cref="m_fArenaRewardRemainTime"/> was set.</summary>
    private double m_dArenaRewardSetTime;

    public KQ_ArenaLeagueType a_eArenaleague
    {
        get => m_eArenaLeague;
        set => m_eArenaLeague = value;
    }
    public int a_iArenaRanking
    {
        get => m_iArenaRanking;
        set => m_iArenaRanking = value;
    }
    public int a_iArenaPoint
    {
        get => m_iArenaPoint;
        set => m_iArenaPoint = value;
    }
    public int[] a_iArenaRecord
    {
        get => m_iArenaRecord;
        set => m_iArenaRecord = value;
    }
    public KQ_ArenaRewardGradeType a_eArenaRewardGrade
    {
        get => m_eArenaRewardGrade;
        set => m_eArenaRewardGrade = value;
    }

    /// <summary>Seconds until the weekly arena reward. Counts down by itself after it has been set.</summary>
    public float a_fArenaRewardRemainTime
    {
        get
        {
            double dSecondsSinceSet = Account.a_dServerSeconds - m_dArenaRewardSetTime;
            return (float)Math.Max(0, m_fArenaRewardRemainTime - dSecondsSinceSet);
        }
        set
        {
            m_fArenaRewardRemainTime = value;
            m_dArenaRewardSetTime = Account.a_dServerSeconds;
        }
    }

    public int a_iArenaSerialNo
    {
        get => m_iArenaSerialNo;
        set => m_iArenaSerialNo = value;
    }
    public KQ_ArenaLeagueType a_eMeleeLeagueMin
    {
        get => m_eMeleeLeagueMin;
        set => m_eMeleeLeagueMin = value;
    }
    public KQ_ArenaLeagueType a_eMeleeLeagueMax
    {
        get => m_eMeleeLeagueMax;
        set => m_eMeleeLeagueMax = value;
    }
    public int a_iMeleeStageID
    {
        get => m_iMeleeStageID;
        set => m_iMeleeStageID = value;
    }
}
