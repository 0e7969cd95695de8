namespace Orvane.Service;

/// <summary>The residents' share of the territory war, in their own guilds and in those of players.</summary>
internal static class ResidentWars
{
    // A party wins its first wave on a territory that is this many levels above the one who leads it.
    private const int Daring = 9;
    private const int LevelsForARound = 25;
    private const int Held = 5;

    /// <summary>Every guild fights in the first two, and a stronger one in more.</summary>
    private static readonly int[] RoundHours = [1, 15, 9, 23, 12];

    [On]
    private static void Fight(HourTurned turn)
    {
        if (Array.IndexOf(RoundHours, turn.At.Hour) is >= 0 and var round)
            Play(turn.Service, Fighters(turn.Service.Db), round);
    }

    /// <summary>A world begins in the middle of a war. The first territory is left for a newcomer to take.</summary>
    [ResidentStep("territories", After = "guilds")]
    private static void Settle(LocalService service, int world)
    {
        var guilds = Fighters(service.Db).FindAll(guild => guild.First().World == world);
        PlayDays(7);
        var totals = service.Db.Query(
            $"SELECT guild, sum(points) AS won FROM war_ranking WHERE world = {world} GROUP BY guild ORDER BY won DESC",
            row => (Guild: row.Int("guild"), Points: row.Int("won")));
        foreach (var (land, (guild, points)) in WarStandings.Lands.Reverse().Take(Held).Zip(totals))
            service.Db.Execute(
                $"""
                INSERT OR IGNORE INTO war_holder (world, territory, guild, points)
                VALUES ({world}, {land.a_iID}, {guild}, {points / 2})
                """);
        TerritoryWeek.BeginAnew(service.Db, world);
        PlayDays(1 + (service.Now - Turnovers.StartOfWeek(service.Now)).Days);

        void PlayDays(int days)
        {
            for (int round = 0; round < days * RoundHours.Length; round++)
                Play(service, guilds, round % RoundHours.Length);
        }
    }

    private static List<IGrouping<int, Fighter>> Fighters(Database db) =>
    [
        .. db.Query(
            $"""
            SELECT guild, world, account, max(exp) AS best, coalesce(one, 0) AS one, coalesce(two, 0) AS two
            FROM guild_member JOIN resident USING (account) JOIN character USING (account) LEFT JOIN war_target USING (guild)
            JOIN guild ON id = guild GROUP BY account
            """,
            row => new Fighter(
                row.Int("guild"), row.Int("world"), row.Long("account"), KQ_LevelData.LevelOf(row.Long("best")),
                [row.Int("one"), row.Int("two")]))
            .GroupBy(fighter => fighter.Guild),
    ];

    private static void Play(LocalService service, List<IGrouping<int, Fighter>> guilds, int round)
    {
        var lands = WarStandings.Lands.Select(land => (Id: land.a_iID, Level: StageRun.RowOf(land.a_iTerritoryStageID)?.a_iCoreLevel ?? 1))
            .ToList();
        foreach (var guild in guilds.Where(guild => round < 2 + guild.Average(fighter => fighter.Level) / LevelsForARound - 0.5))
        {
            var fighter = guild.ElementAt(Chance.Range(0, guild.Count()));
            var within = lands.FindAll(land => land == lands[0] || land.Level <= fighter.Level + Daring);
            var wanted = within.FindAll(land => fighter.Targets.Contains(land.Id)) is [_, ..] targets ? targets : [.. within.TakeLast(3)];
            var (land, level) = wanted[Chance.Range(0, wanted.Count)];
            int waves = Math.Clamp((fighter.Level + Daring - level) / 5 + Chance.Range(0, 2), 1, TerritoryBattles.Waves);
            WarStandings.CountBattle(service, guild.Key, fighter.Account, land, waves * TerritoryBattles.PointsAWave);
        }
    }

    private sealed record Fighter(int Guild, int World, long Account, int Level, int[] Targets);
}
