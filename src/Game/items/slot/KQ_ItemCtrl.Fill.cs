using System.Globalization;

namespace Orvane.Game;

// Methods that fill a slot. Each of them also hides what another one may have shown before.
public partial class KQ_ItemCtrl
{
    /// <summary>Background of the level of an item that the item book lists. The format is 0xRRGGBBAA.</summary>
    public const uint m_uBookCLR = 0x343434FF;

    /// <summary>Background of the level of an item that the item book does not list.</summary>
    public const uint m_uNotBookCLR = 0xB50000FF;

    private const int LastStepWithoutFrame = 10;
    private const float BestOptionRating = 1;
    private const float GradeRangeWidth = 100;

    [AssetName(typeof(SceneObject))]
    private const string ResourceAtlas = "Prefabs/Atlas/Item/item_It@Element_Stone";

    [TextKey]
    private const string RangeKey = "text_key_format_val_swungdesh_val";

    private static readonly Colour EmptyColour = Colour.FromBytes(50, 50, 50);

    /// <summary>
    /// The width that the layout gives to the grade label. Null unless the label is wider now to show a range of
    /// grades.
    /// </summary>
    private float? m_fNormalGradeWidth;

    private static KQ_CharacterDB? Character => Account.GetCharacterDB();

    /// <summary>Shows an item with everything that the layout has room for.</summary>
    /// <param name="bEnableDIFF">
    /// True to compare the item with the equipped one. Only the inventory does this, while it is open for equipping.
    /// </param>
    public void ResetITEM(KQ_ItemBase? vItem, KQ_InventoryIconType eSize, bool bEnableDIFF = false)
    {
        if (vItem == null || GetRowOrWarn(vItem) is not { } vItemData)
            return;

        ShowEssentials(vItem, vItemData, eSize);
        ResetMixITEM(vItem);
        if (Inventory != null)
            Show(m_vItemNew, vItem.a_bNew);

        ShowReinforce(vItem.a_iReinforce);
        ShowElement(GetElementTypeIconName(vItem.GetElementType(bCostumeApplied: false)));
        ShowGearSets(vItem as KQ_GearItem);

        bool isCompared = bEnableDIFF && Inventory is { IsEquipMode: true };
        ShowDifference(isCompared ? GetMainStatDifference(vItem) : 0);
        m_vItem = vItem;
        ResetItemOptionPreviewLabel();
    }

    /// <summary>
    /// Shows only the picture, name, grade, level and lock of an item. Does not change <see cref="a_vItem"/>.
    /// </summary>
    public void ResetInventoryITEM(KQ_ItemBase? vItem, KQ_InventoryIconType eSize)
    {
        if (vItem != null && GetRowOrWarn(vItem) is { } vItemData)
            ShowEssentials(vItem, vItemData, eSize);
    }

    /// <summary>
    /// Shows an equipped item. Its element can differ from the item's own, because the hero's costume can change it.
    /// </summary>
    public void ShowEquipped(KQ_GearItem vGear, KQ_CharacterDB vWearer)
    {
        ResetToEmpty();
        ResetInventoryITEM(vGear, KQ_InventoryIconType.small);
        m_vItemBG.OrNull()?.Colour = GetGradeColor(vGear.a_eGrade);
        ShowElement(GetElementTypeIconName(vGear.GetElementType(bCostumeApplied: true, vWearer)));
    }

    /// <summary>Shows only the name and the colours of an item's grade.</summary>
    public void ResetMixITEM(KQ_ItemBase? vItem)
    {
        if (vItem == null)
            return;

        var vColour = GetGradeColor(vItem.a_eGrade);
        if (m_eUIType != KQ_EventUIType.detailinfo)
            FindLabelOf(m_vItemName)?.Colour = ColourTags.MakeReadable(vColour);

        ShowGrade(vItem.a_eGrade);
        ShowBackground(vColour, bEmpty: false);
    }

