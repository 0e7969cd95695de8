using System.Runtime.CompilerServices;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how layouts become objects. The component <see cref="Sample"/> has a member for each type of value that a
/// layout can contain.
/// </summary>
public sealed class LayoutTests : TestClient
{
    /// <summary>How often the file of <see cref="CreateBundleWithBear"/> was read.</summary>
    private int bearReadCount;

    [Fact]
    public void Attributes_set_the_members_of_a_component_that_have_the_same_names()
    {
        // These members are an int, a DayOfWeek, a Vector3, a Colour and a list of texts.
        var sample = CreateFromLayout(
                """
                <object>
                  <Sample number="-3" day="friday" place="1 2 3" tint="#FF000080" words="one 'and two'" />
                </object>
                """
            )
            .Get<Sample>()!;

        Assert.Equal(-3, sample.Number);
        Assert.Equal(DayOfWeek.Friday, sample.Day);
        Assert.Equal(new Vector3(1, 2, 3), sample.Place);
        Assert.Equal("FF000080", $"{sample.Tint}");
        Assert.Equal(["one", "and two"], sample.Words);
    }

    [Fact]
    public void A_layout_refers_to_a_template_by_its_path()
    {
        var template = AddLayouts(("Prefabs/door", "<object />")).Load<SceneObject>("Prefabs/door");

        var sample = CreateFromLayout("""<object><Sample template="Prefabs/door" /></object>""").Get<Sample>()!;

        Assert.Same(template, sample.Template);
    }

    [Fact]
    public void A_layout_refers_to_other_components_by_the_id_of_their_object()
    {
        // "none" stands for null.
        var root = CreateFromLayout(
            """
            <object>
              <Sample id="self" others="#child none #self" />
              <object id="child"><Sample /></object>
            </object>
            """
        );
        var self = root.Get<Sample>();
        var child = root.FindChild("child")!.Get<Sample>();

        Assert.Equal([child, null, self], self!.Others);
    }

    [Fact]
    public void A_layout_can_contain_lists_of_records_with_default_values()
    {
        var root = CreateFromLayout(
            """
            <object>
              <Sample><Entries><entry Target="#child" Amount="2" /><entry /></Entries></Sample>
              <object id="child" />
            </object>
            """
        );
        var entries = root.Get<Sample>()!.Entries;

        Assert.Equal(2, entries.Length);
        Assert.Same(root.FindChild("child"), entries[0].Target);
        Assert.Equal(2, entries[0].Amount);
        // The second entry has no attributes, so it has the default values: no target, and an amount of 1.
        Assert.Null(entries[1].Target);
        Assert.Equal(1, entries[1].Amount);
    }

    [Fact]
    public void A_layout_can_contain_several_calls_with_arguments()
    {
        var root = CreateFromLayout(
            """
            <object>
              <Sample calls="#child.SetNumberAndWord(4, 'a, b'); #child.SetActive(false)" />
              <object id="child"><Sample /></object>
            </object>
            """
        );
        var child = root.FindChild("child")!;

        // The calls go to the child: one sets a number and a word, and the other hides the child.
        root.Get<Sample>()!.Calls.Run();

        Assert.Equal(4, child.Get<Sample>()!.Number);
        Assert.Equal(["a, b"], child.Get<Sample>()!.Words);
        Assert.False(child.Active);
    }

    [Fact]
    public void A_reference_in_a_copy_leads_to_the_copied_object()
    {
        var original = CreateFromLayout(
            """<object><Sample others="#child" /><object id="child"><Sample /></object></object>"""
        );

        var copy = original.Clone();

        Assert.Same(original.FindChild("child"), ReferencedBy(original));
        Assert.Same(copy.FindChild("child"), ReferencedBy(copy));
    }

    [Fact]
    public void A_call_in_a_copy_goes_to_the_copied_object()
    {
        var original = CreateFromLayout(
            """<object><Sample calls="#child.SetActive(false)" /><object id="child" /></object>"""
        );
        var copy = original.Clone();

        copy.Get<Sample>()!.Calls.Run();

        Assert.False(copy.FindChild("child")!.Active);
        Assert.True(original.FindChild("child")!.Active);
    }

    /// <summary>Otherwise, changing an entry of the copy would also change the original.</summary>
    [Fact]
    public void A_copy_does_not_share_the_entries_of_its_lists_with_the_original()
    {
        var original = CreateFromLayout("""<object><Sample><Entries><entry /></Entries></Sample></object>""");

        var copy = original.Clone();

        Assert.NotSame(original.Get<Sample>()!.Entries[0], copy.Get<Sample>()!.Entries[0]);
    }

