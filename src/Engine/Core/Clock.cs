using System.Diagnostics.CodeAnalysis;

namespace Orvane.Engine;

/// <summary>The clock of a client. The game reads it through <see cref="Time"/>, which explains each value.</summary>
internal sealed class Clock
{
    // After a long frame, physics skips the rest. Catching up on everything would make the next frame long, too.
    private const int MaxFixedStepsPerFrame = 5;

    private float frameDelta;
    private double secondsForFixedSteps;

    public float Delta { get; private set; }
    public float UnscaledDelta { get; private set; }
    public double Now { get; private set; }
    public double UnscaledNow { get; private set; }
    public double CappedNow { get; private set; }
    public long Frame { get; private set; }
    public double SceneStart { get; set; }
    public float Scale { get; set; } = 1;
    public float LongestStep { get; set; } = float.MaxValue;
    public int TargetFrameRate { get; set; } = 60;

    [SuppressMessage("ApiDesign", "RS0030", Justification = "The one place that reads the device's calendar.")]
    public DateTime DeviceStart { get; set; } = DateTime.Now;

    /// <summary>Begins the next frame.</summary>
    /// <param name="isFrozen">True if game time stands still, as at time scale 0.</param>
    public void Advance(float realSeconds, bool isFrozen)
    {
        Frame++;
        UnscaledDelta = realSeconds;
        UnscaledNow += realSeconds;

        float cappedSeconds = MathF.Min(realSeconds, LongestStep);
        CappedNow += cappedSeconds;

        frameDelta = cappedSeconds * (isFrozen ? 0 : Scale);
        Delta = frameDelta;
        Now += frameDelta;

        double maxBacklog = MaxFixedStepsPerFrame * (double)Time.FixedDelta;
        secondsForFixedSteps = Math.Min(secondsForFixedSteps + frameDelta, maxBacklog);
    }

    /// <summary>
    /// Begins the next fixed step of this frame, or returns false if none is due. <see cref="Delta"/> is the length of
    /// the fixed step during the step, and that of the frame afterwards.
    /// </summary>
    public bool BeginFixedStep()
    {
        if (secondsForFixedSteps < Time.FixedDelta)
        {
            Delta = frameDelta;
            return false;
        }

        secondsForFixedSteps -= Time.FixedDelta;
        Delta = Time.FixedDelta;
        return true;
    }
}
