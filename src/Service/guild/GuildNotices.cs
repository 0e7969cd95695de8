using static Orvane.Game.KQ_GuildCSAction;

namespace Orvane.Service;

/// <summary>
/// Tells the members of a guild what has changed. The service writes all notices itself. When a client asks for one, it
/// only says that it has read the reply to its call and can handle the notice now.
/// </summary>
internal sealed class GuildNotices
{
    // Notices for players who are away and have to learn about a change that concerns them.
    [Migration("guild_word", After = "guild")]
    internal const string StoredNotices = """
        CREATE TABLE guild_word (
            account INTEGER PRIMARY KEY REFERENCES account, action INTEGER NOT NULL, target INTEGER NOT NULL, value INTEGER NOT NULL,
            name TEXT NOT NULL)
        """;

    /// <summary>How long a notice waits for the client that has caused it.</summary>
    private static readonly TimeSpan MaxDelay = TimeSpan.FromSeconds(3);

    // The notices that wait for the client of the player who has caused them.
    private readonly List<(long Actor, Guild Guild, CS_GUILD_ACK Notice)> waitingNotices = [];

    private static GuildNotices Instance => Client.State<GuildNotices>();

    /// <summary>Sends a notice to all members who play now.</summary>
    /// <param name="namedAccount">Account whose nickname the client shows in the chat, or 0.</param>
    public static void Send(Guild guild, KQ_GuildCSAction action, long target, int value, long namedAccount = 0) =>
        Deliver(guild, CreateNotice(guild, action, target, value, namedAccount));

    /// <summary>
    /// Sends how many players have asked to join. All members get it, because each of them could be given the right to
    /// accept requests.
    /// </summary>
    public static void SendRequestCount(Guild guild) =>
        guild.Service.Db.AfterCommit(() => Deliver(guild, CreateRequestNotice(guild)));

    /// <summary>Tells all members that the notice board has changed.</summary>
    public static void SendNewPosts(Guild guild, long writer) =>
        guild.Service.Db.AfterCommit(() => Send(guild, posts, target: writer, value: 0));

    /// <summary>Sends the new honour of the guild, and of the member who has earned it.</summary>
    public static void SendHonour(Guild guild, int guildHonour, long member, int memberHonour)
    {
        var notice = new CS_GUILD_ACK
        {
            btAction = (byte)honour,
            lTarget = member,
            iValue = guildHonour,
            iSecond = memberHonour,
        };
        guild.Service.Db.AfterCommit(() => Deliver(guild, notice));
    }

    /// <summary>Tells a player that they are invited to the guild.</summary>
    public static void SendInvitation(Guild guild, long player)
    {
        var notice = new CS_GUILD_ACK { btAction = (byte)invited, strName = guild.Name };
        guild.Service.Db.AfterCommit(() => PersonalNotices.Send(guild.Service, player, notice));
    }

    /// <summary>
    /// Sends a message to each member. Members who are away get it when they come back, if it is still relevant then.
    /// </summary>
    /// <param name="createMessage">Creates the message for an account.</param>
    /// <param name="isRelevant">
    /// Checked when a member comes back. If it is null, the message is dropped when the member signs in again.
    /// </param>
    public static void SendToMembers(
        LocalService service,
        int guild,
        Func<long, CS_MESSAGE> createMessage,
        Func<bool>? isRelevant
    )
    {
        var members = service.Db.QueryColumn<long>($"SELECT account FROM guild_member WHERE guild = {guild}");
        foreach (long account in members)
            PersonalNotices.Send(service, account, createMessage(account), isRelevant);
    }

    /// <summary>
    /// Sends a notice when the client that has caused it is ready, which is after it has read the reply to its call. If
    /// the client does not ask for the notice, it is sent after three seconds.
    /// </summary>
    /// <param name="actor">Account of the player who has caused the notice.</param>
    /// <param name="namedAccount">Account whose nickname the client shows in the chat, or 0.</param>
    public static void SendAfterReply(
        long actor,
        Guild guild,
        KQ_GuildCSAction action,
        long target,
        int value,
        long namedAccount = 0
    )
    {
        var notice = CreateNotice(guild, action, target, value, namedAccount);
        guild.Service.Db.AfterCommit(() => Instance.waitingNotices.Add((actor, guild, notice)));
        guild.Service.Clock.After(MaxDelay, () => SendWaiting(waiting => waiting.Notice == notice));
    }

    /// <summary>Sends the notices that have waited for the sender's client.</summary>
    [Receives]
    public static void OnClientReady(RoomMember sender, CS_GUILD_REQ request) =>
        SendWaiting(waiting => waiting.Actor == sender.Account && waiting.Notice.btAction == request.btAction);

