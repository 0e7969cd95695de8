namespace Orvane.Scenarios;

/// <summary>Tests how Aldric challenges Brenna to a duel, and how the challenge ends without one.</summary>
public sealed class DuelScenarios : IDisposable
{
    /// <summary>Brenna sees this question.</summary>
    private const string Challenge = "Aldric challenges you";

    /// <summary>Aldric sees this message until Brenna has answered.</summary>
    private const string Waiting = "Waiting for your opponent";

    private const string Cancelled = "was declined or cancelled";

    private readonly Scenario scenario = new();
    private readonly Player aldric;
    private readonly Player brenna;

    public DuelScenarios()
    {
        aldric = scenario.StartInTown("Aldric");
        brenna = scenario.StartInTown("Brenna");
        brenna.WaitFor(() => brenna.Town.a_vDicCHARs.Count == 2);
    }

    public void Dispose() => scenario.Dispose();

    /// <summary>Brenna has an option with which the game declines all duels for her.</summary>
    [Fact]
    public void The_option_to_decline_duels_applies_as_soon_as_it_is_switched_on_or_off()
    {
        // With the option, only Aldric is told that his challenge was declined. Brenna notices nothing.
        ToggleOptionOfBrenna();
        aldric.ChallengeToDuel(brenna);
        aldric.WaitForText(Cancelled);
        Assert.False(aldric.Shows(Waiting));
        brenna.Wait(0.5f);
        Assert.False(brenna.Shows(Challenge));
        Assert.False(brenna.Shows(Cancelled));

        // Without the option, Brenna is asked. She declines with Escape.
        ToggleOptionOfBrenna();
        aldric.ChallengeToDuel(brenna);
        brenna.WaitForText(Challenge);
        brenna.PressEscape();
        aldric.WaitFor(() => !aldric.Shows(Waiting));
        Assert.False(brenna.Shows(Challenge));
    }

    [Fact]
    public void A_challenger_has_to_wait_until_an_unanswered_challenge_expires_for_both_players()
    {
        aldric.ChallengeToDuel(brenna);
        brenna.WaitForText(Challenge);

        // Escape doesn't close the message that tells Aldric to wait.
        aldric.PressEscape();
        aldric.WaitForText(Waiting);

        // Brenna doesn't answer, so after some seconds both players are told that there is no duel.
        aldric.WaitForText("didn't respond", frames: 1200);
        brenna.WaitForText(Cancelled);
        Assert.False(aldric.Shows(Waiting));
        Assert.False(brenna.Shows(Challenge));
    }

    [Fact]
    public void A_challenge_is_cancelled_if_the_challenger_closes_the_game()
    {
        aldric.ChallengeToDuel(brenna);
        brenna.WaitForText(Challenge);

        // Aldric does not wait for her answer.
        scenario.QuitGame(aldric);

        brenna.WaitForText(Cancelled);
        Assert.False(brenna.Shows(Challenge));
    }

    [Fact]
    public void A_challenge_expires_if_the_challenged_player_closes_the_game()
    {
        aldric.ChallengeToDuel(brenna);
        brenna.WaitForText(Challenge);

        // Brenna closes the game without an answer.
        scenario.QuitGame(brenna);
        long accountOfBrenna = brenna.Account.a_lSerialNO;
        aldric.WaitFor(() => !aldric.Town.FindCHAR(accountOfBrenna).Exists());
        Assert.True(aldric.Shows(Waiting));

        aldric.WaitForText("didn't respond", frames: 1200);
        Assert.False(aldric.Shows(Waiting));
    }

    /// <summary>Switches the option to decline duels on or off.</summary>
    private void ToggleOptionOfBrenna()
    {
        brenna.Town.OptionSettingOpen(KQ_UseOption.GameSetting, vHidden: null);
        brenna.WaitAndTap("duels");
        brenna.PressEscape();
    }
}
