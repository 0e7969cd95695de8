namespace Orvane.Desktop.Tests;

public sealed class FrameTimerTests
{
    private const float EightHours = 8 * 3600;

    private readonly ComputerClock clock = new();
    private readonly FrameTimer timer;

    public FrameTimerTests() => timer = new FrameTimer(clock);

    [Fact]
    public void The_timer_adds_up_all_updates_since_its_time_was_last_taken()
    {
        clock.Wait(0.5);
        timer.Update();
        Assert.Equal(0.5f, timer.TakeSeconds());

        // Now the timer has begun again at zero.
        clock.Wait(0.25);
        timer.Update();
        clock.Wait(0.5);
        timer.Update();
        Assert.Equal(0.75f, timer.TakeSeconds());
    }

    /// <summary>Most times are measured with a stopwatch, but on some computers, it stops while they sleep.</summary>
    [Theory]
    [InlineData(0.5)] // The stopwatch has stopped during the sleep.
    [InlineData(EightHours)] // The stopwatch has gone on.
    public void The_time_while_the_computer_sleeps_counts_whether_or_not_the_stopwatch_stops(double secondsOnStopwatch)
    {
        // The computer sleeps for eight hours. The timer knows this, because no frame takes so long.
        clock.Wait(secondsOnStopwatch, secondsOfDay: EightHours);

        bool wasAsleep = timer.Update();

        Assert.True(wasAsleep);
        Assert.Equal(EightHours, timer.TakeSeconds());
    }

    /// <summary>The timer also reads the time of day, to notice when the computer was asleep.</summary>
    [Fact]
    public void Setting_the_time_of_day_back_changes_nothing()
    {
        // Within half a second, the player sets the clock of the computer back by an hour.
        clock.Wait(0.5, secondsOfDay: -3600);

        bool wasAsleep = timer.Update();

        Assert.False(wasAsleep);
        Assert.Equal(0.5f, timer.TakeSeconds());
    }

    /// <summary>A computer whose stopwatch and time of day can advance differently.</summary>
    private sealed class ComputerClock : TimeProvider
    {
        private TimeSpan stopwatch;
        private DateTimeOffset timeOfDay = new(2030, 1, 9, 22, 0, 0, TimeSpan.Zero);

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public void Wait(double seconds) => Wait(seconds, seconds);

        public void Wait(double secondsOnStopwatch, double secondsOfDay)
        {
            stopwatch += TimeSpan.FromSeconds(secondsOnStopwatch);
            timeOfDay = timeOfDay.AddSeconds(secondsOfDay);
        }

        public override long GetTimestamp() => stopwatch.Ticks;

        public override DateTimeOffset GetUtcNow() => timeOfDay;
    }
}
