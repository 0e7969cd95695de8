using System.Runtime.CompilerServices;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests when the hooks of components run, and how objects are created, hidden, moved and destroyed. The log of a
/// <see cref="Probe"/> shows which hooks have run.
/// </summary>
public sealed class ObjectLifecycleTests : TestClient
{
    [Fact]
    public void One_frame_runs_all_hooks_in_a_fixed_order()
    {
        var probe = new SceneObject("hero").Add<Probe>();
        probe.Start(RecordAfter(null, "coroutine"));
        // The hero destroys itself in the middle of the frame, but exists until its end.
        probe.OnHook = hook =>
        {
            if (hook == "frame")
                probe.Owner.Destroy();
            if (hook == "lateFrame")
                probe.Start(RecordAfter(Engine.Wait.EndOfFrame, "endOfFrame"));
        };
        Client.Post(() => probe.Record("posted"));
        Client.Draw = () => probe.Record("drawn");

        // The frame is long enough for two fixed frames.
        Step(frames: 1, seconds: 0.045f);

        string[] expectedCalls =
        [
            "hero.created",
            "hero.shown",
            "hero.posted",
            "hero.firstFrame",
            "hero.fixedFrame",
            "hero.fixedFrame",
            "hero.frame",
            "hero.coroutine",
            "hero.lateFrame",
            "hero.drawn",
            "hero.endOfFrame",
            "hero.hidden",
            "hero.destroyed",
        ];
        Assert.Equal(expectedCalls, Probe.Calls);

        IEnumerator RecordAfter(object? wait, string name)
        {
            yield return wait;
            probe.Record(name);
        }
    }

    [Fact]
    public void An_inactive_object_is_created_when_it_becomes_active_for_the_first_time()
    {
        // The component "Probe" records what happens to its object.
        var door = Make("""<object name="door" active="false"><Probe /></object>""");
        Assert.Equal("", Probe.TakeCalls());

        door.SetActive(true);
        Assert.Equal("door.created door.shown", Probe.TakeCalls());

        door.SetActive(false);
        Assert.Equal("door.hidden", Probe.TakeCalls());

        door.SetActive(true);
        Assert.Equal("door.shown", Probe.TakeCalls());
    }

    [Fact]
    public void Each_hook_runs_on_the_parent_before_it_runs_on_the_child()
    {
        var house = Make(
            """<object name="house" active="false"><Probe /><object name="door"><Probe /></object></object>"""
        );

        house.SetActive(true);
        Assert.Equal("house.created door.created house.shown door.shown", Probe.TakeCalls());

        house.SetActive(false);
        Assert.Equal("house.hidden door.hidden", Probe.TakeCalls());

        house.SetActive(true);
        Assert.Equal("house.shown door.shown", Probe.TakeCalls());

        // This frame takes no time, so there is no fixed frame.
        Step(frames: 1, seconds: 0);
        Assert.Equal(
            "house.firstFrame door.firstFrame house.frame door.frame house.lateFrame door.lateFrame",
            Probe.TakeCalls()
        );
    }

    [Fact]
    public void A_destroyed_object_exists_until_the_end_of_the_frame_but_is_not_found_any_more()
    {
        var parent = Make("""<object><object><Probe /></object></object>""");
        var probe = parent.Find<Probe>();

        // This also destroys the component on the child.
        parent.Destroy();
        Assert.True(probe.Exists());
        Assert.Null(Scenes.Find<Probe>());

        Step();
        Assert.False(probe.Exists());
        Assert.False(parent.Exists());
        Assert.Empty(Scenes.Roots);
    }

    [Fact]
    public void A_disabled_component_gets_no_frames_but_still_hears_of_pauses_and_its_destruction()
    {
        var probe = new SceneObject("hero").Add<Probe>();
        probe.Enabled = false;
        Probe.TakeCalls();

        // These frames are long enough for fixed frames, too.
        Step(frames: 2, seconds: 0.03f);
        Assert.Equal("", Probe.TakeCalls());

        Client.SetPaused(true);
        Assert.Equal("hero.paused", Probe.TakeCalls());

        Client.SetPaused(false);
        Assert.Equal("hero.resumed", Probe.TakeCalls());

        probe.Owner.DestroyNow();
        Assert.Equal("hero.destroyed", Probe.TakeCalls());
    }

    [Fact]
    public void A_paused_game_stops_its_clock_and_drawing_but_still_runs_posted_actions()
    {
        int drawnFrames = 0;
        int postedActions = 0;
        float start = Time.Now;
        float unscaledStart = Time.UnscaledNow;
        Client.Draw = () => drawnFrames++;

        Client.SetPaused(true);
        Client.Post(() => postedActions++);
        // Run two frames that take 30 seconds each.
        Step(frames: 2, seconds: 30);
        Assert.Equal(1, postedActions);
        Assert.Equal(0, drawnFrames);
        Assert.Equal(start, Time.Now);
        Assert.Equal(unscaledStart + 60, Time.UnscaledNow);

        Client.SetPaused(false);
        Step(frames: 1, seconds: 30);
        Assert.Equal(1, drawnFrames);
        Assert.Equal(start + 30, Time.Now);
    }

