namespace Orvane.Scenarios;

/// <summary>
/// Checks that players with keys or a gamepad can answer the question whether to give up, and that they see how to
/// answer it while they are under attack.
/// </summary>
public sealed class GiveUpScenarios() : MeleeTest(hasResidents: true)
{
    private const int Stage = 20300,
        Raid = StageIds.Trial;
    private const float SecondsToSee = 0.4f;

    private Player player = null!;
    private string fight = "";

    private string Yes => fight == "arena" ? "surrender/yield" : "popup_msgbox/confirm";

    private string No => fight == "arena" ? "surrender/fightOn" : "popup_msgbox/cancel";

    private bool HasGivenUp =>
        fight switch
        {
            "fall" => player.CanTap("result_window/previous"),
            "arena" => player.Stage.a_vResultUI.Exists(),
            "free fight" => player.Shows("A hit cancels the countdown"),
            _ => player.Ask(() => KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is not KQ_PlayUI),
        };

    /// <param name="way">The input device: "keys" or "pad".</param>
    [Theory]
    [InlineData("fall", "keys")]
    [InlineData("fall", "pad")]
    [InlineData("pause", "pad")]
    [InlineData("arena", "keys")]
    [InlineData("arena", "pad")]
    [InlineData("fall in a raid", "keys")]
    [InlineData("free fight", "pad")]
    [InlineData("fall in a free fight", "keys")]
    [InlineData("fall in a free fight", "pad")]
    public void Attack_keys_do_not_answer_the_question_whether_to_give_up_but_its_own_keys_do(string where, string way)
    {
        fight = where;
        player = Begin();
        player.RequireReactionTime();
        player.Wait(SecondsToSee);
        var (yes, no, signs, blows) = way switch
        {
            "pad" => (
                Key.PadSelect,
                Key.PadStart,
                ("pad_select", "pad_start"),
                new[] { Key.PadWest, Key.PadSouth, Key.PadNorth }
            ),
            _ => (Key.Enter, Key.Escape, ("Enter", "Esc"), [Key.J, Key.Space, Key.Digit1]),
        };
        if (fight.StartsWith("fall"))
            Fall();
        player.Wait(SecondsToSee);
        Ask(yes, no);
        player.Picture($"{fight} {way}", afterSeconds: 0);
        Assert.Equal(signs, (SignOf(Yes), SignOf(No)));

        // A player who has paused the fight or has died no longer presses the attack keys.
        foreach (var blow in fight is "arena" or "free fight" ? blows : [])
        {
            player.Press(blow);
            player.Wait(0.1f);
        }

        Assert.Equal((true, false), (player.CanTap(Yes), HasGivenUp));

        // The focus must stay on the buttons of the question.
        player.Press(way == "pad" ? Key.PadLeft : Key.Left);
        Assert.NotNull(player.FocusedControl);
        Assert.Equal([player.Widget(Yes), player.Widget(No)], player.Around(player.FocusedControl));

        player.Press(no);
        player.Wait(SecondsToSee);
        Assert.Equal((false, false), (player.CanTap(Yes), HasGivenUp));
        Ask(yes, no);
        player.Press(yes);
        player.WaitFor(() => HasGivenUp);
    }

    /// <summary>A player who attacks with the same button must release it first if the fight goes on.</summary>
    [Theory]
    [InlineData("pause", 1.1f)]
    public void The_gamepads_A_button_chooses_the_exit_and_confirms_giving_up(string where, float rests)
    {
        fight = where;
        player = Begin();
        player.RequireReactionTime();
        player.Wait(SecondsToSee);
        foreach (var key in (Key[])[Key.PadWest, Key.PadSouth, Key.PadWest, Key.PadSouth, Key.PadStart])
        {
            player.Press(key);
            player.Wait(0.2f);
        }

        player.WaitFor(() => player.CanTap("exit"));
        player.Wait(SecondsToSee);
        while (player.FocusedControl?.Name != "exit")
        {
            player.Press(Key.PadLeft);
            player.Wait(0.3f);
        }

        player.Press(Key.PadSouth);
        player.Wait(rests);
        Assert.True(player.CanTap(Yes));
        player.Press(Key.PadSouth);
        player.WaitFor(() => HasGivenUp);
    }

    private string SignOf(string button)
    {
        var sign = player.Widget($"{button}/keycap").Get<Keycap>()!;
        return sign.Letters!.Text is { Length: > 0 } letters ? letters : sign.Plate!.SpriteName!;
    }

    private void Ask(Key yes, Key no)
    {
        if (!player.CanTap("exit"))
            player.Press(no);
        player.Wait(SecondsToSee);
        if (fight is "pause" or "free fight")
        {
            player.WaitFor(() => player.CanTap("exit"));
            player.Wait(SecondsToSee);
            player.FocusedControl = player.Widget("exit");
            player.Press(yes);
        }

        player.WaitFor(() => player.CanTap(Yes), 60);
        player.Wait(SecondsToSee);
    }

    private Player Begin()
    {
        if (fight == "arena")
        {
            var fighter = Scenario.StartInTown(level: 30).OpenArena();
            fighter.Tap("arenaStart");
            return fighter.WaitForDuel();
        }

        if (fight.Contains("free fight"))
            Scenario.AdvanceTo(10, 30);
        else if (fight.Contains("raid"))
            Scenario.AdvanceTo(12);
        return Enter(
            fight.Contains("free fight") ? StageIds.FreeFight
                : fight.Contains("raid") ? Raid
                : Stage,
            "Ada"
        );
    }

    private void Fall()
    {
        if (fight == "fall")
            player.HeroInStage.SetHP(0);
        else
            HitDeadly(player.HeroInStage, player.HeroInStage);
        player.WaitInFight(() => player.CanTap("revive"));
    }
}
