using static Orvane.Game.KQ_GuildChartDataMgr;

namespace Orvane.Service;

/// <summary>
/// Ends a week of the territory war: rewards the members of the best guilds, gives each territory to its best guild,
/// and resets all points.
/// </summary>
internal static class TerritoryWeek
{
    /// <summary>
    /// Stands for a territory in a notice that brings no reward, but only tells the client that the week is over.
    /// </summary>
    private const int NoReward = 0;

    /// <summary>
    /// Begins a new week of the war for the territories of a world. Saves how the members of each guild have ranked in
    /// the past week, and deletes all points that guilds and members have won.
    /// </summary>
    public static void StartNewWeek(Database db, int world)
    {
        db.Execute($"DELETE FROM war_last_week WHERE guild IN (SELECT id FROM guild WHERE world = {world})");

        // The join leaves out players who have left the guild since their battles. Of members with equal points, the
        // one with fewer battles ranks higher.
        db.Execute(
            $"""
            INSERT INTO war_last_week (account, guild, rank, points, battles, plunders)
            SELECT account, guild,
                row_number() OVER (PARTITION BY guild ORDER BY sum(points) DESC, sum(battles + plunders), account),
                sum(points), sum(battles), sum(plunders)
            FROM war_fighter JOIN guild_member USING (account, guild)
            WHERE guild IN (SELECT id FROM guild WHERE world = {world})
            GROUP BY account HAVING sum(points) > 0
            """
        );
        db.Execute($"DELETE FROM war_fighter WHERE guild IN (SELECT id FROM guild WHERE world = {world})");
        db.Execute($"DELETE FROM war_score WHERE guild IN (SELECT id FROM guild WHERE world = {world})");
    }

    [EventListener]
    private static void EndWeek(WeeklyReset reset)
    {
        var service = reset.Service;
        CreateEmptyNotices(service.Db);
        RewardMembers(service);
        ChangeHolders(service.Db);
        for (int world = 1; world <= LocalService.WorldCount; world++)
            StartNewWeek(service.Db, world);

        foreach (var member in service.RoomServer.Members.ToList())
            SendNotice(member);
    }

    [EventListener]
    private static void SendMissedNotice(RoomMemberJoined joined) => SendNotice(joined.Member);

    /// <summary>
    /// Creates a notice without a reward for every guild member. Even players who get nothing must learn that the week
    /// is over, because their bonus from last week's ranking has changed.
    /// </summary>
    private static void CreateEmptyNotices(Database db)
    {
        // Notices of earlier weeks that were never delivered are outdated. Their rewards were sent by mail and are not
        // lost.
        db.Execute($"DELETE FROM war_notice");
        db.Execute(
            $"""
            INSERT INTO war_notice (account, territory, rank)
            SELECT account, {NoReward}, 0 FROM guild_member WHERE account NOT IN (SELECT account FROM resident)
            """
        );
    }

    /// <summary>
    /// Rewards the players in all guilds that rank high enough in a territory. Those that rank lower, but have won
    /// enough points there, get a small reward.
    /// </summary>
    private static void RewardMembers(LocalService service)
    {
        int lastRewardedRank = m_vGuildRewardDATA.Count;
        int rewardedPoints = WarValue(KQ_GuildTerritoryBasicType.UnRankingCutline);
        var rewardedRanks = service.Db.Query(
            $"""
            SELECT * FROM war_ranking WHERE rank <= {lastRewardedRank} OR points >= {rewardedPoints} ORDER BY territory
            """,
            row =>
                (
                    Guild: row.Int("guild"),
                    Territory: KQ_GuildTerritoryMapData.Find(row.Int("territory")),
                    Rank: row.Int("rank")
                )
        );

        var playersByGuild = LoadPlayersByGuild(service.Db);
        foreach (var (guild, territory, rank) in rewardedRanks)
        {
            // A territory can have been removed from the tables since the points were won.
            if (territory == null)
                continue;

            foreach (long account in playersByGuild[guild])
                RewardMember(new Ledger(service, account, "territory week"), guild, territory, rank);
        }
    }

