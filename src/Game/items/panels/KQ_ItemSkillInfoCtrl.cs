namespace Orvane.Game;

/// <summary>Explains the skill of an item: each of its stats now, and near its highest level.</summary>
public class KQ_ItemSkillInfoCtrl : KQ_SimpleComp
{
    [AssetName(typeof(SceneObject))]
    public const string Template = "Prefabs/UI/Common/popup_item_skill";

    public LocalizedLabel? m_vSkillName;
    public Sprite? m_vSkillIcon;
    public LocalizedLabel? m_vSkillExplain;

    /// <summary>One for each row; a name's parent is the row.</summary>
    public LocalizedLabel?[]? m_vSkillStatNAMEs;

    public Label?[]? m_vSkillStatCURs;

    /// <summary>The values at the highest level.</summary>
    public Label?[]? m_vSkillStatNEXTs;

    public void ResetINFO(KQ_ItemSkill? vSkill)
    {
        if (vSkill?.a_vCharSkillData is not { } vRow)
            return;

        ResetLocalizeKEY(m_vSkillName, vRow.a_strNameKey);
        ResetLocalizeKEY(m_vSkillExplain, vRow.a_strExplainKey);
        m_vSkillIcon.OrNull()?.SpriteName = vRow.a_strIconSprite;
        for (int i = 0; i < m_vSkillStatNAMEs?.Length; i++)
        {
            m_vSkillStatNAMEs.At(i).OrNull()?.Owner.Parent.OrNull()?.SetActive(i < vSkill.StatCount());
            if (i >= vSkill.StatCount())
                continue;

            ResetLocalizeKEY(m_vSkillStatNAMEs.At(i), KQ_FormulaData.GetStatTypename(vSkill.StatAt(i)));
            ResetWealth(m_vSkillStatCURs.At(i), vSkill.GetSTAT(vSkill.StatAt(i)));
            ResetWealth(m_vSkillStatNEXTs.At(i), vSkill.ValueAtLevel(i, vSkill.GetMaximumLevel() - 1));
        }
    }
}
