namespace Orvane.Scenarios;

public sealed class TownScenarios : IDisposable
{
    private readonly Scenario scenario = new();

    public void Dispose() => scenario.Dispose();

    [Fact]
    public void Look()
    {
        var player = scenario.StartInTown();
        player.Picture("town");
        player.Town.MoveToNPC(KQ_ContentsMoveNPCType.kaya);
        player.WaitForBox("text_key_ui_isyetready");
        player.SettleInTown().Picture("tower");
        player.Tap("channel");
        player.WaitForText("Channel 2");
        player.Picture("channels");
        player.Back();
        player.Ask(() => Time.DeviceNow = new DateTime(2030, 1, 9, 19, 0, 0));
        player.Town.MoveToNPC(KQ_ContentsMoveNPCType.guild);
        player.WaitForBox("text_key_ui_isyetready");
        player.SettleInTown().Picture("night");
    }
}
