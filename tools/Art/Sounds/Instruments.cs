namespace Orvane.Art.Sounds;

/// <summary>One note: its frequency and how long it is held. It may ring on for longer.</summary>
internal delegate Signal Instrument(float hertz, float seconds);

internal static class Instruments
{
    private const float HighestPartial = 7000;

    public static Signal Harp(float hertz, float seconds) => Plucked(hertz, 2.6f, 1.9f);

    public static Signal Lute(float hertz, float seconds) => Plucked(hertz, 1.4f, 1.35f);

    public static Signal Bell(float hertz, float seconds) =>
        Modes(hertz, 2.2f, (1, 1), (2, 0.28f), (3, 0.07f), (4.2f, 0.09f), (5.4f, 0.03f));

    public static Signal Bass(float hertz, float seconds) =>
        Modes(hertz, seconds * 2 + 1.2f, (1, 1), (2, 0.55f), (3, 0.25f), (4, 0.1f))
            .Map((sample, time) => sample * Math.Clamp((seconds + 0.12f - time) / 0.12f, 0, 1));

    public static Signal Flute(float hertz, float seconds) =>
        Held(hertz, seconds + 0.12f, 0.004f, n => n switch
                {
                    1 => 1,
                    2 => 0.26f,
                    3 => 0.11f,
                    4 => 0.03f,
                    _ => 0,
                })
            .Add(Signal.Noise(seconds + 0.12f, (int)hertz).Band(hertz * 2, sharpness: 3), 0.09f)
            .Swell(0.06f, 0.18f);

    public static Signal Horn(float hertz, float seconds) =>
        Held(hertz, seconds + 0.1f, 0.002f, n => MathF.Exp(-n * hertz / 1300) / MathF.Sqrt(n))
            .Peak(1)
            .Swell(0.055f, 0.17f);

    public static Signal Strings(float hertz, float seconds) => Section(hertz, seconds + 0.7f, 1900).Swell(0.55f, 0.9f);

    public static Signal ShortStrings(float hertz, float seconds) =>
        Section(hertz, seconds * 2.6f, 2300).Struck(0.018f);

    /// <summary>
    /// A struck thing: its partials as multiples of the frequency, with their levels. The higher ones die sooner.
    /// </summary>
    public static Signal Modes(float hertz, float seconds, params IEnumerable<(float Ratio, float Level)> modes)
    {
        var sum = Signal.Silence(seconds);
        foreach (var (ratio, level) in modes.Where(mode => mode.Ratio * hertz < Signal.Rate * 0.4f))
            sum.Add(Signal.Tone(seconds / MathF.Pow(ratio, 0.7f), hertz * ratio).Struck(0.003f), level);
        return sum.Peak(1);
    }

    /// <summary>
    /// A waveform of harmonics, each as strong as <paramref name="levelOf"/> says, that stops short of what would fold
    /// back.
    /// </summary>
    public static Func<double, double> Harmonics(float hertz, Func<int, float> levelOf)
    {
        const int size = 2048;
        var table = new double[size + 2];
        for (int n = 1; n * hertz < HighestPartial; n++)
        {
            float level = levelOf(n);
            for (int i = 0; i < table.Length && level > 0.002f; i++)
                table[i] += level * Math.Sin(Math.Tau * n * i / size);
        }

        return phase =>
        {
            double place = phase / Math.Tau * size;
            return double.Lerp(table[(int)place], table[(int)place + 1], place % 1);
        };
    }

    public static Signal Drum(float hertz, float seconds) =>
        Signal
            .Cycle(seconds, time => hertz * (1 + 0.7f * MathF.Exp(-time * 32)), Math.Sin)
            .Struck()
            .With(Signal.Tone(seconds / 2, hertz * 1.9f, hertz * 1.6f).Struck(), 0.35f)
            .With(Signal.Noise(0.12f, (int)hertz).Low(hertz * 14).Struck(), 0.4f)
            .Peak(1);

    private static Signal Plucked(float hertz, float seconds, float softness) =>
        Modes(
            hertz,
            seconds,
            Enumerable.Range(1, 12).Select(n => ((float)n, MathF.Abs(MathF.Sin(n * 0.72f)) / MathF.Pow(n, softness)))
        );

    // The vibrato sets in late, as a player's does.
    private static Signal Held(float hertz, float seconds, float vibrato, Func<int, float> levelOf) =>
        Signal.Cycle(
            seconds,
            time => hertz * (1 + vibrato * MathF.Min(time / 0.6f, 1) * MathF.Sin(MathF.Tau * 5.1f * time)),
            Harmonics(hertz, levelOf)
        );

    private static Signal Section(float hertz, float seconds, float brightness)
    {
        var shape = Harmonics(hertz, n => MathF.Exp(-n * hertz / brightness) / n);
        var sum = Signal.Silence(seconds);
        foreach (int player in (int[])[-2, -1, 0, 1, 2])
        {
            float Pitch(float time) =>
                hertz
                * (1 + 0.0017f * player + 0.002f * MathF.Sin(MathF.Tau * (4.9f + 0.37f * player) * time + player));
            sum.Add(
                Signal.Cycle(seconds, Pitch, phase => shape((phase + player * player * 1.3 + player + 3) % Math.Tau)),
                1
            );
        }

        return sum.Peak(1);
    }
}
