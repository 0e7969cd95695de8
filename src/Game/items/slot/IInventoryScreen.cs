namespace Orvane.Game;

/// <summary>
/// What item slots ask of the current screen when it is the inventory, or the gallery that shows them as it would.
/// </summary>
public interface IInventoryScreen
{
    /// <summary>In the equip mode, in which slots compare their item with the worn one.</summary>
    bool IsEquipMode { get; }

    /// <summary>The item that is being improved, if any.</summary>
    KQ_GearItem? a_vTargetItem { get; }

    Colour GetRarityColorSet(KQ_ItemGradeType eGrade);

    Colour GetElementColorSet(KQ_ElementType eElement);

    void OnShowDetailInfoItem(KQ_ItemBase? vItem);

    void OnClickSellAllItem(KQ_ItemCtrl vCtrl);
}
