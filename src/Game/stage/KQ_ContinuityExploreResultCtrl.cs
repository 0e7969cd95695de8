namespace Orvane.Game;

/// <summary>What a run of repeated stages has brought.</summary>
public class KQ_ContinuityExploreResultCtrl : KQ_SimpleComp
{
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

    /// <summary>The number of items of each grade; all start hidden.</summary>
    [Needed]
    public Label[] m_vResultGradeLabel = [];

    /// <summary>The places that the shown grades fill, in order.</summary>
    [Needed]
    public SceneObject[] m_vResultGradeTransform = [];

    /// <summary>The pieces themselves, the best first.</summary>
    [Needed]
    public ListView m_vItems = null!;

    /// <summary>Says that no item was found.</summary>
    public SceneObject? m_vNoItems;

    /// <summary>The experience of all runs.</summary>
    public Label? m_vResultExpLabel;

    /// <summary>The gold of all runs.</summary>
    public Label? m_vResultGoldLabel;

    /// <summary>The gold for the items that were sold at once.</summary>
    public Label? m_vResultItemSellGoldLabel;

    /// <summary>Which items those were.</summary>
    public Label? m_vGradeSellLabel;

    /// <summary>The row of buttons.</summary>
    public SceneObject? m_vBottomButton;

    private static KQ_ContinuityReward? Reward => KQ_AccountMGR.a_inst.a_vContinuityReward;

    public void ShowContentsLabel()
    {
        if (Reward is not { } vReward)
            return;

        m_vBottomButton.OrNull()?.SetActive(true);
        ResetGrade();
        m_vItems.Show(
            [.. vReward.m_vItems.OrderByDescending(vItem => vItem.a_eGrade)],
            (KQ_ItemCtrl vSlot, KQ_ItemBase vItem) => KQ_AcquisitionITEM.ShowDrop(vSlot, vItem, bMarkSold: true)
        );
        SetReward(0, vReward.m_lExp, vReward.m_lBonusExp);
        SetReward(1, vReward.m_lGold, vReward.m_lBonusGold);
        if (KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode == KQ_ResMGR.AutoSellOff)
        {
            m_vResultItemSellGoldLabel.OrNull()?.Owner.SetActive(false);
            m_vGradeSellLabel.OrNull()?.Owner.SetActive(false);
        }
        else
        {
            ResetFormatKEY(m_vResultItemSellGoldLabel, "text_key_ui_format_supp_auto_sell", vReward.m_lItemSellGold);
            ResetFormatKEY(m_vGradeSellLabel, m_strValueKEY, GetGradeSellText());
        }
    }

    public void ResetResultData() => KQ_AccountMGR.a_inst.a_vContinuityReward = null;

    public void OpenShopLife()
    {
        ResetResultData();
        CurrentScreen?.OpenShopLife();
    }

    public void ResetGrade()
    {
        var iShown = 0;
        foreach (var (iGrade, vLabel) in m_vResultGradeLabel.Index())
        {
            if (Reward?.m_iGradeCount[iGrade] is > 0 and var iCount)
            {
                vLabel.Owner.SetActive(true);
                vLabel.Owner.LocalPosition = m_vResultGradeTransform[iShown++].LocalPosition;
                ResetFormatKEY(vLabel, m_strGradeFormat[iGrade], iCount);
            }
        }

        m_vNoItems.OrNull()?.SetActive(iShown == 0);
    }

    /// <param name="iIndex">0 for the experience, 1 for the gold.</param>
    public void SetReward(int iIndex, long lBase, long lBonus) =>
        ResetFormatKEY(
            iIndex == 0 ? m_vResultExpLabel : m_vResultGoldLabel,
            iIndex == 0 ? "text_key_ui_format_gain_exp" : "text_key_ui_format_gain_gold",
            lBonus > 0 ? Localization.Format("text_key_ui_format_wealth_added", lBase, lBonus) : lBase
        );

    public string GetGradeSellText()
    {
        var eGrade = (KQ_ItemGradeType)(KQ_ResMGR.a_inst.a_iSuppressionAutoSellCode & 0xFF);
        var strGrades = Localization.Format(
            "text_key_ui_format_color_val_under",
            KQ_ResMGR.GetRatingColorHex(eGrade),
            Localization.Get(KQ_ResMGR.GetGradeName(eGrade))
        );
        return $"{strGrades} {Localization.Get("text_key_ui_inven_sell")}";
    }
}