    /// <summary>
    /// Sends a player the notices that have waited for them. Clients enter the channel's chat after each login, and the
    /// guild's chat if they have a guild.
    /// </summary>
    [EventListener]
    private static void SendOnEntry(RoomMemberJoined joined)
    {
        var chat = joined.Member.Room.Key.Type;
        if (chat == GROUP_TYPE.CHAT_CHANNEL)
            SendStoredNotices(joined.Member);
        else if (chat == GROUP_TYPE.CHAT_GUILD)
            SendRequestCountTo(joined.Member);
    }

    private static void SendStoredNotices(RoomMember member)
    {
        var storedNotices = member.Service.Db.Query(
            $"DELETE FROM guild_word WHERE account = {member.Account} RETURNING *",
            ReadStoredNotice
        );
        foreach (var notice in storedNotices)
            member.Connection.Send(notice);
    }

    private static void SendRequestCountTo(RoomMember member)
    {
        var guild = Guild.Find(member.Service, member.Room.Key.World, member.Room.Key.Id);
        var notice = guild == null ? null : CreateRequestNotice(guild);
        if (notice is { iValue: > 0 })
            member.Connection.Send(notice);
    }

    /// <summary>Creates the notice that says how many players have asked to join the guild.</summary>
    private static CS_GUILD_ACK CreateRequestNotice(Guild guild)
    {
        int requestCount = guild.Service.Db.QueryScalar<int>(
            $"SELECT count(*) FROM guild_application WHERE guild = {guild.Id} AND NOT invited"
        );
        return CreateNotice(guild, requests, target: 0, value: requestCount, namedAccount: 0);
    }

    /// <summary>Creates a notice. The meaning of its target and value depends on the action.</summary>
    private static CS_GUILD_ACK CreateNotice(
        Guild guild,
        KQ_GuildCSAction action,
        long target,
        int value,
        long namedAccount
    ) =>
        new()
        {
            btAction = (byte)action,
            lTarget = target,
            iValue = value,
            strName = Account.FindById(guild.Service.Db, namedAccount)?.Nickname ?? "",
        };

    private static CS_GUILD_ACK ReadStoredNotice(DatabaseRow row) =>
        new()
        {
            btAction = (byte)row.Int("action"),
            lTarget = row.Long("target"),
            iValue = row.Int("value"),
            strName = row.Text("name"),
        };

    private static void SendWaiting(Predicate<(long Actor, Guild Guild, CS_GUILD_ACK Notice)> isReady)
    {
        var readyNotices = Instance.waitingNotices.FindAll(isReady);
        Instance.waitingNotices.RemoveAll(isReady);
        foreach (var (actor, guild, notice) in readyNotices)
            Deliver(guild, notice, actor);
    }

    /// <summary>
    /// Sends a notice to all members who are in the guild's chat. Players whom the change concerns get it in any case,
    /// also if they are away. A player who leaves the guild is then disconnected from its chat.
    /// </summary>
    private static void Deliver(Guild guild, CS_GUILD_ACK notice, long actor = 0)
    {
        var chatKey = new RoomKey(guild.World, GROUP_TYPE.CHAT_GUILD, Map: 0, guild.Id);
        var chatMembers = guild.Service.RoomServer.Members.Where(member => member.Room.Key == chatKey).ToList();
        foreach (var member in chatMembers)
            member.Connection.Send(notice);

        var action = (KQ_GuildCSAction)notice.btAction;
        if (action is not (join or secede or KickOut or position))
            return;

        // New members are not in the chat yet, and others can have lost the connection.
        List<long> concernedAccounts = [notice.lTarget];
        if (action == position && actor != 0 && actor != notice.lTarget)
            concernedAccounts.Add(actor);
        foreach (long account in concernedAccounts)
        {
            bool hasReceivedNotice = chatMembers.Exists(member => member.Account == account);
            if (!hasReceivedNotice)
                SendOrStore(guild.Service, account, notice);
        }

        if (action is secede or KickOut)
        {
            var formerMember = chatMembers.Find(member => member.Account == notice.lTarget);
            formerMember?.Connection.Close(atOnce: false, forGood: true);
        }
    }

    /// <summary>
    /// Sends a notice about the guild to one player, or stores it in the table guild_word until they play again. For
    /// residents (simulated players), nothing is stored.
    /// </summary>
    private static void SendOrStore(LocalService service, long account, CS_GUILD_ACK notice)
    {
        bool isOnline = Chat.ChannelSessionOf(service, account) != null;
        if (isOnline)
        {
            PersonalNotices.Send(service, account, notice);
            return;
        }

        service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO guild_word (account, action, target, value, name)
            SELECT {account}, {notice.btAction}, {notice.lTarget}, {notice.iValue}, {notice.strName}
            WHERE {account} NOT IN (SELECT account FROM resident)
            """
        );
    }
}
