using System.Runtime.CompilerServices;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests how layouts become objects. The component <see cref="Sample"/> has a member for each type of value that a
/// layout can contain.
/// </summary>
public sealed class LayoutTests : TestClient
{
    [Fact]
    public void An_attribute_sets_the_member_of_the_component_with_the_same_name()
    {
        var template = AddLayouts(("Prefabs/door", "<object />")).Load<SceneObject>("Prefabs/door");

        var sample = Make(
                """
                <object>
                  <Sample number="-3" day="friday" place="1 2 3" tint="#FF000080" words="one 'and two'"
                      template="Prefabs/door" />
                </object>
                """
            )
            .Get<Sample>()!;

        Assert.Equal(-3, sample.Number);
        Assert.Equal(DayOfWeek.Friday, sample.Day);
        Assert.Equal(new Vector3(1, 2, 3), sample.Place);
        Assert.Equal("FF000080", $"{sample.Tint}");
        Assert.Equal(["one", "and two"], sample.Words);
        Assert.Same(template, sample.Template);
    }

    [Fact]
    public void A_layout_refers_to_other_components_by_the_id_of_their_object()
    {
        // "none" stands for null.
        var root = Make(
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
        var root = Make(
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
        // The second entry has no attributes.
        Assert.Null(entries[1].Target);
        Assert.Equal(1, entries[1].Amount);
    }

    [Fact]
    public void A_layout_can_contain_several_calls_with_arguments()
    {
        var root = Make(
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
    public void References_records_and_calls_of_a_copy_belong_to_the_copy()
    {
        var original = Make(
            """
            <object>
              <Sample others="#child" calls="#child.SetActive(false)"><Entries><entry /></Entries></Sample>
              <object id="child"><Sample /></object>
            </object>
            """
        );
        var copy = original.Clone();
        var childOfCopy = copy.FindChild("child")!;

        Assert.Same(childOfCopy.Get<Sample>(), copy.Get<Sample>()!.Others[0]);
        Assert.NotSame(original.Get<Sample>()!.Entries[0], copy.Get<Sample>()!.Entries[0]);

        // This hides the child of the copy, and not the one of the original.
        copy.Get<Sample>()!.Calls.Run();
        Assert.False(childOfCopy.Active);
        Assert.True(original.FindChild("child")!.Active);
    }

    [Fact]
    public void An_id_in_a_template_means_the_object_in_the_same_copy_of_the_template()
    {
        AddLayouts(("row", """<object><Sample others="#button" /><object id="button"><Sample /></object></object>"""));
        var list = Make(
            """
            <object>
              <object id="button"><Sample /></object>
              <use template="row" id="first" />
              <use template="row" id="second" />
            </object>
            """
        );

        // The list and both copies have an object with the id "button".
        foreach (string id in (string[])["first", "second"])
        {
            var row = list.FindChild(id)!;
            Assert.Same(row.FindChild("button"), row.Get<Sample>()!.Others[0]!.Owner);
        }
    }

    [Fact]
    public void A_layout_can_change_a_template_that_it_uses()
    {
        AddLayouts(("row", """<object><Sample id="price" number="1" /></object>"""));
        var list = Make(
            """
            <object>
              <Sample id="total" />
              <use template="row" id="unchanged" />
              <use template="row" id="changed" position="0 5 0">
                <change of="#price" number="2" others="#total" />
                <object name="added" />
              </use>
            </object>
            """
        );
        var unchanged = list.FindChild("unchanged")!;
        var changed = list.FindChild("changed")!;

        Assert.Equal(1, unchanged.Get<Sample>()!.Number);
        Assert.Equal(2, changed.Get<Sample>()!.Number);
        Assert.Equal(5, changed.LocalPosition.Y);
        Assert.NotNull(changed.FindChild("added"));

        // An id in a change means an object of the layout that uses the template.
        Assert.Same(list, changed.Get<Sample>()!.Others[0]!.Owner);
    }

    [Fact]
    public void A_layout_can_refer_to_an_object_inside_a_template_that_it_uses()
    {
        AddLayouts(("row", """<object><object id="button"><Sample /></object></object>"""));
        // The list contains the row, and refers to the button in it as "#row/button".
        var list = Make("""<object><Sample others="#row/button" /><use template="row" id="row" /></object>""");

        Assert.Same(list.FindDescendant("button"), list.Get<Sample>()!.Others[0]!.Owner);
    }

    [Fact]
    public void The_background_of_a_window_is_behind_its_content()
    {
        AddLayouts(("box", """<window><object id="first" /><object id="second" /></window>"""));
        var box = Make("""<object><use template="box" id="box" /></object>""").FindChild("box")!;

        // A window adds its background by itself: a shadow and a plate. Children are drawn in this order.
        Assert.Equal(["shadow", "plate", "first", "second"], box.Children.Select(child => child.Name));
    }

    [Fact]
    public void A_scene_inherits_the_objects_and_default_values_of_its_base()
    {
        AddLayouts(
            (
                "scenes/bases/menu",
                """<scene><defaults for="Sample" number="7" template="#layer" /><object id="layer" /></scene>"""
            ),
            ("scenes/shop", """<scene base="menu"><Sample /></scene>""")
        );

        // The scene "shop" defines neither the number nor the object "layer".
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
    [InlineData("""<Sample number="1.5" />""", "number=\"1.5\": write a number")]
    [InlineData("""<Sample day="someday" />""", "day=\"someday\": write one of Sunday")]
    [InlineData("""<Sample place="1 2" />""", "place=\"1 2\": write 3 numbers")]
    [InlineData("""<Sample others="#nobody" />""", "others=\"#nobody\": no element of this layout has the id")]
    [InlineData("""<Sample others="#good" />""", "others=\"#good\": #good has no Sample")]
    [InlineData("""<Sample template="Prefabs/gone" />""", "template=\"Prefabs/gone\": there is no such template")]
    [InlineData("""<Sample id="s" calls="#s.Give()" />""", "calls=\"#s.Give()\": #s has no operation Give")]
    [InlineData(
        """<Sample id="s" calls="#s.SetNumberAndWord(x, y)" />""",
        "calls=\"#s.SetNumberAndWord(x, y)\": SetNumberAndWord: write a number"
    )]
    [InlineData("""<Sample><Entries><entry Amont="1" /></Entries></Sample>""", "Entry has no \"Amont\"")]
    [InlineData("""<use template="made" />""", "\"made\" is placed inside itself")]
    [InlineData("""<object id="good" />""", "The id \"good\" is used twice")]
    public void A_mistake_in_a_layout_is_reported_with_its_line_and_the_rest_is_built(
        string mistake,
        string expectedMessage
    )
    {
        // The layout has the name "made", and the mistake is in its third line.
        ExpectError($"made(3): {expectedMessage}");

        var root = Make(
            $"""
            <object>
            <object id="good" />
            {mistake}
            <object name="after" />
            </object>
            """
        );

        Assert.NotNull(root.FindChild("after"));
    }

    [Fact]
    public void A_scene_reads_its_models_on_another_thread_and_reports_its_progress()
    {
        // The second model can't be read before the test allows it.
        using var mayReadSecondModel = new ManualResetEventSlim();
        List<int> readingThreads = [];
        Bundle.FromEntries(
            "models",
            [("models/first.model", ReadModel), ("models/second.model", ReadModel), ("models/unused.model", ReadModel)]
        );
        AddLayouts(
            ("scenes/cave", "<scene><model src='models/first' /><use template='parts/rock' /></scene>"),
            ("parts/rock", "<model src='models/second' />")
        );

        var loading = Scenes.LoadAsync("cave");
        WaitFor(() => loading.Progress > 0);

        // There are three steps: reading two models, and creating the scene. One of them is done.
        Assert.Equal(1 / 3f, loading.Progress);
        Assert.Equal("", Scenes.Current);

        mayReadSecondModel.Set();
        WaitFor(() => loading.Value);

        Assert.Equal(2, Scenes.FindAll<SkinnedMeshRenderer>().Count);
        Assert.Equal(2, readingThreads.Count);
        Assert.DoesNotContain(Environment.CurrentManagedThreadId, readingThreads);

        byte[] ReadModel()
        {
            readingThreads.Add(Environment.CurrentManagedThreadId);
            if (readingThreads.Count == 2)
                mayReadSecondModel.Wait(TimeSpan.FromMinutes(1));
            return ModelFile.Write(TestModels.Figure());
        }
    }

    [Fact]
    public void A_bundle_forgets_assets_that_nobody_uses_or_has_loaded_for_a_while()
    {
        List<string> readModels = [];
        var bundle = Bundle.FromEntries(
            "models",
            [
                ("inUse.model", () => ReadModel("inUse")),
                ("oftenLoaded.model", () => ReadModel("oftenLoaded")),
                ("forgotten.model", () => ReadModel("forgotten")),
            ]
        );
        var inUse = bundle.Load<Model>("inUse");
        Load("oftenLoaded");
        Load("forgotten");
        readModels.Clear();

        // The bundle keeps an asset for two rounds after it was last loaded.
        for (int round = 0; round < 3; round++)
        {
            bundle.Age(roundsKept: 2);
            GC.Collect();
            Load("oftenLoaded");
        }

        // Only this model has to be read from its file again.
        Load("forgotten");
        Assert.Same(inUse, bundle.Load<Model>("inUse"));
        Assert.Equal(["forgotten"], readModels);

        // A method of its own, because a local variable would keep the model alive.
        [MethodImpl(MethodImplOptions.NoInlining)]
        void Load(string name) => bundle.Load<Model>(name);

        byte[] ReadModel(string name)
        {
            readModels.Add(name);
            return ModelFile.Write(TestModels.Figure());
        }
    }

    [Fact]
    public void Unloading_a_bundle_destroys_its_templates_but_not_their_copies()
    {
        var bundle = AddLayouts(("door", "<object />"));
        var template = Assets.Find<SceneObject>("door")!;
        var copy = template.Clone();

        // The game may still show the copy.
        bundle.Unload(destroyLoaded: true);

        Assert.False(template.Exists());
        Assert.Null(Assets.Find<SceneObject>("door"));
        Assert.True(copy.Exists());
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
