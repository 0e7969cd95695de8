namespace Orvane.Game.Tests;

/// <summary>Tests what the panel of a raid shows about the party. The other members are bots.</summary>
public sealed class RaidPartyTests
{
    // Results of a payment.
    private const int Paid = 0;
    private const int OtherError = -1;
    private const int NotEnoughOdin = -10;

    private const string PlayerName = "Sam";

    [Fact]
    public void The_damage_panel_shows_the_damage_and_its_percentage_of_the_boss_health()
    {
        using var game = StartRaid(bots: 3);

        AssertShows("12K", "(1%)", damage: 12_345, bossHealth: 1_000_000);

        // The percentage is rounded down.
        AssertShows("999", "(99%)", damage: 999, bossHealth: 1_000);

        // If the boss has less than 100 health, one percent is no whole point. The panel then always shows 0 %.
        AssertShows("50", "(0%)", damage: 50, bossHealth: 99);

        void AssertShows(string expectedDamage, string expectedPercentage, long damage, int bossHealth)
        {
            const int thirdRow = 2;
            game.Panel.a_iRaidBossHP = bossHealth;
            game.Panel.UpdateDamageUI(damage, GetThirdMember(game));
            Assert.Equal(expectedDamage, game.Panel.m_vDamageCalcLabel![thirdRow]!.Text);
            Assert.Equal(expectedPercentage, game.Panel.m_vDamageCalcPercentLabel![thirdRow]!.Text);
        }
    }

    [Fact]
    public void The_damage_panel_counts_only_party_members()
    {
        const long unknownUnit = -5;
        using var game = StartRaid(bots: 3);
        game.Panel.a_iRaidBossHP = 100;

        game.Panel.UpdateDamageUI(50, GetThirdMember(game));
        game.Panel.UpdateDamageUI(50, unknownUnit);

        // The third member has taken half of the boss's health.
        Assert.Equal([0, 0, 0.5f], game.Panel.a_fRaidContribution);
    }

    [Fact]
    public void The_panel_shows_each_bot_of_the_party()
    {
        using var game = StartRaid(bots: 3);

        Assert.All(game.Panel.m_vBotInfo![..3], bot => Assert.True(bot!.Active));
    }

    /// <summary>A player can take their own other heroes along as bots. They all have the name of the player.</summary>
    [Fact]
    public void The_damage_panel_distinguishes_two_heroes_of_the_same_player_by_their_portraits()
    {
        using var game = StartRaid(bots: 1, nameOfBots: PlayerName, KQ_ClassType.blade);
        var names = game.Panel.m_vDamageBarCharName!;
        var portraits = game.Panel.m_vDamageFaces!;

        // The first row is about the player's own hero, and the second one about the bot.
        Assert.Equal(PlayerName, names[0]!.Text);
        Assert.Equal(PlayerName, names[1]!.Text);
        Assert.NotEqual(portraits[0]!.SpriteName, portraits[1]!.SpriteName);

        // The bot has the same portrait in the list of the party.
        Assert.Equal(game.Panel.m_vBotIcon![0]!.SpriteName, portraits[1]!.SpriteName);
    }

    /// <summary>A revival costs 100 odin.</summary>
    [Fact]
    public void The_player_can_pay_for_the_revival_of_a_dead_bot()
    {
        using var game = StartRaid(bots: 2);
        var bot = KillSecondBot(game, odin: 300, resultOfPayment: Paid);
        game.Picture("dead bot");

        // The panel also has room for a third bot. Only the dead one has a button for its revival.
        Assert.Equal([false, true, false], game.Panel.m_vBotRivivalButton![..3].Select(button => button!.Active));
        game.Tap("revive");

        // Now click on the first bot. It is alive, so this must cost nothing.
        game.Panel.OnClickBotResurrection(game.Panel.m_vBotInfo![0]!.Get<KQ_IndexCtrl>());

        // The bot revives. Wait a little longer, in case the game pays a second time.
        game.WaitFor(() => !bot.IsDie());
        game.Step(30);
        Assert.Equal(1, CountPayments(game));
        Assert.Equal(300 - 100, SampleGame.Account.GetResources(KQ_ResourceType.odin));
    }

    [Fact]
    public void A_bot_that_dies_again_can_be_revived_again()
    {
        using var game = StartRaid(bots: 2);
        var bot = KillSecondBot(game, odin: 300, resultOfPayment: Paid);
        game.Tap("revive");
        game.WaitFor(() => !bot.IsDie());

        KillSecondBot(game, odin: 200, resultOfPayment: Paid);
        game.Tap("revive");

        game.WaitFor(() => !bot.IsDie());
        Assert.Equal(2, CountPayments(game));
    }

    /// <summary>A revival costs 100 odin.</summary>
    [Fact]
    public void Without_enough_odin_a_dead_bot_cannot_be_revived()
    {
        using var game = StartRaid(bots: 2);

        // The service would accept any payment, so the game must check the price itself.
        var bot = KillSecondBot(game, odin: 99, resultOfPayment: Paid);

        game.Tap("revive");

        game.WaitForText("Not enough Odin.");
        Assert.Equal(0, CountPayments(game));
        Assert.True(bot.IsDie());
    }

    [Theory]
    [InlineData(NotEnoughOdin, "Not enough Odin.")]
    [InlineData(OtherError, "Something went wrong.")]
    public void If_the_service_refuses_the_payment_the_bot_stays_dead_and_the_player_loses_no_odin(
        int result,
        string expectedMessage
    )
    {
        using var game = StartRaid(bots: 2);
        var bot = KillSecondBot(game, odin: 300, resultOfPayment: result);

        game.Tap("revive");

        game.WaitForText(expectedMessage);

        // Wait a little longer, in case the bot revives after the message.
        game.Step(30);
        Assert.True(bot.IsDie());
        Assert.Equal(300, SampleGame.Account.GetResources(KQ_ResourceType.odin));
    }

    private static StageClient StartRaid(
        int bots,
        string nameOfBots = "Kestrel",
        KQ_ClassType classOfBots = KQ_ClassType.saber
    ) => new(KQ_StageType.raid, prepare: () =>
        {
            SampleGame.Account.a_strNickName = PlayerName;
            for (int number = 1; number <= bots; number++)
                StageClient.AddBot(classOfBots, nameOfBots, new Vector3(number, 0, 0));
        });

    /// <summary>Kills the second bot and waits until the player can revive it.</summary>
    /// <param name="game">A raid with at least two bots.</param>
    /// <param name="odin">What the player owns. A revival costs 100.</param>
    /// <param name="resultOfPayment">The result code with which the service will reply.</param>
    private static KQ_CharacterCtrl KillSecondBot(StageClient game, int odin, int resultOfPayment)
    {
        const int odinType = (int)KQ_ResourceType.odin;
        SampleGame.Account.OnAPI_RESOURCE_UPDATE(AccountClient.Table($"Type={odinType}, Count={odin}"));
        string reply = AccountClient.Reply($"Result={resultOfPayment}", $"Type={odinType}, Count={odin - 100}");
        game.AnswerCalls(KQ_API.kq_bot_rivival, Task.FromResult(reply));

        var bot = game.Stage.GetBotChar(1)!;
        bot.SetHP(0);
        game.WaitFor(() => bot.IsDead() && game.CanTap("revive"));
        return bot;
    }

    /// <summary>Returns the unit number of the party's third member, which is the second bot.</summary>
    private static long GetThirdMember(StageClient game) => game.Panel.a_vPartyMemberNo.ElementAt(2);

    private static int CountPayments(StageClient game) =>
        game.Calls.Count(call => call == nameof(KQ_API.kq_bot_rivival));
}
