namespace Orvane.Scenarios;

public sealed class IntroRetryScenarios
{
    [Fact]
    public void The_intro_pays_the_rewards_shown_when_it_is_won_after_a_defeat()
    {
        using var scenario = new Scenario();
        var player = scenario.StartHero();
        FightUntil(30);
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitAndTap("giveUp");
        player.WaitAndTap("bag");
        player.WaitFor(
            () => KQ_UIBase.a_vCurrentUI is not (null or KQ_PlayUI) && !KQ_ResMGR.a_inst.a_bIsSwitching,
            Player.FramesToAScene
        );
        player.Idle();
        var (gold, exp) = (player.Account.a_lGold, player.Account.GetCharacterDB()!.a_lEXP);

        player.Back();
        var hero = FightUntil(long.MaxValue);
        player.Wait(3);
        var (shownGold, shownExp) = (hero.a_lStageGold + hero.a_lBonusGold, hero.a_lStageEXP + hero.a_lBonusEXP);
        player.LeaveStage();

        Assert.Equal(
            (gold + shownGold, exp + shownExp),
            (player.Idle().Account.a_lGold, player.Account.GetCharacterDB()!.a_lEXP)
        );

        KQ_CharacterDB FightUntil(long earned)
        {
            player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI { a_bGameStarted: true }, Player.FramesToAScene);
            var fighter = player.Account.GetCharacterDB()!;
            fighter.a_eAutoType = KQ_AutoPlayType.use_active;
            for (; !player.Stage.a_vResultUI.Exists() && fighter.a_lStageEXP < earned; player.Wait(0.2f))
            {
                if (Scenes.Find<KQ_MessageCtrl>() != null)
                    player.Press(Key.Enter);
            }

            return fighter;
        }
    }
}
