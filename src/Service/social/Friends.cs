using static Orvane.Game.KQ_FriendItemEventAction;

namespace Orvane.Service;

/// <summary>Friendships and what changes them. Each is kept twice, once for either side.</summary>
public static class Friends
{
    public const int MostFriends = 30;

    [SchemaStep("friend")]
    internal const string Tables = """
        CREATE TABLE friend (
            account INTEGER NOT NULL REFERENCES account,
            other INTEGER NOT NULL REFERENCES account,
            since TEXT NOT NULL,
            point_sent TEXT,
            is_news INTEGER NOT NULL,
            PRIMARY KEY (account, other));
        CREATE TABLE friend_request (
            account INTEGER NOT NULL REFERENCES account,
            other INTEGER NOT NULL REFERENCES account,
            at TEXT NOT NULL,
            PRIMARY KEY (account, other));
        CREATE INDEX friend_request_of_other ON friend_request (other);
        CREATE TABLE friend_notice (
            account INTEGER NOT NULL REFERENCES account,
            other INTEGER NOT NULL REFERENCES account,
            action INTEGER NOT NULL,
            at TEXT NOT NULL,
            PRIMARY KEY (account, other));
        CREATE TABLE friend_deletion (account INTEGER NOT NULL REFERENCES account, at TEXT NOT NULL)
        """;

    [SchemaStep("friend_notice.dropped", After = "friend")]
    internal const string WithoutNotices = "DROP TABLE friend_notice";

    private const int PointsAGift = 10;
    private const int MostDeletionsADay = 5;
    private const int Greeters = 3;

    private static readonly TimeSpan Day = TimeSpan.FromDays(1);
    private static readonly TimeSpan Minute = TimeSpan.FromMinutes(1);

    public static List<long> Of(Database db, long account) => db.Column<long>($"SELECT other FROM friend WHERE account = {account}");

    public static bool Are(Database db, long one, long other) =>
        db.Scalar<bool>($"SELECT 1 FROM friend WHERE (account, other) = ({one}, {other})");

    /// <summary>Without asking either. It is news to the one who asked.</summary>
    public static void Make(LocalService service, long asker, long accepter)
    {
        service.Db.Execute($"DELETE FROM friend_request WHERE (account, other) IN (VALUES ({asker}, {accepter}), ({accepter}, {asker}))");
        service.Db.Execute($"""
            INSERT OR IGNORE INTO friend (account, other, since, point_sent, is_news)
            VALUES ({asker}, {accepter}, {service.Now}, NULL, 1), ({accepter}, {asker}, {service.Now}, NULL, 0)
            """);
    }

    [Answers(KQ_API.kq_friendinvite_game)]
    public static Reply Invite(WebCall call)
    {
        var (db, own, other) = (call.Db, Account.HeldBy(call).Serial, call.Long("lFriendNo"));
        var action = (KQ_FriendItemEventAction)call.Byte("btAction");
        Refusal.Unless(action <= Refuse && other != own && Account.Any(db, other) is { Nickname: not null } him && him.World == call.World);
        if (action == Refuse)
            Refusal.Unless(
                db.Execute($"DELETE FROM friend_request WHERE (account, other) IN (VALUES ({own}, {other}), ({other}, {own}))") > 0);
        else
        {
            Refusal.Unless(!Are(db, own, other), -103);
            bool asked = HasAsked(db, other, own);
            Refusal.Unless(asked || action == Req);
            Refusal.Unless(asked || !HasAsked(db, own, other), -100);
            Refusal.Unless(HasRoom(db, own), -101);
            Refusal.Unless(HasRoom(db, other), -102);
            action = asked ? Accept : Req;
            if (asked)
                Make(call.Service, other, own);
            else
            {
                db.Execute($"INSERT INTO friend_request (account, other, at) VALUES ({own}, {other}, {call.Now})");
                call.Service.Clock.After(Minute, () => LetResidentsAccept(call.Service));
            }
        }

        Tell(call.Service, own, other, action);
        return new Reply(new Row { ["btAction"] = action, ["lTarget"] = other });
    }

