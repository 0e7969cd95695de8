using static Orvane.Game.Tests.Bout;
using static Orvane.Game.Tests.Controls;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests the damage of hits, alone and in a room with other players. Units are described by the columns of their table:
/// AP is an attack value and DP the defence against it, AL is the accuracy and DL the ability to dodge. "Blood" is the
/// health that a hit drains for the attacker. The elements are 0 for fire, 1 for ice and 2 for thunder. Damage has no
/// random part here.
/// </summary>
public sealed class DamageTests : IDisposable
{
    /// <summary>The account number of another player in the room.</summary>
    private const long OtherPlayer = 987_654;

    // Codes of damage numbers in messages. The codes of elements follow each other: fire, ice, thunder.
    private const int NormalDamage = 1;
    private const int FireDamage = 6;
    private const int ThunderDamage = 8;

    private const int NoDirection = KQ_JoystickCtrl.m_iDirectionNone;

    private readonly Bout game = new();

    public DamageTests()
    {
        // A hit usually does a random share of its damage. A formula contains the smallest and the greatest share, and
        // the whole. Now the share is always 100 of 100.
        for (var formula = KQ_StatType.DI; formula <= KQ_StatType.BloodDI; formula++)
            KQ_FormulaData.GetFormulaData(formula)!.a_vParam!.AsSpan().Fill(100);
    }

    public void Dispose() => game.Dispose();

    /// <summary>AP is an attack value, and DP is the defence against it. Extra values are added.</summary>
    [Fact]
    public void Defence_is_subtracted_from_the_attack_but_one_point_of_damage_remains()
    {
        Assert.Equal(100 - 40, DamageOf("iAP=100", to: "iDP=40"));
        Assert.Equal(130 - 50, DamageOf("iAP=100 iExtraAP=30", to: "iDP=40 iExtraDP=10"));
        Assert.Equal(1, DamageOf("iAP=10", to: "iDP=400"));
    }

    /// <summary>
    /// AP is an attack value, and DP is the defence against it. Element 0 is fire, and element 1 is ice.
    /// </summary>
    [Fact]
    public void Elemental_damage_is_added_and_only_reduced_by_defence_against_the_same_element()
    {
        const int normalDamage = 100 - 40;
        const string iceAttack = "iAP=100 btElementType=1 iElementAP=50";

        Assert.Equal(normalDamage + 50 - 20, DamageOf(iceAttack, to: "iDP=40 btElementType=1 iElementDP=20"));
        Assert.Equal(normalDamage + 50, DamageOf(iceAttack, to: "iDP=40 btElementType=0 iElementDP=20"));

        // Units without an elemental attack have a value of 1, which does no damage.
        Assert.Equal(normalDamage, DamageOf("iAP=100 btElementType=1 iElementAP=1", to: "iDP=40"));
    }

    /// <summary>AP is an attack value, and DP is the defence against it.</summary>
    [Fact]
    public void Piercing_damage_is_added_and_reduced_by_its_own_defence()
    {
        // The last attack value is for draining health. It does no additional damage, however high it is.
        Assert.Equal(100 - 40 + 25 - 5, DamageOf("iAP=100 iPierceAP=25 iBloodAP=500", to: "iDP=40 iPierceDP=5"));
    }

    [Fact]
    public void An_attack_takes_no_more_health_than_the_target_has()
    {
        var target = AddUnit("iDP=0", North(6));

        // The attack would do 5000 damage, but the target has only about 500 health.
        Hit(AddUnit("iAP=5000", North(3)), target);

        Assert.Equal(0, target.a_iHP);
    }

