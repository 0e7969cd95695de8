using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Service;

/// <summary>A hero's place in one of the mercenary rankings of a world.</summary>
public sealed record MercenaryStanding(
    int Rank,
    long Hero,
    long Account,
    string Nickname,
    int ClassId,
    long Experience,
    int Points
);

/// <summary>
/// Selection points (for being hired) and command points (for hiring) of each hero, their rankings, and the rewards of
/// each week.
/// </summary>
public static class MercenaryPoints
{
    // "reached" is a number that rises with each change. Of two heroes with equal points, the one with the smaller
    // number had them first.
    [Migration("mercenary points")]
    internal const string Tables = """
        CREATE TABLE mercenary_points (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            kind INTEGER NOT NULL,
            total INTEGER NOT NULL,
            week INTEGER NOT NULL,
            reached INTEGER NOT NULL,
            last_rank INTEGER NOT NULL DEFAULT 0,
            resident_daily INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (character, kind))
        """;

    private const int RankedResidents = 30;

    // Residents earn these points each day. The best resident earns a little less in a week than a player in ten raids.
    private const int DailySelectionOfBestResident = 92;
    private const int DailyCommandOfBestResident = 55;

    // The titled residents have more than the 20,000 points that the highest grade needs.
    private const int TotalOfBestResident = 27_400;
    private const int TotalDifferenceOfTitles = 2_730;

    // What the best resident would have if there were no titles, and which part of that each further place keeps.
    private const int TotalOfBestWithoutTitles = 24_000;
    private const double ShareOfPlaceAbove = 0.83;

    public static readonly IReadOnlyList<KQ_MercenaryKindType> Kinds = [Selection, Command];

    /// <summary>
    /// Returns the points that a hero has earned altogether and in this week, and the rank of the week before. The rank
    /// is 0 if it gave no title.
    /// </summary>
    public static (int Total, int Week, int LastRank) Load(Hero hero, KQ_MercenaryKindType kind) =>
        hero
            .Service.Db.Query(
                $"SELECT * FROM mercenary_points WHERE character = {hero.Serial} AND kind = {kind}",
                row => (row.Int("total"), row.Int("week"), row.Int("last_rank"))
            )
            .FirstOrDefault();

    public static void Add(Hero hero, KQ_MercenaryKindType kind, int points) =>
        hero.Service.Db.Execute(
            $"""
            INSERT INTO mercenary_points (character, kind, total, week, reached)
            VALUES ({hero.Serial}, {kind}, {points}, {points}, (SELECT coalesce(max(reached), 0) + 1 FROM mercenary_points))
            ON CONFLICT DO UPDATE SET total = total + {points}, week = week + {points}, reached = excluded.reached
            """
        );

    /// <summary>
    /// Returns all heroes of a world who have points, the best first: either by the points of all time or by those of
    /// this week.
    /// </summary>
    public static List<MercenaryStanding> GetRanking(
        Database db,
        int world,
        KQ_MercenaryKindType kind,
        bool ofAllTime
    ) =>
        db.Query(
            $"""
            SELECT row_number() OVER (ORDER BY points DESC, reached) AS rank, * FROM (
                SELECT character.serial, character.account, nickname, class, exp, reached, iif({ofAllTime}, total, week) AS points
                FROM mercenary_points JOIN character ON character.serial = character JOIN account ON account.serial = character.account
                WHERE world = {world} AND kind = {kind})
            WHERE points > 0 ORDER BY rank
            """,
            row => new MercenaryStanding(
                row.Int("rank"),
                row.Long("serial"),
                row.Long("account"),
                row.Text("nickname"),
                row.Int("class"),
                row.Long("exp"),
                row.Int("points")
            )
        );

    /// <summary>Returns which part of the ranked heroes is at least as good as a rank, in per cent.</summary>
    public static float PercentOf(int rank, int rankedHeroes) => rankedHeroes == 0 ? 0 : 100f * rank / rankedHeroes;

    /// <summary>
    /// Ends a week of the rankings by mercenary points: sends the rewards, gives the best heroes a title for the next
    /// week, and starts the points again.
    /// </summary>
    [EventListener]
    private static void EndWeek(WeeklyReset reset)
    {
        var service = reset.Service;

        // The column "last_rank" decides who has a title. The titles of the last week end now, and the next step gives
        // new ones.
        service.Db.Execute($"UPDATE mercenary_points SET last_rank = 0");
        for (int world = 1; world <= LocalService.WorldCount; world++)
        {
            foreach (var kind in Kinds)
                RewardRanking(service, world, kind);
        }

        service.Db.Execute($"UPDATE mercenary_points SET week = 0");
        MercenaryTitles.SendToAllPlayers(service);
    }

