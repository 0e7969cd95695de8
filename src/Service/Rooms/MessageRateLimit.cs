using Kind = (P6NetCommon.CS_PROTOCOL Message, P6NetCommon.CC_PROTOCOL Record);

namespace Orvane.Service;

/// <summary>
/// Limits how many messages a player can send to all rooms together, so that a manipulated game cannot slow down the
/// games of others. A game at 60 frames a second stays far below the limits. Messages above them are dropped.
/// </summary>
internal sealed class MessageRateLimit(ServiceClock clock)
{
    /// <summary>The reason that is logged for a message above the limit.</summary>
    public const string Exceeded = "There are too many of them.";

    private static readonly Kind AllMessages = default;
    private static readonly Rate RateOfAllMessages = new(PerSecond: 300, AtOnce: 900);
    private static readonly Rate DefaultRate = new(PerSecond: 150, AtOnce: 450);

    // Hits and object states are sent in lists, and each entry of a list counts.
    private static readonly Rate RateOfListEntries = new(PerSecond: 1000, AtOnce: 3000);

    // These messages open a window in another player's game, or build a figure there.
    private static readonly Rate RateOfInterruptions = new(PerSecond: 1, AtOnce: 20);

    private static readonly Dictionary<Kind, Rate> Rates = new()
    {
        [AllMessages] = RateOfAllMessages,
        [EntriesOf(CS_PROTOCOL.CS_DEFENDLIST_REQ)] = RateOfListEntries,
        [EntriesOf(CS_PROTOCOL.CS_OBJACTIONLIST)] = RateOfListEntries,

        // A game sends CC_ENTER when it enters a room, and as a reply to each other player who enters. The second rate
        // is for entering only.
        [(CS_PROTOCOL.CS_BROADCASTING, CC_PROTOCOL.CC_ENTER)] = new(PerSecond: 5, AtOnce: 100),
        [EntriesOf(CS_PROTOCOL.CS_BROADCASTING)] = new(PerSecond: 0.2, AtOnce: 15),
        [(CS_PROTOCOL.CS_BROADCASTING, CC_PROTOCOL.CC_EQUIPITEMINFO)] = new(PerSecond: 2, AtOnce: 20),
        [(CS_PROTOCOL.CS_LOGIN_REQ, default)] = new(PerSecond: 2, AtOnce: 40),
        [(CS_PROTOCOL.CS_SHOWOFF, default)] = RateOfInterruptions,
        [(CS_PROTOCOL.CS_RTDUEL_INVITE_REQ, default)] = RateOfInterruptions,
        [(CS_PROTOCOL.CS_FRIENDINVITE_REQ, default)] = RateOfInterruptions,
        [(CS_PROTOCOL.CS_FRIEND_REQ, default)] = RateOfInterruptions,
    };

    /// <summary>Longer than a slow connection can hold messages back and then deliver them all at once.</summary>
    private static readonly TimeSpan LongestBurst = TimeSpan.FromSeconds(10);

    /// <summary>A flood ends when no message has been dropped for this long.</summary>
    private static readonly TimeSpan FloodPause = TimeSpan.FromSeconds(1);

    /// <summary>
    /// The time at which the player could send the full number of messages at once again, for each kind of message.
    /// Each message moves this time on by 1 / <see cref="Rate.PerSecond"/>.
    /// </summary>
    private readonly Dictionary<Kind, TimeSpan> recoveryTimes = [];
    private TimeSpan floodStart;
    private TimeSpan lastDropped = TimeSpan.MinValue / 2;

    /// <summary>
    /// True if the player has sent too many messages for so long that it cannot be the connection's fault.
    /// </summary>
    public bool IsFlooding => lastDropped - floodStart > LongestBurst;

    /// <summary>Counts a message. Returns false if it is above a limit and must be dropped.</summary>
    public bool TryAdd(CPacket packet)
    {
        var message = (CS_PROTOCOL)packet.GetID();
        var record = message == CS_PROTOCOL.CS_BROADCASTING ? (CC_PROTOCOL)packet.GetSubData() : default;
        return TryAdd((message, record)) && TryAdd(AllMessages);
    }

    public bool TryAddLogin() => TryAdd((CS_PROTOCOL.CS_LOGIN_REQ, default));

    /// <summary>Counts the entries of a list. Returns false if they are above the limit and must be dropped.</summary>
    public bool TryAddEntries(CS_PROTOCOL list, int count) => TryAdd(EntriesOf(list), count);

    /// <summary>
    /// Returns the key under which the entries of a list are counted. No real record has the number -1.
    /// </summary>
    private static Kind EntriesOf(CS_PROTOCOL list) => (list, (CC_PROTOCOL)(-1));

    private bool TryAdd(Kind kind, int count = 1)
    {
        var now = clock.Elapsed;
        var rate = Rates.GetValueOrDefault(kind, DefaultRate);
        var recoveryTime = recoveryTimes.GetValueOrDefault(kind);
        if (recoveryTime < now)
            recoveryTime = now;
        recoveryTime += TimeSpan.FromSeconds(count / rate.PerSecond);

        var longestRecovery = TimeSpan.FromSeconds(rate.AtOnce / rate.PerSecond);
        bool isWithinLimit = recoveryTime - now <= longestRecovery;
        if (isWithinLimit)
            recoveryTimes[kind] = recoveryTime;
        else
            NoteDropped(now);
        return isWithinLimit;
    }

    private void NoteDropped(TimeSpan now)
    {
        if (now - lastDropped > FloodPause)
            floodStart = now;
        lastDropped = now;
    }

    /// <param name="AtOnce">How many messages may come at the same time, after a pause.</param>
    private readonly record struct Rate(double PerSecond, double AtOnce);
}
