using Orvane.Service;
using static Orvane.Game.KQ_ResourceType;

namespace Orvane.Scenarios;

public sealed class RunPaymentScenarios : SharedStage
{
    private const int Adventure = 10200,
        Tower = StageIds.TowerFloor;

    [Fact]
    public void Potions_used_in_a_run_with_a_lost_reply_are_not_charged_again_in_the_next_run()
    {
        var player = Scenario.StartHero(level: 20).EnterStage(Adventure);
        player.Stage.a_vMainChar!.SetHP(player.Stage.a_vMainChar.a_iMaxHP / 2);
        player.WaitAndTap("drink");
        player.WaitFor(() => player.Account.a_iUsePotionCount > 0);

        // The reply to the victory report is lost too, and the game sends the report again when the player leaves.
        Scenario.Faults.Fail(KQ_API.kq_stage_result, Fault.Lost, 2);
        var stage = player.Win().Stage;
        player.LoseAnswer(Scenario.Faults, KQ_API.kq_stage_result, () => player.Tap("lobby"));
        player.WaitFor(() => !stage.Exists() && !KQ_ResMGR.a_inst.a_bIsSwitching, Player.FramesToAScene);
        long held = player.LoadAgain().Account.a_iHPPotion;

        player.EnterStage(Adventure).Win().LeaveStage();
        Assert.Equal(held, player.Account.a_iHPPotion);
        player.AssertInSync();
    }

    [Theory]
    [InlineData(Adventure, adv_point)]
    [InlineData(Tower, kaya_key)]
    public void A_crash_during_a_run_does_not_refund_its_price(int stage, KQ_ResourceType price)
    {
        var player = Scenario.StartInTown(level: 14);
        long had = player.Account.GetResources(price);
        if (stage == Tower)
        {
            player.OpenContent("kaya", "tower_of_kaya_prepare_popup").CloseHelp("kaya.html");
            player.Enters(Tower, () => player.Press(Key.Enter));
        }
        else
        {
            player.EnterStage(stage);
        }
        player.Wait(1);
        long left = player.Account.GetResources(price);
        player = Scenario.Restart(player, afterCrash: true).ReturnToTown();
        Assert.True(left < had);
        Assert.Equal(left, player.Account.GetResources(price));
    }

    [Theory]
    [InlineData(false, 0)]
    [InlineData(true, 46)]
    public void Playing_a_floor_again_after_a_lost_reply_costs_one_key_and_rewards_only_victories(bool wins, int paid)
    {
        var player = Scenario
            .StartInTown(level: 14)
            .OpenContent("kaya", "tower_of_kaya_prepare_popup")
            .CloseHelp("kaya.html");
        player.Enters(Tower, () => player.Press(Key.Enter)).Wait(1);
        if (wins)
        {
            player.Win();
        }
        else
        {
            player.Stage.a_vMainChar!.SetHP(0);
            player.Stage.a_vMainChar.Start(player.Stage.a_vMainChar.OnDIE());
            player.WaitAndTap("giveUp");
        }

        Scenario.Faults.Fail(KQ_API.kq_pve_stage_start, Fault.Lost, 2);
        player.WaitAndTap("againFloor");
        player.Answer("text_key_error_connect", "text_key_ui_ignore");
        player.WaitAndTap("againFloor");
        player.Answer("text_key_error_dbsync", "text_key_ui_continue");
        player.WaitFor(player.Account.IsSyncAPI);
        player.Enters(Tower, () => player.WaitAndTap("againFloor"));

        Assert.Equal((1, paid), (player.Account.GetResources(kaya_key), player.Account.GetResources(ancient_bless)));
    }
}
