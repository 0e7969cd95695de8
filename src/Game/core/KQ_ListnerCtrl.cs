namespace Orvane.Game;

/// <summary>
/// Marks the place from which <see cref="KQ_AudioCtrl"/> measures how far a sound is. The one shown last counts.
/// </summary>
public class KQ_ListnerCtrl : Component
{
    public static KQ_ListnerCtrl? a_vActiveListner => Client.State<Marker>().m_vActiveListner.OrNull();

    protected override void OnShown()
    {
        base.OnShown();
        Client.State<Marker>().m_vActiveListner = this;
    }

    // Runs before destruction too.
    protected override void OnHidden()
    {
        base.OnHidden();
        if (a_vActiveListner == this)
            Client.State<Marker>().m_vActiveListner = null;
    }

    private sealed class Marker
    {
        public KQ_ListnerCtrl? m_vActiveListner;
    }
}
