using System.Runtime.Versioning;
using Orvane.Content;

namespace Orvane.Tools.Tests;

/// <summary>
/// Builds a small content folder with three bundles. A bundle is a file with templates and other assets.
/// </summary>
public sealed class ContentBuildTests : IDisposable
{
    private readonly TempFolder folder = new();

    public ContentBuildTests()
    {
        folder.Write(
            "content/bundles.xml",
            """
            <bundles>
              <bundle name="builtin" arrives="builtIn">KQ_</bundle>
              <bundle name="base" arrives="shipped">Base/</bundle>
              <bundle name="ui">UI/</bundle>
            </bundles>
            """
        );
        folder.Write("content/templates/Base/box.xml", "<object />");
        folder.Write("content/templates/UI/list.xml", """<object><use template="Base/box" /></object>""");
        folder.Write("content/text/a.csv", "key,한국어,English\ntext_key_a,가 {0},\"A, {0}\"\n");
    }

    private string Output => Path.Combine(folder.Path, "out");

    public void Dispose() => folder.Dispose();

    /// <summary>Players download only the bundles that have a new version.</summary>
    [Fact]
    public void Only_changed_bundles_get_a_new_version()
    {
        Assert.Empty(BuildAndFindMistakes());
        var oldVersions = ReadVersions();
        folder.Write("content/templates/UI/list.xml", """<object name="changed" />""");

        Assert.Empty(BuildAndFindMistakes());

        var newVersions = ReadVersions();
        var changedFiles = newVersions.Keys.Where(file => newVersions[file] > oldVersions[file]);
        Assert.Equal(["Assets/ui"], changedFiles);
        // The list ends with the newest version.
        Assert.Equal("Assets/ui", newVersions.Keys.Last());
        using var game = new TestClient();
        Assert.Equal("changed", OpenBundle("ui").Load<SceneObject>("UI/list")!.Name);
    }

    [Fact]
    public void Builds_that_start_at_the_same_time_do_not_disturb_each_other()
    {
        for (int i = 0; i < 200; i++)
            folder.Write($"content/templates/UI/row_{i}.xml", "<object />");

        // Four builds write into the same folder.
        var mistakes = Enumerable
            .Range(0, 4)
            .AsParallel()
            .WithDegreeOfParallelism(4)
            .SelectMany(_ => BuildAndFindMistakes());

        Assert.Empty(mistakes);
        Assert.All(ReadVersions().Keys, file => Assert.True(File.Exists(Path.Combine(Output, file))));
    }

    /// <summary>Otherwise, other users of the computer might not be able to read them.</summary>
    [UnixFact("A file there is open to whoever may use its folder")]
    [UnsupportedOSPlatform("windows")]
    public void Built_files_have_the_same_permissions_as_any_other_new_file()
    {
        Assert.Empty(BuildAndFindMistakes());

        var permissionsOfNewFile = File.GetUnixFileMode(folder.Write("new", ""));
        Assert.All(ReadVersions().Keys, file =>
            Assert.Equal(permissionsOfNewFile, File.GetUnixFileMode(Path.Combine(Output, file)))
        );
    }

    [UnixFact("Making a link there is a right of its own")]
    public void A_file_that_disappears_during_the_build_is_reported()
    {
        // The build finds this file in the folder, but can't read it.
        string missingFile = Path.Combine(folder.Path, "content/templates/UI/missing.xml");
        File.CreateSymbolicLink(missingFile, "nowhere");

        Assert.Equal(missingFile, Assert.Single(BuildAndFindMistakes()).File);
    }

    [Fact]
    public void A_handmade_file_replaces_the_generated_one()
    {
        // There is a handmade template for the box, but none for the crate.
        folder.Write("content/generated/templates/Base/box.xml", """<object name="generated" />""");
        folder.Write("content/generated/templates/Base/crate.xml", """<object name="generated" />""");

        Assert.Empty(BuildAndFindMistakes());

        using var game = new TestClient();
        var bundle = OpenBundle("base");
        // The handmade box has no name of its own, so it is called after its file.
        Assert.Equal("box", bundle.Load<SceneObject>("Base/box")!.Name);
        Assert.Equal("generated", bundle.Load<SceneObject>("Base/crate")!.Name);
    }

