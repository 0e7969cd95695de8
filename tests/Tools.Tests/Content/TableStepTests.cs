using Orvane.Content;
using Orvane.Game;
using Orvane.Wire;

namespace Orvane.Tools.Tests;

/// <summary>
/// The build checks the tables. These tests change a copy of the game's own tables, because most rules are about how
/// tables fit together.
/// </summary>
public sealed class TableStepTests : IDisposable
{
    // Each mistake changes a cell in the first row that has a certain value. The build must report the line of that row
    // with these words.
    private static readonly Mistake[] Mistakes =
    [
        new("level.csv", "iID=5", "lEXP=1.5", "lEXP must be a whole number"),
        new("buff_option.csv", "iID=1", "fRate=12.5", "fRate must be a whole number"),
        new("resource.csv", "iID=1", "btKind=256", "from 0 to 255"),
        new("resource.csv", "iID=3", "iID=2", "iID 2 is taken by resource.csv, line 4"),
        new("resource.csv", "iID=4", "iID=", "iID must be above 0"),
        new("resource.csv", "iID=101", "strNameKey=text_key_nothing", "There is no text"),
        new("formula/tuning.csv", "iID=137", "fParam1=4", "does not read fParam1"),
        new("formula/tuning.csv", "iID=139", "iParamCount=2", "needs exactly 1 parameters"),
        new("formula/tuning.csv", "iID=102", "fParam0=3", "must be 2 for Perfect"),
        new("core_level.csv", "iID=40", "fLC=1", "lower than in the core level before"),
        new("core_level.csv", "iID=299", "iID=400", "count up from 1"),
        new("class.csv", "iID=2", "iPart3=7", "iPart3 names row 7 of item"),
        new("link_resource.csv", "iID=1", "iShopTabType=", "Exactly one of"),
        new("item_option.csv", "iID=11", "iID=1000", "stay below 1000"),
        new("item_group/ancient.csv", "iID=21101", "iElement=Thunder", "order of class, then element"),
        new("char_skill/1_classes.csv", "iID=100001", "fOverForceFinalRate=", "multiplies the damage"),
        new("char_skill/1_classes.csv", "iID=100011", "btUseStat0=", "pair with the wrong rates"),
        new("stage.csv", "iID=10200", "btAddRewardsType=", "must be none"),
        new("stage.csv", "iID=10400", "btType=mercenary", "No class is marked [ModeOf(KQ_StageType.mercenary)]"),
        new("stage.csv", "iID=10300", "lGoldinfo=5", "A sweep pays by lGoldinfo"),
        new("stage.csv", "iID=10900", "lEXPinfo=5", "A sweep pays by lEXPinfo"),
        new("stage.csv", "iID=10500", "fTime1=1", "must rise"),
        new("stage.csv", "iID=10600", "iChapter=2", "world map shows only"),
        new("stage.csv", "iID=10700", "strChartPath=nowhere", "No row of tables/levels"),
        // Another mistake in this list breaks the script of level stage_11000.
        new("stage.csv", "iID=11200", "strChartPath=stage_11000", "stage_11000 never comes to an exit"),
        new("levels/spawn.csv", "level=stage_10100", "iID=10000", "Above 9999"),
        new("levels/spawn.csv", "level=stage_10800", "iUnitID=13", "iUnitID names row 13"),
        new("levels/trigger.csv", "level=stage_10900", "btType=timer", "does not support triggers"),
        new("levels/trigger.csv", "level=stage_11000", "iTrap0=1", "never completes"),
        new("levels/action.csv", "level=stage_11100", "iParam2=77", "has no spawn rows"),
        new("levels/action.csv", "level=stage_11200", "btType=13", "no action of this kind"),
    ];

    // The units and the scripts of all generated levels.
    private const string Spawns = "../generated/tables/levels/spawn/campaign.csv";
    private const string Actions = "../generated/tables/levels/action/campaign.csv";

    private static readonly string Content = Path.Combine(Repository.Root, "content");

    private readonly TempFolder folder = new();

