using static Orvane.Game.Tests.Bout;
using static Orvane.Game.Tests.Controls;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the damage of hits, alone and in a room with other players. Units are described by the columns of their table:
/// AP is an attack value and DP the defence against it, AL is the accuracy and DL the ability to dodge. "Blood" is the
/// health that a hit drains for the attacker. The elements are 0 for fire, 1 for ice and 2 for thunder. Damage has no
/// random part here. In a room, the client reports each hit, and any reflected damage as a second one. In these
/// messages, DT contains the types of the damage, and DV their values.
/// </summary>
public sealed class DamageTests : IDisposable
{
    /// <summary>The account number of another player in the room.</summary>
    private const long OtherPlayer = 987_654;

    // Codes of damage numbers in messages. The codes of elements follow each other: fire, ice, thunder.
    private const int NormalDamage = 1;
    private const int FireDamage = 6;
    private const int ThunderDamage = 8;

    // Columns for the element of a unit's attack and defence.
    private const string Fire = "btElementType=0";
    private const string Ice = "btElementType=1";
    private const string Thunder = "btElementType=2";

    // Directions of the stick in messages.
    private const int NoDirection = KQ_JoystickCtrl.m_iDirectionNone;
    private const int StickToTheRight = 4;

    /// <summary>Metres that a hero runs in a second.</summary>
    private const float RunningSpeed = 4.5f;

    private static readonly Vector3 South = -Vector3.UnitZ;

    private readonly Bout game = new();

    public DamageTests()
    {
        // A hit usually does a random share of its damage. A formula contains the smallest and the greatest share, and
        // the whole. Now the share is always 100 of 100.
        for (var formula = KQ_StatType.DI; formula <= KQ_StatType.BloodDI; formula++)
            KQ_FormulaData.GetFormulaData(formula)!.a_vParam!.AsSpan().Fill(100);
    }

    public void Dispose() => game.Dispose();

    [Fact]
    public void Defence_is_subtracted_from_the_attack_but_one_point_of_damage_remains()
    {
        Assert.Equal(100 - 40, DamageOf("iAP=100", to: "iDP=40"));
        Assert.Equal(130 - 50, DamageOf("iAP=100 iExtraAP=30", to: "iDP=40 iExtraDP=10"));
        Assert.Equal(1, DamageOf("iAP=10", to: "iDP=400"));
    }

    [Fact]
    public void Elemental_damage_is_added_and_only_reduced_by_defence_against_the_same_element()
    {
        const string attack = $"iAP=100 {Ice} iElementAP=50";

        Assert.Equal(100 + 50 - 20, DamageOf(attack, to: $"{Ice} iElementDP=20"));
        Assert.Equal(100 + 50, DamageOf(attack, to: $"{Fire} iElementDP=20"));

        // Ordinary defence reduces only the ordinary damage.
        Assert.Equal(100 - 40 + 50, DamageOf(attack, to: "iDP=40"));
    }

    /// <summary>Units without an elemental attack have a value of 1 in the table.</summary>
    [Fact]
    public void An_elemental_attack_value_of_1_does_no_damage()
    {
        Assert.Equal(100, DamageOf($"iAP=100 {Ice} iElementAP=1", to: "iDP=0"));
    }

    [Fact]
    public void Piercing_damage_is_added_and_reduced_by_its_own_defence()
    {
        const int normalDamage = 100 - 40;
        const int piercingDamage = 25 - 5;

        Assert.Equal(normalDamage + piercingDamage, DamageOf("iAP=100 iPierceAP=25", to: "iDP=40 iPierceDP=5"));
    }

    [Fact]
    public void An_attack_that_drains_health_does_no_additional_damage()
    {
        Assert.Equal(100, DamageOf("iAP=100 iBloodAP=500", to: "iDP=0"));
    }

    [Fact]
    public void An_attack_takes_no_more_health_than_the_target_has()
    {
        var target = AddUnit("iDP=0", North(6));

        // The attack would do 5000 damage, but the target has only about 500 health.
        Hit(AddUnit("iAP=5000", North(3)), target);

        Assert.Equal(0, target.a_iHP);
    }

