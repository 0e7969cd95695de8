using static Orvane.Game.KQ_ElementType;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests chemistry: items in certain places form a line if they have the same element, and a set line if they also
/// belong to the same set. In these tables, the places are weapon and armor, weapon and ring, and helmet and weapon.
/// Lines raise attack and defence of their element, set lines raise two stats of the set. <see cref="RecordTest"/>
/// explains how high the stats are.
/// </summary>
public class ChemistryTests : RecordTest
{
    // What each basic stat of a new hero is.
    private const int HeroStat = 100;

    // What each item of a set adds to attack, defence and the attack of its element.
    private const int FireItemStat = 100;
    private const int IceItemStat = 250;

    // What the lines of the complete fire set add to a stat.
    private const int LineBonus = 100;

    // The ID of a skill that raises attack and the attack of elements.
    private const int PassiveSkill = 5;

    [Fact]
    public void A_complete_set_has_all_lines_of_its_element()
    {
        var hero = CreateHero();

        EquipSet(hero, FireSet);

        Assert.Equal(3, hero.a_vChemiLines[(int)Fire]);
    }

    [Fact]
    public void The_lines_of_a_complete_set_add_their_bonus_to_attack_and_health()
    {
        var hero = CreateHero();

        EquipSet(hero, FireSet);

        // The items themselves only add to attack and defence.
        const int items = 10 * FireItemStat;
        Assert.Equal(HeroStat + items + LineBonus, hero.GetSTAT(AP));
        Assert.Equal(HeroStat + items, hero.GetSTAT(DP));
        Assert.Equal(HeroStat + LineBonus, hero.GetSTAT(HP));
    }

    /// <summary>
    /// A line adds a bonus to the attack of an element if both items have this element, and the same bonus again if
    /// they also belong to the same set.
    /// </summary>
    [Fact]
    public void The_lines_of_a_complete_set_add_their_bonus_twice_to_the_attack_of_its_element()
    {
        var hero = CreateHero();

        EquipSet(hero, FireSet);

        const int items = 10 * FireItemStat;
        const int bonusForSameElement = LineBonus;
        const int bonusForSameSet = LineBonus;
        Assert.Equal(items + bonusForSameElement + bonusForSameSet, hero.GetElementAP(Fire));

        Assert.Equal(0, hero.GetElementDP(Fire));
        Assert.Equal(0, hero.GetElementAP(Ice));
    }

    [Fact]
    public void The_ancient_force_of_a_complete_set_raises_the_bonus_of_its_lines_by_half()
    {
        var hero = CreateHero();
        EquipSet(hero, FireSet);

        hero.a_dicAncientForce[FireSet] = new(FireSet, bApplying: true);
        hero.UpdateSTATs();

        const int items = 10 * FireItemStat;
        const int raisedBonus = LineBonus + LineBonus / 2;
        Assert.Equal(HeroStat + items + raisedBonus, hero.GetSTAT(AP));
        Assert.Equal(HeroStat + raisedBonus, hero.GetSTAT(HP));

        // The attack of the element gets the bonus twice: for the same element and for the same set.
        Assert.Equal(items + 2 * raisedBonus, hero.GetElementAP(Fire));
    }

    [Fact]
    public void The_ancient_force_of_a_set_ends_when_one_of_its_items_is_taken_off()
    {
        var hero = CreateHero();
        EquipSet(hero, FireSet);
        hero.a_dicAncientForce[FireSet] = new(FireSet, bApplying: true);
        hero.UpdateSTATs();

        // The cape belongs to no line, so the lines still add a bonus, but only the usual one.
        hero.ReleaseGEAR(KQ_EquipPart.cape);

        const int items = 9 * FireItemStat;
        Assert.Equal(HeroStat + items + LineBonus, hero.GetSTAT(AP));
        Assert.Equal(HeroStat + LineBonus, hero.GetSTAT(HP));

        Assert.Equal(items + 2 * LineBonus, hero.GetElementAP(Fire));
    }

    [Fact]
    public void A_costume_can_give_an_item_another_element_so_that_it_forms_a_line_but_no_set_line()
    {
        var hero = CreateHero();
        var iceWeapon = CreateGear(IceSet + (int)KQ_EquipPart.weapon);
        hero.EquipGEAR(iceWeapon);
        hero.EquipGEAR(CreateGear(FireSet + (int)KQ_EquipPart.armor));
        Assert.All(hero.a_vChemiLines, lineCount => Assert.Equal(0, lineCount));

        hero.EquipElementCOSTUME(FireCostumeForWeapons());
        hero.UpdateSTATs();

        Assert.Equal(1, hero.a_vChemiLines[(int)Fire]);
        Assert.Empty(hero.a_dicChemiSetSTATs);

        // Without the costume, the weapon would have its own element again.
        Assert.Equal(Ice, iceWeapon.GetElementType(bCostumeApplied: false, hero));
    }

