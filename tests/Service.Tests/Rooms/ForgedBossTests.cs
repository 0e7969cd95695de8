using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Tests what a client that sends false monster data can take from other players, or earn.</summary>
public sealed class ForgedBossTests() : RunningService(new ServiceSetup { Timetable = true })
{
    private const int Trial = StageIds.Trial,
        Battlefield = StageIds.Battlefield,
        BossRow = 301;
    private const long Boss = 10301,
        MadeUp = 20301;
    private const int Blow = 60_000;

    [Theory]
    [InlineData("nothing")]
    [InlineData("makes up another boss")]
    [InlineData("removes the boss")]
    [InlineData("says that it is dead")]
    [InlineData("puts it out of reach")]
    public void A_client_that_sends_false_boss_data_takes_no_drops_from_the_others(string lie)
    {
        AdvanceTo(12, 0);
        var (bo, liar) = (Enter("Bo", Trial), Enter("Liar", Trial));
        Service.Advance(TimeSpan.FromSeconds(70));
        bo.Broadcast(new CC_JOYCMD { m_lUnitID = bo.Login.lUserID });
        Tell(liar, Boss, life: 1);
        Strike(liar, Boss, 1);
        Strike(bo, Boss, Blow, times: 4);
        Service.Advance(TimeSpan.FromSeconds(5));
        if (lie == "makes up another boss")
        {
            Tell(liar, MadeUp, life: 1);
            Strike(liar, MadeUp, 1);
        }
        else if (lie != "nothing")
        {
            Tell(
                liar,
                Boss,
                lie == "says that it is dead" ? 0 : 9,
                lie == "puts it out of reach" ? 500 : 0,
                lie == "removes the boss"
            );
        }

        Strike(bo, Boss, Blow, times: 4);
        Assert.Equal((3, 0), (Drops(bo), Drops(liar)));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(int.MaxValue)]
    public void False_boss_health_from_the_first_player_does_not_weaken_the_boss_for_later_ones(int told)
    {
        AdvanceTo(12, 0);
        var liar = Enter("Liar", Trial);
        Service.Advance(TimeSpan.FromSeconds(70));
        Tell(liar, Boss, told);
        Strike(liar, Boss, 1);

        var bo = Enter("Bo", Trial);
        Strike(bo, Boss, Blow, times: 8);
        Assert.Equal((3, 0), (Drops(bo), Drops(liar)));
    }

    [Fact]
    public void A_forged_boss_does_not_decide_a_battlefield()
    {
        AdvanceTo(11, 10);
        var (bo, liar) = (Enter("Bo", Battlefield), Enter("Liar", Battlefield));
        Tell(bo, Boss, life: 1000);
        Tell(liar, MadeUp, life: 1);
        Strike(liar, MadeUp, liar.Login.btTeam == 0 ? -1 : 1);
        Strike(bo, Boss, bo.Login.btTeam == 0 ? -Blow : Blow, times: 20);
        Assert.Equal((true, 0), (Drops(bo) > 0, Drops(liar)));
    }

    private static void Tell(BareSession driver, long id, int life, float x = 0, bool removes = false)
    {
        var state = new CC_UNIT_DATA
        {
            m_iHP = life,
            m_lHostID = driver.Login.lUserID,
            m_fPosX = x,
        };
        driver.Act(KQ_NetOBJType.Unit, id, new CC_UNIT(state) { m_iSpawnID = BossRow, m_bDeleted = removes });
        driver.Drain();
    }

    private static void Strike(BareSession by, long target, int damage, int times = 1)
    {
        var blow = new CS_DEFEND_REQ
        {
            m_btAttackTYPE = (byte)KQ_UnitType.Char,
            m_lAttackHost = by.Login.lUserID,
            m_lTargetID = target,
            m_iDamage = damage,
        };
        for (int time = 0; time < times; time++)
            blow.Send(by);
        by.Drain();
    }

    private static int Drops(BareSession player)
    {
        player.Drain();
        new CS_MONITEMDROP_REQ { iSpawnID = BossRow, lstUserID = [player.Login.lUserID] }.Send(player);
        return player.Next<CS_MONITEMDROP_ACK>().lstGain.Count;
    }

    private BareSession Enter(string name, int map)
    {
        var room = LogInWithHero(name, level: 60).Enter(login => login.nMapID = map);
        new CS_OBJACT_LIST_REQ().Send(room);
        room.Drain();
        return room;
    }
}
