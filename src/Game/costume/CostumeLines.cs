namespace Orvane.Game;

/// <summary>Three lines for the stats of a costume, or for the parts of the gear that get its element.</summary>
public class CostumeLines : KQ_Component
{
    /// <summary>Pictures of the parts, by <see cref="KQ_EquipPart"/>.</summary>
    [AssetName(typeof(Drawing))]
    private static readonly IReadOnlyList<string> m_strPartIconNames =
    [
        "item_weapon_nobase",
        "item_Armor_nobase",
        "item_helmet_nobase",
        "item_shoulder_nobase",
        "item_Cloak_nobase",
        "item_Gloves_nobase",
        "item_shose_nobase",
        "item_necklace_nobase",
        "item_earing_nobase",
        "item_ring_nobase",
    ];

    /// <summary>Text keys of the parts, by <see cref="KQ_EquipPart"/>.</summary>
    [TextKey]
    private static readonly IReadOnlyList<string> m_strPartName =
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

    public Sprite[] m_vIcons = [];

    [Needed]
    public Label[] m_vNames = [];

    /// <summary>Values of the stats. Empty for parts.</summary>
    public Label[] m_vValues = [];

    /// <summary>Shows the stats or the parts of a costume.</summary>
    public void Show(KQ_CostumeItem vCostume, KQ_CostumeModifyType eType)
    {
        for (var i = 0; i < m_vNames.Length; i++)
        {
            m_vNames[i].Text = "";
            m_vValues.At(i)?.Text = "";
            if (eType == KQ_CostumeModifyType.Stat)
                ShowStat(i, vCostume);
            else
                ShowPart(i, (int)vCostume.a_eApplyParts[i]);
        }
    }

    private void ShowStat(int iLine, KQ_CostumeItem vCostume)
    {
        var eStat = vCostume.a_vUseSTATs[iLine];
        m_vIcons.At(iLine)?.SpriteName = KQ_FormulaData.GetStatIcon(eStat);
        ResetFormatKEY(m_vNames[iLine], KQ_FormulaData.GetStatTypename(eStat));
        if (KQ_FormulaDB.IsStat(eStat))
            ResetWealth(m_vValues.At(iLine), vCostume.GetSTAT(eStat));
    }

    private void ShowPart(int iLine, int iPart)
    {
        m_vIcons.At(iLine)?.SpriteName = m_strPartIconNames.ElementAtOrDefault(iPart) ?? "";
        ResetFormatKEY(m_vNames[iLine], m_strPartName.ElementAtOrDefault(iPart));
    }

    /// <summary>Shows each stat before and after an upgrade, and the difference.</summary>
    public void Compare(KQ_CostumeItem vBefore, KQ_CostumeItem vAfter)
    {
        // The lines show the names of the stats. The comparison replaces their values.
        Show(vAfter, KQ_CostumeModifyType.Stat);
        for (var i = 0; i < vAfter.a_vUseSTATs.Length; i++)
        {
            var eStat = vAfter.a_vUseSTATs[i];
            if (!KQ_FormulaDB.IsStat(eStat))
                continue;

            var iBefore = vBefore.GetSTAT(eStat);
            var iAfter = vAfter.GetSTAT(eStat);
            var iDifference = Math.Abs(iAfter - iBefore);
            ResetFormatKEY(m_vValues.At(i), "text_key_ui_costume_stat_rise", iBefore, iAfter, iDifference);
        }
    }

    /// <summary>Shows the lines in a bright colour if the gear set gets these stats or this element.</summary>
    public void ShowInUse(bool bInUse)
    {
        var vColour = Theme.Colours[bInUse ? "text1" : "text3"];
        foreach (var vLabel in m_vNames.Concat(m_vValues))
            vLabel.Colour = vColour;
    }
}
