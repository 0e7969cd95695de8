using System.Diagnostics;

namespace Orvane.Service;

/// <summary>Work that runs once when the service's clock has reached a time.</summary>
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
/// Raised when the date has suddenly moved ahead by weeks. Either nobody has played for that long, or the machine's
/// clock is wrong. The resets of that time have not run yet.
/// </summary>
public sealed record DateJumped(LocalService Service, TimeSpan By);

/// <summary>
/// The service's date and time. It also runs everything that depends on the time: timers, resets and the timetable. Any
/// thread may read the time, but only the service thread may use the rest.
/// <code>
/// Now  =  machine's date at the start + lead  +  time since the start + what the clock was moved by
///         '-------------origin--------------'    '------------------Elapsed-----------------------'
/// </code>
/// The machine's date can be behind the game's date, for example if the machine's battery is empty. The game's date
/// never goes back, so the lead adds whole days. Each day on which the service runs is then the game's next day.
/// </summary>
public sealed class ServiceClock(LocalService service)
{
    [Migration("clock")]
    internal const string Tables = """
        CREATE TABLE clock (id INTEGER PRIMARY KEY CHECK (id = 1), shift INTEGER NOT NULL, turned TEXT NOT NULL)
        """;

    // "seen" is the machine's date when the service last ran, and "ahead" is by how many seconds the game's date was
    // ahead of it.
    [Migration("clock.seen", After = "clock")]
    internal const string Seen = """
        ALTER TABLE clock ADD COLUMN seen TEXT NOT NULL DEFAULT '';
        ALTER TABLE clock ADD COLUMN ahead INTEGER NOT NULL DEFAULT 0;
        UPDATE clock SET seen = datetime(turned, (-shift / 10000000) || ' seconds')
        """;

    /// <summary>
    /// If the machine's date changes by more than this, it has been wrong until now, or is wrong from now on, or nobody
    /// has played for that long.
    /// </summary>
    private static readonly TimeSpan LongestPlausibleStep = TimeSpan.FromDays(14);

    private static readonly TimeSpan Day = TimeSpan.FromDays(1);

    /// <summary>
    /// If <see cref="Advance"/> moves the clock by more, it jumps instead of running every timer in time.
    /// </summary>
    private static readonly TimeSpan LongestGradualAdvance = TimeSpan.FromHours(1);

    private static readonly TimeSpan LongestWait = TimeSpan.FromSeconds(1);

    /// <summary>Time since the start. It stays at 0 if the setup has a fixed date.</summary>
    private readonly Stopwatch running = service.Setup.Date == null ? Stopwatch.StartNew() : new();

    /// <summary>
    /// Timers in the order in which they fire. Timers of the same time fire in the order of their numbers.
    /// </summary>
    private readonly PriorityQueue<ClockTimer, (TimeSpan Due, long Number)> timers = new();
    private ServiceThread thread = null!;
    private ResetSchedule resets = null!;
    private long timerCount;

    /// <summary>Ticks by which the clock has been moved forward.</summary>
    private long moved;

    /// <summary>The game's date, in ticks, at which <see cref="Elapsed"/> was 0.</summary>
    private long origin;

    /// <summary>Days by which the game's date is ahead of the machine's.</summary>
    private int lead;

    /// <summary>The <see cref="Elapsed"/> ticks at which a clock with a fixed date has work to do.</summary>
    private long nextWorkTicks;

    /// <summary>When the service thread will run the due work, in its own uptime.</summary>
    private TimeSpan wakeUpTime;

    /// <summary>
    /// The time in whole seconds. While a missed reset is being made up for, it is the time at which that reset was
    /// due.
    /// </summary>
    public DateTime Now => resets?.Running ?? Floor(ExactNow, TimeSpan.TicksPerSecond);

    /// <summary>The time from which the lifetime of a mail counts that is sent now.</summary>
    public DateTime MailStartTime => resets?.MailStartTime ?? Now;

    /// <summary>Measures durations. Unlike <see cref="Now"/>, it never goes back.</summary>
    public TimeSpan Elapsed => running.Elapsed + new TimeSpan(Volatile.Read(ref moved));

    /// <summary>Completes when no reset is overdue any more.</summary>
    public Task CaughtUp => resets?.CaughtUp ?? Task.CompletedTask;

    internal DateTime ExactNow => new DateTime(Volatile.Read(ref origin)) + Elapsed;

