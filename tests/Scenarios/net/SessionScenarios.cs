using Orvane.Service;
using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Scenarios;

/// <summary>
/// Each game has three sessions with the room server: one for the room where the player is, one for the chat, and one
/// for the chat of the guild.
/// </summary>
public sealed class SessionScenarios : IDisposable
{
    private const int FramesToReconnect = 3000;

    /// <summary>All sessions, in the order in which the game connects them.</summary>
    private static readonly GROUP_TYPE[] AllSessions = [GAME_ROOM, CHAT_CHANNEL, CHAT_GUILD];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Lost_sessions_reconnect_in_order_even_after_a_service_restart()
    {
        var player = SignInWithGuild();

        // The service closes all connections.
        SendCommand("drop");
        WaitUntilOffline(player);
        Assert.Equal(AllSessions, WaitForReconnection(player));

        scenario.Service.Restart();
        WaitUntilOffline(player);
        Assert.Equal(AllSessions, WaitForReconnection(player));

        // The game still works.
        Assert.Equal("Play", player.StartAndReturn("blade").TextOf("start"));
    }

    [Fact]
    public void The_guild_chat_reconnects_to_the_new_guild_when_the_player_changes_guilds()
    {
        var player = SignInWithGuild();

        // "Dusk" is the second guild of this service.
        SendCommand("guild Aldric Dusk");
        player.Run(player.Account.Load(onFinish: null));

        // The service lists the sessions of all players, each with the number of its channel, guild or room.
        const string AllSessionsInNewGuild = "Aldric: chat 1\nAldric: guild 2\nAldric: room 1";
        player.WaitFor(() => SendCommand("who") == AllSessionsInNewGuild && IsOnline(player), seconds: 0);
    }

    [Fact]
    public void The_guild_chat_still_connects_if_loading_the_guild_fails_at_sign_in()
    {
        var player = SignInWithGuild();

        // Save the settings, as changing an option does. The next start then knows the player's account.
        player.Ask(() => KQ_ResMGR.a_inst).SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);

        // At the next sign-in, the reply with the guild is damaged. The player ignores the error message.
        scenario.Faults.Fail(Wire.KQ_API.kq_guild_load, Fault.Cut);
        player.Ask(() => KQ_ResMGR.a_inst).Restart();
        player.WaitFor(() => !AllSessions.Any(player.IsOnline), Player.FramesToAScene);
        player.WaitAndTap("enter", Player.FramesToAScene);
        player.TapButton("text_key_ui_ignore");

