namespace Orvane.Game;

public enum KQ_DetailInfoType
{
    none,
    item,
    compare,
    count,
}

/// <summary>
/// Describes an owned item, marks where it beats or trails the worn one, and offers all that can be done with it.
/// </summary>
public class KQ_DetailinfoCtrl : KQ_SimpleComp
{
    private const float LockedAlpha = 0.35f;

    [Needed]
    public KQ_ItemCtrl m_vIcon = null!;

    [Needed]
    public Label m_vItemName = null!;

    [Needed]
    public Label m_vItemLevel = null!;

    [Needed]
    public SceneObject m_vWornMark = null!;

    [Needed]
    public Button m_vEquipButton = null!;

    [Needed]
    public SceneObject m_vAllReleaseButton = null!;

    [Needed]
    public SceneObject m_vSellButton = null!;

    [Needed]
    public Button m_vLockButton = null!;

    [Needed]
    public LocalizedLabel m_vEquipButtonText = null!;

    /// <summary>The stats, and below them the element.</summary>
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

    /// <summary>Lets the keyboard focus start on the smith's buttons, unless the item is worth equipping.</summary>
    [Needed]
    public FocusStart m_vSmithStart = null!;

    /// <summary>By <see cref="KQ_SmithType"/>.</summary>
    [Needed]
    public Button[] m_vSmithBtnSet = [];

    [Needed]
    public LocalizedLabel m_vMixText = null!;

    private KQ_GearItem? m_vItem;
    private KQ_GearItem? m_vGearItem;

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

    private KQ_GearItem? Described =>
        a_eType switch
        {
            KQ_DetailInfoType.item => m_vItem,
            KQ_DetailInfoType.compare => m_vGearItem,
            _ => null,
        };

    public static string MixKeyOf(KQ_ItemBase vItem) =>
        vItem.a_eGrade == KQ_ItemGradeType.imperishability
            ? "text_key_ui_inven_smith_menu_combine"
            : "text_key_ui_inven_smith_menu_mix";

    /// <summary>The key of the reason why the smith cannot do this to the item; none if he can.</summary>
    public static string? ObstacleTo(KQ_SmithType eType, KQ_GearItem vItem)
    {
        bool bTopGrade = vItem.a_eGrade >= KQ_ItemGradeType.imperishability;
        bool bGrown = vItem.a_iUpgrade >= vItem.a_iMaxUpgrade;
        return eType switch
        {
            KQ_SmithType.grow when bGrown => "text_key_ui_smith_why_grown",
            KQ_SmithType.mix when vItem.a_bEquip != KQ_EquipType.none => "text_key_ui_smith_why_worn",
            KQ_SmithType.adv when bTopGrade => "text_key_ui_smith_why_top_grade",
            KQ_SmithType.mix or KQ_SmithType.adv when !bTopGrade && vItem.a_iUpgrade < Smithing.BaseMaxLevel =>
                "text_key_ui_smith_why_level",
            KQ_SmithType.trans when !bTopGrade || !bGrown => "text_key_ui_smith_why_transcend",
            KQ_SmithType.trans when vItem.a_iTranscendence >= Smithing.MostTranscendence =>
                "text_key_ui_smith_why_transcended",
            _ => null,
        };
    }

    public virtual Button? GetSmithBtnSet(KQ_SmithType eType) => m_vSmithBtnSet.ElementAtOrDefault((int)eType);

    public void ResetINFO(KQ_GearItem? vItem, KQ_GearItem? vWorn)
    {
        (m_vItem, m_vGearItem) = (vItem, vWorn);
        ResetINFO(Described);
    }

    public void ResetINFO(KQ_GearItem? vItem)
    {
        if (vItem?.a_vItemData is not { } vRow)
            return;

        ResetItemCtrl(vItem, vRow);
        ResetStat(vItem, vRow);
        ResetOption(vItem);
        ResetSkill(vItem, vRow);
        ResetButton(vItem);
        ResetSmithBtn(vItem);
    }

    public void OnLock(SceneObject? vOBJ)
    {
        if (Described is { } vItem && vOBJ.OrNull()?.Get<KQ_ItemCtrl>().OrNull()?.a_vItem == vItem)
            KQ_InventoryUI.Current?.Start(Account.DoAPI_ITEM_LOCK(this, vOBJ, vItem));
    }

