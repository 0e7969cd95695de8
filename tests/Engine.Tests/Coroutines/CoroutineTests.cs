namespace Orvane.Engine.Tests;

public sealed class CoroutineTests : TestClient
{
    private readonly List<string> notes = [];
    private readonly Probe host;

    public CoroutineTests() => host = new SceneObject("host").Add<Probe>();

    [Fact]
    public void A_coroutine_starts_at_once_and_never_continues_twice_in_one_frame()
    {
        host.During = hook =>
        {
            if (hook == "first")
                host.Start(Noting("a", null, null));
        };

        Step();
        Assert.Equal(["a0"], notes);
        Step();
        Assert.Equal(["a0", "a1"], notes);
    }

    [Fact]
    public void Scaled_waits_stop_with_the_time_scale_but_frame_end_waits_continue()
    {
        var scaled = host.Start(Noting("scaled", Engine.Wait.Seconds(1)));
        var unscaled = host.Start(Noting("unscaled", Engine.Wait.UnscaledSeconds(1)));
        var ends = host.Start(Noting("ends", Engine.Wait.EndOfFrame, Engine.Wait.EndOfFrame));
        Time.Scale = 0;

        Step(1, 0.6f);
        Assert.False(ends.IsDone);
        Step(1, 0.6f);
        Assert.Equal((false, true, true), (scaled.IsDone, unscaled.IsDone, ends.IsDone));

        Time.Scale = 1;
        Step(1, 1);
        Assert.True(scaled.IsDone);
    }

    [Fact]
    public void A_coroutine_survives_hiding_and_stops_with_its_component_from_the_inside_out()
    {
        var coroutine = host.Start(Noting("outer", Noting("inner", null, null, null)));
        host.Owner.SetActive(false);
        Step();
        host.Owner.DestroyNow();
        Step();

        Assert.Equal(["outer0", "inner0", "inner1", "inner ends", "outer ends"], notes);
        Assert.Equal(CoroutineState.Stopped, coroutine.State);
    }

    [Fact]
    public void A_waiting_coroutine_continues_in_the_same_frame_and_can_see_a_failure()
    {
        ExpectError("The routine Throwing of Probe on \"host\"");
        var waiter = host.Start(Waiting());
        Step();

        Assert.Equal(["Failed"], notes);
        Assert.Equal(CoroutineState.Finished, waiter.State);

        IEnumerator Waiting()
        {
            var other = host.Start(Throwing());
            yield return other;
            yield return other;
            notes.Add($"{other.State}");
        }
    }

    [Fact]
    public void A_waiting_coroutine_continues_if_the_other_one_was_destroyed()
    {
        var other = new SceneObject("other").Add<Probe>();
        var waiter = host.Start(Noting("waiter", other.Start(Noting("other", Engine.Wait.Seconds(99)))));
        other.Owner.Destroy();
        Step(2);

        Assert.Equal(CoroutineState.Finished, waiter.State);
    }

    [Fact]
    public void A_coroutine_can_destroy_its_own_object()
    {
        var coroutine = host.Start(Suicide());
        Step(3);

        Assert.Equal(["ends"], notes);
        Assert.True(coroutine.Failed);

        IEnumerator Suicide()
        {
            try
            {
                yield return null;
                host.Owner.DestroyNow();
                yield return null;
                notes.Add("a ghost");
            }
            finally
            {
                notes.Add("ends");
            }
        }
    }

    [Fact]
    public void A_job_returns_its_value_or_its_exception()
    {
        var good = Job.Run(() => 42);
        var bad = Job.Run(() => File.ReadAllBytes("no such file"));

        Run(Noting("waiter", good, bad));

        Assert.Equal(42, good.Value);
        Assert.IsType<FileNotFoundException>(bad.Error);
    }

    private static IEnumerator Throwing()
    {
        yield return null;
        throw new InvalidOperationException();
    }

    private IEnumerator Noting(string name, params object?[] waits)
    {
        try
        {
            for (int i = 0; i < waits.Length; i++)
            {
                notes.Add($"{name}{i}");
                yield return waits[i];
            }
        }
        finally
        {
            notes.Add($"{name} ends");
        }
    }
}
