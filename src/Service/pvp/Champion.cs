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
    /// Returns the champion for the statue in town. Without a champion, the hero's number is 0, and the client still
    /// learns when to ask again.
    /// </summary>
    [Answers(KQ_API.kq_load_arena_champion)]
    internal static Reply Load(WebCall call)
    {
        int world = Account.GetCaller(call).World;
        var hero = Hero.FindById(call.Service, FindChampion(call.Db, world));
        var row = new ReplyRow
        {
            ["Char No"] = hero?.Serial ?? 0,
            ["NickName"] = hero == null ? "" : Account.FindById(call.Db, hero.Account)!.Nickname,
            ["GameDB"] = world,
            ["Rank Second"] = RankPage.SecondsToNextHour(call.Now) + 1,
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

        // A first reign that has begun in this very second counts as one second, because the client takes 0 for no
        // reign.
        var rows = call.Db.QueryRows(
            $"""
            WITH running AS (
                SELECT *, max(iif(total = 0, 1, 0), unixepoch({call.Now}) - unixepoch(coalesce(since, {call.Now}))) AS seconds
                FROM reign WHERE world = {Account.GetCaller(call).World}
            ), honoured AS (
                SELECT character AS hero, total + seconds AS total, max(longest, seconds) AS longest FROM running
            )
            SELECT row_number() OVER (ORDER BY total DESC, hero) AS RankS, total AS SumSecond,
                row_number() OVER (ORDER BY longest DESC, hero) AS RankC, longest AS ConSecond,
                account AS AccNo, hero AS CharNo, nickname AS NickName, class AS Class, world AS GameDB, exp AS EXP
            FROM honoured JOIN character ON character.serial = hero JOIN account ON account.serial = account
            ORDER BY iif({byLongestReign}, RankC, RankS)
            """
        );
        long ownHero = call.Long("lCharNo");
        var ownRow = rows.Find(row => KQ_JSONCtrl.GetLONG(row.Node, "CharNo") == ownHero)?.Node;
        var head = new ReplyRow
        {
            ["My RankS"] = KQ_JSONCtrl.GetINT(ownRow, "RankS"),
            ["SumSec"] = KQ_JSONCtrl.GetLONG(ownRow, "SumSecond"),
            ["My RankC"] = KQ_JSONCtrl.GetINT(ownRow, "RankC"),
            ["ConSec"] = KQ_JSONCtrl.GetLONG(ownRow, "ConSecond"),
        };
        return new Reply(head).AddTable(rows.Take(MaxHallRows));
    }

    /// <summary>Allows the buff that the statue gives, if the world has a champion.</summary>
    [EventListener]
    private static void AllowBuffOfStatue(BuffRequested request)
    {
        if (request.BuffId != (int)KQ_BuffID.GodOfFight)
            return;

        var db = request.Hero.Service.Db;
        int world = Account.FindById(db, request.Hero.Account)!.World;
        if (FindChampion(db, world) != 0)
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

    /// <summary>Fills the hall of honour of a new world with its strongest residents.</summary>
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

        var startOfHour = service.Now.Date.AddHours(service.Now.Hour);
        UpdateChampion(service.Db, world, startOfHour);
    }

    /// <summary>Returns the serial of the champion's hero, or 0 if the world has no champion.</summary>
    private static long FindChampion(Database db, int world) =>
        db.QueryScalar<long>($"SELECT character FROM reign WHERE world = {world} AND since IS NOT NULL");

    /// <summary>
    /// Makes the hero who is first in the arena the champion. If that is another hero than before, the time of the
    /// former champion is added up.
    /// </summary>
    private static void UpdateChampion(Database db, int world, DateTime time)
    {
        long formerChampion = FindChampion(db, world);
        long newChampion = db.QueryScalar<long>(
            $"SELECT character FROM arena_standing WHERE world = {world} ORDER BY points DESC, character LIMIT 1"
        );
        if (newChampion == 0 || newChampion == formerChampion)
            return;

        var since = db.QueryScalar<DateTime>($"SELECT since FROM reign WHERE character = {formerChampion}");
        long seconds = Math.Max(0, (long)(time - since).TotalSeconds);
        db.Execute(
            $"""
            UPDATE reign SET total = total + {seconds}, longest = max(longest, {seconds}), since = NULL
            WHERE character = {formerChampion}
            """
        );
        db.Execute(
            $"""
            INSERT INTO reign (character, world, since) VALUES ({newChampion}, {world}, {time})
            ON CONFLICT (character) DO UPDATE SET since = {time}
            """
        );
    }
}
