namespace Orvane.Service;

/// <summary>
/// Raised at each full hour. If hours have been missed, for example while the service was off, it is raised once for
/// all of them. The same applies to missed days and weeks.
/// </summary>
/// <param name="Previous">The hour of the last reset before this one.</param>
/// <param name="At">The full hour that has begun.</param>
public sealed record HourlyReset(LocalService Service, DateTime Previous, DateTime At);

/// <summary>Raised at midnight, after the events of the hour and the week.</summary>
/// <param name="Previous">The day of the last reset before this one.</param>
/// <param name="At">The day that has begun.</param>
public sealed record DailyReset(LocalService Service, DateTime Previous, DateTime At)
{
    /// <summary>Number of days since the last reset: 1, unless days have been missed.</summary>
    public int Days => (At - Previous).Days;
}

/// <summary>Raised on Tuesdays at 00:00.</summary>
public sealed record WeeklyReset(LocalService Service);

/// <summary>Raises the events of the hourly, weekly and daily resets.</summary>
public static class ResetSchedule
{
    public const DayOfWeek FirstDayOfWeek = DayOfWeek.Tuesday;

    /// <summary>Returns the time of the last weekly reset at or before the given time.</summary>
    public static DateTime StartOfWeek(DateTime time)
    {
        int daysSinceReset = (time.DayOfWeek - FirstDayOfWeek + 7) % 7;
        return time.Date.AddDays(-daysSinceReset);
    }

    /// <summary>
    /// Raises the events of the hourly, daily and weekly reset, if a new hour, day or week has begun since the last
    /// reset. Each is raised once, however many hours have passed.
    /// </summary>
    /// <returns>The time of the last reset, which is the current hour.</returns>
    internal static DateTime Run(LocalService service, DateTime lastReset)
    {
        var newReset = ServiceClock.Floor(service.Now, TimeSpan.TicksPerHour);
        if (newReset <= lastReset)
            return lastReset;

        service.Db.InTransaction(() =>
        {
            Events.RaiseIsolated(service, new HourlyReset(service, lastReset, newReset));

            // The week comes before the day, so that the residents' points of the new day count for the new week.
            if (StartOfWeek(newReset) > lastReset)
                Events.RaiseIsolated(service, new WeeklyReset(service));
            if (newReset.Date > lastReset)
                Events.RaiseIsolated(service, new DailyReset(service, lastReset.Date, newReset.Date));
            service.Db.Execute($"UPDATE clock SET turned = {newReset}");
        });
        return newReset;
    }
}
