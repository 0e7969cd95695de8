namespace Orvane.Game;

/// <summary>
/// Panel that lists how many halcons and ingots the player has. For each kind it also shows which upgrade the amount is
/// enough for, and how much the next upgrade still needs.
/// </summary>
public class KQ_MineralInfoCtrl : KQ_SimpleComp, ILiveView
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/ui_mineral_info";

    [TextKey]
    private static readonly IReadOnlyList<string> m_strResourceName =
    [
        "text_key_item_halcon_fire",
        "text_key_item_halcon_ice",
        "text_key_item_halcon_thunder",
        "text_key_item_halcon_posion",
        "text_key_item_halcon_dark",
        "text_key_ui_resource_magic",
        "text_key_ui_resource_ori",
        "text_key_ui_resource_mithril",
        "text_key_ui_resource_thorium",
    ];

    /// <summary>
    /// Names of the resources. The index of this and the following arrays is a <see cref="KQ_MineralType"/>. A layout
    /// can leave out the last ones.
    /// </summary>
    public Label?[]? m_vNameSet;

    /// <summary>Amounts that the player has.</summary>
    public Label?[]? m_vValueSet;

    /// <summary>How many more the player needs for the next upgrade.</summary>
    public Label?[]? m_vNeedGroup;

    /// <summary>The best upgrade that the amount is enough for, such as "Rare › Hero".</summary>
    public Label?[]? m_vPossibleGroup;

    /// <summary>Highlights the halcon with the element of the item that is selected in the inventory.</summary>
    public SceneObject?[]? m_vEffectGroup;

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetINFO();

    /// <summary>
    /// Shows how many minerals the player has, and highlights the upgrade stone (halcon) that the selected item
    /// needs.
    /// </summary>
    public void ResetINFO()
    {
        var vSelectedItem = (CurrentScreen as IInventoryScreen)?.a_vTargetItem;
        var eSelectedElement = vSelectedItem?.GetElementType(bCostumeApplied: false) ?? KQ_ElementType.None;
        for (int i = 0; i < (int)KQ_MineralType.count; i++)
        {
            var eResource = KQ_ResourceData.GetMineralResourceType((KQ_MineralType)i);
            int iAmount = (int)Account.GetResources(eResource);
            ResetFormatKEY(m_vNameSet.At(i), m_strResourceName.ElementAtOrDefault(i));
            ResetWealth(m_vValueSet.At(i), iAmount);

            // The grade up to which these minerals can raise an item, and how many are missing for the next grade.
            ShowPossibleUpgrade(m_vPossibleGroup.At(i), iAmount);
            ShowMissingAmount(m_vNeedGroup.At(i), iAmount);

            // The first minerals are the halcons, in the order of the elements. If no item is selected, none matches.
            bool isNeededHalcon = i == (int)eSelectedElement;
            m_vEffectGroup.At(i).OrNull()?.SetActive(isNeededHalcon);
        }
    }

    /// <summary>Returns the name of a grade, with colour tags for the colour of the grade.</summary>
    public static string FormatGrade(KQ_ItemGradeType eGrade) =>
        $"[{KQ_ItemCtrl.GetGradeColorHex(eGrade)}]{Localization.Get(KQ_ItemCtrl.GetGradeName(eGrade))}[-]";

    private void ShowPossibleUpgrade(Label? vLabel, int iAmount)
    {
        var eGrade = KQ_ItemGradeData.GetPossibleGradeType(iAmount);
        bool isEnough = eGrade != KQ_ItemGradeType.none;
        vLabel.OrNull()?.Owner.SetActive(isEnough);
        if (isEnough)
            ResetFormatKEY(vLabel, "text_key_format_shift", FormatGrade(eGrade), FormatGrade(eGrade + 1));
    }

    private void ShowMissingAmount(Label? vLabel, int iAmount)
    {
        var eNextGrade = KQ_ItemGradeData.GetNextGoalGradeType(iAmount);
        int iRequired = KQ_ItemGradeData.GetItemGradeData(eNextGrade)?.a_iGradeupItem ?? 0;
        int iMissing = iRequired - iAmount;
        vLabel.OrNull()?.Owner.SetActive(iMissing > 0);
        ResetFormatKEY(vLabel, "text_key_format_need", iMissing);
    }
}
