using System.Net;
using System.Net.Sockets;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how a screen with other players handles its connection to the room server. In these tests, the room server
/// cannot be reached.
/// </summary>
public sealed class ScreenSessionTests : IDisposable
{
    private const string Failure = "Can't connect to the server.";

    // This socket is bound but does not listen, so every connection is refused and no other test can take the port.
    private readonly Socket deadEnd = new(AddressFamily.InterNetwork, SocketType.Stream, ProtocolType.Tcp);
    private readonly ScreenClient game = new(nameof(NetworkedScreen));

    public ScreenSessionTests()
    {
        deadEnd.Bind(new IPEndPoint(IPAddress.Loopback, 0));
        Room.SetConnectionInfo("127.0.0.1", ((IPEndPoint)deadEnd.LocalEndPoint!).Port);
    }

    private static KQ_Session Room => KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!;

    /// <summary>Number of attempts to connect that have failed.</summary>
    private int FailedAttempts => game.LogLines.Count(line => line.Contains($"has closed: {SOCK_ERROR.CONNECT}"));

    /// <summary>True while the player has to wait for the connection.</summary>
    private bool IsWaiting => game.Find("popup_wait") != null && !game.Screen.a_vUICamera!.Enabled;

    public void Dispose()
    {
        deadEnd.Dispose();
        game.Dispose();
    }

    [Fact]
    public void After_three_failed_attempts_to_connect_players_decide_whether_to_retry()
    {
        game.Screen.InitGameSession();
        WaitForFailedAttempt(1);

        // There is a pause before the next attempt.
        game.Wait(2.5f);
        Assert.Equal(1, FailedAttempts);
        Assert.True(IsWaiting);

        WaitForFailedAttempt(2);
        // The third attempt fails as well. Then the message appears.
        game.WaitForText(Failure);
        Assert.Equal(3, FailedAttempts);
        Assert.False(IsWaiting);

        game.Tap("Retry");
        WaitForFailedAttempt(4);
        game.WaitAndTap("Quit");
        Assert.True(game.Client.WantsToQuit);
    }

    [Fact]
    public void The_question_whether_to_retry_stays_open_until_it_is_answered()
    {
        // The game tries to connect three times. Then the question appears.
        game.Screen.InitGameSession();
        WaitForFailedAttempt(1);
        WaitForFailedAttempt(2);
        game.WaitForText(Failure);

        // Neither another lost connection nor Escape changes anything.
        game.Screen.OnSessionClose(Room, SOCK_ERROR.RECEIVE);
        game.Settle();
        game.Back();

        Assert.Equal(3, FailedAttempts);
        Assert.Equal(1, game.Popups);
    }

    [Fact]
    public void A_screen_with_other_players_connects_again_at_once_after_a_lost_connection()
    {
        game.Screen.OnSessionClose(Room, SOCK_ERROR.TIMEOUT);
        game.Step();

        Assert.True(IsWaiting);
        WaitForFailedAttempt(1);
    }

    [Theory]
    [InlineData(SOCK_ERROR.SELF)]
    [InlineData(SOCK_ERROR.NONE)]
    public void A_connection_that_the_game_has_closed_itself_stays_closed(SOCK_ERROR reason)
    {
        game.Screen.OnSessionClose(Room, reason);
        game.Step();

        Assert.False(IsWaiting);
    }

    [Fact]
    public void A_screen_without_other_players_does_not_need_the_connection()
    {
        // This screen has no other players.
        Scenes.Load("elsewhere");

        game.Screen.OnSessionClose(Room, SOCK_ERROR.TIMEOUT);
        game.Step();

        Assert.False(IsWaiting);
    }

    [Theory]
    [InlineData(5, "another device")]
    [InlineData(6, "new version")]
    public void If_the_room_server_refuses_the_player_a_single_message_says_why(int errorCode, string reason)
    {
        // The player waits for the connection.
        game.Screen.BeginNetworkWaitUI();

        // The refusal arrives twice. The screen handles it itself, so the result is false.
        Assert.False(game.Screen.OnSessionLoginError(errorCode));
        game.Screen.OnSessionLoginError(errorCode);
        game.Settle();

        Assert.Equal(1, game.Popups);
        Assert.True(game.Shows(reason));
        Assert.False(IsWaiting);
    }

    [Fact]
    public void An_unknown_refusal_only_ends_the_waiting()
    {
        const int UnknownError = 3;
        // The player waits for the connection.
        game.Screen.BeginNetworkWaitUI();

        // True means that there is no message for this error.
        Assert.True(game.Screen.OnSessionLoginError(UnknownError));
        game.Settle();

        Assert.Equal(0, game.Popups);
        Assert.True(game.Screen.a_vUICamera!.Enabled);
    }

    [Fact]
    public void While_waiting_for_the_connection_players_can_be_asked_whether_to_quit()
    {
        // This opens the wait popup, which locks the screen.
        game.Screen.BeginNetworkWaitUI();

        // The question whether to quit opens above the wait popup.
        game.Screen.OnQuitApplication();

        game.WaitAndTap("Continue");

        Assert.True(IsWaiting);
    }

