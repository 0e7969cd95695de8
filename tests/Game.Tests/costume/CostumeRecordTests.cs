using static Orvane.Game.KQ_GearSetType;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the costumes of a hero. A hero can use a costume in three ways, in each gear set differently: equip it for its
/// looks, select it for its stats, and apply its element to three parts of the gear.
/// </summary>
public class CostumeRecordTests : RecordTest
{
    private const int Body = 1;
    private const int Wings = 2;

    [Fact]
    public void A_reply_counts_the_gear_sets_of_equipped_costumes_from_0_but_those_of_selected_ones_from_1()
    {
        var costume = Costume(Body, "Gear SET2=1;Selected2=1;Selected3=2");

        Assert.Equal([false, false, true], costume.a_bGearSet);

        // Only the value 1 means that the costume is selected.
        Assert.Equal([false, true, false], costume.m_bSelected);
    }

    [Fact]
    public void The_stats_of_a_costume_grow_with_its_core_level()
    {
        // The core level is the sum of 5 from the table of costumes, and 10 for the second grade.
        const int coreLevel = 5 + 10;

        // A reply counts the stats from 1, so 3 is health, and 38 is defence against monsters. The unknown number is
        // kept.
        var costume = Costume(Body, "Grade=2;Upgrade=2;StatID1=3;StatID2=-5;StatID3=38");

        Assert.Equal([HP, (KQ_StatType)(-5), pveDP], costume.a_vUseSTATs);
        Assert.Equal(coreLevel, costume.GetCoreLevel());

        // Each core level of a costume is worth a sixteenth of 100.
        Assert.Equal(coreLevel * 100 / 16, costume.GetSTAT(HP));
        Assert.Equal(0, costume.GetSTAT(AP));

        // All costumes of a gear set together can add no more than this to a stat.
        Assert.Equal(200, costume.GetMaxCoreStat(AP));
    }

    [Fact]
    public void A_costume_has_a_price_and_gives_its_element_only_to_its_parts()
    {
        // The row 202 has the price of the second grade at level 2.
        Fill(KQ_ChartType.CostumePrice, "iID,iPrice\n202,44");

        // Parts are counted from 0. The last one is the ring.
        var costume = Costume(Body, "Grade=2;Upgrade=2;Element=4;PartID1=9");

        Assert.Equal(44, costume.a_Price);
        Assert.Equal(KQ_ElementType.Dark, costume.GetElementType(KQ_EquipPart.ring));
        Assert.Equal(KQ_ElementType.None, costume.GetElementType(KQ_EquipPart.weapon));
    }

    [Fact]
    public void At_most_two_selected_costumes_add_their_stats_in_each_gear_set()
    {
        const string selectedInFirstSet = "Selected1=1";
        const string selectedInSecondSet = "Selected2=1";
        var hero = CreateHero(
            CreateWings(serial: 1, selectedInSecondSet),
            CreateWings(serial: 2, selectedInSecondSet),
            CreateWings(serial: 3, $"{selectedInFirstSet};{selectedInSecondSet}")
        );

        // The third wings are selected in two sets, but in the second set there are two others before them.
        Assert.Equal([3], hero.a_dicSelectCOSTUMEs[0].Keys);
        Assert.Equal([1, 2], hero.a_dicSelectCOSTUMEs[1].Keys);
        Assert.Empty(hero.a_dicSelectCOSTUMEs[2]);

        // The hero uses the second set. Without costumes, the attack is 100, and each of the two wings adds 50.
        Assert.Equal(100 + 2 * 50, hero.GetSTAT(AP));
    }

    [Fact]
    public void An_equipped_costume_hides_the_parts_that_it_covers_in_its_gear_set()
    {
        const string equippedInSecondSet = "GUID=4;Gear SET1=1";
        var hero = CreateHero(Costume(Body, equippedInSecondSet));

        // This costume covers the helmet. Gear sets are counted from 0, so set_1 is the second one.
        Assert.True(hero.CheckHideMesh(KQ_MeshPart.helmet, set_1));
        Assert.False(hero.CheckHideMesh(KQ_MeshPart.helmet, set_0));
    }

    [Fact]
    public void A_costume_can_be_equipped_in_each_gear_set_in_which_it_is_not_yet()
    {
        var costume = Costume(Body, "GUID=4;Gear SET1=1");
        var hero = CreateHero(costume);

        // The hero uses the second gear set, in which the costume is equipped already.
        Assert.Equal(KQ_EquipType.currentslot, costume.IsEquip(hero));
        Assert.False(hero.canEquipCostume(costume));

        // Now the hero uses the third gear set.
        hero.a_eGearSetID = set_2;

        Assert.Equal(KQ_EquipType.anotherslot, costume.IsEquip(hero));
        Assert.True(hero.canEquipCostume(costume));
    }

    [Fact]
    public void Costume_records_from_other_clients_apply_even_with_short_lists()
    {
        const int defence = 1;
        const int unknownStat = 9999;
        const int shoulder = 2;
        var hero = Hero();
        var costume = Costume(Wings, "Upgrade=1");

        // Both lists should have three entries.
        var record = new CC_COSTUME
        {
            m_iUpgrade = 5,
            m_btElementType = (byte)KQ_ElementType.Poison,
            m_iSTATs = [defence, unknownStat],
            m_iPARTs = [shoulder],
            useSTAT = true,
            usePART = true,
            isEquip = true,
        };

        // This applies the record to the costume, and equips that.
        costume.CreateCostume(record, hero);
        hero.UpdateSTATs();

        Assert.Same(costume, hero.GetCostumeItem(KQ_CostumePart.wing));

        // The costume adds 50 to defence. The unknown stat is ignored.
        Assert.Equal(100 + 50, hero.GetSTAT(DP));
        Assert.Equal(100, hero.GetSTAT(AP));

        // The part gets the element of the costume. All other gear of this set keeps fire.
        Assert.Equal(KQ_ElementType.Poison, Gear(FireSet + shoulder).GetElementType(bCostumeApplied: true, hero));
        Assert.Equal(KQ_ElementType.Fire, Gear(FireSet).GetElementType(bCostumeApplied: true, hero));
    }

    private static KQ_CostumeItem CreateWings(int serial, string selection) =>
        Costume(Wings, $"GUID={serial};Upgrade=1;StatID1=1;StatID2=1;StatID3=-1;{selection}");

    /// <summary>Creates a burster with these costumes, who uses the second gear set.</summary>
    private static KQ_CharacterDB CreateHero(params KQ_CostumeItem[] costumes)
    {
        const byte burster = 1;
        return KQ_CharacterDB.CreateDB(null, null, [.. costumes], null, 0, burster, set_1);
    }
}
