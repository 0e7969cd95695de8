using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// The window in which players prepare for a stage: they choose boosts, pay and start. They can also sweep a stage that
/// they have cleared, which finishes it at once, without a fight.
/// </summary>
public sealed class StageWindowScenarios : WorldMapTest
{
    /// <summary>Boosts improve a single run. The gold boost adds half of the usual gold.</summary>
    [Fact]
    public void Selecting_a_gold_boost_raises_the_expected_gold_and_starting_the_stage_pays_for_all_boosts()
    {
        const int Stage = 10400;
        const int PriceOfAttackBoost = 500;
        var player = StartOnMap(level: 4);
        player.Picture("map");
        OpenStage(player, number: 4);
        long oldGold = player.Account.a_lGold;
        int oldGoldBoosts = player.Account.a_iBoostGOLDPoint;
        long oldPoints = player.Account.a_lAdventurePoint;

        player.Tap("goldBoost/slot");
        player.Tap("attack/slot");
        player.Picture("prepare");
        Assert.Equal(DescribeGoldWithBoost(player, Stage), player.TextOf("prepare/gold"));

        // The attack boost costs gold, the gold boost is one that the player owned, and the stage itself costs points.
        player.Press(Key.Enter);
        player.WaitForStage();
        Assert.Equal(oldGold - PriceOfAttackBoost, player.Account.a_lGold);
        Assert.Equal(oldGoldBoosts - 1, player.Account.a_iBoostGOLDPoint);
        Assert.Equal(oldPoints - GetStageRow(player, Stage).a_lUseAdventurePoint, player.Account.a_lAdventurePoint);
    }

    [Fact]
    public void Selected_boosts_stay_selected_on_switching_to_another_stage_even_in_another_chapter()
    {
        string[] boosts = ["attack", "goldBoost", "expBoost"];

        // At level 13, the map opens on chapter 2. Go back to chapter 1.
        var player = StartOnMap(level: 13);
        player.Tap("prevChapter");
        OpenStage(WaitForMap(player), number: 11);
        foreach (string boost in boosts)
            player.Tap($"{boost}/slot");

        // Switch to the last stage of the chapter.
        player.Tap("nextStage");
        WaitForStageWindow(player, "1-12");
        Assert.All(boosts, boost => Assert.NotNull(player.Find($"{boost}/chosen")));

        // Switch to the first stage of chapter 2, this time with a key.
        player.Press(Key.Right);
        WaitForStageWindow(player, "2-1");
        Assert.All(boosts, boost => Assert.NotNull(player.Find($"{boost}/chosen")));

        // Go back to chapter 1.
        player.Press(Key.Left);
        WaitForStageWindow(player, "1-12");
        Assert.All(boosts, boost => Assert.NotNull(player.Find($"{boost}/chosen")));
    }

    [Fact]
    public void Going_back_from_a_menu_reopens_the_stage_window_and_the_map_behind_it()
    {
        const string Chapter2 = "Frost and Flame";
        var player = StartAtStage(number: 1, level: 13);

        // Open the skills, and go back.
        player.Press(Key.K);
        player.WaitForScene("ui_scene_skill").WaitAndTap("topBar/back");

        // The window is open again. Behind it is the map with the chapter of this stage.
        WaitForStageWindow(player, "2-1");
        player.Tap("prepareClose");
        Assert.Equal(Chapter2, WaitForMap(player).TextOf("chapterTitle"));
    }

    /// <summary>
    /// After a run, the map opens the window of the next stage by itself. If the player has just started another stage,
    /// this must not make the game play the wrong one.
    /// </summary>
    [Fact]
    public void The_started_stage_is_played_even_if_the_map_opens_the_next_one_before_the_service_has_replied()
    {
        const int Started = 10200;
        const int Next = 10300;
        var player = StartOnMap(level: 8);
        long account = player.Account.a_lSerialNO;
        var map = PrepareMapToOpen(Next);

        // The map is about to open the next stage, but the player starts the one before it. The service takes some time
        // to reply.
        OpenStage(player, number: 2);
        DelayReplyToStart();
        player.Tap("start");
        player.Step(5);

        // Meanwhile the map opens the next stage.
        player.InGame(() => map.Start(map.CompleteENTER()));

        // Both the game and the service begin the stage that the player has started.
        player.WaitForStage();
        Assert.Equal(Started, player.Stage.a_vStageDB!.a_vStageData!.a_iID);
        Assert.Equal(Started, scenario.InService(service => StageRun.Find(service, account)!.Stage.a_iID));
    }

