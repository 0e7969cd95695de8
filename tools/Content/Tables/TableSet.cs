using System.Collections.Concurrent;
using System.Text.Json;
using Microsoft.VisualBasic.FileIO;
using Orvane.Game;

namespace Orvane.Content;

/// <summary>Contains the rows of all tables. Each table is a CSV file, or a folder with several CSV files.</summary>
public sealed class TableSet
{
    private const string TableFolder = "tables/";
    private const string LevelColumn = "level";

    private readonly Dictionary<KQ_ChartType, List<TableRow>> tables = [];
    private readonly ConcurrentDictionary<KQ_ChartType, ILookup<string?, TableRow>> rowsByLevel = [];
    private readonly string sourceFolder;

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
                build.Findings.AddError(source.FullPath, 1, $"KQ_ChartType has no table \"{name}\"");
            }
        }

        RemoveReplacedRows(
            generatedFiles: csvFiles.Where(source => source.IsGenerated).Select(source => source.FullPath).ToHashSet()
        );
        foreach (var source in csvFiles)
        {
            // The table "shop" can be the file service/shop.csv, or several files in the folder service/shop.
            if (source.Name.Split('/') is not ["service", var part, ..])
                continue;
            var rows = GetOrAdd(ServiceTables, Path.GetFileNameWithoutExtension(part));
            ReadRows(source.FullPath, rows, rowClass: null, isLevelTable: false, build.Findings);
        }
    }

    public static IReadOnlyList<KQ_ChartType> Types { get; } =
    [.. KQ_ChartFILE.a_vGlobalFILEs.Append(KQ_ChartFILE.OfLevel("")).SelectMany(file => file.m_vChartTypes)];

    public Dictionary<string, List<TableRow>> ServiceTables { get; } = [];

    public IEnumerable<IReadOnlyList<TableRow>> AllTables =>
        Types.Select(type => this[type]).Concat(ServiceTables.Values);

    public bool IsEmpty => tables.Values.All(rows => rows.Count == 0);

    /// <summary>Names of all levels. A level contains the monsters and the script of a stage.</summary>
    public IReadOnlyList<string> Levels =>
        field ??= [.. tables.Values.SelectMany(rows => rows).Select(row => row.Level).OfType<string>().Distinct()];

    /// <summary>
    /// Returns all rows of a table. Use <see cref="RowsForLevel"/> to get only the rows that apply to a certain level.
    /// </summary>
    public IReadOnlyList<TableRow> this[KQ_ChartType type] => tables.GetValueOrDefault(type) ?? [];

    /// <summary>Returns the name of a table's file, for example "item_grade" or "levels/spawn_group".</summary>
    public static string NameOf(KQ_ChartType type)
    {
        if (type == KQ_ChartType.Ancient_Skill_Liberate)
            return "ancient_skill_liberate";

        // Class and Trigger have the same numbers as other enum members, so ToString might return the wrong name.
        string name =
            type == KQ_ChartType.Class ? nameof(KQ_ChartType.Class)
            : type == KQ_ChartType.Trigger ? nameof(KQ_ChartType.Trigger)
            : $"{type}";

        string folder = IsLevelTable(type) ? "levels/" : "";
        return folder + JsonNamingPolicy.SnakeCaseLower.ConvertName(name);
    }

    /// <summary>
    /// Returns the rows of a level, and the rows that apply to all levels. If two rows have the same ID, only returns
    /// the row of the level.
    /// </summary>
    /// <param name="level">Null to return only the rows that apply to all levels.</param>
    public IEnumerable<TableRow> RowsForLevel(KQ_ChartType type, string? level)
    {
        var rows = rowsByLevel.GetOrAdd(type, _ => this[type].ToLookup(row => row.Level));
        var commonRows = rows[null];
        if (level == null)
            return commonRows;
        var ownRows = rows[level];
        return commonRows.ExceptBy(ownRows.Select(row => row.Id), row => row.Id).Concat(ownRows);
    }

    public string FirstFileOf(KQ_ChartType type)
    {
        var rows = this[type];
        return rows.Count > 0 ? rows[0].File : Path.Combine(sourceFolder, $"{TableFolder}{NameOf(type)}.csv");
    }

    private static bool IsLevelTable(KQ_ChartType type) => type > KQ_ChartType.GlobalEnd;

    /// <summary>
    /// Removes generated rows if there is a handmade one with the same id, or if the level has handmade monsters.
    /// </summary>
    private void RemoveReplacedRows(HashSet<string> generatedFiles)
    {
        bool IsGenerated(TableRow row) => generatedFiles.Contains(row.File);

        var levelsWithHandmadeMonsters = GetOrAdd(tables, KQ_ChartType.Spawn)
            .Where(row => !IsGenerated(row))
            .Select(row => row.Level)
            .ToHashSet();
        foreach (var rows in tables.Values)
        {
            rows.RemoveAll(row =>
                row.Level != null && IsGenerated(row) && levelsWithHandmadeMonsters.Contains(row.Level)
            );
            foreach (var generatedRow in rows.FindAll(row => row.Level == null && IsGenerated(row)))
            {
                if (rows.Find(row => row.Id == generatedRow.Id && !IsGenerated(row)) is not { } handmadeRow)
                    continue;

                // Put the handmade row at the position of the generated row, because some screens show rows in the
                // order of the table.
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

        // If a line belongs to several levels, create a row for each level.
        string?[] levels = [null];
        if (isLevelTable && filledCells.Remove(LevelColumn, out string? levelNames))
            levels = levelNames.Split(' ');
        return levels.Select(level => new TableRow(file, line, filledCells) { Level = level });
    }

    private static string[]? SplitCells(string line)
    {
        // Split is much faster than the parser, but does not support quotation marks.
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
