namespace Orvane.Engine.Tests;

public class TouchTests : InterfaceTest
{
    private const string List = """
        <scroll id="list" size="400 200"><grid id="rows" cell="0 100">
          <button id="a" size="300 100" click="#log.Add(a)" /><button id="b" size="300 100" click="#log.Add(b)" />
          <button id="c" size="300 100" click="#log.Add(c)" /><button id="d" size="300 100" click="#log.Add(d)" />
        </grid></scroll>
        """;

    [Theory]
    [InlineData("""<object size="100" click="#log.Add(top)" />""", "top")]
    [InlineData("""<object size="100" click="#log.Add(top)" depth="-1" />""", "under")]
    [InlineData("""<object size="100" click="#log.Add(top)" usable="false" />""", "under")]
    [InlineData("""<object size="100" click="#log.Add(top)" touch="circle" />""", "under")]
    [InlineData("""<object size="100" click="#log.Add(top)" scale="0.5" />""", "under")]
    [InlineData("""<panel alpha="0"><object size="100" click="#log.Add(top)" /></panel>""", "under")]
    [InlineData("""<panel size="40" clips="true"><object size="100" click="#log.Add(top)" /></panel>""", "under")]
    [InlineData("""<sprite size="100" />""", "under")]
    [InlineData("<veil />", "")]
    public void The_topmost_touch_area_at_the_point_gets_the_touch(string above, string heard)
    {
        Show($"""<button size="200" click="#log.Add(under)" />{above}""");
        Player.TapAt(new Vector2(45, 45));
        Assert.Equal(heard, TakeLog());
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_double_click_counts_twice_on_one_button_but_not_on_a_button_uncovered_by_it(bool isDestroyed)
    {
        Show("""<button size="200" click="#log.Add(under)" /><button id="top" size="200" click="#log.Add(top)" />""");
        Player.RequireReactionTime();
        Player.Tap("top");
        Player.Tap("top");
        if (isDestroyed)
            Player.Widget("top").Destroy();
        else
            Player.Widget("top").SetActive(false);
        Player.Step();
        Player.TapAt(Vector2.Zero);
        Assert.Equal("top top", TakeLog());

        Player.Wait(0.35f);
        Player.TapAt(Vector2.Zero);
        Assert.Equal("under", TakeLog());
    }

    [Fact]
    public void An_area_switched_off_while_pressed_still_gets_drag_and_release_but_no_click()
    {
        Show("""<object id="stick" size="100" touch="box"><EventLog /></object>""");
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Step();
        The<TouchArea>("stick").Enabled = false;
        Player.Feed.Move(new Vector2(20, -5));
        Player.Feed.TouchUp(new Vector2(20, -5));
        Player.Step();
        Assert.Equal("press drag+20-5 release", TakeLog());
    }

    [Fact]
    public void Two_fingers_hold_two_buttons_and_releasing_elsewhere_is_no_click()
    {
        Show(
            """
            <button at="center -200 0" click="#log.Add(left)" /><button at="center 200 0" click="#log.Add(right)" />
            """
        );
        Player.Feed.TouchDown(new Vector2(-200, 0));
        Player.Feed.TouchDown(new Vector2(200, 0), finger: 1);
        Player.Step();
        Assert.Equal(2, Input.TouchCount);
        Player.Feed.TouchUp(new Vector2(200, 0));
        Player.Feed.TouchUp(new Vector2(200, 0), finger: 1);
        Player.Step();
        Assert.Equal(("right", 0), (TakeLog(), Input.TouchCount));
    }

    [Fact]
    public void A_second_click_in_the_same_frame_does_not_reach_a_button_under_a_new_popup()
    {
        Show("""<button click="#log.Add(buy); #popup.SetActive(true)" /><veil id="popup" active="false" />""");
        for (int i = 0; i < 2; i++)
        {
            Player.Feed.TouchDown(Vector2.Zero);
            Player.Feed.TouchUp(Vector2.Zero);
        }

        Player.Step();
        Assert.Equal("buy", TakeLog());
    }

    [Fact]
    public void Disabling_the_UI_camera_disables_touches_and_shortcuts()
    {
        Show("""<button style="primary" click="#log.Add(go)" />""");
        Root.Get<UiCamera>()!.Enabled = false;
        Player.TapAt(Vector2.Zero);
        Player.Press(Key.Enter);
        Assert.Equal("", TakeLog());
        Root.Get<UiCamera>()!.Enabled = true;
        Player.Press(Key.Enter);
        Assert.Equal("go", TakeLog());
    }

    [Fact]
    public void A_button_shows_its_state_and_gets_its_own_caption_colour_back()
    {
        Show("""<button id="buy" text="Buy" />""");
        var (button, plate, caption) = (The<Button>("buy"), The<Sprite>("buy"), The<Label>("buy"));
        caption.Colour = Theme.Colours["danger"];
        Player.Hover("buy");
        Assert.Equal(("btn_secondary_hover", PointerShape.Hand), (plate.SpriteName, Ui.Current.PointerShape));
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Step();
        Assert.Equal("btn_secondary_pressed", plate.SpriteName);
        button.Usable = false;
        Player.Step();
        Assert.Equal(("btn_secondary_disabled", Theme.Colours["off"]), (plate.SpriteName, caption.Colour));
        button.Usable = true;
        Player.Step();
        Assert.Equal(Theme.Colours["danger"], caption.Colour);
    }

    [Fact]
    public void A_closed_window_fades_out_but_no_longer_takes_touches()
    {
        Show(
            """
            <button id="below" click="#log.Add(below)" />
            <object id="popup"><veil /><window><label id="bye" text="Bye" /></window></object>
            """
        );
        var bye = The<Label>("bye");
        float Seen() => Ui.Current.Canvas.Drawn.ToArray().SingleOrDefault(placed => placed.Widget == bye).Alpha;
        Player.Wait(0.3f);
        Root.FindDescendant("popup")!.Destroy();
        Player.Step();
        Player.Tap("below");

        Assert.Equal("below", TakeLog());
        Assert.InRange(Seen(), 0.1f, 0.9f);
        Player.Wait(0.1f);
        Assert.Equal(0, Seen());
    }

    [Fact]
    public void Dragging_a_row_scrolls_the_list_to_its_end_and_clicks_nothing()
    {
        Show(List);
        var view = The<Panel>("list").View.Transformed(UiCanvas.ToScreen(Root.FindDescendant("list")!));
        Assert.False(Player.CanTap("d"));
        Player.Drag("b", new Vector2(0, 300));
        Assert.Equal(("", 200), (TakeLog(), The<ScrollView>("list").Offset));
        Assert.Equal(view, The<Panel>("list").View.Transformed(UiCanvas.ToScreen(Root.FindDescendant("list")!)));
        Player.Tap("d");
        Assert.Equal("d", TakeLog());
    }

    [Fact]
    public void The_wheel_and_scroll_bar_scroll_and_a_list_that_shrinks_scrolls_back_into_view()
    {
        Show(List);
        var view = The<ScrollView>("list");
        Player.Feed.Wheel(Vector2.Zero, -1);
        Player.Wait(1);
        Assert.Equal(96, view.Offset, 0.1f);
        Player.Drag("thumb", new Vector2(0, -30));
        Assert.Equal(156, view.Offset, 0.1f);
        Root.FindDescendant("a")!.Destroy();
        Root.FindDescendant("b")!.SetActive(false);
        Player.Wait(1);
        Assert.Equal(0, view.Offset, 0.1f);
        Assert.False(view.Thumb!.Enabled);
    }

    [Fact]
    public void Partial_wheel_steps_of_a_touchpad_scroll_lists_at_once_and_add_up_elsewhere()
    {
        Show(
            $"""
            <object id="digits" size="100" at="top" touch="box"><WheelPicker /><label name="0" text="0" />
            <label name="1" text="1"
                /></object>
            {List}
            """
        );
        Assert.Equal([33, 65, 98], Roll(Vector2.Zero, () => MathF.Round(The<ScrollView>("list").Offset)));
        Assert.Equal(["0", "0", "1"], Roll(new Vector2(0, 310), () => The<WheelPicker>("digits").Centred!.Name));

        T[] Roll<T>(Vector2 over, Func<T> read) =>
            [
                .. Enumerable
                    .Range(0, 3)
                    .Select(_ =>
                    {
                        Player.Feed.Wheel(over, -0.34f);
                        Player.Wait(1);
                        return read();
                    }),
            ];
    }

    [Fact]
    public void A_stepped_slider_snaps_and_reports_changes_by_the_player_and_by_code()
    {
        Show("""<slider id="volume" width="428" steps="5" changed="#log.Add(changed)" />""");
        var slider = The<Slider>("volume");
        Player.TapAt(new Vector2(80, 0));
        Player.TapAt(new Vector2(110, 0));
        Assert.Equal((0.75f, "changed"), (slider.Value, TakeLog()));
        slider.Value = 0.3f;
        Assert.Equal((0.25f, -100, "changed"), (slider.Value, slider.Knob!.Position.X, TakeLog()));
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_held_button_that_repeats_is_clicked_until_it_is_disabled_or_released(string way)
    {
        Show("""<button id="more" repeats="true" click="#log.Add(+)" />""");
        var hand = new Hand(Player, way);
        if (way == "Enter")
            Player.FocusedControl = Player.Widget("more");

        // A key that was pressed for something else must not click the button.
        Wait();
        Assert.Equal("", TakeLog());
        hand.Press();
        Assert.Equal("+", TakeLog());

        hand.Hold();
        Wait();
        int clicks = TakeLog().Length;
        Assert.InRange(clicks, 5, 100);
        The<Button>("more").Usable = false;
        Wait();
        The<Button>("more").Usable = true;
        hand.LetGo();
        Assert.Equal("", TakeLog());

        void Wait()
        {
            for (int tenth = 0; tenth < 10; tenth++)
            {
                if (way == "Enter")
                    Player.Feed.KeyRepeat(Key.Enter);
                Player.Wait(0.1f);
            }
        }
    }

    [Fact]
    public void Exactly_one_toggle_of_a_group_stays_on()
    {
        Show(
            """
            <toggle id="one" at="left" group="tabs" value="true" changed="#log.Add(one)" />
            <toggle id="two" at="right" group="tabs" shows="#page" changed="#log.Add(two)" />
            <label id="page" text="Second page" />
            """
        );
        Assert.Empty(Player.Texts);
        Player.Tap("two");
        Player.Tap("two");
        Assert.Equal(("one two", false), (TakeLog(), The<Toggle>("one").Value));
        Assert.Equal(["Second page"], Player.Texts);
    }

    [Fact]
    public void A_tooltip_appears_after_a_delay_even_on_disabled_buttons_but_not_through_a_veil()
    {
        Localization.Load("key,English\nwhy,Not enough gold");
        Show("""<button id="buy" at="top-right" usable="false" tooltip="why" /><veil id="veil" active="false" />""");
        Player.Hover("buy");
        Player.Wait(0.3f);
        Assert.Empty(Player.Texts);
        Player.Wait(0.2f);
        Assert.Equal(["Not enough gold"], Player.Texts);
        var tip = Player.Widget("tooltip").Get<Widget>()!.ScreenBounds;
        Assert.Equal(tip, tip.Intersect(Screen.Bounds));

        // The text must stay on one line even if its letters are wider than measured.
        var words = Player.Widget("tooltip").FindDescendant("text")!.Get<Label>()!;
        words.FontSize += 2;
        Assert.Equal(1, words.Block.Lines.Length);
        Root.FindDescendant("veil")!.SetActive(true);
        Player.Step(2);
        Assert.Empty(Player.Texts);
    }

    [Fact]
    public void A_tooltip_covers_no_usable_button()
    {
        Localization.Load("key,English\nwhy,Register all parts first");
        Show(
            """
            <button id="tributes" at="bottom 0 -96" size="280 56" />
            <button id="free" at="bottom 0 -20" size="280 60" usable="false" tooltip="why" />
            """
        );
        Player.Hover("free");
        Player.Wait(0.5f);
        Assert.True(
            Player.Widget("tooltip").Get<Widget>()!.ScreenBounds.Intersect(The<Widget>("tributes").ScreenBounds).IsEmpty
        );
    }

    [Fact]
    public void A_text_that_is_on_the_screen_already_appears_in_no_tooltip()
    {
        Localization.Load("key,English\nwhy,Reach level 8");
        Show("""<button id="raise" usable="false" tooltip="why" /><label at="top" text="Reach level 8" />""");
        Player.Hover("raise");
        Player.Wait(0.5f);
        Assert.Equal(["Reach level 8"], Player.Texts);
    }

    [Fact]
    public void A_tooltip_disappears_after_a_while_or_a_click_and_returns_when_the_mouse_comes_back()
    {
        Localization.Load("key,English\nwhy,Fights by itself");
        Show("""<button id="auto" at="top" tooltip="why" /><button id="other" at="bottom" />""");
        Rest("auto", 3);
        Assert.Equal(["Fights by itself"], Player.Texts);
        Player.Wait(7);
        Assert.Empty(Player.Texts);

        Rest("other", 1);
        Rest("auto", 1);
        Assert.Equal(["Fights by itself"], Player.Texts);

        Player.Tap("auto");
        Player.Wait(1);
        Assert.Empty(Player.Texts);

        void Rest(string name, float seconds)
        {
            Player.Hover(name);
            Player.Wait(seconds);
        }
    }

    [Fact]
    public void The_test_driver_refuses_to_tap_a_covered_button_and_reports_the_screen()
    {
        Show("""<button id="buy" text="Buy" /><veil id="wait" /><label text="Please wait" />""");
        string message = Assert.Throws<TestFailure>(() => Player.Tap("Buy")).Message;
        Assert.Contains("the touch goes to \"made/wait\"", message);
        Assert.Contains("Buy | Please wait", message);
    }

    [Fact]
    public void A_static_screen_allocates_nothing()
    {
        Show(
            $"""
            {List}
            <window at="left" titleText="Title"><input text="Aldric" autoFocus="true" /><slider at="bottom" /></window>
            <table at="right"><object><label text="[FF0000]Hot[-]" /></object><plate text="99+" /></table>
            <sprite size="40"><TurnTween to="0 0 360" style="loop" /></sprite>
            """
        );
        Player.Hover("a");
        Assert.Equal(0, Player.BytesOfFrames());
    }
}
