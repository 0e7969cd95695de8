using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Checks in the whole game that attacks answer no window, and that a double click buys one thing.</summary>
public sealed class MisclickGuardScenarios(SharedFighter hero) : IClassFixture<SharedFighter>
{
    private Player player = null!;

    /// <summary>
    /// What players press in a fight: the device or key that answers a window, the presses per second, and the buttons
    /// or keys of the fight.
    /// </summary>
    public static readonly TheoryData<string, float, string> Attacks = new()
    {
        { "mouse", 2.5f, "attack skill1 skill2 skill3 dodge" },
        { "mouse", 0.7f, "dodge" },
        { "touch", 4, "attack dodge attack skill4" },
        { "Enter", 4, "J J J Space K Digit1" },
        { "Enter", 0.7f, "Up Right Space" },
        { "PadSelect", 3, "PadWest PadNorth PadSouth PadEast" },
        { "PadSelect", 0.7f, "PadSouth" },
    };

    [Theory]
    [MemberData(nameof(Attacks))]
    public void Attacks_in_any_rhythm_buy_no_revival_but_one_answer_does(string answer, float pace, string strokes)
    {
        player = hero.In(20300, (odin, 1000));
        var fight = Fight(answer, strokes);
        PressRepeatedly(fight, pace, 2);
        player.Stage.a_vMainChar!.SetHP(0);
        PressRepeatedly(fight, pace, 6);
        Assert.Equal((1000, true), (player.Account.a_lOdin, player.CanTap("result_window/revive")));

        On("result_window/revive", answer).Press();
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
        Assert.Equal(990, player.Account.a_lOdin);
    }

    [Theory]
    [MemberData(nameof(Attacks))]
    public void The_result_of_a_fight_can_be_read_while_the_player_still_attacks(
        string answer,
        float pace,
        string strokes
    )
    {
        player = hero.In(StageIds.Adventure);
        var fight = Fight(answer, strokes);
        PressRepeatedly(fight, pace, 1);
        player.Stage.Start(player.Stage.ExitMission(null, null));
        player.WaitFor(() => player.CanTap("result_window/next"));
        PressRepeatedly(fight, pace, 0.8f);
        Assert.Equal((true, false), (player.CanTap("result_window/next"), player.Stage.a_vResultUI!.IsClosing));
    }

    [Fact]
    public void The_keys_of_the_fight_answer_a_pause_at_once()
    {
        player = hero.In(StageIds.Adventure);
        player.Wait(0.4f);
        player.Press(Key.PadStart);
        player.WaitFor(() => player.CanTap("result_window/resume"));
        player.Wait(0.4f);
        player.PressByKeys(player.Widget("result_window/resume"), Key.PadSouth);
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists(), 30);
    }

    [Fact]
    public void A_revival_in_the_last_second_still_works()
    {
        player = hero.In(20300, (odin, 1000));
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("result_window/revive") && player.TextOf("deathCounter") == "1", 1200);
        player.Wait(0.7f);
        player.Press(Key.Enter);
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Retry_works_right_after_giving_up(string way)
    {
        player = hero.In(StageIds.Adventure);
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Wait(0.4f);
        player.Tap("giveUp");
        player.WaitFor(() => player.CanTap("retry"));
        player.Wait(0.4f);
        On("retry", way).Press();
        player.RunTo("ui_scene_stage");
    }

    [Theory]
    [InlineData("mouse")]
    [InlineData("touch")]
    [InlineData("Enter")]
    [InlineData("PadSouth")]
    public void Double_clicks_on_goods_and_on_the_question_buy_them_once(string way)
    {
        player = hero.With((odin, 5000)).GoTo(KQ_Constant.m_strSceneShop).SettleInShop();
        player.TapShopTab("odin");
        player.RequireReactionTime();
        player.Wait(0.4f);
        var goods = player
            .Shop.a_vShopItemList.Select(static card => card.a_vShopItem!.a_vShopData)
            .First(static goods => goods is { a_ePriceType: KQ_ShopPriceType.odin, a_iDailyLimit: 0 });
        player.FocusedControl = player.Card(goods.a_iID);
        DoubleClick(new Hand(player, way, player.FocusedControl.Get<Widget>()!.ScreenBounds.Centre));
        DoubleClick(On("confirm", way));
        player.Wait(2);
        Assert.Equal(5000 - goods.a_iPriceValue, player.Account.a_lOdin);
    }

    private void DoubleClick(Hand hand)
    {
        hand.Press();
        player.Wait(0.1f);
        hand.Press();
        player.Wait(0.4f);
    }

    private List<Hand> Fight(string device, string strokes) =>
        [.. strokes.Split(' ').Select(name => Enum.TryParse<Key>(name, out _) ? new(player, name) : On(name, device))];

    private Hand On(string button, string way) =>
        new(player, way, player.Widget(button).Get<Widget>()!.ScreenBounds.Centre);

    private void PressRepeatedly(List<Hand> hands, float pace, float seconds)
    {
        for (int stroke = 0; stroke < seconds * pace; stroke++)
            hands[stroke % hands.Count].PressRepeatedly(pace, 1 / pace);
    }
}
