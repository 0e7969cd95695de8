using System.Collections.Concurrent;
using System.Text.Json;
using Microsoft.VisualBasic.FileIO;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// The sources of all tables: "tables/NAME.csv" or the files of "tables/NAME/", and the same under "tables/levels/".
/// </summary>
public sealed class TableSet
{
    private const string Folder = "tables/";
    private const string LevelColumn = "level";

    private readonly Dictionary<KQ_ChartType, List<TableRow>> tables = [];
    private readonly ConcurrentDictionary<KQ_ChartType, ILookup<string?, TableRow>> byLevel = [];
    private readonly string sourceFolder;

    public TableSet(ContentBuild build)
    {
        sourceFolder = build.SourceFolder;
        var typesByName = Types.ToDictionary(NameOf);
        foreach (var source in build.Sources.Where(source => source.Name.StartsWith(Folder, StringComparison.Ordinal)))
        {
            if (Path.GetExtension(source.Name) != ".csv")
                continue;
            string name = source.Name[Folder.Length..^".csv".Length];
            if (
                typesByName.TryGetValue(name, out var type)
                || typesByName.TryGetValue(name[..Math.Max(0, name.LastIndexOf('/'))], out type)
            )
            {
                Read(source.FullPath, RowsOf(tables, type), IsOfLevel(type), build.Findings);
            }
            else
            {
                build.Findings.Error(
                    source.FullPath,
                    1,
                    $"There is no table \"{name}\": see tables/README.md for the names"
                );
            }
        }

        DropReplacedRows(
            build.Sources.Where(source => source.IsGenerated).Select(source => source.FullPath).ToHashSet()
        );
        foreach (var source in build.Sources)
        {
            if (source.Name.Split('/') is ["service", var name, ..] && Path.GetExtension(source.Name) == ".csv")
            {
                Read(
                    source.FullPath,
                    RowsOf(OfService, Path.GetFileNameWithoutExtension(name)),
                    ofLevel: false,
                    build.Findings
                );
            }
        }
    }

    public static IReadOnlyList<KQ_ChartType> Types { get; } =
    [.. KQ_ChartFILE.a_vGlobalFILEs.Append(KQ_ChartFILE.OfLevel("")).SelectMany(file => file.m_vChartTypes)];

    /// <summary>
    /// The tables that only the service reads, by name: "service/NAME.csv" or the files of "service/NAME/".
    /// </summary>
    public Dictionary<string, List<TableRow>> OfService { get; } = [];

    /// <summary>The game's tables and the service's.</summary>
    public IEnumerable<IReadOnlyList<TableRow>> All => Types.Select(type => this[type]).Concat(OfService.Values);

    public bool IsEmpty => tables.Values.All(rows => rows.Count == 0);

    /// <summary>The names of the levels that have rows of their own.</summary>
    public IReadOnlyList<string> Levels =>
        field ??= [.. tables.Values.SelectMany(rows => rows).Select(row => row.Level).OfType<string>().Distinct()];

    public IReadOnlyList<TableRow> this[KQ_ChartType type] => tables.GetValueOrDefault(type) ?? [];

    public static bool IsOfLevel(KQ_ChartType type) => type > KQ_ChartType.GlobalEnd;

    /// <summary>The table type in lower case with underscores: "item_grade", "levels/spawn_group".</summary>
    public static string NameOf(KQ_ChartType type)
    {
        // The start marks of the two ranges share their values with these tables.
        string name =
            type == KQ_ChartType.Class ? nameof(KQ_ChartType.Class)
            : type == KQ_ChartType.Trigger ? nameof(KQ_ChartType.Trigger)
            : $"{type}";
        return (IsOfLevel(type) ? "levels/" : "")
            + JsonNamingPolicy.SnakeCaseLower.ConvertName(name.Replace("_S", "S").Replace("_L", "L"));
    }

    /// <summary>
    /// The rows that the game sees of a table while that level is played. Its own replace those for every level.
    /// </summary>
    public IEnumerable<TableRow> Rows(KQ_ChartType type, string? level)
    {
        var rows = byLevel.GetOrAdd(type, _ => this[type].ToLookup(row => row.Level));
        return level == null
            ? rows[null]
            : rows[null].ExceptBy(rows[level].Select(row => row.Id), row => row.Id).Concat(rows[level]);
    }

    /// <summary>Where to report what a table lacks.</summary>
    public string FileOf(KQ_ChartType type) =>
        this[type] is [var first, ..] ? first.File : Path.Combine(sourceFolder, $"{Folder}{NameOf(type)}.csv");

    /// <summary>
    /// A level whose spawns are written by hand replaces the whole generated one of its name, any other row the
    /// generated one of its id.
    /// </summary>
    private void DropReplacedRows(HashSet<string> generated)
    {
        var levels = RowsOf(tables, KQ_ChartType.Spawn)
            .Where(row => !generated.Contains(row.File))
            .Select(row => row.Level)
            .ToHashSet();
        foreach (var rows in tables.Values)
        {
            rows.RemoveAll(row => row.Level != null && generated.Contains(row.File) && levels.Contains(row.Level));
            foreach (var made in rows.FindAll(row => row.Level == null && generated.Contains(row.File)))
            {
                // It takes the place too, since screens show the order.
                if (
                    rows.Find(row => row.Id == made.Id && !generated.Contains(row.File)) is { } written
                    && rows.Remove(written)
                )
                {
                    rows[rows.IndexOf(made)] = written;
                }
            }
        }
    }

    private static List<TableRow> RowsOf<TKey>(Dictionary<TKey, List<TableRow>> all, TKey table)
        where TKey : notnull => all.TryGetValue(table, out var earlier) ? earlier : all[table] = [];

    private static void Read(string file, List<TableRow> rows, bool ofLevel, Findings findings)
    {
        string[]? header = null;
        foreach (var (index, line) in File.ReadAllLines(file).Index())
        {
            if (string.IsNullOrWhiteSpace(line) || line.StartsWith('#'))
                continue;
            if (Split(line) is not { } cells)
            {
                findings.Error(file, index + 1, "A quotation mark is not closed");
            }
            else if (header == null)
            {
                header = cells;
                foreach (var twice in header.CountBy(column => column).Where(column => column.Value > 1))
                    findings.Error(file, index + 1, $"The column {twice.Key} stands here twice");
            }
            else if (cells.Length != header.Length)
            {
                findings.Error(file, index + 1, $"{cells.Length} cells instead of {header.Length}");
            }
            else
            {
                rows.AddRange(MakeRows(file, index + 1, header.Zip(cells), ofLevel));
            }
        }
    }

    /// <summary>One, or one for each level that it names.</summary>
    private static IEnumerable<TableRow> MakeRows(
        string file,
        int line,
        IEnumerable<(string Column, string Text)> cells,
        bool ofLevel
    )
    {
        OrderedDictionary<string, string> filled = [];
        foreach (var (column, text) in cells.Where(cell => cell.Text != ""))
            filled[column] = text;
        string?[] levels = [null];
        if (ofLevel && filled.Remove(LevelColumn, out string? named))
            levels = named.Split(' ');
        return levels.Select(level => new TableRow(file, line, filled) { Level = level });
    }

    private static string[]? Split(string line)
    {
        if (!line.Contains('"'))
            return line.Split(',', StringSplitOptions.TrimEntries);
        using var parser = new TextFieldParser(new StringReader(line)) { Delimiters = [","] };
        try
        {
            return parser.ReadFields();
        }
        catch (MalformedLineException)
        {
            return null;
        }
    }
}
