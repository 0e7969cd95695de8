namespace Orvane.Engine;

/// <summary>The current client's clock. It moves only with frames, so tests step it by hand.</summary>
public static class Time
{
    public const float FixedDelta = 0.02f;

    /// <summary>Seconds of this frame, or of the fixed step inside one. Stopped by time scale 0.</summary>
    public static float Delta => Clock.Delta;

    /// <summary>Real seconds of this frame. Nothing stops it.</summary>
    public static float UnscaledDelta => Clock.UnscaledDelta;

    /// <summary>The sum of all <see cref="Delta"/>. Stopped by time scale 0.</summary>
    public static float Now => (float)Clock.Now;

    /// <summary>Real seconds since the start. Nothing stops it.</summary>
    public static float UnscaledNow => (float)Clock.UnscaledNow;

    /// <summary>
    /// Real seconds in which the player could follow the picture. Of a hitch no more than <see cref="LongestStep"/>
    /// counts: what he strikes meanwhile arrives only after it.
    /// </summary>
    public static float CappedNow => (float)Clock.CappedNow;

    /// <summary>Stopped by time scale 0.</summary>
    public static float SinceSceneLoad => (float)(Clock.Now - Clock.SceneStart);

    public static long Frame => Clock.Frame;

    /// <summary>The device's local date and time. Nothing stops it.</summary>
    public static DateTime DeviceNow
    {
        get => Clock.DeviceStart.AddSeconds(Clock.UnscaledNow);
        set => Clock.DeviceStart = value.AddSeconds(-Clock.UnscaledNow);
    }

    /// <summary>Takes effect with the next frame.</summary>
    public static float Scale
    {
        get => Clock.Scale;
        set => Clock.Scale = MathF.Max(0, value);
    }

    /// <summary>
    /// The most that <see cref="Delta"/> and <see cref="CappedNow"/> gain in a long frame. The window sets this limit.
    /// Tests have none, so that they can jump ahead.
    /// </summary>
    public static float LongestStep
    {
        get => Clock.LongestStep;
        set => Clock.LongestStep = value;
    }

    public static int TargetFrameRate
    {
        get => Clock.TargetFrameRate;
        set => Clock.TargetFrameRate = value;
    }

    private static Clock Clock => Client.Current.Clock;
}
