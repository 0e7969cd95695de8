namespace Orvane.Game;

/// <summary>The battles that open by the clock.</summary>
public enum KQ_BattleScheduleType
{
    battlefield,
    plunder,
    subjugate,
    melee,
    count,
}

/// <summary>When a battle opens, in the server's time, and for how many seconds.</summary>
public sealed class KQ_BattleSchedule
{
    public int m_iStart;
    public int m_iDuration;

    /// <summary>
    /// The last digit of the start tells even hours from odd ones; the rest are the seconds after the full hour.
    /// </summary>
    public DateTime StartEveryOtherHour(DateTime dtNow)
    {
        var (iSeconds, iParity) = Math.DivRem(m_iStart, 10);
        var bOver = dtNow.Minute >= (iSeconds + m_iDuration) / 60;
        var iHoursAhead =
            dtNow.Hour % 2 != iParity ? 1
            : bOver ? 2
            : 0;
        return dtNow.Date.AddHours(dtNow.Hour + iHoursAhead).AddSeconds(iSeconds);
    }

    /// <summary>The start counts the seconds after midnight.</summary>
    public DateTime StartEveryDay(DateTime dtNow)
    {
        var dtToday = dtNow.Date.AddSeconds(m_iStart);
        return dtNow <= dtToday || dtNow < dtToday.AddSeconds(m_iDuration) ? dtToday : dtToday.AddDays(1);
    }
}
