namespace Orvane.Game;

// The clock of the service, and the modes that open at fixed times.
public partial class KQ_AccountCtrl
{
    // How many days an account counts as new.
    private const int NewbieDays = 8;

    private static readonly DayOfWeek[] m_eWeekEnd = [DayOfWeek.Saturday, DayOfWeek.Sunday];

    // The time that the clock showed at the moment m_fStartTIME of this machine. If that is 0, the clock stands still.
    private DateTime m_dtServerNow;
    private float m_fStartTIME;

    // The time that the service has sent last, at the moment m_fStartSync of this machine.
    private DateTime m_dtServerSync;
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

    /// <summary>True in the first days of an account.</summary>
    public static bool IsNewbie => Status.m_IsNewbie && iNewbieElapsedDays < NewbieDays;

    /// <summary>Number of days since the account was created. It also grows while the game is open.</summary>
    public static int iNewbieElapsedDays => Status.m_iNewbieElapsedDays + DaysSinceLogin;

    private static WorldStatus Status => Client.State<WorldStatus>();

    private static int DaysSinceLogin
    {
        get
        {
            if (Status.m_dtLoginDay == default)
                return 0;

            var vSinceLogin = Account.GetServerDateNow().Date - Status.m_dtLoginDay;
            return Math.Max(0, vSinceLogin.Days);
        }
    }

    /// <summary>
    /// The time of the service in seconds. Use it to measure durations that the service also measures, such as those of
    /// buffs. For all others, use <see cref="Time.UnscaledNow"/>.
    /// </summary>
    public double a_dServerSeconds => GetServerDateNow().Ticks / (double)TimeSpan.TicksPerSecond;

    /// <summary>
    /// Returns the time of the service. It never goes backwards: if the service sends an earlier time, the clock stands
    /// still until that time has caught up.
    /// </summary>
    public DateTime GetServerDateNow()
    {
        var bRunsFromLatestTime = m_dtServerNow == m_dtServerSync;
        return bRunsFromLatestTime ? AddTimeSince(m_dtServerNow, m_fStartTIME) : SwitchToLatestTime();
    }

    /// <summary>Sets the clock to the time that the service has sent.</summary>
    public void SetServerDateNow(DateTime dtNow)
    {
        m_dtServerSync = dtNow;
        m_fStartSync = Time.UnscaledNow;
        GetServerDateNow();
    }

    /// <summary>The time that the clock shows now.</summary>
    private DateTime ShownTime
    {
        get
        {
            var bStandsStill = m_fStartTIME <= 0;
            return bStandsStill ? m_dtServerNow : AddTimeSince(m_dtServerNow, m_fStartTIME);
        }
    }

    /// <summary>
    /// Lets the clock run from the time that the service has sent last, and returns the present time. If the clock
    /// already shows a later time, it stands still instead, so that no countdown jumps back. The next call compares
    /// both times again.
    /// </summary>
    private DateTime SwitchToLatestTime()
    {
        var dtShown = ShownTime;
        var dtService = AddTimeSince(m_dtServerSync, m_fStartSync);
        if (dtService < dtShown)
        {
            StopClockAt(dtShown);
            return dtShown;
        }

        // From now on, the clock counts from the service's time, and from the moment at which that has arrived here.
        (m_dtServerNow, m_fStartTIME) = (m_dtServerSync, m_fStartSync);
        return dtService;
    }

    private void StopClockAt(DateTime dtShown)
    {
        m_dtServerNow = dtShown;
        m_fStartTIME = 0;
    }

    /// <summary>Adds the time that has passed on this machine since an earlier moment.</summary>
    /// <param name="fStart">The value of <see cref="Time.UnscaledNow"/> at the time <paramref name="dtBase"/>.</param>
    private static DateTime AddTimeSince(DateTime dtBase, float fStart)
    {
        var lMilliseconds = (long)Math.Round((Time.UnscaledNow - fStart) * 1000.0);
        return dtBase.AddTicks(lMilliseconds * TimeSpan.TicksPerMillisecond);
    }

    private void SetElapsedDays(int iDays)
    {
        Status.m_iNewbieElapsedDays = iDays;
        Status.m_dtLoginDay = GetServerDateNow().Date;
        Status.m_IsNewbie = iDays < NewbieDays;
    }

    /// <summary>What the service has sent about the world. It stays when another player signs in.</summary>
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
