namespace Orvane.Art.Sounds;

/// <summary>
/// Calculates the echo of a room with a feedback delay network: eight delay lines that feed each other.
/// </summary>
internal static class Reverb
{
    private static readonly int[] LineLengths = [1031, 1277, 1523, 1789, 2053, 2357, 2671, 3011];

    /// <summary>Returns only the echo, without the original sound. "seconds" is how long the echo lasts.</summary>
    public static (Signal Left, Signal Right) Echo(Signal sound, float seconds)
    {
        const float damping = 0.62f;
        const float earLevel = 0.35f;
        const float volumeAtEnd = 0.001f;
        var input = sound.Copy().HighPass(160).Add(Signal.Silence(seconds), gain: 0, at: sound.Seconds).Samples;
        foreach (int length in (int[])[113, 337, 547])
            AllPass(input, length);

        int lineCount = LineLengths.Length;
        var lines = Array.ConvertAll(LineLengths, length => new float[length]);
        var keptShares = Array.ConvertAll(LineLengths, length =>
            MathF.Pow(volumeAtEnd, length / (seconds * Signal.Rate))
        );
        var outputs = new float[lineCount];
        var left = new float[input.Length];
        var right = new float[input.Length];
        for (int i = 0; i < input.Length; i++)
        {
            float sum = 0;
            for (int line = 0; line < lineCount; line++)
            {
                float delayed = lines[line][i % LineLengths[line]] * keptShares[line];
                outputs[line] += damping * (delayed - outputs[line]);
                sum += outputs[line];
                var ear = line % 2 == 0 ? left : right;
                ear[i] += outputs[line] * (line % 4 < 2 ? earLevel : -earLevel);
            }

            float householderTerm = sum * 2 / lineCount;
            for (int line = 0; line < lineCount; line++)
                lines[line][i % LineLengths[line]] = input[i] + outputs[(line + 1) % lineCount] - householderTerm;
        }

        return (new Signal(left), new Signal(right));
    }

    public static Signal WithReverb(this Signal sound, float seconds, float share = 0.25f) =>
        sound.Add(Echo(sound, seconds).Left, share);

    /// <summary>Repeats the sound every "length" samples, more and more quietly (an all-pass filter).</summary>
    private static void AllPass(float[] samples, int length)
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
