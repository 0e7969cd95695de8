using System.Runtime.CompilerServices;

namespace Orvane.Engine.Tests;

/// <summary>
/// Tests when the hooks of components run, and how objects are created, hidden, moved and destroyed. The log of a
/// <see cref="Probe"/> shows which hooks have run.
/// </summary>
public sealed class ObjectLifecycleTests : TestClient
{
    /// <summary>
    /// Components rely on this order. For example, a camera moves in its late frame, after the hero that it follows.
    /// </summary>
    [Fact]
    public void One_frame_runs_all_hooks_in_a_fixed_order()
    {
        // The component "Probe" records its own hooks. Let it also record a posted action, the drawing of the frame,
        // and a coroutine.
        var probe = new SceneObject("hero").Add<Probe>();
        Client.Post(() => probe.Record("posted"));
        Client.Draw = () => probe.Record("drawn");
        probe.Start(RecordAfter(probe, wait: null, "coroutine"));

        probe.OnHook = hook =>
        {
            // Destroy the hero in the middle of the frame. Its other hooks still run until the end of the frame.
            if (hook == "frame")
                probe.Owner.Destroy();
            // Even a coroutine that starts so late still continues at the end of the same frame.
            if (hook == "lateFrame")
                probe.Start(RecordAfter(probe, Engine.Wait.EndOfFrame, "endOfFrame"));
        };

        // The frame is long enough for two fixed frames.
        Step(frames: 1, secondsPerFrame: 0.045f);

        const string ExpectedCalls =
            "hero.created hero.shown hero.posted hero.firstFrame hero.fixedFrame hero.fixedFrame "
            + "hero.frame hero.coroutine hero.lateFrame hero.drawn hero.endOfFrame hero.hidden hero.destroyed";
        Assert.Equal(ExpectedCalls, Probe.TakeCalls());
    }

    [Fact]
    public void An_inactive_object_is_created_when_it_becomes_active_for_the_first_time()
    {
        // The component "Probe" records what happens to its object.
        var door = CreateFromLayout("""<object name="door" active="false"><Probe /></object>""");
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
        var house = CreateFromLayout(
            """<object name="house" active="false"><Probe /><object name="door"><Probe /></object></object>"""
        );

        house.SetActive(true);
        Assert.Equal("house.created door.created house.shown door.shown", Probe.TakeCalls());

        house.SetActive(false);
        Assert.Equal("house.hidden door.hidden", Probe.TakeCalls());

        house.SetActive(true);
        Assert.Equal("house.shown door.shown", Probe.TakeCalls());

        // This frame takes no time, so there is no fixed frame.
        Step(frames: 1, secondsPerFrame: 0);
        Assert.Equal(
            "house.firstFrame door.firstFrame house.frame door.frame house.lateFrame door.lateFrame",
            Probe.TakeCalls()
        );
    }

    [Fact]
    public void A_destroyed_object_and_its_children_exist_until_the_end_of_the_frame()
    {
        var parent = new SceneObject("parent");
        var probeOfChild = new SceneObject("child", parent).Add<Probe>();

        parent.Destroy();
        Assert.True(parent.Exists());
        Assert.True(probeOfChild.Exists());

        Step();
        Assert.False(parent.Exists());
        Assert.False(probeOfChild.Exists());
        Assert.Empty(Scenes.Roots);
    }

    [Fact]
    public void A_search_ignores_destroyed_objects_even_before_the_end_of_the_frame()
    {
        var parent = new SceneObject("parent");
        var probeOfChild = new SceneObject("child", parent).Add<Probe>();
        Assert.Same(probeOfChild, Scenes.Find<Probe>());

        parent.Destroy();

        Assert.Null(Scenes.Find<Probe>());
    }

