namespace Orvane.Engine.Tests;

/// <summary>
/// Tests the rules against accidental presses: what has just appeared ignores presses, the keys of a fight click no
/// guarded button, and a double click on a guarded button counts once. A device is the name of a key, "mouse" or
/// "touch".
/// </summary>
public class MisclickGuardTests : InterfaceTest
{
    /// <summary>Seconds between the two presses of a double click.</summary>
    private const float DoubleClickPause = 0.1f;

    /// <summary>Seconds in which a player notices a change and presses something.</summary>
    private const float ReactionTime = 0.4f;

    private const string GuardedBuyButton = """
        <button id="buy" style="primary" size="300 60"><MisclickGuard /></button>
        """;

    /// <summary>A question that opens in a fight. "Yes" is where the button for attacks is.</summary>
    private const string QuestionInFight = """
        <button id="attack" style="primary" size="300 60" />
        <object id="question" active="false" touch="box">
          <MisclickGuard /><veil />
          <button id="yes" style="primary" size="300 60" />
          <button id="no" at="bottom" shortcut="Escape" />
        </object>
        """;

    public static readonly TheoryData<string> Devices = ["Enter", "PadSouth", "mouse", "touch"];

    [Theory]
    [MemberData(nameof(Devices))]
    public void A_double_click_on_a_guarded_button_counts_once(string device)
    {
        // Buttons that cost something are guarded against accidental presses.
        Show(GuardedBuyButton);
        WaitUntilPlayerHasSeenScreen();

        DoubleClick(HandOn("buy", device));

        Assert.Equal("buy", TakeClicks());
    }

    [Theory]
    [MemberData(nameof(Devices))]
    public void A_guarded_button_counts_every_press_that_is_not_part_of_a_double_click(string device)
    {
        Show(GuardedBuyButton);
        WaitUntilPlayerHasSeenScreen();
        var hand = HandOn("buy", device);

        for (int press = 0; press < 3; press++)
        {
            hand.Press();
            // This pause is too long for a double click.
            Player.Wait(ReactionTime);
        }

        Assert.Equal("buy buy buy", TakeClicks());
    }

