namespace Orvane.Game.Tests;

/// <summary>Tests which skills a hero has, which are equipped, and which of them automatic play uses.</summary>
public class CharacterSkillTests : RecordTest
{
    // Skills of the burster. All are learned from the start, except for the passive one. The third hit of the basic
    // attack and so on would be further skills of its series.
    private const int BasicAttack = 1;
    private const int SecondHitOfBasicAttack = 2;
    private const int ActiveSkill = 3;
    private const int LinkedSkill = 4;
    private const int PassiveSkill = 5;
    private const int AncientSkill = 5000;

    // The skill of the fire set's weapon.
    private const int WeaponSkill = 90;

    private readonly KQ_CharacterDB hero;

    public CharacterSkillTests()
    {
        hero = CreateHero();
        Charts.AddAllSkill(hero);
        KQ_Util.RandomSeed(1);
    }

    [Fact]
    public void A_new_hero_has_all_skills_of_the_class() =>
        Assert.Equal([BasicAttack, ActiveSkill, LinkedSkill, PassiveSkill, AncientSkill], hero.a_dicSKILLs.Keys);

    [Fact]
    public void Learned_skills_are_in_a_slot_from_the_start_except_for_the_ancient_one()
    {
        var skillsInSlots = hero.a_vSkillSLOTs.Select(skill => skill?.a_iID);
        var linkedSkillsInSlots = hero.a_vLinkedskillSLOTs.Select(skill => skill?.a_iID);

        // The slots are for the basic attack, for takedown, airborne and stun skills, and for the ancient skill. The
        // active skill of this hero is a takedown skill. The passive skill is not learned yet.
        Assert.Equal([BasicAttack, ActiveSkill, null, null, null], skillsInSlots);

        // Linked skills have slots of their own: for takedown, airborne and stun skills. This hero has an airborne one.
        Assert.Equal([null, LinkedSkill, null], linkedSkillsInSlots);
    }

    [Fact]
    public void A_skill_is_equipped_if_it_is_in_one_of_the_slots()
    {
        // A new hero has the linked skill in a slot, but not the ancient skill.
        Assert.True(hero.IsEquippedSkills(GetSkill(hero, LinkedSkill)));
        Assert.False(hero.IsEquippedSkills(GetSkill(hero, AncientSkill)));
        Assert.False(hero.IsEquippedSkills(null));
    }

    [Fact]
    public void A_skill_that_the_hero_has_already_is_replaced_only_on_request()
    {
        var oldSkill = GetSkill(hero, BasicAttack);
        var newSkill = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(oldSkill.a_vCharSkillData)!;

        Assert.False(hero.AddSKILL(newSkill, bOverwrite: false));
        Assert.Same(oldSkill, GetSkill(hero, BasicAttack));

        Assert.True(hero.AddSKILL(newSkill, bOverwrite: true));
        Assert.Same(newSkill, GetSkill(hero, BasicAttack));

        // The new skill has the same place in the list as the old one.
        Assert.Same(newSkill, hero.a_dicSKILLs.GetAt(0).Value);
    }

    /// <summary>The basic attack is a series of hits. Each hit is a skill of its own.</summary>
    [Fact]
    public void The_second_hit_of_the_basic_attack_is_replaced_together_with_the_first()
    {
        var newAttack = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(GetSkill(hero, BasicAttack).a_vCharSkillData)!;
        var newSecondHit = newAttack.a_dicSERIES![SecondHitOfBasicAttack];

        // The hero has a basic attack already, and keeps both of its hits.
        hero.AddSKILL(newAttack, bOverwrite: false);
        Assert.NotSame(newSecondHit, hero.FindSKILL(SecondHitOfBasicAttack));

        // Now the new attack replaces the old one.
        hero.AddSKILL(newAttack, bOverwrite: true);
        Assert.Same(newSecondHit, hero.FindSKILL(SecondHitOfBasicAttack));
    }