    [Fact]
    public void Each_copy_of_a_template_refers_to_its_own_objects()
    {
        AddLayouts(("row", """<object><Sample others="#button" /><object id="button"><Sample /></object></object>"""));
        // The list contains the template twice, and also has a "button" of its own.
        var list = CreateFromLayout(
            """
            <object>
              <object id="button"><Sample /></object>
              <use template="row" id="first" />
              <use template="row" id="second" />
            </object>
            """
        );
        var first = list.FindChild("first")!;
        var second = list.FindChild("second")!;

        Assert.Same(first.FindChild("button"), ReferencedBy(first));
        Assert.Same(second.FindChild("button"), ReferencedBy(second));
    }

    [Fact]
    public void A_layout_can_change_one_copy_of_a_template()
    {
        AddLayouts(("row", """<object><Sample id="price" number="1" /></object>"""));
        var list = CreateFromLayout(
            """
            <object>
              <use template="row" id="unchanged" />
              <use template="row" id="changed" position="0 5 0">
                <change of="#price" number="2" />
                <object name="added" />
              </use>
            </object>
            """
        );
        var unchanged = list.FindChild("unchanged")!;
        var changed = list.FindChild("changed")!;

        Assert.Equal(2, changed.Get<Sample>()!.Number);
        Assert.Equal(5, changed.LocalPosition.Y);
        Assert.NotNull(changed.FindChild("added"));

        Assert.Equal(1, unchanged.Get<Sample>()!.Number);
    }

    [Fact]
    public void A_change_of_a_template_can_refer_to_an_object_outside_of_the_template()
    {
        AddLayouts(("row", """<object><Sample id="price" /></object>"""));
        var list = CreateFromLayout(
            """
            <object>
              <object id="total"><Sample /></object>
              <use template="row" id="row"><change of="#price" others="#total" /></use>
            </object>
            """
        );

        Assert.Same(list.FindChild("total"), ReferencedBy(list.FindChild("row")!));
    }

    [Fact]
    public void A_layout_can_refer_to_an_object_inside_a_template_that_it_uses()
    {
        AddLayouts(("row", """<object><object id="button"><Sample /></object></object>"""));
        // The list contains the row, and refers to the button in it as "#row/button".
        var list = CreateFromLayout(
            """<object><Sample others="#row/button" /><use template="row" id="row" /></object>"""
        );

        Assert.Same(list.FindDescendant("button"), ReferencedBy(list));
    }

    [Fact]
    public void The_background_of_a_window_is_behind_its_content()
    {
        AddLayouts(("box", """<window><object id="first" /><object id="second" /></window>"""));
        var box = CreateFromLayout("""<object><use template="box" id="box" /></object>""").FindChild("box")!;

        // A window adds its background by itself: a shadow and a plate. Children are drawn in this order, also if the
        // window comes from a template.
        Assert.Equal(["shadow", "plate", "first", "second"], box.Children.Select(child => child.Name));
    }

    [Fact]
    public void A_scene_inherits_the_objects_of_its_base()
    {
        AddLayouts(
            ("scenes/bases/menu", """<scene><object name="layer" /></scene>"""),
            ("scenes/shop", """<scene base="menu" />""")
        );

        Scenes.Load("shop");

        Assert.Equal("shop/layer", Scenes.Roots[0].FindDescendant("layer")!.Path);
    }

    [Fact]
    public void A_scene_inherits_the_default_values_of_its_base()
    {
        // In this base, each component "Sample" has the number 7 by default, and refers to the object "layer".
        AddLayouts(
            (
                "scenes/bases/menu",
                """<scene><defaults for="Sample" number="7" template="#layer" /><object id="layer" /></scene>"""
            ),
            ("scenes/shop", """<scene base="menu"><Sample /></scene>""")
        );

        Scenes.Load("shop");

        var sample = Scenes.Find<Sample>()!;
        Assert.Equal(7, sample.Number);
        Assert.Equal("shop/layer", sample.Template!.Path);
    }

    [Fact]
    public void A_scene_can_change_the_objects_and_default_values_of_its_base()
    {
        AddLayouts(
            ("scenes/bases/menu", """<scene><defaults for="Sample" number="7" /><object id="layer" /></scene>"""),
            (
                "scenes/shop",
                """
                <scene base="menu"><Sample number="8" /><change of="#layer"><object name="added" /></change></scene>
                """
            )
        );

        // The shop replaces the number 7 by 8, and adds an object to "layer".
        Scenes.Load("shop");

        Assert.Equal(8, Scenes.Find<Sample>()!.Number);
        Assert.Equal("shop/layer/added", Scenes.Roots[0].FindDescendant("added")!.Path);
    }

