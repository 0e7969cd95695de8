namespace Orvane.Game;

// Names, colours and icons of grades, elements and ancient sets.
public partial class KQ_ResMGR
{
    /// <summary>The index is a <see cref="KQ_ItemGradeType"/>.</summary>
    private static readonly IReadOnlyList<GradeLook> Grades =
    [
        new("text_key_rarity1", 0x5894A0FF),
        new("text_key_rarity2", 0x65FF8CFF),
        new("text_key_rarity3", 0x185DFFFF),
        new("text_key_rarity4", 0x00FFE9FF),
        new("text_key_rarity5", 0xC235FFFF),
        new("text_key_rarity6", 0xFFEB00FF),
        new("text_key_rarity7", 0xFF7900FF),
        new("text_key_rarity8", 0xFF0000FF),
    ];

    /// <summary>The index is a <see cref="KQ_ElementType"/>.</summary>
    private static readonly IReadOnlyList<ElementLook> Elements =
    [
        new(0xFF0000FF, "element_fire", "text_key_item_elementAP_fire", "text_key_item_elementDP_fire"),
        new(0xCDEBFFFF, "element_ice", "text_key_item_elementAP_ice", "text_key_item_elementDP_ice"),
        new(0x2F28FFFF, "element_electronic", "text_key_item_elementAP_thunder", "text_key_item_elementDP_thunder"),
        new(0x65FF8C96, "element_poison", "text_key_item_elementAP_poison", "text_key_item_elementDP_poison"),
        new(0xC235FFFF, "element_dark", "text_key_item_elementAP_dark", "text_key_item_elementDP_dark"),
    ];

    private static readonly GradeLook NoGrade = Grades[0] with { NameKey = "" };
    private static readonly ElementLook NoElement = new(0xB4000096, "", AttackKey: null, DefenceKey: null);

    /// <summary>The index is a <see cref="KQ_SellCondition"/>.</summary>
    private static readonly IReadOnlyList<string> m_strSellConditionKEYs =
    [
        "text_key_ui_key_no_use",
        "text_key_ui_under_3_option_del",
        "text_key_ui_under_2_option_del",
    ];

    /// <summary>Marks of the ancient categories, in the order of the item book.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> m_strAncientMark =
    [
        "sign_andarasa",
        "sign_britra",
        "sign_deva",
        "sign_hero",
    ];

    /// <summary>Simpler marks for small icons, in the same order.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> m_strSimpleAncientMark =
    [
        "sign_andarasa_s",
        "sign_britra_s",
        "sign_deva_s",
        "sign_hero_s",
    ];

    private KQ_ItemIconCtrl? m_vItemIconCtrl;

    public KQ_ItemIconCtrl? a_vItemIconCtrl => GetItemIconCtrl();

    /// <summary>Returns the text key of a grade's name.</summary>
    public static string GetGradeName(KQ_ItemGradeType eGrade) => LookOf(eGrade).NameKey;

    public static string GetSellConditionName(KQ_SellCondition eCondition) =>
        Localization.Get(m_strSellConditionKEYs.ElementAtOrDefault((int)eCondition) ?? m_strSellConditionKEYs[0]);

    public static Colour GetRatingColor(KQ_ItemGradeType eType) => Colour.FromRgba(LookOf(eType).Rgba);

    public static string GetRatingColorHex(KQ_ItemGradeType eType) => $"{LookOf(eType).Rgba:X8}";

    public static Colour GetElementColor(KQ_ElementType eType) => Colour.FromRgba(LookOf(eType).Rgba);

    public static string GetElementColorHex(KQ_ElementType eType) => $"{LookOf(eType).Rgba:X8}";

    public static string GetElementIconName(KQ_ElementType eTYPE) => LookOf(eTYPE).Icon;

    /// <summary>
    /// Returns the text key of an element's attack, such as "Fire Attack". For all other stats, returns that of its
    /// defence.
    /// </summary>
    public static string GetElementStatName(KQ_ElementType eTYPE, KQ_StatType eStat) =>
        (eStat == KQ_StatType.ElementAP ? LookOf(eTYPE).AttackKey : LookOf(eTYPE).DefenceKey) ?? "";

    /// <summary>Returns the name of an element's attack, with tags for the colour of the element.</summary>
    public static string GetElementAP(KQ_ElementType eTYPE) => InElementColor(eTYPE, LookOf(eTYPE).AttackKey);

    /// <summary>Returns the name of an element's defence, with tags for the colour of the element.</summary>
    public static string GetElementDP(KQ_ElementType eTYPE) => InElementColor(eTYPE, LookOf(eTYPE).DefenceKey);

    /// <summary>Returns the mark of an ancient category.</summary>
    /// <param name="iIndex">The <see cref="KQ_InfluenceType"/> minus 1.</param>
    public static string GetAncientMarkICOM(int iIndex) => m_strAncientMark.ElementAtOrDefault(iIndex) ?? "";

    public static string GetSimpleAncientMarkICOM(int iIndex) =>
        m_strSimpleAncientMark.ElementAtOrDefault(iIndex) ?? "";

    public void InitItemICONs()
    {
        if (m_vItemIconCtrl.OrNull() == null)
            m_vItemIconCtrl = LoadGlobalOBJ<SceneObject>(KQ_Constant.m_strItemIconUI).OrNull()?.Get<KQ_ItemIconCtrl>();
    }

    public KQ_ItemIconCtrl? GetItemIconCtrl()
    {
        InitItemICONs();
        return m_vItemIconCtrl.OrNull();
    }

    private static GradeLook LookOf(KQ_ItemGradeType eGrade) => Grades.ElementAtOrDefault((int)eGrade) ?? NoGrade;

    private static ElementLook LookOf(KQ_ElementType eElement) =>
        Elements.ElementAtOrDefault((int)eElement) ?? NoElement;

    private static string InElementColor(KQ_ElementType eElement, string? strKey) =>
        strKey == null ? "" : $"[{GetElementColorHex(eElement)}]{Localization.Get(strKey)}[-]";

    /// <summary>How a grade is shown.</summary>
    /// <param name="Rgba">The colour as 0xRRGGBBAA.</param>
    private sealed record GradeLook(string NameKey, uint Rgba);

    /// <summary>How an element is shown.</summary>
    /// <param name="Rgba">The colour as 0xRRGGBBAA.</param>
    private sealed record ElementLook(uint Rgba, string Icon, string? AttackKey, string? DefenceKey);
}
