/*
 * Synthesises notes and drums from a pitch in hertz and a length in seconds. Struck and plucked
 * sounds add up decaying sines in Partials, while held ones run an oscillator over a wave table
 * from Harmonics and then fade in and out. Drum mixes a falling tone with a second tone and noise.
 */
namespace Orvane.Art.Sounds;

/// <summary>Plays a note. The result can be longer than "seconds", because some instruments fade slowly.</summary>
internal delegate Signal Instrument(float hertz, float seconds);

internal static class Instruments
{
    /// <summary>
    /// Harmonics leaves out overtones from here on, so high notes get fewer of them.
    /// </summary>
    private const float HighestHarmonicHertz = 7000;

    /// <summary>
    /// A plucked string rings out by itself, so "seconds" is ignored here and in Lute.
    /// </summary>
    public static Signal Harp(float hertz, float seconds) => PluckedNote(hertz, seconds: 2.6f, softness: 1.9f);

    public static Signal Lute(float hertz, float seconds) => PluckedNote(hertz, seconds: 1.4f, softness: 1.35f);

    public static Signal Bell(float hertz, float seconds) =>
        Partials(
            hertz,
            seconds: 2.2f,
            (Ratio: 1, Level: 1),
            (Ratio: 2, Level: 0.28f),
            (Ratio: 3, Level: 0.07f),
            (Ratio: 4.2f, Level: 0.09f),
            (Ratio: 5.4f, Level: 0.03f)
        );

    /// <summary>
    /// The string would ring for seconds * 2 + 1.2, but Map damps it at the end of the note: full
    /// level until "seconds", half of it 0.06 s later and silence after 0.12 s.
    /// </summary>
    public static Signal Bass(float hertz, float seconds) =>
        Partials(
                hertz,
                seconds: seconds * 2 + 1.2f,
                (Ratio: 1, Level: 1),
                (Ratio: 2, Level: 0.55f),
                (Ratio: 3, Level: 0.25f),
                (Ratio: 4, Level: 0.1f)
            )
            .Map((sample, time) => sample * Math.Clamp((seconds + 0.12f - time) / 0.12f, 0, 1));

    public static Signal Flute(float hertz, float seconds) =>
        HeldNote(hertz, seconds: seconds + 0.12f, vibrato: 0.004f, n => n switch
                {
                    1 => 1,
                    2 => 0.26f,
                    3 => 0.11f,
                    4 => 0.03f,
                    _ => 0,
                })
            .Add(Signal.Noise(seconds + 0.12f, (int)hertz).BandPass(hertz * 2, sharpness: 3), gain: 0.09f)
            .FadeInAndOut(fadeInSeconds: 0.06f, fadeOutSeconds: 0.18f);

    /// <summary>
    /// The exponent grows with n * hertz, so a high horn note has a softer tone than a low one.
    /// </summary>
    public static Signal Horn(float hertz, float seconds) =>
        HeldNote(hertz, seconds: seconds + 0.1f, vibrato: 0.002f, n => MathF.Exp(-n * hertz / 1300) / MathF.Sqrt(n))
            .Normalize(1)
            .FadeInAndOut(fadeInSeconds: 0.055f, fadeOutSeconds: 0.17f);

    public static Signal Strings(float hertz, float seconds) =>
        StringSection(hertz, seconds + 0.7f, brightness: 1900).FadeInAndOut(fadeInSeconds: 0.55f, fadeOutSeconds: 0.9f);

    public static Signal ShortStrings(float hertz, float seconds) =>
        StringSection(hertz, seconds * 2.6f, brightness: 2300).WithDecay(0.018f);

    /// <summary>Creates the sound of a struck object, such as a bell, from its overtones.</summary>
    /// <param name="modes">Frequencies of the overtones as multiples of "hertz", and their volumes.</param>
    public static Signal Partials(float hertz, float seconds, params IEnumerable<(float Ratio, float Level)> modes)
    {
        var sum = Signal.Silence(seconds);
        // Skips overtones at or above 0.4 of the sample rate, which come close to the limit of
        // what samples can hold. Higher ones also die sooner.
        foreach (var (ratio, level) in modes.Where(mode => mode.Ratio * hertz < Signal.Rate * 0.4f))
            sum.Add(Signal.Sine(seconds / MathF.Pow(ratio, 0.7f), hertz * ratio).WithDecay(0.003f), level);
        return sum.Normalize(1);
    }

