namespace Orvane.Engine.Tests;

public class KeyboardTests : InterfaceTest
{
    private const string Question = """
        <button style="primary" at="top" click="#log.Add(behind)" />
        <object id="popup">
          <veil />
          <button id="no" at="center -100 0" shortcut="Escape" click="#log.Add(no)" />
          <button id="yes" style="primary" at="center 100 0" click="#log.Add(yes)" />
        </object>
        """;

    [Fact]
    public void A_multiline_field_accepts_Enter_and_keeps_its_caret_in_view()
    {
        Show("""<input id="post" size="300 80" multiline="true" autoFocus="true" submitted="#log.Add(sent)" />""");
        foreach (string line in (string[])["one", "two", "twofold", "four"])
        {
            Player.Type(line);
            Player.Press(Key.Enter);
        }

        Assert.InRange(BoundsOf("caret").Max.Y, BoundsOf("post").Y, BoundsOf("post").Max.Y);
        Array.ForEach([Key.Up, Key.Up, Key.Up, Key.End], key => Player.Press(key));
        Player.Press(Key.Shift, Key.Down);
        Player.Type("!");
        Player.Press(Key.Control, Key.Enter);

        Assert.Equal("one\ntwo!fold\nfour\n", The<TextField>("post").Text);
        Assert.Equal("sent", TakeLog());
    }

    [Fact]
    public void Page_Down_scrolls_a_list_that_has_nothing_to_focus_even_while_the_player_types()
    {
        Show(
            """
            <scroll id="list" size="400 200"><grid cell="0 100">
              <sprite size="90" /><sprite size="90" /><sprite size="90" /><sprite size="90" /><sprite size="90" />
            </grid></scroll>
            <input size="300 40" at="bottom" autoFocus="true" />
            """
        );
        Player.Press(Key.PageDown);
        Player.Wait(1);
        Assert.Equal(160, The<ScrollView>("list").Offset, 1f);

        Player.Press(Key.PageUp);
        Player.Wait(1);
        Assert.Equal(0, The<ScrollView>("list").Offset, 1f);
    }

    [Theory]
    [InlineData(KeyboardLayout.American, "W A S D", "Q", "M Y", Key.M, Key.Y, Key.A)]
    [InlineData("QBCDEFGHIJKL,NOPARSTUVZXYWMÙ;:!^$*", "Z Q S D", "A", "M Y", Key.Semicolon, Key.Y, Key.Q)]
    [InlineData("ABCDEFGHIJKLMNOPQRSTUVWXZYÖÄ,.-Ü+#", "W A S D", "Q", "M Y", Key.M, Key.Z, Key.A)]
    [InlineData("AXJE.UIDCHTNMBRL'POYGK,QF;S-WVZ/=\\", ", A O E", "'", "M T", Key.M, Key.K, Key.A)]
    [InlineData("ABCSFTDHUNEIMKY;QPRGLVWXJZO',./[]\\", "W A R S", "Q", "M Y", Key.M, Key.O, Key.A)]
    [InlineData("UÇVEĞAÜTNKMLSZHPFIIORCGÖDJYŞB.,QWX", "G U I E", "F", "M Y", Key.K, Key.Semicolon, Key.F)]
    public void Key_names_in_texts_match_the_keys_that_work_on_every_keyboard_layout(
        string keyboard,
        string steering,
        string potion,
        string menus,
        Key map,
        Key chat,
        Key all
    )
    {
        Show(
            """
            <label text="[Move]; [Potion]; [M] [Y]" />
            <button at="left" shortcut="M" click="#log.Add(map)" />
            <button at="right" shortcut="Y" click="#log.Add(chat)" />
            <input id="line" size="300 40" at="bottom" />
            """
        );
        Device.Current.KeyboardLayout = new KeyboardLayout(keyboard);
        Player.Step();
        Assert.Equal([$"{steering}; {potion}; {menus}"], Player.Texts);
        Assert.Equal(
            26,
            Enumerable
                .Range((int)Key.A, 26)
                .Select(letter => Device.Current.KeyboardLayout.FindKeyWithLetter((Key)letter))
                .Distinct()
                .Count()
        );

        Player.Press(map);
        Player.Press(chat);
        Assert.Equal("map chat", TakeLog());

        The<TextField>("line").Focus();
        Player.Type("old");
        Player.Press(Key.Control, all);
        Player.Type("new");
        Assert.Equal("new", The<TextField>("line").Text);
    }