    public void OnLockComplete(SceneObject? vOBJ, KQ_GearItem vItem)
    {
        ResetINFO(Described);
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

    public void OnSmith(int iType)
    {
        var (vScreen, vSlot) = (KQ_InventoryUI.Current, m_vIcon.Owner);
        switch ((KQ_SmithType)iType)
        {
            case KQ_SmithType.grow:
                vScreen?.OnGrowItem(vSlot);
                break;
            case KQ_SmithType.mix:
                vScreen?.OnMixItem(vSlot);
                break;
            case KQ_SmithType.adv:
                vScreen?.OnAdvancement(vSlot);
                break;
            case KQ_SmithType.trans:
                vScreen?.OnTranscend(vSlot);
                break;
            case KQ_SmithType.reinforce:
                vScreen?.OnReinforce(vSlot);
                break;
        }
    }

    private static void ShowArrow(SheetRow vLine, int iShown, int iWorn) =>
        vLine.ShowArrow(iWorn >= 1 ? (long)iShown - iWorn : 0);

    private void ResetItemCtrl(KQ_GearItem vItem, KQ_ItemData vRow)
    {
        m_vIcon.a_eUIType = KQ_EventUIType.detailinfo;
        m_vIcon.ResetITEM(vItem, KQ_InventoryIconType.big, true);
        m_vItemName.Text = KQ_UIBase.NameWithStep(vItem);
        m_vItemName.Colour = ColourTags.MakeReadable(KQ_ItemCtrl.GetGradeColor(vItem.a_eGrade));
        ResetFormatKEY(m_vItemLevel, "text_key_ui_inven_item_level", vItem.a_iUpgrade, vItem.a_iMaxUpgrade);
        m_vWornMark.SetActive(a_eType == KQ_DetailInfoType.compare);
    }

    private void ResetStat(KQ_GearItem vItem, KQ_ItemData vRow)
    {
        m_vStats.Clear();
        int iOpen = KQ_ItemGradeData.GetItemGradeData(vItem.a_eGrade)?.a_iStatCount ?? int.MaxValue;
        foreach (var (i, eStat) in vRow.a_vUseSTATs.Index().Where(vEntry => KQ_FormulaDB.IsStat(vEntry.Item)))
        {
            var eElement = eStat is KQ_StatType.ElementAP or KQ_StatType.ElementDP
                ? vItem.GetElementType(false)
                : KQ_ElementType.Count;
            var bElement = eElement < KQ_ElementType.Count;
            var bLocked = i >= iOpen;
            int iValue = vItem.GetPureSTAT(eStat);
            var vLine = m_vStats
                .Add(
                    bLocked ? "mark_lock"
                    : bElement ? KQ_ItemCtrl.GetElementTypeIconName(eElement)
                    : KQ_FormulaData.GetStatIcon(eStat)
                )
                .Show(eStat, bLocked ? null : iValue);
            if (bElement)
                vLine.m_vName.Text = NameOfElementStat(eElement, eStat);
            if (bLocked)
                vLine.m_vName.Colour = Theme.Colours["text1"] with { A = LockedAlpha };
            else
                ShowArrow(vLine, iValue, m_vGearItem?.GetPureSTAT(eStat) ?? 0);
        }
    }

    private static string NameOfElementStat(KQ_ElementType eElement, KQ_StatType eStat)
    {
        string strKind = Localization.Get(
            eStat == KQ_StatType.ElementDP ? "text_key_ui_inven_def" : "text_key_ui_inven_attack"
        );
        return $"{Localization.Get(KQ_ItemCtrl.GetElementTypeName(eElement))} {strKind}";
    }

    private void ResetOption(KQ_GearItem vItem)
    {
        m_vOptions.Clear();
        foreach (var (eStat, vOption) in vItem.a_dicItemOptions)
        {
            var vLine = m_vOptions.AddOption(
                eStat,
                vOption.GetSTAT(eStat),
                vOption.a_fOptionRating,
                m_vIcon.m_vItemOptionClrs
            );
            ShowArrow(
                vLine,
                vOption.GetSTAT(eStat),
                m_vGearItem?.a_dicItemOptions.GetValueOrDefault(eStat)?.GetSTAT(eStat) ?? 0
            );
        }
    }

    private void ResetSkill(KQ_GearItem vItem, KQ_ItemData vRow)
    {
        var vSkill = vRow.a_eEquipPartID == KQ_EquipPart.weapon ? vItem.a_vItemSkill?.a_vCharSkillData : null;
        m_vSkillSet.SetActive(vSkill != null);
        m_vSkillIcon.SpriteName = vSkill?.a_strIconSprite;
        ResetLocalizeKEY(m_vSkillName, vSkill?.a_strNameKey);
    }

    private void ResetButton(KQ_GearItem vItem)
    {
        bool bWorn = vItem.a_bEquip == KQ_EquipType.currentslot;
        ResetLocalizeKEY(m_vEquipButtonText, bWorn ? "text_key_ui_inven_unequip" : "text_key_ui_inven_equip");

        // Enter takes the amber button, and must neither undress the hero nor make him weaker.
        bool bBetter = !bWorn && KQ_ItemCtrl.DifferenceToEquipped(vItem) >= 0;
        m_vEquipButton.Restyle(bBetter ? "primary" : "secondary");
        m_vSmithStart.Enabled = !bBetter;
        m_vLockButton.Icon.OrNull()?.SpriteName = vItem.a_bLock ? "mark_lock" : "mark_unlock";
        m_vLockButton.Chosen = vItem.a_bLock;
        m_vLockButton.Owner.Get<Tooltip>()!.Text = vItem.a_bLock ? "text_key_ui_unlock" : "text_key_ui_lock";
        m_vSellButton.SetActive(!vItem.a_bLock && vItem.a_bEquip == KQ_EquipType.none);
        m_vAllReleaseButton.SetActive(vItem.a_bEquip != KQ_EquipType.none);
    }

    private void ResetSmithBtn(KQ_GearItem vItem)
    {
        ResetLocalizeKEY(m_vMixText, MixKeyOf(vItem));
        foreach (var (i, vButton) in m_vSmithBtnSet.Index())
        {
            string? strWhy = ObstacleTo((KQ_SmithType)i, vItem);
            vButton.Usable = strWhy == null;
            vButton.Owner.Get<Tooltip>()!.Text = strWhy ?? "";
        }

        SetMinorWithoutPartner(KQ_SmithType.mix, KQ_InventoryUI.KQ_InventoryType.mix);
        SetMinorWithoutPartner(KQ_SmithType.trans, KQ_InventoryUI.KQ_InventoryType.transcend);

        // The focus starts on another button if the player has no second item for this one.
        void SetMinorWithoutPartner(KQ_SmithType eType, KQ_InventoryUI.KQ_InventoryType eMode)
        {
            bool bHasPartner = KQ_InventoryUI.Current?.HasPartner(eMode, vItem) == true;
            m_vSmithBtnSet[(int)eType].Owner.Get<FocusOrder>()!.IsMinor = !bHasPartner;
        }
    }
}
