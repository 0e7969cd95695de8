using System.Diagnostics;

namespace Orvane.Desktop.Tests;

public sealed class EndSignalsTests
{
    /// <summary>The system sends a termination signal to all programs when the computer shuts down.</summary>
    [SkipOnWindowsFact("No process there can send another a signal")]
    public void A_termination_signal_closes_the_game_as_if_the_player_had_quit()
    {
        using var game = new TestClient();
        using var signals = new EndSignals(game.Client);

        // Send the signal to this process. Tests that run in the background would ignore others, such as Ctrl+C.
        using var kill = Process.Start("kill", ["-TERM", $"{Environment.ProcessId}"]);
        kill.WaitForExit();

        game.WaitFor(() => game.Client.WantsToQuit);
    }
}
