using System.Text.Json;

namespace Orvane.Service;

/// <summary>One part of the price of a start.</summary>
/// <param name="ErrorCode">Result with which the start is refused if the player has too little.</param>
public sealed record Price(KQ_ResourceType Type, long Amount, int ErrorCode = Refusal.UnspecifiedReason);

/// <summary>What a client asks for when a hero starts a run.</summary>
/// <param name="Rate">Choice that some modes offer: a factor for the reward, or one of several rewards.</param>
/// <param name="Sweeps">How many times a sweep clears the stage, or 0 if the player fights.</param>
/// <param name="IsFree">True for a tutorial.</param>
public sealed record RunRequest(
    Ledger Ledger,
    Hero Hero,
    KQ_StageData Stage,
    int Rate = 0,
    int Sweeps = 0,
    bool IsFree = false
);

// How a run begins. The reply to a start can be lost, or the player can close the game before the stage opens. So a
// start is unconfirmed until the client shows that it knows of the run. If the player logs in or starts something else
// before that, they get the price back.
public sealed partial class StageRun
{
    /// <summary>How many times rarer each grade of drops is than the grade below.</summary>
    private const int GradeRarity = 3;

    // What each run has cost.
    [Migration("run_price", After = "stage_run.asked")]
    internal const string PriceTable = """
        CREATE TABLE run_price (
            run INTEGER NOT NULL REFERENCES stage_run ON DELETE CASCADE,
            type INTEGER NOT NULL,
            amount INTEGER NOT NULL)
        """;

    // The unconfirmed starts. "luck" is the random seed of the run. It is kept after a refund, and used for the next
    // start in the same stage. Otherwise players could see the reward and start again until it is good.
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

    /// <summary>
    /// True if the hero has already started this stage today, and that start was never confirmed. Missions have counted
    /// it then.
    /// </summary>
    public bool IsRepeated { get; private set; }

    /// <summary>Charges the price and starts a run, which replaces any other run of the account.</summary>
    /// <param name="choosePrice">Returns the price. It runs after the refund of an unconfirmed start, so that it sees
    /// what the player really has.</param>
    /// <param name="drawTerms">Draws what the run promises. It is stored with the run, and
    /// <see cref="ReadTerms"/> returns it.</param>
    public static StageRun Start(RunRequest request, Func<List<Price>> choosePrice, Func<object>? drawTerms = null)
    {
        var hero = request.Hero;
        var stage = request.Stage;
        var db = hero.Service.Db;
        var today = hero.Service.Now.Date;
        RefundUnconfirmedStart(request.Ledger);
        var prices = choosePrice();

        int newSeed = LocalRandom.Range(0, int.MaxValue);
        var (seed, dayOfEarlierStart) = db.Query(
                $"SELECT luck, day FROM unheard_start WHERE character = {hero.Serial} AND stage_id = {stage.a_iID}",
                row => (row.Int("luck"), row.Date("day"))
            )
            .FirstOrDefault((newSeed, default));
        db.Execute(
            $"""
            INSERT OR REPLACE INTO unheard_start (character, stage_id, luck, day)
            VALUES ({hero.Serial}, {stage.a_iID}, {seed}, {today})
            """
        );

        var run = RunWithSeed(seed, () =>
        {
            string terms = drawTerms == null ? "" : JsonSerializer.Serialize(drawTerms());
            return StartWithoutCharging(hero, stage, request.Sweeps, terms, free: request.IsFree);
        });
        run.IsRepeated = dayOfEarlierStart == today;

        // Prices of 0 are charged too, because the reply then tells the client how much the player has.
        foreach (var price in prices)
            run.Charge(request.Ledger, price);
        return run;
    }

    /// <summary>Starts a run that replaces any other run of the account. The caller has to charge the price.</summary>
    /// <param name="grade">Grade of all drops. If it is null, each is drawn from the grades of the stage.</param>
    public static StageRun StartWithoutCharging(
        Hero hero,
        KQ_StageData stage,
        int sweeps = 0,
        string terms = "",
        KQ_ItemGradeType? grade = null,
        bool free = false
    )
    {
        var service = hero.Service;
        int dropCount = stage.a_iDropMAX * Math.Max(1, sweeps);
        var grades = Enumerable.Range(0, dropCount).Select(_ => grade ?? DrawGrade(service, stage));
        string dropPlan = string.Concat(grades.Select(dropGrade => (int)dropGrade));
        Delete(service.Db, hero.Account);

        // A free run counts as paid what earlier free runs of the stage have paid.
        service.Db.Execute(
            $"""
            INSERT INTO stage_run (account, character, stage_id, started, sweeps, gold_boosts, exp_boosts, item_boosts, drop_plan, terms,
                free, paid_gold, paid_exp)
            SELECT {hero.Account}, {hero.Serial}, {stage.a_iID}, {service.Now}, {sweeps}, 0, 0, 0, {dropPlan}, {terms},
                {free}, coalesce(max(gold), 0), coalesce(max(exp), 0)
            FROM free_run WHERE {free} AND character = {hero.Serial} AND stage_id = {stage.a_iID}
            """
        );
        return Load(hero)!;
    }

