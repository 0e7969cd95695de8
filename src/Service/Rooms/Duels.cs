namespace Orvane.Service;

/// <summary>A challenge to a duel that has not been answered yet.</summary>
internal sealed record Challenge(RoomMember Challenger, RoomMember Challenged)
{
    public bool Involves(RoomMember member) => Challenger == member || Challenged == member;
}

/// <summary>
/// Lets players of a town challenge each other to a duel, and moves them to a room of their own when the challenge is
/// accepted.
/// </summary>
internal static class Duels
{
    /// <summary>
    /// Challenges another player of the same room to a duel. A player can only have one open challenge, so it replaces
    /// the sender's last one.
    /// </summary>
    [Receives]
    public static void ChallengePlayer(RoomMember sender, CS_RTDUEL_INVITE_REQ request)
    {
        var room = sender.Room;
        room.Challenges.RemoveAll(challenge => challenge.Challenger == sender);
        var challenged = room.Members.Find(other => other != sender && other.Account == request.lTargetID);
        if (room.Key.Type != GROUP_TYPE.GAME_ROOM || challenged == null)
        {
            SendAnswer(sender, DuelAnswer.Refused);
            return;
        }

        room.Challenges.Add(new Challenge(sender, challenged));
        challenged.Connection.Send(new CS_RTDUEL_INVITE_ACK { lInvitorID = sender.Account });
    }

    /// <summary>
    /// Accepts or declines a challenge to a duel, or withdraws the sender's own challenge. The request names the other
    /// player, and all answers except "accepted" end the challenge between the two.
    /// </summary>
    [Receives]
    public static void AnswerChallenge(RoomMember sender, CS_RTDUEL_ANSWER_REQ request)
    {
        long otherPlayer = request.lInvitorID;
        var received = sender.Room.Challenges.Find(challenge =>
            challenge.Challenged == sender && challenge.Challenger.Account == otherPlayer
        );
        if (request.btResult == DuelAnswer.Accepted)
            AcceptChallenge(sender, received);
        else
            EndChallenge(sender, received ?? FindSentChallenge(sender, otherPlayer));
    }

    private static Challenge? FindSentChallenge(RoomMember sender, long challenged) =>
        sender.Room.Challenges.Find(challenge =>
            challenge.Challenger == sender && challenge.Challenged.Account == challenged
        );

    /// <summary>Starts the duel, unless the challenge has ended in the meantime.</summary>
    private static void AcceptChallenge(RoomMember sender, Challenge? received)
    {
        if (received == null)
        {
            // The challenger has withdrawn the challenge or left the room.
            SendAnswer(sender, DuelAnswer.Withdrawn);
            return;
        }

        // Both players stay in this room for a moment. End their other challenges, so that these can't start a second
        // duel.
        sender.Room.Challenges.RemoveAll(challenge =>
            challenge.Involves(sender) || challenge.Involves(received.Challenger)
        );
        StartDuel(received);
    }

    /// <summary>
    /// Removes a challenge and informs the other player. The one who ends the challenge gets no message.
    /// </summary>
    private static void EndChallenge(RoomMember sender, Challenge? challenge)
    {
        if (challenge == null)
            return;

        sender.Room.Challenges.Remove(challenge);
        if (challenge.Challenger == sender)
            SendAnswer(challenge.Challenged, DuelAnswer.Withdrawn);
        else
            SendAnswer(challenge.Challenger, DuelAnswer.Refused);
    }

    private static void SendAnswer(RoomMember member, byte answer) =>
        member.Connection.Send(new CS_RTDUEL_ANSWER_ACK { btResult = answer });

    /// <summary>Opens a room for the two players, and sends its address to their games.</summary>
    private static void StartDuel(Challenge challenge)
    {
        var server = challenge.Challenger.Server;
        var room = server.ReserveRoom(
            challenge.Challenger.Pass.World,
            KQ_Constant.m_iRTDuelStageID,
            challenge.Challenger.Account,
            challenge.Challenged.Account
        );
        var message = new CS_RTDUEL_ANSWER_ACK { btResult = DuelAnswer.Accepted };
        (message.nGroup, message.nMapID, message.strIP, message.nPort) = server.AddressOf(room.Key);
        challenge.Challenger.Connection.Send(message);
        challenge.Challenged.Connection.Send(message);
    }
}
