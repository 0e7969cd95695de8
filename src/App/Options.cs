using System.Text.Json;

namespace Orvane.App;

/// <summary>The options of the command line. <see cref="Usage"/> explains them.</summary>
internal sealed record Options
{
    public const string Usage = """
        Options:
          --profile NAME    another player, with a data folder and a device identity of its own
          --service URL     play against this service instead of the local one
          --data DIR        keep profiles, settings.json and the local service's accounts here
          --size 1920x1080  the window's size in pixels
          --stats           show frame time by pass, draw calls and allocated bytes; F12 names what is under the mouse
        For developers:
          --debug           build and start a version for debuggers, which is not optimised
          --scene NAME      open this scene at once, and again whenever a layout or a text changes
          --stage ID        enter this stage from the town; two profiles meet in a shared one, such as 1010100
          --language NAME   English or 한국어, with --scene and --gallery
          --quality 0..4    the quality level, with --scene and --gallery
          --until SCENE     press Enter until this scene is there, then end; fails if it never is or an error is logged
          --until victory   the same until a stage has been won, by automatic play
          --visit A,B       after --until: open these scenes in turn, each from the town, which is the last
          --frames N        end after N frames (after --until: N more)
          --picture FILE    save the last frame as PNG; 60 frames unless told
          --tell ORDER      give the running game's service a command, such as drop or maintenance; "help" lists them
          --gallery DIR     draw every scene and template into DIR; --only TEXT for those whose path has this in it
          --figures DIR     draw every figure into DIR; --only TEXT for those whose name has this in it,
                            --clips a,b for the clips whose names begin with a or b
        """;

    private const string SettingsFile = "settings.json";

    /// <summary>The name of the player's profile.</summary>
    public string Profile { get; init; } = "default";

    /// <summary>The web address of the service. Null if the settings decide.</summary>
    public string? Service { get; init; }

    /// <summary>
    /// The folder of all saved data. It is created only when something is saved, because some players have a home
    /// folder that cannot be written, and name another folder here.
    /// </summary>
    public string DataRoot { get; init; } =
        Path.Combine(
            Environment.GetFolderPath(
                Environment.SpecialFolder.LocalApplicationData,
                Environment.SpecialFolderOption.DoNotVerify
            ),
            "Orvane"
        );

    /// <summary>The size of the window in pixels. Null for the default size.</summary>
    public (int Width, int Height)? Size { get; init; }

    /// <summary>True if the cost of each frame is shown.</summary>
    public bool Stats { get; init; }

    /// <summary>The scene to open at once. Null for the normal start.</summary>
    public string? Scene { get; init; }

    /// <summary>The stage to enter as soon as the player is in the town.</summary>
    public int? Stage { get; init; }

    public string Language { get; init; } = "English";

    public int? Quality { get; init; }

    /// <summary>The scene at which an automatic run has reached its goal, or "victory".</summary>
    public string? Until { get; init; }

    /// <summary>Scenes that an automatic run opens after its goal.</summary>
    public string[] Visits { get; init; } = [];

    /// <summary>Number of frames after which the game ends.</summary>
    public int? Frames { get; init; }

    /// <summary>The file for a picture of the last frame.</summary>
    public string? Picture { get; init; }

    /// <summary>A command for the service of a running game. The program then does nothing else.</summary>
    public string? ServiceCommand { get; init; }

    /// <summary>The folder for pictures of all layouts. See <see cref="App.Gallery"/>.</summary>
    public string? Gallery { get; init; }

    /// <summary>The folder for pictures of figures. See <see cref="FigureGallery"/>.</summary>
    public string? Figures { get; init; }

    /// <summary>The first letters of the animation clips to draw. An empty text selects all.</summary>
    public string[] Clips { get; init; } = [""];

    /// <summary>Only layouts and figures whose path contains this text are drawn.</summary>
    public string Only { get; init; } = "";

    public string ProfileFolder => Path.GetFullPath(Path.Combine(DataRoot, "profiles", Profile));

    public string ServiceFolder => Path.Combine(DataRoot, "service");

    /// <summary>
    /// The folder with the game's content. In an installed game it is beside the program, otherwise in the build
    /// folder.
    /// </summary>
    public static string ContentFolder
    {
        get
        {
            string installedFolder = Path.Combine(AppContext.BaseDirectory, "content");
            return Directory.Exists(installedFolder)
                ? installedFolder
                : Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../content"));
        }
    }