    public TableStepTests()
    {
        Copy("bundles.xml");
        foreach (string subfolder in (string[])["tables", "text", "pages", "generated/tables", "generated/text"])
        {
            string path = Path.Combine(Content, subfolder);
            foreach (string file in Directory.GetFiles(path, "*", SearchOption.AllDirectories))
                Copy(Path.GetRelativePath(Content, file));
        }
    }

    private string Source => Path.Combine(folder.Path, "source");

    private string Output => Path.Combine(folder.Path, "output");

    public void Dispose() => folder.Dispose();

    /// <summary>
    /// The list "Mistakes" breaks each rule of the tables once. For example, a level needs 1.5 experience points.
    /// </summary>
    [Fact]
    public void Each_mistake_in_the_tables_is_reported_with_its_line()
    {
        // A build takes seconds, so make all mistakes before a single build.
        var lineOf = Mistakes.ToDictionary(
            mistake => mistake,
            mistake => ChangeCellAndGetLine(mistake.File, mistake.Row, mistake.Cell)
        );

        var reports = BuildAndFindMistakes();

        Assert.All(Mistakes, mistake =>
        {
            var reportsOfLine = reports.Where(report =>
                report.File == PathOfTable(mistake.File) && report.Line == lineOf[mistake]
            );
            Assert.Contains(reportsOfLine, report => report.Message.Contains(mistake.ExpectedReport));
        });
    }

    /// <summary>The levels of the second chapter are generated. A handmade level can replace each of them.</summary>
    [Fact]
    public void A_handmade_level_replaces_all_units_of_the_generated_one()
    {
        CopyHandmadeLevelToSecondChapter();

        Assert.Empty(BuildAndFindMistakes());

        // This is the replaced level. Most units of the generated one had ids above 1000.
        string file = Path.Combine(Output, "Charts/stage/stage_20800.quib");
        var units = KQ_JSONCtrl.LoadFromFile(file).Rows("KQ_UNIT_CHART");
        Assert.All(units, unit => Assert.InRange(KQ_JSONCtrl.GetINT(unit, "iID"), 1, 99));
    }

    [Fact]
    public void A_unit_beside_the_ground_is_reported_because_heroes_cannot_reach_it()
    {
        CopyWalkableGround();

        // Move one of many units far away. All others can be reached.
        int lineOfUnit = ChangeCellAndGetLine(Spawns, "level=stage_30300 iID=1101", "fPosX=90");

        Assert.Equal(lineOfUnit, Assert.Single(FindUnreachableUnits()).Line);
    }

    [Fact]
    public void Everything_behind_a_gate_that_never_opens_is_reported()
    {
        CopyWalkableGround();
        var enemiesInFrontOfGate = FindLines(Spawns, "level=stage_30100 iGroupID=11");
        var markBehindGate = FindLines(Spawns, "level=stage_30100 iGroupID=61");
        var enemiesBehindGate = FindLines(Spawns, "level=stage_30100 iGroupID=13");

        // The first cutscene of this level opens the gate.
        RemoveRow(Actions, $"level=stage_30100 btType={(int)KQ_ActionType.cutscene}");

        var unreachableLines = FindUnreachableUnits().Select(report => report.Line).ToList();
        Assert.All(enemiesInFrontOfGate, line => Assert.DoesNotContain(line, unreachableLines));
        // When heroes touch this mark, the next enemies appear. So they must be able to reach it.
        Assert.All(markBehindGate, line => Assert.Contains(line, unreachableLines));
        Assert.All(enemiesBehindGate, line => Assert.Contains(line, unreachableLines));
    }

