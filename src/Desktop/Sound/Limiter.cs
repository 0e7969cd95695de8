namespace Orvane.Desktop;

/// <summary>
/// Keeps the sum of all sounds below full scale, where the device would cut it off with a crackle. The sound leaves a
/// little later than it comes in, so that the volume is down before a loud blow is heard.
/// </summary>
internal sealed class Limiter
{
    public const int Channels = 2;
    public const int Ahead = 128;

    private const float Ceiling = 0.9f;
    private const float Recovery = 0.0001f;

    private readonly float[] waiting = new float[Ahead * Channels];
    private int position;
    private int hold;
    private float gain = 1;
    private float target = 1;
    private float step;

    /// <summary>Replaces the samples, which stand in turn for left and right.</summary>
    public void Process(Span<float> samples)
    {
        for (int i = 0; i + 1 < samples.Length; i += Channels)
        {
            Meet(MathF.Max(MathF.Abs(samples[i]), MathF.Abs(samples[i + 1])));
            for (int channel = 0; channel < Channels; channel++)
            {
                (samples[i + channel], waiting[position + channel]) = (
                    waiting[position + channel] * gain,
                    samples[i + channel]
                );
            }
            position = (position + Channels) % waiting.Length;
        }
    }

    private void Meet(float peak)
    {
        float allowed = peak > Ceiling ? Ceiling / peak : 1;
        if (allowed <= target && allowed < 1)
        {
            target = allowed;
            hold = Ahead;
            step = MathF.Max(step, (gain - target) / Ahead);
        }
        else if (--hold < 0)
        {
            target += (1 - target) * Recovery;
            step = 0;
        }

        gain = gain > target ? MathF.Max(target, gain - step) : target;
    }
}
