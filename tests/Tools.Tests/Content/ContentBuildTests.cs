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

        // This template is in the bundle "ui".
        folder.Write("content/templates/UI/list.xml", """<object name="changed" />""");
        Assert.Empty(BuildAndFindMistakes());

        var newVersions = ReadVersions();
        var changedFiles = newVersions.Keys.Where(file => newVersions[file] > oldVersions[file]);
        Assert.Equal(["Assets/ui"], changedFiles);
    }

    /// <summary>With the newest version at the end, people can easily find what has changed last.</summary>
    [Fact]
    public void The_list_of_built_files_ends_with_the_newest_version()
    {
        Assert.Empty(BuildAndFindMistakes());

        // This changes the bundle "ui", which therefore gets a new version.
        folder.Write("content/templates/UI/list.xml", """<object name="changed" />""");
        Assert.Empty(BuildAndFindMistakes());

        Assert.Equal("Assets/ui", ReadVersions().Keys.Last());
    }

    [Fact]
    public void The_next_build_replaces_a_changed_template()
    {
        Assert.Empty(BuildAndFindMistakes());

        folder.Write("content/templates/UI/list.xml", """<object name="changed" />""");
        Assert.Empty(BuildAndFindMistakes());

        using var game = new TestClient();
        Assert.Equal("changed", OpenBundle("ui").Load<SceneObject>("UI/list")!.Name);
    }

    /// <summary>For example, somebody starts the game, which builds its content, while the tests do the same.</summary>
    [Fact]
    public void Builds_that_start_at_the_same_time_do_not_disturb_each_other()
    {
        // With many files, each build takes long enough to overlap with the others.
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

    /// <summary>All users of a computer must be able to play the built game.</summary>
    [SkipOnWindowsFact("On Windows, files have the permissions of their folder")]
    [UnsupportedOSPlatform("windows")]
    public void Built_files_have_the_same_permissions_as_any_other_new_file()
    {
        Assert.Empty(BuildAndFindMistakes());

        var permissionsOfNewFile = File.GetUnixFileMode(folder.Write("new", ""));
        Assert.All(ReadVersions().Keys, file =>
            Assert.Equal(permissionsOfNewFile, File.GetUnixFileMode(Path.Combine(Output, file)))
        );
    }

    [SkipOnWindowsFact("On Windows, only administrators can create links")]
    public void A_file_that_disappears_during_the_build_is_reported()
    {
        // This link leads nowhere. So the build finds the file in its folder, but then it can't read the file.
        string missingFile = Path.Combine(folder.Path, "content/templates/UI/missing.xml");
        File.CreateSymbolicLink(missingFile, "nowhere");

        Assert.Equal(missingFile, Assert.Single(BuildAndFindMistakes()).File);
    }

    [Fact]
    public void A_handmade_file_replaces_the_generated_one()
    {
        folder.Write("content/generated/templates/Base/box.xml", """<object name="generated" />""");
        folder.Write("content/templates/Base/box.xml", """<object name="handmade" />""");
        // There is no handmade crate.
        folder.Write("content/generated/templates/Base/crate.xml", """<object name="generated" />""");

        Assert.Empty(BuildAndFindMistakes());

        using var game = new TestClient();
        var bundle = OpenBundle("base");
        Assert.Equal("handmade", bundle.Load<SceneObject>("Base/box")!.Name);
        Assert.Equal("generated", bundle.Load<SceneObject>("Base/crate")!.Name);
    }

    [Theory]
    // Only one of the two objects ends.
    [InlineData("UI/bad.xml", "<object>\n<object>\n</object>", 3, "not closed")]
    // The game opens the bundle "base" before the bundle "ui", so the list does not exist yet.
    [InlineData("Base/early.xml", "<object>\n<use template=\"UI/list\" /></object>", 2, "open by then")]
    // No bundle contains the folder "Lost".
    [InlineData("Lost/thing.xml", "<object />", 1, "No bundle")]
    // This popup shows players the way to the NPC who opens a game mode. But no NPC opens the mode "mercenary".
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
    ) => AssertMistakeIsReported("content/templates/" + file, layout, expectedLine, expectedReport);

    [Theory]
    // Each row is a key with its Korean and its English text.
    [InlineData("\ntext_key_a,가,A", 3, "already")] // The file "a.csv" has this key, too. Line 2 is empty.
    [InlineData("text_key_b,나,B, and more", 2, "double quotes")] // The second comma begins another column.
    [InlineData("text_key_b,나 {0},B {1}", 2, "placeholders")] // All languages need the same ones.
    [InlineData("text_key_b,오딘,Some odin", 2, "Write \"Odin\"")] // Names have a capital letter.
    [InlineData("text_key_b,{0},×{0}", 2, "only between a name and its count")] // Here, "×" has no name before it.
    [InlineData("text_key_b,Pages/ko/b.html,Pages/en/b.html", 2, "no pages/ko/b.html")] // This page is missing.
    public void A_mistake_in_a_text_is_reported_with_its_line(string row, int expectedLine, string expectedReport) =>
        AssertMistakeIsReported("content/text/b.csv", $"key,한국어,English\n{row}", expectedLine, expectedReport);

    [Fact]
    public void A_sound_in_an_unknown_format_is_reported() =>
        AssertMistakeIsReported("content/sounds/noise.wav", text: "no sound", expectedLine: 1, "neither WAV nor OGG");

    /// <summary>
    /// Each place has a bundle with its scenes and templates. The game opens the bundle only for these scenes.
    /// </summary>
    [Fact]
    public void A_scene_cannot_use_templates_from_the_bundle_of_another_place()
    {
        // The bundle "cave" contains the scene "inside", but not the scene "outside".
        folder.Write(
            "content/bundles.xml",
            """
            <bundles>
              <bundle name="all">KQ_ Base/ UI/</bundle>
              <bundle name="cave">Places/ scenes/inside</bundle>
            </bundles>
            """
        );
        // The bundle "all" is always open, so the place may use its templates.
        folder.Write("content/templates/Places/rocks.xml", """<object><use template="UI/list" /></object>""");

        const string SceneWithRocks = """<scene><use template="Places/rocks" /></scene>""";
        folder.Write("content/scenes/inside.xml", SceneWithRocks);
        string sceneOutside = folder.Write("content/scenes/outside.xml", SceneWithRocks);

        var onlyMistake = Assert.Single(BuildAndFindMistakes());
        Assert.Equal(sceneOutside, onlyMistake.File);
    }

    [Fact]
    public void A_mistake_in_the_list_of_bundles_is_reported_and_the_old_bundles_stay()
    {
        Assert.Empty(BuildAndFindMistakes());

        // "arrives" says when players get the bundle, for example "shipped" with the game. There is no value "soon".
        AssertMistakeIsReported(
            "content/bundles.xml",
            "<bundles>\n<bundle name='ui' arrives='soon' /></bundles>",
            expectedLine: 2,
            expectedReport: "arrives=\"soon\" can't be read"
        );

        Assert.True(File.Exists(Path.Combine(Output, "Assets/ui")));
    }

    /// <summary>
    /// Adds a file with a mistake. The build must report it again each time, and must still build everything else.
    /// </summary>
    private void AssertMistakeIsReported(string file, string text, int expectedLine, string expectedReport)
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
