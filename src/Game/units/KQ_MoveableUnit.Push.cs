namespace Orvane.Game;

// Being moved by others. A push moves the place where the unit is thought to be, and the figure follows as far as there
// is ground. Only in a fall area does it follow further: the way from the last point on the ground to that place then
// tells that it falls.
public partial class KQ_MoveableUnit
{
    /// <summary>
    /// Metres to either side over which the ground is felt, and how quickly a body settles on it, per second.
    /// </summary>
    private const float HalfBody = 0.8f,
        SinkRate = 6;

    private readonly Action m_vCheckFall;
    private RigidBody? m_vRigidbody;
    private Vector3 m_vPushDIR;
    private float m_fPushTime;
    private Vector3 m_vNavPOS;
    private Vector3 m_vUnitPOS;

    /// <summary>It has stood on the ground, so that the last point there means something.</summary>
    private bool m_bPlaced;

    public KQ_MoveableUnit() => m_vCheckFall = DoCheckFALL;

    private bool HasAgent => m_vNavAgent.OrNull() is { Enabled: true };

    public override bool IsDead() => Plays(m_iAnimFall) || base.IsDead();

    public override bool CanPushed() => m_iActiveAnimState != m_iAnimDodge && base.CanPushed();

    public override bool CheckFall() =>
        m_bPlaced
        && Navigation.IsBlocked(m_vNavPOS, m_vUnitPOS, out var vEdge)
        && ((vEdge - m_vUnitPOS) with { Y = 0 }).LengthSquared() > m_fEpsilon;

    public override KQ_HitResult OnHIT(KQ_ColliderCtrl? vAttack)
    {
        var eResult = base.OnHIT(vAttack);
        if (eResult == KQ_HitResult.Hit && CanPushed())
            DoPUSH(vAttack!);

        return eResult;
    }

    public virtual void DoPUSH(KQ_ColliderCtrl vAttack)
    {
        if (vAttack.a_vColliderHost.OrNull()?.a_vHostUnit.OrNull()?.Owner is not { } vAttacker)
            return;

        var (eKind, fSpeed, fSeconds) = (vAttack.a_ePushDIR, vAttack.a_fPushVelocity, vAttack.a_fPushTime);
        var (vAway, vSideForce) = (Owner.Position - vAttacker.Position, Vector3.Zero);
        if (
            CanFall()
            && m_vFall.OrNull() is { } vArea
            && Vector3.Dot(vArea.a_vSideForce, vAway) >= 0 is var bAway
            && (bAway || vArea.a_eSideForce != KQ_SideForceType.OneDIR)
        )
        {
            if (vArea.a_eSideForce is KQ_SideForceType.OneDIR or KQ_SideForceType.TwoDIR)
                vSideForce = bAway ? vArea.a_vSideForce : -vArea.a_vSideForce;

            if (vArea.a_iHitAnimState != m_iAnimNone)
                ResetAnimation(vArea.a_iHitAnimState, vArea.a_iHitBlend);

            if (vArea.a_ePushDIR is > KQ_PushDIR.None and < KQ_PushDIR.Count)
                (eKind, fSpeed, fSeconds) = (vArea.a_ePushDIR, vArea.a_fPushVelocity, vArea.a_fPushTime);
        }

        var vWay = eKind switch
        {
            KQ_PushDIR.Attacker => vAttacker.Forward,
            KQ_PushDIR.Defender => -Owner.Forward,
            KQ_PushDIR.Radiate => Heading(vAway),
            _ => Vector3.Zero,
        };
        m_vPushDIR = vWay == Vector3.Zero ? vWay : Heading(vWay * fSpeed + vSideForce) * fSpeed;
        m_fPushTime = m_vPushDIR == Vector3.Zero ? 0 : fSeconds;
    }

