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

    /// <summary>The same skill as the skill of an item, which is type 2.</summary>
    private const string ItemSkillWithAttackAndDefence = $"btType=2 {SkillWithAttackAndDefence}";

    private const int CoreLevelOfSkill = 10;

    /// <summary>What each core level of this skill adds to both stats.</summary>
    private const int StatPerCoreLevel = 100;

    /// <summary>An active skill in group 10, which contains the ancient skills.</summary>
    private const string AncientSkill = "btType=1 btGroupType=10";

    // IDs of skills that follow each other.
    private const int FirstOfSeries = 1;
    private const int SecondOfSeries = 2;
    private const int ThirdOfSeries = 3;
    private const KQ_SkillGroup GroupOfFirst = KQ_SkillGroup.AirBorne;

    // Prices in gold. The second level is free.
    private const int PriceOfLevel1 = 10;
    private const int PriceOfLevel3 = 30;

    private readonly TestClient client = new();

    public SkillTests()
    {
        KQ_TimeMGR.a_inst.Initialize();
        client.Step(2);
    }

    public void Dispose() => client.Dispose();

    /// <summary>
    /// The columns btUseStat of a monster skill name its stats, and the columns iStatValue contain their values.
    /// </summary>
    [Fact]
    public void An_empty_stat_column_of_a_monster_skill_uses_up_no_value()
    {
        const int health = 3;
        const int evasion = 5;

        // btUseStat1 is empty, so evasion is the second stat and gets the second value. The third value is not used.
        string stats = $"btUseStat0={health} btUseStat2={evasion}";
        string values = "iStatValue0=10 iStatValue1=20 iStatValue2=30";

        var skill = CreateMonsterSkill($"btType=1 iStatCount=3 {stats} {values}");

        Assert.Equal(10, skill.GetSTAT(HP));
        Assert.Equal(20, skill.GetSTAT(DL)); // evasion
        Assert.Equal(0, skill.GetSTAT(AP)); // attack, which no column names
    }

    /// <summary>During some skills, a monster is immortal. The table has a column for that.</summary>
    [Fact]
    public void A_monster_is_immortal_only_if_the_column_contains_a_1()
    {
        Assert.True(CreateMonsterSkill("btType=1 btImmortal=1").a_bImmortal);

        // Any other number means no, like 0.
        Assert.False(CreateMonsterSkill("btType=1 btImmortal=2").a_bImmortal);
    }

    [Fact]
    public void A_monster_cannot_turn_if_the_column_contains_any_number_except_0()
    {
        Assert.True(CreateMonsterSkill("btType=1 btFixDIR=2").IsFixDIR());
        Assert.False(CreateMonsterSkill("btType=1 btFixDIR=0").IsFixDIR());
    }

    /// <summary>The type "none" stands for the monster itself.</summary>
    [Fact]
    public void A_monster_uses_a_skill_without_a_target_type_on_itself() =>
        Assert.Equal(KQ_RelationType.none, CreateMonsterSkill("btType=1").GetTargetType());

    /// <summary>
    /// A skill that grabs has several animations. The first one is for the case that it grabs nobody, so it is not in
    /// the list.
    /// </summary>
    [Fact]
    public void The_list_of_grab_animations_contains_each_one_once_with_its_first_column()
    {
        const int withoutTarget = 5;
        const int lift = 6;
        const int push = 7;
        var skill = CreateMonsterSkill(
            $"btType=1 iGrabCount=1 iBlendCount=4 iBlend0={withoutTarget} iBlend1={lift} iBlend2={lift} iBlend3={push}"
        );

        var columnOfAnimation = skill.GetGrabBlends()!;

        Assert.Equal([lift, push], columnOfAnimation.Keys);

        // The columns iBlend1 and iBlend2 contain the same animation, so the first one of them counts.
        Assert.Equal(1, columnOfAnimation[lift]);
        Assert.Equal(3, columnOfAnimation[push]);
    }

    /// <summary>The three levels of this skill need a hero of level 1, 10 and 20.</summary>
    [Theory]
    [InlineData(5, 2)]
    [InlineData(10, 3)]
    [InlineData(25, 3)] // The hero can learn all levels, so the result is the last one.
    public void A_skill_finds_its_first_level_that_a_hero_cannot_learn_yet(int heroLevel, int expectedSkillLevel)
    {
        var skill = DefineSkillWithThreeLevels();

        Assert.Equal(expectedSkillLevel, skill.CharLevelToSkillLevel(heroLevel));
    }

    [Fact]
    public void Each_level_of_a_skill_has_its_own_price()
    {
        var skill = DefineSkillWithThreeLevels();

        // The second level is free.
        Assert.Equal(PriceOfLevel1, skill.getCostGold(iLevel: 1));
        Assert.Equal(0, skill.getCostGold(iLevel: 2));
        Assert.Equal(PriceOfLevel3, skill.getCostGold(iLevel: 3));

        // These levels don't exist.
        Assert.Equal(0, skill.getCostGold(iLevel: 0));
        Assert.Equal(0, skill.getCostGold(iLevel: 4));
    }

    [Fact]
    public void Without_levels_a_skill_has_level_0_for_any_hero()
    {
        // The table of skill levels is empty.
        Load((KQ_ChartType.CharSkill, ["iID=1"]));
        var skill = Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, 1)!;

        Assert.Equal(0, skill.CharLevelToSkillLevel(iCharLevel: 50));
    }

    /// <summary>
    /// The value of a stat depends on its core level, which begins with that of the skill. Whenever the player levels
    /// up the stat, its core level rises by one.
    /// </summary>
    [Fact]
    public void Each_stat_of_a_hero_skill_has_its_own_level()
    {
        DefineStatsThatGrowWithCoreLevel();
        var skill = CreateSkill(SkillWithAttackAndDefence);

        // The player has levelled up the attack of the skill twice, and its defence never.
        const int indexOfAttack = 1;
        skill.a_iSkillLevel![indexOfAttack] = 1 + 2;

        Assert.Equal(CoreLevelOfSkill * StatPerCoreLevel, skill.CalcSTAT(DP));
        Assert.Equal((CoreLevelOfSkill + 2) * StatPerCoreLevel, skill.CalcSTAT(AP));
    }

    [Fact]
    public void A_hero_skill_has_0_for_a_stat_that_it_does_not_raise()
    {
        DefineStatsThatGrowWithCoreLevel();
        var skill = CreateSkill(SkillWithAttackAndDefence);

        Assert.Equal(0, skill.CalcSTAT(HP));
    }

    /// <summary>The core level determines how strong an item is.</summary>
    [Fact]
    public void All_stats_of_an_item_skill_use_the_core_level_of_the_item()
    {
        const int coreLevelOfItem = 13;
        DefineStatsThatGrowWithCoreLevel();
        var skill = (KQ_ItemSkill)CreateSkill(ItemSkillWithAttackAndDefence);

        skill.a_iItemCoreLevel = coreLevelOfItem;

        Assert.Equal(coreLevelOfItem * StatPerCoreLevel, skill.CalcSTAT(DP));
        Assert.Equal(coreLevelOfItem * StatPerCoreLevel, skill.CalcSTAT(AP));
    }

    /// <summary>The formula of a stat never has a lower result than 1.</summary>
    [Fact]
    public void An_item_skill_has_1_for_a_stat_that_it_does_not_raise()
    {
        DefineStatsThatGrowWithCoreLevel();
        var skill = (KQ_ItemSkill)CreateSkill(ItemSkillWithAttackAndDefence);

        skill.a_iItemCoreLevel = 13;

        Assert.Equal(1, skill.CalcSTAT(HP));
    }

    [Fact]
    public void The_cooldown_of_a_skill_stands_still_while_the_tutorial_explains_it()
    {
        // Use an active skill (type 1) with a cooldown of one second, and wait for half of that.
        var skill = CreateSkill("btType=1 fReuseTime=1");
        skill.Invoke(vUnit: null);
        Wait(skill, 0.5f);

        // From now on, the tutorial explains the skill.
        skill.a_UseTutorial = true;
        Wait(skill, 9);
        Assert.Equal(0.5f, skill.a_fReuseTime);
        Assert.False(skill.IsReady());

        skill.a_UseTutorial = false;
        Wait(skill, 1);
        Assert.True(skill.IsReady());
    }

    /// <summary>After its cooldown, a skill charges for some seconds, to do more damage.</summary>
    [Fact]
    public void The_whole_frame_in_which_the_cooldown_ends_counts_for_the_charge()
    {
        const int secondsToCharge = 10;
        const int secondsOfFrame = 1;
        var skill = CreateSkill($"btType=1 fReuseTime=1 fOverForceTime={secondsToCharge}");
        skill.Invoke(vUnit: null);

        // The cooldown of one second ends in the middle of the second frame. Still, the charge has gone on for
        // that whole frame.
        Wait(skill, 0.5f);
        Wait(skill, secondsOfFrame);

        float secondsUntilCharged = skill.a_fOverforceCoolTime;
        Assert.Equal(secondsToCharge - secondsOfFrame, secondsUntilCharged);
    }

    /// <summary>
    /// This skill charges for ten seconds. After a fifth of them, its damage rises evenly from 100 to 150 %. The full
    /// charge doubles it.
    /// </summary>
    [Theory]
    [InlineData(1, 1)] // The damage does not rise before two seconds.
    [InlineData(6, 1.25f)] // Six seconds are halfway between two and ten.
    [InlineData(10, 2)]
    public void The_longer_a_skill_charges_the_more_damage_it_does(float seconds, float expectedFactor)
    {
        const float shareWithoutEffect = 0.2f;
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(OverForceMinimumDB, shareWithoutEffect));
        var skill = CreateSkill("btType=1 fOverForceTime=10 fOverForceChargingRate=1.5 fOverForceFinalRate=2");
        skill.ResetOverforceCoolTime();

        Wait(skill, seconds);

        Assert.Equal(expectedFactor, skill.GetOverforceRate(), tolerance: 0.0001f);
    }

    [Fact]
    public void A_skill_that_begins_to_charge_again_does_no_additional_damage()
    {
        ReplaceTable(KQ_ChartType.Formula, FormulaRow(OverForceMinimumDB, 0));
        var skill = CreateSkill("btType=1 fOverForceTime=10 fOverForceChargingRate=1.5 fOverForceFinalRate=2");
        skill.ResetOverforceCoolTime();
        Wait(skill, 10);
        Assert.Equal(2, skill.GetOverforceRate());

        skill.ResetOverforceCoolTime();

        Assert.Equal(1, skill.GetOverforceRate());
    }

    /// <summary>Buffs shorten a cooldown by a percentage of it, which is rounded down to whole seconds.</summary>
    [Theory]
    [InlineData(10, 10, 1)]
    [InlineData(10, 15, 1)] // 15 % would be 1.5 seconds.
    [InlineData(10, 30, 3)]
    [InlineData(9, 30, 2)] // 30 % would be 2.7 seconds.
    [InlineData(30, 30, 9)]
    public void Buffs_shorten_a_cooldown_by_whole_seconds(int cooldown, int percentOfBuffs, int savedSeconds)
    {
        var skill = CreateSkill($"btType=1 fReuseTime={cooldown}");
        var user = CreateUser(new KQ_CharacterDB(), percentOfBuffs);

        Assert.Equal(cooldown - savedSeconds, skill.GetReuseTime(user));
    }

    /// <summary>Each level of a certain passive skill shortens the cooldown of the ancient skill by 5 %.</summary>
    [Fact]
    public void A_passive_skill_shortens_the_cooldown_of_the_ancient_skill_only_if_the_hero_has_learned_it()
    {
        var hero = new KQ_CharacterDB();
        var passive = AddPassiveForAncientCooldown(hero, level: 2);
        var ancientSkill = CreateSkill($"{AncientSkill} fReuseTime=100");

        // The hero could learn the passive skill, but has not done so yet.
        Assert.Equal(100, ancientSkill.GetReuseTime(CreateUser(hero, percentOfBuffs: 0)));

        passive.a_IsLearning = true;
        Assert.Equal(100 - 2 * 5, ancientSkill.GetReuseTime(CreateUser(hero, percentOfBuffs: 0)));
    }

    [Fact]
    public void The_passive_skill_shortens_the_cooldown_first_and_buffs_shorten_the_rest()
    {
        var hero = new KQ_CharacterDB();
        AddPassiveForAncientCooldown(hero, level: 2).a_IsLearning = true;
        var ancientSkill = CreateSkill($"{AncientSkill} fReuseTime=100");

        // The buffs take off half of the seconds that the passive skill has left.
        const int leftByPassive = 100 - 2 * 5;
        Assert.Equal(leftByPassive / 2, ancientSkill.GetReuseTime(CreateUser(hero, percentOfBuffs: 50)));
    }

    /// <summary>The cooldown of an ancient skill depends on the passive skills of the hero who uses it.</summary>
    [Fact]
    public void An_ancient_skill_without_a_user_has_no_cooldown() =>
        Assert.Equal(0, CreateSkill($"{AncientSkill} fReuseTime=100").GetReuseTime(vUnit: null));

    /// <summary>
    /// When a hero uses an ancient skill, all skills of the hero get a cooldown of at least 15 seconds.
    /// </summary>
    [Fact]
    public void A_skill_whose_cooldown_is_already_longer_keeps_it_when_the_hero_uses_an_ancient_skill()
    {
        // At the beginning of a stage, an ancient skill has a cooldown of 60 seconds.
        var skill = CreateSkill(AncientSkill);
        skill.AncinetFirstReuseTime();
        Assert.Equal(60, skill.a_fReuseTime);

        // This happens to all skills when the hero uses an ancient one.
        skill.AncientGroupTime();
        Assert.Equal(60, skill.a_fReuseTime);

        // A skill that was ready gets the short cooldown.
        var readySkill = CreateSkill("btType=1");
        readySkill.AncientGroupTime();
        Assert.Equal(15, readySkill.a_fReuseTime);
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
    public void A_unit_that_moves_into_range_does_not_stop_right_at_the_edge(float distance, KQ_SkillStatus expected) =>
        Assert.Equal(expected, StatusAt(distance, "fRangeMIN=2 fReviseMIN=1 fRangeMAX=5 fReviseMAX=1", isMoving: true));

    [Fact]
    public void If_the_shortest_range_is_greater_than_the_longest_the_longest_counts()
    {
        const string ranges = "fRangeMIN=9 fRangeMAX=5";

        // The shortest range should be nine metres, but it counts as five, like the longest.
        Assert.Equal(KQ_SkillStatus.Ready, StatusAt(distance: 5, ranges, isMoving: false));
        Assert.Equal(KQ_SkillStatus.TooClose, StatusAt(distance: 4.9f, ranges, isMoving: false));
    }

    /// <summary>
    /// A unit that moves into range should go a metre further than necessary. But this range ends after half a metre,
    /// so it is enough if the unit touches its target.
    /// </summary>
    [Fact]
    public void If_a_range_is_too_short_to_go_further_inside_a_unit_can_use_the_skill_when_it_touches_its_target() =>
        Assert.Equal(
            KQ_SkillStatus.Ready,
            StatusAt(distance: 0, "fRangeMAX=0.5 fReviseMIN=1 fReviseMAX=1", isMoving: true)
        );

    [Fact]
    public void A_skill_needs_a_user_and_a_target_and_reports_a_missing_target_first()
    {
        var skill = CreateSkill("btType=1 fRangeMAX=5");
        var unit = CreateUnit<KQ_UnitBase>();

        Assert.Equal(KQ_SkillStatus.NoHost, skill.GetStatus(vUnit: null, vTarget: unit, bApplyRevise: false));

        // Here, both are missing.
        Assert.Equal(KQ_SkillStatus.NoTarget, skill.GetStatus(vUnit: null, vTarget: null, bApplyRevise: false));
    }

    /// <summary>A unit returns to its spawn point with a special skill, whose target is the unit itself.</summary>
    [Fact]
    public void The_distance_to_the_spawn_point_ignores_height_and_the_radius_of_the_unit()
    {
        // The spawn point is three metres away from the unit, and nine metres above it.
        var unit = CreateUnit<KQ_UnitBase>();
        unit.m_fRadius = 1;
        unit.ResetDB(vDB: null, vSpawn: null, vBasePOS: new(0, 9, 0), vPOS: new(3, 0, 0), default, 0, 0);

        // This skill is ready only at a distance of exactly three metres.
        var returnSkill = CreateSkill($"iID={KQ_SkillBase.m_iReturnSkillID} btType=1 fRangeMIN=3 fRangeMAX=3");
        Assert.Equal(KQ_SkillStatus.Ready, returnSkill.GetStatus(unit, unit, bApplyRevise: false));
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

    /// <summary>Each unit lists the grab animations that work on it.</summary>
    [Fact]
    public void A_unit_without_a_matching_animation_cannot_be_grabbed()
    {
        // The last animation of this skill works on the enemy. None works on the rock.
        var grab = CreateSkill($"iGrabCount=1 iBlendCount=3 iBlend0=4 iBlend1=5 iBlend2={Enemy.GrabAnimation}");
        var enemy = CreateUnit<Enemy>();
        var rock = CreateUnit<KQ_UnitBase>();

        Assert.True(grab.CheckGrabBlend(enemy));
        Assert.False(grab.CheckGrabBlend(rock));

        // Other skills can also hit a rock.
        var ordinarySkill = CreateSkill("iID=1");
        Assert.True(ordinarySkill.CheckGrabBlend(rock));
    }

    /// <summary>The first animation of a grab is for the case that it grabs nobody.</summary>
    [Fact]
    public void A_grab_plays_an_animation_that_its_target_has_or_the_first_one_if_it_grabs_nobody()
    {
        const int grabsNobody = 4;
        const int unknownToEnemy = 5;
        var grab = CreateSkill(
            $"iGrabCount=1 iBlendCount=3 iBlend0={grabsNobody} iBlend1={unknownToEnemy} iBlend2={Enemy.GrabAnimation}"
        );
        var enemy = CreateUnit<Enemy>();

        Assert.True(grab.ResetGrabBlend(enemy));
        Assert.Equal(Enemy.GrabAnimation, grab.GetBlend());

        // A dead enemy cannot be grabbed.
        enemy.Dead = true;
        Assert.False(grab.ResetGrabBlend(enemy));
        Assert.Equal(grabsNobody, grab.GetBlend());
    }

    /// <summary>The row of a skill can name the skill that follows.</summary>
    [Fact]
    public void A_series_of_skills_ends_when_it_would_begin_again()
    {
        // After the third skill, the first one would follow again.
        var firstSkill = CreateSeriesOfThreeSkills();

        // This list contains only the follow-up skills.
        Assert.Equal([SecondOfSeries, ThirdOfSeries], firstSkill.a_dicSERIES!.Keys);

        var thirdSkill = firstSkill.GetNextSKILL()!.GetNextSKILL()!;
        Assert.Equal(ThirdOfSeries, thirdSkill.a_iID);
        Assert.Null(thirdSkill.GetNextSKILL());
    }

    [Fact]
    public void A_follow_up_skill_has_no_cooldown_even_if_its_row_contains_one()
    {
        // The row of the second skill contains a cooldown of nine seconds. But a series has only the cooldown of its
        // first skill.
        var secondSkill = CreateSeriesOfThreeSkills().GetNextSKILL()!;

        Assert.Equal(0, secondSkill.GetReuseTime(vUnit: null));
    }

    [Fact]
    public void A_follow_up_skill_counts_as_the_first_skill_of_its_series()
    {
        var firstSkill = CreateSeriesOfThreeSkills();
        var thirdSkill = firstSkill.GetNextSKILL()!.GetNextSKILL()!;

        Assert.Equal(FirstOfSeries, thirdSkill.GetSKILLID());
        Assert.Equal(GroupOfFirst, firstSkill.GetSkillGROUP());
        Assert.Equal(GroupOfFirst, thirdSkill.GetSkillGROUP());
    }

    /// <summary>Skills of type 3 are follow-up skills.</summary>
    [Fact]
    public void A_follow_up_skill_cannot_be_created_alone() =>
        Assert.Null(KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(CreateRow<KQ_CharSkillData>("iID=2 btType=3")));

    /// <summary>A skill that follows itself is an attack chain.</summary>
    [Fact]
    public void An_attack_chain_plays_each_animation_once_and_then_begins_again()
    {
        var chain = CreateSkill("iID=1 btType=1 iNextID=1 iBlendCount=3 iBlend0=4 iBlend1=5 iBlend2=6");

        Assert.Equal([4, 5, 6], AttacksOf(chain).Select(attack => attack.GetBlend()));

        // The next use of the chain begins with the first animation again.
        Assert.Equal(4, chain.GetBlend());
    }

    /// <summary>Each attack of a chain has an animation (iBlend) and a damage factor (fBlendRate).</summary>
    [Fact]
    public void Each_attack_of_a_chain_has_its_own_damage_factor()
    {
        var chain = CreateSkill("iID=1 btType=1 iNextID=1 iBlendCount=3 iBlend0=4 iBlend1=5 iBlend2=6 fBlendRate2=1.5");

        // The row has a damage factor only for the last attack (fBlendRate2). The missing ones count as 0.
        Assert.Equal([0, 0, 1.5f], AttacksOf(chain).Select(attack => attack.GetBlendRate()));
    }

    [Fact]
    public void The_levels_of_a_skill_are_restored_from_its_saved_data()
    {
        // The hero has learned the skill. Its first stat still has level 1, and its second stat has level 4.
        var skill = CreateSkill(SkillWithAttackAndDefence);
        skill.FromJSON(Row("StatLevel1=4 Learning=1"));

        var copy = CreateSkill(SkillWithAttackAndDefence);
        copy.FromJSON(skill.ToJSON());

        Assert.True(copy.a_IsLearning);
        Assert.Equal([1, 4], copy.a_iSkillLevel!);
    }

    /// <summary>For the service, the columns of a skill have numbers instead of names.</summary>
    [Fact]
    public void The_service_gets_a_skill_as_a_row_with_numbered_columns()
    {
        var skill = CreateSkill($"iID=12 {SkillWithAttackAndDefence}");
        skill.FromJSON(Row("StatLevel1=4 Learning=1"));

        // v5 is the ID, and v6 says that the skill is learned. v8 to v10 are the levels of its stats: 1, 4 and none.
        Assert.Equal("""{"v5":"12","v6":"1","v8":"1","v9":"4","v10":"0"}""", skill.ToAPI()!.ToString());
    }

    /// <summary>Defines formulas with which both stats of the skill above are 100 for each core level.</summary>
    private static void DefineStatsThatGrowWithCoreLevel()
    {
        ReplaceTable(KQ_ChartType.CoreLevel, "iID=10 fLC=10", "iID=12 fLC=12", "iID=13 fLC=13");
        ReplaceTable(
            KQ_ChartType.Formula,
            FormulaRow(AP, 0, 1) + " btBasicStat=1",
            FormulaRow(DP, 0, 1),
            FormulaRow(HP, 0, 1)
        );
    }

    /// <summary>The rows are not in the order of their levels, and one belongs to another skill.</summary>
    private static KQ_CharSkillData DefineSkillWithThreeLevels()
    {
        Load(
            (KQ_ChartType.CharSkill, ["iID=1"]),
            (
                KQ_ChartType.CharSkillLevel,
                [
                    $"iID=1 iSkillID=1 iLevel=3 iNeedLevel=20 iGoldCost={PriceOfLevel3}",
                    $"iID=2 iSkillID=1 iLevel=1 iNeedLevel=1 iGoldCost={PriceOfLevel1}",
                    "iID=3 iSkillID=1 iLevel=2 iNeedLevel=10",
                    "iID=4 iSkillID=77 iLevel=1",
                ]
            )
        );
        return Charts.GetData<KQ_CharSkillData>(KQ_ChartType.CharSkill, 1)!;
    }

    /// <summary>Creates an airborne skill with two follow-up skills, and returns it.</summary>
    private static KQ_CharSkillBase CreateSeriesOfThreeSkills()
    {
        // Skills of type 3 are follow-up skills.
        ReplaceTable(
            KQ_ChartType.CharSkill,
            $"iID={SecondOfSeries} btType=3 iNextID={ThirdOfSeries} fReuseTime=9",
            $"iID={ThirdOfSeries} btType=3 iNextID={FirstOfSeries}"
        );
        return CreateSkill($"iID={FirstOfSeries} btType=1 btGroupType={(int)GroupOfFirst} iNextID={SecondOfSeries}");
    }

    /// <summary>
    /// Returns the attacks of a chain. They are all the same object, so look at each one before you take the next.
    /// </summary>
    private static IEnumerable<KQ_SkillBase> AttacksOf(KQ_SkillBase chain)
    {
        for (KQ_SkillBase? attack = chain; attack != null; attack = attack.GetNextSKILL())
            yield return attack;
    }

    /// <summary>
    /// Gives the hero the passive skill that shortens the cooldown of the ancient skill. It is not learned yet.
    /// </summary>
    private static KQ_CharSkillBase AddPassiveForAncientCooldown(KQ_CharacterDB hero, int level)
    {
        var passive = CreateSkill($"iID={KQ_CharSkillBase.m_iAncientCoolTimeSkillID} iStatCount=1 btUseStat0=40");
        passive.a_iSkillLevel![0] = level;
        hero.AddSKILL(passive, bOverwrite: false);
        return passive;
    }

    private static KQ_CharSkillBase CreateSkill(string row) =>
        KQ_CharSkillBase.CreateSkill<KQ_CharSkillBase>(CreateRow<KQ_CharSkillData>(row))!;

    private static KQ_UnitSkillBase CreateMonsterSkill(string row) =>
        KQ_UnitSkillBase.CreateUnitSkill(new KQ_AIData { a_vSkill = CreateRow<KQ_UnitSkillData>(row) })!;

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
            (KQ_ChartType.Formula, [FormulaRow(AncientFinalPassive, 5)])
        );
        new SceneObject("screen").Add<KQ_PlayUI>();
        var unit = CreateHero();
        unit.ResetDB(hero, vSpawn: null, default, default, default, 0, 0);
        hero.a_vBuffCMD.Clean();
        unit.a_vBuffCMD.AddBuff(buffOfStage, iDuration: 60, iCool: 0);
        hero.a_vBuffCMD.AddBuff(buffOfHero, iDuration: 60, iCool: 0);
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
