namespace Orvane.Game.Tests;

/// <summary>
/// Tests message boxes. They have up to three buttons, each with a list of callbacks. A further list runs if the box
/// closes without an answer.
/// </summary>
public sealed class MessageBoxTests : IDisposable
{
    // The number of the question about keys for the arena, which players can switch off.
    private const int Arena = 3;

    private static readonly string[] Captions = ["text_key_ui_yes", "text_key_ui_no", "text_key_ui_cancel"];

    private readonly ScreenClient game = new();

    public void Dispose() => game.Dispose();

    [Theory]
    [InlineData(KQ_MBType.OneButton, "Yes", "yes")]
    [InlineData(KQ_MBType.TwoButton, "Yes", "yes")]
    [InlineData(KQ_MBType.TwoButton, "No", "no")]
    [InlineData(KQ_MBType.ThreeButton, "Yes", "yes")]
    [InlineData(KQ_MBType.ThreeButton, "No", "no")]
    [InlineData(KQ_MBType.ThreeButton, "Cancel", "cancel")]
    public void A_button_runs_all_its_callbacks_and_closes_the_box(KQ_MBType type, string caption, string answer)
    {
        var waitForAnswer = Open(type).AwaitAnswer();

        // The game is paused while the box is open.
        Assert.False(KQ_UIBase.a_bCanPlay);

        game.Tap(caption);

        Assert.Equal([$"first callback for {answer}", $"second callback for {answer}"], game.CallbacksThatRan);
        Assert.Equal(CoroutineState.Finished, waitForAnswer.State);
        CheckThatTheGameContinues();
    }

    [Theory]
    [InlineData(KQ_MBType.OneButton)]
    [InlineData(KQ_MBType.TwoButton)]
    public void Escape_closes_a_message_box_without_an_answer(KQ_MBType type)
    {
        var answer = Open(type).AwaitAnswer();

        game.PressEscape();

        Assert.Equal(["first callback for no answer", "second callback for no answer"], game.CallbacksThatRan);

        // Code that waits for an answer does not continue.
        Assert.True(answer.Failed);
        CheckThatTheGameContinues();
    }

    [Theory]
    [InlineData(KQ_MBType.TwoButton)]
    [InlineData(KQ_MBType.ThreeButton)]
    public void A_change_of_scene_closes_a_message_box_without_an_answer(KQ_MBType type)
    {
        var answer = Open(type).AwaitAnswer();

        Scenes.Load("without_menu");

        Assert.Equal(["first callback for no answer", "second callback for no answer"], game.CallbacksThatRan);

        Assert.True(answer.Failed);
        CheckThatTheGameContinues();
    }

    [Fact]
    public void A_message_box_without_buttons_runs_no_callbacks()
    {
        var answer = Open(KQ_MBType.NoneButton).AwaitAnswer();

        // When Escape closes a box with buttons, the callbacks for "no answer" run.
        game.PressEscape();

        Assert.Empty(game.CallbacksThatRan);

        Assert.True(answer.Failed);
        CheckThatTheGameContinues();
    }

    [Fact]
    public void Enter_clicks_the_first_button()
    {
        // The buttons are "yes" and "no". Each can have several callbacks.
        Open(KQ_MBType.TwoButton);

        game.Press(Key.Enter);

        Assert.Equal(["first callback for yes", "second callback for yes"], game.CallbacksThatRan);
    }

    [Fact]
    public void The_arrow_keys_lead_to_the_other_buttons()
    {
        Open(KQ_MBType.ThreeButton);
        game.Wait(0.5f);

        // The first arrow only shows that the focus is on the first button, "yes". The second one moves it to "no".
        game.Press(Key.Left);
        game.Press(Key.Left);
        game.Press(Key.Enter);

        Assert.Equal(["first callback for no", "second callback for no"], game.CallbacksThatRan);
    }

