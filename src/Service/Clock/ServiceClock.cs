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
        Guard.Run(() => db.InTransaction(work), "timer");
    }
}

/// <summary>
/// The service's date and time, and all that happens by it: timers, turnovers and the timetable. Any thread may read it; the rest is
/// for the rules thread.
/// </summary>
public sealed class ServiceClock(LocalService service)
{
    [SchemaStep("clock")]
    internal const string Tables = """
        CREATE TABLE clock (id INTEGER PRIMARY KEY CHECK (id = 1), shift INTEGER NOT NULL, turned TEXT NOT NULL)
        """;

    /// <summary>Nobody has played before it, but an empty battery sets a machine's clock to its own first day.</summary>
    private static readonly DateTime FirstDay = new(2026, 1, 1);

    private static readonly TimeSpan LongestWalk = TimeSpan.FromHours(1);
    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(1);

    private readonly Stopwatch running = service.Setup.Date == null ? Stopwatch.StartNew() : new();
    private readonly PriorityQueue<ClockTimer, (TimeSpan Due, long Number)> timers = new();
    private RulesThread rules = null!;
    private Turnovers turnovers = null!;
    private long timersMade;
    private long shift;
    private long passed;
    private long origin;
    private long lead;
    private long nextLook;
    private TimeSpan wakeAt;

    /// <summary>In whole seconds. For a turnover that is being made up for, it is the time at which that was due.</summary>
    public DateTime Now => turnovers?.Running ?? Floor(Exact, TimeSpan.TicksPerSecond);

    /// <summary>For measuring spans: it moves with the clock, but never back as the time of day may.</summary>
    public TimeSpan Elapsed => running.Elapsed + new TimeSpan(Volatile.Read(ref shift) + Volatile.Read(ref passed));

    /// <summary>Ends once no turnover is overdue.</summary>
    public Task CaughtUp => turnovers?.CaughtUp ?? Task.CompletedTask;

    internal DateTime Exact => new DateTime(Volatile.Read(ref origin)) + Elapsed;

    /// <summary>What the machine's clock, which may leap at any moment, takes for the time at which this one was at nought.</summary>
    private long MachineOrigin => Machine.Ticks - running.Elapsed.Ticks;

    private DateTime Machine => service.Setup.Date ?? DateTime.Now;

    /// <summary>Runs work once, in a transaction of its own. A timer outlives neither a refusal of its call nor the service.</summary>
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
    /// Moves the clock forward for good. Up to an hour is lived through, with all that happens on the way. After a longer jump
    /// the turnovers are made up for, the timers that are due fire, and the timetable goes straight to its new phases.
    /// </summary>
    public void Advance(TimeSpan span)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(span, TimeSpan.Zero);
        service.Db.Execute($"UPDATE clock SET shift = {shift + span.Ticks}");
        for (var left = span; left > TimeSpan.Zero;)
        {
            var step = left > LongestWalk ? left : new TimeSpan(Math.Clamp(UntilNext().Ticks, 1, left.Ticks));
            Interlocked.Add(ref shift, step.Ticks);
            left -= step;
            Follow();
            turnovers.RunAll();
            Look();
        }
    }

    /// <summary>From any thread: lets time pass on a clock that stands, as a scenario does with each frame.</summary>
    public void Pass(TimeSpan span)
    {
        Interlocked.Add(ref passed, span.Ticks);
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
        shift = service.Db.Scalar<long>($"SELECT shift FROM clock");
        origin = MachineOrigin;
        service.Db.Execute($"INSERT OR IGNORE INTO clock (id, shift, turned) VALUES (1, 0, {Floor(Exact, TimeSpan.TicksPerHour)})");
        StayAhead(service.Db.Scalar<DateTime>($"SELECT turned FROM clock"));
        turnovers = new Turnovers(service);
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

    /// <summary>
    /// Follows the machine's clock, but never back: in autumn and on a journey recharges and countdowns would stand still for as long, and
    /// the battles of that hour would come twice.
    /// </summary>
    private void Follow()
    {
        long machine = MachineOrigin;
        lead = Math.Min(lead, LeadOver(origin - machine));
        Volatile.Write(ref origin, Math.Max(origin, machine + lead));
    }

    /// <summary>
    /// A machine's clock may have been wrong and is put right later. All that was stamped by it, such as a daily limit, would then hold
    /// for as long as it was ahead. Nothing of this is stored, or one day on which the clock is wrong would move the world for good.
    /// </summary>
    private void StayAhead(DateTime reached)
    {
        var behind = reached - Exact;
        lead = LeadOver(behind.Ticks);
        origin += lead;
        if (lead > 0)
            Log.Warning($"The machine's clock is {behind.TotalDays:F0} days behind the game's, which goes on at {Exact}.");
    }

    /// <summary>
    /// Whole weeks keep the weekdays and the time of day. A clock that can't be right has no weekday to keep, and must not cost a week of
    /// each mail's life whenever the game is started by it.
    /// </summary>
    private long LeadOver(long behind)
    {
        long step = TimeSpan.TicksPerDay * (Machine < FirstDay ? 1 : 7);
        return behind <= TimeSpan.TicksPerDay ? 0 : (behind + step - 1) / step * step;
    }

    // Turnovers and phases fall on whole minutes.
    private TimeSpan UntilNext()
    {
        var untilMinute = new TimeSpan(TimeSpan.TicksPerMinute - Exact.Ticks % TimeSpan.TicksPerMinute);
        return timers.TryPeek(out _, out var place) && place.Due - Elapsed < untilMinute ? place.Due - Elapsed : untilMinute;
    }

    private void PlanNextLook()
    {
        // A timer set by an overdue turnover is due at once, and its look would go before every call that waits between two slices.
        if (!CaughtUp.IsCompleted)
            return;
        var wait = UntilNext();
        Volatile.Write(ref nextLook, (Elapsed + wait).Ticks);

        // On some systems a wait stands still while the machine sleeps, and the morning would begin with the evening's hours.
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