    [Answers(KQ_API.kq_friend)]
    public static Reply GiveOrDelete(WebCall call)
    {
        var (db, own, other) = (call.Db, Account.HeldBy(call).Serial, call.Long("lFriendNo"));
        var (ledger, action) = (call.LedgerOf(own), call.Byte("btAction"));
        Require(action <= KQ_AccountCtrl.FriendDelete, Refusal.Plain);
        Require(Are(db, own, other), -100);
        if (action == KQ_AccountCtrl.FriendPoint)
        {
            Require(SendPoint(call.Service, own, other), -101);
            ledger.Pay(KQ_ResourceType.friendship, PointsAGift);
            Missions.Count(db, own, KQ_MissionConditionType.friendshippoint_gift);
            return new Reply(Head());
        }

        db.Execute($"DELETE FROM friend_deletion WHERE account = {own} AND at < {call.Now.Date}");
        Require(db.Scalar<int>($"SELECT count(*) FROM friend_deletion WHERE account = {own}") < MostDeletionsADay, -102);
        Require(db.Scalar<bool>($"SELECT since <= {call.Now - Day} FROM friend WHERE (account, other) = ({own}, {other})"), -103);
        db.Execute($"DELETE FROM friend WHERE (account, other) IN (VALUES ({own}, {other}), ({other}, {own}))");
        db.Execute($"INSERT INTO friend_deletion (account, at) VALUES ({own}, {call.Now})");
        Tell(call.Service, own, other, Delete);
        return new Reply(Head());

        Row Head() => new() { ["Heart Point"] = ledger.Amount(KQ_ResourceType.friendship), ["Action"] = action, ["FriendNo"] = other };

        void Require(bool holds, int result)
        {
            if (!holds)
                throw new Refusal(result, head: Head());
        }
    }

    /// <summary>
    /// The client tells of a change too. The service has done so with the change itself, since whoever made it may not have had the answer.
    /// </summary>
    [Receives]
    internal static void PassOn(Member sender, CS_FRIEND_REQ request)
    {
    }

    private static bool HasAsked(Database db, long asker, long other) =>
        db.Scalar<bool>($"SELECT 1 FROM friend_request WHERE (account, other) = ({asker}, {other})");

    // The residents are there for everybody.
    private static bool HasRoom(Database db, long account) => Of(db, account).Count < MostFriends || Residents.Includes(db, account);

    private static void Tell(LocalService service, long from, long to, KQ_FriendItemEventAction action)
    {
        string name = Account.Any(service.Db, from)!.Nickname!;
        PersonalNotices.Send(service, to, new CS_FRIEND_ACK { btType = (byte)action, strName = name });
        StoredAnswers.ForgetLast(service.Db, to);
    }

    private static bool SendPoint(LocalService service, long from, long to)
    {
        bool due = service.Db.Execute($"""
            UPDATE friend SET point_sent = {service.Now}
            WHERE (account, other) = ({from}, {to}) AND (point_sent IS NULL OR point_sent <= {service.Now - Day})
            """) == 1;
        if (due && !Residents.Includes(service.Db, to))
        {
            new Ledger(service, to, "friendship")
                .Surprise(new Mail("text_key_mail_friendship", KQ_ResourceType.friendship, PointsAGift) { Sender = from });
        }

        return due;
    }

    private static void LetResidentsAccept(LocalService service)
    {
        var due = service.Db.Query(
            $"SELECT * FROM friend_request WHERE other IN (SELECT account FROM resident) AND at <= {service.Now - Minute}",
            row => (Asker: row.Long("account"), Resident: row.Long("other")));
        foreach (var (asker, resident) in due.Where(request => HasRoom(service.Db, request.Asker)))
        {
            Make(service, asker, resident);
            Residents.LookIn(service, resident);
            Tell(service, resident, asker, Accept);
        }
    }

    // A timer does not outlive the service.
    [On]
    private static void CatchUp(AccountLoggedIn login) => LetResidentsAccept(login.Service);

    [On]
    private static void CatchUpHourly(HourTurned turn) => LetResidentsAccept(turn.Service);

    [On]
    private static void Greet(AccountCreated created)
    {
        if (created.Account is not { IsResident: false } account)
            return;

        // The last ones to move in are the weakest, and so the nearest to a beginner.
        created.Service.Db.Execute($"""
            INSERT INTO friend_request (account, other, at) SELECT serial, {account.Serial}, {created.Service.Now} FROM account
            WHERE world = {account.World} AND login_type = {Residents.LoginType} ORDER BY serial DESC LIMIT {Greeters}
            """);
    }

    [On]
    private static void SendResidentsPoints(DayTurned turn)
    {
        // PERF: of a long absence, only the last month's points would still lie in the box.
        if (turn.At + Mail.UsualLife < turn.Service.Clock.Exact)
            return;

        var pairs = turn.Service.Db.Query(
            $"SELECT friend.* FROM friend JOIN resident USING (account)", row =>
                (Resident: row.Long("account"), Friend: row.Long("other")));
        pairs.ForEach(pair => SendPoint(turn.Service, pair.Resident, pair.Friend));
    }
}
