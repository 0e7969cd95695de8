namespace Orvane.Game;

// In a fight of two it leans towards the other and draws back, so that both are seen. Beside a window it leans to that side.
public partial class KQ_CameraCtrl
{
    private const float LeanRate = 4;

    // Fighters nearer than this fit into the usual picture.
    private const float CloseQuarters = 5;
    private const float RetreatPerMetre = 0.65f, LongestRetreat = 4.5f;

    // Any further, and the target itself would leave the picture.
    private static readonly Vector3 LongestLean = new(6, 0, 3.6f);

    // Of half the picture's width.
    private const float ShareBesideWindow = 0.6f;

    private Vector3 m_vLean;
    private float m_fRetreat;

    [NotContent] public KQ_UnitBase? a_vRival { get; set; }

    /// <summary>A window covers the right half of the picture.</summary>
    [NotContent] public bool a_bBesideWindow { get; set; }

    // The window may have stopped the game's time.
    private float Passed => a_bBesideWindow ? Time.UnscaledDelta : Time.Delta;

    private void FollowRival(KQ_UnitBase vTarget)
    {
        var vWay = a_vRival.Exists() ? a_vRival.Owner.Position - vTarget.Owner.Position : Vector3.Zero;
        var fShare = 1 - MathF.Exp(-LeanRate * Passed);
        var vLean = a_bBesideWindow && Owner.Get<Camera>().OrNone() is { } vCamera
            ? Owner.Right * (ShareBesideWindow * m_fDistance * vCamera.Opening.X)
            : Vector3.Clamp(vWay / 2, -LongestLean, LongestLean);
        m_vLean = Vector3.Lerp(m_vLean, vLean, fShare);
        m_fRetreat = float.Lerp(m_fRetreat, Math.Clamp((vWay.Length() - CloseQuarters) * RetreatPerMetre, 0, LongestRetreat), fShare);
    }
}
