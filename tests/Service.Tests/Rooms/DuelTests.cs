using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class DuelTests : RunningService
{
    private const byte Withdrawn = DuelAnswer.Withdrawn;

    [Fact]
    public void Players_enter_only_duels_that_they_requested_or_accepted()
    {
        var (ada, bo, cy) = (LogIn("Ada").Enter(), LogIn("Bo").Enter(), LogIn("Cy").Enter());
        var elsewhere = LogIn("Di").Enter(login => login.nGroupID = 2);
        Invite(ada, elsewhere);
        Assert.Equal(1, ada.Next<CS_RTDUEL_ANSWER_ACK>().btResult);
        Invite(ada, bo);
        Assert.Equal(ada.Login.lUserID, bo.Next<CS_RTDUEL_INVITE_ACK>().lInvitorID);

        Assert.Equal(Withdrawn, Accept(ada, bo).btResult);
        Assert.Equal(Withdrawn, Accept(cy, ada).btResult);
        Assert.All([ada, bo, elsewhere], session => Assert.Empty(session.Drain()));

        ada.Dispose();
        bo.Next<CS_LEAVE_ACK>();
        Assert.Equal(Withdrawn, Accept(bo, ada).btResult);
    }

    [Fact]
    public void Two_players_who_challenge_each_other_can_still_accept_after_one_refusal()
    {
        var (ada, bo) = (LogIn("Ada").Enter(), LogIn("Bo").Enter());
        Invite(ada, bo);
        Invite(bo, ada);
        bo.Next<CS_RTDUEL_INVITE_ACK>();
        ada.Next<CS_RTDUEL_INVITE_ACK>();
        new CS_RTDUEL_ANSWER_REQ { btResult = DuelAnswer.Refused, lInvitorID = ada.Login.lUserID }.Send(bo);
        Assert.Equal(DuelAnswer.Refused, ada.Next<CS_RTDUEL_ANSWER_ACK>().btResult);
        Assert.Equal(DuelAnswer.Accepted, Accept(ada, bo).btResult);
    }

    [Fact]
    public void Two_duels_get_two_rooms_before_anybody_has_arrived()
    {
        var rooms = ((string[])["A", "B"]).Select(pair =>
        {
            var (one, other) = (LogIn($"{pair}one").Enter(), LogIn($"{pair}other").Enter());
            Invite(one, other);
            other.Next<CS_RTDUEL_INVITE_ACK>();
            return Accept(other, one).nGroup;
        });

        Assert.Equal(2, rooms.Distinct().Count());
    }

    [Fact]
    public void Accepting_a_duel_withdraws_all_other_challenges_of_both_players()
    {
        var (ada, bo, cy) = (LogIn("Ada").Enter(), LogIn("Bo").Enter(), LogIn("Cy").Enter());
        Invite(ada, bo);
        bo.Next<CS_RTDUEL_INVITE_ACK>();
        Invite(cy, ada);
        ada.Next<CS_RTDUEL_INVITE_ACK>();

        Assert.Equal((0, Withdrawn), (Accept(ada, cy).btResult, Accept(bo, ada).btResult));
        Assert.Empty(ada.Drain());
    }

    private static void Invite(BareSession from, BareSession to) =>
        new CS_RTDUEL_INVITE_REQ { lTargetID = to.Login.lUserID }.Send(from);

    private static CS_RTDUEL_ANSWER_ACK Accept(BareSession by, BareSession from)
    {
        new CS_RTDUEL_ANSWER_REQ { lInvitorID = from.Login.lUserID }.Send(by);
        return by.Next<CS_RTDUEL_ANSWER_ACK>();
    }
}
