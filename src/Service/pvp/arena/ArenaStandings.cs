namespace Orvane.Service;

/// <summary>Where a character stands in the arena. Wins and losses are those of this week.</summary>
public sealed record ArenaStanding(
    long Character,
    long Account,
    int Points = 0,
    int Wins = 0,
    int Losses = 0,
    int Streak = 0,
    int Best = 0
)
{
    public KQ_ArenaLeagueType League =>
        (KQ_ArenaLeagueType)(ArenaStandings.Thresholds.Count(least => least <= Points) - 1);

    public bool HasFought => Wins + Losses > 0;
}

/// <summary>The ladder of each world, and its week. A character is on it from his first points.</summary>
public static class ArenaStandings
{
    public const int LastGrade = 10;

    /// <summary>The points at which each league begins.</summary>
    public static readonly IReadOnlyList<int> Thresholds = [0, 200, 500, 900, 1400, 2000, 2800];

    [Migration("arena_standing")]
    internal const string Tables = """
        CREATE TABLE arena_standing (
            character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE,
            account INTEGER NOT NULL REFERENCES account,
            world INTEGER NOT NULL,
            points INTEGER NOT NULL,
            wins INTEGER NOT NULL,
            losses INTEGER NOT NULL,
            streak INTEGER NOT NULL,
            best INTEGER NOT NULL);
        CREATE INDEX arena_ladder ON arena_standing (world, points DESC, character)
        """;

    private const int Listed = 20;
    private const int BestResident = 3000;

    public static ArenaStanding Of(Database db, Hero hero) =>
        db.Query($"SELECT * FROM arena_standing WHERE character = {hero.Serial}", Read).FirstOrDefault()
        ?? new(hero.Serial, hero.Account);

    /// <summary>That this hero or another of the account has ever won.</summary>
    public static int LongestStreak(Hero hero) =>
        hero.Service.Db.QueryScalar<int>($"SELECT max(best) FROM arena_standing WHERE account = {hero.Account}");

    /// <summary>The best of a world's league, or of all leagues together, as the rows of a reply.</summary>
    public static List<ReplyRow> Ladder(Database db, int world, KQ_ArenaLeagueType? league) =>
        db.QueryRows(
            $"""
            SELECT row_number() OVER (ORDER BY points DESC, character) AS Rank, account AS "Account No", nickname AS NickName,
                character AS "Char No", own.world AS GameDB, points AS Point, wins AS Win, losses AS Loss
            FROM arena_standing own JOIN account ON serial = account
            WHERE own.world = {world} AND points >= {Thresholds[(int)(league ?? 0)]} AND points < {EndOf(league)}
            ORDER BY Rank LIMIT {Listed}
            """
        );

    /// <summary>From 1, in his league or among all; 0 for one who is not on the ladder.</summary>
    public static int PlaceOf(Database db, ArenaStanding own, bool inLeague) =>
        db.QueryScalar<int>(
            $"""
            SELECT count(*) FROM arena_standing own JOIN arena_standing other USING (world)
            WHERE own.character = {own.Character} AND other.points >= own.points AND other.points < {EndOf(
                inLeague ? own.League : null
            )}
                AND (other.points > own.points OR other.character <= own.character)
            """
        );

    /// <summary>The grade of the weekly reward, from 1; 0 without a match this week.</summary>
    public static int GradeOf(Database db, ArenaStanding own) =>
        own.HasFought ? Math.Min(PlaceOf(db, own, inLeague: true), LastGrade) : 0;

    public static ArenaStanding AddPoints(Hero hero, int points)
    {
        var before = Of(hero.Service.Db, hero);
        return Save(hero.Service.Db, before with { Points = Math.Max(0, before.Points + points) });
    }

    public static ArenaStanding Save(Database db, ArenaStanding now)
    {
        db.Execute(
            $"""
            INSERT OR REPLACE INTO arena_standing (character, account, world, points, wins, losses, streak, best)
            SELECT {now.Character}, serial, world, {now.Points}, {now.Wins}, {now.Losses}, {now.Streak}, {Math.Max(
                now.Best,
                now.Streak
            )}
            FROM account WHERE serial = {now.Account}
            """
        );
        return now;
    }

    [ServiceCommand("sets the arena points of a player's hero")]
    public static string? Arena(LocalService service, Account nickname, int points)
    {
        if (points < 0 || Hero.FindCurrent(service, nickname.Serial) is not { } hero)
            return null;
        return $"{nickname.Nickname} is in the league "
            + $"{Save(service.Db, Of(service.Db, hero) with { Points = points }).League}.";
    }

    // The curve puts a few into every league, and most into the low ones, where new players meet them.
    [ResidentMigration("arena_standings")]
    private static void PlaceResidents(LocalService service, int world)
    {
        var heroes = Residents.Of(service, world);
        foreach (var (place, hero) in heroes.Index())
        {
            int points = 10 * (int)(2 + (BestResident / 10 - 2) * Math.Pow(1 - (double)place / heroes.Count, 2.4));
            var (wins, losses) = (1 + points / 55 + place % 3, 1 + points / 240 + place * 7 % 5);
            Save(
                service.Db,
                new(hero.Serial, hero.Account, points, wins, losses, place % 3 % wins, Math.Min(wins, 2 + wins / 5))
            );
        }
    }

    [EventListener]
    private static void CloseWeek(WeeklyReset reset)
    {
        var (service, db) = (reset.Service, reset.Service.Db);
        var fighters = db.Query(
            $"SELECT * FROM arena_standing WHERE wins + losses > 0 AND account NOT IN (SELECT account FROM resident)",
            Read
        );
        foreach (var own in fighters)
        {
            if (
                KQ_1vs1ArenaRewardData.GetDATA(own.League)?.ElementAtOrDefault(GradeOf(db, own) - 1) is
                { Amount: > 0 } reward
            )
            {
                new Ledger(service, own.Account, "arena week").SendAndNotify(
                    new Mail("text_key_mail_arena_reward", reward.Resource, reward.Amount)
                );
            }
        }

        // Residents fight no matches, so they keep their standing.
        db.Execute(
            $"""
            UPDATE arena_standing SET points = points / 2, wins = 0, losses = 0 WHERE account NOT IN (SELECT account FROM resident)
            """
        );
    }

    private static int EndOf(KQ_ArenaLeagueType? league) =>
        league is null or KQ_ArenaLeagueType.Master ? int.MaxValue : Thresholds[(int)league + 1];

    private static ArenaStanding Read(DatabaseRow row) =>
        new(
            row.Long("character"),
            row.Long("account"),
            row.Int("points"),
            row.Int("wins"),
            row.Int("losses"),
            row.Int("streak"),
            row.Int("best")
        );
}