    /// <summary>AL is the accuracy of an attacker, and DL is the ability to dodge.</summary>
    [Fact]
    public void An_attack_without_accuracy_misses_and_does_no_damage()
    {
        var target = AddUnit("iDL=1", North(6));

        Assert.Equal(KQ_HitResult.Miss, Hit(AddUnit("iAP=100 iAL=0", North(3)), target));

        Assert.Equal(target.a_iMaxHP, target.a_iHP);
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
    public void A_charged_skill_does_half_as_much_damage_again_and_blazes()
    {
        // Without critical hits and linked skills, each use does the same damage.
        KQ_FormulaData.GetFormulaData(KQ_StatType.CriticalHR)!.a_vParam!.AsSpan().Clear();
        Array.Clear(game.Hero.a_vCharacterDB!.a_vLinkedskillSLOTs);
        var enemy = game.AddDummy(North(2));
        var skill = (KQ_CharSkillBase)game.Hero.a_vCharacterDB.GetSKILL(KQ_SkillSLOT.skill_Stun)!;

        int normalDamage = UseSkill(out bool blazes);
        Assert.False(blazes);

        // Wait until the skill can be used again, and then until it is charged.
        game.Wait(skill.a_fReuseTime + skill.GetOverforceChargingTime());
        int chargedDamage = UseSkill(out blazes);
        Assert.True(blazes);
        Assert.Equal(1.5f, (float)chargedDamage / normalDamage, 0.01f);

        int UseSkill(out bool blazes)
        {
            int healthBefore = enemy.a_iHP;
            game.Press(Skill3);
            game.Wait(0.2f);

            // The blaze is an effect that also shakes the camera.
            var shakingEffects = game.Hero.Owner.FindAll<CameraShake>();
            blazes = shakingEffects.Exists(effect => effect.Owner.Name.StartsWith("fx_overforce"));
            game.Wait(1.8f);
            return healthBefore - enemy.a_iHP;
        }
    }

    /// <summary>The patient has 400 of 500 health, and a high defence.</summary>
    [Theory]
    [InlineData(-30, 430)]
    [InlineData(-300, 500)]
    [InlineData(30, 370)]
    public void A_healing_weapon_ignores_defence_and_heals_if_the_attack_value_is_negative(
        int attackValue,
        int expectedHealth
    )
    {
        var healer = AddUnit($"iAP={attackValue}", North(3));

        // A unit has one more health than its table says, so the patient can have up to 500. DP is the defence, and DL
        // the ability to dodge. Healing ignores both.
        var patient = AddUnit("iHP=499 iDP=400 iDL=9999", North(6));
        patient.SetHP(400);

        var result = Hit(healer, patient, new KQ_ColliderCtrl { m_bHeal = true });

        // Healing counts as a miss, because only successful hits make the target flinch.
        Assert.Equal(KQ_HitResult.Miss, result);
        Assert.Equal(expectedHealth, patient.a_iHP);

        // Restored health has numbers of this type.
        Assert.True(ShowsNumber(patient, KQ_DamageType.blood));
    }

    [Fact]
    public void A_potion_shows_the_health_it_restores()
    {
        const int healthOfPotion = 3000;
        var unit = AddUnit("iAP=1", North(3));

        // With full health, there is nothing to restore, so no number of this type appears.
        unit.UsePotion(healthOfPotion);
        Assert.False(ShowsNumber(unit, KQ_DamageType.blood));

        // Now 100 health are missing.
        unit.SetHP(unit.a_iMaxHP - 100);
        unit.UsePotion(healthOfPotion);
        Assert.Equal(unit.a_iMaxHP, unit.a_iHP);
        Assert.True(ShowsNumber(unit, KQ_DamageType.blood));
    }

    /// <summary>
    /// In the table, "blood" is the health that a hit drains for the attacker, and the defence against that.
    /// </summary>
    [Fact]
    public void Heroes_drain_health_with_their_hits_up_to_their_maximum()
    {
        const int drained = 50 - 10;
        var hero = AddUnit("iAP=10 iBloodAP=50", North(3));
        var target = AddUnit("iBloodDP=10", North(6));
        hero.m_eUnitTYPE = KQ_UnitType.Char;
        hero.SetHP(100);

        Hit(hero, target);
        Assert.Equal(100 + drained, hero.a_iHP);
        Assert.True(ShowsNumber(hero, KQ_DamageType.blood));

        // Now the hero lacks only one point of health.
        hero.SetHP(hero.a_iMaxHP - 1);
        Hit(hero, target);
        Assert.Equal(hero.a_iMaxHP, hero.a_iHP);
    }

    /// <summary>A unit without a type is a monster here. A living hero would drain 40 health with such a hit.</summary>
    [Theory]
    [InlineData(KQ_UnitType.None, 100)]
    [InlineData(KQ_UnitType.Char, 0)]
    public void Monsters_and_dead_heroes_drain_no_health(KQ_UnitType type, int health)
    {
        var attacker = AddUnit("iAP=10 iBloodAP=50", North(3));
        var target = AddUnit("iBloodDP=10", North(6));
        attacker.m_eUnitTYPE = type;
        attacker.SetHP(health);
        game.Step();

        Hit(attacker, target);

        Assert.Equal(health, attacker.a_iHP);
        Assert.False(ShowsNumber(attacker, KQ_DamageType.blood));
    }

    [Fact]
    public void Damage_is_reflected_only_in_a_room_and_each_part_of_it_separately()
    {
        var attacker = AddUnit("iAP=200 btElementType=0 iElementAP=40", North(3));
        var target = AddReflectingUnit(percent: 25);

        // Without a room, the target takes 200 damage and 40 of fire, and the attacker takes none.
        target.CalcDAMAGE(attacker.m_vWeapons![0]);
        Assert.Equal(240, target.a_iMaxHP - target.a_iHP);
        Assert.Equal(attacker.a_iMaxHP, attacker.a_iHP);

        // In a room, the attacker also takes a quarter of each part.
        game.Screen.IsShared = true;
        target.CalcDAMAGE(attacker.m_vWeapons[0]);

        // The client reports two hits to the room.
        var hit = game.Screen.Requests[0];
        var reflectedHit = game.Screen.Requests[1];
        Assert.Equal(attacker.m_lUnitID, reflectedHit.m_lTargetID);
        Assert.Equal(50 + 10, reflectedHit.m_iDamage);

        // DT contains the types of the damage, and DV their values.
        Assert.Equal([NormalDamage, FireDamage], reflectedHit.m_vDT);
        Assert.Equal([50, 10], reflectedHit.m_vDV);

        // When the room confirms both hits, players can tell the reflected damage by its look.
        Confirm(reflectedHit, attacker);
        Confirm(hit, target);
        Assert.True(ShowsNumber(attacker, KQ_DamageType.reflect));
        Assert.False(ShowsNumber(target, KQ_DamageType.reflect));

        static void Confirm(CS_DEFEND_REQ hit, KQ_UnitBase target)
        {
            var reply = new CS_DEFEND_ACK
            {
                m_iDamage = hit.m_iDamage,
                m_vDT = hit.m_vDT,
                m_vDV = hit.m_vDV,
                m_fFreeFightAttackRate = hit.m_fFreeFightAttackRate,
            };
            target.OnCS_DEFEND_ACK(reply, vAttacker: null, vHostUI: null, vStageData: null);
        }
    }

    [Fact]
    public void Reflected_damage_has_no_rounding_errors()
    {
        var attacker = AddUnit("iAP=250", North(3));
        var target = AddReflectingUnit(percent: 20);
        game.Screen.IsShared = true;

        target.CalcDAMAGE(attacker.m_vWeapons![0]);

        // The client reports two hits to the room. The first one is the hit itself.
        Assert.Equal(250, game.Screen.Requests[0].m_iDamage);

        // The second one is the reflected damage, which is exactly 20 %.
        Assert.Equal(50, game.Screen.Requests[1].m_iDamage);
    }

    /// <summary>Two teams hit the same unit. One of them raises its gauge, the other lowers it.</summary>
    [Fact]
    public void A_two_way_gauge_moves_both_ways_drifts_back_to_the_middle_and_also_ends_at_the_top()
    {
        const int middle = 100;
        const int top = 200;
        const int otherTeam = 1;
        var raisingUnit = AddUnit("iAP=50", North(3));
        var loweringUnit = AddUnit("iAP=20", North(6));
        loweringUnit.m_btTEAM = otherTeam;

        // The gauge begins in the middle. A unit has one more health than its table says.
        var target = AddUnit($"iHP={middle - 1} iRecoverHP=20 fRecoverDelay=2", North(9));
        target.m_eTwoWayGaugeType = KQ_TwoWayGaugeType.Normal;
        target.ResetSTATs();
        Assert.Equal(top, target.a_iMaxHP);

        Hit(raisingUnit, target);
        Hit(loweringUnit, target);
        Assert.Equal(middle + 50 - 20, target.a_iHP);

        // Every two seconds, the gauge drifts back by 20, but not beyond the middle.
        game.Wait(2.1f);
        Assert.Equal(middle + 10, target.a_iHP);
        game.Wait(5);
        Assert.Equal(middle, target.a_iHP);

        // Two more hits raise the gauge to the top. There it ends, like a unit that dies.
        Hit(raisingUnit, target);
        Hit(raisingUnit, target);
        game.Step();
        Assert.Equal(top, target.a_iHP);
        Assert.True(target.IsDead());
    }

    [Fact]
    public void In_a_room_a_hit_is_sent_first_and_only_the_reply_does_damage()
    {
        var attacker = AddUnit("iAP=100 btElementType=2 iElementAP=7", North(3));
        var target = AddUnit("iDP=40", North(6));
        game.Screen.IsShared = true;

        // The attack does 100 - 40 normal damage, and 7 of thunder. DT contains these types, and DV the values.
        Hit(attacker, target);
        var request = Assert.Single(game.Screen.Requests);
        Assert.Equal(attacker.m_lUnitID, request.m_lAttackHost);
        Assert.Equal(target.m_lUnitID, request.m_lTargetID);
        Assert.Equal(60 + 7, request.m_iDamage);
        Assert.Equal([NormalDamage, ThunderDamage], request.m_vDT);
        Assert.Equal([60, 7], request.m_vDV);

        // The target still has all its health.
        Assert.Equal(target.a_iMaxHP, target.a_iHP);

        // The unknown and missing numbers in this reply must not matter.
        var reply = new CS_DEFEND_ACK
        {
            m_iDamage = 67,
            m_vDT = [NormalDamage, 99, -3, ThunderDamage],
            m_vDV = [60, 1, 1],
        };
        target.OnCS_DEFEND_ACK(reply, vAttacker: null, vHostUI: null, vStageData: null);
        Assert.Equal(target.a_iMaxHP - 67, target.a_iHP);
    }

    [Fact]
    public void In_a_room_a_client_sends_no_hits_of_a_unit_that_another_client_controls()
    {
        var attacker = AddUnit("iAP=100", North(3));
        var target = AddUnit("iDP=40", North(6));
        game.Screen.IsShared = true;
        var messageFromOtherClient = new CC_UNIT_DATA
        {
            m_lHostID = OtherPlayer,
            m_fPosX = -4,
            m_fRotY = float.NaN,
            m_iHP = 1,
        };

        // From now on, the other client controls the unit, so only that client sends its hits.
        attacker.OnCC_UNIT_DATA(messageFromOtherClient, bCharEnter: false);
        Hit(attacker, target);
        Assert.Empty(game.Screen.Requests);

        // The message has also moved the unit. Its health comes only from the room, and an invalid rotation is ignored.
        Assert.Equal(-4, attacker.Owner.Position.X);
        Assert.Equal(attacker.a_iMaxHP, attacker.a_iHP);
        Assert.True(float.IsFinite(attacker.Owner.Euler.Y));

        // After some time without messages from the other client, this one controls the unit.
        game.Wait(KQ_UnitBase.m_fHostDELAY + 0.1f);
        Hit(attacker, target);
        Assert.Single(game.Screen.Requests);
    }

    [Fact]
    public void In_a_room_a_skill_starts_only_after_the_reply_and_the_hero_can_move_until_then()
    {
        const int firstSkill = 100_011;
        var enemy = game.AddDummy(North(2));
        game.Screen.IsShared = true;

        // The client only asks for the skill. In the meantime, the hero can still run to the west.
        game.Press(Skill1);
        Assert.Empty(game.RecordSkills(seconds: 0.3f));
        game.Feed.KeyDown(RunWest);
        game.Wait(0.2f);
        game.Feed.KeyUp(RunWest);

        // In this time, a hero runs 0.9 metres.
        Assert.InRange(game.Hero.Owner.Position.X, -1, -0.8f);

        // The reply names the skill and its target. Now the hero uses it.
        var reply = game.Hero.GetCC_UNIT_DATA();
        reply.m_iSKILL = firstSkill;
        reply.m_lTargetID = enemy.m_lUnitID;
        game.Hero.OnCC_UNIT_DATA(reply, bCharEnter: false);
        Assert.Equal(["skill 1"], game.RecordSkills(seconds: 2));
        var hit = Assert.Single(game.Screen.Requests, request => request.m_iDamage > 0);
        Assert.Equal(enemy.m_lUnitID, hit.m_lTargetID);
    }

    [Fact]
    public void The_hero_of_another_player_runs_from_the_place_and_in_the_direction_of_their_message()
    {
        var hero = AddHeroOfOtherPlayer();
        var place = new Vector3(-8, 0, 0);

        // The camera of the other player looks east, and they push the stick to the right.
        const int right = 4;
        ReceiveStick(hero, place, right);
        game.Wait(1);

        // To the right of somebody who looks east is the south. In a second, a hero runs 4.5 metres.
        var south = -Vector3.UnitZ;
        Assert.InRange(Vector3.Distance(hero.Owner.Position, place + south * 4.5f), 0, 0.01f);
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
        var row = TestTables.Make<KQ_UnitData>($"strModel=Prefabs/Units/goblin btCanAttack=1 {health}{stats}");
        return game.AddMonster(row, place);
    }

    private KQ_CharacterCtrl AddHeroOfOtherPlayer()
    {
        game.Screen.IsShared = true;
        KQ_ResMGR.a_inst.a_bOFFLINE = false;
        var hero = Arena.Field.AddHero(Brawl.CreateHeroRecord(KQ_ClassType.saber), new Vector3(5, 0, 0));
        hero.ResetHostID(OtherPlayer);
        hero.a_vNetstick.ResetUseNET(true);
        game.Screen.RegCHAR(hero, 0, true);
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

    private static ReflectingUnit AddReflectingUnit(float percent)
    {
        var unit = new SceneObject("reflecting unit").Add(new ReflectingUnit { Percent = percent });
        var row = TestTables.Make<KQ_UnitData>("iHP=9000 btCanAttack=1");
        unit.ResetDB(KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(row), null, default, default, default, 0, 0);
        return unit;
    }

    /// <summary>True if a damage number of this type is shown above the unit.</summary>
    private bool ShowsNumber(KQ_UnitBase unit, KQ_DamageType type) =>
        game
            .Screen.m_vFXs!.FindAll<KQ_DamageCtrl>()
            .Exists(display => display.a_vHostUnit == unit && display.m_vDAMAGEs![(int)type]!.a_bEnabled);

    /// <summary>A unit with a buff that reflects a part of all damage.</summary>
    private sealed class ReflectingUnit : KQ_UnitBase
    {
        public float Percent { get; init; }

        public override float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
            eOptionType == KQ_BuffOptionType.damage_reflect ? Percent : 0;
    }
}
