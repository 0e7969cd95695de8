using Orvane.Content;

namespace Orvane.Tools.Tests;

public sealed class ItemRuleTests
{
    private static readonly (string File, string Sound, string Broken, string Finding)[] Slips =
    [
        (
            "item/0_plain.csv",
            "berserker_weapon,Fire,1,AP,ElementAP,CriticalAP,",
            "berserker_weapon,,1,AP,ElementAP,CriticalAP,",
            "Gear needs an element"
        ),
        (
            "item/0_plain.csv",
            "berserker_weapon,Ice,1,AP,ElementAP,CriticalAP,",
            "berserker_weapon,Ice,1,AP,ElementAP,ElementAP,",
            "three different used stats"
        ),
        ("item/1_andarasa.csv", ",21101,1,1", ",21101,1,0", "Variant 1 needs ten book items"),
        (
            "item_ext/0_start.csv",
            "101001,101,1",
            "101001,101,2",
            "iGroup0 must name a group of ten items of this class"
        ),
        ("item_group/ancient.csv", "22101,Britrah,1,Fire,", "22101,Britrah,1,Ice,", "order of class, then element"),
        ("item_option.csv", "\n11,1,", "\n1000,1,", "must stay below 1000"),
        ("item_option.csv", ",937", ",936", "weapon needs three option groups"),
        ("item_chemi.csv", "\n2,weapon,gauntlet,", "\n2,shoulder,weapon,", "would count twice"),
        ("ancient_skill_liberate.csv", "\n23101,", "\n23199,", "a row of three materials"),
        ("costume_price.csv", "\n203,hero,2,", "\n203,rare,3,", "looked up under iID 302"),
        ("mercenary_grade.csv", ",0,300\n", ",0,3\n", "needs more points"),
        ("guild_territory_basic.csv", "\n18,20\n", "\n18,0.5\n", "The game divides by this value"),
    ];

    [Fact]
    public void Each_mistake_in_the_item_tables_is_found()
    {
        using var folder = new TempFolder();
        string content = Path.Combine(Repository.Root, "content");
        folder.Write("content/bundles.xml", File.ReadAllText(Path.Combine(content, "bundles.xml")));
        foreach (
            string file in Directory.EnumerateFiles(
                Path.Combine(content, "tables"),
                "*.csv",
                SearchOption.AllDirectories
            )
        )
        {
            string name = Path.GetRelativePath(content, file).Replace('\\', '/');
            var slips = Slips.Where(slip => name == "tables/" + slip.File);
            folder.Write(
                "content/" + name,
                slips.Aggregate(File.ReadAllText(file), (text, slip) => text.Replace(slip.Sound, slip.Broken))
            );
        }

        var build = new ContentBuild(Path.Combine(folder.Path, "content"), Path.Combine(folder.Path, "built"));
        build.Run();

        var errors = build.Findings.ToList();
        Assert.DoesNotContain(Slips, slip => !errors.Exists(error => error.Message.Contains(slip.Finding)));
    }
}
