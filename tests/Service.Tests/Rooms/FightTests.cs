using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class FightTests : RunningService
{
    private const int Trial = StageIds.Trial;
    private const int BossRow = 301;
    private const long Boss = 10301;
    private const byte Character = 2;

    private readonly BarePlayer adaPlayer;
    private readonly BareSession ada;
    private readonly BareSession bo;

    public FightTests()
    {
        Service.FaultInjection.TrustsReportedHealth = true;
        (ada, bo) = (Enter(adaPlayer = LogInWithHero("Ada", level: 60)), Enter(LogInWithHero("Bo", level: 60)));
    }

    [Fact]
    public void Late_records_do_not_revive_a_monster_but_a_new_spawn_does()
    {
        Tell(ada, 1000, announces: true);
        ada.Drain();
        Hit(bo, 1000);
        ada.Next<CS_DEFEND_ACK>();

        Tell(ada, 400);
        Tell(ada, 1000, announces: true);
        Hit(ada, 400);
        Assert.Empty(ada.Drain());
        var late = Enter(LogIn("Cy"));
        new CS_OBJACT_LIST_REQ().Send(late);
        Assert.Equal([CS_PROTOCOL.CS_OBJACT_LIST_ACK, CS_PROTOCOL.CS_BROADCASTING], late.Drain());

        Service.Advance(TimeSpan.FromSeconds(3));
        Tell(ada, 400);
        Tell(ada, 1000, announces: true);
        Tell(ada, 0, removes: true);
        Tell(ada, 7);
        Assert.Equal(
            [1000, 1000],
            late.NextActions().Concat(late.NextActions()).Select(one => ((CC_UNIT)one.Record).m_vDATA.m_iHP)
        );
    }

    [Fact]
    public void A_boss_pays_once_and_only_players_whose_hits_the_room_has_counted()
    {
        Tell(ada, 100_000, announces: true);
        Hit(ada, 99_990);
        Assert.Empty(Claim(ada));

        Hit(bo, 50_000);
        bo.Broadcast(new CC_SUBJUGATE_INFO { m_lstUserID = [bo.Login.lUserID], m_iDamage = [100_000] });

        Assert.Empty(Claim(bo));
        var drops = Claim(ada);
        Assert.Equal([30, 15, 10], drops.Take(3));
        Assert.Equal(drops, Claim(ada));
        new CS_TAKEITEM_REQ { btStageType = (byte)KQ_StageType.subjugate }.Send(ada);
        ada.Next<CS_TAKEITEM_ACK>();
        Assert.Equal(30, AmountOf(adaPlayer.Account, KQ_ResourceType.ancient_token));
        var back = Enter(adaPlayer, returns: true);
        Assert.Equal(drops, Claim(back));

        // A player who is alone and disconnected for so long that the room closes can still continue the same stage.
        Service.RoomServer.Disconnect();
        Array.ForEach([back, bo], session => session.AwaitClose());
        Service.Advance(TimeSpan.FromSeconds(60));
        Assert.Equal(drops, Claim(Enter(adaPlayer, returns: true)));
        Assert.Empty(Claim(Enter(adaPlayer)));
    }

    [Fact]
    public void The_room_charges_potions_to_the_account_and_corrects_the_data_of_a_new_hero()
    {
        long id = ada.Login.lUserID;
        InService(() => new Ledger(Service, id, "").Pay(KQ_ResourceType.hp_potion, 5));
        long held = InService(Potions);
        new CS_DEFENDLIST_REQ([
            Own(1, 0, 500),
            Own(0, 0, 300),
            Own(3, held + 1, 90),
            Own(3, 0, 90),
            Own(3, -4, 90),
            Own(3, 2, 50),
        ]).Send(ada);
        ada.Broadcast(
            new CC_ENTER(new() { m_iHP = 500, m_lHostID = bo.Login.lUserID }) { m_lUnitID = id, m_bBot = true }
        );
        ada.Broadcast(new CC_CHAR_UNIT(new() { m_lHostID = bo.Login.lUserID }, id, false));

        Assert.Equal([500, 300, 50], bo.Next<CS_DEFENDLIST_ACK>().lstDefend.Select(answer => answer.m_iDamage));
        var bundle = bo.NextBroadcast<CC_ENTER>();
        Assert.Equal(250, bundle.m_vDATA.m_iHP);
        Assert.Equal(id, bundle.m_vDATA.m_lHostID);
        Assert.False(bundle.m_bBot);
        Assert.Equal(1, (int)bundle.m_btTEAM);
        Assert.Equal((id, held - 2), (bo.NextBroadcast<CC_CHAR_UNIT>().m_vDATA.m_lHostID, InService(Potions)));

        long Potions() => new Ledger(Service, id, "").AmountOf(KQ_ResourceType.hp_potion);

        CS_DEFEND_REQ Own(byte action, long value, int life) =>
            new()
            {
                m_btAction = action,
                m_lAttackHost = value,
                m_btTargetTYPE = Character,
                m_lTargetID = id,
                m_iDamage = life,
            };
    }

    [Fact]
    public void An_action_that_two_clients_start_at_once_runs_once()
    {
        foreach (var (session, sequence) in new[] { (ada, 1), (bo, 1), (bo, 2) })
        {
            var action = new CS_OBJACTION(new CC_ACTION { m_iSEED = 10 * sequence + (session == bo ? 1 : 0) });
            action.SetObj((byte)KQ_NetOBJType.Action, 5, sequence);
            action.Send(session);
            if (session == ada)
                ada.Drain();
        }

        Assert.Equal(
            [10, 21],
            bo.NextActions().Concat(bo.NextActions()).Select(one => ((CC_ACTION)one.Record).m_iSEED)
        );
    }

    private static BareSession Enter(BarePlayer player, bool returns = false) =>
        player.Enter(login => (login.nMapID, login.bGameStarted) = (Trial, returns));

    private static void Tell(BareSession driver, int life, bool announces = false, bool removes = false) =>
        driver.Act(
            KQ_NetOBJType.Unit,
            Boss,
            new CC_UNIT(
                new()
                {
                    m_iHP = life,
                    m_lHostID = driver.Login.lUserID,
                    m_fOverforceRate = announces ? 0 : 1,
                }
            )
            {
                m_iSpawnID = BossRow,
                m_bDeleted = removes,
            }
        );

    private static void Hit(BareSession attacker, int damage) =>
        new CS_DEFEND_REQ
        {
            m_btAttackTYPE = Character,
            m_lAttackHost = attacker.Login.lUserID,
            m_lTargetID = Boss,
            m_iDamage = damage,
        }.Send(attacker);

    private static List<int> Claim(BareSession player)
    {
        player.Drain();
        new CS_MONITEMDROP_REQ { iSpawnID = BossRow, lstUserID = [player.Login.lUserID] }.Send(player);
        return player.Next<CS_MONITEMDROP_ACK>().lstGain;
    }
}
