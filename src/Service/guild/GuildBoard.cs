using static Orvane.Game.KQ_GuildNotice;
using Position = Orvane.Game.KQ_GuildMemberPositionType;

namespace Orvane.Service;

/// <summary>
/// A guild's board. Its replies have no place for a result, so what is not allowed just leaves the page as it is.
/// </summary>
internal static class GuildBoard
{
    // Fewer than a page, so that every full page ends in a plain post to page on from.
    private const int MostPinned = 3;
    private const int MostKept = 100;

    [Answers(KQ_API.kq_load_guild_notice_1)]
    public static Reply Load(WebCall call) =>
        Page(call, Guild.FindByMember(call.Service, Account.GetForRead(call).Serial), call.Int("iLastNo"));

    [Answers(KQ_API.kq_save_guild_notice_1)]
    public static Reply Save(WebCall call)
    {
        long own = Account.GetCallerForUpdate(call).Serial;
        var guild = Guild.FindByMember(call.Service, own);
        bool pinned = (KQ_GuildNoticeType)call.Byte("btType") == KQ_GuildNoticeType.Notice;
        switch ((KQ_GuildNoticeAction)call.Byte("btAction"), guild?.PositionOf(own))
        {
            case (KQ_GuildNoticeAction.Remove, { } position):
                int deleted = call.Db.Execute(
                    $"""
                    DELETE FROM guild_post
                    WHERE id = {call.Int("iSeqNo")} AND guild = {guild!.Id} AND (writer = {own} OR {position
                        == Position.owner})
                    """
                );
                if (deleted > 0)
                    GuildNotices.TellOfPosts(guild, own);
                break;
            case (KQ_GuildNoticeAction.Entry, { } position)
                when call.Long("lAccNo") == own && (!pinned || position >= Position.subowner):
                if (
                    Guilds.Lines(call.Text("strTitle"), LongestTitle) is { Length: > 0 } title
                    && Guilds.Lines(call.Text("strBody"), LongestBody) is { Length: > 0 } body
                )
                {
                    // Whoever has had no answer may post again much later, when others have long gone on, and may have
                    // pinned it.
                    call.Db.Execute(
                        $"""
                        DELETE FROM guild_post
                        WHERE (guild, writer, title, body) = ({guild!.Id}, {own}, {title}, {body}) AND id > {call.Int(
                            "iSeqNo"
                        )}
                        """
                    );
                    Post(guild, own, pinned, title, body, call.Now);
                    GuildNotices.TellOfPosts(guild, own);
                }

                break;
        }

        return Page(call, guild, NewestPage);
    }

    public static void Post(Guild guild, long writer, bool pinned, string title, string body, DateTime at)
    {
        var db = guild.Service.Db;
        db.Execute(
            $"""
            INSERT INTO guild_post (guild, writer, pinned, title, body, at) VALUES ({guild.Id}, {writer}, {pinned}, {title}, {body}, {at})
            """
        );
        db.Execute(
            $"""
            UPDATE guild_post SET pinned = 0
            WHERE id IN (SELECT id FROM guild_post WHERE guild = {guild.Id} AND pinned ORDER BY id DESC LIMIT -1 OFFSET {MostPinned})
            """
        );
        db.Execute(
            $"""
            DELETE FROM guild_post
            WHERE id IN (SELECT id FROM guild_post WHERE guild = {guild.Id} ORDER BY pinned DESC, id DESC LIMIT -1 OFFSET {MostKept})
            """
        );
    }

    private static Reply Page(WebCall call, Guild? guild, int below) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                call.Db.QueryRows(
                    $"""
                    SELECT id AS SeqNo, writer AS AccountNo, nickname AS NickName,
                        iif(pinned, {KQ_GuildNoticeType.Notice}, {KQ_GuildNoticeType.Normal}) AS Type,
                        title AS Title, body AS Text, max(0, unixepoch({call.Now}) - unixepoch(at)) AS Second
                    FROM guild_post JOIN account ON serial = writer
                    WHERE guild = {guild?.Id} AND id < {below} AND (NOT pinned OR {below == NewestPage})
                    ORDER BY pinned DESC, id DESC LIMIT {PageLength}
                    """
                )
            );
}
