namespace Orvane.Service;

/// <summary>
/// A player in a field or raid room asks another to come. Only who has been asked may follow him there.
/// </summary>
internal static class Invitations
{
    private static readonly TimeSpan Pause = TimeSpan.FromSeconds(5);

    // A mercenary is on his way by then.
    private static readonly TimeSpan Departure = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan Validity = TimeSpan.FromSeconds(KQ_Constant.m_iInvitationSeconds);

    /// <summary>Name and place are the sender's own, whatever his record says.</summary>
    [Receives]
    public static void Invite(RoomMember sender, CS_FRIENDINVITE_REQ request)
    {
        var (room, sent) = (sender.Room.Key, Current(sender.Service));
        var guest = sender.Server.Players.FirstOrDefault(other =>
            other.Account == request.lTargetID && other.Pass.World == room.World
        );
        if (
            guest == null
            || guest.Account == sender.Account
            || !sender.Room.Rules.AllowsInvitations
            || (
                sent.TryGetValue((sender.Account, guest.Account), out var last)
                && sender.Service.Clock.Elapsed - last.At < Pause
            )
        )
        {
            return;
        }

        if (IsTaken(sender, guest.Account))
        {
            // His own call comes back to him, with the name of whom it has not reached.
            sender.Connection.Send(
                new CS_FRIENDINVITE_ACK { strName = guest.Pass.Nickname, lFriendID = sender.Account }
            );
            return;
        }

        sent[(sender.Account, guest.Account)] = (room, sender.Service.Clock.Elapsed);
        guest.Connection.Send(
            new CS_FRIENDINVITE_ACK
            {
                strName = sender.Pass.Nickname,
                nGroupID = room.Id,
                nMapID = room.Map,
                lFriendID = sender.Account,
            }
        );
    }

    /// <summary>
    /// It holds in every channel of the place to which it was, and nowhere else that the host has gone since.
    /// </summary>
    public static bool Holds(RoomMember guest, RoomMember host) =>
        host.Room.Key.Type == GROUP_TYPE.GAME_ROOM
        && Current(host.Service).TryGetValue((host.Account, guest.Account), out var sent)
        && sent.Room.Map == host.Room.Key.Map;

    /// <summary>A mercenary follows the first call, and is no longer to be had by others.</summary>
    public static bool IsTaken(RoomMember host, long guest) =>
        host.Server.Hires.ScopeOf(guest) != KQ_MercenaryType.None
        && Current(host.Service)
            .Any(one =>
                one.Key.Guest == guest
                && one.Key.Host != host.Account
                && host.Service.Clock.Elapsed - one.Value.At < Departure
            );

    public static bool WasSent(LocalService service, long host, long guest) =>
        Current(service).ContainsKey((host, guest));

    private static Dictionary<(long Host, long Guest), (RoomKey Room, TimeSpan At)> Current(LocalService service)
    {
        var sent = service.RoomServer.Invitations;
        foreach (var (pair, _) in sent.Where(one => service.Clock.Elapsed - one.Value.At > Validity).ToList())
            sent.Remove(pair);
        return sent;
    }
}
