namespace Orvane.Game.Tests;

/// <summary>
/// Tests the game clock, which stops while the game is paused, and the timers that can follow it. All frames take a
/// quarter of a second.
/// </summary>
public sealed class ClockTests : IDisposable
{
    private const float FrameSeconds = 0.25f;
    private const int FramesOfThreeSeconds = 12;

    private readonly TestClient game = new();

    // What the clock showed in the current frame.
    private float frameDelta;
    private float frameTime;

    private int timerRuns;

    private static KQ_TimeMGR Clock => KQ_TimeMGR.a_inst;

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_game_clock_starts_in_its_second_frame()
    {
        ReadClockInEachFrame();

        // The clock is created during the first frame, so it does not count that.
        game.Step(1, FrameSeconds);
        Assert.Equal(0, frameDelta);
        Assert.Equal(0, frameTime);

        game.Step(1, FrameSeconds);
        Assert.Equal(FrameSeconds, frameDelta);
        Assert.Equal(FrameSeconds, frameTime);

        game.Step(1, FrameSeconds);
        Assert.Equal(FrameSeconds, frameDelta);
        Assert.Equal(2 * FrameSeconds, frameTime);
    }

    [Fact]
    public void The_game_clock_stops_during_a_pause()
    {
        ReadClockInEachFrame();
        game.Step(3, FrameSeconds);
        float timeBefore = frameTime;

        Clock.Pause();
        game.Step(1, FrameSeconds);
        Assert.Equal(0, frameDelta);
        Assert.Equal(timeBefore, frameTime);

        Clock.Continue();
        game.Step(1, FrameSeconds);
        Assert.Equal(FrameSeconds, frameDelta);
        Assert.Equal(timeBefore + FrameSeconds, frameTime);
    }

    [Fact]
    public void The_game_clock_can_start_again_from_zero()
    {
        ReadClockInEachFrame();
        game.Step(3, FrameSeconds);

        Clock.Initialize();

        // As at the beginning, the clock starts in the second frame.
        game.Step(1, FrameSeconds);
        Assert.Equal(0, frameTime);
        game.Step(1, FrameSeconds);
        Assert.Equal(FrameSeconds, frameTime);
    }

    [Fact]
    public void A_new_scene_is_not_paused_and_gets_a_new_game_clock()
    {
        var oldClock = Clock;
        game.Step(5);
        oldClock.SetPause(true);
        Assert.Equal(0, Time.Scale);

        game.AddLayouts(("scenes/empty", "<scene />"));
        Scenes.Load("empty");
        Assert.Equal(1, Time.Scale);
        Assert.Equal(0, Clock.a_fTime);

        // Objects are destroyed at the end of a frame.
        game.Step();
        Assert.False(oldClock.Exists());
    }

    [Fact]
    public void A_screen_with_other_players_cannot_be_paused()
    {
        new SceneObject("screen").Add<NetworkedScreen>().SetPause(true);

        // Time passes at its normal speed, because the others play on.
        Assert.Equal(1, Time.Scale);
    }

    [Theory]
    [InlineData(false, 1)]
    [InlineData(true, 3)]
    public void A_timer_of_one_second_also_runs_while_the_game_is_paused(bool repeats, int runsInThreeSeconds)
    {
        Clock.Pause();

        // Unless it is told to use game time, a timer uses real time.
        StartTimer(new KQ_Timer { a_fTime = 1, a_bAutoReset = repeats });

        game.Step(FramesOfThreeSeconds, FrameSeconds);

        Assert.Equal(runsInThreeSeconds, timerRuns);
    }

    [Fact]
    public void A_timer_that_uses_game_time_stops_while_the_game_is_paused()
    {
        Clock.Pause();
        StartTimer(
            new KQ_Timer
            {
                a_fTime = 1,
                a_bAutoReset = true,
                a_bUseGameTime = true,
            }
        );

        game.Step(FramesOfThreeSeconds, FrameSeconds);

        Assert.Equal(0, timerRuns);
    }

    [Fact]
    public void A_timer_of_zero_seconds_runs_at_once_and_only_once()
    {
        StartTimer(new KQ_Timer { a_fTime = 0, a_bAutoReset = false });
        Assert.Equal(1, timerRuns);

        game.Step(FramesOfThreeSeconds, FrameSeconds);
        Assert.Equal(1, timerRuns);
    }

    [Fact]
    public void A_repeating_timer_of_zero_seconds_runs_at_once_and_then_in_each_frame()
    {
        StartTimer(new KQ_Timer { a_fTime = 0, a_bAutoReset = true });
        Assert.Equal(1, timerRuns);

        game.Step(FramesOfThreeSeconds, FrameSeconds);
        Assert.Equal(1 + FramesOfThreeSeconds, timerRuns);
    }

    private void ReadClockInEachFrame() =>
        new SceneObject("reader").Add(
            new EveryFrame(() =>
            {
                frameDelta = Clock.a_fDelta;
                frameTime = Clock.a_fTime;
            })
        );

    private void StartTimer(KQ_Timer timer)
    {
        // Layouts can leave a callback empty.
        timer.a_vDelegates = [null, new Callback(this, nameof(CountRun))];
        timer.ResetTimer();
        new SceneObject("timer").Add(new EveryFrame(timer.UpdateTimer));
    }

    private void CountRun() => timerRuns++;

    private sealed class EveryFrame(Action work) : KQ_Component
    {
        protected override void OnFrame()
        {
            base.OnFrame();
            work();
        }
    }
}
