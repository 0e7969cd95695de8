namespace Orvane.Game;

/// <summary>Which item a panel of the inventory describes.</summary>
public enum KQ_DetailInfoType
{
    none,

    /// <summary>The item that the player has selected.</summary>
    item,

    /// <summary>The item that the hero has equipped on the same part.</summary>
    compare,
    count,
}

/// <summary>
/// Panel of the inventory that describes an item of the hero. Arrows show where it is better or worse than the equipped
/// item. Its buttons equip, sell, lock and improve the item.
/// </summary>
public class KQ_DetailinfoCtrl : KQ_SimpleComp
{
    [Needed]
    public KQ_ItemCtrl m_vIcon = null!;

    [Needed]
    public Label m_vItemName = null!;

    [Needed]
    public Label m_vItemLevel = null!;

    /// <summary>Says that the item is equipped.</summary>
    [Needed]
    public SceneObject m_vWornMark = null!;

    [Needed]
    public Button m_vEquipButton = null!;

    /// <summary>Takes the item out of all gear sets.</summary>
    [Needed]
    public SceneObject m_vAllReleaseButton = null!;

    [Needed]
    public SceneObject m_vSellButton = null!;

    [Needed]
    public Button m_vLockButton = null!;

    [Needed]
    public LocalizedLabel m_vEquipButtonText = null!;

    /// <summary>The item's stats, including those of its element.</summary>
    [Needed]
    public SheetSection m_vStats = null!;

    [Needed]
    public SheetSection m_vOptions = null!;

    [Needed]
    public SceneObject m_vSkillSet = null!;

    [Needed]
    public LocalizedLabel m_vSkillName = null!;

    [Needed]
    public Sprite m_vSkillIcon = null!;

    /// <summary>Moves the keyboard focus into the panel when it opens.</summary>
    [Needed]
    public FocusStart m_vSmithyStart = null!;

    /// <summary>
    /// Shown if the item is worth equipping. The keyboard focus then starts on the equip button, and otherwise on the
    /// buttons of the smithy.
    /// </summary>
    [Needed]
    public SceneObject m_vWorthEquipping = null!;

    /// <summary>Buttons for the work of the smithy. The index is a <see cref="KQ_SmithType"/>.</summary>
    [Needed]
    public Button[] m_vSmithBtnSet = [];

    /// <summary>Text of the button that combines two items.</summary>
    [Needed]
    public LocalizedLabel m_vMixText = null!;

    /// <summary>The item that the player has selected.</summary>
    private KQ_GearItem? m_vItem;

    /// <summary>The item that the hero has equipped on the same part.</summary>
    private KQ_GearItem? m_vGearItem;

    /// <summary>
    /// What the smithy can do with an item. Players read: level up, combine, upgrade, transcend, reinforce.
    /// </summary>
    public enum KQ_SmithType
    {
        grow,
        mix,
        adv,
        trans,
        reinforce,
        count,
    }

    [NotContent]
    public KQ_DetailInfoType a_eType { get; set; }

    private KQ_GearItem? DescribedItem =>
        a_eType switch
        {
            KQ_DetailInfoType.item => m_vItem,
            KQ_DetailInfoType.compare => m_vGearItem,
            _ => null,
        };

    /// <summary>
    /// Returns the text key of the button that combines two items. It is another one for the highest grade, because
    /// combining such items does not raise their grade.
    /// </summary>
    public static string GetCombineTextKey(KQ_ItemBase vItem) =>
        vItem.a_eGrade == KQ_ItemGradeType.imperishability
            ? "text_key_ui_inven_smith_menu_combine"
            : "text_key_ui_inven_smith_menu_mix";

