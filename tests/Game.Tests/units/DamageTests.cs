namespace Orvane.Game.Tests;

/// <summary>What a hit takes, alone and in a room, with the spread of the dice taken out.</summary>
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
    public void AHitTakesItsPartsOnceInAWindow(string attacker, string target, int damage)
    {
        var (foe, victim) = (Unit(attacker, 3), Unit(target, 6));

        Assert.Equal(damage == 0 ? KQ_HitResult.Miss : KQ_HitResult.Hit, Bout.Strike(foe, victim));

        Assert.Equal(501 - damage, victim.a_iHP);
        Assert.Equal(KQ_HitResult.Pass, victim.OnHIT(foe.m_vWeapons![0]));
    }

    [Fact]
    public void ASkillThatWasHeldBackStrikesHarder()
    {
        KQ_FormulaData.GetFormulaData(KQ_StatType.CriticalHR)!.a_vParam!.AsSpan().Clear();
        var foe = game.Dummy(new Vector3(0, 0, 2));
        var skill = (KQ_CharSkillBase)game.Hero.a_vCharacterDB!.GetSKILL(KQ_SkillSLOT.skill_Stun)!;
        Array.Clear(game.Hero.a_vCharacterDB.a_vLinkedskillSLOTs);

        int fresh = Use();
        game.Pass(skill.a_fReuseTime + skill.GetOverforceChargingTime());

        Assert.Equal(1.5f, (float)Use() / fresh, 0.01f);

        int Use()
        {
            int before = foe.a_iHP;
            game.Press(Key.Digit3);
            game.Pass(2);
            return before - foe.a_iHP;
        }
    }

    [Fact]
    public void ATugOfWarIsPushedEitherWayDriftsBackAndEndsAtTheTopToo()
    {
        var (up, down) = (Unit("iAP=50", 3), Unit("iAP=20", 6));
        var rope = Unit("iHP=99 iRecoverHP=20 fRecoverDelay=2", 9);
        (rope.m_eTwoWayGaugeType, down.m_btTEAM) = (KQ_TwoWayGaugeType.Normal, 1);
        rope.ResetSTATs();

        Bout.Strike(up, rope);
        Bout.Strike(down, rope);
        Assert.Equal((130, 200), (rope.a_iHP, rope.a_iMaxHP));
        game.Pass(2.1f);
        Assert.Equal(110, rope.a_iHP);
        game.Pass(5);
        Assert.Equal(100, rope.a_iHP);

        Bout.Strike(up, rope);
        Bout.Strike(up, rope);
        game.Step();
        Assert.Equal((true, 200), (rope.IsDead(), rope.a_iHP));
    }

    [Fact]
    public void InARoomOnlyTheAttackersDriverAsksAndOnlyTheAnswerHurts()
    {
        var (foe, victim) = (Unit("iAP=100 btElementType=2 iElementAP=7", 3), Unit("iDP=40", 6));
        game.Screen.Shared = true;

        Bout.Strike(foe, victim);
        var request = Assert.Single(game.Screen.Requests);
        Assert.Equal((67, foe.m_lUnitID, victim.m_lUnitID, 501),
            (request.m_iDamage, request.m_lAttackHost, request.m_lTargetID, victim.a_iHP));
        Assert.Equal([1, 8, 60, 7], request.m_vDT.Concat(request.m_vDV));

        victim.OnCS_DEFEND_ACK(new CS_DEFEND_ACK { m_iDamage = 67, m_vDT = [1, 99, -3, 8], m_vDV = [60, 1, 1] }, null, null, null);
        Assert.Equal(434, victim.a_iHP);

        foe.OnCC_UNIT_DATA(new CC_UNIT_DATA { m_lHostID = Stranger, m_fPosX = -4, m_fRotY = float.NaN, m_iHP = 1 }, false);
        Bout.Strike(foe, victim);
        Assert.Equal((1, -4, 501), (game.Screen.Requests.Count, foe.Owner.Position.X, foe.a_iHP));
        Assert.True(float.IsFinite(foe.Owner.Euler.Y));

        game.Pass(KQ_UnitBase.m_fHostDELAY + 0.1f);
        Bout.Strike(foe, victim);
        Assert.Equal(2, game.Screen.Requests.Count);
    }

    [Fact]
    public void InARoomASkillPlaysOnlyWhenItComesBackAndOneThatNeverLeftLocksNothing()
    {
        var foe = game.Dummy(new Vector3(0, 0, 2));
        game.Screen.Shared = true;

        game.Press(Key.Digit1);
        Assert.Empty(game.Watch(game.Hero, 0.3f));
        game.Feed.KeyDown(Key.A);
        game.Pass(0.2f);
        game.Feed.KeyUp(Key.A);
        Assert.InRange(game.Hero.Owner.Position.X, -1, -0.8f);

        var echo = game.Hero.GetCC_UNIT_DATA();
        (echo.m_iSKILL, echo.m_lTargetID) = (100_011, foe.m_lUnitID);
        game.Hero.OnCC_UNIT_DATA(echo, false);
        Assert.Equal(["100011/0"], game.Watch(game.Hero, 2));
        Assert.Equal(foe.m_lUnitID, Assert.Single(game.Screen.Requests, request => request.m_iDamage > 0).m_lTargetID);
    }

    [Fact]
    public void AnotherPlayersHeroFollowsHisMessagesAndKeepsADodgeThatWasLetGoInTheSameFrame()
    {
        var other = Arena.Field.Enter(Brawl.Record(KQ_ClassType.saber), new Vector3(5, 0, 0));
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

        // A quarter turn from a camera that looks east.
        void Tell(bool moving, bool dodge) => game.Screen.OnCC_JOYCMD(new CC_JOYCMD
        {
            m_btUnitTYPE = (byte)KQ_UnitType.Char,
            m_lUnitID = other.m_lUnitID,
            m_fPosX = -8,
            m_fCamDIR = 90,
            m_iLocalDIR = 18,
            m_iMoveDIR = moving ? 4 : -1,
            m_vCMDs = dodge ? [false, false, false, false, false, false, true] : [],
        });
    }

    private KQ_MonsterCtrl Unit(string stats, float north) => game.Monster(
        TestTables.Make<KQ_UnitData>($"strModel=Prefabs/Units/goblin btCanAttack=1 {(stats.Contains("iHP") ? "" : "iHP=500 ")}{stats}"),
        new Vector3(0, 0, north));
}