    [Fact]
    public void The_focus_shows_the_tooltip_as_the_mouse_does()
    {
        Localization.Load("key,English\nwhat,Sorts the bag");
        Show("""<button style="mini" tooltip="what" />""");
        Player.Press(Key.Tab);
        Player.Wait(0.5f);

        Assert.Equal(["Sorts the bag"], Player.Texts);
    }

    [Fact]
    public void The_reason_for_a_disabled_button_stays_visible_while_it_has_the_focus()
    {
        Localization.Load("key,English\nwhy,Take it off first");
        Show("""<button style="mini" tooltip="why" usable="false" />""");
        Player.Press(Key.Tab);
        Player.Wait(10);
        Player.Press(Key.Enter);
        Player.Wait(0.1f);

        Assert.Equal(["Take it off first"], Player.Texts);
    }

    [Theory]
    [InlineData(Key.Escape)]
    [InlineData(Key.PadEast)]
    public void Escape_means_Back_for_one_frame_unless_a_button_uses_it(Key key)
    {
        Show(Question);
        Player.Feed.KeyDown(key);
        Player.Step();
        Assert.Equal(("no", false), (TakeLog(), Input.Back));
        Root.FindDescendant("popup")!.SetActive(false);
        Player.Feed.KeyDown(key);
        Player.Step();
        Assert.True(Input.Back);
        Player.Step();
        Assert.False(Input.Back);
    }

    [Fact]
    public void Enter_clicks_the_topmost_default_button_and_never_a_covered_one()
    {
        Show(Question);
        Player.Press(Key.Enter);
        The<Button>("yes").Usable = false;
        Player.Press(Key.Enter);
        Assert.Equal("yes", TakeLog());
    }

    [Fact]
    public void Enter_answers_a_question_over_a_text_field_instead_of_sending_the_text_again()
    {
        Show($"""<input autoFocus="true" at="bottom" submitted="#log.Add(sent)" />{Question}""");
        Root.FindDescendant("popup")!.SetActive(false);
        Player.Press(Key.Enter);
        Root.FindDescendant("popup")!.SetActive(true);
        Player.Step(2);
        Assert.Equal("yes", Player.FocusedControl?.Name);
        Player.Press(Key.Enter);
        Assert.Equal("sent yes", TakeLog());
    }

    [Fact]
    public void Keys_pressed_during_a_long_frame_do_not_answer_a_question_that_appeared_in_it()
    {
        Show(Question.Replace("<veil />", "<veil /><MisclickGuard />"));
        Root.FindDescendant("popup")!.SetActive(false);
        Player.RequireReactionTime();
        Time.LongestStep = 0.1f;
        Root.FindDescendant("popup")!.SetActive(true);
        Player.Step();
        for (int strike = 0; strike < 3; strike++)
        {
            Player.Feed.KeyDown(Key.Enter);
            Player.Step(1, 0.5f);
        }

        Assert.Equal("", TakeLog());
    }

    [Theory]
    [InlineData(3)]
    [InlineData(5)]
    [InlineData(8)]
    public void Repeated_presses_reach_other_popups_after_the_time_of_a_double_press(int keysPerSecond)
    {
        Show(Question);
        var popup = Root.FindDescendant("popup")!;
        popup.SetActive(false);
        Player.Wait(1);
        Player.RequireReactionTime();
        Player.Press(Key.Enter);
        popup.SetActive(true);
        float came = Time.UnscaledNow;
        while (TakeLog() is not "yes")
        {
            Player.Press(Key.Enter);
            Player.Step(60 / keysPerSecond - 2);
        }

        Assert.InRange(Time.UnscaledNow - came, 0.35f, 0.35f + 2f / keysPerSecond);
    }

