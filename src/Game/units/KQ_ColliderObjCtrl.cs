namespace Orvane.Game;

/// <summary>
/// An area of a level: an edge that units can be pushed over, a wall, or only a place that notices them.
/// </summary>
public class KQ_ColliderObjCtrl : KQ_SimpleComp
{
    /// <summary>The state that a unit plays when it is pushed here; -1 for none.</summary>
    public int m_iHitAnimState = -1;

    /// <summary>The blends of that state, of which one is drawn.</summary>
    public int[]? m_vHitBlends;

    /// <summary>The push that replaces a weapon's here.</summary>
    public float m_fPushVelocity,
        m_fPushTime;

    /// <summary>How strongly pushes are bent along the object's x axis.</summary>
    public float m_fSideForce;

    /// <summary>Whom it notices; everybody when empty.</summary>
    public KQ_TriggerUnitType[]? m_vTriggerUnitTYPEs;

    /// <summary>Run when a unit comes, and when one goes.</summary>
    public Callback?[]? m_vOnTriggerEnter,
        m_vOnTriggerExit;

    /// <summary>What it does to a unit inside.</summary>
    public KQ_AreaType m_eAreaType;

    /// <summary>The direction that replaces a weapon's here.</summary>
    public KQ_PushDIR m_ePushDIR;

    /// <summary>To which sides the side force acts.</summary>
    public KQ_SideForceType m_eSideForce;

    private Vector3 m_vSideForce;

    public int a_iHitAnimState => m_iHitAnimState;
    public int a_iHitBlend => KQ_ColliderCtrl.DrawBlend(m_vHitBlends);
    public float a_fPushVelocity => m_fPushVelocity;
    public float a_fPushTime => m_fPushTime;
    public float a_fSideForce => m_fSideForce;
    public KQ_SideForceType a_eSideForce => m_eSideForce;
    public KQ_PushDIR a_ePushDIR => m_ePushDIR;
    public Vector3 a_vSideForce => m_vSideForce;

    public virtual void OnTriggerMSG(Collider? vOther, Callback?[]? vDelegates) => ExecDelegates(vDelegates);

    public virtual void ApplyAreaType(Collider? vOther, KQ_UnitBase? vHOST, bool bEnter)
    {
        if (m_eAreaType == KQ_AreaType.Wall)
            vHOST.OrNull()?.EnterWall(bEnter);
        else if (m_eAreaType == KQ_AreaType.Fall)
            vHOST.OrNull()?.EnableFall(this, bEnter);
    }

    /// <summary>The unit whose body the volume is, if it is of a kind that this area notices.</summary>
    public virtual KQ_UnitBase? GetColliderHOST(Collider? vOther) =>
        KQ_ColliderCtrl.UnitOfBody(vOther).OrNull() is { } vUnit
        && KQ_ColliderCtrl.Admits(m_vTriggerUnitTYPEs, vUnit.a_eTriggerUnitTYPE)
            ? vUnit
            : null;

    protected override void OnCreate()
    {
        base.OnCreate();

        // Only what is switched on hears of contacts.
        Enabled = true;
        if (m_fSideForce > 0)
            m_vSideForce = Owner.Right * m_fSideForce;
    }

    protected override void OnContactEnter(Collider vOther)
    {
        base.OnContactEnter(vOther);
        Cross(vOther, m_vOnTriggerEnter, true);
    }

    protected override void OnContactStay(Collider vOther)
    {
        base.OnContactStay(vOther);
        ApplyAreaType(vOther, GetColliderHOST(vOther), true);
    }

    protected override void OnContactExit(Collider vOther)
    {
        base.OnContactExit(vOther);
        Cross(vOther, m_vOnTriggerExit, false);
    }

    private void Cross(Collider vOther, Callback?[]? vDelegates, bool bEnter)
    {
        if (GetColliderHOST(vOther).OrNull() is { } vUnit)
        {
            OnTriggerMSG(vOther, vDelegates);
            ApplyAreaType(vOther, vUnit, bEnter);
        }
    }
}