    [Theory]
    [InlineData("""<Simple />""", "There is no component Simple")]
    [InlineData("""<thing />""", "There is no element <thing>")]
    [InlineData("""<Sample nummer="1" />""", "Sample has no \"nummer\"")]
    [InlineData("""<Sample><Entries><entry Amont="1" /></Entries></Sample>""", "Entry has no \"Amont\"")]
    public void An_unknown_name_in_a_layout_is_reported(string mistake, string expectedMessage) =>
        AssertReportedAndRestOfLayoutBuilt(mistake, expectedMessage);

    [Theory]
    // These attributes need a whole number, a day of the week, and a vector.
    [InlineData("""<Sample number="1.5" />""", "number=\"1.5\": write a number")]
    [InlineData("""<Sample day="someday" />""", "day=\"someday\": write one of Sunday")]
    [InlineData("""<Sample place="1 2" />""", "place=\"1 2\": write 3 numbers")]
    public void A_value_of_the_wrong_type_in_a_layout_is_reported(string mistake, string expectedMessage) =>
        AssertReportedAndRestOfLayoutBuilt(mistake, expectedMessage);

    [Theory]
    [InlineData("""<Sample others="#nobody" />""", "others=\"#nobody\": no element of this layout has the id")]
    // The object "empty" exists, but it has no component "Sample", to which the attribute "others" must refer.
    [InlineData("""<Sample others="#empty" />""", "others=\"#empty\": #empty has no Sample")]
    [InlineData("""<Sample template="Prefabs/gone" />""", "template=\"Prefabs/gone\": there is no such template")]
    public void A_reference_to_something_that_does_not_exist_is_reported(string mistake, string expectedMessage) =>
        AssertReportedAndRestOfLayoutBuilt(mistake, expectedMessage);

    [Theory]
    [InlineData("""<Sample id="s" calls="#s.Give()" />""", "calls=\"#s.Give()\": #s has no operation Give")]
    // The first argument must be a number.
    [InlineData(
        """<Sample id="s" calls="#s.SetNumberAndWord(x, y)" />""",
        "calls=\"#s.SetNumberAndWord(x, y)\": SetNumberAndWord: write a number"
    )]
    public void A_call_of_an_unknown_method_or_with_a_wrong_argument_is_reported(
        string mistake,
        string expectedMessage
    ) => AssertReportedAndRestOfLayoutBuilt(mistake, expectedMessage);

    [Fact]
    public void A_layout_that_contains_itself_is_reported()
    {
        // The layout with the mistake has the name "made".
        AssertReportedAndRestOfLayoutBuilt("""<use template="made" />""", "\"made\" is placed inside itself");
    }

    [Fact]
    public void An_id_that_is_used_twice_is_reported()
    {
        // The layout also contains another object with the id "empty".
        AssertReportedAndRestOfLayoutBuilt("""<object id="empty" />""", "The id \"empty\" is used twice");
    }

    /// <summary>Otherwise, the game would stand still while it loads.</summary>
    [Fact]
    public void The_models_of_a_scene_are_read_on_another_thread()
    {
        int? readingThread = null;
        Bundle.FromEntries("models", [("models/bear.model", ReadBear)]);
        AddLayouts(("scenes/cave", "<scene><model src='models/bear' /></scene>"));

        var loading = Scenes.LoadAsync("cave");
        WaitFor(() => loading.Value);

        Assert.NotNull(readingThread);
        Assert.NotEqual(Environment.CurrentManagedThreadId, readingThread);

        byte[] ReadBear()
        {
            readingThread = Environment.CurrentManagedThreadId;
            return ModelFile.Write(TestModels.Figure());
        }
    }

    [Fact]
    public void Only_the_models_of_a_scene_and_its_templates_are_read()
    {
        List<string> readModels = [];
        Bundle.FromEntries(
            "models",
            [
                ("models/bear.model", () => ReadModel("bear")),
                ("models/rock.model", () => ReadModel("rock")),
                ("models/unused.model", () => ReadModel("unused")),
            ]
        );
        AddCaveWithBearAndRock();

        var loading = Scenes.LoadAsync("cave");
        WaitFor(() => loading.Value);

        Assert.Equal(["bear", "rock"], readModels);
        // The scene shows both.
        Assert.Equal(2, Scenes.FindAll<SkinnedMeshRenderer>().Count);

        byte[] ReadModel(string name)
        {
            readModels.Add(name);
            return ModelFile.Write(TestModels.Figure());
        }
    }

    [Fact]
    public void A_loading_scene_reports_its_progress()
    {
        // The rock cannot be read before the test allows it.
        using var mayReadRock = new ManualResetEventSlim();
        Bundle.FromEntries("models", [("models/bear.model", ReadModel), ("models/rock.model", ReadRock)]);
        AddCaveWithBearAndRock();

        var loading = Scenes.LoadAsync("cave");
        WaitFor(() => loading.Progress > 0);

        // One of three steps is done: the bear. The rock and the scene itself are not.
        Assert.Equal(1 / 3f, loading.Progress);
        Assert.Equal("", Scenes.Current);

        mayReadRock.Set();
        WaitFor(() => loading.Value);
        Assert.Equal("cave", Scenes.Current);

        static byte[] ReadModel() => ModelFile.Write(TestModels.Figure());

        byte[] ReadRock()
        {
            mayReadRock.Wait(TimeSpan.FromMinutes(1));
            return ReadModel();
        }
    }