    [Fact]
    public void A_started_text_line_keeps_its_keys_under_a_popup_until_it_is_finished()
    {
        Show($"""<input id="line" autoFocus="true" at="bottom" submitted="#log.Add(sent)" />{Question}""");
        var popup = Root.FindDescendant("popup")!;
        popup.SetActive(false);
        Player.Type("Meet ");
        popup.SetActive(true);
        Player.Type("at nine");
        Player.Press(Key.Enter);
        Assert.Equal(("Meet at nine", "sent"), (The<TextField>("line").Text, TakeLog()));

        Player.Press(Key.Enter);
        popup.SetActive(false);
        Player.Type("!");
        popup.SetActive(true);
        Player.Press(Key.Escape);
        Player.Press(Key.Escape);
        Assert.Equal("yes no", TakeLog());
    }

    [Fact]
    public void The_second_Enter_answers_a_popup_over_a_multiline_text()
    {
        Show($"""<input id="text" autoFocus="true" multiline="true" at="bottom" />{Question}""");
        var popup = Root.FindDescendant("popup")!;
        popup.SetActive(false);
        Player.Type("one");
        popup.SetActive(true);
        Player.Step();
        Player.Press(Key.Enter);
        Player.Press(Key.Enter);
        Assert.Equal(("one\n", "yes"), (The<TextField>("text").Text, TakeLog()));
    }

    [Theory]
    [InlineData("tab", "Ada Grey")]
    [InlineData("outside", "Ada ")]
    public void A_click_in_the_same_window_lets_the_player_continue_typing(string clicked, string written)
    {
        Show(
            """
            <window size="600 300"><input id="name" /><button id="tab" at="top" /></window>
            <button id="outside" at="bottom" />
            """
        );
        Player.Tap("name");
        Player.Type("Ada ");
        Player.Tap(clicked);
        Player.Type("Grey");
        Assert.Equal(written, The<TextField>("name").Text);
    }

    [Theory]
    [InlineData("tab", "sent")]
    [InlineData("opener", "yes")]
    [InlineData("search", "yes")]
    public void Enter_still_sends_a_started_line_after_a_click_unless_the_click_opened_the_popup(
        string clicked,
        string heard
    )
    {
        Show(
            $"""
            <window size="600 300">
              <input id="line" submitted="#log.Add(sent)" />
              <button id="tab" at="top" /><button id="opener" at="bottom" click="#popup.SetActive(true)" />
              <button id="search" style="primary" at="top-left" />
            </window>
            {Question}
            """
        );
        var popup = Root.FindDescendant("popup")!;
        popup.SetActive(false);
        Player.Tap("line");
        Player.Type("At nine");
        Player.Tap(clicked);
        popup.SetActive(true);
        Player.Step();
        Player.Press(Key.Enter);
        Assert.Equal(heard, TakeLog());
    }

    [Theory]
    [InlineData(Key.Enter, true)]
    [InlineData(Key.PadSouth, false)]
    public void A_key_meant_for_a_popup_that_closed_by_itself_clicks_nothing_below_it(Key key, bool forGood)
    {
        Show(Question);
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        var popup = Root.FindDescendant("popup")!;
        if (forGood)
            popup.Destroy();
        else
            popup.SetActive(false);
        Player.Wait(0.2f);
        Player.Press(key);
        Assert.Equal("", TakeLog());
        Player.Wait(0.2f);
        Player.Press(key);
        Assert.Equal("behind", TakeLog());
    }

