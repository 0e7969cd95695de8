namespace Orvane.Game;

// In a fight of two, and against a chief, it stands so that both are seen from head to foot. Beside a window it leans to that side.
// Who only watches sees the ring and the crowd round it, as from a low seat. When no enemy is in the picture, it turns to the nearest.
public partial class KQ_CameraCtrl
{
    private const float LeanRate = 4;

    private const float Reach = 16;

    // A chief ahead stays in the picture for longer, and leaves it by and by over the last metres.
    private const float ReachAhead = 34, LastMetres = 4;

    // Degrees below and above the middle of the picture, which lie between the buttons and the bars.
    private const float LowestFeet = 12.5f, HighestHead = 15;

    // Over a head hangs its plate.
    private const float PlateHeight = 0.6f;

    // Sideways it does not mind who is nearer than this, so that it stands still between several foes.
    private const float CloseQuarters = 3, LeanPerMetre = 0.8f;

    // Metres, since its target would stand under the buttons or the lists otherwise.
    private const float FurthestLean = 5.5f;

    // Whoever is further ahead than so many metres is seen along a flatter line, by a degree a metre.
    private const float Steep = 4, FlattestPitch = 22;

    // Metres that it keeps for each one that they are apart sideways, and by which it then stands away at most.
    private const float RoomAside = 1.3f, FurthestAway = 14;

    // Of half the picture's width.
    private const float ShareBesideWindow = 0.6f;

    // Of his height, how far a floored hero may reach below the lowest feet.
    private const float FallsOver = 0.7f;

    private const float StandsMetres = 3, StandsPitch = -15;

    private KQ_UnitBase? m_vFound;
    private Vector3 m_vLean;
    private float m_fStands;
    private float m_fRetreat;
    private float m_fFlattening;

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
        var vOther = Faced(a_vRival, vTarget) ?? FacedChief(vTarget) ?? (m_vFound = Faced(m_vFound, vTarget) ?? Unseen(vTarget));
        var (vLean, fRetreat, fFlattening) = vOther == null ? default : FrameBoth(vTarget, vOther);
        if (a_bBesideWindow && Owner.Get<Camera>().OrNone() is { } vCamera)
            vLean = Owner.Right * (ShareBesideWindow * m_fDistance * vCamera.Opening.X);

