namespace Orvane.Game;

// The panels that open over the screen: an item, the worn one beside it, the character sheet, the stones, an item's
// skill.
public partial class KQ_InventoryUI
{
    /// <summary>The x of the character sheet: on the item tabs, and on the costume tab.</summary>
    public float[] m_vDetailInfoPositions = [];

    /// <summary>The x of the worn item's panel: alone, and beside another panel.</summary>
    public float[] m_vComparePositions = [];

    /// <summary>
    /// What the worn item's panel would cut in two beside another panel. The gear stays in sight on both sides.
    /// </summary>
    public SceneObject? m_vBelowWorn;

    /// <summary>The cape's slot, whose item the tutorial grows.</summary>
    private KQ_ItemCtrl? m_vTutorialITEM;

    public KQ_ItemCtrl? a_vTutorialITEM => m_vTutorialITEM;

    public void OnShowDetailInfoItem(KQ_ItemBase? vItem)
    {
        if (vItem == null)
            return;

        SetActiveAllDetailPopup(false);
        vItem.UpdateSTATs();
        if (vItem is not KQ_GearItem { a_vItemData: { } vRow } vGear)
            return;

        var vWorn = a_vCharacterDB?.GetGearItem(vRow.a_eEquipPartID);
        if (vWorn != null)
            OpenDetail(KQ_PopupDetailType.compare, null, vWorn);
        if (vGear != vWorn)
            OpenDetail(KQ_PopupDetailType.item, vGear, vWorn);
    }

    public void OnEquipSlotDetail(SceneObject? vSlot)
    {
        CloseCostumeDetail();
        SetActiveAllDetailPopup(false);
        if (
            Array.IndexOf(m_vEquipSlot ?? [], vSlot) is >= 0 and var iPart
            && a_vCharacterDB?.GetGearItem((KQ_EquipPart)iPart) is { } vWorn
        )
        {
            OpenDetail(KQ_PopupDetailType.compare, null, vWorn);
        }
    }

    public void OnCloakSlotDetail()
    {
        OnEquipSlotDetail(GetEquipSlot(KQ_EquipPart.cape));
        if (IsOpen(KQ_PopupDetailType.compare))
            m_vTutorialITEM = DetailOf(KQ_PopupDetailType.compare)?.m_vIcon;
    }

    public void SetActiveAllDetailPopup(bool bActive)
    {
        for (var eType = KQ_PopupDetailType.character; eType <= KQ_PopupDetailType.compare; eType++)
            ShowPopup(eType, bActive);
    }

    public void OnDetailInfoItemClose() => ShowPopup(KQ_PopupDetailType.item, false);

    public void OnDetailInfoItemCompareClose() => ShowPopup(KQ_PopupDetailType.compare, false);

    public void CloseItemPopups()
    {
        OnDetailInfoItemCompareClose();
        OnDetailInfoItemClose();
    }

    public void OnShowDetailInfo()
    {
        if (IsOpen(KQ_PopupDetailType.character))
            OnCloseCharacterDetailInfo();
        else
            OpenSheet(m_eTabType == KQ_ItemTabType.costume ? 1 : 0);
    }

    public void OnShowOnlyDetailInfo() => OpenSheet(1);

    public void OnCloseCharacterDetailInfo() => ShowPopup(KQ_PopupDetailType.character, false);

    public void OnDetailInfoClose() => OnCloseCharacterDetailInfo();

    public void ResetCharacterInfo()
    {
        if (GetPopupDetail(KQ_PopupDetailType.character) is { Active: true } vPopup)
            vPopup.Find<KQ_CharacterInfoCtrl>(alsoInactive: true).OrNull()?.ResetCharacterInfo();
    }

    public void OnShowElementalStoneInfo()
    {
        ShowPopup(KQ_PopupDetailType.element, !IsOpen(KQ_PopupDetailType.element));
        GetPopupDetail(KQ_PopupDetailType.element)?.Find<KQ_MineralInfoCtrl>().OrNull()?.ResetINFO();
    }