    [Fact]
    public void A_disabled_component_gets_no_frames_but_still_hears_of_pauses_and_its_destruction()
    {
        var probe = new SceneObject("hero").Add<Probe>();
        probe.Enabled = false;
        Probe.TakeCalls();

        // These frames are long enough for fixed frames, too.
        Step(frames: 2, secondsPerFrame: 0.03f);
        Assert.Equal("", Probe.TakeCalls());

        Client.SetPaused(true);
        Assert.Equal("hero.paused", Probe.TakeCalls());

        Client.SetPaused(false);
        Assert.Equal("hero.resumed", Probe.TakeCalls());

        probe.Owner.DestroyNow();
        Assert.Equal("hero.destroyed", Probe.TakeCalls());
    }

    [Fact]
    public void A_game_stops_its_clock_and_draws_nothing_while_it_is_paused()
    {
        int drawnFrames = 0;
        Client.Draw = () => drawnFrames++;
        float start = Time.Now;
        float realStart = Time.UnscaledNow;

        // Two frames of 30 seconds each. Only the clock for real time goes on.
        Client.SetPaused(true);
        Step(frames: 2, secondsPerFrame: 30);
        Assert.Equal(0, drawnFrames);
        Assert.Equal(start, Time.Now);
        Assert.Equal(realStart + 60, Time.UnscaledNow);

        Client.SetPaused(false);
        Step(frames: 1, secondsPerFrame: 30);
        Assert.Equal(1, drawnFrames);
        Assert.Equal(start + 30, Time.Now);
    }

    /// <summary>Other threads post actions to the main thread, for example when the service has replied.</summary>
    [Fact]
    public void Posted_actions_also_run_while_the_game_is_paused()
    {
        int postedActions = 0;
        Client.SetPaused(true);

        Client.Post(() => postedActions++);
        Step(2);

        Assert.Equal(1, postedActions);
    }

    [Fact]
    public void A_minimised_game_continues_without_drawing()
    {
        int drawnFrames = 0;
        float start = Time.Now;
        Client.Draw = () => drawnFrames++;

        Client.SetMinimised(true);
        Step(frames: 2, secondsPerFrame: 30);

        Assert.Equal(0, drawnFrames);
        Assert.Equal(start + 60, Time.Now);
    }

    /// <summary>For example, a cutscene must not play while nobody can see it.</summary>
    [Fact]
    public void A_minimised_game_that_shows_something_important_waits_until_the_player_is_back()
    {
        int drawnFrames = 0;
        float start = Time.Now;
        Client.Draw = () => drawnFrames++;
        // This says that the player has to see something.
        Client.WaitsForEyes = () => true;

        Client.SetMinimised(true);
        Step(frames: 2, secondsPerFrame: 30);
        Assert.Equal(0, drawnFrames);
        Assert.Equal(start, Time.Now);

        // The player opens the window again.
        Client.SetMinimised(false);
        Step(frames: 1, secondsPerFrame: 30);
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

        ExpectError("OnFrame of Probe on \"broken\"");
        Step(frames: 1, secondsPerFrame: 0);

        // The next object gets its frame, and also the broken one gets its next hook.
        Assert.EndsWith("broken.frame next.frame broken.lateFrame next.lateFrame", Probe.TakeCalls());
    }

    [Fact]
    public void If_an_object_destroys_an_earlier_sibling_the_next_sibling_is_not_skipped()
    {
        var parent = CreateFromLayout(
            """
            <object active="false">
              <object name="first" />
              <object name="second"><Probe /></object>
              <object name="third"><Probe /></object>
            </object>
            """
        );
        // As soon as the second object is created, it destroys the first one. The third then becomes the second child.
        parent.FindChild("second")!.Get<Probe>()!.OnHook = _ => parent.FindChild("first")?.DestroyNow();

        parent.SetActive(true);

        Assert.Equal("second.created third.created second.shown third.shown", Probe.TakeCalls());
    }

