namespace Orvane.Game;

/// <summary>Popup that shows what all runs of an automatically repeated adventure have brought.</summary>
public class KQ_ContinuityExploreResultCtrl : KQ_SimpleComp
{
    // Arguments of SetReward.
    private const int Experience = 0;
    private const int Gold = 1;

    /// <summary>Text keys for the number of items of each grade.</summary>
    [TextKey]
    internal static readonly IReadOnlyList<string> m_strGradeFormat =
    [
        "text_key_ui_grade_color_00",
        "text_key_ui_grade_color_01",
        "text_key_ui_grade_color_02",
        "text_key_ui_grade_color_03",
        "text_key_ui_grade_color_04",
        "text_key_ui_grade_color_05",
        "text_key_ui_grade_color_06",
        "text_key_ui_grade_color_07",
    ];

    /// <summary>Number of items of each grade. The index is the grade. All labels are hidden at first.</summary>
    [Needed]
    public Label[] m_vResultGradeLabel = [];

    /// <summary>Places for the labels. Those that are shown fill the places in order.</summary>
    [Needed]
    public SceneObject[] m_vResultGradeTransform = [];

    /// <summary>List of the items, the best ones first.</summary>
    [Needed]
    public ListView m_vItems = null!;

    /// <summary>Says that the runs have brought no item.</summary>
    public SceneObject? m_vNoItems;

    /// <summary>Experience of all runs.</summary>
    public Label? m_vResultExpLabel;

    /// <summary>Gold of all runs.</summary>
    public Label? m_vResultGoldLabel;

    /// <summary>Gold for the items that were sold automatically.</summary>
    public Label? m_vResultItemSellGoldLabel;

    /// <summary>Grades of the items that are sold automatically.</summary>
    public Label? m_vGradeSellLabel;

    /// <summary>Row of buttons at the bottom.</summary>
    public SceneObject? m_vBottomButton;

    private static KQ_ContinuityReward? Reward => KQ_AccountMGR.a_inst.a_vContinuityReward;

    /// <summary>Shows the items, experience and gold of all runs, and which items were sold automatically.</summary>
    public void ShowContentsLabel()
    {
        if (Reward is not { } vReward)
            return;

        m_vBottomButton.OrNull()?.SetActive(true);

        // First the number of items of each grade, then the items.
        ResetGrade();
        var vBestFirst = vReward.m_vItems.OrderByDescending(vItem => vItem.a_eGrade).ToList();
        m_vItems.Show(vBestFirst, (KQ_ItemCtrl vSlot, KQ_ItemBase vItem) =>
            KQ_AcquisitionITEM.ShowDrop(vSlot, vItem, bMarkSold: true)
        );
        SetReward(Experience, vReward.m_lExp, vReward.m_lBonusExp);
        SetReward(Gold, vReward.m_lGold, vReward.m_lBonusGold);
        ShowSoldItems(vReward.m_lItemSellGold);
    }

    /// <summary>
    /// Shows which items are sold automatically, and the gold for them. Hidden if the player keeps all.
    /// </summary>
    private void ShowSoldItems(long lGold)
    {
        var bSellsItems = KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode != KQ_ResMGR.AutoSellOff;
        if (bSellsItems)
        {
            ResetFormatKEY(m_vResultItemSellGoldLabel, "text_key_ui_format_supp_auto_sell", lGold);
            ResetFormatKEY(m_vGradeSellLabel, PlainValueKey, GetGradeSellText());
        }
        else
        {
            m_vResultItemSellGoldLabel.OrNull()?.Owner.SetActive(false);
            m_vGradeSellLabel.OrNull()?.Owner.SetActive(false);
        }
    }

    /// <summary>Forgets the runs, so that the next repetition counts from 0.</summary>
    public void ResetResultData() => KQ_AccountMGR.a_inst.a_vContinuityReward = null;

    /// <summary>Opens the adventure points in the shop.</summary>
    public void OpenShopLife()
    {
        ResetResultData();
        CurrentScreen?.OpenShopLife();
    }

    /// <summary>Shows how many items of each grade the repeated runs have brought.</summary>
    public void ResetGrade()
    {
        var iShownCount = 0;
        foreach (var (iGrade, vLabel) in m_vResultGradeLabel.Index())
        {
            var iItemCount = Reward?.m_iGradeCount[iGrade] ?? 0;
            if (iItemCount <= 0)
                continue;

            // All labels are hidden at first. Those without items stay so, and leave no gap.
            vLabel.Owner.SetActive(true);
            vLabel.Owner.LocalPosition = m_vResultGradeTransform[iShownCount].LocalPosition;
            iShownCount++;
            ResetFormatKEY(vLabel, m_strGradeFormat[iGrade], iItemCount);
        }

        m_vNoItems.OrNull()?.SetActive(iShownCount == 0);
    }

    /// <summary>Shows the experience or the gold of all runs.</summary>
    /// <param name="iIndex"><see cref="Experience"/> or <see cref="Gold"/>.</param>
    /// <param name="lBase">Amount without bonuses.</param>
    /// <param name="lBonus">Bonuses for grades, boosts and events.</param>
    public void SetReward(int iIndex, long lBase, long lBonus)
    {
        var isExp = iIndex == Experience;
        ResetFormatKEY(
            isExp ? m_vResultExpLabel : m_vResultGoldLabel,
            isExp ? "text_key_ui_format_gain_exp" : "text_key_ui_format_gain_gold",
            lBonus > 0 ? Localization.Format("text_key_ui_format_wealth_added", lBase, lBonus) : lBase
        );
    }

    /// <summary>Text that says which grades are sold automatically.</summary>
    public string GetGradeSellText()
    {
        var eGrade = KQ_ResMGR.a_inst.HighestSoldGrade;
        var strGrades = Localization.Format(
            "text_key_ui_format_color_val_under",
            KQ_ResMGR.GetRatingColorHex(eGrade),
            Localization.Get(KQ_ResMGR.GetGradeName(eGrade))
        );
        return $"{strGrades} {Localization.Get("text_key_ui_inven_sell")}";
    }
}
