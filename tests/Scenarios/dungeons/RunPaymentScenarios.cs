using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

/// <summary>Tests that a lost reply or a crash neither repeats the payment for a run nor takes it back.</summary>
public sealed class RunPaymentScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    /// <summary>The service charges used potions when the game reports the result of a run.</summary>
    [Fact]
    public void Potions_are_not_charged_again_in_the_next_run_if_the_reply_to_the_result_was_lost()
    {
        // Drink a potion.
        var player = scenario.StartHero(level: 20).EnterStage(StageIds.Adventure);
        player.HeroInStage.SetHP(player.HeroInStage.a_iMaxHP / 2);
        player.WaitAndTap("drink");
        player.WaitFor(() => player.Account.a_iUsePotionCount > 0);

        // The game reports the victory, but the replies to the report and to its automatic retry are lost.
        scenario.Faults.Fail(KQ_API.kq_stage_result, Fault.Lost, times: 2);
        var stage = player.FightAndWin().Stage;

        // So the game reports the victory again when the player leaves. The reply to that is lost too.
        player.LoseReply(scenario.Faults, KQ_API.kq_stage_result, () => player.Tap("lobby"));
        player.WaitFor(() => !stage.Exists() && !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);

        // Now the game loads the account again, and knows how many potions are left.
        long potionsAfterFirstRun = player.AcceptReload().Account.a_iHPPotion;

        // The hero drinks nothing in the second run, so its result must not charge the potion of the first run again.
        player.EnterStage(StageIds.Adventure).FightAndWin().LeaveStage();

        Assert.Equal(potionsAfterFirstRun, player.Account.a_iHPPotion);
        player.AssertSameDataAsService();
    }

    [Fact]
    public void A_crash_during_an_adventure_does_not_refund_its_adventure_points()
    {
        var player = scenario.StartInTown(level: 14);
        long pointsBeforeRun = player.AmountOf(adv_point);
        player.EnterStage(StageIds.Adventure).Wait(1);
        long pointsInRun = player.AmountOf(adv_point);
        Assert.True(pointsInRun < pointsBeforeRun);

        // The game crashes during the run, but the service keeps the points.
        player = scenario.RestartGame(player, afterCrash: true).ReturnToTown();

        Assert.Equal(pointsInRun, player.AmountOf(adv_point));
    }

    [Fact]
    public void A_crash_in_the_tower_does_not_refund_the_key()
    {
        var player = scenario.StartInTown(level: 14);
        long keysBeforeRun = player.AmountOf(kaya_key);
        EnterTower(player);
        Assert.Equal(keysBeforeRun - 1, player.AmountOf(kaya_key));

        // The game crashes during the run, but the service keeps the key.
        player = scenario.RestartGame(player, afterCrash: true).ReturnToTown();

        Assert.Equal(keysBeforeRun - 1, player.AmountOf(kaya_key));
    }

    /// <summary>Each run on a floor of the tower costs a key. Only a victory pays ancient blessings.</summary>
    [Fact]
    public void Playing_a_lost_floor_again_costs_only_one_key_if_the_reply_to_its_start_is_lost()
    {
        var player = scenario.StartInTown(level: 14);
        EnterTower(player);
        long keysAfterFirstStart = player.AmountOf(kaya_key);
        Player.KillHero(player.HeroInStage);
        player.WaitAndTap("giveUp");

        StartFloorAgainWithLostReply(player);

        // The second run has cost only one key, although the game has asked for it several times.
        Assert.Equal(keysAfterFirstStart - 1, player.AmountOf(kaya_key));
        Assert.Equal(0, player.AmountOf(ancient_bless));
    }

    [Fact]
    public void A_victory_is_paid_once_if_the_reply_to_the_next_start_is_lost()
    {
        const int BlessingsOnFirstFloor = 46;
        var player = scenario.StartInTown(level: 14);
        EnterTower(player);
        long keysAfterFirstStart = player.AmountOf(kaya_key);
        player.FightAndWin();

        StartFloorAgainWithLostReply(player);

        // The second run has cost only one key, although the game has asked for it several times. It is not won yet, so
        // only the first victory has been paid.
        Assert.Equal(keysAfterFirstStart - 1, player.AmountOf(kaya_key));
        Assert.Equal(BlessingsOnFirstFloor, player.AmountOf(ancient_bless));
    }

    private static void EnterTower(Player player)
    {
        player.OpenTower().CloseHelp("kaya.html");
        player.EnterStageBy(StageIds.TowerFloor, () => player.Press(Key.Enter)).Wait(1);
    }

    private void StartFloorAgainWithLostReply(Player player)
    {
        // The service charges a key, but neither its reply nor that to the automatic retry arrives.
        scenario.Faults.Fail(KQ_API.kq_pve_stage_start, Fault.Lost, times: 2);
        player.WaitAndTap("againFloor");
        player.AnswerMessageBox("text_key_error_connect", "text_key_ui_ignore");

        // On the second try, the game notices that it has missed something, and loads the account again.
        player.WaitAndTap("againFloor");
        player.AnswerMessageBox("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);

        player.EnterStageBy(StageIds.TowerFloor, () => player.WaitAndTap("againFloor"));
    }
}