    public void OnElementalStoneInfoClose() => ShowPopup(KQ_PopupDetailType.element, false);

    public void OnOpenSkillInfoPopup(KQ_ItemSkill? vSkill) =>
        AddPopup<KQ_ItemSkillInfoCtrl>(KQ_ItemSkillInfoCtrl.Template).OrNull()?.ResetINFO(vSkill);

    private bool IsOpen(KQ_PopupDetailType eType) => GetPopupDetail(eType)?.Active == true;

    private KQ_DetailinfoCtrl? DetailOf(KQ_PopupDetailType eType) =>
        GetPopupDetail(eType)?.Get<KQ_DetailinfoCtrl>().OrNull();

    private void OpenSheet(int iPlace)
    {
        GetPopupDetail(KQ_PopupDetailType.character)?.LocalPosition = Vector3.UnitX * m_vDetailInfoPositions[iPlace];
        ShowPopup(KQ_PopupDetailType.character, true);
        ResetCharacterInfo();
    }

    private void OpenDetail(KQ_PopupDetailType eType, KQ_GearItem? vItem, KQ_GearItem? vWorn)
    {
        if (DetailOf(eType) is not { } vPanel)
            return;

        vPanel.Owner.SetActive(true);
        vPanel.a_eType = eType == KQ_PopupDetailType.item ? KQ_DetailInfoType.item : KQ_DetailInfoType.compare;
        vPanel.ResetINFO(vItem, vWorn);
        ShowPopup(eType, true);
    }

    private void ShowPopup(KQ_PopupDetailType eType, bool bShown)
    {
        GetPopupDetail(eType)?.SetActive(bShown);
        bool bBeside = IsOpen(KQ_PopupDetailType.item) || !IsEquipMode;
        GetPopupDetail(KQ_PopupDetailType.compare)?.LocalPosition =
            Vector3.UnitX * m_vComparePositions[bBeside ? 1 : 0];
        m_vBelowWorn.OrNull()?.SetActive(!bBeside || !IsOpen(KQ_PopupDetailType.compare));

        // Beside a selected item, the keyboard focus doesn't start on the equipped one.
        DetailOf(KQ_PopupDetailType.compare)?.m_vSmithStart.Enabled = !IsOpen(KQ_PopupDetailType.item);
        MarkChosenItem();
    }

    private void MarkChosenItem()
    {
        var vItem = ItemShownIn(KQ_PopupDetailType.item);
        var vWorn = ItemShownIn(KQ_PopupDetailType.compare);
        foreach (var vSlot in m_vTabItemList)
            vSlot.SetChosen(vSlot.a_vItem == (vItem ?? vWorn));
        foreach (var vSlot in m_vEquipSlot ?? [])
            vSlot.OrNull()?.Get<KQ_ItemCtrl>()?.SetChosen(vWorn != null && ItemOf(vSlot) == vWorn);
    }

    private KQ_GearItem? ItemShownIn(KQ_PopupDetailType eType) =>
        IsOpen(eType) ? DetailOf(eType)?.m_vIcon.a_vItem as KQ_GearItem : null;

    /// <summary>After a reload the open panels show the new values, and close with an item that is gone.</summary>
    private void FollowDetails()
    {
        foreach (var eType in (ReadOnlySpan<KQ_PopupDetailType>)[KQ_PopupDetailType.compare, KQ_PopupDetailType.item])
        {
            if (ItemShownIn(eType) is not { a_vItemData: { } vRow } vItem)
                continue;

            var vWorn = a_vCharacterDB?.GetGearItem(vRow.a_eEquipPartID);
            if (!IsHeld(vItem) || (eType == KQ_PopupDetailType.compare && vWorn != vItem))
                ShowPopup(eType, false);
            else
                OpenDetail(eType, eType == KQ_PopupDetailType.item ? vItem : null, vWorn);
        }
    }
}
