namespace Orvane.Art.Sounds;

/// <summary>One channel of sound. Methods such as <see cref="Gain"/> change the signal itself, and return it.</summary>
internal sealed class Signal(float[] samples)
{
    /// <summary>Samples per second.</summary>
    public const int Rate = 32000;

    public float[] Samples { get; private set; } = samples;

    public float Seconds => (float)Samples.Length / Rate;

    public static int SampleCount(double seconds) => (int)Math.Round(seconds * Rate);

    public static Signal Silence(double seconds) => new(new float[SampleCount(seconds)]);

    public static Signal Sine(float seconds, float hertz, float? toHertz = null) =>
        Oscillator(seconds, Glide(hertz, toHertz ?? hertz, seconds), Math.Sin);

    /// <summary>Returns a tone whose frequency can change.</summary>
    /// <param name="hertzAt">Gets the time in seconds, and returns the frequency at this time.</param>
    /// <param name="shape">Waveform of the tone, such as Math.Sin. Gets the phase, from 0 to 2π.</param>
    public static Signal Oscillator(float seconds, Func<float, float> hertzAt, Func<double, double> shape)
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

    /// <summary>
    /// Returns a function that gets the time in seconds and returns a frequency. The frequency begins at "from",
    /// reaches "to" after "seconds", and then stays the same.
    /// </summary>
    public static Func<float, float> Glide(float from, float to, float seconds) =>
        from == to ? _ => from : time => from * MathF.Pow(to / from, MathF.Min(time / seconds, 1));

    /// <summary>Replaces each sample. The function gets the old sample and its time in seconds.</summary>
    public Signal Map(Func<float, float, float> ofSampleAndTime)
    {
        for (int i = 0; i < Samples.Length; i++)
            Samples[i] = ofSampleAndTime(Samples[i], (float)i / Rate);
        return this;
    }

    public Signal Gain(float gain) => Map((sample, _) => sample * gain);

    public Signal WithDecay(float fadeInSeconds = 0.002f)
    {
        float seconds = Seconds;
        return Map((sample, time) => sample * MathF.Min(time / fadeInSeconds, 1) * MathF.Exp(-6.9f * time / seconds));
    }

    public Signal FadeInAndOut(float fadeInSeconds, float fadeOutSeconds)
    {
        float seconds = Seconds;
        return Map((sample, time) => sample * Smooth(time / fadeInSeconds) * Smooth((seconds - time) / fadeOutSeconds));
    }

    /// <summary>
    /// Makes the volume fall and rise "hertz" times per second. With a "depth" of 0.3, the volume falls to 70 % and
    /// rises to 100 % again.
    /// </summary>
    public Signal Tremolo(float hertz, float depth) =>
        Map((sample, time) => sample * (1 - depth * (0.5f + 0.5f * MathF.Sin(MathF.Tau * hertz * time))));

    public Signal Saturate(float drive) => Normalize(1).Map((sample, _) => MathF.Tanh(sample * drive));

    public Signal LowPass(float hertz, float? toHertz = null) =>
        StateVariableFilter(Glide(hertz, toHertz ?? hertz, Seconds), sharpness: 0.7f, (low, _, _) => low);

    public Signal HighPass(float hertz) => StateVariableFilter(_ => hertz, sharpness: 0.7f, (_, _, high) => high);

    public Signal BandPass(float hertz, float? toHertz = null, float sharpness = 1.5f) =>
        StateVariableFilter(Glide(hertz, toHertz ?? hertz, Seconds), sharpness, (_, band, _) => band / sharpness);

    public Signal Normalize(float level) => Gain(level / MathF.Max(Samples.Max(MathF.Abs), 1e-9f));

    public Signal Copy() => new([.. Samples]);

    /// <summary>
    /// Adds another signal, which begins after "at" seconds. The loudest sample of the other signal gets the volume
    /// "level".
    /// </summary>
    public Signal MixIn(Signal other, float level, double at = 0) => Add(other.Normalize(1), level, at);

    /// <summary>
    /// Adds another signal, which begins after "at" seconds. This signal becomes longer if the other one ends later.
    /// </summary>
    public Signal Add(Signal other, float gain, double at = 0)
    {
        int start = SampleCount(at);
        if (start + other.Samples.Length > Samples.Length)
            Samples = [.. Samples, .. new float[start + other.Samples.Length - Samples.Length]];
        for (int i = 0; i < other.Samples.Length; i++)
            Samples[start + i] += other.Samples[i] * gain;
        return this;
    }

    private static float Smooth(float share) => share >= 1 ? 1 : share * share * (3 - 2 * share);

    private Signal StateVariableFilter(
        Func<float, float> hertzAt,
        float sharpness,
        Func<float, float, float, float> pick
    )
    {
        float bandState = 0;
        float lowState = 0;
        float hertz = 0;
        float coefficient = 0;
        return Map(
            (sample, time) =>
            {
                float newHertz = hertzAt(time);
                if (newHertz != hertz)
                {
                    hertz = newHertz;
                    coefficient = MathF.Tan(MathF.PI * MathF.Min(hertz, Rate * 0.45f) / Rate);
                }

                float band =
                    (bandState + coefficient * (sample - lowState)) / (1 + coefficient * (coefficient + 1 / sharpness));
                float low = lowState + coefficient * band;
                bandState = 2 * band - bandState;
                lowState = 2 * low - lowState;
                return pick(low, band, sample - band / sharpness - low);
            }
        );
    }
}
