using System.Text.Json;

namespace Orvane.Service;

/// <summary>One line of what a start costs.</summary>
/// <param name="WhenShort">How whoever has less is refused.</param>
public sealed record Price(KQ_ResourceType Type, long Amount, int WhenShort = Refusal.UnspecifiedReason);

/// <summary>What a hero asks for when he starts a run.</summary>
/// <param name="Rate">How many times the reward, or which of several. A sweep has none.</param>
/// <param name="Sweeps">The repetitions of a sweep; 0 for a run that is played.</param>
/// <param name="IsFree">A lesson.</param>
public sealed record RunRequest(
    Ledger Ledger,
    Hero Hero,
    KQ_StageData Stage,
    int Rate = 0,
    int Sweeps = 0,
    bool IsFree = false
);

// The answer to a start may be lost, or the game may end before it has opened the stage. Such a run is undone as soon
// as its player signs in again or begins something else, and he has his price back.
public sealed partial class StageRun
{
    // What a run has cost.
    [Migration("run_price", After = "stage_run.asked")]
    internal const string PriceTable = """
        CREATE TABLE run_price (
            run INTEGER NOT NULL REFERENCES stage_run ON DELETE CASCADE,
            type INTEGER NOT NULL,
            amount INTEGER NOT NULL)
        """;

    // The starts of which nothing has shown yet that their players know. The luck outlasts a run that is undone, and is
    // that of the next one there: or whoever has seen what it will bring could begin until that is good.
    [Migration("unheard_start", After = "run_price")]
    internal const string UnheardTable = """
        CREATE TABLE unheard_start (
            character INTEGER NOT NULL REFERENCES character ON DELETE CASCADE,
            stage_id INTEGER NOT NULL,
            luck INTEGER NOT NULL,
            day TEXT NOT NULL,
            PRIMARY KEY (character, stage_id));
        ALTER TABLE stage_run DROP COLUMN asked
        """;

    /// <summary>The same hero has begun there today and never heard of it. That has been counted already.</summary>
    public bool IsRepeated { get; private set; }

    /// <summary>Charges the price and opens the run, in place of any other.</summary>
    /// <param name="priceOf">Asked once he has back what an unheard start had cost.</param>
    /// <param name="promise">Draws what the run will need to be paid. It is kept, and read with
    /// <see cref="ReadTerms"/>.</param>
    public static StageRun Start(RunRequest request, Func<List<Price>> priceOf, Func<object>? promise = null)
    {
        var (hero, stage, db) = (request.Hero, request.Stage, request.Hero.Service.Db);
        UndoUnheard(request.Ledger);
        var price = priceOf();
        var today = hero.Service.Now.Date;
        var (luck, day) = db.Query(
                $"SELECT luck, day FROM unheard_start WHERE character = {hero.Serial} AND stage_id = {stage.a_iID}",
                row => (row.Int("luck"), row.Date("day"))
            )
            .FirstOrDefault((LocalRandom.Range(0, int.MaxValue), default));
        db.Execute(
            $"""
            INSERT OR REPLACE INTO unheard_start (character, stage_id, luck, day)
            VALUES ({hero.Serial}, {stage.a_iID}, {luck}, {today})
            """
        );

        var run = WithLuck(luck, () =>
        {
            string terms = promise == null ? "" : JsonSerializer.Serialize(promise());
            return StartWithoutCharging(hero, stage, request.Sweeps, terms, free: request.IsFree);
        });
        run.IsRepeated = day == today;

        // The reply tells what he has left also when it takes nothing.
        price.ForEach(line => run.Charge(request.Ledger, line));
        return run;
    }

    /// <summary>
    /// Gives back what the account's run has cost, if its player has never heard of it, and forgets it.
    /// </summary>
    public static void UndoUnheard(Ledger ledger)
    {
        var (db, account) = (ledger.Service.Db, ledger.Account);
        if (
            !db.QueryScalar<bool>(
                $"SELECT 1 FROM stage_run JOIN unheard_start USING (character, stage_id) WHERE account = {account}"
            )
        )
        {
            return;
        }
        foreach (
            var (type, amount) in db.Query($"SELECT type, amount FROM run_price WHERE run = {account}", row =>
                ((KQ_ResourceType)row.Int("type"), row.Long("amount"))
            )
        )
        {
            ledger.Pay(type, amount);
        }
        Forget(db, account);
    }

    /// <summary>
    /// Where no start call comes first: whatever else was begun ends there, and nothing pays it any more.
    /// </summary>
    public static void Leave(Ledger ledger)
    {
        UndoUnheard(ledger);
        Forget(ledger.Service.Db, ledger.Account);
    }

    /// <summary>
    /// A scene has opened on his screen. A game that had not heard the answer would have loaded the account before.
    /// </summary>
    internal static void OpenedOn(Hero hero)
    {
        Heard(Read(hero));

        // The intro has no start that would end the try before.
        NoteLosses(hero.Service.Db, hero.Account);
    }

    /// <summary>Takes a part of what the start costs, or refuses the call.</summary>
    public void Charge(Ledger ledger, Price line)
    {
        ledger.Charge(line.Type, line.Amount, line.WhenShort);
        if (line.Amount > 0)
        {
            Db.Execute(
                $"INSERT INTO run_price (run, type, amount) VALUES ({Hero.Account}, {line.Type}, {line.Amount})"
            );
        }
    }

    public T ReadTerms<T>() => JsonSerializer.Deserialize<T>(Terms)!;

    /// <summary>Notes how much of what was promised has been kept.</summary>
    public void Note(object terms)
    {
        Terms = JsonSerializer.Serialize(terms);
        Db.Execute($"UPDATE stage_run SET terms = {Terms} WHERE account = {Hero.Account}");
    }

    /// <summary>Takes along what has been paid for besides the start.</summary>
    public void Equip(Boosts boosts)
    {
        Boosts = boosts;
        Db.Execute(
            $"""
            UPDATE stage_run SET (gold_boosts, exp_boosts, item_boosts) = ({boosts.Gold}, {boosts.Experience}, {boosts.Items})
            WHERE account = {Hero.Account}
            """
        );
    }

    /// <summary>A game that signs in, or loads the account again, goes by what it loads.</summary>
    [EventListener]
    internal static void UndoUnheard(AccountLoggedIn login) =>
        UndoUnheard(new Ledger(login.Service, login.Account.Serial, "unheard start"));

    private static StageRun? Heard(StageRun? run)
    {
        run?.Db.Execute(
            $"DELETE FROM unheard_start WHERE character = {run.Hero.Serial} AND stage_id = {run.Stage.a_iID}"
        );
        return run;
    }

    /// <summary>Draws as that luck has it. What is drawn afterwards has nothing to do with it.</summary>
    private static T WithLuck<T>(int luck, Func<T> draw)
    {
        int next = LocalRandom.Range(0, int.MaxValue);
        Seed(luck);
        try
        {
            return draw();
        }
        finally
        {
            Seed(next);
        }

        static void Seed(int seed)
        {
            LocalRandom.Seed(seed);
            KQ_Util.RandomSeed(seed);
        }
    }
}
