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

    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void A_second_toast_replaces_the_first_but_both_run_their_callbacks()
    {
        // A toast is a message that closes by itself.
        const string First = "First";
        game.Screen.SimpleMessageBox(First, [game.Note("first")]);
        game.Settle();
        game.Screen.SimpleMessageBox("Second", [game.Note("second")]);
        game.Settle();
        Assert.False(game.Shows(First));
        Assert.True(game.Shows("Second"));

        // After a while, the second one is closed, too.
        game.Wait(2.5f);
        Assert.Equal(["first", "second"], game.Ran);
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void Buttons_below_a_toast_can_be_tapped()
    {
        // This message closes by itself, so it must not be in the way.
        game.Screen.SimpleMessageBox("Saved");
        game.Settle();

        Assert.True(game.CanTap("back"));
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_toast_and_a_value_change_do_not_overlap_in_either_order(bool isToastFirst)
    {
        Action showToast = () => game.Screen.SimpleMessageBox("Somebody waits in town");
        Action showValueChange = game.Screen.AddDirectValueCtrl;
        game.Screen.a_vDirectValueData.a_lAfterValue = 700;

        Action[] inOrder = isToastFirst ? [showToast, showValueChange] : [showValueChange, showToast];
        foreach (var show in inOrder)
            show();
        game.Settle();

        var valueChange = game.Screen.a_vDirectValueCtrl!.Owner.Find<Sprite>()!;
        var toast = game.Widget("popup_simple_msgbox/plate").Get<Widget>()!;
        Assert.True(valueChange.ScreenBounds.Intersect(toast.ScreenBounds).IsEmpty);
    }

    [Fact]
    public void A_toast_without_a_timer_waits_for_a_touch_anywhere()
    {
        game.Screen.SimpleMessageBox("Read me", [game.Note("closed")], bTimer: false);
        game.Wait(5);
        Assert.Empty(game.Ran);

        // This place is beside the toast.
        game.TapAt(new Vector2(-500, -100));

        Assert.Equal(["closed"], game.Ran);
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void A_text_field_accepts_only_a_text_that_is_long_enough()
    {
        game.Screen.EditBox("Your name", "text_key_ui_yes", new Callback(this, nameof(TakeName)));
        var popup = game.Screen.a_vPopupUIs!.Find<KQ_EditBoxCtrl>()!;
        popup.a_MinimumLength = 2;
        game.Settle();

        // Two letters are not more than the minimum, so neither Enter nor Escape closes the popup.
        game.Type("Al");
        game.Press(Key.Enter);
        game.Back();
        Assert.False(game.CanTap("Yes"));
        Assert.Equal(1, game.Popups);

        game.Type("d");
        game.Press(Key.Enter);
        Assert.Equal(["Ald"], game.Ran);

        // The caller decides what happens next, so the popup is only hidden.
        Assert.False(Assert.Single(game.Screen.a_vPopupUIs.Children).Active);
    }

    [Fact]
    public void While_players_type_into_a_popup_the_keys_do_not_move_the_hero()
    {
        game.Screen.EditBox("Your name", "text_key_ui_yes", new Callback(this, nameof(TakeName)));
        game.Settle();

        // Otherwise, the hero would walk when the player types "w", "a", "s" or "d".
        Assert.False(KQ_JoystickCtrl.a_bEnableKeyINPUT);

        // Enter closes the popup, so the keys move the hero again.
        game.Type("Aldric");
        game.Press(Key.Enter);

        Assert.True(KQ_JoystickCtrl.a_bEnableKeyINPUT);
    }

    [Fact]
    public void The_countdown_before_a_change_of_channel_ends_with_the_change()
    {
        // This countdown has no button, and two of its nine seconds are left.
        OpenChannelCountdown(KQ_ChannelWaitingCtrl.KQ_Button.Count);

        game.Wait(3);

        Assert.Equal(["go"], game.Ran);
        Assert.Equal(0, game.Popups);
    }

    [Theory]
    [InlineData(KQ_ChannelWaitingCtrl.KQ_Button.OK, "OK", new[] { "go" })] // The channel changes at once.
    [InlineData(KQ_ChannelWaitingCtrl.KQ_Button.Cancel, "Cancel", new string[0])] // The channel does not change.
    public void The_countdown_before_a_change_of_channel_can_be_ended_early(
        KQ_ChannelWaitingCtrl.KQ_Button button,
        string caption,
        string[] callbacks
    )
    {
        // The countdown has one button. Two of its nine seconds are left.
        OpenChannelCountdown(button);

        game.Tap(caption);
        game.Wait(3);

        Assert.Equal(callbacks, game.Ran);
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void A_popup_with_two_buttons_has_default_captions_and_calls_a_method_with_an_argument_for_each()
    {
        var popup = game.Make(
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
        popup.ResetTEXT("Switch input off?");

        // OK calls EnableINPUT(false), and Cancel calls EnableINPUT(true). The last method and argument are for a third
        // button, which this layout lacks.
        const string EnableInput = nameof(KQ_UIBase.EnableINPUT);
        popup.AddButtonEvent(
            game.Screen,
            vOKMethod: EnableInput,
            vCANCELMethod: EnableInput,
            vCLOSEMethod: EnableInput,
            vOKParam: false,
            vCANCELParam: true,
            vCLOSEParam: true
        );
        game.Step();

        // These buttons do not close the popup, so both can be tapped.
        game.Tap("Cancel");
        Assert.True(game.Screen.a_vUICamera!.Enabled);
        game.Tap("OK");
        Assert.False(game.Screen.a_vUICamera.Enabled);
    }

    [Fact]
    public void An_explanation_shows_its_steps_with_the_person_who_speaks_and_pauses_the_game()
    {
        LoadExplanations();

        // The herald speaks the first step of this explanation, and the sage the second one.
        Explain(TwoSteps);
        game.Settle();
        Assert.Equal("One", game.TextOf("explanation"));
        Assert.NotNull(game.Find("herald"));
        Assert.False(KQ_UIBase.a_bCanPlay);

        game.Tap("next");
        Assert.Equal("Two", game.TextOf("explanation"));
        Assert.NotNull(game.Find("sage"));
        Assert.Null(game.Find("herald"));

        // After its last step, the explanation closes and the game continues.
        game.Tap("next");
        game.Settle();
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void An_explanation_can_start_the_next_one_at_its_end()
    {
        LoadExplanations();
        var popup = game.Screen.CheckMsgCtrl()!;
        popup.EntryEndingEvents([game.Note("end"), new Callback(this, nameof(Explain), OneStep)]);

        // An empty list does not replace these callbacks.
        popup.EntryEndingEvents([]);

        Explain(TwoSteps);
        game.Settle();
        game.Tap("next");
        game.Tap("next");
        game.Settle();

        // This is the text of the next explanation. After it, nothing else follows.
        Assert.Equal("Always", game.TextOf("explanation"));
        game.Back();
        Assert.Equal(["end"], game.Ran);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void All_explanations_use_the_same_popup() =>
        Assert.Same(game.Screen.CheckMsgCtrl(), game.Screen.CheckMsgCtrl());

    [Fact]
    public void An_explanation_does_not_appear_again_after_a_restart_if_the_player_has_seen_all_of_it()
    {
        KQ_ResMGR.a_inst.SaveLocalConfig(iVersion: 1);
        LoadExplanations();

        // The player reads both steps.
        Explain(TwoSteps);
        game.Settle();
        game.Tap("next");
        game.Tap("next");

        Restart();

        Explain(TwoSteps);
        game.Step();
        Assert.Equal(0, game.Popups);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void An_explanation_that_another_one_has_interrupted_appears_again()
    {
        KQ_ResMGR.a_inst.SaveLocalConfig(iVersion: 1);
        LoadExplanations();

        // The second explanation replaces the first one, and the player reads only the second.
        Explain(TwoSteps);
        Explain(OneStep);
        game.Screen.CheckMsgCtrl()!.DoNext();

        Restart();

        Explain(TwoSteps);
        game.Step();
        Assert.Equal(1, game.Popups);
    }

    [Fact]
    public void A_notice_that_the_player_has_closed_appears_again_only_after_an_empty_notice()
    {
        const string Notice = "b";
        ReceiveNotice(Notice);
        game.Tap("ui_item_announce/dismiss");
        Assert.False(game.Shows(Notice));

        // The closed notice arrives again, together with two others. Backslashes separate them. One of the two others
        // is visible at a time.
        ReceiveNotice($@"a\{Notice}\\c");
        Assert.Equal(["a", "c"], KQ_ChattingMGR.a_inst.a_vBMInfoLog);
        Assert.Single(game.Texts, text => text is "a" or "c");

        // An empty notice removes all of them.
        ReceiveNotice("");
        Assert.Null(game.Find("ui_item_announce"));
        ReceiveNotice(Notice);
        Assert.Contains(Notice, game.Texts);
    }

    [Fact]
    public void A_short_notice_does_not_move()
    {
        ReceiveNotice("short");

        Assert.Equal(0, game.Widget("message").LocalPosition.X);
    }

    [Fact]
    public void A_long_notice_moves_by_half_its_length_and_then_pauses_for_two_seconds()
    {
        const float UnitsPerSecond = 35;
        ReceiveNotice(new string('w', 100));
        var label = game.Widget("message").Get<Label>()!;

        // The notice has moved since it arrived.
        float seconds = ScreenClient.SettleSeconds;
        while (label.Owner.LocalPosition.X < 0)
        {
            game.Step(1, seconds: 0.1f);
            seconds += 0.1f;
        }

        Assert.Equal(label.Width / 2 / UnitsPerSecond, seconds, 0.2f);

        // It is back at its start.
        game.Wait(1.8f);
        Assert.Equal(0, label.Owner.LocalPosition.X);
        game.Wait(0.4f);
        Assert.True(label.Owner.LocalPosition.X < 0);
    }

    /// <summary>Loads an explanation that is shown only once, and one that is always shown.</summary>
    private static void LoadExplanations() =>
        TestTables.Load(
            (
                KQ_ChartType.Message,
                [
                    $"iID=1 iMessageID={TwoSteps} iNpcIndex=-3 strConfigKEY=SeenFirst strExplanationKEY=One",
                    $"iID=2 iMessageID={TwoSteps} iNpcIndex=2 strExplanationKEY=Two",
                    $"iID=3 iMessageID={OneStep} strExplanationKEY=Always",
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

    private void TakeName(Label input) => game.Ran.Add(input.Text);

    /// <summary>Opens a countdown of nine seconds, and waits for six of them.</summary>
    private void OpenChannelCountdown(KQ_ChannelWaitingCtrl.KQ_Button button)
    {
        var countdown = game.Screen.AddPopup<KQ_ChannelWaitingCtrl>("Prefabs/UI/Common/popup_channel_waiting")!;
        countdown.ResetData("text_key_ui_format_channel_waitting", [game.Note("go")], button, 9);
        game.Wait(6.3f);
        Assert.True(game.Shows("Changing channel in 2s."));
    }

    /// <summary>Receives a notice of the service. It can contain several, with backslashes between them.</summary>
    private void ReceiveNotice(string text)
    {
        game.Screen.OnReceiveBMInfoMessage(new CS_ADVERTISEMENT_ACK { strAD = text });
        game.Settle();
    }
}
