namespace Orvane.Game;

/// <summary>Tells which unit is moved during a grab.</summary>
public enum KQ_GripType
{
    /// <summary>The grabbed unit is pulled to the hand.</summary>
    Throw,

    /// <summary>The attacker is pulled to the grabbed unit.</summary>
    Mount,
    Count,
}

/// <summary>Way in which a hand holds a unit.</summary>
[LayoutRecord]
public class KQ_Grip
{
    /// <summary>Tells which unit is moved.</summary>
    public KQ_GripType m_eType;

    /// <summary>Seconds in which the hand reaches the docking point.</summary>
    public float m_fDockingTime;

    /// <summary>Seconds in which the moved unit reaches the other one.</summary>
    public float m_fTension;

    /// <summary>Index of the grabbed unit's docking point.</summary>
    public int m_iDocking;

    public KQ_GripType a_eType => m_eType;
    public float a_fDockingTime => m_fDockingTime;
    public float a_fTension => m_fTension;
    public int a_iDocking => m_iDocking;
}

/// <summary>Template with a grip, which an animation event passes to the unit.</summary>
public class KQ_GripCtrl : KQ_SimpleComp
{
    public KQ_Grip m_vGrip = new();

    /// <summary>Index of the unit's hand that uses the grip.</summary>
    public int m_iGrab;

    public KQ_Grip a_vGrip => m_vGrip;
    public int a_iGrab => m_iGrab;
}
