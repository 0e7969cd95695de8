namespace Orvane.Game;

/// <summary>
/// Popup that offers to equip new items that are better than the equipped ones. It shows them one after another, one
/// for each part of the gear.
/// </summary>
public class KQ_ShiftItemCtrl : KQ_SimpleComp
{
    /// <summary>Slot of the equipped item.</summary>
    public KQ_ItemCtrl? m_vEquipItem;

    /// <summary>Slot of the new item.</summary>
    public KQ_ItemCtrl? m_vGainItem;
    public LocalizedLabel? m_vMainStatTitle;

    /// <summary>[0] shown if the new item has a higher main stat, [1] the rating of its best option.</summary>
    public SceneObject?[]? m_vOption;

    /// <summary>How much higher the main stat of the new item is.</summary>
    public Label? m_vGain;

    /// <summary>Shown if nothing is equipped on this part.</summary>
    public Label? m_vNothingWorn;

    /// <summary>Shown if the new item is only better because of its options.</summary>
    public Label? m_vBetterOptions;

    /// <summary>Main stats: [0] of the equipped item, [1] of the new one.</summary>
    [Needed]
    public Label[] m_vMainStats = [];

    /// <summary>Options: [0] of the equipped item, [1] of the new one.</summary>
    [Needed]
    public OptionList[] m_vOptionLists = [];

    /// <summary>Animation that plays for each new item.</summary>
    public Tween? m_vArrival;

    private KQ_EquipPart m_eCurrentPart;
    private KQ_StatType m_eMainStatType = KQ_StatType.None;
    private Callback? m_vFinish;

    /// <summary>
    /// The offered items by <see cref="KQ_EquipPart"/>. This is the array of <see cref="KQ_ShiftItemMGR"/>, so an item
    /// that is removed here is not offered again.
    /// </summary>
    [NotContent]
    public KQ_GearItem?[] a_vShiftCache { get; set; } = [];

    /// <summary>The new item that is shown, or null if there is none for the current part.</summary>
    private KQ_GearItem? OfferedItem => a_vShiftCache.ElementAtOrDefault((int)m_eCurrentPart);

    private SceneObject? HigherMainStat => m_vOption.At(0);

    private SceneObject? BestOption => m_vOption.At(1);

    private KQ_GearItem? EquippedItem => Account.GetCharacterDB()?.GetGearItem(m_eCurrentPart);

    /// <summary>Offers the items, beginning with a part.</summary>
    /// <param name="vFinish">Runs when the player has answered all offers.</param>
    public void ResetShiftCtrl(KQ_EquipPart ePart, Callback? vFinish)
    {
        m_eCurrentPart = ePart;
        m_vFinish = vFinish;
        ShowNextItem();
    }

    /// <summary>Called when the player has equipped or declined the item. Shows the next one.</summary>
    /// <param name="bEquip">True if the item was equipped.</param>
    public virtual void DoNextStep(bool bEquip)
    {
        if (OfferedItem is { } vItem)
        {
            if (bEquip)
                KQ_ShiftItemMGR.a_inst.a_vChangeDATA.Add(vItem.Copy());

            a_vShiftCache[(int)m_eCurrentPart] = null;
        }

        ShowNextItem();
    }

    /// <summary>Called by the button that equips the new item.</summary>
    public void OnShiftITEM()
    {
        if (CurrentScreen is not { } vScreen || Account.GetCharacterDB() is not { } vHero)
            return;

        if (OfferedItem is not { a_vItemData: { } vRow } vItem)
            return;

        if (!vHero.CheckClassCode(vRow.a_iClassCode))
        {
            vScreen.ShowMessage(Localization.Get("text_key_ui_item_notequip"));
            return;
        }

        var onEquipped = CreateEventDelegate(this, nameof(OnEquipped));
        var lOldItem = EquippedItem?.a_lGUID ?? 0;
        vScreen.StartWithInputLocked(Account.DoAPI_SHIFTITEM_EQUIP(vItem.a_lGUID, lOldItem, onEquipped));
    }

    /// <summary>
    /// Called when the popup closes. In the town, shows the new gear on the hero, also to the other players there.
    /// </summary>
    public void OnCheckChangeITEM()
    {
        var vItems = KQ_ShiftItemMGR.a_inst.a_vChangeDATA;
        if (vItems.Count == 0 || CurrentScreen is not KQ_SquareUI vTown || !vTown.a_vMainChar.Exists())
            return;

        vTown.a_vMainChar.ResetGEARs();
        CheckSession(GROUP_TYPE.GAME_ROOM)?.SendCS_BROADCASTING(EveryoneInRoom, CreateGearRecord(vItems));
    }