        player.SignIn().WaitFor(() => IsOnline(player));
        Assert.Equal("Dawn", player.Account.a_vGuild?.a_strGuildName);
    }

    [Fact]
    public void The_chat_reconnects_ten_seconds_after_it_was_lost()
    {
        var player = SignInWithGuild();
        var chat = Session(player, CHAT_CHANNEL);
        DisconnectChat(player);

        player.Wait(9.9f);
        Assert.False(chat.a_bConnect);

        player.Wait(0.2f);

        // The ten seconds are over. While the game connects, the clock stands still.
        player.WaitFor(() => chat.a_bReady, seconds: 0);
    }

    [Fact]
    public void A_lost_chat_does_not_reconnect_after_the_game_has_closed_all_sessions()
    {
        var player = SignInWithGuild();
        DisconnectChat(player);

        // On this screen, the game needs no session.
        player.AddLayouts(("scenes/elsewhere", """<scene base="plain"><KQ_UIBase /></scene>"""));
        player.GoTo("elsewhere");
        KQ_ResMGR.a_inst.a_vNetworkCtrl.CloseAllSession();

        // A lost chat would connect again after ten seconds.
        player.Wait(12);
        Assert.False(Session(player, CHAT_CHANNEL).a_bConnect);
    }

    [Fact]
    public void Computer_sleep_closes_all_sessions_and_they_reconnect_afterwards()
    {
        var player = SignInWithGuild();
        player.FallAsleep();
        Assert.True(SpinWait.SpinUntil(() => CountConnections() == 0, 30_000));

        // The computer wakes up. First the game notices that it has lost its sessions.
        player.WakeUp();
        WaitUntilOffline(player);
        Assert.Equal(AllSessions, WaitForReconnection(player));
        Assert.True(player.CanTap("start"));

        int CountConnections() => scenario.InService(service => service.RoomServer.ConnectionCount);
    }

    [Fact]
    public void A_screen_that_finishes_loading_during_computer_sleep_joins_its_room_afterwards()
    {
        var player = SignInWithGuild();

        // The computer falls asleep while the screen is loading.
        player.Ask(() => KQ_ResMGR.a_inst).LoadScene(KQ_ResMGR.CharacterScene);
        player.FallAsleep();
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.Wait(1);
        Assert.False(Session(player, GAME_ROOM).a_bConnect);

        player.WakeUp();

        player.WaitFor(() => IsOnline(player) && player.CanTap("start"));
    }

    [Fact]
    public void A_lost_server_connection_asks_to_retry_and_retrying_reconnects()
    {
        var player = scenario.Start().SignIn();
        scenario.Service.Stop();
        player.WaitForText("Can't connect to the server", FramesToReconnect);

        // The game has tried twice to connect again before it asks.
        Assert.Equal(2, Session(player, GAME_ROOM).a_iDelayConnect);

        scenario.Service.Start();
        player.TapButton("text_key_ui_popup_retry");

        player.WaitFor(() => player.IsOnline(CHAT_CHANNEL) && player.CanTap("start"), FramesToReconnect);
    }

    [Fact]
    public void The_chat_can_change_its_channel_and_a_refused_change_shows_a_message()
    {
        const int NewChannel = 12;
        const int InvalidChannel = -1;
        var player = SignInWithGuild();
        var chat = Session(player, CHAT_CHANNEL);

        chat.SendCS_CHANGEGROUP_REQ(NewChannel, nMapID: 0, lTargetID: 0);
        player.WaitFor(() => chat.a_iGroupID == NewChannel && chat.a_bReady, seconds: 0);

        // The service refuses this one, so the chat stays where it is.
        chat.SendCS_CHANGEGROUP_REQ(InvalidChannel, nMapID: 0, lTargetID: 0);
        player.WaitForText("You can't enter that channel");
        Assert.Equal(NewChannel, chat.a_iGroupID);
        Assert.True(IsOnline(player));
    }

    [Fact]
    public void A_maintenance_notice_counts_down_closes_all_sessions_and_restarts_the_game()
    {
        var player = SignInWithGuild();
        SendCommand("maintenance");

        player.WaitForText("Restarting for maintenance");
        player.RunTo(KQ_ResMGR.PatchScene);

        // After the countdown, the first screen says that there is maintenance, and offers details.
        player.WaitForText(player.Ask(() => Localization.Get("text_key_ui_detail")));

        // Lost sessions would connect again after ten seconds. But these wait until the player signs in.
        player.Wait(12);
        Assert.All(AllSessions, type => Assert.False(Session(player, type).a_bConnect));
    }

    private static bool IsOnline(Player player) => AllSessions.All(player.IsOnline);

    private static KQ_Session Session(Player player, GROUP_TYPE type) =>
        player.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(type)!);

    // The clock stands still, so that the game can't reconnect before the test has noticed the loss.
    private static void WaitUntilOffline(Player player) =>
        player.WaitFor(() => !AllSessions.Any(player.IsOnline), seconds: 0);

    /// <summary>Waits until all sessions are connected, and returns them in the order in which that happened.</summary>
    private static List<GROUP_TYPE> WaitForReconnection(Player player)
    {
        List<GROUP_TYPE> connected = [];
        player.WaitFor(
            () =>
            {
                connected.AddRange([.. AllSessions.Where(player.IsOnline).Except(connected)]);
                return connected.Count == AllSessions.Length;
            },
            FramesToReconnect
        );
        return connected;
    }

    private void DisconnectChat(Player player)
    {
        var chat = Session(player, CHAT_CHANNEL);
        scenario.Disconnect(player, CHAT_CHANNEL);
        player.WaitFor(() => !chat.a_bConnect, seconds: 0);
    }

    /// <summary>Sends a command to the running service, as developers do, and returns its answer.</summary>
    private string SendCommand(string command) =>
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, command);

    /// <summary>Starts a player who is in the guild "Dawn", and waits until all sessions are connected.</summary>
    private Player SignInWithGuild()
    {
        var player = scenario.Start().SignIn();
        Assert.False(Session(player, CHAT_GUILD).a_bConnect);
        SendCommand("guild Aldric Dawn");

        player = scenario.Restart(player).SignIn();
        player.WaitFor(() => IsOnline(player), seconds: 0);
        return player;
    }
}
