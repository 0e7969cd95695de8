namespace Orvane.Service;

/// <summary>A challenge that waits for its answer.</summary>
internal sealed record Challenge(RoomMember From, RoomMember To)
{
    public bool Concerns(RoomMember member) => From == member || To == member;
}

/// <summary>
/// Brings two players of a room together. Whoever refuses is not told, or declining all duels would bring no peace.
/// </summary>
internal static class Duels
{
    [Receives]
    public static void Invite(RoomMember sender, CS_RTDUEL_INVITE_REQ request)
    {
        var room = sender.Room;
        room.Challenges.RemoveAll(challenge => challenge.From == sender);
        if (
            room.Key.Type != GROUP_TYPE.GAME_ROOM
            || room.Members.Find(other => other != sender && other.Account == request.lTargetID) is not { } target
        )
        {
            CallOff(sender);
            return;
        }

        room.Challenges.Add(new(sender, target));
        target.Connection.Send(new CS_RTDUEL_INVITE_ACK { lInvitorID = sender.Account });
    }

    /// <summary>
    /// The request names the other side: the challenger, or the challenged if the challenger has tired of waiting.
    /// </summary>
    [Receives]
    public static void Answer(RoomMember sender, CS_RTDUEL_ANSWER_REQ request)
    {
        var open = sender.Room.Challenges;
        var received = open.Find(challenge => challenge.To == sender && challenge.From.Account == request.lInvitorID);
        if (request.btResult != DuelAnswer.Accepted)
        {
            var refused = received
                ?? open.Find(challenge => challenge.From == sender && challenge.To.Account == request.lInvitorID);
            if (refused != null && open.Remove(refused))
            {
                if (refused.From == sender)
                    CallOff(refused.To, DuelAnswer.Withdrawn);
                else
                    CallOff(refused.From);
            }
        }
        else if (received != null)
        {
            // Until the two have left the room, a third player's answer could still draw one of them into another duel.
            open.RemoveAll(challenge => challenge.Concerns(sender) || challenge.Concerns(received.From));
            Begin(received);
        }
        else
        {
            CallOff(sender, DuelAnswer.Withdrawn);
        }
    }

    private static void CallOff(RoomMember member, byte result = DuelAnswer.Refused) =>
        member.Connection.Send(new CS_RTDUEL_ANSWER_ACK { btResult = result });

    private static void Begin(Challenge challenge)
    {
        var server = challenge.From.Server;
        var room = server.Reserve(
            challenge.From.Pass.World,
            KQ_Constant.m_iRTDuelStageID,
            challenge.From.Account,
            challenge.To.Account
        );
        var answer = new CS_RTDUEL_ANSWER_ACK();
        (answer.nGroup, answer.nMapID, answer.strIP, answer.nPort) = server.AddressOf(room.Key);
        challenge.From.Connection.Send(answer);
        challenge.To.Connection.Send(answer);
    }
}
