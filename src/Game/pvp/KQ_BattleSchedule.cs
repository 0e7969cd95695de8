namespace Orvane.Game;

/// <summary>Modes that are open only at certain times.</summary>
public enum KQ_BattleScheduleType
{
    battlefield,
    plunder,
    subjugate,
    melee,
    count,
}

/// <summary>When a mode opens, in the service's time, and for how long.</summary>
public sealed class KQ_BattleSchedule
{
    /// <summary>
    /// Start time. Its meaning depends on the mode: see <see cref="StartEveryDay"/> and
    /// <see cref="StartEveryOtherHour"/>.
    /// </summary>
    public int m_iStart;

    /// <summary>Duration in seconds.</summary>
    public int m_iDuration;

    /// <summary>
    /// Returns the current or next start of a mode that opens every two hours. The last digit of <see cref="m_iStart"/>
    /// is 0 for even hours and 1 for odd hours. The digits before it are the seconds after the full hour.
    /// </summary>
    public DateTime StartEveryOtherHour(DateTime dtNow)
    {
        var (iSecondsAfterHour, iHourParity) = Math.DivRem(m_iStart, 10);
        bool bOpensInThisHour = dtNow.Hour % 2 == iHourParity;
        bool bIsOver = dtNow.Minute >= (iSecondsAfterHour + m_iDuration) / 60;

        int iHoursAhead = 1;
        if (bOpensInThisHour)
            iHoursAhead = bIsOver ? 2 : 0;

        return dtNow.Date.AddHours(dtNow.Hour + iHoursAhead).AddSeconds(iSecondsAfterHour);
    }

    /// <summary>
    /// Returns the current or next start of a mode that opens every day. <see cref="m_iStart"/> are the seconds after
    /// midnight.
    /// </summary>
    public DateTime StartEveryDay(DateTime dtNow)
    {
        var dtToday = dtNow.Date.AddSeconds(m_iStart);
        bool bIsOver = dtNow > dtToday && dtNow >= dtToday.AddSeconds(m_iDuration);
        return bIsOver ? dtToday.AddDays(1) : dtToday;
    }
}
