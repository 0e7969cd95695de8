using System.Net;
using System.Net.Sockets;

namespace Orvane.Game.Tests;

/// <summary>
/// Tests how a screen with other players handles its connection to the room server. In these tests, the room server
/// cannot be reached, so every attempt to connect fails.
/// </summary>
public sealed class ScreenSessionTests : IDisposable
{
    private const string Failure = "Can't connect to the server.";
    private const long OtherPlayer = 7;
    private const string SceneWithoutOtherPlayers = "without_menu";

    // Codes with which the room server refuses a player.
    private const int SignedInElsewhere = 5;
    private const int WrongVersion = 6;
    private const int UnknownError = 3;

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

    private bool IsInputOn => game.Screen.a_vUICamera!.Enabled;

    /// <summary>True while the player has to wait for the connection.</summary>
    private bool PlayerHasToWait => game.Find("popup_wait") != null && !IsInputOn;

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
        WaitForFailedAttempt(2);
        WaitForFailedAttempt(3);
        game.WaitForText(Failure);
        Assert.False(PlayerHasToWait);

        // After that, the game makes only one attempt before it asks again.
        game.Tap("Retry");
        WaitForFailedAttempt(4);
        game.WaitAndTap("Quit");
        Assert.True(game.Client.WantsToQuit);
    }

    [Fact]
    public void There_is_a_pause_between_two_attempts_to_connect()
    {
        game.Screen.InitGameSession();
        WaitForFailedAttempt(1);

        // The pause lasts three seconds. Until then, there is no second attempt, and the player has to wait.
        game.Wait(2.5f);
        Assert.True(PlayerHasToWait);
        Assert.Equal(1, FailedAttempts);

        WaitForFailedAttempt(2);
    }

    [Fact]
    public void The_question_whether_to_retry_stays_open_until_it_is_answered()
    {
        // After the third failed attempt, the game asks whether to retry.
        game.Screen.InitGameSession();
        WaitForFailedAttempt(1);
        WaitForFailedAttempt(2);
        WaitForFailedAttempt(3);
        game.WaitForText(Failure);

        game.PressEscape();
        Assert.True(game.Shows(Failure));

        // Usually, the game connects again when it hears of a lost connection. Now it waits for the answer.
        game.Screen.OnSessionClose(Room, SOCK_ERROR.RECEIVE);
        game.WaitForAnimations();
        Assert.Equal(3, FailedAttempts);
        Assert.Equal(1, game.OpenPopupCount);
    }

    [Fact]
    public void A_screen_with_other_players_connects_again_at_once_after_a_lost_connection()
    {
        game.Screen.OnSessionClose(Room, SOCK_ERROR.TIMEOUT);

        // One frame later, the game is already connecting.
        game.Step();
        Assert.True(PlayerHasToWait);

        WaitForFailedAttempt(1);
    }

    [Theory]
    [InlineData(SOCK_ERROR.SELF)]
    [InlineData(SOCK_ERROR.NONE)] // Nothing has gone wrong.
    public void A_connection_that_the_game_has_closed_itself_stays_closed(SOCK_ERROR reason)
    {
        game.Screen.OnSessionClose(Room, reason);
        game.Step();

        // The player would have to wait if the game connected again.
        Assert.False(PlayerHasToWait);
    }

    [Fact]
    public void A_screen_without_other_players_does_not_need_the_connection()
    {
        Scenes.Load(SceneWithoutOtherPlayers);

        game.Screen.OnSessionClose(Room, SOCK_ERROR.TIMEOUT);
        game.Step();

        Assert.False(PlayerHasToWait);
    }

    [Theory]
    [InlineData(SignedInElsewhere, "another device")]
    [InlineData(WrongVersion, "new version")]
    public void If_the_room_server_refuses_the_player_a_single_message_says_why(int errorCode, string reason)
    {
        // The player waits for the connection.
        game.Screen.BeginNetworkWaitUI();

        // The refusal arrives twice, but one message is enough.
        game.Screen.OnSessionLoginError(errorCode);
        game.Screen.OnSessionLoginError(errorCode);
        game.WaitForAnimations();

        Assert.True(game.Shows(reason));
        Assert.Equal(1, game.OpenPopupCount);
        Assert.False(PlayerHasToWait);
    }

    /// <summary>A stage, for example, leads the player out after an error that has no message.</summary>
    [Theory]
    [InlineData(SignedInElsewhere, false)]
    [InlineData(WrongVersion, false)]
    [InlineData(UnknownError, true)]
    public void The_caller_has_to_handle_a_refusal_only_if_the_screen_has_no_message_for_it(
        int errorCode,
        bool mustCallerHandleIt
    ) => Assert.Equal(mustCallerHandleIt, game.Screen.OnSessionLoginError(errorCode));

    [Fact]
    public void If_the_room_server_refuses_the_player_for_an_unknown_reason_the_wait_popup_closes()
    {
        game.Screen.BeginNetworkWaitUI();
        Assert.True(PlayerHasToWait);

        game.Screen.OnSessionLoginError(UnknownError);
        game.WaitForAnimations();

        Assert.Equal(0, game.OpenPopupCount);
        Assert.True(IsInputOn);
    }

    [Fact]
    public void The_question_whether_to_quit_can_be_answered_while_the_player_has_to_wait_for_the_connection()
    {
        game.Screen.BeginNetworkWaitUI();
        game.Screen.OnQuitApplication();

        game.WaitAndTap("Continue");

        // The connection is still missing.
        Assert.True(PlayerHasToWait);
    }

    [Fact]
    public void The_question_whether_to_quit_can_still_be_answered_when_the_connection_is_lost()
    {
        game.Screen.OnQuitApplication();
        game.WaitForAnimations();

        // Now the connection is lost, so a wait popup opens.
        game.Screen.BeginNetworkWaitUI();
        game.WaitForAnimations();

        game.Tap("Quit");

        Assert.True(game.Client.WantsToQuit);
    }

    [Fact]
    public void A_maintenance_notice_counts_down_from_five_and_then_restarts_the_game()
    {
        var notice = ReceiveMaintenanceNotice();

        // Note what the notice says until the game restarts.
        var shownTexts = new List<string>();
        game.WaitFor(() =>
        {
            shownTexts.Add(notice.Text);
            return KQ_ResMGR.a_inst.a_bIsSwitching;
        });

        Assert.Equal(
            [
                "Restarting for maintenance in 5s.",
                "Restarting for maintenance in 4s.",
                "Restarting for maintenance in 3s.",
                "Restarting for maintenance in 2s.",
                "Restarting for maintenance in 1s.",
            ],
            shownTexts.Distinct()
        );
        game.WaitFor(() => Scenes.Current == KQ_ResMGR.StartScene);
    }

    [Fact]
    public void The_countdown_to_a_restart_does_not_start_again_when_the_chat_disconnects_at_its_end()
    {
        var notice = ReceiveMaintenanceNotice();
        game.WaitFor(() => KQ_ResMGR.a_inst.a_bIsSwitching);
        string lastText = notice.Text;

        // The game calls this whenever the chat disconnects, which also happens during the restart.
        game.Screen.ForceAutoUpdate();

        // A new countdown would begin at five seconds.
        Assert.Equal(lastText, notice.Text);
    }

    [Fact]
    public void A_second_maintenance_notice_does_not_open_another_popup()
    {
        ReceiveMaintenanceNotice();
        ReceiveMaintenanceNotice();

        Assert.Equal(1, game.OpenPopupCount);
    }

    [Fact]
    public void Escape_does_nothing_during_the_countdown_to_a_restart()
    {
        // Usually, Escape would lead back to the last scene.
        const string LastScene = "without_menu";
        KQ_ResMGR.a_inst.a_strLastScene = LastScene;

        // This starts the countdown.
        ReceiveMaintenanceNotice();

        game.PressEscape();

        Assert.Equal(1, game.OpenPopupCount);
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);
    }

    [Fact]
    public void A_restart_clears_the_chat()
    {
        KQ_ChattingMGR.a_inst.a_vChatLog.Add(new KQ_ChatInfo());

        KQ_ResMGR.a_inst.Restart();
        game.WaitFor(() => Scenes.Current == KQ_ResMGR.StartScene);

        Assert.Empty(KQ_ChattingMGR.a_inst.a_vChatLog);
    }

    [Fact]
    public void In_a_stage_the_countdown_to_a_restart_begins_only_when_the_server_closes()
    {
        ReceiveShutdownNoticeInStage();

        // A countdown would have ended after five seconds.
        game.Wait(6);
        Assert.True(game.Shows("when this stage ends"));

        // The server closes, beginning with the chat. The game calls this whenever the chat disconnects.
        game.Screen.ForceAutoUpdate();
        game.Step();
        Assert.True(game.Shows("in 5s"));
        game.WaitFor(() => Scenes.Current == KQ_ResMGR.StartScene);
    }

    [Fact]
    public void The_countdown_to_a_restart_also_runs_while_the_game_is_paused()
    {
        Time.Scale = 0;

        ReceiveMaintenanceNotice();

        game.WaitFor(() => Scenes.Current == KQ_ResMGR.StartScene);
    }

    [Fact]
    public void A_lost_connection_to_the_chat_starts_no_countdown_if_there_was_no_maintenance_notice()
    {
        // After a notice, it would start the countdown.
        game.Screen.ForceAutoUpdate();

        // During a countdown, a popup is open and the input is off.
        Assert.Equal(0, game.OpenPopupCount);
        Assert.True(IsInputOn);
    }

    /// <summary>Records are messages that clients send each other.</summary>
    [Fact]
    public void A_unit_can_send_a_record_to_a_single_player()
    {
        var unit = new SceneObject("unit").Add<UnitInRoom>();

        unit.SendCC_FIXLOCATION(new CC_FIXLOCATION(), OtherPlayer);

        Assert.Equal([OtherPlayer], unit.Session.Receivers);
        Assert.Equal([typeof(CC_FIXLOCATION)], unit.Session.Records);
    }

    [Fact]
    public void The_state_of_a_hero_is_sent_to_everybody_in_the_room()
    {
        const long Everybody = 0;
        var unit = new SceneObject("unit").Add<UnitInRoom>();

        unit.SendCC_CHAR_UNIT(vDATA: null, lUnitID: 3, bAuto: true);

        Assert.Equal([Everybody], unit.Session.Receivers);
        Assert.Equal([typeof(CC_CHAR_UNIT)], unit.Session.Records);
    }

    [Fact]
    public void A_unit_without_a_record_to_send_sends_nothing()
    {
        var unit = new SceneObject("unit").Add<UnitInRoom>();

        unit.SendCC_FIXLOCATION(vRecord: null, OtherPlayer);

        Assert.Empty(unit.Session.Records);
    }

    [Fact]
    public void A_unit_sends_nothing_on_a_screen_without_other_players()
    {
        var unit = new SceneObject("unit").Add<UnitInRoom>();

        Scenes.Load(SceneWithoutOtherPlayers);
        unit.SendCC_ARENAGIVEUP(new CC_ARENAGIVEUP());

        Assert.Empty(unit.Session.Records);
    }

    [Fact]
    public void There_is_no_session_for_a_room_before_the_game_has_connected_to_it() =>
        Assert.Null(game.Screen.CheckSession(GROUP_TYPE.GAME_ROOM));

    /// <summary>
    /// Waits until this many attempts have failed. Wait for each one separately, because a slow refusal would use up
    /// the frames that the next pause needs.
    /// </summary>
    private void WaitForFailedAttempt(int number) => game.WaitFor(() => FailedAttempts == number);

    /// <summary>Announces that the game will restart because of maintenance. Returns the text of the notice.</summary>
    private Label ReceiveMaintenanceNotice()
    {
        game.Screen.OnCS_MAINTAIN_ACK(Room, new CS_MAINTAIN_ACK());
        return Scenes.Find<KQ_AutoUpdateMsgCtrl>()!.m_vMsg!;
    }

    /// <summary>Announces during a stage that the server closes soon. The player may finish the stage.</summary>
    private void ReceiveShutdownNoticeInStage()
    {
        game.Screen.BeginAutoUpdate(KQ_AutoExitType.Shutdown);
        game.Screen.a_eAutoUpdate = KQ_AutoUpdateMsgType.After_Completion_Progress;
        Scenes.Find<KQ_AutoUpdateMsgCtrl>()!.ResetAutoUpdateMsg(KQ_AutoExitType.Shutdown);
    }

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