    /// <summary>Creates a message with one list for each property of the items.</summary>
    private static CC_EQUIPITEMINFO CreateGearRecord(List<KQ_GearItem> vItems) =>
        new()
        {
            m_lUnitID = Account.a_lSerialNO,
            m_iItemID = vItems.ConvertAll(vItem => vItem.a_vItemData!.a_iID),
            m_iTranscendence = vItems.ConvertAll(vItem => vItem.a_iTranscendence),
            m_iReinforce = vItems.ConvertAll(vItem => vItem.a_iReinforce),
            m_iUpgrade = vItems.ConvertAll(vItem => vItem.a_iUpgrade),
            m_btGrade = vItems.ConvertAll(vItem => (byte)vItem.a_eGrade),
            m_lGUID = vItems.ConvertAll(vItem => vItem.a_lGUID),
            m_iOption = vItems.ConvertAll(vItem =>
                vItem.a_dicItemOptions.Values.Select(vOption => vOption.a_vItemOptionData!.a_iID).ToList()
            ),
            m_fOptionRate = vItems.ConvertAll(vItem =>
                vItem.a_dicItemOptions.Values.Select(vOption => vOption.a_fOptionRating).ToList()
            ),
        };

    protected override void OnCreate()
    {
        base.OnCreate();
        KQ_ShiftItemMGR.a_inst.a_vChangeDATA.Clear();
    }

    protected override void OnDestroyed()
    {
        base.OnDestroyed();
        OnCheckChangeITEM();
    }

    /// <summary>Returns the first stat in the item's row.</summary>
    private static KQ_StatType GetMainStat(KQ_GearItem vItem) =>
        vItem.a_vItemData?.a_vUseSTATs is [var eStat, ..] ? eStat : KQ_StatType.None;

    /// <summary>Shows an item, its main stat and its options.</summary>
    /// <param name="iSide">0 for the equipped item, 1 for the new one.</param>
    private void ShowItem(int iSide, KQ_ItemCtrl? vSlot, KQ_GearItem? vItem)
    {
        vItem?.UpdateSTATs();
        vSlot.OrNull()?.ResetToEmpty();
        vSlot.OrNull()?.ResetITEM(vItem, KQ_InventoryIconType.big, bEnableDIFF: true);
        ResetWealth(m_vMainStats[iSide], vItem?.a_iPureMainSTAT ?? 0);
        m_vOptionLists[iSide].Show(vItem);
    }

    private void OnEquipped()
    {
        Sounds.Play("ui_equip");
        DoNextStep(bEquip: true);
    }

    /// <summary>
    /// Shows the item for the current part, or for the next part that has one. Closes after the last one.
    /// </summary>
    private void ShowNextItem()
    {
        // OfferedItem is the item for the current part, or null.
        while (OfferedItem == null && m_eCurrentPart < KQ_EquipPart.count)
            m_eCurrentPart++;

        if (OfferedItem is not { } vItem)
        {
            ExecDelegate(m_vFinish);
            m_vFinish = null;
            CurrentScreen?.CloseUI(Owner);
            return;
        }

        ResetMainStatValue(vItem);
        ResetEquipITEM();
        ResetShiftITEM();
        m_vArrival.OrNull()?.Restart();
    }

    /// <summary>Shows why the new item is better: because of its main stat, or because of its options.</summary>
    private void ResetMainStatValue(KQ_GearItem vItem)
    {
        m_eMainStatType = GetMainStat(EquippedItem ?? vItem);
        ResetLocalizeKEY(m_vMainStatTitle, KQ_FormulaData.GetStatTypename(m_eMainStatType));
        ShowBestOption(vItem);

        var iGain = vItem.a_iPureMainSTAT - (EquippedItem?.a_iPureMainSTAT ?? 0);
        var isMainStatHigher = iGain > 0;
        HigherMainStat.OrNull()?.SetActive(isMainStatHigher);
        m_vBetterOptions.OrNull()?.Owner.SetActive(!isMainStatHigher);
        ResetFormatKEY(m_vGain, "text_key_ui_format_up_value", iGain);
    }

    /// <summary>Shows the highest rating of the item's options, if it has any.</summary>
    private void ShowBestOption(KQ_GearItem vItem)
    {
        var vRatings = vItem.a_dicItemOptions.Values.Select(vOption => vOption.a_fOptionRating);
        var strBestRating = KQ_FormulaData.GetOptionRATEtoSTR(vRatings.DefaultIfEmpty().Max());
        ResetFormatKEY(BestOption.OrNull()?.Get<Label>(), "text_key_ui_format_var_option", strBestRating);
        BestOption.OrNull()?.SetActive(vItem.a_dicItemOptions.Count > 0);
    }

    private void ResetEquipITEM()
    {
        ShowItem(iSide: 0, m_vEquipItem, EquippedItem);
        m_vNothingWorn.OrNull()?.Owner.SetActive(EquippedItem == null);
    }

    private void ResetShiftITEM() => ShowItem(iSide: 1, m_vGainItem, OfferedItem);
}
