namespace Orvane.Engine.Tests;

public sealed class LayoutTests : TestClient
{
    [Fact]
    public void Every_type_of_value_is_parsed_and_each_clone_gets_its_own_copy()
    {
        var outside = AddLayouts(("Prefabs/other", """<object><Sample /></object>"""))
            .Load<SceneObject>("Prefabs/other");
        var first = Make(
            """
            <object name="root">
              <Sample id="me" number="-3" day="friday" place="1 2 3" tint="#FF000080" words="one 'and two'"
                  template="Prefabs/other"
                      others="#inner none #me" calls="#inner.Take(4, 'a, b'); #inner.SetActive(false)">
                <Entries><entry Target="#inner" Amount="2" /><entry /></Entries>
              </Sample>
              <object id="inner"><Sample /></object>
            </object>
            """
        );
        var second = first.Clone();
        var (sample, inner) = (second.Get<Sample>()!, second.FindChild("inner")!.Get<Sample>()!);

        Assert.Equal(-3, sample.Number);
        Assert.Equal(DayOfWeek.Friday, sample.Day);
        Assert.Equal(new Vector3(1, 2, 3), sample.Place);
        Assert.Equal("FF000080", $"{sample.Tint}");
        Assert.Equal(["one", "and two"], sample.Words);
        Assert.Same(outside, sample.Template);
        Assert.Equal([inner, null, sample], sample.Others);
        Assert.Equal([(inner.Owner, 2), (null, 1)], sample.Entries.Select(entry => (entry.Target, entry.Amount)));
        Assert.NotSame(first.Get<Sample>()!.Entries[0], sample.Entries[0]);

        sample.Calls.Run();
        Assert.Equal((4, false), (inner.Number, inner.Owner.Active));
        Assert.Equal(["a, b"], inner.Words);
        Assert.True(first.FindChild("inner")!.Active);
    }

    [Fact]
    public void Nested_templates_have_separate_ids_and_can_be_changed()
    {
        AddLayouts(
            (
                "row",
                """
                <object><Sample id="own" number="1" others="#deep" /><object id="deep"><Sample /></object></object>
                """
            )
        );
        var root = Make(
            """
            <object>
              <Sample id="deep" others="#b/own" />
              <use template="row" id="a" />
              <use template="row" id="b" position="0 5 0"><change of="#own" number="2" others="#deep" />
              <object name="added" /></use>
            </object>
            """
        );
        var (a, b) = (root.FindChild("a")!, root.FindChild("b")!);

        Assert.Equal((1, 2, 5f), (a.Get<Sample>()!.Number, b.Get<Sample>()!.Number, b.LocalPosition.Y));
        Assert.Same(a.FindChild("deep"), a.Get<Sample>()!.Others[0]!.Owner);
        Assert.Same(root, b.Get<Sample>()!.Others[0]!.Owner);
        Assert.Same(b, root.Get<Sample>()!.Others[0]!.Owner);
        Assert.NotNull(b.FindChild("added"));
    }

    [Fact]
    public void A_window_background_comes_before_its_children_even_at_the_root_of_a_template()
    {
        AddLayouts(("box", """<window><object id="first" /><object id="second" /></window>"""));
        var box = Make("""<object><use template="box" id="box" /></object>""").FindChild("box")!;

        Assert.Equal(["shadow", "plate", "first", "second"], box.Children.Select(child => child.Name));
    }

    [Fact]
    public void A_scene_inherits_the_objects_and_component_defaults_of_its_base()
    {
        AddLayouts(
            (
                "scenes/bases/plain",
                """<scene><defaults for="Sample" number="7" template="#layer" /><object id="layer" /></scene>"""
            ),
            (
                "scenes/one",
                """
                <scene base="plain"><Sample number="8" /><change of="#layer"><object name="own" /></change></scene>
                """
            )
        );

        Scenes.Load("one");

        var controller = Scenes.Find<Sample>()!;
        Assert.Equal((8, "one/layer/own"), (controller.Number, controller.Template!.Children[0].Path));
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
    [InlineData("""<Sample id="s" calls="#s.Take(x, y)" />""", "calls=\"#s.Take(x, y)\": Take: write a number")]
    [InlineData("""<Sample><Entries><entry Amont="1" /></Entries></Sample>""", "Entry has no \"Amont\"")]
    [InlineData("""<use template="made" />""", "\"made\" is placed inside itself")]
    [InlineData("""<object id="good" />""", "The id \"good\" is used twice")]
    public void A_layout_mistake_is_reported_with_its_line_and_the_rest_is_built(string wrong, string message)
    {
        ExpectError($"made(3): {message}");

        var root = Make($"<object>\n<object id=\"good\" />\n{wrong}\n<object name=\"after\" />\n</object>");

        Assert.NotNull(root.FindChild("after"));
    }

    [Fact]
    public void A_scene_loads_its_models_on_another_thread_and_reports_its_progress()
    {
        using var gate = new ManualResetEventSlim();
        List<int> readers = [];
        byte[] Read()
        {
            readers.Add(Environment.CurrentManagedThreadId);
            gate.Wait(readers.Count == 2 ? TimeSpan.FromMinutes(1) : TimeSpan.Zero);
            return ModelFile.Write(TestModels.Figure());
        }

        Bundle.FromEntries(
            "models",
            [("models/a.model", Read), ("models/b.model", Read), ("models/unused.model", Read)]
        );
        AddLayouts(
            ("scenes/far", "<scene><model src='models/a' /><use template='parts/b' /></scene>"),
            ("parts/b", "<model src='models/b' />")
        );

        var loading = Scenes.LoadAsync("far");
        WaitFor(() => loading.Progress > 0);
        Assert.Equal(("", 1 / 3f), (Scenes.Current, loading.Progress));
        gate.Set();
        WaitFor(() => loading.Value);

        Assert.Equal((2, 2), (readers.Count, Scenes.FindAll<SkinnedMeshRenderer>().Count));
        Assert.DoesNotContain(Environment.CurrentManagedThreadId, readers);
    }

    [Fact]
    public void A_bundle_releases_assets_that_are_neither_requested_nor_in_use()
    {
        var reads = new List<string>();
        var bundle = Bundle.FromEntries(
            "models",
            ((string[])["held", "asked", "idle"]).Select(name => ($"{name}.model", Reader(name)))
        );
        var held = bundle.Load<Model>("held");
        Ask("asked");
        Ask("idle");
        for (int round = 0; round < 3; round++)
        {
            bundle.Age(roundsKept: 2);
            GC.Collect();
            Ask("asked");
        }

        Assert.Same(held, bundle.Load<Model>("held"));
        Ask("idle");
        Assert.Equal(["held", "asked", "idle", "idle"], reads);

        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        void Ask(string name) => bundle.Load<Model>(name);

        Func<byte[]> Reader(string name) =>
            () =>
            {
                reads.Add(name);
                return ModelFile.Write(TestModels.Figure());
            };
    }

    [Fact]
    public void Unloading_a_bundle_destroys_its_templates_but_not_their_copies()
    {
        var bundle = AddLayouts(("thing", "<object />"));
        var template = Assets.Find<SceneObject>("thing");
        var copy = template!.Clone();

        bundle.Unload(destroyLoaded: true);

        Assert.Equal((false, true), (template.Exists(), copy.Exists()));
        Assert.Null(Assets.Find<SceneObject>("thing"));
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

        public void Take(int number, string word) => (Number, Words) = (number, [word]);
    }

    [LayoutRecord]
    private sealed class Entry
    {
        public SceneObject? Target = null;
        public int Amount = 1;
    }
}
