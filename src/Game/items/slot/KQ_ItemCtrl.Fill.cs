using System.Globalization;

namespace Orvane.Game;

// What a slot shows. Each of these operations also takes away what another one has left.
public partial class KQ_ItemCtrl
{
    public const uint m_uBookCLR = 0x343434FF;
    public const uint m_uNotBookCLR = 0xB50000FF;

    private const int LastStepWithoutFrame = 10;
    private const float BestRating = 1;
    private const float GradeRangeWidth = 100;

    [AssetName(typeof(SceneObject))]
    private const string ResourceAtlas = "Prefabs/Atlas/Item/item_It@Element_Stone";

    [TextKey]
    private const string RangeKey = "text_key_format_val_swungdesh_val";

    private static readonly Colour EmptyColour = Colour.FromBytes(50, 50, 50);

    /// <summary>The grade label's own width while it shows a range of grades.</summary>
    private float? m_fRarityWidth;

    public void ResetITEM(KQ_ItemBase? vItem, KQ_InventoryIconType eSize, bool bEnableDIFF = false)
    {
        if (RowOf(vItem) is not { } vRow)
            return;

        ShowEssentials(vItem!, vRow, eSize);
        ResetMixITEM(vItem);
        if (Inventory != null)
            Show(m_vItemNew, vItem!.a_bNew);

        ShowReinforce(vItem!.a_iReinforce);
        ShowElement(GetElementTypeIconName(vItem.GetElementType(false)));
        ShowGearSets(vItem as KQ_GearItem);
        ShowDifference(bEnableDIFF && Inventory is { IsEquipMode: true } ? DifferenceToEquipped(vItem) : 0);
        m_vItem = vItem;
        ResetItemOptionPreviewLabel();
    }

    /// <summary>The short form for the places round the figure. <see cref="a_vItem"/> stays as it is.</summary>
    public void ResetInventoryITEM(KQ_ItemBase? vItem, KQ_InventoryIconType eSize)
    {
        if (RowOf(vItem) is { } vRow)
            ShowEssentials(vItem!, vRow, eSize);
    }

    /// <summary>The short form with the grade's colour and the element that the item has on its wearer.</summary>
    public void ShowEquipped(KQ_GearItem vGear, KQ_CharacterDB vWearer)
    {
        ResetToEmpty();
        ResetInventoryITEM(vGear, KQ_InventoryIconType.small);
        m_vItemBG.OrNull()?.Colour = GetGradeColor(vGear.a_eGrade);
        ShowElement(GetElementTypeIconName(vGear.GetElementType(true, vWearer)));
    }

    /// <summary>The grade alone: its name and its colours.</summary>
    public void ResetMixITEM(KQ_ItemBase? vItem)
    {
        if (vItem == null)
            return;

        var vColour = GetGradeColor(vItem.a_eGrade);
        if (m_eUIType != KQ_EventUIType.detailinfo)
            LabelOf(m_vItemName)?.Colour = ColourTags.MakeReadable(vColour);

        ShowGrade(vItem.a_eGrade);
        ShowGround(vColour, bEmpty: false);
    }

    /// <summary><see cref="a_vItem"/> stays as it is.</summary>
    public void EmptyItemUI()
    {
        ShowGround(EmptyColour, bEmpty: true);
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
        ShowReinforce(0);
        ShowElement(null);
        ShowDifference(0);
        UpdateOptionLabel(false);
        ShowResourceParts(false);
    }

    public void ResetOptionChange()
    {
        if (m_vItem != null)
            ResetITEM(m_vItem, KQ_InventoryIconType.big, true);
        else
            EmptyItemUI();
    }

    public void ResetItemOptionPreviewLabel()
    {
        if (m_vItem == null || m_vItemOptionLabels == null || m_vItemOptionClrs.Length == 0)
            return;

        var dicOptions = m_vItem.a_dicItemOptions;
        for (int i = 0; i < m_vItemOptionLabels.Length; i++)
        {
            if (i < dicOptions.Count)
                ShowOption(m_vItemOptionLabels[i], dicOptions.GetAt(i).Value.a_fOptionRating, null);
            else
                Show(m_vItemOptionLabels[i], false);
        }
    }

    /// <summary>Every option as one of the best grade; a text stands in for the grade's letter.</summary>
    public void ResetSampleOptionLabel(string? strText)
    {
        foreach (var vLabel in m_vItemOptionLabels ?? [])
            ShowOption(vLabel, BestRating, strText);
    }

    public void UpdateOptionLabel(bool bActive)
    {
        foreach (var vLabel in m_vItemOptionLabels ?? [])
            Show(vLabel, bActive);
    }

