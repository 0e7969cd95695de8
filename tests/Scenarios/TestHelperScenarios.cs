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
    public void AssertSameDataAsService_fails_and_lists_what_differs_between_the_game_and_the_service()
    {
        const int GoldInGame = 777;
        const int GoldInService = 778;
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, gold: GoldInGame);
        var hero = player.HeroRecord;

        // At first, the data is the same.
        player.AssertSameDataAsService();

        // Pay gold only in the service, and lock an item only in the game.
        long accountId = player.Account.a_lSerialNO;
        scenario.InService(service =>
            new Ledger(service, accountId, "gift").Grant(KQ_ResourceType.gold, GoldInService - GoldInGame)
        );
        hero.a_vITEMs[0].a_bLock = true;

        // "fresh" is what the service has, and "here" is what the game has.
        string failure = Assert.Throws<TestFailure>(player.AssertSameDataAsService).Message;
        Assert.Contains($"fresh: gold {GoldInService}", failure);
        Assert.Contains($"here:  hero {hero.a_lSerialNO} item", failure);
    }

    [Fact]
    public void AssertSameDataAsService_says_how_to_count_for_missions_if_only_the_service_has_counted()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene);
        long accountId = player.Account.a_lSerialNO;

        scenario.InService(service =>
            Missions.AddProgress(service.Db, accountId, KQ_MissionConditionType.friendshippoint_gift)
        );

        string failure = Assert.Throws<TestFailure>(player.AssertSameDataAsService).Message;
        Assert.Contains("counts friendshippoint_gift", failure);
        Assert.Contains("call KQ_MissionMGR.a_inst.AddMissionValue", failure);
    }

    [Fact]
    public void AssertSameDataAsService_waits_for_a_recharge_that_the_service_has_counted_first()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, prepare: (hero, _) =>
            hero.SetAmount(KQ_ResourceType.adv_point, 50)
        );
        var recharge = player.Account.GetResourceChargeTime(KQ_ResourceType.adv_point).AddMinutes(3);

        // The game's clock can be a second late.
        var lag = TimeSpan.FromSeconds(1);
        scenario.AdvanceClock(recharge - scenario.Service.Now - lag);
        scenario.Service.AdvanceClock(lag);

        player.AssertSameDataAsService();
        Assert.Equal(51, player.AmountOf(KQ_ResourceType.adv_point));
    }

    /// <summary>
    /// InService runs a function on the thread of the service. The data of a player's game belongs to another thread.
    /// </summary>
    [Fact]
    public void InService_can_read_the_service_but_not_a_player()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene);

        Assert.NotEmpty(scenario.InService(service => service.Tables.Rows<Prize>()));

        // The message tells the author of the test to read the player before the call.
        var failure = Assert.Throws<InvalidOperationException>(() =>
            scenario.InService(_ => player.Account.a_lSerialNO)
        );
        Assert.Contains("Read what you need", failure.Message);
    }

    /// <summary>
    /// If a reply lacks a column, the game reads 0. So without an error, nobody would notice a typo in the name.
    /// </summary>
    [Fact]
    public void A_scenario_fails_if_the_game_reads_a_column_that_no_row_of_a_reply_has()
    {
        var player = scenario.StartGame();
        var table = new Reply().AddTable(new ReplyRow { ["InFirstRow"] = 1 }, new ReplyRow { ["InSecondRow"] = 2 });
        var reply = JsonNode.Parse($"{table}")!;
        var firstRow = reply["table1"]![0];

        // Scenarios check every reply with this function.
        KQ_APICtrl.a_onReply!(KQ_API.kq_load_mail, reply);

        // Rows may leave out a column if another row has it.
        Assert.Equal(1, KQ_JSONCtrl.GetINT(firstRow, "InFirstRow"));
        Assert.Equal(0, KQ_JSONCtrl.GetINT(firstRow, "InSecondRow"));

        // No row has this column. Usually this error would fail the scenario, but here it is expected.
        player.ExpectError("no column \"InNoRow\"");
        Assert.Equal(0, KQ_JSONCtrl.GetINT(firstRow, "InNoRow"));
    }
}
