namespace Orvane.Service;

/// <summary>How each character has done in the stages it has played.</summary>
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
    /// In the order of the stages, because the client takes a character's chapter from the last one cleared.
    /// </summary>
    public static List<ReplyRow> Of(Hero hero) =>
        hero.Service.Db.QueryRows(
            $"""
            SELECT {hero.Slot} AS "Slot Index", stage_id AS "Stage ID", perfect AS Perfect, good AS Good, not_bad AS NotBad, failed AS Failed,
                last_clear AS "Last Clear", extra_reward AS btClearReward
            FROM stage_record WHERE character = {hero.Serial} ORDER BY stage_id
            """
        );

    /// <summary>A stage's row of a reply, as the record has it now.</summary>
    public static ReplyRow RowOf(KQ_StageDB record) =>
        new(record.ToJSON()!) { ["btClearReward"] = record.a_eExtraRewardSTATE };

    /// <summary>True also for no stage, so that one which requires none is open.</summary>
    public static bool HasCleared(Hero hero, KQ_StageData? stage) =>
        stage == null || hero.Record.GetStageDB(stage.a_iID)?.GetBestRank() < KQ_StageResult.Count;

    /// <summary>Whether any of an account's heroes has.</summary>
    public static bool HasCleared(Database db, long account, int stageId) =>
        db.QueryScalar<bool>(
            $"""
            SELECT 1 FROM stage_record JOIN character ON serial = character
            WHERE account = {account} AND stage_id = {stageId} AND perfect + good + not_bad > 0
            """
        );

    /// <summary>What he has cleared once stays open to him.</summary>
    public static bool IsOpen(Hero hero, KQ_StageData stage) =>
        HasCleared(hero, stage) || (HasCleared(hero, stage.a_vRequired) && HasCleared(hero, stage.a_vPrev));

    internal static void Load(Hero hero, KQ_CharacterDB record)
    {
        foreach (var row in Of(hero))
            record.GetStageDB(KQ_JSONCtrl.GetINT(row.Node, KQ_StageDB.m_strStageIDKEY))?.FromJSON(row.Node);
    }

    /// <summary>Null for a stage that has only been looked at.</summary>
    internal static FormattableString? Store(KQ_CharacterDB record, KQ_StageDB stage)
    {
        if (stage.GetBestRank() == KQ_StageResult.None)
            return null;
        var (clears, lastClear) = (
            stage.a_iSucceeded,
            stage.a_timeLastClear == default ? (DateTime?)null : stage.a_timeLastClear
        );

        // PERF: replacing whole rows takes a sixth longer to settle a new world, whose residents have cleared nearly
        // everything.
        return $"""
            INSERT INTO stage_record (character, stage_id, perfect, good, not_bad, failed, last_clear, extra_reward)
            VALUES ({record.a_lSerialNO}, {stage.a_vStageData!.a_iID}, {clears[0]}, {clears[1]}, {clears[
                2
            ]}, {stage.a_iFailed},
                {lastClear}, {stage.a_eExtraRewardSTATE})
            ON CONFLICT DO UPDATE SET (perfect, good, not_bad, failed, last_clear, extra_reward) =
                (excluded.perfect, excluded.good, excluded.not_bad, excluded.failed, excluded.last_clear, excluded.extra_reward)
            """;
    }
}
