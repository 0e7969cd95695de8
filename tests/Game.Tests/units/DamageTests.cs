namespace Orvane.Game.Tests;

/// <summary>Tests the damage of hits, alone and in a room, without random differences.</summary>
public sealed class DamageTests : IDisposable
{
    private const long Stranger = 987_654;

    private readonly Bout game = new();

    public DamageTests()
    {
        for (var formula = KQ_StatType.DI; formula <= KQ_StatType.BloodDI; formula++)
            KQ_FormulaData.GetFormulaData(formula)!.a_vParam!.AsSpan().Fill(100);
    }

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData("iAP=100", "iDP=40", 60)]
    [InlineData("iAP=100 iExtraAP=30", "iDP=40 iExtraDP=10", 80)]
    [InlineData("iAP=10", "iDP=400", 1)]
    [InlineData("iAP=100 btElementType=1 iElementAP=50", "iDP=40 btElementType=1 iElementDP=20", 90)]
    [InlineData("iAP=100 btElementType=1 iElementAP=50", "iDP=40 btElementType=0 iElementDP=20", 110)]
    [InlineData("iAP=100 btElementType=1 iElementAP=1", "iDP=40", 60)]
    [InlineData("iAP=100 iPierceAP=25 iBloodAP=500", "iDP=40 iPierceDP=5", 80)]
    [InlineData("iAP=5000", "iDP=0", 501)]
    [InlineData("iAP=100 iAL=0", "iDL=1", 0)]
    public void Damage_adds_up_its_parts_and_one_attack_hits_a_target_only_once(
        string attacker,
        string target,
        int damage
    )
    {
        var (foe, victim) = (Unit(attacker, 3), Unit(target, 6));

        Assert.Equal(damage == 0 ? KQ_HitResult.Miss : KQ_HitResult.Hit, Bout.Strike(foe, victim));

        Assert.Equal(501 - damage, victim.a_iHP);
        Assert.Equal(KQ_HitResult.Pass, victim.OnHIT(foe.m_vWeapons![0]));
    }

    [Fact]
    public void A_charged_skill_does_more_damage()
    {
        KQ_FormulaData.GetFormulaData(KQ_StatType.CriticalHR)!.a_vParam!.AsSpan().Clear();
        var foe = game.Dummy(new Vector3(0, 0, 2));
        var skill = (KQ_CharSkillBase)game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;
        Array.Clear(game.Hero.a_vCharacterDB.a_vLinkedskillSLOTs);

        var (fresh, freshBlazes) = Use();
        game.Wait(skill.a_fReuseTime + skill.GetOverforceChargingTime());

        var (charged, chargedBlazes) = Use();
        Assert.Equal(1.5f, (float)charged / fresh, 0.01f);
        Assert.Equal((false, true), (freshBlazes, chargedBlazes));

        (int Damage, bool Blazes) Use()
        {
            int before = foe.a_iHP;
            game.Press(Key.Digit3);
            game.Wait(0.2f);
            bool blazes = game
                .Hero.Owner.FindAll<CameraShake>()
                .Exists(jolt => jolt.Owner.Name.StartsWith("fx_overforce"));
            game.Wait(1.8f);
            return (before - foe.a_iHP, blazes);
        }
    }

    [Theory]
    [InlineData(30, 371)]
    [InlineData(-30, 431)]
    [InlineData(-300, 501)]
    public void A_healing_weapon_ignores_defence_and_heals_only_with_a_negative_attack_value(int attack, int life)
    {
        var (healer, patient) = (Unit($"iAP={attack}", 3), Unit("iDP=400 iDL=9999", 6));
        patient.SetHP(401);

        var result = Bout.Strike(healer, patient, new KQ_ColliderCtrl { m_bHeal = true });

        Assert.Equal((KQ_HitResult.Miss, life), (result, patient.a_iHP));
        Assert.True(Shows(patient, KQ_DamageType.blood));
    }

    [Fact]
    public void A_potion_shows_the_health_it_restores()
    {
        var drinker = Unit("iAP=1", 3);
        drinker.UsePotion(3000);
        Assert.False(Shows(drinker, KQ_DamageType.blood));

        drinker.SetHP(401);
        drinker.UsePotion(3000);
        Assert.Equal((501, true), (drinker.a_iHP, Shows(drinker, KQ_DamageType.blood)));
    }

    [Theory]
    [InlineData(KQ_UnitType.None, 100, 100)]
    [InlineData(KQ_UnitType.Char, 100, 140)]
    [InlineData(KQ_UnitType.Char, 490, 501)]
    [InlineData(KQ_UnitType.Char, 0, 0)]
    public void Only_living_heroes_drain_health_and_never_above_their_maximum(KQ_UnitType kind, int before, int after)
    {
        var (leech, victim) = (Unit("iAP=10 iBloodAP=50", 3), Unit("iBloodDP=10", 6));
        leech.m_eUnitTYPE = kind;
        leech.SetHP(before);
        game.Step();

        Bout.Strike(leech, victim);

        Assert.Equal((after, after > before), (leech.a_iHP, Shows(leech, KQ_DamageType.blood)));
    }

    [Fact]
    public void A_quarter_of_the_damage_is_reflected_with_its_own_look_but_only_in_a_room()
    {
        var (foe, thorned) = (
            Unit("iAP=200 btElementType=0 iElementAP=40", 3),
            new SceneObject("thorned").Add<Thorned>()
        );
        var row = TestTables.Make<KQ_UnitData>("iHP=9000 btCanAttack=1");
        thorned.ResetDB(KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(row), null, default, default, default, 0, 0);
        var weapon = foe.m_vWeapons![0];

        thorned.CalcDAMAGE(weapon);
        Assert.Equal((501, 9001 - 240), (foe.a_iHP, thorned.a_iHP));

        game.Screen.Shared = true;
        thorned.CalcDAMAGE(weapon);
        var (blow, back) = (game.Screen.Requests[0], game.Screen.Requests[1]);
        Assert.Equal((foe.m_lUnitID, 60), (back.m_lTargetID, back.m_iDamage));
        Assert.Equal([1, 6, 50, 10], back.m_vDT.Concat(back.m_vDV));

        Answer(foe, back);
        Answer(thorned, blow);
        Assert.Equal((true, false), (Shows(foe, KQ_DamageType.reflect), Shows(thorned, KQ_DamageType.reflect)));

        static void Answer(KQ_UnitBase unit, CS_DEFEND_REQ hit) =>
            unit.OnCS_DEFEND_ACK(
                new()
                {
                    m_iDamage = hit.m_iDamage,
                    m_vDT = hit.m_vDT,
                    m_vDV = hit.m_vDV,
                    m_fFreeFightAttackRate = hit.m_fFreeFightAttackRate,
                },
                null,
                null,
                null
            );
    }

    [Fact]
    public void A_fifth_of_the_damage_is_reflected_without_rounding_errors()
    {
        var (foe, thorned) = (Unit("iAP=250", 3), new SceneObject("thorned").Add<Thorned>());
        var row = TestTables.Make<KQ_UnitData>("iHP=9000 btCanAttack=1");
        thorned.ResetDB(KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(row), null, default, default, default, 0, 0);
        (thorned.Reflects, game.Screen.Shared) = (20, true);
        thorned.CalcDAMAGE(foe.m_vWeapons![0]);
        Assert.Equal((250, 50), (game.Screen.Requests[0].m_iDamage, game.Screen.Requests[1].m_iDamage));
    }

    [Fact]
    public void A_two_way_gauge_moves_both_ways_drifts_back_and_also_ends_at_the_top()
    {
        var (up, down) = (Unit("iAP=50", 3), Unit("iAP=20", 6));
        var rope = Unit("iHP=99 iRecoverHP=20 fRecoverDelay=2", 9);
        (rope.m_eTwoWayGaugeType, down.m_btTEAM) = (KQ_TwoWayGaugeType.Normal, 1);
        rope.ResetSTATs();

        Bout.Strike(up, rope);
        Bout.Strike(down, rope);
        Assert.Equal((130, 200), (rope.a_iHP, rope.a_iMaxHP));
        game.Wait(2.1f);
        Assert.Equal(110, rope.a_iHP);
        game.Wait(5);
        Assert.Equal(100, rope.a_iHP);

        Bout.Strike(up, rope);
        Bout.Strike(up, rope);
        game.Step();
        Assert.Equal((true, 200), (rope.IsDead(), rope.a_iHP));
    }

    [Fact]
    public void In_a_room_only_the_attackers_client_sends_a_hit_and_only_the_reply_does_damage()
    {
        var (foe, victim) = (Unit("iAP=100 btElementType=2 iElementAP=7", 3), Unit("iDP=40", 6));
        game.Screen.Shared = true;

        Bout.Strike(foe, victim);
        var request = Assert.Single(game.Screen.Requests);
        Assert.Equal(67, request.m_iDamage);
        Assert.Equal(foe.m_lUnitID, request.m_lAttackHost);
        Assert.Equal(victim.m_lUnitID, request.m_lTargetID);
        Assert.Equal(501, victim.a_iHP);
        Assert.Equal([1, 8, 60, 7], request.m_vDT.Concat(request.m_vDV));

        victim.OnCS_DEFEND_ACK(
            new CS_DEFEND_ACK
            {
                m_iDamage = 67,
                m_vDT = [1, 99, -3, 8],
                m_vDV = [60, 1, 1],
            },
            null,
            null,
            null
        );
        Assert.Equal(434, victim.a_iHP);

        foe.OnCC_UNIT_DATA(
            new CC_UNIT_DATA
            {
                m_lHostID = Stranger,
                m_fPosX = -4,
                m_fRotY = float.NaN,
                m_iHP = 1,
            },
            false
        );
        Bout.Strike(foe, victim);
        Assert.Equal((1, -4, 501), (game.Screen.Requests.Count, foe.Owner.Position.X, foe.a_iHP));
        Assert.True(float.IsFinite(foe.Owner.Euler.Y));

        game.Wait(KQ_UnitBase.m_fHostDELAY + 0.1f);
        Bout.Strike(foe, victim);
        Assert.Equal(2, game.Screen.Requests.Count);
    }

    [Fact]
    public void In_a_room_a_skill_starts_only_after_the_reply_and_a_lost_request_blocks_nothing()
    {
        var foe = game.Dummy(new Vector3(0, 0, 2));
        game.Screen.Shared = true;

        game.Press(Key.Digit1);
        Assert.Empty(game.Watch(game.Hero, 0.3f));
        game.Feed.KeyDown(Key.A);
        game.Wait(0.2f);
        game.Feed.KeyUp(Key.A);
        Assert.InRange(game.Hero.Owner.Position.X, -1, -0.8f);

        var echo = game.Hero.GetCC_UNIT_DATA();
        (echo.m_iSKILL, echo.m_lTargetID) = (100_011, foe.m_lUnitID);
        game.Hero.OnCC_UNIT_DATA(echo, false);
        Assert.Equal(["100011/0"], game.Watch(game.Hero, 2));
        Assert.Equal(foe.m_lUnitID, Assert.Single(game.Screen.Requests, request => request.m_iDamage > 0).m_lTargetID);
    }

    [Fact]
    public void Another_players_hero_follows_messages_and_dodges_even_if_released_in_the_same_frame()
    {
        var other = Arena.Field.AddHero(Brawl.CreateHeroRecord(KQ_ClassType.saber), new Vector3(5, 0, 0));
        other.ResetHostID(Stranger);
        other.a_vNetstick.ResetUseNET(true);
        (game.Screen.Shared, KQ_ResMGR.a_inst.a_bOFFLINE) = (true, false);
        game.Screen.RegCHAR(other, 0, true);
        game.WaitFor(other.CanControl);

        Tell(moving: true, dodge: false);
        game.Step(60);
        Assert.InRange(Vector3.Distance(other.Owner.Position, new Vector3(-8, 0, -4.5f)), 0, 0.01f);

        Tell(moving: false, dodge: true);
        Tell(moving: false, dodge: false);
        game.Step();
        Assert.Equal(KQ_AnimatableUnit.m_iAnimDodge, other.a_iActiveAnimState);

        // Sends a stick command whose direction is a quarter turn from the view of a camera that looks east.
        void Tell(bool moving, bool dodge) =>
            game.Screen.OnCC_JOYCMD(
                new CC_JOYCMD
                {
                    m_btUnitTYPE = (byte)KQ_UnitType.Char,
                    m_lUnitID = other.m_lUnitID,
                    m_fPosX = -8,
                    m_fCamDIR = 90,
                    m_iLocalDIR = 18,
                    m_iMoveDIR = moving ? 4 : -1,
                    m_vCMDs = dodge ? [false, false, false, false, false, false, true] : [],
                }
            );
    }

    private bool Shows(KQ_UnitBase unit, KQ_DamageType kind) =>
        game
            .Screen.m_vFXs!.FindAll<KQ_DamageCtrl>()
            .Exists(display => display.a_vHostUnit == unit && display.m_vDAMAGEs![(int)kind]!.a_bEnabled);

    private KQ_MonsterCtrl Unit(string stats, float north) =>
        game.Monster(
            TestTables.Make<KQ_UnitData>(
                $"strModel=Prefabs/Units/goblin btCanAttack=1 {(stats.Contains("iHP") ? "" : "iHP=500 ")}{stats}"
            ),
            new Vector3(0, 0, north)
        );

    private sealed class Thorned : KQ_UnitBase
    {
        public float Reflects { get; set; } = 25;

        public override float GetBuffOptionRate(KQ_BuffOptionType eOptionType, KQ_StatType eStatType) =>
            eOptionType == KQ_BuffOptionType.damage_reflect ? Reflects : 0;
    }
}
