using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>The build checks that the rows of the item tables fit together.</summary>
public sealed class ItemRuleTests
{
    // Each mistake replaces a part of a table, and the build must report the mistake with these words.
    private static readonly Mistake[] Mistakes =
    [
        new(
            "item/0_plain.csv",
            "berserker_weapon,Fire,2,AP,ElementAP,CriticalAP,",
            "berserker_weapon,,2,AP,ElementAP,CriticalAP,",
            "Gear needs an element"
        ),
        new(
            "item/0_plain.csv",
            "berserker_weapon,Ice,1,AP,ElementAP,CriticalAP,",
            "berserker_weapon,Ice,1,AP,ElementAP,ElementAP,",
            "three different used stats"
        ),
        new("item/1_andarasa.csv", ",21101,1,1", ",21101,1,0", "Variant 1 needs ten book items"),
        new(
            "item_ext/0_start.csv",
            "101001,101,1",
            "101001,101,2",
            "iGroup0 must name a group of ten items of this class"
        ),
        new("item_group/ancient.csv", "22101,Britrah,1,Fire,", "22101,Britrah,1,Ice,", "order of class, then element"),
        new("item_option.csv", "\n11,1,", "\n1000,1,", "must stay below 1000"),
        new("item_option.csv", ",937", ",936", "weapon needs three option groups"),
        new("item_chemi.csv", "\n2,weapon,gauntlet,", "\n2,shoulder,weapon,", "would count twice"),
        new("ancient_skill_liberate.csv", "\n23101,", "\n23199,", "a row of three materials"),
        new("costume_price.csv", "\n203,hero,2,", "\n203,rare,3,", "looked up under iID 302"),
        new("mercenary_grade.csv", ",0,300\n", ",0,3\n", "needs more points"),
        new("guild_territory_basic.csv", "\n18,20\n", "\n18,0.5\n", "The game divides by this value"),
    ];

    /// <summary>
    /// The list "Mistakes" breaks each rule of the item tables once. For example, one weapon has no element.
    /// </summary>
    [Fact]
    public void Each_mistake_in_the_item_tables_is_reported()
    {
        using var folder = new TempFolder();
        CopyTables(folder);

        // A build takes seconds, so make all mistakes before a single build.
        foreach (var mistake in Mistakes)
        {
            string file = Path.Combine(folder.Path, "content", "tables", mistake.File);
            File.WriteAllText(file, File.ReadAllText(file).Replace(mistake.Right, mistake.Wrong));
        }

        var build = new ContentBuild(Path.Combine(folder.Path, "content"), Path.Combine(folder.Path, "built"));
        build.Run();

        var reports = build.Findings.Select(finding => finding.Message).ToList();
        Assert.All(Mistakes, mistake => Assert.Contains(reports, report => report.Contains(mistake.ExpectedReport)));
    }

    private static void CopyTables(TempFolder folder)
    {
        string content = Path.Combine(Repository.Root, "content");
        string[] tables = Directory.GetFiles(Path.Combine(content, "tables"), "*.csv", SearchOption.AllDirectories);
        foreach (string file in tables.Append(Path.Combine(content, "bundles.xml")))
            folder.Write(Path.Combine("content", Path.GetRelativePath(content, file)), File.ReadAllText(file));
    }

    private sealed record Mistake(string File, string Right, string Wrong, string ExpectedReport);
}
