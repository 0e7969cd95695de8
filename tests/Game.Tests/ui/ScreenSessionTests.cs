using System.Net;
using System.Net.Sockets;

namespace Orvane.Game.Tests;

public sealed class ScreenSessionTests : IDisposable
{
    // This socket is bound but does not listen, so every connection is refused and no other test can take the port.
    private readonly Socket deadEnd = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
    private readonly ScreenClient game = new(nameof(NetworkedScreen));

    public ScreenSessionTests()
    {
        deadEnd.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        Room.SetConnectionInfo("127.0.0.1", ((IPEndPoint)deadEnd.LocalEndPoint!).Port);
    }

    private static KQ_Session Room => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!;

    private int Failures => game.LogLines.Count(line => line.Contains($"has closed: {SOCK_ERROR.CONNECT}"));

    private bool IsWaiting => game.Find("popup_wait") != null && !game.Screen.a_vUICamera!.Enabled;

    public void Dispose()
    {
        deadEnd.Dispose();
        game.Dispose();
    }

    [Fact]
    public void The_third_failed_connection_attempt_asks_the_player_and_Retry_tries_again()
    {
        game.Screen.InitGameSession();
        game.WaitFor(() => Failures == 1);
        game.Wait(2.5f);
        Assert.Equal((1, true), (Failures, IsWaiting));

        // Each refusal is awaited separately, because a slow refusal would use up the frames that the next pause needs.
        game.WaitFor(() => Failures == 2);
        game.WaitForText("Can't connect to the server.");
        Assert.Equal((3, false), (Failures, IsWaiting));

        game.Screen.OnSessionClose(Room, SOCK_ERROR.RECEIVE);
        game.Settle();
        game.Back();
        Assert.Equal((3, 1), (Failures, game.Popups));

        game.Tap("Retry");
        game.WaitFor(() => Failures == 4);
        game.WaitAndTap("Quit");
        Assert.True(game.Client.WantsToQuit);
    }

    [Theory]
    [InlineData(SOCK_ERROR.TIMEOUT, true, true)]
    [InlineData(SOCK_ERROR.SELF, true, false)]
    [InlineData(SOCK_ERROR.NONE, true, false)]
    [InlineData(SOCK_ERROR.TIMEOUT, false, false)]
    public void Only_networked_screens_reconnect_at_once_after_a_lost_connection(
        SOCK_ERROR reason,
        bool networked,
        bool reconnects
    )
    {
        if (!networked)
            Scenes.Load("elsewhere");

        game.Screen.OnSessionClose(Room, reason);
        game.Step();

        Assert.Equal(reconnects, IsWaiting);
        if (reconnects)
            game.WaitFor(() => Failures == 1);
    }

    [Theory]
    [InlineData(5, "another device")]
    [InlineData(6, "new version")]
    [InlineData(3, null)]
    public void A_refused_login_closes_the_wait_popup_and_shows_the_reason_once(int code, string? message)
    {
        game.Screen.BeginNetworkWaitUI();
        Assert.Equal(message == null, game.Screen.OnSessionLoginError(code));
        game.Screen.OnSessionLoginError(code);
        game.Settle();

        Assert.Equal((message == null ? 0 : 1, true), (game.Popups, game.Screen.a_vUICamera!.Enabled));
        Assert.True(message == null || game.Shows(message));
    }

    [Fact]
    public void The_quit_question_can_be_answered_over_the_network_wait_popup_which_then_stays()
    {
        game.Screen.BeginNetworkWaitUI();
        game.Screen.OnQuitApplication();
        game.WaitAndTap("Continue");

        Assert.True(IsWaiting);
    }

    [Fact]
    public void A_quit_question_that_was_open_before_the_network_wait_can_still_be_answered()
    {
        game.Screen.OnQuitApplication();
        game.Settle();
        game.Screen.BeginNetworkWaitUI();
        game.Settle();
        game.Tap("Quit");
        Assert.True(game.Client.WantsToQuit);
    }

    [Fact]
    public void A_maintenance_notice_counts_down_from_five_and_restarts_the_game()
    {
        KQ_ResMGR.a_inst.a_strLastScene = "elsewhere";
        KQ_ChattingMGR.a_inst.a_vChatLog.Add(new KQ_ChatInfo());
        game.Screen.OnCS_MAINTAIN_ACK(Room, new CS_MAINTAIN_ACK());
        game.Screen.OnCS_MAINTAIN_ACK(Room, new CS_MAINTAIN_ACK());
        game.Back();
        var notice = Assert.Single(game.Screen.a_vPopupUIs!.Children).Find<Label>()!;

        var read = new List<string>();
        for (var frame = 0; frame < 400 && !KQ_ResMGR.a_inst.a_bIsSwitching; frame++)
        {
            read.Add(notice.Text);
            game.Step();
        }

        Assert.Equal("54321", string.Concat(read.Distinct().Select(text => text.Single(char.IsDigit))));
        game.Screen.ForceAutoUpdate();
        Assert.Equal(read[^1], notice.Text);
        game.WaitFor(() => Scenes.Current == "ui_scene_start");
        Assert.Empty(KQ_ChattingMGR.a_inst.a_vChatLog);
    }

    [Fact]
    public void A_deferred_shutdown_notice_counts_down_only_when_forced_even_while_paused()
    {
        game.Screen.ForceAutoUpdate();
        Assert.Equal((0, true), (game.Popups, game.Screen.a_vUICamera!.Enabled));

        game.Screen.BeginAutoUpdate(KQ_AutoExitType.Shutdown);
        game.Screen.a_eAutoUpdate = KQ_AutoUpdateMsgType.After_Completion_Progress;
        Scenes.Find<KQ_AutoUpdateMsgCtrl>()!.ResetAutoUpdateMsg(KQ_AutoExitType.Shutdown);
        game.Wait(6);
        Assert.True(game.Shows("when this stage ends"));

        Time.Scale = 0;
        game.Screen.ForceAutoUpdate();
        game.Step();
        Assert.True(game.Shows("in 5s"));
        game.WaitFor(() => Scenes.Current == KQ_ResMGR.StartScene);
    }

    [Fact]
    public void Unit_records_are_sent_only_from_networked_screens_with_a_ready_room()
    {
        var unit = new SceneObject("unit").Add<UnitInRoom>();
        Assert.Null(game.Screen.CheckSession(GROUP_TYPE.GAME_ROOM));
        unit.SendCC_FIXLOCATION(null, 7);
        unit.SendCC_FIXLOCATION(new CC_FIXLOCATION(), 7);
        unit.SendCC_CHAR_UNIT(null, 3, true);
        Scenes.Load("elsewhere");
        unit.SendCC_ARENAGIVEUP(new CC_ARENAGIVEUP());

        Assert.Equal([(7, typeof(CC_FIXLOCATION)), (0, typeof(CC_CHAR_UNIT))], unit.Session.Sent);
    }

    private sealed class UnitInRoom : KQ_CompBase
    {
        public RecordingSession Session { get; } = new();

        public override KQ_Session? CheckSession(GROUP_TYPE eType) => Session;
    }

    private sealed class RecordingSession : KQ_Session
    {
        public List<(long Target, Type Record)> Sent { get; } = [];

        public override void SendCS_BROADCASTING(long lTargetID, CC_RECORD vCC) => Sent.Add((lTargetID, vCC.GetType()));
    }
}
