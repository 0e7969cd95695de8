using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// After a free fight, players can claim buff tickets and melee points for their score. The tickets can be bet on a
/// buff in the next fight.
/// </summary>
public partial class FreeFightTests
{
    private enum BetResult
    {
        Accepted = 0,
        NoTicket = 1,
        AlreadyBet = 2,
        NotNow = 3,
    }

    [Fact]
    public void The_reward_can_be_claimed_only_after_the_end_and_only_once()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        EarnLowestReward(ada);

        // Each of these three lines claims the reward, and checks what Ada has then. The fight is still going on.
        AssertRewards(ada.Player, tickets: 0, meleePoints: 0);

        // The fight is over. The second claim brings nothing more.
        AdvanceToMinute(FightEnds);
        AssertRewards(ada.Player, tickets: 1, meleePoints: 400);
        AssertRewards(ada.Player, tickets: 1, meleePoints: 400);

        // The players have a minute to leave.
        AdvanceToMinute(41);
        ada.Room.AwaitClose();
    }

    [Fact]
    public void More_points_bring_a_higher_reward()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");

        // Twelve kills bring enough points for more than the lowest reward, which is one ticket and 400 melee points.
        KillBot(ada, times: 12);

        AdvanceToMinute(FightEnds);

        AssertRewards(ada.Player, tickets: 2, meleePoints: 600);
    }

    [Fact]
    public void A_player_who_disconnects_before_the_end_is_paid_but_one_who_leaves_is_not()
    {
        AdvanceToMinute(FightBegins);
        var disconnected = Join("Ada");
        var leaver = Join("Bo");
        EarnLowestReward(disconnected);
        EarnLowestReward(leaver);

        disconnected.Room.Dispose();
        leaver.Room.Leave();
        AdvanceToMinute(FightEnds);

        // The fight is over. The lowest reward is one ticket and 400 melee points.
        AssertRewards(disconnected.Player, tickets: 1, meleePoints: 400);
        AssertRewards(leaver.Player, tickets: 0, meleePoints: 0);
    }

    [Fact]
    public void A_disconnected_player_who_enters_another_room_is_paid_for_the_fight_there()
    {
        AdvanceToMinute(FightBegins);
        Join("Bo");
        var inSecondChannel = Join(LogInWithHero("Ada", level: 30), channel: 2);

        // Ada loses the connection, and then enters the first channel, where Bo is.
        inSecondChannel.Room.Dispose();

        var inFirstChannel = Join(inSecondChannel.Player);
        EarnLowestReward(inFirstChannel);
        AdvanceToMinute(FightEnds);

        AssertRewards(inFirstChannel.Player, tickets: 1, meleePoints: 400);
    }

    [Fact]
    public void An_unclaimed_reward_and_its_points_survive_a_restart()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        EarnLowestReward(ada);
        AdvanceToMinute(FightEnds);

        // The first claim pays the reward, and the second one adds nothing.
        Service.Restart();
        AssertRewards(ada.Player, tickets: 1, meleePoints: 400);
        Service.Restart();
        AssertRewards(ada.Player, tickets: 1, meleePoints: 400);
    }

    [Fact]
    public void A_reward_that_is_not_claimed_before_the_next_fight_comes_once_by_mail()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        EarnLowestReward(ada);

        // A fight begins in each hour, so several have begun by then. Only one mail must come.
        Service.Advance(TimeSpan.FromHours(5));
        Service.Advance(TimeSpan.FromHours(1));
        ada.Room.AwaitClose();

        // The ticket comes by mail, but the melee points are paid directly.
        var mails = InService(() => Mailbox.GetMails(Service, ada.Player.Account));
        var mail = Assert.Single(mails, mail => mail.Heading == "text_key_mail_melee_reward");
        Assert.Equal(free_fight_buff_ticket, mail.Resource);
        Assert.Equal(1, mail.Count);
        AssertRewards(ada.Player, tickets: 0, meleePoints: 400);
    }

    /// <summary>
    /// From time to time, the room announces a buff. Each bet costs a ticket, and one of the bettors gets it.
    /// </summary>
    [Fact]
    public void Players_can_bet_one_ticket_on_an_announced_buff()
    {
        AdvanceToMinute(31);
        var withoutTicket = Join("Ada");
        var bettor = Join("Bo");
        SetAmount(bettor.Player, free_fight_buff_ticket, 2);
        Assert.Equal(BetResult.NotNow, Bet(bettor));

        // Now a buff is announced.
        Service.Advance(TimeSpan.FromSeconds(15));
        Assert.Equal(BetResult.NoTicket, Bet(withoutTicket));
        Assert.Equal(BetResult.Accepted, Bet(bettor));
        Assert.Equal(BetResult.AlreadyBet, Bet(bettor));
        Assert.Equal(1, AmountOf(bettor.Player.Account, free_fight_buff_ticket));

        // The others see that somebody has bet.
        Assert.Equal([CS_PROTOCOL.CS_MELEEBETTING_ACK], withoutTicket.Room.Drain());

        Service.Advance(TimeSpan.FromSeconds(15));

        // Nobody else has bet, so Bo gets the buff. Everybody is told.
        Assert.Equal(bettor.Player.Account, withoutTicket.Room.Next<CS_MELEEBUFF_ACK>().lAccountNo);
        Assert.Equal(BetResult.NotNow, Bet(bettor));

        static BetResult Bet(Fighter player)
        {
            player.Room.Drain();
            new CS_MELEEBETTING_REQ().Send(player.Room);
            return (BetResult)player.Room.Next<CS_MELEEBETTING_ACK>().nResult;
        }
    }

    /// <summary>One kill with the strongest skill brings enough points for the lowest reward.</summary>
    private static void EarnLowestReward(Fighter fighter) =>
        Assert.True(HitBot(fighter, MaxAttackRate, damage: HeroHealth));

    /// <summary>
    /// Claims the highest reward, and checks what the player has then. The service pays only what the player has
    /// earned.
    /// </summary>
    private void AssertRewards(BarePlayer player, int tickets, int meleePoints)
    {
        var reply = player.Call(KQ_API.kq_melee_reward, 1, player.Account, player.Hero, 30, 6, 0, 9000);
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(reply));

        Assert.Equal(tickets, AmountOf(player.Account, free_fight_buff_ticket));
        Assert.Equal(
            meleePoints,
            InService(() => MercenaryRecord.Load(Hero.FindById(Service, player.Hero)!).MeleePoints)
        );
    }
}
