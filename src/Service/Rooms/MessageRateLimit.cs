using Kind = (P6NetCommon.CS_PROTOCOL Message, P6NetCommon.CC_PROTOCOL Record);

namespace Orvane.Service;

/// <summary>
/// How much one player may ask of the rooms, on all his sessions together: his records must not crowd those of the
/// others out of their games. It refills by the service's clock. A game at 60 frames a second needs far less, and what
/// exceeds it is dropped.
/// </summary>
internal sealed class MessageRateLimit(ServiceClock clock)
{
    public const string Exceeded = "There are too many of them.";

    private static readonly Kind Everything = default;
    private static readonly Rate OfAll = new(PerSecond: 300, AtOnce: 900);
    private static readonly Rate OfOneKind = new(PerSecond: 150, AtOnce: 450);

    // Hits and objects come in lists, and each entry counts. An arrival counts beside the answers to others'.
    private static readonly Rate OfEntries = new(PerSecond: 1000, AtOnce: 3000);

    // The games of all others build a figure anew, or open a window.
    private static readonly Rate OfEvents = new(PerSecond: 1, AtOnce: 20);

    private static readonly Dictionary<Kind, Rate> Rates = new()
    {
        [Everything] = OfAll,
        [Entries(CS_PROTOCOL.CS_DEFENDLIST_REQ)] = OfEntries,
        [Entries(CS_PROTOCOL.CS_OBJACTIONLIST)] = OfEntries,
        [(CS_PROTOCOL.CS_BROADCASTING, CC_PROTOCOL.CC_ENTER)] = new(PerSecond: 5, AtOnce: 100),
        [Entries(CS_PROTOCOL.CS_BROADCASTING)] = new(PerSecond: 0.2, AtOnce: 15),
        [(CS_PROTOCOL.CS_BROADCASTING, CC_PROTOCOL.CC_EQUIPITEMINFO)] = new(PerSecond: 2, AtOnce: 20),
        [(CS_PROTOCOL.CS_LOGIN_REQ, default)] = new(PerSecond: 2, AtOnce: 40),
        [(CS_PROTOCOL.CS_SHOWOFF, default)] = OfEvents,
        [(CS_PROTOCOL.CS_RTDUEL_INVITE_REQ, default)] = OfEvents,
        [(CS_PROTOCOL.CS_FRIENDINVITE_REQ, default)] = OfEvents,
        [(CS_PROTOCOL.CS_FRIEND_REQ, default)] = OfEvents,
    };

    private static readonly TimeSpan LongestFlood = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan Calm = TimeSpan.FromSeconds(1);

    // When what has been taken will be made up for.
    private readonly Dictionary<Kind, TimeSpan> owed = [];
    private TimeSpan floodBegan;
    private TimeSpan lastRefused = TimeSpan.MinValue / 2;

    /// <summary>He has gone on for longer than a slow connection can have held his messages back.</summary>
    public bool IsFlooded => lastRefused - floodBegan > LongestFlood;

    public bool Admits(CPacket packet)
    {
        var id = (CS_PROTOCOL)packet.GetID();
        return Takes((id, id == CS_PROTOCOL.CS_BROADCASTING ? (CC_PROTOCOL)packet.GetSubData() : default))
            && Takes(Everything);
    }

    public bool AdmitsLogin() => Takes((CS_PROTOCOL.CS_LOGIN_REQ, default));

    public bool AdmitsEntries(CS_PROTOCOL list, int count) => Takes(Entries(list), count);

    private static Kind Entries(CS_PROTOCOL list) => (list, (CC_PROTOCOL)(-1));

    private bool Takes(Kind kind, int count = 1)
    {
        var (now, rate) = (clock.Elapsed, Rates.GetValueOrDefault(kind, OfOneKind));
        var paid =
            TimeSpan.FromSeconds(count / rate.PerSecond)
            + (owed.GetValueOrDefault(kind) is var due && due > now ? due : now);
        if (paid - now <= TimeSpan.FromSeconds(rate.AtOnce / rate.PerSecond))
        {
            owed[kind] = paid;
            return true;
        }

        if (now - lastRefused > Calm)
            floodBegan = now;
        lastRefused = now;
        return false;
    }

    private readonly record struct Rate(double PerSecond, double AtOnce);
}
