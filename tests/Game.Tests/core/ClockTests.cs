namespace Orvane.Game.Tests;

public sealed class ClockTests : IDisposable
{
    private readonly TestClient game = new();
    private int fired;

    public void Dispose() => game.Dispose();

    [Fact]
    public void The_game_clock_starts_in_its_second_frame_and_stops_while_paused()
    {
        var clock = KQ_TimeMGR.a_inst;
        var seen = new List<(float Delta, float Time)>();
        new SceneObject("reader").Add(new EveryFrame(() => seen.Add((clock.a_fDelta, clock.a_fTime))));

        game.Step(3, 0.25f);
        clock.Pause();
        game.Step(1, 0.25f);
        clock.Continue();
        game.Step(1, 0.25f);
        clock.Initialize();
        game.Step(2, 0.25f);

        Assert.Equal([(0, 0), (0.25f, 0.25f), (0.25f, 0.5f), (0, 0.5f), (0.25f, 0.75f), (0, 0), (0.25f, 0.25f)], seen);
    }

    [Fact]
    public void Loading_a_scene_ends_the_pause_and_resets_the_game_clock()
    {
        var old = KQ_TimeMGR.a_inst;
        game.Step(5);
        old.SetPause(true);
        Assert.Equal(0, Time.Scale);

        game.AddLayouts(("scenes/empty", "<scene />"));
        Scenes.Load("empty");
        Assert.Equal((1, 0), (Time.Scale, KQ_TimeMGR.a_inst.a_fTime));
        game.Step();
        Assert.False(old.Exists());
    }

    [Fact]
    public void A_networked_screen_cannot_be_paused()
    {
        new SceneObject("screen").Add<NetworkedScreen>().SetPause(true);
        Assert.Equal(1, Time.Scale);
    }

    [Theory]
    [InlineData(1, false, false, 1)]
    [InlineData(1, true, false, 3)]
    [InlineData(0, false, false, 1)]
    [InlineData(0, true, false, 13)]
    [InlineData(1, true, true, 0)]
    public void Timers_run_while_the_game_is_paused_unless_they_use_game_time(
        float period,
        bool repeats,
        bool gameTime,
        int times
    )
    {
        KQ_TimeMGR.a_inst.Pause();
        var timer = new KQ_Timer
        {
            a_fTime = period,
            a_bAutoReset = repeats,
            a_bUseGameTime = gameTime,
        };
        timer.a_vDelegates = [null, new Callback(this, nameof(Fire))];
        timer.ResetTimer();
        new SceneObject("driver").Add(new EveryFrame(timer.UpdateTimer));

        game.Step(12, 0.25f);

        Assert.Equal(times, fired);
    }

    private void Fire() => fired++;

    private sealed class EveryFrame(Action work) : KQ_Component
    {
        protected override void OnFrame()
        {
            base.OnFrame();
            work();
        }
    }
}
