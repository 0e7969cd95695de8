using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

public class FreeFightTests() : RunningService(new ServiceSetup { Timetable = true })
{
    private const int Field = StageIds.Melee,
        FreeFight = StageIds.FreeFight,
        Life = 1000;
    private const byte Character = 2;

    [Theory]
    [InlineData(26, Field, true)]
    [InlineData(27, Field, false)]
    [InlineData(39, Field, false)]
    [InlineData(26, FreeFight, false)]
    [InlineData(27, FreeFight, true)]
    [InlineData(39, FreeFight, true)]
    [InlineData(39, FreeFight + 100, false)]
    [InlineData(40, FreeFight, false)]
    public void Melee_fields_and_free_fights_open_at_their_own_times_and_for_their_own_levels(
        int minute,
        int stage,
        bool isOpen
    )
    {
        var ada = LogInWithHero("Ada", level: 30);
        GoTo(minute);
        Assert.Equal(isOpen ? 0 : 1, ada.Enter(login => login.nMapID = stage).Login.nResult);
    }

    [Fact]
    public void Hits_by_or_on_spectators_and_unknown_roles_are_ignored()
    {
        var (ada, bo) = (Join("Ada", Field).Room, Join("Bo", Field).Room);
        Assert.NotEqual(ada.Login.btTeam, bo.Login.btTeam);
        ada.Broadcast(new CC_ENTER(new CC_UNIT_DATA()) { m_lUnitID = IdOf(ada) });
        bo.NextBroadcast<CC_ENTER>();
        Assert.Equal((false, false), (Lands(ada, IdOf(ada), IdOf(bo)), Lands(bo, IdOf(bo), IdOf(ada))));

        bo.Broadcast(new CC_ENTER(new CC_UNIT_DATA()) { m_lUnitID = IdOf(bo) });
        Assert.True(Lands(bo, IdOf(bo), IdOf(ada)));
        bo.Broadcast(new CC_MELEE_WATCH { m_lUnitID = IdOf(bo), m_btMeleeBattleType = 9 });
        Assert.Empty(bo.Drain());
        bo.Broadcast(
            new CC_MELEE_WATCH
            {
                m_lUnitID = IdOf(bo),
                m_btMeleeBattleType = 2,
                m_bRemove = true,
            }
        );
        Assert.False(Lands(bo, IdOf(bo), IdOf(ada)));
    }

    [Fact]
    public void Bots_obey_only_their_host_leave_for_a_fourth_player_and_eight_players_fill_the_room()
    {
        GoTo(30);
        List<Fighter> players = [Join("Ada"), Join("Bo"), Join("Cy")];
        Assert.Equal(6, players.SelectMany(one => new[] { one.Room.Login.btTeam, one.Bot!.btTeam }).Distinct().Count());
        var (ada, foreign) = (players[0].Room, players[1].Bot!.lUnitID);
        Assert.True(Lands(ada, players[0].Bot!.lUnitID, foreign));
        Assert.False(Lands(ada, foreign, IdOf(players[2].Room)));
        ada.Broadcast(new CC_FREE_FIGHT_DATA { m_lUnitID = foreign });
        Assert.Empty(ada.Drain());

        players.Add(Join("Di", withBot: false));
        Assert.Equal(3, ada.Drain().Count(id => id == CS_PROTOCOL.CS_LEAVE_ACK));
        new CS_LEAVE_REQ().Send(players[3].Room);
        ada.Next<CS_LEAVE_ACK>();
        Assert.InRange(ada.Next<CS_BOTADD_ACK>().lUnitID, 900_004, 999_999);

        players.RemoveAt(3);
        players.AddRange(Enumerable.Range(0, 6).Select(i => Join($"Late{i}", withBot: false)));
        Assert.Equal([0, 1, 2, 3, 4, 5, 6, 7], players.Take(8).Select(one => (int)one.Room.Login.btTeam).Order());
        Assert.NotEqual(ada.Login.nGroupID, players[8].Room.Login.nGroupID);
    }

