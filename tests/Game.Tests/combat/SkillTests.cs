using static Orvane.Game.KQ_StatType;
using static Orvane.Game.Tests.TestTables;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the stats, levels, cooldowns and targets of skills. Each test defines the table rows of its skills, in which
/// columns without a value are left out.
/// </summary>
public sealed class SkillTests : IDisposable
{
    /// <summary>
    /// A skill with a core level of 10. The table counts stats from 1: its first stat is the defence, its second the
    /// attack value.
    /// </summary>
    private const string SkillWithAttackAndDefence =
        "iCoreLevel=10 fCoreINC=1.5 iStatCount=2 btUseStat0=2 btUseStat1=1 fStatRate0=1 fStatRate1=2 fStat0=50";

    private const int CoreLevelOfSkill = 10;

    /// <summary>What each core level of this skill adds to both stats.</summary>
    private const int StatPerCoreLevel = 100;

    private readonly TestClient client = new();

    public SkillTests()
    {
        KQ_TimeMGR.a_inst.Initialize();
        client.Step(2);
    }

    public void Dispose() => client.Dispose();

    [Fact]
    public void A_monster_skill_skips_stat_columns_without_a_stat_but_reads_the_values_in_order()
    {
        // The table counts stats from 1: 3 is health and 5 is dodge. The second column has no stat, so the second value
        // belongs to the third column.
        var skill = CreateMonsterSkill(
            "btType=1 iStatCount=3 btUseStat0=3 btUseStat2=5 iStatValue0=10 iStatValue1=20 iStatValue2=30"
        );

        Assert.Equal(10, skill.GetSTAT(HP));
        Assert.Equal(20, skill.GetSTAT(DL));
        Assert.Equal(0, skill.GetSTAT(AP));
    }

    [Fact]
    public void Only_the_value_one_makes_a_monster_immortal_but_any_value_keeps_its_direction()
    {
        // These columns say that the monster is immortal, and that it keeps its direction. Both contain a 2 instead of
        // a 1.
        var skill = CreateMonsterSkill("btType=1 btImmortal=2 btFixDIR=2");

        Assert.False(skill.a_bImmortal);
        Assert.True(skill.IsFixDIR());
    }

    /// <summary>The type "none" stands for the monster itself.</summary>
    [Fact]
    public void A_monster_uses_a_skill_without_a_target_type_on_itself() =>
        Assert.Equal(KQ_RelationType.none, CreateMonsterSkill("btType=1").GetTargetType());

    [Fact]
    public void The_last_animations_of_a_grab_are_for_the_target_and_each_is_listed_once()
    {
        var skill = CreateMonsterSkill("btType=1 iGrabCount=1 iBlendCount=4 iBlend0=5 iBlend1=6 iBlend2=6 iBlend3=7");

        // The first animation, number 5, is that of the monster. For each of the others, the result contains its first
        // place in the row, counted from 0.
        Assert.Equal([KeyValuePair.Create(6, 1), KeyValuePair.Create(7, 3)], skill.GetGrabBlends()!);
    }

    [Fact]
    public void A_skill_knows_its_first_level_that_needs_a_more_experienced_hero()
    {
        var skill = DefineSkillWithThreeLevels();

        // The second level needs a hero of level 10, and the third one of level 20. So the second level is too high for
        // a hero of level 5.
        Assert.Equal(2, skill.CharLevelToSkillLevel(iCharLevel: 5));
        Assert.Equal(3, skill.CharLevelToSkillLevel(iCharLevel: 10));

        // From then on, the result is the last level.
        Assert.Equal(3, skill.CharLevelToSkillLevel(iCharLevel: 25));
    }

    [Fact]
    public void Each_level_of_a_skill_has_its_own_price()
    {
        var skill = DefineSkillWithThreeLevels();

        // Only the first and the third level cost gold.
        Assert.Equal(10, skill.getCostGold(iLevel: 1));
        Assert.Equal(0, skill.getCostGold(iLevel: 2));
        Assert.Equal(30, skill.getCostGold(iLevel: 3));

        // These levels don't exist.
        Assert.Equal(0, skill.getCostGold(iLevel: 0));
        Assert.Equal(0, skill.getCostGold(iLevel: 4));
    }

