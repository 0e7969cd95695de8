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

    /// <summary>A hero wears the equipped costumes of a gear set, and gets the stats of the selected ones.</summary>
    [Fact]
    public void Replies_number_gear_sets_from_0_for_equipped_costumes_and_from_1_for_selected_ones()
    {
        // "Gear" means equipped. Both values are for the third gear set.
        var costume = CreateCostume(Body, "Gear SET2=1;Selected3=1");

        bool[] onlyInThirdSet = [false, false, true];
        Assert.Equal(onlyInThirdSet, costume.a_bGearSet);
        Assert.Equal(onlyInThirdSet, costume.m_bSelected);
    }

    [Fact]
    public void A_costume_is_selected_only_in_gear_sets_with_the_value_1()
    {
        // There is a value for each gear set. Usually, it is 0 or 1, and 2 has no meaning.
        var costume = CreateCostume(Body, "Selected1=0;Selected2=1;Selected3=2");

        Assert.Equal([false, true, false], costume.m_bSelected);
    }

    [Fact]
    public void Replies_number_the_stats_of_a_costume_from_1_and_the_game_from_0()
    {
        // Negative numbers are not the number of a stat, so they stay the same.
        const int noStat = -5;

        var costume = CreateCostume(Body, $"StatID1={(int)HP + 1};StatID2={noStat};StatID3={(int)pveDP + 1}");

        Assert.Equal([HP, (KQ_StatType)noStat, pveDP], costume.a_vUseSTATs);
    }

    [Fact]
    public void The_stats_of_a_costume_are_calculated_from_its_core_level()
    {
        const string onlyHealth = "StatID1=3;StatID2=-1;StatID3=-1";
        var costume = CreateCostume(Body, $"Grade=2;Upgrade=2;{onlyHealth}");

        // In the tables of this test, the costume begins with core level 5. Grade 2 adds 10, and level 2 adds 0.5. The
        // sum is rounded down.
        const int coreLevel = 5 + 10;
        Assert.Equal(coreLevel, costume.GetCoreLevel());

        // In these tables, each core level is worth 100 / 16.
        Assert.Equal(coreLevel * 100 / 16, costume.GetSTAT(HP));

        // This costume gives no attack.
        Assert.Equal(0, costume.GetSTAT(AP));
    }

    /// <summary>
    /// Only two costumes can add their stats. The hero's page shows how much of their maximum they have reached.
    /// </summary>
    [Fact]
    public void The_maximum_that_costumes_can_add_to_a_stat_is_that_of_two_perfect_costumes()
    {
        // This follows from the tables of this test.
        const int attackOfPerfectCostume = 100;

        // The maximum does not depend on the costume that is asked for it.
        var anyCostume = CreateCostume(Body, "Upgrade=1");
        Assert.Equal(2 * attackOfPerfectCostume, anyCostume.GetMaxCoreStat(AP));
    }

    [Fact]
    public void The_price_of_a_costume_depends_on_its_grade_and_level()
    {
        // Row 202 is for grade 2 and level 2. Replies call the level "Upgrade".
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

    /// <summary>Players select the costumes whose stats they want to have in a gear set.</summary>
    [Fact]
    public void At_most_two_selected_costumes_add_their_stats_in_each_gear_set()
    {
        const long goldWings = 1;
        const long silverWings = 2;
        const long extraWings = 3;
        const string selectedInFirstSet = "Selected1=1";
        const string selectedInSecondSet = "Selected2=1";
        var hero = CreateHeroWithCostumes(
            CreateWings(goldWings, selectedInSecondSet),
            CreateWings(silverWings, selectedInSecondSet),
            CreateWings(extraWings, $"{selectedInFirstSet};{selectedInSecondSet}")
        );

        // The extra wings count only in the first set, because the second one already has two costumes.
        Assert.Equal([extraWings], hero.a_dicSelectCOSTUMEs[0].Keys);
        Assert.Equal([goldWings, silverWings], hero.a_dicSelectCOSTUMEs[1].Keys);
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

        var wings = ReceiveWings(hero, new CC_COSTUME { isEquip = true });

        Assert.Same(wings, hero.GetCostumeItem(KQ_CostumePart.wing));
    }

    [Fact]
    public void Missing_and_unknown_stats_in_a_costume_of_another_player_are_ignored()
    {
        const int unknownStat = 9999;
        var hero = CreateHero();

        // Usually, a costume has three stats. The client of the other player sends only two.
        var costume = new CC_COSTUME
        {
            m_iUpgrade = 5,
            m_iSTATs = [(int)DP, unknownStat],
            useSTAT = true,
        };
        ReceiveWings(hero, costume);
        hero.UpdateSTATs();

        // Without a costume, both are 100. At level 5, this one adds 50 to its only known stat, the defence.
        Assert.Equal(100 + 50, hero.GetSTAT(DP));
        Assert.Equal(100, hero.GetSTAT(AP));
    }

    [Fact]
    public void A_costume_of_another_player_gives_its_element_only_to_the_parts_that_their_client_names()
    {
        const int weapon = (int)KQ_EquipPart.weapon;
        const int helmet = (int)KQ_EquipPart.helmet;
        var hero = CreateHero();

        // Usually, a costume names three parts. This one names only the helmet.
        var costume = new CC_COSTUME
        {
            m_btElementType = (byte)KQ_ElementType.Poison,
            m_iPARTs = [helmet],
            usePART = true,
        };
        ReceiveWings(hero, costume);

        // Without a costume, both items have the element fire.
        var fireHelmet = CreateGear(FireSet + helmet);
        var fireWeapon = CreateGear(FireSet + weapon);
        Assert.Equal(KQ_ElementType.Poison, fireHelmet.GetElementType(bCostumeApplied: true, hero));
        Assert.Equal(KQ_ElementType.Fire, fireWeapon.GetElementType(bCostumeApplied: true, hero));
    }

    private static KQ_CostumeItem CreateWings(long serial, string selection) =>
        CreateCostume(Wings, $"GUID={serial};Upgrade=1;StatID1=1;StatID2=1;StatID3=-1;{selection}");

    /// <summary>Gives wings to the hero of another player, as that player's client describes them.</summary>
    private static KQ_CostumeItem ReceiveWings(KQ_CharacterDB hero, CC_COSTUME description)
    {
        var wings = CreateCostume(Wings, "Upgrade=1");
        wings.CreateCostume(description, hero);
        return wings;
    }

    /// <summary>Creates a burster with these costumes, who uses the second gear set.</summary>
    private static KQ_CharacterDB CreateHeroWithCostumes(params KQ_CostumeItem[] costumes)
    {
        const byte burster = 1;
        return KQ_CharacterDB.CreateDB(null, null, [.. costumes], null, lEXP: 0, burster, SecondSet);
    }
}