    [Fact]
    public void A_key_meant_for_a_removed_button_does_not_click_the_newly_focused_one()
    {
        Show(
            """
            <object size="400">
              <object at="top" size="400 60"><button id="claim" click="#claim.SetActive(false)" /></object>
              <button id="start" style="primary" />
            </object>
            """
        );
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        Player.FocusedControl = Root.FindDescendant("claim");
        Press("Enter", clicks: "claim");

        // The player can't have seen yet that the focus has moved.
        Player.Wait(0.2f);
        Press("Enter", clicks: Nothing);

        Player.Wait(0.2f);
        Press("Enter", clicks: "start");
    }

    [Fact]
    public void A_started_line_is_sent_even_if_a_popup_over_it_has_just_closed_by_itself()
    {
        Show($"""{Question}<input id="line" autoFocus="true" at="bottom" submitted="#log.Add(sent)" />""");
        Player.RequireReactionTime();
        Player.Type("At nine");
        Player.Wait(0.4f);
        Root.FindDescendant("popup")!.SetActive(false);
        Player.Step();
        Player.Press(Key.Enter);
        Player.Press(Key.Enter);
        Assert.Equal("sent", TakeLog());
    }

    [Theory]
    [InlineData(Key.Escape)]
    [InlineData(Key.PadSouth)]
    public void Players_can_press_the_next_key_at_once_after_closing_a_popup_themselves(Key key)
    {
        Show(
            Question
                .Replace("(yes)\"", "(yes); #popup.SetActive(false)\"")
                .Replace("(no)\"", "(no); #popup.SetActive(false)\"")
        );
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        Player.Press(key);
        Player.Press(Key.Enter);
        Assert.EndsWith(" behind", TakeLog());
    }

    [Fact]
    public void The_next_key_works_at_once_if_an_answered_popup_closes_later()
    {
        Show(Question);
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        Player.Press(Key.Enter);
        Player.Wait(1);
        Root.FindDescendant("popup")!.SetActive(false);
        Player.Step();
        Player.Press(Key.Enter);
        Assert.Equal("yes behind", TakeLog());
    }

    [Fact]
    public void A_window_opened_while_the_hero_runs_reacts_to_keys()
    {
        Show(
            """
            <button at="top" shortcut="L" click="#window.SetActive(true)" />
            <object id="window" active="false" touch="box"><veil /><button style="primary" click="#log.Add(on)" />
            </object>
            """
        );
        var hero = new SceneObject("hero");
        hero.Add<TestHero>();
        Player.Step();
        Player.RequireReactionTime();
        new Hand(Player, "Right").Press();
        new Hand(Player, "Space").Press();
        Player.Press(Key.L);
        hero.Destroy();
        Player.Wait(0.4f);
        new Hand(Player, "Right").Press();
        new Hand(Player, "Space").Press();
        Assert.Equal("on", TakeLog());
    }

    [Theory]
    [InlineData("popup", "over")]
    [InlineData("wait", "yes")]
    public void Hidden_and_wait_popups_do_not_block_keys_after_they_close(string gone, string heard)
    {
        string over = gone == "popup" ? """<button style="primary" click="#log.Add(over)" />""" : "";
        Show($"""{Question}<object id="wait"><veil />{over}</object>""");
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        Root.FindDescendant(gone)!.SetActive(false);
        Player.Step();
        Player.Press(Key.Enter);
        Assert.Equal(heard, TakeLog());
    }

    [Fact]
    public void Fight_keys_keep_working_after_a_popup_over_the_fight_closed_by_itself()
    {
        Show(Question);
        Player.RequireReactionTime();
        Player.Wait(0.4f);
        Root.FindDescendant("popup")!.SetActive(false);
        new SceneObject("hero").Add<TestHero>();
        for (int blow = 0; blow < 3; blow++)
        {
            Player.Feed.KeyDown(Key.J);
            Player.Feed.KeyDown(Key.PadEast);
            Player.Step(1, 0.2f);
            Assert.Equal((true, true), (Input.WasPressed("Attack"), Input.WasPressed("Skill2")));
        }

        Player.Feed.KeyDown(Key.Escape);
        Player.Step();
        Assert.True(Input.Back);
    }