    /// <summary>A hero has three gear sets and uses one of them. Some weapons have a skill from grade 5.</summary>
    [Fact]
    public void A_weapon_skill_is_available_only_while_the_weapon_is_equipped_in_the_current_gear_set()
    {
        var weaponWithSkill = CreateGear(FireSet, "Grade=5");
        const KQ_GearSetType otherSet = KQ_GearSetType.set_1;

        hero.EquipGEAR(weaponWithSkill, otherSet);
        Assert.Null(hero.FindSKILL(WeaponSkill));

        hero.EquipGEAR(weaponWithSkill, hero.a_eGearSetID);
        Assert.Equal(WeaponSkill, hero.FindSKILL(WeaponSkill)?.a_iID);
    }

    [Fact]
    public void Automatic_play_uses_the_ancient_skill_only_while_no_other_active_skill_is_ready()
    {
        hero.EquipSkill(GetSkill(hero, AncientSkill));
        hero.a_bUseAutoAncientSKILL = true;
        Assert.Equal([BasicAttack, ActiveSkill], SkillsOfAutomaticPlay());

        // This starts the cooldown of the active skill.
        GetSkill(hero, ActiveSkill).Invoke(null);
        Assert.Equal([BasicAttack, AncientSkill], SkillsOfAutomaticPlay());

        // The player can switch the ancient skill off.
        hero.a_bUseAutoAncientSKILL = false;
        Assert.Equal([BasicAttack], SkillsOfAutomaticPlay());
    }

    [Fact]
    public void If_no_skill_is_ready_automatic_play_chooses_the_one_that_is_ready_first()
    {
        // The basic attack would always be ready, so the ancient skill takes its slot.
        hero.EquipSkill(GetSkill(hero, AncientSkill), KQ_SkillSLOT.basic_attack);

        // Start a cooldown of 8 seconds for the active skill, and one of 60 seconds for the ancient skill.
        GetSkill(hero, ActiveSkill).Invoke(null);
        GetSkill(hero, AncientSkill).AncinetFirstReuseTime();

        Assert.Equal([ActiveSkill], SkillsOfAutomaticPlay());
    }

    [Fact]
    public void Automatic_play_chooses_nothing_without_skills()
    {
        hero.ClearCharSkill();

        Assert.Null(hero.PickSkill());
    }

    /// <summary>A player can hire the hero of another player as a mercenary.</summary>
    [Fact]
    public void The_player_who_has_hired_a_mercenary_decides_whether_it_uses_active_skills()
    {
        // The owner of the hero has forbidden active skills.
        hero.a_eAutoType = KQ_AutoPlayType.only_basic;
        Assert.Equal([BasicAttack], SkillsOfAutomaticPlay());

        // Another player hires the hero. This player allows active skills by default.
        hero.a_vMercenaryHost = new SceneObject("host").Add<KQ_AnimatableUnit>();
        Assert.Equal([BasicAttack, ActiveSkill], SkillsOfAutomaticPlay());

        // Now the owner allows active skills, but the other player has forbidden them.
        hero.a_eAutoType = KQ_AutoPlayType.use_active;
        hero.a_bUseMercenarySKILL = false;
        Assert.Equal([BasicAttack], SkillsOfAutomaticPlay());
    }

    /// <summary>The skill menu has a mark while the hero can learn or level up a skill.</summary>
    [Fact]
    public void The_skill_menu_is_marked_once_a_skill_can_be_levelled_up()
    {
        RequireHeroLevelTwoToLevelUp(ActiveSkill);
        Assert.False(hero.CheckNewSkill());

        ReachLevel(2);
        Assert.True(hero.CheckNewSkill());
    }

    /// <summary>The passive skill can be learned at level 3.</summary>
    [Fact]
    public void The_skill_menu_is_marked_once_a_skill_can_be_learned()
    {
        ReachLevel(2);
        Assert.False(hero.CheckNewSkill());

        ReachLevel(3);
        Assert.True(hero.CheckNewSkill());
    }

