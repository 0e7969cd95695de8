namespace Orvane.Game;

// Whoever fights behind a giant would seem to stand on his back, and the head of a long one would lie behind that of a
// hero before him. So the camera goes round them until they stand side by side, and comes back once its usual view is
// free.
public partial class KQ_CameraCtrl
{
    private const float GiantHeight = 2.3f;

    // Beside his height, the radius of a giant whose head reaches out to his foe.
    private const float Longish = 0.4f;

    // Between the line of sight and the way to the giant, who stands right behind its target at 0 degrees and right
    // before him at 180.
    private const float HidesFrom = 135,
        FreeBelow = 100,
        OneBehindOther = 18,
        FreeAbove = 32;

    // Where it goes for a giant before and behind.
    private const float SideBySide = 108,
        Slanting = 45;

    private const float FurthestRound = 100;

    // From further away the line of sight passes over his head.
    private const float HidesWithin = 5,
        FreeBeyond = 6.5f;

    /// <summary>Seconds for which it waits, since most giants only pass by.</summary>
    private const float Patience = 0.6f;

    private const float RoundRate = 2;

    // Degrees from its own direction: where it goes, where it is, and what steering knows of it.
    private float m_fRoundGoal,
        m_fRound,
        m_fRoundKnown;
    private float m_fRoundSpeed;
    private float m_fUneasy;
    private bool m_bSteered;

    /// <summary>
    /// To be told in each frame whether the player holds a direction. That goes by the picture which he saw, and it
    /// stays so until he lets go.
    /// </summary>
    public void Steer(bool bHeld)
    {
        m_bSteered = bHeld;
        if (bHeld)
            m_fRoundKnown = m_fRound;
    }

    private static float AngleBetween(float fOne, float fOther) => MathF.Abs(MathF.IEEERemainder(fOne - fOther, 360));

    private void GoRound(KQ_UnitBase vTarget)
    {
        var vOther = Faced;
        var vWay = ((vOther.OrNull() ?? vTarget).Owner.Position - vTarget.Owner.Position) with { Y = 0 };
        var fGiant = Rotations.Bearing(vWay) - m_fDIR;
        var bGiant =
            m_eCamTYPE == KQ_CamTYPE.free
            && vOther.Exists()
            && vOther.a_fHeight > GiantHeight
            && vWay.Length() < (m_fRoundGoal == 0 ? HidesWithin : FreeBeyond);
        var bLong = bGiant && vOther!.a_fRadius > vOther.a_fHeight * Longish;

        var bReturns =
            m_fRoundGoal != 0
            && (!bGiant || (AngleBetween(fGiant, 0) < FreeBelow && (!bLong || AngleBetween(fGiant, 0) > FreeAbove)));
        var fNow = AngleBetween(fGiant, m_fRoundGoal);
        var bLeaves = bGiant && (fNow > HidesFrom || (bLong && fNow < OneBehindOther));
        m_fUneasy = bReturns || bLeaves ? m_fUneasy + Time.Delta : 0;
        if (m_fUneasy > Patience)
        {
            m_fRoundGoal = bReturns ? 0 : FindRound(vTarget, fGiant, fNow > HidesFrom ? SideBySide : Slanting);
            m_fUneasy = 0;
        }

        // It gathers speed, and loses it, by and by.
        m_fRoundSpeed += RoundRate * (RoundRate * (m_fRoundGoal - m_fRound) - 2 * m_fRoundSpeed) * Time.Delta;
        if (m_bSteered)
            m_fRoundSpeed = 0;

        m_fRound += m_fRoundSpeed * Time.Delta;
    }

    /// <summary>To the nearer side, unless a wall stands there.</summary>
    private float FindRound(KQ_UnitBase vTarget, float fGiant, float fAside)
    {
        var fNear = MathF.IEEERemainder(fGiant - fAside, 360);
        var fFar = MathF.IEEERemainder(fGiant + fAside, 360);
        if (AngleBetween(fFar, m_fRound) < AngleBetween(fNear, m_fRound))
            (fNear, fFar) = (fFar, fNear);

        return IsOpen(vTarget, fNear) ? fNear
            : IsOpen(vTarget, fFar) ? fFar
            : m_fRoundGoal;
    }

    private bool IsOpen(KQ_UnitBase vTarget, float fRound)
    {
        var vPoint = vTarget.a_vCamTarget;
        var vLook = Rotations.FromEuler(new Vector3(m_fBasePitch + m_vROT.X, m_fDIR + fRound, 0));
        return MathF.Abs(fRound) < FurthestRound
            && Scenery.HasLineOfSight(vPoint, vPoint - Vector3.Transform(Vector3.UnitZ * m_fDistance, vLook));
    }
}