    [Fact]
    public void An_attack_without_accuracy_misses_and_does_no_damage()
    {
        var target = AddUnit("iDL=1", North(6));

        Assert.Equal(KQ_HitResult.Miss, Hit(AddUnit("iAP=100 iAL=0", North(3)), target));

        Assert.Equal(target.a_iMaxHP, target.a_iHP);

        // The player sees the word "Miss".
        Assert.True(ShowsNumber(target, KQ_DamageType.miss));
    }

    [Fact]
    public void One_attack_hits_a_target_only_once()
    {
        var attacker = AddUnit("iAP=100", North(3));
        var target = AddUnit("iDP=40", North(6));
        Assert.Equal(KQ_HitResult.Hit, Hit(attacker, target));

        // The weapon touches the target again during the same attack. Now it goes through the target.
        Assert.Equal(KQ_HitResult.Pass, target.OnHIT(attacker.m_vWeapons![0]));
    }

    /// <summary>A skill charges if the hero does not use it for a while after its cooldown.</summary>
    [Fact]
    public void A_charged_skill_does_50_percent_more_damage()
    {
        // Without critical hits and linked skills, each use does the same damage.
        KQ_FormulaData.GetFormulaData(KQ_StatType.CriticalHR)!.a_vParam!.AsSpan().Clear();
        Array.Clear(game.Hero.a_vCharacterDB!.a_vLinkedskillSLOTs);
        var enemy = game.AddHarmlessMonster(North(2));

        int normalDamage = UseThirdSkill();
        WaitUntilThirdSkillIsCharged();
        int chargedDamage = UseThirdSkill();

        Assert.Equal(1.5f, (float)chargedDamage / normalDamage, 0.01f);

        int UseThirdSkill()
        {
            int healthBefore = enemy.a_iHP;
            game.Press(Skill3);
            game.Wait(2);
            return healthBefore - enemy.a_iHP;
        }
    }

    [Fact]
    public void Only_a_charged_skill_shows_an_additional_effect()
    {
        game.AddHarmlessMonster(North(2));
        game.Press(Skill3);
        game.Wait(0.2f);
        Assert.False(ShowsAdditionalEffect());

        WaitUntilThirdSkillIsCharged();
        game.Press(Skill3);
        game.Wait(0.2f);
        Assert.True(ShowsAdditionalEffect());

        // The effect contains a component that shakes the camera.
        bool ShowsAdditionalEffect() =>
            game.Hero.Owner.FindAll<CameraShake>().Exists(effect => effect.Owner.Name.StartsWith("fx_overforce"));
    }

    /// <summary>The attack value of a healing weapon is negative.</summary>
    [Theory]
    [InlineData(-30, 430)]
    [InlineData(-300, 500)] // The patient cannot have more health than this.
    public void A_healing_weapon_restores_health(int attackValue, int expectedHealth)
    {
        var patient = AddWoundedUnit(health: 400, maxHealth: 500);

        HitWithHealingWeapon(patient, attackValue);

        Assert.Equal(expectedHealth, patient.a_iHP);
        Assert.True(ShowsRestoredHealth(patient));
    }

    /// <summary>The attack value is subtracted from the health.</summary>
    [Fact]
    public void A_healing_weapon_with_a_positive_attack_value_takes_health()
    {
        var patient = AddWoundedUnit(health: 400, maxHealth: 500);

        HitWithHealingWeapon(patient, attackValue: 30);

        Assert.Equal(400 - 30, patient.a_iHP);

        // All healing weapons show this kind of number, whatever their value is.
        Assert.True(ShowsRestoredHealth(patient));
    }

    [Fact]
    public void Neither_defence_nor_the_ability_to_dodge_has_an_effect_on_healing()
    {
        var patient = AddWoundedUnit(health: 400, maxHealth: 500, "iDP=400 iDL=9999");

        HitWithHealingWeapon(patient, attackValue: -30);

        Assert.Equal(400 + 30, patient.a_iHP);
    }

