using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>In a town, players can challenge each other to a duel.</summary>
public class DuelTests : RunningService
{
    private readonly BareSession ada;
    private readonly BareSession bo;

    public DuelTests()
    {
        ada = LogIn("Ada").EnterRoom();
        bo = LogIn("Bo").EnterRoom();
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
        const int OtherChannel = 2;
        var cy = LogIn("Cy").EnterRoom(login => login.nGroupID = OtherChannel);

        Challenge(from: ada, to: cy);

        Assert.Equal(Answer.Refused, NextAnswerTo(ada));
        // Cy's game has received nothing.
        Assert.Empty(cy.ReadWaitingMessages());
    }

    [Fact]
    public void Only_the_challenged_player_can_accept_a_duel()
    {
        var stranger = LogIn("Cy").EnterRoom();
        ChallengeAndReceive(from: ada, to: bo);

        // For Ada and the stranger, there is nothing to accept. The answer is the same as for a withdrawn challenge.
        Assert.Equal(Answer.Withdrawn, Accept(ada, challenger: bo));
        Assert.Equal(Answer.Withdrawn, Accept(stranger, challenger: ada));

        // No duel has started, because Ada and Bo would have received a message about it.
        Assert.Empty(ada.ReadWaitingMessages());
        Assert.Empty(bo.ReadWaitingMessages());
    }

    [Fact]
    public void A_challenge_ends_when_the_challenger_leaves()
    {
        ChallengeAndReceive(from: ada, to: bo);

        // Ada's game is closed, and Bo's game is told that she has left.
        ada.Dispose();
        bo.Receive<CS_LEAVE_ACK>();

        Assert.Equal(Answer.Withdrawn, Accept(bo, challenger: ada));
    }

    [Fact]
    public void Two_players_who_challenge_each_other_can_still_accept_after_one_refusal()
    {
        ChallengeAndReceive(from: ada, to: bo);
        ChallengeAndReceive(from: bo, to: ada);

        Refuse(bo, challenger: ada);
        Assert.Equal(Answer.Refused, NextAnswerTo(ada));

        // Bo's own challenge is still there.
        Assert.Equal(Answer.Accepted, Accept(ada, challenger: bo));
    }

    /// <summary>
    /// A duel takes place in an empty room. After the players have accepted, it takes a moment until they enter it.
    /// </summary>
    [Fact]
    public void Two_duels_get_two_rooms_even_if_nobody_has_entered_the_first_one_yet()
    {
        var cy = LogIn("Cy").EnterRoom();
        var di = LogIn("Di").EnterRoom();
        ChallengeAndReceive(from: ada, to: bo);
        ChallengeAndReceive(from: cy, to: di);

        int firstRoom = SendAcceptance(bo, challenger: ada).nGroup;
        int secondRoom = SendAcceptance(di, challenger: cy).nGroup;

        Assert.NotEqual(firstRoom, secondRoom);
    }

    [Fact]
    public void Players_who_accept_a_duel_withdraw_their_own_challenge_to_somebody_else()
    {
        var cy = LogIn("Cy").EnterRoom();
        ChallengeAndReceive(from: ada, to: bo);
        ChallengeAndReceive(from: cy, to: ada);

        Assert.Equal(Answer.Accepted, Accept(ada, challenger: cy));

        // Bo is too late. Ada's game is not told that he has tried to accept.
        Assert.Equal(Answer.Withdrawn, Accept(bo, challenger: ada));
        Assert.Empty(ada.ReadWaitingMessages());
    }

    /// <summary>Challenges a player, and waits until that player's game has received the challenge.</summary>
    private static void ChallengeAndReceive(BareSession from, BareSession to)
    {
        Challenge(from, to);
        Assert.Equal(from.Account, to.Receive<CS_RTDUEL_INVITE_ACK>().lInvitorID);
    }

    private static void Challenge(BareSession from, BareSession to) =>
        new CS_RTDUEL_INVITE_REQ { lTargetID = to.Account }.Send(from);

    private static Answer NextAnswerTo(BareSession player) => (Answer)player.Receive<CS_RTDUEL_ANSWER_ACK>().btResult;

    private static void Refuse(BareSession player, BareSession challenger) =>
        new CS_RTDUEL_ANSWER_REQ { btResult = (byte)Answer.Refused, lInvitorID = challenger.Account }.Send(player);

    private static Answer Accept(BareSession player, BareSession challenger) =>
        (Answer)SendAcceptance(player, challenger).btResult;

    /// <summary>Accepts a challenge. If the duel starts, the reply names its room.</summary>
    private static CS_RTDUEL_ANSWER_ACK SendAcceptance(BareSession player, BareSession challenger)
    {
        new CS_RTDUEL_ANSWER_REQ { lInvitorID = challenger.Account }.Send(player);
        return player.Receive<CS_RTDUEL_ANSWER_ACK>();
    }
}
