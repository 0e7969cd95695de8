namespace Orvane.Game.Tests;

/// <summary>
/// Tests popups that all features use: toasts (which close by themselves), text fields, explanations, and the notices
/// that run along the top of the screen.
/// </summary>
public sealed class PopupTests : IDisposable
{
    // Explanations that some tests load.
    private const int TwoSteps = 1;
    private const int OneStep = 2;

    // For a countdown without a button.
    private const KQ_ChannelWaitingCtrl.KQ_Button NoButton = KQ_ChannelWaitingCtrl.KQ_Button.Count;

    private static readonly string LongNotice = new('w', 100);

    private readonly ScreenClient game = new();
    private string? enteredName;

    // This creates the file in which the game remembers the explanations that the player has seen.
    public PopupTests() => KQ_ResMGR.a_inst.SaveLocalConfig(iVersion: 1);

    public void Dispose() => game.Dispose();

    /// <summary>A toast is a message that closes by itself. Then its callbacks run.</summary>
    [Fact]
    public void A_second_toast_replaces_the_first_but_both_run_their_callbacks()
    {
        const string First = "Hello";
        const string Second = "Goodbye";
        game.Screen.SimpleMessageBox(First, [game.CallbackNamed("first closed")]);
        game.WaitForAnimations();
        game.Screen.SimpleMessageBox(Second, [game.CallbackNamed("second closed")]);
        game.WaitForAnimations();
        Assert.False(game.Shows(First));
        Assert.True(game.Shows(Second));

        // After a while, the second toast closes, too.
        game.Wait(2.5f);
        Assert.Equal(0, game.OpenPopupCount);
        Assert.Equal(["first closed", "second closed"], game.CallbacksThatRan);
    }

