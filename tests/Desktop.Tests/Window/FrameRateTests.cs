using System.Diagnostics;

namespace Orvane.Desktop.Tests;

[Collection("window")]
public sealed class FrameRateTests
{
    [Fact]
    public void A_scene_that_is_slow_to_draw_is_not_drawn_more_often_than_the_target_frame_rate()
    {
        using var game = new TestClient();
        using var window = new GameWindow("pace", (1280, 720), hidden: true);
        game.Make(
            """
            <object><camera position="0 0 -5"/><particles burst="12" size="14" look="spot" lifetime="1000"/></object>
            """
        );

        // The window first runs at full speed to measure the frame rate, and then with a lower target.
        const int frames = 20;
        Time.TargetFrameRate = 0;
        long start = 0;
        double rate = 0;
        window.Run(() =>
        {
            if (Time.Frame % frames != 0)
                return true;
            rate = frames / Stopwatch.GetElapsedTime(start).TotalSeconds;
            start = Stopwatch.GetTimestamp();
            if (Time.Frame == frames * 2)
                Time.TargetFrameRate = Math.Clamp((int)(rate * 0.75), 1, 60);
            return Time.Frame < frames * 3;
        });
        Assert.InRange(rate, 0, Time.TargetFrameRate * 1.15);
    }
}
