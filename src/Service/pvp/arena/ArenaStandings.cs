namespace Orvane.Service;

/// <summary>A hero's standing in the arena.</summary>
/// <param name="Wins">Wins of this week.</param>
/// <param name="Losses">Losses of this week.</param>
/// <param name="Streak">Number of wins since the last loss.</param>
/// <param name="LongestStreak">Longest streak that the hero has ever had.</param>
public sealed record ArenaStanding(
    long Character,
    long Account,
    int Points = 0,
    int Wins = 0,
    int Losses = 0,
    int Streak = 0,
    int LongestStreak = 0
)
{
    /// <summary>League of the hero, which depends on the points alone.</summary>
    public KQ_ArenaLeagueType League
    {
        get
        {
            int reachedLeagues = ArenaStandings.Thresholds.Count(threshold => Points >= threshold);
            return (KQ_ArenaLeagueType)(reachedLeagues - 1);
        }
    }

    public bool HasFoughtThisWeek => Wins + Losses > 0;
}

/// <summary>
/// Stores the standings of all heroes in the arena of their world, and sends the weekly rewards. Heroes are ranked from
/// their first points on.
/// </summary>
public static class ArenaStandings
{
    /// <summary>Lowest grade of the weekly reward. All ranks below get it too.</summary>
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

    private const int MaxRankingRows = 20;
    private const int PointsOfBestResident = 3000;
    private const int PointsOfLastResident = 20;

    /// <summary>The higher this is, the more residents are in the low leagues.</summary>
    private const double SteepnessOfResidentPoints = 2.4;
    private const int PointsPerWinOfResident = 55;
    private const int PointsPerLossOfResident = 240;

    public static ArenaStanding GetStanding(Database db, Hero hero) =>
        db.Query($"SELECT * FROM arena_standing WHERE character = {hero.Serial}", ReadStanding).FirstOrDefault()
        ?? new(hero.Serial, hero.Account);

    /// <summary>Returns the longest streak that any hero of the same account has ever had.</summary>
    public static int GetLongestStreak(Hero hero) =>
        hero.Service.Db.QueryScalar<int>($"SELECT max(best) FROM arena_standing WHERE account = {hero.Account}");

    /// <summary>
    /// Returns the reply rows of the best heroes of a world, in one league or, if that is null, in all of them.
    /// </summary>
    public static List<ReplyRow> LoadRanking(Database db, int world, KQ_ArenaLeagueType? league) =>
        db.QueryRows(
            $"""
            SELECT row_number() OVER (ORDER BY points DESC, character) AS Rank, account AS "Account No", nickname AS NickName,
                character AS "Char No", own.world AS GameDB, points AS Point, wins AS Win, losses AS Loss
            FROM arena_standing own JOIN account ON serial = account
            WHERE own.world = {world} AND points >= {Thresholds[(int)(league ?? 0)]} AND points < {EndOfLeague(league)}
            ORDER BY Rank LIMIT {MaxRankingRows}
            """
        );

    /// <summary>
    /// Returns the rank of a hero from 1, in their league or in the whole world. Returns 0 if the hero has no points
    /// yet.
    /// </summary>
    public static int RankOf(Database db, ArenaStanding standing, bool inLeague)
    {
        int endOfPoints = EndOfLeague(inLeague ? standing.League : null);
        return db.QueryScalar<int>(
            $"""
            SELECT count(*) FROM arena_standing own JOIN arena_standing other USING (world)
            WHERE own.character = {standing.Character} AND other.points >= own.points AND other.points < {endOfPoints}
                AND (other.points > own.points OR other.character <= own.character)
            """
        );
    }

    /// <summary>
    /// Returns the grade of the reward that a hero would get for this week, from 1 for the best. Returns 0 if the hero
    /// has not fought this week.
    /// </summary>
    public static int RewardGradeOf(Database db, ArenaStanding standing) =>
        standing.HasFoughtThisWeek ? Math.Min(RankOf(db, standing, inLeague: true), LastGrade) : 0;

    /// <summary>Adds points to a hero, or removes them if the number is negative. Returns the new standing.</summary>
    public static ArenaStanding AddPoints(Hero hero, int points)
    {
        var standing = GetStanding(hero.Service.Db, hero);
        return Save(hero.Service.Db, standing with { Points = Math.Max(0, standing.Points + points) });
    }

