using static Orvane.Game.KQ_FriendItemEventAction;

namespace Orvane.Service;

/// <summary>
/// Friend requests, friendships and friendship points. A friendship is stored as two rows, one for each player, so that
/// each can have its own state.
/// </summary>
public static class Friends
{
    [Migration("friend")]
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

    [Migration("friend_notice.dropped", After = "friend")]
    internal const string DropNoticeTable = "DROP TABLE friend_notice";

    private const int NoError = 0;
    private const int PointsPerGift = 10;
    private const int MaxDeletionsPerDay = 5;
    private const int ResidentRequestsToNewcomer = 3;

    private static readonly TimeSpan Day = TimeSpan.FromDays(1);

    /// <summary>How long a resident takes to accept a friend request.</summary>
    private static readonly TimeSpan ResidentResponseTime = TimeSpan.FromMinutes(1);

    /// <summary>Returns the accounts of a player's friends.</summary>
    public static List<long> GetFriends(Database db, long account) =>
        db.QueryColumn<long>($"SELECT other FROM friend WHERE account = {account}");

    public static bool AreFriends(Database db, long account, long other) =>
        db.QueryScalar<bool>($"SELECT 1 FROM friend WHERE (account, other) = ({account}, {other})");

    /// <summary>
    /// Makes two players friends and removes the requests between them. The friendship is marked as news for the player
    /// who asked.
    /// </summary>
    public static void AddFriendship(LocalService service, long asker, long accepter)
    {
        RemoveRequests(service.Db, asker, accepter);
        service.Db.Execute(
            $"""
            INSERT OR IGNORE INTO friend (account, other, since, point_sent, is_news)
            VALUES ({asker}, {accepter}, {service.Now}, NULL, 1), ({accepter}, {asker}, {service.Now}, NULL, 0)
            """
        );
    }

    /// <summary>
    /// Sends, accepts, refuses or withdraws a friend request. The reply says what has really happened, because a
    /// request to a player who has asked first accepts their request.
    /// </summary>
    [Answers(KQ_API.kq_friendinvite_game)]
    public static Reply HandleFriendRequest(WebCall call)
    {
        long own = Account.GetForUpdate(call).Serial;
        long other = call.Long("lFriendNo");
        var action = (KQ_FriendItemEventAction)call.Byte("btAction");
        Refusal.ThrowUnless(action is Req or Accept or Refuse);
        Refusal.ThrowUnless(other != own && IsPlayerOfWorld(call, other));

        if (action == Refuse)
        {
            // Removes the request of either player, so this also withdraws the player's own request.
            int removedRequests = RemoveRequests(call.Db, own, other);
            Refusal.ThrowUnless(removedRequests > 0);
        }
        else
        {
            action = RequestOrAccept(call, own, other, action);
        }

        NotifyPlayer(call.Service, own, other, action);
        return new Reply(new ReplyRow { ["btAction"] = action, ["lTarget"] = other });
    }

    /// <summary>Sends friendship points to a friend, or ends the friendship, as "btAction" says.</summary>
    [Answers(KQ_API.kq_friend)]
    public static Reply SendPointsOrDelete(WebCall call)
    {
        long own = Account.GetForUpdate(call).Serial;
        long friend = call.Long("lFriendNo");
        byte action = call.Byte("btAction");
        var ledger = call.LedgerOf(own);
        int errorCode = SendPointsOrEndFriendship(call, ledger, friend, action);

        // The client updates its friendship points from this row, also after a refusal.
        var head = new ReplyRow
        {
            ["Heart Point"] = ledger.AmountOf(KQ_ResourceType.friendship),
            ["Action"] = action,
            ["FriendNo"] = friend,
        };
        if (errorCode != NoError)
            throw new Refusal(errorCode, head: head);
        return new Reply(head);
    }

    /// <summary>
    /// Sends points to a friend or ends the friendship. Returns an error code or <see cref="NoError"/>.
    /// </summary>
    private static int SendPointsOrEndFriendship(WebCall call, Ledger ledger, long friend, byte action)
    {
        bool isKnownAction = action is KQ_AccountCtrl.FriendPoint or KQ_AccountCtrl.EndFriendship;
        if (!isKnownAction)
            return Refusal.UnspecifiedReason;
        if (!AreFriends(call.Db, ledger.Account, friend))
            return KQ_AccountCtrl.NoFriend;

        return action == KQ_AccountCtrl.FriendPoint
            ? GivePoints(call, ledger, friend)
            : EndFriendship(call, ledger.Account, friend);
    }

