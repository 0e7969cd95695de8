namespace Orvane.Art;

/// <summary>How a motion goes from one keyframe to the next.</summary>
public enum Ease
{
    /// <summary>Moves through the keyframe without stopping. Only joints that turn back there stop.</summary>
    Smooth,

    /// <summary>Starts slowly and gets faster, as in an attack or a fall.</summary>
    In,

    /// <summary>Starts fast and gets slower, as after a hit or in the rise of a jump.</summary>
    Out,

    /// <summary>Moves fast and a little too far, and then back.</summary>
    Overshoot,
    Linear,
}

/// <summary>Curves for motions.</summary>
public static class Curves
{
    /// <summary>A sine wave between -1 and 1. It begins at 0 and repeats whenever the phase grows by 1.</summary>
    public static float Wave(float phase) => MathF.Sin(phase * MathF.Tau);

    /// <summary>Interpolates between two values with a given slope at each end.</summary>
    public static float Hermite(float from, float fromSlope, float to, float toSlope, float share)
    {
        float rest = 1 - share;
        return rest * rest * (from * (1 + 2 * share) + fromSlope * share)
            + share * share * (to * (1 + 2 * rest) - toSlope * rest);
    }

    /// <summary>Converts an even progress from 0 to 1 into an eased one.</summary>
    public static float Apply(Ease ease, float share) =>
        ease switch
        {
            Ease.In => share * share,
            Ease.Out => 1 - MathF.Pow(1 - share, 2.5f),
            Ease.Overshoot => 1 - (1 - share) * (1 - share) * (1 - 2.6f * share),
            Ease.Smooth => Hermite(from: 0, fromSlope: 0, to: 1, toSlope: 0, share),
            _ => share,
        };
}
