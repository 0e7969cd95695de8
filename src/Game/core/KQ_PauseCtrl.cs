namespace Orvane.Game;

/// <summary>
/// Marks a popup that holds play still while it is open. Close such a popup through the screen's <c>DestroyUI</c>.
/// </summary>
public class KQ_PauseCtrl : KQ_SimpleComp
{
    /// <summary>Pauses play on screens that use the network.</summary>
    public bool m_bPauseOnNetwork;

    /// <summary>Pauses play on screens that do not use the network.</summary>
    public bool m_bPauseOnSingle;

    /// <summary>The popup is in effect on screens that use the network.</summary>
    public bool m_bUseOnNetwork = true;

    /// <summary>The popup is in effect on screens that do not use the network.</summary>
    public bool m_bUseOnSingle = true;

    public bool a_bPauseOnNetwork => m_bPauseOnNetwork && m_bUseOnNetwork;

    public bool a_bPauseOnSingle => m_bPauseOnSingle && m_bUseOnSingle;

    public bool a_bUseOnNetwork => m_bUseOnNetwork;

    public bool a_bUseOnSingle => m_bUseOnSingle;

    public virtual int GetPauseID() => InstanceId;

    // Play must not stay held by a controller that is gone: the end of a fight waits for it.
    protected override void OnDestroyed()
    {
        KQ_UIBase.RemovePauseCtrl(GetPauseID());
        base.OnDestroyed();
    }
}
