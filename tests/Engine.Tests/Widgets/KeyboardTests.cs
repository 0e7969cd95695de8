namespace Orvane.Engine.Tests;

/// <summary>
/// Tests what keys and gamepad buttons do in menus, in popups and beside a hero. If a popup closes by itself, the keys
/// are blocked for a moment, because they may be meant for the popup. Which control has the focus is tested by
/// <see cref="FocusTests"/>, and typing by <see cref="TextFieldTests"/>.
/// </summary>
public class KeyboardTests : InterfaceTest
{
    /// <summary>Seconds that a player needs to notice a change and to press something.</summary>
    private const float ReactionTime = 0.4f;

    /// <summary>
    /// A question with "no" and "yes" in front of another button. Each button is a default button or has Escape as its
    /// key.
    /// </summary>
    private const string QuestionInFrontOfButton = """
        <button id="behind" style="primary" at="top" />
        <object id="question">
          <veil />
          <button id="no" at="center -100 0" shortcut="Escape" />
          <button id="yes" style="primary" at="center 100 0" />
        </object>
        """;

    [Fact]
    public void Page_Down_and_Page_Up_scroll_a_list_even_while_the_player_types_elsewhere()
    {
        // The list is 200 units high, and contains pictures. The player types in the field below it.
        Show(
            """
            <scroll id="list" size="400 200"><grid cell="0 100">
              <sprite size="90" /><sprite size="90" /><sprite size="90" /><sprite size="90" /><sprite size="90" />
            </grid></scroll>
            <input size="300 40" at="bottom" autoFocus="true" />
            """
        );

        // A page is a little less than the height of the list, so that players see where they were.
        const float PageLength = 160;
        Press("PageDown");
        Player.Wait(1);
        Assert.Equal(PageLength, Get<ScrollView>("list").Offset, 1f);

        Press("PageUp");
        Player.Wait(1);
        Assert.Equal(0, Get<ScrollView>("list").Offset, 1f);
    }

    [Fact]
    public void A_button_shows_its_tooltip_when_it_has_the_focus()
    {
        Localization.Load("key,English\ntooltip,Sorts the bag");
        Show("""<button tooltip="tooltip" />""");

        Press("Tab");
        Player.Wait(0.5f);

        Assert.Equal(["Sorts the bag"], Player.Texts);
    }

    [Fact]
    public void A_disabled_button_says_why_as_long_as_it_has_the_focus()
    {
        Localization.Load("key,English\nreason,Take it off first");
        Show("""<button tooltip="reason" usable="false" />""");
        Press("Tab");

        // Other tooltips disappear in this time.
        Player.Wait(10);
        Assert.Equal(["Take it off first"], Player.Texts);

        // A useless press does not hide the reason either.
        Press("Enter");
        Player.Wait(0.1f);
        Assert.Equal(["Take it off first"], Player.Texts);
    }

    [Theory]
    [InlineData(Key.Escape)]
    // The B button of a gamepad does the same.
    [InlineData(Key.PadEast)]
    public void Escape_does_not_mean_Back_if_it_clicks_a_button(Key key)
    {
        Show(QuestionInFrontOfButton);

        Player.InputQueue.KeyDown(key);
        Player.Step();

        Assert.Equal("no", TakeClicks());
        Assert.False(Input.Back);
    }

    [Theory]
    [InlineData(Key.Escape)]
    [InlineData(Key.PadEast)]
    public void Escape_means_Back_for_one_frame_if_it_clicks_no_button(Key key)
    {
        Show("<button />");

        Player.InputQueue.KeyDown(key);
        Player.Step();
        Assert.True(Input.Back);

        Player.Step();
        Assert.False(Input.Back);
    }

    [Fact]
    public void Enter_clicks_the_default_button_in_front_and_never_the_one_behind()
    {
        Show(QuestionInFrontOfButton);
        Press("Enter", clicks: "yes");

        // Enter does not click the one behind instead of a disabled button.
        Get<Button>("yes").Usable = false;
        Press("Enter", clicks: Nothing);
    }

    /// <summary>If the game stutters, players see only a few pictures, and may not have noticed the question.</summary>
    [Fact]
    public void During_long_frames_Enter_does_not_answer_a_question_that_has_just_appeared()
    {
        Show(QuestionInFrontOfButton);
        Disappear("question");
        Player.RequireReactionTime();
        // A frame counts as a tenth of a second at most, however long it takes. So the three frames below are less than
        // the reaction time of 0.35 seconds.
        Time.LongestStep = 0.1f;
        Appear("question");
        Player.Step();

        // One and a half seconds pass, but the player sees only three pictures.
        for (int frame = 0; frame < 3; frame++)
        {
            Player.InputQueue.KeyDown(Key.Enter);
            Player.Step(frames: 1, secondsPerFrame: 0.5f);
        }

        Assert.Equal(Nothing, TakeClicks());
    }

