namespace Orvane.Service;

/// <summary>
/// Gives ancient pieces and sets to heroes of a high level who have not played for them: heroes whom a service command
/// has raised, and residents.
/// </summary>
public static class AncientKit
{
    private const int MinLevel = 80;
    private const int MaxSetsOfResident = 6;

    /// <summary>
    /// Gives a hero whose level a developer has raised all pieces and materials that the applied ancient set still
    /// needs. Each piece comes twice: one to wear, and one to register for the set, which uses it up.
    /// </summary>
    public static void GiveToHero(Hero hero)
    {
        var force = hero.Record.a_vAncientForce;
        if (hero.Level < MinLevel || force == null)
            return;

        var ledger = new Ledger(hero.Service, hero.Account, "raise");
        GivePieces(hero, force, ledger);
        GiveMaterials(force, ledger);
        hero.Save();
    }

    /// <summary>
    /// Gives a hero the pieces of an ancient set that they do not wear yet, and those that they still have to register
    /// for the set. Registering a piece uses it up, so the hero needs a second one to wear.
    /// </summary>
    private static void GivePieces(Hero hero, KQ_AncientForce force, Ledger ledger)
    {
        var record = hero.Record;
        int set = force.a_iSetGroupID;
        foreach (var row in AncientSets.GetPieces(set))
        {
            var part = row.a_eEquipPartID;
            if (!WearsPieceOf(record, set, part))
            {
                var piece = CreatePiece(row);
                bool isInBag = ledger.GrantItem(hero, piece);
                if (isInBag)
                    record.EquipGEAR(piece);
            }

            bool isRegistered = KQ_AncientForce.IsRegPart(part, force.a_eRegPart);
            if (!isRegistered && !HasPieceToRegister(record, set, part))
                ledger.GrantItem(hero, CreatePiece(row));
        }
    }

    /// <summary>Gives the player all materials that an ancient set still needs, and the gold to use them.</summary>
    private static void GiveMaterials(KQ_AncientForce force, Ledger ledger)
    {
        var costs = AncientSets.FindLiberationCosts(force.a_iSetGroupID)!;
        foreach (var (material, type) in costs.a_eMaterialIDs.Index())
            ledger.TopUp(type, force.GetMissingAmount(material));
        ledger.TopUp(KQ_ResourceType.gold, costs.a_lLiberateCost + AncientSets.GetTributePrice(costs.a_lNeeds.Sum()));
    }

    /// <summary>Creates an ancient item of the lowest level at which it can be registered to its set.</summary>
    public static KQ_GearItem CreatePiece(KQ_ItemData row)
    {
        var item = Items.CreateItem(row, KQ_ItemGradeType.imperishability);
        item.a_iUpgrade = AncientSets.MinPieceLevel;
        item.UpdateSTATs();
        return item;
    }

    private static bool WearsPieceOf(KQ_CharacterDB record, int set, KQ_EquipPart part)
    {
        var equippedItem = record.GetGearItem(part);
        return equippedItem is { a_eGrade: KQ_ItemGradeType.imperishability }
            && equippedItem.a_vItemData!.a_iSetGroup == set;
    }

    private static bool HasPieceToRegister(KQ_CharacterDB record, int set, KQ_EquipPart part) =>
        record
            .a_vITEMs.OfType<KQ_GearItem>()
            .Any(item => item.a_vItemData!.a_eEquipPartID == part && AncientSets.CanRegister(record, item, set));

    private static List<int> Shuffle(IEnumerable<int> sets) => [.. sets.OrderBy(_ => LocalRandom.Range(0, 1000))];

    /// <summary>
    /// Liberates one to six random ancient sets for each resident (simulated player) of a high level, as if they had
    /// collected all pieces. The applied set is always one of them.
    /// </summary>
    [ResidentMigration("ancient_force")]
    private static void LiberateSetsOfResidents(LocalService service, int world)
    {
        foreach (var hero in Residents.GetHeroes(service, world).Where(hero => hero.Level >= MinLevel))
        {
            var record = hero.Record;
            int? appliedSet = record.a_vAncientForce?.a_iSetGroupID;

            // The ancient sets belong to a few families, the lineages. In each, a class has one set for each element.
            var setsOfClass = Enumerable
                .Range(1, AncientSets.LineageCount)
                .SelectMany(lineage => AncientSets.GetSetIDs(record, (KQ_InfluenceType)lineage))
                .ToList();
            int setCount = LocalRandom.Range(1, MaxSetsOfResident + 1);
            var appliedFirst = setsOfClass.Where(set => set == appliedSet);
            var otherSets = Shuffle(setsOfClass.Where(set => set != appliedSet));
            foreach (int set in appliedFirst.Concat(otherSets).Take(setCount))
                AncientForce.Liberate(record, set);
            hero.Save();
        }
    }
}
