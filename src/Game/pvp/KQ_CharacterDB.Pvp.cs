namespace Orvane.Game;

// A character's standing in the arena and on the melee field.
public partial class KQ_CharacterDB
{
    public KQ_ArenaLeagueType m_eArenaLeague = KQ_ArenaLeagueType.None;
    public int m_iArenaRanking;
    public int m_iArenaPoint;
    public int[] m_iArenaRecord = new int[4];
    public KQ_ArenaRewardGradeType m_eArenaRewardGrade = KQ_ArenaRewardGradeType.Count;
    public float m_fArenaRewardRemainTime;
    public int m_iArenaSerialNo;
    public KQ_ArenaLeagueType m_eMeleeLeagueMin = KQ_ArenaLeagueType.None;
    public KQ_ArenaLeagueType m_eMeleeLeagueMax = KQ_ArenaLeagueType.None;
    public int m_iMeleeStageID;

    private double m_dArenaRewardTold;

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

    /// <summary>The seconds until the week's reward, counted down from the value last written.</summary>
    public float a_fArenaRewardRemainTime
    {
        get => (float)Math.Max(0, m_fArenaRewardRemainTime - (Account.a_dServerSeconds - m_dArenaRewardTold));
        set => (m_fArenaRewardRemainTime, m_dArenaRewardTold) = (value, Account.a_dServerSeconds);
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
