namespace Orvane.Game;

/// <summary>
/// A part of an effect that is given a target of its own. It follows the motion of its anim host, bent more and more
/// towards the target, and is on it when the hit time is over.
/// </summary>
public class KQ_MissileCtrl : KQ_Component
{
    private const float LeastSquare = 1e-7f;

    /// <summary>The object whose motion is the missile's own.</summary>
    public SceneObject? m_vAnimHost;

    /// <summary>Holds the anim host's last pose.</summary>
    public SceneObject? m_vFrameBUF;

    /// <summary>Below the frame buffer, where its local pose is the anim host's last step.</summary>
    public SceneObject? m_vConverter;

    /// <summary>Below the missile, where that step leads on from wherever the missile is.</summary>
    public SceneObject? m_vPursuer;

    /// <summary>Seconds of pursuit after which the target is dropped; 0 for never.</summary>
    public float m_fLostTime;

    /// <summary>Seconds in which it reaches the target.</summary>
    public float m_fHitTime;

    /// <summary>Seconds before it begins to pursue.</summary>
    public float m_fDelay;

    /// <summary>Aims at the chest instead of the feet.</summary>
    public bool m_bUseHitPoint = true;

    /// <summary>Turns only round the vertical.</summary>
    public bool m_bIgnorePitch;

    /// <summary>Keeps a target that dodges.</summary>
    public bool m_bIgnoreWarp;

    /// <summary>Is on the target from the first step.</summary>
    public bool m_bFireOnTargetPOS;

    /// <summary>Only turns to the target, once.</summary>
    public bool m_bLookAtOnFire;

    private KQ_AnimatableUnit? m_vTarget;
    private float m_fCurLostTime;
    private float m_fCurHitTime = 1;
    private float m_fCurDelay;
    private bool m_bLastPursue;
    private bool m_bFired;
    private Vector3 m_vFirePOS;
    private float m_fParticleScale = 1;

    [NotContent]
    public KQ_AnimatableUnit? a_vTarget
    {
        get => m_vTarget.OrNull();
        set => m_vTarget = value;
    }

    public virtual bool HasAnimHost() =>
        !m_bLookAtOnFire
        && m_vAnimHost.Exists()
        && m_vFrameBUF.Exists()
        && m_vConverter.Exists()
        && m_vPursuer.Exists();

    /// <summary>Whether it has pursued in this frame.</summary>
    public virtual bool UpdateMissile()
    {
        if (m_vTarget.Exists() && (m_vTarget.IsDead() || (m_vTarget.a_bIsWarped && !m_bIgnoreWarp)))
            m_vTarget = null;

        if (!m_vTarget.Exists())
            return false;

        var bWaits = m_fCurDelay > Time.Delta;
        m_fCurDelay = bWaits ? m_fCurDelay - Time.Delta : 0;
        if (bWaits || (m_fCurHitTime <= 0 && !m_bLastPursue))
            return false;

        CalcMissile();
        m_bLastPursue = !m_bLastPursue && m_fCurHitTime <= 0;
        m_fCurHitTime = MathF.Max(m_fCurHitTime, 0);
        return true;
    }

    public virtual void CalcMissile()
    {
        if (!m_vTarget.Exists())
            return;

        if (HasAnimHost())
            Follow(m_vAnimHost!);

        var vAim = m_bUseHitPoint ? m_vTarget.GetHitPoint() : m_vTarget.Owner.Position;
        var vWay = vAim - Owner.Position;
        var vSight = m_bIgnorePitch ? vWay with { Y = 0 } : vWay;
        var vFacing = vSight.LengthSquared() > LeastSquare ? Rotations.LookAlong(vSight) : Owner.Rotation;
        if (!m_bFired)
        {
            (m_vFirePOS, m_bFired) = (Owner.Position, true);
            if (m_bLookAtOnFire)
            {
                (Owner.Rotation, m_fCurHitTime, m_vTarget) = (vFacing, 0, null);
                return;
            }
        }

        if (vWay == Vector3.Zero)
            m_fCurHitTime = 0;
        else
            Pursue(vAim, vFacing);

        if (m_fCurLostTime > 0 && (m_fCurLostTime = MathF.Max(0, m_fCurLostTime - Time.Delta)) == 0)
            m_vTarget = null;
    }

    // Not at creation only: an effect that is used again must fly again.
    protected override void OnShown()
    {
        base.OnShown();
        (m_vTarget, m_bLastPursue, m_bFired) = (null, false, false);
        (m_fCurLostTime, m_fCurDelay, m_fCurHitTime) = m_bLookAtOnFire
            ? (0, 0, 1)
            : (m_fLostTime, m_fDelay, m_fHitTime);
        if (HasAnimHost())
            Follow(m_vAnimHost!);
    }

    protected override void OnLateFrame()
    {
        base.OnLateFrame();
        if (UpdateMissile() || !HasAnimHost())
            return;

        (m_vConverter!.Position, m_vConverter.Rotation) = (m_vAnimHost!.Position, m_vAnimHost.Rotation);
        (m_vPursuer!.LocalPosition, m_vPursuer.LocalRotation) = (
            m_vConverter.LocalPosition,
            m_vConverter.LocalRotation
        );
        Follow(m_vPursuer);
    }

    private void Pursue(Vector3 vAim, Quaternion vFacing)
    {
        var fOwnShare = m_bFireOnTargetPOS || m_bLastPursue ? 0 : Math.Clamp(m_fCurHitTime / m_fHitTime, 0, 1);
        Owner.Rotation = Quaternion.Slerp(vFacing, Owner.Rotation, fOwnShare);
        Owner.Position = Vector3.Lerp(Vector3.Lerp(vAim, m_vFirePOS, fOwnShare), Owner.Position, fOwnShare);
        if (!m_bLastPursue)
            m_fCurHitTime -= Time.Delta;
    }

    private void Follow(SceneObject vLeader)
    {
        var vHost = m_vAnimHost!;
        var fScale = KQ_Util.GetMAX(vHost.LocalScale);
        if (fScale != m_fParticleScale && fScale > 0)
        {
            ResetParticleSCALEs(fScale / m_fParticleScale);
            m_fParticleScale = fScale;
        }

        (Owner.Position, Owner.Rotation, Owner.LocalScale) = (vLeader.Position, vLeader.Rotation, vHost.LocalScale);
        (m_vFrameBUF!.Position, m_vFrameBUF.Rotation, m_vFrameBUF.LocalScale) = (
            vHost.Position,
            vHost.Rotation,
            vHost.LocalScale
        );
    }
}
