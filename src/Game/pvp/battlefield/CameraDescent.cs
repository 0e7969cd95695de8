namespace Orvane.Game;

/// <summary>
/// Moves the stage's camera from a wide view down to its normal position at the start of a stage. Destroys its own
/// object at the end.
/// </summary>
public class CameraDescent : KQ_Component
{
    public float Seconds = 2;

    /// <summary>Additional distance of the camera at the start, in metres.</summary>
    public float Distance;

    /// <summary>Additional pitch of the camera at the start, in degrees.</summary>
    public float Pitch;

    /// <summary>Progress of the movement, from 0 to 1.</summary>
    private float m_fProgress;

    /// <summary>How much of the additional distance and pitch is applied now, from 0 to 1.</summary>
    private float m_fAppliedShare;

    protected override void OnFrame()
    {
        base.OnFrame();
        m_fProgress = MathF.Min(1, m_fProgress + Time.Delta / Seconds);

        // Starts and ends slowly.
        float fSmoothProgress = m_fProgress * m_fProgress * (3 - 2 * m_fProgress);
        ApplyShare(1 - fSmoothProgress);
        if (m_fProgress >= 1)
            Owner.Destroy();
    }

    /// <summary>
    /// Changes the camera by the difference to the last frame, so that other changes of its position are kept.
    /// </summary>
    private void ApplyShare(float fShare)
    {
        var vCamera = KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_vCamera3D.OrNull();
        if (vCamera == null)
            return;

        vCamera.a_fDistance += (fShare - m_fAppliedShare) * Distance;
        vCamera.a_fBasePitch += (fShare - m_fAppliedShare) * Pitch;
        m_fAppliedShare = fShare;
    }
}
