using Orvane.Desktop;

namespace Orvane.App;

/// <summary>
/// Draws every scene and template with its sample data into PNG files, and one contact sheet a folder.
/// </summary>
internal static class Gallery
{
    public const float FrameSeconds = 1f / 30;

    private const string SheetName = "_sheet.png";
    private const int Frames = 45;

    /// <summary>Bursts are over long before menus have come to rest.</summary>
    private const int FramesOfAnEffect = 6;

    public static int Draw(Options options, string folder)
    {
        using var client = new Client();
        client.Log.Written += PrintTrouble;
        LayoutSamples.Current.AreRead = true;
        ShippedContent.OpenBuiltIn();
        ShippedContent.OpenAll(options);
        using var window = new GameWindow("Orvane", hidden: true);

        // Scenes and then units come first, since they use templates, and drawing a template takes the game's
        // components out of it.
        var paths = Assets
            .OpenBundles.SelectMany(bundle => bundle.Contents)
            .Where(entry => entry.Kind == AssetKind.Layout)
            .Select(entry => entry.Path)
            .Where(path => path.Contains(options.Only))
            .OrderByDescending(IsScene)
            .ThenByDescending(path => path.Contains("/Units/"))
            .ThenBy(path => path, StringComparer.Ordinal)
            .ToList();
        var files = new List<string>();
        void Capture(string name, int frames)
        {
            for (int frame = 0; frame < frames; frame++)
                client.Frame(FrameSeconds);
            files.Add(Path.Combine(folder, name + ".png"));
            using var picture = window.Capture();
            picture.Save(files[^1]);
        }

        // Before them come the scenes with several states, which need all of those components.
        using var states = new SceneStates(client, options.Language);
        var played = paths.FindAll(path => IsScene(path) && TapsOf(path).Count > 0);
        foreach (string path in played)
        {
            ResetScreen(options);
            foreach (string button in TapsOf(path).Prepend(""))
            {
                states.Visit(path[Scenes.Folder.Length..], button, () =>
                    Capture($"{path}.{button}".TrimEnd('.'), Frames)
                );
            }
        }

        foreach (string path in paths.Except(played))
        {
            ResetScreen(options);
            var stage = Stage(path, out int frames);
            Capture(path, frames);
            stage.DestroyNow();
        }

        foreach (var neighbours in files.GroupBy(Path.GetDirectoryName))
        {
            using var sheet = Screenshot.ContactSheet([.. neighbours]);
            sheet.Save(Path.Combine(neighbours.Key!, SheetName));
        }

        Console.WriteLine($"Pictures: {files.Count}, in {folder}; each folder has a {SheetName}.");
        return 0;
    }

    public static void PrintTrouble(LogLevel level, string message)
    {
        if (level != LogLevel.Info)
            Console.Error.WriteLine(message);
    }

    private static bool IsScene(string path) => path.StartsWith(Scenes.Folder, StringComparison.Ordinal);

    private static List<string> TapsOf(string path) => LayoutSamples.Current.TapsOf(Assets.Find<SceneObject>(path)!);

    private static void ResetScreen(Options options)
    {
        var (width, height) = options.Size ?? ((int)Screen.DesignSize.X, (int)Screen.DesignSize.Y);
        Screen.Resize(width, height);
    }

    private static SceneObject Stage(string path, out int frames)
    {
        var template = Assets.Find<SceneObject>(path)!;
        var stage = new SceneObject("gallery");
        bool needsRoot =
            template.Find<Widget>(alsoInactive: true) != null && template.Find<UiRoot>(alsoInactive: true) == null;
        if (needsRoot)
        {
            stage.Add<UiRoot>();
            new SceneObject("ground", stage).Add(
                new Sprite
                {
                    SpriteName = "solid",
                    Size = Screen.Size,
                    Colour = Theme.Colours["surface3"],
                }
            );
        }

        // The game's own components would go looking for an account and a service. A developers' scene plays by itself.
        bool playsItself = path.StartsWith(Scenes.Folder + "dev_", StringComparison.Ordinal);
        var shown = LayoutSamples.Current.Show(template, stage, component =>
            playsItself
                ? component.GetType().Name.StartsWith("KQ_", StringComparison.Ordinal)
                : component.GetType().Assembly != typeof(Component).Assembly
        );
        bool needsCamera = shown.Find<Widget>() == null && shown.Find<Camera>() == null;
        if (needsCamera)
            AddCamera(stage, shown);
        frames = needsCamera && shown.Find<Renderer>() == null ? FramesOfAnEffect : Frames;
        return stage;
    }

    private static void AddCamera(SceneObject stage, SceneObject subject)
    {
        var bounds = subject
            .FindAll<Renderer>()
            .Where(renderer => renderer.Mesh != null)
            .Select(renderer => renderer.Mesh!.Bounds.Transformed(renderer.Owner.WorldMatrix))
            .DefaultIfEmpty(Box3.Around(Vector3.UnitY, new Vector3(3)))
            .Aggregate((all, box) => all.Including(box));
        var eye = new SceneObject("camera", stage)
        {
            Position = bounds.Centre + new Vector3(0.5f, 0.45f, 1.1f) * bounds.Size.Length(),
        };
        eye.LookAt(bounds.Centre);
        eye.Add(new Camera { Backdrop = Backdrop.Colour, BackdropColour = Theme.Colours["surface3"] });
    }
}