    [Fact]
    public void Two_fingers_on_two_buttons_give_only_one_answer()
    {
        Open(KQ_MBType.TwoButton);
        var yes = game.Widget("Yes").Position.AsVector2();
        var no = game.Widget("No").Position.AsVector2();

        // Both fingers touch their buttons before one of them is lifted.
        game.InputQueue.TouchDown(yes, finger: 1);
        game.InputQueue.TouchDown(no, finger: 2);
        game.Step();
        game.InputQueue.TouchUp(yes, finger: 1);
        game.InputQueue.TouchUp(no, finger: 2);
        game.Step(2);

        // The first finger has clicked "yes", which has two callbacks, and closed the message. So the second finger
        // clicks nothing.
        Assert.Equal(["first callback for yes", "second callback for yes"], game.CallbacksThatRan);
    }

    [Fact]
    public void A_message_with_one_button_can_close_by_itself()
    {
        // A message that closes by itself hides its button.
        Open(KQ_MBType.OneButton, closesByItself: true);
        Assert.False(game.CanTap("Yes"));

        game.Wait(3);

        // There was only one possible answer, so the callbacks of the hidden button have run.
        Assert.Equal(["first callback for yes", "second callback for yes"], game.CallbacksThatRan);
    }

    [Fact]
    public void A_question_never_answers_itself()
    {
        // Only a message with one button can close by itself, so this setting has no effect.
        Open(KQ_MBType.TwoButton, closesByItself: true);
        Assert.True(game.CanTap("Yes"));

        game.Wait(3);

        Assert.Empty(game.CallbacksThatRan);
    }

    /// <summary>The timer of the message would stand still in a pause, so the message has a button instead.</summary>
    [Fact]
    public void A_message_that_opens_while_the_game_is_paused_does_not_close_by_itself()
    {
        // The game is paused only at the moment when the message opens.
        Time.Scale = 0;
        Open(KQ_MBType.OneButton, closesByItself: true);
        Time.Scale = 1;
        Assert.True(game.CanTap("Yes"));

        game.Wait(3);

        Assert.Empty(game.CallbacksThatRan);
    }

    [Fact]
    public void A_click_anywhere_closes_a_message_that_would_close_by_itself()
    {
        game.Screen.ShowBriefMessage("Three gold");
        game.Wait(0.5f);

        // This place is beside the message.
        game.TapAt(new Vector2(500, -250));
        game.Step();

        Assert.Equal(0, game.OpenPopupCount);
    }

    /// <summary>A message shows a picture of the person who speaks. Most messages come from the herald.</summary>
    [Fact]
    public void The_smith_says_that_something_is_not_ready()
    {
        // This opens the message.
        game.Screen.IsYetReady();
        game.WaitForAnimations();

        Assert.NotNull(game.Find("smith"));
        Assert.Null(game.Find("herald"));
    }

    [Fact]
    public void The_message_that_something_is_not_ready_closes_by_itself()
    {
        game.Screen.IsYetReady();
        Assert.Equal(1, game.OpenPopupCount);

        game.Wait(3);

        CheckThatTheGameContinues();
    }

    [Fact]
    public void A_long_message_does_not_overlap_the_checkbox_or_the_buttons()
    {
        string text = string.Join(' ', Enumerable.Repeat("stones and gold", 20));
        var box = game.Screen.MessageBox(KQ_MBType.TwoButton, text, Captions)!.Get<KQ_MessageBoxCtrl>()!;

        // This adds a checkbox, with which players can switch the question off.
        box.EnableDoNotSeeAgain(Arena);
        game.WaitForAnimations();

        var board = BoundsOf("board");
        var message = BoundsOf("message");
        var checkbox = BoundsOf("skipArena");
        var button = BoundsOf("confirm");

        // They follow each other from the top of the board downwards.
        Assert.True(board.Max.Y > message.Max.Y);
        Assert.True(message.Y >= checkbox.Max.Y);
        Assert.True(checkbox.Y >= button.Max.Y);

        Rect BoundsOf(string name) => game.Widget(name).Get<Widget>()!.ScreenBounds;
    }

