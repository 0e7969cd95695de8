namespace Orvane.Game;

// Pushes and falls. A hit pushes a unit along the ground. The unit stops at the edge of the ground, except in a fall
// area: there its position (m_vUnitPOS) can be beyond the edge. If it is, the unit falls and dies.
public partial class KQ_MoveableUnit
{
    /// <summary>Metres to each side at which the slope of the ground under a dead unit is measured.</summary>
    private const float HalfBody = 0.8f;

    /// <summary>How quickly a dead unit adapts to the slope. A higher rate is quicker.</summary>
    private const float LieDownRate = 6;

    private readonly Action m_vCheckFall;
    private RigidBody? m_vRigidbody;

    /// <summary>Velocity of the current push in metres per second.</summary>
    private Vector3 m_vPushDIR;

    /// <summary>Seconds until the current push ends.</summary>
    private float m_fPushTime;

    /// <summary>Last position on the ground.</summary>
    private Vector3 m_vNavPOS;

    /// <summary>Position to which the unit has moved or been pushed. It can be beyond the edge of the ground.</summary>
    private Vector3 m_vUnitPOS;

    /// <summary>True if the unit has been on the ground, so that <see cref="m_vNavPOS"/> is valid.</summary>
    private bool m_bPlaced;

    public KQ_MoveableUnit()
    {
        // PERF: created once, so that a fight allocates nothing.
        m_vCheckFall = DoCheckFALL;
    }

    private bool HasAgent => m_vNavAgent.OrNull() is { Enabled: true };

    public override bool IsDead() => Plays(m_iAnimFall) || base.IsDead();

    public override bool CanPushed() => m_iActiveAnimState != m_iAnimDodge && base.CanPushed();

    /// <summary>Returns true if the unit is beyond the edge of the ground.</summary>
    public override bool CheckFall()
    {
        if (!m_bPlaced || !Navigation.IsBlocked(m_vNavPOS, m_vUnitPOS, out var vEdge))
            return false;

        var vBeyondEdge = (vEdge - m_vUnitPOS) with { Y = 0 };
        return vBeyondEdge.LengthSquared() > m_fEpsilon;
    }

    public override KQ_HitResult OnHIT(KQ_ColliderCtrl? vAttack)
    {
        var eResult = base.OnHIT(vAttack);
        if (eResult == KQ_HitResult.Hit && CanPushed())
            DoPUSH(vAttack!);

        return eResult;
    }

    /// <summary>
    /// Starts the push of a weapon that has hit the unit. In a fall area, units can be thrown over the edge. Such an
    /// area can bend the push towards the edge, or replace it.
    /// </summary>
    public virtual void DoPUSH(KQ_ColliderCtrl vAttack)
    {
        if (vAttack.a_vColliderHost.OrNull()?.a_vHostUnit.OrNull()?.Owner is not { } vAttacker)
            return;

        var vPush = new Push(vAttack.a_ePushDIR, vAttack.a_fPushVelocity, vAttack.a_fPushTime);
        var vSideForce = Vector3.Zero;
        var vAwayFromAttacker = Owner.Position - vAttacker.Position;

        // Some areas ignore pushes away from their edge.
        if (CanFall() && m_vFall.OrNull() is { } vArea && ActsOnPush(vArea, vAwayFromAttacker))
        {
            vSideForce = GetSideForce(vArea, vAwayFromAttacker);
            vPush = ReplaceHit(vArea, vPush);
        }

        StartPush(DirectionOf(vPush, vAttacker), vSideForce, vPush.Speed, vPush.Seconds);
    }

    /// <summary>
    /// Replaces the animation and the push of a hit with those of a fall area, which can have one of them or both.
    /// Returns the push that counts.
    /// </summary>
    private Push ReplaceHit(KQ_ColliderObjCtrl vArea, Push vPushOfWeapon)
    {
        if (vArea.a_iHitAnimState != m_iAnimNone)
            ResetAnimation(vArea.a_iHitAnimState, vArea.a_iHitBlend);

        var hasPush = vArea.a_ePushDIR is > KQ_PushDIR.None and < KQ_PushDIR.Count;
        return hasPush ? new Push(vArea.a_ePushDIR, vArea.a_fPushVelocity, vArea.a_fPushTime) : vPushOfWeapon;
    }

    private Vector3 DirectionOf(Push vPush, SceneObject vAttacker) =>
        vPush.Direction switch
        {
            KQ_PushDIR.Attacker => vAttacker.Forward,
            KQ_PushDIR.Defender => -Owner.Forward,
            KQ_PushDIR.Radiate => NormalizeOrZero(Owner.Position - vAttacker.Position),
            _ => Vector3.Zero,
        };

