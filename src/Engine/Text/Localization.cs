using System.Globalization;
using System.Text;
using nietras.SeparatedValues;

namespace Orvane.Engine;

/// <summary>
/// The game's texts by key, in the current language. Localised labels follow a switch of language or table at once.
/// </summary>
public sealed class Localization
{
    private const string FallbackLanguage = "English";

    private Dictionary<string, string[]> texts = [];
    private string[] languages = [];
    private string language = FallbackLanguage;
    private int version;

    /// <summary>The table's languages, in the order of its columns.</summary>
    public static IReadOnlyList<string> Languages => State.languages;

    /// <summary>
    /// The name of the current language. A language that the table lacks, like an empty cell, shows English.
    /// </summary>
    public static string Language
    {
        get => State.language;
        set
        {
            State.language = value;
            State.version++;
        }
    }

    /// <summary>Changes whenever the texts do.</summary>
    internal static int Version => State.version;

    internal static IEnumerable<string> Keys => State.texts.Keys;

    private static Localization State => Client.State<Localization>();

    /// <summary>
    /// Replaces the whole table with a CSV text whose header is the key column and then one column a language.
    /// </summary>
    public static void Load(string csv)
    {
        using var reader = Sep.New(',')
            .Reader(options => options with { Unescape = true, DisableColCountCheck = true })
            .FromText(csv.TrimStart('\uFEFF'));
        string[] languages = [.. reader.Header.ColNames.Skip(1)];
        var texts = new Dictionary<string, string[]>();
        foreach (var row in reader)
        {
            var cells = new string[languages.Length];
            for (int i = 0; i < cells.Length; i++)
                cells[i] = i + 1 < row.ColCount ? row[i + 1].ToString().Replace("\\n", "\n") : "";
            texts[row[0].ToString()] = cells;
        }

        texts.Remove("");
        State.texts = texts;
        State.languages = languages;
        State.version++;
    }

    public static void Load(byte[] csv) => Load(Encoding.UTF8.GetString(csv));

    public static bool Has(string? key) => key is not null && State.texts.ContainsKey(key);

    /// <summary>The text of a key; a key that the table lacks is its own text.</summary>
    public static string Get(string? key)
    {
        var state = State;
        if (key is null || !state.texts.TryGetValue(key, out var cells))
            return key ?? "";
        return state.Cell(cells, state.language) ?? state.Cell(cells, FallbackLanguage) ?? "";
    }

    /// <summary>The text of a key as a composite format over the values.</summary>
    public static string Format(string? key, params ReadOnlySpan<object?> values)
    {
        try
        {
            return string.Format(CultureInfo.InvariantCulture, Get(key), values);
        }
        catch (FormatException)
        {
            Log.Error($"The text \"{key}\" in {Language} is no format for {values.Length} values.");
            return Get(key);
        }
    }

    /// <summary>
    /// As <see cref="Format"/>, without garbage. Gives the length, or -1 for a text that is too long or not so plain.
    /// </summary>
    internal static int Write(Span<char> room, string key, params ReadOnlySpan<double> values)
    {
        // PERF: the framework's composite formats box their values until their code has grown hot.
        var rest = Get(key).AsSpan();
        int length = 0;
        while (rest.IndexOf('{') is >= 0 and int open && rest.IndexOf('}') is int close && close > open)
        {
            var hole = rest[(open + 1)..close];
            int value = hole is [_] or [_, ':', ..] ? hole[0] - '0' : -1;
            if (value < 0 || value >= values.Length || !rest[..open].TryCopyTo(room[length..]))
                return -1;
            length += open;
            if (
                !values[value]
                    .TryFormat(
                        room[length..],
                        out int digits,
                        hole[Math.Min(2, hole.Length)..],
                        CultureInfo.InvariantCulture
                    )
            )
            {
                return -1;
            }
            length += digits;
            rest = rest[(close + 1)..];
        }

        return !rest.ContainsAny('{', '}') && rest.TryCopyTo(room[length..]) ? length + rest.Length : -1;
    }

    private string? Cell(string[] cells, string language) =>
        Array.IndexOf(languages, language) is >= 0 and int column && cells[column].Length > 0 ? cells[column] : null;
}
