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

    [Theory]
    [InlineData("mouse")]
    [InlineData("Enter")]
    public void A_double_click_claims_two_rewards_because_the_second_row_moves_up(string device)
    {
        // A list with two rewards, whose buttons are not guarded.
        Show(TwoRewards(guard: ""));
        WaitUntilPlayerHasSeenScreen();

        // The first row disappears, so the second click hits the next row.
        DoubleClick(HandOn("claim", device));

        Assert.Equal("first second", TakeLog());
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

        Assert.Equal("first", TakeLog());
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

    /// <summary>Players attack with Space, and press it without thinking. Enter is for no attack.</summary>
    [Fact]
    public void Even_seconds_after_a_fight_Space_clicks_nothing_in_its_scene()
    {
        Show("""<button id="next" style="primary" size="300 60" />""");
        FightAndWin();
        Player.FocusedControl = Root.FindDescendant("next");

        Player.Wait(5);
        Press("Space", clicks: Nothing);
        Press("Enter", clicks: "next");
    }

    [Fact]
    public void Enter_buys_something_right_after_a_fight_because_it_is_for_no_attack()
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
    [InlineData("PadSouth", "PadSelect")]
    [InlineData("PadEast", "PadSelect")]
    [InlineData("PadWest", "PadSelect")]
    [InlineData("PadRightTrigger", "PadSelect")]
    public void Attacks_in_any_rhythm_do_not_answer_a_question_but_its_own_key_does(string attackKey, string answerKey)
    {
        Show(QuestionInFight);
        MisclickGuard.SetFighting(true);
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        var attack = new Hand(Player, attackKey);
        foreach (float attacksPerSecond in (float[])[0.7f, 3, 8])
        {
            // The player fights.
            attack.PressRepeatedly(attacksPerSecond, seconds: 3);
            TakeClicks();

            // A question appears, but the player goes on attacking.
            Appear("question");
            Player.FocusedControl = Root.FindDescendant("yes");
            attack.PressRepeatedly(attacksPerSecond, seconds: 5);
            Assert.Equal(Nothing, TakeClicks());

            // Now the player answers it.
            Press(answerKey, clicks: "yes");
            Disappear("question");
            Player.Wait(ReactionTime);
        }
    }

    [Theory]
    [InlineData("J", "Enter")]
    [InlineData("PadSouth", "PadSelect")]
    public void Attacks_do_not_answer_a_question_without_a_focus_either(string attackKey, string answerKey)
    {
        Show(QuestionInFight);
        MisclickGuard.SetFighting(true);
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();

        // The player attacks three times per second while the question is open.
        Appear("question");
        new Hand(Player, attackKey).PressRepeatedly(pace: 3, seconds: 5);
        Assert.Equal(Nothing, TakeClicks());

        Press(answerKey, clicks: "yes");
    }

    [Theory]
    [InlineData("Enter", "yes")]
    [InlineData("PadSouth", "yes")]
    [InlineData("mouse", "yes")]
    [InlineData("touch", "yes")]
    [InlineData("Escape", "no")]
    [InlineData("PadEast", "no")]
    public void A_question_accepts_the_first_press_once_the_player_could_see_it(string device, string answer)
    {
        Show(QuestionInFight);
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        // Until now, the player has used the mouse, so no button has the focus.
        ClickBesideButtons();

        Appear("question");
        Player.Wait(ReactionTime);
        new Hand(Player, device).Press();

        // "Yes" is the default button, in the middle of the screen. "No" has Escape as its key.
        Assert.Equal(answer, TakeClicks());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void A_question_ignores_a_key_that_the_player_has_held_since_before_it_appeared(string key)
    {
        Show(QuestionInFight);
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        var hand = new Hand(Player, key);
        hand.Hold();
        Player.Wait(1);
        TakeClicks();

        // A held key repeats itself.
        Appear("question");
        for (int repetition = 0; repetition < 60; repetition++)
        {
            Player.Feed.KeyRepeat(Enum.Parse<Key>(key));
            Player.Wait(0.05f);
        }

        hand.LetGo();
        Assert.Equal(Nothing, TakeClicks());

        hand.Press();
        Assert.Equal("yes", TakeClicks());
    }

    [Fact]
    public void A_question_ignores_a_finger_that_has_touched_the_screen_since_before_it_appeared()
    {
        Show(QuestionInFight);
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        var finger = new Hand(Player, "touch");
        finger.Hold();
        Player.Wait(1);

        Appear("question");
        Player.Wait(3);
        finger.LetGo();

        // The finger was on the button for attacks, which may still notice it.
        Assert.DoesNotContain("yes", TakeClicks());

        finger.Press();
        Assert.Equal("yes", TakeClicks());
    }

    [Fact]
    public void A_held_Enter_clicks_a_guarded_button_once_while_a_hero_moves()
    {
        Show(
            """
            <button id="levelUp" size="100"><MisclickGuard /></button>
            <button id="other" at="left" style="primary" size="100" />
            """
        );
        AddHero();
        WaitUntilPlayerHasSeenScreen();
        Player.FocusedControl = Root.FindDescendant("levelUp");

        // Hold the key for more than half a second. A held key repeats itself.
        Player.Feed.KeyDown(Key.Enter);
        for (int repetition = 0; repetition < 12; repetition++)
        {
            Player.Wait(0.05f);
            Player.Feed.KeyRepeat(Key.Enter);
        }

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

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    public void Fight_buttons_react_to_every_press_however_quickly_they_alternate(string device)
    {
        Show("""<button id="attack" size="80" /><button id="skill" at="center 100 0" size="80" />""");
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        var attack = HandOn("attack", device);
        var skill = HandOn("skill", device);

        // Eight presses per second, so each call presses once.
        for (int round = 0; round < 3; round++)
        {
            attack.PressRepeatedly(pace: 8, seconds: 0.1f);
            skill.PressRepeatedly(pace: 8, seconds: 0.1f);
        }

        Assert.Equal("attack skill attack skill attack skill", TakeClicks());
    }

    /// <summary>Players may press Enter before they have read what it buys.</summary>
    [Fact]
    public void Enter_clicks_a_guarded_default_button_only_while_it_has_the_focus()
    {
        Show(GuardedBuyButton);
        // After a click with the mouse, no button has the focus.
        ClickBesideButtons();
        Press("Enter", clicks: Nothing);

        Player.FocusedControl = Root.FindDescendant("buy");
        Press("Enter", clicks: "buy");
    }

    [Fact]
    public void The_focus_starts_beside_a_guarded_button_even_if_that_is_the_declared_start()
    {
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

        // The declared start is "buy", but the focus is at the button beside it.
        Press("Enter", clicks: "help");
        Press("Right", leadsTo: "buy");
        Press("Enter", clicks: "buy");
    }

    [Fact]
    public void Without_a_default_button_Enter_clicks_the_declared_start()
    {
        Show(
            """
            <FocusStart controls="#close #again" />
            <button id="close" at="left" size="300 60" />
            <button id="again" style="primary" shortcut="None" at="right" size="300 60"><MisclickGuard /></button>
            """
        );
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        // After a click with the mouse, no button has the focus.
        ClickBesideButtons();
        Player.Wait(2);

        // "Again" only looks like a default button, because Enter is not its key.
        Press("Enter", clicks: "close");
    }

    [Fact]
    public void A_list_can_be_dragged_by_a_guarded_button()
    {
        const string Goods = """<button style="row" size="400 90"><MisclickGuard /></button>""";
        Show(
            $"""
            <scroll id="list" size="400 200"><grid cell="400 100" columns="1">
              <button id="goods" style="row" size="400 90"><MisclickGuard /></button>
              {Goods}{Goods}{Goods}
            </grid></scroll>
            """
        );
        WaitUntilPlayerHasSeenScreen();

        Player.Drag("goods", new Vector2(0, 100));

        // The drag has scrolled the list and bought nothing.
        Assert.Equal(Nothing, TakeClicks());
        Assert.True(The<ScrollView>("list").Offset > 50);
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

        Assert.Equal("sent", TakeLog());
    }

    [Fact]
    public void An_attack_does_not_click_a_button_that_gets_the_focus_when_a_cutscene_starts()
    {
        Show(
            """
            <button id="autoPlay" />
            <object id="notice"><veil /><button id="ok" style="primary" click="#notice.SetActive(false)" /></object>
            """
        );
        var hero = AddHero();
        MisclickGuard.SetFighting(true);
        // From now on, a press counts only if the player had time to see what it clicks.
        Player.RequireReactionTime();
        Player.Wait(1);
        // Close the notice. Now the keys are for the hero again, so no button has the focus.
        Press("Tab Enter", clicks: "ok");
        Player.Wait(1);
        Assert.Null(Focused);

        // The hero stands still during a cutscene, so the arrow keys are for the buttons.
        hero.Enabled = false;
        Player.Step();
        // On a gamepad, this button is for the fight and also clicks the control with the focus.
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

    private void ClickBesideButtons() => new Hand(Player, "mouse", new Vector2(0, 200)).Press();
}
