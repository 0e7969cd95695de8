namespace Orvane.Scenarios;

public sealed class TakenBackScenarios
{
    [Fact]
    public void Whoever_learns_as_he_leaves_a_pause_that_another_device_has_his_account_takes_it_back_and_gets_out()
    {
        using var scenario = new Scenario();
        var player = scenario.StartInTown("Ada", 30);
        player.EnterStage(10200).WaitAndTap("pause");
        player.WaitFor(() => player.CanTap("resume"));
        player.Account.a_bDBSync = false;
        scenario.InService(service => service.Db.Execute($"UPDATE account SET device = 'elsewhere'"));

        var stage = player.Stage;
        player.Tap("exit");
        player.WaitAndTap("confirm");
        player.TapButton("text_key_ui_continue");
        player.WaitFor(() => !stage.Exists(), 1500);
    }
}