    /// <summary>Shows an empty place. Does not change <see cref="a_vItem"/>.</summary>
    public void EmptyItemUI()
    {
        ShowBackground(EmptyColour, bEmpty: true);
        Show(m_vItemIcon, false);
        Show(m_vItemName, false);
        Show(m_vItemRarity, false);
        Show(m_vItemUpgrade, false);
        Show(m_vItemUpgradeBG, false);
        Show(m_vItemLock, false);
        Show(m_vItemNew, false);
        Show(m_vAncientElementEffect, false);
        Show(m_vAncientMark, false);
        ShowGearSets(null);
        ShowReinforce(iStep: 0);
        ShowElement(null);
        ShowDifference(0);
        UpdateOptionLabel(bActive: false);
        ShowResourceParts(false);
    }

    /// <summary>Shows <see cref="a_vItem"/> again after it has changed.</summary>
    public void ResetOptionChange()
    {
        if (m_vItem != null)
            ResetITEM(m_vItem, KQ_InventoryIconType.big, bEnableDIFF: true);
        else
            EmptyItemUI();
    }

    /// <summary>
    /// Shows a coloured letter for the rating of each random option of the item, if the slot has labels and colours for
    /// that.
    /// </summary>
    public void ResetItemOptionPreviewLabel()
    {
        if (m_vItem == null || m_vItemOptionLabels == null || m_vItemOptionClrs.Length == 0)
            return;

        var dicOptions = m_vItem.a_dicItemOptions;
        for (int i = 0; i < m_vItemOptionLabels.Length; i++)
        {
            if (i < dicOptions.Count)
                ShowOptionRating(m_vItemOptionLabels[i], dicOptions.GetAt(i).Value.a_fOptionRating);
            else
                Show(m_vItemOptionLabels[i], false);
        }
    }

    /// <summary>Shows the best rating for each option of a sample.</summary>
    /// <param name="strText">A text to show instead of the rating's letter, or null.</param>
    public void ResetSampleOptionLabel(string? strText)
    {
        foreach (var vLabel in m_vItemOptionLabels ?? [])
            ShowOptionRating(vLabel, BestOptionRating, strText);
    }

    public void UpdateOptionLabel(bool bActive)
    {
        foreach (var vLabel in m_vItemOptionLabels ?? [])
            Show(vLabel, bActive);
    }

    /// <summary>Shows an amount of a resource instead of an item.</summary>
    /// <param name="bRotate">True to mirror the picture, for a card that players see from behind after it has
    /// turned.</param>
    /// <param name="lBonus">Amount that an event or a buff has added, or 0.</param>
    public void ResetRecourceItem(KQ_ResourceType eType, long lCount, bool bRotate = false, long lBonus = 0)
    {
        ShowResourceParts(true);
        ShowBackground(Theme.Colours["edge"], bEmpty: false);
        if (m_vMaterialItemIcon.Exists())
        {
            m_vMaterialItemIcon.SpriteName = KQ_ResourceData.GetIconKeyData(eType);
            m_vMaterialItemIcon.Owner.LocalEuler = new Vector3(0, bRotate ? 180 : 0, 0);
        }

        if (lBonus < 1)
            ResetWealthK(m_vMaterialItemLabel, lCount);
        else
            ResetWealthAdded(m_vMaterialItemLabel, lCount, lBonus);
    }

    /// <summary>
    /// Shows a resource with its name. It uses the parts of an item, and has the amount where items have their
    /// reinforcement step.
    /// </summary>
    public void ResetResourceItemUI(KQ_RandomResourceItem? vResource)
    {
        if (vResource == null || KQ_ResourceData.GetData(vResource.a_eType) is not { } vResourceData)
            return;

        EmptyItemUI();
        ShowBackground(Theme.Colours["edge"], bEmpty: false);
        Show(m_vItemName, true);
        ResetLocalizeKEY(m_vItemName, vResourceData.a_strNameKey);
        FindLabelOf(m_vItemName)?.Colour = Colour.White;
        ShowResourcePicture(vResourceData);

        bool hasAmount = vResource.a_iValue > 0;
        Show(m_vItemReinforceParent, hasAmount);
        Show(m_vItemReinforce, hasAmount);
        ResetWealthK(m_vItemReinforce, vResource.a_iValue);
    }

