namespace Orvane.Game;

/// <summary>
/// Area of a level that reacts to units: an edge over which they can be pushed, a wall, or just a place that runs
/// callbacks.
/// </summary>
public class KQ_ColliderObjCtrl : KQ_SimpleComp
{
    /// <summary>Animation state of a unit that is pushed in this area. -1 for that of the weapon.</summary>
    public int m_iHitAnimState = -1;

    /// <summary>Variants of that animation. Each push plays one of them at random.</summary>
    public int[]? m_vHitBlends;

    /// <summary>Speed in metres per second that replaces that of the weapon's push.</summary>
    public float m_fPushVelocity;

    /// <summary>Duration in seconds that replaces that of the weapon's push.</summary>
    public float m_fPushTime;

    /// <summary>Speed in metres per second that is added to pushes along the x axis of the object.</summary>
    public float m_fSideForce;

    /// <summary>Units to which the area reacts. Empty means all units.</summary>
    public KQ_TriggerUnitType[]? m_vTriggerUnitTYPEs;

    /// <summary>Run when a unit enters the area.</summary>
    public Callback?[]? m_vOnTriggerEnter;

    /// <summary>Run when a unit leaves the area.</summary>
    public Callback?[]? m_vOnTriggerExit;

    /// <summary>What the area does to units in it.</summary>
    public KQ_AreaType m_eAreaType;

    /// <summary>Direction that replaces that of the weapon's push. None for no change.</summary>
    public KQ_PushDIR m_ePushDIR;

    /// <summary>Tells whether the side force works in one direction or in both.</summary>
    public KQ_SideForceType m_eSideForce;

    private Vector3 m_vSideForce;

    public int a_iHitAnimState => m_iHitAnimState;

    /// <summary>Random variant of the animation of a push. It can be another one at each call.</summary>
    public int a_iHitBlend => KQ_ColliderCtrl.PickRandomBlend(m_vHitBlends);

    public float a_fPushVelocity => m_fPushVelocity;
    public float a_fPushTime => m_fPushTime;
    public float a_fSideForce => m_fSideForce;
    public KQ_SideForceType a_eSideForce => m_eSideForce;
    public KQ_PushDIR a_ePushDIR => m_ePushDIR;
    public Vector3 a_vSideForce => m_vSideForce;

    public virtual void OnTriggerMSG(Collider? vOther, Callback?[]? vDelegates) => ExecDelegates(vDelegates);

    /// <summary>Tells a unit that it is in this area, or that it has left it.</summary>
    public virtual void ApplyAreaType(Collider? vOther, KQ_UnitBase? vHOST, bool bEnter)
    {
        if (m_eAreaType == KQ_AreaType.Wall)
            vHOST.OrNull()?.EnterWall(bEnter);
        else if (m_eAreaType == KQ_AreaType.Fall)
            vHOST.OrNull()?.EnableFall(this, bEnter);
    }

    /// <summary>
    /// Returns the unit to whose body a collider belongs. Returns null if it is no body, or if the area doesn't react
    /// to the unit.
    /// </summary>
    public virtual KQ_UnitBase? GetColliderHOST(Collider? vOther)
    {
        if (KQ_ColliderCtrl.FindUnitOfBody(vOther).OrNull() is not { } vUnit)
            return null;

        return KQ_ColliderCtrl.IsInList(m_vTriggerUnitTYPEs, vUnit.a_eTriggerUnitTYPE) ? vUnit : null;
    }

    protected override void OnCreate()
    {
        base.OnCreate();

        // Only enabled components are told about contacts.
        Enabled = true;
        if (m_fSideForce > 0)
            m_vSideForce = Owner.Right * m_fSideForce;
    }

    protected override void OnContactEnter(Collider vOther)
    {
        base.OnContactEnter(vOther);
        OnUnitCrossed(vOther, m_vOnTriggerEnter, bEnter: true);
    }

    protected override void OnContactStay(Collider vOther)
    {
        base.OnContactStay(vOther);
        ApplyAreaType(vOther, GetColliderHOST(vOther), bEnter: true);
    }

    protected override void OnContactExit(Collider vOther)
    {
        base.OnContactExit(vOther);
        OnUnitCrossed(vOther, m_vOnTriggerExit, bEnter: false);
    }

    private void OnUnitCrossed(Collider vOther, Callback?[]? vDelegates, bool bEnter)
    {
        if (GetColliderHOST(vOther).OrNull() is not { } vUnit)
            return;

        OnTriggerMSG(vOther, vDelegates);
        ApplyAreaType(vOther, vUnit, bEnter);
    }
}
