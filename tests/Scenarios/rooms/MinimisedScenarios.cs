namespace Orvane.Scenarios;

public sealed class MinimisedScenarios : SharedStage
{
    [Fact]
    public void Whoever_minimises_the_game_in_town_stays_there_and_misses_no_word()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo", slot: 2));
        Array.ForEach([ada, bo], player => player.GoTo(KQ_Constant.m_strSceneTown).SettleInTown());
        ada.WaitFor(() => ada.Town.FindCHAR(IdOf(bo)).Exists());
        bo.Client.SetMinimised(true);
        for (int passed = 0; passed < 60; passed++)
        {
            ada.Pass(1);
            Assert.True(ada.Town.FindCHAR(IdOf(bo)).Exists(), $"gone after {passed} s");
        }

        ada.Press(Key.Y);
        ada.Pass(0.5f);
        ada.Type("are you there?");
        ada.Press(Key.Enter);
        bo.WaitFor(() => bo.HasRead("are you there?"));
    }

    [Fact]
    public void A_minimised_hero_fights_on_beside_the_others_if_he_plays_by_himself()
    {
        var (ada, bo) = (Hero("Ada"), Hero("Bo", slot: 2));
        Enter(ada);
        Enter(bo).WaitFor(() => Sees(ada, bo).Exists() && Monsters(bo).Count == 5);
        bo.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        bo.Client.SetMinimised(true);

        ada.WaitFor(() => Monster(ada, Boss).Exists(), 6000, Player.FightFrame);
        AssertAgree(ada, bo);
        bo.Client.SetMinimised(false);
        bo.Pass(1);
        Assert.False(bo.Stage.a_vResultUI.Exists());
    }
}
