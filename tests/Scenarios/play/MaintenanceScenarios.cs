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
    public void A_maintenance_restart_waits_until_the_arena_match_is_over()
    {
        player.OpenArena().Tap("arenaStart");
        player.WaitForDuel();
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(AfterTheStage);

        player.EndMatch(won: true).Tap("done");
        player.RunTo(KQ_ResMGR.StartScene);
    }

    [Theory]
    [InlineData(false)]
    [InlineData(true)]
    public void The_game_restarts_from_a_paused_stage_if_the_server_goes_down(bool asleep)
    {
        player.EnterStage(StageIds.Adventure).WaitFor(() => player.CanTap("pause"));
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(AfterTheStage);
        if (asleep)
            player.Client.SetPaused(true);
        else
            player.Tap("pause");
        player.Wait(2);

        scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.CHAT_CHANNEL);
        player.Wait(2);
        player.Client.SetPaused(false);
        player.RunTo(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void The_maintenance_countdown_continues_after_a_scene_change()
    {
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText("Restarting for maintenance");
        KQ_ResMGR.a_inst.LoadScene(KQ_ResMGR.CharacterScene, KQ_ResMGR.LoadingScene);
        player.RunTo(KQ_ResMGR.CharacterScene);
        player.RunTo(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void A_player_on_the_way_to_an_arena_match_can_finish_it_before_maintenance()
    {
        player.OpenArena().Tap("arenaStart");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_LoadUI, Player.FramesToAScene);
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.Wait(0.1f);
        Assert.True(player.Hides("text_key_auto_update_02"));
        player.WaitForDuel();
        player.WaitForText(AfterTheStage);
    }
}
