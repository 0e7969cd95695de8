using Orvane.Game;
using Orvane.Peer;

namespace Orvane.Service.Tests;

public class TownTests() : RunningService(new() { Timetable = true })
{
    private const int RaidRoom = 1;

    private enum FollowResult
    {
        Accepted = 0,
        Refused = 1,
    }

    [Fact]
    public void Only_invited_players_can_follow_a_host_and_only_for_ten_minutes()
    {
        const long NobodysAccount = 999;
        var host = EnterRaidRoom("Ada");
        var guest = EnterTown("Bob");
        var stranger = EnterTown("Eve");
        Assert.Equal(FollowResult.Refused, Follow(guest, host.Account));
        Assert.Equal(FollowResult.Refused, Follow(guest, NobodysAccount));

        host.Invite(guest);
        Assert.Equal(FollowResult.Accepted, Follow(guest, host.Account));
        Assert.Equal(FollowResult.Refused, Follow(stranger, host.Account));

        // The invitation has expired.
        Service.AdvanceClock(TimeSpan.FromSeconds(601));
        Assert.Equal(FollowResult.Refused, Follow(guest, host.Account));
    }

    [Fact]
    public void An_invitation_names_the_host_and_the_room_where_the_host_really_is()
    {
        var host = EnterRaidRoom("Ada");
        var guest = EnterTown("Bob");

        // The host's game names another room.
        new CS_FRIENDINVITE_REQ
        {
            lTargetID = guest.Account,
            nGroupID = 9,
            nMapID = 2,
        }.Send(host);

        var invitation = guest.Receive<CS_FRIENDINVITE_ACK>();
        Assert.Equal("Ada", invitation.strName);
        Assert.Equal(host.Account, invitation.lFriendID);
        Assert.Equal(host.LoginReply.nGroupID, invitation.nGroupID);
        Assert.Equal(RaidRoom, invitation.nMapID);
    }

    [Fact]
    public void Invitations_from_town_do_not_arrive()
    {
        var playerInTown = EnterTown("Eve");
        var guest = EnterTown("Bob");

        // Nobody needs an invitation to the town.
        SendInvitation(playerInTown, guest);

        Assert.Empty(guest.ReadWaitingMessages());
    }

    [Theory]
    [InlineData(KQ_MercenaryType.None, 60)]
    [InlineData(KQ_MercenaryType.All, 15)]
    public void A_host_can_invite_a_guest_again_after_a_minute_and_a_mercenary_sooner(
        KQ_MercenaryType mercenaryType,
        int minSeconds
    )
    {
        var host = EnterRaidRoom("Ada");
        var guest = EnterTown("Bob");
        new CS_MERCENARY_REQ { btType = (byte)mercenaryType }.Send(guest);
        guest.Receive<CS_MERCENARY_ACK>();

        // The first invitation arrives, and the guest reads it.
        host.Invite(guest);

        // Now the host is too early.
        Service.AdvanceClock(TimeSpan.FromSeconds(minSeconds - 1));
        SendInvitation(host, guest);
        Assert.DoesNotContain(CS_PROTOCOL.CS_FRIENDINVITE_ACK, guest.ReadWaitingMessages());

        Service.AdvanceClock(TimeSpan.FromSeconds(1));
        SendInvitation(host, guest);
        Assert.Contains(CS_PROTOCOL.CS_FRIENDINVITE_ACK, guest.ReadWaitingMessages());
    }

    [Fact]
    public void Name_plates_show_no_forged_guilds_or_titles()
    {
        // Titles are keys of the game's texts, so a forged one could be any text of the game.
        const string AnyText = "text_key_ui_quit";
        var ada = EnterTown("Ada");

        // Ada has neither a guild nor a title, but her game claims both.
        ada.Broadcast(
            new CC_GUILD_LEAGUE
            {
                m_lUnitID = ada.Account,
                m_strGuildName = "Kings",
                m_iGuildLeague = 6,
            }
        );
        ada.Broadcast(new CC_MERCENARY_TITLE { m_lUnitID = ada.Account, m_strTitleKEY = AnyText });

        // The service has removed them before it passes the messages on to everybody in town.
        var guild = ada.ReceiveBroadcast<CC_GUILD_LEAGUE>();
        Assert.Equal("", guild.m_strGuildName);
        Assert.Equal(0, guild.m_iGuildLeague);
        Assert.Equal("", ada.ReceiveBroadcast<CC_MERCENARY_TITLE>().m_strTitleKEY);
    }

    [Fact]
    public void A_room_login_lists_bonus_events_with_their_remaining_seconds()
    {
        const int MoreGold = 101;
        const int MoreHalcons = 110;
        AdvanceClockTo(hour: 13);
        var session = EnterTown("Ada");

        // The list of events comes just after the login.
        session.ReadWaitingMessages();
        var events = session.BonusEvents!;

        // At this time, there is 50 % more gold until 14:00, and 100 % more halcons until midnight.
        Assert.Equal([MoreGold, MoreHalcons], events.btType.Select(type => (int)type));
        Assert.Equal([50, 100], events.iValue);
        TimeSpan[] remainingTimes = [TimeSpan.FromHours(14 - 13), TimeSpan.FromHours(24 - 13)];
        Assert.Equal(remainingTimes, events.dDuration.Select(TimeSpan.FromSeconds));
    }

    [Fact]
    public void Maintenance_is_also_announced_to_players_without_chat()
    {
        // Games usually get such news through the chat. Ada is in town, but her game has not connected to any chat.
        var session = EnterTown("Ada");
        session.ReadWaitingMessages();

        Service.RoomServer.AnnounceMaintenance();

        Assert.Contains(CS_PROTOCOL.CS_MAINTAIN_ACK, session.ReadWaitingMessages());
    }

    private static FollowResult Follow(BareSession guest, long host)
    {
        new CS_CHANGEGROUP_REQ { lTargetID = host }.Send(guest);
        return (FollowResult)guest.Receive<CS_CHANGEGROUP_ACK>().btResult;
    }

    /// <summary>Sends an invitation, and waits until the service has handled it.</summary>
    private static void SendInvitation(BareSession host, BareSession guest)
    {
        new CS_FRIENDINVITE_REQ { lTargetID = guest.Account }.Send(host);
        host.ReadWaitingMessages();
    }

    private BareSession EnterTown(string name) => LogIn(name).EnterRoom();

    /// <summary>Enters the room where players wait for a live raid, and from which they can invite others.</summary>
    private BareSession EnterRaidRoom(string name) =>
        LogInWithHero(name, level: 45).EnterRoom(login => login.nMapID = RaidRoom);
}
