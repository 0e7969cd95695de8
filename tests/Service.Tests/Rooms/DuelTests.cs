using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>In a town, players can challenge each other to a duel.</summary>
public class DuelTests : RunningService
{
    private readonly BareSession ada;
    private readonly BareSession bo;

    public DuelTests()
    {
        ada = LogIn("Ada").Enter();
        bo = LogIn("Bo").Enter();
    }

    private enum Answer
    {
        Accepted = 0,
        Refused = 1,

        /// <summary>There is no such challenge, or it has been withdrawn.</summary>
        Withdrawn = 2,
    }

    [Fact]
    public void Players_can_challenge_only_somebody_in_the_same_channel()
    {
        var inOtherChannel = LogIn("Cy").Enter(login => login.nGroupID = 2);

        Challenge(from: ada, to: inOtherChannel);

        Assert.Equal(Answer.Refused, NextAnswerTo(ada));
        Assert.Empty(inOtherChannel.Drain());
    }

    [Fact]
    public void Only_the_challenged_player_can_accept_a_duel()
    {
        var stranger = LogIn("Cy").Enter();
        Challenge(from: ada, to: bo);
        var challenge = bo.Next<CS_RTDUEL_INVITE_ACK>();
        Assert.Equal(ada.Account, challenge.lInvitorID);

        // Bo has not challenged Ada, and Ada has not challenged the stranger. "Withdrawn" also stands for a challenge
        // that never existed.
        Assert.Equal(Answer.Withdrawn, Accept(ada, challenger: bo));
        Assert.Equal(Answer.Withdrawn, Accept(stranger, challenger: ada));

        // Neither attempt has started a duel or told the others anything.
        Assert.Empty(ada.Drain());
        Assert.Empty(bo.Drain());
    }

    [Fact]
    public void A_challenge_ends_when_the_challenger_leaves()
    {
        Challenge(from: ada, to: bo);
        bo.Next<CS_RTDUEL_INVITE_ACK>();

        // Ada's game is closed, and Bo's game is told that she has left.
        ada.Dispose();
        bo.Next<CS_LEAVE_ACK>();

        Assert.Equal(Answer.Withdrawn, Accept(bo, challenger: ada));
    }

    [Fact]
    public void Two_players_who_challenge_each_other_can_still_accept_after_one_refusal()
    {
        Challenge(from: ada, to: bo);
        Challenge(from: bo, to: ada);
        // Both challenges arrive.
        bo.Next<CS_RTDUEL_INVITE_ACK>();
        ada.Next<CS_RTDUEL_INVITE_ACK>();

        // Bo refuses Ada's challenge, but his own one remains.
        new CS_RTDUEL_ANSWER_REQ { btResult = (byte)Answer.Refused, lInvitorID = ada.Account }.Send(bo);
        Assert.Equal(Answer.Refused, NextAnswerTo(ada));

        Assert.Equal(Answer.Accepted, Accept(ada, challenger: bo));
    }

    [Fact]
    public void Two_duels_get_two_rooms_before_anybody_has_arrived()
    {
        var cy = LogIn("Cy").Enter();
        var di = LogIn("Di").Enter();
        Challenge(from: ada, to: bo);
        bo.Next<CS_RTDUEL_INVITE_ACK>();
        Challenge(from: cy, to: di);
        di.Next<CS_RTDUEL_INVITE_ACK>();

        // Nobody has entered the first room yet, so it is still empty when the second duel begins.
        int firstRoom = SendAcceptance(bo, challenger: ada).nGroup;
        int secondRoom = SendAcceptance(di, challenger: cy).nGroup;

        Assert.NotEqual(firstRoom, secondRoom);
    }

    [Fact]
    public void Accepting_a_duel_withdraws_all_other_challenges_of_both_players()
    {
        var cy = LogIn("Cy").Enter();
        Challenge(from: ada, to: bo);
        bo.Next<CS_RTDUEL_INVITE_ACK>();
        Challenge(from: cy, to: ada);
        ada.Next<CS_RTDUEL_INVITE_ACK>();

        // Ada accepts the challenge from Cy. That withdraws her own challenge to Bo.
        Assert.Equal(Answer.Accepted, Accept(ada, challenger: cy));

        Assert.Equal(Answer.Withdrawn, Accept(bo, challenger: ada));
        Assert.Empty(ada.Drain());
    }

    private static void Challenge(BareSession from, BareSession to) =>
        new CS_RTDUEL_INVITE_REQ { lTargetID = to.Account }.Send(from);

    private static Answer NextAnswerTo(BareSession player) => (Answer)player.Next<CS_RTDUEL_ANSWER_ACK>().btResult;

    private static Answer Accept(BareSession player, BareSession challenger) =>
        (Answer)SendAcceptance(player, challenger).btResult;

    /// <summary>Accepts a challenge. If the duel starts, the reply names its room.</summary>
    private static CS_RTDUEL_ANSWER_ACK SendAcceptance(BareSession player, BareSession challenger)
    {
        new CS_RTDUEL_ANSWER_REQ { lInvitorID = challenger.Account }.Send(player);
        return player.Next<CS_RTDUEL_ANSWER_ACK>();
    }
}
