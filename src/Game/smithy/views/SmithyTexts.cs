namespace Orvane.Game;

/// <summary>How the smithy's panels name things, and the two kinds of box in which they speak.</summary>
public static class SmithyTexts
{
    [TextKey]
    private static readonly IReadOnlyList<string> PartKeys =
    [
        "text_key_ui_ranking_item_category_01",
        "text_key_ui_ranking_item_category_02",
        "text_key_ui_ranking_item_category_03",
        "text_key_ui_ranking_item_category_04",
        "text_key_ui_ranking_item_category_05",
        "text_key_ui_ranking_item_category_06",
        "text_key_ui_ranking_item_category_07",
        "text_key_ui_ranking_item_category_08",
        "text_key_ui_ranking_item_category_09",
        "text_key_ui_ranking_item_category_10",
    ];

    [TextKey]
    private static readonly IReadOnlyList<string> TabKeys =
    [
        "text_key_ui_inven_tab_weapon",
        "text_key_ui_inven_tab_subweapon",
        "text_key_ui_inven_tab_armor",
        "text_key_ui_inven_tab_accessory",
    ];

    public static string Amount(long lValue) => Localization.Format("text_key_ui_format_wealth", lValue);

    public static string Grade(KQ_ItemGradeType eGrade) =>
        $"{KQ_UIBase.GetGradeColorCode(eGrade)}{Localization.Get(KQ_ItemCtrl.GetGradeName(eGrade))}[-]";

    public static string Part(KQ_ItemBase vItem) => Named(PartKeys, (int?)vItem.a_vItemData?.a_eEquipPartID);

    public static string Tab(KQ_ItemTabType? eTab) => Named(TabKeys, (int?)eTab);

    /// <summary>"Fire element".</summary>
    public static string Element(KQ_ElementType eElement) =>
        eElement < KQ_ElementType.Count
            ? $"{Localization.Get(KQ_ItemCtrl.GetElementTypeName(eElement))} {Localization.Get("text_key_ui_element")}"
            : "";

    /// <summary>
    /// A question about items that will be gone. Whoever marks a whole grade may not know what better gear is in it.
    /// </summary>
    public static string AskAboutLoss(IEnumerable<KQ_ItemBase> vLost, string strQuestion) =>
        vLost.MaxBy(KQ_ItemCtrl.DifferenceToEquipped) is { } vBest && KQ_ItemCtrl.DifferenceToEquipped(vBest) > 0
            ? TextFormatter.QuestionAbout(
                Localization.Format(
                    "text_key_smith_better_among",
                    $"{Grade(vBest.a_eGrade)} {KQ_UIBase.NameWithStep(vBest)}"
                ),
                strQuestion
            )
            : strQuestion;

    /// <summary>Always false, for a check that ends with telling why it fails.</summary>
    public static bool Refuse(string strMSG)
    {
        KQ_UIBase.a_vCurrentUI.OrNull()?.ShowBriefMessage(strMSG);
        return false;
    }

    /// <param name="onNo">Runs also when the box is dismissed.</param>
    public static SceneObject? Ask(string strMSG, Callback? onYes, Callback? onNo = null) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.AskToConfirm(strMSG, onYes, onNo: onNo);

    private static string Named(IReadOnlyList<string> vKeys, int? iIndex) =>
        vKeys.ElementAtOrDefault(iIndex ?? -1) is { } strKEY ? Localization.Get(strKEY) : "";
}
