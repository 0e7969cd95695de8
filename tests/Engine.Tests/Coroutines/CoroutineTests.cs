namespace Orvane.Engine.Tests;

/// <summary>
/// Tests coroutines: methods that wait with "yield return" and continue in a later frame. They stop with the component
/// that has started them.
/// </summary>
public sealed class CoroutineTests : TestClient
{
    private readonly List<string> notes = [];
    private readonly Probe host;

    public CoroutineTests() => host = new SceneObject("host").Add<Probe>();

    [Fact]
    public void A_coroutine_starts_at_once_and_continues_in_the_next_frame()
    {
        // The coroutine starts while a frame runs. It must not take both steps in this frame.
        host.OnHook = hook =>
        {
            if (hook == "firstFrame")
                host.Start(TakeTwoSteps());
        };

        Step();
        Assert.Equal(["first step"], notes);

        Step();
        Assert.Equal(["first step", "second step"], notes);

        IEnumerator TakeTwoSteps()
        {
            notes.Add("first step");
            yield return null;
            notes.Add("second step");
            yield return null;
        }
    }

    [Fact]
    public void Only_waits_for_scaled_time_stop_while_the_time_scale_is_zero()
    {
        // Both wait for one second.
        var scaled = host.Start(WaitForEach(Engine.Wait.Seconds(1)));
        var unscaled = host.Start(WaitForEach(Engine.Wait.UnscaledSeconds(1)));
        Time.Scale = 0;

        Step(frames: 1, secondsPerFrame: 1.1f);
        Assert.False(scaled.IsDone);
        Assert.True(unscaled.IsDone);

        Time.Scale = 1;
        Step(frames: 1, secondsPerFrame: 1.1f);
        Assert.True(scaled.IsDone);
    }

    [Fact]
    public void Each_wait_for_the_end_of_a_frame_takes_one_frame_even_while_the_time_scale_is_zero()
    {
        // This coroutine waits for the ends of two frames.
        var coroutine = host.Start(WaitForEach(Engine.Wait.EndOfFrame, Engine.Wait.EndOfFrame));
        Time.Scale = 0;

        Step();
        Assert.False(coroutine.IsDone);

        Step();
        Assert.True(coroutine.IsDone);
    }

    [Fact]
    public void A_coroutine_continues_while_its_object_is_hidden()
    {
        var coroutine = host.Start(WaitForEach(Engine.Wait.Seconds(1)));
        host.Owner.SetActive(false);

        // The coroutine waits for one second.
        Step(frames: 1, secondsPerFrame: 1.1f);

        Assert.Equal(CoroutineState.Finished, coroutine.State);
    }

    [Fact]
    public void When_its_object_is_destroyed_a_coroutine_stops_and_cleans_up_from_the_inside_out()
    {
        // The outer coroutine waits for the inner one, which waits for 99 seconds.
        var inner = RunWithCleanup("inner", waitFor: Engine.Wait.Seconds(99));
        var coroutine = host.Start(RunWithCleanup("outer", waitFor: inner));
        Step();

        host.Owner.DestroyNow();
        Step();

        Assert.Equal(CoroutineState.Stopped, coroutine.State);
        Assert.Equal(["inner cleans up", "outer cleans up"], notes);

        IEnumerator RunWithCleanup(string name, object waitFor)
        {
            try
            {
                yield return waitFor;
                notes.Add($"{name} continues");
            }
            finally
            {
                notes.Add($"{name} cleans up");
            }
        }
    }

    [Fact]
    public void A_coroutine_that_waits_for_a_failing_one_continues_in_the_same_frame()
    {
        // The first coroutine throws an exception in the next frame. The second one waits for the first.
        ExpectError("The routine Fail of Probe on \"host\"");
        var failing = host.Start(Fail());
        var waiting = host.Start(WaitForEach(failing));

        Step();

        Assert.Equal(CoroutineState.Failed, failing.State);
        Assert.Equal(CoroutineState.Finished, waiting.State);
    }

    [Fact]
    public void A_wait_for_a_finished_coroutine_ends_at_once()
    {
        // This coroutine waits for nothing, so it ends at once.
        var finished = host.Start(WaitForEach());
        Assert.True(finished.IsDone);

        // Even two such waits take no time.
        var waiting = host.Start(WaitForEach(finished, finished));
        Assert.True(waiting.IsDone);
    }

    /// <summary>A coroutine belongs to the object that has started it, and ends together with this object.</summary>
    [Fact]
    public void A_wait_for_another_coroutine_ends_if_the_object_of_that_coroutine_is_destroyed()
    {
        var otherHost = new SceneObject("otherHost").Add<Probe>();
        var endless = otherHost.Start(WaitForEach(Engine.Wait.Seconds(99)));
        var waiting = host.Start(WaitForEach(endless));

        otherHost.Owner.Destroy();
        Step(2);

        Assert.Equal(CoroutineState.Finished, waiting.State);
    }

    [Fact]
    public void A_coroutine_that_destroys_its_own_object_runs_on_to_its_next_wait_and_stops_there()
    {
        var coroutine = host.Start(DestroyHost());

        Step(3);

        // A coroutine that was stopped counts as failed, because it never reaches its end.
        Assert.True(coroutine.Failed);
        Assert.Equal(["still runs", "cleans up"], notes);

        IEnumerator DestroyHost()
        {
            try
            {
                yield return null;
                host.Owner.DestroyNow();
                notes.Add("still runs");
                yield return null;
                notes.Add("runs without its object");
            }
            finally
            {
                notes.Add("cleans up");
            }
        }
    }

    [Fact]
    public void A_job_on_another_thread_returns_its_value_or_its_exception()
    {
        var successful = Job.Run(() => 42);
        var failing = Job.Run(() => File.ReadAllBytes("missing file"));

        // Wait until both have ended.
        Run(WaitForEach(successful, failing));

        Assert.Equal(42, successful.Value);
        Assert.IsType<FileNotFoundException>(failing.Error);
    }

    private static IEnumerator Fail()
    {
        yield return null;
        throw new InvalidOperationException();
    }

    /// <summary>A coroutine that waits for one thing after the other.</summary>
    private static IEnumerator WaitForEach(params object[] waits) => waits.GetEnumerator();
}
