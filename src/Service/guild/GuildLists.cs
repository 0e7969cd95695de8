using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>What a player may read of the guilds of his world.</summary>
internal static class GuildLists
{
    private const int MostRecommended = 20;
    private const int Requesters = 1;

    /// <summary>
    /// The membership row comes also without a guild: the client would otherwise keep the one it had.
    /// </summary>
    [Answers(KQ_API.kq_guild_load)]
    public static Reply Load(WebCall call)
    {
        long account = Account.GetForRead(call).Serial;
        var guild = Guild.FindByMember(call.Service, account);
        RoomPass.SetGuild(call.Db, account, guild?.Id ?? 0);
        var membership = new ReplyRow
        {
            ["GuildNo"] = guild?.Id ?? 0,
            ["My Grade"] = guild?.PositionOf(account) ?? KQ_GuildMemberPositionType.member,
            ["My DeletedSecond"] = Guilds.SecondsWaited(call.Service, account),
            ["MyPlunderPoint"] = PlunderFighters.PlunderPointsOf(call.Db, account),
            ["WeeklyRank"] = WarStandings.LastWeekRankOf(call.Db, account),
            ["BattlePoint"] = call.Db.QueryScalar<int>(
                $"SELECT battle_points FROM plunder_fighter WHERE account = {account}"
            ),
        };
        var own = Listed(call, $"SELECT * FROM guild_listing WHERE id = {guild?.Id}");
        foreach (var row in own)
        {
            var standing = Leagues.StandingOf(guild)!;
            (row["SkillPoint"], row["PlunderRank"], row["GuildPlunderPoint"]) = (
                guild!.Points,
                standing.ShownRank,
                standing.Points
            );
            (row["Terri1"], row["Terri2"]) = WarStandings.TargetsOf(guild);
        }

        return Reply.CreateWithoutResult().AddTable(membership).AddTable(own).AddTable(SkillsOf(guild));
    }