    /// <summary>Starts a push. Without a direction, the unit stays where it is.</summary>
    /// <param name="vSideForce">Changes the direction, but not the speed.</param>
    private void StartPush(Vector3 vDirection, Vector3 vSideForce, float fSpeed, float fSeconds)
    {
        if (vDirection == Vector3.Zero)
            m_vPushDIR = Vector3.Zero;
        else
            m_vPushDIR = NormalizeOrZero(vDirection * fSpeed + vSideForce) * fSpeed;

        m_fPushTime = m_vPushDIR == Vector3.Zero ? 0 : fSeconds;
    }

    /// <summary>
    /// Moves a unit that is being pushed, and keeps a dead one where it has died. Otherwise remembers the position, so
    /// that the next push begins there. Runs in every frame.
    /// </summary>
    public virtual void UpdatePush()
    {
        if (!CanControl())
            EndPush();
        else if (m_fPushTime > 0)
            TakeStepOfPush();
        else if (HasNoHealth)
            Owner.Position = m_vUnitPOS;
        else
            m_vUnitPOS = Owner.Position;
    }

    /// <summary>
    /// Ends the push of a unit that cannot be controlled any more, for example because it is grabbed.
    /// </summary>
    private void EndPush()
    {
        // Far beyond the edge, the unit has lost the ground. It must still fall.
        if (m_fPushTime > 0)
            DoCheckFall();

        m_fPushTime = 0;

        // A grab moves the unit. If it dies in a throw, it must stay where it has landed.
        if (Plays(m_iAnimGrabHit))
            m_vUnitPOS = Owner.Position;
    }

    private void TakeStepOfPush()
    {
        // The last step is shortened, so that a push has the same length at any frame rate.
        var fSeconds = MathF.Min(Time.Delta, m_fPushTime);
        m_fPushTime -= fSeconds;
        MoveTO(m_vUnitPOS + m_vPushDIR * fSeconds);
        if (m_fPushTime <= 0)
            DoCheckFall();
    }

    /// <summary>Stops a push and a run.</summary>
    public virtual void ResetMoveFactors()
    {
        m_fPushTime = 0;
        m_vPushDIR = Vector3.Zero;
        ResetPath();
    }

    /// <summary>
    /// Moves the unit along the ground as far as possible. In a fall area, it can go beyond the edge.
    /// </summary>
    public override void MoveTO(Vector3 vPOS)
    {
        m_vUnitPOS = HasAgent && m_bPlaced ? MoveAgentTowards(vPOS) : vPOS;

        // A walking unit only moves after it has been put on the ground for the first time.
        var isGroundMissing = HasAgent && !m_bPlaced;
        if (!isGroundMissing || CanFall())
            base.MoveTO(m_vUnitPOS);
    }

    /// <summary>
    /// Moves the agent, which stops at the edge of the ground. Returns the new position of the unit: that of the agent
    /// or above it, or beyond the edge if the unit can fall there.
    /// </summary>
    private Vector3 MoveAgentTowards(Vector3 vGoal)
    {
        var isBlocked = Navigation.IsBlocked(m_vNavPOS, vGoal, out m_vNavPOS);
        m_vNavAgent!.Warp(m_vNavPOS);
        var isBeyondEdge = isBlocked && CanFall();
        return isBeyondEdge ? vGoal : m_vNavPOS with { Y = MathF.Max(m_vNavPOS.Y, vGoal.Y) };
    }

    /// <summary>
    /// Puts the unit at a position. If there is ground near it, the unit stands there, except in a fall area, where it
    /// can be beyond the edge.
    /// </summary>
    public override void ResetPOS(Vector3 vPOS)
    {
        m_vUnitPOS = vPOS;
        if (HasAgent && Navigation.TryFindNearest(vPOS, 2 * m_vNavAgent!.Height, out var vGround))
        {
            PutAgentOn(vGround);

            // CheckFall returns true if the given position, which is still in m_vUnitPOS, is beyond the edge.
            var isBeyondEdge = CanFall() && CheckFall();
            if (!isBeyondEdge)
            {
                // A unit that is in the air stays there.
                m_vUnitPOS = vGround with { Y = MathF.Max(vGround.Y, vPOS.Y) };
            }
        }

        base.ResetPOS(m_vUnitPOS);
    }

    /// <summary>
    /// Puts the agent on the ground. It can only start there, so the unit has to be there for a moment.
    /// </summary>
    private void PutAgentOn(Vector3 vGround)
    {
        m_vNavPOS = vGround;
        m_bPlaced = true;
        base.ResetPOS(vGround);
        m_vNavAgent!.Warp(vGround);
    }

