namespace Orvane.Game;

/// <summary>Who is drawn to whom: the grabbed unit to the hand, or the grabber onto the grabbed.</summary>
public enum KQ_GripType
{
    Throw,
    Mount,
    Count,
}

/// <summary>One way of holding a unit.</summary>
[LayoutRecord]
public class KQ_Grip
{
    /// <summary>Who moves.</summary>
    public KQ_GripType m_eType;

    /// <summary>Seconds in which the hand reaches the docking point.</summary>
    public float m_fDockingTime;

    /// <summary>Seconds in which the pull closes the gap.</summary>
    public float m_fTension;

    /// <summary>The docking point of the grabbed unit.</summary>
    public int m_iDocking;

    public KQ_GripType a_eType => m_eType;
    public float a_fDockingTime => m_fDockingTime;
    public float a_fTension => m_fTension;
    public int a_iDocking => m_iDocking;
}

/// <summary>A grip as a template, which a clip hands to its unit.</summary>
public class KQ_GripCtrl : KQ_SimpleComp
{
    /// <summary>The grip.</summary>
    public KQ_Grip m_vGrip = new();

    /// <summary>Which of the unit's grab controllers takes it.</summary>
    public int m_iGrab;

    public KQ_Grip a_vGrip => m_vGrip;
    public int a_iGrab => m_iGrab;
}
