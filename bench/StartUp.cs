using System.Diagnostics;
using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// The first start of the game, without a window: opening the patch scene, downloading everything, and changing scenes.
/// The game runs with 60 frames a second.
/// </summary>
public sealed class StartUp : Topic
{
    private static readonly TimeSpan FrameTime = TimeSpan.FromSeconds(TestClient.FrameSeconds);

    /// <summary>Starts the game as a new player does, and measures each step until the login.</summary>
    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(Path.Combine(folder.Path, "service"), Repository.BuiltContent);
        using var game = new TestClient();
        game.UseDevice(Path.Combine(folder.Path, "player"), Repository.BuiltContent);
        Device.Current.Settings = new ProgramSettings { ServiceAddress = service.Address };
        Bundle.Open(Path.Combine(Repository.BuiltContent, Assets.BuiltInName));

        game.Client.Post(() => Scenes.Load(KQ_ResMGR.StartScene));
        MeasureWait(game, "first scene to the patch scene", () => Scenes.Current == KQ_ResMGR.PatchScene);
        var patcher = Scenes.Find<KQ_PatchUI>()!;
        MeasureWait(game, "asking the service", () => patcher.a_eSTEP == KQ_PatchUI.STEP.DownloadPatch);
        MeasureWait(game, "downloading and unpacking everything", () =>
            patcher.a_eSTEP != KQ_PatchUI.STEP.DownloadPatch
        );
        MeasureWait(game, "opening the bundles, on to the login scene", () => Scenes.Current == KQ_ResMGR.LoginScene);
        foreach (string scene in (string[])[KQ_ResMGR.LoadingScene, KQ_ResMGR.LoginScene])
        {
            KQ_ResMGR.a_inst.LoadScene(scene);
            MeasureWait(game, $"a switch to {scene}", () => !KQ_ResMGR.a_inst.a_bIsSwitching);
        }

        MeasureReading();
    }

    /// <summary>Reads the files that the game downloads, to show how much of that time the disk needs.</summary>
    private static void MeasureReading()
    {
        var reading = Stopwatch.StartNew();
        var files = Directory.GetFiles(Repository.BuiltContent, "*", SearchOption.AllDirectories);
        long bytes = files.Sum(file => (long)File.ReadAllBytes(file).Length);
        Report(
            $"for comparison: only reading the {files.Length} files, {bytes:N0} bytes",
            $"{reading.Elapsed.TotalMilliseconds, 9:F1} ms"
        );
    }

    /// <summary>
    /// Runs the game until a condition is true, and prints how long that has taken and the longest frame.
    /// </summary>
    internal static void MeasureWait(TestClient game, string what, Func<bool> isDone)
    {
        var total = Stopwatch.StartNew();
        var longestFrame = TimeSpan.Zero;
        int frames = 0;
        while (!isDone())
        {
            if (total.Elapsed.TotalMinutes > 1)
                game.Fail($"No end of {what}");

            long start = Stopwatch.GetTimestamp();
            game.Step();
            frames++;
            var frameTime = Stopwatch.GetElapsedTime(start);
            if (frameTime > longestFrame)
                longestFrame = frameTime;

            if (frameTime < FrameTime)
                Thread.Sleep(FrameTime - frameTime);
        }

        Report(
            what,
            $"{total.Elapsed.TotalMilliseconds, 9:F1} ms {frames, 5} frames, the longest "
                + $"{longestFrame.TotalMilliseconds:F1} ms"
        );
    }
}