    [Fact]
    public void A_minimised_game_continues_without_drawing()
    {
        int drawnFrames = 0;
        float start = Time.Now;
        Client.Draw = () => drawnFrames++;

        Client.SetMinimised(true);
        // Run two frames that take 30 seconds each.
        Step(frames: 2, seconds: 30);

        Assert.Equal(0, drawnFrames);
        Assert.Equal(start + 60, Time.Now);
    }

    /// <summary>For example, a cutscene must not play while nobody can see it.</summary>
    [Fact]
    public void A_minimised_game_stops_while_it_shows_something_that_the_player_has_to_see()
    {
        int drawnFrames = 0;
        float start = Time.Now;
        Client.Draw = () => drawnFrames++;
        // This says that the player has to see something.
        Client.WaitsForEyes = () => true;

        Client.SetMinimised(true);
        // Run two frames that take 30 seconds each.
        Step(frames: 2, seconds: 30);
        Assert.Equal(start, Time.Now);

        Client.SetMinimised(false);
        Step(frames: 1, seconds: 30);
        Assert.Equal(1, drawnFrames);
        Assert.Equal(start + 30, Time.Now);
    }

    [Fact]
    public void A_failing_hook_is_logged_with_its_object_and_does_not_stop_others()
    {
        new SceneObject("broken").Add<Probe>().OnHook = hook =>
        {
            if (hook == "frame")
                throw new InvalidOperationException();
        };
        new SceneObject("next").Add<Probe>();

        // This frame takes no time, so there is no fixed frame.
        ExpectError("OnFrame of Probe on \"broken\"");
        Step(frames: 1, seconds: 0);

        // The next object gets its frame, and also the broken one gets its next hook.
        Assert.EndsWith("broken.frame next.frame broken.lateFrame next.lateFrame", Probe.TakeCalls());
    }

    [Fact]
    public void A_hook_that_destroys_an_earlier_sibling_skips_no_other_object()
    {
        var parent = Make(
            """
            <object active="false">
              <object name="first" />
              <object name="second"><Probe /></object>
              <object name="third"><Probe /></object>
            </object>
            """
        );
        // The second object destroys the first one while the parent is still showing its children.
        parent.FindChild("second")!.Get<Probe>()!.OnHook = _ => parent.FindChild("first")?.DestroyNow();

        parent.SetActive(true);

        Assert.Equal("second.created third.created second.shown third.shown", Probe.TakeCalls());
    }

    [Fact]
    public void A_new_scene_is_created_after_the_old_one_has_been_destroyed()
    {
        AddLayouts(
            ("scenes/town", """<scene name="town"><Probe /><object name="door"><Probe /></object></scene>"""),
            ("scenes/cave", """<scene name="cave"><Probe /></scene>""")
        );
        Scenes.Load("town");
        Scenes.Loaded += () => Probe.Calls.Add("loaded");
        // Forget how the town was created.
        Probe.TakeCalls();

        var loading = Scenes.LoadAsync("cave");
        WaitFor(() => loading.IsDone, seconds: 0);

        Assert.Contains(
            "door.hidden door.destroyed town.hidden town.destroyed cave.created cave.shown loaded",
            Probe.TakeCalls()
        );
    }

    [Fact]
    public void An_object_can_be_kept_when_the_scene_changes()
    {
        AddLayouts(("scenes/town", "<scene />"), ("scenes/cave", "<scene />"));
        Scenes.Load("town");
        var ordinary = new SceneObject("ordinary");
        var kept = new SceneObject("kept");
        kept.KeepAcrossScenes();

        Scenes.Load("cave");
        Step();

        Assert.False(ordinary.Exists());
        Assert.True(kept.Exists());
    }

    [Fact]
    public void The_current_scene_stays_if_the_new_one_does_not_exist()
    {
        AddLayouts(("scenes/town", "<scene />"));
        Scenes.Load("town");

        // This scene does not exist.
        Assert.False(Scenes.Load("missing"));
        Assert.Equal("town", Scenes.Current);
    }

    /// <summary>Otherwise, the game would need more and more memory.</summary>
    [Fact]
    public void Unloaded_scenes_are_garbage_collected()
    {
        var layouts = AddLayouts(
            ("scenes/town", "<scene><object><Atmosphere /></object></scene>"),
            ("scenes/cave", "<scene />"),
            ("spark", "<object />")
        );
        var (atmosphere, spark) = VisitTown();

        Scenes.Load("cave");
        Step(2);
        GC.Collect();

        Assert.False(atmosphere.IsAlive);
        Assert.False(spark.IsAlive);

        // A method of its own, because local variables would keep the objects alive.
        [MethodImpl(MethodImplOptions.NoInlining)]
        (WeakReference Atmosphere, WeakReference Spark) VisitTown()
        {
            Scenes.Load("town");
            var newSpark = layouts.Load<SceneObject>("spark")!.Spawn(null);
            // A recycled object waits to be used again, but only in the same scene.
            newSpark.Recycle();
            return (new WeakReference(Scenes.Find<Atmosphere>()), new WeakReference(newSpark));
        }
    }