    /// <summary>
    /// Draws the grade of a drop from the grades of the stage. Bonus events make the highest of them more likely.
    /// </summary>
    internal static KQ_ItemGradeType DrawGrade(LocalService service, KQ_StageData stage)
    {
        int highestStep = Math.Max(0, stage.a_iDropGradeMAX - stage.a_iDropGradeMIN);
        int[] weights = new int[highestStep + 1];
        for (int step = 0; step <= highestStep; step++)
            weights[step] = 100 * (int)Math.Pow(GradeRarity, highestStep - step);

        weights[highestStep] += RunLimits.GetEventBonusPercent(
            service,
            KQ_EventType.hottime_itemgraderate,
            service.Now
        );
        int drawnStep = KQ_Util.Pick(weights, 1)![0];
        return (KQ_ItemGradeType)(stage.a_iDropGradeMIN + drawnStep);
    }

    /// <summary>
    /// Deletes the account's run and pays its price back, if the client may never have got the reply to the start.
    /// </summary>
    public static void RefundUnconfirmedStart(Ledger ledger)
    {
        var db = ledger.Service.Db;
        long account = ledger.Account;
        bool isUnconfirmed = db.QueryScalar<bool>(
            $"SELECT 1 FROM stage_run JOIN unheard_start USING (character, stage_id) WHERE account = {account}"
        );
        if (!isUnconfirmed)
            return;

        var chargedPrices = db.Query($"SELECT type, amount FROM run_price WHERE run = {account}", row =>
            (Type: row.Get<KQ_ResourceType>("type"), Amount: row.Long("amount"))
        );
        foreach (var (type, amount) in chargedPrices)
            ledger.Pay(type, amount);
        Delete(db, account);
    }

    /// <summary>
    /// Ends the account's run without a payment, because the player begins something that has no start call of its own.
    /// </summary>
    public static void EndWithoutPay(Ledger ledger)
    {
        RefundUnconfirmedStart(ledger);
        Delete(ledger.Service.Db, ledger.Account);
    }

    /// <summary>
    /// Confirms the start of a hero's run, because the client has opened the stage. A client that had not got the reply
    /// to the start would have loaded the account first.
    /// </summary>
    internal static void OnStageOpened(Hero hero)
    {
        Load(hero)?.ConfirmStart();

        // The intro has no start call, which would otherwise store what the last try has paid.
        SaveFreeEarnings(hero.Service.Db, hero.Account);
    }

    /// <summary>
    /// Charges a part of the price, and remembers it for a refund. Refuses if the player has too little.
    /// </summary>
    public void Charge(Ledger ledger, Price price)
    {
        ledger.Charge(price.Type, price.Amount, price.ErrorCode);
        if (price.Amount > 0)
        {
            Db.Execute(
                $"INSERT INTO run_price (run, type, amount) VALUES ({Hero.Account}, {price.Type}, {price.Amount})"
            );
        }
    }

    /// <summary>Returns what the mode has promised for this run when it started.</summary>
    public T ReadTerms<T>() => JsonSerializer.Deserialize<T>(Terms)!;

    /// <summary>
    /// Replaces what the mode has promised for this run, for example because a part of it has been paid.
    /// </summary>
    public void SaveTerms(object terms)
    {
        Terms = JsonSerializer.Serialize(terms);
        Db.Execute($"UPDATE stage_run SET terms = {Terms} WHERE account = {Hero.Account}");
    }

    /// <summary>Stores which boosts the player has paid for in addition to the start.</summary>
    public void SaveBoosts(Boosts boosts)
    {
        Boosts = boosts;
        Db.Execute(
            $"""
            UPDATE stage_run SET (gold_boosts, exp_boosts, item_boosts) = ({boosts.Gold}, {boosts.Experience}, {boosts.Items})
            WHERE account = {Hero.Account}
            """
        );
    }

    /// <summary>
    /// Refunds an unconfirmed start when the client logs in or loads the account again. The client shows what it then
    /// loads.
    /// </summary>
    [EventListener]
    internal static void RefundUnconfirmedStart(AccountLoggedIn login) =>
        RefundUnconfirmedStart(new Ledger(login.Service, login.Account.Serial, "unheard start"));

    /// <summary>Remembers that the client knows of this run, so that its price is not paid back any more.</summary>
    private void ConfirmStart() =>
        Db.Execute($"DELETE FROM unheard_start WHERE character = {Hero.Serial} AND stage_id = {Stage.a_iID}");

    /// <summary>
    /// Runs a method whose random numbers depend only on the seed. Later random numbers do not depend on it.
    /// </summary>
    private static T RunWithSeed<T>(int seed, Func<T> draw)
    {
        int nextSeed = LocalRandom.Range(0, int.MaxValue);
        SetSeed(seed);
        try
        {
            return draw();
        }
        finally
        {
            SetSeed(nextSeed);
        }

        static void SetSeed(int value)
        {
            LocalRandom.Seed(value);
            KQ_Util.RandomSeed(value);
        }
    }
}
