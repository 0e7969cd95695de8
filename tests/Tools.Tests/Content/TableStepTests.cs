using Orvane.Content;
using Orvane.Wire;

namespace Orvane.Tools.Tests;

/// <summary>Tests a copy of the game's own tables, because most rules are about how tables fit together.</summary>
public sealed class TableStepTests : IDisposable
{
    // Each fault changes one cell in the first row whose cell has the given value. The finding must name that row.
    private static readonly (string File, string Where, string Change, string Finding)[] Faults =
    [
        ("level.csv", "iID=5", "lEXP=1.5", "lEXP must be a whole number"),
        ("buff_option.csv", "iID=1", "fRate=12.5", "fRate must be a whole number"),
        ("resource.csv", "iID=1", "btKind=256", "from 0 to 255"),
        ("resource.csv", "iID=3", "iID=2", "iID 2 is taken by resource.csv, line 4"),
        ("resource.csv", "iID=4", "iID=", "iID must be above 0"),
        ("resource.csv", "iID=101", "strNameKey=text_key_nothing", "There is no text"),
        ("formula/tuning.csv", "iID=137", "fParam1=4", "does not read fParam1"),
        ("formula/tuning.csv", "iID=139", "iParamCount=2", "needs exactly 1 parameters"),
        ("formula/tuning.csv", "iID=102", "fParam0=3", "must be 2 for Perfect"),
        ("core_level.csv", "iID=40", "fLC=1", "lower than in the core level before"),
        ("core_level.csv", "iID=299", "iID=400", "count up from 1"),
        ("class.csv", "iID=2", "iPart3=7", "iPart3 names row 7 of item"),
        ("link_resource.csv", "iID=1", "iShopTabType=", "Exactly one of"),
        ("item_option.csv", "iID=11", "iID=1000", "stay below 1000"),
        ("item_group/ancient.csv", "iID=21101", "iElement=Thunder", "order of class, then element"),
        ("char_skill/1_classes.csv", "iID=100001", "fOverForceFinalRate=", "multiplies the damage"),
        ("char_skill/1_classes.csv", "iID=100011", "btUseStat0=", "pair with the wrong rates"),
        ("stage.csv", "iID=10200", "btAddRewardsType=", "must be none"),
        ("stage.csv", "iID=10400", "btType=mercenary", "No class is marked [ModeOf(KQ_StageType.mercenary)]"),
        ("stage.csv", "iID=10300", "lGoldinfo=5", "A sweep pays by lGoldinfo"),
        ("stage.csv", "iID=10900", "lEXPinfo=5", "A sweep pays by lEXPinfo"),
        ("stage.csv", "iID=10500", "fTime1=1", "must rise"),
        ("stage.csv", "iID=10600", "iChapter=2", "world map shows only"),
        ("stage.csv", "iID=10700", "strChartPath=nowhere", "No row of tables/levels"),
        ("levels/spawn.csv", "level=stage_10100", "iID=10000", "Above 9999"),
        ("levels/spawn.csv", "level=stage_10800", "iUnitID=13", "iUnitID names row 13"),
        ("levels/trigger.csv", "level=stage_10900", "btType=timer", "does not support triggers"),
        ("levels/trigger.csv", "level=stage_11000", "iTrap0=1", "never completes"),
        ("levels/action.csv", "level=stage_11100", "iParam2=77", "has no spawn rows"),
        ("levels/action.csv", "level=stage_11200", "btType=13", "no action of this kind"),
    ];

    private readonly TempFolder folder = new();

    public TableStepTests()
    {
        string content = Path.Combine(Repository.Root, "content");
        var files = ((string[])["tables", "text", "pages", "generated/tables", "generated/text"]).SelectMany(part =>
            Directory.GetFiles(Path.Combine(content, part), "*", SearchOption.AllDirectories)
        );
        foreach (string file in files.Append(Path.Combine(content, "bundles.xml")))
            Copy(file);
    }

    private string Source => Path.Combine(folder.Path, "source");

    private string Output => Path.Combine(folder.Path, "output");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void Every_table_mistake_is_reported_at_its_line()
    {
        var lines = Faults.Select(fault => Change(fault.File, fault.Where, fault.Change)).ToList();
        File.WriteAllText(TableFile("stages.csv"), "iID\n1\n");
        File.WriteAllText(TableFile("language.csv"), "iID,btKlingon\n1,1\n3,1,1\n");
        File.WriteAllText(TableFile("auto_sell.csv"), "iID,btSelGrade\n1,1\n");
        Directory.CreateDirectory(TableFile("../service"));
        File.WriteAllText(TableFile("../service/shop_draw.csv"), "iID,iWieght\n1,5\n2,5\n");
        File.WriteAllText(TableFile("../service/shop_fee.csv"), "iID\nfree\n");
        File.WriteAllText(TableFile("../service/booth.csv"), "iID\n1\n");

        var errors = Build();

        Assert.All(Faults.Zip(lines), pair =>
            Assert.Contains(errors, error =>
                error.File == TableFile(pair.First.File)
                && error.Line == pair.Second
                && error.Message.Contains(pair.First.Finding)
            )
        );
        string[] others =
        [
            "no table \"stages\"",
            "not read btKlingon",
            "not read btSelGrade",
            "3 cells instead of 2",
            "rows with iID 2",
            "stage_11000 never comes to an exit",
            "no parameter for the column iWieght",
            "can't read \"free\" as its Id",
            "No record of the service reads the table \"booth\"",
        ];
        Assert.All(others, text => Assert.Contains(errors, error => error.Message.Contains(text)));
        Assert.Single(errors, error => error.Message.Contains("iWieght"));
    }

