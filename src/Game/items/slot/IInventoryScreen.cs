namespace Orvane.Game;

/// <summary>
/// A screen on which item slots behave as in the inventory: the inventory itself, or the developer scene that shows its
/// widgets.
/// </summary>
public interface IInventoryScreen
{
    /// <summary>
    /// True while the inventory is open for equipping. Slots then compare their item with the equipped one.
    /// </summary>
    bool IsEquipMode { get; }

    /// <summary>The item that is being improved in the smithy, or null.</summary>
    KQ_GearItem? a_vTargetItem { get; }

    Colour GetRarityColorSet(KQ_ItemGradeType eGrade);

    Colour GetElementColorSet(KQ_ElementType eElement);

    /// <summary>Called when the player clicks an item in the list. Opens the panel that describes it.</summary>
    void OnShowDetailInfoItem(KQ_ItemBase? vItem);

    /// <summary>Called when the player clicks an item while selecting items for sale.</summary>
    void OnClickSellAllItem(KQ_ItemCtrl vCtrl);
}
