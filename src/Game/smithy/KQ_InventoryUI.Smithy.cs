using static Orvane.Game.KQ_InventoryUI.KQ_InventoryObjectType;

namespace Orvane.Game;

// The smithy is a part of the inventory screen. Each kind of work is a mode with its own panel, and the list shows the
// items that can be used as material.
public partial class KQ_InventoryUI
{
    private SceneObject? m_vOgranizeMatrialsPopupUI;

    public KQ_GrowItemCtrl? GrowPanel => GetPanel<KQ_GrowItemCtrl>(KQ_InventoryTabType.grow);

    public KQ_MixItemCtrl? MixPanel => GetPanel<KQ_MixItemCtrl>(KQ_InventoryTabType.mix);

    public KQ_AdvancementItemCtrl? AdvancementPanel =>
        GetPanel<KQ_AdvancementItemCtrl>(KQ_InventoryTabType.advancement);

    public KQ_TranscendItemCtrl? TranscendPanel => GetPanel<KQ_TranscendItemCtrl>(KQ_InventoryTabType.transcend);

    public KQ_ReinforceItemCtrl? ReinforcePanel => GetPanel<KQ_ReinforceItemCtrl>(KQ_InventoryTabType.reinforce);

    public KQ_OptionChangeCtrl? OptionPanel => GetPanel<KQ_OptionChangeCtrl>(KQ_InventoryTabType.option_change);

    // Buttons of an item's details call the following methods. They open the panel for one kind of work.

    public void OnGrowItem(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.grow, FindItemIn(vSlot), Growth.CanGrow, ResetGrowItemINFO);

    /// <summary>
    /// Opens the panel that combines an item with another one. Equipped and locked items cannot be combined, because
    /// they would be used up.
    /// </summary>
    public void OnMixItem(SceneObject? vSlot)
    {
        if (FindItemIn(vSlot) is not { } vItem || !Smithing.CanMix(vItem))
            return;

        if (vItem.a_bEquip != KQ_EquipType.none)
            DoMessageBox(Localization.Get("text_key_ui_inven_mix_error_equip"));
        else if (vItem.a_bLock)
            DoMessageBox(Localization.Get("text_key_ui_inven_mix_error_lock"));
        else
            OpenMode(KQ_InventoryType.mix, vItem, Smithing.CanMix, ResetMixItemINFO);
    }

    public void OnAdvancement(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.advancement, FindItemIn(vSlot), Smithing.CanAdvance, ResetAdvancementINFO);

    public void OnTranscend(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.transcend, FindItemIn(vSlot), Smithing.CanTranscend, ResetTranscendINFO);

    public void OnReinforce(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.reinforce, FindItemIn(vSlot), _ => true, ResetReinforceINFO);

    /// <summary>Returns true if the hero has another item that could be used as material for this work.</summary>
    public bool HasMaterialFor(KQ_InventoryType eMode, KQ_GearItem vItem)
    {
        var vGear = a_vCharacterDB?.a_vITEMs.OfType<KQ_GearItem>() ?? [];
        return vGear.Any(vOther => TabOf(vOther) == TabOf(vItem) && IsListed(eMode, vOther, vItem));
    }

    /// <summary>Called by the tutorial, which has opened the details of the cape to level it up.</summary>
    public void OnGrowCloak() => OnGrowItem(m_vTutorialITEM.OrNull()?.Owner);

    /// <summary>Shows or hides the list of items.</summary>
    public void OnActiveItemScrollView(bool bShow)
    {
        m_vItemScrollview.SetActive(bShow);
        UpdateEmptyListText();
    }

    /// <summary>Opens the panel that moves an option from one item to another.</summary>
    public void OnClickOptionChange() => OpenOptionChange(null);

    /// <summary>
    /// Opens the panel that moves an option, which is a random bonus on a stat, from one item to another. The player
    /// chooses both items there.
    /// </summary>
    /// <param name="onFinish">Runs when the list has been filled.</param>
    private void OpenOptionChange(Callback? onFinish)
    {
        if (a_vTopMenu.OrNull() is { } vTopBar)
        {
            vTopBar.a_eMenuType = KQ_MenuStyle.Inventory;
            vTopBar.ResetMenuStyle();
            vTopBar.ResetTitleText("text_key_ui_option_change");
        }

        m_eInvenType = KQ_InventoryType.option_change;
        m_vTargetItem = null;

        // The panel takes the place of the hero, of the bonuses for gear of the same element, and of the stats. Unlike
        // for other work of the smithy, the tabs stay, because the player can choose items from all of them.
        HideHeroAndDetails();
        ResetChemistrySet();
        GetInventoryTabList(KQ_InventoryTabType.characterinfo)?.SetActive(false);
        GetInventoryTabList(KQ_InventoryTabType.option_change)?.SetActive(true);
        OptionPanel?.Init();
        Start(InitScrollView(onFinish));
    }

