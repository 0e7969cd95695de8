using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Players can sweep a cleared stage: they get the rewards of one or ten runs at once, for tickets.</summary>
public sealed class SweepScenarios : WorldMapTest
{
    private const int Stage = 10200;
    private const int ItemsOfARun = 2;
    private const KQ_ResourceType SweepTicket = suppress_boost;

    [Theory]
    [InlineData(Fault.None)]
    [InlineData(Fault.Lost)]
    public void A_sweep_of_ten_runs_pays_exactly_ten_perfect_runs(Fault firstReplies)
    {
        var player = StartAtStage(number: 2, level: 8, (hero, _) => hero.SetAmount(SweepTicket, 10));
        var perfectRun = GetStageRow(player, Stage);
        var hero = player.HeroRecord;
        long oldGold = player.Account.a_lGold;
        long oldExperience = hero.a_lEXP;
        int oldItemCount = hero.a_vITEMs.Count;
        var getMissionProgress = TrackMissionsForStagesAndGear(player);

        // If the first replies get lost, the game sends its request again. The sweep must not pay twice then.
        scenario.Faults.Fail(KQ_API.kq_stage_result, firstReplies, times: 2);
        StartSweepOfTenRuns(player);
        SkipAnimation(player);

        // The player has got the gold, experience and items of ten perfect runs.
        Assert.Equal($"{10 * perfectRun.a_lGoldinfo:N0} gold", player.TextOf("totalGold"));
        Assert.Equal(oldGold + 10 * perfectRun.a_lGoldinfo, player.Account.a_lGold);
        Assert.Equal(oldExperience + 10 * perfectRun.a_lEXPinfo, hero.a_lEXP);
        Assert.Equal(oldItemCount + 10 * ItemsOfARun, hero.a_vITEMs.Count);
        Assert.Equal([10, 10 * ItemsOfARun], getMissionProgress());
        player.AssertSameDataAsService();
    }

    [Fact]
    public void Each_gold_boost_adds_gold_to_one_run_of_a_sweep()
    {
        const int BoostsForTenRuns = 4;
        var player = StartAtStage(number: 2, level: 8, (hero, _) =>
        {
            hero.SetAmount(SweepTicket, 1 + 10 + 1);
            hero.SetAmount(gold_boost, 1 + BoostsForTenRuns);
        });
        long oldGold = player.Account.a_lGold;

        // A perfect run pays twice the plain gold of the stage. A boost adds half of the plain gold.
        long goldOfRun = GetStageRow(player, Stage).a_lGoldinfo;
        long goldOfBoost = goldOfRun / 4;
        long goldOfFirstSweep = goldOfRun + goldOfBoost;
        long goldOfTenRuns = 10 * goldOfRun + BoostsForTenRuns * goldOfBoost;

        // Sweep a single run, with one of the boosts.
        player.Tap("goldBoost/slot");
        StartSweepOfOneRun(player);
        player.WaitFor(() => player.CanTap("done"));
        AssertGold(player, ofSweep: goldOfFirstSweep, total: oldGold + goldOfFirstSweep);

        // Sweep ten runs. The first replies get lost, so the game repeats its request. No boost may count twice then.
        scenario.Faults.Fail(KQ_API.kq_stage_result, Fault.Lost, times: 2);
        player.Tap("againMany");
        player.AcceptQuestionsUntil(() => player.CanTap("done") && player.AmountOf(SweepTicket) == 1);
        AssertGold(player, ofSweep: goldOfTenRuns, total: oldGold + goldOfFirstSweep + goldOfTenRuns);

        // Sweep one more run with the last ticket. No boost is left for it.
        player.Tap("againOne");
        player.WaitFor(() => player.CanTap("done") && player.AmountOf(SweepTicket) == 0);
        Assert.Equal($"{goldOfRun:N0} gold", player.TextOf("totalGold"));
        CloseResultOfOneRun(player);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_sweep_shows_the_right_level_if_only_some_runs_have_a_boost()
    {
        var player = StartAtStage(number: 2, level: 8, (hero, _) =>
        {
            hero.SetAmount(SweepTicket, 10);
            hero.SetAmount(exp_boost, 4);
        });

        player.Tap("expBoost/slot");
        SweepTenRuns(player);

        var hero = player.HeroRecord;
        Assert.Equal(0, player.AmountOf(exp_boost));
        Assert.Equal($"Lv. {hero.a_iLevel}", player.TextOf("sweep/level"));
        Assert.Equal($"{hero.a_lLevelEXP * 100 / hero.a_lMaxEXP}%", player.TextOf("sweep/percent"));
    }

    [Fact]
    public void The_price_of_a_sweep_comes_back_if_its_start_has_failed()
    {
        // These tickets are enough for one sweep only. Without them, the player could not try again.
        const int Tickets = 10;
        var player = StartAtStage(number: 2, level: 8, (hero, _) => hero.SetAmount(SweepTicket, Tickets));
        long oldPoints = player.AmountOf(adv_point);

        // The service takes the price, but its reply gets lost, also when the game repeats the request by itself. The
        // player ignores the error message.
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Lost, times: 2);
        StartSweepOfTenRuns(player);
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        // After such an error, the next attempt starts no sweep, but only loads the account again. The service has
        // returned the price.
        StartSweepOfTenRuns(player);
        player.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        Assert.Equal(Tickets, player.AmountOf(SweepTicket));
        Assert.Equal(oldPoints, player.AmountOf(adv_point));

        // The third attempt works, and the player pays for it once.
        SweepTenRuns(player);
        Assert.Equal(0, player.AmountOf(SweepTicket));
        Assert.Equal(oldPoints - 10 * GetStageRow(player, Stage).a_lUseAdventurePoint, player.AmountOf(adv_point));
    }

