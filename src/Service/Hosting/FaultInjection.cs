using System.Collections.Concurrent;

namespace Orvane.Service;

/// <summary>Whether players can sign in. The web calls about the status reply with these numbers.</summary>
public enum ServiceStatus
{
    Closed,
    Maintenance,
    Open,
}

/// <summary>
/// What goes wrong with a request. Except for <see cref="Refused"/>, the call is still carried out, and only its reply
/// has a problem.
/// </summary>
public enum Fault
{
    None,

    /// <summary>The client gets an HTTP error, and the call is not carried out.</summary>
    Refused,

    /// <summary>The connection breaks in the middle of the reply.</summary>
    Lost,

    /// <summary>
    /// Only the first half of the reply arrives, and the client cannot see that something is missing.
    /// </summary>
    Cut,

    /// <summary>The first half of the reply arrives, then nothing more, but the connection stays open.</summary>
    Stalled,

    /// <summary>The reply arrives after <see cref="FaultInjection.Slowness"/>.</summary>
    Slow,
}

/// <summary>
/// Makes the service fail on purpose, so that tests and developers can see how the game reacts. Any thread may use it.
/// </summary>
public sealed class FaultInjection
{
    /// <summary>The name of all downloads of patch files, for <see cref="Fail(string, Fault, int)"/>.</summary>
    public const string PatchFile = "patch file";

    /// <summary>
    /// The name of all downloads of advertising pictures, for <see cref="Fail(string, Fault, int)"/>.
    /// </summary>
    public const string Banner = "banner";

    // Both are read and changed under the lock of plannedFaults.
    private readonly Dictionary<string, Queue<Fault>> plannedFaults = [];
    private readonly Dictionary<string, int> requestCounts = [];

    public ServiceStatus Status { get; set; } = ServiceStatus.Open;

    /// <summary>The world that accepts no logins, or 0 if all worlds are open.</summary>
    public int ClosedWorld { get; set; }

    /// <summary>True if the service tells every game that its version is too old.</summary>
    public bool RefusesVersion { get; set; }

    /// <summary>
    /// Time between a message to a room and its reply, by the service's clock. Each direction takes half of it.
    /// </summary>
    public TimeSpan Delay { get; set; }

    /// <summary>By how much the delay is randomly longer or shorter.</summary>
    public TimeSpan Jitter { get; set; }

    /// <summary>How long the reply to a request with the fault <see cref="Fault.Slow"/> takes.</summary>
    public TimeSpan Slowness { get; set; } = TimeSpan.FromMilliseconds(300);

    /// <summary>
    /// Hits that rooms accept although no fighter can do so much damage, by attacker and damage. Tests use them to end
    /// a fight quickly.
    /// </summary>
    public ConcurrentDictionary<(long Attacker, int Damage), bool> UncheckedHits { get; } = [];

    /// <summary>
    /// True if new monsters have the health that a game reports, and not that of the level's table. Tests use this to
    /// end a fight quickly.
    /// </summary>
    public bool TrustsReportedHealth { get; set; }

    /// <summary>
    /// Lets the next requests of a call fail. Faults that were planned earlier come first. The client repeats a failed
    /// call once, so the player only sees an error if it fails twice.
    /// </summary>
    public void Fail(KQ_API call, Fault fault, int times = 1) => Fail(CallTable.NameOf(call), fault, times);

    /// <param name="name">A web call, <see cref="PatchFile"/> or <see cref="Banner"/>.</param>
    public void Fail(string name, Fault fault, int times = 1)
    {
        lock (plannedFaults)
        {
            plannedFaults[name] = new Queue<Fault>([
                .. plannedFaults.GetValueOrDefault(name, []),
                .. Enumerable.Repeat(fault, times),
            ]);
        }
    }

    public void ClearFaults()
    {
        lock (plannedFaults)
            plannedFaults.Clear();
    }

    /// <summary>Returns how many requests of a call have arrived, including those that have failed.</summary>
    public int CountOf(KQ_API call) => CountOf(CallTable.NameOf(call));

    public int CountOf(string name)
    {
        lock (plannedFaults)
            return requestCounts.GetValueOrDefault(name);
    }

    /// <summary>Counts a request, and returns the fault that is planned for it.</summary>
    internal Fault TakeNextFault(string name)
    {
        lock (plannedFaults)
        {
            requestCounts[name] = requestCounts.GetValueOrDefault(name) + 1;
            return plannedFaults.TryGetValue(name, out var faults) && faults.TryDequeue(out var fault)
                ? fault
                : Fault.None;
        }
    }
}
