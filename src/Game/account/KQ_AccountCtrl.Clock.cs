namespace Orvane.Game;

public partial class KQ_AccountCtrl
{
    private const int NewbieDays = 8;

    private static readonly DayOfWeek[] m_eWeekEnd = [DayOfWeek.Saturday, DayOfWeek.Sunday];

    private DateTime m_dtServerNow;
    private DateTime m_dtServerSync;

    // The running time at which the clock's base was taken; 0 while the clock is held.
    private float m_fStartTIME;
    private float m_fStartSync;

    public static KQ_BattleStatusType a_eSubjugateStatus
    {
        get => Status.m_eSubjugateStatus;
        set => Status.m_eSubjugateStatus = value;
    }

    public static KQ_BattleStatusType a_eBattleStatus
    {
        get => Status.m_eBattleStatus;
        set => Status.m_eBattleStatus = value;
    }

    public static KQ_FreeFightStatusType a_eFreeFightStatus
    {
        get => Status.m_eFreeFightStatus;
        set => Status.m_eFreeFightStatus = value;
    }

    public static KQ_GuildWarState a_eWarState
    {
        get => Status.m_eWarState;
        set => Status.m_eWarState = value;
    }

    public static IReadOnlyList<DayOfWeek> a_eWeekEnd => m_eWeekEnd;

    public static bool IsNewbie => Status.m_IsNewbie && iNewbieElapsedDays < NewbieDays;

    /// <summary>They run on while the game stays open.</summary>
    public static int iNewbieElapsedDays => Status.m_iNewbieElapsedDays + DaysSinceLogin;

    private static WorldStatus Status => Client.State<WorldStatus>();

    private static int DaysSinceLogin =>
        Status.m_dtLoginDay == default ? 0 : Math.Max(0, (Account.GetServerDateNow().Date - Status.m_dtLoginDay).Days);

    /// <summary>
    /// The service's time in seconds. What counts up or down from a moment counts by them, and so goes on at once when
    /// the service's clock is set forward. <see cref="Time.UnscaledNow"/> is for what only this machine does.
    /// </summary>
    public double a_dServerSeconds => GetServerDateNow().Ticks / (double)TimeSpan.TicksPerSecond;

    /// <summary>
    /// The service's time. It never runs back: told an earlier time, it stands still until that has caught up.
    /// </summary>
    public DateTime GetServerDateNow()
    {
        if (m_dtServerSync == m_dtServerNow)
            return Project(m_dtServerNow, m_fStartTIME);

        var dtSync = Project(m_dtServerSync, m_fStartSync);
        var dtClock = m_fStartTIME > 0 ? Project(m_dtServerNow, m_fStartTIME) : m_dtServerNow;
        if (dtSync < dtClock)
        {
            m_dtServerNow = dtClock;
            m_fStartTIME = 0;
            return dtClock;
        }

        m_dtServerNow = m_dtServerSync;
        m_fStartTIME = m_fStartSync;
        return dtSync;
    }

    public void SetServerDateNow(DateTime dtNow)
    {
        m_dtServerSync = dtNow;
        m_fStartSync = Time.UnscaledNow;
        GetServerDateNow();
    }

    private static DateTime Project(DateTime dtBase, float fStart)
    {
        var lMilliseconds = (long)Math.Round((Time.UnscaledNow - fStart) * 1000.0);
        return dtBase.AddTicks(lMilliseconds * TimeSpan.TicksPerMillisecond);
    }

    private void SetElapsedDays(int iDays)
    {
        (Status.m_iNewbieElapsedDays, Status.m_dtLoginDay) = (iDays, GetServerDateNow().Date);
        Status.m_IsNewbie = iDays < NewbieDays;
    }

    /// <summary>What the servers have said about the world; it outlives a change of account.</summary>
    private sealed class WorldStatus
    {
        public KQ_BattleStatusType m_eSubjugateStatus;
        public KQ_BattleStatusType m_eBattleStatus;
        public KQ_FreeFightStatusType m_eFreeFightStatus;
        public KQ_GuildWarState m_eWarState = KQ_GuildWarState.Territory;
        public bool m_IsNewbie;
        public int m_iNewbieElapsedDays;
        public DateTime m_dtLoginDay;
    }
}
