namespace Orvane.Game.Tests;

/// <summary>
/// A client with the built content, loaded texts and an empty data folder, but without the service or a first scene. It
/// is for tests of one screen, template or manager. The Scenarios project tests the whole game.
/// </summary>
public class GameClient : TestClient
{
    private readonly TempFolder? ownFolder;

    /// <param name="dataFolder">
    /// Data folder of an earlier client, to test what is kept after a restart. The caller deletes the folder.
    /// </param>
    public GameClient(string? dataFolder = null)
    {
        DataFolder = dataFolder ?? (ownFolder = new TempFolder()).Path;
        Client.SharesProcess = true;
        UseDevice(DataFolder, Repository.BuiltContent);
        OpenBuiltContent();
        DevContent.Open(Repository.BuiltContent);
        KQ_ResMGR.a_inst.Initialize();
    }

    public string DataFolder { get; }

    /// <summary>Switches to a scene like the game does, and waits until the scene is loaded.</summary>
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
