/*
 * Prepares a call that moves the hero to whichever of the Deva sets for elements 0 and 1 is not
 * the current one.
 */
using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class AncientChoiceSamples
{
    [Sample(KQ_API.kq_save_char_ancient)]
    public static object ChangeSet(Caller caller) => caller.Arrange((hero, ledger) =>
    {
        ledger.Pay(KQ_ResourceType.ancient_change_ticket, 2);
        // Without a current set, the comparison is with null, so element 0 wins.
        var other = Enumerable.Range(0, 2)
            .Select(element => AncientForce.FindSet(hero.Record.a_vClassData!, KQ_InfluenceType.Deva, element)!.a_iID)
            .First(set => set != hero.Record.a_vAncientForce?.a_iSetGroupID);
        return new { lSerialNo = hero.Serial, iSetGroupID = other, useTicket = 1 };
    });
}
