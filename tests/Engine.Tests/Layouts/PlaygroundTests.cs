using System.Collections;

namespace Orvane.Engine.Tests;

/// <summary>Plays through a scene without a window. The scene is written only as a layout.</summary>
public sealed class PlaygroundTests : InterfaceTest
{
    private const string Row = """
        <button name="row" click="#mark.SetActive(true)"><label id="mark" text="Chosen" active="false" /></button>
        """;

    public PlaygroundTests()
    {
        TestModels.Open(
            TestModels.Figure(
                TestModels.Slide("idle", 1, 0, 0),
                TestModels.Slide("attack", 0.5f, 0, 1, (0.2f, "Hear('blow')"))
            )
        );
        Localization.Load("key,English,한국어\nwalk,Walk,걷기");
        string scene = File.ReadAllText(
            Path.Combine(Repository.Root, "tests", "Engine.Tests", "Layouts", "playground.xml")
        );
        Player.AddLayouts(("scenes/playground", scene), ("scenes/empty", "<scene />"), ("row", Row));
        Enter("playground");
    }

    [Fact]
    public void A_unit_can_be_tapped_walks_into_a_trigger_and_acts_in_a_cutscene()
    {
        var walker = Scenes.Find<NavAgent>()!.Owner;
        Player.TapAt(Screen.FromViewport(Camera.Main!.WorldToViewport(walker.Position + Vector3.UnitY).AsVector2()));
        Assert.Contains("poked", Heard());

        Player.Tap("Walk");
        Player.WaitFor(() => walker.Position.Z > 2);
        Assert.InRange(walker.Position.X, 4, 6);
        Player.WaitFor(() => walker.Get<Animator>()!.CurrentTag == NameHash.Of("200"));
        Player.Wait(1);
        Assert.Equal("entered action blow end", Heard());
    }

    [Fact]
    public void A_time_scale_of_zero_stops_physics_and_coroutines_but_not_the_interface()
    {
        Time.Scale = 0;
        Player.Tap("drop");
        Player.Tap("wait");
        Player.Tap("open");
        Player.Wait(2);
        Assert.Equal("opened", Heard());

        Time.Scale = 1;
        Player.Wait(1.25f);
        Assert.StartsWith("waited entered", Heard());
    }

    [Fact]
    public void A_popup_covers_the_screen_responds_to_all_its_controls_and_closes_with_Back()
    {
        Player.Tap("open");
        Player.Wait(0.3f);
        Assert.False(Player.CanTap("walk"));
        Assert.True(Player.Shows("Red alert"));

        Player.Tap("switch");
        Player.Drag("slider", new Vector2(60, 0));
        Player.Tap("name");
        Player.Type("Aldric");
        Player.Press(Key.Enter);
        Assert.Equal("opened switched zoomed named", Heard());
        Assert.Equal(
            (0.75f, "Aldric", 2f),
            (Scenes.Find<Slider>()!.Value, Player.TextOf("name"), Player.Widget("dial").LocalScale.X)
        );

        Player.Tap("add");
        var rows = Player.Widget("rows").Children;
        Assert.NotSame(rows[2], Player.Find("row"));
        Player.Drag("list", new Vector2(0, 200));
        Player.Tap(rows[2]);
        Assert.Equal([false, false, true], rows.Select(row => row.FindDescendant("mark")!.Active));

        Localization.Language = "한국어";
        Player.Back();
        Player.Tap("걷기");
    }

    [Fact]
    public void A_persistent_object_and_its_coroutine_survive_a_scene_change()
    {
        var porter = Scenes.Roots[0].FindDescendant("keeper")!.Get<Porter>()!;
        Player.Tap("keep");
        Player.Tap("wait");
        Enter("empty");
        Player.Wait(1);

        Assert.True(porter.Exists());
        Assert.False(porter.Place.Exists());
        Assert.Equal(1, porter.WaitsEnded);
        Assert.Equal("", Heard());
    }

    private void Enter(string scene)
    {
        int notices = 0;
        Scenes.Loaded += () => notices++;
        var loading = Scenes.LoadAsync(scene);
        Player.WaitFor(() => loading.IsDone);
        Assert.Equal((scene, 1f, 1), (Scenes.Current, loading.Progress, notices));
    }
}

/// <summary>Stands in for a component of the game in the playground scene.</summary>
public sealed class Porter : Component
{
    public List<Callback> Entered { get; } = [];

    public List<Callback> Waited { get; } = [];

    public SceneObject? Template { get; set; }

    public SceneObject? Place { get; set; }

    public int WaitsEnded { get; private set; }

    public void Copy() => Template!.Clone(Place);

    public void Send(NavAgent agent, SceneObject goal) => agent.SetDestination(goal.Position with { Y = 0 });

    public IEnumerator WaitAWhile(float seconds)
    {
        yield return Wait.Seconds(seconds);
        WaitsEnded++;
        Waited.Run();
    }

    protected override void OnContactEnter(Collider other) => Entered.Run();
}
