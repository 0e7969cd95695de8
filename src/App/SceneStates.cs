using Orvane.Dev;
using Orvane.Game;

namespace Orvane.App;

/// <summary>
/// Opens developer scenes for the gallery. These scenes run the game's code with its tables, but without a service.
/// </summary>
internal sealed class SceneStates : IDisposable
{
    private const int FramesBeforeClick = 10;

    private readonly DirectoryInfo dataFolder = Directory.CreateTempSubdirectory("orvane-gallery");
    private readonly Client client;
    private readonly string language;

    public SceneStates(Client client, string language)
    {
        this.client = client;
        this.language = language;
        Device.Current.DataFolder = dataFolder.FullName;
        Device.Current.Clipboard = new PrivateClipboard();
        Device.Current.ShippedFolder = Options.ContentFolder;
    }

    /// <summary>
    /// Opens a scene, clicks a button in it, and closes the scene again. Each visit starts with new managers and
    /// without saved options, so that earlier visits have no influence.
    /// </summary>
    /// <param name="button">The name of the button, or null to click nothing.</param>
    /// <param name="onShown">Called while the scene is open.</param>
    public void Visit(string scene, string? button, Action onShown)
    {
        var earlierRoots = Scenes.Roots.ToList();
        Array.ForEach(dataFolder.GetFiles(), file => file.Delete());
        KQ_ResMGR.a_inst.Initialize();
        Localization.Language = language;
        SampleGame.Begin();

        Scenes.Load(scene);
        for (int frame = 0; frame < FramesBeforeClick; frame++)
            client.Frame(Gallery.FrameSeconds);

        if (button != null)
            Scenes.FindAll<Button>().Find(candidate => candidate.Owner.Name == button).OrNull()?.Clicked.Run();

        onShown();

        foreach (var root in Scenes.Roots.Except(earlierRoots).Reverse().ToList())
            root.DestroyNow();

        // The scene may have changed the language.
        Localization.Language = language;
    }

    public void Dispose() => dataFolder.Delete(recursive: true);
}
