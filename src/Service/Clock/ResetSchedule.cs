using System.Diagnostics;

namespace Orvane.Service;

/// <summary>
/// Every full hour. A midnight raises this one first, and then those of the day, the week and the month.
/// </summary>
public sealed record HourlyReset(LocalService Service, DateTime At);

public sealed record DailyReset(LocalService Service, DateTime At);

/// <summary>Tuesday, 00:00.</summary>
public sealed record WeeklyReset(LocalService Service, DateTime At);

public sealed record MonthlyReset(LocalService Service, DateTime At);

/// <summary>
/// Raises each turnover once and in order, also those that fell into the time in which the service was off.
/// </summary>
public sealed class ResetSchedule(LocalService service)
{
    public const DayOfWeek FirstDayOfWeek = DayOfWeek.Tuesday;

    private static readonly TimeSpan Slice = TimeSpan.FromMilliseconds(30);

    /// <summary>
    /// Of an absence of years only the first and the last months leave anything to be found, and all would take
    /// minutes.
    /// </summary>
    private static readonly TimeSpan Remembered = TimeSpan.FromDays(183);

    private static readonly TimeSpan Week = TimeSpan.FromDays(7);

    private DateTime turned = service.Db.QueryScalar<DateTime>($"SELECT turned FROM clock");

    // Whether any turnover is overdue shows with the first look.
    private TaskCompletionSource? behind = new(TaskCreationOptions.RunContinuationsAsynchronously);

    // The last one before those that are being made up for.
    private DateTime? missedSince;

    /// <summary>When the turnover that is running was due.</summary>
    internal DateTime? Running { get; private set; }

    /// <summary>
    /// From when the mail of that turnover lives. What the week brings in which somebody last played waits for him
    /// however late it is made up for; all that followed has lain in his box since its own day.
    /// </summary>
    internal DateTime? Posting => Running - missedSince <= Week ? service.Clock.Exact : Running;

    internal Task CaughtUp => behind?.Task ?? Task.CompletedTask;

    private bool IsDue => turned.AddHours(1) <= service.Clock.Exact;

    /// <summary>The last weekly turnover at or before a time.</summary>
    public static DateTime StartOfWeek(DateTime time) =>
        time.Date.AddDays(-((time.DayOfWeek - FirstDayOfWeek + 7) % 7));

    internal void RunAll() => RunFor(TimeSpan.MaxValue);

    /// <summary>
    /// False while more are due: after a long absence it works in slices, between which the game's start is served.
    /// </summary>
    internal bool RunSome()
    {
        // If nothing could be written, the next minute tries again, and the players are not kept waiting for that.
        var before = turned;
        SafeCall.Run(() => RunFor(Slice), "turnover");
        if (!IsDue || turned == before)
        {
            behind?.SetResult();
            behind = null;
            return true;
        }

        behind ??= new(TaskCreationOptions.RunContinuationsAsynchronously);
        service.Post(service.Clock.Look);
        return false;
    }

    private void RunFor(TimeSpan most)
    {
        if (!IsDue)
            return;
        missedSince ??= turned;
        var (watch, reached) = (Stopwatch.StartNew(), turned);
        service.Db.InTransaction(() =>
        {
            do
            {
                Running = reached = After(reached);
                Turn(reached);
                Running = null;
            } while (reached.AddHours(1) <= service.Clock.Exact && watch.Elapsed < most);

            service.Db.Execute($"UPDATE clock SET turned = {reached}");
            service.Clock.Note();
        });
        turned = reached;
        if (!IsDue)
            missedSince = null;
    }

    private DateTime After(DateTime reached)
    {
        var resumes = (service.Clock.Exact - Remembered).Date;
        return reached - missedSince >= Remembered && reached < resumes ? resumes : reached.AddHours(1);
    }

    private void Turn(DateTime at)
    {
        Events.RaiseIsolated(service, new HourlyReset(service, at));
        if (at.Hour != 0)
            return;
        Events.RaiseIsolated(service, new DailyReset(service, at));
        if (at.DayOfWeek == FirstDayOfWeek)
            Events.RaiseIsolated(service, new WeeklyReset(service, at));
        if (at.Day == 1)
            Events.RaiseIsolated(service, new MonthlyReset(service, at));
    }
}