    [Fact]
    public void Free_fight_points_are_counted_by_the_room_and_paid_once()
    {
        GoTo(30);
        var ada = Join("Ada");
        var (id, bot) = (IdOf(ada.Room), ada.Bot!.lUnitID);
        Assert.False(
            Lands(ada.Room, id, id) || Lands(ada.Room, id, bot, rate: 1e6f) || Lands(ada.Room, id, bot, rate: float.NaN)
        );
        for (int kill = 0; kill < 12; kill++)
        {
            Lands(ada.Room, id, bot, Life);
            Tell(ada.Room, KQ_DefendAction.Revival, bot);
        }

        // A client that does not report its free revival loses the streak anyway.
        Lands(ada.Room, bot, id, Life);
        Tell(ada.Room, KQ_DefendAction.Revival, id);
        ada.Room.Broadcast(new CC_FREE_FIGHT_DATA { m_lUnitID = id, m_fFreeFightPoint = float.PositiveInfinity });
        Assert.DoesNotContain(CS_PROTOCOL.CS_BROADCASTING, ada.Room.Drain());
        ada.Room.Broadcast(
            new CC_FREE_FIGHT_DATA
            {
                m_lUnitID = id,
                m_fFreeFightPoint = 9000,
                m_iContinuityKILL = 12,
            }
        );
        var heard = ada.Room.NextBroadcast<CC_FREE_FIGHT_DATA>();
        Assert.Equal(
            (12 * 150 + 5 * 78 + 3, 0, 12),
            ((int)heard.m_fFreeFightPoint, heard.m_iContinuityKILL, heard.m_iBestContinuityKILL)
        );

        Assert.Equal((0, 0), Claim(ada));
        GoTo(40);
        Assert.Equal((2, 600), Claim(ada));
        Assert.Equal((2, 600), Claim(ada));
        GoTo(41);
        ada.Room.AwaitClose();
    }

    [Fact]
    public void A_player_who_disconnects_before_the_round_ends_is_paid_but_one_who_left_is_not()
    {
        GoTo(30);
        var (ada, bo) = (Join("Ada"), Join("Bo"));
        foreach (var one in new[] { ada, bo })
            Lands(one.Room, IdOf(one.Room), one.Bot!.lUnitID, Life, rate: 30);
        ada.Room.Dispose();
        new CS_LEAVE_REQ().Send(bo.Room);
        bo.Room.AwaitClose();
        GoTo(40);
        Assert.Equal([(1, 400), (0, 0)], [Claim(ada), Claim(bo)]);
    }

    [Fact]
    public void A_disconnected_player_who_enters_another_room_is_paid_for_the_fight_there()
    {
        GoTo(30);
        Join("Bo");
        var ada = Join("Ada", channel: 2);
        ada.Room.Dispose();
        ada = Enter(ada.Player, ada.Hero);
        Lands(ada.Room, IdOf(ada.Room), ada.Bot!.lUnitID, Life, rate: 30);
        GoTo(40);
        Assert.Equal((1, 400), Claim(ada));
    }

    [Fact]
    public void An_unclaimed_free_fight_grade_and_its_points_survive_a_restart()
    {
        GoTo(30);
        var ada = Join("Ada");
        Lands(ada.Room, IdOf(ada.Room), ada.Bot!.lUnitID, Life, rate: 30);
        GoTo(40);
        for (int restart = 0; restart < 2; restart++)
        {
            Service.Restart();
            Assert.Equal((1, 400), Claim(ada));
        }
    }

    [Fact]
    public void A_clock_jump_over_several_rounds_mails_the_unclaimed_reward_once()
    {
        GoTo(30);
        var ada = Join("Ada");
        Lands(ada.Room, IdOf(ada.Room), ada.Bot!.lUnitID, Life, rate: 30);
        Service.Advance(TimeSpan.FromHours(5));
        Service.Advance(TimeSpan.FromHours(1));
        ada.Room.AwaitClose();

        Assert.Equal((0, 400), Claim(ada));
        var mail = Assert.Single(InService(() => Mailbox.GetMails(Service, ada.Player.Account)), one =>
            one.Heading == "text_key_mail_melee_reward"
        );
        Assert.Equal((free_fight_buff_ticket, 1), (mail.Resource, mail.Count));
    }

