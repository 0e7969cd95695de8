/*
 * Lets callers compile against stage methods whose empty bodies change no state.
 */
namespace Orvane.Game;

public partial class KQ_PlayUI
{
    public virtual void Revival(bool bIsPay) { }
}

public partial class KQ_GamePanelCtrl
{
    public void RemoveMeleeBuffPlayer(long lUnitID) { }
}
