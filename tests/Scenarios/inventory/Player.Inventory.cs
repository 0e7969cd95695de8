namespace Orvane.Scenarios;

public partial class Player
{
    public KQ_InventoryUI Inventory => InGame(() => (KQ_InventoryUI)KQ_UIBase.a_vCurrentUI!);

    /// <summary>The items in the list of the inventory, in the order in which the player sees them.</summary>
    public List<KQ_GearItem> ListedItems =>
        Inventory.a_vTabItemList.ConvertAll(static slot => (KQ_GearItem)slot.a_vItem!);

    /// <summary>The listed items that are not equipped in any gear set.</summary>
    public List<KQ_GearItem> SpareItems => ListedItems.FindAll(static item => item.a_bEquip == KQ_EquipType.none);

    /// <summary>Steps until no web call runs, the item list is filled and all messages are closed.</summary>
    public Player WaitForInventory()
    {
        Step(2);
        WaitFor(() => KQ_InventoryUI.Current is { a_bShowsPopup: false } && !Account.m_bAPIProcess, FramesToAScene);
        Step(2);
        return this;
    }

    /// <summary>Taps a button of the inventory, and waits until the screen shows the result.</summary>
    public Player TapInInventory(string button)
    {
        WaitAndTap(button);
        return WaitForInventory();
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