    [Fact]
    public void A_selected_boost_stays_selected_until_none_are_left()
    {
        var player = StartAtStage(number: 2, level: 8, (hero, _) => hero.SetAmount(gold_boost, 2));
        player.Tap("goldBoost/slot");

        // The player gets other boosts, which updates the window.
        player.Account.SetResources(exp_boost, 77);
        player.WaitForText("77", frames: 3);
        Assert.NotNull(player.Find("goldBoost/chosen"));

        // No boost for gold is left.
        player.Account.SetResources(gold_boost, 0);
        player.WaitFor(() => player.Find("goldBoost/chosen") == null, frames: 3);
    }

    [Fact]
    public void A_selected_boost_that_costs_gold_stays_selected_while_the_player_can_pay_for_it()
    {
        const int PriceOfAttackBoost = 500;
        var player = StartAtStage(number: 2, level: 8);
        player.Tap("attack/slot");

        player.Account.SetResources(gold, PriceOfAttackBoost);
        player.Wait(0.5f);
        Assert.NotNull(player.Find("attack/chosen"));

        player.Account.SetResources(gold, PriceOfAttackBoost - 1);
        player.WaitFor(() => player.Find("attack/chosen") == null, frames: 3);
    }

    /// <summary>
    /// Usually, the boosts of the last run are selected again. But if the player has none when the window opens, it
    /// forgets the choice.
    /// </summary>
    [Fact]
    public void A_boost_gained_after_the_window_has_opened_without_one_is_not_selected_automatically()
    {
        // Win the stage. The map opens the window of a stage again. Close it.
        var player = StartStageWithLastGoldBoost();
        player.Fight().WaitAndTap("next", Player.FramesToAScene);
        DeclineBetterGearUntil(player, () => player.CanTap("start"));
        player.PressEscape();

        player.Account.SetResources(gold_boost, 1);

        OpenStage(WaitForMap(player), number: 2);
        Assert.Null(player.Find("goldBoost/chosen"));
    }

    [Fact]
    public void A_boost_gained_during_a_run_that_used_up_the_last_one_is_selected_for_the_next_run()
    {
        var player = StartStageWithLastGoldBoost();

        player.Account.SetResources(gold_boost, 1);

        // Leave the run for the shop, and go to the map. The window of the stage opens again.
        player.GoTo("ui_scene_shop").GoTo(Map).WaitFor(() => player.CanTap("start"), Player.FramesToAScene);
        Assert.NotNull(player.Find("goldBoost/chosen"));
    }

    /// <summary>A sweep also uses the selected boosts. The window stays open behind it.</summary>
    [Fact]
    public void A_boost_gained_after_a_sweep_that_used_up_the_last_one_is_not_selected_automatically()
    {
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(gold_boost, 1));
        player.Tap("goldBoost/slot");
        StartSweepOfOneRun(player);
        player.WaitFor(() => player.CanTap("done"), frames: 3000);

        player.Account.SetResources(gold_boost, 1);