    /// <summary>Reads the command line. Returns null if the user asks for help.</summary>
    /// <exception cref="FormatException">An option is wrong. The message explains it to the user.</exception>
    public static Options? Read(string[] arguments)
    {
        var options = new Options();
        var remaining = new Queue<string>(arguments);
        while (options != null && remaining.TryDequeue(out string? option))
        {
            // Returns the word after the option.
            string Value() =>
                remaining.TryDequeue(out string? value) ? value : throw new FormatException($"{option} needs a value.");
            options = option switch
            {
                "--profile" => options with { Profile = ReadProfile(Value()) },
                "--service" => options with { Service = ReadAddress(Value()) },
                "--data" => options with { DataRoot = Value() },
                "--size" => options with { Size = ReadSize(Value()) },
                "--stats" => options with { Stats = true },
                "--stage" => options with { Stage = ReadNumber(Value()) },
                "--scene" => options with { Scene = Value() },
                "--language" => options with { Language = Value() },
                "--quality" => options with { Quality = ReadNumber(Value()) },
                "--until" => options with { Until = Value() },
                "--visit" => options with { Visits = Value().Split(',') },
                "--frames" => options with { Frames = ReadNumber(Value()) },
                "--picture" => options with { Picture = Value() },
                "--tell" => options with { ServiceCommand = Value() },
                "--gallery" => options with { Gallery = Value() },
                "--figures" => options with { Figures = Value() },
                "--clips" => options with { Clips = Value().Split(',') },
                "--only" => options with { Only = Value() },
                "--help" or "-h" => null,
                _ => throw new FormatException($"There is no option {option}."),
            };
        }

        return options;
    }

    /// <summary>
    /// Reads the settings file, which is a <see cref="ProgramSettings"/> in JSON. The service address of the result is
    /// empty if the game uses the local service.
    /// </summary>
    public ProgramSettings ReadSettings()
    {
        string file = Path.Combine(DataRoot, SettingsFile);
        try
        {
            var defaults = new ProgramSettings();
            var settings = File.Exists(file)
                ? JsonSerializer.Deserialize<ProgramSettings>(File.ReadAllText(file)) ?? defaults
                : defaults;
            if (Service != null)
                return settings with { ServiceAddress = Service };

            bool usesLocalService = settings.ServiceAddress == defaults.ServiceAddress;
            return settings with { ServiceAddress = usesLocalService ? "" : ReadAddress(settings.ServiceAddress) };
        }
        catch (Exception failure)
            when (failure is JsonException or FormatException or IOException or UnauthorizedAccessException)
        {
            throw new InvalidDataException($"{file}\n{failure.Message}");
        }
    }

    /// <summary>Checks the name of a profile, which is also the name of its folder.</summary>
    private static string ReadProfile(string name)
    {
        bool isValid = name != "" && name.All(letter => char.IsLetterOrDigit(letter) || letter is '-' or '_');
        return isValid ? name : throw new FormatException("A profile's name has only letters, digits, - and _.");
    }

    /// <summary>Checks the web address of a service, and adds the last slash if it is missing.</summary>
    private static string ReadAddress(string address)
    {
        if (!Uri.TryCreate(address, UriKind.Absolute, out var uri) || uri.Scheme is not ("http" or "https"))
            throw new FormatException($"\"{address}\" is no address of a service, such as https://host:8083/function/");

        if (uri.Scheme == "http" && !uri.IsLoopback)
        {
            throw new FormatException(
                $"A service on another machine needs https, or anybody on the way could read along: \"{address}\""
            );
        }

        return address.TrimEnd('/') + "/";
    }

    private static (int Width, int Height) ReadSize(string size)
    {
        string[] numbers = size.Split('x');
        if (numbers.Length != 2)
            throw new FormatException("A size is written as 1920x1080.");

        return (Math.Max(1, ReadNumber(numbers[0])), Math.Max(1, ReadNumber(numbers[1])));
    }

    private static int ReadNumber(string word) =>
        int.TryParse(word, out int number) && number >= 0
            ? number
            : throw new FormatException($"\"{word}\" is no whole number up to {int.MaxValue}.");
}
