namespace Orvane.Game;

// Stand-ins. The owner deletes what collides.

// PENDING(options): the opener and the screen's hooks
public partial class KQ_UIBase
{
    public void OpenInventory() => KQ_ResMGR.a_inst.LoadScene("ui_scene_inventory");
}
