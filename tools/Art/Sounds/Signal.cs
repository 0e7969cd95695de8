namespace Orvane.Art.Sounds;

/// <summary>
/// One channel of sound. Every operation changes the signal itself and answers it, so that recipes read as chains.
/// </summary>
internal sealed class Signal(float[] samples)
{
    public const int Rate = 32000;

    public float[] Samples { get; private set; } = samples;

    public float Seconds => (float)Samples.Length / Rate;

    public static int Count(double seconds) => (int)Math.Round(seconds * Rate);

    public static Signal Silence(double seconds) => new(new float[Count(seconds)]);

    /// <summary>A sine that glides from one frequency to another.</summary>
    public static Signal Tone(float seconds, float hertz, float? toHertz = null) =>
        Cycle(seconds, Glide(hertz, toHertz ?? hertz, seconds), Math.Sin);

    /// <summary>A waveform, given over its phase in radians, at a frequency that changes with time.</summary>
    public static Signal Cycle(float seconds, Func<float, float> hertzAt, Func<double, double> shape)
    {
        var signal = Silence(seconds);
        double phase = 0;
        for (int i = 0; i < signal.Samples.Length; i++)
        {
            signal.Samples[i] = (float)shape(phase);
            phase = (phase + Math.Tau * hertzAt((float)i / Rate) / Rate) % Math.Tau;
        }

        return signal;
    }

    public static Signal Noise(float seconds, int seed)
    {
        var random = new Random(seed);
        return Silence(seconds).Map((_, _) => random.NextSingle() * 2 - 1);
    }

    /// <summary>From one frequency to another in even musical steps.</summary>
    public static Func<float, float> Glide(float from, float to, float seconds) =>
        from == to ? _ => from : time => from * MathF.Pow(to / from, MathF.Min(time / seconds, 1));

    public Signal Map(Func<float, float, float> ofSampleAndTime)
    {
        for (int i = 0; i < Samples.Length; i++)
            Samples[i] = ofSampleAndTime(Samples[i], (float)i / Rate);
        return this;
    }

    public Signal Gain(float gain) => Map((sample, _) => sample * gain);

    /// <summary>Rises in a moment and dies away to a thousandth by its end.</summary>
    public Signal Struck(float attack = 0.002f)
    {
        float seconds = Seconds;
        return Map((sample, time) => sample * MathF.Min(time / attack, 1) * MathF.Exp(-6.9f * time / seconds));
    }

    /// <summary>Rises and falls smoothly, and holds in between.</summary>
    public Signal Swell(float attack, float release)
    {
        float seconds = Seconds;
        return Map((sample, time) => sample * Smooth(time / attack) * Smooth((seconds - time) / release));
    }

    public Signal Tremolo(float hertz, float depth) =>
        Map((sample, time) => sample * (1 - depth * (0.5f + 0.5f * MathF.Sin(MathF.Tau * hertz * time))));

    public Signal Saturate(float drive) => Peak(1).Map((sample, _) => MathF.Tanh(sample * drive));

    public Signal Low(float hertz, float? toHertz = null) =>
        Filter(Glide(hertz, toHertz ?? hertz, Seconds), 0.7f, (low, _, _) => low);

    public Signal High(float hertz) => Filter(_ => hertz, 0.7f, (_, _, high) => high);

    public Signal Band(float hertz, float? toHertz = null, float sharpness = 1.5f) =>
        Filter(Glide(hertz, toHertz ?? hertz, Seconds), sharpness, (_, band, _) => band / sharpness);

    public Signal Peak(float level) => Gain(level / MathF.Max(Samples.Max(MathF.Abs), 1e-9f));

    public Signal Copy() => new([.. Samples]);

    /// <summary>Mixes another signal in, brought to that peak level, and grows if it has to.</summary>
    public Signal With(Signal other, float level, double at = 0) => Add(other.Peak(1), level, at);

    public Signal Add(Signal other, float gain, double at = 0)
    {
        int start = Count(at);
        if (start + other.Samples.Length > Samples.Length)
            Samples = [.. Samples, .. new float[start + other.Samples.Length - Samples.Length]];
        for (int i = 0; i < other.Samples.Length; i++)
            Samples[start + i] += other.Samples[i] * gain;
        return this;
    }

    private static float Smooth(float share) => share >= 1 ? 1 : share * share * (3 - 2 * share);

    // A state-variable filter, which stays calm while its frequency moves.
    private Signal Filter(Func<float, float> hertzAt, float sharpness, Func<float, float, float, float> pick)
    {
        float first = 0,
            second = 0,
            hertz = 0,
            g = 0;
        return Map(
            (sample, time) =>
            {
                if (hertzAt(time) is var now && now != hertz)
                    (hertz, g) = (now, MathF.Tan(MathF.PI * MathF.Min(now, Rate * 0.45f) / Rate));
                float band = (first + g * (sample - second)) / (1 + g * (g + 1 / sharpness));
                float low = second + g * band;
                (first, second) = (2 * band - first, 2 * low - second);
                return pick(low, band, sample - band / sharpness - low);
            }
        );
    }
}
