namespace Orvane.Game;

/// <summary>Lets the player feel an effect that appears near the hero.</summary>
public sealed class CameraShake : Component
{
    private const float Reach = 10;

    /// <summary>How far the camera nods when the hero stands right there.</summary>
    public float Degrees = 0.6f;

    protected override void OnShown()
    {
        base.OnShown();
        if (
            KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull() is { } vCamera
            && vCamera.a_vTarget.OrNull() is { } vHero
        )
        {
            vCamera.Jolt(Degrees * (1 - Vector3.Distance(vHero.Owner.Position, Owner.Position) / Reach));
        }
    }
}
