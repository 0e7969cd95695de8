using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>The window in which players prepare for a stage: they choose boosts, pay and start.</summary>
public sealed class StageWindowScenarios : WorldMapTest
{
    [Fact]
    public void Selected_boosts_are_paid_when_the_stage_starts()
    {
        const int Stage = 10400;
        const int PriceOfAttackBoost = 500;
        var player = StartOnMap(level: 4);
        player.Picture("map");
        OpenStage(player, number: 4);
        long oldGold = player.Account.a_lGold;
        int oldGoldBoosts = player.Account.a_iBoostGOLDPoint;
        long oldPoints = player.Account.a_lAdventurePoint;

        // Select two boosts. The one for gold adds half of it, which the window shows at once.
        player.Tap("goldBoost/slot");
        player.Tap("attack/slot");
        player.Picture("prepare");

        // The table contains the gold of a perfect run, which is twice the plain gold.
        long plainGold = GetRow(player, Stage).a_lGoldinfo / 2;
        Assert.Equal($"{plainGold:N0} › {plainGold * 3 / 2:N0}", player.TextOf("prepare/gold"));

        player.Press(Key.Enter);
        player.WaitForStage();
        Assert.Equal(oldGold - PriceOfAttackBoost, player.Account.a_lGold);
        Assert.Equal(oldGoldBoosts - 1, player.Account.a_iBoostGOLDPoint);
        Assert.Equal(oldPoints - GetRow(player, Stage).a_lUseAdventurePoint, player.Account.a_lAdventurePoint);
    }

    [Fact]
    public void Continuing_into_the_next_chapter_opens_its_first_stage_and_keeps_selected_boosts()
    {
        var player = StartOnMap(level: 13);

        // Select a boost in the last stage of chapter 1, and continue to the next stage.
        player.Tap("prevChapter");
        OpenStage(WaitForMap(player), number: 12).Tap("expBoost/slot");

        player.Press(Key.Right);

        WaitForStageWindow(player, "2-1");
        Assert.NotNull(player.Find("expBoost/chosen"));
    }

    [Fact]
    public void A_menu_that_was_opened_from_the_window_of_a_stage_leads_back_there()
    {
        // At level 13, the map opens on chapter 2.
        var player = StartAtStage(number: 1, level: 13);

        // Open the skills, and go back.
        player.Press(Key.K);
        player.RunTo("ui_scene_skill").WaitAndTap("topBar/back");

        WaitForStageWindow(player, "2-1");
        player.Tap("prepareClose");
        Assert.Equal("Frost and Flame", WaitForMap(player).TextOf("chapterTitle"));
    }

    [Fact]
    public void The_stage_that_was_started_is_played_even_if_the_map_was_about_to_open_the_next_one()
    {
        const int Started = 10200;
        const int Next = 10300;
        var player = StartOnMap(level: 8);
        var map = (KQ_StageUI)KQ_UIBase.a_vCurrentUI!;
        long account = player.Account.a_lSerialNO;

        // The player has pressed "Next stage" before, but something still keeps the map from opening that stage.
        KQ_ResMGR.a_inst.a_iCurrentStageID = Next;
        map.ResetSTAGEs();

        // Meanwhile the player starts another stage. The map opens the next one before the service has replied.
        OpenStage(player, number: 2);
        scenario.Lockstep.Fate = (_, call) =>
            call == CallTable.NameOf(KQ_API.kq_stage_start) ? Mishap.Slow : Mishap.None;
        player.Tap("start");
        player.Step(5);
        player.Ask(() => map.Start(map.CompleteENTER()));
        player.WaitForStage();

        Assert.Equal(Started, player.Stage.a_vStageDB!.a_vStageData!.a_iID);
        Assert.Equal(Started, scenario.InService(service => StageRun.Find(service, account)!.Stage.a_iID));
    }

    [Fact]
    public void Selected_boosts_stay_selected_on_switching_to_the_next_stage()
    {
        var player = StartAtStage(number: 2, level: 8);
        player.Tap("attack/slot");
        player.Tap("goldBoost/slot");

        player.Tap("nextStage");

        WaitForStageWindow(player, "1-3");
        Assert.NotNull(player.Find("attack/chosen"));
        Assert.NotNull(player.Find("goldBoost/chosen"));
    }

    [Fact]
    public void A_selected_boost_stays_selected_until_none_are_left()
    {
        var player = StartAtStage(number: 2, level: 8, (_, ledger) => ledger.Pay(gold_boost, 2));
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
    public void After_a_run_a_boost_is_not_selected_again_if_it_was_the_last_one()
    {
        var player = StartStageWithLastGoldBoost();
        player.Fight().WaitAndTap("next", Player.FramesToAScene);
        player.WaitFor(
            () =>
            {
                // The map suggests better gear first. Decline that.
                KQ_ShiftItemMGR.a_inst.a_vCtrl.OrNull()?.DoNextStep(bEquip: false);
                return player.CanTap("start");
            },
            Player.FramesToAScene
        );
        player.Back();

        // The player gets a new boost. It must not be spent by accident.
        player.Account.SetResources(gold_boost, 1);

        OpenStage(WaitForMap(player), number: 2);
        Assert.Null(player.Find("goldBoost/chosen"));
    }

    [Fact]
    public void A_new_boost_from_the_shop_is_not_selected_because_an_earlier_one_was()
    {
        var player = StartStageWithLastGoldBoost();

        // The player has used the last boost for this run, and gets a new one.
        player.Account.SetResources(gold_boost, 1);

        // The shop leads back to the window of the stage.
        player.GoTo("ui_scene_shop").GoTo(Map).WaitFor(() => player.CanTap("start"), Player.FramesToAScene);
        Assert.Null(player.Find("goldBoost/chosen"));
    }

    [Fact]
    public void After_a_restart_a_boost_is_not_selected_again_if_a_sweep_has_used_the_last_one()
    {
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(gold_boost, 1));
        player.Tap("goldBoost/slot");

        // Save the settings, which include the selected boost, as a change of an option does.
        KQ_ResMGR.a_inst.SaveLocalConfig(KQ_ResMGR.a_iBundleVersion);
        StartAutomatically(player, "sweepOne");
        player.WaitFor(() => player.CanTap("done"), frames: 3000);
        player = scenario.Restart(player);
        player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);

