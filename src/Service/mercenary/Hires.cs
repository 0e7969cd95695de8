using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Service;

/// <summary>Who is on offer, who serves whom, and the points that the rooms have seen them earn.</summary>
internal sealed class Hires(LocalService service)
{
    // A run outlives a restart of the service, and so must its points. "counted" is what a mercenary's hits have given
    // the account in its present run.
    [Migration("mercenary hires")]
    internal const string Tables = """
        CREATE TABLE mercenary_hire (account INTEGER PRIMARY KEY REFERENCES account, host INTEGER NOT NULL);
        CREATE TABLE mercenary_earning (
            account INTEGER NOT NULL REFERENCES account,
            mercenary INTEGER NOT NULL,
            stage INTEGER NOT NULL,
            kind INTEGER NOT NULL,
            counted INTEGER NOT NULL,
            unsaved INTEGER NOT NULL,
            PRIMARY KEY (account, mercenary, stage))
        """;

    private readonly Dictionary<long, KQ_MercenaryType> scopes = [];

    public static bool IsTown(Room room) => room.Key is { Type: GROUP_TYPE.GAME_ROOM, Map: 0 };

    [Receives]
    public static void Register(RoomMember sender, CS_MERCENARY_REQ request)
    {
        var (hires, scope) = (sender.Server.Hires, (KQ_MercenaryType)request.btType);
        if (IsTown(sender.Room) && IsScope(scope))
            hires.scopes[sender.Account] = scope;
        sender.Connection.Send(new CS_MERCENARY_ACK { btType = (byte)hires.ScopeOf(sender.Account) });
    }

    /// <summary>
    /// Class, experience and rating are the account's. The scope is news only to a service that has been restarted.
    /// </summary>
    [Receives]
    public static void Introduce(RoomMember sender, CS_CHARINFO_REQ request)
    {
        if (IsScope((KQ_MercenaryType)request.btMercenaryType))
            sender.Server.Hires.scopes.TryAdd(sender.Account, (KQ_MercenaryType)request.btMercenaryType);
    }

    public KQ_MercenaryType ScopeOf(long account) => scopes.GetValueOrDefault(account);

    /// <summary>
    /// The host that a player may name: one who has invited him. That holds until he is back in town, takes over or
    /// names nobody.
    /// </summary>
    public long Confirm(long mercenary, long host, bool isInvited)
    {
        if (host == 0 && HostOf(mercenary) != 0)
            Dismiss(mercenary);
        else if (isInvited && ScopeOf(mercenary) != KQ_MercenaryType.None)
            service.Db.Execute($"INSERT OR REPLACE INTO mercenary_hire (account, host) VALUES ({mercenary}, {host})");
        return host != 0 && HostOf(mercenary) == host ? host : 0;
    }

    public void Dismiss(long mercenary) =>
        service.Db.Execute($"DELETE FROM mercenary_hire WHERE account = {mercenary}");

    /// <param name="boss">Its place in the stage's row of points.</param>
    public void CountHit(Room room, Fighter? attacker, int boss)
    {
        if (attacker == null || HostOf(attacker.Id) is not (not 0 and long host))
            return;
        Count(attacker.Id, Selection);
        if (room.IsInParty(host))
            Count(host, Command);

        void Count(long earner, KQ_MercenaryKindType kind)
        {
            int held = service.Db.QueryScalar<int>(
                $"SELECT counted FROM mercenary_earning WHERE account = {earner} AND mercenary = {attacker.Id} AND stage = {room.Key.Map}"
            );
            if (
                KQ_MercenaryExpData.GetMercenaryExpData(kind, room.Key.Map)?.GainOfHit(held, boss)
                is not (> 0 and int gain)
            )
            {
                return;
            }
            service.Db.Execute(
                $"""
                INSERT INTO mercenary_earning (account, mercenary, stage, kind, counted, unsaved)
                VALUES ({earner}, {attacker.Id}, {room.Key.Map}, {kind}, {gain}, {gain})
                ON CONFLICT DO UPDATE SET counted = counted + {gain}, unsaved = unsaved + {gain}
                """
            );
        }
    }

    /// <summary>Hands out what has been seen, once.</summary>
    public static int Take(Database db, long earner, KQ_MercenaryKindType kind, int stage)
    {
        int seen = db.QueryScalar<int>(
            $"SELECT sum(unsaved) FROM mercenary_earning WHERE account = {earner} AND kind = {kind} AND stage = {stage}"
        );
        if (seen > 0)
        {
            db.Execute(
                $"UPDATE mercenary_earning SET unsaved = 0 WHERE account = {earner} AND kind = {kind} AND stage = {stage}"
            );
        }
        return seen;
    }

    private long HostOf(long mercenary) =>
        service.Db.QueryScalar<long>($"SELECT host FROM mercenary_hire WHERE account = {mercenary}");

    private static bool IsScope(KQ_MercenaryType scope) =>
        scope is KQ_MercenaryType.None or KQ_MercenaryType.Community or KQ_MercenaryType.All;

    [EventListener]
    private static void EndOffer(AccountLoggedIn login) =>
        login.Service.RoomServer.Hires.scopes.Remove(login.Account.Serial);

    [EventListener]
    private static void StartAfresh(RoomMemberJoined joined)
    {
        var (member, hires) = (joined.Member, joined.Member.Server.Hires);
        if (member.Room.Key.Type != GROUP_TYPE.GAME_ROOM || (member.JoinRequest.IsReconnect && !IsTown(member.Room)))
            return;
        if (IsTown(member.Room))
        {
            hires.Dismiss(member.Account);
            member.Service.Db.Execute($"DELETE FROM mercenary_earning WHERE account = {member.Account}");
        }
        else
        {
            member.Service.Db.Execute($"UPDATE mercenary_earning SET counted = 0 WHERE account = {member.Account}");
        }
    }
}
