using System.Diagnostics;

namespace Orvane.Service;

/// <summary>Work that waits on the service's clock.</summary>
public sealed class ClockTimer(Action work)
{
    public bool IsWaiting { get; private set; } = true;

    public void Cancel() => IsWaiting = false;

    internal void Fire(Database db)
    {
        if (!IsWaiting)
            return;
        IsWaiting = false;
        SafeCall.Run(() => db.InTransaction(work), "timer");
    }
}

/// <summary>
/// The date is suddenly weeks later than before. Nobody has played for so long, or the machine's clock is wrong. The
/// turnovers are yet to be made up for.
/// </summary>
public sealed record DateJumped(LocalService Service, TimeSpan By);

/// <summary>
/// The service's date and time, and all that happens by it: timers, turnovers and the timetable. Any thread may read
/// it; the rest is for the rules thread.
/// <code>
/// Now  =  the machine's date at the start + lead  +  what has passed since + what it has been moved by
///         '----------------origin---------------'    '--------------------Elapsed-------------------'
/// </code>
/// The lead is there for a machine whose date is behind the game's: the game then goes on from day to day, one for each
/// on which it runs.
/// </summary>
public sealed class ServiceClock(LocalService service)
{
    [Migration("clock")]
    internal const string Tables = """
        CREATE TABLE clock (id INTEGER PRIMARY KEY CHECK (id = 1), shift INTEGER NOT NULL, turned TEXT NOT NULL)
        """;

    // The machine's date when the service last ran, and the seconds by which the game's was ahead of it.
    [Migration("clock.seen", After = "clock")]
    internal const string Seen = """
        ALTER TABLE clock ADD COLUMN seen TEXT NOT NULL DEFAULT '';
        ALTER TABLE clock ADD COLUMN ahead INTEGER NOT NULL DEFAULT 0;
        UPDATE clock SET seen = datetime(turned, (-shift / 10000000) || ' seconds')
        """;

    /// <summary>
    /// A date that leaps by more is wrong from now on, or has been until now; or nobody has played for so long.
    /// </summary>
    private static readonly TimeSpan LongestStep = TimeSpan.FromDays(14);

    private static readonly TimeSpan Day = TimeSpan.FromDays(1);
    private static readonly TimeSpan LongestWalk = TimeSpan.FromHours(1);
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(1);

    private readonly Stopwatch running = service.Setup.Date == null ? Stopwatch.StartNew() : new();
    private readonly PriorityQueue<ClockTimer, (TimeSpan Due, long Number)> timers = new();
    private RulesThread rules = null!;
    private ResetSchedule turnovers = null!;
    private long timersMade;
    private long moved;
    private long origin;
    private int lead;
    private long nextLook;
    private TimeSpan wakeAt;

    /// <summary>
    /// In whole seconds. For a turnover that is being made up for, it is the time at which that was due.
    /// </summary>
    public DateTime Now => turnovers?.Running ?? Floor(Exact, TimeSpan.TicksPerSecond);

    /// <summary>From when a mail lives that is sent now.</summary>
    public DateTime Posting => turnovers?.Posting ?? Now;

    /// <summary>For measuring spans: it moves with the clock, but never back as the time of day may.</summary>
    public TimeSpan Elapsed => running.Elapsed + new TimeSpan(Volatile.Read(ref moved));

    /// <summary>Ends once no turnover is overdue.</summary>
    public Task CaughtUp => turnovers?.CaughtUp ?? Task.CompletedTask;

    internal DateTime Exact => new DateTime(Volatile.Read(ref origin)) + Elapsed;

    /// <summary>
    /// What the machine's clock, which may leap at any moment, takes for the time at which this one was at nought.
    /// </summary>
    private long MachineOrigin => Machine.Ticks - running.Elapsed.Ticks;

    private DateTime Machine => service.Setup.Date ?? DateTime.Now;

    /// <summary>
    /// Runs work once, in a transaction of its own. A timer outlives neither a refusal of its call nor the service.
    /// </summary>
    public ClockTimer After(TimeSpan delay, Action work)
    {
        var (timer, due) = (new ClockTimer(work), Elapsed + delay);
        service.Db.AfterCommit(() =>
        {
            timers.Enqueue(timer, (due, timersMade++));
            PlanNextLook();
        });
        return timer;
    }

