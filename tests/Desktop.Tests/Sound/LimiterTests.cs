namespace Orvane.Desktop.Tests;

public sealed class LimiterTests
{
    /// <summary>The limiter makes loud sounds quieter, because a sound device only plays levels from -1 to 1.</summary>
    [Fact]
    public void The_limiter_makes_a_loud_sound_quieter_and_leaves_quiet_sounds_unchanged()
    {
        const int LengthOfFirstTone = 10_000;
        float[] original =
        [
            .. CreateTone(level: 0.3f, LengthOfFirstTone),
            .. CreateTone(level: 4, length: 5_000),
            // After a loud sound, the volume comes back slowly. At the end of this long tone, it must be normal again.
            .. CreateTone(level: 0.3f, length: 185_000),
        ];

        float[] limited = Limit(original);

        // The loud tone is now as loud as possible.
        Assert.InRange(limited.Max(), 0.85f, 1);
        Assert.InRange(limited.Min(), -1, -0.85f);

        // The limiter delays all sounds a little. Apart from that, the first tone and the end of the last one are
        // unchanged.
        float[] delayed = [.. new float[Limiter.Ahead], .. original[..^Limiter.Ahead]];
        const int MiddleOfFirstTone = LengthOfFirstTone / 2;
        Assert.Equal(delayed[MiddleOfFirstTone], limited[MiddleOfFirstTone], tolerance: 0.002f);
        Assert.Equal(delayed[^1], limited[^1], tolerance: 0.002f);
    }

    /// <summary>Creates the samples of a tone whose highest level is the given one.</summary>
    private static IEnumerable<float> CreateTone(float level, int length) =>
        Enumerable.Range(0, length).Select(time => MathF.Sin(time * 0.05f) * level);

    /// <summary>Plays a sound on both sides through the limiter, and returns what is heard on one side.</summary>
    private static float[] Limit(float[] sound)
    {
        const int SamplesAtOnce = 1000;
        float[] bothSides = [.. sound.SelectMany(level => Enumerable.Repeat(level, Limiter.Channels))];
        var limiter = new Limiter();
        for (int start = 0; start < bothSides.Length; start += SamplesAtOnce)
            limiter.Process(bothSides.AsSpan(start, SamplesAtOnce));

        float[] left = [.. bothSides.Where((_, index) => index % Limiter.Channels == 0)];
        float[] right = [.. bothSides.Where((_, index) => index % Limiter.Channels == 1)];
        Assert.Equal(left, right);
        return left;
    }
}
