using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>Tests that the checks which other scenarios rely on can fail.</summary>
public sealed class TestHelperScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void AssertInSync_fails_if_the_client_and_the_service_differ()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene, level: 30, gold: 777, items: [200329], slot: 1);
        var hero = player.Account.GetCharacterDB()!;
        Assert.Equal((30, 777L, (byte)1), (hero.a_iLevel, player.Account.a_lGold, player.Account.a_btSlotIndex));
        Assert.Equal(200329, hero.a_vITEMs.MaxBy(item => item.a_lGUID)!.a_vItemData!.a_iID);
        player.AssertInSync();

        long account = player.Account.a_lSerialNO;
        scenario.InService(service => new Ledger(service, account, "gift").Pay(KQ_ResourceType.gold, 1));
        hero.a_vITEMs[0].a_bLock = true;

        string failure = Assert.Throws<TestFailure>(player.AssertInSync).Message;
        Assert.Contains("fresh: gold 778", failure);
        Assert.Contains($"here:  hero {hero.a_lSerialNO} item", failure);
    }

    [Fact]
    public void Reading_a_player_inside_InService_throws()
    {
        var player = scenario.StartHero(KQ_ResMGR.CharacterScene);

        var failure = Assert.Throws<InvalidOperationException>(() =>
            scenario.InService(_ => player.Account.a_lSerialNO)
        );

        Assert.Contains("Read what you need", failure.Message);
        Assert.NotEmpty(scenario.InService(service => service.Tables.Rows<Prize>()));
    }

    [Fact]
    public void Reading_a_column_that_no_row_has_is_an_error()
    {
        var player = scenario.Start();
        var reply = JsonNode.Parse(
            new Reply().AddTable(new ReplyRow { ["Count"] = 1 }, new ReplyRow { ["Extra"] = 2 }).ToString()
        )!;
        KQ_APICtrl.a_onReply!(KQ_API.kq_load_mail, reply);
        player.ExpectError("no column \"Cuont\"");

        Assert.Equal(
            [1, 0, 0],
            ((string[])["Count", "Extra", "Cuont"]).Select(name => KQ_JSONCtrl.GetINT(reply["table1"]![0], name))
        );
    }
}
