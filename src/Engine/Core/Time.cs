namespace Orvane.Engine;

/// <summary>
/// The current client's clock, in seconds. Time passes only when a frame begins, so tests decide how fast it goes.
/// </summary>
public static class Time
{
    /// <summary>Length of a fixed step, in which physics runs.</summary>
    public const float FixedDelta = 0.02f;

    /// <summary>
    /// Game seconds since the previous frame, or the length of the fixed step while one runs. 0 at time scale 0.
    /// </summary>
    public static float Delta => Clock.Delta;

    /// <summary>Real seconds since the previous frame, also while game time stands still.</summary>
    public static float UnscaledDelta => Clock.UnscaledDelta;

    /// <summary>Game seconds since the start. Stands still at time scale 0.</summary>
    public static float Now => (float)Clock.Now;

    /// <summary>Real seconds since the start, also while game time stands still.</summary>
    public static float UnscaledNow => (float)Clock.UnscaledNow;

    /// <summary>
    /// Real seconds since the start, but a long frame adds no more than <see cref="LongestStep"/>. Use this for key
    /// repeats and similar waits: keys that the player presses during a hitch are only seen after it.
    /// </summary>
    public static float CappedNow => (float)Clock.CappedNow;

    /// <summary>Game seconds since the scene was loaded. Stands still at time scale 0.</summary>
    public static float SinceSceneLoad => (float)(Clock.Now - Clock.SceneStart);

    /// <summary>Number of the current frame.</summary>
    public static long Frame => Clock.Frame;

    /// <summary>Local date and time of the device, also while game time stands still.</summary>
    public static DateTime DeviceNow
    {
        get => Clock.DeviceStart.AddSeconds(Clock.UnscaledNow);
        set => Clock.DeviceStart = value.AddSeconds(-Clock.UnscaledNow);
    }

    /// <summary>Game seconds per real second. A new value applies from the next frame on.</summary>
    public static float Scale
    {
        get => Clock.Scale;
        set => Clock.Scale = MathF.Max(0, value);
    }

    /// <summary>
    /// The most that a long frame adds to <see cref="Now"/> and <see cref="CappedNow"/>, so that a hitch does not make
    /// the game jump. Tests set no limit, because they skip ahead on purpose.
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
