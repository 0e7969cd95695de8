using System.Runtime;
using Orvane.Desktop;
using Orvane.Game;
using Orvane.Wire;

namespace Orvane.App;

/// <summary>Starts everything that the game needs, and runs it until the window closes.</summary>
internal static class GameRun
{
    private const string FirstScene = "ui_scene_start";

    // How long the program may stay open after the window has closed, so that everything is saved. A local service that
    // has just failed is back within this time.
    private static readonly TimeSpan MaxSavingTime = TimeSpan.FromSeconds(2);
    private static readonly TimeSpan MaxSavingTimeWithLocalService = TimeSpan.FromSeconds(15);

    /// <summary>Runs the game. Returns the exit code of the program.</summary>
    public static int Play(Options options)
    {
        // The local service starts on other threads while the window opens.
        var preparing = StartPreparing(options);
        using var client = new Client();
        client.Log.OpenFile(options.ProfileFolder, KQ_ResMGR.a_strClientVersion);

        // PERF: compiling takes most of the start. The runtime writes into this file which methods the game needs, and
        // the next start compiles them on another core.
        ProfileOptimization.SetProfileRoot(options.ProfileFolder);
        ProfileOptimization.StartProfile("start.jit");

        var script = new RunScript(options);
        ShippedContent.OpenBuiltIn();
        bool isDefaultProfile = options.Profile == new Options().Profile;
        using var window = new GameWindow(isDefaultProfile ? "Orvane" : $"Orvane ({options.Profile})", options.Size);
        using var endSignals = new EndSignals(client);

        // In automatic runs, nobody could answer a question about a failure.
        var windowForQuestions = script.IsScripted ? null : window;
        var preparation = StartupRetry.WaitFor(
            windowForQuestions,
            preparing,
            () => StartPreparing(options),
            ExplainWrongSettings
        );
        if (preparation == null)
            return 1;

        var service = preparation.Service;
        using var lease = service?.WaitForService(windowForQuestions);
        bool hasGivenUp = service != null && lease == null;
        using var profileLock = hasGivenUp ? null : LockProfile(options.ProfileFolder, windowForQuestions);
        if (profileLock == null)
            return 1;

        Task.Run(() => AtomicFile.RemoveLeftovers(options.ProfileFolder, DateTime.UtcNow.AddMinutes(-1)));
        InstallDevice(options, preparation.Settings, lease);
        OpenFirstScene(options);
        Precompiler.Start(typeof(Client).Assembly, typeof(GameWindow).Assembly, typeof(KQ_UIBase).Assembly);

        RunFrames(options, window, onFrame: () =>
        {
            if (lease != null)
                service!.Update(lease);

            return script.Update();
        });

        if (options.Picture != null)
        {
            using var picture = window.Capture();
            picture.Save(options.Picture);
        }

        client.WindDown(lease == null ? MaxSavingTime : MaxSavingTimeWithLocalService);
        return script.GetExitCode();
    }

    /// <summary>
    /// Runs the game until the window closes or <paramref name="onFrame"/> returns false. Also adds the tools that the
    /// options ask for.
    /// </summary>
    private static void RunFrames(Options options, GameWindow window, Func<bool> onFrame)
    {
        var stats = options.Stats ? new StatsDisplay() : null;
        Dev.SceneReloader? reloader = null;
        bool isForDevelopers = options.Stats || options.Scene != null;
        if (isForDevelopers)
        {
            // F12 shows what is under the mouse.
            var signpost = new Dev.Signpost();
            window.Inspected = signpost.ShowPointedAt;

            // When a developer changes the open scene, it is loaded again, or the signpost shows what is wrong.
            if (options.Scene != null)
                reloader = new Dev.SceneReloader(options.Scene, Dev.DevContent.SourceFolder, signpost.Show);
        }

        var stageEntrance = options.Stage == null ? null : new Dev.StageDoor(options.Stage.Value);
        window.Run(() =>
        {
            stageEntrance?.Update();
            reloader?.Update();
            stats?.Count(window.LastFrame);
            return onFrame();
        });
    }

    /// <summary>Reads the settings, and starts the local service unless they name another one.</summary>
    private static Task<Preparation> StartPreparing(Options options) =>
        Task.Run(() =>
        {
            var settings = options.ReadSettings();
            bool usesLocalService = settings.ServiceAddress == "";
            return new Preparation(settings, usesLocalService ? new ServiceStart(options) : null);
        });

    private static Remedy ExplainWrongSettings(Exception failure) =>
        new(Localization.Get("text_key_trouble_Settings"), failure.Message);

    /// <summary>
    /// Creates the folder of the profile if necessary, and prevents other games from using the same profile. Returns
    /// null if that fails and the player gives up.
    /// </summary>
    private static IDisposable? LockProfile(string folder, GameWindow? window)
    {
        return StartupRetry.WaitFor(window, attempt: StartLocking(), startAgain: StartLocking, Explain);

        Task<IDisposable> StartLocking() =>
            Task.Run(() =>
            {
                // Creates the folder if necessary.
                DesktopDevice.ReadOrCreateId(folder);
                return DesktopDevice.Claim(folder) ?? throw new ProfileInUseException(folder);
            });

        Remedy Explain(Exception failure) =>
            failure is ProfileInUseException
                ? new Remedy(Localization.Get("text_key_trouble_InUse"), folder)
                : new Remedy(Localization.Get("text_key_trouble_CannotWrite"), $"{folder}\n{failure.Message}");
    }

    /// <summary>Tells the game where its data, its content and its service are.</summary>
    private static void InstallDevice(Options options, ProgramSettings settings, Service.ServiceLease? lease)
    {
        if (lease != null)
            settings = settings with { ServiceAddress = lease.Address };

        DesktopDevice.Install(Device.Current, options.ProfileFolder, Options.ContentFolder, settings);
        Device.Current.ContentSource = lease?.ContentFolder ?? settings.ServiceAddress;
        Device.Current.IsServiceRestarting = () => lease is { IsHeld: false, Failure: null };
        LocalSignIn.Install(Device.Current);
    }

    /// <summary>Opens the start screen, or the scene that a developer has asked for.</summary>
    private static void OpenFirstScene(Options options)
    {
        if (options.Scene != null)
        {
            // Loads the saved options and account first. Otherwise the scene would replace them with default values
            // when it saves something.
            KQ_ResMGR.a_inst.Initialize();
            ShippedContent.OpenAll(options);
        }

        string scene = options.Scene ?? FirstScene;
        if (!Scenes.Exists(scene))
            throw new FileNotFoundException($"There is no scene \"{scene}\".");

        // The scene opens in the first frame, because there is no sound output before, and a scene can start its music
        // as soon as it opens.
        Client.Current.Post(() => Scenes.Load(scene));
    }

    private sealed record Preparation(ProgramSettings Settings, ServiceStart? Service);

    private sealed class ProfileInUseException(string folder) : IOException($"{folder} is in use.");
}
