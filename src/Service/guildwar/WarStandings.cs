namespace Orvane.Service;

/// <summary>
/// The points that guilds and their members have won in the war this week, the guilds that hold the territories, and
/// the territories that a guild has chosen as targets.
/// </summary>
public static class WarStandings
{
    /// <summary>Stands for a target territory that the guild has not chosen.</summary>
    public const int NoTarget = 0;

    /// <summary>
    /// Stands for a territory in a member's points from plunders, which count only in the ranking over all territories.
    /// </summary>
    private const int NoTerritory = 0;

    // If two guilds have equal scores, the one that reached the score first ranks higher. A member's points are stored
    // with the guild they were won for, and stay there if the member leaves.
    [Migration("war_standings", After = "guild.worlds")]
    internal const string Tables = """
        CREATE TABLE war_score (
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            territory INTEGER NOT NULL,
            points INTEGER NOT NULL,
            reached TEXT NOT NULL,
            PRIMARY KEY (guild, territory));
        CREATE VIEW war_ranking AS
            SELECT world, territory, guild, war_score.points,
                row_number() OVER order_of_land AS rank, lag(war_score.points, 1, 0) OVER order_of_land AS upper
            FROM war_score JOIN guild ON id = guild
            WINDOW order_of_land AS (PARTITION BY world, territory ORDER BY war_score.points DESC, reached, guild);
        CREATE TABLE war_fighter (
            account INTEGER NOT NULL REFERENCES account,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            territory INTEGER NOT NULL,
            points INTEGER NOT NULL,
            battles INTEGER NOT NULL,
            plunders INTEGER NOT NULL,
            PRIMARY KEY (guild, account, territory));
        CREATE TABLE war_last_week (
            account INTEGER PRIMARY KEY REFERENCES account,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            rank INTEGER NOT NULL,
            points INTEGER NOT NULL,
            battles INTEGER NOT NULL,
            plunders INTEGER NOT NULL);
        CREATE TABLE war_holder (
            world INTEGER NOT NULL,
            territory INTEGER NOT NULL,
            guild INTEGER NOT NULL REFERENCES guild ON DELETE CASCADE,
            points INTEGER NOT NULL,
            PRIMARY KEY (world, territory));
        CREATE TABLE war_target (guild INTEGER PRIMARY KEY REFERENCES guild ON DELETE CASCADE, one INTEGER NOT NULL, two INTEGER NOT NULL);
        CREATE TABLE war_notice (account INTEGER NOT NULL REFERENCES account, territory INTEGER NOT NULL, rank INTEGER NOT NULL)
        """;

    /// <summary>All territories, from the easiest to the hardest.</summary>
    public static IReadOnlyList<KQ_GuildTerritoryMapData> Territories => KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA;

    /// <summary>Returns the guild's two target territories. Each can be <see cref="NoTarget"/>.</summary>
    public static (int First, int Second) TargetsOf(Guild guild) =>
        guild
            .Service.Db.Query($"SELECT * FROM war_target WHERE guild = {guild.Id}", row =>
                (row.Int("one"), row.Int("two"))
            )
            .FirstOrDefault();

    /// <summary>
    /// Returns all territories: first those where the guild has points, best rank first, then the others.
    /// </summary>
    public static List<int> TerritoriesByRank(Guild guild)
    {
        var ranked = guild.Service.Db.QueryColumn<int>(
            $"SELECT territory FROM war_ranking WHERE world = {guild.World} AND guild = {guild.Id} ORDER BY rank, points DESC"
        );
        return [.. ranked.Union(Territories.Select(territory => territory.a_iID))];
    }

    /// <summary>
    /// Gives a guild points that were not won in a territory. They count for the first territory that the guild has
    /// chosen as a target, or if it has none, for the one where it has the most points.
    /// </summary>
    public static void AddPointsToTarget(Guild guild, int points)
    {
        var targets = TargetsOf(guild);
        int territory = targets.First != NoTarget ? targets.First : targets.Second;
        if (territory == NoTarget)
        {
            int? bestTerritory = guild.Service.Db.QueryScalar<int?>(
                $"SELECT territory FROM war_score WHERE guild = {guild.Id} ORDER BY points DESC, territory"
            );
            territory = bestTerritory ?? Territories[0].a_iID;
        }

        AddGuildPoints(guild.Service, guild.Id, territory, points);
    }

    /// <summary>Adds the battle points and the number of plunders that a member has fought for a guild.</summary>
    public static void AddPlunder(LocalService service, int guild, long account, int battlePoints, int plunders) =>
        AddMemberPoints(service.Db, guild, account, NoTerritory, battlePoints, battles: 0, plunders);

    /// <summary>Adds the points that a member has won for a guild in a territory.</summary>
    /// <param name="isOver">
    /// False while the battle goes on: its points count at once, but the battle itself only when it is over.
    /// </param>
    public static void AddBattle(
        LocalService service,
        int guild,
        long account,
        int territory,
        int points,
        bool isOver = true
    )
    {
        AddMemberPoints(service.Db, guild, account, territory, points, battles: isOver ? 1 : 0, plunders: 0);
        AddGuildPoints(service, guild, territory, points);
    }

    /// <summary>
    /// Returns a member's rank within the guild last week, or 0 for a member who won no points for this guild.
    /// </summary>
    public static int LastWeekRankOf(Database db, long account) =>
        db.QueryScalar<int>(
            $"SELECT rank FROM war_last_week JOIN guild_member USING (account, guild) WHERE account = {account}"
        );

    /// <summary>The best members of last week get a bonus when they feed items to their gear.</summary>
    [EventListener]
    private static void AddGrowthBonus(GrowthBonusRequested asked)
    {
        int rank = LastWeekRankOf(asked.Hero.Service.Db, asked.Hero.Account);
        asked.Bonus = asked.Bonus with { Territory = KQ_GuildChartDataMgr.GetBounsReinforceValue(rank) };
    }

    private static void AddGuildPoints(LocalService service, int guild, int territory, int points)
    {
        if (points <= 0)
            return;

        service.Db.Execute(
            $"""
            INSERT INTO war_score (guild, territory, points, reached) VALUES ({guild}, {territory}, {points}, {service.Now})
            ON CONFLICT DO UPDATE SET points = points + excluded.points, reached = excluded.reached
            """
        );
    }

    private static void AddMemberPoints(
        Database db,
        int guild,
        long account,
        int territory,
        int points,
        int battles,
        int plunders
    ) =>
        db.Execute(
            $"""
            INSERT INTO war_fighter (account, guild, territory, points, battles, plunders)
            VALUES ({account}, {guild}, {territory}, {points}, {battles}, {plunders})
            ON CONFLICT DO UPDATE
            SET points = points + excluded.points, battles = battles + excluded.battles, plunders = plunders + excluded.plunders
            """
        );
}