    /// <summary>Units flinch when they are hit, but not when an attack misses.</summary>
    [Fact]
    public void Healing_counts_as_a_miss_so_that_the_patient_does_not_flinch()
    {
        var patient = AddWoundedUnit(health: 400, maxHealth: 500);

        Assert.Equal(KQ_HitResult.Miss, HitWithHealingWeapon(patient, attackValue: -30));
    }

    [Fact]
    public void A_potion_restores_the_missing_health_and_shows_a_number()
    {
        var unit = AddWoundedUnit(health: 400, maxHealth: 500);

        unit.UsePotion(iHealth: 3000);

        Assert.Equal(500, unit.a_iHP);
        Assert.True(ShowsRestoredHealth(unit));
    }

    [Fact]
    public void A_potion_shows_no_number_if_the_unit_has_all_its_health()
    {
        var unit = AddUnit("iAP=1", North(3));

        unit.UsePotion(iHealth: 3000);

        Assert.False(ShowsRestoredHealth(unit));
    }

    [Fact]
    public void Heroes_drain_health_with_their_hits()
    {
        var hero = AddUnit("iAP=10 iBloodAP=50", North(3));
        hero.m_eUnitTYPE = KQ_UnitType.Char;
        hero.SetHP(100);

        Hit(hero, AddUnit("iBloodDP=10", North(6)));

        Assert.Equal(100 + 50 - 10, hero.a_iHP);
        Assert.True(ShowsRestoredHealth(hero));
    }

    [Fact]
    public void Heroes_drain_no_more_health_than_they_lack()
    {
        var hero = AddUnit("iAP=10 iBloodAP=50", North(3));
        hero.m_eUnitTYPE = KQ_UnitType.Char;
        hero.SetHP(hero.a_iMaxHP - 1);

        Hit(hero, AddUnit("iDP=0", North(6)));

        Assert.Equal(hero.a_iMaxHP, hero.a_iHP);
    }

    [Fact]
    public void Monsters_drain_no_health()
    {
        var monster = AddUnit("iAP=10 iBloodAP=50", North(3));
        monster.SetHP(100);

        Hit(monster, AddUnit("iDP=0", North(6)));

        Assert.Equal(100, monster.a_iHP);
        Assert.False(ShowsRestoredHealth(monster));
    }

    /// <summary>A missile can still hit after its hero has died.</summary>
    [Fact]
    public void Dead_heroes_drain_no_health()
    {
        var hero = AddUnit("iAP=10 iBloodAP=50", North(3));
        var target = AddUnit("iDP=0", North(6));
        hero.m_eUnitTYPE = KQ_UnitType.Char;

        // The hero dies in the next frame.
        hero.SetHP(0);
        game.Step();

        Hit(hero, target);

        Assert.Equal(0, hero.a_iHP);
        Assert.False(ShowsRestoredHealth(hero));
    }

    /// <summary>Only in a room with other players, some units reflect a part of the damage to the attacker.</summary>
    [Fact]
    public void No_damage_is_reflected_outside_a_room()
    {
        var attacker = AddUnit("iAP=200", North(3));
        var target = AddReflectingUnit(percent: 25);

        target.CalcDAMAGE(attacker.m_vWeapons![0]);

        Assert.Equal(200, target.a_iMaxHP - target.a_iHP);
        Assert.Equal(attacker.a_iMaxHP, attacker.a_iHP);
    }

    [Fact]
    public void In_a_room_each_type_of_damage_is_reflected_separately()
    {
        var attacker = AddUnit($"iAP=200 {Fire} iElementAP=40", North(3));
        var target = AddReflectingUnit(percent: 25);
        EnterRoom();

        target.CalcDAMAGE(attacker.m_vWeapons![0]);

        var reflectedHit = game.Screen.ReportedHits[1];
        Assert.Equal(attacker.m_lUnitID, reflectedHit.m_lTargetID);

        // A quarter of each type is reflected.
        const int reflectedNormal = 200 / 4;
        const int reflectedFire = 40 / 4;
        Assert.Equal([NormalDamage, FireDamage], reflectedHit.m_vDT);
        Assert.Equal([reflectedNormal, reflectedFire], reflectedHit.m_vDV);
        Assert.Equal(reflectedNormal + reflectedFire, reflectedHit.m_iDamage);
    }

