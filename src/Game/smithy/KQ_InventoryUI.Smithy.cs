using static Orvane.Game.KQ_InventoryUI.KQ_InventoryObjectType;

namespace Orvane.Game;

// The inventory as the smithy's host: opening and leaving its modes, and picking materials from the list.
public partial class KQ_InventoryUI
{
    private SceneObject? m_vOgranizeMatrialsPopupUI;

    /// <summary>Whether the target is still fit for the work that it was chosen for.</summary>
    private Predicate<KQ_GearItem>? m_isWorkable;

    public KQ_GrowItemCtrl? GrowPanel => PanelOn<KQ_GrowItemCtrl>(KQ_InventoryTabType.grow);

    public KQ_MixItemCtrl? MixPanel => PanelOn<KQ_MixItemCtrl>(KQ_InventoryTabType.mix);

    public KQ_AdvancementItemCtrl? AdvancementPanel => PanelOn<KQ_AdvancementItemCtrl>(KQ_InventoryTabType.advancement);

    public KQ_TranscendItemCtrl? TranscendPanel => PanelOn<KQ_TranscendItemCtrl>(KQ_InventoryTabType.transcend);

    public KQ_ReinforceItemCtrl? ReinforcePanel => PanelOn<KQ_ReinforceItemCtrl>(KQ_InventoryTabType.reinforce);

    public KQ_OptionChangeCtrl? OptionPanel => PanelOn<KQ_OptionChangeCtrl>(KQ_InventoryTabType.option_change);

    public void OnGrowItem(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.grow, ItemOf(vSlot), Growth.CanGrow, ResetGrowItemINFO);

    public void OnMixItem(SceneObject? vSlot)
    {
        if (ItemOf(vSlot) is not { } vItem || !Smithing.CanMix(vItem))
            return;

        if (vItem.a_bEquip != KQ_EquipType.none)
            DoMessageBox(Localization.Get("text_key_ui_inven_mix_error_equip"));
        else if (vItem.a_bLock)
            DoMessageBox(Localization.Get("text_key_ui_inven_mix_error_lock"));
        else
            OpenMode(KQ_InventoryType.mix, vItem, Smithing.CanMix, ResetMixItemINFO);
    }

    public void OnAdvancement(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.advancement, ItemOf(vSlot), Smithing.CanAdvance, ResetAdvancementINFO);

    public void OnTranscend(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.transcend, ItemOf(vSlot), Smithing.CanTranscend, ResetTranscendINFO);

    public void OnReinforce(SceneObject? vSlot) =>
        OpenMode(KQ_InventoryType.reinforce, ItemOf(vSlot), _ => true, ResetReinforceINFO);

    /// <summary>Whether the hero has another item that this work could use up.</summary>
    public bool HasPartner(KQ_InventoryType eMode, KQ_GearItem vItem) =>
        a_vCharacterDB
            ?.a_vITEMs.OfType<KQ_GearItem>()
            .Any(vOther => TabOf(vOther) == TabOf(vItem) && IsListed(eMode, vOther, vItem)) == true;

    /// <summary>For the lesson on growing, which has opened the cape's details.</summary>
    public void OnGrowCloak() => OnGrowItem(m_vTutorialITEM.OrNull()?.Owner);

    public void OnActiveItemScrollView(bool bShow)
    {
        m_vItemScrollview.SetActive(bShow);
        ShowWhetherEmpty();
    }

    /// <summary>Unlike the other modes this one keeps the item tabs, since its two items may be of any.</summary>
    public void OnClickOptionChange() => OpenOptionChange(null);

    private void OpenOptionChange(Callback? onFinish)
    {
        if (a_vTopMenu.OrNull() is { } vBar)
        {
            vBar.a_eMenuType = KQ_MenuStyle.Inventory;
            vBar.ResetMenuStyle();
            vBar.ResetTitleText("text_key_ui_option_change");
        }

        (m_eInvenType, m_vTargetItem) = (KQ_InventoryType.option_change, null);
        ClearTheStage();
        ResetChemistrySet();
        GetInventoryTabList(KQ_InventoryTabType.characterinfo)?.SetActive(false);
        GetInventoryTabList(KQ_InventoryTabType.option_change)?.SetActive(true);
        OptionPanel?.Init();
        Start(InitScrollView(onFinish));
    }

    public void SetInventoryType(KQ_InventoryType eType)
    {
        ClearTheStage();
        if (eType != KQ_InventoryType.equip)
            m_eTabType = TabOf(m_vTargetItem) ?? m_eTabType;
        InitInventoryType(eType, CreateEventDelegate(this, nameof(BeginList)));
    }

    /// <summary>The player is to pick one.</summary>
    public void BeginList()
    {
        if (m_eInvenType == KQ_InventoryType.grow)
            GrowPanel?.Begin();
        else if (m_eInvenType == KQ_InventoryType.sell_all)
            SellPanel?.Begin();
        else if (m_vTabItemList is [var vFirst, ..])
            FocusOrder.MoveFocusTo(vFirst.Owner);
    }

