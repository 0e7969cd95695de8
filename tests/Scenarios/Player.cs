using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>One running game, controlled by a test. <see cref="Scenario"/> starts it.</summary>
public partial class Player : TestClient
{
    // Start-up waits for many downloads and calls, each of which takes a few frames.
    public const int FramesToAScene = 3000;

    internal Player(string dataFolder, string shippedFolder, string serviceAddress, AutomaticPopups meets)
    {
        DataFolder = dataFolder;
        KQ_Util.RandomSeed(1);
        Client.SharesProcess = true;
        UseDevice(dataFolder, shippedFolder);
        Device.Current.Settings = new ProgramSettings { ServiceAddress = serviceAddress };
        Sounds.Output = new RecordingSpeaker();
        KQ_APICtrl.a_onReply = ColumnWatch.Watch;
        LocalSignIn.Install(Device.Current);

        // PERF: Unpacking the built-in assets takes a thirtieth of a scenario's time, so all share an unpacked copy.
        bool isShared = shippedFolder == Repository.BuiltContent;
        Bundle.Open(isShared ? LooseBundles.Of(Assets.BuiltInName) : Path.Combine(shippedFolder, Assets.BuiltInName));
        Scenes.Loaded += () => ScenesSeen.Add(Scenes.Current);
        Scenes.Loaded += () => LeaveOut(~meets);
    }

    public string DataFolder { get; }

    /// <summary>Fault injection of the service that this player is connected to.</summary>
    public required FaultInjection Faults { get; init; }

    /// <summary>Names of all scenes that this game has shown so far, including loading scenes.</summary>
    public List<string> ScenesSeen { get; } = [];

    /// <summary>This player's device. Tests may change it before the first frame or between frames.</summary>
    public Device Device => InGame(() => Device.Current);

    /// <summary>
    /// Makes this player current and calls the function. The game's static members belong to the current player, which
    /// is otherwise the one that took the last step.
    /// </summary>
    public T InGame<T>(Func<T> question)
    {
        Client.MakeCurrent();
        return question();
    }

    /// <summary>Steps until the game has loaded the scene, without any input.</summary>
    public Player WaitForScene(string scene)
    {
        WaitFor(
            () => Scenes.Current == scene && !KQ_ResMGR.a_inst.a_bIsSwitching,
            FramesToAScene,
            what: $"the scene \"{scene}\""
        );
        return this;
    }

    /// <summary>Steps until no web call has run and no window has moved for a while.</summary>
    public Player WaitUntilIdle()
    {
        int calm = 0;
        WaitFor(
            () => (calm = Account.IsSyncAPI() && !KQ_ResMGR.a_inst.a_bIsSwitching ? calm + 1 : 0) > 30,
            FramesToAScene
        );
        return this;
    }

    /// <summary>
    /// Waits like <see cref="TestClient.Wait"/>, but with long frames, which take much less time. Use this while the
    /// players do nothing.
    /// </summary>
    public void WaitLong(float seconds)
    {
        FramesAtOnce = 6;
        Wait(seconds);
        FramesAtOnce = 1;
    }

    /// <summary>Loads a scene as a button would, and steps until it is loaded.</summary>
    public Player GoTo(string scene, string? loadingScene = null)
    {
        Client.MakeCurrent();
        KQ_ResMGR.a_inst.LoadScene(scene, loadingScene);
        return WaitForScene(scene);
    }
}
