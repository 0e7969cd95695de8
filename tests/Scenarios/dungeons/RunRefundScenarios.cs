using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>
/// Tests that players get the price of a run back, such as a tower key, if the reply to its start was lost, as soon as
/// the account is in sync again.
/// </summary>
public sealed class RunRefundScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_last_tower_key_can_be_used_again_after_a_start_with_a_lost_reply()
    {
        var player = scenario.StartInTown(level: 14, prepare: (hero, _) => hero.SetAmount(kaya_key, 1));
        player.OpenTower().CloseHelp("kaya.html");

        StartWithLostReply(player, () => player.Press(Key.Enter));

        EnterTowerWithLastKey(player);
    }

    [Fact]
    public void The_last_tower_key_can_still_be_used_if_the_game_restarts_after_the_lost_reply()
    {
        var player = scenario.StartInTown(level: 14, prepare: (hero, _) => hero.SetAmount(kaya_key, 1));
        player.OpenTower().CloseHelp("kaya.html");

        StartWithLostReply(player, () => player.Press(Key.Enter));

        // After a restart, the game knows only what the service has stored.
        player = scenario.RestartGame(player).ReturnToTown();

        EnterTowerWithLastKey(player);
    }

    /// <summary>
    /// A run in the daily dungeon costs a key, or 20 odin if the player has no key. The player has one key here, so the
    /// game must not charge any odin, even if there is enough.
    /// </summary>
    [Theory]
    [InlineData(1)]
    [InlineData(20)]
    public void The_daily_dungeon_key_can_be_used_again_after_a_start_with_a_lost_reply(int ownedOdin)
    {
        var player = scenario.StartInTown(level: 9, prepare: (hero, _) => hero.SetAmount(odin, ownedOdin));
        player.OpenDailyDungeon().CloseHelp("daily.html");
        var element = player.ElementOfToday;
        player.ChooseDailyDungeon(element, rate: 1);

        StartWithLostReply(player, () => player.WaitAndTap("dailyStart"));

        // The player has got the key back. It pays for the next attempt, which costs no odin.
        player.OpenDailyDungeon().ChooseDailyDungeon(element, rate: 1);

        player.EnterStageBy(Player.DailyDungeonOf(element), () => player.WaitAndTap("dailyStart"));
        Assert.Equal(ownedOdin, player.AmountOf(odin));
    }

    [Fact]
    public void The_last_Odin_can_be_used_again_after_a_daily_dungeon_start_with_a_lost_reply()
    {
        const int Price = 20;
        var player = scenario.StartInTown(level: 9, prepare: (hero, _) => hero.SetAmount(odin, Price));
        player.OpenDailyDungeon().CloseHelp("daily.html");

        // A key pays only for the element of today. All others cost odin.
        var otherElement = (KQ_ElementType)(((int)player.ElementOfToday + 1) % (int)KQ_ElementType.Count);
        player.ChooseDailyDungeon(otherElement, rate: 1);

        StartWithLostReply(player, StartForOdin);

        // The player has got the odin back, and it pays for the next attempt.
        player.OpenDailyDungeon().ChooseDailyDungeon(otherElement, rate: 1);

        player.EnterStageBy(Player.DailyDungeonOf(otherElement), StartForOdin);
        Assert.Equal(0, player.AmountOf(odin));

        void StartForOdin()
        {
            player.WaitAndTap("dailyStart");
            player.ConfirmMessageBox($"Enter for {Price} Odin?");
        }
    }

    [Fact]
    public void A_tower_key_is_refunded_after_a_lost_reply_even_if_another_stage_is_played()
    {
        var player = scenario.StartInTown(level: 14).OpenTower().CloseHelp("kaya.html");
        long oldKeys = player.AmountOf(kaya_key);

        StartWithLostReply(player, () => player.Press(Key.Enter));
        Assert.Equal(oldKeys, player.AmountOf(kaya_key));

        // Play an adventure instead of the tower. The key must not be charged after all.
        player.EnterStage(StageIds.Adventure).FightAndWin().LeaveStage();

        Assert.Equal(oldKeys, player.AmountOf(kaya_key));
        player.AssertSameDataAsService();
    }

    private static void EnterTowerWithLastKey(Player player)
    {
        player.OpenTower();
        Assert.Equal(1, player.AmountOf(kaya_key));
        player.EnterStageBy(StageIds.TowerFloor, () => player.Press(Key.Enter));
        Assert.Equal(0, player.AmountOf(kaya_key));
    }

    /// <summary>
    /// Starts a run, whose price the service charges, although its reply is lost. The player tries again, the game
    /// notices that it has missed something, and loads the account.
    /// </summary>
    private void StartWithLostReply(Player player, Action start)
    {
        scenario.Faults.Fail(KQ_API.kq_pve_stage_start, Fault.Lost, times: 2);
        start();
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");
        player.Wait(0.5f);
        start();
        player.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.ArriveInTown();
    }
}
