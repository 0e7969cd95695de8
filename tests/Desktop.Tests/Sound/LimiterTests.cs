namespace Orvane.Desktop.Tests;

public sealed class LimiterTests
{
    [Fact]
    public void The_limiter_turns_down_loud_sounds_and_leaves_quiet_ones_unchanged()
    {
        const int blow = 10_000,
            length = 200_000;
        var limiter = new Limiter();
        float[] heard = new float[length * Limiter.Channels];
        for (int i = 0; i < heard.Length; i++)
            heard[i] = Played(i / Limiter.Channels);
        for (int start = 0; start < heard.Length; start += 1000)
            limiter.Process(heard.AsSpan(start, 1000));

        Assert.All(heard, sample => Assert.InRange(sample, -1, 1));
        Assert.Contains(heard, sample => sample > 0.85f);
        foreach (int quiet in new[] { blow / 2, length - 1 })
            Assert.Equal(Played(quiet - Limiter.Ahead), heard[quiet * Limiter.Channels], 0.002f);

        static float Played(int frame) => MathF.Sin(frame * 0.05f) * (frame is >= blow and < blow + 5000 ? 4 : 0.3f);
    }
}
