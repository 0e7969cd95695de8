namespace Orvane.Game;

/// <summary>Shakes the camera when an effect appears near the player's hero.</summary>
public sealed class CameraShake : Component
{
    /// <summary>Distance in metres from which the effect doesn't shake the camera any more.</summary>
    private const float Reach = 10;

    /// <summary>Strength of the shake in degrees if the hero is right there. It decreases with the distance.</summary>
    public float Degrees = 0.6f;

    /// <summary>Shakes the camera, the stronger the closer the hero is.</summary>
    protected override void OnShown()
    {
        base.OnShown();
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull() is not { } vCamera)
            return;

        if (vCamera.a_vTarget.OrNull() is not { } vHero)
            return;

        var fDistance = Vector3.Distance(vHero.Owner.Position, Owner.Position);
        vCamera.Shake(Degrees * (1 - fDistance / Reach));
    }
}
