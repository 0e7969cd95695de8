namespace Orvane.Game;

// In a fight of two it leans towards the other and draws back, so that both are seen. So it does towards a chief, whose head would else be
// beyond the picture. Beside a window it leans to that side.
// Who only watches sees the ring and the crowd round it, as from a low seat.
public partial class KQ_CameraCtrl
{
    private const float LeanRate = 4;

    private const float ChiefInReach = 16;

    // Fighters nearer than this fit into the usual picture.
    private const float CloseQuarters = 5;
    private const float RetreatPerMetre = 0.65f, LongestRetreat = 4.5f;

    // A chief is taller than a rival, so it draws back further, and leans less to keep the hero off the lower edge.
    private const float ChiefRetreatPerMetre = 0.9f, LongestChiefRetreat = 7.5f, ChiefLean = 0.45f;

    // Any further, and the target itself would leave the picture.
    private static readonly Vector3 LongestLean = new(6, 0, 3.6f);

    // Of half the picture's width.
    private const float ShareBesideWindow = 0.6f;

    private const float StandsMetres = 3, StandsPitch = -15;

    private Vector3 m_vLean;
    private float m_fStands;
    private float m_fRetreat;

    [NotContent] public KQ_UnitBase? a_vRival { get; set; }

    /// <summary>Whose life the panel shows.</summary>
    [NotContent] public KQ_UnitBase? a_vChief { get; set; }

    /// <summary>It looks on from the stands.</summary>
    [NotContent] public bool a_bFromStands { get; set; }

    /// <summary>A window covers the right half of the picture.</summary>
    [NotContent] public bool a_bBesideWindow { get; set; }

    // The window may have stopped the game's time.
    private float Passed => a_bBesideWindow ? Time.UnscaledDelta : Time.Delta;

    private void FollowRival(KQ_UnitBase vTarget)
    {
        var vWay = a_vRival.Exists() ? a_vRival.Owner.Position - vTarget.Owner.Position : Vector3.Zero;
        var (fLean, fRetreatPerMetre, fLongestRetreat) = (0.5f, RetreatPerMetre, LongestRetreat);
        if (!a_vRival.Exists() && a_vChief.OrNone() is { } vChief && !vChief.IsDead()
            && vChief.Owner.Position - vTarget.Owner.Position is var vFar && vFar.Length() < ChiefInReach)
            (vWay, fLean, fRetreatPerMetre, fLongestRetreat) = (vFar, ChiefLean, ChiefRetreatPerMetre, LongestChiefRetreat);

        var fShare = 1 - MathF.Exp(-LeanRate * Passed);
        var vLean = a_bBesideWindow && Owner.Get<Camera>().OrNone() is { } vCamera
            ? Owner.Right * (ShareBesideWindow * m_fDistance * vCamera.Opening.X)
            : Vector3.Clamp(vWay * fLean, -LongestLean, LongestLean);
        m_vLean = Vector3.Lerp(m_vLean, vLean, fShare);
        m_fStands = float.Lerp(m_fStands, a_bFromStands ? 1 : 0, fShare);
        m_fRetreat = float.Lerp(
            m_fRetreat, Math.Clamp((vWay.Length() - CloseQuarters) * fRetreatPerMetre, 0, fLongestRetreat), fShare);
    }
}