    [Fact]
    public void A_bonus_event_raises_the_gold_of_a_sweep_but_not_the_price_of_sold_items()
    {
        // Begin shortly before noon, when the event starts.
        using var timedScenario = new Scenario(
            setup: new() { Timetable = true, Date = new DateTime(2030, 1, 8, 11, 50, 0) }
        );
        var player = timedScenario.StartInTown(level: 8, prepare: (hero, _) => hero.SetAmount(SweepTicket, 10));
        WaitForMap(player.GoTo(Map));
        long oldGold = player.Account.a_lGold;
        timedScenario.AdvanceClockTo(hour: 12, minute: 1);
        OpenStageDuringEvent(player);

        LetSweepsSellLowestGrade();
        SweepTenRuns(player);
        long goldForItems = GetSoldItems(player).Sum(item => item.SalePrice);
        Assert.True(goldForItems > 0);

        // A perfect run pays twice the plain gold of the stage. The event adds half of the plain gold.
        long goldOfRun = GetStageRow(player, Stage).a_lGoldinfo;
        long goldOfEvent = goldOfRun / 4;
        Assert.Equal(oldGold + 10 * (goldOfRun + goldOfEvent) + goldForItems, player.Account.a_lGold);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_sweep_sells_items_of_the_lowest_grade_if_the_player_has_chosen_that()
    {
        var player = StartAtStage(number: 2, level: 8, (hero, _) => hero.SetAmount(SweepTicket, 10));
        var hero = player.HeroRecord;
        long oldGold = player.Account.a_lGold;
        int oldItemCount = hero.a_vITEMs.Count;

        LetSweepsSellLowestGrade();
        SweepTenRuns(player);
        player.Picture("sold");

        var soldItems = GetSoldItems(player);
        Assert.NotEmpty(soldItems);
        Assert.Equal(oldItemCount + 10 * ItemsOfARun - soldItems.Count, hero.a_vITEMs.Count);

        // The player gets their price in addition to the gold of the runs.
        long goldForItems = soldItems.Sum(item => item.SalePrice);
        Assert.Contains($"{goldForItems:N0}", player.TextOf("sweep/sold"));
        Assert.Equal(oldGold + 10 * GetStageRow(player, Stage).a_lGoldinfo + goldForItems, player.Account.a_lGold);

        player.AssertSameDataAsService();
    }

    /// <summary>Each stage has a mission to clear it several times, ten at most.</summary>
    [Fact]
    public void A_sweep_of_ten_runs_completes_the_mission_of_its_stage()
    {
        var player = StartAtStage(number: 2, level: 8, (hero, _) => hero.SetAmount(SweepTicket, 10));

        SweepTenRuns(player);

        player.Tap("done");
        player.Picture("explored");
        Assert.True(player.Missions.GetMission(KQ_MissionType.advloop, btSlot: 0, Stage)!.a_bComplete);
    }

    [Fact]
    public void A_sweep_whose_items_would_not_fit_into_the_bag_leads_to_the_bulk_sale()
    {
        var player = StartOnMap(level: 8, (hero, ledger) =>
        {
            hero.SetAmount(SweepTicket, 10);

            // One slot is missing for the items of ten runs.
            FillBag(hero, ledger, freeSlots: 10 * ItemsOfARun - 1);
        });
        OpenStage(player, number: 2);

        StartSweepOfTenRuns(player);

        // The message says how much room the items need.
        player.WaitForText($"Your bag needs {10 * ItemsOfARun} free slots.");
        player.Picture("no room to sweep");

        // The player makes room without a mouse: Enter opens the bag, and then the bulk sale.
        player.Press(Key.Enter);
        player.WaitForInventory();
        player.WaitFor(() => player.FocusedControl?.Name == "bulkSell");
        player.Press(Key.Enter);
        player.WaitFor(() => player.FocusedControl?.Name == "grade0");
    }

    [Fact]
    public void A_player_without_sweep_tickets_can_go_to_the_shop_for_them()
    {
        var player = StartAtStage(number: 2, level: 8, (hero, _) => hero.SetAmount(SweepTicket, 0));

        player.WaitAndTap("sweepMany");
        player.AnswerMessageBox("text_key_not_enough_suppressboost", "text_key_ui_ok");

        player.WaitForScene("ui_scene_shop").WaitForShop();
        Assert.True(player.Shows("Sweep Tickets"));
    }

    /// <summary>Returns what counts the cleared stages and the earned items, as missions do.</summary>
    private static Func<int[]> TrackMissionsForStagesAndGear(Player player) =>
        player.TrackMissionProgress(KQ_MissionConditionType.adv_complete, KQ_MissionConditionType.earn_gear);

    /// <summary>Skips the rest of the animation after the first runs, so that the result appears.</summary>
    private static void SkipAnimation(Player player)
    {
        player.AcceptQuestionsUntil(() => player.Shows("Run 3"));
        player.Picture("sweeping", afterSeconds: 0.2f);
        player.PressEscape();
        player.WaitFor(() => player.CanTap("done"), frames: 10);
        player.Picture("swept", afterSeconds: 0.5f);
    }

    /// <summary>Checks the gold that the result of a sweep shows, and all gold that the player has now.</summary>
    private static void AssertGold(Player player, long ofSweep, long total)
    {
        Assert.Equal($"{ofSweep:N0} gold", player.TextOf("totalGold"));
        Assert.Equal(total, player.Account.a_lGold);
    }

    /// <summary>Closes the result, which shows a single run. The window of the stage is still open behind it.</summary>
    private static void CloseResultOfOneRun(Player player)
    {
        Assert.DoesNotContain(player.Texts, text => text.Contains("Run 2"));
        player.PressEscape();
        player.WaitFor(() => player.CanTap("start"));
    }

    /// <summary>Opens a stage while an event raises its gold. Both the map and the stage must announce it.</summary>
    private static void OpenStageDuringEvent(Player player)
    {
        player.WaitForText("Gold X1.5");
        player.Picture("hot map");
        OpenStage(player, number: 2).WaitForText("Gold X1.5");
        player.Picture("hot stage");
    }

    /// <summary>Lets the game sell all "normal" items that a sweep brings. This is the lowest grade.</summary>
    private static void LetSweepsSellLowestGrade() =>
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)KQ_ItemGradeType.normal;

    /// <summary>Returns the items that <see cref="LetSweepsSellLowestGrade"/> has sold in the last sweep.</summary>
    private static List<KQ_ItemBase> GetSoldItems(Player player)
    {
        var foundItems = player.HeroRecord.m_vStageITEMs.Values.SelectMany(items => items);
        return [.. foundItems.Where(item => item.a_eGrade == KQ_ItemGradeType.normal)];
    }

    /// <summary>Sweeps ten runs of the stage whose window is open, and waits for the result.</summary>
    private static void SweepTenRuns(Player player)
    {
        StartSweepOfTenRuns(player);
        player.WaitFor(() => player.CanTap("done"));
    }

    private static void StartSweepOfTenRuns(Player player) => StartWithSuggestedSaleRule(player, "sweepMany");
}