    /// <summary>The game remembers which level the hero had when the player last opened the skill menu.</summary>
    [Fact]
    public void A_skill_that_can_be_levelled_up_is_news_until_the_player_has_seen_it()
    {
        RequireHeroLevelTwoToLevelUp(ActiveSkill);
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 1));

        ReachLevel(2);
        Assert.True(hero.CheckNewSkillAtOnce(iLevelBefore: 1));

        // Now the player has opened the menu at level 2.
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 2));
    }

    /// <summary>The passive skill can be learned at level 3.</summary>
    [Fact]
    public void A_skill_that_can_be_learned_is_news_until_the_player_has_seen_it()
    {
        ReachLevel(2);
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 1));

        ReachLevel(3);
        Assert.True(hero.CheckNewSkillAtOnce(iLevelBefore: 2));

        // Now the player has opened the menu at level 3.
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 3));
    }

    [Fact]
    public void The_skill_menu_is_never_marked_for_an_ancient_skill()
    {
        RequireHeroLevelTwoToLevelUp(AncientSkill);

        ReachLevel(2);

        Assert.False(hero.CheckNewSkill());
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 1));
    }

    [Fact]
    public void Levels_and_slots_of_skills_are_restored_from_saved_data()
    {
        string activeSkill = $"Slot Index=0;Skill ID={ActiveSkill};Learning=1";
        string equippedLinkedSkill = $"Slot Index=0;Skill ID={LinkedSkill};Learning=1;IsEquip=1;StatLevel0=6";
        var ownHero = CreateOwnHero();
        Account.LoadSKILLs(Rows(activeSkill, equippedLinkedSkill));

        // Save the skills, let the hero forget them, and load them again.
        var saved = JsonNode.Object();
        Account.SaveSKILLs(saved, 0);
        ownHero.ClearCharSkill();
        Account.LoadFromJSON(saved);

        Assert.Equal([ActiveSkill, LinkedSkill], ownHero.a_dicSKILLs.Keys);

        // StatLevel0 is the level of a skill's first stat. Without a value, it is 1.
        Assert.Equal(1, GetSkill(ownHero, ActiveSkill).GetSkillLevel(iIndex: 0));
        Assert.Equal(6, GetSkill(ownHero, LinkedSkill).GetSkillLevel(iIndex: 0));

        // Only the linked skill was in a slot.
        Assert.False(ownHero.IsEquippedSkills(GetSkill(ownHero, ActiveSkill)));
        Assert.True(ownHero.IsEquippedSkills(GetSkill(ownHero, LinkedSkill)));
    }

    [Fact]
    public void Skills_that_do_not_exist_or_belong_to_no_hero_are_ignored_and_logged()
    {
        var ownHero = CreateOwnHero();
        string ofMissingHero = $"Slot Index=1;Skill ID={ActiveSkill}";
        string unknown = "Slot Index=0;Skill ID=404";

        Account.LoadSKILLs(Rows(ofMissingHero, unknown));

        Assert.Empty(ownHero.a_dicSKILLs);
        Assert.Equal(2, Game.LogLines.Count(line => line.Contains("is ignored")));
    }

    /// <summary>Returns all skills that automatic play chooses now. It draws them at random.</summary>
    private IEnumerable<int> SkillsOfAutomaticPlay() =>
        Enumerable.Range(0, 60).Select(_ => hero.PickSkill()!.a_iID).Distinct().Order();

    /// <summary>Only this skill can be levelled up, from level 2 of the hero.</summary>
    private void RequireHeroLevelTwoToLevelUp(int skill)
    {
        const int MuchLater = 9;
        ReplaceTable(
            KQ_ChartType.CharSkillLevel,
            $"iID,iSkillID,iLevel,iNeedLevel\n1,{skill},1,2\n2,{skill},2,{MuchLater}"
        );
        hero.ClearCharSkill();
        Charts.AddAllSkill(hero);
    }

    private void ReachLevel(int level)
    {
        while (hero.a_iLevel < level)
            hero.AddCharEXP(hero.a_lMaxEXP);
    }
}
