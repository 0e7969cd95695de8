namespace Orvane.Game;

/// <summary>
/// Marks a popup that pauses the fight while it is open. Close such a popup with <see cref="KQ_UIBase.DestroyUI"/>,
/// which resumes the fight.
/// </summary>
public class KQ_PauseCtrl : KQ_SimpleComp
{
    /// <summary>True to pause the fight on screens that use the network.</summary>
    public bool m_bPauseOnNetwork;

    /// <summary>True to pause the fight on screens that do not use the network.</summary>
    public bool m_bPauseOnSingle;

    /// <summary>False if this component does nothing on screens that use the network.</summary>
    public bool m_bUseOnNetwork = true;

    /// <summary>False if this component does nothing on screens that do not use the network.</summary>
    public bool m_bUseOnSingle = true;

    public bool a_bPauseOnNetwork => m_bPauseOnNetwork && m_bUseOnNetwork;

    public bool a_bPauseOnSingle => m_bPauseOnSingle && m_bUseOnSingle;

    public bool a_bUseOnNetwork => m_bUseOnNetwork;

    public bool a_bUseOnSingle => m_bUseOnSingle;

    public virtual int GetPauseID() => InstanceId;

    // If the popup is destroyed in another way, the fight must go on too, or it could never end.
    protected override void OnDestroyed()
    {
        KQ_UIBase.RemovePauseCtrl(GetPauseID());
        base.OnDestroyed();
    }
}
