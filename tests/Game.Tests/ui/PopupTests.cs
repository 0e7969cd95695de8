namespace Orvane.Game.Tests;

public sealed class PopupTests : IDisposable
{
    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Fact]
    public void Toasts_ignore_touches_appear_one_at_a_time_and_all_run_their_callbacks()
    {
        game.Screen.SimpleMessageBox("First", [game.Note("first")]);
        game.Settle();
        game.Screen.SimpleMessageBox("Second", [game.Note("second")]);
        game.Settle();
        Assert.Equal((false, true, true), (game.Shows("First"), game.Shows("Second"), game.CanTap("back")));

        game.Wait(2.5f);
        Assert.Equal(["first", "second"], game.Ran);
        Assert.Equal(0, game.Popups);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_toast_and_a_value_change_do_not_overlap_in_either_order(bool isToastFirst)
    {
        void Toast() => game.Screen.SimpleMessageBox("Somebody waits in town");
        game.Screen.a_vDirectValueData.a_lAfterValue = 700;
        if (isToastFirst)
            Toast();
        game.Screen.AddDirectValueCtrl();
        if (!isToastFirst)
            Toast();
        game.Settle();
        var plate = game.Screen.a_vDirectValueCtrl!.Owner.Find<Sprite>()!.ScreenBounds;
        Assert.True(plate.Intersect(game.Widget("popup_simple_msgbox/plate").Get<Widget>()!.ScreenBounds).IsEmpty);
    }

    [Fact]
    public void An_untimed_toast_waits_for_a_touch_anywhere()
    {
        game.Screen.SimpleMessageBox("Read me", [game.Note("closed")], bTimer: false);
        game.Wait(5);
        Assert.Empty(game.Ran);

        game.TapAt(new Vector2(-500, -100));
        Assert.Equal(["closed"], game.Ran);
        Assert.Equal(0, game.Popups);
    }

    [Fact]
    public void An_edit_box_accepts_only_text_of_the_minimum_length_and_then_hides()
    {
        game.Screen.EditBox("Your name", "text_key_ui_yes", new Callback(this, nameof(TakeName)));
        game.Screen.a_vPopupUIs!.Find<KQ_EditBoxCtrl>()!.a_MinimumLength = 2;
        game.Settle();
        game.Type("Al");
        game.Press(Key.Enter);
        game.Back();
        Assert.Equal((false, 1, false), (game.CanTap("Yes"), game.Popups, KQ_JoystickCtrl.a_bEnableKeyINPUT));

        game.Type("d");
        game.Press(Key.Enter);
        Assert.Equal(["Ald"], game.Ran);
        Assert.False(Assert.Single(game.Screen.a_vPopupUIs.Children).Active);
        Assert.True(KQ_JoystickCtrl.a_bEnableKeyINPUT);
    }

    [Theory]
    [InlineData(KQ_ChannelWaitingCtrl.KQ_Button.Count, null, 1)]
    [InlineData(KQ_ChannelWaitingCtrl.KQ_Button.OK, "OK", 1)]
    [InlineData(KQ_ChannelWaitingCtrl.KQ_Button.Cancel, "Cancel", 0)]
    public void The_waiting_popup_counts_the_given_seconds(
        KQ_ChannelWaitingCtrl.KQ_Button button,
        string? tapped,
        int runs
    )
    {
        game.Screen.AddPopup<KQ_ChannelWaitingCtrl>("Prefabs/UI/Common/popup_channel_waiting")!
            .ResetData("text_key_ui_format_channel_waitting", [game.Note("go")], button, 9);
        game.Wait(6.3f);
        Assert.True(game.Shows("Changing channel in 2s."));

        if (tapped != null)
            game.Tap(tapped);
        game.Wait(3);
        Assert.Equal((runs, 0), (game.Ran.Count, game.Popups));
    }

    [Fact]
    public void The_two_button_popup_has_default_captions_and_binds_each_button_by_name()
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
        const string switchInput = nameof(KQ_UIBase.EnableINPUT);
        popup.ResetTEXT("Switch input off?");
        popup.AddButtonEvent(game.Screen, switchInput, switchInput, switchInput, false, true, true);
        game.Step();

        game.Tap("Cancel");
        Assert.True(game.Screen.a_vUICamera!.Enabled);
        game.Tap("OK");
        Assert.False(game.Screen.a_vUICamera.Enabled);
    }

    [Fact]
    public void An_explanation_shows_its_steps_and_can_start_the_next_one_at_the_end()
    {
        LoadMessages();
        var steps = game.Screen.CheckMsgCtrl()!;
        Assert.Same(steps, game.Screen.CheckMsgCtrl());
        steps.EntryEndingEvents([game.Note("end"), new Callback(this, nameof(Explain), 2)]);
        steps.EntryEndingEvents([]);
        Explain(1);
        game.Settle();
        Assert.Equal(
            ("One", true, false),
            (game.TextOf("explanation"), game.Find("herald") != null, KQ_UIBase.a_bCanPlay)
        );

        game.Tap("next");
        Assert.Equal(
            ("Two", true, false),
            (game.TextOf("explanation"), game.Find("sage") != null, game.Find("herald") != null)
        );
        game.Tap("next");
        game.Settle();
        Assert.Equal("Always", game.TextOf("explanation"));
        game.Back();
        Assert.Equal(["end"], game.Ran);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    [Fact]
    public void Only_an_explanation_shown_to_its_end_counts_as_seen()
    {
        KQ_ResMGR.a_inst.SaveLocalConfig(1);
        LoadMessages();
        Explain(1);
        Explain(2);
        game.Screen.CheckMsgCtrl()!.DoNext();

        Explain(1);
        game.Settle();
        game.Tap("next");
        game.Tap("next");

        LoadMessages();
        KQ_ResMGR.a_inst.LoadMessageReuse();
        Explain(1);
        game.Step();
        Assert.Equal((0, true), (game.Popups, KQ_UIBase.a_bCanPlay));
    }

    [Fact]
    public void Dismissed_notices_stay_hidden_until_an_empty_notice_clears_the_lists()
    {
        const string Notice = "b";
        Advertise(Notice);
        game.Tap("ui_item_announce/dismiss");
        Assert.False(game.Shows(Notice));

        Advertise(@"a\b\\c");
        Assert.Equal(["a", "c"], KQ_ChattingMGR.a_inst.a_vBMInfoLog);
        Assert.Single(game.Texts, text => text is "a" or "c");

        Advertise("");
        Assert.Null(game.Find("ui_item_announce"));
        Advertise("b");
        Assert.Contains("b", game.Texts);
    }

    [Fact]
    public void A_long_notice_scrolls_by_half_its_length_and_then_pauses_at_the_start()
    {
        Advertise("short");
        Assert.Equal(0, game.Widget("message").LocalPosition.X);

        Advertise(new string('w', 100));
        var label = game.Widget("message").Get<Label>()!;
        var frames = 0;
        for (; label.Owner.LocalPosition.X < 0; frames++)
            game.Step(1, 0.1f);
        Assert.InRange(frames * 0.1f + 0.3f, label.Width / 2 / 35 - 0.2f, label.Width / 2 / 35 + 0.2f);

        game.Wait(1.8f);
        Assert.Equal(0, label.Owner.LocalPosition.X);
        game.Wait(0.4f);
        Assert.True(label.Owner.LocalPosition.X < 0);
    }

    private static void LoadMessages() =>
        TestTables.Load(
            (
                KQ_ChartType.Message,
                [
                    "iID=1 iMessageID=1 iNpcIndex=-3 strConfigKEY=SeenFirst strExplanationKEY=One",
                    "iID=2 iMessageID=1 iNpcIndex=2 strExplanationKEY=Two",
                    "iID=3 iMessageID=2 strExplanationKEY=Always",
                ]
            )
        );

    private void Explain(int group) => game.Screen.CheckMsgCtrl()!.InitMessage(group);

    private void TakeName(Label input) => game.Ran.Add(input.Text);

    private void Advertise(string text)
    {
        game.Screen.OnReceiveBMInfoMessage(new CS_ADVERTISEMENT_ACK { strAD = text });
        game.Settle();
    }
}
