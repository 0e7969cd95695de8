namespace Orvane.Engine.Tests;

public sealed class ObjectLifecycleTests : TestClient
{
    [Fact]
    public void One_frame_runs_all_hooks_in_a_fixed_order()
    {
        var probe = new SceneObject("a").Add<Probe>();
        probe.Start(Note(null, "routine"));
        probe.During = hook =>
        {
            if (hook == "late")
                probe.Start(Note(Engine.Wait.EndOfFrame, "end"));
            if (hook == "frame")
                probe.Owner.Destroy();
        };
        Client.Post(() => probe.Note("posted"));
        Client.Draw = () => probe.Note("draw");

        Step(1, 0.045f);

        Assert.Equal(
            "a.create a.shown a.posted a.first a.fixed a.fixed a.frame a.routine a.late a.draw a.end a.hidden "
                + "a.destroyed",
            Probe.Drain()
        );

        IEnumerator Note(object? wait, string what)
        {
            yield return wait;
            probe.Note(what);
        }
    }

    [Fact]
    public void Creation_hooks_run_at_the_first_activation_and_children_follow_their_parents_visibility()
    {
        var root = Make("""<object name="a" active="false"><Probe /><object name="b"><Probe /></object></object>""");
        Assert.Equal("", Probe.Drain());

        root.SetActive(true);
        root.SetActive(false);
        root.SetActive(true);

        Assert.Equal("a.create b.create a.shown b.shown a.hidden b.hidden a.shown b.shown", Probe.Drain());
        Step(1, 0);
        Assert.Equal("a.first b.first a.frame b.frame a.late b.late", Probe.Drain());
    }

    [Fact]
    public void Destroyed_objects_exist_until_the_end_of_the_frame_but_are_not_found_any_more()
    {
        var root = Make("""<object name="a"><object name="b"><Probe /></object></object>""");
        var probe = root.Find<Probe>();

        root.Destroy();

        Assert.NotNull(probe.OrNull());
        Assert.Null(Scenes.Find<Probe>());
        Step();
        Assert.Null(probe.OrNull());
        Assert.Null(root.OrNull());
        Assert.Empty(Scenes.Roots);
    }

    [Fact]
    public void A_disabled_component_gets_no_frames_but_still_pause_and_destroy_hooks()
    {
        var probe = new SceneObject("a").Add<Probe>();
        probe.Enabled = false;
        Probe.Drain();

        Step(2, 0.03f);
        Client.SetPaused(true);
        Client.SetPaused(false);
        probe.Owner.DestroyNow();

        Assert.Equal("a.pause a.resume a.destroyed", Probe.Drain());
    }

    [Fact]
    public void A_paused_game_stops_its_clock_and_drawing_but_still_runs_posted_actions()
    {
        var (drawn, heard, began) = (0, 0, (Time.Now, Time.UnscaledNow));
        Client.Draw = () => drawn++;
        Client.SetPaused(true);
        Client.Post(() => heard++);
        Step(2, 30);
        Assert.Equal((0, 1, (began.Now, began.UnscaledNow + 60)), (drawn, heard, (Time.Now, Time.UnscaledNow)));

        Client.SetPaused(false);
        Step(1, 30);
        Assert.Equal((1, began.Now + 30), (drawn, Time.Now));
    }

    [Fact]
    public void A_minimised_game_runs_without_drawing_unless_it_waits_for_the_player()
    {
        var (drawn, began, waits) = (0, Time.Now, false);
        (Client.Draw, Client.WaitsForEyes) = (() => drawn++, () => waits);
        Client.SetMinimised(true);
        Step(2, 30);
        Assert.Equal((0, began + 60), (drawn, Time.Now));

        waits = true;
        Step(2, 30);
        Assert.Equal(began + 60, Time.Now);

        Client.SetMinimised(false);
        Step(1, 30);
        Assert.Equal((1, began + 90), (drawn, Time.Now));
    }

    [Fact]
    public void A_failing_hook_is_logged_with_its_object_and_does_not_stop_others()
    {
        ExpectError("OnFrame of Probe on \"a\"");
        new SceneObject("a").Add<Probe>().During = hook =>
            _ = hook == "frame" ? throw new InvalidOperationException() : 0;
        new SceneObject("b").Add<Probe>();

        Step(1, 0);

        Assert.EndsWith("a.frame b.frame a.late b.late", Probe.Drain());
    }

    [Fact]
    public void A_hook_that_destroys_an_earlier_sibling_skips_no_other_object()
    {
        var root = Make(
            """
            <object active="false"><object name="a" /><object name="b"><Probe /></object><object name="c"><Probe />
            </object></object>
            """
        );
        root.FindChild("b")!.Get<Probe>()!.During = _ => root.FindChild("a")?.DestroyNow();

        root.SetActive(true);

        Assert.Equal("b.create c.create b.shown c.shown", Probe.Drain());
    }