    [Fact]
    public void Reflected_damage_looks_like_the_damage_of_the_attack()
    {
        var attacker = AddUnit($"iAP=200 {Fire} iElementAP=40", North(3));
        var target = AddReflectingUnit(percent: 25);
        EnterRoom();

        // The damage numbers appear when the room has confirmed the hit.
        target.CalcDAMAGE(attacker.m_vWeapons![0]);
        ConfirmHit(game.Screen.ReportedHits[1], attacker);

        Assert.True(ShowsNumber(attacker, KQ_DamageType.normal));
        Assert.True(ShowsFireDamage(attacker));
    }

    /// <summary>If the game divided too early, 20 % of 250 would be 49.</summary>
    [Fact]
    public void Reflected_damage_has_no_rounding_errors()
    {
        var attacker = AddUnit("iAP=250", North(3));
        var target = AddReflectingUnit(percent: 20);
        EnterRoom();

        target.CalcDAMAGE(attacker.m_vWeapons![0]);

        Assert.Equal(250, game.Screen.ReportedHits[0].m_iDamage);
        Assert.Equal(50, game.Screen.ReportedHits[1].m_iDamage);
    }

    /// <summary>
    /// The health of some units is a tug of war. It begins in the middle. Team 0 raises it, and team 1 lowers it.
    /// </summary>
    [Fact]
    public void In_a_tug_of_war_one_team_raises_the_health_of_a_unit_and_the_other_one_lowers_it()
    {
        var target = AddUnitForTugOfWar(middle: 100);
        var raisingUnit = AddUnit("iAP=50", North(3));
        var loweringUnit = AddUnit("iAP=20", North(6));
        raisingUnit.m_btTEAM = 0;
        loweringUnit.m_btTEAM = 1;

        Hit(raisingUnit, target);
        Assert.Equal(100 + 50, target.a_iHP);

        Hit(loweringUnit, target);
        Assert.Equal(100 + 50 - 20, target.a_iHP);
    }

    [Fact]
    public void In_a_tug_of_war_the_health_moves_back_to_the_middle_between_the_hits()
    {
        // A unit of team 0 raises the health by 30.
        var target = AddUnitForTugOfWar(middle: 100, "iRecoverHP=20 fRecoverDelay=2");
        Hit(AddUnit("iAP=30", North(3)), target);
        Assert.Equal(130, target.a_iHP);

        // Then the health moves back by 20 every two seconds.
        game.Wait(2.1f);
        Assert.Equal(110, target.a_iHP);

        game.Wait(5);
        Assert.Equal(100, target.a_iHP);
    }

    [Fact]
    public void A_tug_of_war_also_ends_when_the_health_of_the_unit_reaches_the_top()
    {
        var target = AddUnitForTugOfWar(middle: 100);
        Assert.Equal(200, target.a_iMaxHP);

        // A unit of team 0 would raise the health by 150, but it cannot rise above 200.
        Hit(AddUnit("iAP=150", North(3)), target);
        game.Step();

        Assert.Equal(200, target.a_iHP);

        // One team has won, so the unit dies although it has full health.
        Assert.True(target.IsDead());
    }

    [Fact]
    public void In_a_room_a_hit_is_only_reported_to_the_service_and_does_no_damage_yet()
    {
        var attacker = AddUnit($"iAP=60 {Thunder} iElementAP=7", North(3));
        var target = AddUnit("iDP=0", North(6));
        EnterRoom();

        Hit(attacker, target);

        Assert.Equal(target.a_iMaxHP, target.a_iHP);
        var request = Assert.Single(game.Screen.ReportedHits);
        Assert.Equal(attacker.m_lUnitID, request.m_lAttackHost);
        Assert.Equal(target.m_lUnitID, request.m_lTargetID);
        Assert.Equal(60 + 7, request.m_iDamage);

        Assert.Equal([NormalDamage, ThunderDamage], request.m_vDT);
        Assert.Equal([60, 7], request.m_vDV);
    }