    [Fact]
    public void A_skill_without_levels_has_no_next_one()
    {
        Load((KQ_ChartType.CharSkill, ["iID=1"]));

        // This hero of level 50 would be experienced enough for any level, but 0 means that there is none.
        Assert.Equal(0, Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, 1)!.CharLevelToSkillLevel(50));
    }

    [Fact]
    public void Each_stat_of_a_hero_skill_has_its_own_level()
    {
        DefineStatsThatGrowWithCoreLevel();
        var skill = CreateSkill(SkillWithAttackAndDefence);
        const int attack = 1;
        skill.a_iSkillLevel![attack] = 3;

        // Stats are computed from the core level. The defence (DP) has level 1, and the attack value (AP) has level 3.
        // Each level after the first adds one core level, because the increase of 1.5 is rounded down.
        Assert.Equal(CoreLevelOfSkill * StatPerCoreLevel, skill.CalcSTAT(DP));
        Assert.Equal((CoreLevelOfSkill + 2) * StatPerCoreLevel, skill.CalcSTAT(AP));

        // This skill does not raise the health.
        Assert.Equal(0, skill.CalcSTAT(HP));
    }

    /// <summary>The core level determines how strong an item is.</summary>
    [Fact]
    public void All_stats_of_an_item_skill_use_the_core_level_of_the_item()
    {
        const int coreLevelOfItem = 13;
        DefineStatsThatGrowWithCoreLevel();
        var skill = (KQ_ItemSkill)CreateSkill($"btType=2 {SkillWithAttackAndDefence}");

        skill.a_iItemCoreLevel = coreLevelOfItem;

        Assert.Equal(coreLevelOfItem * StatPerCoreLevel, skill.CalcSTAT(DP));
        Assert.Equal(coreLevelOfItem * StatPerCoreLevel, skill.CalcSTAT(AP));

        // This skill does not raise the health. For such a stat, an item skill has the value 1.
        Assert.Equal(1, skill.CalcSTAT(HP));
    }

    [Fact]
    public void The_cooldown_of_a_skill_stands_still_while_the_tutorial_explains_it()
    {
        // This is an active skill (type 1) with a cooldown of one second.
        var skill = CreateSkill("btType=1 fReuseTime=1");
        skill.Invoke(vUnit: null);
        Wait(skill, 0.5f);

        // Half of the cooldown has passed. From now on, the tutorial explains the skill.
        skill.a_UseTutorial = true;
        Wait(skill, 9);
        Assert.Equal(0.5f, skill.a_fReuseTime);
        Assert.False(skill.IsReady());

        skill.a_UseTutorial = false;
        Wait(skill, 1);
        Assert.True(skill.IsReady());
    }

    [Fact]
    public void After_its_cooldown_a_skill_charges_and_does_more_damage_from_a_fifth_of_the_charge()
    {
        // The cooldown takes 1 second, and the charge 10. During the charge, the damage rises up to 150 %. A full
        // charge doubles it.
        Fill(KQ_ChartType.Formula, Formula(OverForceMinimumDB, 0.2f));
        var skill = CreateSkill(
            "btType=1 fReuseTime=1 fOverForceTime=10 fOverForceChargingRate=1.5 fOverForceFinalRate=2"
        );
        skill.Invoke(vUnit: null);

        // The frame in which the cooldown ends counts for the charge, so 9 of its 10 seconds are left. The damage has
        // not risen yet.
        Wait(skill, 0.5f);
        Wait(skill, 1);
        Assert.Equal(9, skill.a_fOverforceCoolTime);
        Assert.Equal(1, skill.GetOverforceRate());

        // Now half of the charge is done. From a fifth of the charge to all of it, the damage rises from 100 to 150 %.
        Wait(skill, 4);
        float shareOfRise = (0.5f - 0.2f) / (1 - 0.2f);
        Assert.Equal(1 + 0.5f * shareOfRise, skill.GetOverforceRate(), 0.0001f);

        // Now the charge is full.
        Wait(skill, 6);
        Assert.Equal(2, skill.GetOverforceRate());
    }

    /// <summary>The saved time is rounded down: 30 % of 9 seconds are 2.7, so a buff saves 2 seconds.</summary>
    [Theory]
    [InlineData(10, 10, 9)]
    [InlineData(10, 15, 9)]
    [InlineData(10, 30, 7)]
    [InlineData(9, 30, 7)]
    [InlineData(30, 30, 21)]
    public void Buffs_shorten_a_cooldown_by_whole_seconds(int cooldown, int percentOfBuffs, int expectedCooldown)
    {
        var user = CreateUser(new KQ_CharacterDB(), percentOfBuffs);

        Assert.Equal(expectedCooldown, CreateSkill($"btType=1 fReuseTime={cooldown}").GetReuseTime(user));
    }

    [Fact]
    public void Only_a_learned_passive_skill_shortens_the_cooldown_of_the_ancient_skill()
    {
        var hero = new KQ_CharacterDB();

        // The hero has a passive skill of level 2, but has not learned it yet.
        var passive = CreateSkill($"iID={KQ_CharSkillBase.m_iAncientCoolTimeSkillID} iStatCount=1 btUseStat0=40");
        passive.a_iSkillLevel![0] = 2;
        hero.AddSKILL(passive, bOverwrite: false);

        // Group 10 contains the ancient skills.
        var ancientSkill = CreateSkill("btType=1 btGroupType=10 fReuseTime=100");
        Assert.Equal(100, ancientSkill.GetReuseTime(CreateUser(hero, percentOfBuffs: 0)));

        // Each level of the passive skill takes away 5 %. Buffs take away 50 % of the rest.
        passive.a_IsLearning = true;
        Assert.Equal((100 - 2 * 5) / 2, ancientSkill.GetReuseTime(CreateUser(hero, percentOfBuffs: 50)));

        // Without a user, there is no cooldown.
        Assert.Equal(0, ancientSkill.GetReuseTime(vUnit: null));
    }

    [Fact]
    public void The_common_cooldown_of_all_skills_does_not_shorten_a_longer_one()
    {
        var ancientSkill = CreateSkill("btType=1 btGroupType=10 fReuseTime=100");

        // At the beginning of a stage, an ancient skill has a long cooldown of 60 seconds.
        ancientSkill.AncinetFirstReuseTime();
        Assert.Equal(60, ancientSkill.a_fReuseTime);

        // After the use of an ancient skill, all skills have a short one of 15 seconds. This one keeps its longer one.
        ancientSkill.AncientGroupTime();
        Assert.Equal(60, ancientSkill.a_fReuseTime);
    }

    /// <summary>The range of this skill is from 2 to 5 metres.</summary>
    [Theory]
    [InlineData(1.9f, KQ_SkillStatus.TooClose)]
    [InlineData(2, KQ_SkillStatus.Ready)]
    [InlineData(5, KQ_SkillStatus.Ready)]
    [InlineData(5.1f, KQ_SkillStatus.TooFar)]
    public void A_skill_can_be_used_from_its_shortest_to_its_longest_range(float distance, KQ_SkillStatus expected) =>
        Assert.Equal(expected, StatusAt(distance, "fRangeMIN=2 fRangeMAX=5", isMoving: false));

    /// <summary>The range is from 2 to 5 metres, but the unit stops one metre further inside.</summary>
    [Theory]
    [InlineData(2.5f, KQ_SkillStatus.TooClose)]
    [InlineData(3, KQ_SkillStatus.Ready)]
    [InlineData(4, KQ_SkillStatus.Ready)]
    [InlineData(4.5f, KQ_SkillStatus.TooFar)]
    public void A_unit_that_moves_into_range_goes_a_little_further(float distance, KQ_SkillStatus expected) =>
        Assert.Equal(expected, StatusAt(distance, "fRangeMIN=2 fReviseMIN=1 fRangeMAX=5 fReviseMAX=1", isMoving: true));

    [Fact]
    public void If_the_shortest_range_is_greater_than_the_longest_the_longest_counts()
    {
        const string ranges = "fRangeMIN=9 fRangeMAX=5";

        // The shortest range should be nine metres, but it counts as five, like the longest.
        Assert.Equal(KQ_SkillStatus.Ready, StatusAt(5, ranges, isMoving: false));
        Assert.Equal(KQ_SkillStatus.TooClose, StatusAt(4.9f, ranges, isMoving: false));
    }

    /// <summary>The unit would go a metre further, but the range is only half a metre long.</summary>
    [Fact]
    public void A_very_short_range_can_be_reached_even_if_the_unit_would_go_further() =>
        Assert.Equal(KQ_SkillStatus.Ready, StatusAt(0, "fRangeMAX=0.5 fReviseMIN=1 fReviseMAX=1", isMoving: true));

    [Fact]
    public void A_skill_needs_a_user_and_a_target_and_reports_a_missing_target_first()
    {
        var skill = CreateSkill("btType=1 fRangeMAX=5");
        var unit = CreateUnit<KQ_UnitBase>();

        Assert.Equal(KQ_SkillStatus.NoHost, skill.GetStatus(vUnit: null, vTarget: unit, bApplyRevise: false));

        // Here, both are missing.
        Assert.Equal(KQ_SkillStatus.NoTarget, skill.GetStatus(vUnit: null, vTarget: null, bApplyRevise: false));
    }

    [Fact]
    public void The_distance_to_the_spawn_point_ignores_height_and_the_radius_of_the_unit()
    {
        // This skill can be used only at a distance of exactly three metres.
        var returnToSpawnPoint = CreateSkill($"iID={KQ_SkillBase.m_iReturnSkillID} btType=1 fRangeMIN=3 fRangeMAX=3");
        var unit = CreateUnit<KQ_UnitBase>();
        unit.m_fRadius = 1;

        // The spawn point is three metres away from the unit, and nine metres above it.
        unit.ResetDB(null, null, vBasePOS: new(0, 9, 0), vPOS: new(3, 0, 0), default, 0, 0);

        Assert.Equal(KQ_SkillStatus.Ready, returnToSpawnPoint.GetStatus(unit, unit, bApplyRevise: false));
    }

    /// <summary>"Alliance" stands for allies.</summary>
    [Theory]
    [InlineData(KQ_RelationType.enemy, true)]
    [InlineData(KQ_RelationType.all, true)]
    [InlineData(KQ_RelationType.alliance, false)]
    public void An_enemy_is_a_target_only_of_skills_for_enemies_or_all_units(KQ_RelationType targets, bool isTarget)
    {
        var enemy = CreateUnit<Enemy>();

        Assert.Equal(isTarget, CreateSkill($"btTargetType={(int)targets}").CheckTarget(CreateHero(), enemy));
    }

    /// <summary>The type "char" stands for heroes, and "scene" for scenery, such as a gate.</summary>
    [Theory]
    [InlineData(KQ_UnitType.Char, false)]
    [InlineData(KQ_UnitType.Scene, true)]
    public void Dead_units_are_no_targets_unless_they_are_scenery(KQ_UnitType type, bool isTarget)
    {
        var enemy = CreateUnit<Enemy>();
        enemy.m_eUnitTYPE = type;
        enemy.Dead = true;

        Assert.Equal(
            isTarget,
            CreateSkill($"btTargetType={(int)KQ_RelationType.enemy}").CheckTarget(CreateHero(), enemy)
        );
    }

    [Fact]
    public void A_grab_needs_a_target_that_has_one_of_its_animations()
    {
        var grab = CreateSkill("iGrabCount=1 iBlendCount=3 iBlend0=4 iBlend1=5 iBlend2=6");
        var ordinarySkill = CreateSkill("iID=1");
        var enemy = CreateUnit<Enemy>();
        var rock = CreateUnit<KQ_UnitBase>();

        // The enemy has the animation 6 of being grabbed. A rock has none. For other skills, that does not matter.
        Assert.True(grab.CheckGrabBlend(enemy));
        Assert.False(grab.CheckGrabBlend(rock));
        Assert.True(ordinarySkill.CheckGrabBlend(rock));
    }

    [Fact]
    public void A_grab_plays_the_animation_that_its_target_has_and_its_first_one_without_a_grab()
    {
        const int animationWithoutGrab = 4;
        var grab = CreateSkill(
            $"iGrabCount=1 iBlendCount=3 iBlend0={animationWithoutGrab} iBlend1=5 iBlend2={Enemy.GrabAnimation}"
        );

        // The enemy has only the last of these animations.
        var enemy = CreateUnit<Enemy>();

        Assert.True(grab.ResetGrabBlend(enemy));
        Assert.Equal(Enemy.GrabAnimation, grab.GetBlend());

        // A dead enemy cannot be grabbed.
        enemy.Dead = true;
        Assert.False(grab.ResetGrabBlend(enemy));
        Assert.Equal(animationWithoutGrab, grab.GetBlend());
    }

    [Fact]
    public void Follow_up_skills_count_as_the_first_skill_and_have_no_cooldown_of_their_own()
    {
        const int first = 1;
        const int second = 2;
        const int third = 3;

        // Skills of type 3 are follow-up skills.
        Fill(
            KQ_ChartType.CharSkill,
            $"iID={second} btType=3 iNextID={third} fReuseTime=9",
            $"iID={third} btType=3 iNextID={first}"
        );
        var firstSkill = CreateSkill(
            $"iID={first} btType=1 btGroupType={(int)KQ_SkillGroup.AirBorne} iNextID={second}"
        );

        // The other two skills follow the first one.
        Assert.Equal([second, third], firstSkill.a_dicSERIES!.Keys);

        // The row of the second skill contains a cooldown of nine seconds, which does not count.
        var secondSkill = firstSkill.GetNextSKILL()!;
        Assert.Equal(0, secondSkill.GetReuseTime(vUnit: null));

        // The third skill keeps its own ID, but it counts as the first one, and belongs to its group.
        var thirdSkill = secondSkill.GetNextSKILL()!;
        Assert.Equal(third, thirdSkill.a_iID);
        Assert.Equal(first, thirdSkill.GetSKILLID());
        Assert.Equal(KQ_SkillGroup.AirBorne, thirdSkill.GetSkillGROUP());

        // The third row names the first skill again, but a series never starts over.
        Assert.Null(thirdSkill.GetNextSKILL());
    }

    /// <summary>Skills of type 3 are follow-up skills.</summary>
    [Fact]
    public void A_follow_up_skill_cannot_be_used_alone() =>
        Assert.Null(KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(Make<KQ_CharSkillData>("iID=2 btType=3")));

    [Fact]
    public void An_attack_chain_plays_each_animation_once()
    {
        // A skill that follows itself is an attack chain.
        var chain = CreateSkill("iID=1 btType=1 iNextID=1 iBlendCount=3 iBlend0=4 iBlend1=5 iBlend2=6 fBlendRate2=1.5");
        List<int> animations = [];
        List<float> damageRates = [];

        for (KQ_SkillBase? attack = chain; attack != null; attack = attack.GetNextSKILL())
        {
            animations.Add(attack.GetBlend());
            damageRates.Add(attack.GetBlendRate());
        }

        Assert.Equal([4, 5, 6], animations);

        // The table contains a rate only for the third animation.
        Assert.Equal([0, 0, 1.5f], damageRates);

        // Now the chain begins again.
        Assert.Equal(4, chain.GetBlend());
    }

    [Fact]
    public void Skill_levels_are_saved_as_JSON_and_sent_to_the_service()
    {
        const string row = "iID=12 iStatCount=2 btUseStat0=1 btUseStat1=2";
        var skill = CreateSkill(row);
        var copy = CreateSkill(row);

        // The hero has learned the skill. Its second stat has level 4.
        skill.FromJSON(Row("StatLevel1=4 Learning=1"));

        copy.FromJSON(skill.ToJSON());

        // v5 is the ID, v6 says that the hero has learned the skill, and v8 to v10 are the levels of its stats.
        Assert.Equal("""{"v5":"12","v6":"1","v8":"1","v9":"4","v10":"0"}""", copy.ToAPI()!.ToString());
    }

    /// <summary>Defines formulas with which both stats of the skill above are 100 for each core level.</summary>
    private static void DefineStatsThatGrowWithCoreLevel()
    {
        Fill(KQ_ChartType.CoreLevel, "iID=10 fLC=10", "iID=12 fLC=12", "iID=13 fLC=13");
        Fill(KQ_ChartType.Formula, Formula(AP, 0, 1) + " btBasicStat=1", Formula(DP, 0, 1), Formula(HP, 0, 1));
    }

    /// <summary>The rows are not in the order of their levels, and one belongs to another skill.</summary>
    private static KQ_CharSkillData DefineSkillWithThreeLevels()
    {
        Load(
            (KQ_ChartType.CharSkill, ["iID=1"]),
            (
                KQ_ChartType.CharSkillLevel,
                [
                    "iID=1 iSkillID=1 iLevel=3 iNeedLevel=20 iGoldCost=30",
                    "iID=2 iSkillID=1 iLevel=1 iNeedLevel=1 iGoldCost=10",
                    "iID=3 iSkillID=1 iLevel=2 iNeedLevel=10",
                    "iID=4 iSkillID=77 iLevel=1",
                ]
            )
        );
        return Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, 1)!;
    }

    private static KQ_CharSkillBase CreateSkill(string row) =>
        KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(Make<KQ_CharSkillData>(row))!;

    private static KQ_UnitSkillBase CreateMonsterSkill(string row) =>
        KQ_UnitSkillBase.CreateUnitSkill(new KQ_AIData { a_vSkill = Make<KQ_UnitSkillData>(row) })!;

    private void Wait(KQ_SkillBase skill, float seconds)
    {
        client.Step(1, seconds);
        skill.Update();
    }

    /// <summary>Returns whether a unit can use a skill at a distance, which is measured between the edges.</summary>
    private static KQ_SkillStatus StatusAt(float distance, string ranges, bool isMoving)
    {
        var unit = CreateUnit<KQ_UnitBase>();
        unit.m_fRadius = 0.5f;
        var target = CreateUnit<KQ_UnitBase>();
        target.m_fRadius = 1.5f;
        target.ResetPOS(new Vector3(0, 0, unit.m_fRadius + distance + target.m_fRadius));
        return CreateSkill($"btType=1 {ranges}").GetStatus(unit, target, isMoving);
    }

    private static T CreateUnit<T>()
        where T : KQ_UnitBase, new() => new SceneObject("unit").Add<T>();

    private static KQ_CharacterCtrl CreateHero() => CreateUnit<KQ_CharacterCtrl>();

    /// <summary>Creates the unit of a hero whose buffs shorten cooldowns. Two buffs do so, which must add up.</summary>
    private static KQ_CharacterCtrl CreateUser(KQ_CharacterDB hero, int percentOfBuffs)
    {
        const int buffOfStage = 1;
        const int buffOfHero = 2;
        Load(
            (KQ_ChartType.Buff, [$"iID={buffOfStage} iStageFlag=-1", $"iID={buffOfHero} iStageFlag=-1"]),
            (
                KQ_ChartType.BuffOption,
                [
                    $"iID=1 btBuffOptionType=3 fRate={percentOfBuffs / 5}",
                    $"iID=2 btBuffOptionType=3 fRate={percentOfBuffs * 4 / 5}",
                ]
            ),
            (
                KQ_ChartType.BuffLink,
                [$"iID=1 iBuffID={buffOfStage} iOptionID=1", $"iID=2 iBuffID={buffOfHero} iOptionID=2"]
            ),
            (KQ_ChartType.Formula, [Formula(AncientFinalPassive, 5)])
        );
        new SceneObject("screen").Add<KQ_PlayUI>();
        var unit = CreateHero();
        unit.ResetDB(hero, null, default, default, default, 0, 0);
        hero.a_vBuffCMD.Clean();
        unit.a_vBuffCMD.AddBuff(buffOfStage, 60, 0);
        hero.a_vBuffCMD.AddBuff(buffOfHero, 60, 0);
        return unit;
    }

    private sealed class Enemy : KQ_UnitBase
    {
        /// <summary>The only animation for a grabbed unit that this enemy has.</summary>
        public const int GrabAnimation = 6;

        public bool Dead { get; set; }

        public override bool IsDead() => Dead;

        public override KQ_RelationType GetRelationType() => KQ_RelationType.enemy;

        public override List<int>? GetAvailGrab(IReadOnlyDictionary<int, int>? dicBlends, int iCountMAX) =>
            [GrabAnimation];
    }
}
