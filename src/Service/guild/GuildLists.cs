using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>Web calls that load guilds, their members, requests and rankings.</summary>
internal static class GuildLists
{
    private const int MaxRecommendedGuilds = 20;

    /// <summary>Value of "btType" that asks for players who want to join, instead of members.</summary>
    private const int Requesters = 1;

    /// <summary>
    /// Returns the player's own guild with its skills. The row about the membership is also sent without a guild,
    /// because the client would otherwise keep the former guild.
    /// </summary>
    [Answers(KQ_API.kq_guild_load)]
    public static Reply Load(WebCall call)
    {
        long account = Account.GetForRead(call).Serial;
        var guild = Guild.FindByMember(call.Service, account);

        // Clients enter the guild's chat after this call, and the pass says which guild's chat they may enter.
        RoomPass.SetGuild(call.Db, account, guild?.Id ?? 0);
        var membership = new ReplyRow
        {
            ["GuildNo"] = guild?.Id ?? 0,
            ["My Grade"] = guild?.PositionOf(account) ?? KQ_GuildMemberPositionType.member,
            ["My DeletedSecond"] = Guilds.SecondsSinceLeaving(call.Service, account),
            ["MyPlunderPoint"] = PlunderFighters.PlunderPointsOf(call.Db, account),
            ["WeeklyRank"] = WarStandings.LastWeekRankOf(call.Db, account),
            ["BattlePoint"] = call.Db.QueryScalar<int>(
                $"SELECT battle_points FROM plunder_fighter WHERE account = {account}"
            ),
        };
        List<ReplyRow> guildRows = guild == null ? [] : [CreateOwnGuildRow(call, guild)];
        return Reply.CreateWithoutResult().AddTable(membership).AddTable(guildRows).AddTable(CreateSkillRows(guild));
    }

    /// <summary>
    /// Guilds store the level that they require as an index into a list, which is in the order of the levels. Returns
    /// the first index that is too high for a hero, which is the number of levels that the hero has reached.
    /// </summary>
    private static int FindFirstUnmetLevel(int heroLevel) =>
        m_dicRecruitConditionDATA[KQ_GuildRecruitCondition.Recruit_Level]
            .Count(row => ((KQ_GuildRecruitLevelData)row).a_iLevel <= heroLevel);

    /// <summary>
    /// Returns the invitations of a player, and recommends guilds that they could join. Guilds that let them in without
    /// a request come first, and those whose requirements they don't meet come last.
    /// </summary>
    [Answers(KQ_API.kq_guild_recommend, RunsWhenRepeated = true)]
    public static Reply Recommend(WebCall call)
    {
        var player = Account.GetForRead(call);

        // New players find an invitation of a simulated guild here. A repeated request adds no second one.
        ResidentGuilds.InviteNewPlayer(call.Service, player);

        int heroLevel = Hero.FindCurrent(call.Service, player.Serial)?.Level ?? 1;
        int firstUnmetIndex = FindFirstUnmetLevel(heroLevel);

        // The column recruit_level is an index into the list of levels that a guild can require. Those from
        // firstUnmetIndex on are too high for the hero. Guilds of the type "invite" take no requests, and those that
        // let everybody in have the lowest recruit_type.
        var recommendedGuilds = QueryGuilds(
            call,
            $"""
            SELECT *, recruit_level >= {firstUnmetIndex} OR recruit_type = {KQ_GuildRecruitType.invite} AS cannot_join
            FROM guild_listing
            WHERE world = {call.World} AND size < {Basic(KQ_GuildBasicType.MaxinumMember)}
                AND id NOT IN (SELECT guild FROM guild_application WHERE account = {player.Serial})
            ORDER BY cannot_join, recruit_type, honour DESC, id
            LIMIT {MaxRecommendedGuilds}
            """
        );
        var invitingGuilds = QueryGuildsOfApplications(call, player.Serial, areInvitations: true);

        // Clients also read a third table of guilds, which may be empty.
        return Reply.CreateWithoutResult().AddTable(invitingGuilds).AddTable(recommendedGuilds).AddTable();
    }

