namespace Orvane.Scenarios;

public sealed class MinimisedGameScenarios : SharedStage
{
    [Fact]
    public void A_player_with_a_minimised_game_stays_in_town_and_still_receives_chat()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        ada.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        bo.GoTo(KQ_Constant.m_strSceneTown).ArriveInTown();
        ada.WaitFor(() => CanAdaSeeBo());

        // The service disconnects a player whose game has sent nothing for 45 seconds. So a minimised game must go on.
        bo.Client.SetMinimised(true);
        for (int second = 1; second <= 60; second++)
        {
            ada.Wait(1);
            Assert.True(CanAdaSeeBo(), $"Bo is gone after {second} seconds");
        }

        // Ada opens the chat and writes a message, which Bo's game receives.
        ada.Press(Key.Y);
        ada.Wait(0.5f);
        ada.Type("are you there?");
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.ChatContains("are you there?"));

        bool CanAdaSeeBo() => ada.Town.FindCHAR(IdOf(bo)).Exists();
    }

    [Fact]
    public void A_hero_on_automatic_play_keeps_fighting_while_the_game_is_minimised()
    {
        var ada = Hero("Ada");
        var bo = Hero("Bo", slot: 2);
        EnterTogether(ada, bo);

        // Ada's hero stands still. So it is Bo's hero who kills all monsters until the boss appears.
        bo.HeroRecord.a_eAutoType = KQ_AutoPlayType.use_active;
        bo.Client.SetMinimised(true);
        ada.WaitFor(() => FindBoss(ada).Exists(), frames: 6000, Player.FightFrameSeconds);
        AssertSeeTheSameUnits(ada, bo);

        // Bo comes back to the running fight. Neither a pause window nor a result window is open.
        bo.Client.SetMinimised(false);
        bo.Wait(1);
        Assert.False(bo.HasResultWindow);
    }
}
