using static Orvane.Game.KQ_ItemGradeType;

namespace Orvane.Service;

/// <summary>What a player who is raised by order gets to try every mode of the smithy with.</summary>
internal static class SmithyKit
{
    private const int Tickets = 100;
    private const int Stones = 400;
    private const int Gold = 2_000_000;
    private const int Odin = 500;

    // Materials, two to mix, one to advance, a pair for an option, and a pair to transcend.
    private static readonly (KQ_ItemGradeType Grade, int Level, int Count)[] Weapons =
    [
        (normal, 1, 8),
        (advanced, 1, 4),
        (rare, Smithing.BaseMaxLevel, 3),
        (ancient, 1, 2),
        (imperishability, Smithing.BaseMaxLevel, 1),
        (imperishability, 1, 1),
    ];

    public static void Give(Hero hero)
    {
        var ledger = new Ledger(hero.Service, hero.Account, "raise");
        ledger.TopUp(KQ_ResourceType.gold, Gold);
        ledger.TopUp(KQ_ResourceType.odin, Odin);
        for (var type = KQ_ResourceType.ticket_C; type <= KQ_ResourceType.ticket_P; type++)
            ledger.TopUp(type, Tickets);
        for (var type = KQ_ResourceType.fire_halcon; type <= KQ_ResourceType.dark_halcon; type++)
            ledger.TopUp(type, Stones);

        var row = Smithy.PlainGear(hero, KQ_ItemKind.weapon).First();
        foreach (var (grade, level, count) in Weapons)
        {
            int held = hero.Record.a_vITEMs.Count(item =>
                item.a_vItemData == row && item.a_eGrade == grade && item.a_iUpgrade == level
            );

            // A full bag would refuse most of the modes.
            for (; held < count && !hero.Record.IsFullInventory(2); held++)
            {
                var item = Items.Make(row, grade);
                item.a_iUpgrade = level;
                ledger.Grant(hero, item);
            }
        }
    }
}
