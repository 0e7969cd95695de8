namespace Orvane.Game;

// The panels that open over the inventory: the selected item, the equipped item next to it, the hero's stats, the
// halcons, and the skill of an item.
public partial class KQ_InventoryUI
{
    /// <summary>
    /// Horizontal positions of the hero's stats: [0] beside the item tabs, [1] beside the costume tab.
    /// </summary>
    public float[] m_vDetailInfoPositions = [];

    /// <summary>Horizontal positions of the equipped item's panel: [0] alone, [1] beside another panel.</summary>
    public float[] m_vComparePositions = [];

    /// <summary>
    /// The part of the screen below the equipment slots. It is hidden while the equipped item's panel would cover half
    /// of it.
    /// </summary>
    public SceneObject? m_vBelowWorn;

    /// <summary>During the tutorial: a slot with the equipped cape, which the player levels up.</summary>
    private KQ_ItemCtrl? m_vTutorialITEM;

    public KQ_ItemCtrl? a_vTutorialITEM => m_vTutorialITEM;

    /// <summary>Opens the panel of an item, and beside it the panel of the equipped item on the same part.</summary>
    public void OnShowDetailInfoItem(KQ_ItemBase? vItem)
    {
        if (vItem == null)
            return;

        SetActiveAllDetailPopup(false);
        vItem.UpdateSTATs();
        if (vItem is not KQ_GearItem { a_vItemData: { } vItemData } vGear)
            return;

        // The panel "compare" describes only the equipped item.
        var vEquipped = a_vCharacterDB?.GetGearItem(vItemData.a_eEquipPartID);
        if (vEquipped != null)
            OpenItemPanel(KQ_PopupDetailType.compare, vItem: null, vEquipped);
        if (vGear != vEquipped)
            OpenItemPanel(KQ_PopupDetailType.item, vGear, vEquipped);
    }

    /// <summary>Called by a click on an equipment slot. Opens the panel of the equipped item.</summary>
    public void OnEquipSlotDetail(SceneObject? vSlot)
    {
        CloseCostumeDetail();
        SetActiveAllDetailPopup(false);
        int iPart = Array.IndexOf(m_vEquipSlot ?? [], vSlot);
        var vEquipped = iPart < 0 ? null : a_vCharacterDB?.GetGearItem((KQ_EquipPart)iPart);
        if (vEquipped != null)
            OpenItemPanel(KQ_PopupDetailType.compare, vItem: null, vEquipped);
    }

    /// <summary>Called by the tutorial. Opens the panel of the equipped cape.</summary>
    public void OnCloakSlotDetail()
    {
        OnEquipSlotDetail(GetEquipSlot(KQ_EquipPart.cape));
        if (IsPanelOpen(KQ_PopupDetailType.compare))
            m_vTutorialITEM = FindItemPanel(KQ_PopupDetailType.compare)?.m_vIcon;
    }

    public void SetActiveAllDetailPopup(bool bActive)
    {
        for (var eType = KQ_PopupDetailType.character; eType <= KQ_PopupDetailType.compare; eType++)
            ShowPanel(eType, bActive);
    }

    public void OnDetailInfoItemClose() => ShowPanel(KQ_PopupDetailType.item, false);

    public void OnDetailInfoItemCompareClose() => ShowPanel(KQ_PopupDetailType.compare, false);

    public void CloseItemPopups()
    {
        OnDetailInfoItemCompareClose();
        OnDetailInfoItemClose();
    }

    /// <summary>Called by the "Details" button. Opens or closes the hero's stats.</summary>
    public void OnShowDetailInfo()
    {
        if (IsPanelOpen(KQ_PopupDetailType.character))
            OnCloseCharacterDetailInfo();
        else
            OpenHeroStats(m_eTabType == KQ_ItemTabType.costume ? 1 : 0);
    }

    public void OnShowOnlyDetailInfo() => OpenHeroStats(1);

    public void OnCloseCharacterDetailInfo() => ShowPanel(KQ_PopupDetailType.character, false);

    public void OnDetailInfoClose() => OnCloseCharacterDetailInfo();

    public void ResetCharacterInfo()
    {
        if (GetPopupDetail(KQ_PopupDetailType.character) is { Active: true } vPanel)
            vPanel.Find<KQ_CharacterInfoCtrl>(alsoInactive: true).OrNull()?.ResetCharacterInfo();
    }

    /// <summary>Opens or closes the list of halcons.</summary>
    public void OnShowElementalStoneInfo()
    {
        ShowPanel(KQ_PopupDetailType.element, !IsPanelOpen(KQ_PopupDetailType.element));
        GetPopupDetail(KQ_PopupDetailType.element)?.Find<KQ_MineralInfoCtrl>().OrNull()?.ResetINFO();
    }

