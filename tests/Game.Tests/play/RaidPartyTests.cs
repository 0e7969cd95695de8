namespace Orvane.Game.Tests;

/// <summary>Tests what the panel of a raid shows about the party. The other members are bots.</summary>
public sealed class RaidPartyTests
{
    // Results of a payment.
    private const int Paid = 0;
    private const int OtherError = -1;
    private const int NotEnoughOdin = -10;

    /// <summary>The percentage is rounded down. For a boss with less than 100 health, it is always 0.</summary>
    [Theory]
    [InlineData(12_345, 1_000_000, "12K", "(1%)")]
    [InlineData(999, 1_000, "999", "(99%)")]
    [InlineData(50, 99, "50", "(0%)")]
    public void The_damage_panel_shows_the_damage_and_its_percentage_of_the_boss_health(
        long damage,
        int bossHealth,
        string expectedDamage,
        string expectedPercentage
    )
    {
        using var game = StartRaid(bots: 3);
        var panel = game.Panel;
        panel.a_iRaidBossHP = bossHealth;
        long thirdMember = panel.a_vPartyMemberNo.ElementAt(2);

        panel.UpdateDamageUI(damage, thirdMember);

        Assert.Equal(expectedDamage, panel.m_vDamageCalcLabel![2]!.Text);
        Assert.Equal(expectedPercentage, panel.m_vDamageCalcPercentLabel![2]!.Text);
    }

    [Fact]
    public void The_damage_panel_counts_only_party_members()
    {
        const long unknownUnit = -5;
        using var game = StartRaid(bots: 3);
        var panel = game.Panel;
        panel.a_iRaidBossHP = 100;

        // Each bot has its place in the list of the party.
        Assert.All(panel.m_vBotInfo![..3], member => Assert.True(member!.Active));

        panel.UpdateDamageUI(50, panel.a_vPartyMemberNo.ElementAt(2));
        panel.UpdateDamageUI(50, unknownUnit);

        // The third member has taken half of the health of the boss. The damage of the unknown unit does not count.
        Assert.Equal([0, 0, 0.5f], panel.a_fRaidContribution);
    }

    [Fact]
    public void The_damage_panel_distinguishes_two_heroes_of_the_same_player_by_portrait()
    {
        const string player = "Sam";

        // The bot is another hero of the player, who has another class.
        using var game = StartRaid(bots: 1, nameOfBots: player, KQ_ClassType.blade);
        var panel = game.Panel;

        // The player's own hero comes first, then the bot.
        Assert.Equal([player, player], panel.m_vDamageBarCharName![..2].Select(label => label!.Text));
        Assert.NotEqual(panel.m_vDamageFaces![0]!.SpriteName, panel.m_vDamageFaces[1]!.SpriteName);
        Assert.Equal(panel.m_vBotIcon![0]!.SpriteName, panel.m_vDamageFaces[1]!.SpriteName);
    }

    [Fact]
    public void A_dead_bot_revives_after_one_payment()
    {
        using var game = StartRaid(bots: 2);
        var bot = KillSecondBot(game, odin: 300, resultOfPayment: Paid);

        // Only the second bot is dead, so only that one has a button for its revival.
        Assert.Equal([false, true, false], game.Panel.m_vBotRivivalButton![..3].Select(button => button!.Active));
        game.Picture("dead bot");

        game.Tap("revive");

        // A click on the living bot must not cost anything.
        game.Panel.OnClickBotResurrection(game.Panel.m_vBotInfo![0]!.Get<KQ_IndexCtrl>());
        game.WaitFor(() => !bot.IsDie());
        game.Step(30);
        Assert.Equal(1, CountPayments(game));

        // The player had 300 odin, and a revival costs 100.
        Assert.Equal(200, SampleGame.Account.GetResources(KQ_ResourceType.odin));
    }

    [Fact]
    public void Without_enough_odin_a_dead_bot_cannot_be_revived()
    {
        using var game = StartRaid(bots: 2);

        // A revival costs 100 odin. The service would accept any payment, so the game must check this itself.
        var bot = KillSecondBot(game, odin: 99, resultOfPayment: Paid);

        game.Tap("revive");

        game.WaitForText("Not enough Odin.");
        Assert.Equal(0, CountPayments(game));
        Assert.True(bot.IsDie());
    }

    /// <summary>Errors without a message of their own show a general one, which has an OK button.</summary>
    [Theory]
    [InlineData(NotEnoughOdin, "Not enough Odin.")]
    [InlineData(OtherError, "OK")]
    public void A_dead_bot_stays_dead_if_the_service_refuses_the_payment(int result, string expectedText)
    {
        using var game = StartRaid(bots: 2);
        var bot = KillSecondBot(game, odin: 300, resultOfPayment: result);

        game.Tap("revive");

        game.WaitForText(expectedText);
        game.Step(30);

        // The player has not lost any odin.
        Assert.True(bot.IsDie());
        Assert.Equal(300, SampleGame.Account.GetResources(KQ_ResourceType.odin));
    }

    private static StageClient StartRaid(
        int bots,
        string nameOfBots = "Kestrel",
        KQ_ClassType classOfBots = KQ_ClassType.saber
    ) => new(KQ_StageType.raid, prepare: () =>
        {
            SampleGame.Account.a_strNickName = "Sam";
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

    private static int CountPayments(StageClient game) =>
        game.Calls.Count(call => call == nameof(KQ_API.kq_bot_rivival));
}
