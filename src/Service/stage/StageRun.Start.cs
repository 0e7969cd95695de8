using System.Text.Json;

namespace Orvane.Service;

/// <summary>One line of what a start costs.</summary>
/// <param name="WhenShort">How whoever has less is refused.</param>
public sealed record Price(KQ_ResourceType Type, long Amount, int WhenShort = Refusal.Plain);

/// <summary>What a hero asks for when he starts a run. The same again, before anything came of it, is the same start.</summary>
/// <param name="Rate">How many times the reward, or which of several. A sweep has none.</param>
/// <param name="Sweeps">The repetitions of a sweep; 0 for a run that is played.</param>
/// <param name="With">Whom he takes along, or against whom he fights.</param>
/// <param name="IsFree">A lesson.</param>
public sealed record RunOrder(
    Ledger Ledger, Hero Hero, KQ_StageData Stage, int Rate = 0, int Sweeps = 0, string With = "", bool IsFree = false)
{
    internal string Choice => $"{Rate + Sweeps} {With}";
}

public sealed partial class StageRun
{
    // What a run has cost, as long as its player may not know of it.
    [SchemaStep("run_price", After = "stage_run.asked")]
    internal const string PriceTable = """
        CREATE TABLE run_price (
            run INTEGER NOT NULL REFERENCES stage_run ON DELETE CASCADE,
            type INTEGER NOT NULL,
            amount INTEGER NOT NULL)
        """;

    private static readonly TimeSpan LongestDoubt = TimeSpan.FromMinutes(5);

    // What a menu offers must still hold when the player takes it.
    private static readonly TimeSpan LongestOffer = TimeSpan.FromMinutes(4);

    /// <summary>Its player was never told that he had paid, and has asked again. He gets what he was promised, for nothing.</summary>
    public bool IsRepeated { get; private set; }

    // So new and so untouched that its player may not know of it.
    private bool IsInDoubt => choice != "" && PaidGold == 0 && PaidExperience == 0 && Hero.Service.Now - Started < LongestDoubt;

    /// <summary>
    /// Charges the price and opens the run, unless the hero has paid for the same just now. If he has paid for another and never heard of
    /// it, he gets that back.
    /// </summary>
    /// <param name="price">Without any, as for a field, every start begins anew.</param>
    /// <param name="promise">Draws what the run will need to be paid. It is kept, and read with <see cref="Promised"/>.</param>
    public static StageRun Start(RunOrder order, List<Price> price, Func<object>? promise = null)
    {
        var run = price.Count > 0 ? Of(order.Hero, order.Stage.a_iID) : null;
        bool isPaid = run is { IsInDoubt: true } && run.IsFree == order.IsFree && run.choice == order.Choice;

        if (!isPaid)
        {
            ReturnUnheard(order.Ledger);
            string terms = promise == null ? "" : JsonSerializer.Serialize(promise());
            run = Open(order.Hero, order.Stage, order.Sweeps, terms, free: order.IsFree, choice: order.Choice);
        }

        // The reply tells what he has left also when it takes nothing.
        price.ForEach(line => run!.Charge(order.Ledger, isPaid ? line with { Amount = 0 } : line));
        run!.IsRepeated = isPaid;
        return run;
    }

    /// <summary>Takes a part of what the start costs, or refuses the call.</summary>
    public void Charge(Ledger ledger, Price line)
    {
        ledger.Charge(line.Type, line.Amount, line.WhenShort);
        if (line.Amount > 0)
            Db.Execute($"INSERT INTO run_price (run, type, amount) VALUES ({Hero.Account}, {line.Type}, {line.Amount})");
    }

    public T Promised<T>() => JsonSerializer.Deserialize<T>(Terms)!;

    /// <summary>Takes along what has been paid for besides the start.</summary>
    public void Equip(Boosts boosts, string terms)
    {
        (Boosts, Terms) = (boosts, terms);
        Db.Execute(
            $"""
            UPDATE stage_run
            SET (gold_boosts, exp_boosts, item_boosts, terms) = ({boosts.Gold}, {boosts.Experience}, {boosts.Items}, {terms})
            WHERE account = {Hero.Account}
            """);
    }

    /// <summary>The hero's row, which also names what he may have paid for unheard, so that it is offered again for nothing.</summary>
    internal static Row WithUnheardStart(Hero hero)
    {
        var (run, row) = (Of(hero) is { IsInDoubt: true, IsFree: false } paid ? paid : null, hero.ToRow());
        row["Started Stage"] = run?.Stage.a_iID ?? 0;
        row["Started Rate"] = run == null ? 0 : int.Parse(run.choice.Split(' ')[0]);
        row["Started Until"] = run == null ? DateTime.MinValue : run.Started + LongestOffer;
        return row;
    }

    private static void ReturnUnheard(Ledger ledger)
    {
        if (Of(ledger.Service, ledger.Account) is not { IsInDoubt: true })
            return;
        foreach (var (type, amount) in ledger.Service.Db.Query(
            $"SELECT type, amount FROM run_price WHERE run = {ledger.Account}",
            row => ((KQ_ResourceType)row.Int("type"), row.Long("amount"))))
            ledger.Pay(type, amount);
    }
}
