using System.Globalization;

namespace Orvane.Game;

// Names, colours and icons of grades and elements. Grades and elements are numbered from 0 in the order of their enums.
public partial class KQ_ItemCtrl
{
    private static readonly IReadOnlyList<Colour> m_fGradeColor =
    [
        new(0.29411f, 0.49803f, 0.53725f),
        new(0.39607f, 1, 0.54901f),
        new(0, 0.24313f, 0.82352f),
        new(0.21176f, 1, 0.93333f),
        new(0.76078f, 0.20784f, 1),
        new(1, 0.92156f, 0),
        new(1, 0.4745f, 0),
        new(1, 0, 0),
    ];

    [TextKey]
    private static readonly IReadOnlyList<string> m_strElementName =
    [
        "text_key_element_fire",
        "text_key_element_ice",
        "text_key_element_thunder",
        "text_key_element_poison",
        "text_key_element_dark",
    ];

    [TextKey]
    private static readonly IReadOnlyList<string> m_strUpgradeStoneKEYs =
    [
        "text_key_item_halcon_fire",
        "text_key_item_halcon_ice",
        "text_key_item_halcon_thunder",
        "text_key_item_halcon_posion",
        "text_key_item_halcon_dark",
    ];

    /// <summary>Marks of the gear sets. The index is a <see cref="KQ_GearSetType"/>.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> m_strEquipSlotName = ["icon_key_4", "icon_key_3", "icon_key"];

    public static string GetGradeName(KQ_ItemGradeType eGrade) => KQ_ResMGR.GetGradeName(eGrade);

    public static Colour GetGradeColor(KQ_ItemGradeType eGrade) =>
        Inventory?.GetRarityColorSet(eGrade)
        ?? (eGrade < KQ_ItemGradeType.count ? m_fGradeColor[(int)eGrade] : Colour.White);

    /// <summary>Returns the colour of a grade for a colour tag, as "RRGGBBAA".</summary>
    public static string GetGradeColorHex(KQ_ItemGradeType eGrade)
    {
        var (fRed, fGreen, fBlue, fAlpha) = GetGradeColor(eGrade);
        return $"{ToHex(fRed)}{ToHex(fGreen)}{ToHex(fBlue)}{ToHex(fAlpha)}";

        static string ToHex(float fChannel) => ((int)(fChannel * 255)).ToString("X2", CultureInfo.InvariantCulture);
    }

    public static string GetElementTypeName(KQ_ElementType eElement) =>
        m_strElementName.ElementAtOrDefault((int)eElement) ?? "";

    public static string GetElementTypeIconName(KQ_ElementType eElement) => KQ_ResMGR.GetElementIconName(eElement);

    /// <summary>Returns the text key of the halcon of an element, or an empty text if there is none.</summary>
    public static string GetUpgradeStoneName(KQ_ElementType eElement) =>
        m_strUpgradeStoneKEYs.ElementAtOrDefault((int)eElement) ?? "";

    public static Colour GetElementTypeColor(KQ_ElementType eElement) =>
        Inventory?.GetElementColorSet(eElement)
        ?? (eElement < KQ_ElementType.Count ? KQ_ResMGR.GetElementColor(eElement) : Colour.White);
}
