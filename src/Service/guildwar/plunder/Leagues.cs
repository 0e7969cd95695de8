namespace Orvane.Service;

/// <summary>The standing of a guild in today's plunder.</summary>
/// <param name="Team">
/// The number of the guild's bronze team, or <see cref="Leagues.MasterTeam"/> in the master league.
/// </param>
/// <param name="Side">
/// The side that the guild fights for. All guilds of a bronze team share one side, whose number is int.MaxValue minus
/// the team. A master guild is a side of its own, whose number is the guild's id.
/// </param>
/// <param name="CoresTaken">How many cores the guild has helped to destroy.</param>
/// <param name="CoresLost">How often the core of the guild's side has been destroyed.</param>
/// <param name="DemotionMarks">
/// Counts the evenings that the guild ended as the last one of the master league. Enough of them demote it.
/// </param>
public sealed record PlunderStanding(
    int Guild,
    string Name,
    int Symbol,
    int Honour,
    int Team,
    int Side,
    int Points,
    int CoresTaken,
    int CoresLost,
    int DemotionMarks
)
{
    public int TotalRank { get; internal set; }

    public int LeagueRank { get; internal set; }

    public KQ_GuildLeague League => KQ_Guild.GetLeague(Team);

    /// <summary>The league rank as the client shows it during a plunder: 0 while the guild has no points.</summary>
    public int ShownRank => Points > 0 ? LeagueRank : 0;
}

/// <summary>
/// Assigns the guilds to leagues and teams, and ranks them by their plunder points. The points are kept until the next
/// plunder begins.
/// </summary>
public static class Leagues
{
    /// <summary>The team number of every guild in the master league.</summary>
    public const int MasterTeam = KQ_Guild.m_iBronzeLeagueTeamCount;

    [Migration("plunder.leagues", After = "guild.worlds")]
    internal const string Tables = """
        ALTER TABLE guild ADD COLUMN team INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN side INTEGER AS (iif(team < 100, 2147483647 - team, id));
        ALTER TABLE guild ADD COLUMN demotion_marks INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN plunder_points INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN cores_taken INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN cores_lost INTEGER NOT NULL DEFAULT 0
        """;

    private const int BronzeTeamCount = 3;
    private const int InitialMasterGuilds = 4;
    private const int MarksToDemote = 3;

    /// <summary>
    /// Returns the standings of all guilds of a world in the plunder, their daily battle, best first. Of guilds with
    /// equal points, those in the master league are better.
    /// </summary>
    public static List<PlunderStanding> Standings(Database db, int world)
    {
        var standings = db.Query(
            $"""
            SELECT id, name, symbol, honour, team, side, plunder_points, cores_taken, cores_lost, demotion_marks
            FROM guild WHERE world = {world} ORDER BY plunder_points DESC, team = {MasterTeam} DESC, id
            """,
            row => new PlunderStanding(
                Guild: row.Int("id"),
                Name: row.Text("name"),
                Symbol: row.Int("symbol"),
                Honour: row.Int("honour"),
                Team: row.Int("team"),
                Side: row.Int("side"),
                Points: row.Int("plunder_points"),
                CoresTaken: row.Int("cores_taken"),
                CoresLost: row.Int("cores_lost"),
                DemotionMarks: row.Int("demotion_marks")
            )
        );
        SetRanks(standings);
        return standings;
    }

    private static void SetRanks(List<PlunderStanding> bestFirst)
    {
        // PERF: If the query counted the ranks, SQLite would sort all guilds twice more.
        int totalRank = 0;
        int[] lastRankOfLeague = new int[(int)KQ_GuildLeague.Master + 1];
        foreach (var standing in bestFirst)
        {
            standing.TotalRank = ++totalRank;
            standing.LeagueRank = ++lastRankOfLeague[(int)standing.League];
        }
    }

    public static PlunderStanding? StandingOf(Guild? guild) =>
        guild == null ? null : Standings(guild.Service.Db, guild.World).Find(standing => standing.Guild == guild.Id);

    public static KQ_GuildLeague LeagueOfSide(int side) => KQ_Guild.GetLeague(KQ_Guild.GetTeam(side));

    /// <summary>Puts a new guild into the bronze team with the fewest guilds.</summary>
    public static void AssignTeam(Database db, int world, long guild)
    {
        int smallestTeam = Enumerable
            .Range(0, BronzeTeamCount)
            .MinBy(team =>
                db.QueryScalar<int>(
                    $"SELECT count(*) FROM guild WHERE world = {world} AND team = {team} AND id <> {guild}"
                )
            );
        SetTeam(db, guild, smallestTeam);
    }

    /// <summary>
    /// Gives the last guild of the master league a demotion mark, after each plunder. With enough marks, it changes
    /// places with the best guild of the bronze league. Returns the guilds that have moved and their new teams, if any.
    /// </summary>
    public static List<(int Guild, int Team)> UpdateLeagues(Database db, List<PlunderStanding> standings)
    {
        var lastMaster = standings.FindLast(standing => standing.League == KQ_GuildLeague.Master);
        if (lastMaster == null)
            return [];

        int marks = Math.Min(lastMaster.DemotionMarks + 1, MarksToDemote);
        db.Execute($"UPDATE guild SET demotion_marks = {marks} WHERE id = {lastMaster.Guild}");
        var bestBronze = standings.Find(standing => standing.League == KQ_GuildLeague.Bronze);
        if (marks < MarksToDemote || bestBronze == null)
            return [];

        // This also deletes the demotion marks.
        SetTeam(db, lastMaster.Guild, bestBronze.Team);
        SetTeam(db, bestBronze.Guild, MasterTeam);
        return [(lastMaster.Guild, bestBronze.Team), (bestBronze.Guild, MasterTeam)];
    }

    private static void SetTeam(Database db, long guild, int team) =>
        db.Execute($"UPDATE guild SET team = {team}, demotion_marks = 0 WHERE id = {guild}");

    /// <summary>
    /// Puts the most honoured guilds of the residents (simulated players) into the master league, and spreads the
    /// others over the teams of the bronze league.
    /// </summary>
    [ResidentMigration("leagues", After = "guilds")]
    private static void AssignResidentGuilds(LocalService service, int world)
    {
        var residentGuilds = service.Db.QueryColumn<int>(
            $"""
            SELECT id FROM guild JOIN guild_member ON guild_member.guild = guild.id AND position = {KQ_GuildMemberPositionType.owner}
            JOIN resident USING (account) WHERE guild.world = {world} ORDER BY guild.honour DESC, id
            """
        );
        foreach (var (index, guild) in residentGuilds.Index())
        {
            bool isMaster = index < InitialMasterGuilds;
            SetTeam(service.Db, guild, isMaster ? MasterTeam : (index - InitialMasterGuilds) % BronzeTeamCount);
        }
    }
}
