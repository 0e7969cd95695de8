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

    /// <summary>The tag that an attack has in the animation graph of the game.</summary>
    private static readonly int AttackTag = NameHash.Of("200");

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

        Assert.Contains("figureTapped", TakeRecordedEvents());
    }

    [Fact]
    public void A_figure_walks_around_a_corner_to_reach_its_goal()
    {
        var figure = Scenes.Find<NavAgent>()!.Owner;

        // The figure starts at x = -4 and walks to a gate. From z = 1 on, the ground is only a passage from x = 4 to 6.
        Player.Tap("Walk");
        Player.WaitFor(() => figure.Position.Z > 2);

        Assert.InRange(figure.Position.X, 4, 6);
    }

    [Fact]
    public void Entering_a_gate_starts_a_cutscene_in_which_the_figure_attacks()
    {
        var animator = Scenes.Find<NavAgent>()!.Owner.Get<Animator>()!;

        // The figure walks into the gate.
        Player.Tap("Walk");
        Player.WaitFor(() => animator.CurrentTag == AttackTag);
        // The rest of the cutscene takes less than a second.
        Player.Wait(1);

        // The cutscene itself consists of an event and the attack.
        Assert.Equal("gateEntered cutsceneEvent attack cutsceneEnd", TakeRecordedEvents());
    }

    [Fact]
    public void A_time_scale_of_zero_stops_physics_and_coroutines_but_not_the_interface()
    {
        // These buttons drop a stone into a gate, start a coroutine that waits for half a second, and open a popup.
        Time.Scale = 0;
        Player.Tap("dropStone");
        Player.Tap("wait");
        Player.Tap("openPopup");

        Player.Wait(2);
        Assert.Equal("popupOpened", TakeRecordedEvents());

        // Now time goes on. After a little more than a second, the stone falls into the gate. This starts a cutscene,
        // which may already have recorded more events.
        Time.Scale = 1;
        Player.Wait(1.25f);
        Assert.StartsWith("waitEnded gateEntered", TakeRecordedEvents());
    }

    [Fact]
    public void An_open_popup_covers_the_screen_until_the_player_goes_back()
    {
        // The popup shows the text "Red alert". The button "walk" is behind it.
        Player.Tap("openPopup");
        Player.Wait(0.3f);
        Assert.True(Player.Shows("Red alert"));
        Assert.False(Player.CanTap("walk"));

        Player.PressEscape();
        Assert.True(Player.CanTap("walk"));
    }

    [Fact]
    public void A_toggle_reacts_to_a_tap()
    {
        OpenPopup();

        Player.Tap("switch");

        Assert.Equal("switched", TakeRecordedEvents());
    }

    [Fact]
    public void Dragging_a_slider_changes_its_value_and_can_start_an_animation()
    {
        OpenPopup();

        // The slider has the steps 0, 0.25, 0.5, 0.75 and 1, which are about 50 units apart. Drag it from its middle to
        // the next step on the right.
        Player.Drag("slider", new Vector2(60, 0));
        Assert.Equal(0.75f, Scenes.Find<Slider>()!.Value);

        // The animation doubles the size of a dial.
        Assert.Equal("dialEnlarged", TakeRecordedEvents());
        Assert.Equal(2, Player.Widget("dial").LocalScale.X);
    }

    [Fact]
    public void A_text_field_submits_its_text_when_the_player_presses_Enter()
    {
        OpenPopup();

        Player.Tap("name");
        Player.Type("Aldric");
        Player.Press(Key.Enter);

        Assert.Equal("nameSubmitted", TakeRecordedEvents());
        Assert.Equal("Aldric", Player.TextOf("name"));
    }

    [Fact]
    public void The_player_can_scroll_to_a_row_that_was_added_to_an_open_list()
    {
        OpenPopup();

        // The list is only high enough for two rows.
        Player.Tap("addThreeRows");
        Player.Widget("rows").Children[2].Name = "thirdRow";
        Assert.False(Player.CanTap("thirdRow"));

        Player.Drag("list", new Vector2(0, 200));
        Assert.True(Player.CanTap("thirdRow"));
    }

    [Fact]
    public void A_click_on_a_row_that_was_added_to_a_list_marks_only_this_row()
    {
        OpenPopup();
        Player.Tap("addThreeRows");
        var rows = Player.Widget("rows").Children;

        Player.Tap(rows[1]);

        Assert.Equal(3, rows.Count);
        Assert.False(rows[0].FindDescendant("mark")!.Active);
        Assert.True(rows[1].FindDescendant("mark")!.Active);
        Assert.False(rows[2].FindDescendant("mark")!.Active);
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
    public void A_coroutine_continues_if_its_object_is_kept_when_the_scene_changes()
    {
        var timer = FindTimer();
        // This button says that the timer must survive the change of the scene.
        Player.Tap("keepTimer");
        // This one starts a coroutine of the timer, which waits for half a second.
        Player.Tap("wait");

        LoadScene("empty");
        Player.Wait(1);

        Assert.True(timer.Exists());
        Assert.Equal(1, timer.EndedWaits);
    }

    [Fact]
    public void An_object_that_is_kept_when_the_scene_changes_calls_no_objects_of_the_old_scene()
    {
        var timer = FindTimer();
        var listInOldScene = timer.RowList;
        Player.Tap("keepTimer");
        // After half a second, the timer would call an object of the old scene, which would record "waitEnded".
        Player.Tap("wait");

        LoadScene("empty");
        Player.Wait(1);

        Assert.Equal(1, timer.EndedWaits);
        Assert.False(listInOldScene.Exists());
        Assert.Equal("", TakeRecordedEvents());
    }

    /// <summary>Returns the actions of the object that waits when the player taps "wait".</summary>
    private static SceneActions FindTimer() => Scenes.Roots[0].FindDescendant("timer")!.Get<SceneActions>()!;

    /// <summary>Opens the popup with the toggle, the slider, the text field and the list.</summary>
    private void OpenPopup()
    {
        Player.Tap("openPopup");
        Player.Wait(0.3f);
        TakeRecordedEvents();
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

    public SceneObject? RowList { get; set; }

    public int EndedWaits { get; private set; }

    public void AddCopy() => Template!.Clone(RowList);

    public void Send(NavAgent agent, SceneObject goal) => agent.SetDestination(goal.Position with { Y = 0 });

    public IEnumerator WaitFor(float seconds)
    {
        yield return Wait.Seconds(seconds);
        EndedWaits++;
        WaitEnded.Run();
    }

    protected override void OnContactEnter(Collider other) => Entered.Run();
}
