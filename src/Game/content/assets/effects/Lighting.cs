namespace Orvane.Game;

/// <summary>Lets the light on its object flash, flicker and fade.</summary>
public class Lighting : Component
{
    /// <summary>Intensity lost in a second; below 0 the light rises.</summary>
    public float lighting = 1;

    /// <summary>Whether the light stays off for <see cref="flashTimer"/> seconds at first.</summary>
    public bool flashFlg;
    public float flashTimer = 0.3f;

    /// <summary>Seconds after which the fade turns round; 0 for never.</summary>
    public float revOnTime;

    /// <summary>While set the fade rests, for <see cref="keepTime"/> seconds if that is above 0.</summary>
    public bool lightKeepFlg;
    public float keepTime;

    /// <summary>Seconds after which the rest begins; 0 for never.</summary>
    public float keepOnTime;

    /// <summary>While set the intensity swings between <see cref="minLight"/> and <see cref="maxLight"/>.</summary>
    public bool flashingFlg;
    public float minLight;
    public float maxLight = 1;

    /// <summary>Whether the swing is on its way down.</summary>
    public bool lightOffFlg;

    /// <summary>Seconds after which the swinging ends; 0 for never.</summary>
    public float flashingOff;

    /// <summary>
    /// If above 0, the speed of the fade that follows the swinging, from <see cref="flashingOffIntensity"/> down.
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

    protected override void OnFrame()
    {
        base.OnFrame();
        if (!lightPower.Exists())
            return;

        var fStep = lighting * Time.Delta;
        if (flashingFlg)
        {
            lightPower.Intensity += lightOffFlg ? -fStep : fStep;
            lightOffFlg = lightPower.Intensity > (lightOffFlg ? minLight : maxLight);
        }
        else if (lightPower.Intensity > 0 && lightPower.Enabled && !lightKeepFlg)
        {
            lightPower.Intensity -= fStep;
        }

        if (lightKeepFlg && keepTime > 0)
        {
            keepTime -= Time.Delta;
            lightKeepFlg = keepTime > 0;
        }
    }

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
