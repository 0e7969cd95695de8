using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class UpdatedTablesScenarios
{
    private const string SkillTable = "Charts/kq_skill_chart.quib";
    private const int MeteorSlam = 100021;
    private const int OldPrice = 1234;

    /// <summary>
    /// The data tables contain the prices of skills. During maintenance, the service gets a table with a new price.
    /// </summary>
    [Fact]
    public void A_price_changed_during_maintenance_applies_without_a_restart_of_the_game()
    {
        using var scenario = new Scenario(ownContent: true);

        // Remember the table with the new price for later. Before the maintenance, the skill has the old price, and the
        // player has not learned it yet.
        byte[] newTable = File.ReadAllBytes(scenario.Content.PathOf(SkillTable));
        PublishTableWithOldPrice(scenario);
        scenario.Service.Restart();
        var player = scenario.StartInTown(level: 30, prepare: (hero, _) =>
            hero.Record.a_dicSKILLs[MeteorSlam].a_IsLearning = false
        );

        // During the maintenance, the game returns to its start scene. Afterwards, it downloads the new table.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForScene(KQ_ResMGR.StartScene);
        scenario.Content.Publish(SkillTable, newTable);
        scenario.Service.Restart();
        player.WaitForScene(KQ_ResMGR.LoginScene).WaitAndTap("enter");
        player.WaitForScene(KQ_Constant.m_strSceneTown).ArriveInTown();
        AssertSuggestsNoStageAgain(player);

        // The player sees and pays the new price.
        long oldGold = player.Account.a_lGold;
        string shownPrice = LearnMeteorSlam(player);
        long paidPrice = oldGold - player.Account.a_lGold;
        Assert.NotEqual(OldPrice, paidPrice);
        Assert.Equal($"{paidPrice:N0}", shownPrice);
        player.AssertSameDataAsService();
    }

    private static void PublishTableWithOldPrice(Scenario scenario)
    {
        var table = KQ_JSONCtrl.LoadFromFile(scenario.Content.PathOf(SkillTable));
        var skill = table["KQ_CHARSKILL_CHART"]!.Single(row => KQ_JSONCtrl.GetINT(row, "iID") == MeteorSlam);
        KQ_JSONCtrl.Set(skill, "iUseGoldLearn", OldPrice);
        scenario.Content.Publish(SkillTable, DataFile.Encode(table, DataFile.PassPhraseOf(SkillTable)));
    }

    /// <summary>
    /// The game has loaded the table of the stages again. But it must remember that the town has already suggested the
    /// player's next stage.
    /// </summary>
    private static void AssertSuggestsNoStageAgain(Player player)
    {
        player.Town.CheckSTAGE();
        Assert.False(player.Town.a_bShowsPopup);
    }

    /// <summary>Learns the skill for gold, and returns the price on the button.</summary>
    private static string LearnMeteorSlam(Player player)
    {
        player.Press(Key.K);
        player.WaitFor(() => player.CanTap("linkedTab"));
        player.Wait(0.5f);
        player.Tap("takedown/second");
        string shownPrice = player.TextOf("learnGold/amount");
        long oldGold = player.Account.a_lGold;
        player.WaitAndTap("learnGold/button");
        player.WaitFor(() => player.Account.a_lGold < oldGold);
        return shownPrice;
    }
}
