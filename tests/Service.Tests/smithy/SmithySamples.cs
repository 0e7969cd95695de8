using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class SmithySamples
{
    [Sample(KQ_API.kq_item_mix)]
    [Sample(KQ_API.kq_item_rate_mix)]
    [Sample(KQ_API.kq_item_advance)]
    public static object Ripe(Caller caller) => Ripen(caller, KQ_ItemGradeType.normal);

    [Sample(KQ_API.kq_item_trans)]
    public static object Imperishable(Caller caller) => Ripen(caller, KQ_ItemGradeType.imperishability);

    [Sample(KQ_API.kq_option_trans)]
    public static object Option(Caller caller)
    {
        caller.Arrange((hero, _) => hero.GetItem(caller.Spares[0]).a_dicItemOptions.Clear());
        return Ripen(caller, KQ_ItemGradeType.ancient);
    }

    [Sample(KQ_API.kq_reinforce)]
    public static object Reinforce(Caller caller)
    {
        caller.Arrange((_, ledger) => ledger.Pay(KQ_ResourceType.ticket_P, 10));
        return new { iTicket1 = KQ_ResourceType.ticket_P };
    }

    private static object Ripen(Caller caller, KQ_ItemGradeType grade)
    {
        caller.Arrange(
            (hero, ledger) =>
            {
                ledger.Pay(KQ_ResourceType.gold, 5_000_000);
                foreach (var item in caller.Spares.Select(serial => hero.GetItem(serial)))
                    (item.a_eGrade, item.a_iUpgrade) = (grade, Smithing.BaseMaxLevel);
            }
        );
        return new { };
    }
}
