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
        hero = Hero();
        Charts.AddAllSkill(hero);
        KQ_Util.RandomSeed(1);
    }

    [Fact]
    public void A_new_hero_has_all_skills_of_the_class() =>
        Assert.Equal([BasicAttack, ActiveSkill, LinkedSkill, PassiveSkill, AncientSkill], hero.a_dicSKILLs.Keys);

    [Fact]
    public void Learned_skills_are_equipped_from_the_start_except_for_the_ancient_one()
    {
        // Linked skills have slots of their own. All other slots are empty.
        Assert.Equal([BasicAttack, ActiveSkill, null, null, null], hero.a_vSkillSLOTs.Select(skill => skill?.a_iID));
        Assert.Equal([null, LinkedSkill, null], hero.a_vLinkedskillSLOTs.Select(skill => skill?.a_iID));

        Assert.True(hero.IsEquippedSkills(Skill(hero, LinkedSkill)));
        Assert.False(hero.IsEquippedSkills(Skill(hero, AncientSkill)));
        Assert.False(hero.IsEquippedSkills(null));
    }

    [Fact]
    public void A_skill_that_the_hero_has_already_is_replaced_only_on_request()
    {
        // The basic attack is a series of hits. Each hit is a skill of its own.
        var oldSkill = Skill(hero, BasicAttack);
        var newSkill = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(oldSkill.a_vCharSkillData)!;
        var newSecondHit = newSkill.a_dicSERIES![SecondHitOfBasicAttack];

        // Without the request, the hero keeps the old skill with its old second hit.
        Assert.False(hero.AddSKILL(newSkill, bOverwrite: false));
        Assert.Same(oldSkill, Skill(hero, BasicAttack));
        Assert.NotSame(newSecondHit, hero.FindSKILL(SecondHitOfBasicAttack));

        // The new skill is still the first in the list, and brings its second hit.
        Assert.True(hero.AddSKILL(newSkill, bOverwrite: true));
        Assert.Same(newSkill, hero.a_dicSKILLs.GetAt(0).Value);
        Assert.Same(newSecondHit, hero.FindSKILL(SecondHitOfBasicAttack));
    }

    [Fact]
    public void A_weapon_skill_is_available_only_while_the_weapon_is_equipped_in_the_current_gear_set()
    {
        // Weapons of a lower grade have no skill.
        var weapon = Gear(FireSet, "Grade=5");
        // The hero uses the first gear set, so this is another one.
        hero.EquipGEAR(weapon, KQ_GearSetType.set_1);
        Assert.Null(hero.FindSKILL(WeaponSkill));

        // Without a second argument, the weapon goes to the current gear set.
        hero.EquipGEAR(weapon);
        Assert.Equal(WeaponSkill, hero.FindSKILL(WeaponSkill)?.a_iID);
    }

    [Fact]
    public void Automatic_play_uses_the_ancient_skill_only_while_no_other_active_skill_is_ready()
    {
        hero.EquipSkill(Skill(hero, AncientSkill));
        hero.a_bUseAutoAncientSKILL = true;
        Assert.Equal([BasicAttack, ActiveSkill], SkillsOfAutomaticPlay());

        // This starts the cooldown of the active skill.
        Skill(hero, ActiveSkill).Invoke(null);
        Assert.Equal([BasicAttack, AncientSkill], SkillsOfAutomaticPlay());

        // The player can switch the ancient skill off.
        hero.a_bUseAutoAncientSKILL = false;
        Assert.Equal([BasicAttack], SkillsOfAutomaticPlay());
    }

    [Fact]
    public void If_no_skill_is_ready_automatic_play_chooses_the_one_that_is_ready_first()
    {
        // The ancient skill replaces the basic attack, which would always be ready.
        hero.EquipSkill(Skill(hero, AncientSkill), KQ_SkillSLOT.basic_attack);
        Skill(hero, ActiveSkill).Invoke(null);
        Skill(hero, AncientSkill).AncinetFirstReuseTime();

        // Both skills are on cooldown now. The active skill is ready again after 8 seconds, and the ancient one much
        // later.
        Assert.Equal([ActiveSkill], SkillsOfAutomaticPlay());
    }

    [Fact]
    public void Automatic_play_chooses_nothing_without_skills()
    {
        hero.ClearCharSkill();

        Assert.Null(hero.PickSkill());
    }

    [Fact]
    public void For_a_mercenary_the_player_who_has_hired_them_decides_whether_they_use_active_skills()
    {
        // This setting belongs to the hero's owner.
        hero.a_eAutoType = KQ_AutoPlayType.only_basic;
        Assert.Equal([BasicAttack], SkillsOfAutomaticPlay());

        // As a mercenary, the hero uses active skills by default.
        hero.a_vMercenaryHost = new SceneObject("host").Add<KQ_AnimatableUnit>();
        Assert.Equal([BasicAttack, ActiveSkill], SkillsOfAutomaticPlay());

        // The player who has hired the hero can forbid them, whatever the owner has set.
        hero.a_eAutoType = KQ_AutoPlayType.use_active;
        hero.a_bUseMercenarySKILL = false;
        Assert.Equal([BasicAttack], SkillsOfAutomaticPlay());
    }

    [Fact]
    public void A_skill_that_can_be_levelled_up_is_new_only_at_the_level_that_allows_it()
    {
        // The hero has level 1, but the skill can be levelled up only from level 2.
        LetLevelTwoImprove(ActiveSkill);
        Assert.False(hero.CheckNewSkill());
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 1));

        // The second method only counts what was not possible at the level before.
        ReachLevel(2);
        Assert.True(hero.CheckNewSkill());
        Assert.True(hero.CheckNewSkillAtOnce(iLevelBefore: 1));
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 2));
    }

    [Fact]
    public void A_skill_that_can_be_learned_is_new_only_at_the_level_that_allows_it()
    {
        // The passive skill can be learned at level 3. Ancient skills never count as new.
        LetLevelTwoImprove(AncientSkill);
        ReachLevel(2);
        Assert.False(hero.CheckNewSkill());
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 1));

        // At level 3, it is new. Later it can still be learned, but that is no news.
        ReachLevel(3);
        Assert.True(hero.CheckNewSkill());
        Assert.True(hero.CheckNewSkillAtOnce(iLevelBefore: 2));
        Assert.False(hero.CheckNewSkillAtOnce(iLevelBefore: 3));
    }

    [Fact]
    public void Levels_and_slots_of_skills_are_restored_from_saved_data()
    {
        var ownHero = OwnHero();
        Account.LoadSKILLs(
            Rows(
                $"Slot Index=0;Skill ID={ActiveSkill};Learning=1",
                $"Slot Index=0;Skill ID={LinkedSkill};Learning=1;IsEquip=1;StatLevel0=6"
            )
        );

        // Save the skills, and let the hero forget them.
        var saved = JsonNode.Object();
        Account.SaveSKILLs(saved, 0);
        ownHero.ClearCharSkill();

        Account.LoadFromJSON(saved);

        // The active skill has level 1 because its row names none. Only the linked skill is equipped.
        Assert.Equal([ActiveSkill, LinkedSkill], ownHero.a_dicSKILLs.Keys);
        Assert.Equal(1, Skill(ownHero, ActiveSkill).GetSkillLevel(0));
        Assert.Equal(6, Skill(ownHero, LinkedSkill).GetSkillLevel(0));
        Assert.False(ownHero.IsEquippedSkills(Skill(ownHero, ActiveSkill)));
        Assert.True(ownHero.IsEquippedSkills(Skill(ownHero, LinkedSkill)));
    }

    [Fact]
    public void Skills_that_do_not_exist_or_belong_to_no_hero_are_ignored_and_logged()
    {
        var ownHero = OwnHero();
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
    private void LetLevelTwoImprove(int skill)
    {
        const int MuchLater = 9;
        Fill(KQ_ChartType.CharSkillLevel, $"iID,iSkillID,iLevel,iNeedLevel\n1,{skill},1,2\n2,{skill},2,{MuchLater}");
        hero.ClearCharSkill();
        Charts.AddAllSkill(hero);
    }

    private void ReachLevel(int level)
    {
        while (hero.a_iLevel < level)
            hero.AddCharEXP(hero.a_lMaxEXP);
    }
}