    /// <summary>Shows which grades the drops of a stage can have, in place of the item's own grade.</summary>
    public void ResetStagePrepareItem(KQ_ItemGradeType eMin, KQ_ItemGradeType eMax)
    {
        // The drops have different elements.
        Show(m_vItemElementIcon.OrNull()?.Owner.Parent, false);
        if (FindLabelOf(m_vItemRarity) is not { } vLabel)
            return;

        m_fNormalGradeWidth ??= vLabel.Width;
        vLabel.Owner.SetActive(true);
        vLabel.Colour = Colour.White;
        vLabel.Width = GradeRangeWidth;

        // Remove the text key. Otherwise the label would translate it again, and overwrite the text that is set below.
        m_vItemRarity!.Key = "";
        ResetFormatKEY(vLabel, RangeKey, FormatGrade(eMin), FormatGrade(eMax));

        static string FormatGrade(KQ_ItemGradeType eGrade) =>
            $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{Localization.Get(GetGradeName(eGrade))}[-]";
    }

    /// <summary>
    /// Returns by how much the item's main stat is higher than that of the equipped item on the same part. Returns 0 if
    /// nothing is equipped there.
    /// </summary>
    internal static int GetMainStatDifference(KQ_ItemBase vItem)
    {
        if (vItem.a_vItemData is not { a_vUseSTATs.Length: > 0 } vItemData)
            return 0;

        var vEquipped = Character?.GetGearItem(vItemData.a_eEquipPartID);
        bool isComparable = vEquipped is { a_vItemData.a_vUseSTATs.Length: > 0 };
        return isComparable ? vItem.a_iPureMainSTAT - vEquipped!.a_iPureMainSTAT : 0;
    }

    /// <summary>
    /// Returns the label on the same object, because a <see cref="LocalizedLabel"/> has no colour or size.
    /// </summary>
    private static Label? FindLabelOf(LocalizedLabel? vLabel) => vLabel.OrNull()?.Owner.Get<Label>().OrNull();

    private KQ_ItemData? GetRowOrWarn(KQ_ItemBase vItem)
    {
        if (vItem.a_vItemData == null)
            Log.Warning($"Item {vItem.a_lGUID} has no row in the item table, so {Owner} is not changed.");

        return vItem.a_vItemData;
    }

    /// <summary>
    /// Shows the picture of a resource in the size and place of a weapon's picture, because both fill the slot.
    /// </summary>
    private void ShowResourcePicture(KQ_ResourceData vResourceData)
    {
        var vTemplate = KQ_ResMGR.a_inst.a_vItemIconCtrl.OrNull()?.GetIcon((int)KQ_IconType.berserker_weapon);
        var vAtlas = KQ_ResMGR.a_inst.Load<SceneObject>(ResourceAtlas).OrNull()?.Get<Sprite>().OrNull()?.Atlas;
        if (vAtlas != null)
            ShowPicture(vTemplate, vAtlas, vResourceData.a_strIconKey);
    }

    /// <summary>Shows the item's picture, name, grade, level and lock.</summary>
    private void ShowEssentials(KQ_ItemBase vItem, KQ_ItemData vItemData, KQ_InventoryIconType eSize)
    {
        ShowResourceParts(false);
        Show(m_vEmpty, false);

        // A panel that describes an item shows the name itself.
        if (m_eUIType != KQ_EventUIType.detailinfo)
        {
            Show(m_vItemName, true);
            ResetLocalizeKEY(m_vItemName, vItemData.a_strNameKey);
        }

        // There is a template for the picture in each size.
        var vTemplate = KQ_ResMGR.a_inst.a_vItemIconCtrl.OrNull()?.GetItemIconOBJ(vItem, eSize).OrNull();
        bool hasPicture = ShowPicture(vTemplate, vTemplate?.Atlas, vItemData.a_strIconSprite);

        // Marks items of the hero's ancient set.
        if (hasPicture)
            AncientElementEffect(vItemData);

        ShowGrade(vItem.a_eGrade);
        Show(m_vItemLock, vItem.a_bLock);
        ShowLevel(vItem.a_iUpgrade, isInBook: vItemData.a_bBook);
    }