    /// <summary>Opens a mode with the tab of the selected item.</summary>
    public void SetInventoryType(KQ_InventoryType eType)
    {
        HideHeroAndDetails();
        if (eType != KQ_InventoryType.equip)
            m_eTabType = TabOf(m_vTargetItem) ?? m_eTabType;

        InitInventoryType(eType, CreateEventDelegate(this, nameof(SetInitialFocus)));
    }

    /// <summary>
    /// Moves the keyboard focus to where the player goes on: to the checkboxes of the grades if several items can be
    /// selected, otherwise to the first item of the list.
    /// </summary>
    public void SetInitialFocus()
    {
        if (m_eInvenType == KQ_InventoryType.grow)
            GrowPanel?.SetInitialFocus();
        else if (m_eInvenType == KQ_InventoryType.sell_all)
            SellPanel?.SetInitialFocus();
        else if (m_vTabItemList.Count > 0)
            FocusOrder.MoveFocusTo(m_vTabItemList[0].Owner);
    }

    /// <summary>
    /// Leaves the smithy, and shows the hero and all items again. Moves the keyboard focus to the item on which the
    /// player was working.
    /// </summary>
    public void OnReturnInventoryEquip()
    {
        // Accept clicks again. The smithy has ignored them until it has shown a result.
        OnEnableUICamera();
        HideItemResults();
        a_vTopMenu.OrNull()?.a_vBuffUI.OrNull()?.SetActive(true);

        var vSelected = DeselectSmithyItems();
        Callback? onFinish = null;

        // In the equip mode, the player was not working on an item.
        if (vSelected != null && !IsEquipMode)
            onFinish = CreateEventDelegate(this, nameof(FocusItem), vSelected.a_lGUID);

        InitChar();
        InitInventoryType(onFinish);
    }

    /// <summary>Deselects the items on all panels. Returns the one on which the player was working, or null.</summary>
    private KQ_GearItem? DeselectSmithyItems()
    {
        var vSelected = m_vTargetItem;

        // While an option is moved from one item to another, m_vTargetItem is null. As soon as the player has chosen a
        // material, they are working on the base item, which gets the option.
        if (OptionPanel?.GetItemINFO(KQ_OptionChangeDataType.material_item) != null)
            vSelected ??= OptionPanel.GetItemINFO(KQ_OptionChangeDataType.base_item);

        MixPanel?.CloseOnClear();
        TranscendPanel?.CloseOnClear();
        ReinforcePanel?.a_vItem = null;
        OptionPanel?.Init();
        m_vTargetItem = null;
        return vSelected;
    }

    /// <summary>Moves the keyboard focus to an item, whose place in the list may have changed.</summary>
    public void FocusItem(long lGUID)
    {
        if (FindSlot(lGUID) is { } vSlot)
            FocusOrder.MoveFocusTo(vSlot.Owner);
    }

    // The list calls the following methods when the player clicks an item.

    public void OnClickGrowItem(KQ_ItemCtrl vCtrl) => GrowPanel?.ToggleMaterial(vCtrl);

    public void OnClickMixItem(KQ_ItemCtrl vCtrl) => SelectMaterial(MixPanel, vCtrl);

    public void OnClickTranscendItem(KQ_ItemCtrl vCtrl) => SelectMaterial(TranscendPanel, vCtrl);

    public void OnClickOption(KQ_ItemCtrl vCtrl) => OptionPanel?.ResetItem(vCtrl);

    /// <summary>Called when the player clicks one of the two selected items on the panel that moves options.</summary>
    /// <param name="vIndexCtrl">Has the index 0 for the item that gets the option, or 1 for the material.</param>
    public void OnClickPickItem(KQ_IndexCtrl? vIndexCtrl, KQ_ItemCtrl? vCtrl)
    {
        if (!vIndexCtrl.Exists() || vCtrl.OrNull()?.a_vItem is not { } vItem)
            return;

        m_vTabItemList.Find(vSlot => vSlot.a_vItem == vItem)?.SetMaterialSetEnabled(false);
        OptionPanel?.ResetPickItem(vCtrl!, vIndexCtrl.a_iIndex);
    }

    /// <summary>
    /// Lets the player click the items of the list and the checkboxes of the grades, or ignores clicks while an item is
    /// levelled up. Both can be clicked again as soon as the list is filled.
    /// </summary>
    public void OnGrowthCollider(bool bActive)
    {
        foreach (var vSlot in m_vTabItemList)
            vSlot.Owner.Get<TouchArea>().OrNull()?.Enabled = bActive;

        foreach (var vCheckbox in GrowPanel?.m_vPopupAutoRegCheckBox ?? [])
            vCheckbox.Owner.Get<TouchArea>().OrNull()?.Enabled = bActive;
    }

