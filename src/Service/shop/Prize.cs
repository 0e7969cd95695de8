namespace Orvane.Service;

/// <summary>One outcome of a draw: a piece of gear of a grade, or so much of a resource.</summary>
/// <param name="Most">Empty when the amount is always <paramref name="Least"/>.</param>
/// <param name="Hit">The mystery box makes a show of it.</param>
[ServiceTable("shop_draw")]
public sealed record Prize(
    int Id,
    int Group,
    int Weight,
    KQ_ItemGradeType? Grade,
    KQ_ResourceType Resource,
    int Least,
    int Most,
    bool Hit
)
{
    public static List<Prize> Of(LocalService service, int group) =>
        [.. service.Tables.Rows<Prize>().Where(prize => prize.Group == group)];

    public static Prize Among(IReadOnlyList<Prize> prizes)
    {
        Refusal.ThrowUnless(prizes.Count > 0);
        int ticket = LocalRandom.Range(0, prizes.Sum(prize => prize.Weight));
        return prizes.First(prize => (ticket -= prize.Weight) < 0);
    }

    /// <summary>The stone of any element.</summary>
    public static KQ_ResourceType DrawHalcon() =>
        KQ_ResourceType.fire_halcon + LocalRandom.Range(0, (int)KQ_ElementType.Count);

    /// <summary>
    /// Gear is always of the hero's class: plain below the ancient grade, and from there on a piece of an ancient set.
    /// </summary>
    public Drawn For(Hero hero)
    {
        if (Grade is not { } grade)
            return new Drawn(this, null, LocalRandom.Range(Least, Math.Max(Least, Most) + 1));

        var rows = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .Where(row =>
                row.a_iSetGroup > 0 == grade >= KQ_ItemGradeType.ancient && hero.Record.CheckClassCode(row.a_iClassCode)
            )
            .ToList();
        return new Drawn(this, Items.Make(rows[LocalRandom.Range(0, rows.Count)], grade), 1);
    }
}

/// <summary>What a draw has given, and nobody owns yet.</summary>
public sealed record Drawn(Prize Prize, KQ_GearItem? Item, int Count)
{
    public void Give(Ledger ledger, Hero hero)
    {
        if (Item != null)
            ledger.Grant(hero, Item);
        else
            ledger.Pay(Prize.Resource, Count);
    }
}
