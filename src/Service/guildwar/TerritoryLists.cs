namespace Orvane.Service;

/// <summary>What a player may read of the territory war, and the targets that an owner sets in it.</summary>
internal static class TerritoryLists
{
    private const int Choose = -1;

    /// <summary>The window of the trials asks this of every player. A territory that is not named would keep its old standing.</summary>
    [Answers(KQ_API.kq_guild_load_territoryinfo)]
    public static Reply Load(WebCall call)
    {
        var guild = Guild.Of(call.Service, Account.Of(call).Serial);
        var own = call.Db.Query(
                $"SELECT * FROM war_ranking WHERE world = {call.World} AND guild = {guild?.Id}",
                row => (Land: row.Int("territory"), Points: row.Int("points"), Rank: row.Int("rank"), Upper: row.Int("upper")))
            .ToDictionary(standing => standing.Land);
        return Reply.Bare()
            .Table(call.Db.Rows($"""
                SELECT territory AS Territory, guild AS GuildNo, name AS GuildName, symbol AS GuildSymbol, war_holder.points AS Point
                FROM war_holder JOIN guild ON id = guild WHERE war_holder.world = {call.World}
                """))
            .Table(WarStandings.Lands.Select(land => (land.a_iID, Own: own.GetValueOrDefault(land.a_iID))).Select(one => new Row
            {
                ["Territory"] = one.a_iID, ["Point"] = one.Own.Points, ["Rank"] = one.Own.Rank, ["UpperPoint"] = one.Own.Upper,
            }))
            .Table(UntilReward(call))
            .Table(WarStandings.Lands.Select(land => new Row { ["Territory"] = land.a_iID, ["Enable"] = 1 }));
    }

    [Answers(KQ_API.kq_guild_load_territoryrank)]
    public static Reply LoadRanking(WebCall call)
    {
        var (guild, land, page) = (Guild.Of(call.Service, Account.Of(call).Serial), call.Byte("btTerritory"), call.Int("iPage"));
        long skipped = page == KQ_GuildTerritoryRankingDATA.Neighbours ? AboveNeighbours() : RankPage.Offset(call);
        return Reply.Bare()
            .Table(new Row { ["Page"] = Math.Max(0, page) })
            .Table(call.Db.Rows($"""
                SELECT guild AS "Guild No", symbol AS Symbol, honour AS Honor, name AS Name, rank AS Rank, war_ranking.points AS Point
                FROM war_ranking JOIN guild ON id = guild
                WHERE war_ranking.world = {call.World} AND territory = {land} AND rank > {skipped} ORDER BY rank LIMIT {RankPage.Length}
                """))
            .Table(UntilReward(call));

        // The own guild stands near the top, where it is seen at once. One without points stands below the last.
        int AboveNeighbours() => call.Db.Scalar<int>($"""
            SELECT coalesce(max(iif(guild = {guild?.Id}, rank, NULL)), count(*) + 1) - 4 FROM war_ranking
            WHERE world = {call.World} AND territory = {land}
            """);
    }

    [Answers(KQ_API.kq_guild_load_terrimemberrank)]
    public static Reply LoadMembers(WebCall call)
    {
        var (guild, land) = (Guild.Find(call.Service, Account.OfCaller(call).World, call.Int("iGuildNo")), call.Byte("btTerritory"));
        FormattableString lastWeek = $"""
            SELECT *, guild_member.honour AS merit FROM war_last_week JOIN guild_member USING (account, guild)
            JOIN account ON serial = account WHERE guild = {guild?.Id} ORDER BY rank
            """;
        FormattableString thisWeek = $"""
            SELECT account, nickname, position, guild_member.honour AS merit,
                sum(points) AS points, sum(battles) AS battles, sum(plunders) AS plunders,
                iif(sum(points) > 0, row_number() OVER (ORDER BY sum(points) DESC, sum(battles + plunders), account), 0) AS rank
            FROM war_fighter JOIN guild_member USING (account, guild) JOIN account ON serial = account
            WHERE guild = {guild?.Id} AND {land} IN (territory, {KQ_GuildTerriRankMemberData.ThisWeek})
            GROUP BY account ORDER BY rank = 0, rank, account
            """;
        return Reply.Bare().Table(call.Db.Query(land == KQ_GuildTerriRankMemberData.LastWeek ? lastWeek : thisWeek, row => new Row
        {
            ["Rank"] = row.Int("rank"),
            ["AccNo"] = row.Long("account"),
            ["Name"] = row.Text("nickname"),
            ["Game DB"] = call.World,
            ["Point"] = row.Int("points"),
            ["Login Date"] = Presence.SecondsAway(call.Service, row.Long("account")),
            ["Honor"] = row.Int("merit"),
            ["Grade"] = row.Int("position"),
            ["TerriCnt"] = row.Int("battles"),
            ["PlunCnt"] = row.Int("plunders"),
        }));
    }

    [Answers(KQ_API.kq_guild_save_recommandterritory)]
    public static Reply SaveTargets(WebCall call)
    {
        long account = Account.HeldBy(call).Serial;
        var guild = Guild.Of(call.Service, account);
        Refusal.Unless(guild?.Owner == account);
        var (first, second) = (call.Int("btTerri1"), call.Int("btTerri2"));
        var best = WarStandings.BestOf(guild);
        first = first == Choose ? best.Find(land => land != second) : first;
        second = second == Choose ? best.Find(land => land != first) : second;
        Refusal.Unless((first == 0 || (best.Contains(first) && first != second)) && (second == 0 || best.Contains(second)));

        call.Db.Execute($"INSERT OR REPLACE INTO war_target (guild, one, two) VALUES ({guild.Id}, {first}, {second})");
        return new Reply(new Row { ["Terri1"] = first, ["Terri2"] = second });
    }

    private static Row UntilReward(WebCall call) =>
        new() { ["iSecond"] = (int)(Turnovers.StartOfWeek(call.Now).AddDays(7) - call.Now).TotalSeconds };
}