    /// <summary>Opens the popup that makes room in the current tab by levelling up many items at once.</summary>
    public void TryOrganizeMaterialsOpen()
    {
        DestroyUI(m_vOgranizeMatrialsPopupUI);
        var hasGear = m_eTabType < KQ_ItemTabType.costume;
        if (!hasGear)
            return;

        var vPopup = AddPopup<KQ_OrganizeMaterialsCtrl>(KQ_Constant.m_strOrganizeMaterialsPopupUI).OrNull();
        m_vOgranizeMatrialsPopupUI = vPopup?.Owner;

        // The popup replaces the argument with true if it has changed any items.
        var onClose = CreateEventDelegate(this, nameof(DoOrganizeMaterialsClose), false);
        vPopup?.ResetCTRL(m_eTabType, onClose);
    }

    public void DoOrganizeMaterialsClose(bool bRefresh)
    {
        if (!bRefresh || Owner.IsPendingDestroy)
            return;

        // The item whose details are shown may have been used up.
        CloseItemPopups();
        Start(InitScrollView(onFinish: null));
    }

    // Animations of the materials call the following methods when the materials have reached the item.

    public void OnShowMixEffect() => ShowEffect(mix_white_effect, mix_FX, ui_mat_item_set);

    public void OnShowAdvancementEffect() => ShowEffect(advancement_white_effect, advencement_FX, img_elemental_stone);

    public void OnShowTranscendEffect() => ShowEffect(transcend_white_effect, transcend_FX, ui_mat_transcend_item_set);

    /// <summary>Moves the picture of a material back to where its animation starts.</summary>
    public void ResetMaterialItem(SceneObject? vOBJ)
    {
        if (vOBJ.Exists())
            ItemHeading.ResetTweens(vOBJ);
    }

    /// <summary>
    /// Selects the clicked item as material. A second click deselects it. Does nothing if another item is selected.
    /// </summary>
    private static void SelectMaterial(PairPanel? vPanel, KQ_ItemCtrl vCtrl)
    {
        if (vPanel == null || vCtrl.a_vItem is not KQ_GearItem vItem)
            return;

        var vSelected = vPanel.SelectedMaterial;
        if (vSelected != null && vSelected != vItem)
            return;

        var isSelected = vSelected == null;
        vPanel.SetMaterial(vItem, isSelected);
        vCtrl.SetMaterialSetEnabled(isSelected);
        vPanel.ResetINFO();

        // Move the focus to the start button, except for transcending: that costs a lot and starts without a question,
        // so pressing Enter twice must not be enough.
        var bLeadsOn = isSelected && vPanel is not KQ_TranscendItemCtrl;
        if (bLeadsOn)
            FocusOrder.MoveFocusTo(vPanel.m_vStartBtn.m_vButton.Owner);
    }

    /// <summary>Returns the slot of the list that shows an item, or null.</summary>
    private KQ_ItemCtrl? FindSlot(long lGUID) => m_vTabItemList.Find(vSlot => vSlot.a_vItem?.a_lGUID == lGUID);

    private T? GetPanel<T>(KQ_InventoryTabType eType)
        where T : Component => GetInventoryTabList(eType)?.Get<T>().OrNull();

    /// <summary>
    /// Opens the panel for a kind of work on an item. Does nothing if the smithy cannot do this work.
    /// </summary>
    /// <param name="onCheck">Returns true if the smithy can do this work on the item.</param>
    /// <param name="onInitPanel">Shows the selected item on the panel.</param>
    private void OpenMode(
        KQ_InventoryType eType,
        KQ_GearItem? vItem,
        Predicate<KQ_GearItem> onCheck,
        Action onInitPanel
    )
    {
        if (vItem == null || !onCheck(vItem))
            return;

        m_vTargetItem = vItem;
        vItem.UpdateSTATs();
        onInitPanel();
        SetInventoryType(eType);
    }

    private void ResetGrowItemINFO() => GrowPanel?.a_vItem = m_vTargetItem;

    private void ResetMixItemINFO() => InitPairPanel(MixPanel);

    private void ResetTranscendINFO() => InitPairPanel(TranscendPanel);

    private void ResetAdvancementINFO()
    {
        AdvancementPanel?.a_vItem = m_vTargetItem;
        AdvancementPanel?.ResetINFO();
    }

