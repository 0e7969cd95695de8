namespace Orvane.Desktop;

/// <summary>
/// Finds a font for each character: Open Sans, or a font of the operating system if Open Sans does not have it.
/// </summary>
internal sealed class FontLibrary : IDisposable
{
    private const char KoreanLetter = '한';

    /// <summary>
    /// Beginnings of the file names of fonts that look good beside Open Sans. The best are first. All other fonts of
    /// the system come after them.
    /// </summary>
    private static readonly string[] PreferredFonts =
    [
        "NotoSansCJK-Bold",
        "NotoSansCJKkr-Bold",
        "NotoSansKR-Bold",
        "malgunbd",
        "AppleSDGothicNeo",
        "NanumGothicBold",
        "NotoSansCJK",
        "NotoSansKR",
        "malgun",
        "NanumGothic",
        "DejaVuSans-Bold.",
        "seguisb",
        "seguisym",
        "NotoSans",
    ];

    private readonly Dictionary<FontFace, FontFile> openSansFonts = [];

    /// <summary>
    /// Fonts of the system for characters that Open Sans does not have. Null if no font has the character.
    /// </summary>
    private readonly Dictionary<int, FontFile?> fallbacks = [];

    /// <summary>
    /// All fonts of the system, the preferred ones first. Each file is opened when it is first needed.
    /// </summary>
    private readonly Lazy<Lazy<FontFile>[]> systemFonts = new(FindSystemFonts);

    private readonly Task preloading;

    // PERF: The list of languages shows Korean to every player. Searching and opening a Korean font would delay several
    // frames, so another thread does it in advance.
    public FontLibrary() => preloading = Task.Run(() => FindSystemFontWith(KoreanLetter)?.LoadScriptOf(KoreanLetter));

    /// <summary>Returns a font that has the character, or Open Sans if no font has it.</summary>
    public FontFile GetFont(int codePoint, FontFace face)
    {
        var openSans = GetOpenSans(face);
        bool isControlCharacter = codePoint < ' ';
        if (isControlCharacter || openSans.HasCharacter(codePoint))
            return openSans;

        if (!fallbacks.TryGetValue(codePoint, out var fallback))
        {
            fallback = FindSystemFontWith(codePoint);
            fallbacks[codePoint] = fallback;
        }

        return fallback ?? openSans;
    }

    public void Dispose()
    {
        // WaitAny also waits for the task, but does not throw if it has failed.
        Task.WaitAny(preloading);
        foreach (var font in openSansFonts.Values)
            font.Dispose();
        if (!systemFonts.IsValueCreated)
            return;
        foreach (var font in systemFonts.Value)
        {
            if (font.IsValueCreated)
                font.Value.Dispose();
        }
    }

    private FontFile? FindSystemFontWith(int codePoint) =>
        systemFonts.Value.Select(font => font.Value).FirstOrDefault(font => font.HasCharacter(codePoint));

    /// <summary>
    /// Returns the font of the game in the given weight and width. Opens its file if this is the first use.
    /// </summary>
    private FontFile GetOpenSans(FontFace face)
    {
        if (openSansFonts.TryGetValue(face, out var knownFont))
            return knownFont;

        string family = face.Condensed ? "OpenSans_Condensed" : "OpenSans";
        string weight = face.Weight switch
        {
            >= 800 => "ExtraBold",
            >= 700 => "Bold",
            _ => "SemiBold",
        };
        var font = new FontFile(Path.Combine(AppContext.BaseDirectory, "fonts", $"{family}-{weight}.ttf"));
        openSansFonts[face] = font;
        return font;
    }

    /// <summary>Lists all font files of the operating system and of the player, the preferred ones first.</summary>
    private static Lazy<FontFile>[] FindSystemFonts()
    {
        string home = Environment.GetFolderPath(Environment.SpecialFolder.UserProfile);
        string[] folders =
        [
            Environment.GetFolderPath(Environment.SpecialFolder.Fonts),
            "/usr/share/fonts",
            "/usr/local/share/fonts",
            Path.Combine(home, ".local/share/fonts"),
            "/System/Library/Fonts",
            "/Library/Fonts",
        ];
        var withSubfolders = new EnumerationOptions { RecurseSubdirectories = true };
        return folders
            .Where(Directory.Exists)
            .SelectMany(folder => Directory.EnumerateFiles(folder, "*", withSubfolders))
            .Where(path => Path.GetExtension(path).ToLowerInvariant() is ".ttf" or ".ttc" or ".otf")
            .OrderBy(PreferenceOf)
            .ThenBy(path => path, StringComparer.Ordinal)
            .Select(path => new Lazy<FontFile>(() => new FontFile(path)))
            .ToArray();
    }

    /// <summary>Returns the font's place in <see cref="PreferredFonts"/>. The best font has 0.</summary>
    private static int PreferenceOf(string path)
    {
        string file = Path.GetFileName(path);
        int index = Array.FindIndex(PreferredFonts, name => file.StartsWith(name, StringComparison.OrdinalIgnoreCase));
        return index < 0 ? PreferredFonts.Length : index;
    }
}
