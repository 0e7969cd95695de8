namespace Orvane.Game;

/// <summary>Unit that walks on the ground, controlled by the stick or by its AI. It can also dodge.</summary>
public partial class KQ_MoveableUnit : KQ_AnimatableUnit
{
    // Units on their way give way to all units with a lower number.
    public const int m_iNavPriorityMAX = 99;
    public const int m_iNavPriorityMIN = 0;

    /// <summary>Seconds between two random dodges of a mercenary.</summary>
    public const float m_fRandomDodgeDELAY = 3.5f;

    /// <summary>Squared distance in metres up to which two positions count as the same.</summary>
    public const float m_fEpsilon = 0.001f;

    /// <summary>Metres to the goal of a unit that steps back from a target. It usually stops long before.</summary>
    public const float m_fRetreat = 10;

    // Values of the animator's parameter for movement.
    protected const int Standing = 0;
    protected const int Walking = 1;
    protected const int Dashing = 2;

    /// <summary>
    /// Speed in metres per second on the way to a skill's target. It is at least the normal speed of the unit.
    /// </summary>
    public float m_fDashSpeed;

    /// <summary>If true, a unit that stands beside the ground and does nothing is put back on it.</summary>
    public bool m_bUseNavMesh = true;

    /// <summary>Metres of free ground that a unit needs behind it to step back from a target.</summary>
    private const float LeastRetreat = 0.5f;

    private static readonly int m_iParamMoveState = NameHash.Of("m_iMoveState");

    private NavAgent? m_vNavAgent;
    private int m_iNavPriority;
    private float m_fMoveSpeed;
    private float m_fRandomDodgeTIME = m_fRandomDodgeDELAY;

    public bool a_bUseNavMesh
    {
        get => m_bUseNavMesh;
        set => m_bUseNavMesh = value;
    }

    private bool IsOnGround => m_vNavAgent.OrNull() is { IsOnGround: true };

    private bool HasPath => m_vNavAgent.OrNull() is { HasPath: true };

    /// <summary>Sets up a new unit. It walks on the ground if the scene has walkable ground.</summary>
    public override void ResetDB(
        KQ_UnitBaseDB? vDB,
        KQ_SpawnData? vSpawn,
        Vector3 vBasePOS,
        Vector3 vPOS,
        Vector3 vROT,
        int iSpawnAnimID,
        int iSpawnBlend
    )
    {
        m_vNavAgent.OrNull()?.Enabled = KQ_UIBaseEx.a_vCurrent3D.OrNull()?.a_bHasNavMesh == true;
        base.ResetDB(vDB, vSpawn, vBasePOS, vPOS, vROT, iSpawnAnimID, iSpawnBlend);
    }

    public override float GetRadius() => m_vNavAgent.OrNull()?.Radius ?? base.GetRadius();

    public override float GetHeight() => m_vNavAgent.OrNull()?.Height ?? base.GetHeight();

    public override KQ_SpawnType GetSpawnType() => KQ_SpawnType.Moveable;

    public override bool ApplyRevise() => HasPath;

    public override bool CanControl() => IsOnGround && base.CanControl();

    public override bool CanLookAt() => m_fPushTime <= 0 && !HasPath && base.CanLookAt();

    public override bool CanDash(Vector3 vPOS) => !Navigation.IsBlocked(Owner.Position, vPOS, out _);

    public override bool ForceGrabHIT() => m_iCurAnimState == m_iAnimDodge;

    public override void LookAt(KQ_UnitBase? vTarget)
    {
        ResetPath();
        base.LookAt(vTarget);
    }

    /// <summary>Sets the speed of the unit, and plays the animation for it.</summary>
    /// <param name="iMoveState">Standing, Walking or Dashing.</param>
    public virtual void SetMoveState(int iMoveState)
    {
        if (iMoveState != Standing)
            m_vNavAgent.OrNull()?.Speed = iMoveState == Dashing ? m_fDashSpeed : m_fMoveSpeed;

        m_vAnimator.OrNull()?.SetInt(m_iParamMoveState, iMoveState);
    }

    /// <summary>Makes the unit go to a point. Does nothing if it is on its way there already.</summary>
    public virtual void ResetDestination(Vector3 vTarget)
    {
        if (!m_vNavAgent.Exists())
            return;

        var vChange = (m_vNavAgent.Destination - vTarget) with { Y = 0 };
        if (vChange.LengthSquared() > m_fEpsilon)
            m_vNavAgent.SetDestination(vTarget);
    }

