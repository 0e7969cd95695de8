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
/// The service's date and time. It also runs everything that depends on the time: timers, resets and the timetable. Any
/// thread may read the time, but only the service thread may use the rest.
/// <para>
/// The date is that of the machine, plus what the clock has been moved by. It never goes back while the service runs.
/// </para>
/// </summary>
public sealed class ServiceClock(LocalService service)
{
    // "shift" is what the clock has been moved by, in ticks, and "turned" is the time of the last reset.
    [Migration("clock")]
    internal const string Tables = """
        CREATE TABLE clock (id INTEGER PRIMARY KEY CHECK (id = 1), shift INTEGER NOT NULL, turned TEXT NOT NULL)
        """;

    // These columns are no longer used.
    [Migration("clock.seen", After = "clock")]
    internal const string UnusedColumns = """
        ALTER TABLE clock ADD COLUMN seen TEXT NOT NULL DEFAULT '';
        ALTER TABLE clock ADD COLUMN ahead INTEGER NOT NULL DEFAULT 0;
        UPDATE clock SET seen = datetime(turned, (-shift / 10000000) || ' seconds')
        """;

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
    private DateTime lastReset;
    private long timerCount;

    /// <summary>Ticks by which the clock has been moved forward.</summary>
    private long movedTicks;

    /// <summary>
    /// The date, in ticks, when this clock was created. It is corrected when somebody sets the machine's clock forward.
    /// </summary>
    private long creationDate;

    /// <summary>The <see cref="Elapsed"/> ticks at which a clock with a fixed date has work to do.</summary>
    private long nextWorkTicks;

    /// <summary>When the service thread will run the due work, in its own uptime.</summary>
    private TimeSpan wakeUpTime;

    /// <summary>The time in whole seconds.</summary>
    public DateTime Now => Floor(ExactNow, TimeSpan.TicksPerSecond);

    /// <summary>Measures durations. Unlike <see cref="Now"/>, it ignores changes of the machine's date.</summary>
    public TimeSpan Elapsed => running.Elapsed + new TimeSpan(Volatile.Read(ref movedTicks));

    internal DateTime ExactNow => new DateTime(Volatile.Read(ref creationDate)) + Elapsed;

    /// <summary>
    /// What <see cref="creationDate"/> would be by the machine's date alone. It changes whenever somebody sets the
    /// machine's clock.
    /// </summary>
    private long CreationDateByMachine => MachineDate.Ticks - running.Elapsed.Ticks;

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
    /// their own times. A longer time is one jump: missed resets run once, due timers fire, and phases that have begun
    /// and ended in between are skipped.
    /// </summary>
    public void Advance(TimeSpan span)
    {
        ArgumentOutOfRangeException.ThrowIfLessThan(span, TimeSpan.Zero);
        service.Db.Execute($"UPDATE clock SET shift = shift + {span.Ticks}");
        var remaining = span;
        while (remaining > TimeSpan.Zero)
        {
            // A short span stops whenever something is due, and a long one is a single step. Each step has at least one
            // tick, so that the loop ends.
            var step = remaining;
            if (remaining <= LongestGradualAdvance)
                step = new TimeSpan(Math.Clamp(TimeUntilNextWork().Ticks, min: 1, max: remaining.Ticks));
            Interlocked.Add(ref movedTicks, step.Ticks);
            remaining -= step;
            RunDueWork();
        }
    }

    /// <summary>
    /// Lets time pass on a clock with a fixed date. Scenarios call this in each frame. Any thread may call it.
    /// </summary>
    public void PassTime(TimeSpan span)
    {
        Interlocked.Add(ref movedTicks, span.Ticks);
        if (Elapsed.Ticks < Volatile.Read(ref nextWorkTicks))
            return;

        Volatile.Write(ref nextWorkTicks, long.MaxValue);
        service.Post(RunDueWork);
    }

    /// <summary>Rounds a time down to a multiple of the given ticks.</summary>
    internal static DateTime Floor(DateTime time, long ticks) => new(time.Ticks / ticks * ticks);

    /// <summary>
    /// Sets the clock when the service starts. Its time is the machine's date, plus how far developers have moved the
    /// clock of this database.
    /// </summary>
    internal void Start(ServiceThread serviceThread)
    {
        thread = serviceThread;
        wakeUpTime = TimeSpan.MaxValue;
        timers.Clear();

        // The service's time is always this date, plus the time since this clock was created, plus movedTicks.
        creationDate = CreationDateByMachine;

        // Tests can move the clock without storing that, and then restart the service. Keep their time.
        long storedTicks = service.Db.QueryScalar<long>($"SELECT shift FROM clock");
        movedTicks = Math.Max(movedTicks, storedTicks);

        // The machine's date may have been ahead when the service last ran. Then the database has dates in the future,
        // and players would have to wait for them.
        MoveFutureDatesToNow(service.Db, ExactNow);
        lastReset = LoadLastReset();
    }

