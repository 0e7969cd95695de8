namespace Orvane.Scenarios;

public sealed class TownScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private readonly Player player;

    public TownScenarios() => player = scenario.Start().SignIn().CreateHero("burster");

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void A_move_to_another_channel_loads_the_town_anew_and_arrives_there()
    {
        var left = player.EnterBareTown().Town;
        var room = KQ_ResMGR.a_inst.a_vNetworkCtrl.GetHost(GROUP_TYPE.GAME_ROOM)!;

        room.SendCS_CHANGEGROUP_REQ(5, 0, 0);

        player.WaitFor(() => !left.Exists(), frames: 3000);
        player.RunTo("ui_castle_town01").Town.InitGameSession();
        player.WaitFor(() => player.Town.a_bLobbyfirstStarted);
        Assert.Equal(5, room.a_iGroupID);
    }

    [Fact]
    public void The_review_is_asked_for_in_town_once_it_is_due()
    {
        KQ_ResMGR.a_inst.a_iFeedbackStageClear3_7 = 1;
        player.Pass(1);
        Assert.True(player.CanTap("start"));

        player.EnterBareTown().WaitForBox("text_key_ui_feedback_msg");
    }
}
