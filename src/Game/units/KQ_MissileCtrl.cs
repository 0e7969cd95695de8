namespace Orvane.Game;

/// <summary>
/// Missile that flies to a target. It is part of an effect. At first it moves like an animated object in the effect.
/// Then its way bends more and more towards the target, which it reaches when the hit time is over.
/// </summary>
/// <remarks>
/// To continue the animation from any position, the missile needs three helper objects. The frame buffer is where the
/// animated object was in the last frame. The converter below it thus gets the last step of the animation as its local
/// position. The pursuer below the missile takes the same step from where the missile is.
/// </remarks>
public class KQ_MissileCtrl : KQ_Component
{
    /// <summary>Squared distance below which the missile doesn't turn to the target.</summary>
    private const float LeastTurnSquared = 1e-7f;

    /// <summary>Animated object whose movement the missile copies.</summary>
    public SceneObject? m_vAnimHost;

    /// <summary>Helper object with the last position and rotation of the animated object.</summary>
    public SceneObject? m_vFrameBUF;

    /// <summary>Helper object below the frame buffer.</summary>
    public SceneObject? m_vConverter;

    /// <summary>Helper object below the missile.</summary>
    public SceneObject? m_vPursuer;

    /// <summary>Seconds after which the missile loses its target. 0 for never.</summary>
    public float m_fLostTime;

    /// <summary>Seconds in which the missile reaches its target.</summary>
    public float m_fHitTime;

    /// <summary>Seconds before the missile begins to follow its target.</summary>
    public float m_fDelay;

    /// <summary>If true, the missile aims at the body of the target and not at its feet.</summary>
    public bool m_bUseHitPoint = true;

    /// <summary>If true, the missile doesn't tilt up or down.</summary>
    public bool m_bIgnorePitch;

    /// <summary>If true, the missile keeps its target when that dodges.</summary>
    public bool m_bIgnoreWarp;

    /// <summary>If true, the missile appears at the target.</summary>
    public bool m_bFireOnTargetPOS;

    /// <summary>If true, the missile only turns to the target once, and then flies straight on.</summary>
    public bool m_bLookAtOnFire;

    private KQ_AnimatableUnit? m_vTarget;
    private float m_fCurLostTime;

    /// <summary>Seconds until the missile reaches its target.</summary>
    private float m_fCurHitTime = 1;
    private float m_fCurDelay;

    /// <summary>True in the last frame of the flight, which puts the missile exactly on the target.</summary>
    private bool m_bLastPursue;

    private bool m_bFired;

    /// <summary>Position at which the missile began to follow its target.</summary>
    private Vector3 m_vFirePOS;

    private float m_fParticleScale = 1;

    [NotContent]
    public KQ_AnimatableUnit? a_vTarget
    {
        get => m_vTarget.OrNull();
        set => m_vTarget = value;
    }

    /// <summary>Returns true if the missile copies the movement of an animated object.</summary>
    public virtual bool HasAnimHost()
    {
        var hasHelpers = m_vFrameBUF.Exists() && m_vConverter.Exists() && m_vPursuer.Exists();
        return !m_bLookAtOnFire && m_vAnimHost.Exists() && hasHelpers;
    }

    /// <summary>
    /// Moves the missile towards its target. Returns false if it has no target, has reached it, or doesn't follow it
    /// yet.
    /// </summary>
    public virtual bool UpdateMissile()
    {
        ForgetLostTarget();
        if (!m_vTarget.Exists())
            return false;

        var isWaiting = m_fCurDelay > Time.Delta;
        m_fCurDelay = MathF.Max(0, m_fCurDelay - Time.Delta);
        if (isWaiting || HasArrived)
            return false;

        FollowTarget();
        return true;
    }

    /// <summary>
    /// Takes a step towards the target. When the time until the hit is over, there is one more step, which puts the
    /// missile exactly on the target.
    /// </summary>
    private void FollowTarget()
    {
        var bWasFinalStep = m_bLastPursue;
        CalcMissile();
        var isTimeOver = m_fCurHitTime <= 0;
        m_bLastPursue = isTimeOver && !bWasFinalStep;
        m_fCurHitTime = MathF.Max(m_fCurHitTime, 0);
    }

    private bool HasArrived => m_fCurHitTime <= 0 && !m_bLastPursue;

    /// <summary>Forgets a target that is dead, or has dodged. Some missiles can't be shaken off by a dodge.</summary>
    private void ForgetLostTarget()
    {
        if (m_vTarget.OrNull() is not { } vTarget)
            return;

        var isShakenOff = vTarget.a_bIsWarped && !m_bIgnoreWarp;
        if (isShakenOff || vTarget.IsDead())
            m_vTarget = null;
    }