    [Theory]
    [InlineData("UI/bad.xml", "<object>\n<object>\n</object>", 3, "not closed")]
    // The game opens the bundle "base" before the bundle "ui".
    [InlineData("Base/early.xml", "<object>\n<use template=\"UI/list\" /></object>", 2, "open by then")]
    [InlineData("Lost/thing.xml", "<object />", 1, "No bundle")]
    [InlineData(
        "UI/places.xml",
        "<object><KQ_ContentsMovePopupCtrl m_ePlaces=\"mercenary\" /></object>",
        1,
        "needs an EntranceNpc"
    )]
    public void A_mistake_in_a_template_is_reported_with_its_line(
        string file,
        string layout,
        int expectedLine,
        string expectedReport
    ) => AssertOnlyMistake("content/templates/" + file, layout, expectedLine, expectedReport);

    [Theory]
    [InlineData("\ntext_key_a,가,A", 3, "already")] // The other file has this key.
    [InlineData("text_key_b,나,B, and more", 2, "double quotes")]
    [InlineData("text_key_b,나 {0},B {1}", 2, "placeholders")]
    [InlineData("text_key_b,오딘,Some odin", 2, "Write \"Odin\"")]
    [InlineData("text_key_b,{0},×{0}", 2, "beside an icon")]
    [InlineData("text_key_b,Pages/ko/b.html,Pages/en/b.html", 2, "no pages/ko/b.html")]
    public void A_mistake_in_a_text_is_reported_with_its_line(string row, int expectedLine, string expectedReport) =>
        AssertOnlyMistake("content/text/b.csv", $"key,한국어,English\n{row}", expectedLine, expectedReport);

    [Fact]
    public void A_sound_in_an_unknown_format_is_reported() =>
        AssertOnlyMistake("content/sounds/noise.wav", "no sound", expectedLine: 1, "neither WAV nor OGG");

    /// <summary>The game opens the bundle of a place only together with the scenes in it.</summary>
    [Fact]
    public void Only_scenes_in_the_bundle_of_a_place_can_use_its_templates()
    {
        folder.Write(
            "content/bundles.xml",
            """
            <bundles>
              <bundle name="all">KQ_ Base/ UI/</bundle>
              <bundle name="cave">Places/ scenes/inside</bundle>
            </bundles>
            """
        );
        folder.Write("content/templates/Places/cave.xml", """<object><use template="UI/list" /></object>""");
        // The bundle "cave" contains the scene "inside", but not the scene "outside".
        const string Scene = """<scene><use template="Places/cave" /></scene>""";
        folder.Write("content/scenes/inside.xml", Scene);
        string sceneOutside = folder.Write("content/scenes/outside.xml", Scene);

        // The only mistake is in the scene outside.
        Assert.Equal(sceneOutside, Assert.Single(BuildAndFindMistakes()).File);
    }

    [Fact]
    public void A_mistake_in_the_list_of_bundles_is_reported_and_the_old_bundles_stay()
    {
        BuildAndFindMistakes();

        // The second line has a mistake. The words of the report do not matter here.
        AssertOnlyMistake(
            "content/bundles.xml",
            "<bundles>\n<bundle name='ui' arrives='soon' /></bundles>",
            expectedLine: 2,
            expectedReport: ""
        );
    }

    /// <summary>
    /// Adds a file with a mistake. The build must report it again each time, and must still build everything else.
    /// </summary>
    private void AssertOnlyMistake(string file, string text, int expectedLine, string expectedReport)
    {
        string path = folder.Write(file, text);

        var mistake = Assert.Single(BuildAndFindMistakes());
        Assert.Equal(path, mistake.File);
        Assert.Equal(expectedLine, mistake.Line);
        Assert.Contains(expectedReport, mistake.Message);

        Assert.Contains("Assets/ui", ReadVersions().Keys);
        Assert.Single(BuildAndFindMistakes());
    }

    /// <summary>Builds the folder and returns all mistakes.</summary>
    private List<Finding> BuildAndFindMistakes()
    {
        var build = new ContentBuild(Path.Combine(folder.Path, "content"), Output);
        build.Run();
        return [.. build.Findings];
    }

    private Bundle OpenBundle(string name) => Bundle.Open(Path.Combine(Output, "Assets", name));

    /// <summary>Returns the version of each built file, beginning with the oldest.</summary>
    private Dictionary<string, int> ReadVersions() =>
        File.ReadAllLines(Path.Combine(Output, "patchlist.txt"))
            .Select(line => line.Split(' '))
            .ToDictionary(cells => cells[2], cells => int.Parse(cells[0]));
}
