using static Orvane.Game.KQ_ElementType;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests chemistry: items in certain places form a line if they have the same element, and a set line if they also
/// belong to the same set. Lines raise attack and defence of their element, set lines raise two stats of the set.
/// <see cref="RecordTest"/> explains how high the stats are.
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

    [Fact]
    public void A_complete_set_adds_its_bonus_to_two_stats_and_twice_to_its_element()
    {
        var hero = Hero();
        WearSet(hero, FireSet);

        // Two items of the same element form a line if they are in the right places. In these tables, three pairs can
        // do that: weapon and armor, weapon and ring, helmet and weapon.
        Assert.Equal(3, hero.a_vChemiLines[(int)Fire]);

        // All three lines together add one bonus. Because their items are also of the same set, they are set lines,
        // which add it to attack and health. Besides, each of the ten items adds to attack and defence.
        Assert.Equal(HeroStat + 10 * FireItemStat + LineBonus, hero.GetSTAT(AP));
        Assert.Equal(HeroStat + 10 * FireItemStat, hero.GetSTAT(DP));
        Assert.Equal(HeroStat + LineBonus, hero.GetSTAT(HP));

        // The attack of the element gets the bonus twice: once for the lines, and once for the set lines.
        Assert.Equal(10 * FireItemStat + 2 * LineBonus, hero.GetElementAP(Fire));
        Assert.Equal(0, hero.GetElementDP(Fire));
        Assert.Equal(0, hero.GetElementAP(Ice));
    }

    [Fact]
    public void The_ancient_force_of_a_set_raises_its_bonus_by_half_while_all_ten_items_are_equipped()
    {
        var hero = Hero();
        WearSet(hero, FireSet);
        hero.a_dicAncientForce[FireSet] = new(FireSet, bApplying: true);
        hero.UpdateSTATs();

        // The bonus is 1.5 times as high as without the ancient force.
        Assert.Equal(HeroStat + 10 * FireItemStat + 1.5 * LineBonus, hero.GetSTAT(AP));
        Assert.Equal(HeroStat + 1.5 * LineBonus, hero.GetSTAT(HP));
        Assert.Equal(10 * FireItemStat + 2 * 1.5 * LineBonus, hero.GetElementAP(Fire));

        // The cape has no part in the bonus of the set, so only the ancient force ends without it.
        hero.ReleaseGEAR(KQ_EquipPart.cape);
        Assert.Equal(HeroStat + 9 * FireItemStat + LineBonus, hero.GetSTAT(AP));
        Assert.Equal(HeroStat + LineBonus, hero.GetSTAT(HP));
        Assert.Equal(9 * FireItemStat + 2 * LineBonus, hero.GetElementAP(Fire));
    }

    [Fact]
    public void A_costume_can_give_an_item_another_element_so_that_it_forms_a_line_but_no_set_line()
    {
        var hero = Hero();
        // Two items form a line if they have the same element, and a set line if they are also of the same set.
        var iceWeapon = Gear(IceSet + (int)KQ_EquipPart.weapon);
        var fireArmor = Gear(FireSet + (int)KQ_EquipPart.armor);
        hero.EquipGEAR(iceWeapon);
        hero.EquipGEAR(fireArmor);
        Assert.All(hero.a_vChemiLines, lineCount => Assert.Equal(0, lineCount));

        hero.EquipElementCOSTUME(FireCostumeForWeapons());
        hero.UpdateSTATs();

        Assert.Equal(1, hero.a_vChemiLines[(int)Fire]);
        Assert.Empty(hero.a_dicChemiSetSTATs);

        // One line alone adds only a quarter of the bonus.
        Assert.Equal(IceItemStat + FireItemStat + LineBonus / 4, hero.GetElementAP(Fire));
        Assert.Equal(0, hero.GetElementAP(Ice));

        // The item itself keeps its element.
        Assert.Equal(Ice, iceWeapon.GetElementType(bCostumeApplied: false, hero));
    }

    [Fact]
    public void A_new_item_of_another_element_would_break_the_lines_of_the_equipped_one()
    {
        var hero = Hero();
        WearSet(hero, FireSet);
        var equippedWeapon = hero.GetGearItem(KQ_EquipPart.weapon)!;
        var fireWeapon = Gear(FireSet);
        var iceWeapon = Gear(IceSet);

        // Items with the same element form lines, which raise stats. In these tables, all three possible lines include
        // the weapon.
        Assert.Equal(3, hero.CountLinesOf(equippedWeapon));
        Assert.Equal(3, hero.CountLinesOf(fireWeapon));
        Assert.Equal(0, hero.CountLinesOf(iceWeapon));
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
        var hero = Hero();
        WearSet(hero, FireSet, allItems);

        Assert.Equal(rating, hero.a_iItemRating);
    }

    [Fact]
    public void A_passive_skill_raises_stats_and_the_elements_of_the_gear_once_it_is_learned()
    {
        const int PassiveSkill = 5;
        var hero = Hero();
        Charts.AddAllSkill(hero);
        // The hero wears a single item, which belongs to the element fire.
        hero.EquipGEAR(Gear(FireSet));
        hero.UpdateSTATs();
        Assert.Equal(HeroStat + FireItemStat, hero.GetSTAT(AP));

        Skill(hero, PassiveSkill).a_IsLearning = true;
        hero.UpdateSTATs();

        // The skill adds 25 to attack, and 12 to the attack of elements.
        Assert.Equal(HeroStat + FireItemStat + 25, hero.GetSTAT(AP));
        Assert.Equal(FireItemStat + 12, hero.GetElementAP(Fire));
        Assert.Equal(0, hero.GetElementAP(Ice));
    }

    /// <summary>Fights update stats all the time, so this would cause garbage collections.</summary>
    [Fact]
    public void Updating_the_stats_of_all_gear_sets_allocates_nothing()
    {
        // The hero has everything that changes stats: a passive skill, an ancient set, a costume and gear.
        const int PassiveSkill = 5;
        var hero = Hero();
        Charts.AddAllSkill(hero);
        Skill(hero, PassiveSkill).a_IsLearning = true;
        hero.a_dicAncientForce[FireSet] = new(FireSet, bApplying: true);
        var costume = Costume(1, "Upgrade=1;PartID1=0;Equip Element1=1;Selected1=1;Selected2=1");
        hero.AddCOSTUME(costume, bNew: false);
        hero.EquipElementCOSTUME(costume);
        for (int part = 0; part < 10; part++)
            hero.EquipGearAll(Gear(FireSet + part));

        // The first update may allocate.
        UpdateAllGearSets();
        Assert.Equal(0, Garbage.Of(UpdateAllGearSets));

        void UpdateAllGearSets()
        {
            foreach (var set in KQ_CharacterDB.GearSets)
            {
                hero.a_eGearSetID = set;
                hero.UpdateSTATs();
            }
        }
    }

    private static KQ_CostumeItem FireCostumeForWeapons() => Costume(1, "Element=0;PartID1=0;Equip Element1=1");
}
