using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class UpdatedTablesScenarios
{
    private const int MeteorSlam = 100021;
    private const string Table = "Charts/kq_skill_chart.quib";

    [Fact]
    public void Data_tables_updated_during_maintenance_apply_without_closing_the_game()
    {
        using var scenario = new Scenario(ownContent: true);
        string path = scenario.Content.PathOf(Table);
        byte[] current = File.ReadAllBytes(path);
        var older = KQ_JSONCtrl.LoadFromFile(path);
        KQ_JSONCtrl.Set(
            older["KQ_CHARSKILL_CHART"]!.Single(row => KQ_JSONCtrl.GetINT(row, "iID") == MeteorSlam),
            "iUseGoldLearn",
            1234
        );
        scenario.Content.Publish(Table, DataFile.Encode(older, DataFile.PassPhraseOf(Table)));
        scenario.Service.Restart();
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            hero.Record.a_dicSKILLs[MeteorSlam].a_IsLearning = false
        );

        scenario.Service.RoomServer.AnnounceMaintenance();
        player.RunTo(KQ_ResMGR.StartScene);
        scenario.Content.Publish(Table, current);
        scenario.Service.Restart();
        player.RunTo(KQ_ResMGR.LoginScene).WaitAndTap("enter");
        player.RunTo(KQ_Constant.m_strSceneTown).SettleInTown();

        // The town must not suggest the same stage again after the update.
        player.Town.CheckSTAGE();
        Assert.False(player.Town.a_bShowsPopup);

        player.Press(Key.K);
        player.WaitFor(() => player.CanTap("linkedTab"));
        player.Wait(0.5f);
        player.Tap("takedown/second");
        string shown = player.TextOf("learnGold/amount");
        long had = player.Account.a_lGold;
        player.WaitAndTap("learnGold/button");
        player.WaitFor(() => player.Account.a_lGold < had);
        Assert.Equal(shown, $"{had - player.Account.a_lGold:N0}");
        player.AssertInSync();
    }
}
