namespace Orvane.Game;

/// <summary>A unit that walks over the ground, under the stick or after its target, and dodges.</summary>
public partial class KQ_MoveableUnit : KQ_AnimatableUnit
{
    /// <summary>An agent gives way to all others, or to none.</summary>
    public const int m_iNavPriorityMAX = 99,
        m_iNavPriorityMIN = 0;

    public const float m_fRandomDodgeDELAY = 3.5f;
    public const float m_fEpsilon = 0.001f;

    /// <summary>How far away it sets its goal when a target is too close.</summary>
    public const float m_fRetreat = 10;

    protected const int Standing = 0,
        Walking = 1,
        Dashing = 2;

    /// <summary>Metres a second on the way to a skill's target; never less than the agent's own speed.</summary>
    public float m_fDashSpeed;

    /// <summary>Left idle off the ground, it is put back on it.</summary>
    public bool m_bUseNavMesh = true;

    /// <summary>With less ground than that behind it, it stays.</summary>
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

    public virtual void SetMoveState(int iMoveState)
    {
        if (iMoveState != Standing)
            m_vNavAgent.OrNull()?.Speed = iMoveState == Dashing ? m_fDashSpeed : m_fMoveSpeed;

        m_vAnimator.OrNull()?.SetInt(m_iParamMoveState, iMoveState);
    }

    public virtual void ResetDestination(Vector3 vTarget)
    {
        if (m_vNavAgent.Exists() && ((m_vNavAgent.Destination - vTarget) with { Y = 0 }).LengthSquared() > m_fEpsilon)
            m_vNavAgent.SetDestination(vTarget);
    }

    public virtual void ResetPath()
    {
        SetMoveState(Standing);
        m_vNavAgent.OrNull()?.ClearPath();
    }

    /// <summary>It walks where it merely wants to be, and runs at whom it wants to strike.</summary>
    public virtual void Dash() => SetMoveState(m_vAISkill?.IsMoveSKILL() == true ? Walking : Dashing);

    public override void UpdateNetstick(KQ_JoyCMD eJoyCMD, int iMoveDIR)
    {
        // First, since a unit on a path does not turn: a dodge out of a run would go the way of the run.
        ResetPath();
        base.UpdateNetstick(eJoyCMD, iMoveDIR);
        if (m_fPushTime > 0 || m_iNetstickDIR == KQ_JoystickCtrl.m_iDirectionNone)
            return;

        SetMoveState(Walking);
        if (m_iCurAnimState is m_iAnimIdle or m_iAnimMove or m_iAnimDash)
            m_vNavAgent!.Velocity = Owner.Forward * m_fMoveSpeed;
    }

    public override KQ_AnimatableUnit? UpdateAI()
    {
        var vTarget = base.UpdateAI();
        if (m_fPushTime > 0)
            return null;

        if (
            m_vActiveSkill != null
            || m_vAISkill == null
            || !vTarget.Exists()
            || a_eSpawnType != KQ_SpawnType.Moveable
            || m_iActiveAnimState is not (m_iAnimIdle or m_iAnimMove or m_iAnimDash)
            || m_eAISkill is not (KQ_SkillStatus.TooClose or KQ_SkillStatus.TooFar)
        )
        {
            ResetPath();
            return vTarget;
        }

        Dash();
        var vAim = vTarget.GetPosAsTARGET(this, m_vAISkill);
        if (m_iActiveAnimState != m_iAnimIdle)
            ResetDestination(m_eAISkill == KQ_SkillStatus.TooFar ? vAim : Owner.Position + m_fRetreat * AwayFrom(vAim));

        return vTarget;
    }

    public override void OnChangeActiveAnimState(int iActiveAnimState)
    {
        if (m_iActiveAnimState == m_iAnimGrab)
            ReleaseAllGrab();

        // Who enters or dashes makes the others give way.
        if (m_iActiveAnimState != m_iAnimNone)
            m_vNavAgent.OrNull()?.Priority = iActiveAnimState == m_iAnimDash ? m_iNavPriorityMIN : m_iNavPriority;

        base.OnChangeActiveAnimState(iActiveAnimState);
    }

    public override KQ_JoyCMD GetJoyCMD() =>
        m_vNetstick.GetTouched(KQ_JoyCMD.Dodge) ? KQ_JoyCMD.Dodge : base.GetJoyCMD();

    public override void DoDODGE()
    {
        var bOwn = !KQ_UIBase.a_bCanUseNET || !(CanREV() || m_bBot);
        if ((bOwn && m_fDodgeTime > 0) || !ResetAnimation(m_iAnimDodge, m_iBlendNone))
            return;

        if (bOwn)
        {
            m_fDodgeTime = KQ_Constant.a_fDodgeDelay;
            ResetRecoverTime();
        }

        ResetWarped();
    }

    /// <summary>A mercenary that has fallen far behind rolls now and then, as a player would to catch up.</summary>
    public override bool UpdateRandomDodge()
    {
        if (
            m_vActiveSkill != null
            || m_vAISkill?.IsReturnSKILL() != true
            || !a_vMercenaryHost.Exists()
            || !a_isAutoPlay
            || m_bRunTO
            || a_vMercenaryHost != a_vAutoNavBASE
            || m_vNetstick.a_bEnableCMD
            || !m_vNetstick.a_vJoystickCtrl.Exists()
            || m_fDodgeTime > 0
            || DistanceTo(a_vAutoNavTARGET!) < GetSeekRange()
            || (m_fRandomDodgeTIME -= KQ_TimeMGR.a_inst.a_fDelta) > 0
        )
        {
            return false;
        }

        m_fRandomDodgeTIME = m_fRandomDodgeDELAY;
        if (!m_vNetstick.RandomTouch(KQ_JoyCMD.Dodge))
            return false;

        m_iNextSKILL = KQ_SkillBase.GetDodgeSkillID();
        SendCC_UNIT(false, true);
        m_iNextSKILL = 0;
        return true;
    }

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

    protected override bool CanRetreatFrom(KQ_AnimatableUnit vTarget) =>
        !Navigation.IsBlocked(
            Owner.Position,
            Owner.Position + LeastRetreat * AwayFrom(vTarget.GetPosAsTARGET(this, m_vAISkill)),
            out _
        );

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vRigidbody = Owner.Get<RigidBody>();
        m_vRigidbody.OrNull()?.UsesGravity = false;
        m_vNavAgent = Owner.Get<NavAgent>();
        if (m_vNavAgent.Exists())
        {
            (m_iNavPriority, m_fMoveSpeed) = (m_vNavAgent.Priority, m_vNavAgent.Speed);
            m_fDashSpeed = MathF.Max(m_fDashSpeed, m_fMoveSpeed);
            m_vNavAgent.Priority = m_iNavPriorityMIN;
        }
    }

    private Vector3 AwayFrom(Vector3 vPOS) =>
        (Owner.Position - vPOS) with { Y = 0 } is var vAway && vAway != Vector3.Zero
            ? Vector3.Normalize(vAway)
            : Owner.Forward;
}
