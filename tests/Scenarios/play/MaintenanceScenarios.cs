using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>
/// Before maintenance, the game restarts after a countdown. Players can finish a running fight first.
/// </summary>
public sealed class MaintenanceScenarios : IDisposable
{
    private const string RestartAfterTheStage = "will restart when this stage ends";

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
        player.WaitForText(RestartAfterTheStage);

        // The player wins, and closes the result. Only then the game restarts.
        player.EndMatch(won: true).Tap("done");
        player.WaitForScene(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void A_paused_game_restarts_when_the_server_goes_down()
    {
        player.EnterStage(StageIds.Adventure).WaitForFight();
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(RestartAfterTheStage);
        player.PauseStage();

        // A paused stage does not end, so the game can't wait for its end any longer.
        ShutDownServer();

        player.WaitForScene(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void A_game_that_slept_while_the_server_went_down_restarts_on_waking_up()
    {
        player.EnterStage(StageIds.Adventure).WaitForFight();
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText(RestartAfterTheStage);
        player.SuspendComputer();
        player.Wait(2);

        // The sleeping game does not notice this.
        ShutDownServer();
        player.Wait(2);
        player.ResumeComputer();

        player.WaitForScene(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void The_maintenance_countdown_continues_after_a_scene_change()
    {
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText("Restarting for maintenance");

        // Change to another screen during the countdown. The game restarts all the same.
        player.GoTo(KQ_ResMGR.CharacterScene, KQ_ResMGR.LoadingScene);

        player.WaitForScene(KQ_ResMGR.StartScene);
    }

    [Fact]
    public void Maintenance_that_is_announced_on_the_way_to_an_arena_match_waits_until_the_match_is_over()
    {
        const string RestartCountdown = "text_key_auto_update_02";

        // The game has found an opponent, and is loading the arena.
        player.OpenArena().Tap("arenaStart");
        player.WaitFor(() => KQ_UIBase.a_vCurrentUI is KQ_LoadUI, Player.FramesToAScene);

        scenario.Service.RoomServer.AnnounceMaintenance();

        // The countdown to the restart does not begin yet. Instead, the match begins.
        player.Wait(0.1f);
        Assert.True(player.IsTextAbsent(RestartCountdown));
        player.WaitForDuel();
        player.WaitForText(RestartAfterTheStage);
    }

    /// <summary>When the server goes down, the chat is the first connection to close.</summary>
    private void ShutDownServer() => scenario.Service.RoomServer.Disconnect(type: GROUP_TYPE.CHAT_CHANNEL);
}