    [Fact]
    public void The_question_whether_to_quit_can_still_be_answered_when_the_connection_is_lost()
    {
        game.Screen.OnQuitApplication();
        game.Settle();

        // Now the connection is lost, so a wait popup opens.
        game.Screen.BeginNetworkWaitUI();
        game.Settle();

        game.Tap("Quit");

        Assert.True(game.Client.WantsToQuit);
    }

    [Fact]
    public void A_maintenance_notice_counts_down_from_five_and_then_restarts_the_game()
    {
        KQ_ResMGR.a_inst.a_strLastScene = "elsewhere";
        KQ_ChattingMGR.a_inst.a_vChatLog.Add(new KQ_ChatInfo());

        // The notice arrives twice, and cannot be closed.
        game.Screen.OnCS_MAINTAIN_ACK(Room, new CS_MAINTAIN_ACK());
        game.Screen.OnCS_MAINTAIN_ACK(Room, new CS_MAINTAIN_ACK());
        game.Back();
        var notice = Assert.Single(game.Screen.a_vPopupUIs!.Children).Find<Label>()!;

        // Collect the texts of the notice until the game switches to its first scene.
        var shownTexts = new List<string>();
        while (!KQ_ResMGR.a_inst.a_bIsSwitching && shownTexts.Count < 400)
        {
            shownTexts.Add(notice.Text);
            game.Step();
        }

        var shownSeconds = shownTexts.Distinct().Select(text => text.Single(char.IsDigit));
        Assert.Equal(['5', '4', '3', '2', '1'], shownSeconds);

        // The countdown does not start again.
        game.Screen.ForceAutoUpdate();
        Assert.Equal(shownTexts[^1], notice.Text);

        game.WaitFor(() => Scenes.Current == "ui_scene_start");

        // After a restart, the old chat is gone.
        Assert.Empty(KQ_ChattingMGR.a_inst.a_vChatLog);
    }

    [Fact]
    public void In_a_stage_the_countdown_to_a_restart_begins_only_at_the_end_of_the_stage()
    {
        // The notice arrives during a stage, so it does not count down yet.
        game.Screen.BeginAutoUpdate(KQ_AutoExitType.Shutdown);
        game.Screen.a_eAutoUpdate = KQ_AutoUpdateMsgType.After_Completion_Progress;
        Scenes.Find<KQ_AutoUpdateMsgCtrl>()!.ResetAutoUpdateMsg(KQ_AutoExitType.Shutdown);
        game.Wait(6);
        Assert.True(game.Shows("when this stage ends"));

        // The stage ends. The countdown also runs while the game is paused.
        Time.Scale = 0;
        game.Screen.ForceAutoUpdate();
        game.Step();
        Assert.True(game.Shows("in 5s"));
        game.WaitFor(() => Scenes.Current == KQ_ResMGR.StartScene);
    }

    [Fact]
    public void The_end_of_a_stage_restarts_nothing_if_there_was_no_notice()
    {
        game.Screen.ForceAutoUpdate();

        Assert.Equal(0, game.Popups);
        Assert.True(game.Screen.a_vUICamera!.Enabled);
    }

    [Fact]
    public void Units_send_records_to_a_single_player_or_to_all()
    {
        const int Player = 7;
        const int All = 0;
        var unit = new SceneObject("unit").Add<UnitInRoom>();

        // The first record goes to one player. The second one always goes to everybody in the room.
        unit.SendCC_FIXLOCATION(new CC_FIXLOCATION(), Player);
        unit.SendCC_CHAR_UNIT(vDATA: null, lUnitID: 3, bAuto: true);

        Assert.Equal([Player, All], unit.Session.Receivers);
        Assert.Equal([typeof(CC_FIXLOCATION), typeof(CC_CHAR_UNIT)], unit.Session.Records);
    }

    [Fact]
    public void Units_send_nothing_if_there_is_no_record_or_no_other_player()
    {
        var unit = new SceneObject("unit").Add<UnitInRoom>();

        // There is no record.
        const int Player = 7;
        unit.SendCC_FIXLOCATION(null, Player);

        // On this screen, there are no other players.
        Scenes.Load("elsewhere");
        unit.SendCC_ARENAGIVEUP(new CC_ARENAGIVEUP());

        Assert.Empty(unit.Session.Records);
    }

    [Fact]
    public void A_room_that_is_not_connected_cannot_be_used() =>
        Assert.Null(game.Screen.CheckSession(GROUP_TYPE.GAME_ROOM));

    /// <summary>
    /// Waits until this many attempts have failed. Wait for each one separately, because a slow refusal would use up
    /// the frames that the next pause needs.
    /// </summary>
    private void WaitForFailedAttempt(int number) => game.WaitFor(() => FailedAttempts == number);

    private sealed class UnitInRoom : KQ_CompBase
    {
        public RecordingSession Session { get; } = new();

        public override KQ_Session? CheckSession(GROUP_TYPE eType) => Session;
    }

    /// <summary>Notes what is sent instead of sending it.</summary>
    private sealed class RecordingSession : KQ_Session
    {
        public List<long> Receivers { get; } = [];

        public List<Type> Records { get; } = [];

        public override void SendCS_BROADCASTING(long lTargetID, CC_RECORD vCC)
        {
            Receivers.Add(lTargetID);
            Records.Add(vCC.GetType());
        }
    }
}
