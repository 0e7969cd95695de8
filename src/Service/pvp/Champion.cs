namespace Orvane.Service;

/// <summary>
/// The champion of each world, who is first in the arena. A statue of the hero stands in town, and a hall of honour
/// lists how long each hero has been the champion.
/// </summary>
public static class Champion
{
    // A reign is the time as the champion. "total" and "longest" are the seconds of reigns that have ended. Only the
    // present champion has a "since".
    [Migration("reign")]
    internal const string Tables = """
        CREATE TABLE reign (
            character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE,
            world INTEGER NOT NULL,
            total INTEGER NOT NULL DEFAULT 0,
            longest INTEGER NOT NULL DEFAULT 0,
            since TEXT);
        CREATE UNIQUE INDEX reigning ON reign (world) WHERE since IS NOT NULL
        """;

    private const int MaxHallRows = 50;
    private const long NoChampion = 0;

    /// <summary>
    /// How long the strongest residents have been champions before the world begins, in hours: altogether, and the
    /// longest time without a break.
    /// </summary>
    private static readonly (int Total, int Longest)[] ReignsOfResidents =
    [
        (412, 97),
        (301, 168),
        (187, 52),
        (126, 71),
        (73, 19),
        (49, 26),
        (22, 22),
        (7, 4),
    ];

    /// <summary>
    /// Returns the champion of the arena, whose statue stands in town. If there is none, the hero's number is 0. The
    /// champion can change every hour, so the reply also says when the client should ask again.
    /// </summary>
    [Answers(KQ_API.kq_load_arena_champion)]
    internal static Reply Load(WebCall call)
    {
        int world = Account.GetCaller(call).World;
        var hero = Hero.FindById(call.Service, FindChampion(call.Db, world));

        // A second after the full hour, the new champion is known.
        int secondsToNextChampion = RankPage.SecondsToNextHour(call.Now) + 1;
        var row = new ReplyRow
        {
            ["Char No"] = hero?.Serial ?? 0,
            ["NickName"] = hero == null ? "" : Account.FindById(call.Db, hero.Account)!.Nickname,
            ["GameDB"] = world,
            ["Rank Second"] = secondsToNextChampion,
        };
        return Reply.CreateWithoutResult().AddTable(row);
    }

    /// <summary>
    /// Returns the heroes who have been champions for the longest time, either altogether or without a break, and the
    /// ranks of the player's own hero.
    /// </summary>
    [Answers(KQ_API.kq_load_hall_of_honor)]
    internal static Reply LoadHall(WebCall call)
    {
        bool byLongestReign = call.Byte("btType") == (byte)KQ_HallOfHonorCategoryType.duration;
        var rows = LoadReigns(call.Db, Account.GetCaller(call).World, call.Now, byLongestReign);
        var ownRanks = CreateRowWithRanksOf(call.Long("lCharNo"), rows);
        return new Reply(ownRanks).AddTable(rows.Take(MaxHallRows));
    }

    /// <summary>
    /// Creates the row with the two ranks of a hero: S by the sum of their reigns as the champion of the arena, and C
    /// by the longest continuous reign.
    /// </summary>
    private static ReplyRow CreateRowWithRanksOf(long hero, List<ReplyRow> reigns)
    {
        // There is no reign if the hero has never been a champion. GetINT and GetLONG return 0 then.
        var reign = reigns.Find(row => KQ_JSONCtrl.GetLONG(row.Node, "CharNo") == hero)?.Node;
        return new ReplyRow
        {
            ["My RankS"] = KQ_JSONCtrl.GetINT(reign, "RankS"),
            ["SumSec"] = KQ_JSONCtrl.GetLONG(reign, "SumSecond"),
            ["My RankC"] = KQ_JSONCtrl.GetINT(reign, "RankC"),
            ["ConSec"] = KQ_JSONCtrl.GetLONG(reign, "ConSecond"),
        };
    }

