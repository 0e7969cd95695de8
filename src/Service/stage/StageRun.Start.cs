using System.Text.Json;

namespace Orvane.Service;

/// <summary>One part of the price of a start.</summary>
/// <param name="ErrorCode">Result with which the start is refused if the player has too little.</param>
public sealed record Price(KQ_ResourceType Type, long Amount, int ErrorCode = Refusal.UnspecifiedReason);

/// <summary>What a client asks for when a hero starts a run.</summary>
/// <param name="Choice">Choice that some modes offer: a factor for the reward, or one of several rewards.</param>
/// <param name="Sweeps">How many times a sweep clears the stage, or 0 if the player fights.</param>
/// <param name="IsFree">True for a tutorial.</param>
public sealed record RunRequest(
    Ledger Ledger,
    Hero Hero,
    KQ_StageData Stage,
    int Choice = 0,
    int Sweeps = 0,
    Boosts Boosts = default,
    bool IsFree = false
);

// How a run begins. The reply to a start can be lost, or the player can close the game before the stage opens. Then the
// player has not seen the run, and gets the price back when they log in or start something else.
public sealed partial class StageRun
{
    /// <summary>How many times rarer each grade of drops is than the grade below.</summary>
    private const int RarityFactorPerGrade = 2;

    /// <summary>Charges the price and starts a run, which replaces any other run of the account.</summary>
    /// <param name="terms">What the run promises. It is stored with the run, and <see cref="ReadTerms"/> returns
    /// it.</param>
    public static StageRun Start(RunRequest request, List<Price> prices, object? terms = null)
    {
        var ledger = request.Ledger;
        RefundUnseen(ledger);
        var run = StartWithoutCharging(
            request.Hero,
            request.Stage,
            request.Sweeps,
            terms == null ? "" : JsonSerializer.Serialize(terms),
            boosts: request.Boosts
        );

        // Prices of 0 are charged too, because the reply then tells the client how much the player has.
        foreach (var (type, amount, errorCode) in prices)
        {
            ledger.Charge(type, amount, errorCode);
            run.Db.Execute($"INSERT INTO run_price (run, type, amount) VALUES ({ledger.Account}, {type}, {amount})");
        }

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
        Boosts boosts = default
    )
    {
        var service = hero.Service;
        int dropCount = stage.a_iDropMAX * Math.Max(1, sweeps);
        var grades = Enumerable.Range(0, dropCount).Select(_ => grade ?? DrawGrade(service, stage));
        string dropPlan = string.Concat(grades.Select(dropGrade => (int)dropGrade));
        Delete(service.Db, hero.Account);
        service.Db.Execute(
            $"""
            INSERT INTO stage_run (account, character, stage_id, started, sweeps, gold_boosts, exp_boosts, item_boosts, drop_plan, terms)
            VALUES ({hero.Account}, {hero.Serial}, {stage.a_iID}, {service.Now}, {sweeps},
                {boosts.Gold}, {boosts.Experience}, {boosts.Items}, {dropPlan}, {terms})
            """
        );
        return Load(hero)!;
    }

    /// <summary>
    /// Draws the grade of a dropped item from the grades of the stage. Each grade is half as likely as the one below.
    /// Bonus events make the highest of them more likely.
    /// </summary>
    internal static KQ_ItemGradeType DrawGrade(LocalService service, KQ_StageData stage)
    {
        // Index 0 stands for the lowest grade of the stage.
        int highest = Math.Max(0, stage.a_iDropGradeMAX - stage.a_iDropGradeMIN);
        int[] weights = new int[highest + 1];
        for (int index = 0; index <= highest; index++)
            weights[index] = 100 * (int)Math.Pow(RarityFactorPerGrade, highest - index);

        // The highest grade has the weight 100, so the bonus in per cent can be added to it.
        weights[highest] += RunLimits.GetEventBonusPercent(service, KQ_EventType.hottime_itemgraderate, service.Now);
        int drawnIndex = KQ_Util.Pick(weights, iCount: 1)![0];
        return (KQ_ItemGradeType)(stage.a_iDropGradeMIN + drawnIndex);
    }

    /// <summary>
    /// Notes that the player has seen the run, because its stage has opened. A client that has missed the reply to the
    /// start loads the account before it opens anything.
    /// </summary>
    internal static void MarkSeen(Hero hero) =>
        hero.Service.Db.Execute($"UPDATE stage_run SET seen = 1 WHERE character = {hero.Serial}");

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

    [EventListener]
    internal static void RefundUnseen(AccountLoggedIn login) =>
        RefundUnseen(new Ledger(login.Service, login.Account.Serial, "unseen run"));

    /// <summary>
    /// Deletes the account's run and pays its price back, if the player has paid for it but never seen it, for example
    /// because the reply was lost.
    /// </summary>
    private static void RefundUnseen(Ledger ledger)
    {
        var db = ledger.Service.Db;

        // An account has one run at a time, so the run has the number of its account.
        var prices = db.Query(
            $"""
            SELECT run_price.type, run_price.amount FROM run_price JOIN stage_run ON stage_run.account = run_price.run
            WHERE stage_run.account = {ledger.Account} AND NOT stage_run.seen
            """,
            row => (Type: row.Get<KQ_ResourceType>("type"), Amount: row.Long("amount"))
        );
        foreach (var (type, amount) in prices)
            ledger.Grant(type, amount);

        // This also deletes the rows of run_price that belong to the run.
        db.Execute($"DELETE FROM stage_run WHERE account = {ledger.Account} AND NOT seen");
    }
}
