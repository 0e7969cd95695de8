namespace Orvane.Game;

/// <summary>Card of an active or linked skill. The player can select it.</summary>
public class KQ_SkillContent : KQ_SimpleComp
{
    [Needed]
    public Sprite m_SkillIcon = null!;

    [Needed]
    public LocalizedLabel m_vName = null!;

    /// <summary>Levels of the stats. For a skill that is not learned, the level or the gold that it needs.</summary>
    [Needed]
    public Label m_vState = null!;

    /// <summary>Lock on skills that are not learned.</summary>
    [Needed]
    public SceneObject m_SlotLock = null!;

    [Needed]
    public Button m_SlotSelect = null!;

    /// <summary>Shown on equipped skills.</summary>
    [Needed]
    public SceneObject m_SlotEquipState = null!;

    /// <summary>Mark on skills that the player can learn or level up for gold.</summary>
    [Needed]
    public SceneObject m_CanLearn = null!;

    /// <summary>Returns true if a hero of this level can learn or level up the skill for gold.</summary>
    public static bool CanImprove(KQ_CharSkillBase vSkill, int iCharLevel) =>
        vSkill.CanLearn(iCharLevel) || vSkill.CanSTATUP(iCharLevel);

    /// <summary>Returns the material that makes the picture grey if the skill is not learned, or else null.</summary>
    public static Material? GetPictureMaterial(KQ_CharSkillBase vSkill) =>
        vSkill.a_IsLearning ? null : KQ_ResMGR.a_inst.Load<Material>(KQ_Constant.m_strSkillGrayMtrl);

    /// <summary>Shows a skill, or hides the card if there is none.</summary>
    public void UpdateSLOT(KQ_CharSkillBase? vSkill, SkillPage vPage)
    {
        Owner.SetActive(vSkill != null);
        if (vSkill?.a_vCharSkillData is not { } vRow)
            return;

        m_SkillIcon.SpriteName = vRow.a_strIconSprite;
        m_SkillIcon.Material = GetPictureMaterial(vSkill);
        ResetLocalizeKEY(m_vName, vRow.a_strNameKey);
        m_SlotSelect.Chosen = vSkill == vPage.a_vCharSkillBase;
        m_SlotLock.SetActive(!vSkill.a_IsLearning);
        m_SlotEquipState.SetActive(vPage.IsEquipped(vSkill));
        m_CanLearn.SetActive(CanImprove(vSkill, vPage.CharLevel));
        ShowState(vSkill, vRow, vPage.CharLevel);
    }

    /// <summary>
    /// Shows the levels of a learned skill. Otherwise shows the level that the hero needs to learn it, or its price.
    /// </summary>
    private void ShowState(KQ_CharSkillBase vSkill, KQ_CharSkillData vRow, int iCharLevel)
    {
        if (vSkill.a_IsLearning)
        {
            // There is a level for each stat that a skill can have, but some skills have fewer stats.
            var vLevels = vSkill.a_iSkillLevel ?? [];
            var vUsedLevels = vLevels.Where((_, i) => vSkill.StatAt(i) != SkillRules.UnusedStat);
            ResetFormatKEY(m_vState, "text_key_ui_skill_levels", string.Join(" · ", vUsedLevels));
        }
        else if (iCharLevel < vRow.a_iCanLearnLevel)
        {
            ResetFormatKEY(m_vState, "text_key_ui_skill_from_level", vRow.a_iCanLearnLevel);
        }
        else
        {
            ResetFormatKEY(m_vState, "text_key_ui_skill_learn_for", vRow.a_iUseGoldLearn);
        }
    }
}
