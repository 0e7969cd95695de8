namespace Orvane.Engine;

/// <summary>How a motion speeds up and slows down.</summary>
public enum Ease
{
    Linear,
    QuadIn,
    QuadOut,
    CubicOut,
    SineInOut,

    /// <summary>Overshoots a little and comes back.</summary>
    BackOut,
}

public static class Easing
{
    private const float Overshoot = 1.70158f;

    /// <summary>The share of the way that is done after the share <paramref name="time"/> of the duration.</summary>
    public static float At(this Ease ease, float time)
    {
        float left = 1f - time;
        return ease switch
        {
            Ease.QuadIn => time * time,
            Ease.QuadOut => 1f - left * left,
            Ease.CubicOut => 1f - left * left * left,
            Ease.SineInOut => 0.5f - 0.5f * float.CosPi(time),
            Ease.BackOut => time <= 0f ? 0f : 1f - (Overshoot + 1f) * left * left * left + Overshoot * left * left,
            _ => time,
        };
    }
}
