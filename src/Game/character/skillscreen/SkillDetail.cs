namespace Orvane.Game;

/// <summary>
/// The right part of the skill screen. It shows the selected skill of the open page, and passes button presses on to
/// the page.
/// </summary>
public class SkillDetail : KQ_SimpleComp
{
    /// <summary>Parent of all that describes a skill.</summary>
    [Needed]
    public SceneObject m_vBody = null!;

    /// <summary>Shown if no skill is selected.</summary>
    [Needed]
    public SceneObject m_vEmpty = null!;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public LocalizedLabel m_vName = null!;

    [Needed]
    public LocalizedLabel m_vDetailInfoBody = null!;

    /// <summary>The cooldown. For skills without one, whether they are passive or linked.</summary>
    [Needed]
    public Label m_vCoolDown = null!;

    /// <summary>Button that equips the skill, or removes a linked one.</summary>
    [Needed]
    public Button m_vEquipCompoent = null!;

    /// <summary>
    /// Mark on the equip button while the slot of the skill is empty, because new players may think that it is enough
    /// to learn a skill.
    /// </summary>
    [Needed]
    public SceneObject m_vEquipMark = null!;

    /// <summary>The three stats that a skill can have.</summary>
    public KQ_SkillStatComponent[] m_STAT = [];

    /// <summary>Box with the values of the selected stat. Hidden if the skill is not learned.</summary>
    [Needed]
    public SceneObject m_vPerformances = null!;

    /// <summary>Value of the selected stat.</summary>
    [Needed]
    public Label m_PerformancesLearnCurr = null!;

    /// <summary>Value of the selected stat at the next level.</summary>
    [Needed]
    public Label m_PerformancesLearnNext = null!;

    [Needed]
    public KQ_StrengthenSTAT m_vStrengthenSTAT = null!;

    [Needed]
    public KQ_SKillLearningBefore m_LearningBefore = null!;

    /// <summary>Animations that play when the skill has changed.</summary>
    public Tween[] m_vFlashes = [];

    private SkillPage? m_vPage;

    /// <summary>True if the player can equip the skill in a slot that is empty.</summary>
    public bool CanFillEmptySlot => m_vEquipMark.ActiveInTree;

    /// <summary>Shows the skill and the stat that are selected on the page.</summary>
    public void UpdateDETAILINFO(SkillPage vPage)
    {
        m_vPage = vPage;
        var vSkill = vPage.a_vCharSkillBase;
        m_vBody.SetActive(vSkill != null);
        m_vEmpty.SetActive(vSkill == null);
        if (vSkill?.a_vCharSkillData is not { } vRow)
            return;

        ShowHeading(vSkill, vRow, vPage);
        ShowEquipButton(vSkill, vPage);
        ShowEquipMark(vRow.a_eGroup);
        for (var i = 0; i < m_STAT.Length; i++)
            m_STAT[i].UpdateSTAT(vSkill, i, bSelected: i == vPage.a_IndexOfSTAT, vPage.CharLevel);

        m_vPerformances.SetActive(vSkill.a_IsLearning);
        SetPerformance(vSkill, vPage.a_IndexOfSTAT);
        ResetStrengthenUI(vSkill, vPage.a_IndexOfSTAT, vPage.CharLevel);
        m_LearningBefore.Owner.SetActive(!vSkill.a_IsLearning);
        m_LearningBefore.Show(vRow, vPage.CharLevel);
    }

    /// <summary>Plays the animations for a skill that has changed.</summary>
    public void Flash()
    {
        foreach (var vTween in m_vFlashes)
            vTween.Restart();
    }

    public void OnSelectSTAT(int iIndex) => m_vPage.OrNull()?.SelectSTAT(iIndex);

    public void OnEQUIP() => m_vPage.OrNull()?.OnEQUIP();

    public void OnGoldLearning() => m_vPage.OrNull()?.OnGoldLearning();

    public void OnOdinLearning() => m_vPage.OrNull()?.OnOdinLearning();

    public void OnStrengthenSTATUseGold() => m_vPage.OrNull()?.OnStrengthenSTATUseGold();

    public void OnStrengthenSTATUseOdin() => m_vPage.OrNull()?.OnStrengthenSTATUseOdin();

