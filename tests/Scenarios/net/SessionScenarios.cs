using Orvane.Service;
using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Scenarios;

/// <summary>
/// In town, each game has three sessions with the room server: one for the room where the player is, one for the chat,
/// and one for the chat of the guild.
/// </summary>
public sealed class SessionScenarios : IDisposable
{
    private const string Town = KQ_Constant.m_strSceneTown;
    private const int FramesToReconnect = 3000;

    private static readonly GROUP_TYPE[] AllSessions = [GAME_ROOM, CHAT_CHANNEL, CHAT_GUILD];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>
    /// The game has a session for the room where the player is, one for the chat, and one for the chat of the guild.
    /// </summary>
    [Fact]
    public void Lost_sessions_reconnect_beginning_with_the_room_even_after_a_service_restart()
    {
        GROUP_TYPE[] expectedOrder = [GAME_ROOM, CHAT_CHANNEL, CHAT_GUILD];
        var player = SignInWithGuild();

        // The service closes all connections.
        SendCommand("drop");
        WaitUntilOffline(player);
        Assert.Equal(expectedOrder, WaitForReconnection(player));

        scenario.Service.Restart();
        WaitUntilOffline(player);
        Assert.Equal(expectedOrder, WaitForReconnection(player));

        // The player can act again.
        player.ArriveInTown();
    }

    [Fact]
    public void The_guild_chat_reconnects_to_the_new_guild_when_the_player_changes_guilds()
    {
        var player = SignInWithGuild();

        // The player "Aldric" changes to "Dusk", the second guild. The game learns of it when it loads the account.
        SendCommand("guild Aldric Dusk");
        player.Run(player.Account.Load(onFinish: null));

        // The service lists all sessions, each with the number of its channel, guild or room.
        string sessionsInSecondGuild = string.Join('\n', "Aldric: chat 1", "Aldric: guild 2", "Aldric: room 1");
        ExpectAtOnce(player, () => SendCommand("who") == sessionsInSecondGuild && IsOnline(player));
    }

    [Fact]
    public void The_guild_chat_still_connects_if_loading_the_guild_fails_at_sign_in()
    {
        var player = SignInWithGuild().WaitUntilIdle();

        // At the next sign-in, the reply with the guild is damaged. The player ignores the error message.
        scenario.Faults.Fail(Wire.KQ_API.kq_guild_load, Fault.Cut);
        ReturnToTitle(player);
        player.WaitAndTap("enter", Player.FramesToAScene);
        player.TapButton("text_key_ui_ignore");

        // The game loads the guild again, and connects to its chat.
        player.SignIn().GoTo(Town).WaitFor(() => IsOnline(player));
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

        // Now the ten seconds are over.
        player.Wait(0.2f);
        ExpectAtOnce(player, () => chat.a_bReady);
    }

    [Fact]
    public void A_lost_chat_does_not_reconnect_after_the_game_has_closed_all_sessions()
    {
        var player = SignInWithGuild();
        DisconnectChat(player);

        // The game closes all sessions on an empty screen, which needs none.
        player.AddLayouts(("scenes/empty", """<scene base="plain"><KQ_UIBase /></scene>"""));
        player.GoTo("empty");
        KQ_ResMGR.a_inst.a_vNetworkCtrl.CloseAllSession();

        // Otherwise, the chat would connect again after ten seconds.
        player.Wait(12);
        Assert.False(Session(player, CHAT_CHANNEL).a_bConnect);
    }

    [Fact]
    public void Computer_sleep_closes_all_sessions_and_they_reconnect_afterwards()
    {
        var player = SignInWithGuild();
        player.SuspendComputer();
        Assert.True(SpinWait.SpinUntil(() => CountConnections() == 0, 30_000));

        // The computer wakes up. First the game notices that it has lost its sessions.
        player.ResumeComputer();
        WaitUntilOffline(player);
        Assert.Equal(AllSessions, WaitForReconnection(player));
        player.ArriveInTown();

        int CountConnections() => scenario.InService(service => service.RoomServer.ConnectionCount);
    }

    [Fact]
    public void A_screen_that_finishes_loading_during_computer_sleep_joins_its_room_afterwards()
    {
        var player = SignInWithGuild();

        // The computer falls asleep while the screen is loading.
        player.InGame(() => KQ_ResMGR.a_inst).LoadScene(Town);
        player.SuspendComputer();

        // The screen finishes loading, but does not join its room yet.
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.Wait(1);
        Assert.False(Session(player, GAME_ROOM).a_bConnect);

        player.ResumeComputer();

        player.WaitFor(() => IsOnline(player));
        player.ArriveInTown();
    }

