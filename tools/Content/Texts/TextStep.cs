using System.Text;
using System.Text.RegularExpressions;
using Microsoft.VisualBasic.FileIO;

namespace Orvane.Content;

/// <summary>
/// Merges all texts into a single table. The first column contains the text key, and each further column contains the
/// texts of one language.
/// </summary>
internal sealed partial class TextStep : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Import;

    public override void Run(ContentBuild build)
    {
        string[]? header = null;
        var table = new StringBuilder();

        // A handmade text replaces the generated one with the same key, so handmade texts are added first.
        var handmadeSourcesFirst = build
            .Sources.Where(source =>
                source.Name.StartsWith("text/", StringComparison.Ordinal)
                && source.Name.EndsWith(".csv", StringComparison.Ordinal)
            )
            .OrderBy(source => source.IsGenerated);
        foreach (var source in handmadeSourcesFirst)
        {
            var rows = ReadRows(source, build.Findings);
            if (rows.Count == 0)
                continue;
            string[] ownHeader = rows[0].Cells;
            if (header == null)
            {
                header = ownHeader;
                AppendRow(table, header);
            }

            if (!ownHeader.SequenceEqual(header))
            {
                build.Findings.AddError(source.FullPath, 1, $"The first line must be {string.Join(',', header)}");
                continue;
            }

            foreach (var (line, cells) in rows.Skip(1))
            {
                bool isReplaced = source.IsGenerated && build.TextKeys.Contains(cells[0]);
                if (!isReplaced)
                    AddText(build, table, header, source, line, cells);
            }
        }

        byte[] bytes = Encoding.UTF8.GetBytes(table.ToString());
        string fingerprint = ContentBuild.FingerprintOf(bytes);
        build.Assets.Add(
            new PackedAsset("KQ_LOCALIZATION", "text", build.SourceFolder, fingerprint, Read: () => bytes)
        );
    }

    private static void AddText(
        ContentBuild build,
        StringBuilder table,
        string[] header,
        SourceFile source,
        int line,
        string[] cells
    )
    {
        string key = cells[0];
        bool isNewKey = build.TextKeys.Add(key);
        string? mistake = isNewKey
            ? FindMistake(cells, header) ?? PageStep.FindMistakeInAddresses(cells, build)
            : $"The key \"{key}\" already exists, in this or another file";
        if (mistake != null)
        {
            build.Findings.AddError(source.FullPath, line, mistake);
            return;
        }

        AppendRow(table, cells);
        build.TextArguments[key] = Placeholder()
            .Matches(cells[^1])
            .Select(match => int.Parse(match.Groups[1].Value) + 1)
            .DefaultIfEmpty()
            .Max();
    }

    private static string? FindMistake(string[] cells, string[] header)
    {
        string[] texts = cells[1..];
        if (cells.Length != header.Length)
            return $"{cells.Length} cells instead of {header.Length}: put texts with commas in double quotes";

        if (texts.Contains("") && texts.Any(text => text != ""))
            return "The text is missing in one of the languages";
        if (texts.Select(PlaceholdersOf).Distinct().Count() > 1)
            return "All languages need the same placeholders, such as {0}";
        return texts.Select(Wording.FindMistake).FirstOrDefault(mistake => mistake != null);
    }

    /// <summary>
    /// Returns the numbers of all placeholders in a text, in ascending order and without repetitions. For example,
    /// returns "0 1" for the text "{1} of {0}".
    /// </summary>
    private static string PlaceholdersOf(string text) =>
        string.Join(' ', Placeholder().Matches(text).Select(match => match.Groups[1].Value).Distinct().Order());

    private static List<(int Line, string[] Cells)> ReadRows(SourceFile source, Findings findings)
    {
        var rows = new List<(int, string[])>();
        string[] lines = File.ReadAllLines(source.FullPath);
        for (int i = 0; i < lines.Length; i++)
        {
            using var parser = new TextFieldParser(new StringReader(lines[i]))
            {
                Delimiters = [","],
                CommentTokens = ["#"],
                TrimWhiteSpace = false,
            };
            try
            {
                if (parser.ReadFields() is { } cells)
                    rows.Add((i + 1, cells));
            }
            catch (MalformedLineException)
            {
                findings.AddError(
                    source.FullPath,
                    i + 1,
                    "A double quote is not closed on this line; write \\n for a line break"
                );
            }
        }

        return rows;
    }

    private static void AppendRow(StringBuilder table, string[] cells) =>
        table.AppendJoin(',', cells.Select(QuoteIfNeeded)).Append('\n');

    private static string QuoteIfNeeded(string cell)
    {
        bool needsQuotes = cell.AsSpan().ContainsAny(",\"");
        return needsQuotes ? $"\"{cell.Replace("\"", "\"\"")}\"" : cell;
    }

    [GeneratedRegex(@"\{(\d+)")]
    private static partial Regex Placeholder();
}