    /// <summary>
    /// Shows picture, name, description and cooldown. A passive skill has the name and the picture of the stat that it
    /// raises.
    /// </summary>
    private void ShowHeading(KQ_CharSkillBase vSkill, KQ_CharSkillData vRow, SkillPage vPage)
    {
        var bPassive = vPage is KQ_SkillComponent_Passive;
        m_vIcon.SpriteName = bPassive ? KQ_FormulaData.GetStatIcon(vSkill.StatAt(0)) : vRow.a_strIconSprite;
        m_vIcon.Material = KQ_SkillContent.GetPictureMaterial(vSkill);
        ResetLocalizeKEY(m_vName, bPassive ? KQ_FormulaData.GetStatTypename(vSkill.StatAt(0)) : vRow.a_strNameKey);
        ResetLocalizeKEY(m_vDetailInfoBody, vRow.a_strExplainKey);

        // A skill without a cooldown is either passive, or linked to an active skill that it follows.
        if (vRow.a_fReuseTime > 0)
            ResetFormatKEY(m_vCoolDown, "text_key_ui_skill_cooldown", vRow.a_fReuseTime);
        else
            ResetFormatKEY(m_vCoolDown, bPassive ? "text_key_ui_skill_kind_passive" : "text_key_ui_skill_kind_linked");
    }

    /// <summary>
    /// Shows whether the skill is equipped. Active skills can only be replaced, but linked skills can also be removed.
    /// </summary>
    private void ShowEquipButton(KQ_CharSkillBase vSkill, SkillPage vPage)
    {
        var bPassive = vPage is KQ_SkillComponent_Passive;
        var bLinked = vPage is KQ_SkillComponent_Linked;
        var bEquipped = vPage.IsEquipped(vSkill);
        m_vEquipCompoent.Owner.SetActive(vSkill.a_IsLearning && !bPassive);
        m_vEquipCompoent.Usable = bLinked || !bEquipped;

        var strEquippedKEY = bLinked ? "text_key_ui_skill_release" : "text_key_ui_skill_equipped";
        ResetFormatKEY(m_vEquipCompoent.Caption, bEquipped ? strEquippedKEY : "text_key_ui_skill_equip");
    }

    /// <summary>Marks the equip button while the slot of the skill is empty.</summary>
    private void ShowEquipMark(KQ_SkillGroup eGroup)
    {
        var vHero = Account.GetCharacterDB();
        var bSlotIsEmpty = vHero != null && !vHero.GetBySkillGroups(eGroup).Any(vHero.IsEquippedSkills);
        m_vEquipMark.SetActive(bSlotIsEmpty);
    }

    /// <summary>
    /// Shows what the next level of the selected stat costs: gold, or odin for heroes whose level is too low. In the
    /// tutorial, one level costs no gold.
    /// </summary>
    private void ResetStrengthenUI(KQ_CharSkillBase vSkill, int iIndex, int iCharLevel)
    {
        var bIsFree = KQ_TutorialMGR.a_inst.IsFreeInTutorial(KQ_TutorialTYPE.Skill);
        m_vStrengthenSTAT.Owner.SetActive(vSkill.a_IsLearning);
        m_vStrengthenSTAT.SetUI(
            iOdin: vSkill.GetNeedOdin(iIndex),
            iGold: bIsFree ? 0 : vSkill.GetNeedGold(iIndex),
            iNextNeedLevel: bIsFree ? 1 : vSkill.GetNeedLevel(iIndex),
            iStatLevel: vSkill.GetSkillLevel(iIndex),
            iMaxLevel: vSkill.GetMaximumLevel(),
            iCharLevel,
            bLearn: vSkill.a_IsLearning
        );
    }

    /// <summary>Shows the value of a stat now and at the next level.</summary>
    private void SetPerformance(KQ_CharSkillBase vSkill, int iIndex)
    {
        m_PerformancesLearnCurr.Text = "";
        m_PerformancesLearnNext.Text = "";
        if (vSkill.StatAt(iIndex) == SkillRules.UnusedStat)
            return;

        ShowValueNow(vSkill, iIndex);
        ShowNextValue(vSkill, iIndex);
    }

    private void ShowValueNow(KQ_CharSkillBase vSkill, int iStat)
    {
        var strFormatKEY = KQ_SkillComponentBase.GetCurrentStatTypePerformance(vSkill.StatAt(iStat));
        var vValue = vSkill.GetValueAtLevel(iStat, vSkill.GetSkillLevel(iStat));
        ResetFormatKEY(m_PerformancesLearnCurr, strFormatKEY, vValue);
    }

    /// <summary>Shows the value of a stat at the next level, if there is one.</summary>
    private void ShowNextValue(KQ_CharSkillBase vSkill, int iStat)
    {
        var iNextLevel = vSkill.GetSkillLevel(iStat) + 1;
        if (iNextLevel > vSkill.GetMaximumLevel())
            return;

        var strFormatKEY = KQ_SkillComponentBase.GetNextStatTypePerformance(vSkill.StatAt(iStat));
        ResetFormatKEY(m_PerformancesLearnNext, strFormatKEY, vSkill.GetValueAtLevel(iStat, iNextLevel));
    }
}
