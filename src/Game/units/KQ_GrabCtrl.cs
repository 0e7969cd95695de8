namespace Orvane.Game;

/// <summary>A hand that reaches for another unit and holds it. Its unit runs the two late steps.</summary>
public class KQ_GrabCtrl : KQ_SimpleComp
{
    /// <summary>The unit whose hand it is.</summary>
    public KQ_AnimatableUnit? m_vHost;

    /// <summary>The top of the bones that stretch to reach; none stretch without it.</summary>
    public SceneObject? m_vRoot;

    private KQ_AnimatableUnit? m_vTarget;
    private SceneObject? m_vDocking;
    private KQ_Grip? m_vGrip;
    private float m_fTension;
    private float m_fTime;
    private bool m_bPull;
    private Vector3 m_vRestPOS;

    [NotContent]
    public KQ_AnimatableUnit? a_vTarget
    {
        get => m_vTarget.OrNull();
        set => m_vTarget = value;
    }

    public KQ_Grip? a_vGrip => m_vGrip;

    private bool Holds =>
        m_vGrip != null && m_vDocking.Exists() && m_vTarget.Exists() && m_vHost.Exists() && !m_vHost.IsDead();

    public virtual bool Grab(KQ_Grip? vGrip)
    {
        if (vGrip == null || !m_vHost.Exists() || !m_vTarget.Exists() || m_vHost.IsDead() || m_vTarget.IsDead())
            return false;

        (m_vDocking, m_fTime, m_vGrip) = (m_vTarget.GetDockingPoint(vGrip.a_iDocking), vGrip.a_fDockingTime, vGrip);
        return true;
    }

    public virtual void Pull() => (m_fTension, m_bPull) = (m_vGrip?.a_fTension ?? 0, true);

    public virtual void ReleasePull() => (m_fTension, m_bPull) = (0, false);

    /// <param name="bFinish">Whether the grabbed unit is told, so that it finds its feet again.</param>
    public virtual void ReleaseGrab(bool bFinish)
    {
        if (bFinish)
            m_vTarget.OrNull()?.OnFinishGrip(m_vGrip);

        if (m_vGrip != null)
            Owner.LocalPosition = m_vRestPOS;

        (m_vDocking, m_vTarget, m_vGrip, m_bPull, m_fTime) = (null, null, null, false, 0);
    }

    public virtual void LateUpdateGrab()
    {
        if (!Holds)
            return;

        var vPOS = Approach(Owner.Position, m_vDocking!.Position, ref m_fTime);
        if (m_vRoot.Exists() && Owner.Parent.OrNull() is { } vParent && vParent != m_vRoot && vParent.IsInside(m_vRoot))
            Stretch(m_vRoot, Owner.Position - m_vRoot.Position, vPOS - m_vRoot.Position);

        Owner.Position = vPOS;
    }

    public virtual void LateUpdatePull()
    {
        if (!m_bPull || !Holds)
            return;

        // No clip moves a docking point, so the last reach would stay in it and leave no gap to close.
        Owner.LocalPosition = m_vRestPOS;
        var vStep = Approach(m_vDocking!.Position, Owner.Position, ref m_fTension) - m_vDocking.Position;
        if (m_vGrip!.a_eType == KQ_GripType.Mount)
            m_vHost!.MoveTO(m_vHost.Owner.Position - vStep);
        else if (m_vGrip.a_eType == KQ_GripType.Throw)
            m_vTarget!.MoveTO(m_vTarget.Owner.Position + vStep);
    }

    protected override void OnCreate()
    {
        base.OnCreate();
        m_vRestPOS = Owner.LocalPosition;
    }

    private static Vector3 Approach(Vector3 vFROM, Vector3 vTO, ref float fTimeLeft)
    {
        var fShare = fTimeLeft > Time.Delta ? Time.Delta / fTimeLeft : 1;
        fTimeLeft = MathF.Max(0, fTimeLeft - Time.Delta);
        return Vector3.Lerp(vFROM, vTO, fShare);
    }

    private void Stretch(SceneObject vRoot, Vector3 vNow, Vector3 vWanted)
    {
        if (vNow == Vector3.Zero)
            return;

        vRoot.Rotation = Rotations.Between(vNow, vWanted) * vRoot.Rotation;
        for (var vBone = Owner.Parent!; vBone != vRoot; vBone = vBone.Parent!)
            vBone.LocalPosition *= vWanted.Length() / vNow.Length();
    }
}
