using System.Text.Json;

namespace Orvane.App;

/// <summary>What the command line and the settings file ask for.</summary>
internal sealed record Options
{
    public const string Usage = """
        ./play [options]
          --profile NAME    another player, with a data folder and a device identity of its own
          --service URL     play against this service instead of the local one
          --data DIR        keep profiles, settings.json and the local service's accounts here
          --size 1920x1080  the window's size in pixels
          --stats           show frame time by pass, draw calls and allocated bytes; F12 names what is under the mouse
        For developers:
          --scene NAME      open this scene at once, with all content at hand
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

    public string Profile { get; init; } = "default";

    public string? Service { get; init; }

    /// <summary>
    /// Made only by what writes there: some players have a home that can't be written, and name another folder.
    /// </summary>
    public string DataRoot { get; init; } =
        Path.Combine(
            Environment.GetFolderPath(
                Environment.SpecialFolder.LocalApplicationData,
                Environment.SpecialFolderOption.DoNotVerify
            ),
            "Orvane"
        );

    public (int Width, int Height)? Size { get; init; }

    public bool Stats { get; init; }

    public string? Scene { get; init; }

    public int? Stage { get; init; }

    public string Language { get; init; } = "English";

    public int? Quality { get; init; }

    public string? Until { get; init; }

    public string[] Visits { get; init; } = [];

    public int? Frames { get; init; }

    public string? Picture { get; init; }

    public string? Order { get; init; }

    public string? Gallery { get; init; }

    public string? Figures { get; init; }

    public string[] Clips { get; init; } = [""];

    public string Only { get; init; } = "";

    public string ProfileFolder => Path.GetFullPath(Path.Combine(DataRoot, "profiles", Profile));

    public string ServiceFolder => Path.Combine(DataRoot, "service");

    /// <summary>Beside the program where it is installed; in a checkout, where the build puts it.</summary>
    public static string ContentFolder =>
        Path.Combine(AppContext.BaseDirectory, "content") is var installed && Directory.Exists(installed)
            ? installed
            : Path.GetFullPath(Path.Combine(AppContext.BaseDirectory, "../../../content"));

    /// <summary>Null when help is asked for.</summary>
    /// <exception cref="FormatException">The message says what is wrong.</exception>
    public static Options? Read(string[] arguments)
    {
        var options = new Options();
        var words = new Queue<string>(arguments);
        while (options != null && words.TryDequeue(out string? option))
        {
            string Value() =>
                words.TryDequeue(out string? value) ? value : throw new FormatException($"{option} needs a value.");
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
                "--tell" => options with { Order = Value() },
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
    /// The settings file, whose members are those of <see cref="ProgramSettings"/>. No address means the local service.
    /// </summary>
    public ProgramSettings ReadSettings()
    {
        string file = Path.Combine(DataRoot, SettingsFile);
        try
        {
            var settings = File.Exists(file)
                ? JsonSerializer.Deserialize<ProgramSettings>(File.ReadAllText(file)) ?? new()
                : new();
            bool namesService = settings.ServiceAddress != new ProgramSettings().ServiceAddress;
            return settings with
            {
                ServiceAddress = Service ?? (namesService ? ReadAddress(settings.ServiceAddress) : ""),
            };
        }
        catch (Exception wrong)
            when (wrong is JsonException or FormatException or IOException or UnauthorizedAccessException)
        {
            throw new InvalidDataException($"{file}\n{wrong.Message}");
        }
    }

    private static string ReadProfile(string name) =>
        name != "" && name.All(letter => char.IsLetterOrDigit(letter) || letter is '-' or '_')
            ? name
            : throw new FormatException("A profile's name has only letters, digits, - and _.");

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

    private static (int, int) ReadSize(string size) =>
        size.Split('x') is [var width, var height]
            ? (Math.Max(1, ReadNumber(width)), Math.Max(1, ReadNumber(height)))
            : throw new FormatException("A size is written as 1920x1080.");

    private static int ReadNumber(string word) =>
        int.TryParse(word, out int number) && number >= 0
            ? number
            : throw new FormatException($"\"{word}\" is no whole number up to {int.MaxValue}.");
}