    [Fact]
    public void A_scene_load_destroys_the_old_scene_before_creating_the_new_one()
    {
        AddLayouts(
            ("scenes/one", """<scene name="one"><Probe /><object name="box"><Probe /></object></scene>"""),
            ("scenes/two", """<scene name="two"><Probe /></scene>""")
        );
        Scenes.Load("one");
        var kept = new SceneObject("kept");
        kept.KeepAcrossScenes();
        Scenes.Loaded += () => Probe.Diary.Add("loaded");

        var load = Scenes.LoadAsync("two");
        WaitFor(() => load.IsDone, seconds: 0);

        Assert.Contains("box.hidden box.destroyed one.hidden one.destroyed two.create two.shown loaded", Probe.Drain());
        Assert.True(kept.Exists());
        Assert.False(Scenes.Load("three"));
        Assert.Equal("two", Scenes.Current);
    }

    [Fact]
    public void Unloaded_scenes_are_garbage_collected()
    {
        var layouts = AddLayouts(
            ("scenes/one", "<scene><object><Atmosphere /></object></scene>"),
            ("scenes/two", "<scene />"),
            ("spark", "<object />")
        );
        var remains = Visit();
        Scenes.Load("two");
        Step(2);
        GC.Collect();
        Assert.All(remains, remain => Assert.False(remain.IsAlive));

        [System.Runtime.CompilerServices.MethodImpl(System.Runtime.CompilerServices.MethodImplOptions.NoInlining)]
        WeakReference[] Visit()
        {
            Scenes.Load("one");
            var spark = layouts.Load<SceneObject>("spark")!.Spawn(null);
            spark.Recycle();
            return [new(Scenes.Find<Atmosphere>()), new(spark)];
        }
    }

    [Fact]
    public void The_time_scale_stops_only_scaled_time_and_long_frames_are_not_fully_caught_up()
    {
        new SceneObject("a").Add<Probe>();
        Time.Scale = 0;
        Step(1, 1);
        Assert.DoesNotContain("a.fixed", Probe.Diary);
        Assert.Equal((0f, 1f, 1f), (Time.Delta, Time.UnscaledDelta, Time.UnscaledNow));

        Time.Scale = 1;
        Step(1, 10);
        Assert.InRange(Probe.Diary.Count(entry => entry == "a.fixed"), 4, 5);
    }

    [Fact]
    public void Reparenting_keeps_the_local_or_world_transform_as_requested()
    {
        var turned = new SceneObject("turned")
        {
            LocalPosition = new(10, 0, 0),
            LocalEuler = new(0, 90, 0),
            LocalScale = new(2),
        };
        var child = new SceneObject("child", turned) { LocalPosition = Vector3.UnitZ };
        Assert.True(Vector3.Distance(new(12, 0, 0), child.Position) < 1e-4f);

        turned.LocalPosition = Vector3.Zero;
        child.SetParent(null, keepWorldPlacement: true);

        Assert.True(Vector3.Distance(new(2, 0, 0), child.Position) < 1e-4f);
        Assert.True(Vector3.Distance(Vector3.UnitX, child.Forward) < 1e-4f);
        Assert.Equal(new Vector3(2), child.LocalScale);
        Assert.Throws<InvalidOperationException>(() => turned.SetParent(new SceneObject("inner", turned)));
    }

    [Theory]
    [InlineData(30, 200, 10)]
    [InlineData(300, 0, 90)]
    [InlineData(90, 45, 0)]
    public void Euler_angles_are_read_back_unchanged_and_a_positive_pitch_looks_down(float pitch, float yaw, float roll)
    {
        var thing = new SceneObject("thing") { Euler = new(pitch, yaw, roll) };

        Assert.True(Vector3.Distance(new(pitch, yaw, roll), thing.Euler) < 0.05f, $"{thing.Euler}");
        Assert.Equal(pitch < 180, thing.Forward.Y < 0);
    }

    [Fact]
    public void Clients_share_no_state_and_other_threads_have_no_current_client()
    {
        new SceneObject("mine").Add<Probe>();
        using (new TestClient())
            Assert.True(Probe.Diary.Count == 0 && Scenes.Roots.Count == 0);

        Client.MakeCurrent();
        Exception? seen = null;
        var thread = new Thread(() => seen = Record.Exception(() => Time.Delta));
        thread.Start();
        thread.Join();
        Assert.IsType<InvalidOperationException>(seen);
    }

    [Fact]
    public void A_delayed_destruction_also_destroys_a_hidden_object_but_not_its_copies()
    {
        var spark = new SceneObject("spark");
        spark.DestroyAfter(1);
        var copy = spark.Clone();
        spark.SetActive(false);

        Step(1, 0.9f);
        Assert.True(spark.Exists());
        Step(1, 0.2f);
        Assert.Equal((false, true), (spark.Exists(), copy.Exists()));
    }
}
