using static Orvane.Game.KQ_MercenaryKindType;

namespace Orvane.Service;

/// <summary>A hero's place in one of a world's four lists.</summary>
public sealed record MercenaryStanding(
    int Rank,
    long Hero,
    long Account,
    string Nickname,
    int ClassId,
    long Experience,
    int Points
);

/// <summary>Selection and command points, their rankings, and the end of their week.</summary>
public static class MercenaryPoints
{
    public const int TitledRanks = 3;

    // "reached" only grows, so of two with equal points the one with the smaller number had them first.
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

    public static readonly IReadOnlyList<KQ_MercenaryKindType> Kinds = [Selection, Command];

    /// <summary>The last rank is that of the week before, if it gave a title.</summary>
    public static (int Total, int Week, int LastRank) Of(Hero hero, KQ_MercenaryKindType kind) =>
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

    /// <summary>All who have points, the best first.</summary>
    public static List<MercenaryStanding> Ranking(Database db, int world, KQ_MercenaryKindType kind, bool total) =>
        db.Query(
            $"""
            SELECT row_number() OVER (ORDER BY points DESC, reached) AS rank, * FROM (
                SELECT character.serial, character.account, nickname, class, exp, reached, iif({total}, total, week) AS points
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

    public static float PercentOf(int rank, int ranked) => ranked == 0 ? 0 : 100f * rank / ranked;

    [EventListener]
    private static void EndWeek(WeeklyReset reset)
    {
        var (service, db) = (reset.Service, reset.Service.Db);
        db.Execute($"UPDATE mercenary_points SET last_rank = 0");
        foreach (
            var (world, kind) in Enumerable.Range(1, LocalService.WorldCount).SelectMany(_ => Kinds, ValueTuple.Create)
        )
        {
            var ranking = Ranking(db, world, kind, total: false);
            foreach (var best in ranking.Take(TitledRanks))
            {
                db.Execute(
                    $"UPDATE mercenary_points SET last_rank = {best.Rank} WHERE character = {best.Hero} AND kind = {kind}"
                );
            }
            foreach (var standing in ranking.Where(one => !Residents.IsResident(db, one.Account)))
                Reward(service, standing, kind, ranking.Count);
        }

        db.Execute($"UPDATE mercenary_points SET week = 0");
        MercenaryTitles.TellAll(service);
    }

    private static void Reward(LocalService service, MercenaryStanding standing, KQ_MercenaryKindType kind, int ranked)
    {
        var row = KQ_WeekMercenaryGradeData.GetMercenaryGradeData(kind, standing.Rank)
            ?? KQ_WeekMercenaryGradeData.GetMercenaryGradeData(kind, PercentOf(standing.Rank, ranked), bRanking: false);
        string heading = kind == Selection ? "text_key_mail_mercenary_selection" : "text_key_mail_mercenary_command";
        if (row != null)
        {
            new Ledger(service, standing.Account, "mercenary week").SendAndNotify(
                new Mail(heading, row.a_eRewardType, row.a_iRewardVaiue) { Title = $"{standing.Rank}" }
            );
        }
    }

    // The best of them earns in a week a little less than ten raids give. The two kinds have different leaders.
    [ResidentMigration("mercenary points")]
    private static void Enlist(LocalService service, int world)
    {
        var residents = Residents.Of(service, world).Where((_, place) => place % 2 == 0).Take(RankedResidents).ToList();
        int days = (service.Now - ResetSchedule.StartOfWeek(service.Now)).Days;
        foreach (var (index, hero) in residents.Index())
        {
            foreach (var kind in Kinds)
            {
                int place = kind == Selection ? index : index ^ 1;
                int daily = (int)((kind == Selection ? 92 : 55) * Math.Pow(0.9, place)) + 1;
                int total = place < TitledRanks ? 27_400 - 2_730 * place : (int)(24_000 * Math.Pow(0.83, place));
                Add(hero, kind, total);
                service.Db.Execute(
                    $"""
                    UPDATE mercenary_points
                    SET week = {daily * Math.Max(days, 1)}, resident_daily = {daily}, last_rank = {(
                        place < TitledRanks ? place + 1 : 0
                    )}
                    WHERE character = {hero.Serial} AND kind = {kind}
                    """
                );
            }
        }
    }

    [EventListener]
    private static void ServeDaily(DailyReset reset) =>
        reset.Service.Db.Execute(
            $"UPDATE mercenary_points SET total = total + resident_daily, week = week + resident_daily WHERE resident_daily > 0"
        );
}
