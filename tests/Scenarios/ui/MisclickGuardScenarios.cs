using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Checks in the whole game that attacks answer no window, and that a double click buys one thing.</summary>
public sealed class MisclickGuardScenarios(SharedFighter hero) : IClassFixture<SharedFighter>
{
    /// <summary>A stage in which a fallen hero can be revived for odin.</summary>
    private const int StageWithRevival = 20300;

    private const int RevivalPrice = 10;

    private Player player = null!;

    /// <summary>
    /// How players fight: with which device, how many attacks per second, and with which buttons or keys. The device
    /// also answers windows.
    /// </summary>
    public static readonly TheoryData<string, float, string> WaysToFight = new()
    {
        { "mouse", 2.5f, "attack skill1 skill2 skill3 dodge" },
        { "mouse", 0.7f, "dodge" },
        { "touch", 4, "attack dodge attack skill4" },
        { "Enter", 4, "J J J Space K Digit1" },
        { "Enter", 0.7f, "Up Right Space" },
        { "PadSelect", 3, "PadWest PadNorth PadSouth PadEast" },
        { "PadSelect", 0.7f, "PadSouth" },
    };

    /// <summary>Players often notice the death of their hero late, and go on attacking.</summary>
    /// <param name="device">"mouse", "touch" or a key: what the player uses to press a button in a window.</param>
    /// <param name="attacks">The keys, or the buttons on the screen, that the player presses in turn to attack.</param>
    [Theory]
    [MemberData(nameof(WaysToFight))]
    public void Attacks_after_the_death_of_the_hero_do_not_buy_a_revival(
        string device,
        float attacksPerSecond,
        string attacks
    )
    {
        const int Odin = 1000;
        player = hero.In(StageWithRevival, (odin, Odin));
        var hands = HandsFor(attacks, device);
        Attack(hands, attacksPerSecond, seconds: 2);

        player.Die();
        Attack(hands, attacksPerSecond, seconds: 6);
        Assert.True(player.CanTap("result_window/revive"));
        Assert.Equal(Odin, player.Account.a_lOdin);

        // One press on the button buys it.
        HandOn("result_window/revive", device).Press();
        player.WaitFor(() => !player.HasResultWindow);
        Assert.Equal(Odin - RevivalPrice, player.Account.a_lOdin);
    }

    /// <summary>
    /// Players click on enemies anywhere except at the lower edge, and don't stop when a window opens.
    /// </summary>
    [Theory]
    [InlineData(2)]
    [InlineData(6)]
    public void Clicks_on_enemies_buy_no_revival_and_do_not_give_up(float clicksPerSecond)
    {
        player = hero.In(StageWithRevival, (odin, 1000));

        // Then no click is ignored because the window is new.
        player.InputQueue.ReactionSeconds = 0;

        // The origin is the middle of the screen, and its lower edge is at -360. A hero can be revived three times.
        foreach (var enemy in (Vector2[])[new(-100, -270), new(100, -100), new(300, 160)])
        {
            long odinBefore = player.Account.a_lOdin;
            var mouse = new Hand(player, "mouse", enemy);
            mouse.PressRepeatedly(clicksPerSecond, seconds: 1);
            player.Die();
            mouse.PressRepeatedly(clicksPerSecond, seconds: 6);
            Assert.True(player.CanTap("result_window/revive"));
            Assert.Equal(odinBefore, player.Account.a_lOdin);

            player.Tap("result_window/revive");
            player.WaitFor(() => !player.HasResultWindow);
        }
    }

    /// <summary>Players often notice a victory late. Their attacks must not close the window with the result.</summary>
    /// <param name="device">"mouse", "touch" or a key: what the player uses to press a button in a window.</param>
    /// <param name="attacks">The keys, or the buttons on the screen, that the player presses in turn to attack.</param>
    [Theory]
    [MemberData(nameof(WaysToFight))]
    public void The_result_of_a_fight_can_be_read_while_the_player_still_attacks(
        string device,
        float attacksPerSecond,
        string attacks
    )
    {
        player = hero.In(StageIds.Adventure);
        var hands = HandsFor(attacks, device);
        Attack(hands, attacksPerSecond, seconds: 1);

        // The fight is won, but the player goes on attacking for a moment.
        player.WinStage();
        player.WaitFor(() => player.CanTap("result_window/next"));
        Attack(hands, attacksPerSecond, seconds: 0.8f);

        Assert.True(player.CanTap("result_window/next"));
        Assert.False(player.Stage.a_vResultUI!.IsClosing);
    }

