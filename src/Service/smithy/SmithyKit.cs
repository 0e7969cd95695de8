using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Service;

/// <summary>
/// Gives a hero whom a service command has raised all that is needed to try every feature of the smithy.
/// </summary>
internal static class SmithyKit
{
    private const int Tickets = 100;
    private const int Halcons = 400;
    private const int Gold = 2_000_000;
    private const int Odin = 500;

    // Materials for leveling up, two items to mix, one to advance, a pair for an option transfer, a pair to transcend.
    private static readonly (KQ_ItemGradeType Grade, int Level, int Count)[] Weapons =
    [
        (normal, 1, 8),
        (advanced, 1, 4),
        (rare, Smithing.BaseMaxLevel, 3),
        (ancient, 1, 2),
        (imperishability, Smithing.BaseMaxLevel, 1),
        (imperishability, 1, 1),
    ];

    /// <summary>Gives the hero resources and weapons. What the hero already has counts.</summary>
    public static void GiveToHero(Hero hero)
    {
        var ledger = new Ledger(hero.Service, hero.Account, "raise");
        GiveResources(ledger);
        GiveWeapons(ledger, hero);
    }

    private static void GiveResources(Ledger ledger)
    {
        ledger.TopUp(KQ_ResourceType.gold, Gold);
        ledger.TopUp(KQ_ResourceType.odin, Odin);
        for (var type = KQ_ResourceType.ticket_C; type <= KQ_ResourceType.ticket_P; type++)
            ledger.TopUp(type, Tickets);
        for (var type = KQ_ResourceType.fire_halcon; type <= KQ_ResourceType.dark_halcon; type++)
            ledger.TopUp(type, Halcons);
    }

    /// <summary>
    /// Gives a developer's hero the weapons with which all features of the smithy can be tried. Those that the hero
    /// already has count.
    /// </summary>
    private static void GiveWeapons(Ledger ledger, Hero hero)
    {
        var row = Smithy.GetPlainGear(hero, KQ_ItemKind.weapon).First();
        foreach (var (grade, level, count) in Weapons)
        {
            int ownedCount = hero.Record.a_vITEMs.Count(item =>
                item.a_vItemData == row && item.a_eGrade == grade && item.a_iUpgrade == level
            );

            // Most features of the smithy need free places in the bag.
            const int placesToKeepFree = 2;
            for (int i = ownedCount; i < count && !hero.Record.IsFullInventory(placesToKeepFree); i++)
            {
                var item = Items.CreateItem(row, grade);
                item.a_iUpgrade = level;
                ledger.GrantItem(hero, item);
            }
        }
    }
}
