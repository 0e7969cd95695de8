namespace Orvane.Game;

// What the hero wears: the ten slots, the three gear sets, chemistry and stats.
public partial class KQ_InventoryUI
{
    private const float Percent = 100;

    /// <summary>The ten item slots round the figure, by <see cref="KQ_EquipPart"/>.</summary>
    public SceneObject?[]? m_vEquipSlot;

    /// <summary>The toggles of the gear sets.</summary>
    public SceneObject?[]? m_vEquipSlotBtnSet;

    /// <summary>By element, like their rates. Their grid packs those that are shown.</summary>
    public SceneObject?[]? m_vChemiIcon;

    public Label?[]? m_vChemiValue;

    /// <summary>Stands in the place of the icons while there is no line.</summary>
    public SceneObject? m_vNoChemi;

    public Label? m_vAttack;
    public Label? m_vDefense;
    public Label? m_vHP;

    private StateHash m_vShownGear;

    private StateHash WornGear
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

    public void InitEquipSlot()
    {
        for (var ePart = KQ_EquipPart.weapon; ePart < KQ_EquipPart.count; ePart++)
        {
            if (GetEquipSlot(ePart)?.Get<KQ_ItemCtrl>() is not { } vSlot)
                continue;

            vSlot.ResetToEmpty();
            if (a_vCharacterDB?.GetGearItem(ePart) is { } vWorn)
            {
                vSlot.ShowEquipped(vWorn, a_vCharacterDB);
                vSlot.a_vItem = vWorn;
            }
        }

        MarkChosenItem();
        UpdateChemiIcon();
        ResetCostumeSlot();
    }

    public void ResetToggle() =>
        GetEquipSlotBtnSet(a_vCharacterDB?.a_eGearSetID ?? default)?.Get<Toggle>().OrNull()?.Value = true;

    public void OnEquipSlotSetChange(SceneObject? vToggle)
    {
        if (
            Array.IndexOf(m_vEquipSlotBtnSet ?? [], vToggle) is >= 0 and var iSet
            && (KQ_GearSetType)iSet != a_vCharacterDB?.a_eGearSetID
        )
        {
            Start(ChangeGearSet((byte)iSet));
        }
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

    /// <summary>Puts the slot's item on, or takes it off if it is worn in the current set.</summary>
    public void OnEquipPopup(SceneObject? vSlot)
    {
        if (ItemOf(vSlot) is not { a_vItemData: { } vRow } vItem)
            return;

        m_vTargetItem = vItem;
        if (a_vCharacterDB?.CheckClassCode(vRow.a_iClassCode) == true)
            DoAPI_ITEM_EQUIP(false, vItem.a_bEquip != KQ_EquipType.currentslot);
        else
            ShowMessage(Localization.Get("text_key_ui_item_notequip"));
    }

    public void OnAllReleasePopup(SceneObject? vSlot)
    {
        if (ItemOf(vSlot) is not { } vItem)
            return;

        m_vTargetItem = vItem;
        InventoryMessageBox(
            Localization.Get("text_key_all_release_gear"),
            CreateEventDelegate(this, nameof(OnAllSetReleaseMeshPart))
        );
    }

    public void OnAllSetReleaseMeshPart()
    {
        DoAPI_ITEM_EQUIP(true, false);
        CloseItemPopups();
    }

    public void DoAPI_ITEM_EQUIP(bool bAllRelease, bool bEquip)
    {
        if (m_vTargetItem is not { a_vItemData: { } vRow } vItem || a_vCharacterDB is not { } vDB)
            return;

        Start(
            bEquip && !bAllRelease
                ? Account.DoAPI_ITEM_EQUIP(false, vItem.a_lGUID, vDB.GetGearItem(vRow.a_eEquipPartID)?.a_lGUID ?? 0)
                : Account.DoAPI_ITEM_EQUIP(bAllRelease, 0, vItem.a_lGUID)
        );
    }

    public void OnAPI_ITEM_EQUIP_COMPLETE() => OnAPIItemEquipComplete();

    public void OnAPIItemEquipComplete()
    {
        Sounds.Play("ui_equip");
        CloseItemPopups();
        m_vTargetItem = null;

        // What may be sold has changed with what is worn.
        if (m_eInvenType == KQ_InventoryType.sell_all)
            Start(InitScrollView(null));
        UpdateListItem();
    }

    public void UpdateChemiIcon()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        // A record holds the chemistry of whichever set was computed last.
        vDB.UpdateItemSTATs();
        bool bAny = false;
        foreach (var (i, iLines) in vDB.a_vChemiLines.Index())
        {
            var vRow = iLines == 0 ? null : KQ_ItemChemiData.GetData(iLines);
            m_vChemiIcon.At(i).OrNull()?.SetActive(vRow != null);
            ResetFormatKEY(
                m_vChemiValue.At(i),
                "text_key_ui_format_val_rate",
                MathF.Round((vRow?.a_fChemiRate ?? 0) * Percent, 1)
            );
            bAny |= vRow != null;
        }

        GetInventoryObject(KQ_InventoryObjectType.chemi_title)?.SetActive(bAny);
        m_vNoChemi.OrNull()?.SetActive(!bAny);
    }

    public void ResetChemistrySet()
    {
        var vView = GetInventoryObject(KQ_InventoryObjectType.ui_chemistry);
        vView?.SetActive(IsEquipMode);
        if (IsEquipMode)
            vView?.Find<KQ_ChemistrySetEffectCtrl>(alsoInactive: true).OrNull()?.ResetUI();
    }

    public void InitCharInfo()
    {
        if (a_vCharacterDB is not { } vDB)
            return;

        ResetWealth(m_vAttack, vDB.GetSTAT(KQ_StatType.AP));
        ResetWealth(m_vDefense, vDB.GetSTAT(KQ_StatType.DP));
        ResetWealth(m_vHP, vDB.GetSTAT(KQ_StatType.HP));
    }

    /// <summary>Gear is also put on where new pieces are offered, over this screen.</summary>
    private void FollowGear()
    {
        if (m_vShownGear.Equals(WornGear))
            return;

        m_vShownGear = WornGear;
        CloseItemPopups();
        m_vMainChar.OrNull()?.ResetGEARs();
        RedrawWearer();
        RedrawSlots();
        FollowBag();
    }

    private void BindEquipSlots()
    {
        foreach (var vSlot in m_vEquipSlot ?? [])
            vSlot.OrNull()?.Get<Button>()?.Clicked.Add(new Callback(this, nameof(OnEquipSlotDetail), vSlot));
    }

    private IEnumerator ChangeGearSet(byte btSet)
    {
        yield return Account.DoAPI_GEARSET_CHANGE(btSet, CreateEventDelegate(this, nameof(OnFinishedGearSetChange)));
        ResetToggle();
    }
}
