using Orvane.Peer;

namespace Orvane.Service.Tests;

public class TownTests() : RunningService(new() { Timetable = true })
{
    private enum FollowResult
    {
        Accepted = 0,
        Refused = 1,
    }

    [Fact]
    public void Only_invited_players_can_follow_a_host_and_only_for_two_minutes()
    {
        // The host is outside of the town, and the other two are in it.
        var host = LogInWithHero("Ada", level: 20).Enter(login => login.nMapID = 1);
        var guest = LogIn("Bob").Enter();
        var stranger = LogIn("Eve").Enter();
        Assert.Equal(FollowResult.Refused, Follow(guest, host));

        host.Invite(guest);
        Assert.Equal(FollowResult.Accepted, Follow(guest, host));
        Assert.Equal(FollowResult.Refused, Follow(stranger, host));

        // The invitation has expired.
        Service.Advance(TimeSpan.FromSeconds(121));
        Assert.Equal(FollowResult.Refused, Follow(guest, host));
    }

    [Fact]
    public void An_invitation_names_the_host_and_the_room_where_the_host_really_is()
    {
        var host = LogInWithHero("Ada", level: 20).Enter(login => login.nMapID = 1);
        var guest = LogIn("Bob").Enter();

        // The host is in channel 1 of map 1, but the game names another room.
        new CS_FRIENDINVITE_REQ
        {
            lTargetID = guest.Account,
            nGroupID = 9,
            nMapID = 2,
        }.Send(host);

        var invitation = guest.Next<CS_FRIENDINVITE_ACK>();
        Assert.Equal("Ada", invitation.strName);
        Assert.Equal(host.Account, invitation.lFriendID);
        Assert.Equal(1, invitation.nGroupID);
        Assert.Equal(1, invitation.nMapID);
    }

    [Fact]
    public void Invitations_from_town_and_repeated_invitations_do_not_arrive()
    {
        var host = LogInWithHero("Ada", level: 20).Enter(login => login.nMapID = 1);
        var inTown = LogIn("Eve").Enter();
        var guest = LogIn("Bob").Enter();
        host.Invite(guest);

        // The host invites the guest again, and Eve invites him from the town.
        new CS_FRIENDINVITE_REQ { lTargetID = guest.Account }.Send(host);
        new CS_FRIENDINVITE_REQ { lTargetID = guest.Account }.Send(inTown);
        host.Drain();
        inTown.Drain();

        Assert.Empty(guest.Drain());
    }

    [Fact]
    public void Name_plates_show_no_forged_guilds_or_titles()
    {
        var ada = LogIn("Ada").Enter();

        // Ada's game claims a guild and a title for her. The title is a text from a menu of the game.
        ada.Broadcast(
            new CC_GUILD_LEAGUE
            {
                m_lUnitID = ada.Account,
                m_strGuildName = "Kings",
                m_iGuildLeague = 6,
            }
        );
        ada.Broadcast(new CC_MERCENARY_TITLE { m_lUnitID = ada.Account, m_strTitleKEY = "text_key_ui_quit" });

        // Ada has neither a guild nor a title.
        var guild = ada.NextBroadcast<CC_GUILD_LEAGUE>();
        Assert.Equal("", guild.m_strGuildName);
        Assert.Equal(0, guild.m_iGuildLeague);
        Assert.Equal("", ada.NextBroadcast<CC_MERCENARY_TITLE>().m_strTitleKEY);
    }

    [Fact]
    public void A_room_login_lists_bonus_events_with_their_remaining_seconds()
    {
        // The tests begin at 10:10, so this leads to 13:00.
        Service.Advance(TimeSpan.FromMinutes(170));
        var session = LogIn("Ada").Enter();
        session.Drain();

        var events = session.HotTimes!;

        // Event 101 adds 50 % until 14:00, and event 110 adds 100 % until midnight.
        Assert.Equal([101, 110], events.btType.Select(type => (int)type));
        Assert.Equal([50, 100], events.iValue);
        Assert.Equal([TimeSpan.FromHours(1), TimeSpan.FromHours(11)], events.dDuration.Select(TimeSpan.FromSeconds));
    }

    [Fact]
    public void Maintenance_is_also_announced_to_players_without_chat()
    {
        var session = LogIn("Ada").Enter();
        session.Drain();

        // Ada is in town, but her game has not connected to any chat.
        Service.RoomServer.AnnounceMaintenance();

        Assert.Contains(CS_PROTOCOL.CS_MAINTAIN_ACK, session.Drain());
    }

    private static FollowResult Follow(BareSession guest, BareSession host)
    {
        new CS_CHANGEGROUP_REQ { lTargetID = host.Account }.Send(guest);
        return (FollowResult)guest.Next<CS_CHANGEGROUP_ACK>().btResult;
    }
}
