namespace Orvane.Service;

/// <summary>Whose statue stands in the town of a world, and who has stood there for how long.</summary>
public static class Champion
{
    // The seconds are those of reigns that have ended. Only the champion has a "since".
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

    private const int HallPlaces = 50;

    /// <summary>Of the strongest residents: all their hours on the fountain, and the most in a row.</summary>
    private static readonly (int Total, int Longest)[] PastReigns =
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

    /// <summary>Without a champion the number is 0, and the statue still learns when to ask again.</summary>
    [Answers(KQ_API.kq_load_arena_champion)]
    internal static Reply Load(WebCall call)
    {
        int world = Account.GetCaller(call).World;
        var hero = Hero.FindById(call.Service, SerialOf(call.Db, world));
        return Reply
            .CreateWithoutResult()
            .AddTable(
                new ReplyRow
                {
                    ["Char No"] = hero?.Serial ?? 0,
                    ["NickName"] = hero == null ? "" : Account.FindById(call.Db, hero.Account)!.Nickname,
                    ["GameDB"] = world,
                    ["Rank Second"] = RankPage.SecondsToHour(call.Now) + 1,
                }
            );
    }

    [Answers(KQ_API.kq_load_hall_of_honor)]
    internal static Reply LoadHall(WebCall call)
    {
        bool byLongest = call.Byte("btType") == (byte)KQ_HallOfHonorCategoryType.duration;

        // A first reign that began this very second counts as one, since 0 reads as none at all.
        var all = call.Db.QueryRows(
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
            ORDER BY iif({byLongest}, RankC, RankS)
            """
        );
        var own = all.Find(row => KQ_JSONCtrl.GetLONG(row.Node, "CharNo") == call.Long("lCharNo"))?.Node;
        var head = new ReplyRow
        {
            ["My RankS"] = KQ_JSONCtrl.GetINT(own, "RankS"),
            ["SumSec"] = KQ_JSONCtrl.GetLONG(own, "SumSecond"),
            ["My RankC"] = KQ_JSONCtrl.GetINT(own, "RankC"),
            ["ConSec"] = KQ_JSONCtrl.GetLONG(own, "ConSecond"),
        };
        return new Reply(head).AddTable(all.Take(HallPlaces));
    }

    [EventListener]
    private static void AllowBlessing(BuffRequested asked) =>
        asked.IsAllowed |=
            asked.BuffId == (int)KQ_BuffID.GodOfFight
            && SerialOf(asked.Hero.Service.Db, Account.FindById(asked.Hero.Service.Db, asked.Hero.Account)!.World) != 0;

    [EventListener]
    private static void CrownEverywhere(HourlyReset reset)
    {
        for (int world = 1; world <= LocalService.WorldCount; world++)
            Crown(reset.Service.Db, world, reset.At);
    }

    [ResidentMigration("reigns", After = "arena_standings")]
    private static void RememberReigns(LocalService service, int world)
    {
        foreach (var (hero, (total, longest)) in Residents.Of(service, world).Zip(PastReigns))
        {
            service.Db.Execute(
                $"""
                INSERT OR IGNORE INTO reign (character, world, total, longest)
                VALUES ({hero.Serial}, {world}, {total * TimeSpan.SecondsPerHour}, {longest * TimeSpan.SecondsPerHour})
                """
            );
        }

        Crown(service.Db, world, service.Now.Date.AddHours(service.Now.Hour));
    }

    private static long SerialOf(Database db, int world) =>
        db.QueryScalar<long>($"SELECT character FROM reign WHERE world = {world} AND since IS NOT NULL");

    private static void Crown(Database db, int world, DateTime at)
    {
        long before = SerialOf(db, world);
        long first = db.QueryScalar<long>(
            $"SELECT character FROM arena_standing WHERE world = {world} ORDER BY points DESC, character LIMIT 1"
        );
        if (first == 0 || first == before)
            return;

        long reigned = Math.Max(
            0,
            (long)(at - db.QueryScalar<DateTime>($"SELECT since FROM reign WHERE character = {before}")).TotalSeconds
        );
        db.Execute(
            $"""
            UPDATE reign SET total = total + {reigned}, longest = max(longest, {reigned}), since = NULL WHERE character = {before}
            """
        );
        db.Execute(
            $"""
            INSERT INTO reign (character, world, since) VALUES ({first}, {world}, {at})
            ON CONFLICT (character) DO UPDATE SET since = {at}
            """
        );
    }
}
