using System.Collections.Concurrent;
using System.Text.Json;
using Microsoft.VisualBasic.FileIO;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>
/// The rows of all tables. A table is the file "tables/NAME.csv", or all files in the folder "tables/NAME". Level
/// tables are in "tables/levels", and those for the service in "service".
/// </summary>
public sealed class TableSet
{
    private const string TableFolder = "tables/";
    private const string LevelColumn = "level";

    private readonly Dictionary<KQ_ChartType, List<TableRow>> tables = [];
    private readonly ConcurrentDictionary<KQ_ChartType, ILookup<string?, TableRow>> rowsByLevel = [];
    private readonly string sourceFolder;

    /// <summary>Reads all tables. Reports files that can't be read.</summary>
    public TableSet(ContentBuild build)
    {
        sourceFolder = build.SourceFolder;
        var typesByName = Types.ToDictionary(NameOf);
        var csvFiles = build.Sources.Where(source => Path.GetExtension(source.Name) == ".csv").ToList();
        foreach (var source in csvFiles)
        {
            if (!source.Name.StartsWith(TableFolder, StringComparison.Ordinal))
                continue;
            string name = source.Name[TableFolder.Length..^".csv".Length];
            string folder = name[..Math.Max(0, name.LastIndexOf('/'))];
            if (typesByName.TryGetValue(name, out var type) || typesByName.TryGetValue(folder, out type))
            {
                ReadRows(
                    source.FullPath,
                    GetOrAdd(tables, type),
                    KQ_ChartData.FindRowClass(type),
                    IsLevelTable(type),
                    build.Findings
                );
            }
            else
            {
                build.Findings.AddError(
                    source.FullPath,
                    1,
                    $"There is no table \"{name}\": see tables/README.md for the names"
                );
            }
        }

        RemoveReplacedRows(
            generatedFiles: csvFiles.Where(source => source.IsGenerated).Select(source => source.FullPath).ToHashSet()
        );
        foreach (var source in csvFiles)
        {
            // The second part is the name of a file or a folder.
            if (source.Name.Split('/') is not ["service", var part, ..])
                continue;
            var rows = GetOrAdd(ServiceTables, Path.GetFileNameWithoutExtension(part));
            ReadRows(source.FullPath, rows, rowClass: null, isLevelTable: false, build.Findings);
        }
    }

    public static IReadOnlyList<KQ_ChartType> Types { get; } =
    [.. KQ_ChartFILE.a_vGlobalFILEs.Append(KQ_ChartFILE.OfLevel("")).SelectMany(file => file.m_vChartTypes)];

    /// <summary>The tables that only the service reads, by their names.</summary>
    public Dictionary<string, List<TableRow>> ServiceTables { get; } = [];

    /// <summary>The tables of the game and of the service.</summary>
    public IEnumerable<IReadOnlyList<TableRow>> AllTables =>
        Types.Select(type => this[type]).Concat(ServiceTables.Values);

    public bool IsEmpty => tables.Values.All(rows => rows.Count == 0);

    /// <summary>Names of all levels, which are the maps of stages with their monsters.</summary>
    public IReadOnlyList<string> Levels =>
        field ??= [.. tables.Values.SelectMany(rows => rows).Select(row => row.Level).OfType<string>().Distinct()];

    /// <summary>All rows of a table. Of a level table, the rows of all levels.</summary>
    public IReadOnlyList<TableRow> this[KQ_ChartType type] => tables.GetValueOrDefault(type) ?? [];

    /// <summary>Returns the name of a table's file, for example "item_grade" or "levels/spawn_group".</summary>
    public static string NameOf(KQ_ChartType type)
    {
        // Two tables have the same numbers as other members of the enum, so ToString might return the wrong name.
        string name =
            type == KQ_ChartType.Class ? nameof(KQ_ChartType.Class)
            : type == KQ_ChartType.Trigger ? nameof(KQ_ChartType.Trigger)
            : $"{type}";

        // Some names already contain underscores, such as Ancient_Skill_Liberate.
        name = name.Replace("_S", "S").Replace("_L", "L");
        string folder = IsLevelTable(type) ? "levels/" : "";
        return folder + JsonNamingPolicy.SnakeCaseLower.ConvertName(name);
    }

    /// <summary>
    /// Returns the rows that the game sees while a level is played: those of the level, and those for all levels. A row
    /// of the level replaces one for all levels with the same id.
    /// </summary>
    /// <param name="level">The level, or null for only the rows for all levels.</param>
    public IEnumerable<TableRow> RowsForLevel(KQ_ChartType type, string? level)
    {
        var rows = rowsByLevel.GetOrAdd(type, _ => this[type].ToLookup(row => row.Level));
        var commonRows = rows[null];
        if (level == null)
            return commonRows;
        var ownRows = rows[level];
        return commonRows.ExceptBy(ownRows.Select(row => row.Id), row => row.Id).Concat(ownRows);
    }

