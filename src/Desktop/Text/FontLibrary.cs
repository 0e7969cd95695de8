namespace Orvane.Desktop;

/// <summary>Finds the font for a character: Open Sans where it has the character, else one of the system's.</summary>
internal sealed class FontLibrary : IDisposable
{
    private const char KoreanLetter = '한';

    /// <summary>Starts of file names, best first: heavy sans cuts that sit well beside Open Sans SemiBold.</summary>
    private static readonly string[] Preferred =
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

    private readonly Dictionary<FontFace, FontFile> cuts = [];
    private readonly Dictionary<int, FontFile?> fallbacks = [];
    private readonly Lazy<Lazy<FontFile>[]> system = new(FindSystemFonts);
    private readonly Task preparing;

    // PERF: the language list shows Korean to every player, and finding and opening its font takes several frames.
    public FontLibrary() => preparing = Task.Run(() => FirstWith(KoreanLetter)?.Prepare(KoreanLetter));

    public FontFile For(int codePoint, FontFace face)
    {
        var own = Own(face);
        if (codePoint < ' ' || own.Has(codePoint))
            return own;
        if (!fallbacks.TryGetValue(codePoint, out var fallback))
            fallbacks[codePoint] = fallback = FirstWith(codePoint);
        return fallback ?? own;
    }

    public void Dispose()
    {
        Task.WaitAny(preparing);
        var opened = system.IsValueCreated
            ? system.Value.Where(font => font.IsValueCreated).Select(font => font.Value)
            : [];
        foreach (var font in cuts.Values.Concat(opened))
            font.Dispose();
    }

    private FontFile? FirstWith(int codePoint) =>
        system.Value.Select(font => font.Value).FirstOrDefault(font => font.Has(codePoint));

    private FontFile Own(FontFace face)
    {
        if (!cuts.TryGetValue(face, out var font))
        {
            string weight = face.Weight switch
            {
                >= 800 => "ExtraBold",
                >= 700 => "Bold",
                _ => "SemiBold",
            };
            string family = face.Condensed ? "OpenSans_Condensed" : "OpenSans";
            cuts[face] = font = new FontFile(Path.Combine(AppContext.BaseDirectory, "fonts", $"{family}-{weight}.ttf"));
        }

        return font;
    }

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
        var everywhere = new EnumerationOptions { RecurseSubdirectories = true };
        return folders
            .Where(Directory.Exists)
            .SelectMany(folder => Directory.EnumerateFiles(folder, "*", everywhere))
            .Where(path => Path.GetExtension(path).ToLowerInvariant() is ".ttf" or ".ttc" or ".otf")
            .OrderBy(Rank)
            .ThenBy(path => path, StringComparer.Ordinal)
            .Select(path => new Lazy<FontFile>(() => new FontFile(path)))
            .ToArray();
    }

    private static int Rank(string path)
    {
        int rank = Array.FindIndex(Preferred, start =>
            Path.GetFileName(path).StartsWith(start, StringComparison.OrdinalIgnoreCase)
        );
        return rank < 0 ? Preferred.Length : rank;
    }
}
