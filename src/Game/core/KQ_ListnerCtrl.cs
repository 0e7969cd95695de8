namespace Orvane.Game;

/// <summary>
/// Marks the place of the listener: <see cref="KQ_AudioCtrl"/> does not play sounds that are too far from it. If there
/// are several listeners, the one that was shown last is active.
/// </summary>
public class KQ_ListnerCtrl : Component
{
    public static KQ_ListnerCtrl? a_vActiveListner => Client.State<Active>().m_vActiveListner.OrNull();

    protected override void OnShown()
    {
        base.OnShown();
        Client.State<Active>().m_vActiveListner = this;
    }

    // This also runs before the listener is destroyed.
    protected override void OnHidden()
    {
        base.OnHidden();
        if (a_vActiveListner == this)
            Client.State<Active>().m_vActiveListner = null;
    }

    private sealed class Active
    {
        public KQ_ListnerCtrl? m_vActiveListner;
    }
}
