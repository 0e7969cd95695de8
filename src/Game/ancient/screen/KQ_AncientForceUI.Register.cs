namespace Orvane.Game;

// Registering items for the shown set, which uses them up.
public partial class KQ_AncientForceUI
{
    /// <summary>Items that the player can register.</summary>
    [Needed]
    public ListView m_vRegistrableItems = null!;

    /// <summary>Flashes on the slots of the items, by <see cref="KQ_EquipPart"/>.</summary>
    public SceneObject[] m_vRegistItemEffect = [];

    /// <summary>
    /// Effect that plays together with the flashes. It calls <see cref="OnSaveItemEnd"/> when it ends.
    /// </summary>
    [Needed]
    public SceneObject m_vRegistEffect = null!;

    // The items that the player has selected to register, by KQ_EquipPart. Their slots cannot be remembered, because
    // the list uses them for other items when it scrolls.
    private readonly KQ_GearItem?[] m_vSelectedItems = new KQ_GearItem?[(int)KQ_EquipPart.count];

    /// <summary>The hero's items that can be registered for the shown set.</summary>
    private IEnumerable<KQ_GearItem> RegistrableItems
    {
        get
        {
            var vHero = Hero;
            var vProgress = ShownProgress;
            foreach (var vItem in vHero.a_vITEMs.OfType<KQ_GearItem>())
            {
                if (!AncientSets.CanRegister(vHero, vItem, vProgress.a_iSetGroupID))
                    continue;

                var isRegistered = KQ_AncientForce.IsRegPart((KQ_EquipPart)PartOf(vItem), vProgress.a_eRegPart);
                if (!isRegistered)
                    yield return vItem;
            }
        }
    }

    /// <summary>
    /// Called when the player clicks an item in the list. Selects it instead of another item for the same part, or
    /// deselects it.
    /// </summary>
    public void ResetItemInfo(KQ_ItemCtrl vCtrl)
    {
        if (vCtrl.a_vItem is not KQ_GearItem vItem)
            return;

        var iPart = PartOf(vItem);
        var isDeselected = m_vSelectedItems[iPart] == vItem;
        m_vSelectedItems[iPart] = isDeselected ? null : vItem;
        ShowSelectedItems();
    }

    /// <summary>Deselects all items.</summary>
    public void SaveReadyItemClear()
    {
        Array.Clear(m_vSelectedItems);
        m_bAutoRot = false;
    }

    /// <summary>Called by the button. Asks whether to register the selected items.</summary>
    public void AncientItemSave()
    {
        if (Array.Exists(m_vSelectedItems, vItem => vItem != null))
            AncientMessageBox(Localization.Get("text_key_ui_reg_skill_open_item"), nameof(OnRegistItem));
        else
            AncientMessageBox(Localization.Get("text_key_ui_reg_skill_open_item_shortage"));
    }

    /// <summary>Called when the effect has ended.</summary>
    public void OnSaveItemEnd()
    {
        ResetInforMation();
        OnEnableUICamera();
    }

    private static int PartOf(KQ_GearItem vItem) => (int)vItem.a_vItemData!.a_eEquipPartID;

    /// <summary>
    /// Sorts the items by part. For each part, the highest level comes first, and then the better item.
    /// </summary>
    private static int CompareITEM(KQ_GearItem vOne, KQ_GearItem vTwo)
    {
        var iPartOrder = PartOf(vOne).CompareTo(PartOf(vTwo));
        if (iPartOrder != 0)
            return iPartOrder;

        var iLevelOrder = vTwo.a_iUpgrade.CompareTo(vOne.a_iUpgrade);
        return iLevelOrder != 0 ? iLevelOrder : KQ_ShiftItemMGR.a_inst.CompareITEM(vTwo, vOne);
    }

    /// <summary>Lists the items, and deselects all.</summary>
    private void ResetInventoryItem()
    {
        var vItems = RegistrableItems.Order(Comparer<KQ_GearItem>.Create(CompareITEM)).ToList();
        Array.Clear(m_vSelectedItems);
        m_vAncientForceSkillCtrl.a_bAncentItme = vItems.Count > 0;
        m_vRegistrableItems.Show<KQ_ItemCtrl, KQ_GearItem>(vItems, FillSlot);
        m_vRegistrableItems.Scroll.ResetToStart();
    }

    /// <summary>Marks the selected items in the list, and shows them with the set.</summary>
    private void ShowSelectedItems()
    {
        m_vRegistrableItems.Refresh();
        m_vAncientForceSkillCtrl.ResetAncientName(m_vSelectedItems.Count(vItem => vItem != null));
        EquipItem();
    }

    private void FillSlot(KQ_ItemCtrl vSlot, KQ_GearItem vItem)
    {
        vSlot.ResetToEmpty();
        vSlot.a_eUIType = KQ_EventUIType.ancientforce;
        vSlot.ResetITEM(vItem, KQ_InventoryIconType.small);
        vSlot.AncientForceEquipItem(m_vSelectedItems[PartOf(vItem)] == vItem);
    }

    /// <summary>Registers the selected items.</summary>
    private void OnRegistItem()
    {
        var eParts = ShownProgress.a_eRegPart;
        foreach (var vItem in m_vSelectedItems.OfType<KQ_GearItem>())
            eParts |= KQ_AncientForce.EquipPartToAncientPartFlag((KQ_EquipPart)PartOf(vItem));

        var lSerials = Array.ConvertAll(m_vSelectedItems, vItem => vItem?.a_lGUID ?? 0);
        var onRegistered = CreateEventDelegate(this, nameof(ItemRegistCheck));
        StartWithInputLocked(Account.DoAPI_SAVE_ITEM_ANCIENT(GetCurrentGroupID(), eParts, lSerials, onRegistered));
    }

    /// <summary>Called when the service has registered the items.</summary>
    private void ItemRegistCheck()
    {
        ResetRegistItemEffect();
        PlayRegistItemEffect();
    }

    private void ResetRegistItemEffect() => m_vRegistItemEffect.HideAll();

    private void PlayRegistItemEffect()
    {
        for (var i = 0; i < m_vSelectedItems.Length; i++)
        {
            if (m_vSelectedItems[i] != null)
                m_vRegistItemEffect[i].SetActive(true);
        }

        PlayWithInputOff(m_vRegistEffect);
    }

    /// <summary>
    /// Plays an effect, and switches the input off. When the effect ends, it hides itself and calls a method that
    /// switches the input on again.
    /// </summary>
    private void PlayWithInputOff(SceneObject vEffect)
    {
        OnDisableUICamera();
        vEffect.SetActive(false);
        vEffect.SetActive(true);
    }

    /// <summary>Shows a message, or asks a question.</summary>
    /// <param name="strOperation">Name of the method that runs if the answer is yes. Null for a message.</param>
    private void AncientMessageBox(string strText, string? strOperation = null)
    {
        if (strOperation == null)
            ShowMessage(strText);
        else
            AskToConfirm(strText, CreateEventDelegate(this, strOperation));
    }
}
