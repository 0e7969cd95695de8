using Orvane.Desktop;

namespace Orvane.App;

/// <summary>
/// Draws each scene and template into a PNG file, so that developers can see all layouts without playing. Layouts are
/// filled with the sample data from their "sample" attributes.
/// </summary>
internal sealed class Gallery
{
    public const float FrameSeconds = 1f / 30;

    // Each folder gets an overview of its pictures with this name.
    private const string SheetName = "_sheet.png";

    // Number of frames before the picture is taken, so that opening animations have ended.
    private const int FrameCount = 45;

    // Effects are shorter than animations of menus, and would be over by then.
    private const int EffectFrameCount = 6;

    private readonly Client client;
    private readonly GameWindow window;
    private readonly Options options;
    private readonly string folder;
    private readonly List<string> files = [];

    private Gallery(Client client, GameWindow window, Options options, string folder)
    {
        this.client = client;
        this.window = window;
        this.options = options;
        this.folder = folder;
    }

    /// <summary>
    /// Draws the layouts that the options select into a folder. Returns the exit code of the program.
    /// </summary>
    public static int Draw(Options options, string folder)
    {
        using var client = new Client();
        client.Log.Written += PrintProblem;
        LayoutSamples.Current.AreRead = true;
        ShippedContent.OpenBuiltIn();
        ShippedContent.OpenAll(options);
        using var window = new GameWindow("Orvane", hidden: true);

        var gallery = new Gallery(client, window, options, folder);
        gallery.DrawAll();
        gallery.SaveOverviews();
        Console.WriteLine($"Pictures: {gallery.files.Count}, in {folder}; each folder has a {SheetName}.");
        return 0;
    }

    /// <summary>Prints warnings and errors of the log.</summary>
    public static void PrintProblem(LogLevel level, string message)
    {
        if (level != LogLevel.Info)
            Console.Error.WriteLine(message);
    }

    private static bool IsScene(string path) => path.StartsWith(Scenes.Folder, StringComparison.Ordinal);

    /// <summary>Returns the names of the buttons that show other states of a scene.</summary>
    private static List<string> GetStateButtons(string path) =>
        LayoutSamples.Current.GetStateButtons(Assets.Find<SceneObject>(path)!);

    /// <summary>Draws all layouts that the options select.</summary>
    private void DrawAll()
    {
        // Drawing a template without its game removes the game's components from it. Scenes and units use other
        // templates, so they are drawn before those.
        var paths = Assets
            .OpenBundles.SelectMany(bundle => bundle.Contents)
            .Where(entry => entry.Kind == AssetKind.Layout)
            .Select(entry => entry.Path)
            .Where(path => path.Contains(options.Only))
            .OrderByDescending(IsScene)
            .ThenByDescending(path => path.Contains("/Units/"))
            .ThenBy(path => path, StringComparer.Ordinal)
            .ToList();

        // Scenes with several states run the game's code and need all of its components, so they come first.
        var scenesWithStates = paths.FindAll(path => IsScene(path) && GetStateButtons(path).Count > 0);
        using var states = new SceneStates(client, options.Language);
        foreach (string path in scenesWithStates)
            DrawStates(states, path);

        foreach (string path in paths.Except(scenesWithStates))
            DrawLayout(path);
    }

    /// <summary>Draws a scene as it opens, and once for each button that shows another state.</summary>
    private void DrawStates(SceneStates states, string path)
    {
        ResetScreenSize();
        string scene = path[Scenes.Folder.Length..];
        states.Visit(scene, button: null, () => SavePicture(path, FrameCount));
        foreach (string button in GetStateButtons(path))
            states.Visit(scene, button, () => SavePicture($"{path}.{button}", FrameCount));
    }

    /// <summary>Draws a scene or template with its sample data.</summary>
    private void DrawLayout(string path)
    {
        ResetScreenSize();
        var root = new SceneObject("gallery");
        var shown = ShowSample(path, root);
        bool hasOwnView = shown.Find<Widget>() != null || shown.Find<Camera>() != null;
        if (!hasOwnView)
            AddCamera(root, shown);

        bool isEffect = !hasOwnView && shown.Find<Renderer>() == null;
        SavePicture(path, isEffect ? EffectFrameCount : FrameCount);
        root.DestroyNow();
    }

    private void ResetScreenSize()
    {
        var (width, height) = options.Size ?? ((int)Screen.DesignSize.X, (int)Screen.DesignSize.Y);
        Screen.Resize(width, height);
    }

    /// <summary>Runs some frames and saves the last one.</summary>
    private void SavePicture(string name, int frameCount)
    {
        for (int frame = 0; frame < frameCount; frame++)
            client.Frame(FrameSeconds);

        string file = Path.Combine(folder, name + ".png");
        files.Add(file);
        using var picture = window.Capture();
        picture.Save(file);
    }

    /// <summary>Saves an overview of the pictures of each folder.</summary>
    private void SaveOverviews()
    {
        foreach (var filesOfFolder in files.GroupBy(Path.GetDirectoryName))
        {
            using var sheet = Screenshot.ContactSheet([.. filesOfFolder]);
            sheet.Save(Path.Combine(filesOfFolder.Key!, SheetName));
        }
    }

    /// <summary>Creates a copy of a template under <paramref name="root"/>, with its sample data.</summary>
    private static SceneObject ShowSample(string path, SceneObject root)
    {
        var template = Assets.Find<SceneObject>(path)!;
        bool hasWidgets = template.Find<Widget>(alsoInactive: true) != null;
        bool hasRoot = template.Find<UiRoot>(alsoInactive: true) != null;
        if (hasWidgets && !hasRoot)
        {
            root.Add<UiRoot>();
            AddBackground(root);
        }

        // The game's components need an account and a service, which do not exist here, so they are removed. Developer
        // scenes have components that work without a service; of them, only those with the game's prefix are removed.
        bool isDeveloperScene = path.StartsWith(Scenes.Folder + "dev_", StringComparison.Ordinal);
        return LayoutSamples.Current.Show(template, root, component =>
            isDeveloperScene
                ? component.GetType().Name.StartsWith("KQ_", StringComparison.Ordinal)
                : component.GetType().Assembly != typeof(Component).Assembly
        );
    }

    private static void AddBackground(SceneObject root) =>
        new SceneObject("ground", root).Add(
            new Sprite
            {
                SpriteName = "solid",
                Size = Screen.Size,
                Colour = Theme.Colours["surface3"],
            }
        );

    /// <summary>
    /// Adds a camera that looks at a 3D object from the front, a little from above and from the side.
    /// </summary>
    private static void AddCamera(SceneObject root, SceneObject subject)
    {
        // An effect has no mesh. It gets a camera for a box of three metres around the height of a chest.
        var bounds = subject
            .FindAll<Renderer>()
            .Where(renderer => renderer.Mesh != null)
            .Select(renderer => renderer.Mesh!.Bounds.Transformed(renderer.Owner.WorldMatrix))
            .DefaultIfEmpty(Box3.Around(Vector3.UnitY, new Vector3(3)))
            .Aggregate((all, box) => all.Including(box));
        var camera = new SceneObject("camera", root)
        {
            Position = bounds.Centre + new Vector3(0.5f, 0.45f, 1.1f) * bounds.Size.Length(),
        };
        camera.LookAt(bounds.Centre);
        camera.Add(new Camera { Backdrop = Backdrop.Colour, BackdropColour = Theme.Colours["surface3"] });
    }
}
