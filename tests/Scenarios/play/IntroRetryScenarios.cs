namespace Orvane.Scenarios;

public sealed class IntroRetryScenarios
{
    /// <summary>
    /// The intro is the first stage. After a defeat, the player has to fight there again. The victory must not pay the
    /// earnings of the lost fight again.
    /// </summary>
    [Fact]
    public void A_victory_in_the_intro_after_a_defeat_pays_exactly_the_rewards_that_the_result_window_shows()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero();

        EarnExperienceAndLose(player);
        OpenBagAfterDefeat(player);
        long oldGold = player.Account.a_lGold;
        long oldExperience = player.HeroRecord.a_lEXP;

        // Escape leads from the bag back to the intro. This time, the hero wins.
        player.PressEscape();
        Fight(player, until: () => player.HasResultWindow);
        player.Wait(3);
        var (shownGold, shownExperience) = GetShownRewards(player.HeroRecord);
        player.LeaveStage().WaitUntilIdle();

        Assert.Equal(oldGold + shownGold, player.Account.a_lGold);
        Assert.Equal(oldExperience + shownExperience, player.HeroRecord.a_lEXP);
    }

    /// <summary>Fights with automatic play, and closes the messages of the tutorial.</summary>
    private static void Fight(Player player, Func<bool> until)
    {
        player.WaitForStage();
        player.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active;
        while (!until())
        {
            if (Scenes.Find<KQ_MessageCtrl>() != null)
                player.Press(Key.Enter);
            player.Wait(0.2f);
        }
    }

    private static void EarnExperienceAndLose(Player player)
    {
        Fight(player, until: () => player.HeroRecord.a_lStageEXP > 0);
        player.Die();
        player.WaitAndTap("giveUp");
    }

    /// <summary>Leaves the lost stage by a button of the result window.</summary>
    private static void OpenBagAfterDefeat(Player player)
    {
        player.WaitAndTap("bag");
        player.WaitUntilOutOfStage().WaitUntilIdle();
    }

    /// <summary>Returns the gold and the experience that the result window shows.</summary>
    private static (long Gold, long Experience) GetShownRewards(KQ_CharacterDB hero) =>
        (hero.a_lStageGold + hero.a_lBonusGold, hero.a_lStageEXP + hero.a_lBonusEXP);
}
