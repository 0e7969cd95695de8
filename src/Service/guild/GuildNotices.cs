using static Orvane.Game.KQ_GuildCSAction;

namespace Orvane.Service;

/// <summary>
/// Tells the members of a change. The words are always the service's own: a game's request only says that it has read
/// the reply to its call, and so is ready for the notice.
/// </summary>
internal sealed class GuildNotices
{
    // Whom a change concerns may only come back once the service has ended, too.
    [Migration("guild_word", After = "guild")]
    internal const string Words = """
        CREATE TABLE guild_word (
            account INTEGER PRIMARY KEY REFERENCES account, action INTEGER NOT NULL, target INTEGER NOT NULL, value INTEGER NOT NULL,
            name TEXT NOT NULL)
        """;

    private static readonly TimeSpan LongestHold = TimeSpan.FromSeconds(3);

    private readonly List<(long Actor, Guild Guild, CS_GUILD_ACK Notice)> held = [];

    private static GuildNotices Own => Client.State<GuildNotices>();

    /// <param name="named">The account whose nickname the chat line shows.</param>
    public static void Send(Guild guild, KQ_GuildCSAction action, long target, int value, long named = 0) =>
        Deliver(guild, Word(guild, action, target, value, named));

    /// <summary>All members are told, since any of them may be given the right to answer.</summary>
    public static void TellOfRequests(Guild guild) =>
        guild.Service.Db.AfterCommit(() => Deliver(guild, WordRequests(guild)));

    public static void TellOfPosts(Guild guild, long writer) =>
        guild.Service.Db.AfterCommit(() => Send(guild, posts, writer, 0));

    public static void TellOfHonour(Guild guild, int reached, long member, int memberHonour) =>
        guild.Service.Db.AfterCommit(() =>
            Deliver(
                guild,
                new CS_GUILD_ACK
                {
                    btAction = (byte)honour,
                    lTarget = member,
                    iValue = reached,
                    iSecond = memberHonour,
                }
            )
        );

    public static void TellOfInvitation(Guild guild, long player) =>
        guild.Service.Db.AfterCommit(() =>
            PersonalNotices.Send(
                guild.Service,
                player,
                new CS_GUILD_ACK { btAction = (byte)invited, strName = guild.Name }
            )
        );

    /// <summary>
    /// News of the war, worded for each member. It waits for those who are away (<see cref="PersonalNotices"/>).
    /// </summary>
    public static void SendToMembers(
        LocalService service,
        int guild,
        Func<long, CS_MESSAGE> word,
        Func<bool>? matters
    ) =>
        service
            .Db.QueryColumn<long>($"SELECT account FROM guild_member WHERE guild = {guild}")
            .ForEach(account => PersonalNotices.Send(service, account, word(account), matters));

    /// <summary>The same once the actor's game asks for it, or has kept silent for too long.</summary>
    public static void Hold(long actor, Guild guild, KQ_GuildCSAction action, long target, int value, long named = 0)
    {
        var notice = Word(guild, action, target, value, named);
        guild.Service.Db.AfterCommit(() => Own.held.Add((actor, guild, notice)));
        guild.Service.Clock.After(LongestHold, () => Release(one => one.Notice == notice));
    }

    [Receives]
    public static void Ask(RoomMember sender, CS_GUILD_REQ request) =>
        Release(one => one.Actor == sender.Account && one.Notice.btAction == request.btAction);

    [EventListener]
    private static void Greet(RoomMemberJoined joined)
    {
        var (service, key) = (joined.Member.Service, joined.Member.Room.Key);
        if (key.Type == GROUP_TYPE.CHAT_CHANNEL)
        {
            service
                .Db.Query($"DELETE FROM guild_word WHERE account = {joined.Member.Account} RETURNING *", Read)
                .ForEach(joined.Member.Connection.Send);
        }
        if (
            key.Type == GROUP_TYPE.CHAT_GUILD
            && Guild.Find(service, key.World, key.Id) is { } guild
            && WordRequests(guild) is { iValue: > 0 } notice
        )
        {
            joined.Member.Connection.Send(notice);
        }
    }

    private static CS_GUILD_ACK WordRequests(Guild guild) =>
        Word(
            guild,
            requests,
            0,
            named: 0,
            value: guild.Service.Db.QueryScalar<int>(
                $"SELECT count(*) FROM guild_application WHERE guild = {guild.Id} AND NOT invited"
            )
        );

    private static CS_GUILD_ACK Word(Guild guild, KQ_GuildCSAction action, long target, int value, long named) =>
        new()
        {
            btAction = (byte)action,
            lTarget = target,
            iValue = value,
            strName = Account.FindById(guild.Service.Db, named)?.Nickname ?? "",
        };

    private static CS_GUILD_ACK Read(DatabaseRow row) =>
        new()
        {
            btAction = (byte)row.Int("action"),
            lTarget = row.Long("target"),
            iValue = row.Int("value"),
            strName = row.Text("name"),
        };

    private static void Release(Predicate<(long Actor, Guild Guild, CS_GUILD_ACK Notice)> isDue)
    {
        var due = Own.held.FindAll(isDue);
        Own.held.RemoveAll(isDue);
        due.ForEach(one => Deliver(one.Guild, one.Notice, one.Actor));
    }

    private static void Deliver(Guild guild, CS_GUILD_ACK notice, long actor = 0)
    {
        var key = new RoomKey(guild.World, GROUP_TYPE.CHAT_GUILD, 0, guild.Id);
        var sessions = guild.Service.RoomServer.Members.Where(member => member.Room.Key == key).ToList();
        sessions.ForEach(session => session.Connection.Send(notice));
        if ((KQ_GuildCSAction)notice.btAction is not ((join or secede or KickOut or position) and var action))
            return;

        // A newcomer has no guild session yet, and anybody may have lost his. His game must still learn what concerns
        // himself.
        long[] concerned = action == position && actor != 0 ? [notice.lTarget, actor] : [notice.lTarget];
        foreach (long account in concerned.Except(sessions.Select(session => session.Account)))
        {
            if (Chat.ChannelSessionOf(guild.Service, account) != null)
            {
                PersonalNotices.Send(guild.Service, account, notice);
            }
            else
            {
                guild.Service.Db.Execute(
                    $"""
                    INSERT OR REPLACE INTO guild_word (account, action, target, value, name)
                    SELECT {account}, {action}, {notice.lTarget}, {notice.iValue}, {notice.strName}
                    WHERE {account} NOT IN (SELECT account FROM resident)
                    """
                );
            }
        }

        if (action is secede or KickOut)
            sessions.Find(session => session.Account == notice.lTarget)?.Connection.Close(atOnce: false, forGood: true);
    }
}