    /// <summary>
    /// Loads all heroes who have ever been champions, with their two ranks: RankS by the sum of their reigns, and RankC
    /// by their longest continuous reign. The present reign counts up to now.
    /// </summary>
    private static List<ReplyRow> LoadReigns(Database db, int world, DateTime now, bool byLongestReign) =>
        // A first reign that has begun in this very second counts as one second, because the client takes 0 for no
        // reign.
        db.QueryRows(
            $"""
            WITH with_present_reign AS (
                SELECT *, max(iif(total = 0, 1, 0), unixepoch({now}) - unixepoch(coalesce(since, {now}))) AS present_seconds
                FROM reign WHERE world = {world}
            ), up_to_now AS (
                SELECT character AS hero, total + present_seconds AS sum_seconds,
                    max(longest, present_seconds) AS longest_seconds
                FROM with_present_reign
            )
            SELECT row_number() OVER (ORDER BY sum_seconds DESC, hero) AS RankS, sum_seconds AS SumSecond,
                row_number() OVER (ORDER BY longest_seconds DESC, hero) AS RankC, longest_seconds AS ConSecond,
                account AS AccNo, hero AS CharNo, nickname AS NickName, class AS Class, world AS GameDB, exp AS EXP
            FROM up_to_now JOIN character ON character.serial = hero JOIN account ON account.serial = account
            ORDER BY iif({byLongestReign}, RankC, RankS)
            """
        );

    /// <summary>Allows the buff that the statue gives, if the world has a champion.</summary>
    [EventListener]
    private static void AllowBuffOfStatue(BuffRequested request)
    {
        if (request.BuffId != (int)KQ_BuffID.GodOfFight)
            return;

        var db = request.Hero.Service.Db;
        int world = Account.FindById(db, request.Hero.Account)!.World;
        if (FindChampion(db, world) != NoChampion)
            request.IsAllowed = true;
    }

    /// <summary>
    /// Nobody wins points while the service is off, so a new champion reigns since the first hour after the last reset.
    /// </summary>
    [EventListener]
    private static void UpdateChampions(HourlyReset reset)
    {
        for (int world = 1; world <= LocalService.WorldCount; world++)
            UpdateChampion(reset.Service.Db, world, reset.Previous.AddHours(1));
    }

    /// <summary>
    /// Fills the hall of honour of a new world with its strongest residents, the simulated players. It lists how long
    /// each hero has been the champion of the arena. Also makes the first of the arena the present champion.
    /// </summary>
    [ResidentMigration("reigns", After = "arena_standings")]
    private static void AddReignsOfResidents(LocalService service, int world)
    {
        foreach (var (hero, (totalHours, longestHours)) in Residents.GetHeroes(service, world).Zip(ReignsOfResidents))
        {
            long totalSeconds = totalHours * TimeSpan.SecondsPerHour;
            long longestSeconds = longestHours * TimeSpan.SecondsPerHour;
            service.Db.Execute(
                $"""
                INSERT OR IGNORE INTO reign (character, world, total, longest)
                VALUES ({hero.Serial}, {world}, {totalSeconds}, {longestSeconds})
                """
            );
        }

        // Champions change only on the hour.
        var startOfHour = service.Now.Date.AddHours(service.Now.Hour);
        UpdateChampion(service.Db, world, startOfHour);
    }

    /// <summary>
    /// Returns the serial of the champion's hero, or <see cref="NoChampion"/> if the world has none.
    /// </summary>
    private static long FindChampion(Database db, int world) =>
        db.QueryScalar<long>($"SELECT character FROM reign WHERE world = {world} AND since IS NOT NULL");

    /// <summary>
    /// Makes the hero who is first in the arena the champion, if that is another hero than before.
    /// </summary>
    private static void UpdateChampion(Database db, int world, DateTime time)
    {
        long formerChampion = FindChampion(db, world);
        long newChampion = db.QueryScalar<long>(
            $"SELECT character FROM arena_standing WHERE world = {world} ORDER BY points DESC, character LIMIT 1"
        );
        if (newChampion == NoChampion || newChampion == formerChampion)
            return;

        if (formerChampion != NoChampion)
            EndReign(db, formerChampion, time);
        db.Execute(
            $"""
            INSERT INTO reign (character, world, since) VALUES ({newChampion}, {world}, {time})
            ON CONFLICT (character) DO UPDATE SET since = {time}
            """
        );
    }

    /// <summary>Adds the present reign of a champion to the hero's total.</summary>
    private static void EndReign(Database db, long champion, DateTime end)
    {
        var since = db.QueryScalar<DateTime>($"SELECT since FROM reign WHERE character = {champion}");
        long seconds = Math.Max(0, (long)(end - since).TotalSeconds);
        db.Execute(
            $"""
            UPDATE reign SET total = total + {seconds}, longest = max(longest, {seconds}), since = NULL
            WHERE character = {champion}
            """
        );
    }
}