        // Close the result of the sweep and the window, and open the window again.
        player.Tap("done");
        player.WaitFor(() => player.CanTap("start"));
        player.PressEscape();
        OpenStage(WaitForMap(player), number: 2);
        Assert.Null(player.Find("goldBoost/chosen"));
    }

    [Fact]
    public void A_locked_stage_cannot_be_played_and_says_which_stage_must_be_cleared_first()
    {
        var player = StartAtStage(number: 6, level: 3);
        player.Picture("locked");
        Assert.True(player.Shows("Clear The Burnt Mill (1-5) first."));
        Assert.False(player.CanTap("sweepOne"));

        // The start button looks disabled, because it only explains this.
        Assert.Equal("barred", player.Widget("start").Get<Button>()!.Style);
        AssertOnlyExplains(player, "start", "Clear the previous stage first.");
    }

    /// <summary>Each sweep costs a ticket.</summary>
    [Fact]
    public void The_buttons_to_repeat_or_sweep_a_stage_explain_what_is_missing()
    {
        // Stage 3 is not cleared, so it can't be repeated.
        var player = StartAtStage(number: 3, level: 3);
        player.Picture("not cleared");
        Assert.True(player.Shows("Clear this stage"));
        Assert.Equal("barred", player.Widget("repeat").Get<Button>()!.Style);
        AssertOnlyExplains(player, "repeat", "You can only repeat stages you've cleared");

        // Stage 2 is cleared, but the player has no tickets to sweep it ten times.
        player.Tap("prevStage");
        Assert.Equal("secondary", player.Widget("repeat").Get<Button>()!.Style);
        AssertOnlyExplains(player, "sweepMany", "Not enough Sweep Tickets");

        // The button also says how many points the ten sweeps cost.
        long pointsPerRun = GetStageRow(player, stageId: 10200).a_lUseAdventurePoint;
        Assert.Equal($"{10 * pointsPerRun}", player.TextOf("sweepMany/points"));
    }

    [Fact]
    public void A_stage_can_be_started_as_soon_as_enough_adventure_points_have_returned()
    {
        var player = StartAtStage(number: 2, level: 3, (hero, _) => hero.SetAmount(adv_point, 2));
        player.Picture("no points");
        Assert.False(player.CanTap("start"));

        // A point comes every three minutes, and the stage costs three.
        scenario.AdvanceClock(TimeSpan.FromMinutes(3));

        player.WaitFor(() => player.CanTap("start"));
    }

    /// <summary>If the player has too few points for a stage, a button to buy some replaces the start button.</summary>
    [Fact]
    public void Without_enough_points_Enter_leads_to_the_shop_and_Escape_back_to_the_stage()
    {
        // The stage costs three points.
        var player = StartAtStage(number: 2, level: 3, (hero, _) => hero.SetAmount(adv_point, 2));

        // Enter, which usually starts the stage, opens the shop on the tab for points.
        player.Press(Key.Enter);
        player.WaitForScene("ui_scene_shop").WaitForShop();
        player.Picture("points in the shop");
        Assert.True(player.Shop.GetTabSelect(KQ_ShopTabType.advpoint)!.Active);

        // Go back without buying anything. The window of the same stage opens, still with the button to buy points.
        player.PressEscape();
        player.WaitFor(
            () => player.CanTap("noPoints") && player.TextOf("prepare/number") == "1-2",
            Player.FramesToAScene
        );
    }

    [Fact]
    public void A_stage_does_not_start_if_its_items_would_not_fit_into_the_bag()
    {
        // The stage drops up to three items, and the boost adds one.
        var player = StartAtStage(number: 2, level: 12, (hero, ledger) => FillBag(hero, ledger, freeSlots: 3));
        player.Tap("itemBoost/slot");

        player.Tap("start");

        player.WaitForMessageBox("text_key_error_inven_full");
    }

    /// <summary>The service returns the price of a run that the game could not begin.</summary>
    [Fact]
    public void A_stage_can_be_started_with_the_last_points_even_if_the_first_reply_is_lost()
    {
        const int Stage = 10200;
        const int Price = 3;
        var player = StartAtStage(number: 2, level: 3, (hero, _) => hero.SetAmount(adv_point, Price));
        Assert.Equal(Price, GetStageRow(player, Stage).a_lUseAdventurePoint);

        // The service takes the points, but its reply is lost. The player sees an error message.
        player.LoseReply(scenario.Faults, KQ_API.kq_stage_start, () => player.Press(Key.Enter));

        // At the next attempt, the game loads the account again. The player has the points again.
        player.Press(Key.Enter);
        player.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.WaitUntilIdle().WaitFor(() => player.CanTap("start"));

        player.EnterStageBy(Stage, () => player.Press(Key.Enter));
    }

    /// <summary>Returns the usual gold of a stage and the gold with a boost, as the window shows them.</summary>
    private static string DescribeGoldWithBoost(Player player, int stage)
    {
        // The table contains the gold of a perfect run, which is twice the usual gold.
        long usualGold = GetStageRow(player, stage).a_lGoldinfo / 2;
        long goldWithBoost = usualGold + usualGold / 2;
        return $"{usualGold:N0} › {goldWithBoost:N0}";
    }

    /// <summary>Lets the open map behave as after a run. It is about to open the window of this stage.</summary>
    private static KQ_StageUI PrepareMapToOpen(int stage)
    {
        var map = (KQ_StageUI)KQ_UIBase.a_vCurrentUI!;
        KQ_ResMGR.a_inst.a_iCurrentStageID = stage;
        map.ResetSTAGEs();
        return map;
    }

    private void DelayReplyToStart() =>
        scenario.Lockstep.Fate = (_, call) =>
            call == CallTable.NameOf(KQ_API.kq_stage_start) ? Mishap.Slow : Mishap.None;

    /// <summary>Starts a stage with a boost for gold. The player has no other boost of this kind.</summary>
    private Player StartStageWithLastGoldBoost()
    {
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(gold_boost, 1));
        player.Tap("goldBoost/slot");
        player.Press(Key.Enter);
        return player.WaitForStage();
    }

    /// <summary>Presses a button. It must show this message and start no run.</summary>
    private void AssertOnlyExplains(Player player, string button, string message)
    {
        player.WaitAndTap(button);
        player.WaitFor(() => player.Find("popup_msgbox") != null && player.Shows(message));
        player.PressEscape();
        player.WaitFor(() => player.Find("popup_msgbox") == null);
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_stage_start));
    }
}