    [Fact]
    public void In_a_room_the_reply_of_the_service_does_the_damage()
    {
        var target = AddUnit("iDP=0", North(6));
        EnterRoom();

        var reply = new CS_DEFEND_ACK
        {
            m_iDamage = 60,
            m_vDT = [NormalDamage],
            m_vDV = [60],
        };
        ReceiveDamage(target, reply);

        Assert.Equal(target.a_iMaxHP - 60, target.a_iHP);
    }

    [Fact]
    public void A_reply_with_wrong_details_of_the_damage_still_does_the_total_damage()
    {
        const int totalDamage = 67;
        var target = AddUnit("iDP=0", North(6));
        EnterRoom();

        // The details only decide which numbers are shown. Here, two types are unknown, and thunder has no value.
        var reply = new CS_DEFEND_ACK
        {
            m_iDamage = totalDamage,
            m_vDT = [NormalDamage, 99, -3, ThunderDamage],
            m_vDV = [60, 1, 1],
        };
        ReceiveDamage(target, reply);

        Assert.Equal(target.a_iMaxHP - totalDamage, target.a_iHP);
    }

    /// <summary>If several clients reported the same hit, it would do its damage several times.</summary>
    [Fact]
    public void In_a_room_only_the_client_that_controls_an_attacker_reports_its_hits()
    {
        var attacker = AddUnit("iAP=100", North(3));
        var target = AddUnit("iDP=40", North(6));
        EnterRoom();

        // The client that sends messages about a unit controls it.
        attacker.OnCC_UNIT_DATA(new CC_UNIT_DATA { m_lHostID = OtherPlayer }, bCharEnter: false);
        Hit(attacker, target);
        Assert.Empty(game.Screen.ReportedHits);

        // After some time without messages from the other client, this one takes over the unit.
        game.Wait(KQ_UnitBase.m_fHostDELAY + 0.1f);
        Hit(attacker, target);
        Assert.Single(game.Screen.ReportedHits);
    }

    [Fact]
    public void A_message_from_another_client_moves_a_unit_but_does_not_change_its_health()
    {
        var unit = AddUnit("iAP=100", North(3));
        EnterRoom();
        var message = new CC_UNIT_DATA
        {
            m_lHostID = OtherPlayer,
            m_fPosX = -4,
            m_iHP = 1,
        };

        unit.OnCC_UNIT_DATA(message, bCharEnter: false);

        // Only the room server changes the health.
        Assert.Equal(-4, unit.Owner.Position.X);
        Assert.Equal(unit.a_iMaxHP, unit.a_iHP);
    }

    [Fact]
    public void An_invalid_rotation_in_a_message_from_another_client_is_ignored()
    {
        var unit = AddUnit("iAP=100", North(3));
        EnterRoom();

        // With this rotation, the unit could not be drawn.
        var message = new CC_UNIT_DATA { m_lHostID = OtherPlayer, m_fRotY = float.NaN };
        unit.OnCC_UNIT_DATA(message, bCharEnter: false);

        Assert.True(float.IsFinite(unit.Owner.Euler.Y));
    }

    [Fact]
    public void In_a_room_a_skill_starts_only_after_the_reply()
    {
        const int firstSkill = 100_011;
        var enemy = game.AddHarmlessMonster(North(2));
        EnterRoom();

        // The client only asks for the skill.
        game.Press(Skill1);
        Assert.Empty(game.RecordSkills(seconds: 0.5f));

        var reply = game.Hero.GetCC_UNIT_DATA();
        reply.m_iSKILL = firstSkill;
        reply.m_lTargetID = enemy.m_lUnitID;
        game.Hero.OnCC_UNIT_DATA(reply, bCharEnter: false);

        Assert.Equal(["skill 1"], game.RecordSkills(seconds: 2));
        var hit = Assert.Single(game.Screen.ReportedHits, request => request.m_iDamage > 0);
        Assert.Equal(enemy.m_lUnitID, hit.m_lTargetID);
    }

