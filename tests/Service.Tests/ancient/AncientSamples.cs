/*
 * Builds the request values for calls about ancient sets. Each sample first changes the account
 * inside ChangeAccount, so that the hero has what the call needs, and then returns the fields of
 * the request. The samples for pieces, materials and liberation work on the one set in Set, while
 * the other two look up their sets from the hero's record. RegisterWeapon leaves the layout of its
 * fields to Registering.
 */
using Orvane.Game;

namespace Orvane.Service.Tests;

internal static class AncientSamples
{
    public const int Set = 21101;

    [Sample(KQ_API.kq_save_char_ancient)]
    public static object ChangeSet(Caller caller) =>
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                ledger.Grant(KQ_ResourceType.ancient_change_ticket, 2);
                // A hero who has the set of element 0 gets that of element 1. In all other cases,
                // including no set at all, element 0 wins.
                var otherSet = Enumerable
                    .Range(0, 2)
                    .Select(element =>
                        AncientForce.FindSet(hero.Record.a_vClassData!, KQ_InfluenceType.Deva, element)!.a_iID
                    )
                    .First(set => set != hero.Record.a_vAncientForce?.a_iSetGroupID);
                return new
                {
                    lSerialNo = hero.Serial,
                    iSetGroupID = otherSet,
                    useTicket = 1,
                };
            }
        );

    /// <summary>
    /// The piece is granted before Registering runs, because its serial is an argument. With this
    /// single serial, lReleaseItemGUID1 holds it and lReleaseItemGUID2 to lReleaseItemGUID10 are
    /// "0".
    /// </summary>
    [Sample(KQ_API.kq_save_item_ancient)]
    public static Dictionary<string, string> RegisterWeapon(Caller caller) =>
        Registering(
            caller,
            Set,
            caller.ChangeAccount(
                (hero, ledger) =>
                {
                    // Index 0 must be the weapon, since Registering expects serials in the order
                    // of the parts.
                    var piece = AncientKit.CreatePiece(AncientSets.GetPieces(Set)[0]);
                    ledger.GrantItem(hero, piece);
                    return piece.a_lGUID;
                }
            )
        );

    [Sample(KQ_API.kq_save_resource_ancient)]
    public static object GiveMaterials(Caller caller)
    {
        caller.ChangeAccount((_, ledger) => ledger.Grant(KQ_ResourceType.ancient_bless, 50));
        return new
        {
            lSerialNo = caller.HeroSerial,
            iSetGroupID = Set,
            iResourceValue0 = 5,
            iResourceValue1 = 0,
            iResourceValue2 = 0,
        };
    }

    [Sample(KQ_API.kq_save_liberate_ancient)]
    public static object Liberate(Caller caller) =>
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                ledger.Grant(KQ_ResourceType.gold, 5_000_000);
                // The chained assignment stores the progress under Set and keeps it in a local, so
                // that the parts and resources filled in below belong to the hero's record.
                var force = hero.Record.m_dicAncientForce[Set] = hero.Record.GetAncientProgress(Set);
                force.a_eRegPart = AncientSets.AllParts;
                ((int[])[3000, 2000, 1000]).CopyTo(force.a_lResources, 0);
                return new { SerialNo = hero.Serial, iSetGroupID = Set };
            }
        );

    [Sample(KQ_API.kq_save_passive_ancient)]
    public static object UnlockPassiveSkill(Caller caller) =>
        caller.ChangeAccount(
            (hero, ledger) =>
            {
                ledger.Grant(KQ_ResourceType.gold, 12_000_000);
                // These sets are liberated directly on the record, so the sample needs no earlier
                // liberation request.
                foreach (int set in AncientSets.GetSetIDs(hero.Record, KQ_InfluenceType.Andarasa))
                    AncientForce.Liberate(hero.Record, set);
                return new { lSerialNo = hero.Serial, btCategory = 1 };
            }
        );

    /// <summary>Returns the values of a request that registers items as pieces of a set.</summary>
    /// <param name="serials">Serials of the items in the order of their parts, weapon first.</param>
    public static Dictionary<string, string> Registering(Caller caller, int set, params long[] serials) =>
        new(
            Enumerable
                .Range(0, 10)
                .ToDictionary(part => $"lReleaseItemGUID{part + 1}", part => $"{serials.ElementAtOrDefault(part)}")
        )
        {
            ["lSerialNo"] = $"{caller.HeroSerial}",
            ["iSetGroupID"] = $"{set}",
            ["iRegPart"] = "1023",
        };
}
