namespace Orvane.Service;

// The tables in which runs are stored, with all changes since the first version.
public sealed partial class StageRun
{
    // "drop_plan" has one digit for each item that can drop, which is its grade. In a sweep, the digits of all runs
    // follow each other.
    [Migration("stage_run")]
    internal const string Tables = """
        CREATE TABLE stage_run (
            account INTEGER PRIMARY KEY REFERENCES account,
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            stage_id INTEGER NOT NULL,
            started TEXT NOT NULL,
            sweeps INTEGER NOT NULL,
            gold_boosts INTEGER NOT NULL,
            exp_boosts INTEGER NOT NULL,
            item_boosts INTEGER NOT NULL,
            drop_plan TEXT NOT NULL,
            terms TEXT NOT NULL,
            paid_gold INTEGER NOT NULL DEFAULT 0,
            paid_exp INTEGER NOT NULL DEFAULT 0,
            potions_taken INTEGER NOT NULL DEFAULT 0,
            settled INTEGER NOT NULL DEFAULT 0)
        """;

    // "stage_run.seen" removes this table and its column again.
    [Migration("free_run", After = "stage_run")]
    internal const string FreeRunTable = """
        ALTER TABLE stage_run ADD COLUMN free INTEGER NOT NULL DEFAULT 0;
        CREATE TABLE free_run (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            stage_id INTEGER NOT NULL,
            gold INTEGER NOT NULL,
            exp INTEGER NOT NULL,
            PRIMARY KEY (character, stage_id))
        """;

    // "unheard_start" removes this column again.
    [Migration("stage_run.asked", After = "free_run")]
    internal const string Asked = "ALTER TABLE stage_run ADD COLUMN asked TEXT NOT NULL DEFAULT ''";

    // What each run has cost.
    [Migration("run_price", After = "stage_run.asked")]
    internal const string PriceTable = """
        CREATE TABLE run_price (
            run INTEGER NOT NULL REFERENCES stage_run ON DELETE CASCADE,
            type INTEGER NOT NULL,
            amount INTEGER NOT NULL)
        """;

    // "stage_run.seen" removes this table again.
    [Migration("unheard_start", After = "run_price")]
    internal const string UnconfirmedTable = """
        CREATE TABLE unheard_start (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            stage_id INTEGER NOT NULL,
            luck INTEGER NOT NULL,
            day TEXT NOT NULL,
            PRIMARY KEY (character, stage_id));
        ALTER TABLE stage_run DROP COLUMN asked
        """;

    // True if the player has seen the run: the stage has opened, so the price is not paid back any more.
    [Migration("stage_run.seen", After = "unheard_start")]
    internal const string SeenColumn = """
        ALTER TABLE stage_run ADD COLUMN seen INTEGER NOT NULL DEFAULT 0;
        UPDATE stage_run SET seen = (character, stage_id) NOT IN (SELECT character, stage_id FROM unheard_start);
        DROP TABLE unheard_start;
        DROP TABLE free_run;
        ALTER TABLE stage_run DROP COLUMN free
        """;
}