    /// <summary>Moves a pushed unit, lays down a dead one, and keeps track of the ground under the unit.</summary>
    public override void OnLateUPDATE()
    {
        base.OnLateUPDATE();
        UpdatePush();
        if (m_iActiveAnimState is m_iAnimDie or m_iAnimDead)
            AlignWithSlope();

        if (IsOnGround)
            UpdateGroundPosition();
        else if (m_bUseNavMesh && m_bPlaced)
            ReturnIdleUnitToGround();
    }

    /// <summary>Checks at the end of the frame whether the unit falls.</summary>
    public virtual void DoCheckFall() => AtEndOfFrame(m_vCheckFall);

    public virtual void DoCheckFALL()
    {
        if (IsDueToFall() && !IsDead())
            Start(OnDIE());
    }

    /// <summary>
    /// Begins the death of the unit. Beyond the edge, it falls instead of playing its usual animation.
    /// </summary>
    public override bool DoDIE()
    {
        if (m_iCurAnimState == m_iAnimFall)
            return false;

        var isFalling = m_fPushTime <= 0 && IsDueToFall();
        var hasBegun = isFalling ? ResetAnimation(m_iAnimFall, m_iBlendNone) : base.DoDIE();
        if (!hasBegun)
            return false;

        // The last push is over, but it still carries the unit over the edge, more slowly. ResetMoveFactors forgets it.
        var vFallVelocity = m_vPushDIR / 2;
        ResetMoveFactors();
        if (isFalling)
            StartFalling(vFallVelocity);

        return true;
    }

    public override bool DoGrabHit(Vector3 vAttack, int iBlend)
    {
        if (!base.DoGrabHit(vAttack, iBlend))
            return false;

        // While the unit was running or being pushed, it could not turn to the attacker.
        ResetMoveFactors();
        LookAt(vAttack);
        return true;
    }

    /// <summary>Called when the unit is released from a grab. After a throw, it may fall over an edge.</summary>
    public override void OnFinishGrip(KQ_Grip? vGrip)
    {
        base.OnFinishGrip(vGrip);
        if (vGrip?.a_eType == KQ_GripType.Throw)
            DoCheckFall();
        else if (vGrip?.a_eType == KQ_GripType.Mount)
            m_vUnitPOS = Owner.Position;
    }

    /// <summary>
    /// Lets the unit walk on the ground, or leaves its movement to its animation. Has no effect while the unit is
    /// falling.
    /// </summary>
    public override void EnableNavAgent(bool bEnable)
    {
        var isFalling = m_vRigidbody.OrNull() is { UsesGravity: true };
        if (isFalling || !m_vNavAgent.Exists())
            return;

        FreezePOS(!bEnable, !bEnable, !bEnable);
        m_vNavAgent.Enabled = bEnable;
    }

    /// <summary>Prevents the physics from moving the unit along the axes.</summary>
    public virtual void FreezePOS(bool bFreezeX, bool bFreezeY, bool bFreezeZ)
    {
        if (m_vRigidbody.OrNull() is not { } vBody)
            return;

        var eConstraints = vBody.Constraints & RigidBodyConstraints.Rotation;
        eConstraints |= bFreezeX ? RigidBodyConstraints.PositionX : 0;
        eConstraints |= bFreezeY ? RigidBodyConstraints.PositionY : 0;
        eConstraints |= bFreezeZ ? RigidBodyConstraints.PositionZ : 0;
        vBody.Constraints = eConstraints;
    }

    /// <summary>Prevents the physics from turning the unit around the axes.</summary>
    public virtual void FreezeROT(bool bFreezeX, bool bFreezeY, bool bFreezeZ)
    {
        if (m_vRigidbody.OrNull() is not { } vBody)
            return;

        var eConstraints = vBody.Constraints & RigidBodyConstraints.Position;
        eConstraints |= bFreezeX ? RigidBodyConstraints.RotationX : 0;
        eConstraints |= bFreezeY ? RigidBodyConstraints.RotationY : 0;
        eConstraints |= bFreezeZ ? RigidBodyConstraints.RotationZ : 0;
        vBody.Constraints = eConstraints;
    }

    /// <summary>
    /// Lets the unit stand upright again after a revival. If it has fallen, it returns to the ground.
    /// </summary>
    protected override void ResetFigure()
    {
        base.ResetFigure();
        Owner.Forward = Owner.Forward with { Y = 0 };

        // Only a unit that has fallen has gravity.
        if (m_vRigidbody.OrNull() is not { UsesGravity: true } vBody)
            return;

        vBody.UsesGravity = false;
        vBody.Velocity = Vector3.Zero;
        EnableNAV();

        // If the revival hasn't moved the unit to the ground, it returns to the edge from which it fell (m_vNavPOS).
        var isOverGround = HasGround(m_vUnitPOS);
        ResetPOS(isOverGround ? m_vUnitPOS : m_vNavPOS);
    }