    public void OnReturnInventoryEquip() => ReturnToBag(nameof(FollowItem));

    /// <param name="strToItem">Takes the serial of the item that the smith has worked on.</param>
    private void ReturnToBag(string strToItem)
    {
        OnEnableUICamera();
        HideItemResults();
        MixPanel?.CloseOnClear();
        TranscendPanel?.CloseOnClear();
        ReinforcePanel?.a_vItem = null;
        if (OptionPanel?.GetItemINFO(KQ_OptionChangeDataType.material_item) != null)
            m_vTargetItem ??= OptionPanel.GetItemINFO(KQ_OptionChangeDataType.base_item);
        OptionPanel?.Init();
        a_vTopMenu.OrNull()?.a_vBuffUI.OrNull()?.SetActive(true);
        var onFinish =
            IsEquipMode || m_vTargetItem == null ? null : CreateEventDelegate(this, strToItem, m_vTargetItem.a_lGUID);
        (m_vTargetItem, m_isWorkable) = (null, null);
        InitChar();
        InitInventoryType(onFinish);
    }

    /// <summary>The smith's work may have given the item another place in the list.</summary>
    public void FollowItem(long lGUID)
    {
        if (SlotOf(lGUID) is { } vSlot)
            FocusOrder.MoveFocusTo(vSlot.Owner);
    }

    /// <summary>What the smith has made wants to be looked at, put on, or worked on further.</summary>
    public void OpenItem(long lGUID)
    {
        if (SlotOf(lGUID) is { } vSlot)
            FocusOrder.MoveFocusAndClick(vSlot.Owner);
    }

    public void OnClickGrowItem(KQ_ItemCtrl vCtrl) => GrowPanel?.Flip(vCtrl);

    public void OnClickMixItem(KQ_ItemCtrl vCtrl) => PickSecondItem(MixPanel, vCtrl);

    public void OnClickTranscendItem(KQ_ItemCtrl vCtrl) => PickSecondItem(TranscendPanel, vCtrl);

    public void OnClickOption(KQ_ItemCtrl vCtrl) => OptionPanel?.ResetItem(vCtrl);

    public void OnClickPickItem(KQ_IndexCtrl? vIndexCtrl, KQ_ItemCtrl? vCtrl)
    {
        if (!vIndexCtrl.Exists() || vCtrl.OrNull()?.a_vItem is not { } vItem)
            return;

        m_vTabItemList.Find(vSlot => vSlot.a_vItem == vItem)?.SetMaterialSetEnabled(false);
        OptionPanel?.ResetPickItem(vCtrl!, vIndexCtrl.a_iIndex);
    }

    /// <summary>Lets the list and the grade ticks take touches, or not. Every fill ends by switching them on.</summary>
    public void OnGrowthCollider(bool bActive)
    {
        foreach (var vSlot in m_vTabItemList)
            vSlot.Owner.Get<TouchArea>().OrNull()?.Enabled = bActive;
        foreach (var vTick in GrowPanel?.m_vPopupAutoRegCheckBox ?? [])
            vTick.Owner.Get<TouchArea>().OrNull()?.Enabled = bActive;
    }

    public void TryOrganizeMaterialsOpen()
    {
        DestroyUI(m_vOgranizeMatrialsPopupUI);
        if (m_eTabType >= KQ_ItemTabType.costume)
            return;

        var vPopup = AddPopup<KQ_OrganizeMaterialsCtrl>(KQ_Constant.m_strOrganizeMaterialsPopupUI).OrNull();
        m_vOgranizeMatrialsPopupUI = vPopup?.Owner;
        vPopup?.ResetCTRL(m_eTabType, CreateEventDelegate(this, nameof(DoOrganizeMaterialsClose), false));
    }

    public void DoOrganizeMaterialsClose(bool bRefresh)
    {
        if (bRefresh && !Owner.IsPendingDestroy)
            Start(InitScrollView(null));
    }

    public void OnShowMixEffect() => ShowEffect(mix_white_effect, mix_FX, ui_mat_item_set);

    public void OnShowAdvancementEffect() => ShowEffect(advancement_white_effect, advencement_FX, img_elemental_stone);

    public void OnShowTranscendEffect() => ShowEffect(transcend_white_effect, transcend_FX, ui_mat_transcend_item_set);

    public void ResetMaterialItem(SceneObject? vOBJ)
    {
        if (vOBJ.Exists())
            ItemHeading.Rewind(vOBJ);
    }

    private static void PickSecondItem(PairPanel? vPanel, KQ_ItemCtrl vCtrl)
    {
        if (vPanel == null || vCtrl.a_vItem is not KQ_GearItem vItem || (vPanel.Chosen ?? vItem) != vItem)
            return;

        (vPanel.a_vMatItem, vPanel.a_bOnMatItem) = (vItem, vPanel.Chosen == null);
        vCtrl.SetMaterialSetEnabled(vPanel.a_bOnMatItem);
        vPanel.ResetINFO();
        if (vPanel.a_bOnMatItem)
            FocusOrder.MoveFocusTo(vPanel.m_vStartBtn.m_vButton.Owner);
    }

