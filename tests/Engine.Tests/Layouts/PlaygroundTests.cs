namespace Orvane.Engine.Tests;

/// <summary>
/// Plays through a scene with a walking figure, a cutscene and a popup. The scene consists only of the layout
/// playground.xml, and tests whether the parts of the engine work together.
/// </summary>
public sealed class PlaygroundTests : InterfaceTest
{
    private const string Row = """
        <button name="row" click="#mark.SetActive(true)"><label id="mark" text="Chosen" active="false" /></button>
        """;

    public PlaygroundTests()
    {
        TestModels.Open(
            TestModels.Figure(
                TestModels.Slide("idle", seconds: 1, from: 0, to: 0),
                TestModels.Slide("attack", seconds: 0.5f, from: 0, to: 1, (0.2f, "Add('attack')"))
            )
        );
        Localization.Load("key,English,한국어\nwalk,Walk,걷기");
        string playground = File.ReadAllText(
            Path.Combine(Repository.Root, "tests", "Engine.Tests", "Layouts", "playground.xml")
        );
        Player.AddLayouts(("scenes/playground", playground), ("scenes/empty", "<scene />"), ("row", Row));
        LoadScene("playground");
    }

    [Fact]
    public void A_figure_in_the_scene_can_be_tapped()
    {
        var figure = Scenes.Find<NavAgent>()!.Owner;
        var chest = figure.Position + Vector3.UnitY;

        // Tap the point of the screen where the chest of the figure is visible.
        Player.TapAt(Screen.FromViewport(Camera.Main!.WorldToViewport(chest).AsVector2()));

        Assert.Contains("figureTapped", TakeLog());
    }

    [Fact]
    public void A_figure_walks_to_a_gate_where_it_starts_a_cutscene_in_which_it_attacks()
    {
        var figure = Scenes.Find<NavAgent>()!.Owner;

        // The way to the gate leads around a corner, through a passage from x = 4 to x = 6.
        Player.Tap("Walk");
        Player.WaitFor(() => figure.Position.Z > 2);
        Assert.InRange(figure.Position.X, 4, 6);

        // The tag of the state "attack" is 200.
        Player.WaitFor(() => figure.Get<Animator>()!.CurrentTag == NameHash.Of("200"));
        Player.Wait(1);
        Assert.Equal("gateEntered cutsceneEvent attack cutsceneEnd", TakeLog());
    }

    [Fact]
    public void A_time_scale_of_zero_stops_physics_and_coroutines_but_not_the_interface()
    {
        Time.Scale = 0;
        Player.Tap("dropStone");
        Player.Tap("wait");
        Player.Tap("openPopup");

        Player.Wait(2);
        // The stone is still in the air, and the wait has not ended.
        Assert.Equal("popupOpened", TakeLog());

        // The stone falls into the gate, which takes longer than the wait.
        Time.Scale = 1;
        Player.Wait(1.25f);
        Assert.StartsWith("waitEnded gateEntered", TakeLog());
    }

    [Fact]
    public void An_open_popup_covers_the_screen_until_the_player_goes_back()
    {
        // The popup shows the text "Red alert". The button "walk" is behind it.
        Player.Tap("openPopup");
        Player.Wait(0.3f);
        Assert.True(Player.Shows("Red alert"));
        Assert.False(Player.CanTap("walk"));

        Player.Back();
        Assert.True(Player.CanTap("walk"));
    }

    [Fact]
    public void A_toggle_a_slider_and_a_text_field_react_to_the_player()
    {
        Player.Tap("openPopup");
        Player.Wait(0.3f);
        TakeLog();

        Player.Tap("switch");
        Assert.Equal("switched", TakeLog());

        // Move the slider to the fourth of its five steps, 0.75. This starts an animation that doubles the size of the
        // dial.
        Player.Drag("slider", new Vector2(60, 0));
        Assert.Equal(0.75f, Scenes.Find<Slider>()!.Value);
        Assert.Equal("dialEnlarged", TakeLog());
        Assert.Equal(2, Player.Widget("dial").LocalScale.X);

        Player.Tap("name");
        Player.Type("Aldric");
        Player.Press(Key.Enter);
        Assert.Equal("nameSubmitted", TakeLog());
        Assert.Equal("Aldric", Player.TextOf("name"));
    }

    [Fact]
    public void A_list_can_be_filled_while_it_is_open_and_each_new_row_works_by_itself()
    {
        Player.Tap("openPopup");
        Player.Wait(0.3f);

        Player.Tap("addThreeRows");
        var rows = Player.Widget("rows").Children;
        Assert.Equal(3, rows.Count);

        // The third row is out of view until the player scrolls. So this finds another row, which can be tapped.
        Assert.NotSame(rows[2], Player.Find("row"));
        Player.Drag("list", new Vector2(0, 200));
        Player.Tap(rows[2]);

        // A click marks only its own row.
        Assert.False(rows[0].FindDescendant("mark")!.Active);
        Assert.False(rows[1].FindDescendant("mark")!.Active);
        Assert.True(rows[2].FindDescendant("mark")!.Active);
    }

    [Fact]
    public void The_language_can_change_while_the_scene_is_shown()
    {
        Assert.True(Player.CanTap("Walk"));

        Localization.Language = "한국어";

        // This is the Korean word for "Walk".
        Assert.True(Player.CanTap("걷기"));
    }

    [Fact]
    public void An_object_that_is_kept_when_the_scene_changes_also_keeps_its_coroutines()
    {
        var kept = Scenes.Roots[0].FindDescendant("keeper")!.Get<SceneActions>()!;
        var listInOldScene = kept.Place;
        // Keep this object when the scene changes, and let it start to wait.
        Player.Tap("keepKeeper");
        Player.Tap("wait");

        LoadScene("empty");
        Player.Wait(1);

        Assert.True(kept.Exists());
        Assert.Equal(1, kept.EndedWaits);

        // What it referred to in the old scene is gone, so nobody there hears that the wait has ended.
        Assert.False(listInOldScene.Exists());
        Assert.Equal("", TakeLog());
    }

    private void LoadScene(string scene)
    {
        int loadedEvents = 0;
        Scenes.Loaded += () => loadedEvents++;

        var loading = Scenes.LoadAsync(scene);
        Player.WaitFor(() => loading.IsDone);

        Assert.Equal(scene, Scenes.Current);
        Assert.Equal(1, loading.Progress);
        Assert.Equal(1, loadedEvents);
    }
}

/// <summary>Methods for the playground scene, like those that the game's own components have.</summary>
public sealed class SceneActions : Component
{
    public List<Callback> Entered { get; } = [];

    public List<Callback> WaitEnded { get; } = [];

    public SceneObject? Template { get; set; }

    public SceneObject? Place { get; set; }

    public int EndedWaits { get; private set; }

    public void AddCopy() => Template!.Clone(Place);

    public void Send(NavAgent agent, SceneObject goal) => agent.SetDestination(goal.Position with { Y = 0 });

    public IEnumerator WaitFor(float seconds)
    {
        yield return Wait.Seconds(seconds);
        EndedWaits++;
        WaitEnded.Run();
    }

    protected override void OnContactEnter(Collider other) => Entered.Run();
}
