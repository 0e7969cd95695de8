namespace Orvane.Service;

/// <summary>
/// Settings with which a service starts. The defaults are for tests: the world has no residents, and nothing happens by
/// itself.
/// </summary>
public sealed record ServiceSetup
{
    /// <summary>The usual date of tests: a Wednesday, with hours until the next daily and weekly reset.</summary>
    public static readonly DateTime TestDate = new(2030, 1, 9, 10, 10, 0);

    /// <summary>The settings of the real game.</summary>
    public static ServiceSetup Live { get; } =
        new()
        {
            Date = null,
            Seed = null,
            Timetable = true,
            Residents = true,
        };

    /// <summary>
    /// The time at which the clock starts. It then stands still until it is moved. Null for the machine's date and
    /// time.
    /// </summary>
    public DateTime? Date { get; set; } = TestDate;

    /// <summary>
    /// Seed of the service's own <see cref="LocalRandom"/> and <see cref="KQ_Util"/>, or null for a random one.
    /// </summary>
    public int? Seed { get; init; } = 1;

    /// <summary>Whether the phases of the timetable begin and end.</summary>
    public bool Timetable { get; init; }

    /// <summary>Whether the worlds have residents, which are simulated players.</summary>
    public bool Residents { get; init; }

    /// <summary>
    /// Called on the service thread for each event that <see cref="Events.RaiseIsolated"/> raises, such as the daily
    /// reset.
    /// </summary>
    public Action<object>? EventObserver { get; init; }

    /// <summary>The ports to use. If a port is 0 or in use, the service takes a free one.</summary>
    public (int Web, int Room) Ports { get; init; }
}
