namespace Orvane.Service;

/// <summary>
/// Answers the calls that show the territory war, and the one by which a guild's owner chooses its target territories.
/// </summary>
internal static class TerritoryLists
{
    private const int NoTarget = WarStandings.NoTarget;

    /// <summary>Sent in place of a target to let the service choose the territory where the guild ranks best.</summary>
    private const int ChooseBestTarget = -1;

    /// <summary>How many guilds are listed above the player's own guild in the list of neighbours.</summary>
    private const int NeighboursAboveOwnGuild = 3;

    /// <summary>
    /// Loads which guild holds each territory, and the standing of the player's guild in all of them. A player without
    /// a guild can see the holders too.
    /// </summary>
    [Answers(KQ_API.kq_guild_load_territoryinfo)]
    public static Reply Load(WebCall call)
    {
        var guild = Guild.FindByMember(call.Service, Account.GetForRead(call).Serial);
        var holderRows = call.Db.QueryRows(
            $"""
            SELECT territory AS Territory, guild AS GuildNo, name AS GuildName, symbol AS GuildSymbol, war_holder.points AS Point
            FROM war_holder JOIN guild ON guild.id = war_holder.guild WHERE war_holder.world = {call.World}
            """
        );
        var openTerritoryRows = WarStandings.Territories.Select(territory => new ReplyRow
        {
            ["Territory"] = territory.a_iID,
            ["Enable"] = 1,
        });
        return Reply
            .CreateWithoutResult()
            .AddTable(holderRows)
            .AddTable(CreateStandingRows(call, guild))
            .AddTable(TimeLeftRow(call))
            .AddTable(openTerritoryRows);
    }

    /// <summary>
    /// Creates a row for each territory with the rank of a guild there. Without a guild, or without points there, the
    /// row has zeros, because the client would keep its old values without a row.
    /// </summary>
    private static IEnumerable<ReplyRow> CreateStandingRows(WebCall call, Guild? guild)
    {
        var standings = call
            .Db.Query($"SELECT * FROM war_ranking WHERE world = {call.World} AND guild = {guild?.Id}", row =>
                (
                    Territory: row.Int("territory"),
                    Points: row.Int("points"),
                    Rank: row.Int("rank"),
                    PointsOfNextBetter: row.Int("upper")
                )
            )
            .ToDictionary(standing => standing.Territory);
        return WarStandings.Territories.Select(territory =>
        {
            // Without points in the territory, this is a tuple of zeros.
            var standing = standings.GetValueOrDefault(territory.a_iID);
            return new ReplyRow
            {
                ["Territory"] = territory.a_iID,
                ["Point"] = standing.Points,
                ["Rank"] = standing.Rank,
                ["UpperPoint"] = standing.PointsOfNextBetter,
            };
        });
    }

    /// <summary>
    /// Loads one page of a territory's ranking, or the guilds ranked around the player's own. If the player's guild has
    /// no rank, or there is no guild, these are the last ones of the ranking.
    /// </summary>
    [Answers(KQ_API.kq_guild_load_territoryrank)]
    public static Reply LoadRanking(WebCall call)
    {
        var guild = Guild.FindByMember(call.Service, Account.GetForRead(call).Serial);
        byte territory = call.Byte("btTerritory");

        // The first page is 0. A negative number asks for the neighbours of the player's guild. They have only one
        // page, which is 0 in the reply.
        int page = call.Int("iPage");
        bool showsNeighbours = page == KQ_GuildTerritoryRankingDATA.Neighbours;
        long firstRank = showsNeighbours
            ? RankOf(call, guild, territory) - NeighboursAboveOwnGuild
            : 1 + RankPage.Offset(call);
        var rankingRows = call.Db.QueryRows(
            $"""
            SELECT guild AS "Guild No", symbol AS Symbol, honour AS Honor, name AS Name, rank AS Rank, war_ranking.points AS Point
            FROM war_ranking JOIN guild ON guild.id = war_ranking.guild
            WHERE war_ranking.world = {call.World} AND territory = {territory} AND rank >= {firstRank}
            ORDER BY rank LIMIT {RankPage.Length}
            """
        );
        return Reply
            .CreateWithoutResult()
            .AddTable(new ReplyRow { ["Page"] = Math.Max(0, page) })
            .AddTable(rankingRows)
            .AddTable(TimeLeftRow(call));
    }

