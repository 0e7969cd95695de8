namespace Orvane.Game;

/// <summary>Brings the stage's camera in from a wide view of the field, and then takes its own object away.</summary>
public class CameraDescent : KQ_Component
{
    public float Seconds = 2;

    /// <summary>The metres and degrees that are added to the camera's own at first.</summary>
    public float Distance,
        Pitch;

    private float m_fPassed;
    private float m_fApplied;

    protected override void OnFrame()
    {
        base.OnFrame();
        m_fPassed = MathF.Min(1, m_fPassed + Time.Delta / Seconds);
        Apply(1 - m_fPassed * m_fPassed * (3 - 2 * m_fPassed));
        if (m_fPassed >= 1)
            Owner.Destroy();
    }

    // By differences, so that whatever else moves the camera meanwhile keeps its effect.
    private void Apply(float fShare)
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull() is not { } vCamera)
            return;

        vCamera.a_fDistance += (fShare - m_fApplied) * Distance;
        vCamera.a_fBasePitch += (fShare - m_fApplied) * Pitch;
        m_fApplied = fShare;
    }
}