    /// <summary>
    /// Sums the overtones into one table up front, so that a sample costs a single lookup.
    /// "highestToneHertz" has to be the top of any glide. The phase must lie between 0 and a full
    /// turn, as a negative one would index before the table.
    /// </summary>
    public static Func<double, double> Harmonics(float highestToneHertz, Func<int, float> levelOfHarmonic)
    {
        const int size = 2048;
        // The two extra entries let the interpolation read one place further, even at a phase of
        // exactly one turn.
        var table = new double[size + 2];
        for (int n = 1; n * highestToneHertz < HighestHarmonicHertz; n++)
        {
            float level = levelOfHarmonic(n);
            for (int i = 0; i < table.Length && level > 0.002f; i++)
                table[i] += level * Math.Sin(Math.Tau * n * i / size);
        }

        return phase =>
        {
            double place = phase / Math.Tau * size;
            return double.Lerp(table[(int)place], table[(int)place + 1], place % 1);
        };
    }

    /// <summary>
    /// The pitch starts at 1.7 times hertz and drops within about a tenth of a second, which gives
    /// the beat its punch.
    /// </summary>
    public static Signal Drum(float hertz, float seconds) =>
        Signal
            .Oscillator(seconds, time => hertz * (1 + 0.7f * MathF.Exp(-time * 32)), Math.Sin)
            .WithDecay()
            .MixIn(Signal.Sine(seconds / 2, hertz * 1.9f, hertz * 1.6f).WithDecay(), level: 0.35f)
            .MixIn(Signal.Noise(0.12f, (int)hertz).LowPass(hertz * 14).WithDecay(), level: 0.4f)
            .Normalize(1);

    /// <summary>
    /// The sine makes some overtones weak, here the fourth and ninth, as the place of the pluck
    /// does on a real string.
    /// </summary>
    private static Signal PluckedNote(float hertz, float seconds, float softness) =>
        Partials(
            hertz,
            seconds,
            Enumerable.Range(1, 12).Select(n => ((float)n, MathF.Abs(MathF.Sin(n * 0.72f)) / MathF.Pow(n, softness)))
        );

    /// <summary>
    /// The vibrato grows over the first 0.6 s, so a note starts steady.
    /// </summary>
    private static Signal HeldNote(float hertz, float seconds, float vibrato, Func<int, float> levelOf) =>
        Signal.Oscillator(
            seconds,
            time => hertz * (1 + vibrato * MathF.Min(time / 0.6f, 1) * MathF.Sin(MathF.Tau * 5.1f * time)),
            Harmonics(hertz, levelOf)
        );

    /// <summary>
    /// Five players differ in tuning by up to 0.34 % and in speed and phase of the vibrato, so they
    /// blend into a section instead of one loud string.
    /// </summary>
    private static Signal StringSection(float hertz, float seconds, float brightness)
    {
        var shape = Harmonics(hertz, n => MathF.Exp(-n * hertz / brightness) / n);
        var sum = Signal.Silence(seconds);
        foreach (int player in (int[])[-2, -1, 0, 1, 2])
        {
            float Pitch(float time) =>
                hertz
                * (1 + 0.0017f * player + 0.002f * MathF.Sin(MathF.Tau * (4.9f + 0.37f * player) * time + player));
            // Each player starts elsewhere in the wave. The remainder brings the shifted phase
            // back into the range of the table.
            sum.Add(
                Signal.Oscillator(seconds, Pitch, phase =>
                    shape((phase + player * player * 1.3 + player + 3) % Math.Tau)
                ),
                gain: 1
            );
        }

        return sum.Normalize(1);
    }
}
