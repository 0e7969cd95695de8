namespace Orvane.Service;

/// <summary>
/// A row of the timetable: one phase of an event that comes again in every period, such as the phase "ready" of the
/// "trial".
/// </summary>
[ServiceTable("timetable")]
public sealed record TimetableRow(
    int Id,
    string Name,
    string Phase,
    int EveryHours,
    DayOfWeek? Day,
    int Hour,
    int Minute,
    int Minutes,
    int Value
)
{
    public TimeSpan Period => TimeSpan.FromHours(EveryHours);

    public TimeSpan Length => TimeSpan.FromMinutes(Minutes);

    /// <summary>
    /// Time from the start of the period to the start of the phase. Weekly periods start on Monday, because the first
    /// day that a <see cref="DateTime"/> can have is a Monday.
    /// </summary>
    public TimeSpan Offset
    {
        get
        {
            int daysAfterMonday = Day is { } day ? (day - DayOfWeek.Monday + 7) % 7 : 0;
            return new TimeSpan(daysAfterMonday, Hour, Minute, seconds: 0);
        }
    }

    /// <summary>Returns the last occurrence that began at or before the given time. It may have ended.</summary>
    public Occurrence LastOccurrenceAt(DateTime time) =>
        new(this, ServiceClock.Floor(time - Offset, Period.Ticks) + Offset);

    /// <summary>Returns the occurrence that is running at the given time, otherwise the next one.</summary>
    public Occurrence CurrentOrNextOccurrenceAt(DateTime time)
    {
        var last = LastOccurrenceAt(time);
        return last.End > time ? last : new Occurrence(this, last.Start + Period);
    }
}

/// <summary>One occurrence of a phase, with a date.</summary>
public sealed record Occurrence(TimetableRow Row, DateTime Start)
{
    public DateTime End => Start + Row.Length;

    /// <summary>Start of the period. It is the same for all phases of one round of the event.</summary>
    public DateTime PeriodStart => Start - Row.Offset;
}

/// <summary>
/// Raised when a phase begins. It is also raised for phases that are already running when the service starts, or after
/// the clock has jumped.
/// </summary>
public sealed record PhaseBegan(LocalService Service, Occurrence Occurrence);

/// <summary>
/// Raised when a phase ends, before any <see cref="PhaseBegan"/> of the same moment. If the service is off at that
/// time, the event is never raised. Use a reset, such as <see cref="HourlyReset"/>, for what must not be missed.
/// </summary>
public sealed record PhaseEnded(LocalService Service, Occurrence Occurrence);

/// <summary>Knows which phases of the timetable are running. Only the service thread may use it.</summary>
public sealed class Timetable(LocalService service)
{
    public IReadOnlyList<TimetableRow> Rows => service.Tables.Rows<TimetableRow>();

    /// <summary>The phases that are running now. Empty if the service runs without a timetable.</summary>
    public IReadOnlyList<Occurrence> Running { get; private set; } = [];

    public TimetableRow GetRow(string name, string phase) => Rows.Single(row => row.Name == name && row.Phase == phase);

    /// <summary>
    /// Returns the running phase of an event, as a value of the enum that has the names of its phases.
    /// </summary>
    /// <param name="between">The result if no phase is running.</param>
    public T CurrentPhaseOf<T>(string name, T between = default)
        where T : struct, Enum
    {
        var occurrence = Running.FirstOrDefault(running => running.Row.Name == name);
        return occurrence == null ? between : Enum.Parse<T>(occurrence.Row.Phase);
    }

    /// <summary>
    /// Finds out which phases of the timetable are running now, such as the opening hours of a mode. Raises the events
    /// for those that have ended or begun since the last call.
    /// </summary>
    internal void UpdatePhases()
    {
        if (!service.Setup.Timetable)
            return;

        var now = service.Now;
        var previous = Running;
        Running = [.. Rows.Select(row => row.LastOccurrenceAt(now)).Where(occurrence => occurrence.End > now)];
        foreach (var ended in previous.Except(Running))
            Events.RaiseIsolated(service, new PhaseEnded(service, ended));
        foreach (var begun in Running.Except(previous))
            Events.RaiseIsolated(service, new PhaseBegan(service, begun));
    }
}
