namespace Orvane.Engine;

/// <summary>How a movement speeds up and slows down.</summary>
public enum Ease
{
    Linear,
    QuadIn,
    QuadOut,
    CubicOut,
    SineInOut,

    /// <summary>Goes a little too far and comes back.</summary>
    BackOut,
}

public static class Easing
{
    private const float Overshoot = 1.70158f;

    /// <summary>Returns how much of a movement is done at a time, if it begins and ends slowly.</summary>
    /// <param name="time">Elapsed share of the duration, from 0 to 1.</param>
    public static float SmoothStep(float time) => time * time * (3 - 2 * time);

    /// <summary>Returns the share of the movement that is done at a time.</summary>
    /// <param name="time">Elapsed share of the duration, from 0 to 1.</param>
    public static float At(this Ease ease, float time)
    {
        float left = 1f - time;
        return ease switch
        {
            Ease.QuadIn => time * time,
            Ease.QuadOut => 1f - left * left,
            Ease.CubicOut => 1f - left * left * left,
            Ease.SineInOut => 0.5f - 0.5f * float.CosPi(time),

            // Without the check, rounding errors would give a number that is not quite 0 at the start.
            Ease.BackOut => time <= 0f ? 0f : 1f - (Overshoot + 1f) * left * left * left + Overshoot * left * left,
            _ => time,
        };
    }
}
