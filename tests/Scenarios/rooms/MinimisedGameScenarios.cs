namespace Orvane.Scenarios;

public sealed class MinimisedGameScenarios : SharedStage
{
    [Fact]
    public void A_player_with_a_minimised_game_stays_in_town_and_still_receives_chat()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo", slot: 2));
        Array.ForEach([ada, bo], player => player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown());
        ada.WaitFor(() => ada.Town.FindCHAR(IdOf(bo)).Exists());
        bo.Client.SetMinimised(true);
        for (int passed = 0; passed < 60; passed++)
        {
            ada.Wait(1);
            Assert.True(ada.Town.FindCHAR(IdOf(bo)).Exists(), $"gone after {passed} s");
        }

        ada.Press(Key.Y);
        ada.Wait(0.5f);
        ada.Type("are you there?");
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.HasRead("are you there?"));
    }

    [Fact]
    public void A_hero_on_auto_play_keeps_fighting_while_the_game_is_minimised()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo", slot: 2));
        Enter(ada);
        Enter(bo).WaitFor(() => Sees(ada, bo).Exists() && Monsters(bo).Count == 5);
        bo.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        bo.Client.SetMinimised(true);

        ada.WaitFor(() => Monster(ada, Boss).Exists(), 6000, Player.FightFrame);
        AssertAgree(ada, bo);
        bo.Client.SetMinimised(false);
        bo.Wait(1);
        Assert.False(bo.Stage.a_vResultUI.Exists());
    }
}