    /// <summary>
    /// Shows an item's level. The item book lists all sets. The red background marks an item that belongs to none.
    /// </summary>
    private void ShowLevel(int iLevel, bool isInBook)
    {
        Show(m_vItemUpgradeBG, true);
        Show(m_vItemUpgrade, true);
        m_vItemUpgrade.OrNull()?.Text = iLevel.ToString(CultureInfo.InvariantCulture);
        m_vItemUpgradeBG.OrNull()?.Colour = Colour.FromRgba(isInBook ? m_uBookCLR : m_uNotBookCLR);
    }

    /// <summary>Switches between the parts for resources and the parts for items.</summary>
    private void ShowResourceParts(bool bShown)
    {
        Show(m_vMaterialItemIcon, bShown);
        Show(m_vMaterialItemLabel, bShown);
        Show(m_vItemInfo, !bShown);
    }

    private void ShowBackground(Colour vColour, bool bEmpty)
    {
        m_vItemBG.OrNull()?.Colour = vColour;
        Show(m_vEmpty, bEmpty);
    }

    /// <summary>
    /// Shows the item's picture. The first call creates its sprite: a copy of the template, inside m_vItemIcon.
    /// </summary>
    /// <returns>False if there is no template, or the layout has no place for a picture.</returns>
    private bool ShowPicture(Sprite? vTemplate, SpriteAtlas? vAtlas, string? strSprite)
    {
        if (!vTemplate.Exists() || !m_vItemIcon.Exists())
        {
            Show(m_vIconSprite, false);
            return false;
        }

        m_vIconSprite = m_vIconSprite.OrNull() ?? vTemplate.Owner.Clone(m_vItemIcon).Get<Sprite>()!;
        m_vIconSprite.Atlas = vAtlas;
        m_vIconSprite.SpriteName = strSprite;

        // The margin between the picture and its frame.
        m_vIconSprite.Extra = vTemplate.Extra;
        Show(m_vIconSprite, true);
        Show(m_vItemIcon, true);
        return true;
    }

    /// <summary>Shows the name of a grade in the colour of the grade.</summary>
    private void ShowGrade(KQ_ItemGradeType eGrade)
    {
        if (FindLabelOf(m_vItemRarity) is not { } vLabel)
            return;

        // ResetStagePrepareItem makes the label wider.
        if (m_fNormalGradeWidth is { } fNormalWidth)
        {
            vLabel.Width = fNormalWidth;
            m_fNormalGradeWidth = null;
        }

        vLabel.Owner.SetActive(true);
        vLabel.Colour = ColourTags.MakeReadable(GetGradeColor(eGrade));
        ResetLocalizeKEY(m_vItemRarity, GetGradeName(eGrade));
    }

    /// <summary>
    /// In the inventory, marks items of the ancient set that the hero has chosen as their ancient force.
    /// </summary>
    private void AncientElementEffect(KQ_ItemData vItemData)
    {
        if (Inventory == null)
            return;

        bool isOfAncientSet = Character?.a_vAncientForce?.a_iSetGroupID == vItemData.a_iSetGroup;
        var vSet = isOfAncientSet ? KQ_ItemGroupData.GetItemGroupData(vItemData.a_iSetGroup) : null;
        ShowAncientMark(vSet, vItemData.a_eElementType);
    }

