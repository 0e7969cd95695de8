using System.Diagnostics;
using Orvane.Game;
using Orvane.Service;
using Orvane.Testing;

namespace Orvane.Bench;

/// <summary>
/// A first day without a window, at 60 frames a second: the way to the patch scene, the download, and scene switches.
/// </summary>
public sealed class StartUp : Topic
{
    private static readonly TimeSpan FrameTime = TimeSpan.FromSeconds(TestClient.FrameSeconds);

    public override void Run()
    {
        using var folder = new TempFolder();
        using var service = new LocalService(Path.Combine(folder.Path, "service"), Repository.BuiltContent);
        using var game = new TestClient();
        game.UseDevice(Path.Combine(folder.Path, "player"), Repository.BuiltContent);
        Device.Current.Settings = new ProgramSettings { ServiceAddress = service.Address };
        Bundle.Open(Path.Combine(Repository.BuiltContent, Assets.BuiltInName));

        game.Client.Post(() => Scenes.Load(KQ_ResMGR.StartScene));
        Watch(game, "first scene to the patch scene", () => Scenes.Current == KQ_ResMGR.PatchScene);
        var patcher = Scenes.Find<KQ_PatchUI>()!;
        Watch(game, "asking the service", () => patcher.a_eSTEP == KQ_PatchUI.STEP.DownloadPatch);
        Watch(game, "downloading and unpacking everything", () => patcher.a_eSTEP > KQ_PatchUI.STEP.DownloadPatch);
        Watch(game, "opening the bundles, on to the login scene", () => Scenes.Current == KQ_ResMGR.LoginScene);
        foreach (string scene in (string[])[KQ_ResMGR.LoadingScene, KQ_ResMGR.LoginScene])
        {
            KQ_ResMGR.a_inst.LoadScene(scene);
            Watch(game, $"a switch to {scene}", () => !KQ_ResMGR.a_inst.a_bIsSwitching);
        }

        var reading = Stopwatch.StartNew();
        var files = Directory.GetFiles(Repository.BuiltContent, "*", SearchOption.AllDirectories);
        long bytes = files.Sum(file => (long)File.ReadAllBytes(file).Length);
        Report(
            $"beside it: only reading the {files.Length} files, {bytes:N0} bytes",
            $"{reading.Elapsed.TotalMilliseconds, 9:F1} ms"
        );
    }

    internal static void Watch(TestClient game, string what, Func<bool> done)
    {
        var whole = Stopwatch.StartNew();
        var longest = TimeSpan.Zero;
        int frames = 0;
        for (; !done(); frames++)
        {
            if (whole.Elapsed.TotalMinutes > 1)
                game.Fail($"No end of {what}");
            long start = Stopwatch.GetTimestamp();
            game.Step();
            var spent = Stopwatch.GetElapsedTime(start);
            longest = spent > longest ? spent : longest;
            if (spent < FrameTime)
                Thread.Sleep(FrameTime - spent);
        }

        Report(
            what,
            $"{whole.Elapsed.TotalMilliseconds, 9:F1} ms {frames, 5} frames, the longest "
                + $"{longest.TotalMilliseconds:F1} ms"
        );
    }
}