    /// <summary>
    /// Stores the ranks in one of the weekly rankings that give a title, and sends each player the reward of their
    /// rank. Residents (simulated players) can have titles, but need no rewards.
    /// </summary>
    private static void RewardRanking(LocalService service, int world, KQ_MercenaryKindType kind)
    {
        var ranking = GetRanking(service.Db, world, kind, ofAllTime: false);
        foreach (var standing in ranking.Take(KQ_MercenaryGradeData.TitledRanks))
        {
            service.Db.Execute(
                $"UPDATE mercenary_points SET last_rank = {standing.Rank} WHERE character = {standing.Hero} AND kind = {kind}"
            );
        }

        foreach (var standing in ranking)
        {
            if (!Residents.IsResident(service.Db, standing.Account))
                SendReward(service, standing, kind, ranking.Count);
        }
    }

    /// <summary>
    /// Sends the reward of a weekly rank by mail. The first ranks have rewards of their own. All others are rewarded by
    /// the percentage of heroes who are as good or better.
    /// </summary>
    private static void SendReward(
        LocalService service,
        MercenaryStanding standing,
        KQ_MercenaryKindType kind,
        int rankedHeroes
    )
    {
        float percent = PercentOf(standing.Rank, rankedHeroes);
        var rewardRow = KQ_WeekMercenaryGradeData.GetMercenaryGradeData(kind, standing.Rank)
            ?? KQ_WeekMercenaryGradeData.GetMercenaryGradeData(kind, percent, bRanking: false);
        if (rewardRow == null)
            return;

        string heading = kind == Selection ? "text_key_mail_mercenary_selection" : "text_key_mail_mercenary_command";
        var mail = new Mail(heading, rewardRow.a_eRewardType, rewardRow.a_iRewardVaiue) { Title = $"{standing.Rank}" };
        new Ledger(service, standing.Account, "mercenary week").SendMailAndNotify(mail);
    }

    /// <summary>
    /// Gives every second resident (simulated player) mercenary points, so that new players have a ranking to climb.
    /// </summary>
    [ResidentMigration("mercenary points")]
    private static void RankResidents(LocalService service, int world)
    {
        var residents = Residents
            .GetHeroes(service, world)
            .Where((_, index) => index % 2 == 0)
            .Take(RankedResidents)
            .ToList();
        foreach (var (index, hero) in residents.Index())
        {
            // Neighbours swap places in the second ranking, so that it has another leader.
            int neighbour = index ^ 1;
            AddResidentPoints(hero, Selection, place: index);
            AddResidentPoints(hero, Command, place: neighbour);
        }
    }

    /// <summary>
    /// Returns the points that a resident (simulated player) has earned altogether. Place 0 is the best.
    /// </summary>
    private static int TotalOfResident(int place)
    {
        bool hasTitle = place < KQ_MercenaryGradeData.TitledRanks;
        return hasTitle
            ? TotalOfBestResident - TotalDifferenceOfTitles * place
            : (int)(TotalOfBestWithoutTitles * Math.Pow(ShareOfPlaceAbove, place));
    }

    /// <summary>
    /// Gives a resident (simulated player) the mercenary points of a place in a ranking, as if they had earned them
    /// every day. Place 0 is the best.
    /// </summary>
    private static void AddResidentPoints(Hero hero, KQ_MercenaryKindType kind, int place)
    {
        // On the first day of the week, no day has passed yet, but residents get the points of one. Without points,
        // they would be missing from the ranking.
        var now = hero.Service.Now;
        int daysSinceWeekStart = (now - ResetSchedule.StartOfWeek(now)).Days;
        int dailyPoints = DailyPointsOfResident(kind, place);
        int pointsThisWeek = dailyPoints * Math.Max(daysSinceWeekStart, 1);
        int lastRank = place < KQ_MercenaryGradeData.TitledRanks ? place + 1 : 0;

        // This stores the points of all time. The statement below sets the other columns of the same row.
        Add(hero, kind, TotalOfResident(place));

        // "resident_daily" is added to the points every day.
        hero.Service.Db.Execute(
            $"""
            UPDATE mercenary_points SET week = {pointsThisWeek}, resident_daily = {dailyPoints}, last_rank = {lastRank}
            WHERE character = {hero.Serial} AND kind = {kind}
            """
        );
    }

    /// <summary>Returns what a resident earns each day. Each place earns a tenth less than the one above.</summary>
    private static int DailyPointsOfResident(KQ_MercenaryKindType kind, int place)
    {
        int dailyOfBest = kind == Selection ? DailySelectionOfBestResident : DailyCommandOfBestResident;
        return (int)(dailyOfBest * Math.Pow(0.9, place)) + 1;
    }

    [EventListener]
    private static void AddDailyPointsOfResidents(DailyReset reset) =>
        reset.Service.Db.Execute(
            $"""
            UPDATE mercenary_points SET total = total + resident_daily, week = week + resident_daily
            WHERE resident_daily > 0
            """
        );
}
