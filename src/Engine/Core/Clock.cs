using System.Diagnostics.CodeAnalysis;

namespace Orvane.Engine;

/// <summary>The values behind <see cref="Time"/>.</summary>
internal sealed class Clock
{
    private const int MostFixedStepsAFrame = 5;

    private float frameDelta;
    private double fixedBacklog;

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

    /// <param name="standsStill">As at time scale 0, whatever the game has set.</param>
    public void Advance(float realSeconds, bool standsStill)
    {
        Frame++;
        UnscaledDelta = realSeconds;
        UnscaledNow += realSeconds;
        float step = MathF.Min(realSeconds, LongestStep);
        CappedNow += step;
        Delta = frameDelta = step * (standsStill ? 0 : Scale);
        Now += frameDelta;
        fixedBacklog = Math.Min(fixedBacklog + frameDelta, MostFixedStepsAFrame * (double)Time.FixedDelta);
    }

    public bool BeginFixedStep()
    {
        bool due = fixedBacklog >= Time.FixedDelta;
        if (due)
            fixedBacklog -= Time.FixedDelta;
        Delta = due ? Time.FixedDelta : frameDelta;
        return due;
    }
}