    public virtual void UpdatePush()
    {
        if (!CanControl())
        {
            // Far enough over the edge the agent has lost the ground, which is no rescue.
            if (m_fPushTime > 0)
                DoCheckFall();

            m_fPushTime = 0;

            // Whoever holds it moves it, and a throw that kills must leave it where it has landed.
            if (Plays(m_iAnimGrabHit))
                m_vUnitPOS = Owner.Position;
        }
        else if (m_fPushTime > 0)
        {
            // The last step is cut to what is left, so that a push is as long at any frame rate.
            var fSeconds = MathF.Min(Time.Delta, m_fPushTime);
            m_fPushTime -= fSeconds;
            if (m_fPushTime <= 0)
                DoCheckFall();

            MoveTO(m_vUnitPOS + m_vPushDIR * fSeconds);
        }
        else if (IsDie())
        {
            Owner.Position = m_vUnitPOS;
        }
        else
        {
            m_vUnitPOS = Owner.Position;
        }
    }

    public virtual void ResetMoveFactors()
    {
        (m_fPushTime, m_vPushDIR) = (0, Vector3.Zero);
        ResetPath();
    }

    public override void MoveTO(Vector3 vPOS)
    {
        if (HasAgent && m_bPlaced)
        {
            var bBlocked = Navigation.IsBlocked(m_vNavPOS, vPOS, out m_vNavPOS);
            m_vNavAgent!.Warp(m_vNavPOS);
            if (!bBlocked || !CanFall())
                vPOS = m_vNavPOS with { Y = MathF.Max(m_vNavPOS.Y, vPOS.Y) };
        }

        m_vUnitPOS = vPOS;
        if (!HasAgent || m_bPlaced || CanFall())
            base.MoveTO(vPOS);
    }

    public override void ResetPOS(Vector3 vPOS)
    {
        m_vUnitPOS = vPOS;
        if (HasAgent && Navigation.TryFindNearest(vPOS, 2 * m_vNavAgent!.Height, out var vGround))
        {
            (m_vNavPOS, m_bPlaced) = (vGround, true);
            base.ResetPOS(vGround);
            m_vNavAgent.Warp(vGround);
            if (!CanFall() || !CheckFall())
                m_vUnitPOS = vGround with { Y = MathF.Max(vGround.Y, vPOS.Y) };
        }

        base.ResetPOS(m_vUnitPOS);
    }

    public override void OnLateUPDATE()
    {
        base.OnLateUPDATE();
        UpdatePush();
        if (m_iActiveAnimState is m_iAnimDie or m_iAnimDead)
            LieDown();

        if (IsOnGround)
        {
            RememberGround();
        }
        else if (
            m_bUseNavMesh
            && m_bPlaced
            && m_iActiveAnimState == m_iAnimIdle
            && m_iLazeAnimState == m_iAnimIdle
            && !IsDueToFall()
        )
        {
            ResetPOS(m_vNavPOS);
            EnableNAV();
        }
    }

    public virtual void DoCheckFall() => AtEndOfFrame(m_vCheckFall);

    public virtual void DoCheckFALL()
    {
        if (IsDueToFall() && !IsDead())
            Start(OnDIE());
    }

    public override bool DoDIE()
    {
        var bFalls = m_fPushTime <= 0 && IsDueToFall();
        if (m_iCurAnimState == m_iAnimFall || !(bFalls ? ResetAnimation(m_iAnimFall, m_iBlendNone) : base.DoDIE()))
            return false;

        var vThrow = m_vPushDIR;
        ResetMoveFactors();
        if (bFalls)
        {
            m_vRigidbody = Owner.GetOrAdd<RigidBody>();
            FreezePOS(false, false, false);
            (m_vRigidbody.UsesGravity, m_vRigidbody.Velocity) = (true, vThrow / 2);
            m_vNavAgent.OrNull()?.Enabled = false;
            Owner.Position = m_vUnitPOS;
        }

        return true;
    }

    public override bool DoGrabHit(Vector3 vAttack, int iBlend)
    {
        if (!base.DoGrabHit(vAttack, iBlend))
            return false;

        // A unit that was running or being pushed could not turn before.
        ResetMoveFactors();
        LookAt(vAttack);
        return true;
    }