    [Fact]
    public void A_lost_server_connection_asks_to_retry_and_retrying_reconnects()
    {
        var player = scenario.StartInTown();
        scenario.Service.Stop();
        player.WaitForText("Can't connect to the server", FramesToReconnect);

        // The game has tried twice to connect again before it asks.
        int attemptsToReconnect = Session(player, GAME_ROOM).a_iDelayConnect;
        Assert.Equal(2, attemptsToReconnect);

        // The server works again, and the player presses Retry.
        scenario.Service.Start();
        player.TapButton("text_key_ui_popup_retry");

        player.WaitFor(() => player.IsConnectedTo(CHAT_CHANNEL), FramesToReconnect);
        player.ArriveInTown();
    }

    [Fact]
    public void The_chat_can_change_to_another_channel_and_stays_there_if_the_next_change_is_refused()
    {
        const int NewChannel = 12;
        const int InvalidChannel = -1;
        var player = SignInWithGuild();
        var chat = Session(player, CHAT_CHANNEL);

        chat.SendCS_CHANGEGROUP_REQ(NewChannel, nMapID: 0, lTargetID: 0);
        ExpectAtOnce(player, () => chat.a_iGroupID == NewChannel && chat.a_bReady);

        // The service refuses this change, and the player sees a message.
        chat.SendCS_CHANGEGROUP_REQ(InvalidChannel, nMapID: 0, lTargetID: 0);
        player.WaitForText("You can't enter that channel");
        Assert.Equal(NewChannel, chat.a_iGroupID);
        Assert.True(IsOnline(player));
    }

    [Fact]
    public void Before_maintenance_the_game_counts_down_and_restarts_without_any_session()
    {
        var player = SignInWithGuild();

        SendCommand("maintenance");
        player.WaitForText("Restarting for maintenance");

        // After the countdown, the first screen says that there is maintenance, and has a button for details.
        player.WaitForScene(KQ_ResMGR.PatchScene);
        player.WaitForText(player.InGame(() => Localization.Get("text_key_ui_detail")));

        // Lost sessions would connect again after ten seconds, but these wait until the player signs in.
        player.Wait(12);
        Assert.All(AllSessions, type => Assert.False(Session(player, type).a_bConnect));
    }

    private static bool IsOnline(Player player) => AllSessions.All(player.IsConnectedTo);

    private static KQ_Session Session(Player player, GROUP_TYPE type) =>
        player.InGame(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(type)!);

    /// <summary>
    /// Waits for the condition while no time passes in the game. It can't reconnect a lost session meanwhile, because
    /// that takes some seconds.
    /// </summary>
    private static void ExpectAtOnce(Player player, Func<bool> condition) =>
        player.WaitFor(condition, secondsPerFrame: 0);

    private static void WaitUntilOffline(Player player) =>
        ExpectAtOnce(player, () => !AllSessions.Any(player.IsConnectedTo));

    /// <summary>Waits until all sessions are connected, and returns them in the order in which that happened.</summary>
    private static List<GROUP_TYPE> WaitForReconnection(Player player)
    {
        List<GROUP_TYPE> connected = [];
        player.WaitFor(
            () =>
            {
                connected.AddRange([.. AllSessions.Where(player.IsConnectedTo).Except(connected)]);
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
        ExpectAtOnce(player, () => !chat.a_bConnect);
    }

    /// <summary>Starts the game again from its first screen, without closing the window.</summary>
    private static void ReturnToTitle(Player player)
    {
        // Save the settings, as changing an option does. The game then still knows the player's account.
        player.InGame(() => KQ_ResMGR.a_inst).SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        player.InGame(() => KQ_ResMGR.a_inst).Restart();
        player.WaitFor(() => !AllSessions.Any(player.IsConnectedTo), Player.FramesToAScene);
    }

    /// <summary>Sends a command to the running service, as developers do, and returns its answer.</summary>
    private string SendCommand(string command) =>
        ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, command);

    /// <summary>
    /// Starts a player in town who is in the guild "Dawn", and waits until all sessions are connected.
    /// </summary>
    private Player SignInWithGuild()
    {
        var player = scenario.StartInTown();
        Assert.False(Session(player, CHAT_GUILD).a_bConnect);
        SendCommand("guild Aldric Dawn");

        player = scenario.RestartGame(player).WaitForSignIn().ArriveInTown();
        ExpectAtOnce(player, () => IsOnline(player));
        return player;
    }
}
