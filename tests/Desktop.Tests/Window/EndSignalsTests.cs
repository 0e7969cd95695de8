using System.Diagnostics;

namespace Orvane.Desktop.Tests;

public sealed class EndSignalsTests
{
    // This tests only TERM, because a process that was started in the background ignores other signals.
    [SkipOnWindowsFact("No process there can send another a signal")]
    public void A_termination_signal_closes_the_game_as_if_the_player_had_quit()
    {
        using var game = new TestClient();
        using var signals = new EndSignals(game.Client);

        using var kill = Process.Start("kill", ["-TERM", $"{Environment.ProcessId}"]);
        kill.WaitForExit();

        game.WaitFor(() => game.Client.WantsToQuit);
    }
}
