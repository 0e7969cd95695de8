using System.Text.RegularExpressions;

namespace Orvane.Testing;

/// <summary>
/// Shows the screen in another language until it is disposed. Texts that code has combined do not change with the
/// language, so this class finds their parts in the text table and translates them.
/// </summary>
public sealed partial class Translation : IDisposable
{
    private readonly string before = Localization.Language;
    private readonly Action putBack;
    private readonly List<(string From, string To)> phrases;

    public Translation(string language)
    {
        // Code may have replaced the text that belongs to a label's text key. A change of language would bring that
        // text back, so these labels are translated here.
        List<Label> labels =
        [
            .. Ui
                .Current.Canvas.Widgets.ToArray()
                .Select(placed => placed.Widget)
                .OfType<Label>()
                .Where(label =>
                    label.ReadsTags && Localization.Get(label.Owner.Get<LocalizedLabel>()?.Key) != label.Text
                ),
        ];
        var wordings = labels.ConvertAll(label => label.Wording);
        putBack = () => labels.Index().ToList().ForEach(one => one.Item.Wording = wordings[one.Index]);

        string[] keys = [.. Localization.Keys.SelectMany(key => new[] { key, key })];
        string[] from = [.. keys.Select((key, i) => Plural().Replace(FormatOf(key), i % 2 == 0 ? "$1" : "$2"))];
        Switch(language);
        phrases =
        [
            .. from.Zip(keys.Select(FormatOf))
                .Distinct()
                .Where(pair => pair.First.Any(char.IsAsciiLetter))
                .OrderByDescending(pair => Hole().Replace(pair.First, "").Length),
        ];
        labels.ForEach(label => label.Text = Translate(label.Text));
        Ui.Layout();
    }

    /// <summary>English words that are still on the screen, including the names of players.</summary>
    public IEnumerable<string> Left =>
        from placed in ScreenInspector.Foremost()
        let text = (placed.Widget as Label)?.PlainText ?? ""
        where !placed.Widget.Owner.FindAbove<Keycap>().Exists()
        from word in Word().Matches(text)
        select $"English: \"{word.Value}\" in {ScreenInspector.PathOf(placed.Widget.Owner)}";

    public void Dispose() => Switch(before);

    [GeneratedRegex(@"\{(\d+)[^}]*\}")]
    private static partial Regex Hole();

    // Matches a placeholder that chooses between the singular and the plural of a word.
    [GeneratedRegex(@"\{\d+:([^|}]*)\|([^}]*)\}")]
    private static partial Regex Plural();

    [GeneratedRegex(@"[A-Za-z][a-z]{2,}( [A-Za-z]+)*")]
    private static partial Regex Word();

    // Two texts have the placeholder "%1" instead of "{0}".
    private static string FormatOf(string key) => Localization.Get(key).Replace("%1", "{0}");

    private void Switch(string language)
    {
        Localization.Language = language;
        Ui.Layout();
        putBack();
        Ui.Layout();
    }

    private string Translate(string text)
    {
        foreach (var (from, to) in text.Any(char.IsAsciiLetter) ? phrases : [])
        {
            string[] parts = Hole().Split(from);
            if (
                parts.Where((_, i) => i % 2 == 0).Any(part => !text.Contains(part))
                || !Hole().Replace(from, "").Any(char.IsAsciiLetter)
            )
            {
                continue;
            }

            // A placeholder before a unit, as in "{0}d", is a number.
            string value = Hole().Replace(from, "").Count(char.IsAsciiLetter) > 2 ? "[^\n]+" : "[0-9.,]+";
            string pattern = string.Concat(
                parts.Select(
                    (part, i) =>
                        i % 2 == 0
                            ? Regex.Escape(part)
                            : $"(?<v{part}>{value}{(i == parts.Length - 2 && parts[^1] == "" ? "" : "?")})"
                )
            );
            if (Regex.Match(text, $"(?<![A-Za-z]){pattern}(?![A-Za-z])") is { Success: true } match)
            {
                string middle = Hole().Replace(to, hole => Translate(match.Groups["v" + hole.Groups[1].Value].Value));
                return Translate(text[..match.Index]) + middle + Translate(text[(match.Index + match.Length)..]);
            }
        }

        return text;
    }
}