    /// <summary>
    /// Returns the text key of the reason why the smithy cannot do this work with the item now, or null if it can.
    /// </summary>
    public static string? FindObstacle(KQ_SmithType eType, KQ_GearItem vItem)
    {
        bool isTopGrade = vItem.a_eGrade >= KQ_ItemGradeType.imperishability;
        bool isMaxLevel = vItem.a_iUpgrade >= vItem.a_iMaxUpgrade;

        // Items of the top grade can be combined at any level.
        bool isBelowRequiredLevel = !isTopGrade && vItem.a_iUpgrade < Smithing.BaseMaxLevel;
        switch (eType)
        {
            case KQ_SmithType.grow:
                return isMaxLevel ? "text_key_ui_smith_why_grown" : null;

            case KQ_SmithType.mix:
                if (vItem.a_bEquip != KQ_EquipType.none)
                    return "text_key_ui_smith_why_worn";

                return isBelowRequiredLevel ? "text_key_ui_smith_why_level" : null;

            case KQ_SmithType.adv:
                if (isTopGrade)
                    return "text_key_ui_smith_why_top_grade";

                return isBelowRequiredLevel ? "text_key_ui_smith_why_level" : null;

            case KQ_SmithType.trans:
                if (!isTopGrade || !isMaxLevel)
                    return "text_key_ui_smith_why_transcend";

                bool isFullyTranscended = vItem.a_iTranscendence >= Smithing.MaxTranscendence;
                return isFullyTranscended ? "text_key_ui_smith_why_transcended" : null;

            default:
                return null;
        }
    }

    public virtual Button? GetSmithBtnSet(KQ_SmithType eType) => m_vSmithBtnSet.ElementAtOrDefault((int)eType);

    /// <summary>Describes the selected or the equipped item, depending on <see cref="a_eType"/>.</summary>
    public void ResetINFO(KQ_GearItem? vItem, KQ_GearItem? vWorn)
    {
        m_vItem = vItem;
        m_vGearItem = vWorn;
        ResetINFO(DescribedItem);
    }

    public void ResetINFO(KQ_GearItem? vItem)
    {
        if (vItem?.a_vItemData is not { } vItemData)
            return;

        ResetItemCtrl(vItem);
        ResetStat(vItem, vItemData);
        ResetElement(vItem, vItemData);
        ResetOption(vItem);
        ResetSkill(vItem, vItemData);
        ResetButton(vItem);
        ResetSmithBtn(vItem);
    }

    /// <summary>Called by the lock button. Locks the item, or unlocks it.</summary>
    public void OnLock(SceneObject? vOBJ)
    {
        var vClickedItem = vOBJ.OrNull()?.Get<KQ_ItemCtrl>().OrNull()?.a_vItem;
        if (DescribedItem is { } vItem && vClickedItem == vItem)
            KQ_InventoryUI.Current?.Start(Account.DoAPI_ITEM_LOCK(this, vOBJ, vItem));
    }

    public void OnLockComplete(SceneObject? vOBJ, KQ_GearItem vItem)
    {
        ResetINFO(DescribedItem);
        KQ_InventoryUI.Current?.OnLockMessage(vItem.a_bLock);
    }

    public void OnSkillInfo(SceneObject? vOBJ)
    {
        if (vOBJ.OrNull()?.Get<KQ_ItemCtrl>().OrNull()?.a_vItem?.a_vItemSkill is { } vSkill)
            KQ_InventoryUI.Current?.OnOpenSkillInfoPopup(vSkill);
    }

    public void OnEquip() => KQ_InventoryUI.Current?.OnEquipPopup(m_vIcon.Owner);

    public void OnAllRelease() => KQ_InventoryUI.Current?.OnAllReleasePopup(m_vIcon.Owner);

    public void OnSell() => KQ_InventoryUI.Current?.OnItemSell(m_vIcon.Owner);

    /// <summary>Called by the buttons of <see cref="m_vSmithBtnSet"/>. Opens the smithy for this item.</summary>
    /// <param name="iType">A <see cref="KQ_SmithType"/>.</param>
    public void OnSmith(int iType)
    {
        if (KQ_InventoryUI.Current is not { } vScreen)
            return;

        var vSlot = m_vIcon.Owner;
        switch ((KQ_SmithType)iType)
        {
            case KQ_SmithType.grow:
                vScreen.OnGrowItem(vSlot);
                break;
            case KQ_SmithType.mix:
                vScreen.OnMixItem(vSlot);
                break;
            case KQ_SmithType.adv:
                vScreen.OnAdvancement(vSlot);
                break;
            case KQ_SmithType.trans:
                vScreen.OnTranscend(vSlot);
                break;
            case KQ_SmithType.reinforce:
                vScreen.OnReinforce(vSlot);
                break;
        }
    }

