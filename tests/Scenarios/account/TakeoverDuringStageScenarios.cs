namespace Orvane.Scenarios;

public sealed class TakeoverDuringStageScenarios
{
    [Fact]
    public void Leaving_a_stage_takes_the_account_back_from_another_device()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown("Ada", 30);
        player.EnterStage(StageIds.Adventure).WaitAndTap("pause");
        player.WaitFor(() => player.CanTap("resume"));

        // Meanwhile, the player signs in elsewhere. The game notices it when it calls the service.
        player.Account.a_bDBSync = false;
        scenario.InService(service => service.Db.Execute($"UPDATE account SET device = 'elsewhere'"));

        // Give up the stage, and agree to continue on this device.
        var stage = player.Stage;
        player.Tap("exit");
        player.WaitAndTap("confirm");
        player.TapButton("text_key_ui_continue");

        player.WaitFor(() => !stage.Exists(), 1500);
    }
}