    /// <summary>Copies stage_10800 to stage_20800, which is in the second chapter.</summary>
    private void CopyHandmadeLevelToSecondChapter()
    {
        string[] tables =
        [
            "stage",
            "levels/unit",
            "levels/spawn",
            "levels/spawn_group",
            "levels/trigger",
            "levels/action",
        ];
        foreach (string table in tables)
        {
            string path = PathOfTable($"{table}.csv");
            var rows = File.ReadAllLines(path).Where(row => row.Split(',')[0].EndsWith("10800"));

            // In the table of stages, the second number is the chapter.
            var copies = rows.Select(row =>
                row.Replace("10800", "20800").Replace(",mission,1,8,8,", ",mission,2,8,8,")
            );
            File.AppendAllLines(path, copies);
        }
    }

    /// <summary>Copies a file of the game's content into the folder that the test builds.</summary>
    private void Copy(string file)
    {
        string copy = Path.Combine(Source, file);
        Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
        File.Copy(Path.Combine(Content, file), copy);
    }

    /// <summary>
    /// Copies the ground of a route and its gate. Without them, the build can't check where heroes walk.
    /// </summary>
    private void CopyWalkableGround()
    {
        foreach (string place in (string[])["Places/fields_b_3", "Places/fields_b_land", "Ways/gate_fields_open"])
            Copy($"generated/templates/Prefabs/{place}.xml");
    }

    private string PathOfTable(string name) => Path.GetFullPath(Path.Combine(Source, "tables", name));

    /// <summary>Builds the tables and returns all mistakes in them.</summary>
    private List<Finding> BuildAndFindMistakes()
    {
        var build = new ContentBuild(Source, Output);
        build.Run();

        // The test has not copied these files.
        string[] expectedReports = ["There is no sprite", "There is no template", "There is no place"];
        return [.. build.Findings.Where(finding => !expectedReports.Any(finding.Message.Contains))];
    }

    private List<Finding> FindUnreachableUnits() =>
        BuildAndFindMistakes().FindAll(report => report.Message.Contains("Nobody can walk"));

    /// <summary>Changes a cell of a table and returns the number of its line.</summary>
    /// <param name="file">The table.</param>
    /// <param name="row">Values of the row, as in <see cref="FindLines"/>. The first such row is changed.</param>
    /// <param name="cell">The column to change and its new value.</param>
    private int ChangeCellAndGetLine(string file, string row, string cell)
    {
        int line = FindLines(file, row)[0];
        string[] lines = File.ReadAllLines(PathOfTable(file));
        string[] cells = lines[line - 1].Split(',');
        var (column, newValue) = Split(cell);
        cells[Array.IndexOf(ReadHeader(lines), column)] = newValue;
        lines[line - 1] = string.Join(',', cells);
        File.WriteAllLines(PathOfTable(file), lines);
        return line;
    }

    /// <summary>Removes the first row with these values, as in <see cref="FindLines"/>.</summary>
    private void RemoveRow(string file, string row)
    {
        var lines = File.ReadAllLines(PathOfTable(file)).ToList();
        lines.RemoveAt(FindLines(file, row)[0] - 1);
        File.WriteAllLines(PathOfTable(file), lines);
    }

    /// <summary>Returns the line numbers of all rows with these values.</summary>
    /// <param name="file">The table.</param>
    /// <param name="row">Columns and their values, such as "level=stage_10100 iID=5".</param>
    private List<int> FindLines(string file, string row)
    {
        string[] lines = File.ReadAllLines(PathOfTable(file));
        string[] header = ReadHeader(lines);
        var wantedCells = row.Split(' ').Select(Split).ToList();
        return [.. Enumerable.Range(1, lines.Length).Where(line => HasWantedCells(lines[line - 1].Split(',')))];

        bool HasWantedCells(string[] cells) =>
            wantedCells.TrueForAll(cell => cells.ElementAtOrDefault(Array.IndexOf(header, cell.Column)) == cell.Value);
    }

    /// <summary>Returns the names of the columns, which follow the comments.</summary>
    private static string[] ReadHeader(string[] lines) => lines.First(line => !line.StartsWith('#')).Split(',');

    private static (string Column, string Value) Split(string text)
    {
        string[] parts = text.Split('=');
        return (parts[0], parts[1]);
    }

    private sealed record Mistake(string File, string Row, string Cell, string ExpectedReport);
}
