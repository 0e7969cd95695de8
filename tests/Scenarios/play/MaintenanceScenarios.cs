using Orvane.Service;

namespace Orvane.Scenarios;

public sealed class MaintenanceScenarios : IDisposable
{
    private const string AfterTheStage = "will restart when this stage ends";

    private readonly Scenario scenario = new(setup: new ServiceSetup { Residents = true });
    private readonly Player player;

    public MaintenanceScenarios() => player = scenario.StartInTown(level: 30);

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void The_restart_comes_after_a_match()
    {
        player.OpenArena().Tap("arenaStart");
        player.ReachTheRing();
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(AfterTheStage);

        player.EndMatch(won: true).Tap("done");
        player.RunTo(KQ_ResMGR.StartScene);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void A_paused_mission_restarts_too_when_the_server_goes_down(bool asleep)
    {
        player.EnterStage(10200).WaitFor(() => player.CanTap("pause"));
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(AfterTheStage);
        if (asleep)
            player.Client.SetPaused(true);
        else
            player.Tap("pause");
        player.Pass(2);

        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.CHAT_CHANNEL);
        player.Pass(2);
        player.Client.SetPaused(false);
        player.RunTo(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void A_countdown_that_is_cut_short_by_a_change_of_scene_runs_in_the_next_one()
    {
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText("Restarting for maintenance");
        KQ_ResMGR.a_inst.LoadScene(KQ_ResMGR.CharacterScene, KQ_ResMGR.LoadingScene);
        player.RunTo(KQ_ResMGR.CharacterScene);
        player.RunTo(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void Who_is_on_the_way_to_a_match_may_fight_it_first()
    {
        player.OpenArena().Tap("arenaStart");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_LoadUI, Player.FramesToAScene);
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.Pass(0.1f);
        Assert.False(player.Shows("Restarting for maintenance"));
        player.ReachTheRing();
        player.WaitForText(AfterTheStage);
    }
}