    [Fact]
    public void A_level_file_contains_its_own_and_shared_rows_and_missing_tables_are_empty()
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
            var rows = File.ReadAllLines(TableFile($"{table}.csv")).Where(row => row.Split(',')[0].EndsWith("10800"));
            File.AppendAllLines(
                TableFile($"{table}.csv"),
                rows.Select(row => row.Replace("10800", "20800").Replace(",mission,1,8,8,", ",mission,2,8,8,"))
            );
        }

        Assert.Empty(Build());

        var level = KQ_JSONCtrl.LoadFromFile(Path.Combine(Output, "Charts/stage/stage_10100.quib"));
        var units = level
            .Rows("KQ_UNIT_CHART")
            .Where(row => KQ_JSONCtrl.Get(row, "strModel", "").Contains("/Units/"))
            .ToList();
        Assert.Equal([1, 14], units.Select(row => KQ_JSONCtrl.GetINT(row, "iID")));
        var unit = units[0];
        Assert.Equal("Prefabs/Units/goblin", KQ_JSONCtrl.Get(unit, "strModel"));
        Assert.Null(unit["level"]);
        Assert.Null(unit["btElementType"]);
        Assert.NotEmpty(level.Rows("KQ_AI_CHART"));

        // The generated levels contain this stage too, but the hand-written version replaces it completely.
        var replaced = KQ_JSONCtrl.LoadFromFile(Path.Combine(Output, "Charts/stage/stage_20800.quib"));
        Assert.All(replaced.Rows("KQ_UNIT_CHART"), row => Assert.InRange(KQ_JSONCtrl.GetINT(row, "iID"), 1, 99));

        var stages = KQ_JSONCtrl.LoadFromFile(Path.Combine(Output, "Charts/kq_stage_chart.quib"));
        Assert.Equal(
            (JsonKind.Array, 0),
            (stages["KQ_SVR_MONSPAWN_CHART"]?.Kind, stages["KQ_SVR_MONSPAWN_CHART"]?.Count)
        );
    }

    [Fact]
    public void Spawns_off_the_ground_or_behind_a_closed_gate_are_reported()
    {
        foreach (string place in (string[])["Places/fields_b_3", "Places/fields_b_land", "Ways/gate_fields_open"])
            Copy(Path.Combine(Repository.Root, "content", $"generated/templates/Prefabs/{place}.xml"));
        const string spawns = "../generated/tables/levels/spawn/campaign.csv",
            actions = "../generated/tables/levels/action/campaign.csv";
        List<Finding> Unreached() => Build().FindAll(error => error.Message.Contains("Nobody can walk"));
        Assert.Empty(Unreached());

        // One spawn moves off the ground. Without the action that opens the first gate, nobody can reach anything
        // behind it.
        int astray = Change(spawns, "level=stage_30300", "fPosX=90", skip: 3);
        var opening = File.ReadLines(TableFile(actions))
            .First(line => line.StartsWith("stage_30100,") && line.Split(',')[3] == "11");
        File.WriteAllLines(TableFile(actions), File.ReadAllLines(TableFile(actions)).Where(line => line != opening));

        string[] lines = File.ReadAllLines(TableFile(spawns));
        var found = Unreached().ToLookup(error => lines[error.Line - 1].Split(',')[0], error => error.Line);
        Assert.Equal([astray], found["stage_30300"]);
        Assert.Contains(found["stage_30100"], line => lines[line - 1].StartsWith("stage_30100,6101,"));
        Assert.DoesNotContain(found["stage_30100"], line => lines[line - 1].StartsWith("stage_30100,11"));
    }

    private void Copy(string file)
    {
        string copy = Path.Combine(Source, Path.GetRelativePath(Path.Combine(Repository.Root, "content"), file));
        Directory.CreateDirectory(Path.GetDirectoryName(copy)!);
        File.Copy(file, copy);
    }

    private string TableFile(string name) => Path.GetFullPath(Path.Combine(Source, "tables", name));

    private List<Finding> Build()
    {
        var build = new ContentBuild(Source, Output);
        build.Run();
        return
        [
            .. build.Findings.Where(finding =>
                !finding.Message.Contains("There is no sprite")
                && !finding.Message.Contains("There is no template")
                && !finding.Message.Contains("There is no place")
            ),
        ];
    }

    private int Change(string file, string where, string change, int skip = 0)
    {
        var rows = File.ReadAllLines(TableFile(file)).Select(line => line.Split(',')).ToList();
        string[] header = rows.First(cells => !cells[0].StartsWith('#'));
        int Column(string cell) => Array.IndexOf(header, cell.Split('=')[0]);
        int index = rows.FindIndex(cells => cells.ElementAtOrDefault(Column(where)) == where.Split('=')[1]) + skip;
        rows[index][Column(change)] = change.Split('=')[1];
        File.WriteAllLines(TableFile(file), rows.Select(cells => string.Join(',', cells)));
        return index + 1;
    }
}
