using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Checks that windows that open while a player keeps pressing cost them nothing, and react as soon as a press is
/// intended.
/// </summary>
public sealed class MisclickGuardScenarios(SharedFighter hero) : IClassFixture<SharedFighter>, IDisposable
{
    private const float Pause = 1;

    /// <summary>Seconds that a quick player needs to see a question before they answer it.</summary>
    private const float TimeToRead = 0.5f;

    private static readonly Vector2 WhereAcceptWillBe = new(96, -64);

    private Scenario? own;

    /// <summary>
    /// A separate scenario, for tests that do more than fight or that need a player who has not used the focus
    /// highlight yet.
    /// </summary>
    private Scenario Own => own ??= new();

    public void Dispose() => own?.Dispose();

    [Fact]
    public void A_press_while_the_player_still_holds_the_attack_button_buys_no_revival()
    {
        var player = hero.With((odin, 1000));
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        player.GoTo(KQ_ResMGR.CharacterScene).EnterStage(20300).Pass(1);
        player.Feed.ReactionSeconds = 0.35f;
        player.Feed.KeyDown(Key.PadWest);
        player.Pass(0.5f);
        new Hand(player, "PadEast").Press();
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("result_window/revive"));
        player.Pass(2);
        player.Framed = player.Widget("result_window/revive");
        new Hand(player, "PadSouth").Press();
        player.Pass(1);
        Assert.Equal(1000, player.Account.a_lOdin);

