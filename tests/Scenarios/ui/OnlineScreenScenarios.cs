namespace Orvane.Scenarios;

public sealed class OnlineScreenScenarios : IDisposable
{
    private readonly Scenario scenario = new();
    private readonly Player player;

    public OnlineScreenScenarios()
    {
        player = scenario.StartGame().SignIn().CreateHero("burster");
        player.AddLayouts(
            (
                "scenes/shared",
                """
                <scene base="menu">
                  <SharedMenuScreen m_vBMInfoCtrl="#ticker" />
                  <change of="#root"><use id="ticker" template="Prefabs/UI/Common/ui_announce" /></change>
                </scene>
                """
            )
        );
        player.GoTo("shared");
        KQ_UIBase.a_vCurrentUI!.InitGameSession();
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && player.CanTap("back"));
    }

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void When_the_connection_to_the_room_is_lost_a_retry_button_restores_it()
    {
        scenario.Service.Stop();
        player.WaitForText("Can't connect to the server.", frames: 1200);

        // When the service runs again, the button connects the game to the room.
        scenario.Service.Start();
        player.WaitAndTap("Retry");
        player.WaitFor(() => player.IsConnectedTo(GROUP_TYPE.GAME_ROOM) && player.CanTap("back"));
    }

    [Fact]
    public void The_ticker_shows_notices_of_the_server_and_maintenance_also_restarts_the_game()
    {
        // An ordinary notice is only shown.
        scenario.Service.RoomServer.Advertise("Double gold");
        player.WaitForText("Double gold");

        // The notice of maintenance also disconnects the player, and leads to the start screen.
        scenario.Service.RoomServer.AnnounceMaintenance();
        player.WaitForText("Restarting for maintenance");
        player.WaitForScene("ui_scene_start");
        Assert.False(player.IsConnectedTo(GROUP_TYPE.GAME_ROOM));
    }
}

public sealed class SharedMenuScreen : KQ_UIBase
{
    public override bool a_bUseNET => true;
}
