namespace Orvane.Desktop;

/// <summary>
/// Reduces the volume while all sounds together would be too loud for the sound device, which would crackle. The sound
/// is delayed by a few milliseconds, so that the volume is already low when a loud sound begins.
/// </summary>
internal sealed class Limiter
{
    /// <summary>Left and right.</summary>
    public const int Channels = 2;

    /// <summary>The delay in samples of each channel.</summary>
    public const int Ahead = 128;

    /// <summary>The highest level that leaves the limiter. The sound device can play up to 1.</summary>
    private const float MaxLevel = 0.9f;

    /// <summary>Share of the missing volume that comes back with each sample after a loud sound.</summary>
    private const float RecoveryPerSample = 0.0001f;

    /// <summary>The last samples that came in. They leave the limiter after the delay.</summary>
    private readonly float[] delayedSamples = new float[Ahead * Channels];

    private int position;

    /// <summary>Number of samples until the volume may rise again.</summary>
    private int samplesUntilRecovery;

    /// <summary>Factor by which the sound is made quieter now.</summary>
    private float gain = 1;

    /// <summary>The gain that must be reached before the loudest delayed sample leaves the limiter.</summary>
    private float targetGain = 1;

    private float gainStep;

    /// <summary>
    /// Limits the volume of the samples. The sound is delayed a little, so that the volume can be lowered before a loud
    /// moment. Samples of the left and the right channel alternate.
    /// </summary>
    public void Process(Span<float> samples)
    {
        for (int i = 0; i + 1 < samples.Length; i += Channels)
        {
            float peak = MathF.Max(MathF.Abs(samples[i]), MathF.Abs(samples[i + 1]));
            UpdateGain(peak);
            for (int channel = 0; channel < Channels; channel++)
            {
                ref float delayed = ref delayedSamples[position + channel];
                float incoming = samples[i + channel];
                samples[i + channel] = delayed * gain;
                delayed = incoming;
            }

            position = (position + Channels) % delayedSamples.Length;
        }
    }

    /// <summary>Lowers the gain in small steps before a loud sample, and raises it slowly afterwards.</summary>
    /// <param name="peak">Level of the sample that has just come in.</param>
    private void UpdateGain(float peak)
    {
        // At the target, the loudest of the delayed samples is just quiet enough.
        bool isLoudest = peak > MaxLevel && MaxLevel / peak <= targetGain;
        if (isLoudest)
        {
            targetGain = MaxLevel / peak;
            samplesUntilRecovery = Ahead;
            gainStep = MathF.Max(gainStep, (gain - targetGain) / Ahead);
        }
        else if (samplesUntilRecovery > 0)
        {
            samplesUntilRecovery--;
        }
        else
        {
            targetGain += (1 - targetGain) * RecoveryPerSample;
            gainStep = 0;
        }

        gain = gain > targetGain ? MathF.Max(targetGain, gain - gainStep) : targetGain;
    }
}