    /// <summary>
    /// Sends friendship points to a friend. The sender gets as many. Returns an error code or <see cref="NoError"/>.
    /// </summary>
    private static int GivePoints(WebCall call, Ledger ledger, long friend)
    {
        bool isSent = TrySendPoints(call.Service, ledger.Account, friend);
        if (!isSent)
            return KQ_AccountCtrl.PointSentAlready;

        ledger.Grant(KQ_ResourceType.friendship, PointsPerGift);
        Missions.AddProgress(call.Db, ledger.Account, KQ_MissionConditionType.friendshippoint_gift);
        return NoError;
    }

    /// <summary>
    /// Ends a friendship that is at least a day old. Players can do so a few times a day. Returns an error code or
    /// <see cref="NoError"/>.
    /// </summary>
    private static int EndFriendship(WebCall call, long own, long friend)
    {
        // The limit is per day, so older deletions are no longer needed.
        call.Db.Execute($"DELETE FROM friend_deletion WHERE account = {own} AND at < {call.Now.Date}");
        int deletionsToday = call.Db.QueryScalar<int>($"SELECT count(*) FROM friend_deletion WHERE account = {own}");
        if (deletionsToday >= MaxDeletionsPerDay)
            return KQ_AccountCtrl.TooManyDeleted;
        if (!IsFriendshipOlderThanADay(call, own, friend))
            return KQ_AccountCtrl.TooNewToDelete;

        // This also stores the deletion, for the limit of the day.
        DeleteFriendship(call, own, friend);
        return NoError;
    }

    /// <summary>
    /// Ignores the client's report of a change. The service has already notified the other player when it made the
    /// change, because the reply may never have reached the client.
    /// </summary>
    [Receives]
    internal static void IgnoreClientReport(RoomMember sender, CS_FRIEND_REQ request) { }

    private static bool IsPlayerOfWorld(WebCall call, long account)
    {
        var player = Account.FindById(call.Db, account);
        return player?.Nickname != null && player.World == call.World;
    }

    private static KQ_FriendItemEventAction RequestOrAccept(
        WebCall call,
        long own,
        long other,
        KQ_FriendItemEventAction action
    )
    {
        Refusal.ThrowUnless(!AreFriends(call.Db, own, other), KQ_AccountCtrl.FriendsAlready);

        // If the other player has asked first, a request is an acceptance.
        bool accepts = HasRequested(call.Db, asker: other, receiver: own);
        Refusal.ThrowUnless(accepts || action == Req);
        Refusal.ThrowUnless(
            accepts || !HasRequested(call.Db, asker: own, receiver: other),
            KQ_AccountCtrl.AskedAlready
        );
        Refusal.ThrowUnless(HasRoomForFriend(call.Db, own), KQ_AccountCtrl.OwnListFull);
        Refusal.ThrowUnless(HasRoomForFriend(call.Db, other), KQ_AccountCtrl.OtherListFull);
        if (accepts)
        {
            AddFriendship(call.Service, asker: other, accepter: own);
            return Accept;
        }

        call.Db.Execute($"INSERT INTO friend_request (account, other, at) VALUES ({own}, {other}, {call.Now})");
        call.Service.Clock.After(ResidentResponseTime, () => LetResidentsAccept(call.Service));
        return Req;
    }

    private static bool HasRequested(Database db, long asker, long receiver) =>
        db.QueryScalar<bool>($"SELECT 1 FROM friend_request WHERE (account, other) = ({asker}, {receiver})");

    /// <summary>
    /// Removes the friend requests between two players, no matter who sent them, and returns their number.
    /// </summary>
    private static int RemoveRequests(Database db, long account, long other) =>
        db.Execute(
            $"DELETE FROM friend_request WHERE (account, other) IN (VALUES ({account}, {other}), ({other}, {account}))"
        );

    /// <summary>Residents have no limit, so that every player can make friends with them.</summary>
    private static bool HasRoomForFriend(Database db, long account) =>
        GetFriends(db, account).Count < KQ_AccountCtrl.MaxFriends || Residents.IsResident(db, account);

    /// <summary>Tells a player what another one has done with a friend request between them.</summary>
    private static void NotifyPlayer(LocalService service, long sender, long receiver, KQ_FriendItemEventAction action)
    {
        string name = Account.FindById(service.Db, sender)!.Nickname!;
        var notice = new CS_FRIEND_ACK { btType = (byte)action, strName = name };

        if (action == Req)
        {
            // Players without a hero load no requests when they sign in. So this notice is kept until it has arrived,
            // or until the request has been answered.
            PersonalNotices.Send(service, receiver, notice, () => HasRequested(service.Db, sender, receiver));
        }
        else
        {
            // Clients load their friends when they sign in, so a notice that has not arrived by then is dropped.
            PersonalNotices.Send(service, receiver, notice);
        }

        // If the receiver's client repeats its last call, it must not get a stored list of friends, which may now be
        // out of date.
        StoredReplies.ForgetLastReply(service.Db, receiver);
    }