    [Answers(KQ_API.kq_guild_search)]
    public static Reply Search(WebCall call)
    {
        var guild = Guild.FindByName(call.Service, Account.GetCaller(call).World, call.Text("strName").Trim());
        return Reply
            .CreateWithoutResult()
            .AddTable(QueryGuilds(call, $"SELECT * FROM guild_listing WHERE id = {guild?.Id}"));
    }

    [Answers(KQ_API.kq_guild_load_invite)]
    public static Reply LoadOwnRequests(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(QueryGuildsOfApplications(call, Account.GetForRead(call).Serial, areInvitations: false));

    /// <summary>Returns the members of a guild, those with the highest positions first.</summary>
    [Answers(KQ_API.kq_guild_load_member)]
    public static Reply LoadMembers(WebCall call) =>
        Reply
            .CreateWithoutResult()
            .AddTable(
                call.Db.Query(
                    $"""
                    SELECT guild_member.*, nickname FROM guild_member JOIN account ON serial = account
                    WHERE guild = {FindRequestedGuild(call)?.Id} ORDER BY position DESC, honour DESC, joined, account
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

    /// <summary>Returns the heroes of all members of a guild, or of all players who want to join it.</summary>
    [Answers(KQ_API.kq_guild_load_charinfo)]
    public static Reply LoadHeroes(WebCall call)
    {
        var accounts =
            call.Byte("btType") == Requesters
                ? LoadRequesterAccounts(call)
                : call.Db.QueryColumn<long>(
                    $"SELECT account FROM guild_member WHERE guild = {FindRequestedGuild(call)?.Id}"
                );
        return FriendLists.HeroesOf(call, "Member ID", accounts);
    }

    [Answers(KQ_API.kq_guild_load_skill)]
    public static Reply LoadSkills(WebCall call) =>
        Reply.CreateWithoutResult().AddTable(CreateSkillRows(FindRequestedGuild(call)));

    [Answers(KQ_API.kq_guild_load_userinfo)]
    public static Reply LoadDetail(WebCall call) => FriendLists.ProfileOf(call, call.Long("lAccNo"));

    [Answers(KQ_API.kq_guild_load_ask)]
    public static Reply LoadRequesters(WebCall call) => CreatePlayerReply(call, LoadRequesterAccounts(call));

    [Answers(KQ_API.kq_guild_load_invite_friend)]
    public static Reply LoadFriends(WebCall call) => CreatePlayerReply(call, LoadInvitableFriends(call));

    [Answers(KQ_API.kq_guild_load_invite_friendinfo)]
    public static Reply LoadFriendsHeroes(WebCall call) =>
        FriendLists.HeroesOf(call, "Friend No", LoadInvitableFriends(call));

    /// <summary>
    /// Returns a page of the guilds with the most honour, and the rank of the player's own guild. The ranking is always
    /// up to date, and the client loads it again at the next full hour.
    /// </summary>
    [Answers(KQ_API.kq_guild_load_rank)]
    public static Reply LoadRanking(WebCall call)
    {
        long account = Account.GetForRead(call).Serial;
        long firstIndex = RankPage.Offset(call);
        var page = QueryGuilds(
            call,
            $"""
            SELECT * FROM guild_listing WHERE world = {call.World}
            ORDER BY honour DESC, id LIMIT {KQ_GuildRankingDATA.PageLength} OFFSET {firstIndex}
            """
        );
        foreach (var (index, row) in page.Index())
            row["Rank"] = firstIndex + index + 1;

        var ownGuild = Guild.FindByMember(call.Service, account);
        var ownRow = new ReplyRow
        {
            ["Guild Rank"] = ownGuild == null ? 0 : RankOf(ownGuild),
            ["Guild Honor"] = ownGuild?.Honour ?? 0,
            ["My Honor"] = call.Db.QueryScalar<int>($"SELECT honour FROM guild_member WHERE account = {account}"),
            ["iSecond"] = RankPage.SecondsToNextHour(call.Now),
            ["Member Count"] = ownGuild?.Size ?? 0,
        };
        return Reply.CreateWithoutResult().AddTable(page).AddTable(ownRow);
    }

    /// <summary>Returns the rank of a guild in its world by honour. Of equal guilds, the older one is better.</summary>
    private static int RankOf(Guild guild) =>
        guild.Service.Db.QueryScalar<int>(
            $"""
            SELECT count(*) FROM guild
            WHERE world = {guild.World} AND (honour > {guild.Honour} OR honour = {guild.Honour} AND id <= {guild.Id})
            """
        );

    /// <summary>Returns the guild that a call names, or null if the caller's world has no such guild.</summary>
    private static Guild? FindRequestedGuild(WebCall call) =>
        Guild.Find(call.Service, Account.GetCaller(call).World, call.Int("iGuildNo"));

    /// <summary>
    /// Returns the accounts of all players who want to join a guild, the earliest request first. Only members get them.
    /// </summary>
    private static List<long> LoadRequesterAccounts(WebCall call)
    {
        var guild = FindRequestedGuild(call);
        bool isMember = guild != null && guild.PositionOf(Account.GetCaller(call).Serial) != null;
        return isMember
            ? call.Db.QueryColumn<long>(
                $"SELECT account FROM guild_application WHERE guild = {guild!.Id} AND NOT invited ORDER BY at"
            )
            : [];
    }

    /// <summary>Returns the player's friends who are in no guild and not yet invited to the player's guild.</summary>
    private static List<long> LoadInvitableFriends(WebCall call)
    {
        long account = Account.GetForRead(call).Serial;
        var guild = Guild.FindByMember(call.Service, account);
        if (guild == null)
            return [];

        return call.Db.QueryColumn<long>(
            $"""
            SELECT other FROM friend WHERE account = {account} AND other NOT IN (SELECT account FROM guild_member)
                AND other NOT IN (SELECT account FROM guild_application WHERE guild = {guild.Id} AND invited)
            """
        );
    }

    private static Reply CreatePlayerReply(WebCall call, List<long> accounts)
    {
        var rows = accounts.Select(account => new ReplyRow
        {
            ["User ID"] = account,
            ["User Name"] = Account.FindById(call.Db, account)?.Nickname ?? "",
            ["Game DB"] = call.World,
            ["Login Date"] = Presence.SecondsSinceOnline(call.Service, account),
        });
        return Reply.CreateWithoutResult().AddTable(rows);
    }

    /// <summary>Creates the row of the player's own guild, which also has its standing in the guild war.</summary>
    private static ReplyRow CreateOwnGuildRow(WebCall call, Guild guild)
    {
        var row = QueryGuilds(call, $"SELECT * FROM guild_listing WHERE id = {guild.Id}").Single();
        var standing = Leagues.StandingOf(guild)!;
        var (firstTarget, secondTarget) = WarStandings.TargetsOf(guild);
        row["SkillPoint"] = guild.Points;
        row["PlunderRank"] = standing.ShownRank;
        row["GuildPlunderPoint"] = standing.Points;
        row["Terri1"] = firstTarget;
        row["Terri2"] = secondTarget;
        return row;
    }

    /// <summary>Creates a row with the level of each guild skill. Without a guild, there are none.</summary>
    private static IEnumerable<ReplyRow> CreateSkillRows(Guild? guild)
    {
        if (guild == null)
            return [];

        return m_dicGuildSkillDATA
            .Keys.Order()
            .Select(kind => new ReplyRow
            {
                ["SkillID"] = kind,
                ["Level"] = guild.SkillLevelOf(kind),
                ["GuildID"] = guild.Id,
            });
    }

    /// <summary>
    /// Returns the guilds that have invited a player, or those that the player has asked to join. The latest come
    /// first.
    /// </summary>
    private static List<ReplyRow> QueryGuildsOfApplications(WebCall call, long account, bool areInvitations) =>
        QueryGuilds(
            call,
            $"""
            SELECT guild_listing.* FROM guild_application JOIN guild_listing ON id = guild
            WHERE account = {account} AND invited = {areInvitations} ORDER BY at DESC
            """
        );

    /// <summary>Runs a query on the view "guild_listing", and creates the reply row of each guild.</summary>
    private static List<ReplyRow> QueryGuilds(WebCall call, FormattableString statement) =>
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
