using Orvane.Peer;

namespace Orvane.Service.Tests;

/// <summary>Tests who can enter a room, and in which channel and team the player gets a place.</summary>
public class RoomLoginTests : RunningService
{
    private const int PlacesInTrial = 15;
    private const int PlacesInBattlefield = 8;

    [Fact]
    public void A_room_login_is_refused_if_a_single_value_is_wrong()
    {
        const GROUP_TYPE UnknownKindOfRoom = GROUP_TYPE.COUNT;
        const long NumberOfOtherDevice = 99;
        var ada = LogIn("Ada");

        Assert.Equal(RoomLogin.WrongVersion, TryEnter(ada, login => login.nCSVersion--));
        Assert.Equal(RoomLogin.Refused, TryEnter(ada, login => login.lUserID++));
        Assert.Equal(RoomLogin.Refused, TryEnter(ada, login => login.strName = "Eve"));
        Assert.Equal(RoomLogin.Refused, TryEnter(ada, login => login.eType = UnknownKindOfRoom));
        Assert.Equal(RoomLogin.OtherDevice, TryEnter(ada, login => login.lSeqNo = NumberOfOtherDevice));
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

    /// <summary>Players sign in to the web server before they enter a room.</summary>
    [Fact]
    public void A_room_can_be_entered_only_from_the_IP_address_of_the_latest_sign_in()
    {
        var ada = LogIn("Ada");

        // Pretend that Ada has signed in from another address.
        InService(() => Service.Db.Execute($"UPDATE room_pass SET address = '127.0.0.9'"));
        Assert.Equal(RoomLogin.Refused, ada.EnterRoom().LoginResult());

        // Now she signs in from the same address from which she enters the room.
        ada.LogIn();
        Assert.Equal(RoomLogin.Accepted, ada.EnterRoom().LoginResult());
    }

    /// <summary>At the first login to a room, a game gets a sequence number, with which it can reconnect.</summary>
    [Fact]
    public void A_game_can_reconnect_after_a_service_restart_but_not_after_another_device_has_taken_over()
    {
        var ada = LogIn("Ada");
        long sequenceNumber = ada.EnterRoom().LoginReply.lSeqNo;

        Service.Restart();
        var session = Reconnect();
        Assert.Equal(RoomLogin.Accepted, session.LoginResult());

        LetAnotherDeviceTakeOver();
        Assert.Equal(RoomLogin.OtherDevice, ReadReasonOfClosing(session));
        Assert.Equal(RoomLogin.OtherDevice, Reconnect().LoginResult());

        BareSession Reconnect() => ada.EnterRoom(login => login.lSeqNo = sequenceNumber);

        void LetAnotherDeviceTakeOver()
        {
            // All calls of a test player come from the same device. So pretend that Ada has played on another one until
            // now. Then this call takes over from it, and ends its session.
            InService(() => Service.Db.Execute($"UPDATE account SET device = 'other'"));
            ada.Call(KQ_API.kq_chg_device, 1, ada.Name, ada.Account);
        }
    }

    [Fact]
    public void If_a_player_enters_a_room_twice_the_first_session_is_closed()
    {
        var ada = LogIn("Ada");
        var watcher = LogIn("Bo").EnterRoom();
        var firstSession = ada.EnterRoom();

        // For example, Ada has started the game a second time.
        ada.EnterRoom();

        Assert.Equal(RoomLogin.OtherDevice, ReadReasonOfClosing(firstSession));

        // The other players in the room are told that Ada has left, and nothing else.
        Assert.Equal("Ada", watcher.Receive<CS_LEAVE_ACK>().strName);
        Assert.Empty(watcher.ReadWaitingMessages());
    }

    [Fact]
    public void Players_who_find_a_channel_full_enter_the_next_one()
    {
        var players = EnterTrial(PlacesInTrial + 1);

        Assert.All(players[..^1], player => Assert.Equal(1, ChannelOf(player)));
        Assert.Equal(2, ChannelOf(players[^1]));
    }

    [Fact]
    public void The_list_of_channels_shows_how_many_players_each_has_and_whether_others_can_enter()
    {
        // The first channel gets full, so the last player is alone in the second one.
        var lastPlayer = EnterTrial(PlacesInTrial + 1)[^1];

        new CS_GAMEROOMLIST_REQ().Send(lastPlayer);
        var channels = lastPlayer.Receive<CS_GAMEROOMLIST_ACK>();

        // The third channel is empty. The list always has one for players who want to be alone.
        Assert.Equal([1, 2, 3], channels.lstGroup);
        // In a trial, all players are in the first team.
        int[] playerCounts = [PlacesInTrial, 1, 0];
        Assert.Equal(playerCounts, channels.lstTeam1);
        Assert.Equal([false, true, true], channels.lstCanEnter);
    }

    [Fact]
    public void Players_can_change_to_another_channel_only_if_it_has_a_place()
    {
        var players = EnterTrial(PlacesInTrial + 1);

        Assert.False(IsAccepted(ChangeChannel(players[^1], channel: 1)));
        Assert.True(IsAccepted(ChangeChannel(players[0], channel: 2)));
    }

    [Fact]
    public void Invited_players_are_led_to_the_channel_of_the_host()
    {
        var players = EnterTrial(PlacesInTrial + 1);
        var guest = players[0];
        var host = players[^1];

        host.Invite(guest);
        var destination = Follow(guest, host.Account);

        Assert.True(IsAccepted(destination));
        Assert.Equal(2, destination.nGroup);
        Assert.Equal(StageIds.Trial, destination.nMapID);
        Assert.Equal(Service.RoomPort, destination.nPort);
    }

    [Theory]
    [InlineData(StageIds.Trial, PlacesInTrial)]
    [InlineData(StageIds.Battlefield, PlacesInBattlefield)]
    public void The_last_place_beside_the_host_is_kept_for_a_guest_who_is_on_the_way(int stage, int places)
    {
        var host = EnterWithOnePlaceLeft("Host", stage, places);
        var guest = LogInWithHero("Guest", level: 23);

        // The guest accepts the invitation. From now on, the last place is kept for them.
        int channel = AcceptInvitation(host, guest.EnterRoom());

        // Somebody else is faster than the guest, but has to use the second channel.
        Assert.Equal(2, ChannelOf(Enter("Faster", stage)));

        // The guest gets the place.
        var guestInStage = guest.EnterRoom(login =>
        {
            login.nMapID = stage;
            login.nGroupID = channel;
        });
        Assert.Equal(ChannelOf(host), ChannelOf(guestInStage));
    }

    [Theory]
    [InlineData(StageIds.Trial, PlacesInTrial)]
    [InlineData(StageIds.Battlefield, PlacesInBattlefield)]
    public void If_a_guest_returns_to_town_the_place_that_was_kept_is_free_for_others(int stage, int places)
    {
        var host = EnterWithOnePlaceLeft("Host", stage, places);
        var guest = LogInWithHero("Guest", level: 23);

        // From now on, the last place is kept for the guest.
        AcceptInvitation(host, guest.EnterRoom());

        // But the guest enters the town again, and not the stage of the host.
        guest.EnterRoom();

        Assert.Equal(ChannelOf(host), ChannelOf(Enter("Next", stage)));
    }

    [Fact]
    public void If_a_guest_does_not_arrive_within_two_minutes_the_place_that_was_kept_is_free_for_others()
    {
        var host = EnterWithOnePlaceLeft("Host", StageIds.Trial, PlacesInTrial);
        AcceptInvitation(host, LogInWithHero("Guest", level: 23).EnterRoom());

        Service.AdvanceClock(TimeSpan.FromMinutes(2));

        Assert.Equal(ChannelOf(host), ChannelOf(Enter("Next", StageIds.Trial)));
    }

    [Fact]
    public void A_thousand_visits_leave_no_open_connections()
    {
        var ada = LogIn("Ada");
        for (int visit = 0; visit < 1000; visit++)
        {
            // Without pauses, the service would refuse so many logins.
            Service.AdvanceClock(TimeSpan.FromSeconds(1));
            using var session = ada.EnterRoom();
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
        using var session = player.EnterRoom(change);
        if (session.LoginResult() != RoomLogin.Accepted)
            session.WaitUntilClosed();
        return session.LoginResult();
    }

    private static bool IsAccepted(CS_CHANGEGROUP_ACK reply) => reply.btResult == 0;

    private static CS_CHANGEGROUP_ACK ChangeChannel(BareSession player, int channel)
    {
        new CS_CHANGEGROUP_REQ { nGroup = channel, nMapID = StageIds.Trial }.Send(player);
        return player.Receive<CS_CHANGEGROUP_ACK>();
    }

    private static CS_CHANGEGROUP_ACK Follow(BareSession guest, long host)
    {
        new CS_CHANGEGROUP_REQ { lTargetID = host }.Send(guest);
        return guest.Receive<CS_CHANGEGROUP_ACK>();
    }

    /// <summary>Invites a guest, who accepts, and returns the channel to which the guest is led.</summary>
    private static int AcceptInvitation(BareSession host, BareSession guest)
    {
        host.Invite(guest);
        return Follow(guest, host.Account).nGroup;
    }

    /// <summary>Returns why the service is about to close a session.</summary>
    private static RoomLogin ReadReasonOfClosing(BareSession session) =>
        (RoomLogin)session.Receive<CS_LOGIN_ACK>().nResult;

    private static int ChannelOf(BareSession player) => player.LoginReply.nGroupID;

    /// <summary>Lets players enter a trial, one after the other.</summary>
    private List<BareSession> EnterTrial(int count) =>
        [
            .. Enumerable
                .Range(1, count)
                .Select(number => LogIn($"Player{number}").EnterRoom(login => login.nMapID = StageIds.Trial)),
        ];

    /// <summary>Enters a stage, and lets others follow until the channel has only one place left.</summary>
    private BareSession EnterWithOnePlaceLeft(string name, int stage, int places)
    {
        var player = Enter(name, stage);
        for (int other = 2; other < places; other++)
            Enter($"Other{other}", stage);
        return player;
    }

    private BareSession Enter(string name, int stage) =>
        LogInWithHero(name, level: 23).EnterRoom(login => login.nMapID = stage);
}
