namespace Orvane.Service;

/// <summary>One possible result of a random draw: gear of a certain grade, or an amount of a resource.</summary>
/// <param name="Group">Prizes of the same group are drawn against each other.</param>
/// <param name="Weight">How likely the prize is, compared to the others of its group.</param>
/// <param name="Grade">Grade of the gear, or null for a resource.</param>
/// <param name="Least">Smallest amount of the resource.</param>
/// <param name="Most">Largest amount of the resource. Empty if the amount is always <paramref name="Least"/>.</param>
/// <param name="Hit">True if the mystery box celebrates this prize.</param>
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
    /// <summary>The largest amount of the resource, also if <see cref="Most"/> is empty.</summary>
    public int MaxAmount => Math.Max(Least, Most);

    public static List<Prize> GetGroup(LocalService service, int group) =>
        [.. service.Tables.Rows<Prize>().Where(prize => prize.Group == group)];

    /// <summary>
    /// Draws one of the prizes at random. A prize with twice the weight of another one is drawn twice as often.
    /// </summary>
    public static Prize DrawOne(IReadOnlyList<Prize> prizes)
    {
        Refusal.ThrowUnless(prizes.Count > 0);
        int remainingWeight = LocalRandom.Range(0, prizes.Sum(prize => prize.Weight));
        int index = 0;
        while (remainingWeight >= prizes[index].Weight)
        {
            remainingWeight -= prizes[index].Weight;
            index++;
        }

        return prizes[index];
    }

    /// <summary>Returns the halcon of a random element.</summary>
    public static KQ_ResourceType DrawHalcon() =>
        KQ_ResourceType.fire_halcon + LocalRandom.Range(0, (int)KQ_ElementType.Count);

    /// <summary>
    /// Draws what a player gets for this prize. A prize with a grade is an item for the hero's class, and from the
    /// ancient grade on, it is a piece of a set. All other prizes are a random amount of a resource.
    /// </summary>
    public DrawnPrize CreateFor(Hero hero)
    {
        if (Grade is not { } grade)
        {
            int amount = LocalRandom.Range(Least, MaxAmount + 1);
            return new DrawnPrize(this, Item: null, amount);
        }

        bool isOfSet = grade >= KQ_ItemGradeType.ancient;
        var possibleRows = KQ_GlobalChartMGR
            .a_inst.GetRows<KQ_ItemData>(KQ_ChartType.Item)
            .Where(row => (row.a_iSetGroup > 0) == isOfSet && hero.Record.CheckClassCode(row.a_iClassCode))
            .ToList();
        var item = Items.CreateItem(possibleRows[LocalRandom.Range(0, possibleRows.Count)], grade);
        return new DrawnPrize(this, item, Count: 1);
    }
}

/// <summary>A prize that has been drawn but not yet given to a player.</summary>
/// <param name="Item">The drawn item, or null if the prize is a resource.</param>
public sealed record DrawnPrize(Prize Prize, KQ_GearItem? Item, int Count)
{
    public void Give(Ledger ledger, Hero hero)
    {
        if (Item != null)
            ledger.GrantItem(hero, Item);
        else
            ledger.Grant(Prize.Resource, Count);
    }
}
