using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Service;

/// <summary>
/// Knows which players offer to serve as mercenaries, which host each mercenary serves, and how many points the rooms
/// have counted for them.
/// </summary>
internal sealed class Hires(LocalService service)
{
    // Both tables are stored because a run goes on when the service restarts. "counted" is what the hits of one
    // mercenary have earned the account in the present run, "unsaved" is what the client can still claim of it.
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

    private const long NoHost = 0;

    // To whom each account offers to serve as a mercenary.
    private readonly Dictionary<long, KQ_MercenaryType> offers = [];

    public static bool IsTown(Room room) => room.Key is { Type: GROUP_TYPE.GAME_ROOM, Map: 0 };

    /// <summary>Changes to whom the sender offers to serve as a mercenary. This is possible only in town.</summary>
    [Receives]
    public static void Register(RoomMember sender, CS_MERCENARY_REQ request)
    {
        var hires = sender.Server.Hires;
        var offer = (KQ_MercenaryType)request.btType;
        if (IsTown(sender.Room) && IsValidOffer(offer))
            hires.offers[sender.Account] = offer;
        sender.Connection.Send(new CS_MERCENARY_ACK { btType = (byte)hires.OfferOf(sender.Account) });
    }

    /// <summary>
    /// Restores a player's offer after a restart of the service, which keeps offers only in memory. All else that the
    /// message says about the hero is ignored, because the service has it in the account.
    /// </summary>
    [Receives]
    public static void RestoreOffer(RoomMember sender, CS_CHARINFO_REQ request)
    {
        var offer = (KQ_MercenaryType)request.btMercenaryType;
        if (IsValidOffer(offer))
            sender.Server.Hires.offers.TryAdd(sender.Account, offer);
    }

    /// <summary>Returns to whom an account offers to serve as a mercenary.</summary>
    public KQ_MercenaryType OfferOf(long account) => offers.GetValueOrDefault(account);

    /// <summary>
    /// Updates which host a mercenary serves. A mercenary is a player who helps another one, the host, in a fight.
    /// Called for each CC_ENTER, the message that shows a hero to other players, because it also claims a host. Returns
    /// this host, or 0 if the player does not really serve them.
    /// </summary>
    /// <param name="isInvited">True if the claimed host has invited the mercenary.</param>
    public long UpdateHost(long mercenary, long claimedHost, bool isInvited)
    {
        if (claimedHost == NoHost)
        {
            bool isHired = HostOf(mercenary) != NoHost;
            if (isHired)
                EndHire(mercenary);
            return NoHost;
        }

        // The service begins if the player offers to serve, and the host has invited them. It replaces the service for
        // another host.
        bool offersToServe = OfferOf(mercenary) != KQ_MercenaryType.None;
        if (isInvited && offersToServe)
            BeginHire(mercenary, claimedHost);

        // The mercenary can also serve this host already, because of an earlier invitation.
        return HostOf(mercenary) == claimedHost ? claimedHost : NoHost;
    }

    private void BeginHire(long mercenary, long host) =>
        service.Db.Execute($"INSERT OR REPLACE INTO mercenary_hire (account, host) VALUES ({mercenary}, {host})");

    public void EndHire(long mercenary) =>
        service.Db.Execute($"DELETE FROM mercenary_hire WHERE account = {mercenary}");

    /// <summary>
    /// Counts the points for a hit on a boss, if the attacker is a mercenary: a player who helps another one, the host.
    /// The mercenary gets selection points, and the host gets command points while taking part in the fight.
    /// </summary>
    /// <param name="bossIndex">Position of the boss in the stage's row of points.</param>
    public void CountHit(Room room, Fighter? attacker, int bossIndex)
    {
        if (attacker == null)
            return;

        long host = HostOf(attacker.Id);
        if (host == NoHost)
            return;

        int stage = room.Key.Map;
        AddPointsForHit(account: attacker.Id, mercenary: attacker.Id, stage, Selection, bossIndex);
        if (room.IsInParty(host))
            AddPointsForHit(account: host, mercenary: attacker.Id, stage, Command, bossIndex);
    }

