namespace Orvane.Engine.Tests;

/// <summary>
/// Tests the mouse and fingers: clicks, drags, scrolling, sliders, toggles and tooltips. The point (0, 0) is the middle
/// of the screen, and y points up.
/// </summary>
public class TouchTests : InterfaceTest
{
    /// <summary>How far a list scrolls when the mouse wheel turns by one step.</summary>
    private const float WheelStep = 96;

    /// <summary>A list with four rows of 100 units, of which two are visible.</summary>
    private const string ListWithFourRows = """
        <scroll id="list" size="400 200"><grid id="rows" cell="0 100">
          <button id="row1" size="300 100" />
          <button id="row2" size="300 100" />
          <button id="row3" size="300 100" />
          <button id="row4" size="300 100" />
        </grid></scroll>
        """;

    [Fact]
    public void A_click_goes_to_the_control_in_front()
    {
        Show("""<button id="behind" size="200" /><button id="front" size="100" />""");

        // This point belongs to both buttons.
        Player.TapAt(new Vector2(45, 45));

        Assert.Equal("front", TakeClicks());
    }

    [Theory]
    // The control is drawn behind the other one, or it is disabled.
    [InlineData("""<button id="front" size="100" depth="-1" />""")]
    [InlineData("""<button id="front" size="100" usable="false" />""")]
    // The point is outside of the control: outside of its circle, or outside because it is drawn at half its size.
    [InlineData("""<object id="front" size="100" touch="circle" click="#log.Add(front)" />""")]
    [InlineData("""<button id="front" size="100" scale="0.5" />""")]
    // The control is invisible, or the panel shows only the middle of it.
    [InlineData("""<panel alpha="0"><button id="front" size="100" /></panel>""")]
    [InlineData("""<panel size="40" clips="true"><button id="front" size="100" /></panel>""")]
    // A picture takes no clicks.
    [InlineData("""<sprite id="front" size="100" />""")]
    public void A_click_goes_through_what_is_not_really_there_to_the_control_behind(string front)
    {
        Show($"""<button id="behind" size="200" />{front}""");

        // This point is near a corner of the control in front, and also on the one behind.
        Player.TapAt(new Vector2(45, 45));

        Assert.Equal("behind", TakeClicks());
    }

    [Fact]
    public void A_veil_takes_all_clicks()
    {
        Show("""<button id="behind" size="200" /><veil />""");

        // A veil covers the whole screen.
        Player.TapAt(new Vector2(45, 45));

        Assert.Equal(Nothing, TakeClicks());
    }

    [Fact]
    public void A_double_click_on_an_ordinary_button_counts_twice()
    {
        Show("""<button id="button" />""");
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();

        Player.Tap("button");
        Player.Tap("button");

        Assert.Equal("button button", TakeClicks());
    }

    [Fact]
    public void Quick_clicks_do_not_go_on_to_the_button_behind_when_their_button_is_hidden()
    {
        Show("""<button id="behind" size="200" /><button id="front" size="200" />""");
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        Player.Tap("front");
        Player.Tap("front");

        Disappear("front");

        AssertThatOnlyALaterClickHits("behind");
    }

    [Fact]
    public void Quick_clicks_do_not_go_on_to_the_button_behind_when_their_button_is_destroyed()
    {
        Show("""<button id="behind" size="200" /><button id="front" size="200" />""");
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        Player.Tap("front");
        Player.Tap("front");

        Root.FindDescendant("front")!.Destroy();

        AssertThatOnlyALaterClickHits("behind");
    }

    [Fact]
    public void A_second_click_in_the_same_frame_does_not_reach_a_button_under_a_new_popup()
    {
        Show("""<button id="buy" click="#popup.SetActive(true)" /><veil id="popup" active="false" />""");

        // The player clicks twice within one frame. The first click opens the popup.
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Feed.TouchUp(Vector2.Zero);
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Feed.TouchUp(Vector2.Zero);
        Player.Step();

        Assert.Equal("buy", TakeClicks());
    }

    /// <summary>For example, the stick on a touch screen must return to its middle when the hero dies.</summary>
    [Fact]
    public void A_control_that_is_disabled_while_it_is_pressed_still_notices_the_drag_and_the_release()
    {
        Show("""<object id="stick" size="100" touch="box"><EventLog /></object>""");
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Step();
        Assert.Equal("press", TakeLog());

        The<TouchArea>("stick").Enabled = false;
        Player.Feed.Move(new Vector2(20, -5));
        Player.Feed.TouchUp(new Vector2(20, -5));
        Player.Step();

        // But this was no click.
        Assert.Equal("drag+20-5 release", TakeLog());
    }

