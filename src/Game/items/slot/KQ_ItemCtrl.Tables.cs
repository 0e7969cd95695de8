namespace Orvane.Game;

// The names and colours of grades and elements, as item views show them.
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

    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> m_strEquipSlotName = ["icon_key_4", "icon_key_3", "icon_key"];

    public static string GetGradeName(KQ_ItemGradeType eGrade) => KQ_ResMGR.GetGradeName(eGrade);

    public static Colour GetGradeColor(KQ_ItemGradeType eGrade) =>
        Inventory?.GetRarityColorSet(eGrade)
        ?? (eGrade < KQ_ItemGradeType.count ? m_fGradeColor[(int)eGrade] : Colour.White);

    public static string GetGradeColorHex(KQ_ItemGradeType eGrade)
    {
        var (r, g, b, a) = GetGradeColor(eGrade);
        return $"{(int)(r * 255):X2}{(int)(g * 255):X2}{(int)(b * 255):X2}{(int)(a * 255):X2}";
    }

    public static string GetElementTypeName(KQ_ElementType eElement) =>
        m_strElementName.ElementAtOrDefault((int)eElement) ?? "";

    public static string GetElementTypeIconName(KQ_ElementType eElement) => KQ_ResMGR.GetElementIconName(eElement);

    public static string GetUpgradeStoneName(KQ_ElementType eElement) =>
        m_strUpgradeStoneKEYs.ElementAtOrDefault((int)eElement) ?? "";

    public static Colour GetElementTypeColor(KQ_ElementType eElement) =>
        Inventory?.GetElementColorSet(eElement)
        ?? (eElement < KQ_ElementType.Count ? KQ_ResMGR.GetElementColor(eElement) : Colour.White);
}
