namespace Orvane.Game;

/// <summary>
/// Three lines that list a costume's stats or the parts that take its element. What is out of range stays empty.
/// </summary>
public class CostumeLines : KQ_Component
{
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
    public Label[] m_vValues = [];

    public void Show(KQ_CostumeItem vCostume, KQ_CostumeModifyType eType)
    {
        for (int i = 0; i < m_vNames.Length; i++)
        {
            var (eStat, iPart) = (vCostume.a_vUseSTATs[i], (int)vCostume.a_eApplyParts[i]);
            var (strIcon, strName) =
                eType == KQ_CostumeModifyType.Stat
                    ? (KQ_FormulaData.GetStatIcon(eStat), KQ_FormulaData.GetStatTypename(eStat))
                    : (m_strPartIconNames.ElementAtOrDefault(iPart), m_strPartName.ElementAtOrDefault(iPart));
            m_vIcons.At(i)?.SpriteName = strIcon ?? "";
            m_vNames[i].Text = "";
            m_vValues.At(i)?.Text = "";
            ResetFormatKEY(m_vNames[i], strName);
            if (eType == KQ_CostumeModifyType.Stat && KQ_FormulaDB.IsStat(eStat))
                ResetWealth(m_vValues.At(i), vCostume.GetSTAT(eStat));
        }
    }

    /// <summary>Each stat before and after, and the difference.</summary>
    public void Compare(KQ_CostumeItem vBefore, KQ_CostumeItem vAfter)
    {
        Show(vAfter, KQ_CostumeModifyType.Stat);
        foreach (var (i, eStat) in vAfter.a_vUseSTATs.Index().Where(vSlot => KQ_FormulaDB.IsStat(vSlot.Item)))
        {
            var (iBefore, iAfter) = (vBefore.GetSTAT(eStat), vAfter.GetSTAT(eStat));
            ResetFormatKEY(
                m_vValues.At(i),
                "text_key_ui_costume_stat_rise",
                iBefore,
                iAfter,
                Math.Abs(iAfter - iBefore)
            );
        }
    }

    public void ShowInUse(bool bInUse)
    {
        foreach (var vLabel in m_vNames.Concat(m_vValues))
            vLabel.Colour = Theme.Colours[bInUse ? "text1" : "text3"];
    }
}