    [Fact]
    public void Two_fingers_can_press_two_buttons_and_a_finger_that_leaves_its_button_clicks_nothing()
    {
        Show("""<button id="left" at="center -200 0" /><button id="right" at="center 200 0" />""");
        var left = new Vector2(-200, 0);
        var right = new Vector2(200, 0);

        Player.Feed.TouchDown(left, finger: 0);
        Player.Feed.TouchDown(right, finger: 1);
        Player.Step();
        Assert.Equal(2, Input.TouchCount);

        // The first finger has moved to the other button.
        Player.Feed.TouchUp(right, finger: 0);
        Player.Step();
        Assert.Equal(Nothing, TakeClicks());

        // The second finger is still on its own button.
        Player.Feed.TouchUp(right, finger: 1);
        Player.Step();
        Assert.Equal("right", TakeClicks());
        Assert.Equal(0, Input.TouchCount);
    }

    [Fact]
    public void Without_its_camera_the_interface_ignores_clicks_and_keys()
    {
        Show("""<button id="start" style="primary" />""");

        Root.Get<UiCamera>()!.Enabled = false;
        Player.TapAt(Vector2.Zero);
        Assert.Equal(Nothing, TakeClicks());
        Press("Enter", clicks: Nothing);

        Root.Get<UiCamera>()!.Enabled = true;
        Press("Enter", clicks: "start");
    }

    [Fact]
    public void A_button_has_a_different_picture_under_the_mouse_when_pressed_and_when_disabled()
    {
        Show("""<button id="buy" text="Buy" />""");
        var picture = The<Sprite>("buy");

        Player.Hover("buy");
        Assert.Equal("btn_secondary_hover", picture.SpriteName);
        Assert.Equal(PointerShape.Hand, Ui.Current.PointerShape);

        // The button is in the middle of the screen, at (0, 0).
        Player.Feed.TouchDown(Vector2.Zero);
        Player.Step();
        Assert.Equal("btn_secondary_pressed", picture.SpriteName);

        The<Button>("buy").Usable = false;
        Player.Step();
        Assert.Equal("btn_secondary_disabled", picture.SpriteName);
    }

    [Fact]
    public void A_button_that_is_enabled_again_gets_its_own_caption_colour_back()
    {
        Show("""<button id="buy" text="Buy" />""");
        var caption = The<Label>("buy");
        caption.Colour = Theme.Colours["danger"];
        Player.Step();

        The<Button>("buy").Usable = false;
        Player.Step();
        // Captions of disabled buttons have the colour "off".
        Assert.Equal(Theme.Colours["off"], caption.Colour);

        The<Button>("buy").Usable = true;
        Player.Step();
        Assert.Equal(Theme.Colours["danger"], caption.Colour);
    }

    [Fact]
    public void A_closed_window_fades_out_but_no_longer_takes_clicks()
    {
        Show(
            """
            <button id="behind" />
            <object id="popup"><veil /><window><label id="message" text="Bye" /></window></object>
            """
        );
        var message = The<Label>("message");
        Player.Wait(0.3f);

        Root.FindDescendant("popup")!.Destroy();
        Player.Step();
        Player.Tap("behind");
        Assert.Equal("behind", TakeClicks());
        // The message is still fading out.
        Assert.InRange(VisibilityOfMessage(), 0.1f, 0.9f);

        Player.Wait(0.1f);
        Assert.Equal(0, VisibilityOfMessage());

        float VisibilityOfMessage() =>
            Ui.Current.Canvas.Drawn.ToArray().SingleOrDefault(drawn => drawn.Widget == message).Alpha;
    }

    [Fact]
    public void Dragging_a_row_scrolls_the_list_and_clicks_nothing()
    {
        Show(ListWithFourRows);
        Assert.False(Player.CanTap("row4"));

        // The list stops at its end: two of its four rows are above the visible part.
        Player.Drag("row2", new Vector2(0, 300));
        Assert.Equal(Nothing, TakeClicks());
        Assert.Equal(2 * 100, The<ScrollView>("list").Offset);

        Player.Tap("row4");
        Assert.Equal("row4", TakeClicks());
    }

