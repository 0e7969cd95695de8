using System.Text;
using System.Text.RegularExpressions;

namespace Orvane.Dev;

/// <summary>
/// Loads a scene again whenever a developer has changed a layout or a text. It reads the source files themselves, so
/// that nobody has to wait for a build. While a file has a mistake, the old scene stays open.
/// </summary>
public sealed partial class SceneReloader
{
    private const int MaxShownErrors = 12;
    private const string WrongTexts = "Write one text for each language, and put texts with commas in double quotes";

    /// <summary>Files must stay unchanged for so long, because editors can write them in several steps.</summary>
    private const int MillisecondsToWrite = 100;

    private readonly string scene;
    private readonly string contentFolder;
    private readonly Action<string> showErrors;
    private readonly List<string> errors = [];
    private readonly List<FileSystemWatcher> watchers = [];
    private Bundle? layouts;
    private bool hasError;

    /// <summary>When a file was changed last, or 0 if all changes are loaded.</summary>
    private long changeTime;

    /// <param name="scene">The scene to load again. While another one is open, nothing happens.</param>
    /// <param name="contentFolder">The folder "content" of the repository.</param>
    /// <param name="showErrors">Shows all errors since the last change. The text is empty if there are none.</param>
    public SceneReloader(string scene, string contentFolder, Action<string> showErrors)
    {
        this.scene = scene;
        this.contentFolder = contentFolder;
        this.showErrors = showErrors;
        var client = Client.Current;
        client.Log.Written += (level, message) =>
        {
            if (level != LogLevel.Error)
                return;
            hasError = true;
            client.Post(() => ShowError(message));
        };

        foreach (string name in (string[])["scenes", "templates", "text"])
        {
            // An installed game has no source files.
            string folder = Path.Combine(contentFolder, name);
            if (!Directory.Exists(folder))
                continue;

            var watcher = new FileSystemWatcher(folder) { IncludeSubdirectories = true };
            watcher.Changed += NoteChange;
            watcher.Created += NoteChange;
            watcher.Renamed += NoteChange;
            watcher.EnableRaisingEvents = true;
            watchers.Add(watcher);
        }
    }

    /// <summary>Runs in every frame. Loads the scene again if a file has changed.</summary>
    public void Update()
    {
        long time = Volatile.Read(ref changeTime);
        bool isChanged = time != 0 && Environment.TickCount64 - time >= MillisecondsToWrite;
        if (!isChanged || Scenes.Current != scene)
            return;

        Volatile.Write(ref changeTime, 0);
        SafeCall.Run(Reload, "reload of the scene");
    }

    [GeneratedRegex("\"[^\"]*\"")]
    private static partial Regex QuotedText();

    /// <summary>Runs on another thread.</summary>
    private void NoteChange(object sender, FileSystemEventArgs change) =>
        Volatile.Write(ref changeTime, Environment.TickCount64);

    private void ShowError(string message)
    {
        // The other lines say where in the code the error was. They are in the log.
        string firstLine = message.Split('\n')[0];
        if (errors.Count < MaxShownErrors)
            errors.Add(firstLine);
        showErrors(string.Join('\n', errors));
    }

    private void Reload()
    {
        hasError = false;
        errors.Clear();
        showErrors("");
        LoadTexts();
        LayoutChecks.Current.CheckEverything(Localization.Has, (name, type) => Assets.FindBundle(name, type) != null);

        // All layouts are read again, because any of them can use the one that has changed.
        layouts?.Unload(destroyLoaded: false);
        layouts = Bundle.FromEntries(
            "source files",
            [.. FindLayouts("scenes", pathStart: Scenes.Folder), .. FindLayouts("templates", pathStart: "")]
        );

        // Otherwise, popups that have been open before would keep their old layouts.
        KQ_ResMGR.a_inst.CachingDataClear(bUnloadAll: false);

        // This reads the layout and logs its mistakes.
        Assets.Find<SceneObject>(Scenes.Folder + scene);
        if (!hasError)
            Scenes.Load(scene);
    }

    /// <summary>Adds the texts of the source files to those of the last build, which they replace.</summary>
    private void LoadTexts()
    {
        var table = new StringBuilder(Assets.Find<TextAsset>("KQ_LOCALIZATION")?.Text);
        foreach (string file in Directory.EnumerateFiles(Path.Combine(contentFolder, "text"), "*.csv"))
        {
            foreach (var (index, line) in File.ReadLines(file).Index())
            {
                if (line == "" || line.StartsWith('#'))
                    continue;

                // A quote that is not closed would take in the next lines, too.
                string separators = QuotedText().Replace(line, "");
                int textCount = separators.Count(letter => letter == ',');
                if (textCount == Localization.Languages.Count && !separators.Contains('"'))
                    table.AppendLine(line);
                else
                    Log.Error($"text/{Path.GetFileName(file)}({index + 1}): {WrongTexts}");
            }
        }

        Localization.Load(table.ToString());
    }

    /// <summary>Returns the name in the bundle for each layout of a folder, and how to read it.</summary>
    /// <param name="pathStart">The beginning of the path by which the game loads layouts of this folder.</param>
    private IEnumerable<(string Name, Func<byte[]> Read)> FindLayouts(string folder, string pathStart)
    {
        folder = Path.Combine(contentFolder, folder);
        foreach (string file in Directory.EnumerateFiles(folder, "*.xml", SearchOption.AllDirectories))
        {
            string path = Path.ChangeExtension(Path.GetRelativePath(folder, file), AssetKind.Layout.Extension);
            yield return (pathStart + path.Replace('\\', '/'), () => File.ReadAllBytes(file));
        }
    }
}
