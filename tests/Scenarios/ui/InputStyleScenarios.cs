using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks which presses count: four kinds of players (<see cref="Hand.People"/>) use keys, gamepad, mouse and touch.
/// Each intended press must work at once, and no accidental press may do anything.
/// </summary>
public sealed class InputStyleScenarios(SharedFighter hero) : IClassFixture<SharedFighter>
{
    private const int AtOnce = 40;

    private Player player = null!;

    public static TheoryData<string, string> All
    {
        get
        {
            var all = new TheoryData<string, string>();
            foreach (string way in (string[])["keys", "pad", "mouse", "touch"])
            {
                foreach (var person in Hand.People)
                    all.Add(way, person.Who);
            }

            return all;
        }
    }

    /// <summary>The players who press fast. Slower players have seen a new window before their next press.</summary>
    public static IEnumerable<object[]> Drumming => All.Where(static row => row is [_, "quick" or "holding"]);

    private long Odin => player.Account.a_lOdin;

    [Theory]
    [MemberData(nameof(All))]
    public void Attack_presses_never_buy_a_revival_or_close_a_result_but_one_confirm_press_does(string way, string who)
    {
        player = hero.In(20300, (odin, 1000));
        var person = Hand.People.Single(person => person.Who == who);
        string[] strokes = way switch
        {
            "keys" => ["J", "Digit1", "Space", "K", "Right", "Digit3"],
            "pad" => ["PadWest", "PadSouth", "PadNorth", "PadEast", "PadRight", "PadSouth"],
            _ => ["attack", "dodge", "skill1", "attack", "skill3"],
        };
        List<Hand> hands = [.. strokes.Select(name => way is "keys" or "pad" ? new Hand(player, name) : On(way, name))];
        FightOn(3);

        // Players who press slowly have seen the window before their next press.
        float goesOn = person.Rests > 0.5f ? 0.8f : 6;
        player.Stage.a_vMainChar!.SetHP(0);
        FightOn(goesOn);
        Assert.Equal((1000, true), (Odin, player.CanTap("result_window/revive")));
        player.Picture($"fallen {way}", afterSeconds: 0);

        Press("result_window/revive", "Enter", "PadSelect");
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists(), AtOnce);
        long left = Odin;
        Assert.True(left < 1000);

        player.Pass(1);
        player.Stage.Start(player.Stage.ExitMission(null, null));
        FightOn(goesOn + 2);
        Assert.True(player.CanTap("result_window/next") && !player.Stage.a_vResultUI!.IsClosing);
        player.Picture($"won {way}", afterSeconds: 0);
        var window = player.Stage.a_vResultUI!;
        Press("result_window/next", "Enter", "PadSelect");
        Assert.True(window.IsClosing);

        player.RunTo(KQ_Constant.m_strSceneStage).WaitFor(() => player.CanTap("Start"));
        player.Pass(0.5f);

        Press("Start", "Enter", "PadSelect");
        player.WaitFor(() => KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is KQ_PlayUI, 2 * AtOnce);
        Assert.Equal(left, Odin);

        void FightOn(float seconds) => StrikeOn(hands, person, seconds);