    private void ResetReinforceINFO()
    {
        ReinforcePanel?.a_vItem = m_vTargetItem;
        ReinforcePanel?.ResetINFO(bEffect: false, iChange: 0);
    }

    private void InitPairPanel(PairPanel? vPanel)
    {
        vPanel?.a_vItem = m_vTargetItem;
        vPanel?.CloseOnClear();
        vPanel?.ResetINFO();
    }

    /// <summary>Hides the hero's figure, the details of items and the buffs, to make room for a panel.</summary>
    private void HideHeroAndDetails()
    {
        SetActiveAllDetailPopup(false);
        RemoveChar();
        a_vTopMenu.OrNull()?.a_vBuffUI.OrNull()?.SetActive(false);
    }

    /// <summary>Called when the panel of a mode has been shown. Removes what earlier work has left there.</summary>
    private void ResetSmithyPanel(KQ_InventoryType eType)
    {
        GetInventoryObject(mix_FX)?.SetActive(false);
        GetInventoryObject(advencement_FX)?.SetActive(false);
        GetInventoryObject(transcend_FX)?.SetActive(false);

        ResetMaterialPictures();
        MixPanel?.ResetUI();

        // A level-up hides this button.
        GrowPanel?.m_vFastGrowBtn.Owner.SetActive(true);

        // These two modes use no items as material. Their panels need the place of the list.
        if (eType is KQ_InventoryType.advancement or KQ_InventoryType.reinforce)
            GetInventoryTabList(KQ_InventoryTabType.equip)?.SetActive(false);
    }

    /// <summary>
    /// Moves the pictures of the materials back to where they start. They disappear when the work is done, so they are
    /// shown again.
    /// </summary>
    private void ResetMaterialPictures()
    {
        ReadOnlySpan<KQ_InventoryObjectType> vPictures =
        [
            ui_mat_item_set,
            img_elemental_stone,
            ui_mat_transcend_item_set,
        ];
        foreach (var ePicture in vPictures)
        {
            GetInventoryObject(ePicture)?.SetActive(true);
            ResetMaterialItem(GetInventoryObject(ePicture));
        }
    }

    /// <summary>Shows a flash and an effect at the item, and hides the material, which is used up.</summary>
    private void ShowEffect(
        KQ_InventoryObjectType eFlash,
        KQ_InventoryObjectType eEffect,
        KQ_InventoryObjectType eMaterial
    )
    {
        GetInventoryObject(eFlash)?.Get<FadeTween>().OrNull()?.Restart();
        GetInventoryObject(eEffect)?.SetActive(true);
        ResetMaterialItem(GetInventoryObject(eMaterial));
        GetInventoryObject(eMaterial)?.SetActive(false);
    }

    /// <summary>
    /// Deselects all items, because the list is about to be filled again and its slots may then show other items.
    /// </summary>
    private void DeselectAllItems()
    {
        GrowPanel?.DeselectMaterials();
        SellPanel?.a_vSellItemList.Clear();
    }

    /// <summary>Returns true if the item is selected on the panel that moves options.</summary>
    private bool IsPickedForOptionChange(KQ_GearItem vItem) =>
        vItem == OptionPanel?.GetItemINFO(KQ_OptionChangeDataType.base_item)
        || vItem == OptionPanel?.GetItemINFO(KQ_OptionChangeDataType.material_item);

    /// <summary>Returns the text that explains why the list has no material for the current work.</summary>
    private string GetNoMaterialText()
    {
        var hasLockedMaterial = ItemsOfTab.Any(vItem =>
            vItem.a_bLock && IsSuitable(m_eInvenType, vItem, m_vTargetItem)
        );
        if (hasLockedMaterial)
            return Localization.Get("text_key_smith_empty_locked");

        return m_eInvenType switch
        {
            KQ_InventoryType.grow => Localization.Get("text_key_smith_empty_grow"),
            KQ_InventoryType.option_change => Localization.Get("text_key_smith_empty_option"),
            KQ_InventoryType.transcend when m_vTargetItem != null => Localization.Format(
                "text_key_smith_empty_transcend",
                KQ_TranscendItemCtrl.GetSetName(m_vTargetItem)
            ),
            KQ_InventoryType.mix when m_vTargetItem != null => GetNothingToCombineText(m_vTargetItem),
            _ => "",
        };
    }

    private static string GetNothingToCombineText(KQ_GearItem vTarget)
    {
        var isHighestGrade = vTarget.a_eGrade == KQ_ItemGradeType.imperishability;
        return Localization.Format(
            isHighestGrade ? "text_key_smith_empty_combine" : "text_key_smith_empty_mix",
            SmithyTexts.GetGradeName(vTarget.a_eGrade),
            SmithyTexts.GetPartName(vTarget)
        );
    }
}
