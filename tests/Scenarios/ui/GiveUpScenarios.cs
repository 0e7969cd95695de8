namespace Orvane.Scenarios;

/// <summary>
/// Checks that players with a keyboard or a gamepad can answer the question whether to give up, and that they don't
/// answer it by accident while they fight.
/// </summary>
public sealed class GiveUpScenarios() : MeleeTest(hasResidents: true)
{
    private const int Adventure = 20300;

    /// <summary>How long players need to see what a press has opened.</summary>
    private const float SecondsToSee = 0.4f;

    private static readonly Controls Keyboard = new(
        Yes: Key.Enter,
        No: Key.Escape,
        Left: Key.Left,
        Attacks: [Key.J, Key.Space, Key.Digit1],
        YesKeycap: "Enter",
        NoKeycap: "Esc"
    );

    private static readonly Controls Gamepad = new(
        Yes: Key.PadSelect,
        No: Key.PadStart,
        Left: Key.PadLeft,
        Attacks: [Key.PadWest, Key.PadSouth, Key.PadNorth],
        YesKeycap: "pad_select",
        NoKeycap: "pad_start"
    );

    private Player player = null!;
    private Controls controls = Keyboard;

    /// <summary>The buttons that answer the question. The arena has a window of its own for it.</summary>
    private string yesButton = "popup_msgbox/confirm";
    private string noButton = "popup_msgbox/cancel";

    private bool HasLeftStage =>
        player.InGame(() => KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is not KQ_PlayUI);

