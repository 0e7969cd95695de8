namespace Orvane.Game;

/// <summary>Popup that explains the skill of an item, and lists the skill's stats.</summary>
public class KQ_ItemSkillInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/popup_item_skill";

    public LocalizedLabel? m_vSkillName;
    public Sprite? m_vSkillIcon;
    public LocalizedLabel? m_vSkillExplain;

    /// <summary>Names of the stats, one for each row of the list. The parent of the name is the row.</summary>
    public LocalizedLabel?[]? m_vSkillStatNAMEs;

    /// <summary>Current values of the stats, one for each row.</summary>
    public Label?[]? m_vSkillStatCURs;

    /// <summary>
    /// Values at the highest level, one for each row. The layout has none, because the skills of items have no levels.
    /// </summary>
    public Label?[]? m_vSkillStatNEXTs;

    /// <summary>Shows a skill. Rows that the skill does not need are hidden.</summary>
    public void ResetINFO(KQ_ItemSkill? vSkill)
    {
        if (vSkill?.a_vCharSkillData is not { } vSkillData)
            return;

        ResetLocalizeKEY(m_vSkillName, vSkillData.a_strNameKey);
        ResetLocalizeKEY(m_vSkillExplain, vSkillData.a_strExplainKey);
        m_vSkillIcon.OrNull()?.SpriteName = vSkillData.a_strIconSprite;

        int iRowCount = m_vSkillStatNAMEs?.Length ?? 0;
        for (int i = 0; i < iRowCount; i++)
        {
            bool isUsed = i < vSkill.StatCount();
            var vNameLabel = m_vSkillStatNAMEs.At(i).OrNull();
            var vRow = vNameLabel?.Owner.Parent;
            vRow.OrNull()?.SetActive(isUsed);
            if (isUsed)
                ShowStat(i, vSkill);
        }
    }

    private void ShowStat(int iRow, KQ_ItemSkill vSkill)
    {
        var eStat = vSkill.StatAt(iRow);
        int iHighestLevel = vSkill.GetMaximumLevel() - 1;
        ResetLocalizeKEY(m_vSkillStatNAMEs.At(iRow), KQ_FormulaData.GetStatTypename(eStat));
        ResetWealth(m_vSkillStatCURs.At(iRow), vSkill.GetSTAT(eStat));
        ResetWealth(m_vSkillStatNEXTs.At(iRow), vSkill.GetValueAtLevel(iRow, iHighestLevel));
    }
}
