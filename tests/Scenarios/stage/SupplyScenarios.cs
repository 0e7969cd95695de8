namespace Orvane.Scenarios;

public sealed class SupplyScenarios
{
    [Fact]
    public void A_supply_stays_chosen_on_the_way_to_the_next_stage()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown(level: 8).GoTo(KQ_Constant.m_strSceneStage);
        player.WaitFor(() => player.CanTap("chapters") && player.Seek("popup_wait") == null, Player.FramesToAScene);
        player.WaitAndTap("stage2");
        player.WaitFor(() => player.CanTap("repeat"));
        player.Pass(0.3f);
        player.Tap("attack/slot");
        player.Tap("goldBoost/slot");
        player.Tap("nextStage");
        player.WaitFor(() => player.TextOf("prepare/number") == "1-3");
        Assert.Equal((true, true), (player.Seek("goldBoost/chosen") != null, player.Seek("attack/chosen") != null));
    }
}
