namespace Orvane.Service;

/// <summary>A phase that comes again in every period, such as the "ready" of the "trial".</summary>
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

    /// <summary>From the start of the period; a week begins on Monday, as the calendar's first day does.</summary>
    public TimeSpan Offset => new(Day is { } day ? (day - DayOfWeek.Monday + 7) % 7 : 0, Hour, Minute, 0);

    /// <summary>The last one that began at or before a time; it may be over.</summary>
    public Occurrence LastAt(DateTime time) => new(this, ServiceClock.Floor(time - Offset, Period.Ticks) + Offset);

    /// <summary>The one that is running at a time, or else the next.</summary>
    public Occurrence RunningOrNextAt(DateTime time) =>
        LastAt(time) is var last && last.End > time ? last : new(this, last.Start + Period);
}

/// <summary>One run of a phase.</summary>
public sealed record Occurrence(TimetableRow Row, DateTime Start)
{
    public DateTime End => Start + Row.Length;

    /// <summary>The same for all phases of one round.</summary>
    public DateTime PeriodStart => Start - Row.Offset;
}

/// <summary>Also for what is running when the service starts, or where a jump of the clock lands.</summary>
public sealed record PhaseBegan(LocalService Service, Occurrence Occurrence);

/// <summary>
/// Before the beginnings of the same moment. What must happen even while the service is off belongs to a turnover.
/// </summary>
public sealed record PhaseEnded(LocalService Service, Occurrence Occurrence);

/// <summary>What runs when. For the rules thread.</summary>
public sealed class Timetable(LocalService service)
{
    public IReadOnlyList<TimetableRow> Rows => service.Tables.Rows<TimetableRow>();

    /// <summary>The phases that have begun and not ended; none while the timetable is off.</summary>
    public IReadOnlyList<Occurrence> Running { get; private set; } = [];

    public TimetableRow Row(string name, string phase) => Rows.Single(row => row.Name == name && row.Phase == phase);

    /// <summary>The running phase of a name, as the enumeration that spells its phases.</summary>
    public T PhaseOf<T>(string name, T between = default)
        where T : struct, Enum =>
        Running.FirstOrDefault(one => one.Row.Name == name) is { } now ? Enum.Parse<T>(now.Row.Phase) : between;

    internal void Look()
    {
        if (!service.Setup.Timetable)
            return;
        var (before, now) = (Running, service.Now);
        Running = [.. Rows.Select(row => row.LastAt(now)).Where(last => last.End > now)];
        foreach (var ended in before.Except(Running))
            Events.RaiseIsolated(service, new PhaseEnded(service, ended));
        foreach (var begun in Running.Except(before))
            Events.RaiseIsolated(service, new PhaseBegan(service, begun));
    }
}
