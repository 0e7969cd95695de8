using static Orvane.Game.KQ_ElementType;
using static Orvane.Game.KQ_StatType;

namespace Orvane.Game.Tests;

public class ChemistryTests : RecordTest
{
    [Fact]
    public void A_complete_set_gives_chemistry_and_set_bonuses_that_grow_with_its_ancient_force()
    {
        var hero = Hero();
        WearSet(hero, FireSet);

        // The three chemistry lines have rate 4 at level 2, which makes 100. The element gets this bonus twice: for the
        // lines and for the set lines.
        Assert.Equal([3, 0, 0, 0, 0], hero.a_vChemiLines);
        Assert.Equal((1200, 1100, 200), (hero.GetSTAT(AP), hero.GetSTAT(DP), hero.GetSTAT(HP)));
        Assert.Equal((1200, 0, 0), (hero.GetElementAP(Fire), hero.GetElementAP(Ice), hero.GetElementDP(Fire)));

        hero.a_dicAncientForce[FireSet] = new(FireSet, true);
        hero.UpdateSTATs();
        Assert.Equal((1250, 250, 1300), (hero.GetSTAT(AP), hero.GetSTAT(HP), hero.GetElementAP(Fire)));

        hero.ReleaseGEAR(KQ_EquipPart.cape);
        Assert.Equal((1100, 200, 1100), (hero.GetSTAT(AP), hero.GetSTAT(HP), hero.GetElementAP(Fire)));
    }

    [Fact]
    public void An_element_costume_links_gear_of_two_sets_without_counting_as_a_set_bonus()
    {
        var hero = Hero();
        hero.EquipGEAR(Gear(IceSet));
        hero.EquipGEAR(Gear(FireSet + 1));
        Assert.Equal([0, 0, 0, 0, 0], hero.a_vChemiLines);

        hero.EquipElementCOSTUME(Costume(1, "Element=0;PartID1=0;Equip Element1=1"));
        hero.UpdateSTATs();

        Assert.Equal([1, 0, 0, 0, 0], hero.a_vChemiLines);
        Assert.Empty(hero.a_dicChemiSetSTATs);
        Assert.Equal((250 + 100 + 25, 0), (hero.GetElementAP(Fire), hero.GetElementAP(Ice)));
        Assert.Equal(Ice, hero.GetGearItem(KQ_EquipPart.weapon)!.GetElementType(false, hero));
    }

    [Fact]
    public void A_new_item_of_another_element_would_break_the_lines_of_the_equipped_one()
    {
        var hero = Hero();
        WearSet(hero, FireSet);
        var equippedWeapon = hero.GetGearItem(KQ_EquipPart.weapon)!;
        var fireWeapon = Gear(FireSet);
        var iceWeapon = Gear(IceSet);

        // All three lines of the table lead to the weapon.
        Assert.Equal(3, hero.CountLinesOf(equippedWeapon));
        Assert.Equal(3, hero.CountLinesOf(fireWeapon));
        Assert.Equal(0, hero.CountLinesOf(iceWeapon));
    }

    [Theory]
    [InlineData("Grade=3", 3)]
    [InlineData("Grade=3;Transcendence=3", 4)]
    [InlineData("Grade=7;Transcendence=1", 8)]
    [InlineData("Grade=9", 8)]
    public void The_item_rating_is_the_mean_grade(string fields, int rating)
    {
        var hero = Hero();
        WearSet(hero, FireSet, fields);

        Assert.Equal(rating, hero.a_iItemRating);
    }

    [Fact]
    public void Passive_skills_add_to_stats_and_nonzero_elements_once_learned()
    {
        var hero = Hero();
        Charts.AddAllSkill(hero);
        hero.EquipGEAR(Gear(FireSet));
        hero.UpdateSTATs();
        Assert.Equal(200, hero.GetSTAT(AP));

        Skill(hero, 5).a_IsLearning = true;
        hero.UpdateSTATs();
        Assert.Equal((225, 112, 0), (hero.GetSTAT(AP), hero.GetElementAP(Fire), hero.GetElementAP(Ice)));
    }

    [Fact]
    public void Recomputing_the_stats_of_all_three_gear_sets_allocates_nothing()
    {
        var hero = Hero();
        Charts.AddAllSkill(hero);
        Skill(hero, 5).a_IsLearning = true;
        hero.a_dicAncientForce[FireSet] = new(FireSet, true);
        var costume = Costume(1, "Upgrade=1;PartID1=0;Equip Element1=1;Selected1=1;Selected2=1");
        hero.AddCOSTUME(costume, false);
        hero.EquipElementCOSTUME(costume);
        for (int part = 0; part < 10; part++)
            hero.EquipGearAll(Gear(FireSet + part));

        Rebuild();
        Assert.Equal(0, Garbage.Of(Rebuild));

        void Rebuild()
        {
            foreach (var set in KQ_CharacterDB.GearSets)
            {
                hero.a_eGearSetID = set;
                hero.UpdateSTATs();
            }
        }
    }
}
