using Orvane.Content;
using Orvane.Wire;

namespace Orvane.Tools.Tests;

/// <summary>
/// The build checks tables, and writes them to files for the game. Each of these tests builds a single small table.
/// </summary>
public sealed class TableFileTests : IDisposable
{
    private readonly TempFolder folder = new();

    public TableFileTests() => folder.Write("content/bundles.xml", "<bundles />");

    public void Dispose() => folder.Dispose();

    [Theory]
    [InlineData("helmet", 2)]
    [InlineData("2", 2)] // A table may also contain the number itself.
    public void The_game_gets_the_number_of_an_item_kind_that_a_table_names(string kind, int number)
    {
        Build("tables/item.csv", $"iID,btKind\n100,{kind}\n");

        Assert.Equal(number, KQ_JSONCtrl.GetINT(LoadOnlyItem(), "btKind"));
    }

    /// <summary>The number 0 means that an item uses no stat.</summary>
    [Fact]
    public void The_game_gets_the_stats_of_an_item_as_numbers_that_begin_with_1()
    {
        Build("tables/item.csv", "iID,btUseStat0,btUseStat2\n100,AP,CriticalAP\n");

        // AP is the first of all stats, and CriticalAP the tenth.
        var item = LoadOnlyItem();
        Assert.Equal(1, KQ_JSONCtrl.GetINT(item, "btUseStat0"));
        Assert.Equal(10, KQ_JSONCtrl.GetINT(item, "btUseStat2"));
    }

    [Fact]
    public void A_wrong_name_is_reported_with_its_file_and_line()
    {
        // In the third line, the name of the kind is misspelt.
        var findings = Build("tables/item.csv", "iID,btKind\n100,helmet\n101,helmit\n");

        var finding = Assert.Single(findings, finding => finding.Message.Contains("helmit"));
        Assert.Equal("btKind must be a value of KQ_ItemKind, not \"helmit\"", finding.Message);
        Assert.Equal("item.csv", Path.GetFileName(finding.File));
        Assert.Equal(3, finding.Line);
    }

    [Theory]
    [InlineData("tables/stages.csv", "iID\n1\n", "no table \"stages\"")] // It is called "stage".
    [InlineData("tables/auto_sell.csv", "iID,btSelGrade\n1,1\n", "not read btSelGrade")] // "Sell" is misspelt.
    [InlineData("tables/language.csv", "iID,btKlingon\n1,1\n", "not read btKlingon")] // No such language.
    [InlineData("service/booth.csv", "iID\n1\n", "No record of the service reads the table \"booth\"")]
    public void A_table_or_column_that_the_code_does_not_read_is_reported(
        string file,
        string table,
        string expectedReport
    ) => Assert.Contains(Build(file, table), finding => finding.Message.Contains(expectedReport));

    [Theory]
    [InlineData("tables/language.csv", "iID,btEnglish\n3,1,1\n", "3 cells instead of 2")] // There are two columns.
    [InlineData("tables/language.csv", "iID\n1\n", "The game needs rows with iID 2")] // The code reads row 2.
    [InlineData("service/shop_fee.csv", "iID\nfree\n", "can't read \"free\" as its Id")] // An id is a number.
    public void A_wrong_or_missing_row_is_reported(string file, string table, string expectedReport) =>
        Assert.Contains(Build(file, table), finding => finding.Message.Contains(expectedReport));

    [Fact]
    public void A_wrong_column_is_reported_once_and_not_for_each_row()
    {
        // "Weight" is misspelt.
        var findings = Build("service/shop_draw.csv", "iID,iWieght\n1,5\n2,5\n");

        Assert.Single(findings, finding => finding.Message.Contains("no parameter for the column iWieght"));
    }

    /// <summary>The table contains the units of all levels, but the game loads a file for each level.</summary>
    [Fact]
    public void The_file_of_a_level_contains_its_own_rows_and_those_that_all_levels_share()
    {
        // This table has no column for the level, so all levels share it.
        folder.Write("content/tables/levels/ai.csv", "iID\n7\n");

        // The last unit has no level, so all levels share it.
        Build("tables/levels/unit.csv", "level,iID\nforest,1\ncave,2\n,3\n");

        var forest = LoadBuilt("stage/forest.quib");
        Assert.Equal([1, 3], forest.Rows("KQ_UNIT_CHART").Select(unit => KQ_JSONCtrl.GetINT(unit, "iID")).Order());
        Assert.Single(forest.Rows("KQ_AI_CHART"));
    }

    /// <summary>The name of the file already says which level this is, and the game knows the default values.</summary>
    [Fact]
    public void The_file_of_a_level_leaves_out_the_name_of_the_level_and_empty_cells()
    {
        Build("tables/levels/unit.csv", "level,iID,strModel,btElementType\nforest,1,Prefabs/Units/goblin,\n");

        var goblin = Assert.Single(LoadBuilt("stage/forest.quib").Rows("KQ_UNIT_CHART"));
        Assert.Equal("Prefabs/Units/goblin", KQ_JSONCtrl.Get(goblin, "strModel"));
        Assert.Null(goblin["level"]);
        Assert.Null(goblin["btElementType"]);
    }

    [Fact]
    public void The_game_gets_an_empty_table_if_there_is_no_file_for_it()
    {
        // There is a table of stages, but none of spawned monsters. Both belong to the same file of the game.
        Build("tables/stage.csv", "iID\n10100\n");

        var missingTable = LoadBuilt("kq_stage_chart.quib")["KQ_SVR_MONSPAWN_CHART"];
        Assert.Equal(JsonKind.Array, missingTable?.Kind);
        Assert.Equal(0, missingTable?.Count);
    }

    /// <summary>Builds a content folder that has only this table, and returns all mistakes.</summary>
    private List<Finding> Build(string file, string table)
    {
        // Without a table of the game, the build does not check the tables of the service.
        folder.Write("content/tables/item.csv", "iID\n1\n");
        folder.Write($"content/{file}", table);
        var build = new ContentBuild(Path.Combine(folder.Path, "content"), Path.Combine(folder.Path, "built"));
        build.Run();
        return [.. build.Findings];
    }

    private JsonNode LoadBuilt(string file) =>
        KQ_JSONCtrl.LoadFromFile(Path.Combine(folder.Path, "built/Charts", file));

    private JsonNode LoadOnlyItem() => Assert.Single(LoadBuilt("kq_item_chart.quib").Rows("KQ_ITEM_CHART"));
}