    /// <summary>Otherwise, new objects could find objects of the old scene.</summary>
    [Fact]
    public void A_new_scene_is_created_after_the_old_one_has_been_destroyed()
    {
        AddLayouts(
            ("scenes/town", """<scene name="town"><Probe /><object name="door"><Probe /></object></scene>"""),
            ("scenes/cave", """<scene name="cave"><Probe /></scene>""")
        );
        Scenes.Load("town");
        Scenes.Loaded += () => Probe.Calls.Add("loaded");

        var loading = Scenes.LoadAsync("cave");
        WaitFor(() => loading.IsDone);

        // The probes also record the frames before and after this.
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
    public void The_objects_of_an_unloaded_scene_are_garbage_collected()
    {
        AddLayouts(("scenes/town", "<scene><Atmosphere /></scene>"), ("scenes/cave", "<scene />"));
        var atmosphereOfTown = VisitTown();

        Scenes.Load("cave");
        Step(2);
        GC.Collect();

        Assert.False(atmosphereOfTown.IsAlive);

        // A method of its own, because a local variable would keep the object alive.
        [MethodImpl(MethodImplOptions.NoInlining)]
        static WeakReference VisitTown()
        {
            Scenes.Load("town");
            return new WeakReference(Scenes.Find<Atmosphere>());
        }
    }

    /// <summary>A recycled object is hidden and waits to be used again, but only in the same scene.</summary>
    [Fact]
    public void Recycled_objects_are_garbage_collected_when_the_scene_changes()
    {
        var layouts = AddLayouts(("scenes/town", "<scene />"), ("scenes/cave", "<scene />"), ("spark", "<object />"));
        Scenes.Load("town");
        var spark = RecycleSpark();

        Scenes.Load("cave");
        Step(2);
        GC.Collect();

        Assert.False(spark.IsAlive);

        // A method of its own, because a local variable would keep the object alive.
        [MethodImpl(MethodImplOptions.NoInlining)]
        WeakReference RecycleSpark()
        {
            var newSpark = layouts.Load<SceneObject>("spark")!.Spawn(null);
            newSpark.Recycle();
            return new WeakReference(newSpark);
        }
    }

    [Fact]
    public void A_time_scale_of_zero_stops_physics_and_game_time_but_not_real_time()
    {
        new SceneObject("hero").Add<Probe>();
        Time.Scale = 0;

        Step(frames: 1, secondsPerFrame: 1);

        // Physics runs in fixed frames.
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

        Step(frames: 1, secondsPerFrame: 10);

        // Ten seconds would be 500 fixed frames, but the limit is 5. A rounding error may cost one of them.
        Assert.InRange(Probe.Calls.Count(call => call == "hero.fixedFrame"), 4, 5);
    }

    [Fact]
    public void A_child_follows_the_position_scale_and_rotation_of_its_parent()
    {
        // The child is one metre in front of its parent.
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent) { LocalPosition = new Vector3(0, 0, 1) };

        parent.LocalPosition = new Vector3(10, 0, 0);
        Near.Equal(new Vector3(10, 0, 1), child.Position);

        // Doubling the size of the parent also doubles the distance to its child.
        parent.LocalScale = new Vector3(2);
        Near.Equal(new Vector3(10, 0, 2), child.Position);

        // Turn the parent to the right. Then the child is on the right, and also looks there.
        parent.LocalEuler = new Vector3(0, 90, 0);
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

    /// <summary>Such a circle of objects would have no connection to the scene any more.</summary>
    [Fact]
    public void An_object_cannot_become_a_child_of_its_own_child()
    {
        var parent = new SceneObject("parent");
        var child = new SceneObject("child", parent);

        Assert.Throws<InvalidOperationException>(() => parent.SetParent(child));
    }

    /// <summary>An object stores its rotation as a quaternion, so it must compute the angles from it.</summary>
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
        Assert.NotEmpty(Scenes.Roots);
        Assert.NotEmpty(Probe.Calls);

        // A new client becomes the current one. From now on, these lists are its own.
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

        Step(frames: 1, secondsPerFrame: 0.9f);
        Assert.True(spark.Exists());

        Step(frames: 1, secondsPerFrame: 0.2f);
        Assert.False(spark.Exists());
        Assert.True(copy.Exists());
    }

    private static IEnumerator RecordAfter(Probe probe, object? wait, string name)
    {
        yield return wait;
        probe.Record(name);
    }
}
