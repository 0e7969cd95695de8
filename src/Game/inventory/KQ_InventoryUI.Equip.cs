namespace Orvane.Game;

// The hero's equipment: the ten slots around the figure, the three gear sets, chemistry and stats.
public partial class KQ_InventoryUI
{
    private const float Percent = 100;

    /// <summary>The ten item slots around the figure. The index is a <see cref="KQ_EquipPart"/>.</summary>
    public SceneObject?[]? m_vEquipSlot;

    /// <summary>Toggles that select a gear set. The index is a <see cref="KQ_GearSetType"/>.</summary>
    public SceneObject?[]? m_vEquipSlotBtnSet;

    /// <summary>Icons of the elements with chemistry. The index is a <see cref="KQ_ElementType"/>.</summary>
    public SceneObject?[]? m_vChemiIcon;

    /// <summary>Chemistry bonuses in percent. The index is a <see cref="KQ_ElementType"/>.</summary>
    public Label?[]? m_vChemiValue;

    /// <summary>A text that is shown instead of the icons if the equipment has no chemistry.</summary>
    public SceneObject? m_vNoChemi;

    public Label? m_vAttack;
    public Label? m_vDefense;
    public Label? m_vHP;

    /// <summary>The equipment that the screen shows. It differs from the hero's until the screen is updated.</summary>
    private StateHash m_vShownGear;

    private StateHash CurrentGear
    {
        get
        {
            var vHash = new StateHash();
            vHash.AddGear(a_vCharacterDB);
            return vHash;
        }
    }

    public virtual SceneObject? GetEquipSlot(KQ_EquipPart ePart) => m_vEquipSlot.At((int)ePart).OrNull();

    public virtual SceneObject? GetEquipSlotBtnSet(KQ_GearSetType eSet) => m_vEquipSlotBtnSet.At((int)eSet).OrNull();

    /// <summary>
    /// Shows the equipment of the current gear set, its chemistry (a bonus for items of the same element), and the
    /// hero's costumes.
    /// </summary>
    public void InitEquipSlot()
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            if (GetEquipSlot(ePart)?.Get<KQ_ItemCtrl>() is not { } vSlot)
                continue;

