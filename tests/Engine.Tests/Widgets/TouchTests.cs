namespace Orvane.Engine.Tests;

/// <summary>
/// Tests the mouse and fingers: clicks, drags, scrolling, sliders, toggles and tooltips. The point (0, 0) is the middle
/// of the screen, and y points up.
/// </summary>
public class TouchTests : InterfaceTest
{
    /// <summary>How far a list scrolls when the mouse wheel turns by one step.</summary>
    private const float ScrollPerWheelStep = 96;

    /// <summary>How long players need to see that something has changed.</summary>
    private const float ReactionTime = 0.35f;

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

        // This point belongs to both buttons. The last one is in front.
        Player.TapAt(new Vector2(45, 45));

        Assert.Equal("front", TakeClicks());
    }

    [Fact]
    public void A_control_with_a_negative_depth_is_behind_the_others()
    {
        Show("""<button id="front" size="200" /><button id="behind" size="100" depth="-1" />""");

        // Both are in the middle of the screen. Without a depth, the last one would be in front.
        Player.TapAt(Vector2.Zero);

        Assert.Equal("front", TakeClicks());
    }

    [Theory]
    // The control in front is disabled, invisible, or only a picture.
    [InlineData("""<button size="100" usable="false" />""")]
    [InlineData("""<panel alpha="0"><button size="100" /></panel>""")]
    [InlineData("""<sprite size="100" />""")]
    public void A_click_on_something_that_takes_no_clicks_goes_to_the_button_behind_it(string controlInFront)
    {
        Show($"""<button id="behind" size="200" />{controlInFront}""");

        Player.TapAt(Vector2.Zero);

        Assert.Equal("behind", TakeClicks());
    }

    [Theory]
    // The control in front is a circle, it is drawn at half its size, or its panel shows only its middle.
    [InlineData("""<object size="100" touch="circle" click="#log.Add(front)" />""")]
    [InlineData("""<button size="100" scale="0.5" />""")]
    [InlineData("""<panel size="40" clips="true"><button size="100" /></panel>""")]
    public void A_click_beside_the_visible_part_of_a_control_goes_to_the_button_behind_it(string controlInFront)
    {
        Show($"""<button id="behind" size="200" />{controlInFront}""");

        // The control in front has a size of 100 units. This is just inside its corner, where nothing is visible.
        Player.TapAt(new Vector2(45, 45));

        Assert.Equal("behind", TakeClicks());
    }

    /// <summary>A popup has a veil behind it, so that the player has to answer the popup first.</summary>
    [Fact]
    public void A_veil_takes_the_clicks_that_would_hit_a_button_behind_it()
    {
        Show("""<button id="behind" size="200" /><veil />""");

        Player.TapAt(Vector2.Zero);

        Assert.Equal(Nothing, TakeClicks());
    }

    /// <summary>Only buttons that can do harm, such as "buy", ignore the second click of a double click.</summary>
    [Fact]
    public void A_double_click_on_an_ordinary_button_counts_twice()
    {
        Show("""<button id="button" />""");
        Player.RequireReactionTime();

        Player.Tap("button");
        Player.Tap("button");

        Assert.Equal("button button", TakeClicks());
    }

    /// <summary>Players who click a button quickly can't stop at once when the button disappears.</summary>
    [Fact]
    public void When_a_clicked_button_is_hidden_the_button_behind_it_ignores_clicks_for_a_moment()
    {
        Show("""<button id="behind" size="200" /><button id="front" size="200" />""");
        Player.RequireReactionTime();
        Player.Tap("front");
        Player.Tap("front");
        Assert.Equal("front front", TakeClicks());

        Disappear("front");
        Player.Step();

        // This click was still meant for the button in front.
        Player.TapAt(Vector2.Zero);
        Assert.Equal(Nothing, TakeClicks());

        Player.Wait(ReactionTime);
        Player.TapAt(Vector2.Zero);
        Assert.Equal("behind", TakeClicks());
    }

    [Fact]
    public void When_a_clicked_button_is_destroyed_the_button_behind_it_ignores_clicks_for_a_moment()
    {
        Show("""<button id="behind" size="200" /><button id="front" size="200" />""");
        Player.RequireReactionTime();
        Player.Tap("front");
        Player.Tap("front");
        Assert.Equal("front front", TakeClicks());

        Root.FindDescendant("front")!.Destroy();
        Player.Step();

        Player.TapAt(Vector2.Zero);
        Assert.Equal(Nothing, TakeClicks());

        Player.Wait(ReactionTime);
        Player.TapAt(Vector2.Zero);
        Assert.Equal("behind", TakeClicks());
    }

    [Fact]
    public void A_second_click_in_the_same_frame_does_not_reach_a_button_under_a_new_popup()
    {
        Show("""<button id="buy" click="#popup.SetActive(true)" /><veil id="popup" active="false" />""");

        // The player clicks twice within one frame. The first click opens the popup.
        Player.InputQueue.TouchDown(Vector2.Zero);
        Player.InputQueue.TouchUp(Vector2.Zero);
        Player.InputQueue.TouchDown(Vector2.Zero);
        Player.InputQueue.TouchUp(Vector2.Zero);
        Player.Step();

        // The button has got only one click.
        Assert.Equal("buy", TakeClicks());
    }

    /// <summary>
    /// When the hero dies, the stick on a touch screen is disabled. It must still return to its middle.
    /// </summary>
    [Fact]
    public void A_control_that_is_disabled_while_it_is_pressed_still_notices_the_drag_and_the_release()
    {
        // The log records everything that the stick notices.
        Show("""<object id="stick" size="100" touch="box"><EventLog /></object>""");
        Player.InputQueue.TouchDown(Vector2.Zero);
        Player.Step();
        Assert.Equal("press", TakeRecordedEvents());

        Get<TouchArea>("stick").Enabled = false;
        Player.InputQueue.Move(new Vector2(20, -5));
        Player.InputQueue.TouchUp(new Vector2(20, -5));
        Player.Step();

        // The finger has moved by 20 to the right and 5 down. There is no "click" because the control is disabled.
        Assert.Equal("drag+20-5 release", TakeRecordedEvents());
    }

    [Fact]
    public void Each_finger_clicks_only_the_button_on_which_it_was_put_down()
    {
        Show("""<button id="left" at="center -200 0" /><button id="right" at="center 200 0" />""");
        var left = new Vector2(-200, 0);
        var right = new Vector2(200, 0);
        Player.InputQueue.TouchDown(left, finger: 0);
        Player.InputQueue.TouchDown(right, finger: 1);
        Player.Step();

        // The first finger moves to the other button before it is lifted.
        Player.InputQueue.TouchUp(right, finger: 0);
        Player.Step();
        Assert.Equal(Nothing, TakeClicks());

        // The second finger is still on its own button.
        Player.InputQueue.TouchUp(right, finger: 1);
        Player.Step();
        Assert.Equal("right", TakeClicks());
    }

    [Fact]
    public void The_touch_count_is_the_number_of_fingers_on_the_screen()
    {
        Player.InputQueue.TouchDown(new Vector2(-200, 0), finger: 0);
        Player.InputQueue.TouchDown(new Vector2(200, 0), finger: 1);
        Player.Step();
        Assert.Equal(2, Input.TouchCount);

        Player.InputQueue.TouchUp(new Vector2(-200, 0), finger: 0);
        Player.InputQueue.TouchUp(new Vector2(200, 0), finger: 1);
        Player.Step();
        Assert.Equal(0, Input.TouchCount);
    }

    /// <summary>The game disables this camera while the player must wait, for example during a purchase.</summary>
    [Fact]
    public void The_interface_ignores_clicks_and_keys_while_its_camera_is_disabled()
    {
        // Enter usually clicks the primary button of a screen.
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
        var picture = Get<Sprite>("buy");

        // A button without a style has the pictures of the style "secondary".
        Player.Hover("buy");
        Assert.Equal("btn_secondary_hover", picture.SpriteName);

        // The button is in the middle of the screen, at (0, 0).
        Player.InputQueue.TouchDown(Vector2.Zero);
        Player.Step();
        Assert.Equal("btn_secondary_pressed", picture.SpriteName);

        Get<Button>("buy").Usable = false;
        Player.Step();
        Assert.Equal("btn_secondary_disabled", picture.SpriteName);
    }

    [Fact]
    public void The_mouse_pointer_is_a_hand_while_it_is_on_a_button()
    {
        Show("""<button id="buy" text="Buy" />""");

        Player.Hover("buy");

        Assert.Equal(PointerShape.Hand, Ui.Current.PointerShape);
    }

    [Fact]
    public void A_button_that_is_enabled_again_gets_its_own_caption_colour_back()
    {
        Show("""<button id="buy" text="Buy" />""");
        var caption = Get<Label>("buy");
        caption.Colour = Theme.Colours["danger"];
        Player.Step();

        Get<Button>("buy").Usable = false;
        Player.Step();
        // Captions of disabled buttons have the colour "off".
        Assert.Equal(Theme.Colours["off"], caption.Colour);

        Get<Button>("buy").Usable = true;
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
        var message = Get<Label>("message");
        // Wait until the window has opened.
        Player.Wait(0.3f);

        Root.FindDescendant("popup")!.Destroy();
        Player.Step();

        // A click already reaches the button behind the window, but the message is still half visible.
        Player.Tap("behind");
        Assert.Equal("behind", TakeClicks());
        Assert.InRange(AlphaOfMessage(), 0.1f, 0.9f);

        Player.Wait(0.1f);
        Assert.Equal(0, AlphaOfMessage());

        // Returns 0 if the message is not drawn at all.
        float AlphaOfMessage() =>
            Ui.Current.Canvas.Drawn.ToArray().SingleOrDefault(drawn => drawn.Widget == message).Alpha;
    }

    [Fact]
    public void Dragging_a_row_scrolls_the_list_and_clicks_nothing()
    {
        // The list shows two of its four rows. Each row is 100 units high.
        Show(ListWithFourRows);
        Assert.False(Player.CanTap("row4"));

        // Drag the second row up, further than the list can scroll.
        Player.Drag("row2", new Vector2(0, 300));
        Assert.Equal(Nothing, TakeClicks());

        // Now the list shows its last two rows.
        Assert.Equal(2 * 100, Get<ScrollView>("list").Offset);
        Player.Tap("row4");
        Assert.Equal("row4", TakeClicks());
    }

    /// <summary>A list scrolls by moving its whole panel, so the visible area has to move back.</summary>
    [Fact]
    public void The_visible_area_of_a_list_stays_in_its_place_while_the_rows_scroll()
    {
        Show(ListWithFourRows);
        var list = Get<Panel>("list");
        var areaBefore = list.ScreenView;

        // Dragging a row up scrolls the list.
        Player.Drag("row2", new Vector2(0, 300));

        Assert.Equal(areaBefore, list.ScreenView);
    }

    [Fact]
    public void The_mouse_wheel_scrolls_a_list()
    {
        Show(ListWithFourRows);

        // Turn the wheel down by one step.
        Player.InputQueue.Wheel(Vector2.Zero, -1);
        Player.Wait(1);

        // The offset is how far the list has scrolled.
        Assert.Equal(ScrollPerWheelStep, Get<ScrollView>("list").Offset, 0.1f);
    }

    [Fact]
    public void Dragging_the_scroll_bar_scrolls_twice_as_far_because_only_half_of_the_list_is_visible()
    {
        Show(ListWithFourRows);

        // The thumb is the part of the scroll bar that players can drag. Two of the four rows are visible.
        Player.Drag("thumb", new Vector2(0, -30));

        Assert.Equal(2 * 30, Get<ScrollView>("list").Offset, 0.1f);
    }

    [Fact]
    public void A_list_that_becomes_short_enough_scrolls_back_and_loses_its_scroll_bar()
    {
        Show(ListWithFourRows);
        var list = Get<ScrollView>("list");
        list.ScrollTo(150);

        // Neither a destroyed row nor a hidden one takes up space. The two others fit into the list.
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
        var list = Get<ScrollView>("list");

        RollWheelDown(steps: 0.25f);
        Assert.Equal(0.25f * ScrollPerWheelStep, list.Offset, 0.5f);

        RollWheelDown(steps: 0.25f);
        Assert.Equal(0.5f * ScrollPerWheelStep, list.Offset, 0.5f);
    }

    /// <summary>In a picker, the player chooses a value by moving it to the middle.</summary>
    [Fact]
    public void A_picker_moves_to_the_next_value_only_after_a_whole_step_of_the_mouse_wheel()
    {
        Show(
            """
            <object id="picker" size="100" touch="box">
              <WheelPicker />
              <label name="first" text="0" />
              <label name="second" text="1" />
              <label name="third" text="2" />
            </object>
            """
        );
        var picker = Get<WheelPicker>("picker");

        RollWheelDown(steps: 0.5f);
        Assert.Equal("first", picker.Centred!.Name);

        RollWheelDown(steps: 0.5f);
        Assert.Equal("second", picker.Centred!.Name);

        // This is only half of the next step.
        RollWheelDown(steps: 0.5f);
        Assert.Equal("second", picker.Centred!.Name);
    }

    [Fact]
    public void A_click_on_a_slider_with_steps_moves_it_to_the_nearest_step()
    {
        // The slider has the steps 0, 0.25, 0.5, 0.75 and 1.
        Show("""<slider id="volume" width="428" steps="5" changed="#log.Add(changed)" />""");
        var slider = Get<Slider>("volume");

        Player.TapAt(PointOnSlider(0.7f));
        Assert.Equal(0.75f, slider.Value);
        Assert.Equal("changed", TakeRecordedEvents());

        // The nearest step is still the same.
        Player.TapAt(PointOnSlider(0.8f));
        Assert.Equal(0.75f, slider.Value);
        Assert.Equal("", TakeRecordedEvents());

        // The knob can move by 400 of the 428 units. At the value 0, it is 200 units to the left of the middle.
        static Vector2 PointOnSlider(float value) => new(-200 + 400 * value, 0);
    }

    [Fact]
    public void Code_that_sets_a_slider_with_steps_also_moves_it_to_the_nearest_step()
    {
        Show("""<slider id="volume" width="428" steps="5" changed="#log.Add(changed)" />""");
        var slider = Get<Slider>("volume");

        slider.Value = 0.3f;

        Assert.Equal(0.25f, slider.Value);
        Assert.Equal("changed", TakeRecordedEvents());

        // The knob can move by 400 of the 428 units, from -200 to 200. This is a quarter of its way.
        Assert.Equal(-100, slider.Knob!.Position.X);
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_repeating_button_is_clicked_again_and_again_while_it_is_pressed(string device)
    {
        var hand = ShowRepeatingButton(device);

        // A short press is a single click.
        hand.Press();
        Assert.Equal("more", TakeClicks());

        // A long press clicks several times within a second. It does not matter how quickly.
        hand.Hold();
        KeepHoldingForOneSecond(hand);
        int clicks = TakeClicks().Split(' ').Length;
        Assert.InRange(clicks, 5, 100);

        hand.LetGo();
        Player.Wait(1);
        Assert.Equal(Nothing, TakeClicks());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_repeating_button_that_is_disabled_while_it_is_pressed_gets_no_more_clicks(string device)
    {
        var hand = ShowRepeatingButton(device);
        hand.Hold();
        KeepHoldingForOneSecond(hand);
        Assert.StartsWith("more more more", TakeClicks());

        Get<Button>("more").Usable = false;
        KeepHoldingForOneSecond(hand);
        Assert.Equal(Nothing, TakeClicks());

        // Letting go is no click either, even if the button is enabled again.
        Get<Button>("more").Usable = true;
        hand.LetGo();
        Assert.Equal(Nothing, TakeClicks());
    }

    /// <summary>For example, the key has opened the popup with this button, and is still held down.</summary>
    [Fact]
    public void A_repeating_button_ignores_a_key_that_was_pressed_before_it_appeared()
    {
        var hand = ShowRepeatingButton("Enter");

        // There is no new press. The game only gets the repetitions of the held key.
        KeepHoldingForOneSecond(hand);

        Assert.Equal(Nothing, TakeClicks());
    }

    [Fact]
    public void Exactly_one_toggle_of_a_group_is_on()
    {
        Show(
            """
            <toggle id="first" at="left" group="tabs" value="true" changed="#log.Add(first)" />
            <toggle id="second" at="right" group="tabs" changed="#log.Add(second)" />
            """
        );

        // Turning on the second toggle also turns off the first one, so both have changed.
        Player.Tap("second");
        Assert.False(Get<Toggle>("first").Value);
        Assert.True(Get<Toggle>("second").Value);
        Assert.Equal("first second", TakeRecordedEvents());

        // Another click does not turn it off.
        Player.Tap("second");
        Assert.True(Get<Toggle>("second").Value);
        Assert.Equal("", TakeRecordedEvents());
    }

    [Fact]
    public void A_toggle_shows_its_page_only_while_it_is_on()
    {
        Show(
            """
            <toggle id="first" at="left" group="tabs" value="true" />
            <toggle id="second" at="right" group="tabs" shows="#page" />
            <label id="page" text="Second page" />
            """
        );
        Assert.Empty(Player.Texts);

        Player.Tap("second");
        Assert.Equal(["Second page"], Player.Texts);

        Player.Tap("first");
        Assert.Empty(Player.Texts);
    }

    [Fact]
    public void After_a_moment_a_tooltip_says_why_a_button_is_disabled()
    {
        ShowButtonWithTooltip("Not enough gold", """usable="false" """);

        Player.Hover("button");
        // At first, the mouse may only be passing over the button.
        Player.Wait(0.3f);
        Assert.Empty(Player.Texts);

        Player.Wait(0.2f);
        Assert.Equal(["Not enough gold"], Player.Texts);
    }

    [Fact]
    public void The_whole_tooltip_is_on_the_screen_even_if_its_button_is_in_a_corner()
    {
        ShowButtonWithTooltip("Not enough gold", """at="top-right" """);

        Player.Hover("button");
        Player.Wait(0.5f);

        var tooltip = Player.Widget("tooltip").Get<Widget>()!.ScreenBounds;
        var visiblePart = tooltip.Intersect(Screen.Bounds);
        Assert.Equal(tooltip, visiblePart);
    }

    /// <summary>
    /// A tooltip is only as wide as its text, so a rounding error could move the last word to a second line.
    /// </summary>
    [Fact]
    public void A_short_tooltip_stays_on_one_line_even_if_its_text_becomes_a_little_wider()
    {
        ShowButtonWithTooltip("Not enough gold");
        Player.Hover("button");
        Player.Wait(0.5f);

        // Larger letters make the text wider.
        var text = Player.Widget("tooltip").FindDescendant("text")!.Get<Label>()!;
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
        Player.CreateFromLayout("<ui><veil /></ui>");
        Player.Step(2);

        Assert.Empty(Player.Texts);
    }

    [Fact]
    public void A_tooltip_covers_no_button_that_the_player_can_use()
    {
        Localization.Load("key,English\nwhy,Register all parts first");
        // A tooltip usually appears right above its button. Here, another button is in that place.
        Show(
            """
            <button id="usable" at="bottom 0 -96" size="280 56" />
            <button id="disabled" at="bottom 0 -20" size="280 60" usable="false" tooltip="why" />
            """
        );

        Player.Hover("disabled");
        Player.Wait(0.5f);

        var tooltip = Player.Widget("tooltip").Get<Widget>()!.ScreenBounds;
        var coveredPart = tooltip.Intersect(Get<Widget>("usable").ScreenBounds);
        Assert.True(coveredPart.IsEmpty);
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

        // Move the mouse to another button, which has no tooltip, and back.
        Player.Hover("buttonWithoutTooltip");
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

    /// <summary>Player.Tap is for tests, which must not click what a real player could not click.</summary>
    [Fact]
    public void A_test_that_taps_a_covered_button_fails_with_a_message_about_what_is_on_the_screen()
    {
        Show("""<button id="buy" text="Buy" /><veil id="veil" /><label text="Please wait" />""");

        string message = Assert.Throws<TestFailure>(() => Player.Tap("Buy")).Message;

        // The veil of the layout "made" covers the button. The message also lists all texts on the screen.
        Assert.Contains("the touch goes to \"made/veil\"", message);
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

        long bytesAllocatedIn200Frames = Player.BytesAllocatedInFrames(200);

        Assert.Equal(0, bytesAllocatedIn200Frames);
    }

    private void RollWheelDown(float steps)
    {
        Player.InputQueue.Wheel(Vector2.Zero, -steps);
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

    /// <summary>Waits while the hand holds the button that it has pressed. A held key repeats itself.</summary>
    private void KeepHoldingForOneSecond(Hand hand)
    {
        for (int tenth = 0; tenth < 10; tenth++)
        {
            if (!hand.IsPointer)
                Player.InputQueue.KeyRepeat(Key.Enter);
            Player.Wait(0.1f);
        }
    }

    private void ShowButtonWithTooltip(string tooltip, string settings = "")
    {
        Localization.Load($"key,English\ntooltip,{tooltip}");
        Show($"""<button id="button" tooltip="tooltip" {settings}/><button id="buttonWithoutTooltip" at="bottom" />""");
    }
}
