namespace Orvane.Art;

/// <summary>How a motion gets to a key.</summary>
public enum Ease
{
    /// <summary>Through the key without stopping; each joint slows down where it turns back.</summary>
    Flow,

    /// <summary>Faster and faster: a blow, a fall.</summary>
    In,

    /// <summary>Fast at first, then dying away: a follow-through, a recoil, the rise of a jump.</summary>
    Out,

    /// <summary>Fast, a little too far, and back.</summary>
    Snap,
    Even,
}

public static class Curves
{
    /// <summary>From -1 to 1 and back once in a phase of 1, beginning at 0.</summary>
    public static float Wave(float phase) => MathF.Sin(phase * MathF.Tau);

    public static float Hermite(float from, float fromSlope, float to, float toSlope, float share)
    {
        float rest = 1 - share;
        return rest * rest * (from * (1 + 2 * share) + fromSlope * share)
            + share * share * (to * (1 + 2 * rest) - toSlope * rest);
    }

    public static float Eased(Ease ease, float share) =>
        ease switch
        {
            Ease.In => share * share,
            Ease.Out => 1 - MathF.Pow(1 - share, 2.5f),
            Ease.Snap => 1 - (1 - share) * (1 - share) * (1 - 2.6f * share),
            Ease.Flow => Hermite(0, 0, 1, 0, share),
            _ => share,
        };
}