    [Theory]
    [InlineData(KQ_MBType.OneButton)]
    [InlineData(KQ_MBType.TwoButton)]
    [InlineData(KQ_MBType.ThreeButton)]
    public void Attack_keys_do_not_answer_a_message_that_appears_in_a_fight(KQ_MBType type)
    {
        // Switch on the protection against accidental presses, as in a real fight.
        game.RequireReactionTime();
        MisclickGuard.SetFighting(true);
        Open(type);

        // In a fight, these keys and buttons attack.
        game.Press(Key.Space);
        game.Press(Key.J);
        game.Press(Key.PadSouth);
        game.Press(Key.PadEast);
        Assert.Equal(1, game.OpenPopupCount);

        // Enter is no key for fighting, so the player must mean the message.
        game.Press(Key.Enter);
        Assert.Equal(0, game.OpenPopupCount);
    }

    [Fact]
    public void A_question_that_players_do_not_want_to_see_again_is_known_after_a_restart()
    {
        // The player ticks the checkbox of the question.
        Open(KQ_MBType.TwoButton).EnableDoNotSeeAgain(Arena);
        game.Step();
        game.Tap("skipArena");

        using var restartedGame = new GameClient(game.DataFolder);

        Assert.True(KQ_ResMGR.a_inst.a_bArenaDoNotSeeAgain);
    }

    [Fact]
    public void Each_way_to_pay_for_an_upgrade_has_its_own_question_that_players_can_switch_off()
    {
        const byte Asks = 0;
        const byte DoesNotAsk = 1;
        KQ_ResMGR.a_inst.a_btReinforce_Normal = Asks;
        KQ_ResMGR.a_inst.a_btReinforce_Premium = Asks;
        KQ_ResMGR.a_inst.a_btReinforce_Back = Asks;
        KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);

        // The player switches off the question about the premium way.
        Open(KQ_MBType.TwoButton).EnableDoNotSeeAgain((int)KQ_ReinforceCostType.premium);
        game.WaitAndTap("skipPremium");

        using var restartedGame = new GameClient(game.DataFolder);

        Assert.Equal(DoesNotAsk, KQ_ResMGR.a_inst.a_btReinforce_Premium);
        Assert.Equal(Asks, KQ_ResMGR.a_inst.a_btReinforce_Normal);
        Assert.Equal(Asks, KQ_ResMGR.a_inst.a_btReinforce_Back);
    }

    [Fact]
    public void Escape_at_the_question_whether_to_sign_out_does_not_sign_out()
    {
        // The button for signing out opens the question.
        new SceneObject("button").Add<KQ_GameObjCtrl>().Signout();
        game.WaitForAnimations();

        game.PressEscape();
        game.Wait(1);

        // Signing out would lead to another scene.
        Assert.Equal("menu", Scenes.Current);
        Assert.Equal(0, game.OpenPopupCount);
        Assert.False(KQ_ResMGR.a_inst.a_bIsSwitching);
    }

    private void CheckThatTheGameContinues()
    {
        Assert.Equal(0, game.OpenPopupCount);
        Assert.True(KQ_UIBase.a_bCanPlay);
    }

    /// <summary>Opens a message box that notes which of its callbacks run.</summary>
    private KQ_MessageBoxCtrl Open(KQ_MBType type, bool closesByItself = false)
    {
        // The list that runs without an answer comes after those of the buttons.
        string[] buttons = ["yes", "no", "cancel"];
        int buttonCount = type switch
        {
            KQ_MBType.OneButton => 1,
            KQ_MBType.TwoButton => 2,
            KQ_MBType.ThreeButton => 3,
            _ => 0,
        };
        string[] names = [.. buttons.Take(buttonCount), "no answer"];

        // A layout can leave a callback empty.
        Callback?[][] callbacks =
        [
            .. names.Select(name =>
                new[]
                {
                    game.CallbackNamed($"first callback for {name}"),
                    null,
                    game.CallbackNamed($"second callback for {name}"),
                }
            ),
        ];
        var box = game.Screen.MessageBox(type, "Well?", Captions, callbacks, closesByItself)!;
        game.WaitForAnimations();
        return box.Get<KQ_MessageBoxCtrl>()!;
    }
}
