using System.Diagnostics;

namespace Orvane.Desktop.Tests;

public sealed class EndSignalsTests
{
    [Theory]
    [InlineData("TERM")]
    [InlineData("INT")]
    [InlineData("HUP")]
    public void A_session_that_ends_closes_the_client_in_order(string signal)
    {
        using var game = new TestClient();
        using var signals = new EndSignals(game.Client);
        using var kill = Process.Start("kill", [$"-{signal}", $"{Environment.ProcessId}"]);
        kill.WaitForExit();

        Assert.True(SpinWait.SpinUntil(
            () =>
            {
                game.Step();
                return game.Client.WantsToQuit;
            },
            TimeSpan.FromSeconds(10)));
    }
}