    [Theory]
    [InlineData(3)]
    [InlineData(5)]
    [InlineData(8)]
    public void A_question_that_appears_while_the_player_mashes_Enter_is_answered_after_the_reaction_time(
        int pressesPerSecond
    )
    {
        Show(QuestionInFrontOfButton);
        Disappear("question");
        Player.Wait(1);
        Player.RequireReactionTime();
        Press("Enter", clicks: "behind");

        // The player goes on pressing Enter until that answers the question.
        Appear("question");
        float appearedAt = Time.UnscaledNow;
        new Hand(Player, "Enter").PressRepeatedly(pressesPerSecond, seconds: 3, until: () => TakeClicks() == "yes");
        float secondsUntilAnswer = Time.UnscaledNow - appearedAt;

        // The first press after the reaction time counts. The player presses unevenly, so this may take longer
        // than the usual time between two presses, but not twice as long.
        const float ReactionSeconds = 0.35f;
        float secondsForTwoPresses = 2f / pressesPerSecond;
        Assert.InRange(secondsUntilAnswer, ReactionSeconds, ReactionSeconds + secondsForTwoPresses);
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void After_a_popup_has_closed_by_itself_the_keys_click_nothing_behind_it_for_a_moment(string key)
    {
        Show(QuestionInFrontOfButton);
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);
        Disappear("question");

        // The player can't have noticed yet that the question is gone.
        Player.Wait(0.2f);
        Press(key, clicks: Nothing);

        // Now they have had time to notice it.
        Player.Wait(0.2f);
        Press(key, clicks: "behind");
    }

    [Fact]
    public void After_a_popup_was_destroyed_the_keys_click_nothing_behind_it_for_a_moment()
    {
        Show(QuestionInFrontOfButton);
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);
        Root.FindDescendant("question")!.Destroy();

        Player.Wait(0.2f);
        Press("Enter", clicks: Nothing);