    [Fact]
    public void A_player_can_give_up_in_the_pause_window()
    {
        Begin(Enter(Adventure, "Ada"), hasGamepad: true);

        OpenExitQuestion();

        AnswerNoAndThenYes(openQuestionAgain: OpenExitQuestion, hasGivenUp: () => HasLeftStage);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_player_can_leave_a_free_fight_after_the_hero_has_died(bool hasGamepad)
    {
        // A free fight begins at this time.
        Scenario.AdvanceClockTo(hour: 10, minute: 30);
        Begin(Enter(StageIds.FreeFight, "Ada"), hasGamepad);
        KillHeroInSharedFight();

        OpenQuestionAfterDeath();

        AnswerNoAndThenYes(openQuestionAgain: OpenQuestionAfterDeath, hasGivenUp: () => HasLeftStage);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void Attacks_do_not_answer_the_question_whether_to_give_up_an_arena_fight(bool hasGamepad)
    {
        var fighter = Scenario.StartInTown(level: 30).OpenArena();
        fighter.Tap("arenaStart");
        Begin(fighter.WaitForDuel(), hasGamepad);
        yesButton = "surrender/yield";
        noButton = "surrender/fightOn";

        // The question appears during the fight. The player goes on attacking, and it stays open.
        OpenGiveUpQuestion();
        PressAttackKeys();
        Assert.True(player.CanTap(yesButton));
        Assert.False(HasGivenUp());

        // The keys for "no" and "yes" still answer it.
        AnswerNoAndThenYes(openQuestionAgain: OpenGiveUpQuestion, hasGivenUp: HasGivenUp);

        bool HasGivenUp() => player.Stage.a_vResultUI.Exists();
    }

    [Fact]
    public void Attacks_do_not_answer_the_question_whether_to_leave_a_free_fight()
    {
        Scenario.AdvanceClockTo(hour: 10, minute: 30);
        Begin(Enter(StageIds.FreeFight, "Ada"), hasGamepad: true);

        OpenExitQuestion();
        PressAttackKeys();
        Assert.True(player.CanTap(yesButton));
        Assert.False(HasGivenUp());

        AnswerNoAndThenYes(openQuestionAgain: OpenExitQuestion, hasGivenUp: HasGivenUp);

        // The hero leaves a free fight only after a countdown.
        bool HasGivenUp() => player.Shows("Leaving in");
    }

    /// <summary>
    /// PadSouth lets the hero dodge in a fight, and presses the focused button in a window. It must do so even if the
    /// player has just used it in the fight.
    /// </summary>
    [Fact]
    public void The_gamepad_button_for_dodging_also_presses_the_exit_button_and_answers_yes()
    {
        Begin(Enter(Adventure, "Ada"), hasGamepad: true);
        AttackDodgeAndPause();
        MoveFocusToExitButton();

        // The first press opens a question, and the second one answers it with "yes".
        player.Press(Key.PadSouth);
        player.Wait(1.1f);
        Assert.True(player.CanTap(yesButton));
        player.Press(Key.PadSouth);
        player.WaitFor(() => HasLeftStage);
    }

    private void Begin(Player fighter, bool hasGamepad)
    {
        player = fighter;
        controls = hasGamepad ? Gamepad : Keyboard;
        player.RequireReactionTime();
        player.Wait(SecondsToSee);
    }

    private void AttackDodgeAndPause()
    {
        foreach (var key in (Key[])[Key.PadWest, Key.PadSouth, Key.PadWest, Key.PadSouth, Key.PadStart])
        {
            player.Press(key);
            player.Wait(0.2f);
        }
    }

    /// <summary>Presses the D-pad in the pause window until the exit button has the focus.</summary>
    private void MoveFocusToExitButton()
    {
        player.WaitFor(() => player.CanTap("exit"));
        player.Wait(SecondsToSee);
        while (player.FocusedControl?.Name != "exit")
        {
            player.Press(Key.PadLeft);
            player.Wait(0.3f);
        }
    }

    /// <summary>In a shared fight, only the room can kill a hero.</summary>
    private void KillHeroInSharedFight()
    {
        HitDeadly(player.HeroInStage, player.HeroInStage);
        WaitForRevivalWindow();
    }

    private void WaitForRevivalWindow()
    {
        player.WaitInFight(() => player.CanTap("revive"));
        player.Wait(SecondsToSee);
    }

    private void OpenQuestionAfterDeath()
    {
        player.FocusAndPress(player.Widget("quit/button"), controls.Yes);
        WaitForQuestion();
    }

    private void OpenGiveUpQuestion()
    {
        player.Press(controls.No);
        WaitForQuestion();
    }

    /// <summary>
    /// Presses the exit button in the pause window. This window stays open when the player answers with "no".
    /// </summary>
    private void OpenExitQuestion()
    {
        if (!player.CanTap("exit"))
            player.Press(controls.No);
        player.WaitFor(() => player.CanTap("exit"));
        player.Wait(SecondsToSee);

        player.FocusAndPress(player.Widget("exit"), controls.Yes);
        WaitForQuestion();
    }

    private void WaitForQuestion()
    {
        player.WaitFor(() => player.CanTap(yesButton), frames: 60);
        player.Wait(SecondsToSee);
    }

    private void PressAttackKeys()
    {
        foreach (var attack in controls.Attacks)
        {
            player.Press(attack);
            player.Wait(0.1f);
        }
    }

    /// <summary>Answers the open question with "no", opens it again, and answers with "yes".</summary>
    private void AnswerNoAndThenYes(Action openQuestionAgain, Func<bool> hasGivenUp)
    {
        // Both buttons show the keys that press them.
        player.Picture("give up", afterSeconds: 0);
        Assert.Equal(controls.YesKeycap, KeycapOf(yesButton));
        Assert.Equal(controls.NoKeycap, KeycapOf(noButton));

        // The arrows lead to these two buttons only.
        player.Press(controls.Left);
        Assert.NotNull(player.FocusedControl);
        Assert.Equal([player.Widget(yesButton), player.Widget(noButton)], player.ReachableFrom(player.FocusedControl));

        player.Press(controls.No);
        player.Wait(SecondsToSee);
        Assert.False(player.CanTap(yesButton));
        Assert.False(hasGivenUp());

        openQuestionAgain();
        player.Press(controls.Yes);
        player.WaitFor(hasGivenUp);
    }

    /// <summary>Returns the letters on the button's keycap, or the name of its picture if it has no letters.</summary>
    private string? KeycapOf(string button)
    {
        var keycap = player.Widget($"{button}/keycap").Get<Keycap>()!;
        string letters = keycap.Letters!.Text;
        return letters.Length > 0 ? letters : keycap.Plate!.SpriteName;
    }

    /// <summary>The keys of a device, and what the buttons show for "yes" and "no".</summary>
    private sealed record Controls(Key Yes, Key No, Key Left, Key[] Attacks, string YesKeycap, string NoKeycap);
}