            vSlot.ResetToEmpty();
            if (a_vCharacterDB?.GetGearItem(ePart) is { } vEquipped)
            {
                vSlot.ShowEquipped(vEquipped, a_vCharacterDB);

                // A click on the slot opens the details of this item.
                vSlot.a_vItem = vEquipped;
            }
        }

        MarkChosenItem();
        UpdateChemiIcon();
        ResetCostumeSlot();
    }

    /// <summary>Switches the toggle of the current gear set on.</summary>
    public void ResetToggle() =>
        GetEquipSlotBtnSet(a_vCharacterDB?.a_eGearSetID ?? default)?.Get<Toggle>().OrNull()?.Value = true;

    /// <summary>Called when the player clicks the toggle of a gear set.</summary>
    public void OnEquipSlotSetChange(SceneObject? vToggle)
    {
        int iSet = Array.IndexOf(m_vEquipSlotBtnSet ?? [], vToggle);
        if (iSet < 0)
            return;

        if ((KQ_GearSetType)iSet != a_vCharacterDB?.a_eGearSetID)
            Start(ChangeGearSet((byte)iSet));
    }

    public void OnFinishedGearSetChange()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        Sounds.Play("ui_equip");
        SetActiveAllDetailPopup(false);
        InitEquipSlot();
        m_vMainChar.OrNull()?.ResetGEARs();
        string strNotice = Localization.Format("text_key_ui_equipslot_change", (int)vDB.a_eGearSetID + 1);
        InitInventoryType(m_eInvenType, CreateEventDelegate(this, nameof(DoMessageBox), strNotice));
    }

    /// <summary>Equips the slot's item, or takes it off if it is equipped in the current gear set.</summary>
    public void OnEquipPopup(SceneObject? vSlot)
    {
        if (FindItemIn(vSlot) is not { a_vItemData: { } vItemData } vItem)
            return;

        m_vTargetItem = vItem;
        if (a_vCharacterDB?.CheckClassCode(vItemData.a_iClassCode) == true)
            DoAPI_ITEM_EQUIP(bAllRelease: false, bEquip: vItem.a_bEquip != KQ_EquipType.currentslot);
        else
            ShowMessage(Localization.Get("text_key_ui_item_notequip"));
    }

    /// <summary>Asks whether to take the slot's item out of all gear sets.</summary>
    public void OnAllReleasePopup(SceneObject? vSlot)
    {
        if (FindItemIn(vSlot) is not { } vItem)
            return;

        m_vTargetItem = vItem;
        InventoryMessageBox(
            Localization.Get("text_key_all_release_gear"),
            CreateEventDelegate(this, nameof(OnAllSetReleaseMeshPart))
        );
    }

    public void OnAllSetReleaseMeshPart()
    {
        DoAPI_ITEM_EQUIP(bAllRelease: true, bEquip: false);
        CloseItemPopups();
    }

    /// <summary>Equips the target item, or takes it off.</summary>
    /// <param name="bAllRelease">
    /// True to take the item out of all gear sets. Then the other parameter is ignored.
    /// </param>
    /// <param name="bEquip">True to equip the item, false to take it off.</param>
    public void DoAPI_ITEM_EQUIP(bool bAllRelease, bool bEquip)
    {
        if (m_vTargetItem is not { a_vItemData: { } vItemData } vItem || a_vCharacterDB is not { } vDB)
            return;

        const long NoItem = 0;
        bool isTakenOff = bAllRelease || !bEquip;
        if (isTakenOff)
        {
            Start(Account.DoAPI_ITEM_EQUIP(bAllRelease, lEquipSerialNo: NoItem, lReleaseSerialNo: vItem.a_lGUID));
            return;
        }

        var vReplaced = vDB.GetGearItem(vItemData.a_eEquipPartID);
        Start(
            Account.DoAPI_ITEM_EQUIP(
                bAllRelease: false,
                lEquipSerialNo: vItem.a_lGUID,
                lReleaseSerialNo: vReplaced?.a_lGUID ?? NoItem
            )
        );
    }

    public void OnAPI_ITEM_EQUIP_COMPLETE() => OnAPIItemEquipComplete();

    public void OnAPIItemEquipComplete()
    {
        Sounds.Play("ui_equip");
        CloseItemPopups();
        m_vTargetItem = null;

        // Equipped items cannot be sold, so the list of items for sale has changed.
        if (m_eInvenType == KQ_InventoryType.sell_all)
            Start(InitScrollView(onFinish: null));
        UpdateListItem();
    }

    /// <summary>
    /// Shows the chemistry bonus of each element, or a text if there is none. Equipped items of the same element form
    /// lines, and more lines give a higher bonus.
    /// </summary>
    public void UpdateChemiIcon()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        // The hero's chemistry may have been computed for another gear set.
        vDB.UpdateItemSTATs();
        bool hasChemistry = false;
        foreach (var (iElement, iLineCount) in vDB.a_vChemiLines.Index())
        {
            // The id of a row in this table is the number of lines.
            var vBonus = iLineCount == 0 ? null : KQ_ItemChemiData.GetData(iLineCount);
            m_vChemiIcon.At(iElement).OrNull()?.SetActive(vBonus != null);
            if (vBonus == null)
                continue;

            hasChemistry = true;
            float fPercent = MathF.Round(vBonus.a_fChemiRate * Percent, 1);
            ResetFormatKEY(m_vChemiValue.At(iElement), "text_key_ui_format_val_rate", fPercent);
        }

        GetInventoryObject(KQ_InventoryObjectType.chemi_title)?.SetActive(hasChemistry);
        m_vNoChemi.OrNull()?.SetActive(!hasChemistry);
    }

    public void ResetChemistrySet()
    {
        var vView = GetInventoryObject(KQ_InventoryObjectType.ui_chemistry);
        vView?.SetActive(IsEquipMode);
        if (IsEquipMode)
            vView?.Find<KQ_ChemistrySetEffectCtrl>(alsoInactive: true).OrNull()?.ResetUI();
    }

    /// <summary>Shows the hero's attack, defence and health.</summary>
    public void InitCharInfo()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        ResetWealth(m_vAttack, vDB.GetSTAT(KQ_StatType.AP));
        ResetWealth(m_vDefense, vDB.GetSTAT(KQ_StatType.DP));
        ResetWealth(m_vHP, vDB.GetSTAT(KQ_StatType.HP));
    }

    /// <summary>
    /// Updates the screen if the hero's equipment has changed. Besides this screen, the prompt that suggests newly
    /// found items can change it.
    /// </summary>
    private void UpdateIfGearChanged()
    {
        if (m_vShownGear.Equals(CurrentGear))
            return;

        m_vShownGear = CurrentGear;
        CloseItemPopups();
        m_vMainChar.OrNull()?.ResetGEARs();
        RedrawHero();
        RedrawSlots();
        UpdateListedItems();
    }

    private void BindEquipSlots()
    {
        foreach (var vSlot in m_vEquipSlot ?? [])
            vSlot.OrNull()?.Get<Button>()?.Clicked.Add(new Callback(this, nameof(OnEquipSlotDetail), vSlot));
    }

    private IEnumerator ChangeGearSet(byte btSet)
    {
        yield return Account.DoAPI_GEARSET_CHANGE(btSet, CreateEventDelegate(this, nameof(OnFinishedGearSetChange)));

        // If the call has failed, the toggle of the old gear set must be on again.
        ResetToggle();
    }
}