    [Fact]
    public void Buttons_below_a_toast_can_be_tapped()
    {
        // This message closes by itself, so it must not be in the way.
        game.Screen.SimpleMessageBox("Saved");
        game.WaitForAnimations();

        Assert.True(game.CanTap("back"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_toast_does_not_overlap_with_the_popup_that_shows_how_a_value_has_changed(bool isToastFirst)
    {
        if (isToastFirst)
            ShowToast();

        // This popup shows that a value has risen from 0 to 700.
        game.Screen.a_vDirectValueData.a_lAfterValue = 700;
        game.Screen.AddDirectValueCtrl();

        if (!isToastFirst)
            ShowToast();

        game.WaitForAnimations();
        var toast = game.Widget("popup_simple_msgbox/plate").Get<Widget>()!;
        var valuePopup = game.Screen.a_vDirectValueCtrl!.Owner.Find<Sprite>()!;
        Assert.True(toast.ScreenBounds.Intersect(valuePopup.ScreenBounds).IsEmpty);

        void ShowToast() => game.Screen.SimpleMessageBox("Somebody waits in town");
    }

    [Fact]
    public void A_toast_without_a_timer_waits_for_a_touch_anywhere()
    {
        game.Screen.SimpleMessageBox("Read me", [game.CallbackNamed("closed")], bTimer: false);
        game.Wait(5);
        Assert.Empty(game.CallbacksThatRan);

        // This place is beside the toast.
        game.TapAt(new Vector2(-500, -100));

        Assert.Equal(["closed"], game.CallbacksThatRan);
        Assert.Equal(0, game.OpenPopupCount);
    }

    [Fact]
    public void A_text_field_accepts_only_a_text_that_is_long_enough()
    {
        game.Screen.EditBox("Your name", "text_key_ui_yes", new Callback(this, nameof(TakeName)));
        game.WaitForAnimations();

        // The text must have more letters than this.
        game.Screen.a_vPopupUIs!.Find<KQ_EditBoxCtrl>()!.a_MinimumLength = 2;

        game.Type("Al");
        Assert.False(game.CanTap("Yes"));

        // The keys do not close the popup either.
        game.Press(Key.Enter);
        game.PressEscape();
        Assert.Equal(1, game.OpenPopupCount);
        Assert.Null(enteredName);

        game.Type("d");
        game.Press(Key.Enter);
        Assert.Equal("Ald", enteredName);
    }

    [Fact]
    public void A_popup_with_a_text_field_still_exists_after_the_answer_so_that_callbacks_can_read_the_text()
    {
        game.Screen.EditBox("Your name", "text_key_ui_yes", new Callback(this, nameof(TakeName)));
        game.WaitForAnimations();
        var popup = Assert.Single(game.Screen.a_vPopupUIs!.Children);

        game.Type("Aldric");
        game.Press(Key.Enter);

        Assert.False(popup.Active);
        Assert.Contains(popup, game.Screen.a_vPopupUIs.Children);
    }

    [Fact]
    public void While_players_type_into_a_popup_the_keys_do_not_move_the_hero()
    {
        game.Screen.EditBox("Your name", "text_key_ui_yes", new Callback(this, nameof(TakeName)));
        game.WaitForAnimations();

        // Otherwise, the hero would walk when the player types "w", "a", "s" or "d".
        Assert.False(KQ_JoystickCtrl.a_bEnableKeyINPUT);

        // Enter closes the popup, so the keys move the hero again.
        game.Type("Aldric");
        game.Press(Key.Enter);

        Assert.True(KQ_JoystickCtrl.a_bEnableKeyINPUT);
    }

    [Fact]
    public void The_player_changes_to_another_channel_when_the_countdown_ends()
    {
        OpenChannelCountdownWithTwoSecondsLeft(button: NoButton);

        game.Wait(3);

        Assert.Equal(["channel changed"], game.CallbacksThatRan);
        Assert.Equal(0, game.OpenPopupCount);
    }

    [Fact]
    public void Players_can_change_the_channel_before_the_countdown_ends()
    {
        OpenChannelCountdownWithTwoSecondsLeft(button: KQ_ChannelWaitingCtrl.KQ_Button.OK);

        game.Tap("OK");
        Assert.Equal(["channel changed"], game.CallbacksThatRan);

        // The countdown has stopped, so the channel does not change again.
        game.Wait(3);
        Assert.Equal(["channel changed"], game.CallbacksThatRan);
        Assert.Equal(0, game.OpenPopupCount);
    }

    [Fact]
    public void Players_can_cancel_the_countdown_and_stay_in_their_channel()
    {
        OpenChannelCountdownWithTwoSecondsLeft(button: KQ_ChannelWaitingCtrl.KQ_Button.Cancel);

        game.Tap("Cancel");
        game.Wait(3);

        Assert.Empty(game.CallbacksThatRan);
        Assert.Equal(0, game.OpenPopupCount);
    }

    [Fact]
    public void Each_button_of_a_question_calls_a_method_with_its_own_argument()
    {
        var question = CreateQuestionWithTwoButtons();
        question.ResetTEXT("Do you like fish?");

        // This question has no close button, so nobody can give the last answer.
        var listener = new SceneObject("listener").Add<Listener>();
        question.AddButtonEvent(
            listener,
            vOKMethod: nameof(Listener.Hear),
            vCANCELMethod: nameof(Listener.Hear),
            vCLOSEMethod: nameof(Listener.Hear),
            vOKParam: "yes",
            vCANCELParam: "no",
            vCLOSEParam: "no answer"
        );
        game.Step();

        // Without captions of its own, the question has the buttons "OK" and "Cancel". They do not close it.
        game.Tap("Cancel");
        Assert.Equal("no", listener.LastHeard);
        game.Tap("OK");
        Assert.Equal("yes", listener.LastHeard);
    }

    [Fact]
    public void An_explanation_shows_its_steps_with_the_person_who_speaks_and_pauses_the_game()
    {
        LoadExplanations();

        // The herald speaks the first step of this explanation, and the sage the second one.
        Explain(TwoSteps);
        game.WaitForAnimations();
        Assert.Equal("One", game.TextOf("explanation"));
        Assert.NotNull(game.Find("herald"));
        Assert.False(KQ_UIBase.a_bCanPlay);

        game.Tap("next");
        Assert.Equal("Two", game.TextOf("explanation"));
        Assert.NotNull(game.Find("sage"));
        Assert.Null(game.Find("herald"));

        // After its last step, the explanation closes and the game continues.
        game.Tap("next");
        game.WaitForAnimations();
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void An_explanation_can_start_another_one_at_its_end()
    {
        LoadExplanations();
        var popup = game.Screen.CheckMsgCtrl()!;

        // These callbacks run when the first explanation ends. The second one shows another explanation.
        popup.EntryEndingEvents([
            game.CallbackNamed("first explanation ended"),
            new Callback(this, nameof(Explain), OneStep),
        ]);

        // The player reads both steps of the first explanation.
        Explain(TwoSteps);
        game.WaitForAnimations();
        game.Tap("next");
        game.Tap("next");
        game.WaitForAnimations();
        Assert.Equal("OnlyStep", game.TextOf("explanation"));

        // After the second explanation, no other one starts.
        game.PressEscape();
        Assert.Equal(["first explanation ended"], game.CallbacksThatRan);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void An_empty_list_does_not_replace_the_callbacks_at_the_end_of_an_explanation()
    {
        LoadExplanations();
        var popup = game.Screen.CheckMsgCtrl()!;
        popup.EntryEndingEvents([game.CallbackNamed("explanation ended")]);

        // Any other list would replace the callback.
        popup.EntryEndingEvents([]);

        Explain(OneStep);
        game.WaitForAnimations();
        game.Tap("next");

        Assert.Equal(["explanation ended"], game.CallbacksThatRan);
    }

    [Fact]
    public void The_popup_for_explanations_opens_only_once()
    {
        // The first call opens the popup. The second one must not open another.
        var popup = game.Screen.CheckMsgCtrl();

        Assert.Same(popup, game.Screen.CheckMsgCtrl());
    }

    [Fact]
    public void An_explanation_does_not_appear_again_after_a_restart_if_the_player_has_seen_all_of_it()
    {
        LoadExplanations();

        // The player reads both steps.
        Explain(TwoSteps);
        game.WaitForAnimations();
        game.Tap("next");
        game.Tap("next");

        Restart();

        Explain(TwoSteps);
        game.Step();
        Assert.Equal(0, game.OpenPopupCount);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    /// <summary>Players see this explanation only once, but they must have read all of it.</summary>
    [Fact]
    public void An_explanation_that_another_one_has_interrupted_appears_again_after_a_restart()
    {
        LoadExplanations();

        // The second explanation replaces the first one at once, so the player reads only the second.
        Explain(TwoSteps);
        Explain(OneStep);
        game.WaitForAnimations();
        game.Tap("next");

        Restart();

        Explain(TwoSteps);
        game.Step();
        Assert.Equal(1, game.OpenPopupCount);
    }

    /// <summary>
    /// An empty notice means that the service has nothing to announce now. After that, the same text is a new notice.
    /// </summary>
    [Fact]
    public void A_notice_that_the_player_has_closed_appears_again_only_after_an_empty_notice()
    {
        const string Notice = "Big sale";
        ReceiveNotice(Notice);
        game.Tap("ui_item_announce/dismiss");

        // The service sends the same notice again, together with a new one. A backslash separates them.
        ReceiveNotice($@"{Notice}\New hats");
        Assert.Equal(["New hats"], KQ_ChattingMGR.a_inst.a_vBMInfoLog);
        Assert.False(game.Shows(Notice));

        ReceiveNotice("");
        ReceiveNotice(Notice);
        Assert.True(game.Shows(Notice));
    }

    [Fact]
    public void An_empty_notice_closes_the_one_that_is_shown()
    {
        ReceiveNotice("Big sale");

        ReceiveNotice("");

        Assert.Null(game.Find("ui_item_announce"));
    }

    [Fact]
    public void Of_several_notices_only_one_is_shown_at_a_time()
    {
        // Backslashes separate the notices. The empty one in the middle is left out.
        ReceiveNotice(@"New hats\\Free fish");

        Assert.Equal(["New hats", "Free fish"], KQ_ChattingMGR.a_inst.a_vBMInfoLog);
        Assert.Single(game.Texts, text => text is "New hats" or "Free fish");
    }

    [Fact]
    public void A_short_notice_does_not_move()
    {
        ReceiveNotice("short");

        game.Wait(1);

        Assert.Equal(0, game.Widget("message").LocalPosition.X);
    }

    [Fact]
    public void A_long_notice_moves_to_the_left_by_35_units_per_second()
    {
        ReceiveNotice(LongNotice);
        var notice = game.Widget("message");
        float placeBefore = notice.LocalPosition.X;

        game.Wait(1);

        Assert.Equal(placeBefore - 35, notice.LocalPosition.X, 1f);
    }

    /// <summary>A notice that is too long for its bar moves to the left until players have read its end.</summary>
    [Fact]
    public void A_long_notice_moves_by_half_its_length_and_then_pauses_at_its_start_for_two_seconds()
    {
        ReceiveNotice(LongNotice);
        var notice = game.Widget("message");

        // Wait until the notice jumps back to its start.
        float lastPlace = 0;
        while (notice.LocalPosition.X < 0)
        {
            lastPlace = notice.LocalPosition.X;
            game.Step();
        }

        // The text is centred, so players have read its end when it has moved by half its length.
        float length = notice.Get<Label>()!.Width;
        Assert.Equal(-length / 2, lastPlace, 1f);

        // After almost two seconds, it has not moved yet.
        game.Wait(1.8f);
        Assert.Equal(0, notice.LocalPosition.X);
        game.Wait(0.4f);
        Assert.True(notice.LocalPosition.X < 0);
    }

    /// <summary>Loads an explanation that is shown only once, and one that is always shown.</summary>
    private static void LoadExplanations() =>
        TestTables.Load(
            (
                KQ_ChartType.Message,
                [
                    $"iID=1 iMessageID={TwoSteps} iNpcIndex=-3 strConfigKEY=SeenFirst strExplanationKEY=One",
                    $"iID=2 iMessageID={TwoSteps} iNpcIndex=2 strExplanationKEY=Two",
                    $"iID=3 iMessageID={OneStep} strExplanationKEY=OnlyStep",
                ]
            )
        );

    /// <summary>Loads what the game loads when it starts.</summary>
    private static void Restart()
    {
        LoadExplanations();
        KQ_ResMGR.a_inst.LoadMessageReuse();
    }

    private void Explain(int explanation) => game.Screen.CheckMsgCtrl()!.InitMessage(explanation);

    private void TakeName(Label input) => enteredName = input.Text;

    private KQ_TwoButtonPopupCtrl CreateQuestionWithTwoButtons() =>
        game.CreateFromLayout(
                """
                <object>
                  <KQ_TwoButtonPopupCtrl m_vButtonOK="#ok" m_vButtonOKText="#ok/caption"
                                         m_vButtonCANCEL="#no" m_vButtonCANCELText="#no/caption" />
                  <button id="ok" at="left" /><button id="no" at="right" />
                </object>
                """,
                game.Screen.a_vPopupUIs
            )
            .Get<KQ_TwoButtonPopupCtrl>()!;

    /// <summary>Opens a countdown of nine seconds, and waits until two are left.</summary>
    private void OpenChannelCountdownWithTwoSecondsLeft(KQ_ChannelWaitingCtrl.KQ_Button button)
    {
        var countdown = game.Screen.AddPopup<KQ_ChannelWaitingCtrl>("Prefabs/UI/Common/popup_channel_waiting")!;
        countdown.ResetData("text_key_ui_format_channel_waitting", [game.CallbackNamed("channel changed")], button, 9);
        game.Wait(6.3f);
        Assert.True(game.Shows("Moving to your next fight in 2s."));
    }

    /// <summary>Receives a notice of the service. It can contain several, with backslashes between them.</summary>
    private void ReceiveNotice(string text)
    {
        game.Screen.OnReceiveBMInfoMessage(new CS_ADVERTISEMENT_ACK { strAD = text });
        game.WaitForAnimations();
    }

    /// <summary>Remembers the argument with which a button has called it.</summary>
    private sealed class Listener : Component
    {
        public string? LastHeard { get; private set; }

        public void Hear(string words) => LastHeard = words;
    }
}
