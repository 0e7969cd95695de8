namespace Orvane.Service;

/// <summary>
/// Simulates the battles that residents fight in the territory war, for their own guilds and for those of players.
/// </summary>
internal static class ResidentWars
{
    /// <summary>How many levels a territory can be above a resident who still wins the first wave there.</summary>
    private const int MaxLevelGap = 9;

    /// <summary>A resident wins one more wave for each such step below this gap.</summary>
    private const int LevelsPerWave = 5;

    /// <summary>A guild fights one more round a day for each such step in the average level of its residents.</summary>
    private const int LevelsPerExtraRound = 25;

    /// <summary>Rounds a day that every guild fights.</summary>
    private const int MinRounds = 2;
    private const int MaxRounds = 5;

    private const int TerritoriesHeldAtStart = 5;

    [EventListener]
    private static void FightEveryDay(DailyReset reset) =>
        FightDays(reset.Service, ResidentsByGuild(reset.Service.Db), days: 1);

    /// <summary>
    /// Makes a new world look as if guilds had been fighting over the territories for a while: simulates last week and
    /// this week until today, and gives the best guilds a territory each. The easiest one stays free, so that a new
    /// player's guild can take it.
    /// </summary>
    [ResidentMigration("territories", After = "guilds")]
    private static void SimulatePastBattles(LocalService service, int world)
    {
        var guilds = ResidentsByGuild(service.Db).FindAll(guild => guild.First().World == world);
        FightDays(service, guilds, days: 7);

        GiveTerritoriesToBestGuilds(service.Db, world);
        TerritoryWeek.StartNewWeek(service.Db, world);
        int daysOfThisWeek = 1 + (service.Now - ResetSchedule.StartOfWeek(service.Now)).Days;
        FightDays(service, guilds, daysOfThisWeek);
    }

    /// <summary>
    /// Gives the guilds of a new world with the most points a territory each, as if they had won it last week. The best
    /// guild gets the hardest one.
    /// </summary>
    private static void GiveTerritoriesToBestGuilds(Database db, int world)
    {
        var bestGuilds = db.Query(
            $"SELECT guild, sum(points) AS won FROM war_ranking WHERE world = {world} GROUP BY guild ORDER BY won DESC",
            row => (Guild: row.Int("guild"), TotalPoints: row.Int("won"))
        );
        var hardestTerritories = WarStandings.Territories.Reverse().Take(TerritoriesHeldAtStart);
        foreach (var (territory, (guild, totalPoints)) in hardestTerritories.Zip(bestGuilds))
        {
            // Looks as if the guild had won half of its points in this territory.
            int points = totalPoints / 2;
            db.Execute(
                $"""
                INSERT OR IGNORE INTO war_holder (world, territory, guild, points)
                VALUES ({world}, {territory.a_iID}, {guild}, {points})
                """
            );
        }
    }

    private static void FightDays(LocalService service, List<IGrouping<int, Resident>> guilds, int days)
    {
        for (int day = 0; day < days; day++)
        {
            for (int round = 0; round < MaxRounds; round++)
                FightRound(service, guilds, round);
        }
    }

    /// <summary>
    /// Returns the residents (simulated players) who are in a guild. Each has the level of their best hero, and the two
    /// territories that the guild wants to win. A target of 0 means that the guild has not chosen one.
    /// </summary>
    private static List<IGrouping<int, Resident>> ResidentsByGuild(Database db)
    {
        var residents = db.Query(
            $"""
            WITH best_hero AS (SELECT account, max(exp) AS exp FROM character GROUP BY account)
            SELECT
                guild,
                guild.world,
                account,
                best_hero.exp AS highest_exp,
                coalesce(war_target.one, 0) AS first_target,
                coalesce(war_target.two, 0) AS second_target
            FROM guild_member
            JOIN resident USING (account)
            JOIN best_hero USING (account)
            JOIN guild ON guild.id = guild_member.guild
            LEFT JOIN war_target USING (guild)
            ORDER BY account
            """,
            row => new Resident(
                row.Int("guild"),
                row.Int("world"),
                row.Long("account"),
                Level: KQ_LevelData.LevelOf(row.Long("highest_exp")),
                GuildTargets: [row.Int("first_target"), row.Int("second_target")]
            )
        );
        return [.. residents.GroupBy(resident => resident.Guild)];
    }

    /// <summary>
    /// Simulates one of the day's rounds. In each guild, a random resident (simulated player) fights a battle for a
    /// territory. Guilds with higher levels fight in more rounds.
    /// </summary>
    private static void FightRound(LocalService service, List<IGrouping<int, Resident>> guilds, int round)
    {
        var territories = LoadTerritories();
        foreach (var guild in guilds)
        {
            if (round >= RoundsPerDay(guild))
                continue;

            var resident = guild.ElementAt(LocalRandom.Range(0, guild.Count()));
            var territory = ChooseTerritory(territories, resident);
            int points = DrawWonWaves(resident, territory) * TerritoryBattles.PointsPerWave;
            WarStandings.AddBattle(service, guild.Key, resident.Account, territory.Id, points);
        }
    }

    /// <summary>Returns how many rounds a guild fights each day, which depends on its average level.</summary>
    private static int RoundsPerDay(IGrouping<int, Resident> guild)
    {
        double rounds = MinRounds + guild.Average(resident => resident.Level) / LevelsPerExtraRound;

        // Rounds to the nearest whole number, and halves down.
        return (int)Math.Ceiling(rounds - 0.5);
    }

    private static List<Territory> LoadTerritories() =>
        [
            .. WarStandings.Territories.Select(row => new Territory(
                row.a_iID,
                StageRun.FindStageData(row.a_iTerritoryStageID)?.a_iCoreLevel ?? 1
            )),
        ];

    /// <summary>
    /// Returns how many waves a resident wins in a territory: at least one, and more in an easy territory.
    /// </summary>
    private static int DrawWonWaves(Resident resident, Territory territory)
    {
        int levelsToSpare = resident.Level + MaxLevelGap - territory.Level;
        int wonWaves = levelsToSpare / LevelsPerWave + LocalRandom.Range(0, 2);
        return Math.Clamp(wonWaves, 1, TerritoryBattles.WaveCount);
    }

    /// <summary>
    /// Picks one of the guild's targets that are not too hard for the resident. If there is none, picks one of the
    /// three hardest territories that the resident can win.
    /// </summary>
    private static Territory ChooseTerritory(List<Territory> territories, Resident resident)
    {
        // Everybody can win in the first territory, which is the easiest.
        var winnable = territories.FindAll(territory =>
            territory == territories[0] || territory.Level <= resident.Level + MaxLevelGap
        );
        var candidates = winnable.FindAll(territory => resident.GuildTargets.Contains(territory.Id));
        if (candidates.Count == 0)
            candidates = [.. winnable.TakeLast(3)];
        return candidates[LocalRandom.Range(0, candidates.Count)];
    }

    private sealed record Resident(int Guild, int World, long Account, int Level, int[] GuildTargets);

    private sealed record Territory(int Id, int Level);
}