    /// <param name="bRotate">Mirrors the picture, for a card that ends its turn seen from behind.</param>
    public void ResetRecourceItem(KQ_ResourceType eType, long lCount, bool bRotate = false, long lBonus = 0)
    {
        ShowResourceParts(true);
        ShowGround(Theme.Colours["edge"], bEmpty: false);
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

    /// <summary>A resource with its name, in the parts of an item.</summary>
    public void ResetResourceItemUI(KQ_RandomResourceItem? vResource)
    {
        if (vResource == null || KQ_ResourceData.GetData(vResource.a_eType) is not { } vRow)
            return;

        EmptyItemUI();
        ShowGround(Theme.Colours["edge"], bEmpty: false);
        Show(m_vItemName, true);
        ResetLocalizeKEY(m_vItemName, vRow.a_strNameKey);
        LabelOf(m_vItemName)?.Colour = Colour.White;
        if (KQ_ResMGR.a_inst.Load<SceneObject>(ResourceAtlas).OrNull()?.Get<Sprite>().OrNull()?.Atlas is { } vAtlas)
            ShowPicture(KQ_ResMGR.a_inst.a_vItemIconCtrl.OrNull()?.GetIcon(0), vAtlas, vRow.a_strIconKey);

        Show(m_vItemReinforceParent, vResource.a_iValue > 0);
        Show(m_vItemReinforce, vResource.a_iValue > 0);
        ResetWealthK(m_vItemReinforce, vResource.a_iValue);
    }

    /// <summary>The grades between which a stage's loot lies, in place of the grade.</summary>
    public void ResetStagePrepareItem(KQ_ItemGradeType eMin, KQ_ItemGradeType eMax)
    {
        Show(m_vItemElementIcon.OrNull()?.Owner.Parent, false);
        if (LabelOf(m_vItemRarity) is not { } vLabel)
            return;

        m_fRarityWidth ??= vLabel.Width;
        vLabel.Owner.SetActive(true);
        (vLabel.Colour, vLabel.Width, m_vItemRarity!.Key) = (Colour.White, GradeRangeWidth, "");
        ResetFormatKEY(vLabel, RangeKey, Bound(eMin), Bound(eMax));

        static string Bound(KQ_ItemGradeType eGrade) =>
            $"[{KQ_ResMGR.GetRatingColorHex(eGrade)}]{Localization.Get(GetGradeName(eGrade))}[-]";
    }

    private static Label? LabelOf(LocalizedLabel? vLabel) => vLabel.OrNull()?.Owner.Get<Label>().OrNull();

    private static KQ_CharacterDB? Character => Account.GetCharacterDB();

    /// <summary>Above 0 the bag marks the item as better than what the hero wears in its place.</summary>
    internal static int DifferenceToEquipped(KQ_ItemBase vItem) =>
        vItem.a_vItemData is { a_vUseSTATs.Length: > 0, a_eEquipPartID: var ePart }
        && Character?.GetGearItem(ePart) is { a_vItemData.a_vUseSTATs.Length: > 0 } vWorn
            ? vItem.a_iPureMainSTAT - vWorn.a_iPureMainSTAT
            : 0;

    private KQ_ItemData? RowOf(KQ_ItemBase? vItem)
    {
        if (vItem is { a_vItemData: null })
            Log.Warning($"Item {vItem.a_lGUID} has no row in the item table, so {Owner} stays as it is.");

        return vItem?.a_vItemData;
    }

    private void ShowEssentials(KQ_ItemBase vItem, KQ_ItemData vRow, KQ_InventoryIconType eSize)
    {
        ShowResourceParts(false);
        Show(m_vEmpty, false);
        if (m_eUIType != KQ_EventUIType.detailinfo)
        {
            Show(m_vItemName, true);
            ResetLocalizeKEY(m_vItemName, vRow.a_strNameKey);
        }

        var vTemplate = KQ_ResMGR.a_inst.a_vItemIconCtrl.OrNull()?.GetItemIconOBJ(vItem, eSize).OrNull();
        if (ShowPicture(vTemplate, vTemplate?.Atlas, vRow.a_strIconSprite))
            AncientElementEffect(vRow);

        ShowGrade(vItem.a_eGrade);
        Show(m_vItemLock, vItem.a_bLock);
        Show(m_vItemUpgradeBG, true);
        Show(m_vItemUpgrade, true);
        m_vItemUpgrade.OrNull()?.Text = vItem.a_iUpgrade.ToString(CultureInfo.InvariantCulture);
        m_vItemUpgradeBG.OrNull()?.Colour = Colour.FromRgba(vRow.a_bBook ? m_uBookCLR : m_uNotBookCLR);
    }

    private void ShowResourceParts(bool bShown)
    {
        Show(m_vMaterialItemIcon, bShown);
        Show(m_vMaterialItemLabel, bShown);
        Show(m_vItemInfo, !bShown);
    }

    private void ShowGround(Colour vColour, bool bEmpty)
    {
        m_vItemBG.OrNull()?.Colour = vColour;
        Show(m_vEmpty, bEmpty);
    }

    private bool ShowPicture(Sprite? vTemplate, SpriteAtlas? vAtlas, string? strSprite)
    {
        if (!vTemplate.Exists() || !m_vItemIcon.Exists())
        {
            Show(m_vIconSprite, false);
            return false;
        }

        m_vIconSprite = m_vIconSprite.OrNull() ?? vTemplate.Owner.Clone(m_vItemIcon).Get<Sprite>()!;
        (m_vIconSprite.Atlas, m_vIconSprite.SpriteName, m_vIconSprite.Extra) = (vAtlas, strSprite, vTemplate.Extra);
        Show(m_vIconSprite, true);
        Show(m_vItemIcon, true);
        return true;
    }

    private void ShowGrade(KQ_ItemGradeType eGrade)
    {
        if (LabelOf(m_vItemRarity) is not { } vLabel)
            return;

        if (m_fRarityWidth is { } fWidth)
            (vLabel.Width, m_fRarityWidth) = (fWidth, null);

        vLabel.Owner.SetActive(true);
        vLabel.Colour = ColourTags.MakeReadable(GetGradeColor(eGrade));
        ResetLocalizeKEY(m_vItemRarity, GetGradeName(eGrade));
    }

    private void AncientElementEffect(KQ_ItemData vRow)
    {
        if (Inventory == null || !m_vAncientElementEffect.Exists() || !m_vAncientMark.Exists())
            return;

        bool bFollowed = Character?.a_vAncientForce?.a_iSetGroupID == vRow.a_iSetGroup;
        var vSet = bFollowed ? KQ_ItemGroupData.GetItemGroupData(vRow.a_iSetGroup) : null;
        Show(m_vAncientElementEffect, vSet != null);
        Show(m_vAncientMark, vSet != null);
        if (vSet == null)
            return;

        m_vAncientMark.SpriteName = KQ_ResMGR.GetSimpleAncientMarkICOM((int)vSet.a_eCategoryID - 1);
        m_vAncientMark.Colour = KQ_ResMGR.GetElementColor(vRow.a_eElementType);
    }

    private void ShowReinforce(int iStep)
    {
        Show(m_vItemReinforceParent, iStep > 0);
        Show(m_vItemReinforce, iStep > 0);
        if (iStep > 0)
            m_vItemReinforce.OrNull()?.Text = KQ_UIBase.ResetReinforceColor(iStep, false);

        Show(m_vReinforceLine, iStep > LastStepWithoutFrame);
        if (iStep > LastStepWithoutFrame)
        {
            m_vReinforceLine
                .OrNull()
                ?.Colour = KQ_ResMGR.a_inst.a_vItemIconCtrl.OrNull()?.GetReinforceColor(iStep) ?? Colour.White;
        }
    }

    private void ShowElement(string? strSprite)
    {
        Show(m_vItemElementIcon, strSprite != null);
        Show(m_vItemElementIcon.OrNull()?.Owner.Parent, strSprite != null);
        m_vItemElementIcon.OrNull()?.SpriteName = strSprite;
    }

    private void ShowGearSets(KQ_GearItem? vItem)
    {
        int iMarks = 0;
        if (vItem != null && Character is { } vCharacter)
        {
            for (var eSet = default(KQ_GearSetType); eSet < KQ_GearSetType.count; eSet++)
            {
                if (vCharacter.IsEquipped(vItem, eSet))
                    m_vItemSlotSet.At(iMarks++).OrNull()?.SpriteName = m_strEquipSlotName[(int)eSet];
            }
        }

        for (int i = 0; i < m_strEquipSlotName.Count; i++)
            Show(m_vItemSlotSet.At(i), i < iMarks);
    }

    private void ShowDifference(int iDifference)
    {
        for (var eType = KQ_DifferType.up; eType < KQ_DifferType.count; eType++)
        {
            bool bShown = eType == KQ_DifferType.up ? iDifference > 0 : iDifference < 0;
            Show(GetDifferIcon(eType), bShown);
            Show(GetDifferValue(eType), bShown);
            if (bShown)
                ResetWealth(GetDifferValue(eType), Math.Abs(iDifference));
        }
    }

    private void ShowOption(Label? vLabel, float fRating, string? strText)
    {
        if (!vLabel.Exists())
            return;

        int iGrade = KQ_FormulaData.GetOptionRATEtoINDEX(fRating);
        vLabel.Owner.SetActive(true);
        vLabel.Colour = iGrade < m_vItemOptionClrs.Length ? m_vItemOptionClrs[iGrade] : Colour.White;
        vLabel.Text = string.IsNullOrEmpty(strText) ? KQ_FormulaData.GetOptionRATEtoSTR(fRating) : strText;
    }
}
