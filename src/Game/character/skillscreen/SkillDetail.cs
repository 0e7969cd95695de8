namespace Orvane.Game;

/// <summary>
/// The detail column of the skill screen. It shows the open page's selection, and hands that page its taps.
/// </summary>
public class SkillDetail : KQ_SimpleComp
{
    /// <summary>All that is shown of a skill.</summary>
    [Needed]
    public SceneObject m_vBody = null!;

    /// <summary>Shown while nothing is selected.</summary>
    [Needed]
    public SceneObject m_vEmpty = null!;

    [Needed]
    public Sprite m_vIcon = null!;

    [Needed]
    public LocalizedLabel m_vName = null!;

    [Needed]
    public LocalizedLabel m_vDetailInfoBody = null!;

    /// <summary>The cooldown, or the kind of a skill that has none.</summary>
    [Needed]
    public Label m_vCoolDown = null!;

    [Needed]
    public Button m_vEquipCompoent = null!;

    /// <summary>Asks for a learned skill whose place in a fight is still empty: to learn it is not enough.</summary>
    [Needed]
    public SceneObject m_vEquipMark = null!;

    /// <summary>One for each stat of a skill.</summary>
    public KQ_SkillStatComponent[] m_STAT = [];

    /// <summary>The selected stat's value at its level and at the next.</summary>
    [Needed]
    public Label m_PerformancesLearnCurr = null!;

    [Needed]
    public Label m_PerformancesLearnNext = null!;

    [Needed]
    public KQ_StrengthenSTAT m_vStrengthenSTAT = null!;

    [Needed]
    public KQ_SKillLearningBefore m_LearningBefore = null!;

    /// <summary>Played when the skill has changed.</summary>
    public Tween[] m_vFlashes = [];

    private SkillPage? m_vPage;

    public void UpdateDETAILINFO(SkillPage vPage)
    {
        m_vPage = vPage;
        m_vBody.SetActive(vPage.a_vCharSkillBase != null);
        m_vEmpty.SetActive(vPage.a_vCharSkillBase == null);
        if (vPage.a_vCharSkillBase is not { a_vCharSkillData: { } vRow } vSkill)
            return;

        ShowHeading(vSkill, vRow, vPage);
        for (int i = 0; i < m_STAT.Length; i++)
            m_STAT[i].UpdateSTAT(vSkill, i, i == vPage.a_IndexOfSTAT, vPage.CharLevel);

        SetPerformance(vSkill, vPage.a_IndexOfSTAT);
        ResetStrengthenUI(vSkill, vPage.a_IndexOfSTAT, vPage.CharLevel);
        m_LearningBefore.Owner.SetActive(!vSkill.a_IsLearning);
        m_LearningBefore.Show(vRow, vPage.CharLevel);
    }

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

    private void ShowHeading(KQ_CharSkillBase vSkill, KQ_CharSkillData vRow, SkillPage vPage)
    {
        bool bPassive = vPage is KQ_SkillComponent_Passive;
        bool bLinked = vPage is KQ_SkillComponent_Linked;
        m_vIcon.SpriteName = bPassive ? KQ_FormulaData.GetStatIcon(vSkill.StatAt(0)) : vRow.a_strIconSprite;
        m_vIcon.Material = KQ_SkillContent.LookOf(vSkill);
        ResetLocalizeKEY(m_vName, bPassive ? KQ_FormulaData.GetStatTypename(vSkill.StatAt(0)) : vRow.a_strNameKey);
        ResetLocalizeKEY(m_vDetailInfoBody, vRow.a_strExplainKey);
        if (vRow.a_fReuseTime > 0)
            ResetFormatKEY(m_vCoolDown, "text_key_ui_skill_cooldown", vRow.a_fReuseTime);
        else
            ResetFormatKEY(m_vCoolDown, bPassive ? "text_key_ui_skill_kind_passive" : "text_key_ui_skill_kind_linked");

        bool bEquipped = vPage.IsEquipped(vSkill);
        m_vEquipCompoent.Owner.SetActive(vSkill.a_IsLearning && !bPassive);
        m_vEquipCompoent.Usable = bLinked || !bEquipped;
        string strWhenEquipped = bLinked ? "text_key_ui_skill_release" : "text_key_ui_skill_equipped";
        ResetFormatKEY(m_vEquipCompoent.Caption, bEquipped ? strWhenEquipped : "text_key_ui_skill_equip");
        m_vEquipMark.SetActive(
            Account.GetCharacterDB() is { } vHero && !vHero.GetBySkillGroups(vRow.a_eGroup).Any(vHero.IsEquippedSkills)
        );
    }

    private void ResetStrengthenUI(KQ_CharSkillBase vSkill, int iIndex, int iCharLevel)
    {
        m_vStrengthenSTAT.Owner.SetActive(vSkill.a_IsLearning);
        var (iGold, iLevel) = KQ_TutorialMGR.a_inst.IsFreeInTutorial(KQ_TutorialTYPE.Skill)
            ? (0, 0)
            : (vSkill.GetNeedGold(iIndex), vSkill.GetNeedLevel(iIndex));
        m_vStrengthenSTAT.SetUI(
            vSkill.GetNeedOdin(iIndex),
            iGold,
            iLevel,
            vSkill.GetSkillLevel(iIndex),
            vSkill.GetMaximumLevel(),
            iCharLevel,
            vSkill.a_IsLearning
        );
    }

    private void SetPerformance(KQ_CharSkillBase vSkill, int iIndex)
    {
        var (eStat, iLevel) = (vSkill.StatAt(iIndex), vSkill.GetSkillLevel(iIndex));
        var (vNow, vNext) = (m_PerformancesLearnCurr, m_PerformancesLearnNext);
        vNow.Text = vNext.Text = "";
        if (eStat == SkillRules.UnusedStat)
            return;

        if (vSkill.a_IsLearning)
        {
            ResetFormatKEY(
                vNow,
                KQ_SkillComponentBase.GetCurrentStatTypePerformance(eStat),
                vSkill.ValueAtLevel(iIndex, iLevel)
            );
        }
        else
        {
            ResetFormatKEY(vNow, "text_key_ui_skill_passive_learn_beforce");
        }

        int iNext = vSkill.a_IsLearning ? iLevel + 1 : iLevel;
        if (iNext <= vSkill.GetMaximumLevel())
        {
            ResetFormatKEY(
                vNext,
                KQ_SkillComponentBase.GetNextStatTypePerformance(eStat),
                vSkill.ValueAtLevel(iIndex, iNext)
            );
        }
    }
}
