namespace Orvane.Service;

/// <summary>Stores how many times each hero has won and lost each stage.</summary>
public static class StageRecords
{
    [Migration("stage_record")]
    internal const string Tables = """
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

    /// <summary>
    /// Returns a reply row for each stage that the hero has played. They are in the order of the stages, because the
    /// client opens the chapter of the last cleared row.
    /// </summary>
    public static List<ReplyRow> RowsOf(Hero hero) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", stage_id AS "Stage ID", perfect AS Perfect, good AS Good, not_bad AS NotBad, failed AS Failed,
                last_clear AS "Last Clear", extra_reward AS btClearReward
            FROM stage_record WHERE character = {hero.Serial} ORDER BY stage_id
            """
        );

    /// <summary>Creates the reply row of a stage from the hero's record.</summary>
    public static ReplyRow RowOf(KQ_StageDB record) =>
        new(record.ToJSON()!) { ["btClearReward"] = record.a_eExtraRewardSTATE };

    /// <summary>
    /// True if the hero has won the stage at least once. Also true for null, so that a stage that requires no other is
    /// unlocked.
    /// </summary>
    public static bool HasCleared(Hero hero, KQ_StageData? stage)
    {
        if (stage == null)
            return true;

        var record = hero.Record.GetStageDB(stage.a_iID);
        return record != null && record.GetBestRank().IsVictory();
    }

    /// <summary>True if any hero of the account has won the stage at least once.</summary>
    public static bool HasCleared(Database db, long account, int stageId) =>
        db.QueryScalar<bool>(
            $"""
            SELECT 1 FROM stage_record JOIN character ON serial = character
            WHERE account = {account} AND stage_id = {stageId} AND perfect + good + not_bad > 0
            """
        );

    /// <summary>
    /// True if the hero has cleared all stages that this one requires. A stage that the hero has cleared stays
    /// unlocked.
    /// </summary>
    public static bool IsUnlocked(Hero hero, KQ_StageData stage) =>
        HasCleared(hero, stage) || (HasCleared(hero, stage.a_vRequired) && HasCleared(hero, stage.a_vPrev));

    /// <summary>Reads the stages of a hero from the database into the hero's record.</summary>
    internal static void LoadInto(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in RowsOf(hero))
            record.GetStageDB(KQ_JSONCtrl.GetINT(row.Node, KQ_StageDB.m_strStageIDKEY))?.FromJSON(row.Node);
    }

    /// <summary>
    /// Returns the statement that writes the record of a stage to the database, or null if the hero has never played
    /// it.
    /// </summary>
    internal static FormattableString? CreateSaveStatement(KQ_CharacterDB record, KQ_StageDB stage)
    {
        if (stage.GetBestRank() == KQ_StageResult.None)
            return null;

        int perfect = stage.a_iSucceeded[(int)KQ_StageResult.Perfect];
        int good = stage.a_iSucceeded[(int)KQ_StageResult.Good];
        int notBad = stage.a_iSucceeded[(int)KQ_StageResult.NotBad];
        DateTime? lastClear = stage.a_timeLastClear == default ? null : stage.a_timeLastClear;

        // PERF: INSERT OR REPLACE would take a sixth longer. That matters when a new world gets its residents,
        // simulated players who have cleared nearly all stages.
        return $"""
            INSERT INTO stage_record (character, stage_id, perfect, good, not_bad, failed, last_clear, extra_reward)
            VALUES ({record.a_lSerialNO}, {stage.a_vStageData!.a_iID}, {perfect}, {good}, {notBad}, {stage.a_iFailed},
                {lastClear}, {stage.a_eExtraRewardSTATE})
            ON CONFLICT DO UPDATE SET (perfect, good, not_bad, failed, last_clear, extra_reward) =
                (excluded.perfect, excluded.good, excluded.not_bad, excluded.failed, excluded.last_clear, excluded.extra_reward)
            """;
    }
}
