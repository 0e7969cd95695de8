using System.Collections.Concurrent;

namespace Orvane.Game.Tests;

/// <summary>
/// Loads tables into the current client: the game's own tables, which are decoded once for all tests, or a few rows
/// that the test defines.
/// </summary>
public static class TestTables
{
    private static readonly ConcurrentDictionary<string, Lazy<JsonNode>> Documents = [];

    public static KQ_GlobalChartMGR Charts => KQ_GlobalChartMGR.a_inst;

    /// <summary>Loads all global tables of the built content.</summary>
    public static void Load() => Charts.LoadNow(Built);

    /// <summary>Loads only the given global tables and builds their indexes. A row is written "iID=1 fLC=2".</summary>
    public static void Load(params (KQ_ChartType Type, string[] Rows)[] tables) =>
        Charts.LoadNow(file => Document(file, tables));

    /// <summary>Loads the tables of a level from the built content.</summary>
    public static void LoadLevel(string chartPath) => LoadLevel(KQ_ChartFILE.OfLevel(chartPath), Built);

    /// <summary>Loads only the given tables of a level, and builds their indexes.</summary>
    public static void LoadLevel(params (KQ_ChartType Type, string[] Rows)[] tables) =>
        LoadLevel(KQ_ChartFILE.OfLevel(""), file => Document(file, tables));

    /// <summary>Replaces one global table without building the indexes again.</summary>
    public static void ReplaceTable(KQ_ChartType type, params string[] rows) =>
        Charts.GetChartDB(type)!.Load(JsonNode.Array(rows.Select(Row)), type);

    /// <summary>Creates a single row that belongs to no table. See <see cref="Row"/>.</summary>
    public static T CreateRow<T>(string row)
        where T : KQ_ChartData, new()
    {
        var made = new T();
        made.Load(Row(row));
        return made;
    }

    /// <summary>Writes a formula row that contains only these parameters.</summary>
    public static string FormulaRow(KQ_StatType type, params float[] parameters) =>
        $"iID={(int)type + 1} iParamCount={parameters.Length} "
        + string.Join(' ', parameters.Select((value, i) => $"fParam{i}={value}"));

    /// <summary>Writes a row of a table file: <c>Row("iID=1 fLC=2")</c>.</summary>
    public static JsonNode Row(string cells)
    {
        var row = JsonNode.Object();
        foreach (
            string[] cell in cells.Split(' ', StringSplitOptions.RemoveEmptyEntries).Select(cell => cell.Split('='))
        )
        {
            KQ_JSONCtrl.Set(row, cell[0], cell[1]);
        }
        return row;
    }

    /// <summary>Writes the contents of a table file. Tables that belong to other files are left out.</summary>
    public static JsonNode Document(KQ_ChartFILE file, params (KQ_ChartType Type, string[] Rows)[] tables)
    {
        var document = JsonNode.Object();
        foreach (var (type, rows) in tables.Where(table => file.m_vChartTypes.Contains(table.Type)))
            document[file.m_vChartNames[Array.IndexOf(file.m_vChartTypes, type)]] = JsonNode.Array(rows.Select(Row));
        return document;
    }

    private static void LoadLevel(KQ_ChartFILE file, Func<KQ_ChartFILE, JsonNode> documentOf)
    {
        KQ_GameMGR.a_inst.LoadNow(file, documentOf(file));
        KQ_GameMGR.a_inst.ArrangeLevel();
    }

    private static JsonNode Built(KQ_ChartFILE file) =>
        Documents
            .GetOrAdd(file.m_strFileName, name =>
                new(() =>
                    KQ_JSONCtrl.LoadFromFile(
                        Repository.BuiltContent + KQ_ChartMGR.m_strCHART_PATH + name + KQ_ChartMGR.m_strChartExt
                    )
                )
            )
            .Value;
}
