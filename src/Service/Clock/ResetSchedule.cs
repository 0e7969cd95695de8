using System.Diagnostics;

namespace Orvane.Service;

/// <summary>
/// Raised every full hour. At midnight, the events of the day, the week and the month follow in this order.
/// </summary>
public sealed record HourlyReset(LocalService Service, DateTime At);

public sealed record DailyReset(LocalService Service, DateTime At);

/// <summary>Raised on Tuesdays at 00:00.</summary>
public sealed record WeeklyReset(LocalService Service, DateTime At);

/// <summary>Raised on the first of each month at 00:00.</summary>
public sealed record MonthlyReset(LocalService Service, DateTime At);

/// <summary>
/// Raises the events of each hourly, daily, weekly and monthly reset once and in order. Resets that were missed while
/// the service was off are made up for at its next start.
/// </summary>
public sealed class ResetSchedule(LocalService service)
{
    public const DayOfWeek FirstDayOfWeek = DayOfWeek.Tuesday;

    /// <summary>How long missed resets may run before waiting web calls get their turn.</summary>
    private static readonly TimeSpan LongestBatch = TimeSpan.FromMilliseconds(30);

    /// <summary>
    /// After an absence of years, only this much time at its beginning and at its end is made up for. Players would not
    /// notice the years between, and they would take minutes.
    /// </summary>
    private static readonly TimeSpan MadeUpTime = TimeSpan.FromDays(183);

    private static readonly TimeSpan Week = TimeSpan.FromDays(7);

    private DateTime lastReset = service.Db.QueryScalar<DateTime>($"SELECT turned FROM clock");

    /// <summary>
    /// Completed when no reset is overdue, and null after that. It exists from the start, because only the first call
    /// of <see cref="RunNextBatch"/> finds out whether resets were missed.
    /// </summary>
    private TaskCompletionSource? catchingUp = new(TaskCreationOptions.RunContinuationsAsynchronously);

    /// <summary>The last reset before the missed ones, or null if none are missed.</summary>
    private DateTime? lastResetBeforeAbsence;

    /// <summary>When the reset that is being raised now was due, or null if none is being raised.</summary>
    internal DateTime? Running { get; private set; }

    /// <summary>
    /// From when the lifetime of a mail counts that the running reset sends, or null if none is running. Mail of the
    /// first missed week counts from now, so that a returning player still finds it. Later mail counts from the day of
    /// its reset, and may have expired already.
    /// </summary>
    internal DateTime? MailStartTime
    {
        get
        {
            bool isFirstMissedWeek = Running - lastResetBeforeAbsence <= Week;
            return isFirstMissedWeek ? service.Clock.ExactNow : Running;
        }
    }

    /// <summary>Completes when no reset is overdue any more.</summary>
    internal Task CaughtUp => catchingUp?.Task ?? Task.CompletedTask;

    private bool IsResetDue => lastReset.AddHours(1) <= service.Clock.ExactNow;

    /// <summary>Returns the time of the last weekly reset at or before the given time.</summary>
    public static DateTime StartOfWeek(DateTime time)
    {
        int daysSinceReset = (time.DayOfWeek - FirstDayOfWeek + 7) % 7;
        return time.Date.AddDays(-daysSinceReset);
    }

    /// <summary>Runs all resets that are due.</summary>
    internal void RunAll() => RunFor(TimeSpan.MaxValue);

    /// <summary>
    /// Runs some of the resets that are due. Returns false if more are due: the next ones then run after the web calls
    /// that are waiting, because a game that is starting must not wait until a long absence has been made up for.
    /// </summary>
    internal bool RunNextBatch()
    {
        var previousReset = lastReset;
        SafeCall.Run(() => RunFor(LongestBatch), "reset");

        // No progress means that the database could not be written. The clock tries again within a second, and the
        // players do not have to wait for that.
        bool hasFailed = lastReset == previousReset;
        if (!IsResetDue || hasFailed)
        {
            catchingUp?.SetResult();
            catchingUp = null;
            return true;
        }

        catchingUp ??= new(TaskCreationOptions.RunContinuationsAsynchronously);
        service.Post(service.Clock.RunDueWork);
        return false;
    }

    /// <summary>Runs the resets that are due, in one transaction, until none is left or the time is up.</summary>
    private void RunFor(TimeSpan longestTime)
    {
        if (!IsResetDue)
            return;

        lastResetBeforeAbsence ??= lastReset;
        var watch = Stopwatch.StartNew();
        var reset = lastReset;
        service.Db.InTransaction(() =>
        {
            do
            {
                reset = NextResetAfter(reset);
                Running = reset;
                RaiseEvents(reset);
                Running = null;
            } while (reset.AddHours(1) <= service.Clock.ExactNow && watch.Elapsed < longestTime);

            service.Db.Execute($"UPDATE clock SET turned = {reset}");
            service.Clock.SaveState();
        });

        // The field changes only after the commit, so that a failed batch is tried again.
        lastReset = reset;
        if (!IsResetDue)
            lastResetBeforeAbsence = null;
    }

    /// <summary>Returns the next full hour, or skips the middle of an absence of more than a year.</summary>
    private DateTime NextResetAfter(DateTime reset)
    {
        var endOfGap = (service.Clock.ExactNow - MadeUpTime).Date;
        bool isInGap = reset - lastResetBeforeAbsence >= MadeUpTime && reset < endOfGap;
        return isInGap ? endOfGap : reset.AddHours(1);
    }

    private void RaiseEvents(DateTime reset)
    {
        Events.RaiseIsolated(service, new HourlyReset(service, reset));
        if (reset.Hour != 0)
            return;

        Events.RaiseIsolated(service, new DailyReset(service, reset));
        if (reset.DayOfWeek == FirstDayOfWeek)
            Events.RaiseIsolated(service, new WeeklyReset(service, reset));
        if (reset.Day == 1)
            Events.RaiseIsolated(service, new MonthlyReset(service, reset));
    }
}
