namespace Orvane.Service;

/// <summary>
/// The state of a hero's training game, and the hero's melee points. <see cref="MercenaryPoints"/> has the ranked
/// points of mercenaries.
/// </summary>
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

    /// <summary>Score of the training game that the hero has begun, or 0.</summary>
    public int Score { get; set; }

    /// <summary>Seconds that the hero has played the begun training game.</summary>
    public float PlayTime { get; set; }

    /// <summary>When the client last reported the training game, or null if it never has.</summary>
    public DateTime? LastReport { get; set; }

    /// <summary>How many times the hero has won the training game.</summary>
    public int Clears { get; set; }

    /// <summary>How many times the hero has won the training game since the daily reset.</summary>
    public int ClearsToday { get; set; }

    public int MeleePoints { get; set; }

    /// <summary>
    /// Returns what a hero has reached in the mercenaries' training game and in free fights. A hero without a stored
    /// record gets an empty one.
    /// </summary>
    public static MercenaryRecord Load(Hero hero)
    {
        var storedRecord = hero.Service.Db.Query(
            $"SELECT * FROM mercenary WHERE character = {hero.Serial}",
            row => new MercenaryRecord(hero)
            {
                Score = row.Int("score"),
                PlayTime = row.Get<float>("play_time"),
                LastReport = row.Get<DateTime?>("trained"),
                Clears = row.Int("clears"),
                ClearsToday = row.Int("clears_today"),
                MeleePoints = row.Int("melee"),
            }
        );
        return storedRecord.FirstOrDefault() ?? new MercenaryRecord(hero);
    }

    public void Save() =>
        hero.Service.Db.Execute(
            $"""
            INSERT OR REPLACE INTO mercenary (character, score, play_time, clears, clears_today, melee, trained)
            VALUES ({hero.Serial}, {Score}, {PlayTime}, {Clears}, {ClearsToday}, {MeleePoints}, {LastReport})
            """
        );

    /// <summary>Returns the reply row with which the client loads this record and the mercenary points.</summary>
    public ReplyRow ToRow()
    {
        var selection = MercenaryPoints.Load(hero, KQ_MercenaryKindType.Selection);
        var command = MercenaryPoints.Load(hero, KQ_MercenaryKindType.Command);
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
    private static void ResetDailyClears(DailyReset reset) =>
        reset.Service.Db.Execute($"UPDATE mercenary SET clears_today = 0 WHERE clears_today > 0");
}