    /// <summary>
    /// What <see cref="origin"/> would be by the machine's date alone. It changes whenever somebody sets the machine's
    /// clock.
    /// </summary>
    private long MachineOrigin => MachineDate.Ticks - running.Elapsed.Ticks;

    private DateTime MachineDate => service.Setup.Date ?? DateTime.Now;

    /// <summary>
    /// Runs work once after a delay, in a transaction of its own. The timer starts when the current transaction has
    /// been committed, and is lost when the service ends.
    /// </summary>
    public ClockTimer After(TimeSpan delay, Action work)
    {
        var timer = new ClockTimer(work);
        var due = Elapsed + delay;
        service.Db.AfterCommit(() =>
        {
            timers.Enqueue(timer, (due, timerCount++));
            PlanNextWork();
        });
        return timer;
    }

    /// <summary>
    /// Moves the clock forward for good. Up to an hour passes step by step, so that timers, phases and resets happen at
    /// their own times. A longer time is one jump: missed resets are made up for, due timers fire, and the timetable
    /// only has the phases of the new time.
    /// </summary>
    public void Advance(TimeSpan span)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(span, TimeSpan.Zero);
        service.Db.Execute($"UPDATE clock SET shift = shift + {span.Ticks}");
        var remaining = span;
        while (remaining > TimeSpan.Zero)
        {
            var step = remaining;
            if (remaining <= LongestGradualAdvance)
                step = new TimeSpan(Math.Clamp(TimeUntilNextWork().Ticks, min: 1, max: remaining.Ticks));
            Interlocked.Add(ref moved, step.Ticks);
            remaining -= step;
            FollowMachineDate();
            resets.RunAll();
            RunDueWork();
        }
    }

    /// <summary>
    /// Lets time pass on a clock with a fixed date. Scenarios call this in each frame. Any thread may call it.
    /// </summary>
    public void PassTime(TimeSpan span)
    {
        Interlocked.Add(ref moved, span.Ticks);
        if (Elapsed.Ticks < Volatile.Read(ref nextWorkTicks))
            return;

        Volatile.Write(ref nextWorkTicks, long.MaxValue);
        service.Post(RunDueWork);
    }

    /// <summary>Rounds a time down to a multiple of the given ticks.</summary>
    internal static DateTime Floor(DateTime time, long ticks) => new(time.Ticks / ticks * ticks);

    /// <summary>
    /// Sets the clock when the service starts, from the machine's date and the state in the database.
    /// </summary>
    internal void Start(ServiceThread serviceThread)
    {
        thread = serviceThread;
        wakeUpTime = TimeSpan.MaxValue;
        timers.Clear();

        // Time that has passed through PassTime is not stored, but remains when the same service is restarted.
        moved = Math.Max(moved, service.Db.QueryScalar<long>($"SELECT shift FROM clock"));
        origin = MachineOrigin;
        service.Db.Execute(
            $"INSERT OR IGNORE INTO clock (id, shift, turned, seen) VALUES (1, 0, {Floor(ExactNow, TimeSpan.TicksPerHour)}, {MachineDate})"
        );
        lead = CalculateLeadAtStart();
        origin += lead * TimeSpan.TicksPerDay;
        if (lead > 0)
            Log.Warning($"The machine's clock is {lead} days behind the game's, which goes on at {ExactNow}.");

        SaveState();
        resets = new ResetSchedule(service);
        var lastReset = service.Db.QueryScalar<DateTime>($"SELECT turned FROM clock");
        AnnounceDateJump(ExactNow - lastReset);
    }

    /// <summary>Stores the machine's date and how far the game is ahead of it, for the next start.</summary>
    internal void SaveState()
    {
        long ahead = (long)Math.Round(new TimeSpan(origin - MachineOrigin).TotalSeconds);
        service.Db.Execute($"UPDATE clock SET (seen, ahead) = ({MachineDate}, {ahead})");
    }

    /// <summary>Runs the resets, changes of phases and timers that are due, and plans the next call.</summary>
    internal void RunDueWork()
    {
        FollowMachineDate();

        // If more resets are due, they run first. The schedule then calls this method again.
        bool hasCaughtUp = resets.RunNextBatch();
        if (!hasCaughtUp)
            return;

        service.Timetable.UpdatePhases();
        while (timers.TryPeek(out var timer, out var place) && place.Due <= Elapsed)
        {
            timers.Dequeue();
            timer.Fire(service.Db);
        }

        PlanNextWork();
    }

    /// <summary>Rounds up to whole days, because a lead of whole days does not change the time of day.</summary>
    private static int WholeDaysOf(TimeSpan ahead) => Math.Max(0, (int)Math.Ceiling(ahead.TotalDays));

    /// <summary>
    /// Returns by how many days the game's date has to be ahead of the machine's, so that the game's date does not go
    /// back when the machine's date does. While the game is ahead, each new day of the machine is a new day in the
    /// game. Days on which nobody plays reduce the lead.
    /// </summary>
    private int CalculateLeadAtStart()
    {
        var (lastMachineDate, lastAhead) = service
            .Db.Query($"SELECT seen, ahead FROM clock", row =>
                (row.Date("seen"), TimeSpan.FromSeconds(row.Long("ahead")))
            )
            .Single();
        var machineDate = MachineDate;
        var lastGameDate = lastMachineDate + lastAhead;

        // The date may go back by some hours, at the end of summer time and in another time zone.
        bool isBehind = lastGameDate - machineDate >= Day;
        bool wasAhead = lastAhead >= Day;
        bool hasBeenCorrected = machineDate - lastMachineDate > LongestPlausibleStep;
        if (!isBehind && (!wasAhead || hasBeenCorrected))
            return 0;

        // The machine's date may have been ahead until now, and has been corrected. Or the machine starts with the same
        // old date every morning, because its battery is empty.
        bool isSameDay = machineDate.Date == lastMachineDate.Date;
        var gameDate = isSameDay ? lastGameDate : lastGameDate.Date + Day;
        return WholeDaysOf(gameDate - machineDate);
    }

    /// <summary>
    /// Moves the game's date forward if the machine's date has moved forward. The game's date never goes back, because
    /// recharges and countdowns would stop for that time, and the battles of an hour would take place twice.
    /// </summary>
    private void FollowMachineDate()
    {
        long machineOrigin = MachineOrigin;
        var ahead = new TimeSpan(origin - machineOrigin);
        bool hasMachineCaughtUp = ahead < Day && lead > 1;
        lead = hasMachineCaughtUp ? 0 : Math.Clamp(lead, (int)ahead.TotalDays, WholeDaysOf(ahead));

        var jump = new TimeSpan(machineOrigin + lead * TimeSpan.TicksPerDay - origin);
        if (jump <= TimeSpan.Zero)
            return;
        Volatile.Write(ref origin, origin + jump.Ticks);
        AnnounceDateJump(jump);
    }

    private void AnnounceDateJump(TimeSpan jump)
    {
        if (jump > LongestPlausibleStep)
            Events.RaiseIsolated(service, new DateJumped(service, jump));
    }

    /// <summary>
    /// Returns the time until the next timer or full minute. Resets and phases begin at full minutes.
    /// </summary>
    private TimeSpan TimeUntilNextWork()
    {
        var untilMinute = new TimeSpan(TimeSpan.TicksPerMinute - ExactNow.Ticks % TimeSpan.TicksPerMinute);
        if (!timers.TryPeek(out _, out var next))
            return untilMinute;

        var untilTimer = next.Due - Elapsed;
        return untilTimer < untilMinute ? untilTimer : untilMinute;
    }

    /// <summary>
    /// Makes sure that <see cref="RunDueWork"/> is called when the next timer, reset or phase is due.
    /// </summary>
    private void PlanNextWork()
    {
        // While missed resets are made up for, the schedule calls RunDueWork. A timer of such a reset is due at once,
        // and would run before the web calls that wait for their turn.
        if (!CaughtUp.IsCompleted)
            return;

        var wait = TimeUntilNextWork();
        Volatile.Write(ref nextWorkTicks, (Elapsed + wait).Ticks);

        // A clock with a fixed date only moves through PassTime and Advance, which call RunDueWork themselves.
        if (!running.IsRunning && wait > TimeSpan.Zero)
            return;

        // On some systems, a waiting thread does not notice that the machine was asleep. So it wakes up every second,
        // and the phases of the evening do not go on in the morning.
        var due = thread.Uptime + (wait < LongestWait ? wait : LongestWait);
        if (due >= wakeUpTime)
            return;
        wakeUpTime = due;
        thread.PostAt(due, () =>
        {
            // An earlier time has been planned since.
            if (wakeUpTime != due)
                return;
            wakeUpTime = TimeSpan.MaxValue;
            RunDueWork();
        });
    }
}
