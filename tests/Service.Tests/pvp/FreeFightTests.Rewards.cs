using Orvane.Game;
using Orvane.Peer;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Service.Tests;

/// <summary>
/// After a free fight, players can claim buff tickets and melee points for their score. In the next fight, a buff is
/// announced from time to time. Players can bet a ticket on it, and 15 seconds later one of them gets it.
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

        // The fight is still going on, so there is nothing to claim.
        ClaimReward(ada);
        AssertOwns(ada, tickets: 0, meleePoints: 0);

        AdvanceToMinute(FightEnds);
        ClaimReward(ada);
        AssertOwnsLowestReward(ada);

        // The second claim brings nothing more.
        ClaimReward(ada);
        AssertOwnsLowestReward(ada);
    }

    [Fact]
    public void Players_who_stay_after_the_end_are_disconnected_within_a_minute()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");

        // At first, players have some time to leave by themselves.
        AdvanceToMinute(FightEnds);
        AdvanceToMinute(FightEnds + 1);

        ada.Room.WaitUntilClosed();
    }

    [Fact]
    public void Players_are_disconnected_after_a_fight_even_if_the_clock_jumps_past_its_end()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");

        // The clock jumps, as if the computer had slept for five hours. The fight has ended long ago.
        Service.AdvanceClock(TimeSpan.FromHours(5));

        // Players still have some time to leave by themselves.
        Service.AdvanceClock(TimeSpan.FromMinutes(1));

        ada.Room.WaitUntilClosed();
    }

    [Fact]
    public void More_points_bring_a_higher_reward()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");

        // Twelve kills bring enough points for the second lowest reward, which is two tickets and 600 melee points.
        KillBot(ada, times: 12);

        AdvanceToMinute(FightEnds);
        ClaimReward(ada);

        AssertOwns(ada, tickets: 2, meleePoints: 600);
    }

    [Fact]
    public void A_player_who_disconnects_before_the_end_is_paid_but_one_who_leaves_is_not()
    {
        AdvanceToMinute(FightBegins);
        var disconnected = Join("Ada");
        var leaver = Join("Bo");
        EarnLowestReward(disconnected);
        EarnLowestReward(leaver);

        Disconnect(disconnected.Room);
        leaver.Room.Leave();
        AdvanceToMinute(FightEnds);
        ClaimReward(disconnected);
        ClaimReward(leaver);

        AssertOwnsLowestReward(disconnected);
        AssertOwns(leaver, tickets: 0, meleePoints: 0);
    }

    /// <summary>A free fight takes place in several channels at once. Each of them is a room of its own.</summary>
    [Fact]
    public void A_disconnected_player_who_enters_another_room_is_paid_for_the_fight_there()
    {
        AdvanceToMinute(FightBegins);
        var bo = Join("Bo");
        var adaInSecondRoom = Join(LogInWithHero("Ada", level: 30), channel: 2);

        // Ada loses the connection before she has any points. The room keeps her place and her score of 0 for a while,
        // but she enters the room in which Bo is.
        Disconnect(adaInSecondRoom.Room);
        var adaInFirstRoom = Join(adaInSecondRoom.Player, channel: 1);
        Assert.Equal(bo.Room.LoginReply.nGroupID, adaInFirstRoom.Room.LoginReply.nGroupID);

        EarnLowestReward(adaInFirstRoom);
        AdvanceToMinute(FightEnds);
        ClaimReward(adaInFirstRoom);

        // Only the score in Bo's room counts.
        AssertOwnsLowestReward(adaInFirstRoom);
    }

    [Fact]
    public void After_a_restart_of_the_service_the_reward_can_still_be_claimed_but_only_once()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        EarnLowestReward(ada);
        AdvanceToMinute(FightEnds);

        Service.Restart();
        ClaimReward(ada);
        AssertOwnsLowestReward(ada);

        // After another restart, the second claim brings nothing more.
        Service.Restart();
        ClaimReward(ada);
        AssertOwnsLowestReward(ada);
    }

    [Fact]
    public void A_reward_that_is_not_claimed_before_the_next_fight_comes_by_mail()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        EarnLowestReward(ada);

        // Ada claims nothing. Several other fights take place, but the reward must come only once.
        Service.AdvanceClock(TimeSpan.FromHours(5));
        Service.AdvanceClock(TimeSpan.FromHours(1));

        // The lowest reward is one ticket and 400 melee points. The ticket has come in a single mail.
        var mails = InService(() => Mailbox.GetMails(Service, ada.Player.Account));
        var mail = Assert.Single(mails, mail => mail.Heading == "text_key_mail_melee_reward");
        Assert.Equal(free_fight_buff_ticket, mail.Resource);
        Assert.Equal(1, mail.Count);

        // Mail cannot contain melee points, so these were paid directly. There is nothing left to claim.
        ClaimReward(ada);
        AssertOwns(ada, tickets: 0, meleePoints: 400);
    }

    [Fact]
    public void Players_can_bet_only_while_a_buff_is_announced()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        SetAmount(ada.Player, free_fight_buff_ticket, 2);
        Assert.Equal(BetResult.NotNow, Bet(ada));

        AdvanceToAnnouncedBuff();
        Assert.Equal(BetResult.Accepted, Bet(ada));

        Service.AdvanceClock(TimeSpan.FromSeconds(15));
        Assert.Equal(BetResult.NotNow, Bet(ada));
    }

    [Fact]
    public void Each_player_can_bet_one_ticket_on_a_buff()
    {
        AdvanceToMinute(FightBegins);
        var withoutTicket = Join("Ada");
        var withTwoTickets = Join("Bo");
        SetAmount(withTwoTickets.Player, free_fight_buff_ticket, 2);
        AdvanceToAnnouncedBuff();

        Assert.Equal(BetResult.NoTicket, Bet(withoutTicket));
        Assert.Equal(BetResult.Accepted, Bet(withTwoTickets));
        Assert.Equal(BetResult.AlreadyBet, Bet(withTwoTickets));

        Assert.Equal(1, AmountOf(withTwoTickets.Player.Account, free_fight_buff_ticket));
    }

    [Fact]
    public void A_player_who_has_bet_on_a_buff_can_bet_again_on_the_next_one()
    {
        AdvanceToMinute(FightBegins);
        var ada = Join("Ada");
        SetAmount(ada.Player, free_fight_buff_ticket, 2);
        AdvanceToAnnouncedBuff();
        Assert.Equal(BetResult.Accepted, Bet(ada));

        // The next buff is announced 90 seconds later.
        Service.AdvanceClock(TimeSpan.FromSeconds(90));
        Assert.Equal(BetResult.Accepted, Bet(ada));
    }

    [Fact]
    public void Everybody_is_told_who_has_bet_on_a_buff_and_who_gets_it()
    {
        AdvanceToMinute(FightBegins);
        var observer = Join("Ada");
        var bettor = Join("Bo");
        SetAmount(bettor.Player, free_fight_buff_ticket, 2);
        AdvanceToAnnouncedBuff();

        // Ignore the messages that have come before the bets.
        observer.Room.ReadWaitingMessages();

        // The second bet is refused, so the others are not told about it.
        Bet(bettor);
        Bet(bettor);
        Assert.Equal([CS_PROTOCOL.CS_MELEEBETTING_ACK], observer.Room.ReadWaitingMessages());

        // Nobody else has bet, so Bo gets the buff.
        Service.AdvanceClock(TimeSpan.FromSeconds(15));
        Assert.Equal(bettor.Player.Account, observer.Room.Receive<CS_MELEEBUFF_ACK>().lAccountNo);
    }

    /// <summary>One kill with the strongest skill brings enough points for the lowest reward.</summary>
    private static void EarnLowestReward(Fighter fighter) =>
        Assert.True(HitBot(fighter, MaxAttackRate, damage: HeroHealth));

    /// <summary>Claims the highest reward. The service pays only what the player has earned.</summary>
    private static void ClaimReward(Fighter fighter)
    {
        var player = fighter.Player;

        // Any other call will do. Without it, the service would only repeat its reply to the last claim.
        player.Call(KQ_API.kq_load_resource, 1, player.Account);
        var reply = player.Call(KQ_API.kq_melee_reward, 1, player.Account, player.Hero, 30, 6, 0, 9000);
        Assert.Equal(ResultCode.Success, BarePlayer.ResultOf(reply));
    }

    private void AssertOwnsLowestReward(Fighter fighter) => AssertOwns(fighter, tickets: 1, meleePoints: 400);

    private void AssertOwns(Fighter fighter, int tickets, int meleePoints)
    {
        var player = fighter.Player;
        Assert.Equal(tickets, AmountOf(player.Account, free_fight_buff_ticket));
        Assert.Equal(
            meleePoints,
            InService(() => MercenaryRecord.Load(Hero.FindById(Service, player.Hero)!).MeleePoints)
        );
    }

    /// <summary>Advances from the start of the fight to the first buff, which is announced after 75 seconds.</summary>
    private void AdvanceToAnnouncedBuff() => Service.AdvanceClock(TimeSpan.FromSeconds(75));

    private static BetResult Bet(Fighter player)
    {
        player.Room.ReadWaitingMessages();
        new CS_MELEEBETTING_REQ().Send(player.Room);
        return (BetResult)player.Room.Receive<CS_MELEEBETTING_ACK>().nResult;
    }
}