    [Fact]
    public void A_gamepad_finishes_a_text_line_like_the_keyboard()
    {
        Show(
            """
            <input id="line" autoFocus="true" multiline="true" submitted="#log.Add(sent)" />
            <button at="top" shortcut="Escape" click="#log.Add(no)" />
            """
        );
        Player.Press(Key.PadSouth);
        Player.Press(Key.PadEast);
        Assert.Equal(("", "sent no"), (The<TextField>("line").Text, TakeLog()));
    }

    [Fact]
    public void The_focus_visits_only_reachable_buttons_and_a_mouse_move_hides_it()
    {
        Show(Question);
        foreach (var key in (Key[])[Key.Tab, Key.Tab, Key.Tab, Key.Right, Key.Up, Key.Left])
        {
            Player.Press(key);
            Player.Press(Key.Enter);
        }

        Assert.Equal("yes no yes yes yes no", TakeLog());
        Assert.NotNull(Player.Find("focus"));
        Player.Hover("no");
        Assert.Null(Player.Find("focus"));
    }

    [Fact]
    public void Arrow_keys_are_axes_while_the_game_uses_them_and_short_taps_are_not_lost()
    {
        Show("<button />");
        new SceneObject("hero").Add<TestHero>();
        Player.Feed.KeyDown(Key.Left);
        Player.Feed.KeyDown(Key.J);
        Player.Feed.KeyUp(Key.J);
        Player.Feed.Stick = new Vector2(0, 0.5f);
        Player.Step();
        Assert.Equal((-1, 0.5f, true), (Input.Axis("Horizontal"), Input.Axis("Vertical"), Input.IsHeld("Attack")));
        Assert.Null(Player.Find("focus"));
        Player.Step();
        Assert.False(Input.IsHeld("Attack"));
    }

    [Theory]
    [InlineData(true)]
    [InlineData(false)]
    public void The_D_pad_moves_the_hero_or_else_the_focus_which_the_stick_hides(bool steers)
    {
        Show("<button />");
        new SceneObject("hero").Add(new TestHero { IsCrossForHero = steers });
        Player.Feed.KeyDown(Key.PadLeft);
        Player.Step();
        Assert.Equal((steers ? -1 : 0, !steers), (Input.Axis("Horizontal"), Player.HasFocus));
        Player.Feed.Stick = Vector2.UnitY;
        Player.Step();
        Assert.False(Player.HasFocus);
    }

    [Theory]
    [InlineData(Key.PadLeftShoulder, Key.PadRightShoulder)]
    [InlineData(Key.Q, Key.E)]
    public void Q_E_and_the_shoulder_buttons_switch_tabs_from_anywhere_or_else_turn_the_page(Key previous, Key next)
    {
        Show(
            """
            <object id="tabs" at="top" size="600 50">
              <button style="tab" at="left" size="150 50" click="#log.Add(swords)" />
              <button id="second" style="tab" at="center" size="150 50" click="#log.Add(armour)" />
              <button style="tab" at="right" size="150 50" click="#log.Add(rings)" />
            </object>
            <input id="line" at="bottom" width="200" />
            <button at="bottom-right" size="50" shortcut="Right" click="#log.Add(next page)" />
            """
        );
        The<Button>("second").Chosen = true;
        if (next == Key.PadRightShoulder)
            The<TextField>("line").Focus();
        Player.Press(next);
        Player.Press(previous);
        The<Button>("second").Chosen = false;
        Player.Press(next);
        Assert.Equal("rings swords next page", TakeLog());

        new SceneObject("hero").Add<TestHero>();
        Player.Press(next);
        Assert.Equal("", TakeLog());
    }