    /// <summary>Shows the mark of an ancient set, or hides the mark if the set is null.</summary>
    private void ShowAncientMark(KQ_ItemGroupData? vSet, KQ_ElementType eElement)
    {
        if (!m_vAncientElementEffect.Exists() || !m_vAncientMark.Exists())
            return;

        Show(m_vAncientElementEffect, vSet != null);
        Show(m_vAncientMark, vSet != null);
        if (vSet == null)
            return;

        // The list of marks has no entry for the category None, which is 0.
        m_vAncientMark.SpriteName = KQ_ResMGR.GetSimpleAncientMarkICOM((int)vSet.a_eCategoryID - 1);
        m_vAncientMark.Colour = KQ_ResMGR.GetElementColor(eElement);
    }

    /// <summary>Shows the reinforcement step, and from +11 on also a coloured frame.</summary>
    private void ShowReinforce(int iStep)
    {
        bool isReinforced = iStep > 0;
        Show(m_vItemReinforceParent, isReinforced);
        Show(m_vItemReinforce, isReinforced);

        // This is a coloured text such as "+7". With bRound, it would have brackets.
        if (isReinforced)
            m_vItemReinforce.OrNull()?.Text = KQ_UIBase.ResetReinforceColor(iStep, bRound: false);

        bool hasFrame = iStep > LastStepWithoutFrame;
        Show(m_vReinforceLine, hasFrame);
        if (hasFrame && m_vReinforceLine.Exists())
        {
            var vIcons = KQ_ResMGR.a_inst.a_vItemIconCtrl.OrNull();
            m_vReinforceLine.Colour = vIcons?.GetReinforceColor(iStep) ?? Colour.White;
        }
    }

    private void ShowElement(string? strSprite)
    {
        Show(m_vItemElementIcon, strSprite != null);
        Show(m_vItemElementIcon.OrNull()?.Owner.Parent, strSprite != null);
        m_vItemElementIcon.OrNull()?.SpriteName = strSprite;
    }

    /// <summary>Shows a mark for each gear set in which the current hero has the item equipped.</summary>
    private void ShowGearSets(KQ_GearItem? vItem)
    {
        int iUsedMarks = 0;
        if (vItem != null && Character is { } vCharacter)
        {
            for (var eSet = default(KQ_GearSetType); eSet < KQ_GearSetType.count; eSet++)
            {
                if (!vCharacter.IsEquipped(vItem, eSet))
                    continue;

                m_vItemSlotSet.At(iUsedMarks).OrNull()?.SpriteName = m_strEquipSlotName[(int)eSet];
                iUsedMarks++;
            }
        }

        for (int i = 0; i < m_strEquipSlotName.Count; i++)
            Show(m_vItemSlotSet.At(i), i < iUsedMarks);
    }

    /// <summary>
    /// Shows an arrow up for a positive difference, an arrow down for a negative one, and none for 0.
    /// </summary>
    private void ShowDifference(int iDifference)
    {
        for (var eType = KQ_DifferType.up; eType < KQ_DifferType.count; eType++)
        {
            bool isShown = eType == KQ_DifferType.up ? iDifference > 0 : iDifference < 0;
            Show(GetDifferIcon(eType), isShown);
            Show(GetDifferValue(eType), isShown);
            if (isShown)
                ResetWealth(GetDifferValue(eType), Math.Abs(iDifference));
        }
    }

    /// <summary>Shows a rating of a random option as a letter in the colour of the rating.</summary>
    /// <param name="strText">A text to show instead of the letter. Null or empty for the letter.</param>
    private void ShowOptionRating(Label? vLabel, float fRating, string? strText = null)
    {
        if (!vLabel.Exists())
            return;

        int iRatingIndex = KQ_FormulaData.GetOptionRATEtoINDEX(fRating);
        vLabel.Owner.SetActive(true);
        vLabel.Colour = iRatingIndex < m_vItemOptionClrs.Length ? m_vItemOptionClrs[iRatingIndex] : Colour.White;
        vLabel.Text = string.IsNullOrEmpty(strText) ? KQ_FormulaData.GetOptionRATEtoSTR(fRating) : strText;
    }
}
