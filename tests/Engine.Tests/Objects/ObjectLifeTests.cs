/*
 * Checks when component hooks run and how objects are created, hidden, moved and destroyed, in
 * frames that the tests advance themselves with Step. Probes note their hooks in a diary, and
 * Probe.Drain returns it as one string and empties it, so an assertion covers what has happened
 * since the previous drain. Through During, a test can act in the middle of a hook. The diary, the
 * clock and the scene roots belong to the current client, so what one client creates is not seen
 * by another.
 */
namespace Orvane.Engine.Tests;

public sealed class ObjectLifeTests : TestClient
{
    [Fact]
    public void One_frame_runs_in_its_order()
    {
        var probe = new SceneObject("a").Add<Probe>();
        // Registered before the posted action and the drawing, yet expected after a.frame: the
        // place in the frame decides the order, not the order of registration.
        probe.Start(Note(null, "routine"));
        probe.During = hook =>
        {
            if (hook == "late")
                probe.Start(Note(Wait.EndOfFrame, "end"));
            if (hook == "frame")
                probe.Owner.Destroy();
        };
        Client.Post(() => probe.Note("posted"));
        Client.Draw = () => probe.Note("draw");

        // A fixed frame lasts 0.02 seconds, so 0.045 gives two of them and leaves 0.005 over.
        Step(1, 0.045f);

        Assert.Equal("a.create a.shown a.posted a.first a.fixed a.fixed a.frame a.routine a.late a.draw a.end a.hidden a.destroyed",
            Probe.Drain());

        IEnumerator Note(object? wait, string what)
        {
            yield return wait;
            probe.Note(what);
        }
    }

    [Fact]
    public void Creation_waits_for_the_first_activation_and_visibility_follows_the_parent()
    {
        // The object b is not switched off itself, but its parent is, so its probe must stay
        // silent too.
        var root = Make("""<object name="a" active="false"><Probe /><object name="b"><Probe /></object></object>""");
        Assert.Equal("", Probe.Drain());

        root.SetActive(true);
        root.SetActive(false);
        root.SetActive(true);

        Assert.Equal("a.create b.create a.shown b.shown a.hidden b.hidden a.shown b.shown", Probe.Drain());
        // A frame of zero length has no fixed frames, which keeps them out of the expected text.
        Step(1, 0);
        Assert.Equal("a.first b.first a.frame b.frame a.late b.late", Probe.Drain());
    }

    [Fact]
    public void A_destroyed_tree_is_present_until_the_frame_ends()
    {
        var root = Make("""<object name="a"><object name="b"><Probe /></object></object>""");
        var probe = root.Find<Probe>();

        root.Destroy();

        Assert.NotNull(probe.OrNull());
        // A search already skips the destroyed tree, although a reference held from before still
        // counts as present until the step.
        Assert.Null(Scenes.Find<Probe>());
        Step();
        Assert.Null(probe.OrNull());
        Assert.Null(root.OrNull());
        Assert.Empty(Scenes.Roots);
    }

    [Fact]
    public void A_switched_off_component_gets_no_frames_but_pause_and_destruction()
    {
        var probe = new SceneObject("a").Add<Probe>();
        probe.Enabled = false;
        Probe.Drain();

        Step(2, 0.03f);
        Client.SetPaused(true);
        Client.SetPaused(false);
        probe.Owner.DestroyNow();

        // No a.hidden comes before a.destroyed, because the component was already off.
        Assert.Equal("a.pause a.resume a.destroyed", Probe.Drain());
    }

    [Fact]
    public void While_the_game_is_paused_its_time_stands_still_but_it_goes_on_hearing()
    {
        var (drawn, heard, began) = (0, 0, (Time.Now, Time.UnscaledNow));
        Client.Draw = () => drawn++;
        Client.SetPaused(true);
        Client.Post(() => heard++);
        Step(2, 30);
        // The posted action runs once despite the pause, and only the unscaled clock gains 2 × 30
        // = 60 seconds.
        Assert.Equal((0, 1, (began.Now, began.UnscaledNow + 60)), (drawn, heard, (Time.Now, Time.UnscaledNow)));

        Client.SetPaused(false);
        Step(1, 30);
        Assert.Equal((1, began.Now + 30), (drawn, Time.Now));
    }

    [Fact]
    public void A_minimised_game_goes_on_undrawn_unless_it_waits_for_eyes()
    {
        var (drawn, began, waits) = (0, Time.Now, false);
        (Client.Draw, Client.WaitsForEyes) = (() => drawn++, () => waits);
        Client.SetMinimised(true);
        Step(2, 30);
        Assert.Equal((0, began + 60), (drawn, Time.Now));

        // The lambda reads this variable anew when it is called, so the change takes effect
        // without assigning WaitsForEyes again.
        waits = true;
        Step(2, 30);
        Assert.Equal(began + 60, Time.Now);

        Client.SetMinimised(false);
        Step(1, 30);
        Assert.Equal((1, began + 90), (drawn, Time.Now));
    }

    [Fact]
    public void A_failing_hook_is_logged_with_its_place_and_stops_nobody()
    {
        ExpectError("OnFrame of Probe on \"a\"");
        new SceneObject("a").Add<Probe>().During = hook => _ = hook == "frame" ? throw new InvalidOperationException() : 0;
        new SceneObject("b").Add<Probe>();

        Step(1, 0);

        // The creation entries come first, hence EndsWith. The object a still gets its late hook
        // after the exception in its frame hook.
        Assert.EndsWith("a.frame b.frame a.late b.late", Probe.Drain());
    }

