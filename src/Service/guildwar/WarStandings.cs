namespace Orvane.Service;

/// <summary>The week's points of guilds and members, who holds the territories, and at which a guild aims.</summary>
public static class WarStandings
{
    /// <summary>What a member wins by plunder belongs to no territory, and counts only in the ranking over all of them.</summary>
    private const int NoTerritory = 0;

    // Of two equal scores the one that was reached first ranks higher. What a member has won stays with the guild that he won it for.
    [SchemaStep("war_standings", After = "guild.worlds")]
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

    public static IReadOnlyList<KQ_GuildTerritoryMapData> Lands => KQ_GuildChartDataMgr.m_vGuildTerritoryMapDATA;

    /// <summary>0 stands for an empty place.</summary>
    public static (int First, int Second) TargetsOf(Guild guild) =>
        guild.Service.Db.Query($"SELECT * FROM war_target WHERE guild = {guild.Id}", row => (row.Int("one"), row.Int("two")))
            .FirstOrDefault();

    /// <summary>All territories, from that on which the guild ranks best to those on which it has no points.</summary>
    public static List<int> BestOf(Guild guild) =>
    [
        .. guild.Service.Db.Column<int>(
                $"SELECT territory FROM war_ranking WHERE world = {guild.World} AND guild = {guild.Id} ORDER BY rank, points DESC")
            .Union(Lands.Select(land => land.a_iID)),
    ];

    /// <summary>Gives points that no battle has won to the guild's first target; without one, to the territory where it has most.</summary>
    public static void Credit(Guild guild, int points)
    {
        var (db, (first, second)) = (guild.Service.Db, TargetsOf(guild));
        int? Richest() => db.Scalar<int?>($"SELECT territory FROM war_score WHERE guild = {guild.Id} ORDER BY points DESC, territory");
        Score(guild.Service, guild.Id, first != 0 ? first : second != 0 ? second : Richest() ?? Lands[0].a_iID, points);
    }

    public static void CountPlunder(LocalService service, int guild, long account, int battlePoints, int plunders) =>
        Count(service.Db, guild, account, NoTerritory, battlePoints, battles: 0, plunders);

    public static void CountBattle(LocalService service, int guild, long account, int territory, int points, bool isOver = true)
    {
        Count(service.Db, guild, account, territory, points, battles: isOver ? 1 : 0, plunders: 0);
        Score(service, guild, territory, points);
    }

    /// <summary>His place within his guild; 0 for one who has won nothing, or has won it for another.</summary>
    public static int LastWeeksRank(Database db, long account) =>
        db.Scalar<int>($"SELECT rank FROM war_last_week JOIN guild_member USING (account, guild) WHERE account = {account}");

    [On]
    private static void HelpGrowth(GrowthBonusAsked asked) => asked.Bonus = asked.Bonus with
    {
        Territory = KQ_GuildChartDataMgr.GetBounsReinforceValue(LastWeeksRank(asked.Hero.Service.Db, asked.Hero.Account)),
    };

    private static void Score(LocalService service, int guild, int territory, int points)
    {
        if (points > 0)
        {
            service.Db.Execute($"""
                INSERT INTO war_score (guild, territory, points, reached) VALUES ({guild}, {territory}, {points}, {service.Now})
                ON CONFLICT DO UPDATE SET points = points + excluded.points, reached = excluded.reached
                """);
        }
    }

    private static void Count(Database db, int guild, long account, int territory, int points, int battles, int plunders) => db.Execute($"""
        INSERT INTO war_fighter (account, guild, territory, points, battles, plunders)
        VALUES ({account}, {guild}, {territory}, {points}, {battles}, {plunders})
        ON CONFLICT DO UPDATE
        SET points = points + excluded.points, battles = battles + excluded.battles, plunders = plunders + excluded.plunders
        """);
}
