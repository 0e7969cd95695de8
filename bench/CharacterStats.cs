using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// Calculating the stats of a hero with complete ancient sets, all skills and costumes. It must take less than 0.1 ms
/// and allocate no memory.
/// </summary>
internal sealed class CharacterStats : Topic
{
    /// <summary>Measures the stats of the whole hero, of one item, and the reading of a single stat.</summary>
    public override void Run()
    {
        using var client = new TestClient();
        KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(Repository.BuiltContent, "Charts"));
        var hero = CreateEquippedHero();

        Measure("all 38 stats of three gear sets", () =>
        {
            foreach (var set in KQ_CharacterDB.GearSets)
            {
                hero.a_eGearSetID = set;
                hero.UpdateSTATs();
            }
        });

        // For comparison: every way of calculating stats has to add up at least the stats of all items.
        int[] values = new int[hero.a_vGEARs.Length * (int)KQ_StatType.Count];
        int[] sums = new int[(int)KQ_StatType.Count];
        Measure("  for comparison: a loop over as many item stats", () =>
        {
            for (int i = 0; i < values.Length; i++)
                sums[i % sums.Length] += values[i];
        });
        Measure("the stats of one item with its options and skill", hero.a_vGEARs[0]!.UpdateSTATs);
        Measure("reading one stat", () => sums[0] += hero.GetSTAT(KQ_StatType.HP), callsPerRound: 100_000);
    }

    /// <summary>Creates a hero of the highest level with everything that can change stats.</summary>
    private static KQ_CharacterDB CreateEquippedHero()
    {
        var hero = KQ_CharacterDB.CreateDB(KQ_ClassType.burster, lEXP: long.MaxValue);
        KQ_GlobalChartMGR.a_inst.AddAllSkill(hero);
        foreach (var skill in hero.a_dicSKILLs.Values)
            skill.a_IsLearning = true;

        EquipAncientSet(hero);
        EquipCostumes(hero);
        return hero;
    }

    /// <summary>Equips an ancient set with the best grade, level and reinforcement in all three gear sets.</summary>
    private static void EquipAncientSet(KQ_CharacterDB hero)
    {
        int setId = KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Andarasa][0].a_iID;
        hero.a_dicAncientForce[setId] = new KQ_AncientForce(setId, bApplying: true);
        foreach (var row in KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == setId))
        {
            var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
            item.a_eGrade = KQ_ItemGradeType.imperishability;
            item.a_iUpgrade = item.a_iMaxUpgrade;
            item.a_iReinforce = KQ_ReinforceData.a_vDATA.Count;
            item.CreateOption();
            item.CreateItemSkill();
            item.UpdateSTATs();
            hero.EquipGearAll(item);
        }
    }

    /// <summary>
    /// Adds all costumes of the hero's class, with all of their stats selected. The last one gives its element to all
    /// gear sets.
    /// </summary>
    private static void EquipCostumes(KQ_CharacterDB hero)
    {
        var rows = KQ_GlobalChartMGR.a_inst.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem);
        foreach (var row in rows.Where(row => hero.CheckClassCode(row.a_iClassCode)))
        {
            var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(row)!;
            costume.a_lGUID = row.a_iID;
            costume.m_eElementType = KQ_ElementType.Fire;
            Array.Fill(costume.m_bSelected, true);
            Array.Fill(costume.m_bEquipElement, true);
            costume.UpdateSTATs();
            hero.AddCOSTUME(costume, bNew: false);
        }

        Array.Fill(hero.a_vEquipElementCOSTUMEs, hero.a_vCOSTUMEITEMs[^1]);
    }
}
