namespace Orvane.Game;

/// <summary>
/// The stones and ingots that the account holds, and how far each kind of stone would advance an item.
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
    /// The names. This and the other lists are in the order of <see cref="KQ_MineralType"/>, and may end early.
    /// </summary>
    public Label?[]? m_vNameSet;

    public Label?[]? m_vValueSet;

    /// <summary>How many more the next grade needs.</summary>
    public Label?[]? m_vNeedGroup;

    /// <summary>The highest advancement that the amount pays for.</summary>
    public Label?[]? m_vPossibleGroup;

    /// <summary>Lit for the element of the item that the inventory has chosen.</summary>
    public SceneObject?[]? m_vEffectGroup;

    public void AddShownValues(ref StateHash hash) => hash.AddWealth();

    public void Redraw() => ResetINFO();

    public void ResetINFO()
    {
        var eTarget = (CurrentScreen as IInventoryScreen)?.a_vTargetItem?.GetElementType(false) ?? KQ_ElementType.None;
        for (int i = 0; i < (int)KQ_MineralType.count; i++)
        {
            var eResource = KQ_ResourceData.GetMineralResourceType((KQ_MineralType)i);
            int iHave = (int)Account.GetResources(eResource);
            ResetFormatKEY(m_vNameSet.At(i), m_strResourceName.ElementAtOrDefault(i));
            ResetWealth(m_vValueSet.At(i), iHave);

            var ePossible = KQ_ItemGradeData.GetPossibleGradeType(iHave);
            m_vPossibleGroup.At(i).OrNull()?.Owner.SetActive(ePossible != KQ_ItemGradeType.none);
            if (ePossible != KQ_ItemGradeType.none)
            {
                ResetFormatKEY(
                    m_vPossibleGroup.At(i),
                    "text_key_format_shift",
                    InItsColour(ePossible),
                    InItsColour(ePossible + 1)
                );
            }

            int iNeed =
                (KQ_ItemGradeData.GetItemGradeData(KQ_ItemGradeData.GetNextGoalGradeType(iHave))?.a_iGradeupItem ?? 0)
                - iHave;
            m_vNeedGroup.At(i).OrNull()?.Owner.SetActive(iNeed > 0);
            ResetFormatKEY(m_vNeedGroup.At(i), "text_key_format_need", iNeed);
            m_vEffectGroup.At(i).OrNull()?.SetActive(i == (int)eTarget);
        }
    }

    public static string InItsColour(KQ_ItemGradeType eGrade) =>
        $"[{KQ_ItemCtrl.GetGradeColorHex(eGrade)}]{Localization.Get(KQ_ItemCtrl.GetGradeName(eGrade))}[-]";
}
