using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Tests who can enter a room, and in which channel and team the player gets a place.</summary>
public class RoomLoginTests : RunningService
{
    private const int PlacesInTrial = 15;

    [Fact]
    public void A_room_login_needs_the_current_version_and_the_account_and_name_of_the_player()
    {
        var ada = LogIn("Ada");

        // In each of these logins, a single value is wrong.
        Assert.Equal(RoomLogin.WrongVersion, TryEnter(ada, login => login.nCSVersion--));
        Assert.Equal(RoomLogin.Refused, TryEnter(ada, login => login.lUserID++));
        Assert.Equal(RoomLogin.Refused, TryEnter(ada, login => login.strName = "Eve"));
        Assert.Equal(RoomLogin.Refused, TryEnter(ada, login => login.eType = GROUP_TYPE.COUNT));

        // Each device of a player has a number. The one that plays now has another number than this.
        Assert.Equal(RoomLogin.OtherDevice, TryEnter(ada, login => login.lSeqNo = 99));
    }

    [Fact]
    public void Players_can_enter_only_the_chat_of_their_own_guild()
    {
        const int OwnGuild = 7;
        const int OtherGuild = 8;
        var ada = LogIn("Ada");
        InService(() => RoomPass.SetGuild(Service.Db, ada.Account, OwnGuild));

        Assert.Equal(RoomLogin.Accepted, TryEnterGuildChat(OwnGuild));
        Assert.Equal(RoomLogin.Refused, TryEnterGuildChat(OtherGuild));

        RoomLogin TryEnterGuildChat(int guild) => TryEnter(ada, login =>
            {
                login.eType = GROUP_TYPE.CHAT_GUILD;
                login.nGroupID = guild;

                // The service knows the player's guild, and must not trust this number.
                login.nGuildID = guild;
            });
    }

    [Fact]
    public void Only_the_address_of_the_latest_web_login_can_enter_a_room()
    {
        var ada = LogIn("Ada");

        // Players sign in to the web server before they enter a room. Here, the latest sign-in seems to have come from
        // another address.
        InService(() => Service.Db.Execute($"UPDATE room_pass SET address = '127.0.0.9'"));
        Assert.Equal(RoomLogin.Refused, ada.Enter().LoginResult());

        // She signs in again, from her real address.
        ada.LogIn();
        Assert.Equal(RoomLogin.Accepted, ada.Enter().LoginResult());
    }

    /// <summary>
    /// The service gives each device of a player a sequence number. With that, the device can reconnect until another
    /// one takes over.
    /// </summary>
    [Fact]
    public void A_device_can_reconnect_after_a_service_restart_but_not_after_a_takeover_by_another_device()
    {
        var ada = LogIn("Ada");
        long sequenceNumber = ada.Enter().Login.lSeqNo;

        Service.Restart();
        var room = ada.Enter(login => login.lSeqNo = sequenceNumber);
        Assert.Equal(RoomLogin.Accepted, room.LoginResult());

        // Another device of the player takes over.
        InService(() => Service.Db.Execute($"UPDATE account SET device = 'other'"));
        ada.Call(KQ_API.kq_chg_device, 1, ada.Name, ada.Account);

        // The service closes the old session with this message.
        Assert.Equal(RoomLogin.OtherDevice, (RoomLogin)room.Next<CS_LOGIN_ACK>().nResult);
        Assert.Equal(RoomLogin.OtherDevice, ada.Enter(login => login.lSeqNo = sequenceNumber).LoginResult());
    }

    [Fact]
    public void A_second_session_of_the_same_kind_replaces_the_first()
    {
        var ada = LogIn("Ada");
        var watcher = LogIn("Bo").Enter();
        var first = ada.Enter();

        // Ada enters the same room again, for example because her game has been started twice.
        ada.Enter();

        Assert.Equal(RoomLogin.OtherDevice, (RoomLogin)first.Next<CS_LOGIN_ACK>().nResult);

        // The others in the room see only one player leave.
        Assert.Equal("Ada", watcher.Next<CS_LEAVE_ACK>().strName);
        Assert.Empty(watcher.Drain());
    }

    [Fact]
    public void Players_who_find_a_channel_full_enter_the_next_one()
    {
        // This is one player more than a channel has places for.
        var players = EnterTrial(PlacesInTrial + 1);
        var last = players[^1];
        Assert.All(players[..^1], player => Assert.Equal(1, player.Login.nGroupID));
        Assert.Equal(2, last.Login.nGroupID);

        // The list also offers an empty channel.
        new CS_GAMEROOMLIST_REQ().Send(last);
        var channels = last.Next<CS_GAMEROOMLIST_ACK>();
        Assert.Equal([1, 2, 3], channels.lstGroup);

        // These are the numbers of players in the three channels.
        Assert.Equal([PlacesInTrial, 1, 0], channels.lstTeam1);
        Assert.Equal([false, true, true], channels.lstCanEnter);
    }

    [Fact]
    public void Players_can_change_to_another_channel_only_if_it_has_a_place()
    {
        // This is one player more than a channel has places for.
        var players = EnterTrial(PlacesInTrial + 1);
        var last = players[^1];

        // The first channel is full, and the second one has only one player.
        Assert.False(IsAccepted(ChangeChannel(last, channel: 1)));
        Assert.True(IsAccepted(ChangeChannel(players[0], channel: 2)));
    }

