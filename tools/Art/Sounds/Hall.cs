/*
 * Adds the echo of a room to a sound. Echo blurs a padded copy of the sound with Smear, then sends
 * it through delay lines whose outputs are damped, mixed and fed back, and InRoom adds the left
 * result to the sound itself.
 */
namespace Orvane.Art.Sounds;

/// <summary>Reverberation: eight damped delay lines that feed one another.</summary>
internal static class Hall
{
    /// <summary>
    /// Delays in samples. They have no common factor, so the echoes of different lines seldom
    /// coincide.
    /// </summary>
    private static readonly int[] Lengths = [1031, 1277, 1523, 1789, 2053, 2357, 2671, 3011];

    /// <summary>The echo alone, for each ear, longer than the sound by the time it takes to die.</summary>
    public static (Signal Left, Signal Right) Echo(Signal sound, float seconds)
    {
        var dry = sound.Copy().High(160).Add(Signal.Silence(seconds), 0, sound.Seconds).Samples;
        foreach (int length in (int[])[113, 337, 547])
            Smear(dry, length);

        var lines = Array.ConvertAll(Lengths, length => new float[length]);
        // A longer line loses more on each pass, so that all of them fall to a thousandth after
        // "seconds".
        var keep = Array.ConvertAll(Lengths, length => MathF.Pow(0.001f, length / (seconds * Signal.Rate)));
        var damped = new float[lines.Length];
        var (left, right) = (new float[dry.Length], new float[dry.Length]);
        for (int i = 0; i < dry.Length; i++)
        {
            float sum = 0;
            for (int line = 0; line < lines.Length; line++)
            {
                // Moves only 62 % of the way to the new value, which dulls the echo a little more
                // with each round.
                damped[line] += 0.62f * (lines[line][i % Lengths[line]] * keep[line] - damped[line]);
                sum += damped[line];
                (line % 2 == 0 ? left : right)[i] += damped[line] * (line % 4 < 2 ? 0.35f : -0.35f);
            }

            // Needs the sum of all lines, so it can't be merged into the loop above.
            for (int line = 0; line < lines.Length; line++)
                lines[line][i % Lengths[line]] = dry[i] + damped[(line + 1) % lines.Length] - sum * 2 / lines.Length;
        }

        return (new Signal(left), new Signal(right));
    }

    public static Signal InRoom(this Signal sound, float seconds, float share = 0.25f) =>
        sound.Add(Echo(sound, seconds).Left, share);

    // An all-pass, which turns each click into many.
    private static void Smear(float[] samples, int length)
    {
        var line = new float[length];
        for (int i = 0; i < samples.Length; i++)
        {
            float late = line[i % length];
            line[i % length] = samples[i] + 0.6f * late;
            samples[i] = late - 0.6f * line[i % length];
        }
    }
}