    /// <summary>
    /// Stores a hero's standing in the arena, and returns it. If the present streak of wins is the hero's longest one,
    /// it is also stored as such.
    /// </summary>
    public static ArenaStanding Save(Database db, ArenaStanding standing)
    {
        standing = standing with { LongestStreak = Math.Max(standing.LongestStreak, standing.Streak) };
        db.Execute(
            $"""
            INSERT OR REPLACE INTO arena_standing (character, account, world, points, wins, losses, streak, best)
            SELECT {standing.Character}, serial, world, {standing.Points}, {standing.Wins}, {standing.Losses},
                {standing.Streak}, {standing.LongestStreak}
            FROM account WHERE serial = {standing.Account}
            """
        );
        return standing;
    }

    [ServiceCommand("sets the arena points of a player's hero")]
    public static string? Arena(LocalService service, Account nickname, int points)
    {
        var hero = Hero.FindCurrent(service, nickname.Serial);
        if (points < 0 || hero == null)
            return null;

        var standing = Save(service.Db, GetStanding(service.Db, hero) with { Points = points });
        return $"{nickname.Nickname} is in the league {standing.League}.";
    }

    /// <summary>Returns the points of a resident, which fall steeply from the best one to the last.</summary>
    /// <param name="strength">1 for the strongest resident, and almost 0 for the weakest.</param>
    private static int PointsOfResident(double strength)
    {
        double range = PointsOfBestResident - PointsOfLastResident;
        double points = PointsOfLastResident + range * Math.Pow(strength, SteepnessOfResidentPoints);

        // Rounded down to a multiple of 10.
        return (int)(points / 10) * 10;
    }

    /// <summary>
    /// Gives the residents (simulated players) of a new world arena points, the strongest the most. Each league has
    /// some of them. Most are in the low leagues, where new players meet them.
    /// </summary>
    [ResidentMigration("arena_standings")]
    private static void RankResidents(LocalService service, int world)
    {
        var strongestFirst = Residents.GetHeroes(service, world);
        foreach (var (index, hero) in strongestFirst.Index())
        {
            double strength = 1 - (double)index / strongestFirst.Count;
            int points = PointsOfResident(strength);
            Save(service.Db, MakeUpStanding(hero, points, variation: index));
        }
    }

    /// <summary>Makes up the duels of a resident. Heroes with more points have more wins.</summary>
    /// <param name="variation">
    /// A different number for each hero, so that their wins and losses look less regular.
    /// </param>
    private static ArenaStanding MakeUpStanding(Hero hero, int points, int variation)
    {
        int wins = 1 + points / PointsPerWinOfResident + variation % 3;
        int losses = 1 + points / PointsPerLossOfResident + variation * 7 % 5;

        // The second remainder keeps the streak shorter than the number of wins.
        int streak = variation % 3 % wins;
        int longestStreak = Math.Min(wins, 2 + wins / 5);
        return new(hero.Serial, hero.Account, points, wins, losses, streak, longestStreak);
    }

    /// <summary>
    /// Sends the arena's weekly rewards, and halves the points of all players. Residents (simulated players) keep
    /// theirs, because they fight no duels to win them back.
    /// </summary>
    [EventListener]
    private static void EndWeek(WeeklyReset reset)
    {
        var (service, db) = (reset.Service, reset.Service.Db);
        var standings = db.Query(
            $"SELECT * FROM arena_standing WHERE wins + losses > 0 AND account NOT IN (SELECT account FROM resident)",
            ReadStanding
        );
        foreach (var standing in standings)
            SendWeeklyReward(service, standing);

        db.Execute(
            $"""
            UPDATE arena_standing SET points = points / 2, wins = 0, losses = 0
            WHERE account NOT IN (SELECT account FROM resident)
            """
        );
    }

    /// <summary>
    /// Sends a player the reward of their grade, which depends on the rank in the league. The tables can have a grade
    /// without a reward.
    /// </summary>
    private static void SendWeeklyReward(LocalService service, ArenaStanding standing)
    {
        // The best grade is 1, and the rewards begin with it.
        int grade = RewardGradeOf(service.Db, standing);
        var rewardsByGrade = KQ_1vs1ArenaRewardData.GetDATA(standing.League);
        var reward = rewardsByGrade?.ElementAtOrDefault(grade - 1);
        if (reward == null || reward.Amount <= 0)
            return;

        var mail = new Mail("text_key_mail_arena_reward", reward.Resource, reward.Amount);
        new Ledger(service, standing.Account, "arena week").SendMailAndNotify(mail);
    }

    /// <summary>Returns the first number of points that is too high for a league. The last league has no end.</summary>
    private static int EndOfLeague(KQ_ArenaLeagueType? league) =>
        league is null or KQ_ArenaLeagueType.Master ? int.MaxValue : Thresholds[(int)league + 1];

    private static ArenaStanding ReadStanding(DatabaseRow row) =>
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
