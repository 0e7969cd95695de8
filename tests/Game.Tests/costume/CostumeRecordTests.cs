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

    // Fields of a reply. The name of the second gear set ends with 1 here.
    private const string EquippedInSecondSet = "GUID=4;Gear SET1=1";

    private const KQ_GearSetType FirstSet = KQ_GearSetType.set_0;
    private const KQ_GearSetType SecondSet = KQ_GearSetType.set_1;
    private const KQ_GearSetType ThirdSet = KQ_GearSetType.set_2;

    [Fact]
    public void A_reply_counts_the_gear_sets_of_equipped_costumes_from_0_but_those_of_selected_ones_from_1()
    {
        var costume = CreateCostume(Body, "Gear SET2=1;Selected3=1");

        bool[] onlyInThirdSet = [false, false, true];
        Assert.Equal(onlyInThirdSet, costume.a_bGearSet);
        Assert.Equal(onlyInThirdSet, costume.m_bSelected);
    }

    [Fact]
    public void A_costume_is_selected_only_in_gear_sets_with_the_value_1()
    {
        var costume = CreateCostume(Body, "Selected1=0;Selected2=1;Selected3=2");

        Assert.Equal([false, true, false], costume.m_bSelected);
    }

    [Fact]
    public void A_reply_counts_the_stats_of_a_costume_from_1_and_unknown_stats_are_kept()
    {
        const int unknownStat = -5;

        var costume = CreateCostume(Body, $"StatID1={(int)HP + 1};StatID2={unknownStat};StatID3={(int)pveDP + 1}");

        Assert.Equal([HP, (KQ_StatType)unknownStat, pveDP], costume.a_vUseSTATs);
    }

    [Fact]
    public void The_stats_of_a_costume_grow_with_its_core_level()
    {
        // The costume begins with the core level 5, and its second grade adds 10.
        const int coreLevel = 5 + 10;

        const string onlyHealth = "StatID1=3;StatID2=-1;StatID3=-1";
        var costume = CreateCostume(Body, $"Grade=2;Upgrade=2;{onlyHealth}");

        Assert.Equal(coreLevel, costume.GetCoreLevel());

        // Each core level adds a sixteenth of 100.
        Assert.Equal(coreLevel * 100 / 16, costume.GetSTAT(HP));

        // The costume has no attack.
        Assert.Equal(0, costume.GetSTAT(AP));
    }

    [Fact]
    public void GetMaxCoreStat_returns_the_most_that_all_costumes_of_a_gear_set_can_add_to_a_stat()
    {
        // In these tables, a costume can add up to 100, and a gear set can use two costumes.
        Assert.Equal(2 * 100, CreateCostume(Body, "Upgrade=1").GetMaxCoreStat(AP));
    }

    [Fact]
    public void The_price_of_a_costume_depends_on_its_grade_and_level()
    {
        // The row 202 is for grade 2 and level 2.
        ReplaceTable(KQ_ChartType.CostumePrice, "iID,iPrice\n202,44");

        var costume = CreateCostume(Body, "Grade=2;Upgrade=2");

        Assert.Equal(44, costume.a_Price);
    }

    [Fact]
    public void A_costume_gives_its_element_only_to_the_parts_of_the_gear_that_it_names()
    {
        const int dark = (int)KQ_ElementType.Dark;
        const int ring = (int)KQ_EquipPart.ring;

        var costume = CreateCostume(Body, $"Element={dark};PartID1={ring}");

        Assert.Equal(KQ_ElementType.Dark, costume.GetElementType(KQ_EquipPart.ring));
        Assert.Equal(KQ_ElementType.None, costume.GetElementType(KQ_EquipPart.weapon));
    }

    [Fact]
    public void At_most_two_selected_costumes_add_their_stats_in_each_gear_set()
    {
        const long first = 1;
        const long second = 2;
        const long third = 3;
        const string selectedInFirstSet = "Selected1=1";
        const string selectedInSecondSet = "Selected2=1";
        var hero = CreateHeroWithCostumes(
            CreateWings(first, selectedInSecondSet),
            CreateWings(second, selectedInSecondSet),
            CreateWings(third, $"{selectedInFirstSet};{selectedInSecondSet}")
        );

        // The third wings count only in the first set, because the second one already has two costumes.
        Assert.Equal([third], hero.a_dicSelectCOSTUMEs[0].Keys);
        Assert.Equal([first, second], hero.a_dicSelectCOSTUMEs[1].Keys);
        Assert.Empty(hero.a_dicSelectCOSTUMEs[2]);

        // The hero uses the second set. Without costumes, the attack is 100, and each of the two wings adds 50.
        Assert.Equal(100 + 50 + 50, hero.GetSTAT(AP));
    }

    [Fact]
    public void A_costume_hides_the_helmet_only_in_the_gear_set_in_which_it_is_equipped()
    {
        var hero = CreateHeroWithCostumes(CreateCostume(Body, EquippedInSecondSet));

        Assert.True(hero.CheckHideMesh(KQ_MeshPart.helmet, SecondSet));
        Assert.False(hero.CheckHideMesh(KQ_MeshPart.helmet, FirstSet));
    }

    [Fact]
    public void A_costume_can_be_equipped_in_another_gear_set_but_not_twice_in_the_same_one()
    {
        var costume = CreateCostume(Body, EquippedInSecondSet);
        var hero = CreateHeroWithCostumes(costume);

        hero.a_eGearSetID = SecondSet;
        Assert.Equal(KQ_EquipType.currentslot, costume.IsEquip(hero));
        Assert.False(hero.canEquipCostume(costume));

        hero.a_eGearSetID = ThirdSet;
        Assert.Equal(KQ_EquipType.anotherslot, costume.IsEquip(hero));
        Assert.True(hero.canEquipCostume(costume));
    }

    [Fact]
    public void A_costume_of_another_player_is_equipped_if_their_client_says_so()
    {
        var hero = CreateHero();
        var wings = CreateCostume(Wings, "Upgrade=1");

        wings.CreateCostume(new CC_COSTUME { isEquip = true }, hero);

        Assert.Same(wings, hero.GetCostumeItem(KQ_CostumePart.wing));
    }

    [Fact]
    public void A_costume_of_another_player_adds_its_stats_even_if_their_client_sends_too_few_or_unknown_ones()
    {
        const int unknownStat = 9999;
        var hero = CreateHero();

        // The list should have three stats.
        var record = new CC_COSTUME
        {
            m_iUpgrade = 5,
            m_iSTATs = [(int)DP, unknownStat],
            useSTAT = true,
        };
        CreateCostume(Wings, "Upgrade=1").CreateCostume(record, hero);
        hero.UpdateSTATs();

        // Without a costume, both are 100. This one adds 50 to defence and nothing to attack.
        Assert.Equal(100 + 50, hero.GetSTAT(DP));
        Assert.Equal(100, hero.GetSTAT(AP));
    }

    [Fact]
    public void A_costume_of_another_player_gives_its_element_only_to_the_parts_that_their_client_names()
    {
        const int helmet = (int)KQ_EquipPart.helmet;
        var hero = CreateHero();

        // The list should have three parts.
        var record = new CC_COSTUME
        {
            m_btElementType = (byte)KQ_ElementType.Poison,
            m_iPARTs = [helmet],
            usePART = true,
        };
        CreateCostume(Wings, "Upgrade=1").CreateCostume(record, hero);

        // Without a costume, both items have the element fire.
        var fireHelmet = CreateGear(FireSet + helmet);
        var fireWeapon = CreateGear(FireSet);
        Assert.Equal(KQ_ElementType.Poison, fireHelmet.GetElementType(bCostumeApplied: true, hero));
        Assert.Equal(KQ_ElementType.Fire, fireWeapon.GetElementType(bCostumeApplied: true, hero));
    }

    private static KQ_CostumeItem CreateWings(long serial, string selection) =>
        CreateCostume(Wings, $"GUID={serial};Upgrade=1;StatID1=1;StatID2=1;StatID3=-1;{selection}");

    /// <summary>Creates a burster with these costumes, who uses the second gear set.</summary>
    private static KQ_CharacterDB CreateHeroWithCostumes(params KQ_CostumeItem[] costumes)
    {
        const byte burster = 1;
        return KQ_CharacterDB.CreateDB(null, null, [.. costumes], null, 0, burster, SecondSet);
    }
}
