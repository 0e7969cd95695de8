using Orvane.Content;
using Orvane.Wire;

namespace Orvane.Tools.Tests;

public sealed class EnumColumnTests : IDisposable
{
    private readonly TempFolder folder = new();

    public EnumColumnTests() => folder.Write("content/bundles.xml", "<bundles />");

    public void Dispose() => folder.Dispose();

    [Theory]
    [InlineData("btKind", "helmet", 2)]
    // A table may also contain the number itself.
    [InlineData("btKind", "2", 2)]
    // The game reads stats plus 1, because 0 stands for none. AP is the first stat.
    [InlineData("btUseStat0", "AP", 1)]
    [InlineData("btUseStat2", "CriticalAP", 10)]
    public void The_game_gets_the_number_of_a_value_that_a_table_names(string column, string cell, int number)
    {
        BuildItems($"iID,{column}\n100,{cell}\n");

        string file = Path.Combine(folder.Path, "built/Charts/kq_item_chart.quib");
        var item = Assert.Single(KQ_JSONCtrl.LoadFromFile(file).Rows("KQ_ITEM_CHART"));
        Assert.Equal(number, KQ_JSONCtrl.GetINT(item, column));
    }

    [Fact]
    public void A_wrong_name_is_reported_with_its_file_and_line()
    {
        // In the third line, the name of the kind is misspelt.
        var findings = BuildItems("iID,btKind\n100,helmet\n101,helmit\n");

        var finding = Assert.Single(findings, finding => finding.Message.Contains("helmit"));
        Assert.Equal("btKind must be a value of KQ_ItemKind, not \"helmit\"", finding.Message);
        Assert.Equal("item.csv", Path.GetFileName(finding.File));
        Assert.Equal(3, finding.Line);
    }

    /// <summary>Builds a content folder that has only an item table, and returns all mistakes.</summary>
    private List<Finding> BuildItems(string table)
    {
        folder.Write("content/tables/item.csv", table);
        var build = new ContentBuild(Path.Combine(folder.Path, "content"), Path.Combine(folder.Path, "built"));
        build.Run();
        return [.. build.Findings];
    }
}
