namespace Orvane.Game;

// What one screen leaves for the next scene. None of it is saved.
public partial class KQ_ResMGR
{
    // PENDING(resources): waits for rec (0)
    private DateTime m_dtPlunderMyGuildCoreTime = DateTime.MinValue;
    private int m_iPlunderMyGuildCoreWaiting;
    private KQ_RightTopNotify m_eRightTopNotify;

    public static KQ_RightTopNotify a_eRightTopNotify
    {
        get => a_inst.m_eRightTopNotify;
        set => a_inst.m_eRightTopNotify = value;
    }

    /// <summary>The stage being prepared, entered or played.</summary>
    public int a_iCurrentStageID { get; set; }

    /// <summary>Whom to walk to when the town opens.</summary>
    public KQ_ContentsMoveNPCType a_eMoveToNPC { get; set; } = KQ_ContentsMoveNPCType.count;

    /// <summary>Whether the arena battle being started is paid with odin.</summary>
    public bool a_bArenaPremiumStart { get; set; }

    /// <summary>Whether a vote threw this player out of the last field battle.</summary>
    public bool a_bKickState { get; set; }

    public int[]? a_iMeleeStart { get; set; }

    public int[]? a_iMeleeDuration { get; set; }

    // PENDING(resources): waits for rec (1)

    /// <summary>Counts the seconds up from the value last written; 0 before the first.</summary>
    public int a_iMyGuildCoreTime
    {
        get => m_dtPlunderMyGuildCoreTime == DateTime.MinValue
            ? 0
            : (int)(Time.DeviceNow - m_dtPlunderMyGuildCoreTime).TotalSeconds + m_iPlunderMyGuildCoreWaiting;
        set
        {
            m_dtPlunderMyGuildCoreTime = Time.DeviceNow;
            m_iPlunderMyGuildCoreWaiting = value;
        }
    }

    // PENDING(resources): waits for rec (2)
}
