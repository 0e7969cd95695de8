using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests that the checks which other scenarios rely on can fail.</summary>
public sealed class TestHelperScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void StartHero_gives_the_hero_what_the_test_asks_for()
    {
        const int Item = 200329;
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 30, gold: 777, items: [Item], slot: 1);

        var hero = player.Account.GetCharacterDB()!;
        Assert.Equal(30, hero.a_iLevel);
        Assert.Equal(777, player.Account.a_lGold);
        Assert.Equal(1, player.Account.a_btSlotIndex);

        // Besides this item, the hero has the usual ones. The newest item has the highest serial number.
        var newestItem = hero.a_vITEMs.MaxBy(item => item.a_lGUID)!;
        Assert.Equal(Item, newestItem.a_vItemData!.a_iID);
    }

    [Fact]
    public void AssertInSync_fails_if_the_client_and_the_service_differ()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, gold: 777);
        var hero = player.Account.GetCharacterDB()!;
        player.AssertInSync();

        // Only the service pays gold, and only the game locks an item.
        long account = player.Account.a_lSerialNO;
        scenario.InService(service => new Ledger(service, account, "gift").Pay(KQ_ResourceType.gold, 1));
        hero.a_vITEMs[0].a_bLock = true;

        // The message lists what a fresh load of the account contains, and what the player's game has instead.
        string failure = Assert.Throws<TestFailure>(player.AssertInSync).Message;
        Assert.Contains("fresh: gold 778", failure);
        Assert.Contains($"here:  hero {hero.a_lSerialNO} item", failure);
    }

    [Fact]
    public void Reading_a_player_inside_InService_throws()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene);

        // The function runs on the service's thread, which must not use the data of a game.
        var failure = Assert.Throws<InvalidOperationException>(() =>
            scenario.InService(_ => player.Account.a_lSerialNO)
        );

        Assert.Contains("Read what you need", failure.Message);

        // Reading the service is what InService is for.
        Assert.NotEmpty(scenario.InService(service => service.Tables.Rows<Prize>()));
    }

    [Fact]
    public void Reading_a_column_that_no_row_has_is_an_error()
    {
        var player = scenario.Start();
        var tableWithTwoColumns = new Reply().AddTable(new ReplyRow { ["Count"] = 1 }, new ReplyRow { ["Extra"] = 2 });
        var reply = JsonNode.Parse($"{tableWithTwoColumns}")!;

        // Let the game receive this reply. A watch then notices which columns the game reads.
        KQ_APICtrl.a_onReply!(KQ_API.kq_load_mail, reply);
        var firstRow = reply["table1"]![0];

        // The first row may lack a column that another row has.
        Assert.Equal(1, KQ_JSONCtrl.GetINT(firstRow, "Count"));
        Assert.Equal(0, KQ_JSONCtrl.GetINT(firstRow, "Extra"));

        // This name has a typo, so no row has such a column.
        player.ExpectError("no column \"Cuont\"");
        Assert.Equal(0, KQ_JSONCtrl.GetINT(firstRow, "Cuont"));
    }
}
