using Orvane.Service;

namespace Orvane.Scenarios;

/// <summary>One run of the whole game, from its first scene on. <see cref="Scenario"/> starts it.</summary>
public partial class Player : TestClient
{
    // Start-up waits for many downloads and calls, each of which takes a few frames.
    public const int FramesToAScene = 3000;

    internal Player(string dataFolder, string shippedFolder, string serviceAddress, Meets meets)
    {
        DataFolder = dataFolder;
        KQ_Util.RandomSeed(1);
        Client.SharesProcess = true;
        UseDevice(dataFolder, shippedFolder);
        Device.Current.Settings = new ProgramSettings { ServiceAddress = serviceAddress };
        KQ_APICtrl.a_onReply = ColumnWatch.Watch;
        LocalSignIn.Install(Device.Current);
        Bundle.Open(Path.Combine(shippedFolder, Assets.BuiltInName));
        Scenes.Loaded += () => ScenesSeen.Add(Scenes.Current);
        Scenes.Loaded += () => LeaveOut(~meets);
    }

    public string DataFolder { get; }

    /// <summary>Of the service that he plays against.</summary>
    public required FaultInjection Faults { get; init; }

    /// <summary>Every scene of this run so far, loading scenes included.</summary>
    public List<string> ScenesSeen { get; } = [];

    /// <summary>This player's device, to change before the first frame or between two.</summary>
    public Device Device => Ask(() => Device.Current);

    /// <summary>
    /// Reads or does something as this player: the game's static members answer for whoever took the last step.
    /// </summary>
    public T Ask<T>(Func<T> question)
    {
        Client.MakeCurrent();
        return question();
    }

    /// <summary>Steps until the game has arrived in the scene by itself. It taps nothing.</summary>
    public Player RunTo(string scene)
    {
        WaitFor(
            () => Scenes.Current == scene && !KQ_ResMGR.a_inst.a_bIsSwitching,
            FramesToAScene,
            what: $"the scene \"{scene}\""
        );
        return this;
    }

    /// <summary>Until no call has been out, and no window has moved, for a while.</summary>
    public Player Idle()
    {
        int calm = 0;
        WaitFor(
            () => (calm = Account.IsSyncAPI() && !KQ_ResMGR.a_inst.a_bIsSwitching ? calm + 1 : 0) > 30,
            FramesToAScene
        );
        return this;
    }

    /// <summary>Asks for a scene as a button would, and steps until it is there.</summary>
    public Player GoTo(string scene, string? loadingScene = null)
    {
        Client.MakeCurrent();
        KQ_ResMGR.a_inst.LoadScene(scene, loadingScene);
        return RunTo(scene);
    }
}
