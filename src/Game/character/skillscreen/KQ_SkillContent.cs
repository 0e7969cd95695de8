namespace Orvane.Game;

/// <summary>The card of an active or linked skill.</summary>
public class KQ_SkillContent : KQ_SimpleComp
{
    [Needed]
    public Sprite m_SkillIcon = null!;

    [Needed]
    public LocalizedLabel m_vName = null!;

    /// <summary>The levels of the stats, or what learning needs.</summary>
    [Needed]
    public Label m_vState = null!;

    [Needed]
    public SceneObject m_SlotLock = null!;

    [Needed]
    public Button m_SlotSelect = null!;

    [Needed]
    public SceneObject m_SlotEquipState = null!;

    /// <summary>Lit when the skill can be learned or raised with gold.</summary>
    [Needed]
    public SceneObject m_CanLearn = null!;

    public static bool HasMark(KQ_CharSkillBase vSkill, int iCharLevel) =>
        vSkill.CanLearn(iCharLevel) || vSkill.CanSTATUP(iCharLevel);

    /// <summary>Grey for a skill that has not been learned.</summary>
    public static Material? LookOf(KQ_CharSkillBase vSkill) =>
        vSkill.a_IsLearning ? null : KQ_ResMGR.a_inst.Load<Material>(KQ_Constant.m_strSkillGrayMtrl);

    public void UpdateSLOT(KQ_CharSkillBase? vSkill, SkillPage vPage)
    {
        Owner.SetActive(vSkill != null);
        if (vSkill?.a_vCharSkillData is not { } vRow)
            return;

        (m_SkillIcon.SpriteName, m_SkillIcon.Material) = (vRow.a_strIconSprite, LookOf(vSkill));
        ResetLocalizeKEY(m_vName, vRow.a_strNameKey);
        m_SlotSelect.Chosen = vSkill == vPage.a_vCharSkillBase;
        m_SlotLock.SetActive(!vSkill.a_IsLearning);
        m_SlotEquipState.SetActive(vPage.IsEquipped(vSkill));
        m_CanLearn.SetActive(HasMark(vSkill, vPage.CharLevel));
        var vLevels = (vSkill.a_iSkillLevel ?? []).Where((_, i) => vSkill.StatAt(i) != SkillRules.UnusedStat);
        if (vSkill.a_IsLearning)
            ResetFormatKEY(m_vState, "text_key_ui_skill_levels", string.Join(" · ", vLevels));
        else if (vPage.CharLevel < vRow.a_iCanLearnLevel)
            ResetFormatKEY(m_vState, "text_key_ui_skill_from_level", vRow.a_iCanLearnLevel);
        else
            ResetFormatKEY(m_vState, "text_key_ui_skill_learn_for", vRow.a_iUseGoldLearn);
    }
}