    /// <summary>
    /// Returns the members of all guilds, except for residents (simulated players), who get no rewards.
    /// </summary>
    private static ILookup<int, long> LoadPlayersByGuild(Database db) =>
        db.Query($"SELECT guild, account FROM guild_member WHERE account NOT IN (SELECT account FROM resident)", row =>
                (Guild: row.Int("guild"), Account: row.Long("account"))
            )
            .ToLookup(member => member.Guild, member => member.Account);

    /// <summary>
    /// Sends a member fame for the guild's rank in a territory. The members of the best guild also get gold. Also
    /// stores a notice, which <see cref="SendNotice"/> sends when all members have been rewarded, or at the next login.
    /// </summary>
    private static void RewardMember(Ledger ledger, int guild, KQ_GuildTerritoryMapData territory, int rank)
    {
        int fame = KQ_GuildTerritoryRewardData.FameOf(rank);
        if (fame < 1)
            return;

        // Clients put the rank into the text of the mail.
        ledger.SendMail(new Mail("text_key_mail_territory_fame", KQ_ResourceType.fame, fame) { Title = $"{rank}" });
        ledger.Service.Db.Execute(
            $"INSERT INTO war_notice (account, territory, rank) VALUES ({ledger.Account}, {territory.a_iID}, {rank})"
        );
        if (rank == 1)
            SendGold(ledger, guild, territory);
    }

    /// <summary>
    /// Sends a member gold for the points that they have won in a territory. The member with the most points gets the
    /// maximum, and the others less, but at least the minimum. Members without points there get no gold.
    /// </summary>
    private static void SendGold(Ledger ledger, int guild, KQ_GuildTerritoryMapData territory)
    {
        var db = ledger.Service.Db;
        int ownPoints = db.QueryScalar<int>(
            $"SELECT points FROM war_fighter WHERE guild = {guild} AND territory = {territory.a_iID} AND account = {ledger.Account}"
        );
        if (ownPoints <= 0)
            return;

        int bestPoints = db.QueryScalar<int>(
            $"SELECT max(points) FROM war_fighter WHERE guild = {guild} AND territory = {territory.a_iID}"
        );
        double shareOfBest = (double)ownPoints / bestPoints;

        long gold = (long)double.Lerp(territory.a_iGoldMin, territory.a_iGoldMax, shareOfBest);
        ledger.SendMail(new Mail("text_key_mail_territory_gold", KQ_ResourceType.gold, gold));
    }

    /// <summary>Gives each territory to the guild with the most points there.</summary>
    private static void ChangeHolders(Database db)
    {
        db.Execute($"DELETE FROM war_holder");
        db.Execute(
            $"""
            INSERT INTO war_holder (world, territory, guild, points)
            SELECT world, territory, guild, points FROM war_ranking WHERE rank = 1
            """
        );
    }

    /// <summary>
    /// Tells a player once that a week of the war has ended, and for which territories they were rewarded, if any.
    /// </summary>
    private static void SendNotice(RoomMember member)
    {
        // Players are in several rooms at once, and this method is called for each. One of them is always a channel
        // chat, so it is enough to do the work there.
        if (member.Room.Key.Type != GROUP_TYPE.CHAT_CHANNEL)
            return;

        var notices = member.Service.Db.Query(
            $"DELETE FROM war_notice WHERE account = {member.Account} RETURNING *",
            row => (Territory: row.Int("territory"), Rank: row.Int("rank"))
        );
        if (notices.Count == 0)
            return;

        // A notice without a reward only tells the player that the week has ended.
        var rewards = notices.FindAll(notice => notice.Territory != NoReward);
        rewards.Sort();
        member.Connection.Send(
            new CS_TERRITORYREWARD_ACK
            {
                lstTerritory = rewards.ConvertAll(reward => (byte)reward.Territory),
                lstRank = rewards.ConvertAll(reward => reward.Rank),
            }
        );
    }
}
