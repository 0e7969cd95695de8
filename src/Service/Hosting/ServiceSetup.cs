namespace Orvane.Service;

/// <summary>
/// How a service starts. The defaults are a test's: a world that is empty and in which nothing happens by itself.
/// </summary>
public sealed record ServiceSetup
{
    /// <summary>A Wednesday, well away from every turnover.</summary>
    public static readonly DateTime TestDate = new(2030, 1, 9, 10, 10, 0);

    /// <summary>The world that players meet.</summary>
    public static ServiceSetup Live { get; } =
        new()
        {
            Date = null,
            Seed = null,
            Timetable = true,
            Residents = true,
        };

    /// <summary>The time at which the clock stands until it is moved; null for the machine's running time.</summary>
    public DateTime? Date { get; set; } = TestDate;

    /// <summary>
    /// Seed of the service's own <see cref="LocalRandom"/> and <see cref="KQ_Util"/>. Null: a random seed.
    /// </summary>
    public int? Seed { get; init; } = 1;

    /// <summary>Whether the phases of the timetable begin and end.</summary>
    public bool Timetable { get; init; }

    public bool Residents { get; init; }

    /// <summary>Is shown each turnover and each change of phase, on the rules thread.</summary>
    public Action<object>? Witness { get; init; }

    /// <summary>A port that is 0 or taken is replaced by a free one.</summary>
    public (int Web, int Room) Ports { get; init; }
}