    public void OnElementalStoneInfoClose() => ShowPanel(KQ_PopupDetailType.element, false);

    public void OnOpenSkillInfoPopup(KQ_ItemSkill? vSkill) =>
        AddPopup<KQ_ItemSkillInfoCtrl>(KQ_ItemSkillInfoCtrl.Template).OrNull()?.ResetINFO(vSkill);

    private bool IsPanelOpen(KQ_PopupDetailType eType) => GetPopupDetail(eType)?.Active == true;

    private KQ_DetailinfoCtrl? FindItemPanel(KQ_PopupDetailType eType) =>
        GetPopupDetail(eType)?.Get<KQ_DetailinfoCtrl>().OrNull();

    /// <param name="iPosition">Index of <see cref="m_vDetailInfoPositions"/>.</param>
    private void OpenHeroStats(int iPosition)
    {
        GetPopupDetail(KQ_PopupDetailType.character)?.LocalPosition = Vector3.UnitX * m_vDetailInfoPositions[iPosition];
        ShowPanel(KQ_PopupDetailType.character, true);
        ResetCharacterInfo();
    }

    /// <summary>Opens the panel for the selected or the equipped item.</summary>
    /// <param name="vItem">The selected item. Null for the panel of the equipped item.</param>
    private void OpenItemPanel(KQ_PopupDetailType eType, KQ_GearItem? vItem, KQ_GearItem? vEquipped)
    {
        if (FindItemPanel(eType) is not { } vPanel)
            return;

        vPanel.Owner.SetActive(true);
        vPanel.a_eType = eType == KQ_PopupDetailType.item ? KQ_DetailInfoType.item : KQ_DetailInfoType.compare;
        vPanel.ResetINFO(vItem, vEquipped);
        ShowPanel(eType, true);
    }

    /// <summary>Shows or hides a panel, and makes room for the equipped item's panel.</summary>
    private void ShowPanel(KQ_PopupDetailType eType, bool bShown)
    {
        GetPopupDetail(eType)?.SetActive(bShown);
        PlaceComparePanel();
        UpdateAroundComparePanel();
        MarkChosenItem();
    }

    /// <summary>
    /// True if the equipped item's panel has no other panel beside it. Outside the equip mode, a panel of the smithy or
    /// the one for selling is always open.
    /// </summary>
    private bool IsComparePanelAlone => IsEquipMode && !IsPanelOpen(KQ_PopupDetailType.item);

    /// <summary>Places the equipped item's panel beside the other open panel, if there is one.</summary>
    private void PlaceComparePanel()
    {
        const int Alone = 0;
        const int BesidePanel = 1;

        int iPosition = IsComparePanelAlone ? Alone : BesidePanel;
        GetPopupDetail(KQ_PopupDetailType.compare)?.LocalPosition = Vector3.UnitX * m_vComparePositions[iPosition];
    }

    /// <summary>Updates what depends on the equipped item's panel.</summary>
    private void UpdateAroundComparePanel()
    {
        // Beside another panel, this one would cover half of what is below the equipment slots.
        bool isBelowCovered = IsPanelOpen(KQ_PopupDetailType.compare) && !IsComparePanelAlone;
        m_vBelowWorn.OrNull()?.SetActive(!isBelowCovered);

        // Beside a selected item, the keyboard focus doesn't start on the equipped one.
        FindItemPanel(KQ_PopupDetailType.compare)?.m_vSmithyStart.Enabled = !IsPanelOpen(KQ_PopupDetailType.item);
    }

    /// <summary>Marks the slots of the items whose panels are open.</summary>
    private void MarkChosenItem()
    {
        var vSelected = FindItemOfPanel(KQ_PopupDetailType.item);
        var vEquipped = FindItemOfPanel(KQ_PopupDetailType.compare);
        foreach (var vSlot in m_vTabItemList)
            vSlot.SetSelected(vSlot.a_vItem == (vSelected ?? vEquipped));
        foreach (var vSlot in m_vEquipSlot ?? [])
            vSlot.OrNull()?.Get<KQ_ItemCtrl>()?.SetSelected(vEquipped != null && FindItemIn(vSlot) == vEquipped);
    }

    private KQ_GearItem? FindItemOfPanel(KQ_PopupDetailType eType) =>
        IsPanelOpen(eType) ? FindItemPanel(eType)?.m_vIcon.a_vItem as KQ_GearItem : null;
}