    [Fact]
    public void A_bet_costs_one_ticket_during_an_announcement_and_the_buff_goes_to_a_bettor()
    {
        GoTo(31);
        var (ada, bo) = (Join("Ada"), Join("Bo"));
        InService(() => new Ledger(Service, bo.Player.Account, "").Pay(free_fight_buff_ticket, 2));
        Assert.Equal((3, 2), Bet(bo));

        Service.Advance(TimeSpan.FromSeconds(15));
        Assert.Equal([(1, 0), (0, 1), (2, 1)], [Bet(ada), Bet(bo), Bet(bo)]);
        Assert.Equal([CS_PROTOCOL.CS_MELEEBETTING_ACK], ada.Room.Drain());
        Service.Advance(TimeSpan.FromSeconds(15));
        Assert.Equal(bo.Player.Account, ada.Room.Next<CS_MELEEBUFF_ACK>().lAccountNo);
        Assert.Equal((3, 1), Bet(bo));

        static (int Result, int Tickets) Bet(Fighter bettor)
        {
            bettor.Room.Drain();
            new CS_MELEEBETTING_REQ().Send(bettor.Room);
            var answer = bettor.Room.Next<CS_MELEEBETTING_ACK>();
            return (answer.nResult, answer.iTicketCount);
        }
    }

    private static long IdOf(BareSession session) => session.Login.lUserID;

    private static void Tell(BareSession host, byte action, long id) =>
        new CS_DEFEND_REQ
        {
            m_btAction = action,
            m_btTargetTYPE = Character,
            m_lTargetID = id,
            m_iDamage = Life,
        }.Send(host);

    private static bool Lands(BareSession sender, long attacker, long target, int damage = 1, float rate = 1)
    {
        sender.Drain();
        new CS_DEFEND_REQ
        {
            m_btAttackTYPE = Character,
            m_lAttackHost = attacker,
            m_btTargetTYPE = Character,
            m_lTargetID = target,
            m_iDamage = damage,
            m_fFreeFightAttackRate = rate,
        }.Send(sender);
        return sender.Drain().Contains(CS_PROTOCOL.CS_DEFEND_ACK);
    }

    private void GoTo(int minute) => Service.Advance(TimeSpan.FromMinutes(minute - Service.Now.Minute));

    private Fighter Join(string name, int stage = FreeFight, bool withBot = true, int channel = 0)
    {
        var player = LogInWithHero(name, level: 30);
        long hero = player.Hero;
        return Enter(player, hero, stage, withBot, channel);
    }

    private static Fighter Enter(
        BarePlayer player,
        long hero,
        int stage = FreeFight,
        bool withBot = true,
        int channel = 0
    )
    {
        var room = player.Enter(login => (login.nMapID, login.nGroupID) = (stage, channel));
        var bot = withBot && stage == FreeFight ? room.Next<CS_BOTADD_ACK>() : null;
        new CS_OBJACT_LIST_REQ().Send(room);
        Tell(room, KQ_DefendAction.SetHP, IdOf(room));
        if (bot != null)
            Tell(room, KQ_DefendAction.SetHP, bot.lUnitID);
        room.Drain();
        return new(player, hero, room, bot);
    }

    /// <summary>Claims the highest grade, and returns what the player has afterwards.</summary>
    private (long Tickets, int MeleePoints) Claim(Fighter one)
    {
        var reply = one.Player.Call(KQ_API.kq_melee_reward, 1, one.Player.Account, one.Hero, 30, 6, 0, 9000);
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(reply));
        return InService(() =>
            (
                new Ledger(Service, one.Player.Account, "").AmountOf(free_fight_buff_ticket),
                MercenaryRecord.Load(Hero.FindById(Service, one.Hero)!).MeleePoints
            )
        );
    }

    private sealed record Fighter(BarePlayer Player, long Hero, BareSession Room, CS_BOTADD_ACK? Bot);
}
