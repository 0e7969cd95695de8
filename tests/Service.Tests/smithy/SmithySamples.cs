using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class SmithySamples
{
    [Sample(KQ_API.kq_item_mix)]
    [Sample(KQ_API.kq_item_rate_mix)]
    [Sample(KQ_API.kq_item_advance)]
    public static object ImproveNormalItem(Caller caller) => PrepareItems(caller, KQ_ItemGradeType.normal);

    [Sample(KQ_API.kq_item_trans)]
    public static object Transcend(Caller caller) => PrepareItems(caller, KQ_ItemGradeType.imperishability);

    [Sample(KQ_API.kq_option_trans)]
    public static object MoveOption(Caller caller)
    {
        // An item without options can get any.
        caller.ChangeAccount((hero, _) => hero.GetItem(caller.Spares[0]).a_dicItemOptions.Clear());
        return PrepareItems(caller, KQ_ItemGradeType.ancient);
    }

    [Sample(KQ_API.kq_reinforce)]
    public static object Reinforce(Caller caller)
    {
        caller.ChangeAccount((_, ledger) => ledger.Grant(KQ_ResourceType.ticket_P, 10));
        return new { iTicket1 = KQ_ResourceType.ticket_P };
    }

    /// <summary>Raises all spare items to the highest level and the given grade, and pays for the work.</summary>
    private static object PrepareItems(Caller caller, KQ_ItemGradeType grade)
    {
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                ledger.Grant(KQ_ResourceType.gold, 5_000_000);
                foreach (var item in caller.Spares.Select(serial => hero.GetItem(serial)))
                {
                    item.a_eGrade = grade;
                    item.a_iUpgrade = Smithing.BaseMaxLevel;
                }
            }
        );
        return new { };
    }
}