    /// <summary>Stops the unit.</summary>
    public virtual void ResetPath()
    {
        SetMoveState(Standing);
        m_vNavAgent.OrNull()?.ClearPath();
    }

    /// <summary>Makes the unit run if it is going to attack, and walk otherwise.</summary>
    public virtual void Dash() => SetMoveState(m_vAISkill?.IsMoveSKILL() == true ? Walking : Dashing);

    /// <summary>Moves the unit with the stick.</summary>
    public override void UpdateNetstick(KQ_JoyCMD eJoyCMD, int iMoveDIR)
    {
        // This comes first, because a unit on its way to a target cannot turn. A dodge would go in the wrong direction.
        ResetPath();
        base.UpdateNetstick(eJoyCMD, iMoveDIR);
        if (m_fPushTime > 0 || m_iNetstickDIR == KQ_JoystickCtrl.m_iDirectionNone)
            return;

        SetMoveState(Walking);
        if (m_iCurAnimState is m_iAnimIdle or m_iAnimMove or m_iAnimDash)
            m_vNavAgent!.Velocity = Owner.Forward * m_fMoveSpeed;
    }

    /// <summary>
    /// Updates the AI, and moves the unit if its target is too far away or too close for the chosen skill. Returns the
    /// target, or null during a push.
    /// </summary>
    public override KQ_AnimatableUnit? UpdateAI()
    {
        var vTarget = base.UpdateAI();

        // During a push, the AI goes on, but the unit cannot walk.
        if (m_fPushTime > 0)
            return null;

        var isWaitingForSkill = m_vAISkill != null && m_vActiveSkill == null && vTarget.Exists();

        // m_eAISkill says why the unit cannot use its chosen skill yet.
        var isOutOfRange = m_eAISkill is KQ_SkillStatus.TooClose or KQ_SkillStatus.TooFar;
        var isFree = m_iActiveAnimState is m_iAnimIdle or m_iAnimMove or m_iAnimDash;
        var bMustMove = isWaitingForSkill && isOutOfRange && isFree && a_eSpawnType == KQ_SpawnType.Moveable;
        if (bMustMove)
            GetIntoRange(vTarget!);
        else
            ResetPath();

        return vTarget;
    }

    /// <summary>Moves the unit to a target that is too far away, or away from one that is too close.</summary>
    private void GetIntoRange(KQ_AnimatableUnit vTarget)
    {
        // This plays the animation of walking or running. The unit starts when it is no longer idle.
        Dash();
        if (m_iActiveAnimState == m_iAnimIdle)
            return;

        var vTargetPOS = vTarget.GetPosAsTARGET(this, m_vAISkill);
        var isTooFar = m_eAISkill == KQ_SkillStatus.TooFar;
        ResetDestination(isTooFar ? vTargetPOS : Owner.Position + m_fRetreat * DirectionAwayFrom(vTargetPOS));
    }

    /// <summary>
    /// Called when another animation begins. Ends a grab, and decides whether other units must give way to this one.
    /// </summary>
    public override void OnChangeActiveAnimState(int iActiveAnimState)
    {
        if (m_iActiveAnimState == m_iAnimGrab)
            ReleaseAllGrab();

        // Units that are appearing or running to a target don't give way to others.
        if (m_iActiveAnimState != m_iAnimNone)
            m_vNavAgent.OrNull()?.Priority = iActiveAnimState == m_iAnimDash ? m_iNavPriorityMIN : m_iNavPriority;

        base.OnChangeActiveAnimState(iActiveAnimState);
    }

    /// <summary>Returns the most important button that is pressed. A dodge comes before all skills.</summary>
    public override KQ_JoyCMD GetJoyCMD() =>
        m_vNetstick.GetTouched(KQ_JoyCMD.Dodge) ? KQ_JoyCMD.Dodge : base.GetJoyCMD();

