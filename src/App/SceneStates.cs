using Orvane.Dev;
using Orvane.Game;

namespace Orvane.App;

/// <summary>
/// Plays a developers' scene for the gallery with the game's own code and tables, and presses one of its buttons.
/// </summary>
internal sealed class SceneStates : IDisposable
{
    private const int FramesToSettle = 10;

    private readonly DirectoryInfo dataFolder = Directory.CreateTempSubdirectory("orvane-gallery");
    private readonly Client client;
    private readonly string language;

    public SceneStates(Client client, string language)
    {
        (this.client, this.language) = (client, language);
        Device.Current.DataFolder = dataFolder.FullName;
        Device.Current.Clipboard = new PrivateClipboard();
        Device.Current.ShippedFolder = Options.ContentFolder;
    }

    /// <summary>
    /// Every state begins with new managers and no saved options, so that none depends on the one before.
    /// </summary>
    /// <param name="button">Empty for the scene as it opens.</param>
    /// <param name="look">Called while the state is on the screen.</param>
    public void Visit(string scene, string button, Action look)
    {
        var before = Scenes.Roots.ToList();
        Array.ForEach(dataFolder.GetFiles(), file => file.Delete());
        KQ_ResMGR.a_inst.Initialize();
        Localization.Language = language;
        SampleGame.Begin();
        Scenes.Load(scene);
        for (int frame = 0; frame < FramesToSettle; frame++)
            client.Frame(Gallery.FrameSeconds);
        Scenes.FindAll<Button>().Find(found => button != "" && found.Owner.Name == button).OrNull()?.Clicked.Run();
        look();
        Scenes.Roots.Except(before).Reverse().ToList().ForEach(root => root.DestroyNow());
        Localization.Language = language;
    }

    public void Dispose() => dataFolder.Delete(recursive: true);
}
