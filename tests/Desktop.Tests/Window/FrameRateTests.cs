using System.Diagnostics;

namespace Orvane.Desktop.Tests;

[Collection("window")]
public sealed class FrameRateTests
{
    private const int MeasuredFrames = 20;

    [Fact]
    public void A_scene_that_is_slow_to_draw_is_not_drawn_more_often_than_the_target_frame_rate()
    {
        using var game = new TestClient();
        using var window = new GameWindow("frame rate test", (1280, 720), hidden: true);
        // These twelve particles are so large that drawing them takes a long time.
        game.CreateFromLayout(
            """
            <object><camera position="0 0 -5"/><particles burst="12" size="14" look="spot" lifetime="1000"/></object>
            """
        );

        // 0 means no limit. The first frames are slower than the others, so they are not measured.
        Time.TargetFrameRate = 0;
        MeasureFrameRate(window);
        double fullRate = MeasureFrameRate(window);

        // Ask for three quarters of the rate that is possible.
        Time.TargetFrameRate = Math.Clamp((int)(fullRate * 0.75), 1, 60);
        // Such a short measurement is not exact.
        Assert.InRange(MeasureFrameRate(window), 0, Time.TargetFrameRate * 1.15);
    }

    /// <summary>Returns the frames per second.</summary>
    private static double MeasureFrameRate(GameWindow window)
    {
        long start = Stopwatch.GetTimestamp();
        int frames = 0;
        window.Run(() => ++frames < MeasuredFrames);
        return MeasuredFrames / Stopwatch.GetElapsedTime(start).TotalSeconds;
    }
}