    /// <summary>Rewards cost nothing, so it does no harm if the player claims two of them.</summary>
    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_double_click_claims_two_rewards_if_the_buttons_are_not_guarded(string device)
    {
        const string noGuard = "";
        Show(TwoRewards(noGuard));
        WaitUntilPlayerHasSeenScreen();
        var hand = HandOn("claim", device);

        // The first row disappears and the next one moves up, so the second click hits the next row.
        DoubleClick(hand);

        Assert.Equal("first second", TakeRecordedEvents());
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_double_click_claims_one_reward_if_the_buttons_are_guarded(string device)
    {
        // A list with two rewards.
        Show(TwoRewards(guard: "<MisclickGuard />"));
        WaitUntilPlayerHasSeenScreen();

        // The next row moves up, but its button ignores the second click.
        DoubleClick(HandOn("claim", device));

        Assert.Equal("first", TakeRecordedEvents());
    }

    /// <summary>The player may have meant the window, which is gone after the first click.</summary>
    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void The_second_click_of_a_double_click_does_not_hit_what_was_behind_a_window(string device)
    {
        Show(
            """
            <button id="behind" style="primary" size="300 60" />
            <object id="window" touch="box">
              <veil /><button id="close" size="300 60" click="#window.SetActive(false)" />
            </object>
            """
        );
        WaitUntilPlayerHasSeenScreen();
        var hand = HandOn("close", device);

        DoubleClick(hand);
        Assert.Equal("close", TakeClicks());

        // A later click is meant for the button that was behind the window.
        Player.Wait(ReactionTime);
        hand.Press();
        Assert.Equal("behind", TakeClicks());
    }

    /// <summary>Players go on attacking for a moment when a fight is over.</summary>
    [Fact]
    public void The_keys_of_a_fight_buy_nothing_for_a_second_after_it()
    {
        Show(GuardedBuyButton);
        FightAndWin();
        Player.FocusedControl = Root.FindDescendant("buy");

        // On a gamepad, this button dodges in a fight and clicks in menus.
        Player.Wait(0.5f);
        Press("PadSouth", clicks: Nothing);

        // Now the fight has been over for more than a second.
        Player.Wait(0.6f);
        Press("PadSouth", clicks: "buy");
    }

    /// <summary>Players dodge with Space, and may still press it while they look at the result of the fight.</summary>
    [Fact]
    public void Space_clicks_nothing_on_the_screen_of_a_fight_even_seconds_after_it()
    {
        Show("""<button id="next" style="primary" size="300 60" />""");
        FightAndWin();
        Player.FocusedControl = Root.FindDescendant("next");

        Player.Wait(5);
        Press("Space", clicks: Nothing);

        // Fights do not use Enter.
        Press("Enter", clicks: "next");
    }

    [Fact]
    public void Enter_buys_something_right_after_a_fight_because_no_attack_uses_it()
    {
        Show(GuardedBuyButton);
        FightAndWin();
        Player.FocusedControl = Root.FindDescendant("buy");

        // For one second after a fight, the keys for attacks buy nothing.
        Player.Wait(0.5f);
        Press("Enter", clicks: "buy");
    }

    [Theory]
    [InlineData("J", "Enter")]
    [InlineData("Space", "Enter")]
    [InlineData("Digit1", "Enter")]
    // On a gamepad, these buttons are for the fight. So Select answers questions.
    [InlineData("PadSouth", "PadSelect")]
    [InlineData("PadEast", "PadSelect")]
    [InlineData("PadWest", "PadSelect")]
    [InlineData("PadRightTrigger", "PadSelect")]
    public void A_question_in_a_fight_ignores_attacks_and_is_answered_by_another_key(string attackKey, string answerKey)
    {
        Show(QuestionInFight);
        MisclickGuard.SetFighting(true);
        Player.RequireReactionTime();
        var attack = new Hand(Player, attackKey);

        // Slow attacks are the harder case. The player has had time to see the question, but still means the attack.
        foreach (float attacksPerSecond in (float[])[0.7f, 3, 8])
        {
            // There is no question yet, so it does not matter what the attacks click.
            attack.PressRepeatedly(attacksPerSecond, seconds: 3);
            TakeClicks();

            // A question appears, but the player goes on attacking.
            Appear("question");
            Player.FocusedControl = Root.FindDescendant("yes");
            attack.PressRepeatedly(attacksPerSecond, seconds: 5);
            Assert.Equal(Nothing, TakeClicks());

            Press(answerKey, clicks: "yes");
            Disappear("question");
            Player.Wait(ReactionTime);
        }
    }

    [Theory]
    [InlineData("J", "Enter")]
    // On a gamepad, A is for the fight. So Select answers questions.
    [InlineData("PadSouth", "PadSelect")]
    public void Attacks_do_not_click_the_default_button_of_a_question(string attackKey, string answerKey)
    {
        Show(QuestionInFight);
        MisclickGuard.SetFighting(true);
        Player.RequireReactionTime();

        // The default button is "yes". Usually, Enter and the A button of a gamepad click it even without the focus.
        Appear("question");
        new Hand(Player, attackKey).PressRepeatedly(pressesPerSecond: 3, seconds: 5);
        Assert.Equal(Nothing, TakeClicks());

        Press(answerKey, clicks: "yes");
    }

    [Theory]
    // "Yes" is the default button, in the middle of the screen. The mouse and the finger press there.
    [InlineData("Enter", "yes")]
    [InlineData("PadSouth", "yes")]
    [InlineData("mouse", "yes")]
    [InlineData("touch", "yes")]
    // "No" has Escape as its key, and B on a gamepad.
    [InlineData("Escape", "no")]
    [InlineData("PadEast", "no")]
    public void A_question_accepts_the_first_press_once_the_player_has_had_time_to_see_it(string device, string answer)
    {
        Show(QuestionInFight);
        Player.RequireReactionTime();
        // After a click with the mouse, no button has the focus. The keys must work all the same.
        ClickBesideButtons();

        Appear("question");
        Player.Wait(ReactionTime);
        new Hand(Player, device).Press();

        Assert.Equal(answer, TakeClicks());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void A_question_ignores_a_key_that_the_player_has_held_since_before_it_appeared(string key)
    {
        Show(QuestionInFight);
        Player.RequireReactionTime();
        var hand = new Hand(Player, key);
        hand.Hold();
        Player.Wait(1);
        // Forget what the key has clicked before the question.
        TakeClicks();

        Appear("question");
        GoOnHolding(Enum.Parse<Key>(key), seconds: 3);
        hand.LetGo();
        Assert.Equal(Nothing, TakeClicks());

        hand.Press();
        Assert.Equal("yes", TakeClicks());
    }

    [Fact]
    public void A_question_ignores_a_finger_that_has_touched_the_screen_since_before_it_appeared()
    {
        Show(QuestionInFight);
        Player.RequireReactionTime();
        // The finger is on the button "attack", exactly where "yes" will appear.
        var finger = new Hand(Player, "touch");
        finger.Hold();
        Player.Wait(1);

        Appear("question");
        Player.Wait(3);
        finger.LetGo();
        // The finger may have clicked "attack".
        Assert.DoesNotContain("yes", TakeClicks());

        finger.Press();
        Assert.Equal("yes", TakeClicks());
    }

    [Fact]
    public void Holding_Enter_clicks_a_guarded_button_once_and_no_other_button()
    {
        Show(
            """
            <button id="levelUp" size="100"><MisclickGuard /></button>
            <button id="default" at="left" style="primary" size="100" />
            """
        );
        // Where there is a hero, the button could lose the focus. Enter would then click the default button.
        AddHero();
        WaitUntilPlayerHasSeenScreen();
        Player.FocusedControl = Root.FindDescendant("levelUp");

        // The system repeats a held key. Only the first press must count.
        Player.InputQueue.KeyDown(Key.Enter);
        GoOnHolding(Key.Enter, seconds: 0.6f);

        Assert.Equal("levelUp", TakeClicks());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void A_held_press_clicks_a_guarded_button_and_not_the_one_that_replaces_it(string device)
    {
        Show(
            """
            <button id="sell" size="300 60" click="#sell.SetActive(false); #undo.SetActive(true)"><MisclickGuard />
            </button>
            <button id="undo" active="false" size="300 60"><MisclickGuard /></button>
            """
        );
        WaitUntilPlayerHasSeenScreen();
        var hand = HandOn("sell", device);

        // "Sell" disappears when it is clicked, and "undo" appears in its place.
        hand.Hold();
        Player.Wait(3);
        hand.LetGo();

        Assert.Equal("sell", TakeClicks());
    }

    /// <summary>A quick second click is ignored if a new button has appeared there. These two do not change.</summary>
    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void Players_can_press_two_fight_buttons_in_turn_as_quickly_as_they_like(string device)
    {
        Show("""<button id="attack" size="80" /><button id="skill" at="center 100 0" size="80" />""");
        Player.RequireReactionTime();
        var attack = HandOn("attack", device);
        var skill = HandOn("skill", device);

        for (int round = 0; round < 3; round++)
        {
            attack.Press();
            skill.Press();
        }

        Assert.Equal("attack skill attack skill attack skill", TakeClicks());
    }

    /// <summary>Players may press Enter before they have read what it buys.</summary>
    [Fact]
    public void Enter_clicks_a_guarded_default_button_only_while_it_has_the_focus()
    {
        Show(GuardedBuyButton);
        ClickBesideButtons();
        Press("Enter", clicks: Nothing);

        Player.FocusedControl = Root.FindDescendant("buy");
        Press("Enter", clicks: "buy");
    }

    [Fact]
    public void The_focus_does_not_start_on_a_guarded_button_even_if_the_layout_says_so()
    {
        // The layout says that the focus starts on "buy".
        Show(
            """
            <button id="open" at="top" click="#shop.SetActive(true)" />
            <object id="shop" active="false">
              <veil /><FocusStart controls="#buy" />
              <button id="buy" style="primary" at="right"><MisclickGuard /></button>
              <button id="help" at="center 100 0" />
            </object>
            """
        );
        Press("Tab Enter", clicks: "open");

        // But "buy" is guarded, so the focus is on the button beside it.
        Press("Enter", clicks: "help");

        // Players who want to buy something must go there themselves.
        Press("Right", leadsTo: "buy");
        Press("Enter", clicks: "buy");
    }

    [Fact]
    public void Without_a_default_button_Enter_clicks_the_button_on_which_the_focus_would_start()
    {
        // "Again" costs something, so Enter must not click it by accident. It looks like a default button, but its
        // shortcut is not Enter. So there is no default button, and the focus would start on "close".
        Show(
            """
            <FocusStart controls="#close #again" />
            <button id="close" at="left" size="300 60" />
            <button id="again" style="primary" shortcut="None" at="right" size="300 60"><MisclickGuard /></button>
            """
        );
        ClickBesideButtons();
        WaitUntilPlayerHasSeenScreen();

        Press("Enter", clicks: "close");
    }

    [Fact]
    public void A_list_can_be_dragged_by_a_guarded_button()
    {
        // The whole row is a button that buys something.
        const string Row = """<button name="goods" style="row" size="400 90"><MisclickGuard /></button>""";
        Show(
            $"""
            <scroll id="list" size="400 200"><grid cell="400 100" columns="1">{Row}{Row}{Row}{Row}</grid></scroll>
            """
        );
        WaitUntilPlayerHasSeenScreen();

        Player.Drag("goods", new Vector2(0, 100));

        // The drag has scrolled the list and bought nothing.
        Assert.Equal(Nothing, TakeClicks());
        Assert.True(Get<ScrollView>("list").Offset > 50);
    }

    [Fact]
    public void Finishing_a_text_line_does_not_answer_a_question_that_appeared_over_it()
    {
        Show("""<input id="line" autoFocus="true" at="top" submitted="#log.Add(sent)" />""" + QuestionInFight);
        WaitUntilPlayerHasSeenScreen();

        Player.Type("At ");
        // A question appears while the player is writing. They have time to see it, but finish their line.
        Appear("question");
        Player.Wait(2);
        Player.Type("nine");
        Press("Enter", clicks: Nothing);

        Assert.Equal("sent", TakeRecordedEvents());
    }

    [Fact]
    public void When_a_cutscene_shows_the_focus_a_key_that_was_meant_for_the_hero_clicks_nothing()
    {
        Show(
            """
            <button id="autoPlay" />
            <object id="notice"><veil /><button id="ok" style="primary" click="#notice.SetActive(false)" /></object>
            """
        );
        var hero = AddHero();
        MisclickGuard.SetFighting(true);
        Player.RequireReactionTime();
        Player.Wait(1);

        // The player closes a notice with keys. The focus is hidden after that, because the keys move the hero.
        Press("Tab Enter", clicks: "ok");
        Player.Wait(1);
        Assert.Null(Focused);

        // A cutscene starts. The hero needs no keys there, so the focus appears by itself.
        hero.Enabled = false;
        Player.Step();

        // The player can't have seen the focus yet, and wants to dodge. In menus, this gamepad button clicks.
        Press("PadSouth", clicks: Nothing);
        Assert.Equal("autoPlay", Focused);
    }

    /// <summary>Two rewards in a list. Each disappears when the player claims it.</summary>
    private static string TwoRewards(string guard) =>
        $"""
            <scroll size="300 200"><table>
              <object id="firstRow" size="300 80">
                <button name="claim" size="200 60" click="#log.Add(first); #firstRow.Destroy()">{guard}</button>
              </object>
              <object size="300 80">
                <button name="claim" size="200 60" click="#log.Add(second)">{guard}</button>
              </object>
            </table></scroll>
            """;

    /// <summary>From now on, the player needs time to react, and has seen the screen.</summary>
    private void WaitUntilPlayerHasSeenScreen()
    {
        Player.RequireReactionTime();
        Player.Wait(ReactionTime);
    }

    /// <summary>Fights for a moment, and wins.</summary>
    private void FightAndWin()
    {
        MisclickGuard.SetFighting(true);
        WaitUntilPlayerHasSeenScreen();
        MisclickGuard.SetFighting(false);
    }

    /// <summary>Returns a hand that presses the button: with a key that has the focus there, or at its place.</summary>
    private Hand HandOn(string button, string device)
    {
        var control = Root.FindDescendant(button)!;
        var hand = new Hand(Player, device, control.Get<Widget>()!.ScreenBounds.Centre);
        if (!hand.IsPointer)
            Player.FocusedControl = control;
        return hand;
    }

    private void DoubleClick(Hand hand)
    {
        hand.Press();
        Player.Wait(DoubleClickPause);
        hand.Press();
    }

    /// <summary>Waits while the player holds the key. The system repeats a key that is held.</summary>
    private void GoOnHolding(Key key, float seconds)
    {
        const float RepeatSeconds = 0.05f;
        for (float passed = 0; passed < seconds; passed += RepeatSeconds)
        {
            Player.InputQueue.KeyRepeat(key);
            Player.Wait(RepeatSeconds);
        }
    }

    private void ClickBesideButtons() => new Hand(Player, "mouse", new Vector2(0, 200)).Press();
}
