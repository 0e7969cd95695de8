using System.Collections.Concurrent;

namespace Orvane.Service;

/// <summary>The numbers are those of the status calls.</summary>
public enum ServiceStatus
{
    Closed,
    Maintenance,
    Open,
}

/// <summary>What goes wrong with one request. All but a refusal strike after the call has been applied.</summary>
public enum Fault
{
    None,

    /// <summary>An HTTP error; the handler never runs.</summary>
    Refused,

    /// <summary>The connection breaks in the middle of the answer.</summary>
    Lost,

    /// <summary>The first half of the answer arrives as if it were all.</summary>
    Cut,

    /// <summary>The answer stops half-way, and the connection stays open.</summary>
    Stalled,

    /// <summary>The answer comes after <see cref="FaultInjection.Slowness"/>.</summary>
    Slow,
}

/// <summary>
/// Makes the service misbehave, so that tests and developers can walk the game's error paths. Any thread may use it.
/// </summary>
public sealed class FaultInjection
{
    /// <summary>The name under which downloads of patch files are counted and failed.</summary>
    public const string PatchFile = "patch file";

    /// <summary>The name under which the advertisements' pictures meet their faults.</summary>
    public const string Banner = "banner";

    private readonly Dictionary<string, Queue<Fault>> planned = [];
    private readonly Dictionary<string, int> counts = [];

    public ServiceStatus Status { get; set; } = ServiceStatus.Open;

    /// <summary>The server of the list that takes no logins; 0 for none.</summary>
    public int ClosedWorld { get; set; }

    public bool RefusesVersion { get; set; }

    /// <summary>
    /// How long a room's answer takes, by the service's clock: half on the way in, half on the way out.
    /// </summary>
    public TimeSpan Delay { get; set; }

    /// <summary>By how much the delay varies, up and down.</summary>
    public TimeSpan Jitter { get; set; }

    public TimeSpan Slowness { get; set; } = TimeSpan.FromMilliseconds(300);

    /// <summary>
    /// Blows that count although nobody can strike them, by attacker and damage: they cut a fight short.
    /// </summary>
    public ConcurrentDictionary<(long Attacker, int Damage), bool> Feats { get; } = [];

    /// <summary>
    /// A monster has the life that a player says, and not that of the level's table: this too cuts a fight short.
    /// </summary>
    public bool TrustsReportedHealth { get; set; }

    /// <summary>
    /// The next requests of a call meet this fault, after those planned before. The client sends a failed call twice.
    /// </summary>
    public void Fail(KQ_API call, Fault fault, int times = 1) => Fail(CallTable.NameOf(call), fault, times);

    public void Fail(string name, Fault fault, int times = 1)
    {
        lock (planned)
        {
            planned[name] = new Queue<Fault>([
                .. planned.GetValueOrDefault(name, []),
                .. Enumerable.Repeat(fault, times),
            ]);
        }
    }

    public void ClearFaults()
    {
        lock (planned)
            planned.Clear();
    }

    /// <summary>How many requests of a call have come in, failed ones included.</summary>
    public int CountOf(KQ_API call) => CountOf(CallTable.NameOf(call));

    public int CountOf(string name)
    {
        lock (planned)
            return counts.GetValueOrDefault(name);
    }

    internal Fault Meet(string name)
    {
        lock (planned)
        {
            counts[name] = counts.GetValueOrDefault(name) + 1;
            return planned.TryGetValue(name, out var faults) && faults.TryDequeue(out var fault) ? fault : Fault.None;
        }
    }
}
