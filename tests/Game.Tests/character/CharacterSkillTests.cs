namespace Orvane.Game.Tests;

public class CharacterSkillTests : RecordTest
{
    private readonly KQ_CharacterDB hero;

    public CharacterSkillTests()
    {
        hero = Hero();
        Charts.AddAllSkill(hero);
        KQ_Util.RandomSeed(1);
    }

    [Fact]
    public void A_hero_gets_all_skills_of_the_class_with_learned_ones_equipped_except_the_ancient()
    {
        Assert.Equal([1, 3, 4, 5, 5000], hero.a_dicSKILLs.Keys);
        Assert.Equal([1, 3, null, null, null], hero.a_vSkillSLOTs.Select(skill => skill?.a_iID));
        Assert.Equal([null, 4, null], hero.a_vLinkedskillSLOTs.Select(skill => skill?.a_iID));
        Assert.True(hero.IsEquippedSkills(Skill(hero, 4)));
        Assert.False(hero.IsEquippedSkills(null));
    }

    [Fact]
    public void Overwriting_a_skill_keeps_its_place_and_replaces_its_series()
    {
        var newer = KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(Skill(hero, 1).a_vCharSkillData)!;

        Assert.False(hero.AddSKILL(newer, false));
        Assert.NotSame(newer.a_dicSERIES![2], hero.FindSKILL(2));
        Assert.True(hero.AddSKILL(newer, true));
        Assert.Same(newer, hero.a_dicSKILLs.GetAt(0).Value);
        Assert.Same(newer.a_dicSERIES[2], hero.FindSKILL(2));
    }

    [Fact]
    public void A_weapon_skill_is_available_only_while_the_weapon_is_equipped_in_the_current_set()
    {
        var weapon = Gear(FireSet, "Grade=5");
        hero.EquipGEAR(weapon, KQ_GearSetType.set_1);
        Assert.Null(hero.FindSKILL(90));

        hero.EquipGEAR(weapon);
        Assert.Equal(90, hero.FindSKILL(90)?.a_iID);
    }

    [Fact]
    public void Auto_play_uses_the_ancient_skill_only_when_no_other_active_skill_is_ready()
    {
        hero.EquipSkill(Skill(hero, 5000));
        hero.a_bUseAutoAncientSKILL = true;
        Assert.Equal([1, 3], Picks());

        Skill(hero, 3).Invoke(null);
        Assert.Equal([1, 5000], Picks());

        hero.a_bUseAutoAncientSKILL = false;
        Assert.Equal([1], Picks());

        // If no skill is ready, the skill with the shorter remaining cooldown is picked.
        hero.EquipSkill(Skill(hero, 5000), KQ_SkillSLOT.basic_attack);
        Skill(hero, 5000).AncinetFirstReuseTime();
        Assert.Equal([3], Picks());

        hero.ClearCharSkill();
        Assert.Null(hero.PickSkill());
    }

    [Fact]
    public void A_mercenary_uses_its_own_skill_setting_instead_of_the_auto_play_mode()
    {
        hero.a_eAutoType = KQ_AutoPlayType.only_basic;
        Assert.Equal([1], Picks());

        hero.a_vMercenaryHost = new SceneObject("host").Add<KQ_AnimatableUnit>();
        Assert.Equal([1, 3], Picks());

        (hero.a_eAutoType, hero.a_bUseMercenarySKILL) = (KQ_AutoPlayType.use_active, false);
        Assert.Equal([1], Picks());
    }

    [Theory]
    [InlineData(3, 0, 1, false, false)]
    [InlineData(3, 100, 1, true, true)]
    [InlineData(3, 100, 2, true, false)]
    [InlineData(5000, 100, 1, false, false)]
    [InlineData(5000, 300, 2, true, true)]
    [InlineData(5000, 300, 3, true, false)]
    public void Skills_count_as_new_if_they_can_be_learned_or_levelled_up_at_this_level(
        int raisable,
        long experience,
        int levelBefore,
        bool isNew,
        bool justNow
    )
    {
        Fill(KQ_ChartType.CharSkillLevel, $"iID,iSkillID,iLevel,iNeedLevel\n1,{raisable},1,2\n2,{raisable},2,9");
        hero.ClearCharSkill();
        Charts.AddAllSkill(hero);
        hero.AddCharEXP(experience);

        Assert.Equal((isNew, justNow), (hero.CheckNewSkill(), hero.CheckNewSkillAtOnce(levelBefore)));
    }

    [Fact]
    public void The_skill_table_restores_levels_and_slots_and_skips_invalid_rows()
    {
        var own = OwnHero();
        Account.LoadSKILLs(
            Rows(
                "Slot Index=1;Skill ID=1",
                "Slot Index=0;Skill ID=404",
                "Slot Index=0;Skill ID=3;Learning=1",
                "Slot Index=0;Skill ID=4;Learning=1;IsEquip=1;StatLevel0=6"
            )
        );
        var saved = JsonNode.Object();
        Account.SaveSKILLs(saved, 0);
        own.ClearCharSkill();

        Account.LoadFromJSON(saved);

        Assert.Equal(
            [(3, 1, false), (4, 6, true)],
            own.a_dicSKILLs.Values.Select(s => (s.a_iID, s.GetSkillLevel(0), own.IsEquippedSkills(s)))
        );
        Assert.Equal(2, Game.LogLines.Count(line => line.Contains("is ignored")));
    }

    private IEnumerable<int> Picks() => Enumerable.Range(0, 60).Select(_ => hero.PickSkill()!.a_iID).Distinct().Order();
}