    /// <summary>
    /// Runs everything that is due now: resets, phases of the timetable that begin or end, and timers. Then plans when
    /// to call this method again.
    /// </summary>
    internal void RunDueWork()
    {
        CatchUpWithMachineDate();

        // If a listener throws, all else still has to run. The timetable and the timers see to that themselves.
        SafeCall.Run(() => lastReset = ResetSchedule.Run(service, lastReset), "reset");
        service.Timetable.UpdatePhases();
        while (timers.TryPeek(out var timer, out var priority) && priority.Due <= Elapsed)
        {
            timers.Dequeue();
            timer.Fire(service.Db);
        }

        PlanNextWork();
    }

    /// <summary>
    /// If somebody has set the machine's clock forward, the service's date follows. It never goes back. Any thread can
    /// be reading the date at this moment.
    /// </summary>
    private void CatchUpWithMachineDate() =>
        Volatile.Write(ref creationDate, Math.Max(creationDate, CreationDateByMachine));

    /// <summary>Returns the time of the last reset. A new database begins with the present hour.</summary>
    private DateTime LoadLastReset()
    {
        var hour = Floor(ExactNow, TimeSpan.TicksPerHour);
        service.Db.Execute($"INSERT OR IGNORE INTO clock (id, shift, turned) VALUES (1, 0, {hour})");
        return service.Db.QueryScalar<DateTime>($"SELECT turned FROM clock");
    }

    /// <summary>
    /// If the machine's date was ahead when the service last ran, the last resets, recharges and requests are in the
    /// future now. Moves them to the present, so that players do not have to wait until that date.
    /// </summary>
    private static void MoveFutureDatesToNow(Database db, DateTime now)
    {
        db.Execute($"UPDATE clock SET turned = {Floor(now, TimeSpan.TicksPerHour)} WHERE turned > {now}");
        db.Execute($"UPDATE resource SET charged = {now} WHERE charged > {now}");
        db.Execute($"UPDATE friend SET point_sent = {now} WHERE point_sent > {now}");
        db.Execute($"UPDATE friend SET since = {now} WHERE since > {now}");
        db.Execute($"UPDATE friend_request SET at = {now} WHERE at > {now}");
        db.Execute($"UPDATE friend_deletion SET at = {now} WHERE at > {now}");
        db.Execute($"UPDATE guild SET changed = {now} WHERE changed > {now}");
        db.Execute($"UPDATE guild SET courted = {now} WHERE courted > {now}");
        db.Execute($"UPDATE guild_application SET at = {now} WHERE at > {now}");
        db.Execute($"UPDATE guild_departure SET at = {now} WHERE at > {now}");

        // On Sundays and Mondays, the date of new weekly missions is the next Tuesday.
        db.Execute($"UPDATE mission SET created = {now.Date.Ticks} WHERE created > {now.AddDays(2).Ticks}");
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
    /// Makes sure that <see cref="RunDueWork"/> is called on the service thread when the next timer, reset or phase is
    /// due.
    /// </summary>
    private void PlanNextWork()
    {
        var wait = TimeUntilNextWork();

        // PassTime reads this to see whether work is due.
        Volatile.Write(ref nextWorkTicks, (Elapsed + wait).Ticks);

        // A fixed date stands still until a test calls Advance or PassTime, and both of them run the work that becomes
        // due. So only work that is due already, such as a new timer without a delay, needs a wake-up.
        bool hasFixedDate = service.Setup.Date != null;
        if (hasFixedDate && wait > TimeSpan.Zero)
            return;

        // While the machine is asleep, the wait of a thread stands still on some systems. A long wait would then end
        // too late, so no wait is longer than a second.
        WakeUpAfter(wait < LongestWait ? wait : LongestWait);
    }

    /// <summary>
    /// Runs the due work on the service thread after a wait, unless that is already planned for an earlier time.
    /// </summary>
    private void WakeUpAfter(TimeSpan wait)
    {
        var due = thread.Uptime + wait;
        if (due >= wakeUpTime)
            return;

        wakeUpTime = due;
        thread.PostAt(due, () =>
        {
            // An earlier time has been planned since, and replaces this one.
            if (wakeUpTime != due)
                return;
            wakeUpTime = TimeSpan.MaxValue;
            RunDueWork();
        });
    }
}