    private static bool HasGround(Vector3 vPOS)
    {
        if (!Navigation.TryFindNearest(vPOS, within: 1, out var vGround))
            return false;

        var vBesideGround = (vGround - vPOS) with { Y = 0 };
        return vBesideGround.LengthSquared() <= m_fEpsilon;
    }

    private static Vector3 NormalizeOrZero(Vector3 vVector) =>
        vVector == Vector3.Zero ? vVector : Vector3.Normalize(vVector);

    /// <summary>
    /// Returns true if a fall area influences a push. An area for one side only does so if the push goes to that side.
    /// </summary>
    private static bool ActsOnPush(KQ_ColliderObjCtrl vArea, Vector3 vPush)
    {
        var isTowardsSide = Vector3.Dot(vArea.a_vSideForce, vPush) >= 0;
        return isTowardsSide || vArea.a_eSideForce != KQ_SideForceType.OneDIR;
    }

    /// <summary>
    /// Returns the velocity that a fall area adds to a push, towards the side to which the push goes.
    /// </summary>
    private static Vector3 GetSideForce(KQ_ColliderObjCtrl vArea, Vector3 vPush)
    {
        if (vArea.a_eSideForce is not (KQ_SideForceType.OneDIR or KQ_SideForceType.TwoDIR))
            return Vector3.Zero;

        var isTowardsSide = Vector3.Dot(vArea.a_vSideForce, vPush) >= 0;
        return isTowardsSide ? vArea.a_vSideForce : -vArea.a_vSideForce;
    }

    private bool IsDueToFall() => CanFall() && CheckFall();

    private void StartFalling(Vector3 vVelocity)
    {
        m_vRigidbody = Owner.GetOrAdd<RigidBody>();
        FreezePOS(bFreezeX: false, bFreezeY: false, bFreezeZ: false);
        m_vRigidbody.UsesGravity = true;
        m_vRigidbody.Velocity = vVelocity;
        m_vNavAgent.OrNull()?.Enabled = false;
        Owner.Position = m_vUnitPOS;
    }

    /// <summary>Tilts a dead unit step by step, until it lies flat on sloping ground.</summary>
    private void AlignWithSlope()
    {
        var vSlopeX = MeasureSlope(Vector3.UnitX * HalfBody);
        var vSlopeZ = MeasureSlope(Vector3.UnitZ * HalfBody);
        var vGroundNormal = NormalizeOrZero(Vector3.Cross(vSlopeZ, vSlopeX));
        var vNewUp = Vector3.Lerp(Owner.Up, vGroundNormal, 1 - MathF.Exp(-LieDownRate * Time.Delta));
        Owner.Rotation = Quaternion.Normalize(Rotations.Between(Owner.Up, vNewUp) * Owner.Rotation);
    }

    /// <summary>Returns the way over the ground from one side of the unit to the other.</summary>
    private Vector3 MeasureSlope(Vector3 vToSide)
    {
        Navigation.TryFindNearest(Owner.Position - vToSide, within: 1, out var vFrom);
        Navigation.TryFindNearest(Owner.Position + vToSide, within: 1, out var vTo);
        return vTo - vFrom;
    }

    /// <summary>
    /// Updates the last position on the ground (m_vNavPOS) to the unit's position, or as close to it as it can be
    /// reached.
    /// </summary>
    private void UpdateGroundPosition()
    {
        var vPOS = Owner.Position;

        // Puts a new unit on the ground.
        if (!m_bPlaced)
        {
            ResetPOS(vPOS);
            return;
        }

        if (vPOS == m_vNavPOS)
            return;

        var isBlocked = Navigation.IsBlocked(m_vNavPOS, vPOS, out var vReached);
        if (!isBlocked)
        {
            m_vNavPOS = vReached;
        }
        else if (Navigation.TryFindPath(m_vNavPOS, vPOS, ScratchPath) && ScratchPath.Corners.Length > 0)
        {
            // There is a way around the obstacle.
            m_vNavPOS = ScratchPath.Corners[^1];
        }
        else
        {
            // There is no way at all. So the position stays near the last one.
            Navigation.TryFindNearest(m_vNavPOS, 2 * m_vNavAgent!.Height, out var vNearLastPosition);
            m_vNavPOS = vNearLastPosition;
        }
    }

    /// <summary>
    /// Puts a unit that stands beside the ground and does nothing back on it, unless it is about to fall.
    /// </summary>
    private void ReturnIdleUnitToGround()
    {
        var isIdle = m_iActiveAnimState == m_iAnimIdle && m_iLazeAnimState == m_iAnimIdle;
        if (!isIdle || IsDueToFall())
            return;

        ResetPOS(m_vNavPOS);
        EnableNAV();
    }

    private readonly record struct Push(KQ_PushDIR Direction, float Speed, float Seconds);
}
