namespace Orvane.Desktop.Tests;

public sealed class FrameTimerTests
{
    private const double Night = 8 * 3600;

    [Theory]
    [InlineData(0.5, 0.5, false, 0.5)]
    [InlineData(0.5, Night, true, Night)]
    [InlineData(Night, Night, true, Night)]
    [InlineData(0.5, -3600, false, 0.5)]
    public void A_computer_sleep_counts_as_elapsed_time_even_if_the_stopwatch_stopped(
        double stopwatch,
        double calendar,
        bool sleeps,
        float counted
    )
    {
        var hands = new Hands();
        var timer = new FrameTimer(hands);
        hands.Wait(stopwatch, calendar);

        Assert.Equal((sleeps, counted), (timer.Update(), timer.TakeSeconds()));

        hands.Wait(0.25, 0.25);
        timer.Update();
        hands.Wait(0.5, 0.5);
        timer.Update();
        Assert.Equal(0.75f, timer.TakeSeconds());
    }

    private sealed class Hands : TimeProvider
    {
        private TimeSpan stopwatch;
        private DateTimeOffset calendar = new(2030, 1, 9, 22, 0, 0, TimeSpan.Zero);

        public override long TimestampFrequency => TimeSpan.TicksPerSecond;

        public void Wait(double onStopwatch, double onCalendar) =>
            (stopwatch, calendar) = (stopwatch + TimeSpan.FromSeconds(onStopwatch), calendar.AddSeconds(onCalendar));

        public override long GetTimestamp() => stopwatch.Ticks;

        public override DateTimeOffset GetUtcNow() => calendar;
    }
}
