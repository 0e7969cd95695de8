using System.Globalization;
using System.Text;
using nietras.SeparatedValues;

namespace Orvane.Engine;

/// <summary>
/// The texts of the game in the current language, by their keys. Labels update themselves when the language or the
/// texts change.
/// </summary>
public sealed class Localization
{
    private const string FallbackLanguage = "English";
    private const int DoesNotFit = -1;

    // For each key, its text in each of the languages.
    private Dictionary<string, string[]> texts = [];
    private string[] languages = [];
    private string language = FallbackLanguage;
    private int version;

    /// <summary>Names of all languages, in the order of the table's columns.</summary>
    public static IReadOnlyList<string> Languages => State.languages;

    /// <summary>Name of the current language. Texts that it does not have are shown in English.</summary>
    public static string Language
    {
        get => State.language;
        set
        {
            State.language = value;
            State.version++;
        }
    }

    /// <summary>Rises whenever the language or the texts change.</summary>
    internal static int Version => State.version;

    internal static IEnumerable<string> Keys => State.texts.Keys;

    private static Localization State => Client.State<Localization>();

    /// <summary>
    /// Replaces all texts with those of a CSV table. The first column has the keys, and each other column is a language
    /// whose name is in the first row.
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
            string key = row[0].ToString();
            string[] textsOfKey = new string[languages.Length];
            for (int i = 0; i < languages.Length; i++)
            {
                // Rows may end early if the last languages have no text.
                int column = i + 1;
                textsOfKey[i] = column < row.ColCount ? row[column].ToString().Replace("\\n", "\n") : "";
            }

            texts[key] = textsOfKey;
        }

        texts.Remove("");
        State.texts = texts;
        State.languages = languages;
        State.version++;
    }

    public static void Load(byte[] csv) => Load(Encoding.UTF8.GetString(csv));

    public static bool Has(string? key) => key is not null && State.texts.ContainsKey(key);

    /// <summary>Returns the text of a key, or the key itself if it is unknown.</summary>
    public static string Get(string? key)
    {
        var state = State;
        if (key is null || !state.texts.TryGetValue(key, out var textsOfKey))
            return key ?? "";
        return state.FindText(textsOfKey, state.language) ?? state.FindText(textsOfKey, FallbackLanguage) ?? "";
    }

    /// <summary>
    /// Returns the text of a key, with the values in place of {0}, {1} and so on. {0:key|keys} becomes "key" if the
    /// value is 1, and "keys" for all other numbers.
    /// </summary>
    public static string Format(string? key, params ReadOnlySpan<object?> values)
    {
        try
        {
            return string.Format(PluralFormatter.Instance, Get(key), values);
        }
        catch (FormatException)
        {
            Log.Error($"The text \"{key}\" in {Language} is no format for {values.Length} values.");
            return Get(key);
        }
    }

    /// <summary>
    /// Does the same as <see cref="Format"/> for numbers, but writes the text into a buffer and allocates nothing.
    /// Returns the length of the text, or -1 if it does not fit into the buffer or has other placeholders than {0} and
    /// {0:format}.
    /// </summary>
    internal static int Write(Span<char> buffer, string key, params ReadOnlySpan<double> values)
    {
        // PERF: The methods of .NET allocate an object for each number until they have been called often.
        var rest = Get(key).AsSpan();
        int length = 0;
        while (true)
        {
            int start = rest.IndexOf('{');
            int end = rest.IndexOf('}');
            bool hasPlaceholder = start >= 0 && end > start;
            if (!hasPlaceholder)
                break;

            if (!rest[..start].TryCopyTo(buffer[length..]))
                return DoesNotFit;
            length += start;

            var placeholder = rest[(start + 1)..end];
            if (!TryWriteValue(buffer[length..], placeholder, values, out int valueLength))
                return DoesNotFit;
            length += valueLength;
            rest = rest[(end + 1)..];
        }

        bool hasSingleBrace = rest.ContainsAny('{', '}');
        if (hasSingleBrace || !rest.TryCopyTo(buffer[length..]))
            return DoesNotFit;
        return length + rest.Length;
    }

    /// <summary>Writes the number that a placeholder stands for.</summary>
    /// <param name="placeholder">The text between the braces: a digit, or a digit, a colon and a format.</param>
    private static bool TryWriteValue(
        Span<char> buffer,
        ReadOnlySpan<char> placeholder,
        ReadOnlySpan<double> values,
        out int length
    )
    {
        length = 0;
        bool isSimple = placeholder is [_] or [_, ':', ..];
        if (!isSimple)
            return false;

        int valueIndex = placeholder[0] - '0';
        if (valueIndex < 0 || valueIndex >= values.Length)
            return false;
        var format = placeholder.Length > 2 ? placeholder[2..] : default;
        if (PluralFormatter.HasForms(format))
        {
            var form = PluralFormatter.ChooseForm(format, isOne: values[valueIndex] == 1);
            length = form.Length;
            return form.TryCopyTo(buffer);
        }

        return values[valueIndex].TryFormat(buffer, out length, format, CultureInfo.InvariantCulture);
    }

    /// <summary>Returns the text in a language, or null if there is none.</summary>
    private string? FindText(string[] textsOfKey, string language)
    {
        int index = Array.IndexOf(languages, language);
        return index >= 0 && textsOfKey[index].Length > 0 ? textsOfKey[index] : null;
    }
}
