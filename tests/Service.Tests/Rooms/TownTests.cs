using Orvane.Peer;

namespace Orvane.Service.Tests;

public class TownTests() : RunningService(new() { Timetable = true })
{
    [Fact]
    public void Only_invited_players_can_follow_a_host_and_only_for_two_minutes()
    {
        var (ada, bob) = (LogInWithHero("Ada", level: 20), LogIn("Bob"));
        var (host, guest, stranger) = (ada.Enter(login => login.nMapID = 1), bob.Enter(), LogIn("Eve").Enter());
        Assert.Equal(1, Follow(guest, ada.Account));

        new CS_FRIENDINVITE_REQ
        {
            lTargetID = bob.Account,
            nGroupID = 9,
            nMapID = 2,
        }.Send(host);
        var invitation = guest.Next<CS_FRIENDINVITE_ACK>();
        Assert.Equal("Ada", invitation.strName);
        Assert.Equal(1, invitation.nGroupID);
        Assert.Equal(1, invitation.nMapID);
        Assert.Equal(ada.Account, invitation.lFriendID);
        Assert.Equal((0, 1), (Follow(guest, ada.Account), Follow(stranger, ada.Account)));

        // The server refuses a second invitation that comes too soon, and an invitation from a player in town.
        foreach (var sender in new[] { host, stranger })
        {
            new CS_FRIENDINVITE_REQ { lTargetID = bob.Account }.Send(sender);
            sender.Drain();
        }

        Assert.Empty(guest.Drain());
        Service.Advance(TimeSpan.FromSeconds(121));
        Assert.Equal(1, Follow(guest, ada.Account));
    }

    [Fact]
    public void Name_plates_show_no_forged_guilds_or_titles()
    {
        var ada = LogIn("Ada");
        var session = ada.Enter();
        session.Broadcast(
            new CC_GUILD_LEAGUE
            {
                m_lUnitID = ada.Account,
                m_strGuildName = "Kings",
                m_iGuildLeague = 6,
            }
        );
        var guild = session.NextBroadcast<CC_GUILD_LEAGUE>();
        session.Broadcast(new CC_MERCENARY_TITLE { m_lUnitID = ada.Account, m_strTitleKEY = "text_key_ui_quit" });

        Assert.Equal(
            ("", 0, ""),
            (guild.m_strGuildName, guild.m_iGuildLeague, session.NextBroadcast<CC_MERCENARY_TITLE>().m_strTitleKEY)
        );
    }

    [Fact]
    public void A_room_login_lists_bonus_events_with_their_remaining_seconds()
    {
        Service.Advance(TimeSpan.FromMinutes(170));
        var session = LogIn("Ada").Enter();
        session.Drain();

        var list = session.HotTimes!;
        Assert.Equal(
            [(101, 50, 3600.0), (110, 100, 11 * 3600.0)],
            list.btType.Select(type => (int)type).Zip(list.iValue, list.dDuration)
        );
    }

    [Fact]
    public void Maintenance_is_also_announced_to_players_without_chat()
    {
        var session = LogIn("Ada").Enter();
        session.Drain();
        Service.RoomServer.AnnounceMaintenance();
        Assert.Contains(CS_PROTOCOL.CS_MAINTAIN_ACK, session.Drain());
    }

    private static int Follow(BareSession guest, long host)
    {
        new CS_CHANGEGROUP_REQ { lTargetID = host }.Send(guest);
        return guest.Next<CS_CHANGEGROUP_ACK>().btResult;
    }
}