    /// <summary>Makes the unit dodge, unless it must still wait after its last dodge.</summary>
    public override void DoDODGE()
    {
        // In a room, bots need not wait between two dodges. For a unit of another client, that client has checked the
        // time already.
        var hasDelay = !KQ_UIBase.a_bCanUseNET || !(IsControlledElsewhere || m_bBot);
        if (hasDelay && m_fDodgeTime > 0)
            return;

        if (!ResetAnimation(m_iAnimDodge, m_iBlendNone))
            return;

        if (hasDelay)
        {
            m_fDodgeTime = KQ_Constant.a_fDodgeDelay;
            ResetRecoverTime();
        }

        // Missiles lose this unit as their target.
        ResetWarped();
    }

    /// <summary>
    /// Makes a mercenary dodge now and then while it is far behind the hero that it follows. Players do the same to
    /// catch up. Returns true if it dodges.
    /// </summary>
    public override bool UpdateRandomDodge()
    {
        if (!IsMercenaryCatchingUp())
            return false;

        m_fRandomDodgeTIME -= KQ_TimeMGR.a_inst.a_fDelta;
        if (m_fRandomDodgeTIME > 0)
            return false;

        m_fRandomDodgeTIME = m_fRandomDodgeDELAY;
        var isDodgePressed = m_vNetstick.RandomTouch(KQ_JoyCMD.Dodge);
        if (isDodgePressed)
            SendDodge();

        return isDodgePressed;
    }

    /// <summary>Sends the dodge to the other clients, as the skill in a state message.</summary>
    private void SendDodge()
    {
        m_iNextSKILL = KQ_SkillBase.GetDodgeSkillID();
        SendState();
        m_iNextSKILL = 0;
    }

    /// <summary>
    /// Animation event: begins to pull the target of a grab. The unit that is pulled must give way to all others, so
    /// that it can be moved.
    /// </summary>
    public override KQ_Grip? OnGrabPull(int iGrab)
    {
        var vGrip = base.OnGrabPull(iGrab);
        if (vGrip != null)
            m_vNavAgent.OrNull()?.Priority = vGrip.a_eType == KQ_GripType.Throw ? m_iNavPriorityMIN : m_iNavPriorityMAX;

        return vGrip;
    }

    public override void ReleaseAllGrab()
    {
        m_vNavAgent.OrNull()?.Priority = m_iNavPriority;
        base.ReleaseAllGrab();
    }

    protected override bool CanRetreatFrom(KQ_AnimatableUnit vTarget)
    {
        var vAway = DirectionAwayFrom(vTarget.GetPosAsTARGET(this, m_vAISkill));
        return !Navigation.IsBlocked(Owner.Position, Owner.Position + LeastRetreat * vAway, out _);
    }

    /// <summary>Reads the speed and the priority from the template.</summary>
    protected override void OnCreate()
    {
        base.OnCreate();
        m_vRigidbody = Owner.Get<RigidBody>();
        m_vRigidbody.OrNull()?.UsesGravity = false;
        m_vNavAgent = Owner.Get<NavAgent>();
        if (!m_vNavAgent.Exists())
            return;

        m_iNavPriority = m_vNavAgent.Priority;
        m_fMoveSpeed = m_vNavAgent.Speed;
        m_fDashSpeed = MathF.Max(m_fDashSpeed, m_fMoveSpeed);

        // While the unit appears, it doesn't give way to others.
        m_vNavAgent.Priority = m_iNavPriorityMIN;
    }

    /// <summary>Returns true if the unit is a mercenary on automatic play that is far behind its hero.</summary>
    private bool IsMercenaryCatchingUp()
    {
        var isMercenary = a_vMercenaryHost.Exists() && a_isAutoPlay && m_vNetstick.a_vJoystickCtrl.Exists();
        if (!isMercenary || a_vMercenaryHost != a_vAutoNavBASE)
            return false;

        var isReturning = m_vActiveSkill == null && m_vAISkill?.IsReturnSKILL() == true;
        if (!isReturning || m_bRunTO || m_vNetstick.a_bEnableCMD || m_fDodgeTime > 0)
            return false;

        return DistanceTo(a_vAutoNavTARGET!) >= GetSeekRange();
    }

    /// <summary>Returns the horizontal direction away from a point, or the unit's own if it is exactly there.</summary>
    private Vector3 DirectionAwayFrom(Vector3 vPOS)
    {
        var vAway = (Owner.Position - vPOS) with { Y = 0 };
        return vAway != Vector3.Zero ? Vector3.Normalize(vAway) : Owner.Forward;
    }
}
