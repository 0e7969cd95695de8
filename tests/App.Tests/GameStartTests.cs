using System.Diagnostics;
using Orvane.Desktop;
using Orvane.Game;

namespace Orvane.App.Tests;

public sealed class GameStartTests
{
    [VirtualScreenFact]
    public void If_the_start_takes_long_the_player_sees_a_waiting_screen_and_can_close_it()
    {
        using var game = new TestClient();
        ShippedContent.OpenBuiltIn();
        using var window = new GameWindow("start test", (1280, 720));

        // The start never ends in time. After five seconds, the player closes the game.
        var endlessStart = new TaskCompletionSource<string>();
        bool isWaitingScreenVisible = false;
        RunAfter(seconds: 5, () => game.Client.Post(LookAndQuit));
        RunAfter(seconds: 30, () => endlessStart.TrySetResult("too late"));

        string? result = StartupRetry.WaitFor(
            window,
            endlessStart.Task,
            () => endlessStart.Task,
            failure => new Remedy(failure.Message, "")
        );

        Assert.Null(result);
        Assert.True(isWaitingScreenVisible);

        void LookAndQuit()
        {
            isWaitingScreenVisible = Scenes.Find<ServiceErrorScreen>() is { m_vWaiting.Active: true };
            game.Client.RequestQuit();
        }

        static void RunAfter(double seconds, Action action) =>
            Task.Delay(TimeSpan.FromSeconds(seconds)).ContinueWith(_ => action());
    }

    /// <summary>Each environment variable lets the game believe that something is missing on this computer.</summary>
    [VirtualScreenFact]
    public void If_no_window_can_open_the_game_says_what_is_missing()
    {
        Assert.Contains("no display", StartAndReadError("DISPLAY", ":999"));
        Assert.Contains("OpenGL 3.3", StartAndReadError("LIBGL_DRIVERS_PATH", "/proc"));
        Assert.Contains("OpenGL 3.3", StartAndReadError("MESA_GL_VERSION_OVERRIDE", "3.2"));
    }

    [SkipOnWindowsFact("No variable says there where the player is at home")]
    public void The_game_needs_no_home_folder_if_the_player_chooses_a_data_folder()
    {
        string? home = Environment.GetEnvironmentVariable("HOME");
        string? dataHome = Environment.GetEnvironmentVariable("XDG_DATA_HOME");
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
            Environment.SetEnvironmentVariable("XDG_DATA_HOME", dataHome);
        }
    }

    /// <summary>Starts the game, which must fail, and returns what it prints.</summary>
    private static string StartAndReadError(string variable, string value)
    {
        using var data = new TempFolder();
        string options = $"--data {data.Path} --service http://localhost:1/ --scene dev_items --frames 1";
        var start = new ProcessStartInfo("dotnet", [typeof(Options).Assembly.Location, .. options.Split(' ')])
        {
            RedirectStandardError = true,
        };
        start.Environment[variable] = value;

        using var program = Process.Start(start)!;
        string error = program.StandardError.ReadToEnd();
        program.WaitForExit();
        Assert.NotEqual(0, program.ExitCode);
        return error;
    }
}
