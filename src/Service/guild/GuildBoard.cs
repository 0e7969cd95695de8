using static Orvane.Game.KQ_GuildNotice;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <summary>
/// The notice board on which the members of a guild write posts. Its replies have no field for an error. If something
/// is not allowed, the reply shows the unchanged page.
/// </summary>
internal static class GuildBoard
{
    /// <summary>
    /// Most pinned posts. This is less than a page, so that each full page ends with a normal post. The client loads
    /// the next page from there.
    /// </summary>
    private const int MaxPinnedPosts = 3;
    private const int MaxPosts = 100;

    [Answers(KQ_API.kq_load_guild_notice_1)]
    public static Reply Load(WebCall call)
    {
        var guild = Guild.FindByMember(call.Service, Account.GetForRead(call).Serial);
        return LoadPage(call, guild, beforeId: call.Int("iLastNo"));
    }

    /// <summary>Writes or deletes a post on the guild's notice board, and returns the newest page.</summary>
    [Answers(KQ_API.kq_save_guild_notice_1)]
    public static Reply Save(WebCall call)
    {
        long account = Account.GetCallerForUpdate(call).Serial;
        var guild = Guild.FindByMember(call.Service, account);
        if (guild != null)
        {
            var action = (KQ_GuildNoticeAction)call.Byte("btAction");
            if (action == KQ_GuildNoticeAction.Entry)
                WritePost(call, guild, account);
            else if (action == KQ_GuildNoticeAction.Remove)
                DeletePost(call, guild, account);
        }

        return LoadPage(call, guild, beforeId: NewestPage);
    }

    /// <summary>
    /// Adds a post to the guild's notice board. If there are too many, the oldest pinned posts become normal ones, and
    /// the oldest normal posts are deleted.
    /// </summary>
    public static void AddPost(Guild guild, long writer, bool isPinned, string title, string body, DateTime at)
    {
        var db = guild.Service.Db;
        db.Execute(
            $"""
            INSERT INTO guild_post (guild, writer, pinned, title, body, at)
            VALUES ({guild.Id}, {writer}, {isPinned}, {title}, {body}, {at})
            """
        );

        // "LIMIT -1 OFFSET n" selects all rows after the first n, which are the newest.
        db.Execute(
            $"""
            UPDATE guild_post SET pinned = 0
            WHERE id IN (SELECT id FROM guild_post WHERE guild = {guild.Id} AND pinned ORDER BY id DESC LIMIT -1 OFFSET {MaxPinnedPosts})
            """
        );
        db.Execute(
            $"""
            DELETE FROM guild_post
            WHERE id IN (SELECT id FROM guild_post WHERE guild = {guild.Id} ORDER BY pinned DESC, id DESC LIMIT -1 OFFSET {MaxPosts})
            """
        );
    }

    /// <summary>
    /// Writes the post that a request describes, if it is valid. Only the owner and the vice owner can pin it.
    /// </summary>
    private static void WritePost(WebCall call, Guild guild, long account)
    {
        bool isPinned = (KQ_GuildNoticeType)call.Byte("btType") == KQ_GuildNoticeType.Notice;
        bool canPin = guild.PositionOf(account) >= Position.subowner;
        if (call.Long("lAccNo") != account || (isPinned && !canPin))
            return;

        string? title = Guilds.CleanText(call.Text("strTitle"), MaxTitleLength);
        string? body = Guilds.CleanText(call.Text("strBody"), MaxBodyLength);
        if (string.IsNullOrEmpty(title) || string.IsNullOrEmpty(body))
            return;

        // If the reply was lost, the player may have sent the same post before. Delete that one. It is newer than the
        // last post that the client knows.
        int newestKnownId = call.Int("iSeqNo");
        call.Db.Execute(
            $"""
            DELETE FROM guild_post
            WHERE (guild, writer, title, body) = ({guild.Id}, {account}, {title}, {body}) AND id > {newestKnownId}
            """
        );
        AddPost(guild, account, isPinned, title, body, call.Now);
        GuildNotices.SendNewPosts(guild, account);
    }

    /// <summary>Deletes a post of the player. The owner of the guild can delete all posts.</summary>
    private static void DeletePost(WebCall call, Guild guild, long account)
    {
        bool isOwner = guild.PositionOf(account) == Position.owner;
        int deletedCount = call.Db.Execute(
            $"""
            DELETE FROM guild_post
            WHERE id = {call.Int("iSeqNo")} AND guild = {guild.Id} AND (writer = {account} OR {isOwner})
            """
        );
        if (deletedCount > 0)
            GuildNotices.SendNewPosts(guild, account);
    }

    /// <summary>
    /// Returns a page of the guild's notice board, with the posts before a certain one. The newest page begins with the
    /// pinned posts, and older pages leave them out.
    /// </summary>
    /// <param name="beforeId">
    /// The last post of the page before, which is never a pinned one, or <see cref="NewestPage"/>.
    /// </param>
    private static Reply LoadPage(WebCall call, Guild? guild, int beforeId)
    {
        if (guild == null)
            return Reply.CreateWithoutResult().AddTable();

        // NewestPage is larger than the id of every post, so all posts are before it. The client reads the columns by
        // the names that they get here.
        bool showsPinned = beforeId == NewestPage;
        var rows = call.Db.QueryRows(
            $"""
            SELECT id AS SeqNo, writer AS AccountNo, nickname AS NickName,
                iif(pinned, {KQ_GuildNoticeType.Notice}, {KQ_GuildNoticeType.Normal}) AS Type,
                title AS Title, body AS Text, max(0, unixepoch({call.Now}) - unixepoch(at)) AS Second
            FROM guild_post JOIN account ON serial = writer
            WHERE guild = {guild.Id} AND id < {beforeId} AND (NOT pinned OR {showsPinned})
            ORDER BY pinned DESC, id DESC LIMIT {PageLength}
            """
        );
        return Reply.CreateWithoutResult().AddTable(rows);
    }
}
