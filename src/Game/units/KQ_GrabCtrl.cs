namespace Orvane.Game;

/// <summary>
/// Hand or other part of a unit that grabs another unit. The unit calls the two late updates after its animation has
/// moved the hand.
/// </summary>
public class KQ_GrabCtrl : KQ_SimpleComp
{
    /// <summary>Unit to which the hand belongs.</summary>
    public KQ_AnimatableUnit? m_vHost;

    /// <summary>First bone of an arm that stretches to reach the target. Null if it doesn't stretch.</summary>
    public SceneObject? m_vRoot;

    private KQ_AnimatableUnit? m_vTarget;

    /// <summary>Docking point of the target that the hand holds.</summary>
    private SceneObject? m_vDocking;

    private KQ_Grip? m_vGrip;

    /// <summary>Seconds until the target has been pulled to the hand.</summary>
    private float m_fTension;

    /// <summary>Seconds until the hand has reached the docking point.</summary>
    private float m_fTime;

    private bool m_bPull;

    /// <summary>Position of the hand as in the animation.</summary>
    private Vector3 m_vRestPOS;

    [NotContent]
    public KQ_AnimatableUnit? a_vTarget
    {
        get => m_vTarget.OrNull();
        set => m_vTarget = value;
    }

    /// <summary>How the hand holds the target. Null if it doesn't.</summary>
    public KQ_Grip? a_vGrip => m_vGrip;

    private bool IsHolding
    {
        get
        {
            var hasTarget = m_vGrip != null && m_vDocking.Exists() && m_vTarget.Exists();
            return hasTarget && m_vHost.Exists() && !m_vHost.IsDead();
        }
    }

    /// <summary>
    /// Begins to reach for the target. Returns false without a target, or if one of the units is dead.
    /// </summary>
    /// <param name="vGrip">Says which part of the target the hand takes, and how long it needs to reach that.</param>
    public virtual bool Grab(KQ_Grip? vGrip)
    {
        if (vGrip == null || !m_vHost.Exists() || !m_vTarget.Exists())
            return false;

        if (m_vHost.IsDead() || m_vTarget.IsDead())
            return false;

        m_vDocking = m_vTarget.GetDockingPoint(vGrip.a_iDocking);
        m_fTime = vGrip.a_fDockingTime;
        m_vGrip = vGrip;
        return true;
    }

    public virtual void Pull()
    {
        m_fTension = m_vGrip?.a_fTension ?? 0;
        m_bPull = true;
    }

    public virtual void ReleasePull()
    {
        m_fTension = 0;
        m_bPull = false;
    }

    /// <summary>Lets go of the target.</summary>
    /// <param name="bFinish">If true, the target is told, so that it can walk again.</param>
    public virtual void ReleaseGrab(bool bFinish)
    {
        if (bFinish)
            m_vTarget.OrNull()?.OnFinishGrip(m_vGrip);

        if (m_vGrip != null)
            Owner.LocalPosition = m_vRestPOS;

        m_vDocking = null;
        m_vTarget = null;
        m_vGrip = null;
        m_bPull = false;
        m_fTime = 0;
    }

    /// <summary>Moves the hand to the docking point of the target, and stretches the arm if necessary.</summary>
    public virtual void LateUpdateGrab()
    {
        if (!IsHolding)
            return;

        var vNewPosition = MoveInTime(Owner.Position, m_vDocking!.Position, ref m_fTime);
        var vParent = Owner.Parent.OrNull();
        if (m_vRoot.Exists() && vParent != null && vParent != m_vRoot && vParent.IsInside(m_vRoot))
            StretchArm(m_vRoot, Owner.Position - m_vRoot.Position, vNewPosition - m_vRoot.Position);

        Owner.Position = vNewPosition;
    }

    /// <summary>
    /// Pulls the two units together: the target to the hand before a throw, or this unit to a target on which it climbs
    /// (mounts). Runs in every frame.
    /// </summary>
    public virtual void LateUpdatePull()
    {
        if (!m_bPull || !IsHolding)
            return;

        // In the last frame, the hand was moved to the target. It is put back, so that the distance can be measured.
        Owner.LocalPosition = m_vRestPOS;

        var vStepToHand = TakeStepOfPull();
        if (m_vGrip!.a_eType == KQ_GripType.Throw)
            m_vTarget!.MoveTO(m_vTarget.Owner.Position + vStepToHand);
        else if (m_vGrip.a_eType == KQ_GripType.Mount)
            m_vHost!.MoveTO(m_vHost.Owner.Position - vStepToHand);
    }

    /// <summary>Returns the part of the way from the target to the hand that belongs to this frame.</summary>
    private Vector3 TakeStepOfPull()
    {
        var vFrom = m_vDocking!.Position;
        return MoveInTime(vFrom, Owner.Position, ref m_fTension) - vFrom;
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vRestPOS = Owner.LocalPosition;
    }

    /// <summary>Returns the next position on the way to a goal that must be reached in the time that is left.</summary>
    private static Vector3 MoveInTime(Vector3 vFROM, Vector3 vTO, ref float fTimeLeft)
    {
        var fShare = fTimeLeft > Time.Delta ? Time.Delta / fTimeLeft : 1;
        fTimeLeft = MathF.Max(0, fTimeLeft - Time.Delta);
        return Vector3.Lerp(vFROM, vTO, fShare);
    }

    /// <summary>Turns an arm to the target, and moves its bones apart so that the hand reaches it.</summary>
    /// <param name="vCurrent">Way from the first bone to the hand.</param>
    /// <param name="vWanted">Way from the first bone to the place where the hand should be.</param>
    private void StretchArm(SceneObject vFirstBone, Vector3 vCurrent, Vector3 vWanted)
    {
        if (vCurrent == Vector3.Zero)
            return;

        vFirstBone.Rotation = Rotations.Between(vCurrent, vWanted) * vFirstBone.Rotation;
        for (var vBone = Owner.Parent!; vBone != vFirstBone; vBone = vBone.Parent!)
            vBone.LocalPosition *= vWanted.Length() / vCurrent.Length();
    }
}
