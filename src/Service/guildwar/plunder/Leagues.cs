namespace Orvane.Service;

/// <summary>A guild's line in the day's plunder.</summary>
/// <param name="Side">What is attacked and defended: the number of its bronze team, or its own in the master league.</param>
public sealed record Plunderer(int Guild, string Name, int Symbol, int Honour, int Team, int Side, int Points, int Attacks, int Losses)
{
    public int Marks { get; init; }

    public int TotalRank { get; init; }

    public int LeagueRank { get; init; }

    public KQ_GuildLeague League => KQ_Guild.GetLeague(Team);

    /// <summary>For the board in a stage: a guild without points has no rank yet.</summary>
    public int ShownRank => Points > 0 ? LeagueRank : 0;
}

/// <summary>Which guild plays in which league and team, and how they stand. The points last from one opening to the next.</summary>
public static class Leagues
{
    public const int MasterTeam = KQ_Guild.m_iBronzeLeagueTeamCount;

    [SchemaStep("plunder.leagues", After = "guild.worlds")]
    internal const string Tables = """
        ALTER TABLE guild ADD COLUMN team INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN side INTEGER AS (iif(team < 100, 2147483647 - team, id));
        ALTER TABLE guild ADD COLUMN demotion_marks INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN plunder_points INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN cores_taken INTEGER NOT NULL DEFAULT 0;
        ALTER TABLE guild ADD COLUMN cores_lost INTEGER NOT NULL DEFAULT 0
        """;

    private const int BronzeTeams = 3;
    private const int MasterGuilds = 4;
    private const int MarksToDemote = 3;

    /// <summary>The best first.</summary>
    public static List<Plunderer> Standings(Database db, int world)
    {
        // PERF: counted here, since a window for each rank would sort all guilds twice more.
        var (total, inLeague) = (0, new int[(int)KQ_GuildLeague.Master + 1]);
        return db.Query(
            $"""
            SELECT id, name, symbol, honour, team, side, plunder_points, cores_taken, cores_lost, demotion_marks
            FROM guild WHERE world = {world} ORDER BY plunder_points DESC, team < {MasterTeam}, id
            """,
            row => new Plunderer(
                row.Int("id"), row.Text("name"), row.Int("symbol"), row.Int("honour"), row.Int("team"), row.Int("side"),
                row.Int("plunder_points"), row.Int("cores_taken"), row.Int("cores_lost"))
            {
                Marks = row.Int("demotion_marks"),
                TotalRank = ++total,
                LeagueRank = ++inLeague[(int)KQ_Guild.GetLeague(row.Int("team"))],
            });
    }

    public static Plunderer? StandingOf(Guild? guild) =>
        guild == null ? null : Standings(guild.Service.Db, guild.World).Find(one => one.Guild == guild.Id);

    public static KQ_GuildLeague LeagueOfSide(int side) => KQ_Guild.GetLeague(KQ_Guild.GetTeam(side));

    /// <summary>Puts a new guild into the bronze team that has the fewest.</summary>
    public static void Enrol(Database db, int world, long guild) => Move(db, guild, Enumerable.Range(0, BronzeTeams)
        .MinBy(team => db.Scalar<int>($"SELECT count(*) FROM guild WHERE world = {world} AND team = {team} AND id <> {guild}")));

    /// <summary>Marks the last master guild, and gives the two guilds that have changed places, if any, with their new teams.</summary>
    public static List<(int Guild, int Team)> Judge(Database db, List<Plunderer> standings)
    {
        if (standings.FindLast(one => one.League == KQ_GuildLeague.Master) is not { } last)
            return [];

        db.Execute($"UPDATE guild SET demotion_marks = min(demotion_marks + 1, {MarksToDemote}) WHERE id = {last.Guild}");
        if (last.Marks + 1 < MarksToDemote || standings.Find(one => one.League == KQ_GuildLeague.Bronze) is not { } best)
            return [];

        List<(int Guild, int Team)> moves = [(last.Guild, best.Team), (best.Guild, MasterTeam)];
        moves.ForEach(move => Move(db, move.Guild, move.Team));
        return moves;
    }

    private static void Move(Database db, long guild, int team) =>
        db.Execute($"UPDATE guild SET team = {team}, demotion_marks = 0 WHERE id = {guild}");

    [ResidentStep("leagues", After = "guilds")]
    private static void Seed(LocalService service, int world)
    {
        var theirs = service.Db.Column<int>($"""
            SELECT id FROM guild JOIN guild_member ON guild = id AND position = {KQ_GuildMemberPositionType.owner}
            JOIN resident USING (account) WHERE guild.world = {world} ORDER BY guild.honour DESC, id
            """);
        foreach (var (place, guild) in theirs.Index())
            Move(service.Db, guild, place < MasterGuilds ? MasterTeam : (place - MasterGuilds) % BronzeTeams);
    }
}