    /// <summary>
    /// Moves the clock forward for good. Up to an hour is lived through, with all that happens on the way. After a
    /// longer jump the turnovers are made up for, the timers that are due fire, and the timetable goes straight to its
    /// new phases.
    /// </summary>
    public void Advance(TimeSpan span)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(span, TimeSpan.Zero);
        service.Db.Execute($"UPDATE clock SET shift = shift + {span.Ticks}");
        for (var left = span; left > TimeSpan.Zero; )
        {
            var step = left > LongestWalk ? left : new TimeSpan(Math.Clamp(UntilNext().Ticks, 1, left.Ticks));
            Interlocked.Add(ref moved, step.Ticks);
            left -= step;
            Follow();
            turnovers.RunAll();
            Look();
        }
    }

    /// <summary>From any thread: lets time pass on a clock that stands, as a scenario does with each frame.</summary>
    public void Pass(TimeSpan span)
    {
        Interlocked.Add(ref moved, span.Ticks);
        if (Elapsed.Ticks >= Volatile.Read(ref nextLook))
        {
            Volatile.Write(ref nextLook, long.MaxValue);
            service.Post(Look);
        }
    }

    internal static DateTime Floor(DateTime time, long ticks) => new(time.Ticks / ticks * ticks);

    internal void Start(RulesThread thread)
    {
        (rules, wakeAt) = (thread, TimeSpan.MaxValue);
        timers.Clear();

        // What a standing clock has been let pass is not stored, and stays through a restart.
        moved = Math.Max(moved, service.Db.QueryScalar<long>($"SELECT shift FROM clock"));
        origin = MachineOrigin;
        service.Db.Execute(
            $"INSERT OR IGNORE INTO clock (id, shift, turned, seen) VALUES (1, 0, {Floor(Exact, TimeSpan.TicksPerHour)}, {Machine})"
        );
        lead = LeadAtStart();
        origin += lead * TimeSpan.TicksPerDay;
        if (lead > 0)
            Log.Warning($"The machine's clock is {lead} days behind the game's, which goes on at {Exact}.");
        Note();
        turnovers = new ResetSchedule(service);
        TellOfLeap(Exact - service.Db.QueryScalar<DateTime>($"SELECT turned FROM clock"));
    }

    /// <summary>For the next start.</summary>
    internal void Note()
    {
        long ahead = (long)Math.Round(new TimeSpan(origin - MachineOrigin).TotalSeconds);
        service.Db.Execute($"UPDATE clock SET (seen, ahead) = ({Machine}, {ahead})");
    }

    internal void Look()
    {
        Follow();
        if (!turnovers.RunSome())
            return;
        service.Timetable.Look();
        while (timers.TryPeek(out var timer, out var place) && place.Due <= Elapsed)
        {
            timers.Dequeue();
            timer.Fire(service.Db);
        }

        PlanNextLook();
    }

    /// <summary>Whole days keep the time of day.</summary>
    private static int DaysIn(TimeSpan ahead) => Math.Max(0, (int)Math.Ceiling(ahead.TotalDays));

    /// <summary>
    /// A machine's clock may have been ahead, and all that was stamped by it, such as a daily limit, would now hold for
    /// as long. Or its battery is empty, and each morning is the same day. Either way another day of the machine's is
    /// the game's next, so that the days on which nobody plays bring the two together again.
    /// </summary>
    private int LeadAtStart()
    {
        var (seen, ahead) = service
            .Db.Query($"SELECT seen, ahead FROM clock", row =>
                (row.Date("seen"), TimeSpan.FromSeconds(row.Long("ahead")))
            )
            .Single();
        var (now, reached) = (Machine, seen + ahead);

        // It was right or has just been put right. In autumn and on a journey some hours come again.
        if (reached - now < Day && (ahead < Day || now - seen > LongestStep))
            return 0;
        return DaysIn((now.Date == seen.Date ? reached : reached.Date + Day) - now);
    }

    /// <summary>
    /// Follows the machine's clock, but never back: recharges and countdowns would stand still for as long, and the
    /// battles of an hour would come twice.
    /// </summary>
    private void Follow()
    {
        long machine = MachineOrigin;
        var ahead = new TimeSpan(origin - machine);
        bool isPutRight = ahead < Day && lead > 1;
        lead = isPutRight ? 0 : Math.Clamp(lead, (int)ahead.TotalDays, DaysIn(ahead));
        var leap = new TimeSpan(machine + lead * TimeSpan.TicksPerDay - origin);
        if (leap <= TimeSpan.Zero)
            return;
        Volatile.Write(ref origin, origin + leap.Ticks);
        TellOfLeap(leap);
    }

    private void TellOfLeap(TimeSpan leap)
    {
        if (leap > LongestStep)
            Events.RaiseIsolated(service, new DateJumped(service, leap));
    }

    // Turnovers and phases fall on whole minutes.
    private TimeSpan UntilNext()
    {
        var untilMinute = new TimeSpan(TimeSpan.TicksPerMinute - Exact.Ticks % TimeSpan.TicksPerMinute);
        return timers.TryPeek(out _, out var place) && place.Due - Elapsed < untilMinute
            ? place.Due - Elapsed
            : untilMinute;
    }

    private void PlanNextLook()
    {
        // A timer set by an overdue turnover is due at once, and its look would go before every call that waits between
        // two slices.
        if (!CaughtUp.IsCompleted)
            return;
        var wait = UntilNext();
        Volatile.Write(ref nextLook, (Elapsed + wait).Ticks);

        // On some systems a wait stands still while the machine sleeps, and the morning would begin with the evening's
        // hours.
        var due = rules.Uptime + (wait < LongestWait ? wait : LongestWait);
        if ((!running.IsRunning && wait > TimeSpan.Zero) || due >= wakeAt)
            return;
        rules.PostAt(wakeAt = due, () =>
        {
            if (wakeAt != due)
                return;
            wakeAt = TimeSpan.MaxValue;
            Look();
        });
    }
}
