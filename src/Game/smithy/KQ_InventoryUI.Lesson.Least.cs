namespace Orvane.Game;

// What the smith's lesson asks of the growth panel, which is not built yet.
public partial class KQ_InventoryUI
{
    public void OnGrowCloak() { }

    public void OnActiveItemScrollView(bool bShow) { }

    public void OnTutorialItemGrow() { }
}