    /// <summary>
    /// Returns the rank of a guild in a territory. A guild without points ranks below the last one in the list.
    /// </summary>
    private static int RankOf(WebCall call, Guild? guild, byte territory) =>
        call.Db.QueryScalar<int>(
            $"""
            SELECT coalesce(max(iif(guild = {guild?.Id}, rank, NULL)), count(*) + 1) FROM war_ranking
            WHERE world = {call.World} AND territory = {territory}
            """
        );

    /// <summary>
    /// Ranks the members of a guild by the points that they have won for it: in one territory or in all of them this
    /// week, or in all of them last week. "Login Date" is how many seconds ago they were online.
    /// </summary>
    [Answers(KQ_API.kq_guild_load_terrimemberrank)]
    public static Reply LoadMembers(WebCall call)
    {
        var guild = Guild.Find(call.Service, Account.GetCaller(call).World, call.Int("iGuildNo"));
        byte territory = call.Byte("btTerritory");
        var ranking =
            territory == KQ_GuildTerriRankMemberData.LastWeek
                ? RankMembersOfLastWeek(guild)
                : RankMembersOfThisWeek(guild, territory);
        var members = call.Db.Query(ranking, row => new ReplyRow
        {
            ["Rank"] = row.Int("rank"),
            ["AccNo"] = row.Long("account"),
            ["Name"] = row.Text("nickname"),
            ["Game DB"] = call.World,
            ["Point"] = row.Int("points"),
            ["Login Date"] = Presence.SecondsSinceOnline(call.Service, row.Long("account")),
            ["Honor"] = row.Int("member_honour"),
            ["Grade"] = row.Int("position"),
            ["TerriCnt"] = row.Int("battles"),
            ["PlunCnt"] = row.Int("plunders"),
        });
        return Reply.CreateWithoutResult().AddTable(members);
    }

    private static FormattableString RankMembersOfLastWeek(Guild? guild) =>
        $"""
            SELECT *, guild_member.honour AS member_honour FROM war_last_week JOIN guild_member USING (account, guild)
            JOIN account ON serial = account WHERE guild = {guild?.Id} ORDER BY rank
            """;

    /// <summary>
    /// Returns the query for this week's ranking. Of two members with equal points, the one with fewer fights is
    /// better. Members without points have the rank 0 and come last.
    /// </summary>
    /// <param name="territory">A territory, or the value that stands for all of them.</param>
    private static FormattableString RankMembersOfThisWeek(Guild? guild, byte territory) =>
        $"""
            SELECT account, nickname, position, guild_member.honour AS member_honour,
                sum(points) AS points, sum(battles) AS battles, sum(plunders) AS plunders,
                iif(sum(points) > 0, row_number() OVER (ORDER BY sum(points) DESC, sum(battles + plunders), account), 0) AS rank
            FROM war_fighter JOIN guild_member USING (account, guild) JOIN account ON serial = account
            WHERE guild = {guild?.Id} AND {territory} IN (territory, {KQ_GuildTerriRankMemberData.ThisWeek})
            GROUP BY account ORDER BY rank = 0, rank, account
            """;

    /// <summary>
    /// Saves the two territories that the guild wants to win most. Only its owner can choose them. The client can also
    /// leave a choice to the service.
    /// </summary>
    [Answers(KQ_API.kq_guild_save_recommandterritory)]
    public static Reply SaveTargets(WebCall call)
    {
        long account = Account.GetForUpdate(call).Serial;
        var guild = Guild.FindByMember(call.Service, account);
        Refusal.ThrowUnless(guild != null && guild.Owner == account);

        int first = call.Int("btTerri1");
        int second = call.Int("btTerri2");
        var territoriesByRank = WarStandings.TerritoriesByRank(guild);
        if (first == ChooseBestTarget)
            first = territoriesByRank.Find(territory => territory != second);
        if (second == ChooseBestTarget)
            second = territoriesByRank.Find(territory => territory != first);

        bool isSameTwice = first != NoTarget && first == second;
        Refusal.ThrowUnless(IsValidTarget(first) && IsValidTarget(second) && !isSameTwice);
        call.Db.Execute($"INSERT OR REPLACE INTO war_target (guild, one, two) VALUES ({guild.Id}, {first}, {second})");
        return new Reply(new ReplyRow { ["Terri1"] = first, ["Terri2"] = second });

        bool IsValidTarget(int territory) => territory == NoTarget || territoriesByRank.Contains(territory);
    }

    /// <summary>The seconds until the week ends and the rewards are sent.</summary>
    private static ReplyRow TimeLeftRow(WebCall call)
    {
        var endOfWeek = ResetSchedule.StartOfWeek(call.Now).AddDays(7);
        return new() { ["iSecond"] = (int)(endOfWeek - call.Now).TotalSeconds };
    }
}
