namespace Orvane.Scenarios;

public sealed class TakeoverDuringStageScenarios
{
    /// <summary>Only one device at a time can use an account.</summary>
    [Fact]
    public void Leaving_a_stage_takes_the_account_back_from_another_device()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown("Ada", level: 30);
        player.EnterStage(StageIds.Adventure).PauseStage();
        var stage = player.Stage;

        // Meanwhile, another device takes the account over. This game has missed a reply, so it must load the account
        // again before its next change. Then it notices the other device.
        scenario.InService(service => service.Db.Execute($"UPDATE account SET device = 'elsewhere'"));
        player.Account.a_bDBSync = false;

        // Give up the stage, and agree to continue on this device.
        player.Tap("exit");
        player.WaitAndTap("confirm");
        player.TapButton("text_key_ui_continue");

        // The account belongs to this device again, so the game can save the run and leave the stage.
        player.WaitFor(() => !stage.Exists(), frames: 1500);
    }
}