    [Fact]
    public void Invited_players_are_led_to_the_room_of_the_host()
    {
        const long NobodysAccount = 999;
        // This is one player more than a channel has places for.
        var players = EnterTrial(PlacesInTrial + 1);
        var guest = players[0];
        var host = players[^1];
        Assert.False(IsAccepted(Follow(guest, NobodysAccount)));

        // The first channel was full for the host, who therefore plays in the second one.
        host.Invite(guest);
        var destination = Follow(guest, host.Account);

        Assert.True(IsAccepted(destination));
        Assert.Equal(2, destination.nGroup);
        Assert.Equal(StageIds.Trial, destination.nMapID);
        Assert.Equal(Service.RoomPort, destination.nPort);
    }

    [Theory]
    [InlineData(StageIds.Trial, PlacesInTrial)]
    [InlineData(StageIds.Battlefield, 8)]
    public void An_invited_player_keeps_the_last_place_beside_the_host_while_the_stage_loads(int stage, int places)
    {
        var host = Enter("Host", stage);

        // One place beside the host stays free.
        for (int other = 2; other < places; other++)
            Enter($"Other{other}", stage);

        // The guest accepts the invitation and needs a while to load the stage.
        var guest = LogInWithHero("Guest", level: 23);
        var guestInTown = guest.Enter();
        host.Invite(guestInTown);
        int channelOfHost = Follow(guestInTown, host.Account).nGroup;
        var announcement = host.Next<CS_GUESTCOMING_ACK>();
        Assert.Equal("Guest", announcement.strName);

        // Somebody else who comes in the meantime has to use another channel.
        Assert.Equal(2, Enter("Late", stage).Login.nGroupID);

        var place = guest.Enter(login => (login.nMapID, login.nGroupID) = (stage, channelOfHost)).Login;
        Assert.Equal(host.Login.nGroupID, place.nGroupID);
        Assert.Equal(announcement.btTeam, place.btTeam);
    }

    [Theory]
    [InlineData(StageIds.Trial, PlacesInTrial)]
    [InlineData(StageIds.Battlefield, 8)]
    public void A_guest_who_returns_to_town_instead_frees_the_reserved_place(int stage, int places)
    {
        var host = Enter("Host", stage);
        // One place beside the host stays free. It is reserved when the guest accepts the invitation.
        for (int other = 2; other < places; other++)
            Enter($"Other{other}", stage);
        var guest = LogInWithHero("Guest", level: 23);
        var guestInTown = guest.Enter();
        host.Invite(guestInTown);
        Follow(guestInTown, host.Account);

        // The guest enters the town again, and not the stage of the host.
        guest.Enter();

        // So the next player gets the last place beside the host.
        Assert.Equal(host.Login.nGroupID, Enter("Next", stage).Login.nGroupID);
    }

    [Fact]
    public void A_thousand_visits_leave_no_open_connections()
    {
        var ada = LogIn("Ada");
        for (int visit = 0; visit < 1000; visit++)
        {
            // Without pauses, the service would refuse so many logins.
            Service.Advance(TimeSpan.FromSeconds(1));
            using var session = ada.Enter();
            Assert.Equal(RoomLogin.Accepted, session.LoginResult());

            // Half of the visits end with a logout, and the others with a lost connection.
            if (visit % 2 == 0)
                new CS_LEAVE_REQ().Send(session);
        }

        Assert.True(
            SpinWait.SpinUntil(() => InService(() => Service.RoomServer.ConnectionCount) == 0, TimeSpan.FromSeconds(30))
        );
    }

    /// <summary>Logs in to a room. If the login is refused, the service must also close the connection.</summary>
    private static RoomLogin TryEnter(BarePlayer player, Action<CS_LOGIN_REQ> change)
    {
        using var session = player.Enter(change);
        if (session.LoginResult() != RoomLogin.Accepted)
            session.AwaitClose();
        return session.LoginResult();
    }

    private static bool IsAccepted(CS_CHANGEGROUP_ACK reply) => reply.btResult == 0;

    private static CS_CHANGEGROUP_ACK ChangeChannel(BareSession player, int channel)
    {
        new CS_CHANGEGROUP_REQ { nGroup = channel, nMapID = StageIds.Trial }.Send(player);
        return player.Next<CS_CHANGEGROUP_ACK>();
    }

    private static CS_CHANGEGROUP_ACK Follow(BareSession guest, long host)
    {
        new CS_CHANGEGROUP_REQ { lTargetID = host }.Send(guest);
        return guest.Next<CS_CHANGEGROUP_ACK>();
    }

    private List<BareSession> EnterTrial(int count) =>
        [
            .. Enumerable
                .Range(1, count)
                .Select(number => LogIn($"Player{number}").Enter(login => login.nMapID = StageIds.Trial)),
        ];

    private BareSession Enter(string name, int stage) =>
        LogInWithHero(name, level: 23).Enter(login => login.nMapID = stage);
}