    /// <summary>
    /// Sends friendship points by mail. Returns false if the sender has already sent this friend some in the last 24
    /// hours.
    /// </summary>
    private static bool TrySendPoints(LocalService service, long sender, long receiver)
    {
        var dayAgo = service.Now - Day;
        int changedRows = service.Db.Execute(
            $"""
            UPDATE friend SET point_sent = {service.Now}
            WHERE (account, other) = ({sender}, {receiver}) AND (point_sent IS NULL OR point_sent <= {dayAgo})
            """
        );
        if (changedRows == 0)
            return false;

        // Residents (simulated players) need no mail.
        if (!Residents.IsResident(service.Db, receiver))
        {
            var mail = new Mail("text_key_mail_friendship", KQ_ResourceType.friendship, PointsPerGift)
            {
                Sender = sender,
            };
            new Ledger(service, receiver, "friendship").SendMailAndNotify(mail);
        }

        return true;
    }

    private static bool IsFriendshipOlderThanADay(WebCall call, long account, long friend) =>
        call.Db.QueryScalar<bool>(
            $"SELECT since <= {call.Now - Day} FROM friend WHERE (account, other) = ({account}, {friend})"
        );

    private static void DeleteFriendship(WebCall call, long account, long friend)
    {
        call.Db.Execute(
            $"DELETE FROM friend WHERE (account, other) IN (VALUES ({account}, {friend}), ({friend}, {account}))"
        );
        call.Db.Execute($"INSERT INTO friend_deletion (account, at) VALUES ({account}, {call.Now})");
        NotifyPlayer(call.Service, account, friend, Delete);
    }

    /// <summary>
    /// Lets residents (simulated players) accept friend requests that they got a minute ago, as long as the player who
    /// has asked can have more friends.
    /// </summary>
    private static void LetResidentsAccept(LocalService service)
    {
        var dueRequests = service.Db.Query(
            $"""
            SELECT * FROM friend_request
            WHERE other IN (SELECT account FROM resident) AND at <= {service.Now - ResidentResponseTime}
            """,
            row => (Asker: row.Long("account"), Resident: row.Long("other"))
        );
        foreach (var (asker, resident) in dueRequests)
        {
            if (!HasRoomForFriend(service.Db, asker))
                continue;

            AddFriendship(service, asker, resident);
            Residents.MarkAsSeenNow(service, resident);
            NotifyPlayer(service, resident, asker, Accept);
        }
    }

    // The timer of a request is lost when the service ends, so the requests are also checked at each login and every
    // hour.
    [EventListener]
    private static void AcceptAtLogin(AccountLoggedIn login) => LetResidentsAccept(login.Service);

    [EventListener]
    private static void AcceptEveryHour(HourlyReset reset) => LetResidentsAccept(reset.Service);

    /// <summary>Sends a new player friend requests from a few residents (simulated players).</summary>
    [EventListener]
    private static void WelcomeNewcomer(AccountCreated created)
    {
        var newcomer = created.Account;
        if (newcomer.IsResident)
            return;

        // Residents are created from the strongest to the weakest, so the last ones are closest to a beginner's level.
        created.Service.Db.Execute(
            $"""
            INSERT INTO friend_request (account, other, at) SELECT serial, {newcomer.Serial}, {created.Service.Now} FROM account
            WHERE world = {newcomer.World} AND login_type = {Residents.LoginType}
            ORDER BY serial DESC LIMIT {ResidentRequestsToNewcomer}
            """
        );
        var residents = created.Service.Db.QueryColumn<long>(
            $"SELECT account FROM friend_request WHERE other = {newcomer.Serial}"
        );
        foreach (long resident in residents)
            NotifyPlayer(created.Service, resident, newcomer.Serial, Req);
    }

    [EventListener]
    private static void SendPointsFromResidents(DailyReset reset)
    {
        var friendships = reset.Service.Db.Query($"SELECT friend.* FROM friend JOIN resident USING (account)", row =>
            (Resident: row.Long("account"), Friend: row.Long("other"))
        );
        foreach (var (resident, friend) in friendships)
            TrySendPoints(reset.Service, resident, friend);
    }
}