    /// <summary>The player doesn't see the message coming, and goes on pressing the keys of the fight.</summary>
    [Theory]
    [InlineData("Space")]
    [InlineData("J")]
    [InlineData("PadSouth")]
    [InlineData("PadEast")]
    public void Attacks_do_not_close_a_message_that_pauses_the_fight(string attackKey)
    {
        player = hero.In(StageIds.Adventure);

        player.Stage.ShowMessage("Your friend has sent you a gift.");
        Assert.False(KQ_UIBase.a_bCanPlay);

        // The player goes on attacking for some seconds. Only Enter closes the message.
        new Hand(player, attackKey).PressRepeatedly(pressesPerSecond: 2, seconds: 4);
        Assert.True(player.CanTap("popup_msgbox/ok"));

        player.Press(Key.Enter);
        player.WaitFor(() => KQ_UIBase.a_bCanPlay, frames: 30);
    }

    /// <summary>
    /// Some windows ignore the keys for fighting at first, because the player may still be attacking. But players who
    /// pause the game have stopped.
    /// </summary>
    [Fact]
    public void The_pause_window_reacts_to_keys_of_the_fight_at_once()
    {
        player = hero.In(StageIds.Adventure);
        player.Wait(0.4f);
        player.Press(Key.PadStart);
        player.WaitFor(() => player.CanTap("result_window/resume"));

        // In the fight, PadSouth is for the hero. Here, it presses the button that continues the fight.
        player.Wait(0.4f);
        player.FocusAndPress(player.Widget("result_window/resume"), Key.PadSouth);

        player.WaitFor(() => !player.HasResultWindow, frames: 30);
    }

    [Fact]
    public void A_revival_in_the_last_second_still_works()
    {
        // The hero dies. Wait for the last second in which the player can pay for a revival.
        player = hero.In(StageWithRevival, (odin, 1000));
        player.HeroInStage.SetHP(0);
        player.WaitFor(
            () => player.CanTap("result_window/revive") && player.TextOf("deathCounter") == "1",
            frames: 1200
        );

        // Press Enter when only some tenths of this second are left.
        player.Wait(0.7f);
        player.Press(Key.Enter);

        // The window closes only if the hero is alive again. After a defeat, it would stay open.
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
    }

    /// <summary>
    /// A new window ignores presses until the player could see it. After that, the first press must count.
    /// </summary>
    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Retry_works_as_soon_as_the_player_could_see_the_button_after_giving_up(string device)
    {
        player = hero.In(StageIds.Adventure);
        player.HeroInStage.SetHP(0);
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Wait(0.4f);

        // The player gives up, and has just enough time to see the next window.
        player.Tap("giveUp");

        player.WaitFor(() => player.CanTap("retry"));
        player.Wait(0.4f);
        HandOn("retry", device).Press();

        player.WaitForScene("ui_scene_stage");
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void A_player_who_presses_everything_twice_buys_goods_only_once(string device)
    {
        const int Odin = 5000;
        player = hero.With((odin, Odin)).GoTo(KQ_Constant.m_strSceneShop).WaitForShop();
        player.TapShopTab("odin");

        player.RequireReactionTime();
        player.Wait(0.4f);

        // The player could buy these goods again, because they have no daily limit.
        var goods = FindGoodsForOdinWithoutLimit();
        var card = player.ShopCard(goods.a_iID);
        player.FocusedControl = card;

        // The first double click opens the question whether to buy, and the second one answers it.
        DoubleClick(new Hand(player, device, card.Get<Widget>()!.ScreenBounds.Centre));
        DoubleClick(HandOn("confirm", device));
        player.Wait(2);

        Assert.Equal(Odin - goods.a_iPriceValue, player.Account.a_lOdin);
    }

    private KQ_ShopData FindGoodsForOdinWithoutLimit() =>
        player
            .Shop.a_vShopItemList.Select(static card => card.a_vShopItem!.a_vShopData)
            .First(static goods => goods is { a_ePriceType: KQ_ShopPriceType.odin, a_iDailyLimit: 0 });

    private void DoubleClick(Hand hand)
    {
        hand.Press();
        player.Wait(0.1f);
        hand.Press();
        player.Wait(0.4f);
    }

    /// <summary>Returns one hand for each attack, which is the name of a key or of a button on the screen.</summary>
    private List<Hand> HandsFor(string attacks, string device) =>
        [.. attacks.Split(' ').Select(attack => IsKey(attack) ? new(player, attack) : HandOn(attack, device))];

    private static bool IsKey(string attack) => Enum.TryParse<Key>(attack, out _);

    private Hand HandOn(string button, string device) =>
        new(player, device, player.Widget(button).Get<Widget>()!.ScreenBounds.Centre);

    /// <summary>Attacks with one hand after the other.</summary>
    private void Attack(List<Hand> hands, float attacksPerSecond, float seconds)
    {
        for (int attack = 0; attack < seconds * attacksPerSecond; attack++)
            hands[attack % hands.Count].PressRepeatedly(attacksPerSecond, 1 / attacksPerSecond);
    }
}