    [Fact]
    public void A_time_scale_of_zero_stops_only_the_scaled_time()
    {
        new SceneObject("hero").Add<Probe>();
        Time.Scale = 0;

        Step(frames: 1, seconds: 1);

        // Physics and game time stand still, but real time goes on.
        Assert.DoesNotContain("hero.fixedFrame", Probe.Calls);
        Assert.Equal(0, Time.Delta);
        Assert.Equal(1, Time.UnscaledDelta);
        Assert.Equal(1, Time.UnscaledNow);
    }

    /// <summary>Otherwise, catching up would make the next frame long as well.</summary>
    [Fact]
    public void After_a_very_long_frame_only_a_few_fixed_frames_run()
    {
        new SceneObject("hero").Add<Probe>();

        Step(frames: 1, seconds: 10);

        // Ten seconds would be hundreds of fixed frames.
        Assert.InRange(Probe.Calls.Count(call => call == "hero.fixedFrame"), 4, 5);
    }

    [Fact]
    public void A_child_follows_the_position_rotation_and_scale_of_its_parent()
    {
        var parent = new SceneObject("parent") { LocalPosition = new Vector3(10, 0, 0), LocalScale = new Vector3(2) };
        var child = new SceneObject("child", parent) { LocalPosition = Vector3.UnitZ };
        // The child is one unit in front of its parent, whose scale doubles this distance.
        Near.Equal(new Vector3(10, 0, 2), child.Position);

        // Turn the parent to the right.
        parent.LocalEuler = new Vector3(0, 90, 0);
        // Now the child is on the right of its parent.
        Near.Equal(new Vector3(12, 0, 0), child.Position);
        Near.Equal(Vector3.UnitX, child.Forward);
    }

    [Fact]
    public void An_object_can_leave_its_parent_without_a_visible_change()
    {
        var parent = new SceneObject("parent") { LocalEuler = new Vector3(0, 90, 0), LocalScale = new Vector3(2) };
        var child = new SceneObject("child", parent) { LocalPosition = Vector3.UnitZ };
        var oldPosition = child.Position;
        var oldForward = child.Forward;

        // Without a parent, the object belongs directly to the scene.
        child.SetParent(null, keepWorldPlacement: true);

        Near.Equal(oldPosition, child.Position);
        Near.Equal(oldForward, child.Forward);
        // The parent doubled the size of the child, so now the child must do this itself.
        Assert.Equal(parent.LocalScale, child.LocalScale);
    }

    [Fact]
    public void An_object_cannot_become_a_child_of_its_own_child()
    {
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent);

        // Neither of them would belong to the scene any more.
        Assert.Throws<InvalidOperationException>(() => parent.SetParent(child));
    }

    [Theory]
    [InlineData(30, 200, 10)]
    [InlineData(300, 0, 90)]
    // This is the hardest case, because the object looks straight down.
    [InlineData(90, 45, 0)]
    public void Euler_angles_are_read_back_unchanged(float pitch, float yaw, float roll)
    {
        var thing = new SceneObject("thing") { Euler = new Vector3(pitch, yaw, roll) };

        Near.Equal(new Vector3(pitch, yaw, roll), thing.Euler, within: 0.05f);
    }

    [Fact]
    public void A_positive_pitch_looks_down_and_a_negative_pitch_up()
    {
        var thing = new SceneObject("thing") { Euler = new Vector3(30, 0, 0) };
        Assert.True(thing.Forward.Y < 0);

        thing.Euler = new Vector3(-30, 0, 0);
        Assert.True(thing.Forward.Y > 0);
    }

    /// <summary>Tests run several clients in one process.</summary>
    [Fact]
    public void Clients_share_no_objects_and_no_state()
    {
        new SceneObject("hero").Add<Probe>();

        // From now on, the new client is the current one.
        using var otherClient = new TestClient();

        Assert.Empty(Scenes.Roots);
        Assert.Empty(Probe.Calls);
    }

    [Fact]
    public void Other_threads_have_no_current_client()
    {
        Client.MakeCurrent();
        Exception? error = null;

        // The time belongs to the current client, so another thread cannot read it.
        var thread = new Thread(() => error = Record.Exception(() => Time.Delta));
        thread.Start();
        thread.Join();

        Assert.IsType<InvalidOperationException>(error);
    }

    [Fact]
    public void A_delayed_destruction_also_destroys_a_hidden_object_but_not_its_copies()
    {
        var spark = new SceneObject("spark");
        spark.DestroyAfter(1);
        var copy = spark.Clone();
        // Hide the original, but not the copy.
        spark.SetActive(false);

        Step(frames: 1, seconds: 0.9f);
        Assert.True(spark.Exists());

        Step(frames: 1, seconds: 0.2f);
        Assert.False(spark.Exists());
        Assert.True(copy.Exists());
    }
}
