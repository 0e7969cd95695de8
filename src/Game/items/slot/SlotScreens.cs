namespace Orvane.Game;

// The screens that item slots and item calls talk to. Each is reached only while it is the current screen.

/// <summary>The inventory.</summary>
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

/// <summary>The inventory as the host of the smithy, whose slots pick materials.</summary>
public interface ISmithyScreen
{
    void OnClickGrowItem(KQ_ItemCtrl vCtrl);

    void OnClickMixItem(KQ_ItemCtrl vCtrl);

    void OnClickTranscendItem(KQ_ItemCtrl vCtrl);

    void OnClickOption(KQ_ItemCtrl vCtrl);
}

public interface IItemBookScreen
{
    void OnClickEquipItem(KQ_ItemCtrl? vCtrl, SceneObject? vOBJ);
}

public interface IAncientForceScreen
{
    void ResetItemInfo(KQ_ItemCtrl vCtrl);
}