        player.Feed.KeyUp(Key.PadWest);
        player.Pass(1.1f);
        new Hand(player, "PadSouth").Press();
        player.WaitFor(() => player.Account.a_lOdin < 1000);
    }

    [Fact]
    public void Repeated_presses_of_one_button_while_the_hero_dies_neither_revive_nor_give_up()
    {
        var player = hero.With((odin, 1000));
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.none;
        foreach (
            var (way, button, pace) in new[]
            {
                ("Space", "dodge", 1.5f),
                ("PadSouth", "dodge", 2),
                ("Escape", "dodge", 2.5f),
                ("mouse", "dodge", 1.5f),
                ("touch", "dodge", 4),
                ("mouse", "attack", 3),
                ("touch", "attack", 2),
            }
        )
        {
            player.GoTo(KQ_ResMGR.CharacterScene).EnterStage(20300);
            player.WaitFor(() => player.CanTap(button));
            var hand = HandOn(player, way, button);
            long had = player.Account.a_lOdin;
            if (way != "Escape")
                hand.StrikeOn(pace, 1.5f);
            player.Stage.a_vMainChar!.SetHP(0);
            hand.StrikeOn(pace, 4);

            // The first Escape may open the question whether to give up, and the second one closes it.
            if (player.Shows("Give up?"))
                player.Back();
            Assert.Equal((way, true, had), (way, player.CanTap("result_window/revive"), player.Account.a_lOdin));

            player.Picture("fallen", afterSeconds: 0);
            if (hand.IsPointer)
                player.Tap("result_window/revive");
            else
                player.Press(way == "PadSouth" ? Key.PadSelect : Key.Enter);
            player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
            Assert.True(player.Account.a_lOdin < had);
        }
    }

    [Theory]
    [InlineData("mouse", 2.5f, "attack", "skill1", "skill2", "skill3", "dodge")]
    [InlineData("touch", 4, "attack", "dodge", "attack", "skill4")]
    [InlineData("", 3, "PadWest", "PadWest", "PadNorth", "PadSouth", "PadEast")]
    [InlineData("", 3, "PadEast")]
    [InlineData("", 4, "J", "J", "J", "Space", "J", "J", "Digit1")]
    [InlineData("", 4, "Up", "Right", "Space")]
    [InlineData("mouse", 0.7f, "dodge")]
    [InlineData("touch", 0.8f, "attack", "dodge")]
    public void Presses_of_several_buttons_while_the_hero_dies_neither_revive_nor_give_up(
        string pointer,
        float pace,
        params string[] strokes
    )
    {
        var player = hero.In(20300, (odin, 1000));
        var hands = HandsOn(player, pointer, strokes);
        FightOn(3);
        player.Stage.a_vMainChar!.SetHP(0);

        FightOn(5);
        Assert.Equal((1000, true), (player.Account.a_lOdin, player.CanTap("result_window/revive")));

        void FightOn(float seconds)
        {
            for (int i = 0; i < seconds * pace; i++)
                hands[i % hands.Count].StrikeOn(pace, 1 / pace);
        }
    }

    [Theory]
    [InlineData("mouse", "dodge")]
    [InlineData("touch", "attack")]
    [InlineData("PadSouth", "dodge")]
    [InlineData("Space", "dodge")]
    public void Attack_presses_in_any_rhythm_buy_no_revival_but_one_confirm_press_does(string way, string button)
    {
        var player = hero.In(20300, (odin, 5000));
        player.Stage.a_iRevivalLimitCount = 100;
        foreach (float rhythm in new[] { 0.2f, 0.5f, 0.8f })
        {
            player.WaitFor(() => player.CanTap(button));
            var hand = HandOn(player, way, button);
            hand.StrikeOn(1 / rhythm, 2);
            long had = player.Account.a_lOdin;
            player.Stage.a_vMainChar!.SetHP(0);
            hand.StrikeOn(1 / rhythm, 8);
            Assert.Equal((rhythm, had, true), (rhythm, player.Account.a_lOdin, player.CanTap("result_window/revive")));

            var answer = hand.IsPointer
                ? HandOn(player, way, "result_window/revive")
                : new Hand(player, way == "Space" ? "Enter" : "PadSelect");
            answer.Press();
            player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
            Assert.Equal((rhythm, had - 10), (rhythm, player.Account.a_lOdin));
        }
    }

    [Theory]
    [InlineData("mouse", "attack")]
    [InlineData("touch", "dodge")]
    [InlineData("mouse", "skill1")]
    [InlineData("touch", "skill3")]
    public void Long_presses_while_the_hero_dies_buy_no_revival(string way, string button)
    {
        var player = hero.In(20300, (odin, 1000));
        var hand = HandOn(player, way, button);
        var place = player.Widget(button).Get<Widget>()!.ScreenBounds;
        Strike(3);
        player.Stage.a_vMainChar!.SetHP(0);
        Strike(6);
        Assert.Equal((place, 1000, true), (place, player.Account.a_lOdin, player.CanTap("result_window/revive")));

        void Strike(int blows)
        {
            for (int blow = 0; blow < blows; blow++)
            {
                hand.Hold();
                player.Pass(0.8f);
                hand.LetGo();
                player.Pass(0.15f);
            }
        }
    }

    [Fact]
    public void A_revival_in_the_last_second_still_works()
    {
        var player = hero.In(20300, (odin, 1000));
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("result_window/revive") && player.TextOf("deathCounter") == "1", 1200);
        player.Pass(0.7f);
        player.Press(Key.Enter);
        player.WaitFor(() => !player.Stage.a_vResultUI.Exists());
    }

    /// <summary>
    /// The first gamepad press turns the focus highlight on, so the keyboard is tested both before and after it.
    /// </summary>
    [Fact]
    public void A_dodge_after_death_with_another_key_held_buys_no_revival()
    {
        var player = Own.StartHero(KQ_ResMGR.CharacterScene, level: 60, prepare: (_, ledger) =>
            Scenario.Hold(ledger, (odin, 1000))
        );
        player.Feed.ReactionSeconds = 0.35f;
        foreach (
            var (held, dodge) in new[] { (Key.Right, Key.Space), (Key.PadWest, Key.PadSouth), (Key.Right, Key.Space) }
        )
        {
            player.GoTo(KQ_ResMGR.CharacterScene).EnterStage(20300).Account.GetCharacterDB()!.a_eAutoType =
                KQ_AutoPlayType.none;
            player.WaitFor(() => player.CanTap("dodge"));
            player.Feed.KeyDown(held);
            HoldOn(held, 1);
            player.Stage.a_vMainChar!.SetHP(0);
            HoldOn(held, 3.5f);
            player.Press(dodge);
            HoldOn(held, 1);
            Assert.Equal((1000, true), (player.Account.a_lOdin, player.CanTap("result_window/revive")));
            player.Feed.KeyUp(held);
        }

        void HoldOn(Key held, float seconds)
        {
            for (float left = seconds; left > 0; left -= 0.05f)
            {
                player.Feed.KeyRepeat(held);
                player.Pass(0.05f);
            }
        }
    }

    [Fact]
    public void Repeated_presses_during_the_mystery_box_animation_buy_no_other_box()
    {
        var player = Own.StartInTown(prepare: (_, ledger) => Scenario.Hold(ledger, (mysterybox_key, 1), (odin, 1000)));
        player.WaitAndTap("chest");
        player.WaitForText("with 1 key");
        player.Pass(0.3f);
        player.TapButton("text_key_ui_ok");
        foreach (
            var (way, pace) in new[] { ("Enter", 1.5f), ("Enter", 3), ("PadSouth", 2), ("mouse", 2.5f), ("touch", 5) }
        )
        {
            player.WaitFor(() => player.Seek("again") != null);
            var hand = HandOn(player, way, "again");
            long had = player.Account.a_lOdin;
            hand.StrikeOn(pace, 8);

            // Key presses activate "Close", which costs nothing.
            Assert.Equal(
                ($"{way} {pace}", hand.IsPointer, had),
                ($"{way} {pace}", player.CanTap("again"), player.Account.a_lOdin)
            );
            player.Picture("box", afterSeconds: 0);
            if (hand.IsPointer)
            {
                player.Tap("again");
            }
            else
            {
                player.Tap("chest");
                player.Pass(Pause);
                player.TapButton("text_key_ui_ok");
            }

            player.WaitFor(() => player.Account.a_lOdin == had - 50);
        }
    }

    [Theory]
    [InlineData("Enter", 3)]
    [InlineData("Enter", 6)]
    [InlineData("PadSouth", 6)]
    public void Fast_repeated_presses_answer_a_question_with_a_price_only_after_a_pause(string way, float pace)
    {
        var player = Own.StartInShop((odin, 20000), (gold, 100_000));
        player.TapShopTab("gear");
        player.Pass(Pause);
        player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(player, way);
        player.PressByKeys(player.Card(1006), Enum.Parse<Key>(way));
        hand.StrikeOn(pace, 10);
        Assert.Equal((20000, true), (player.Account.a_lOdin, player.CanTap("confirm")));

        player.Pass(Pause);
        hand.Press();
        player.WaitFor(() => player.Account.a_lOdin < 20000);
    }

    [Theory]
    [InlineData("Enter", 1.5f)]
    [InlineData("PadSouth", 3)]
    public void Repeated_presses_after_buying_a_costume_buy_no_other_costume(string way, float pace)
    {
        var player = Own.StartInTown(level: 60, prepare: (_, ledger) => Scenario.Hold(ledger, (odin, 20000)));
        player.TapSideButton("costumes");
        player.WaitFor(() => player.CanTap("buy/button"), Player.FramesToAScene);
        var owned = player.Account.GetCharacterDB()!.a_vCOSTUMEITEMs;
        var hand = HandOn(player, way, "buy/button");
        player.Pass(1.1f);
        for (int bought = 1; bought < 3; bought++)
        {
            int had = owned.Count;
            player.PressByKeys(player.Widget("buy/button"), Enum.Parse<Key>(way));
            player.Pass(TimeToRead);
            hand.StrikeOn(pace, 8);
            Assert.Equal((bought, had + 1), (bought, owned.Count));
            player.Pass(Pause);
        }
    }

    [Theory]
    [InlineData("Enter", 1.5f)]
    [InlineData("Enter", 3)]
    [InlineData("PadSouth", 2)]
    public void Repeated_presses_after_expanding_the_bag_expand_it_only_once(string way, float pace)
    {
        var player = Own.StartHero("ui_scene_inventory", level: 30, prepare: (_, ledger) =>
                Scenario.Hold(ledger, (odin, 5000))
            )
            .SettleInInventory();
        player.Feed.ReactionSeconds = 0.35f;
        var hero = player.Account.GetCharacterDB()!;
        int price = hero.a_iInvenNeedOdin;
        player.Pass(Pause);
        player.PressByKeys(player.Widget("expand"));
        player.Pass(TimeToRead);
        new Hand(player, way).StrikeOn(pace, 10);
        Assert.Equal(5000 - price, player.Account.a_lOdin);
    }

    [Theory]
    [InlineData(1006, 10, false)]
    [InlineData(1006, 10, true)]
    [InlineData(1003, 1, true)]
    public void Repeated_presses_after_drawing_gear_draw_only_once(int card, int drawn, bool looksFirst)
    {
        var player = Own.StartInShop((odin, 20000), (gold, 100_000));
        player.TapShopTab("gear");
        player.Pass(Pause);
        player.Feed.ReactionSeconds = 0.35f;
        int had = player.Account.GetCharacterDB()!.a_vITEMs.Count;
        player.PressByKeys(player.Card(card));
        player.Pass(TimeToRead);
        if (looksFirst)
        {
            player.Pass(Pause);
            player.Press(Key.Enter);
            player.Pass(5);
        }

        new Hand(player, "Enter").StrikeOn(2, 20);
        Assert.Equal(had + drawn, player.Account.GetCharacterDB()!.a_vITEMs.Count);
    }

    [Fact]
    public void Repeated_presses_during_a_sweep_sweep_once_and_start_no_run()
    {
        var player = Own.StartHero("ui_scene_stage", level: 8, prepare: (_, ledger) => ledger.Pay(suppress_boost, 7));
        player.WaitAndTap("stage2");
        player.WaitFor(() => player.CanTap("sweepOne"));
        player.Pass(Pause);
        player.Feed.ReactionSeconds = 0.35f;
        int had = player.Account.a_iBoostSUPPRESSIONPoint;
        player.PressByKeys(player.Widget("sweepOne"));
        new Hand(player, "Enter").StrikeOn(5, 10);
        Assert.Equal((had - 1, true), (player.Account.a_iBoostSUPPRESSIONPoint, player.CanTap("start")));

        player.Insist(Key.Enter);
        player.WaitFor(() => player.CanTap("saveRule"));
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Repeated_presses_on_sweep_results_spend_nothing(string way)
    {
        var player = Own.StartHero("ui_scene_stage", level: 8, prepare: (_, ledger) => ledger.Pay(suppress_boost, 7));
        player.WaitAndTap("stage2");
        player.WaitFor(() => player.CanTap("sweepOne"));
        player.Tap("sweepOne");
        player.WaitAndTap("saveRule");
        player.WaitFor(() => player.CanTap("done"));
        player.Pass(4);
        var had = (player.Account.a_iBoostSUPPRESSIONPoint, player.Account.a_lAdventurePoint);
        var hand = HandOn(player, way, "done");
        hand.StrikeOn(2, 5);
        Assert.Equal(
            (true, had),
            (player.CanTap("start"), (player.Account.a_iBoostSUPPRESSIONPoint, player.Account.a_lAdventurePoint))
        );
    }

    /// <summary>The window for the next stage opens by itself behind the reward.</summary>
    [Theory]
    [InlineData("Enter", 2, suppress_boost)]
    [InlineData("PadSouth", 3, suppress_boost)]
    [InlineData("PadSouth", 2, mysterybox_key)]
    public void Repeated_presses_after_closing_a_reward_start_no_stage(string way, float pace, KQ_ResourceType reward)
    {
        var player = Own.StartHero("ui_scene_stage", level: 8, prepare: (_, ledger) => ledger.Pay(mysterybox_key, 1));
        player.WaitAndTap("stage2");
        player.WaitFor(() => player.CanTap("start"));
        player.Feed.ReactionSeconds = 0.35f;
        player.Client.MakeCurrent();
        KQ_UIBase.a_vCurrentUI!.OnExtraReward("text_key_levelup_reward", KQ_ExtraRewardTYPE.resource, (int)reward, 1);
        player.Pass(3);
        var hand = new Hand(player, way);
        hand.StrikeOn(pace, 12);
        Assert.True(player.CanTap("start"));

        long had = player.Account.a_lAdventurePoint;
        player.Pass(1.1f);
        hand.Press();
        player.WaitFor(() => player.Account.a_lAdventurePoint < had);
    }

    [Theory]
    [InlineData("Enter", 1.5f)]
    [InlineData("PadSouth", 2)]
    public void Repeated_presses_do_not_use_up_a_key_that_the_player_gets_meanwhile(string way, float pace)
    {
        var player = Own.StartInTown(prepare: (_, ledger) => ledger.Pay(mysterybox_key, 1));
        player.Feed.ReactionSeconds = 0.35f;
        var hand = new Hand(player, way);
        hand.StrikeOn(pace, 3);
        player.Client.MakeCurrent();
        KQ_UIBase.a_vCurrentUI!.OnExtraReward(
            "text_key_levelup_reward",
            KQ_ExtraRewardTYPE.resource,
            (int)mysterybox_key,
            1
        );
        hand.StrikeOn(pace, 10);
        player.Picture($"new key {way}", afterSeconds: 0);
        Assert.Equal((true, 1), (player.CanTap("open"), player.Account.GetResources(mysterybox_key)));

        player.Pass(1.1f);
        hand.Press();
        player.WaitFor(() => player.Account.GetResources(mysterybox_key) == 0);
    }

    [Theory]
    [InlineData("attack")]
    [InlineData("dodge")]
    [InlineData("skill1")]
    public void Repeated_clicks_after_a_victory_leave_time_to_read_the_result_window(string button)
    {
        var player = hero.In(10200);
        var hand = HandOn(player, "mouse", button);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        hand.StrikeOn(2, 300, until: () => player.Stage.a_vResultUI.Exists());
        var stage = player.Stage;
        hand.StrikeOn(2, 3);
        Assert.True(stage.a_vResultUI.Exists() && player.CanTap("lobby"));

        long had = player.Account.a_lAdventurePoint;
        hand.StrikeOn(2, 20);
        Assert.Equal(had, player.Account.a_lAdventurePoint);
    }

    [Theory]
    [InlineData("mouse", 2.5f, "attack", "skill1", "skill2", "skill3", "dodge")]
    [InlineData("touch", 4, "attack", "dodge", "attack", "skill3")]
    [InlineData("", 3, "PadWest", "PadWest", "PadSouth")]
    [InlineData("", 3, "PadEast")]
    [InlineData("", 4, "PadWest", "PadEast", "PadDown", "PadNorth")]
    [InlineData("", 2, "J", "Right", "Space")]
    public void Presses_of_several_buttons_after_a_victory_leave_time_to_read_the_result_window(
        string pointer,
        float pace,
        params string[] strokes
    )
    {
        var player = hero.In(10200);
        var hands = HandsOn(player, pointer, strokes);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        var stage = player.Stage;
        int struck = 0;
        while (!stage.a_vResultUI.Exists())
            Strike();
        for (int last = struck + (int)(3 * pace); struck < last; )
            Strike();
        Assert.True(stage.a_vResultUI.Exists() && player.CanTap("lobby"));

        long had = player.Account.a_lAdventurePoint;
        for (int last = struck + (int)(15 * pace); struck < last; )
            Strike();
        Assert.Equal(had, player.Account.a_lAdventurePoint);

        void Strike()
        {
            hands[struck++ % hands.Count].Press();
            player.Pass(1 / pace - 0.05f);
        }
    }

    [Fact]
    public void Moving_and_dodging_after_a_victory_start_no_new_run()
    {
        var player = hero.In(10200);
        player.Account.GetCharacterDB()!.a_eAutoType = KQ_AutoPlayType.use_active;
        Hand steering = new(player, "Right"),
            dodging = new(player, "Space");
        while (!player.Stage.a_vResultUI.Exists())
            Strike();
        long had = player.Account.a_lAdventurePoint;
        for (int strokes = 0; strokes < 30; strokes++)
            Strike();
        Assert.Equal(had, player.Account.a_lAdventurePoint);

        void Strike()
        {
            steering.StrikeOn(5, 0.2f);
            dodging.StrikeOn(5, 0.2f);
        }
    }

    [Theory]
    [InlineData("mouse", "skill1", 2)]
    [InlineData("touch", "skill1", 5)]
    [InlineData("mouse", "skill2", 2)]
    [InlineData("mouse", "dodge", 5)]
    [InlineData("mouse", "skill1", 2, 0)]
    public void Repeated_presses_after_the_final_death_leave_time_to_read_and_start_no_new_run(
        string way,
        string button,
        float pace,
        int revivals = 3
    )
    {
        var player = hero.In(10200);
        player.Stage.a_iRevivalLimitCount = revivals;
        var hand = HandOn(player, way, button);
        hand.StrikeOn(pace, 1);
        long had = player.Account.a_lAdventurePoint;
        player.Stage.a_vMainChar!.SetHP(0);
        hand.StrikeOn(pace, 30, until: () => player.CanTap("retry"));
        hand.StrikeOn(pace, 3);
        Assert.True(player.CanTap("retry"));
        hand.StrikeOn(pace, 15);
        Assert.Equal(had, player.Account.a_lAdventurePoint);
    }

    [Theory]
    [InlineData("Enter")]
    [InlineData("mouse")]
    public void Retry_works_right_after_giving_up(string way)
    {
        var player = hero.In(10200);
        player.Stage.a_vMainChar!.SetHP(0);
        player.WaitFor(() => player.CanTap("giveUp"));
        player.Pass(Pause);
        player.Tap("giveUp");
        player.WaitFor(() => player.CanTap("retry"));
        player.Pass(0.4f);
        HandOn(player, way, "retry").Press();
        player.RunTo("ui_scene_stage");
    }

    [Fact]
    public void Repeated_presses_neither_accept_nor_decline_an_incoming_challenge()
    {
        var ada = Own.StartInTown("Ada", 60);
        var bo = Own.StartInTown("Bo", 60);
        long id = ada.Account.a_lSerialNO;
        ada.Feed.ReactionSeconds = 0.35f;
        foreach (
            var (way, pace) in new[]
            {
                ("mouse", 2f),
                ("touch", 3),
                ("Enter", 1.5f),
                ("Enter", 4),
                ("Escape", 2.5f),
                ("PadEast", 3),
            }
        )
        {
            var hand = new Hand(ada, way, WhereAcceptWillBe);
            if (!hand.IsPointer && ada.Front == null)
                ada.Press(Key.L);
            hand.StrikeOn(pace, 1.5f);
            bo.Client.MakeCurrent();
            bo.Town.a_vTopMenu!.SendCS_RTDuel_Invite(id);
            hand.StrikeOn(pace, 4);
            Assert.Equal((way, pace, true), (way, pace, ada.CanTap("refuse")));
            ada.Picture("challenged", afterSeconds: 0);
            ada.Insist(Key.Escape);
            ada.WaitFor(() => ada.Seek("refuse") == null, frames: 60);
            ada.Pass(Pause);
        }
    }

    /// <param name="pointer">The pointer device, or "" if the presses are keys.</param>
    private static List<Hand> HandsOn(Player player, string pointer, string[] strokes)
    {
        player.Feed.ReactionSeconds = 0.35f;
        return [.. strokes.Select(name => pointer == "" ? new Hand(player, name) : HandOn(player, pointer, name))];
    }

    private static Hand HandOn(Player player, string way, string button)
    {
        player.Feed.ReactionSeconds = 0.35f;
        return new Hand(player, way, player.Widget(button).Get<Widget>()!.ScreenBounds.Centre);
    }
}
