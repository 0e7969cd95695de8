namespace Orvane.Service;

/// <summary>
/// Invitations of players to the field or waiting room that the host is in. Only invited players can follow the host
/// there.
/// </summary>
internal static class Invitations
{
    /// <summary>
    /// How long a host has to wait before inviting the same guest to the same place again. Each invitation is a
    /// question that the guest has to answer.
    /// </summary>
    private static readonly TimeSpan MinTimeBetweenInvitations = TimeSpan.FromMinutes(1);

    /// <summary>The same for mercenaries, who can follow without a question.</summary>
    private static readonly TimeSpan MinTimeBetweenHires = TimeSpan.FromSeconds(15);

    /// <summary>
    /// How long a mercenary cannot be invited by others. After this time, the mercenary has reached the host, or has
    /// declined.
    /// </summary>
    private static readonly TimeSpan TimeToFollow = TimeSpan.FromSeconds(10);
    private static readonly TimeSpan Validity = TimeSpan.FromMinutes(10);

    /// <summary>
    /// Invites another player to the sender's room. The invitation has the sender's stored name and the real room,
    /// whatever the request says.
    /// </summary>
    [Receives]
    public static void Invite(RoomMember sender, CS_FRIENDINVITE_REQ request)
    {
        var room = sender.Room.Key;
        var guest = sender.Server.PlayerSessions.FirstOrDefault(other =>
            other.Account == request.lTargetID && other.Pass.World == room.World
        );
        if (guest == null || guest.Account == sender.Account || !sender.Room.Rules.AllowsInvitations)
            return;

        var invitations = GetStoredInvitations(sender.Service);
        var now = sender.Service.Clock.Elapsed;
        bool isMercenary = guest.MercenaryType != KQ_MercenaryType.None;
        var minTime = isMercenary ? MinTimeBetweenHires : MinTimeBetweenInvitations;
        bool wasInvited = invitations.TryGetValue((sender.Account, guest.Account), out var lastInvitation);
        bool isRepeated = wasInvited && lastInvitation.Room.Map == room.Map;
        if (isRepeated && now - lastInvitation.At < minTime)
            return;

        // A mercenary follows the first invitation, and gets none from other hosts for a moment.
        if (IsHiredByAnotherHost(sender, guest.Account))
            return;

        invitations[(sender.Account, guest.Account)] = (room, now);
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
    /// True if the host has invited the guest to the stage that the host is in now. The channel can be another one than
    /// at the time of the invitation.
    /// </summary>
    public static bool IsInvited(RoomMember guest, RoomMember host)
    {
        if (host.Room.Key.Type != GROUP_TYPE.GAME_ROOM)
            return false;

        bool wasSent = GetStoredInvitations(host.Service)
            .TryGetValue((host.Account, guest.Account), out var invitation);
        return wasSent && invitation.Room.Map == host.Room.Key.Map;
    }

    /// <summary>
    /// True if another host has just invited a player who offers to serve as a mercenary. A mercenary follows the first
    /// invitation.
    /// </summary>
    public static bool IsHiredByAnotherHost(RoomMember host, long guest)
    {
        bool isMercenary = host.Server.Hires.OfferOf(guest) != KQ_MercenaryType.None;
        var now = host.Service.Clock.Elapsed;
        return isMercenary
            && GetStoredInvitations(host.Service)
                .Any(invitation =>
                    invitation.Key.Guest == guest
                    && invitation.Key.Host != host.Account
                    && now - invitation.Value.At < TimeToFollow
                );
    }

    /// <summary>True if the host has recently invited the guest, to whichever room.</summary>
    public static bool WasSent(LocalService service, long host, long guest) =>
        GetStoredInvitations(service).ContainsKey((host, guest));

    /// <summary>
    /// Returns the stored invitations, to which the caller can add others. Removes those that have expired.
    /// </summary>
    private static Dictionary<(long Host, long Guest), (RoomKey Room, TimeSpan At)> GetStoredInvitations(
        LocalService service
    )
    {
        var invitations = service.RoomServer.Invitations;
        var now = service.Clock.Elapsed;
        var expired = invitations.Where(invitation => now - invitation.Value.At > Validity).ToList();
        foreach (var (players, _) in expired)
            invitations.Remove(players);
        return invitations;
    }
}
