using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class UpdatedTablesScenarios
{
    private const string SkillTable = "Charts/kq_skill_chart.quib";
    private const int MeteorSlam = 100021;

    /// <summary>
    /// The price of a skill changes during maintenance. Afterwards, the player sees the new price, and pays it.
    /// </summary>
    [Fact]
    public void Data_tables_updated_during_maintenance_apply_without_closing_the_game()
    {
        using var scenario = new Scenario(ownContent: true);

        // Begin with a table in which the skill has another price. The player has not learned the skill yet.
        byte[] currentTable = File.ReadAllBytes(scenario.Content.PathOf(SkillTable));
        PublishTableWithOtherPrice(scenario);
        scenario.Service.Restart();
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            hero.Record.a_dicSKILLs[MeteorSlam].a_IsLearning = false
        );

        // The game returns to its start scene for the maintenance, and downloads the new table.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.RunTo(KQ_ResMGR.StartScene);
        scenario.Content.Publish(SkillTable, currentTable);
        scenario.Service.Restart();
        player.RunTo(KQ_ResMGR.LoginScene).WaitAndTap("enter");
        player.RunTo(KQ_Constant.m_strSceneTown).SettleInTown();

        // The town must not suggest the same stage again after the update.
        player.Town.CheckSTAGE();
        Assert.False(player.Town.a_bShowsPopup);

        // Open the skills, and learn the one whose price has changed.
        player.Press(Key.K);
        player.WaitFor(() => player.CanTap("linkedTab"));
        player.Wait(0.5f);
        player.Tap("takedown/second");
        string shownPrice = player.TextOf("learnGold/amount");
        long goldBefore = player.Account.a_lGold;
        player.WaitAndTap("learnGold/button");
        player.WaitFor(() => player.Account.a_lGold < goldBefore);

        // A game with the old table would show 1,234.
        long paidPrice = goldBefore - player.Account.a_lGold;
        Assert.Equal(shownPrice, $"{paidPrice:N0}");
        player.AssertInSync();
    }

    private static void PublishTableWithOtherPrice(Scenario scenario)
    {
        var table = KQ_JSONCtrl.LoadFromFile(scenario.Content.PathOf(SkillTable));
        var skill = table["KQ_CHARSKILL_CHART"]!.Single(row => KQ_JSONCtrl.GetINT(row, "iID") == MeteorSlam);
        KQ_JSONCtrl.Set(skill, "iUseGoldLearn", 1234);
        scenario.Content.Publish(SkillTable, DataFile.Encode(table, DataFile.PassPhraseOf(SkillTable)));
    }
}
