using System.Diagnostics;

namespace Orvane.Desktop.Tests;

[Collection("window")]
public sealed class FrameRateTests
{
    private const int MeasuredFrames = 20;
    private const int NoLimit = 0;

    [Fact]
    public void The_frame_rate_is_limited_even_if_a_scene_is_slow_to_draw()
    {
        using var game = new TestClient();
        using var window = new GameWindow("frame rate test", (1280, 720), hidden: true);
        // These twelve particles are so large that drawing them takes a long time.
        game.CreateFromLayout(
            """
            <object><camera position="0 0 -5"/><particles burst="12" size="14" look="spot" lifetime="1000"/></object>
            """
        );

        // Measure how many frames per second are possible. The first frames are slower, so they are not measured.
        Time.TargetFrameRate = NoLimit;
        MeasureFrameRate(window);
        double highestFrameRate = MeasureFrameRate(window);

        // Then limit the frame rate to three quarters of that, or to 60 on a fast computer.
        Time.TargetFrameRate = Math.Clamp((int)(highestFrameRate * 0.75), min: 1, max: 60);
        double limitedFrameRate = MeasureFrameRate(window);

        // Such a short measurement is not exact.
        Assert.InRange(limitedFrameRate, 0, Time.TargetFrameRate * 1.15);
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
