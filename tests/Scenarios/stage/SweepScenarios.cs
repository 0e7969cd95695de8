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
    public void A_sweep_of_ten_runs_pays_exactly_ten_perfect_runs(Fault fault)
    {
        const int GoldBoosts = 4;
        var player = StartOnMap(level: 8, (hero, ledger) =>
        {
            // With these, the hero has eleven tickets: ten for the sweep, and one for another run.
            ledger.Pay(SweepTicket, 7);
            hero.SetAmount(gold_boost, GoldBoosts);
        });
        var stage = GetRow(player, Stage);
        var hero = player.HeroRecord;
        long oldGold = player.Account.a_lGold;
        long oldExperience = hero.a_lEXP;
        int oldItemCount = hero.a_vITEMs.Count;
        var getMissionProgress = player.Count(KQ_MissionConditionType.adv_complete, KQ_MissionConditionType.earn_gear);

        // A perfect run pays twice the plain gold of the stage. A gold boost adds half of the plain gold, which is a
        // quarter of what a perfect run pays. Each of the first four runs uses a boost.
        long goldOfPerfectRun = stage.a_lGoldinfo;
        long goldOfSweep = 10 * goldOfPerfectRun + GoldBoosts * goldOfPerfectRun / 4;

        // In one of the two cases, the first two replies to the sweep get lost.
        scenario.Faults.Fail(KQ_API.kq_stage_result, fault, times: 2);
        OpenStage(player, number: 2).Tap("goldBoost/slot");
        StartAutomatically(player, "sweepMany");
        player.AcceptQuestionsUntil(() => player.Shows("Run 3"));
        player.Picture("sweeping", afterSeconds: 0.2f);

        // Escape skips the rest of the animation.
        player.Back();
        player.WaitFor(() => player.CanTap("done"), frames: 10);
        player.Picture("swept", afterSeconds: 0.5f);
        Assert.True(player.Shows("Level up!"));
        Assert.Equal($"{goldOfSweep:N0} gold", player.TextOf("totalGold"));
        Assert.Equal(oldGold + goldOfSweep, player.Account.a_lGold);
        Assert.Equal(oldExperience + 10 * stage.a_lEXPinfo, hero.a_lEXP);
        Assert.Equal(oldItemCount + 10 * ItemsOfARun, hero.a_vITEMs.Count);
        Assert.Equal([10, 10 * ItemsOfARun], getMissionProgress());

        // Sweep one more run with the last ticket. No gold boost is left for it.
        player.Tap("againOne");
        player.WaitFor(() => player.CanTap("done") && player.Account.a_iBoostSUPPRESSIONPoint == 0);
        Assert.Equal($"{stage.a_lGoldinfo:N0} gold", player.TextOf("totalGold"));
        Assert.DoesNotContain(player.Texts, text => text.Contains("Run 2"));

        player.Back();
        player.WaitFor(() => player.CanTap("start"));
        player.AssertInSync();
    }

    [Fact]
    public void A_sweep_paid_with_the_last_tickets_still_works_after_a_lost_reply()
    {
        // With these, the hero has exactly the ten tickets of a sweep.
        var player = StartAtStage(number: 2, level: 8, (_, ledger) => ledger.Pay(SweepTicket, 6));
        int tickets = player.Account.a_iBoostSUPPRESSIONPoint;
        long points = player.Account.a_lAdventurePoint;

        // The service has taken the tickets, but the game gets no reply, not even when it repeats the request by
        // itself. The player ignores the error message.
        scenario.Faults.Fail(KQ_API.kq_stage_start, Fault.Lost, times: 2);
        StartAutomatically(player, "sweepMany");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");

        // At the next attempt, the game first loads the account again. The tickets are back, because the service
        // returns the price of a run that the player has never seen.
        StartAutomatically(player, "sweepMany");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        Assert.Equal(tickets, player.Account.a_iBoostSUPPRESSIONPoint);
        Assert.Equal(points, player.Account.a_lAdventurePoint);

        StartAutomatically(player, "sweepMany");
        player.WaitFor(() => player.CanTap("done"));
        long price = tickets * GetRow(player, Stage).a_lUseAdventurePoint;
        Assert.Equal(0, player.Account.a_iBoostSUPPRESSIONPoint);
        Assert.Equal(points - price, player.Account.a_lAdventurePoint);
    }

    [Fact]
    public void A_sweep_during_a_bonus_event_pays_extra_gold_and_sells_items_automatically()
    {
        // Begin shortly before noon, when the event starts.
        using var timedScenario = new Scenario(
            setup: new() { Timetable = true, Date = new DateTime(2030, 1, 8, 11, 50, 0) }
        );

        // The hero gets enough tickets for a sweep, which brings the rewards of ten runs at once.
        var player = timedScenario.StartInTown(level: 8, prepare: (_, ledger) => ledger.Pay(SweepTicket, 7)).GoTo(Map);
        WaitForMap(player);
        var hero = player.HeroRecord;
        long oldGold = player.Account.a_lGold;
        int oldItemCount = hero.a_vITEMs.Count;

        // The game shall sell found items of the lowest grade.
        KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode = (int)KQ_ItemGradeType.normal;

        // At noon, the event begins.
        timedScenario.AdvanceTo(hour: 12, minute: 1);
        player.WaitForText("Gold X1.5");
        player.Picture("hot map");
        OpenStage(player, number: 2).WaitForText("Gold X1.5");
        player.Picture("hot stage");
        StartAutomatically(player, "sweepMany");
        player.WaitFor(() => player.CanTap("done"));
        player.Picture("sold");

        var drops = hero.m_vStageITEMs.Values.SelectMany(items => items).ToList();
        var soldItems = drops.FindAll(item => item.a_eGrade == KQ_ItemGradeType.normal);
        long goldForItems = soldItems.Sum(item => item.SalePrice);
        Assert.NotEmpty(soldItems);
        Assert.Contains($"{goldForItems:N0}", player.TextOf("sweep/sold"));
        Assert.Equal(oldItemCount + drops.Count - soldItems.Count, hero.a_vITEMs.Count);

        // A perfect run pays twice the plain gold of the stage. The event adds half of the plain gold, which is a
        // quarter of what a perfect run pays.
        long goldOfPerfectRun = GetRow(player, Stage).a_lGoldinfo;
        long goldOfSweep = 10 * (goldOfPerfectRun + goldOfPerfectRun / 4);
        Assert.Equal(oldGold + goldOfSweep + goldForItems, player.Account.a_lGold);

        // Ten runs complete the mission of this stage.
        player.Tap("done");
        player.Picture("explored");
        Assert.True(player.Missions.GetMission(KQ_MissionType.advloop, 0, Stage)!.a_bComplete);
        player.AssertInSync();
    }

    [Fact]
    public void A_sweep_says_how_many_free_bag_slots_it_needs()
    {
        var player = StartOnMap(level: 8, (hero, ledger) =>
        {
            // The hero has enough tickets for a sweep of ten runs.
            ledger.Pay(SweepTicket, 7);

            // One slot is missing for the items of ten runs.
            FillBag(hero, ledger, freeSlots: 10 * ItemsOfARun - 1);
        });
        OpenStage(player, number: 2);

        StartAutomatically(player, "sweepMany");

        player.WaitForText($"You need {10 * ItemsOfARun} free bag slots.");
        player.Picture("no room to sweep");
    }

    [Fact]
    public void Missing_sweep_tickets_lead_to_the_shop()
    {
        var player = StartAtStage(number: 2, level: 8, (_, ledger) => ledger.Pay(SweepTicket, 7));

        // The player has used up the tickets.
        player.Account.a_iBoostSUPPRESSIONPoint = 0;

        player.WaitAndTap("sweepMany");
        player.Answer("text_key_not_enough_suppressboost", "text_key_ui_ok");

        player.RunTo("ui_scene_shop").SettleInShop();
        Assert.True(player.Shows("Sweep Tickets"));
    }
}