    /// <summary>The guilds that he can enter most easily come first.</summary>
    [Answers(KQ_API.kq_guild_recommend, IsIdempotent = true)]
    public static Reply Recommend(WebCall call)
    {
        var player = Account.GetForRead(call);
        ResidentGuilds.Greet(call.Service, player);
        int level = Hero.FindCurrent(call.Service, player.Serial)?.Level ?? 1;
        int met = m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Level]
            .Count(row => ((KQ_GuildRecruitLevelData)row).a_iLevel <= level);
        return Reply
            .CreateWithoutResult()
            .AddTable(Applications(call, player.Serial, invited: true))
            .AddTable(
                Listed(
                    call,
                    $"""
                    SELECT * FROM guild_listing
                    WHERE world = {call.World} AND size < {Basic(KQ_GuildBasicType.MaxinumMember)}
                        AND id NOT IN (SELECT guild FROM guild_application WHERE account = {player.Serial})
                    ORDER BY recruit_level >= {met} OR recruit_type = {KQ_GuildRecruitType.invite}, recruit_type, honour DESC, id
                    LIMIT {MostRecommended}
                    """
                )
            )
            .AddTable();
    }

    [Answers(KQ_API.kq_guild_search)]
    public static Reply Search(WebCall call)
    {
        var found = Guild.FindByName(call.Service, Account.GetCaller(call).World, call.Text("strName").Trim());
        return Reply
            .CreateWithoutResult()
            .AddTable(Listed(call, $"SELECT * FROM guild_listing WHERE id = {found?.Id}"));
    }

    [Answers(KQ_API.kq_guild_load_invite)]
    public static Reply LoadOwnRequests(WebCall call) =>
        Reply.CreateWithoutResult().AddTable(Applications(call, Account.GetForRead(call).Serial, invited: false));

    [Answers(KQ_API.kq_guild_load_member)]
    public static Reply LoadMembers(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                call.Db.Query(
                    $"""
                    SELECT guild_member.*, nickname FROM guild_member JOIN account ON serial = account
                    WHERE guild = {Asked(call)?.Id} ORDER BY position DESC, honour DESC, joined, account
                    """,
                    row => new ReplyRow
                    {
                        ["Member ID"] = row.Long("account"),
                        ["Name"] = row.Text("nickname"),
                        ["Grade"] = row.Int("position"),
                        ["Honor"] = row.Int("honour"),
                        ["Game DB"] = call.World,
                        ["Login Date"] = Presence.SecondsSinceOnline(call.Service, row.Long("account")),
                        ["Join Date"] = (int)(call.Now - row.Date("joined")).TotalSeconds,
                    }
                )
            );

    [Answers(KQ_API.kq_guild_load_charinfo)]
    public static Reply LoadHeroes(WebCall call) =>
        FriendLists.HeroesOf(
            call,
            "Member ID",
            call.Byte("btType") == Requesters
                ? RequestersOf(call)
                : call.Db.QueryColumn<long>($"SELECT account FROM guild_member WHERE guild = {Asked(call)?.Id}")
        );

    [Answers(KQ_API.kq_guild_load_skill)]
    public static Reply LoadSkills(WebCall call) => Reply.CreateWithoutResult().AddTable(SkillsOf(Asked(call)));

    [Answers(KQ_API.kq_guild_load_userinfo)]
    public static Reply LoadDetail(WebCall call) => FriendLists.ProfileOf(call, call.Long("lAccNo"));

    [Answers(KQ_API.kq_guild_load_ask)]
    public static Reply LoadRequesters(WebCall call) => Players(call, RequestersOf(call));

    [Answers(KQ_API.kq_guild_load_invite_friend)]
    public static Reply LoadFriends(WebCall call) => Players(call, InvitableFriends(call));

    [Answers(KQ_API.kq_guild_load_invite_friendinfo)]
    public static Reply LoadFriendsHeroes(WebCall call) =>
        FriendLists.HeroesOf(call, "Friend No", InvitableFriends(call));

    /// <summary>
    /// The ranking is always up to date; a game that keeps it open is told to look again on the hour.
    /// </summary>
    [Answers(KQ_API.kq_guild_load_rank)]
    public static Reply LoadRanking(WebCall call)
    {
        long account = Account.GetForRead(call).Serial,
            first = RankPage.Offset(call);
        var page = Listed(
            call,
            $"""
            SELECT * FROM guild_listing WHERE world = {call.World}
            ORDER BY honour DESC, id LIMIT {KQ_GuildRankingDATA.PageLength} OFFSET {first}
            """
        );
        foreach (var (place, row) in page.Index())
            row["Rank"] = first + place + 1;

        var own = Guild.FindByMember(call.Service, account);
        return Reply
            .CreateWithoutResult()
            .AddTable(page)
            .AddTable(
                new ReplyRow
                {
                    ["Guild Rank"] =
                        own == null
                            ? 0
                            : call.Db.QueryScalar<int>(
                                $"""
                                SELECT count(*) FROM guild
                                WHERE world = {call.World} AND (honour > {own.Honour} OR honour = {own.Honour} AND id <= {own.Id})
                                """
                            ),
                    ["Guild Honor"] = own?.Honour ?? 0,
                    ["My Honor"] = call.Db.QueryScalar<int>(
                        $"SELECT honour FROM guild_member WHERE account = {account}"
                    ),
                    ["iSecond"] = RankPage.SecondsToHour(call.Now),
                    ["Member Count"] = own?.Size ?? 0,
                }
            );
    }

    private static Guild? Asked(WebCall call) =>
        Guild.Find(call.Service, Account.GetCaller(call).World, call.Int("iGuildNo"));

    private static List<long> RequestersOf(WebCall call) =>
        Asked(call) is { } guild && guild.PositionOf(Account.GetCaller(call).Serial) != null
            ? call.Db.QueryColumn<long>(
                $"SELECT account FROM guild_application WHERE guild = {guild.Id} AND NOT invited ORDER BY at"
            )
            : [];

    private static List<long> InvitableFriends(WebCall call)
    {
        long own = Account.GetForRead(call).Serial;
        return Guild.FindByMember(call.Service, own) is not { } guild
            ? []
            : call.Db.QueryColumn<long>(
                $"""
                SELECT other FROM friend WHERE account = {own} AND other NOT IN (SELECT account FROM guild_member)
                    AND other NOT IN (SELECT account FROM guild_application WHERE guild = {guild.Id} AND invited)
                """
            );
    }

    private static Reply Players(WebCall call, List<long> accounts) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                accounts.Select(account => new ReplyRow
                {
                    ["User ID"] = account,
                    ["User Name"] = Account.FindById(call.Db, account)?.Nickname ?? "",
                    ["Game DB"] = call.World,
                    ["Login Date"] = Presence.SecondsSinceOnline(call.Service, account),
                })
            );

    private static IEnumerable<ReplyRow> SkillsOf(Guild? guild) =>
        guild == null
            ? []
            : m_dicGuildSkillDATA
                .Keys.Order()
                .Select(kind => new ReplyRow
                {
                    ["SkillID"] = kind,
                    ["Level"] = guild.LevelOf(kind),
                    ["GuildID"] = guild.Id,
                });

    private static List<ReplyRow> Applications(WebCall call, long account, bool invited) =>
        Listed(
            call,
            $"""
            SELECT guild_listing.* FROM guild_application JOIN guild_listing ON id = guild
            WHERE account = {account} AND invited = {invited} ORDER BY at DESC
            """
        );

    private static List<ReplyRow> Listed(WebCall call, FormattableString statement) =>
        call.Db.Query(statement, row => new ReplyRow
        {
            ["Guild No"] = row.Int("id"),
            ["Name"] = row.Text("name"),
            ["Symbol"] = row.Int("symbol"),
            ["Honor"] = row.Int("honour"),
            ["Type"] = KQ_GuildType.normal,
            ["Region"] = row.Int("region"),
            ["Recruit Type"] = row.Int("recruit_type"),
            ["Recruit Level"] = row.Int("recruit_level"),
            ["Description"] = row.Text("description"),
            ["Update Time"] = row.Date("changed"),
            ["Create Time"] = row.Date("created"),
            ["Team"] = row.Int("team"),
            ["Demote"] = row.Int("demotion_marks"),
            ["Member Count"] = row.Int("size"),
        });
}
