namespace Orvane.Desktop.Tests;

public sealed class LimiterTests
{
    private const int TotalLength = 200_000;

    // A loud sound in the middle of a quiet one.
    private const int LoudStart = 10_000;
    private const int LoudEnd = 15_000;
    private const float LoudLevel = 4;
    private const float QuietLevel = 0.3f;

    [Fact]
    public void The_limiter_makes_a_loud_sound_quieter_and_leaves_quiet_sounds_unchanged()
    {
        // The sound is quiet, except for a part near its beginning that is much louder than the device can play.
        float[] samples = new float[TotalLength * Limiter.Channels];
        for (int i = 0; i < samples.Length; i++)
            samples[i] = OriginalSample(i / Limiter.Channels);

        var limiter = new Limiter();
        for (int start = 0; start < samples.Length; start += 1000)
            limiter.Process(samples.AsSpan(start, 1000));

        // The loud sound is as loud as possible, but the sound device can only play levels from -1 to 1.
        Assert.InRange(samples.Max(), 0.85f, 1);
        Assert.InRange(samples.Min(), -1, -0.85f);

        // Check a moment before the loud sound, and one long after it.
        AssertUnchanged(LoudStart / 2);
        AssertUnchanged(TotalLength - 1);

        void AssertUnchanged(int time)
        {
            // The limiter delays all sounds a little.
            float original = OriginalSample(time - Limiter.Ahead);
            Assert.Equal(original, samples[time * Limiter.Channels], tolerance: 0.002f);
        }
    }

    private static float OriginalSample(int time)
    {
        bool isLoud = time is >= LoudStart and < LoudEnd;
        return MathF.Sin(time * 0.05f) * (isLoud ? LoudLevel : QuietLevel);
    }
}
