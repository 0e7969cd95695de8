using Orvane.Game;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The stats of a character with complete ancient sets, every skill and costumes. Budget: 0.1 ms and no bytes.
/// </summary>
internal sealed class CharacterStats : Topic
{
    public override void Run()
    {
        using var client = new TestClient();
        KQ_GlobalChartMGR.a_inst.LoadNow(Path.Combine(Repository.BuiltContent, "Charts"));
        var hero = FullyEquipped();

        Measure("all 38 stats of three gear sets", () =>
        {
            foreach (var set in KQ_CharacterDB.GearSets)
            {
                hero.a_eGearSetID = set;
                hero.UpdateSTATs();
            }
        });

        // What no pipeline can do without: adding up the numbers of thirty items.
        int[] values = new int[hero.a_vGEARs.Length * (int)KQ_StatType.Count];
        int[] sums = new int[(int)KQ_StatType.Count];
        Measure("  beside a plain loop over as many item stats", () =>
        {
            for (int i = 0; i < values.Length; i++)
                sums[i % sums.Length] += values[i];
        });
        Measure("the stats of one item with its options and skill", hero.a_vGEARs[0]!.UpdateSTATs);
        Measure("reading one stat", () => sums[0] += hero.GetSTAT(KQ_StatType.HP), callsARound: 100_000);
    }

    private static KQ_CharacterDB FullyEquipped()
    {
        var charts = KQ_GlobalChartMGR.a_inst;
        var hero = KQ_CharacterDB.CreateDB(
            null,
            null,
            null,
            null,
            long.MaxValue,
            (byte)KQ_ClassType.burster,
            KQ_GearSetType.set_0
        );
        charts.AddAllSkill(hero);
        foreach (var skill in hero.a_dicSKILLs.Values)
            skill.a_IsLearning = true;

        int setId = KQ_ItemGroupData.a_dicCategoryDATA[KQ_InfluenceType.Andarasa][0].a_iID;
        hero.a_dicAncientForce[setId] = new KQ_AncientForce(setId, bApplying: true);
        foreach (var row in KQ_ItemData.a_vBookItemData.Where(row => row.a_iSetGroup == setId))
        {
            var item = KQ_ItemBase.CreateItem<KQ_GearItem>(row)!;
            (item.a_eGrade, item.a_iUpgrade, item.a_iReinforce) = (
                KQ_ItemGradeType.imperishability,
                item.a_iMaxUpgrade,
                KQ_ReinforceData.a_vDATA.Count
            );
            item.CreateOption();
            item.CreateItemSkill();
            item.UpdateSTATs();
            hero.EquipGearAll(item);
        }

        var costumes = charts.GetRows<KQ_CostumeItemData>(KQ_ChartType.CostumeItem);
        foreach (var row in costumes.Where(row => hero.CheckClassCode(row.a_iClassCode)))
        {
            var costume = KQ_CostumeItem.CreateCostume<KQ_CostumeItem>(row)!;
            (costume.a_lGUID, costume.m_eElementType) = (row.a_iID, KQ_ElementType.Fire);
            Array.Fill(costume.m_bSelected, true);
            Array.Fill(costume.m_bEquipElement, true);
            costume.UpdateSTATs();
            hero.AddCOSTUME(costume, false);
            Array.Fill(hero.a_vEquipElementCOSTUMEs, costume);
        }
        return hero;
    }
}
