namespace Orvane.Service;

/// <summary>How each character has done in the stages it has played.</summary>
public static class StageRecords
{
    public const string Tables = """
        CREATE TABLE stage_record (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            stage_id INTEGER NOT NULL,
            perfect INTEGER NOT NULL DEFAULT 0,
            good INTEGER NOT NULL DEFAULT 0,
            not_bad INTEGER NOT NULL DEFAULT 0,
            failed INTEGER NOT NULL DEFAULT 0,
            last_clear TEXT,
            extra_reward INTEGER NOT NULL DEFAULT 0,
            PRIMARY KEY (character, stage_id))
        """;

    /// <summary>In the order of the stages, because the client takes a character's chapter from the last one cleared.</summary>
    public static List<Row> Of(Database db, long account) => db.Rows(
        $"""
        SELECT slot AS "Slot Index", stage_id AS "Stage ID", perfect AS Perfect, good AS Good, not_bad AS NotBad, failed AS Failed,
            last_clear AS "Last Clear", extra_reward AS btClearReward
        FROM stage_record JOIN character ON serial = character WHERE account = {account} ORDER BY stage_id
        """);
}