    /// <summary>
    /// Claims the mercenary points that an account has earned in a stage. Returns their number, which is 0 if they have
    /// been claimed before.
    /// </summary>
    public static int ClaimPoints(Database db, long account, KQ_MercenaryKindType kind, int stage)
    {
        // The column "unsaved" has the points that can still be claimed.
        int points = db.QueryScalar<int>(
            $"SELECT sum(unsaved) FROM mercenary_earning WHERE account = {account} AND kind = {kind} AND stage = {stage}"
        );
        if (points > 0)
        {
            db.Execute(
                $"UPDATE mercenary_earning SET unsaved = 0 WHERE account = {account} AND kind = {kind} AND stage = {stage}"
            );
        }

        return points;
    }

    /// <summary>
    /// Adds the points that an account, either the mercenary's or the host's, gets for a mercenary's hit on a boss.
    /// Only the first hit on each boss of a run gives points.
    /// </summary>
    private void AddPointsForHit(long account, long mercenary, int stage, KQ_MercenaryKindType kind, int bossIndex)
    {
        // Each boss is worth more points than all bosses before it together. So GainOfHit can tell from the points of
        // the run whether this boss has been paid, and then returns 0.
        var pointsOfStage = KQ_MercenaryExpData.GetMercenaryExpData(kind, stage);
        int earnedInRun = LoadPointsOfRun(account, mercenary, stage);
        int points = pointsOfStage?.GainOfHit(earnedInRun, bossIndex) ?? 0;
        if (points <= 0)
            return;

        // The client can claim the "unsaved" points later, also those of earlier runs.
        service.Db.Execute(
            $"""
            INSERT INTO mercenary_earning (account, mercenary, stage, kind, counted, unsaved)
            VALUES ({account}, {mercenary}, {stage}, {kind}, {points}, {points})
            ON CONFLICT DO UPDATE SET counted = counted + {points}, unsaved = unsaved + {points}
            """
        );
    }

    /// <summary>
    /// Returns the points that the present run has earned. They are set to 0 when the account enters a stage for a new
    /// run. All are of one kind: selection points if the account is the mercenary's own, otherwise command points.
    /// </summary>
    private int LoadPointsOfRun(long account, long mercenary, int stage) =>
        service.Db.QueryScalar<int>(
            $"SELECT counted FROM mercenary_earning WHERE account = {account} AND mercenary = {mercenary} AND stage = {stage}"
        );

    private long HostOf(long mercenary) =>
        service.Db.QueryScalar<long>($"SELECT host FROM mercenary_hire WHERE account = {mercenary}");

    private static bool IsValidOffer(KQ_MercenaryType offer) =>
        offer is KQ_MercenaryType.None or KQ_MercenaryType.Community or KQ_MercenaryType.All;

    /// <summary>Withdraws a player's offer when they start the game again.</summary>
    [EventListener]
    private static void WithdrawOffer(AccountLoggedIn login) =>
        login.Service.RoomServer.Hires.offers.Remove(login.Account.Serial);

    /// <summary>
    /// Ends a mercenary's service for another player when they return to town, and drops points that they have not
    /// claimed. When they enter a stage, a new run begins, in which each boss can earn them points again.
    /// </summary>
    [EventListener]
    private static void ResetOnEntry(RoomMemberJoined joined)
    {
        var member = joined.Member;
        if (IsTown(member.Room))
        {
            member.Server.Hires.EndHire(member.Account);
            member.Service.Db.Execute($"DELETE FROM mercenary_earning WHERE account = {member.Account}");
            return;
        }

        bool isStage = member.Room.Key.Type == GROUP_TYPE.GAME_ROOM;
        bool isNewRun = isStage && !member.JoinRequest.IsReconnect;
        if (isNewRun)
            member.Service.Db.Execute($"UPDATE mercenary_earning SET counted = 0 WHERE account = {member.Account}");
    }
}
