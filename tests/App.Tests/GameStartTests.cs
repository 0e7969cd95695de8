using System.Diagnostics;
using Orvane.Desktop;
using Orvane.Game;

namespace Orvane.App.Tests;

public sealed class GameStartTests
{
    [VirtualScreenFact]
    public void A_delayed_start_shows_a_waiting_screen_that_can_be_closed()
    {
        using var game = new TestClient();
        ShippedContent.OpenBuiltIn();
        using var window = new GameWindow("start test", (1280, 720));
        var answer = new TaskCompletionSource<string>();
        bool isTold = false;
        After(5, () => game.Client.Post(() =>
            {
                isTold = Scenes.Find<ServiceErrorScreen>() is { m_vWaiting.Active: true };
                game.Client.RequestQuit();
            }));
        After(30, () => answer.TrySetResult("too late"));

        Assert.Null(
            StartupRetry.WaitFor(window, answer.Task, () => answer.Task, failure => new Remedy(failure.Message, ""))
        );
        Assert.True(isTold);

        static void After(double seconds, Action act) =>
            Task.Delay(TimeSpan.FromSeconds(seconds)).ContinueWith(_ => act());
    }

    [VirtualScreenFact]
    public void The_game_reports_what_is_missing_if_no_window_can_open()
    {
        using var data = new TempFolder();
        foreach (
            var (variable, value, missing) in (IEnumerable<(string, string, string)>)
                [
                    ("DISPLAY", ":999", "no display"),
                    ("LIBGL_DRIVERS_PATH", "/proc", "OpenGL 3.3"),
                    ("MESA_GL_VERSION_OVERRIDE", "3.2", "OpenGL 3.3"),
                ]
        )
        {
            string[] options =
            [
                "--data",
                data.Path,
                "--service",
                "http://localhost:1/",
                "--scene",
                "dev_items",
                "--frames",
                "1",
            ];
            var start = new ProcessStartInfo("dotnet", [typeof(Options).Assembly.Location, .. options])
            {
                RedirectStandardError = true,
            };
            start.Environment[variable] = value;
            using var program = Process.Start(start)!;
            Assert.Contains(missing, program.StandardError.ReadToEnd());
            program.WaitForExit();
            Assert.NotEqual(0, program.ExitCode);
        }
    }

    [UnixFact("No variable says there where the player is at home")]
    public void An_explicit_data_folder_needs_no_writable_home_folder()
    {
        string? home = Environment.GetEnvironmentVariable("HOME"),
            data = Environment.GetEnvironmentVariable("XDG_DATA_HOME");
        try
        {
            // Nobody can create a folder in /proc, whatever their permissions.
            Environment.SetEnvironmentVariable("HOME", "/proc");
            Environment.SetEnvironmentVariable("XDG_DATA_HOME", null);
            Assert.Equal("elsewhere", Options.Read(["--data", "elsewhere"])?.DataRoot);
        }
        finally
        {
            Environment.SetEnvironmentVariable("HOME", home);
            Environment.SetEnvironmentVariable("XDG_DATA_HOME", data);
        }
    }
}