    [Fact]
    public void The_visible_area_of_a_list_stays_in_its_place_while_the_rows_scroll()
    {
        Show(ListWithFourRows);
        var oldArea = VisibleArea();

        // This scrolls the list.
        Player.Drag("row2", new Vector2(0, 300));

        Assert.Equal(oldArea, VisibleArea());

        Rect VisibleArea() => The<Panel>("list").View.Transformed(UiCanvas.ToScreen(Root.FindDescendant("list")!));
    }

    [Fact]
    public void The_mouse_wheel_scrolls_a_list()
    {
        Show(ListWithFourRows);

        // Turn the wheel down by one step.
        Player.Feed.Wheel(Vector2.Zero, -1);
        Player.Wait(1);

        // The offset is how far the list has scrolled.
        Assert.Equal(WheelStep, The<ScrollView>("list").Offset, 0.1f);
    }

    [Fact]
    public void Dragging_the_scroll_bar_scrolls_twice_as_far_because_only_half_of_the_list_is_visible()
    {
        Show(ListWithFourRows);

        // The thumb is the part of the scroll bar that players can drag. Two of the four rows are visible.
        Player.Drag("thumb", new Vector2(0, -30));

        Assert.Equal(2 * 30, The<ScrollView>("list").Offset, 0.1f);
    }

    [Fact]
    public void A_list_that_becomes_short_enough_scrolls_back_and_loses_its_scroll_bar()
    {
        Show(ListWithFourRows);
        var list = The<ScrollView>("list");
        list.ScrollTo(150);

        // The two rows that are left fit into the list.
        Root.FindDescendant("row1")!.Destroy();
        Disappear("row2");
        Player.Wait(1);

        Assert.Equal(0, list.Offset, 0.1f);
        Assert.False(list.Thumb!.Enabled);
    }

    /// <summary>A touchpad reports small parts of a step of the wheel.</summary>
    [Fact]
    public void Each_part_of_a_wheel_step_scrolls_a_list_a_little()
    {
        Show(ListWithFourRows);
        var list = The<ScrollView>("list");

        // This rolls 0.34 of a step.
        RollThirdOfStep(Vector2.Zero);
        Assert.Equal(WheelStep * 0.34f, list.Offset, 0.5f);

        RollThirdOfStep(Vector2.Zero);
        Assert.Equal(WheelStep * 0.68f, list.Offset, 0.5f);
    }

    [Fact]
    public void A_picker_moves_on_only_after_a_whole_step_of_the_wheel()
    {
        Show(
            """
            <object id="picker" size="100" touch="box">
              <WheelPicker />
              <label name="0" text="0" />
              <label name="1" text="1" />
              <label name="2" text="2" />
            </object>
            """
        );
        var picker = The<WheelPicker>("picker");

        RollThirdOfStep(Vector2.Zero);
        RollThirdOfStep(Vector2.Zero);
        Assert.Equal("0", picker.Centred!.Name);

        RollThirdOfStep(Vector2.Zero);
        Assert.Equal("1", picker.Centred!.Name);

        // The next step begins from zero.
        RollThirdOfStep(Vector2.Zero);
        Assert.Equal("1", picker.Centred!.Name);
    }