        // The player gets a new boost. It must not be spent by accident.
        player.Account.SetResources(gold_boost, 1);

        OpenStage(WaitForMap(player.GoTo(Map)), number: 2);
        Assert.Null(player.Find("goldBoost/chosen"));
    }

    [Fact]
    public void A_locked_stage_says_which_stage_must_be_cleared_first()
    {
        var player = StartAtStage(number: 6, level: 3);
        player.Picture("locked");

        Assert.True(player.Shows("Clear The Burnt Mill (1-5) first."));
        Assert.False(player.CanTap("sweepOne"));

        // The start button only explains what is missing, so it does not look like the main button.
        Assert.Equal("secondary", player.Widget("start").Get<Button>()!.Style);
        AssertIsRefused(player, "start", reason: "Clear the previous stage first.");
    }

    [Fact]
    public void Repeats_need_a_cleared_stage_and_sweeps_need_tickets()
    {
        const int ClearedStage = 10200;
        var player = StartAtStage(number: 3, level: 3);
        player.Picture("not cleared");
        Assert.True(player.Shows("Clear this stage"));
        AssertIsRefused(player, "repeat", reason: "You can only repeat stages you've cleared");

        // The stage before it is cleared, but the player has no tickets to sweep it ten times.
        player.Tap("prevStage");
        int pointsForTenRuns = 10 * (int)GetRow(player, ClearedStage).a_lUseAdventurePoint;
        Assert.Equal($"{pointsForTenRuns}", player.TextOf("sweepMany/points"));
        AssertIsRefused(player, "sweepMany", reason: "Not enough Sweep Tickets");
    }

    [Fact]
    public void A_stage_can_be_started_as_soon_as_enough_adventure_points_have_returned()
    {
        var player = StartAtStage(number: 2, level: 3, (hero, _) => hero.SetAmount(adv_point, 2));
        player.Picture("no points");
        Assert.False(player.CanTap("start"));

        // A point comes every three minutes, and the stage costs three.
        scenario.Advance(TimeSpan.FromMinutes(3));

        player.WaitFor(() => player.CanTap("start"));
    }

    [Fact]
    public void Missing_points_lead_to_their_tab_in_the_shop_and_Back_returns_to_the_stage()
    {
        var player = StartAtStage(number: 2, level: 3, (hero, _) => hero.SetAmount(adv_point, 2));

        // The stage costs three points, and the player has two. So Enter does not start it.
        player.Press(Key.Enter);
        player.RunTo("ui_scene_shop").SettleInShop();
        player.Picture("points in the shop");
        Assert.True(player.Shop.GetTabSelect(KQ_ShopTabType.advpoint)!.Active);

        player.Back();
        player.WaitFor(
            () => player.CanTap("noPoints") && player.TextOf("prepare/number") == "1-2",
            Player.FramesToAScene
        );
    }

    [Fact]
    public void Starting_a_stage_without_enough_bag_slots_says_how_many_are_needed()
    {
        // The stage drops up to three items, and the boost adds one.
        var player = StartAtStage(number: 2, level: 12, (hero, ledger) => FillBag(hero, ledger, freeSlots: 3));
        player.Tap("itemBoost/slot");

        player.Tap("start");

        player.WaitForText("You need 4 free bag slots.");
    }

    [Fact]
    public void A_run_paid_with_the_last_points_still_starts_after_a_lost_reply()
    {
        const int Stage = 10200;
        const int Price = 3;
        var player = StartAtStage(number: 2, level: 3, (hero, _) => hero.SetAmount(adv_point, Price));
        Assert.Equal(Price, GetRow(player, Stage).a_lUseAdventurePoint);

        // The service has taken the points, but the game gets no reply, not even when it repeats the request by itself.
        // The player ignores the error message.
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Lost, times: 2);
        player.Press(Key.Enter);
        player.Answer("text_key_error_connect", "text_key_ui_ignore");

        // At the next attempt, the game first loads the account again. The points are back, because the service returns
        // the price of a run that the player has never seen.
        player.Press(Key.Enter);
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Idle().WaitFor(() => player.CanTap("start"));

        player.Enters(Stage, () => player.Press(Key.Enter));
    }

    private Player StartStageWithLastGoldBoost()
    {
        var player = StartAtStage(number: 2, level: 12, (hero, _) => hero.SetAmount(gold_boost, 1));
        player.Tap("goldBoost/slot");
        player.Press(Key.Enter);
        return player.WaitForStage();
    }

    /// <summary>Presses a button that only explains why it can't be used now.</summary>
    private void AssertIsRefused(Player player, string button, string reason)
    {
        player.WaitAndTap(button);
        player.WaitFor(() => player.Find("popup_msgbox") != null && player.Shows(reason));
        player.Back();
        player.WaitFor(() => player.Find("popup_msgbox") == null);
        Assert.Equal(0, scenario.Faults.CountOf(KQ_API.kq_stage_start));
    }
}
