namespace Orvane.Game;

/// <summary>Texts that several panels of the smithy use, and short ways to open a message or a question.</summary>
public static class SmithyTexts
{
    /// <summary>Text keys by <see cref="KQ_EquipPart"/>.</summary>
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

    /// <summary>Text keys by <see cref="KQ_ItemTabType"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> TabKeys =
    [
        "text_key_ui_inven_tab_weapon",
        "text_key_ui_inven_tab_subweapon",
        "text_key_ui_inven_tab_armor",
        "text_key_ui_inven_tab_accessory",
    ];

    /// <summary>Returns a number with separators, such as "1,200".</summary>
    public static string FormatAmount(long lValue) => Localization.Format("text_key_ui_format_wealth", lValue);

    /// <summary>Returns the name of a grade, with tags for its colour.</summary>
    public static string GetGradeName(KQ_ItemGradeType eGrade) =>
        $"{KQ_UIBase.GetGradeColorCode(eGrade)}{Localization.Get(KQ_ItemCtrl.GetGradeName(eGrade))}[-]";

    /// <summary>Returns the part on which the item is equipped, such as "Helmet". Empty for other items.</summary>
    public static string GetPartName(KQ_ItemBase vItem) => GetText(PartKeys, (int?)vItem.a_vItemData?.a_eEquipPartID);

    /// <summary>Returns the name of a tab of the inventory. Empty without a tab.</summary>
    public static string GetTabName(KQ_ItemTabType? eTab) => GetText(TabKeys, (int?)eTab);

    /// <summary>Returns for example "Fire element". Empty for items without an element.</summary>
    public static string GetElementName(KQ_ElementType eElement)
    {
        if (eElement >= KQ_ElementType.Count)
            return "";

        var strName = Localization.Get(KQ_ItemCtrl.GetElementTypeName(eElement));
        return $"{strName} {Localization.Get("text_key_ui_element")}";
    }

    /// <summary>
    /// Returns a question about items that will be used up or sold. If one of them is better than what the hero has
    /// equipped, the text names it, because a player who has selected a whole grade may not know about it.
    /// </summary>
    public static string AskAboutLoss(IEnumerable<KQ_ItemBase> vLost, string strQuestion)
    {
        var vBest = vLost.MaxBy(KQ_ItemCtrl.GetMainStatDifference);
        if (vBest == null || KQ_ItemCtrl.GetMainStatDifference(vBest) <= 0)
            return strQuestion;

        var strBest = $"{GetGradeName(vBest.a_eGrade)} {KQ_UIBase.GetNameWithReinforcement(vBest)}";
        return TextFormatter.QuestionAbout(Localization.Format("text_key_smith_better_among", strBest), strQuestion);
    }

    /// <summary>
    /// Shows a short message. Always returns false, so that a check can return it together with the reason.
    /// </summary>
    public static bool Refuse(string strMSG)
    {
        KQ_UIBase.a_vCurrentUI.OrNull()?.ShowBriefMessage(strMSG);
        return false;
    }

    /// <summary>Asks a question with two answers.</summary>
    /// <param name="onNo">Also runs if the player closes the question without an answer.</param>
    public static SceneObject? Ask(string strMSG, Callback? onYes, Callback? onNo = null) =>
        KQ_UIBase.a_vCurrentUI.OrNull()?.AskToConfirm(strMSG, onYes, onNo: onNo);

    /// <summary>Returns an empty text if there is no text key at the index.</summary>
    private static string GetText(IReadOnlyList<string> vKeys, int? iIndex)
    {
        var strKEY = vKeys.ElementAtOrDefault(iIndex ?? -1);
        return strKEY == null ? "" : Localization.Get(strKEY);
    }
}