    [Fact]
    public void A_slider_with_steps_moves_to_the_nearest_step()
    {
        // The slider has the steps 0, 0.25, 0.5, 0.75 and 1. Its knob moves 400 units, from -200 to 200.
        Show("""<slider id="volume" width="428" steps="5" changed="#log.Add(changed)" />""");
        var slider = The<Slider>("volume");

        Player.TapAt(new Vector2(80, 0));
        Assert.Equal(0.75f, slider.Value);
        Assert.Equal("changed", TakeLog());

        // The nearest step is still the same.
        Player.TapAt(new Vector2(110, 0));
        Assert.Equal(0.75f, slider.Value);
        Assert.Equal("", TakeLog());

        // Code can move the slider, too.
        slider.Value = 0.3f;
        Assert.Equal(0.25f, slider.Value);
        Assert.Equal(-100, slider.Knob!.Position.X);
        Assert.Equal("changed", TakeLog());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_repeating_button_is_clicked_again_and_again_while_it_is_pressed(string device)
    {
        var hand = ShowRepeatingButton(device);

        hand.Press();
        Assert.Equal("more", TakeClicks());

        hand.Hold();
        WaitOneSecond(hand);
        // The button may repeat slowly or quickly, but it must repeat several times within a second.
        int clicks = TakeClicks().Split(' ').Length;
        Assert.InRange(clicks, 5, 100);

        hand.LetGo();
        WaitOneSecond(hand: null);
        Assert.Equal(Nothing, TakeClicks());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_repeating_button_that_was_disabled_stops_until_the_next_press(string device)
    {
        var hand = ShowRepeatingButton(device);
        hand.Hold();
        WaitOneSecond(hand);
        TakeClicks();

        // The player goes on holding the button while it is disabled.
        The<Button>("more").Usable = false;
        WaitOneSecond(hand);
        The<Button>("more").Usable = true;
        hand.LetGo();

        // Enabling the button again has not started new clicks.
        Assert.Equal(Nothing, TakeClicks());
    }

    [Fact]
    public void A_repeating_button_ignores_a_key_that_was_pressed_for_something_else()
    {
        var hand = ShowRepeatingButton("Enter");

        // The key only repeats itself. It was pressed before the button had the focus.
        WaitOneSecond(hand);

        Assert.Equal(Nothing, TakeClicks());
    }

    [Fact]
    public void Exactly_one_toggle_of_a_group_is_on_and_shows_its_page()
    {
        Show(
            """
            <toggle id="first" at="left" group="tabs" value="true" changed="#log.Add(first)" />
            <toggle id="second" at="right" group="tabs" shows="#page" changed="#log.Add(second)" />
            <label id="page" text="Second page" />
            """
        );
        // The second toggle is off, so its page is hidden.
        Assert.Empty(Player.Texts);

        // Both toggles change. The second click changes nothing.
        Player.Tap("second");
        Player.Tap("second");

        Assert.False(The<Toggle>("first").Value);
        Assert.True(The<Toggle>("second").Value);
        Assert.Equal("first second", TakeLog());
        Assert.Equal(["Second page"], Player.Texts);
    }

    [Fact]
    public void After_a_moment_a_tooltip_says_why_a_button_is_disabled()
    {
        ShowButtonWithTooltip("Not enough gold", """usable="false" at="top-right" """);

        Player.Hover("button");
        // At first, the mouse may only be passing over the button.
        Player.Wait(0.3f);
        Assert.Empty(Player.Texts);

        Player.Wait(0.2f);
        Assert.Equal(["Not enough gold"], Player.Texts);

        // The button is in a corner, but the whole tooltip is on the screen.
        var tooltip = Player.Widget("tooltip").Get<Widget>()!.ScreenBounds;
        Assert.Equal(tooltip, tooltip.Intersect(Screen.Bounds));
    }

    [Fact]
    public void A_short_tooltip_stays_on_one_line_even_if_its_letters_are_a_little_wider_than_measured()
    {
        ShowButtonWithTooltip("Not enough gold");
        Player.Hover("button");
        Player.Wait(0.5f);

        var text = Player.Widget("tooltip").FindDescendant("text")!.Get<Label>()!;
        // Larger letters are also wider.
        text.FontSize += 2;

        Assert.Equal(1, text.Block.Lines.Length);
    }

    [Fact]
    public void A_tooltip_disappears_when_a_popup_covers_its_button()
    {
        ShowButtonWithTooltip("Not enough gold");
        Player.Hover("button");
        Player.Wait(0.5f);
        Assert.NotEmpty(Player.Texts);

        // The veil of a popup covers the whole screen.
        Player.Make("<ui><veil /></ui>");
        Player.Step(2);

        Assert.Empty(Player.Texts);
    }

    [Fact]
    public void A_tooltip_covers_no_button_that_the_player_can_use()
    {
        Localization.Load("key,English\nwhy,Register all parts first");
        Show(
            """
            <button id="usable" at="bottom 0 -96" size="280 56" />
            <button id="disabled" at="bottom 0 -20" size="280 60" usable="false" tooltip="why" />
            """
        );

        // The usable button is right above the disabled one.
        Player.Hover("disabled");
        Player.Wait(0.5f);

        var tooltip = Player.Widget("tooltip").Get<Widget>()!.ScreenBounds;
        Assert.True(tooltip.Intersect(The<Widget>("usable").ScreenBounds).IsEmpty);
    }

    [Fact]
    public void There_is_no_tooltip_with_a_text_that_is_on_the_screen_already()
    {
        Localization.Load("key,English\nwhy,Reach level 8");
        Show("""<button id="button" usable="false" tooltip="why" /><label at="top" text="Reach level 8" />""");

        Player.Hover("button");
        Player.Wait(0.5f);

        // The text appears only once: in the label, and not in a tooltip.
        Assert.Equal(["Reach level 8"], Player.Texts);
    }

    [Fact]
    public void A_tooltip_disappears_after_a_while_and_returns_when_the_mouse_comes_back()
    {
        ShowButtonWithTooltip("Fights by itself", """at="top" """);
        Player.Hover("button");
        Player.Wait(3);
        Assert.Equal(["Fights by itself"], Player.Texts);

        // After ten seconds, the player has surely read it.
        Player.Wait(7);
        Assert.Empty(Player.Texts);

        // Move the mouse to another button and back.
        Player.Hover("other");
        Player.Wait(1);
        Player.Hover("button");
        Player.Wait(1);
        Assert.Equal(["Fights by itself"], Player.Texts);
    }

    [Fact]
    public void A_tooltip_disappears_when_its_button_is_clicked()
    {
        ShowButtonWithTooltip("Fights by itself", """at="top" """);
        Player.Hover("button");
        Player.Wait(1);
        Assert.Equal(["Fights by itself"], Player.Texts);

        Player.Tap("button");
        Player.Wait(1);

        Assert.Empty(Player.Texts);
    }

    [Fact]
    public void A_test_fails_if_it_taps_a_covered_button_and_the_message_says_what_is_on_the_screen()
    {
        Show("""<button id="buy" text="Buy" /><veil id="wait" /><label text="Please wait" />""");

        // The veil is in front of the button.
        string message = Assert.Throws<TestFailure>(() => Player.Tap("Buy")).Message;

        Assert.Contains("the touch goes to \"made/wait\"", message);
        Assert.Contains("Buy | Please wait", message);
    }

    /// <summary>Otherwise, garbage collection would interrupt the game from time to time.</summary>
    [Fact]
    public void A_screen_on_which_nothing_new_happens_allocates_no_memory()
    {
        // The screen contains most kinds of widgets, and an animation that never ends.
        Show(
            $"""
            {ListWithFourRows}
            <window at="left" titleText="Title"><input text="Aldric" autoFocus="true" /><slider at="bottom" /></window>
            <table at="right"><object><label text="[FF0000]Hot[-]" /></object><plate text="99+" /></table>
            <sprite size="40"><TurnTween to="0 0 360" style="loop" /></sprite>
            """
        );
        Player.Hover("row1");

        Assert.Equal(0, Player.BytesOfFrames());
    }

    /// <summary>Clicks the middle of the screen at once, and again after the player had time to react.</summary>
    private void AssertThatOnlyALaterClickHits(string id)
    {
        TakeClicks();
        Player.Step();
        Player.TapAt(Vector2.Zero);
        Assert.Equal(Nothing, TakeClicks());

        Player.Wait(0.35f);
        Player.TapAt(Vector2.Zero);
        Assert.Equal(id, TakeClicks());
    }

    private void RollThirdOfStep(Vector2 position)
    {
        // This is slightly more than a third, so that three of them are surely a whole step.
        Player.Feed.Wheel(position, -0.34f);
        Player.Wait(1);
    }

    /// <summary>Shows the button "more", which has the focus. Returns a hand that can press it.</summary>
    private Hand ShowRepeatingButton(string device)
    {
        Show("""<button id="more" repeats="true" />""");
        var hand = new Hand(Player, device);
        if (!hand.IsPointer)
            Player.FocusedControl = Root.FindDescendant("more");
        return hand;
    }

    /// <summary>Waits while the hand, if there is one, holds its button. A held key repeats itself.</summary>
    private void WaitOneSecond(Hand? hand)
    {
        for (int tenth = 0; tenth < 10; tenth++)
        {
            if (hand is { IsPointer: false })
                Player.Feed.KeyRepeat(Key.Enter);
            Player.Wait(0.1f);
        }
    }

    private void ShowButtonWithTooltip(string tooltip, string settings = "")
    {
        Localization.Load($"key,English\ntooltip,{tooltip}");
        Show($"""<button id="button" tooltip="tooltip" {settings}/><button id="other" at="bottom" />""");
    }
}