    public override void OnFinishGrip(KQ_Grip? vGrip)
    {
        base.OnFinishGrip(vGrip);
        if (vGrip?.a_eType == KQ_GripType.Throw)
            DoCheckFall();
        else if (vGrip?.a_eType == KQ_GripType.Mount)
            m_vUnitPOS = Owner.Position;
    }

    /// <summary>Nothing stops a fall.</summary>
    public override void EnableNavAgent(bool bEnable)
    {
        if (m_vRigidbody.OrNull() is not { UsesGravity: true } && m_vNavAgent.Exists())
        {
            FreezePOS(!bEnable, !bEnable, !bEnable);
            m_vNavAgent.Enabled = bEnable;
        }
    }

    public virtual void FreezePOS(bool bFreezeX, bool bFreezeY, bool bFreezeZ) =>
        FreezeAxes(RigidBodyConstraints.Rotation, RigidBodyConstraints.PositionX, bFreezeX, bFreezeY, bFreezeZ);

    public virtual void FreezeROT(bool bFreezeX, bool bFreezeY, bool bFreezeZ) =>
        FreezeAxes(RigidBodyConstraints.Position, RigidBodyConstraints.RotationX, bFreezeX, bFreezeY, bFreezeZ);

    protected override void Rise()
    {
        base.Rise();
        Owner.Forward = Owner.Forward with { Y = 0 };
        if (m_vRigidbody.OrNull() is { UsesGravity: true } vBody)
        {
            (vBody.UsesGravity, vBody.Velocity) = (false, Vector3.Zero);
            EnableNAV();

            // Where it was not given a place to come back at, it stands on the edge again.
            ResetPOS(HasNoGround(m_vUnitPOS) ? m_vNavPOS : m_vUnitPOS);
        }
    }

    /// <summary>Whoever dies sinks down along the ground, however steep it is.</summary>
    private void LieDown()
    {
        Vector3 Along(Vector3 vWay)
        {
            Navigation.TryFindNearest(Owner.Position - vWay, 1, out var vFrom);
            Navigation.TryFindNearest(Owner.Position + vWay, 1, out var vTo);
            return vTo - vFrom;
        }

        var vOut = Heading(Vector3.Cross(Along(Vector3.UnitZ * HalfBody), Along(Vector3.UnitX * HalfBody)));
        var vUp = Vector3.Lerp(Owner.Up, vOut, 1 - MathF.Exp(-SinkRate * Time.Delta));
        Owner.Rotation = Quaternion.Normalize(Rotations.Between(Owner.Up, vUp) * Owner.Rotation);
    }

    private static bool HasNoGround(Vector3 vPOS) =>
        !Navigation.TryFindNearest(vPOS, 1, out var vGround)
        || ((vGround - vPOS) with { Y = 0 }).LengthSquared() > m_fEpsilon;

    private static Vector3 Heading(Vector3 vWay) => vWay == Vector3.Zero ? vWay : Vector3.Normalize(vWay);

    private bool IsDueToFall() => CanFall() && CheckFall();

    private void FreezeAxes(RigidBodyConstraints eKept, RigidBodyConstraints eFirst, bool bX, bool bY, bool bZ)
    {
        if (m_vRigidbody.OrNull() is { } vBody)
        {
            vBody.Constraints =
                (vBody.Constraints & eKept)
                | (RigidBodyConstraints)((int)eFirst * ((bX ? 1 : 0) | (bY ? 2 : 0) | (bZ ? 4 : 0)));
        }
    }

    private void RememberGround()
    {
        var vPOS = Owner.Position;
        if (!m_bPlaced)
            ResetPOS(vPOS);
        else if (vPOS == m_vNavPOS)
            return;
        else if (!Navigation.IsBlocked(m_vNavPOS, vPOS, out var vReached))
            m_vNavPOS = vReached;
        else if (Navigation.TryFindPath(m_vNavPOS, vPOS, ScratchPath) && ScratchPath.Corners is [.., var vLast])
            m_vNavPOS = vLast;
        else
            Navigation.TryFindNearest(m_vNavPOS, 2 * m_vNavAgent!.Height, out m_vNavPOS);
    }
}
