using Orvane.Content;
using Orvane.Wire;

namespace Orvane.Tools.Tests;

/// <summary>
/// The build checks the tables. These tests change a copy of the game's own tables, because most rules are about how
/// tables fit together.
/// </summary>
public sealed class TableStepTests : IDisposable
{
    // Each mistake changes a cell in the first row that has a certain value. The build must report the line of that
    // row.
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
        new("levels/spawn.csv", "level=stage_10100", "iID=10000", "Above 9999"),
        new("levels/spawn.csv", "level=stage_10800", "iUnitID=13", "iUnitID names row 13"),
        new("levels/trigger.csv", "level=stage_10900", "btType=timer", "does not support triggers"),
        new("levels/trigger.csv", "level=stage_11000", "iTrap0=1", "never completes"),
        new("levels/action.csv", "level=stage_11100", "iParam2=77", "has no spawn rows"),
        new("levels/action.csv", "level=stage_11200", "btType=13", "no action of this kind"),
    ];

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

    /// <summary>A build takes seconds, so one build checks all mistakes.</summary>
    [Fact]
    public void Each_mistake_in_the_tables_is_reported_with_its_line()
    {
        // Make all mistakes of the list at the top, and remember their lines.
        var lines = Mistakes.ToDictionary(
            mistake => mistake,
            mistake => Change(mistake.File, mistake.Row, mistake.Cell)
        );

        // These tables, columns and rows do not fit to the code that reads them.
        WriteTable("stages.csv", "iID\n1\n");
        WriteTable("language.csv", "iID,btKlingon\n1,1\n3,1,1\n");
        WriteTable("auto_sell.csv", "iID,btSelGrade\n1,1\n");
        WriteTable("../service/shop_draw.csv", "iID,iWieght\n1,5\n2,5\n");
        WriteTable("../service/shop_fee.csv", "iID\nfree\n");
        WriteTable("../service/booth.csv", "iID\n1\n");

        var reports = BuildAndFindMistakes();

        Assert.All(Mistakes, mistake =>
        {
            var reportsOfLine = reports.Where(report =>
                report.File == PathOfTable(mistake.File) && report.Line == lines[mistake]
            );
            Assert.Contains(reportsOfLine, report => report.Message.Contains(mistake.ExpectedReport));
        });
        AssertReported("no table \"stages\"");
        AssertReported("not read btKlingon");
        AssertReported("3 cells instead of 2");
        AssertReported("The game needs rows with iID 2");
        AssertReported("not read btSelGrade");
        AssertReported("can't read \"free\" as its Id");
        AssertReported("No record of the service reads the table \"booth\"");

        // A wrong column is reported once, and not for each row.
        Assert.Single(reports, report => report.Message.Contains("no parameter for the column iWieght"));

        // One of the mistakes removes the goal of this stage.
        AssertReported("stage_11000 never comes to an exit");

        void AssertReported(string words) => Assert.Contains(reports, report => report.Message.Contains(words));
    }

    /// <summary>
    /// The tables of levels contain the rows of all levels, but the game loads a file for each level.
    /// </summary>
    [Fact]
    public void The_file_of_a_level_contains_its_own_rows_and_those_that_all_levels_share()
    {
        CopyLevelToSecondChapter();

        Assert.Empty(BuildAndFindMistakes());

        var level = LoadBuilt("stage/stage_10100.quib");
        var monsters = level
            .Rows("KQ_UNIT_CHART")
            .Where(row => KQ_JSONCtrl.Get(row, "strModel", "").Contains("/Units/"))
            .ToList();
        // This level has two kinds of monsters. The first one is a goblin.
        Assert.Equal([1, 14], monsters.Select(row => KQ_JSONCtrl.GetINT(row, "iID")));
        Assert.Equal("Prefabs/Units/goblin", KQ_JSONCtrl.Get(monsters[0], "strModel"));
        // All levels share this table.
        Assert.NotEmpty(level.Rows("KQ_AI_CHART"));

        // The name of the file already says which level this is, and empty cells are left out.
        Assert.Null(monsters[0]["level"]);
        Assert.Null(monsters[0]["btElementType"]);

        // The copied level replaces a generated one completely. Generated units have higher ids.
        var unitsOfCopy = LoadBuilt("stage/stage_20800.quib").Rows("KQ_UNIT_CHART");
        Assert.All(unitsOfCopy, unit => Assert.InRange(KQ_JSONCtrl.GetINT(unit, "iID"), 1, 99));

        // The game expects this table, but there is no file for it. So it is empty.
        var missingTable = LoadBuilt("kq_stage_chart.quib")["KQ_SVR_MONSPAWN_CHART"];
        Assert.Equal(JsonKind.Array, missingTable?.Kind);
        Assert.Equal(0, missingTable?.Count);
    }

    [Fact]
    public void Units_that_heroes_cannot_reach_are_reported()
    {
        const string Spawns = "../generated/tables/levels/spawn/campaign.csv";
        const string Actions = "../generated/tables/levels/action/campaign.csv";
        CopyGroundOfRoute();
        Assert.Empty(FindUnreachableUnits());

        // In one stage, move a unit off the ground.
        int movedUnit = Change(Spawns, "level=stage_30300", "fPosX=90", rowsToSkip: 3);

        // In another stage, remove the action that opens the first gate.
        const string OpenGate = "11";
        string[] actions = File.ReadAllLines(PathOfTable(Actions));
        string firstGate = actions.First(row => row.StartsWith("stage_30100,") && row.Split(',')[3] == OpenGate);
        File.WriteAllLines(PathOfTable(Actions), actions.Where(row => row != firstGate));

        // The report names the line of each unit.
        string[] spawns = File.ReadAllLines(PathOfTable(Spawns));
        var unreachableUnits = FindUnreachableUnits();
        var unitsOfFirstStage = unreachableUnits.FindAll(report => spawns[report.Line - 1].StartsWith("stage_30300,"));
        Assert.Equal(movedUnit, Assert.Single(unitsOfFirstStage).Line);

        // The boss is behind the gate, and the units with these ids are in front of it.
        Assert.Contains(unreachableUnits, report => spawns[report.Line - 1].StartsWith("stage_30100,6101,"));
        Assert.DoesNotContain(unreachableUnits, report => spawns[report.Line - 1].StartsWith("stage_30100,11"));
    }

    /// <summary>Copies a level that is written by hand to the second chapter, whose levels are generated.</summary>
    private void CopyLevelToSecondChapter()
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
    private void CopyGroundOfRoute()
    {
        foreach (string place in (string[])["Places/fields_b_3", "Places/fields_b_land", "Ways/gate_fields_open"])
            Copy($"generated/templates/Prefabs/{place}.xml");
    }

    private string PathOfTable(string name) => Path.GetFullPath(Path.Combine(Source, "tables", name));

    private void WriteTable(string name, string text)
    {
        Directory.CreateDirectory(Path.GetDirectoryName(PathOfTable(name))!);
        File.WriteAllText(PathOfTable(name), text);
    }

    private JsonNode LoadBuilt(string file) => KQ_JSONCtrl.LoadFromFile(Path.Combine(Output, "Charts", file));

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
    /// <param name="row">A column and its value, such as "iID=5". The first row with this value is changed.</param>
    /// <param name="cell">The column to change and its new value.</param>
    /// <param name="rowsToSkip">Changes a later row instead of the first one.</param>
    private int Change(string file, string row, string cell, int rowsToSkip = 0)
    {
        var (searchedColumn, searchedValue) = Split(row);
        var (changedColumn, newValue) = Split(cell);
        var rows = File.ReadAllLines(PathOfTable(file)).Select(line => line.Split(',')).ToList();
        string[] columns = rows.First(cells => !cells[0].StartsWith('#'));
        int searchedIndex = Array.IndexOf(columns, searchedColumn);
        int changedIndex = Array.IndexOf(columns, changedColumn);
        int rowIndex = rows.FindIndex(cells => cells.ElementAtOrDefault(searchedIndex) == searchedValue) + rowsToSkip;
        rows[rowIndex][changedIndex] = newValue;
        File.WriteAllLines(PathOfTable(file), rows.Select(cells => string.Join(',', cells)));
        return rowIndex + 1;

        static (string Column, string Value) Split(string text)
        {
            string[] parts = text.Split('=');
            return (parts[0], parts[1]);
        }
    }

    private sealed record Mistake(string File, string Row, string Cell, string ExpectedReport);
}