    [Fact]
    public void A_hook_that_removes_its_elder_sibling_skips_nobody()
    {
        var root = Make(
            """
            <object active="false"><object name="a" /><object name="b"><Probe /></object><object name="c"><Probe /></object></object>
            """);
        // The first hook of b removes a, which moves c from index 2 to index 1, where a plain walk
        // by index would miss it. Later hooks find no a and do nothing.
        root.FindChild("b")!.Get<Probe>()!.During = _ => root.FindChild("a")?.DestroyNow();

        root.SetActive(true);

        Assert.Equal("b.create c.create b.shown c.shown", Probe.Drain());
    }

    [Fact]
    public void A_scene_load_ends_the_old_scene_first_and_then_tells_the_survivors()
    {
        AddLayouts(("scenes/one", """<scene name="one"><Probe /><object name="box"><Probe /></object></scene>"""),
            ("scenes/two", """<scene name="two"><Probe /></scene>"""));
        Scenes.Load("one");
        var kept = new SceneObject("kept");
        kept.KeepAcrossScenes();
        // Subscribed after the first load, so only the change to the second scene adds this entry.
        Scenes.Loaded += () => Probe.Diary.Add("loaded");

        var load = Scenes.LoadAsync("two");
        WaitFor(() => load.IsDone, seconds: 0);

        // Unloading ends the child box before its scene object, whereas creation and SetActive go
        // from parent to child.
        Assert.Contains("box.hidden box.destroyed one.hidden one.destroyed two.create two.shown loaded", Probe.Drain());
        Assert.True(kept.Exists());
        Assert.False(Scenes.Load("three"));
        Assert.Equal("two", Scenes.Current);
    }

    [Fact]
    public void Nothing_keeps_a_scene_that_has_gone()
    {
        var layouts = AddLayouts(("scenes/one", "<scene><object><Atmosphere /></object></scene>"), ("scenes/two", "<scene />"),
            ("spark", "<object />"));
        var remains = Visit();
        Scenes.Load("two");
        Step(2);
        GC.Collect();
        Assert.All(remains, remain => Assert.False(remain.IsAlive));

        // Without inlining, the strong references end with this method's stack frame and cannot
        // keep the objects alive during the collection.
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
    public void Time_scale_stops_only_scaled_things_and_a_hitch_is_not_made_up_in_full()
    {
        new SceneObject("a").Add<Probe>();
        Time.Scale = 0;
        Step(1, 1);
        Assert.DoesNotContain("a.fixed", Probe.Diary);
        Assert.Equal((0f, 1f, 1f), (Time.Delta, Time.UnscaledDelta, Time.UnscaledNow));

        Time.Scale = 1;
        Step(1, 10);
        // Ten seconds would be 500 fixed frames, but at most 5 run, and rounding may cost one. The
        // step before added none, so it does not distort the count.
        Assert.InRange(Probe.Diary.Count(entry => entry == "a.fixed"), 4, 5);
    }

    [Fact]
    public void Reparenting_keeps_the_placement_that_was_asked_for()
    {
        var turned = new SceneObject("turned") { LocalPosition = new(10, 0, 0), LocalEuler = new(0, 90, 0), LocalScale = new(2) };
        var child = new SceneObject("child", turned) { LocalPosition = Vector3.UnitZ };
        // The scale makes (0, 0, 1) into (0, 0, 2), the yaw of 90 turns that to (2, 0, 0), and the
        // parent's position adds 10.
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
    public void Euler_angles_read_back_and_positive_pitch_looks_down(float pitch, float yaw, float roll)
    {
        var thing = new SceneObject("thing") { Euler = new(pitch, yaw, roll) };

        // Angles come back from 0 upwards, so 300 must not return as -60. At a pitch of 90, yaw
        // and roll turn about the same axis, and the expected form has a roll of 0.
        Assert.True(Vector3.Distance(new(pitch, yaw, roll), thing.Euler) < 0.05f, $"{thing.Euler}");
        Assert.Equal(pitch < 180, thing.Forward.Y < 0);
    }

    [Fact]
    public void Clients_share_nothing_and_other_threads_find_none()
    {
        new SceneObject("mine").Add<Probe>();
        using (new TestClient())
            Assert.True(Probe.Diary.Count == 0 && Scenes.Roots.Count == 0);

        // The other client had become the current one, so this one must be put back first.
        // Otherwise the thread test would not show that a current client here is invisible there.
        Client.MakeCurrent();
        Exception? seen = null;
        // The exception is caught inside the thread, since an unhandled one would end the process.
        // Join makes sure that the result is there before it is read.
        var thread = new Thread(() => seen = Record.Exception(() => Time.Delta));
        thread.Start();
        thread.Join();
        Assert.IsType<InvalidOperationException>(seen);
    }

    [Fact]
    public void A_delayed_destruction_reaches_a_hidden_object_but_not_its_copies()
    {
        var spark = new SceneObject("spark");
        spark.DestroyAfter(1);
        var copy = spark.Clone();
        spark.SetActive(false);

        // The delay of 1 second lies between 0.9 and 0.9 + 0.2 = 1.1, and it runs on while the
        // object is hidden.
        Step(1, 0.9f);
        Assert.True(spark.Exists());
        Step(1, 0.2f);
        Assert.Equal((false, true), (spark.Exists(), copy.Exists()));
    }
}
