using System.Runtime;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Wire;

namespace Orvane.App;

/// <summary>Puts client, device, service and window together, and plays.</summary>
internal static class GameRun
{
    private const string FirstScene = "ui_scene_start";
    private const string InUse = "InUse";

    public static int Play(Options options)
    {
        // The service's process starts while the window opens.
        var preparing = Prepare(options);
        using var client = new Client();
        client.Log.OpenFile(options.ProfileFolder, KQ_ResMGR.a_strClientVersion);

        // PERF: most of a start is compiling. The runtime notes what this one needs, and the next compiles it on
        // another core.
        ProfileOptimization.SetProfileRoot(options.ProfileFolder);
        ProfileOptimization.StartProfile("start.jit");
        var script = new RunScript(options);
        ShippedContent.OpenBuiltIn();
        using var window = new GameWindow(
            options.Profile == new Options().Profile ? "Orvane" : $"Orvane ({options.Profile})",
            options.Size
        );
        using var endSignals = new EndSignals(client);
        var watched = script.IsScripted ? null : window;
        if (
            StartupRetry.Insist(watched, preparing, () => Prepare(options), ExplainSettings)
            is not var (settings, service)
        )
        {
            return 1;
        }
        using var lease = service?.Await(watched);
        using var profile = service == null || lease != null ? AwaitProfile(options.ProfileFolder, watched) : null;
        if (profile == null)
            return 1;
        Task.Run(() => AtomicFile.RemoveLeftovers(options.ProfileFolder, DateTime.UtcNow.AddMinutes(-1)));
        settings = settings with { ServiceAddress = lease?.Address ?? settings.ServiceAddress };
        DesktopDevice.Install(Device.Current, options.ProfileFolder, Options.ContentFolder, settings);
        Device.Current.ContentSource = lease?.ContentFolder ?? settings.ServiceAddress;
        LocalSignIn.Install(Device.Current);

        if (options.Scene != null)
        {
            // Whatever the scene saves must not replace the player's account and options with defaults.
            KQ_ResMGR.a_inst.Initialize();
            ShippedContent.OpenAll(options);
        }

        string scene = options.Scene ?? FirstScene;
        if (!Scenes.Exists(scene))
            throw new FileNotFoundException($"There is no scene \"{scene}\".");

        // The sound output exists from the first frame on, and a scene may start its music as it is created.
        client.Post(() => Scenes.Load(scene));
        Precompiler.Start(typeof(Client).Assembly, typeof(GameWindow).Assembly, typeof(KQ_UIBase).Assembly);
        var stats = options.Stats ? new StatsDisplay() : null;
        if (options.Stats || options.Scene?.StartsWith("dev_", StringComparison.Ordinal) == true)
            window.Inspected = new Dev.Signpost().Show;
        var door = options.Stage is { } stage ? new Dev.StageDoor(stage) : null;
        window.Run(() =>
        {
            door?.Look();
            stats?.Count(window.LastFrame);
            if (lease != null)
                service!.Watch(lease);
            return script.GoesOn();
        });

        if (options.Picture != null)
        {
            using var picture = window.Capture();
            picture.Save(options.Picture);
        }

        // A local service that has just died is back within seconds.
        client.WindDown(TimeSpan.FromSeconds(lease == null ? 2 : 15));
        return script.Verdict();
    }

    private static Task<Preparation> Prepare(Options options) =>
        Task.Run(() =>
        {
            var settings = options.ReadSettings();
            return new Preparation(settings, settings.ServiceAddress == "" ? new ServiceStart(options) : null);
        });

    private static Remedy ExplainSettings(Exception failure) =>
        new(Localization.Get("text_key_trouble_Settings"), failure.Message);

    /// <summary>
    /// Makes sure of the profile's folder and id, and that no other window has it open. Null when the player gives up.
    /// </summary>
    private static IDisposable? AwaitProfile(string folder, GameWindow? window)
    {
        bool isInUse = false;
        return StartupRetry.Insist(window, Claim(), Claim, failure =>
            isInUse
                ? new Remedy(Localization.Get("text_key_trouble_InUse"), folder)
                : new Remedy(Localization.Get("text_key_trouble_CannotWrite"), $"{folder}\n{failure.Message}")
        );

        Task<IDisposable> Claim() =>
            Task.Run(() =>
            {
                isInUse = false;
                DesktopDevice.ReadOrCreateId(folder);
                var claim = DesktopDevice.Claim(folder);
                isInUse = claim == null;
                return claim ?? throw new IOException($"{folder} is in use.");
            });
    }

    private sealed record Preparation(ProgramSettings Settings, ServiceStart? Service);
}