    private KQ_ItemCtrl? SlotOf(long lGUID) => m_vTabItemList.Find(vSlot => vSlot.a_vItem?.a_lGUID == lGUID);

    private T? PanelOn<T>(KQ_InventoryTabType eType)
        where T : Component => GetInventoryTabList(eType)?.Get<T>().OrNull();

    private void OpenMode(
        KQ_InventoryType eType,
        KQ_GearItem? vItem,
        Predicate<KQ_GearItem> onApplies,
        Action onHandOver
    )
    {
        if (vItem == null || !onApplies(vItem))
            return;

        // He may be striking on from the item's own window, and here the first button costs something.
        MisclickGuard.NotePayment();
        (m_vTargetItem, m_isWorkable) = (vItem, onApplies);
        vItem.UpdateSTATs();
        onHandOver();
        SetInventoryType(eType);
    }

    private void ResetGrowItemINFO() => GrowPanel?.a_vItem = m_vTargetItem;

    private void ResetMixItemINFO() => HandOver(MixPanel);

    private void ResetTranscendINFO() => HandOver(TranscendPanel);

    private void ResetAdvancementINFO()
    {
        AdvancementPanel?.a_vItem = m_vTargetItem;
        AdvancementPanel?.ResetINFO();
    }

    private void ResetReinforceINFO()
    {
        ReinforcePanel?.a_vItem = m_vTargetItem;
        ReinforcePanel?.ResetINFO(false, 0);
    }

    private void HandOver(PairPanel? vPanel)
    {
        vPanel?.a_vItem = m_vTargetItem;
        vPanel?.CloseOnClear();
        vPanel?.ResetINFO();
    }

    private void ClearTheStage()
    {
        SetActiveAllDetailPopup(false);
        RemoveChar();
        a_vTopMenu.OrNull()?.a_vBuffUI.OrNull()?.SetActive(false);
    }

    /// <summary>
    /// The mode's panel has just been shown: its effects and material pictures go back to their start.
    /// </summary>
    private void ResetSmithyPanel(KQ_InventoryType eType)
    {
        foreach (var eEffect in (ReadOnlySpan<KQ_InventoryObjectType>)[mix_FX, advencement_FX, transcend_FX])
            GetInventoryObject(eEffect)?.SetActive(false);
        foreach (
            var eMaterial in (ReadOnlySpan<KQ_InventoryObjectType>)
                [ui_mat_item_set, img_elemental_stone, ui_mat_transcend_item_set]
        )
        {
            GetInventoryObject(eMaterial)?.SetActive(true);
            ResetMaterialItem(GetInventoryObject(eMaterial));
        }

        MixPanel?.ResetUI();
        GrowPanel?.m_vFastGrowBtn.Owner.SetActive(true);

        // These two take no materials, and have better use for the list's place.
        if (eType is KQ_InventoryType.advancement or KQ_InventoryType.reinforce)
            GetInventoryTabList(KQ_InventoryTabType.equip)?.SetActive(false);
    }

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

    /// <summary>The list is about to hand out its slots anew.</summary>
    private void ForgetPickedSlots()
    {
        GrowPanel?.Forget();
        SellPanel?.a_vSellItemList.Clear();
    }

    private bool IsPickedForOptionChange(KQ_GearItem vItem) =>
        vItem == OptionPanel?.GetItemINFO(KQ_OptionChangeDataType.base_item)
        || vItem == OptionPanel?.GetItemINFO(KQ_OptionChangeDataType.material_item);

    /// <summary>What the list says in a smithy mode while it is empty.</summary>
    private string NoMaterialText() =>
        (m_eInvenType, m_vTargetItem) switch
        {
            _ when ItemsOfTab.Any(vItem => vItem.a_bLock && IsFit(m_eInvenType, vItem, m_vTargetItem)) =>
                Localization.Get("text_key_smith_empty_locked"),
            (KQ_InventoryType.grow, _) => Localization.Get("text_key_smith_empty_grow"),
            (KQ_InventoryType.option_change, _) => Localization.Get("text_key_smith_empty_option"),
            (KQ_InventoryType.mix, { } vItem) => Localization.Format(
                vItem.a_eGrade == KQ_ItemGradeType.imperishability
                    ? "text_key_smith_empty_combine"
                    : "text_key_smith_empty_mix",
                SmithyTexts.Grade(vItem.a_eGrade),
                SmithyTexts.Part(vItem)
            ),
            (KQ_InventoryType.transcend, { } vItem) => Localization.Format(
                "text_key_smith_empty_transcend",
                KQ_TranscendItemCtrl.SetOf(vItem)
            ),
            _ => "",
        };
}
