namespace Orvane.Service;

/// <summary>What heroes of a high level have of the ancient force without having played for it.</summary>
public static class AncientKit
{
    private const int LeastLevel = 80;
    private const int MostResidentSets = 6;

    /// <summary>All that the applied set still needs for its liberation, and ten more pieces of it to wear.</summary>
    public static void Give(Hero hero)
    {
        var record = hero.Record;
        if (hero.Level < LeastLevel || record.a_vAncientForce is not { } force)
            return;

        var (ledger, set) = (new Ledger(hero.Service, hero.Account, "raise"), force.a_iSetGroupID);
        foreach (var row in AncientSets.PiecesOf(set))
        {
            var part = row.a_eEquipPartID;
            bool isWorn =
                record.GetGearItem(part) is { a_eGrade: KQ_ItemGradeType.imperishability } worn
                && worn.a_vItemData!.a_iSetGroup == set;
            if (!isWorn && Piece(row) is var piece && ledger.Grant(hero, piece))
                record.EquipGEAR(piece);
            if (
                !KQ_AncientForce.IsRegPart(part, force.a_eRegPart)
                && !record
                    .a_vITEMs.OfType<KQ_GearItem>()
                    .Any(item => item.a_vItemData!.a_eEquipPartID == part && AncientSets.IsOffering(record, item, set))
            )
            {
                ledger.Grant(hero, Piece(row));
            }
        }

        var costs = AncientSets.FindLiberationCosts(set)!;
        foreach (var (material, type) in costs.a_eMaterialIDs.Index())
            ledger.TopUp(type, force.GetMissingAmount(material));
        ledger.TopUp(KQ_ResourceType.gold, costs.a_lLiberateCost + AncientSets.GoldFor(costs.a_lNeeds.Sum()));
        hero.Save();
    }

    /// <summary>An item that is just good enough to be registered.</summary>
    public static KQ_GearItem Piece(KQ_ItemData row)
    {
        var item = Items.Make(row, KQ_ItemGradeType.imperishability);
        item.a_iUpgrade = AncientSets.LeastPieceLevel;
        item.UpdateSTATs();
        return item;
    }

    [ResidentMigration("ancient_force")]
    private static void LiberateResidents(LocalService service, int world)
    {
        foreach (var hero in Residents.Of(service, world).Where(hero => hero.Level >= LeastLevel))
        {
            var record = hero.Record;
            var sets = Enumerable
                .Range(1, AncientSets.Categories)
                .SelectMany(category => AncientSets.IDsOf(record, (KQ_InfluenceType)category))
                .OrderBy(set => set == record.a_vAncientForce?.a_iSetGroupID ? -1 : LocalRandom.Range(0, 1000));
            foreach (int set in sets.Take(LocalRandom.Range(1, MostResidentSets + 1)).ToList())
                AncientForce.Liberate(record, set);
            hero.Save();
        }
    }
}
