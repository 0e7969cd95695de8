namespace Orvane.Game;

// What the inventory asks of the smithy, which is not built yet.
public partial class KQ_InventoryUI
{
    public void OnGrowItem(SceneObject? vSlot) => IsYetReady();

    public void OnMixItem(SceneObject? vSlot) => IsYetReady();

    public void OnAdvancement(SceneObject? vSlot) => IsYetReady();

    public void OnTranscend(SceneObject? vSlot) => IsYetReady();

    public void OnReinforce(SceneObject? vSlot) => IsYetReady();

    public void OnClickOptionChange() => IsYetReady();

    public void TryOrganizeMaterialsOpen() => IsYetReady();

    public void OnReturnInventoryEquip()
    {
        m_vTargetItem = null;
        InitChar();
        InitInventoryType(null);
    }

    /// <summary>Lets the list take touches, or not. Every fill ends by switching them on.</summary>
    public void OnGrowthCollider(bool bActive) { }

    public bool IsGrowItemRare() => false;

    public void OnPopupRareItem() { }

    /// <summary>The mode's panel has just been shown: its effects and material pictures go back to their start.</summary>
    private void ResetSmithyPanel(KQ_InventoryType eType) { }

    /// <summary>Whether the option transfer holds this item as its base or its material.</summary>
    private bool IsPickedForOptionChange(KQ_GearItem vItem) => false;

    /// <summary>What the list says in a smithy mode while it is empty.</summary>
    private string NoMaterialText() => "";

    public void CompleteReinforceUI(int iChange) => ResetTopValue();

    public void ReceiveOptionChangeResult(int iResult, KQ_GearItem? vITEM) => ResetTopValue();

    public void OnAPI_ITEM_GROW_COMPLETE() => Start(InitScrollView(null));

    public void OnAPI_ITEM_MIX_COMPLETE() => Start(InitScrollView(null));

    public void OnAPI_ITEM_ADVANCE_COMPLETE() => Start(InitScrollView(null));

    public void OnAPI_ITEM_TRANS_COMPLETE() => Start(InitScrollView(null));
}
