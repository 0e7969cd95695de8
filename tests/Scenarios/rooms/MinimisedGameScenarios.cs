namespace Orvane.Scenarios;

public sealed class MinimisedGameScenarios : SharedStage
{
    [Fact]
    public void A_player_with_a_minimised_game_stays_in_town_and_still_receives_chat()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        ada.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        bo.GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        ada.WaitFor(() => CanAdaSeeBo());

        bo.Client.SetMinimised(true);
        for (int second = 1; second <= 60; second++)
        {
            ada.Wait(1);
            Assert.True(CanAdaSeeBo(), $"Bo is gone after {second} seconds");
        }

        // Ada opens the chat and writes a message.
        ada.Press(Key.Y);
        ada.Wait(0.5f);
        ada.Type("are you there?");
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.HasRead("are you there?"));

        bool CanAdaSeeBo() => ada.Town.FindCHAR(IdOf(bo)).Exists();
    }

    [Fact]
    public void A_hero_on_automatic_play_keeps_fighting_while_the_game_is_minimised()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        EnterTogether(ada, bo);

        // Only Bo's hero fights, and gets as far as the boss.
        bo.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active;
        bo.Client.SetMinimised(true);
        ada.WaitFor(() => FindBoss(ada).Exists(), frames: 6000, Player.FightFrame);
        AssertSeeTheSameUnits(ada, bo);

        // The fight has not been paused.
        bo.Client.SetMinimised(false);
        bo.Wait(1);
        Assert.False(bo.HasResultWindow);
    }
}
