using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that players get the price of a run back if the reply to its start was lost, as soon as the account is in sync
/// again.
/// </summary>
public sealed class RunRefundScenarios : SharedStage
{
    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_last_tower_key_is_usable_again_after_a_start_with_a_lost_reply(bool restarts)
    {
        var player = Scenario.StartInTown(level: 14, prepare: (_, ledger) => ledger.Charge(kaya_key, 2));
        player.OpenContent("kaya", "tower_of_kaya_prepare_popup").CloseHelp("kaya.html");
        LoseTheStart(player, () => player.Press(Key.Enter));
        if (restarts)
        {
            player = Scenario.Restart(player);
            player.AcceptQuestionsUntil(() => Scenes.Current == KQ_Constant.m_strSceneTown);
            player.SettleInTown();
        }

        player.OpenContent("kaya", "tower_of_kaya_prepare_popup");
        Assert.Equal(1, player.Account.GetResources(kaya_key));
        player.Enters(StageIds.TowerFloor, () => player.Press(Key.Enter));
        Assert.Equal(0, player.Account.GetResources(kaya_key));
    }

    [Theory]
    [InlineData(1)]
    [InlineData(20)]
    public void The_daily_dungeon_key_is_usable_again_after_a_start_with_a_lost_reply(int odinHeld)
    {
        var player = Scenario.StartInTown(level: 9, prepare: (_, ledger) =>
            ledger.Charge(odin, (int)ledger.AmountOf(odin) - odinHeld)
        );
        player.OpenContent("daily", "day_dungeon_prepare_popup").CloseHelp("daily.html");
        var today = KQ_DayDungeonCtrl.GetElementType(player.Account.GetCharacterDB()!.GetTodayReward());
        ChooseDaily(player, today);
        LoseTheStart(player, () => player.WaitAndTap("dailyStart"));

        player.OpenContent("daily", "day_dungeon_prepare_popup");
        ChooseDaily(player, today);
        player.Enters(StageIds.DailyDungeon + 100 * (int)today, () => player.WaitAndTap("dailyStart"));
    }

    [Fact]
    public void The_last_Odin_is_usable_again_after_a_daily_dungeon_start_with_a_lost_reply()
    {
        var player = Scenario.StartInTown(level: 9, prepare: (_, ledger) =>
            ledger.Charge(odin, (int)ledger.AmountOf(odin) - 20)
        );
        player.OpenContent("daily", "day_dungeon_prepare_popup").CloseHelp("daily.html");
        var today = KQ_DayDungeonCtrl.GetElementType(player.Account.GetCharacterDB()!.GetTodayReward());
        var other = (KQ_ElementType)(((int)today + 1) % (int)KQ_ElementType.Count);
        ChooseDaily(player, other);
        LoseTheStart(player, () =>
        {
            player.WaitAndTap("dailyStart");
            player.Agree("Enter for 20 Odin?");
        });

        player.OpenContent("daily", "day_dungeon_prepare_popup");
        ChooseDaily(player, other);
        player.Enters(StageIds.DailyDungeon + 100 * (int)other, () =>
        {
            player.WaitAndTap("dailyStart");
            player.Agree("Enter for 20 Odin?");
        });
        Assert.Equal(0, player.Account.a_lOdin);
    }

    [Fact]
    public void A_tower_key_is_refunded_after_a_lost_reply_even_if_another_stage_is_played()
    {
        var player = Scenario
            .StartInTown(level: 14)
            .OpenContent("kaya", "tower_of_kaya_prepare_popup")
            .CloseHelp("kaya.html");
        long had = player.Account.GetResources(kaya_key);
        LoseTheStart(player, () => player.Press(Key.Enter));
        Assert.Equal(had, player.Account.GetResources(kaya_key));
        player.EnterStage(StageIds.Adventure).Win().LeaveStage();
        Assert.Equal(had, player.Account.GetResources(kaya_key));
        player.AssertInSync();
    }

    private static void ChooseDaily(Player player, KQ_ElementType element)
    {
        player.WaitAndTap("dailyElements");
        player.WaitAndTap(element.ToString().ToLowerInvariant());
        player.WaitAndTap("dailyRate");
        player.WaitAndTap("rate1");
    }

    private void LoseTheStart(Player player, Action start)
    {
        Scenario.Faults.Fail(KQ_API.kq_pve_stage_start, Fault.Lost, 2);
        start();
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.Wait(0.5f);
        start();
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.SettleInTown();
    }
}
