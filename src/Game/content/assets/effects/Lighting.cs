namespace Orvane.Game;

/// <summary>
/// Animates the light of its object. The light can start late (flash), become darker (fade), pause while it does so,
/// and swing between two intensities.
/// </summary>
public class Lighting : Component
{
    /// <summary>How much intensity the light loses per second. If it is negative, the light becomes brighter.</summary>
    public float lighting = 1;

    /// <summary>True if the light is off during the first <see cref="flashTimer"/> seconds.</summary>
    public bool flashFlg;
    public float flashTimer = 0.3f;

    /// <summary>Seconds until a fading light becomes brighter again. 0 for never.</summary>
    public float revOnTime;

    /// <summary>
    /// True while the intensity does not change. Ends after <see cref="keepTime"/> seconds, unless that is 0.
    /// </summary>
    public bool lightKeepFlg;
    public float keepTime;

    /// <summary>Seconds until <see cref="lightKeepFlg"/> becomes true. 0 for never.</summary>
    public float keepOnTime;

    /// <summary>True while the intensity swings between <see cref="minLight"/> and <see cref="maxLight"/>.</summary>
    public bool flashingFlg;
    public float minLight;
    public float maxLight = 1;

    /// <summary>True while a swinging light becomes darker.</summary>
    public bool lightOffFlg;

    /// <summary>Seconds until the light no longer swings. 0 for never.</summary>
    public float flashingOff;

    /// <summary>
    /// How fast the light fades after swinging, beginning with <see cref="flashingOffIntensity"/>. 0 if it does not
    /// change.
    /// </summary>
    public float flashingOffPower;
    public float flashingOffIntensity = 1;

    private PointLight? lightPower;

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        lightPower = Owner.Get<PointLight>();
        if (flashFlg)
            Start(Flash());

        Start(After(revOnTime, () => lighting = -lighting));
        Start(After(keepOnTime, () => lightKeepFlg = true));
        Start(After(flashingOff, EndSwinging));
    }

    /// <summary>Changes the intensity of the light: it swings, fades, or stays as it is.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        if (!lightPower.Exists())
            return;

        var fChangePerSecond = lighting;
        var fStep = fChangePerSecond * Time.Delta;
        bool isSwinging = flashingFlg;
        bool isSteady = lightKeepFlg;
        if (isSwinging)
            Swing(lightPower, fStep);
        else if (!isSteady)
            Fade(lightPower, fStep);

        if (isSteady && keepTime > 0)
            CountDownSteadyTime();
    }

    private static void Fade(PointLight vLight, float fStep)
    {
        if (vLight.Intensity > 0 && vLight.Enabled)
            vLight.Intensity -= fStep;
    }

    private void Swing(PointLight vLight, float fStep)
    {
        bool isGettingDarker = lightOffFlg;
        vLight.Intensity += isGettingDarker ? -fStep : fStep;

        // Keep this direction until the light has reached its limit.
        lightOffFlg = isGettingDarker ? vLight.Intensity > minLight : vLight.Intensity > maxLight;
    }

    private void CountDownSteadyTime()
    {
        keepTime -= Time.Delta;
        lightKeepFlg = keepTime > 0;
    }

    /// <summary>Runs an action after some seconds. Does nothing for 0 seconds.</summary>
    private static IEnumerator After(float fSeconds, Action onChange)
    {
        if (fSeconds > 0)
        {
            yield return Wait.Seconds(fSeconds);
            onChange();
        }
    }

    private IEnumerator Flash()
    {
        lightPower.OrNull()?.Enabled = false;
        yield return Wait.Seconds(flashTimer);
        lightPower.OrNull()?.Enabled = true;
    }

    private void EndSwinging()
    {
        flashingFlg = false;
        if (flashingOffPower > 0)
        {
            lightPower.OrNull()?.Intensity = flashingOffIntensity;
            lighting = flashingOffPower;
        }
    }
}
