using System.Runtime.Versioning;
using Orvane.Content;

namespace Orvane.Tools.Tests;

public sealed class ContentBuildTests : IDisposable
{
    private readonly TempFolder folder = new();

    public ContentBuildTests()
    {
        folder.Write(
            "content/bundles.xml",
            """
            <bundles><bundle name="builtin" arrives="builtIn">KQ_</bundle>
            <bundle name="base" arrives="shipped">Base/</bundle><bundle name="ui">UI/</bundle></bundles>
            """
        );
        folder.Write("content/templates/Base/box.xml", "<object />");
        folder.Write("content/templates/UI/list.xml", """<object><use template="Base/box" /></object>""");
        folder.Write("content/text/a.csv", "key,한국어,English\ntext_key_a,가 {0},\"A, {0}\"\n");
    }

    private string Output => Path.Combine(folder.Path, "out");

    public void Dispose() => folder.Dispose();

    [Fact]
    public void Only_changed_bundles_get_a_new_version()
    {
        Assert.Empty(Build());
        var before = Versions();
        folder.Write("content/templates/UI/list.xml", """<object name="changed" />""");

        Assert.Empty(Build());

        Assert.Equal(["Assets/ui"], Versions().Where(file => file.Value > before[file.Key]).Select(file => file.Key));
        Assert.Equal("Assets/ui", Versions().Last().Key);
        using var game = new TestClient();
        Assert.Equal("changed", Bundle.Open(Path.Combine(Output, "Assets/ui")).Load<SceneObject>("UI/list")!.Name);
    }

    [Fact]
    public void Simultaneous_builds_run_one_after_another()
    {
        for (int i = 0; i < 200; i++)
            folder.Write($"content/templates/UI/row_{i}.xml", "<object />");

        Assert.Empty(Enumerable.Range(0, 4).AsParallel().WithDegreeOfParallelism(4).SelectMany(_ => Build()));

        Assert.All(Versions().Keys, file => Assert.True(File.Exists(Path.Combine(Output, file))));
    }

    [UnixFact("A file there is open to whoever may use its folder")]
    [UnsupportedOSPlatform("windows")]
    public void Other_users_can_read_the_built_files()
    {
        Assert.Empty(Build());
        string own = folder.Write("own", "");
        Assert.All(Versions().Keys, file =>
            Assert.Equal(File.GetUnixFileMode(own), File.GetUnixFileMode(Path.Combine(Output, file)))
        );
    }

    [UnixFact("Making a link there is a right of its own")]
    public void A_file_that_disappears_during_the_build_is_named()
    {
        string lost = Path.Combine(folder.Path, "content/templates/UI/lost.xml");
        File.CreateSymbolicLink(lost, "nowhere");

        Assert.Equal(lost, Assert.Single(Build()).File);
    }

    [Fact]
    public void A_handmade_file_replaces_the_generated_one()
    {
        folder.Write("content/generated/templates/Base/box.xml", """<object name="generated" />""");
        folder.Write("content/generated/templates/Base/crate.xml", "<object />");

        Assert.Empty(Build());

        using var game = new TestClient();
        var bundle = Bundle.Open(Path.Combine(Output, "Assets/base"));
        Assert.Equal(
            ("box", "crate"),
            (bundle.Load<SceneObject>("Base/box")!.Name, bundle.Load<SceneObject>("Base/crate")!.Name)
        );
    }

    [Theory]
    [InlineData("templates/UI/bad.xml", "<object>\n<object>\n</object>", 3, "not closed")]
    [InlineData("templates/Base/early.xml", "<object>\n<use template=\"UI/list\" /></object>", 2, "open by then")]
    [InlineData("templates/Lost/thing.xml", "<object />", 1, "No bundle")]
    [InlineData(
        "templates/UI/places.xml",
        "<object><KQ_ContentsMovePopupCtrl m_ePlaces=\"mercenary\" /></object>",
        1,
        "needs an EntranceNpc"
    )]
    [InlineData("text/b.csv", "key,한국어,English\n\ntext_key_a,가,A", 3, "already")]
    [InlineData("text/b.csv", "key,한국어,English\ntext_key_b,나,B, and more", 2, "double quotes")]
    [InlineData("text/b.csv", "key,한국어,English\ntext_key_b,나 {0},B {1}", 2, "placeholders")]
    [InlineData("text/b.csv", "key,한국어,English\ntext_key_b,오딘,Some odin", 2, "Write \"Odin\"")]
    [InlineData("text/b.csv", "key,한국어,English\ntext_key_b,{0},×{0}", 2, "beside an icon")]
    [InlineData(
        "text/b.csv",
        "key,한국어,English\ntext_key_b,Pages/ko/b.html,Pages/en/b.html",
        2,
        "no pages/ko/b.html"
    )]
    [InlineData("sounds/noise.wav", "no sound", 1, "neither WAV nor OGG")]
    public void A_broken_file_is_reported_with_its_line_and_the_rest_is_built(
        string file,
        string text,
        int line,
        string message
    )
    {
        string path = folder.Write("content/" + file, text);

        var finding = Assert.Single(Build());

        Assert.Equal((path, line), (finding.File, finding.Line));
        Assert.Contains(message, finding.Message);
        Assert.Contains("Assets/ui", Versions().Keys);
        Assert.Single(Build());
    }

    [Fact]
    public void Only_scenes_bundled_with_a_place_can_use_its_templates()
    {
        folder.Write(
            "content/bundles.xml",
            """
            <bundles><bundle name="all">KQ_ Base/ UI/</bundle><bundle name="cave">Places/ scenes/listed</bundle>
            </bundles>
            """
        );
        const string scene = """<scene><use template="Places/cave" /></scene>""";
        folder.Write("content/templates/Places/cave.xml", """<object><use template="UI/list" /></object>""");
        folder.Write("content/scenes/listed.xml", scene);
        string stray = folder.Write("content/scenes/stray.xml", scene);

        Assert.Equal(stray, Assert.Single(Build()).File);
    }

    [Fact]
    public void A_broken_bundle_plan_is_reported_and_the_last_good_bundles_stay()
    {
        Build();
        string path = folder.Write("content/bundles.xml", "<bundles>\n<bundle name='ui' arrives='soon' /></bundles>");

        var finding = Assert.Single(Build());

        Assert.Equal((path, 2), (finding.File, finding.Line));
        Assert.Contains("Assets/ui", Versions().Keys);
    }

    private List<Finding> Build()
    {
        var build = new ContentBuild(Path.Combine(folder.Path, "content"), Output);
        build.Run();
        return [.. build.Findings];
    }

    private Dictionary<string, int> Versions() =>
        File.ReadAllLines(Path.Combine(Output, "patchlist.txt"))
            .Select(line => line.Split(' '))
            .ToDictionary(cells => cells[2], cells => int.Parse(cells[0]));
}