    [Fact]
    public void In_a_room_the_hero_can_run_until_the_reply_starts_the_skill()
    {
        game.AddHarmlessMonster(North(2));
        EnterRoom();

        // In this test, the reply never arrives.
        game.Press(Skill1);
        game.Wait(0.3f);

        game.InputQueue.KeyDown(RunWest);
        game.Wait(0.2f);
        game.InputQueue.KeyUp(RunWest);

        float metresToTheWest = -game.Hero.Owner.Position.X;
        Assert.Equal(0.2f * RunningSpeed, metresToTheWest, 0.1f);
    }

    [Fact]
    public void The_hero_of_another_player_runs_from_the_place_and_in_the_direction_of_their_message()
    {
        var hero = AddHeroOfOtherPlayer();
        var place = new Vector3(-8, 0, 0);

        // The camera of the other player looks east, so the right of their screen is in the south.
        ReceiveStick(hero, place, StickToTheRight);
        game.Wait(1);

        var expectedPlace = place + South * RunningSpeed;
        Assert.InRange(Vector3.Distance(hero.Owner.Position, expectedPlace), 0, 0.01f);
    }

    [Fact]
    public void The_hero_of_another_player_dodges_even_if_the_key_was_released_in_the_same_frame()
    {
        var hero = AddHeroOfOtherPlayer();

        // The other player has pressed and released the key. Both messages arrive before the next frame.
        ReceiveStick(hero, hero.Owner.Position, NoDirection, dodges: true);
        ReceiveStick(hero, hero.Owner.Position, NoDirection, dodges: false);
        game.Step();

        Assert.Equal(KQ_AnimatableUnit.m_iAnimDodge, hero.a_iActiveAnimState);
    }

    /// <summary>From now on, the game is in a room with other players.</summary>
    private void EnterRoom() => game.Screen.IsShared = true;

    /// <summary>Returns the damage of one hit between two new units.</summary>
    private int DamageOf(string attackerStats, string to)
    {
        var attacker = AddUnit(attackerStats, North(3));
        var target = AddUnit(to, North(6));
        Assert.Equal(KQ_HitResult.Hit, Hit(attacker, target));
        int damage = target.a_iMaxHP - target.a_iHP;
        attacker.Remove();
        target.Remove();
        return damage;
    }

    /// <summary>Adds a monster that does nothing by itself. Without other stats, it has about 500 health.</summary>
    private KQ_MonsterCtrl AddUnit(string stats, Vector3 place)
    {
        string health = stats.Contains("iHP") ? "" : "iHP=500 ";
        var row = TestTables.CreateRow<KQ_UnitData>($"strModel=Prefabs/Units/goblin btCanAttack=1 {health}{stats}");
        return game.AddMonster(row, place);
    }

    private KQ_MonsterCtrl AddWoundedUnit(int health, int maxHealth, string stats = "")
    {
        // A unit has one more health than its table says.
        var unit = AddUnit($"iHP={maxHealth - 1} {stats}", North(6));
        unit.SetHP(health);
        return unit;
    }

    /// <summary>Adds a unit whose health begins in the middle. Team 0 raises it, and all others lower it.</summary>
    private KQ_MonsterCtrl AddUnitForTugOfWar(int middle, string stats = "")
    {
        // A unit has one more health than its table says.
        var unit = AddUnit($"iHP={middle - 1} {stats}", North(9));
        unit.m_eTwoWayGaugeType = KQ_TwoWayGaugeType.Normal;
        unit.ResetSTATs();
        return unit;
    }

    private KQ_HitResult HitWithHealingWeapon(KQ_UnitBase patient, int attackValue) =>
        Hit(AddUnit($"iAP={attackValue}", North(3)), patient, new KQ_ColliderCtrl { m_bHeal = true });