    /// <summary>Otherwise, the models of all visited scenes would stay in memory.</summary>
    [Fact]
    public void A_bundle_forgets_a_model_that_was_not_loaded_for_a_while()
    {
        var bundle = CreateBundleWithBear();
        LoadBear(bundle);

        // The bundle keeps a model for two changes of the scene after it was last loaded.
        for (int change = 0; change < 3; change++)
            OnSceneChanged(bundle);
        LoadBear(bundle);

        // The file had to be read again.
        Assert.Equal(2, bearReadCount);
    }

    [Fact]
    public void A_bundle_keeps_a_model_that_is_loaded_often()
    {
        var bundle = CreateBundleWithBear();
        LoadBear(bundle);

        for (int change = 0; change < 3; change++)
        {
            OnSceneChanged(bundle);
            LoadBear(bundle);
        }

        // The file was only read at the beginning.
        Assert.Equal(1, bearReadCount);
    }

    [Fact]
    public void A_bundle_keeps_a_model_that_is_still_in_use()
    {
        var bundle = CreateBundleWithBear();
        var bearInUse = bundle.Load<Model>("bear");

        // The bundle keeps an unused model for only two changes of the scene.
        for (int change = 0; change < 3; change++)
            OnSceneChanged(bundle);

        Assert.Same(bearInUse, bundle.Load<Model>("bear"));
    }

    /// <summary>The scene can still show copies when their bundle is no longer needed.</summary>
    [Fact]
    public void Unloading_a_bundle_destroys_its_templates_but_not_their_copies()
    {
        var bundle = AddLayouts(("door", "<object />"));
        var template = Assets.Find<SceneObject>("door")!;
        var copy = template.Clone();

        bundle.Unload(destroyLoaded: true);

        Assert.False(template.Exists());
        Assert.Null(Assets.Find<SceneObject>("door"));
        Assert.True(copy.Exists());
    }

    /// <summary>Returns the object to which the attribute "others" of this object's sample refers.</summary>
    private static SceneObject ReferencedBy(SceneObject holder) => holder.Get<Sample>()!.Others[0]!.Owner;

    // A method of its own, because a local variable of the test would keep the model alive.
    [MethodImpl(MethodImplOptions.NoInlining)]
    private static void LoadBear(Bundle bundle) => bundle.Load<Model>("bear");

    /// <summary>Does what the game does when the scene has changed: the bundle forgets old models.</summary>
    private static void OnSceneChanged(Bundle bundle)
    {
        bundle.Age(roundsKept: 2);
        GC.Collect();
    }

    /// <summary>
    /// Creates the layout "made", which has a mistake in its third line. The mistake must be reported with this line,
    /// and the object after it must still be built.
    /// </summary>
    private void AssertReportedAndRestOfLayoutBuilt(string mistake, string expectedMessage)
    {
        ExpectError($"made(3): {expectedMessage}");

        var root = CreateFromLayout(
            $"""
            <object>
            <object id="empty" />
            {mistake}
            <object name="after" />
            </object>
            """
        );

        Assert.NotNull(root.FindChild("after"));
    }

    /// <summary>Adds a scene that contains a bear itself, and a rock as a part of a template.</summary>
    private void AddCaveWithBearAndRock() =>
        AddLayouts(
            ("scenes/cave", "<scene><model src='models/bear' /><use template='parts/rock' /></scene>"),
            ("parts/rock", "<model src='models/rock' />")
        );

    private Bundle CreateBundleWithBear()
    {
        return Bundle.FromEntries("models", [("bear.model", ReadBear)]);

        byte[] ReadBear()
        {
            bearReadCount++;
            return ModelFile.Write(TestModels.Figure());
        }
    }

    private sealed class Sample : Component
    {
        public int Number = 0;
        public DayOfWeek Day = DayOfWeek.Sunday;
        public Vector3 Place = default;
        public Colour Tint = default;
        public SceneObject? Template = null;
        public Sample?[] Others = [];
        public Entry[] Entries = [];

        public List<string> Words { get; set; } = [];

        public List<Callback> Calls { get; } = [];

        public void SetNumberAndWord(int number, string word)
        {
            Number = number;
            Words = [word];
        }
    }

    [LayoutRecord]
    private sealed class Entry
    {
        public SceneObject? Target = null;
        public int Amount = 1;
    }
}