    [Theory]
    [InlineData("cross")]
    [InlineData("stick")]
    public void Holding_a_gamepad_direction_moves_the_focus_on_and_clicks_nothing(string way)
    {
        Show(
            string.Concat(
                Enumerable
                    .Range(0, 9)
                    .Select(i => $"""<button name="{i}" at="top 0 {60 * i}" size="50" click="#log.Add({i})" />""")
            )
        );
        Hold(true);
        Player.Step();
        Assert.Equal("0", Player.FocusedControl?.Name);
        Player.Wait(0.3f);
        Assert.Equal("0", Player.FocusedControl?.Name);
        Player.Wait(2);
        Hold(false);
        Assert.Equal(("8", ""), (Player.FocusedControl?.Name, TakeLog()));

        void Hold(bool down)
        {
            if (way == "stick")
                Player.Feed.Stick = down ? -Vector2.UnitY : Vector2.Zero;
            else if (down)
                Player.Feed.KeyDown(Key.PadDown);
            else
                Player.Feed.KeyUp(Key.PadDown);
            Player.Step();
        }
    }

    [Theory]
    [InlineData(Key.PadDown)]
    [InlineData(Key.Down)]
    [InlineData(Key.None)]
    public void A_direction_held_while_a_window_opens_moves_no_focus_until_it_is_released(Key held)
    {
        Show("<button />");
        var hero = new SceneObject("hero").Add<TestHero>();
        if (held == Key.None)
            Player.Feed.Stick = -Vector2.UnitY;
        else
            Player.Feed.KeyDown(held);
        for (int frame = 0; frame < 90; frame++)
        {
            hero.Enabled = frame < 30;
            if (held == Key.Down)
                Player.Feed.KeyRepeat(held);
            Player.Step();
        }

        Assert.Null(Player.FocusedControl);
        Player.Feed.Stick = Vector2.Zero;
        if (held != Key.None)
            Player.Feed.KeyUp(held);
        Player.Step();
        Player.Press(Key.PadDown);
        Assert.NotNull(Player.FocusedControl);
    }

    [Fact]
    public void A_text_field_is_edited_at_its_caret_and_keeps_its_keys_from_the_game()
    {
        Show(
            """
            <input id="name" maxLength="6" hintText="Name" /><button style="primary" at="top" click="#log.Add(ok)" />
            """
        );
        Player.Type("lost");
        Assert.Equal(["Name"], Player.Texts);
        Player.Tap("name");
        Player.Type("Ad\n😀c");
        Player.Press(Key.Left);
        Player.Press(Key.Backspace);
        Player.Type("[-]😀");
        Assert.Equal(["Ad[-]c"], Player.Texts);
        Player.Feed.KeyDown(Key.J);
        Player.Step();
        Assert.False(Input.IsHeld("Attack"));
        Player.Press(Key.Enter);
        Assert.Equal("ok", TakeLog());
    }

    [Fact]
    public void Input_method_drafts_are_part_of_the_text_until_the_next_draft_or_letter()
    {
        Show("""<input id="name" maxLength="3" text="!" autoFocus="true" />""");
        Player.Press(Key.Home);
        List<string> texts = [];
        foreach (string draft in new[] { "ㅎ", "하", "한", "", "ㄱ" })
        {
            Player.Feed.Add(new InputEvent(InputKind.Letter, Draft: draft));
            Player.Step();
            texts.Add(The<TextField>("name").Text);
        }

        Player.Type("가");
        Player.Type("나다");
        Assert.Equal(["ㅎ!", "하!", "한!", "!", "ㄱ!", "가나!"], [.. texts, The<TextField>("name").Text]);
    }

    [Fact]
    public void An_arrow_key_leaves_a_one_line_field_for_the_button_in_that_direction()
    {
        Show("""<input id="name" autoFocus="true" /><button at="bottom" click="#log.Add(below)" />""");
        Player.Type("Ad");
        Player.Press(Key.Up);
        Player.Type("a");
        Player.Press(Key.Down);
        Player.Type("!");
        Player.Press(Key.Enter);
        Assert.Equal(("Ada", "below"), (The<TextField>("name").Text, TakeLog()));
    }

