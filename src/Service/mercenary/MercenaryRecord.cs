namespace Orvane.Service;

/// <summary>What a hero has beside his ranked points: the state of his training, and his melee points.</summary>
public sealed class MercenaryRecord
{
    [Migration("mercenary")]
    internal const string Tables = """
        CREATE TABLE mercenary (
            character INTEGER PRIMARY KEY REFERENCES character ON DELETE CASCADE,
            score INTEGER NOT NULL,
            play_time REAL NOT NULL,
            clears INTEGER NOT NULL,
            clears_today INTEGER NOT NULL,
            melee INTEGER NOT NULL)
        """;

    [Migration("mercenary.saved", After = "mercenary")]
    internal const string TimeOfTraining = "ALTER TABLE mercenary ADD COLUMN trained TEXT";

    private readonly Hero hero;

    private MercenaryRecord(Hero hero) => this.hero = hero;

    public int Score { get; set; }

    public float PlayTime { get; set; }

    /// <summary>When its state was last told; none before that.</summary>
    public DateTime? Trained { get; set; }

    public int Clears { get; set; }

    public int ClearsToday { get; set; }

    public int MeleePoints { get; set; }

    public static MercenaryRecord Of(Hero hero) =>
        hero.Service.Db.Query($"SELECT * FROM mercenary WHERE character = {hero.Serial}", row => new MercenaryRecord(
                hero
            )
            {
                Score = row.Int("score"),
                PlayTime = row.Get<float>("play_time"),
                Trained = row.Get<DateTime?>("trained"),
                Clears = row.Int("clears"),
                ClearsToday = row.Int("clears_today"),
                MeleePoints = row.Int("melee"),
            })
            .FirstOrDefault()
        ?? new MercenaryRecord(hero);

    public void Save() =>
        hero.Service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO mercenary (character, score, play_time, clears, clears_today, melee, trained)
            VALUES ({hero.Serial}, {Score}, {PlayTime}, {Clears}, {ClearsToday}, {MeleePoints}, {Trained})
            """
        );

    /// <summary>The hero's row in the account's load.</summary>
    public ReplyRow ToRow()
    {
        var selection = MercenaryPoints.Of(hero, KQ_MercenaryKindType.Selection);
        var command = MercenaryPoints.Of(hero, KQ_MercenaryKindType.Command);
        return new ReplyRow
        {
            ["Slot Index"] = hero.Slot,
            ["Serial No"] = hero.Serial,
            ["Mini game score"] = Score,
            ["Play Time"] = PlayTime,
            ["Clears"] = Clears,
            ["Melee Point"] = MeleePoints,
            ["Mercenary Point"] = selection.Total,
            ["Week Mercenary Point"] = selection.Week,
            ["Command Point"] = command.Total,
            ["Week Command Point"] = command.Week,
        };
    }

    [EventListener]
    private static void StartDay(DailyReset reset) =>
        reset.Service.Db.Execute($"UPDATE mercenary SET clears_today = 0 WHERE clears_today > 0");
}
