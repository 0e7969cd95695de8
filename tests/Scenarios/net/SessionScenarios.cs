using static P6NetCommon.GROUP_TYPE;

namespace Orvane.Scenarios;

public sealed class SessionScenarios : IDisposable
{
    private const int FramesToReconnect = 3000;

    private static readonly GROUP_TYPE[] Chain = [GAME_ROOM, CHAT_CHANNEL, CHAT_GUILD];

    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Lost_sessions_reconnect_in_order_even_after_a_service_restart()
    {
        var player = SignInWithGuild();
        Action[] breaks = [() => Order("drop"), scenario.Service.Restart];
        foreach (var cut in breaks)
        {
            cut();
            player.WaitFor(() => !Chain.Any(player.IsOnline), seconds: 0);
            Assert.Equal(Chain, OrderOfLogins(player));
        }

        Assert.Equal("Play", player.StartAndReturn("blade").TextOf("start"));
    }

    [Fact]
    public void The_guild_chat_reconnects_to_the_new_guild_when_the_player_changes_guilds()
    {
        var player = SignInWithGuild();
        Order("guild Aldric Dusk");

        player.Run(player.Account.Load(null));

        player.WaitFor(
            () => Order("who") == "Aldric: chat 1\nAldric: guild 2\nAldric: room 1" && Chain.All(player.IsOnline),
            seconds: 0
        );
    }

    [Fact]
    public void The_guild_chat_still_connects_if_loading_the_guild_fails_at_sign_in()
    {
        var player = SignInWithGuild();

        // Save the settings, as changing an option does. The next start then knows the player's account.
        player.Ask(() => KQ_ResMGR.a_inst).SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        scenario.Faults.Fail(Wire.KQ_API.kq_guild_load, Service.Fault.Cut);
        player.Ask(() => KQ_ResMGR.a_inst).Restart();
        player.WaitFor(() => !Chain.Any(player.IsOnline), Player.FramesToAScene);
        player.WaitAndTap("enter", Player.FramesToAScene);
        player.TapButton("text_key_ui_ignore");

        player.SignIn().WaitFor(() => Chain.All(player.IsOnline));
        Assert.Equal("Dawn", player.Account.a_vGuild?.a_strGuildName);
    }

    [Fact]
    public void The_chat_reconnects_after_ten_seconds_unless_all_sessions_were_closed()
    {
        var player = SignInWithGuild();
        var chat = Session(player, CHAT_CHANNEL);
        scenario.Service.RoomServer.Disconnect(type: CHAT_CHANNEL);
        player.WaitFor(() => !chat.a_bConnect, seconds: 0);
        player.Wait(9.9f);
        Assert.False(chat.a_bConnect);
        player.Wait(0.2f);
        player.WaitFor(() => chat.a_bReady, seconds: 0);

        scenario.Service.RoomServer.Disconnect(type: CHAT_CHANNEL);
        player.WaitFor(() => !chat.a_bConnect, seconds: 0);
        player.AddLayouts(("scenes/elsewhere", """<scene base="plain"><KQ_UIBase /></scene>"""));
        player.GoTo("elsewhere");
        KQ_ResMGR.a_inst.a_vNetworkCtrl.CloseAllSession();
        player.Wait(12);
        Assert.False(chat.a_bConnect);
    }

    [Fact]
    public void Computer_sleep_closes_all_sessions_and_they_reconnect_afterwards()
    {
        var player = SignInWithGuild();
        player.Client.SetPaused(true);
        Assert.True(SpinWait.SpinUntil(() => InService(() => scenario.Service.RoomServer.ConnectionCount) == 0, 30000));

        player.Client.SetPaused(false);
        player.WaitFor(() => !Chain.Any(player.IsOnline), seconds: 0);
        Assert.Equal(Chain, OrderOfLogins(player));
        Assert.True(player.CanTap("start"));
    }

    [Fact]
    public void A_screen_that_finishes_loading_during_computer_sleep_joins_its_room_afterwards()
    {
        var player = SignInWithGuild();
        player.Ask(() => KQ_ResMGR.a_inst).LoadScene(KQ_ResMGR.CharacterScene);
        player.Client.SetPaused(true);
        player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        player.Wait(1);
        Assert.False(Session(player, GAME_ROOM).a_bConnect);

        player.Client.SetPaused(false);
        player.WaitFor(() => Chain.All(player.IsOnline) && player.CanTap("start"));
    }

    [Fact]
    public void A_lost_server_connection_asks_to_retry_and_retrying_reconnects()
    {
        var player = scenario.Start().SignIn();
        scenario.Service.Stop();
        player.WaitForText("Can't connect to the server", FramesToReconnect);
        Assert.Equal(2, Session(player, GAME_ROOM).a_iDelayConnect);

        scenario.Service.Start();
        player.TapButton("text_key_ui_popup_retry");
        player.WaitFor(() => player.IsOnline(CHAT_CHANNEL) && player.CanTap("start"), FramesToReconnect);
    }

    [Fact]
    public void The_chat_can_change_its_channel_and_a_refused_change_shows_a_message()
    {
        var player = SignInWithGuild();
        var chat = Session(player, CHAT_CHANNEL);
        chat.SendCS_CHANGEGROUP_REQ(12, 0, 0);
        player.WaitFor(() => chat is { a_iGroupID: 12, a_bReady: true }, seconds: 0);

        chat.SendCS_CHANGEGROUP_REQ(-1, 0, 0);
        player.WaitForText("You can't enter that channel");
        Assert.Equal(12, chat.a_iGroupID);
        Assert.All(Chain, type => Assert.True(player.IsOnline(type)));
    }

    [Fact]
    public void A_maintenance_notice_counts_down_closes_all_sessions_and_restarts_the_game()
    {
        var player = SignInWithGuild();
        Order("maintenance");

        player.WaitForText("Restarting for maintenance");
        player.RunTo(KQ_ResMGR.PatchScene);
        player.WaitForText(player.Ask(() => Localization.Get("text_key_ui_detail")));
        player.Wait(12);
        Assert.All(Chain, type => Assert.False(Session(player, type).a_bConnect));
    }

    private static KQ_Session Session(Player player, GROUP_TYPE type) =>
        player.Ask(() => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(type)!);

    private static List<GROUP_TYPE> OrderOfLogins(Player player)
    {
        List<GROUP_TYPE> order = [];
        player.WaitFor(
            () =>
            {
                order.AddRange([.. Chain.Where(player.IsOnline).Except(order)]);
                return order.Count == Chain.Length;
            },
            FramesToReconnect
        );
        return order;
    }

    private string Order(string order) =>
        Service.ServiceCommands.Send(scenario.Service.DataFolder, scenario.Service.WebPort, order);

    private T InService<T>(Func<T> work) => scenario.Service.Run(work).GetAwaiter().GetResult();

    private Player SignInWithGuild()
    {
        var player = scenario.Start().SignIn();
        Assert.False(Session(player, CHAT_GUILD).a_bConnect);
        Order("guild Aldric Dawn");

        player = scenario.Restart(player).SignIn();
        player.WaitFor(() => Chain.All(player.IsOnline), seconds: 0);
        return player;
    }
}
