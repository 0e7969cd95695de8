namespace Orvane.Art;

public enum Ease
{
    Smooth,

    /// <summary>Starts slowly and gets faster, as in an attack or a fall.</summary>
    In,

    /// <summary>Starts fast and gets slower, as in a jump upwards.</summary>
    Out,

    Overshoot,
    Linear,
}

public static class Curves
{
    /// <summary>Returns the sine of a phase, where 1 is a full cycle.</summary>
    public static float Wave(float phase) => MathF.Sin(phase * MathF.Tau);

    public static float Hermite(float from, float fromSlope, float to, float toSlope, float share)
    {
        float rest = 1 - share;
        return rest * rest * (from * (1 + 2 * share) + fromSlope * share)
            + share * share * (to * (1 + 2 * rest) - toSlope * rest);
    }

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
