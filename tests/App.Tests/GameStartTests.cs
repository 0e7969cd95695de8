using System.Diagnostics;
using Orvane.Desktop;
using Orvane.Game;

namespace Orvane.App.Tests;

public sealed class GameStartTests
{
    [VirtualScreenFact]
    public void If_the_start_takes_long_the_player_sees_a_waiting_screen_and_can_quit()
    {
        using var game = new TestClient();
        ShippedContent.OpenBuiltIn();
        using var window = new GameWindow("start test", (1280, 720));
        bool isWaitingScreenVisible = false;

        // The waiting screen appears if the start takes more than two seconds. This one takes 30, and the player quits
        // after five.
        var slowStart = Task.Delay(TimeSpan.FromSeconds(30)).ContinueWith(_ => "started");
        Task.Delay(TimeSpan.FromSeconds(5)).ContinueWith(_ => game.Client.Post(LookAndQuit));
        string? result = WaitForStart(window, slowStart);

        Assert.True(isWaitingScreenVisible);
        // There is no result, because the player did not wait for it.
        Assert.Null(result);

        void LookAndQuit()
        {
            isWaitingScreenVisible = Scenes.Find<ServiceErrorScreen>() is { m_vWaiting.Active: true };
            game.Client.RequestQuit();
        }
    }

    /// <summary>Each environment variable makes the game believe that something is missing on this computer.</summary>
    [VirtualScreenFact]
    public void If_no_window_can_open_the_game_says_what_is_missing()
    {
        // There is no display with this number.
        Assert.Contains("no display", StartAndReadError("DISPLAY", ":999"));

        // This folder contains no graphics drivers.
        Assert.Contains("OpenGL 3.3", StartAndReadError("LIBGL_DRIVERS_PATH", "/proc"));

        // The graphics driver only has an older version of OpenGL.
        Assert.Contains("OpenGL 3.3", StartAndReadError("MESA_GL_VERSION_OVERRIDE", "3.2"));
    }

    [SkipOnWindowsFact("On Windows, no environment variable decides where the home folder is")]
    public void The_game_needs_no_home_folder_if_the_player_chooses_a_data_folder()
    {
        string? home = Environment.GetEnvironmentVariable("HOME");
        string? dataHome = Environment.GetEnvironmentVariable("XDG_DATA_HOME");
        try
        {
            // Nobody can create a folder in /proc. So this fails if the game creates its usual data folder.
            Environment.SetEnvironmentVariable("HOME", "/proc");
            // Without this variable, the usual data folder is inside the home folder.
            Environment.SetEnvironmentVariable("XDG_DATA_HOME", null);

            Assert.Equal("elsewhere", Options.Read(["--data", "elsewhere"])?.DataRoot);
        }
        finally
        {
            Environment.SetEnvironmentVariable("HOME", home);
            Environment.SetEnvironmentVariable("XDG_DATA_HOME", dataHome);
        }
    }

    private static string? WaitForStart(GameWindow window, Task<string> start) =>
        StartupRetry.WaitFor(
            window,
            start,
            // These two would only run if the start failed.
            startAgain: () => start,
            explain: failure => new Remedy(failure.Message, "")
        );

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