    [Fact]
    public void The_attack_of_a_weapon_counts_for_the_element_of_its_costume()
    {
        var hero = CreateHero();
        hero.EquipGEAR(CreateGear(IceSet + (int)KQ_EquipPart.weapon));
        hero.EquipGEAR(CreateGear(FireSet + (int)KQ_EquipPart.armor));

        hero.EquipElementCOSTUME(FireCostumeForWeapons());
        hero.UpdateSTATs();

        // With the costume, both items have the same element, and form a line. In these tables, one line adds a quarter
        // of what the three lines of a complete set add.
        const int bonusOfOneLine = LineBonus / 4;
        Assert.Equal(IceItemStat + FireItemStat + bonusOfOneLine, hero.GetElementAP(Fire));
        Assert.Equal(0, hero.GetElementAP(Ice));
    }

    [Theory]
    [InlineData("Grade=3", 3)] // The items are not transcended.
    [InlineData("Grade=3;Transcendence=3", 4)]
    [InlineData("Grade=7;Transcendence=1", 8)]
    [InlineData("Grade=9", 8)] // The highest rating is 8.
    public void The_rating_of_the_gear_is_its_grade_plus_one_if_it_is_transcended_but_at_most_8(
        string allItems,
        int rating
    )
    {
        var hero = CreateHero();
        EquipSet(hero, FireSet, allItems);

        Assert.Equal(rating, hero.a_iItemRating);
    }

    [Fact]
    public void A_passive_skill_raises_stats_and_the_elements_of_the_gear_once_it_is_learned()
    {
        // What the skill adds to attack, and to the attack of elements.
        const int attackOfSkill = 25;
        const int elementAttackOfSkill = 12;
        var hero = CreateHero();
        Charts.AddAllSkill(hero);
        hero.EquipGEAR(CreateGear(FireSet));
        hero.UpdateSTATs();
        Assert.Equal(HeroStat + FireItemStat, hero.GetSTAT(AP));

        GetSkill(hero, PassiveSkill).a_IsLearning = true;
        hero.UpdateSTATs();

        Assert.Equal(HeroStat + FireItemStat + attackOfSkill, hero.GetSTAT(AP));
        Assert.Equal(FireItemStat + elementAttackOfSkill, hero.GetElementAP(Fire));

        // The hero has no ice gear.
        Assert.Equal(0, hero.GetElementAP(Ice));
    }

    /// <summary>
    /// Fights update stats all the time. If that allocated memory, garbage collections would interrupt the game.
    /// </summary>
    [Fact]
    public void Updating_the_stats_of_all_gear_sets_allocates_nothing()
    {
        var hero = HeroWithEverythingThatChangesStats();

        // The first update may allocate.
        UpdateAllGearSets();
        Assert.Equal(0, Garbage.BytesAllocatedBy(UpdateAllGearSets));

        void UpdateAllGearSets()
        {
            foreach (var set in KQ_CharacterDB.GearSets)
            {
                hero.a_eGearSetID = set;
                hero.UpdateSTATs();
            }
        }
    }

    private static KQ_CostumeItem FireCostumeForWeapons() => CreateCostume(1, "Element=0;PartID1=0;Equip Element1=1");

    /// <summary>Creates a hero with a passive skill, an ancient set, a costume and gear.</summary>
    private static KQ_CharacterDB HeroWithEverythingThatChangesStats()
    {
        var hero = CreateHero();
        Charts.AddAllSkill(hero);
        GetSkill(hero, PassiveSkill).a_IsLearning = true;
        hero.a_dicAncientForce[FireSet] = new(FireSet, bApplying: true);

        var costume = CreateCostume(1, "Upgrade=1;PartID1=0;Equip Element1=1;Selected1=1;Selected2=1");
        hero.AddCOSTUME(costume, bNew: false);
        hero.EquipElementCOSTUME(costume);

        for (int part = 0; part < 10; part++)
            hero.EquipGearAll(CreateGear(FireSet + part));
        return hero;
    }
}
