using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>The end of a week of the territory war: new holders, their gold, everybody's fame, and a fresh start.</summary>
internal static class TerritoryWeek
{
    /// <summary>In place of a territory, in a notice that only says that the week is over.</summary>
    private const int Unpaid = 0;

    /// <summary>Keeps the members' places for the week to come, in which all begin from nothing.</summary>
    public static void BeginAnew(Database db, int world)
    {
        db.Execute($"DELETE FROM war_last_week WHERE guild IN (SELECT id FROM guild WHERE world = {world})");
        db.Execute($"""
            INSERT INTO war_last_week (account, guild, rank, points, battles, plunders)
            SELECT account, guild, row_number() OVER (PARTITION BY guild ORDER BY sum(points) DESC, sum(battles + plunders), account),
                sum(points), sum(battles), sum(plunders)
            FROM war_fighter JOIN guild_member USING (account, guild)
            WHERE guild IN (SELECT id FROM guild WHERE world = {world}) GROUP BY account HAVING sum(points) > 0
            """);
        db.Execute($"DELETE FROM war_fighter WHERE guild IN (SELECT id FROM guild WHERE world = {world})");
        db.Execute($"DELETE FROM war_score WHERE guild IN (SELECT id FROM guild WHERE world = {world})");
    }

    [On]
    private static void Settle(WeekTurned turn)
    {
        var (service, db) = (turn.Service, turn.Service.Db);
        var paid = db.Query(
            $"""
            SELECT * FROM war_ranking
            WHERE rank <= {m_vGuildRewardDATA.Count} OR points >= {WarValue(KQ_GuildTerritoryBasicType.UnRankingCutline)} ORDER BY territory
            """,
            row => (Guild: row.Int("guild"), Land: KQ_GuildTerritoryMapData.Find(row.Int("territory")), Rank: row.Int("rank")));
        var players = db.Query(
                $"SELECT guild, account FROM guild_member WHERE account NOT IN (SELECT account FROM resident)",
                row => (Guild: row.Int("guild"), Account: row.Long("account")))
            .ToLookup(member => member.Guild, member => member.Account);

        // A notice that nobody came for is outdated by this one. Its mail is still there.
        db.Execute($"DELETE FROM war_notice");

        // Even who gets nothing must hear of it, or his game would go on reckoning with his former bonus at the smithy.
        db.Execute($"""
            INSERT INTO war_notice (account, territory, rank)
            SELECT account, {Unpaid}, 0 FROM guild_member WHERE account NOT IN (SELECT account FROM resident)
            """);
        foreach (var (guild, land, rank) in paid.Where(one => one.Land != null))
        {
            foreach (long account in players[guild])
                Pay(new Ledger(service, account, "territory week"), guild, land!, rank);
        }

        db.Execute($"DELETE FROM war_holder");
        db.Execute(
            $"""
            INSERT INTO war_holder (world, territory, guild, points)
            SELECT world, territory, guild, points FROM war_ranking WHERE rank = 1
            """);
        for (int world = 1; world <= LocalService.WorldCount; world++)
            BeginAnew(db, world);

        service.Rooms.Members.ToList().ForEach(Tell);
    }

    [On]
    private static void Greet(MemberJoined joined) => Tell(joined.Member);

    private static void Pay(Ledger ledger, int guild, KQ_GuildTerritoryMapData land, int rank)
    {
        var db = ledger.Service.Db;
        int fame = KQ_GuildTerritoryRewardData.FameOf(rank);
        if (fame < 1)
            return;

        ledger.Send(new Mail("text_key_mail_territory_fame", KQ_ResourceType.fame, fame) { Title = $"{rank}" });
        db.Execute($"INSERT INTO war_notice (account, territory, rank) VALUES ({ledger.Account}, {land.a_iID}, {rank})");
        if (rank != 1)
            return;

        // The guild's best fighter on that territory gets the most, and the others by how near they came to him.
        double share = db.Scalar<double>($"""
            SELECT coalesce(total(iif(account = {ledger.Account}, points, 0)) / max(points), 0.0) FROM war_fighter
            WHERE guild = {guild} AND territory = {land.a_iID}
            """);
        long gold = (long)double.Lerp(land.a_iGoldMin, land.a_iGoldMax, share);
        if (share > 0)
            ledger.Send(new Mail("text_key_mail_territory_gold", KQ_ResourceType.gold, gold));
    }

    private static void Tell(Member member)
    {
        if (member.Group.Key.Type != GROUP_TYPE.CHAT_CHANNEL)
            return;

        var paid = member.Service.Db.Query(
            $"DELETE FROM war_notice WHERE account = {member.Account} RETURNING *",
            row => (Land: row.Int("territory"), Rank: row.Int("rank")));
        if (paid.RemoveAll(one => one.Land == Unpaid) + paid.Count == 0)
            return;

        paid.Sort();
        member.Connection.Send(new CS_TERRITORYREWARD_ACK
        {
            lstTerritory = paid.ConvertAll(one => (byte)one.Land), lstRank = paid.ConvertAll(one => one.Rank),
        });
    }
}
