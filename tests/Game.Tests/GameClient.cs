namespace Orvane.Game.Tests;

/// <summary>
/// A client with the built content open, its texts loaded and an empty data folder, but without service or first scene:
/// for tests of one screen, template or manager. The whole game is driven in the project Scenarios.
/// </summary>
public class GameClient : TestClient
{
    private readonly TempFolder? ownFolder;

    /// <param name="dataFolder">The folder of an earlier client, to see what outlives a restart. The caller removes
    /// it.</param>
    public GameClient(string? dataFolder = null)
    {
        DataFolder = dataFolder ?? (ownFolder = new TempFolder()).Path;
        UseDevice(DataFolder, Repository.BuiltContent);
        OpenBuiltContent();
        DevContent.Open(Repository.BuiltContent);
        KQ_ResMGR.a_inst.Initialize();
    }

    public string DataFolder { get; }

    /// <summary>Switches to a scene the way the game does, and waits until it is there.</summary>
    public void GoTo(string scene)
    {
        Client.MakeCurrent();
        KQ_ResMGR.a_inst.LoadScene(scene);
        WaitFor(() => !KQ_ResMGR.a_inst.a_bIsSwitching);
        if (Scenes.Current != scene)
            Fail($"The switch to \"{scene}\" did not arrive");
    }

    public override void Dispose()
    {
        GC.SuppressFinalize(this);
        using (ownFolder)
            base.Dispose();
    }
}