    /// <summary>
    /// Shows whether a value is better or worse than that of the equipped item. Shows no arrow if the equipped item
    /// does not have the stat.
    /// </summary>
    private static void ShowArrow(SheetRow vRow, int iValue, int iEquippedValue) =>
        vRow.ShowArrow(iEquippedValue >= 1 ? (long)iValue - iEquippedValue : 0);

    private void ResetItemCtrl(KQ_GearItem vItem)
    {
        m_vIcon.a_eUIType = KQ_EventUIType.detailinfo;
        m_vIcon.ResetITEM(vItem, KQ_InventoryIconType.big, bEnableDIFF: true);
        m_vItemName.Text = KQ_UIBase.GetNameWithReinforcement(vItem);
        m_vItemName.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetGradeColor(vItem.a_eGrade));
        ResetFormatKEY(m_vItemLevel, "text_key_ui_inven_item_level", vItem.a_iUpgrade, vItem.a_iMaxUpgrade);
        m_vWornMark.SetActive(a_eType == KQ_DetailInfoType.compare);
    }

    /// <summary>
    /// Lists the item's stats. Stats that need a higher grade are marked with a lock, and have no value.
    /// </summary>
    private void ResetStat(KQ_GearItem vItem, KQ_ItemData vItemData)
    {
        m_vStats.Clear();
        int iUnlockedCount = KQ_ItemGradeData.GetItemGradeData(vItem.a_eGrade)?.a_iStatCount ?? int.MaxValue;
        foreach (var (i, eStat) in vItemData.a_vUseSTATs.Index())
        {
            if (KQ_FormulaDB.IsStat(eStat))
                AddStatRow(vItem, eStat, bLocked: i >= iUnlockedCount);
        }
    }

    /// <summary>
    /// Adds a row with a stat of the item. An arrow compares it with the equipped item, or a lock shows that the item
    /// does not have the stat yet.
    /// </summary>
    private void AddStatRow(KQ_GearItem vItem, KQ_StatType eStat, bool bLocked)
    {
        if (bLocked)
        {
            m_vStats.Add("mark_lock").Show(eStat, lValue: null).ShowAsLocked();
            return;
        }

        int iValue = vItem.GetPureSTAT(eStat);
        var vRow = m_vStats.Add(KQ_FormulaData.GetStatIcon(eStat)).Show(eStat, iValue);
        ShowArrow(vRow, iValue, iEquippedValue: m_vGearItem?.GetPureSTAT(eStat) ?? 0);
    }

    /// <summary>
    /// Adds a row with the item's element and its value: "Fire Defence" for armour, and "Fire Attack" for others.
    /// </summary>
    private void ResetElement(KQ_GearItem vItem, KQ_ItemData vItemData)
    {
        bool isArmour = vItemData.a_vUseSTATs.FirstOrDefault() == KQ_StatType.DP;
        var eStat = isArmour ? KQ_StatType.ElementDP : KQ_StatType.ElementAP;
        string strKind = Localization.Get(isArmour ? "text_key_ui_inven_def" : "text_key_ui_inven_attack");
        var eElement = vItem.GetElementType(bCostumeApplied: false);
        int iValue = vItem.GetPureSTAT(eStat);
        var vRow = m_vStats.Add(KQ_ItemCtrl.GetElementTypeIconName(eElement)).Show(eStat, iValue);
        vRow.m_vName.Text = $"{Localization.Get(KQ_ItemCtrl.GetElementTypeName(eElement))} {strKind}";

        // Without a value, the element only counts for the chemistry.
        if (iValue == 0)
            vRow.Tint(Theme.Colours["text3"]);
    }

    /// <summary>Lists the item's random options.</summary>
    private void ResetOption(KQ_GearItem vItem)
    {
        m_vOptions.Clear();
        foreach (var (eStat, vOption) in vItem.a_dicItemOptions)
        {
            int iValue = vOption.GetSTAT(eStat);
            int iEquippedValue = m_vGearItem?.a_dicItemOptions.GetValueOrDefault(eStat)?.GetSTAT(eStat) ?? 0;
            var vRow = m_vOptions.AddOption(eStat, iValue, vOption.a_fOptionRating, m_vIcon.m_vItemOptionClrs);
            ShowArrow(vRow, iValue, iEquippedValue);
        }
    }

    private void ResetSkill(KQ_GearItem vItem, KQ_ItemData vItemData)
    {
        bool isWeapon = vItemData.a_eEquipPartID == KQ_EquipPart.weapon;
        var vSkillData = isWeapon ? vItem.a_vItemSkill?.a_vCharSkillData : null;
        m_vSkillSet.SetActive(vSkillData != null);
        m_vSkillIcon.SpriteName = vSkillData?.a_strIconSprite;
        ResetLocalizeKEY(m_vSkillName, vSkillData?.a_strNameKey);
    }

    /// <summary>Updates the buttons that equip, lock and sell the item.</summary>
    private void ResetButton(KQ_GearItem vItem)
    {
        bool isEquippedHere = vItem.a_bEquip == KQ_EquipType.currentslot;
        ResetLocalizeKEY(m_vEquipButtonText, isEquippedHere ? "text_key_ui_inven_unequip" : "text_key_ui_inven_equip");

        // "primary" makes it the default button, which Enter clicks. So it must neither take equipment off nor make the
        // hero weaker.
        bool isWeaker = KQ_ItemCtrl.GetMainStatDifference(vItem) < 0;
        bool isWorthEquipping = !isEquippedHere && !isWeaker;
        m_vEquipButton.Restyle(isWorthEquipping ? "primary" : "secondary");
        m_vWorthEquipping.SetActive(isWorthEquipping);

        m_vLockButton.Icon.OrNull()?.SpriteName = vItem.a_bLock ? "mark_lock" : "mark_unlock";
        m_vLockButton.Chosen = vItem.a_bLock;
        m_vLockButton.Owner.Get<Tooltip>()!.Text = vItem.a_bLock ? "text_key_ui_unlock" : "text_key_ui_lock";

        bool isEquippedAnywhere = vItem.a_bEquip != KQ_EquipType.none;
        m_vSellButton.SetActive(!vItem.a_bLock && !isEquippedAnywhere);
        m_vAllReleaseButton.SetActive(isEquippedAnywhere);
    }

    /// <summary>
    /// Updates the buttons that open the smithy. A disabled button says in its tooltip why it cannot be used.
    /// </summary>
    private void ResetSmithBtn(KQ_GearItem vItem)
    {
        ResetLocalizeKEY(m_vMixText, GetCombineTextKey(vItem));
        foreach (var (i, vButton) in m_vSmithBtnSet.Index())
        {
            string? strObstacleKey = FindObstacle((KQ_SmithType)i, vItem);
            vButton.Usable = strObstacleKey == null;
            vButton.Owner.Get<Tooltip>()!.Text = strObstacleKey ?? "";
        }

        // Combining and transcending need a second item. Without one, the keyboard focus starts at another button.
        AvoidFocusWithoutSecondItem(KQ_SmithType.mix, KQ_InventoryUI.KQ_InventoryType.mix);
        AvoidFocusWithoutSecondItem(KQ_SmithType.trans, KQ_InventoryUI.KQ_InventoryType.transcend);

        void AvoidFocusWithoutSecondItem(KQ_SmithType eButton, KQ_InventoryUI.KQ_InventoryType eMode)
        {
            bool hasSecondItem = KQ_InventoryUI.Current?.HasMaterialFor(eMode, vItem) == true;
            m_vSmithBtnSet[(int)eButton].Owner.Get<FocusOrder>()!.IsMinor = !hasSecondItem;
        }
    }
}