    /// <summary>Waits until the hero can use the skill again, and then until it is charged.</summary>
    private void WaitUntilThirdSkillIsCharged()
    {
        var skill = (KQ_CharSkillBase)game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;
        game.Wait(skill.a_fReuseTime + skill.GetOverforceChargingTime());
    }

    private KQ_CharacterCtrl AddHeroOfOtherPlayer()
    {
        EnterRoom();
        KQ_ResMGR.a_inst.a_bOFFLINE = false;
        var hero = Arena.Field.AddHero(Brawl.CreateHeroRecord(KQ_ClassType.saber), new Vector3(5, 0, 0));
        hero.ResetHostID(OtherPlayer);
        hero.a_vNetstick.ResetUseNET(true);
        game.Screen.RegCHAR(hero, lHostID: 0, bMercenarySkill: true);
        game.WaitFor(hero.CanControl);
        return hero;
    }

    /// <summary>Receives what another player does with the stick, while their camera looks east.</summary>
    private void ReceiveStick(KQ_CharacterCtrl hero, Vector3 place, int direction, bool dodges = false) =>
        game.Screen.OnCC_JOYCMD(
            new CC_JOYCMD
            {
                m_btUnitTYPE = (byte)KQ_UnitType.Char,
                m_lUnitID = hero.m_lUnitID,
                m_fPosX = place.X,
                m_fPosZ = place.Z,
                m_fCamDIR = 90,
                m_iLocalDIR = 18,
                m_iMoveDIR = direction,
                m_vCMDs = dodges ? [false, false, false, false, false, false, true] : [],
            }
        );

    private static void ReceiveDamage(KQ_UnitBase target, CS_DEFEND_ACK reply) =>
        target.OnCS_DEFEND_ACK(reply, vAttacker: null, vHostUI: null, vStageData: null);

    /// <summary>Receives the reply of the room to a hit that the client has reported.</summary>
    private static void ConfirmHit(CS_DEFEND_REQ hit, KQ_UnitBase target)
    {
        var reply = new CS_DEFEND_ACK
        {
            m_iDamage = hit.m_iDamage,
            m_vDT = hit.m_vDT,
            m_vDV = hit.m_vDV,
            m_fFreeFightAttackRate = hit.m_fFreeFightAttackRate,
        };
        ReceiveDamage(target, reply);
    }

    private static ReflectingUnit AddReflectingUnit(float percent)
    {
        var unit = new SceneObject("reflecting unit").Add(new ReflectingUnit { Percent = percent });
        var row = TestTables.CreateRow<KQ_UnitData>("iHP=9000 btCanAttack=1");
        unit.ResetDB(KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(row), vSpawn: null, default, default, default, 0, 0);
        return unit;
    }

    private bool ShowsRestoredHealth(KQ_UnitBase unit) => ShowsNumber(unit, KQ_DamageType.blood);

    private bool ShowsFireDamage(KQ_UnitBase unit) =>
        DisplaysOf(unit).Exists(display => display.m_vElements![(int)KQ_ElementType.Fire]!.a_bEnabled);

    /// <summary>True if a damage number of this type is shown above the unit.</summary>
    private bool ShowsNumber(KQ_UnitBase unit, KQ_DamageType type) =>
        DisplaysOf(unit).Exists(display => display.m_vDAMAGEs![(int)type]!.a_bEnabled);

    private List<KQ_DamageCtrl> DisplaysOf(KQ_UnitBase unit) =>
        game.Screen.m_vFXs!.FindAll<KQ_DamageCtrl>().FindAll(display => display.a_vHostUnit == unit);

    /// <summary>A unit with a buff that reflects a part of all damage.</summary>
    private sealed class ReflectingUnit : KQ_UnitBase
    {
        public float Percent { get; init; }

        public override float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
            eOptionType == KQ_BuffOptionType.damage_reflect ? Percent : 0;
    }
}