    /// <summary>Returns the file in which a mistake of the whole table is reported.</summary>
    public string FileOf(KQ_ChartType type)
    {
        var rows = this[type];
        return rows.Count > 0 ? rows[0].File : Path.Combine(sourceFolder, $"{TableFolder}{NameOf(type)}.csv");
    }

    private static bool IsLevelTable(KQ_ChartType type) => type > KQ_ChartType.GlobalEnd;

    /// <summary>
    /// Removes generated rows that are replaced by handmade ones. A handmade row replaces the generated row with the
    /// same id. If someone has written the monsters of a level by hand, that level replaces the whole generated one.
    /// </summary>
    private void RemoveReplacedRows(HashSet<string> generatedFiles)
    {
        bool IsGenerated(TableRow row) => generatedFiles.Contains(row.File);

        var handmadeLevels = GetOrAdd(tables, KQ_ChartType.Spawn)
            .Where(row => !IsGenerated(row))
            .Select(row => row.Level)
            .ToHashSet();
        foreach (var rows in tables.Values)
        {
            rows.RemoveAll(row => row.Level != null && IsGenerated(row) && handmadeLevels.Contains(row.Level));
            foreach (var generatedRow in rows.FindAll(row => row.Level == null && IsGenerated(row)))
            {
                if (rows.Find(row => row.Id == generatedRow.Id && !IsGenerated(row)) is not { } handmadeRow)
                    continue;

                // The handmade row also gets the position of the generated one, because some screens show rows in
                // order.
                rows.Remove(handmadeRow);
                rows[rows.IndexOf(generatedRow)] = handmadeRow;
            }
        }
    }

    private static List<TableRow> GetOrAdd<TKey>(Dictionary<TKey, List<TableRow>> allTables, TKey key)
        where TKey : notnull
    {
        if (!allTables.TryGetValue(key, out var rows))
        {
            rows = [];
            allTables[key] = rows;
        }

        return rows;
    }

    /// <summary>Reads a CSV file. Its first line has the names of the columns, and lines with # are comments.</summary>
    /// <param name="rowClass">The game's class for the rows, or null if only the service reads them.</param>
    private static void ReadRows(string file, List<TableRow> rows, Type? rowClass, bool isLevelTable, Findings findings)
    {
        string[]? header = null;
        EnumColumns? enumColumns = null;
        foreach (var (index, text) in File.ReadAllLines(file).Index())
        {
            int line = index + 1;
            if (string.IsNullOrWhiteSpace(text) || text.StartsWith('#'))
                continue;
            if (SplitCells(text) is not { } cells)
            {
                findings.AddError(file, line, "A quotation mark is not closed");
            }
            else if (header == null)
            {
                header = cells;
                enumColumns = new EnumColumns(rowClass, header);
                foreach (var (column, count) in header.CountBy(column => column))
                {
                    if (count > 1)
                        findings.AddError(file, line, $"There are {count} columns with the name {column}");
                }
            }
            else if (cells.Length != header.Length)
            {
                findings.AddError(file, line, $"{cells.Length} cells instead of {header.Length}");
            }
            else
            {
                enumColumns!.ReplaceNames(cells, mistake => findings.AddError(file, line, mistake));
                rows.AddRange(CreateRows(file, line, header, cells, isLevelTable));
            }
        }
    }

    /// <summary>
    /// Creates the row for a line. A line of a level table can name several levels, separated by spaces. There is then
    /// a row for each.
    /// </summary>
    private static IEnumerable<TableRow> CreateRows(
        string file,
        int line,
        string[] header,
        string[] cells,
        bool isLevelTable
    )
    {
        OrderedDictionary<string, string> filledCells = [];
        foreach (var (column, text) in header.Zip(cells))
        {
            if (text != "")
                filledCells[column] = text;
        }

        string?[] levels = [null];
        if (isLevelTable && filledCells.Remove(LevelColumn, out string? levelNames))
            levels = levelNames.Split(' ');
        return levels.Select(level => new TableRow(file, line, filledCells) { Level = level });
    }

    /// <summary>Returns the cells of a line, or null if a quotation mark is not closed.</summary>
    private static string[]? SplitCells(string line)
    {
        // Most lines have no quotation marks. Splitting them is much faster than the parser.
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