    /// <summary>
    /// Takes the next step towards the target. The missile first moves as its effect is animated. Then its way bends
    /// towards the target.
    /// </summary>
    public virtual void CalcMissile()
    {
        if (!m_vTarget.Exists())
            return;

        // The step towards the target begins where the animation of the effect has moved the missile.
        if (HasAnimHost())
            CopyPose(m_vAnimHost!);

        var vAim = m_bUseHitPoint ? m_vTarget.GetHitPoint() : m_vTarget.Owner.Position;
        if (!m_bFired)
        {
            m_bFired = true;
            m_vFirePOS = Owner.Position;

            // Some missiles turn to the target only once, and then fly straight on without it.
            if (m_bLookAtOnFire)
            {
                AimOnce(vAim);
                return;
            }
        }

        var isAtTarget = vAim == Owner.Position;
        if (!isAtTarget)
            MoveTowards(vAim, RotationTo(vAim));

        m_fCurHitTime = isAtTarget ? 0 : m_fCurHitTime - Time.Delta;
        LoseTargetWhenTimeIsUp();
    }

    /// <summary>Turns the missile to the target. After that, it flies straight on without a target.</summary>
    private void AimOnce(Vector3 vAim)
    {
        Owner.Rotation = RotationTo(vAim);
        m_fCurHitTime = 0;
        m_vTarget = null;
    }

    private Quaternion RotationTo(Vector3 vAim)
    {
        var vWay = vAim - Owner.Position;
        var vDirection = m_bIgnorePitch ? vWay with { Y = 0 } : vWay;
        return vDirection.LengthSquared() > LeastTurnSquared ? Rotations.LookAlong(vDirection) : Owner.Rotation;
    }

    /// <summary>
    /// Prepares the missile for its flight. Effects are used again, so this happens each time it is shown.
    /// </summary>
    protected override void OnShown()
    {
        base.OnShown();
        m_vTarget = null;
        m_bLastPursue = false;
        m_bFired = false;
        m_fCurLostTime = m_bLookAtOnFire ? 0 : m_fLostTime;
        m_fCurDelay = m_bLookAtOnFire ? 0 : m_fDelay;
        m_fCurHitTime = m_bLookAtOnFire ? 1 : m_fHitTime;
        if (HasAnimHost())
            CopyPose(m_vAnimHost!);
    }

    /// <summary>Moves the missile towards its target. Without a target, it continues its animation.</summary>
    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        var isPursuing = UpdateMissile();
        if (!isPursuing && HasAnimHost())
            RepeatStepOfAnimation();
    }

    /// <summary>
    /// Moves the missile as the animated object has moved since the last frame, but from the missile's own place. The
    /// local position of the converter below its parent is this step. The pursuer takes the same step from its parent,
    /// the missile.
    /// <code>
    /// m_vFrameBUF (animated object in the last frame)      missile (now)
    ///   m_vConverter (animated object now)                   m_vPursuer (next place of the missile)
    /// </code>
    /// </summary>
    private void RepeatStepOfAnimation()
    {
        m_vConverter!.Position = m_vAnimHost!.Position;
        m_vConverter.Rotation = m_vAnimHost.Rotation;
        m_vPursuer!.LocalPosition = m_vConverter.LocalPosition;
        m_vPursuer.LocalRotation = m_vConverter.LocalRotation;
        CopyPose(m_vPursuer);
    }

    /// <summary>
    /// Moves the missile between its own way and the straight line to the target. The first counts less and less.
    /// </summary>
    private void MoveTowards(Vector3 vAim, Quaternion vRotation)
    {
        var fShareOfOwnWay = Math.Clamp(m_fCurHitTime / m_fHitTime, 0, 1);
        if (m_bFireOnTargetPOS || m_bLastPursue)
            fShareOfOwnWay = 0;

        var vOnStraightLine = Vector3.Lerp(vAim, m_vFirePOS, fShareOfOwnWay);
        Owner.Rotation = Quaternion.Slerp(vRotation, Owner.Rotation, fShareOfOwnWay);
        Owner.Position = Vector3.Lerp(vOnStraightLine, Owner.Position, fShareOfOwnWay);
    }

    private void LoseTargetWhenTimeIsUp()
    {
        if (m_fCurLostTime <= 0)
            return;

        m_fCurLostTime = MathF.Max(0, m_fCurLostTime - Time.Delta);
        if (m_fCurLostTime == 0)
            m_vTarget = null;
    }

    /// <summary>
    /// Puts the missile where another object is. Its size is always that of the animated object.
    /// </summary>
    private void CopyPose(SceneObject vLeader)
    {
        ResizeParticles();

        // The other object can be below the missile, so read its pose before the missile moves it.
        var vPosition = vLeader.Position;
        var vRotation = vLeader.Rotation;
        Owner.Position = vPosition;
        Owner.Rotation = vRotation;
        Owner.LocalScale = m_vAnimHost!.LocalScale;
        StorePoseOfAnimation();
    }

    private void ResizeParticles()
    {
        var fScale = KQ_Util.GetMAX(m_vAnimHost!.LocalScale);
        if (fScale == m_fParticleScale || fScale <= 0)
            return;

        ResetParticleSCALEs(fScale / m_fParticleScale);
        m_fParticleScale = fScale;
    }

    /// <summary>Keeps the pose of the animated object for the next frame.</summary>
    private void StorePoseOfAnimation()
    {
        m_vFrameBUF!.Position = m_vAnimHost!.Position;
        m_vFrameBUF.Rotation = m_vAnimHost.Rotation;
        m_vFrameBUF.LocalScale = m_vAnimHost.LocalScale;
    }
}
