using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Service;

/// <summary>Who is on offer, who serves whom, and the points that the rooms have seen them earn. None of it outlives the service.</summary>
internal sealed class Hires
{
    private readonly Dictionary<long, KQ_MercenaryType> scopes = [];
    private readonly Dictionary<long, long> hosts = [];

    /// <summary>What a mercenary's hits have given a player in that player's present run.</summary>
    private readonly Dictionary<(long Earner, long Mercenary), int> counted = [];

    private readonly Dictionary<(long Earner, KQ_MercenaryKindType Kind, int Stage), int> unsaved = [];

    public static bool IsTown(Group room) => room.Key is { Type: GROUP_TYPE.GAME_ROOM, Map: 0 };

    [Receives]
    public static void Register(Member sender, CS_MERCENARY_REQ request)
    {
        var (hires, scope) = (sender.Server.Hires, (KQ_MercenaryType)request.btType);
        if (IsTown(sender.Group) && IsScope(scope))
            hires.scopes[sender.Account] = scope;
        sender.Connection.Send(new CS_MERCENARY_ACK { btType = (byte)hires.ScopeOf(sender.Account) });
    }

    /// <summary>Class, experience and rating are the account's. The scope is news only to a service that has been restarted.</summary>
    [Receives]
    public static void Introduce(Member sender, CS_CHARINFO_REQ request)
    {
        if (IsScope((KQ_MercenaryType)request.btMercenaryType))
            sender.Server.Hires.scopes.TryAdd(sender.Account, (KQ_MercenaryType)request.btMercenaryType);
    }

    public KQ_MercenaryType ScopeOf(long account) => scopes.GetValueOrDefault(account);

    /// <summary>The host that a player may name: one who has invited him. That holds until he is back in town or takes over.</summary>
    public long Confirm(long mercenary, long host, bool isInvited)
    {
        if (isInvited && ScopeOf(mercenary) != KQ_MercenaryType.None)
            hosts[mercenary] = host;
        return hosts.GetValueOrDefault(mercenary) == host ? host : 0;
    }

    public void Dismiss(long mercenary) => hosts.Remove(mercenary);

    /// <param name="boss">Its place in the stage's row of points.</param>
    public void CountHit(Group room, Fighter? attacker, int boss)
    {
        if (attacker == null || !hosts.TryGetValue(attacker.Id, out long host))
            return;
        Count(attacker.Id, Selection);
        if (room.Members.Exists(member => member.Account == host))
            Count(host, Command);

        void Count(long earner, KQ_MercenaryKindType kind)
        {
            int held = counted.GetValueOrDefault((earner, attacker.Id));
            int gain = KQ_MercenaryExpData.GetMercenaryExpData(kind, room.Key.Map)?.GainOfHit(held, boss) ?? 0;
            counted[(earner, attacker.Id)] = held + gain;
            unsaved[(earner, kind, room.Key.Map)] = unsaved.GetValueOrDefault((earner, kind, room.Key.Map)) + gain;
        }
    }

    /// <summary>Hands out what has been seen, once.</summary>
    public int Take(Database db, long earner, KQ_MercenaryKindType kind, int stage)
    {
        int seen = unsaved.GetValueOrDefault((earner, kind, stage));
        db.AfterCommit(() => unsaved.Remove((earner, kind, stage)));
        return seen;
    }

    private static bool IsScope(KQ_MercenaryType scope) =>
        scope is KQ_MercenaryType.None or KQ_MercenaryType.Community or KQ_MercenaryType.All;

    [On]
    private static void EndOffer(AccountLoggedIn login) => login.Service.Rooms.Hires.scopes.Remove(login.Account.Serial);

    [On]
    private static void StartAfresh(MemberJoined joined)
    {
        var (member, hires) = (joined.Member, joined.Member.Server.Hires);
        if (member.Group.Key.Type != GROUP_TYPE.GAME_ROOM || (member.Arrival.Returns && !IsTown(member.Group)))
            return;
        foreach (var key in hires.counted.Keys.Where(key => key.Earner == member.Account).ToList())
            hires.counted.Remove(key);
        if (!IsTown(member.Group))
            return;
        hires.Dismiss(member.Account);
        foreach (var key in hires.unsaved.Keys.Where(key => key.Earner == member.Account).ToList())
            hires.unsaved.Remove(key);
    }
}