    [Theory]
    [InlineData("true", "Ada")]
    [InlineData("false", "")]
    public void A_click_elsewhere_ends_typing_unless_the_field_has_auto_focus(string autoFocus, string kept)
    {
        Show($"""<input id="name" autoFocus="{autoFocus}" />""");
        Player.Tap("name");
        Player.TapAt(new(0, 200));
        Player.Type("Ada");
        Assert.Equal(kept, Player.Widget("name").Get<TextField>()!.Text);
    }

    [Fact]
    public void Cut_and_paste_go_through_the_clipboard_and_a_long_text_keeps_the_caret_in_view()
    {
        Show("""<input id="name" width="120" text="Oriana " autoFocus="true" changed="#log.Add(changed)" />""");
        Player.Press(Key.Control, Key.A);
        Player.Press(Key.Control, Key.X);
        Player.Press(Key.Control, Key.V);
        Player.Press(Key.Control, Key.V);
        Assert.Equal(("Oriana Oriana ", "changed changed changed"), (The<Label>("label").Text, TakeLog()));
        Assert.InRange(BoundsOf("caret").X, BoundsOf("view").X, BoundsOf("view").Max.X - 2);
    }

    [Theory]
    [InlineData(false, "tomorrow at 8\r\n\r\nbring potions\n", "tomorrow at 8 bring potions")]
    [InlineData(false, "sword\tlevel 3", "sword level 3")]
    [InlineData(false, " and more ", " and more ")]
    [InlineData(true, "sword\tlevel 3\r\nbow\n", "sword level 3\nbow\n")]
    [InlineData(false, "\u110B\u116D\u11BC\u1100\u1161\u11B7\u1112\u1161\u11AB 1\u1112\u1161", "용감한 1하")]
    [InlineData(false, "Jose\u0301, Чаи\u0306ка, Vie\u0323\u0302t, q\u0301", "José, Чайка, Việt, q\u0301")]
    public void Pasted_text_reads_the_same_as_where_it_was_copied(bool multiline, string copied, string pasted)
    {
        Show($"""<input id="line" size="300 80" multiline="{(multiline ? "true" : "false")}" autoFocus="true" />""");
        Device.Current.Clipboard.Text = copied;
        Player.Press(Key.Control, Key.V);
        Assert.Equal(pasted, The<TextField>("line").Text);
    }

    [Fact]
    public void A_combining_mark_joins_the_letter_before_it_and_leaves_the_next_one()
    {
        Show("""<input id="name" text="Jos Grey" maxLength="9" autoFocus="true" />""");
        for (int i = 0; i < 5; i++)
            Player.Press(Key.Left);
        Player.Type("e\u0301e");
        Assert.Equal("José Grey", The<TextField>("name").Text);
    }

    [Fact]
    public void Text_is_selected_with_Shift_by_dragging_and_by_a_double_click()
    {
        Show("""<input id="name" text="Sir Aldric Grey" autoFocus="true" />""");
        var field = The<TextField>("name");
        Vector2 Before(int index) => new(field.Label!.ScreenBounds.X + field.Label.Block.WidthOf(0, index), 0);

        Player.Press(Key.Shift, Key.Left);
        Player.Press(Key.Shift, Key.Left);
        Player.Type("im");
        Assert.Equal("Sir Aldric Grim", field.Text);

        Player.Feed.TouchDown(Before(4));
        Player.Feed.TouchUp(Before(0));
        Player.Press(Key.Control, Key.X);
        Assert.Equal(("Aldric Grim", "Sir "), (field.Text, Device.Current.Clipboard.Text));

        Player.TapAt(Before(2));
        Player.TapAt(Before(2));
        Assert.Equal(field.Label!.Block.WidthOf(0, 6), field.Caret!.Width);
        Player.Press(Key.Backspace);
        Assert.Equal(" Grim", field.Text);
    }
}