        Player.Wait(0.2f);
        Press("Enter", clicks: "behind");
    }

    [Fact]
    public void After_the_focus_has_moved_by_itself_the_keys_click_nothing_for_a_moment()
    {
        // The button "claim" disappears when it is clicked. Then the focus moves to "start" by itself.
        Show(
            """
            <object size="400">
              <object at="top" size="400 60"><button id="claim" click="#claim.SetActive(false)" /></object>
              <button id="start" style="primary" />
            </object>
            """
        );
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);
        Player.FocusedControl = Root.FindDescendant("claim");
        Press("Enter", clicks: "claim");

        Player.Wait(0.2f);
        Press("Enter", clicks: Nothing);

        Player.Wait(0.2f);
        Press("Enter", clicks: "start");
    }

    [Theory]
    [InlineData("Escape", "no")]
    [InlineData("PadSouth", "yes")]
    public void Players_who_close_a_popup_themselves_can_press_the_next_key_at_once(string key, string expectedClick)
    {
        Show(
            """
            <button id="behind" style="primary" at="top" />
            <object id="question">
              <veil />
              <button id="no" at="left" shortcut="Escape" click="#question.SetActive(false)" />
              <button id="yes" style="primary" click="#question.SetActive(false)" />
            </object>
            """
        );
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);

        // Each answer closes the question.
        Press(key, clicks: expectedClick);
        Press("Enter", clicks: "behind");
    }

    /// <summary>This popup closes after an answer, but later, for example because it waits for the service.</summary>
    [Fact]
    public void Players_can_press_the_next_key_at_once_when_a_popup_closes_some_time_after_their_answer()
    {
        Show(QuestionInFrontOfButton);
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);
        Press("Enter", clicks: "yes");

        Player.Wait(1);
        Disappear("question");
        Player.Step();

        Press("Enter", clicks: "behind");
    }

    [Fact]
    public void A_popup_that_closes_behind_another_one_does_not_block_the_keys()
    {
        Show(QuestionInFrontOfButton + """<object><veil /><button id="inFront" style="primary" /></object>""");
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);

        // The question was behind another popup, so the keys were not meant for it.
        Disappear("question");
        Player.Step();

        Press("Enter", clicks: "inFront");
    }

    [Fact]
    public void A_popup_without_buttons_does_not_block_the_keys_when_it_closes()
    {
        // The popup "pleaseWait" is in front of a question.
        Show(QuestionInFrontOfButton + """<object id="pleaseWait"><veil /></object>""");
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);

        // This popup had no buttons, so the keys were not meant for it.
        Disappear("pleaseWait");
        Player.Step();

        Press("Enter", clicks: "yes");
    }

    [Fact]
    public void The_keys_of_a_fight_work_at_once_when_a_popup_in_front_of_it_has_closed_by_itself()
    {
        Show(QuestionInFrontOfButton);
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);
        Disappear("question");
        AddHero();

        // Attack with J on the keyboard, and use the second skill with B on a gamepad.
        Player.InputQueue.KeyDown(Key.J);
        Player.InputQueue.KeyDown(Key.PadEast);
        Player.Step();

        Assert.True(Input.WasPressed("Attack"));
        Assert.True(Input.WasPressed("Skill2"));
    }

    [Fact]
    public void In_a_fight_Escape_means_Back_again_a_moment_after_a_popup_has_closed_by_itself()
    {
        Show(QuestionInFrontOfButton);
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);
        Disappear("question");
        AddHero();

        Player.Wait(ReactionTime);
        Player.InputQueue.KeyDown(Key.Escape);
        Player.Step();

        Assert.True(Input.Back);
    }

    [Fact]
    public void Right_and_Space_are_for_the_buttons_of_a_window_once_the_hero_is_gone()
    {
        Show(
            """
            <button id="open" at="top" shortcut="L" click="#window.SetActive(true)" />
            <object id="window" active="false" touch="box"><veil /><button id="next" style="primary" /></object>
            """
        );
        var hero = AddHero();
        Player.Step();
        Player.RequireReactionTime();

        // The hero runs to the right and dodges.
        new Hand(Player, "Right").Press();
        new Hand(Player, "Space").Press();
        Assert.Equal(Nothing, TakeClicks());

        // A window opens, and the hero disappears. So the keys are for the window.
        Press("L", clicks: "open");
        hero.Owner.Destroy();
        Player.Wait(ReactionTime);

        // The first key shows the focus, and the second one clicks.
        new Hand(Player, "Right").Press();
        new Hand(Player, "Space").Press();
        Assert.Equal("next", TakeClicks());
    }

    [Fact]
    public void Tab_visits_only_the_buttons_of_the_popup_in_front()
    {
        Show(QuestionInFrontOfButton);

        // The question has two buttons. The focus starts at the default one.
        Press("Tab", leadsTo: "yes");
        Press("Tab", leadsTo: "no");
        Press("Tab", leadsTo: "yes");

        // "Behind" is above these buttons, but the arrow can't reach it.
        Press("Up", leadsTo: "yes");
    }

    [Fact]
    public void A_movement_of_the_mouse_hides_the_focus()
    {
        Show(QuestionInFrontOfButton);
        Press("Tab");
        // This picture marks the button with the focus.
        Assert.NotNull(Player.Find("focus"));

        Player.Hover("no");

        Assert.Null(Player.Find("focus"));
    }

    [Fact]
    public void Arrow_keys_and_the_stick_move_the_hero_and_show_no_focus()
    {
        Show("<button />");
        AddHero();

        Player.InputQueue.KeyDown(Key.Left);
        Player.InputQueue.Stick = new Vector2(0, 0.5f);
        Player.Step();

        // The arrow moves the hero to the left, and the stick moves them forwards at half speed.
        Assert.Equal(-1, Input.Axis("Horizontal"));
        Assert.Equal(0.5f, Input.Axis("Vertical"));
        Assert.Null(Player.Find("focus"));
    }

    [Fact]
    public void A_key_that_is_pressed_and_released_within_one_frame_counts_for_this_frame()
    {
        Show("<button />");
        AddHero();

        // J is the key for attacks.
        Player.InputQueue.KeyDown(Key.J);
        Player.InputQueue.KeyUp(Key.J);
        Player.Step();
        Assert.True(Input.IsHeld("Attack"));

        Player.Step();
        Assert.False(Input.IsHeld("Attack"));
    }

    [Fact]
    public void In_a_fight_the_D_pad_moves_the_hero()
    {
        Show("<button />");
        // In town, this is false, and the D-pad moves the focus.
        AddHero().IsDPadForHero = true;

        Player.InputQueue.KeyDown(Key.PadLeft);
        Player.Step();

        // -1 means that the hero walks to the left.
        Assert.Equal(-1, Input.Axis("Horizontal"));
        Assert.False(Player.HasFocus);
    }

    /// <summary>In town, players walk with the stick, and choose buttons with the D-pad.</summary>
    [Fact]
    public void If_only_the_stick_moves_the_hero_the_D_pad_shows_the_focus_and_the_stick_hides_it()
    {
        Show("<button />");
        AddHero().IsDPadForHero = false;

        Player.InputQueue.KeyDown(Key.PadLeft);
        Player.Step();
        // The hero stands still.
        Assert.Equal(0, Input.Axis("Horizontal"));
        Assert.True(Player.HasFocus);

        Player.InputQueue.Stick = Vector2.UnitY;
        Player.Step();
        Assert.False(Player.HasFocus);
    }

    [Theory]
    [InlineData("Q", "E")]
    [InlineData("PadLeftShoulder", "PadRightShoulder")]
    public void Q_E_and_the_shoulder_buttons_switch_tabs(string previousTab, string nextTab)
    {
        // The tabs are "swords", "armour" and "rings". "Armour" is open, and stays open during this test.
        Show(ThreeTabs);

        Press(nextTab, clicks: "rings");
        Press(previousTab, clicks: "swords");
    }

    [Fact]
    public void The_shoulder_buttons_also_switch_tabs_while_the_player_types()
    {
        Show(ThreeTabs + """<input id="field" at="bottom" width="200" />""");
        Get<TextField>("field").Focus();

        Press("PadRightShoulder", clicks: "rings");
    }

    [Theory]
    [InlineData("E")]
    [InlineData("PadRightShoulder")]
    public void On_a_screen_without_tabs_E_and_the_right_shoulder_button_turn_the_page(string key)
    {
        // The button that turns the page is the one with the right arrow as its key.
        Show("""<button id="nextPage" shortcut="Right" />""");

        Press(key, clicks: "nextPage");
    }

    [Theory]
    [InlineData("E")]
    [InlineData("PadRightShoulder")]
    public void Beside_a_hero_E_and_the_right_shoulder_button_belong_to_the_fight(string key)
    {
        // Without a hero, these keys switch tabs or turn the page.
        Show(ThreeTabs + """<button id="nextPage" at="bottom" shortcut="Right" />""");
        AddHero();

        // They click neither the next tab nor the next page.
        Press(key, clicks: Nothing);
    }

    [Theory]
    [InlineData("D-pad")]
    [InlineData("stick")]
    public void A_gamepad_player_who_holds_a_direction_moves_the_focus_to_one_button_after_another(string device)
    {
        Show(
            """
            <button id="first" at="top 0 0" size="50" />
            <button id="second" at="top 0 60" size="50" />
            <button id="third" at="top 0 120" size="50" />
            <button id="last" at="top 0 180" size="50" />
            """
        );

        PushDownwards(device);
        Player.Step();
        Assert.Equal("first", Focused);

        // There is a short pause before the focus moves on.
        Player.Wait(0.3f);
        Assert.Equal("first", Focused);

        Player.Wait(2);
        Assert.Equal("last", Focused);
        // The focus has moved over the buttons without clicking them.
        Assert.Equal(Nothing, TakeClicks());
    }

    [Theory]
    [InlineData("D-pad")]
    [InlineData("stick")]
    [InlineData("arrow key")]
    public void A_direction_that_is_still_held_when_the_hero_stops_does_not_show_the_focus(string device)
    {
        Show("<button />");
        var hero = AddHero();
        PushDownwards(device);
        Player.Wait(0.5f);

        // The hero stops, for example in a cutscene. The player still holds the direction, but not to choose a button.
        hero.Enabled = false;
        GoOnHolding(device, seconds: 1);
        Assert.Null(Focused);

        // After the release, the next press is meant for the buttons.
        Release(device);
        Press("PadDown");
        Assert.NotNull(Focused);
    }

    private const string ThreeTabs = """
        <object id="tabs" at="top" size="600 50">
          <button id="swords" style="tab" at="left" size="150 50" />
          <button id="armour" style="tab" chosen="true" at="center" size="150 50" />
          <button id="rings" style="tab" at="right" size="150 50" />
        </object>
        """;

    /// <summary>Pushes the D-pad or the stick of a gamepad down, or presses the arrow key, and holds it.</summary>
    private void PushDownwards(string device)
    {
        if (device == "stick")
            Player.InputQueue.Stick = -Vector2.UnitY;
        else
            Player.InputQueue.KeyDown(KeyOf(device));
    }

    /// <summary>Waits while the player holds the direction. The system repeats keys that are held.</summary>
    private void GoOnHolding(string device, float seconds)
    {
        const float RepeatSeconds = 0.1f;
        for (float passed = 0; passed < seconds; passed += RepeatSeconds)
        {
            if (device == "arrow key")
                Player.InputQueue.KeyRepeat(Key.Down);
            Player.Wait(RepeatSeconds);
        }
    }

    private void Release(string device)
    {
        if (device == "stick")
            Player.InputQueue.Stick = Vector2.Zero;
        else
            Player.InputQueue.KeyUp(KeyOf(device));
        Player.Step();
    }

    private static Key KeyOf(string device) => device == "D-pad" ? Key.PadDown : Key.Down;
}