        void Press(string button, string key, string padKey) =>
            (
                way switch
                {
                    "keys" => new Hand(player, key),
                    "pad" => new Hand(player, padKey),
                    _ => On(way, button),
                }
            ).Press();
    }

    /// <summary>
    /// The player presses "Next" once on the result screen, and presses the attack keys repeatedly before and after
    /// that.
    /// </summary>
    /// <param name="isSlow">True if the service answers slowly after the press on "Next".</param>
    [Theory]
    [InlineData("keys", "Space", "quick", false)]
    [InlineData("keys", "Space", "holding", true)]
    [InlineData("pad", "PadSouth", "quick", true)]
    [InlineData("pad", "PadSouth", "holding", false)]
    [InlineData("pad", "PadEast PadSouth", "quick", false)]
    [InlineData("mouse", "attack", "quick", true)]
    [InlineData("mouse", "dodge", "quick", false)]
    [InlineData("mouse", "dodge", "brisk", false)]
    [InlineData("mouse", "dodge skill1", "brisk", false)]
    [InlineData("pad", "PadSouth PadWest", "brisk", false)]
    [InlineData("touch", "attack", "holding", false)]
    [InlineData("touch", "dodge skill1", "holding", false)]
    public void Attack_presses_after_a_victory_start_no_new_run(string way, string blows, string who, bool isSlow)
    {
        var person =
            who == "brisk"
                ? (who, Rests: 0.3f, Holds: 0.07f, IsEven: true)
                : Hand.People.Single(person => person.Who == who);
        player = hero.In(10200);
        long had = player.Account.a_lAdventurePoint;
        List<Hand> hands =
        [
            .. blows.Split(' ').Select(blow => way is "keys" or "pad" ? new Hand(player, blow) : On(way, blow)),
        ];
        player.Stage.Start(player.Stage.ExitMission(null, null));
        if (who == "brisk")
            player.WaitFor(() => player.CanTap("result_window/next"), 10 * AtOnce);
        StrikeOn(hands, person, 8);
        if (isSlow)
        {
            hero.Scenario.Lockstep.Fate = static (_, _) =>
                Scenes.Current == KQ_Constant.m_strSceneStage ? Mishap.None : Mishap.Slow;
        }
        Press("result_window/next", "PadSelect");
        StrikeOn(hands, person, 6);
        StrikeOn(hands, person, 9);
        player.Picture($"next {way}", afterSeconds: 0);
        Assert.Equal(had, player.Account.a_lAdventurePoint);

        player.Pass(1.1f);
        Press("Start", "PadSouth");
        player.WaitFor(() => KQ_ResMGR.a_inst.a_bIsSwitching || KQ_UIBase.a_vCurrentUI is KQ_PlayUI, 2 * AtOnce);

        void Press(string button, string padKey) =>
            (
                way switch
                {
                    "keys" => new Hand(player, "Enter"),
                    "pad" => new Hand(player, padKey),
                    _ => On(way, button),
                }
            ).Press();
    }

    /// <summary>
    /// The player may have paused by accident, and keeps moving and dodging. Slower players have noticed the pause by
    /// then.
    /// </summary>
    [Theory]
    [InlineData("pad", "quick")]
    [InlineData("pad", "holding")]
    [InlineData("keys", "quick")]
    [InlineData("keys", "holding")]
    public void The_dodge_key_confirms_leaving_a_paused_fight_only_after_a_short_rest(string way, string who)
    {
        var person = Hand.People.Single(person => person.Who == who);
        var (left, dodge, pause) = way == "pad" ? ("PadLeft", "PadSouth", Key.PadStart) : ("Left", "Space", Key.Escape);
        player = hero.In(10200);
        Hand steering = new(player, left),
            dodging = new(player, dodge);
        StrikeOn([steering, dodging], person, 5);
        player.Press(pause);
        player.WaitFor(() => player.CanTap("result_window/exit"));
        var window = player.Stage.a_vResultUI!;
        player.Pass(0.4f);
        while (player.Framed?.Name != "exit")
            steering.StrikeOnce(person);
        StrikeOn([dodging], person, 10);
        player.Picture($"leaves {way}", afterSeconds: 0);
        Assert.Equal((true, false), (player.Shows("Quit"), window.IsClosing));

        // The focus starts on "No", because the player would lose items.
        player.Pass(1.1f);
        Assert.Equal("cancel", player.Framed?.Name);
        player.Press(Key.Right);
        dodging.Press();
        player.WaitFor(() => window.IsClosing || KQ_ResMGR.a_inst.a_bIsSwitching);
    }

    /// <summary>No player attacks with Enter, so every press of Enter is intended.</summary>
    [Fact]
    public void Repeated_Enter_presses_lead_from_one_fight_into_the_next()
    {
        player = hero.In(10200);
        long had = player.Account.a_lAdventurePoint;
        player.Stage.Start(player.Stage.ExitMission(null, null));
        new Hand(player, "J").StrikeOn(8, 20, () => player.CanTap("result_window/next"));
        new Hand(player, "Enter").StrikeOn(2, 6);
        Assert.True(player.Account.a_lAdventurePoint < had);
    }

    [Theory]
    [MemberData(nameof(All))]
    public void Repeated_presses_on_a_link_to_the_shop_open_it_and_spend_nothing(string way, string who)
    {
        player = hero.With((odin, 5000), (gold, 500_000)).GoTo(KQ_Constant.m_strSceneTown).SettleInTown();
        player.Feed.ReactionSeconds = 0.35f;
        var person = Hand.People.Single(person => person.Who == who);
        player.Town.OfferOdin();
        player.WaitFor(() => player.CanTap("confirm"));
        player.Pass(0.4f);
        var hand = way switch
        {
            "keys" => new Hand(player, "Enter"),
            "pad" => new Hand(player, "PadSouth"),
            _ => On(way, "confirm"),
        };
        var had = (Odin, player.Account.a_lGold);
        hand.StrikeAs(person, 12);
        player.Picture($"in the shop {way}", afterSeconds: 0);

        // The same key may claim what is free.
        Assert.Equal(
            (KQ_Constant.m_strSceneShop, had.a_lGold, true),
            (Scenes.Current, player.Account.a_lGold, Odin >= had.Odin)
        );
    }

    /// <summary>The player buys one item, and then keeps pressing for as long as they might in a fight.</summary>
    [Theory]
    [MemberData(nameof(Drumming))]
    public void Repeated_presses_buy_an_item_only_once(string way, string who)
    {
        var goods = ComeToBuy();
        var person = Hand.People.Single(person => person.Who == who);
        var card = player.Card(goods.a_iID);
        player.Pass(1.1f);
        Hand hand = new(
            player,
            way switch
            {
                "keys" => "Enter",
                "pad" => "PadSouth",
                _ => way,
            },
            card.Get<Widget>()!.ScreenBounds.Centre
        );
        if (!hand.IsPointer)
            player.Framed = card;
        hand.StrikeOnce(person);
        player.WaitFor(() => player.CanTap("confirm"), AtOnce);
        player.Pass(0.4f);
        if (hand.IsPointer)
            hand = On(way, "confirm");
        hand.StrikeAs(person, 40);
        player.Picture($"bought {way} {who}", afterSeconds: 0);
        Assert.Equal(5000 - goods.a_iPriceValue, Odin);
    }

    /// <summary>The player needs no more presses than there are windows to answer.</summary>
    [Theory]
    [InlineData("keys", "quick", 2.1f)]
    [InlineData("keys", "holding", 2.1f)]
    [InlineData("pad", "quick", 2.1f)]
    [InlineData("pad", "holding", 2.1f)]
    [InlineData("mouse", "quick", 0.3f)]
    [InlineData("touch", "holding", 0.3f)]
    public void An_item_can_be_bought_three_times_in_a_row_and_repeated_presses_buy_no_more(
        string way,
        string who,
        float rest
    )
    {
        var goods = ComeToBuy();
        var person = Hand.People.Single(person => person.Who == who);
        int price = goods.a_iPriceValue;
        Hand hand = new(
            player,
            way switch
            {
                "keys" => "Enter",
                "pad" => "PadSouth",
                _ => way,
            }
        );
        for (int bought = 1; bought <= 3; bought++)
        {
            player.Pass(rest);
            var card = player.Card(goods.a_iID);
            if (hand.IsPointer)
                hand = new Hand(player, way, card.Get<Widget>()!.ScreenBounds.Centre);
            else
                player.Framed = card;
            Press();
            player.WaitFor(() => player.CanTap("confirm"), AtOnce);
            player.Pass(0.4f);
            if (hand.IsPointer)
                hand = On(way, "confirm");
            Press();
            player.WaitFor(() => Odin == 5000 - bought * price, 2 * AtOnce);

            // The player closes the rewards they have received.
            player.Pass(MathF.Min(rest, 1));
            Press();
            player.WaitFor(() => player.Front == null, AtOnce);
        }

        hand.StrikeAs(person, 10);
        Assert.Equal(5000 - 3 * price, Odin);

        void Press()
        {
            hand.Hold();
            player.Pass(person.Holds);
            hand.LetGo();
        }
    }

    [Theory]
    [InlineData("Enter", KQ_ContentsMoveNPCType.adventure)]
    [InlineData("PadSouth", KQ_ContentsMoveNPCType.adventure)]
    [InlineData("Enter", KQ_ContentsMoveNPCType.dayli)]
    [InlineData("PadSouth", KQ_ContentsMoveNPCType.dayli)]
    public void Starting_a_fight_from_an_NPC_takes_one_press_per_button(string way, KQ_ContentsMoveNPCType keeper)
    {
        using var scenario = new Scenario();
        player = scenario.StartInTown(level: 30);
        player.Feed.ReactionSeconds = 0.35f;

        // A payment twenty seconds earlier must not affect these presses.
        player.Client.MakeCurrent();
        MisclickGuard.NotePayment();
        player.Pass(20);
        player.Town.MoveToNPC(keeper);
        player.WaitFor(
            () =>
                !KQ_ResMGR.a_inst.a_bIsSwitching
                && (Scenes.Current == KQ_Constant.m_strSceneStage || player.Front != null),
            Player.FramesToAScene
        );
        var hand = new Hand(player, way);
        int presses = 0;
        for (; presses < 30 && !player.Ask(() => KQ_UIBase.a_vCurrentUI is KQ_PlayUI); presses++)
        {
            hand.Press();
            player.Pass(0.7f);
            player.WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        }

        // A dungeon shows a help page, and has two choices to make.
        Assert.InRange(presses, 1, keeper == KQ_ContentsMoveNPCType.dayli ? 8 : 4);
    }

    /// <returns>An item that the player can buy for Odin without a limit.</returns>
    private KQ_ShopData ComeToBuy()
    {
        player = hero.With((odin, 5000), (gold, 100_000)).GoTo(KQ_Constant.m_strSceneShop).SettleInShop();
        player.TapShopTab("odin");
        player.Feed.ReactionSeconds = 0.35f;
        return player
            .Shop.a_vShopItemList.Select(static card => card.a_vShopItem!.a_vShopData)
            .First(static goods => goods is { a_ePriceType: KQ_ShopPriceType.odin, a_iDailyLimit: 0 });
    }

    private static void StrikeOn(
        List<Hand> hands,
        (string Who, float Rests, float Holds, bool IsEven) person,
        float seconds
    )
    {
        for (int stroke = 0; seconds > 0; stroke++)
            seconds -= hands[stroke % hands.Count].StrikeOnce(person);
    }

    private Hand On(string way, string button) =>
        new(player, way, player.Widget(button).Get<Widget>()!.ScreenBounds.Centre);
}