        var fShare = 1 - MathF.Exp(-LeanRate * Passed);
        LookAside(vTarget);
        GoRound(vTarget, vOther?.IsDead() == true ? null : vOther);
        m_vLean = Vector3.Lerp(m_vLean, vLean, fShare);
        m_fStands = float.Lerp(m_fStands, a_bFromStands ? 1 : 0, fShare);
        m_fRetreat = float.Lerp(m_fRetreat, fRetreat, fShare);
        m_fFlattening = float.Lerp(m_fFlattening, fFlattening, fShare);
    }

    /// <summary>Only the living can be faced, and only from near.</summary>
    private static KQ_UnitBase? Faced(KQ_UnitBase? vOther, KQ_UnitBase vTarget) =>
        vOther.Exists() && !vOther.IsDead() && Apart(vOther, vTarget) < Reach ? vOther : null;

    /// <summary>Until he has fallen and is gone.</summary>
    private KQ_UnitBase? FacedChief(KQ_UnitBase vTarget) =>
        a_vChief.OrNone() is { } vChief && vChief.Owner.ActiveInTree && Nearness(vChief.Owner.Position - vTarget.Owner.Position) > 0
            ? vChief
            : null;

    /// <summary>1 for whoever is in reach, and 0 for who is too far that way to be kept in the picture.</summary>
    private float Nearness(Vector3 vWay)
    {
        var (fApart, fAhead) = (vWay.Length(), Vector3.Dot(vWay, Vector3.Normalize(Owner.Forward with { Y = 0 })));
        var fFurthest = float.Lerp(Reach + LastMetres, ReachAhead, MathF.Max(fAhead, 0) / MathF.Max(fApart, 0.01f));
        return Math.Clamp((fFurthest - fApart) / LastMetres, 0, 1);
    }

    private static float Apart(KQ_UnitBase vUnit, KQ_UnitBase vTarget) =>
        Vector3.Distance(vUnit.Owner.Position, vTarget.Owner.Position);

    /// <summary>The nearest enemy in reach, unless one is in the picture.</summary>
    private KQ_UnitBase? Unseen(KQ_UnitBase vTarget)
    {
        if (a_bBesideWindow || KQ_UIBaseEx.a_vCurrent3D.OrNone() is not { } vStage || Owner.Get<Camera>().OrNone() is not { } vCamera)
            return null;

        var (vNearest, fNearest) = ((KQ_UnitBase?)null, Reach);
        foreach (var (_, vUnit) in vStage.a_dicUNIT)
        {
            if (!IsFoe(vStage, vTarget, vUnit))
                continue;

            if (IsInView(vCamera, vUnit))
                return null;

            var fApart = Apart(vUnit, vTarget);
            if (fApart < fNearest)
                (vNearest, fNearest) = (vUnit, fApart);
        }

        return vNearest;
    }

    /// <summary>How far beside its target it looks, how much further away it stands, and how many degrees flatter it looks.</summary>
    private (Vector3 Lean, float Retreat, float Flattening) FrameBoth(KQ_UnitBase vTarget, KQ_UnitBase vOther)
    {
        var vWay = vOther.Owner.Position - vTarget.Owner.Position;
        var (vAhead, vRight) = (Vector3.Normalize(Owner.Forward with { Y = 0 }), Owner.Right);
        vWay *= Nearness(vWay);
        var (fAhead, fAside) = (Vector3.Dot(vWay, vAhead), Vector3.Dot(vWay, vRight));
        var fUsualPitch = m_fBasePitch + m_vROT.X;
        var fPitch = fUsualPitch - Math.Clamp(fAhead - Steep, 0, MathF.Max(fUsualPitch - FlattestPitch, 0));
        var (fMiddle, fSteepest, fFlattest) = (Slope(fPitch), Slope(fPitch + LowestFeet), Slope(fPitch - HighestHead));

        // The nearer of them has his feet in the picture, the further one his head. A hero who is floored there falls towards the camera.
        var (fNear, fFar) = (MathF.Min(fAhead, 0), MathF.Max(fAhead, 0));
        if (vOther is KQ_CharacterCtrl)
            fNear -= MathF.Min(-fNear, 1) * FallsOver * vOther.a_fHeight;

        var (fNearest, fBack) = vOther == a_vChief ? MakeRoomForMates(vTarget, vAhead) : default;
        fNear = MathF.Min(fNear, fNearest);

        var fHead = PlateHeight + (fAhead > 0 ? vWay.Y + vOther.a_fHeight : vTarget.a_fHeight);
        var fUsual = m_fDistance * MathF.Cos(float.DegreesToRadians(fPitch));
        var fAway = (fHead + fFar * fFlattest - fNear * fSteepest) / (fSteepest - fFlattest);
        fAway = MathF.Min(MathF.Max(MathF.Max(fUsual + fBack, fAway), MathF.Abs(fAside) * RoomAside), FurthestAway);

        // Metres above its target.
        var fPoint = vTarget.a_vCamTarget.Y - vTarget.Owner.Position.Y;
        var fAbove = MathF.Min(MathF.Max(fPoint + fAway * fMiddle, fHead + (fAway + fFar) * fFlattest), (fAway + fNear) * fSteepest);
        var fToPoint = (fAbove - fPoint) / fMiddle;
        var fLean = MathF.CopySign(Math.Clamp((MathF.Abs(fAside) - CloseQuarters) * LeanPerMetre, 0, FurthestLean), fAside);
        return (vRight * fLean + vAhead * (fToPoint - fAway), fToPoint / fUsual * m_fDistance - m_fDistance, fUsualPitch - fPitch);
    }

    private static float Slope(float fDegrees) => MathF.Tan(float.DegreesToRadians(fDegrees));
}
