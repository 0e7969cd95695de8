using System.Text;
using System.Text.RegularExpressions;
using Microsoft.VisualBasic.FileIO;

namespace Orvane.Content;

/// <summary>
/// Joins the files of text/ into the one table that the game reads, and checks that every language is whole.
/// </summary>
internal sealed partial class TextStep : ContentStep
{
    public override ContentPhase Phase => ContentPhase.Import;

    public override void Run(ContentBuild build)
    {
        string[]? header = null;
        var table = new StringBuilder();
        foreach (
            var source in build
                .Sources.Where(source =>
                    source.Name.StartsWith("text/", StringComparison.Ordinal)
                    && source.Name.EndsWith(".csv", StringComparison.Ordinal)
                )
                .OrderBy(source => source.IsGenerated)
        )
        {
            var rows = ReadRows(source, build.Findings);
            if (rows.Count == 0)
                continue;
            if (header == null)
                Append(table, header = rows[0].Cells);
            if (!rows[0].Cells.SequenceEqual(header))
            {
                build.Findings.Error(source.FullPath, 1, $"The first line must be {string.Join(',', header)}");
                continue;
            }

            // A hand-written text replaces the generated one of its key.
            foreach (
                var (line, cells) in rows.Skip(1)
                    .Where(row => !source.IsGenerated || !build.TextKeys.Contains(row.Cells[0]))
            )
            {
                if ((FaultOf(cells, header, build.TextKeys) ?? PageStep.FaultOf(cells, build)) is { } fault)
                {
                    build.Findings.Error(source.FullPath, line, fault);
                }
                else
                {
                    Append(table, cells);
                    build.TextArguments[cells[0]] = Placeholder()
                        .Matches(cells[^1])
                        .Select(match => int.Parse(match.Groups[1].Value) + 1)
                        .DefaultIfEmpty()
                        .Max();
                }
            }
        }

        byte[] bytes = Encoding.UTF8.GetBytes(table.ToString());
        build.Assets.Add(
            new PackedAsset("KQ_LOCALIZATION", "text", build.SourceFolder, ContentBuild.FingerprintOf(bytes), () =>
                bytes
            )
        );
    }

    private static string? FaultOf(string[] cells, string[] header, HashSet<string> keys)
    {
        if (!keys.Add(cells[0]))
            return $"\"{cells[0]}\" is in this or another file already";
        if (cells.Length != header.Length)
            return $"{cells.Length} cells instead of {header.Length}: put texts with commas in double quotes";
        if (cells.Skip(1).Any(text => text == "") && cells.Skip(1).Any(text => text != ""))
            return "A language has no text";
        if (cells.Skip(1).Select(PlaceholdersOf).Distinct().Count() > 1)
            return "The languages differ in their {0} placeholders";
        return cells.Skip(1).Select(Wording.FaultOf).FirstOrDefault(fault => fault != null);
    }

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
                findings.Error(
                    source.FullPath,
                    i + 1,
                    "A double quote is not closed on this line; write \\n for a line break"
                );
            }
        }

        return rows;
    }

    private static void Append(StringBuilder table, string[] cells) =>
        table
            .AppendJoin(
                ',',
                cells.Select(cell => cell.AsSpan().ContainsAny(",\"") ? $"\"{cell.Replace("\"", "\"\"")}\"" : cell)
            )
            .Append('\n');

    [GeneratedRegex(@"\{(\d+)")]
    private static partial Regex Placeholder();
}
