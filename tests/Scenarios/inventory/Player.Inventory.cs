namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_InventoryUI Inventory => Ask(() => (KQ_InventoryUI)KQ_UIBase.a_vCurrentUI!);

    /// <summary>Steps until no web call runs, the item list is filled and all messages are closed.</summary>
    public Player SettleInInventory()
    {
        Step(2);
        WaitFor(() => KQ_InventoryUI.Current is { a_bShowsPopup: false } && !Account.m_bAPIProcess, FramesToAScene);
        Step(2);
        return this;
    }

    /// <summary>Scrolls the inventory's list to the item and clicks its slot.</summary>
    public Player TapItem(KQ_ItemBase item)
    {
        var slot = Inventory.a_vTabItemList.Single(one => one.a_vItem == item).Owner;
        Inventory.m_vItemScrollview.Get<ScrollView>()!.ScrollTo(-slot.LocalPosition.Y - 100);
        Step();
        Tap(slot);
        Step();
        return this;
    }
}
