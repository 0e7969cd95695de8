namespace Orvane.Game;

/// <summary>The detail column of the skill screen. It shows the open page's selection, and hands that page its taps.</summary>
public class SkillDetail : KQ_SimpleComp
{
    /// <summary>All that is shown of a skill.</summary>
    [Needed] public SceneObject m_vBody = null!;

    /// <summary>Shown while nothing is selected.</summary>
    [Needed] public SceneObject m_vEmpty = null!;

    [Needed] public Sprite m_vIcon = null!;
    [Needed] public LocalizedLabel m_vName = null!;
    [Needed] public LocalizedLabel m_vExplain = null!;

    /// <summary>The cooldown, or the kind of a skill that has none.</summary>
    [Needed] public Label m_vCoolDown = null!;

    [Needed] public Button m_vEquip = null!;

    /// <summary>One for each stat of a skill.</summary>
    public KQ_SkillStatComponent[] m_STAT = [];

    /// <summary>The selected stat's value at its level and at the next.</summary>
    [Needed] public Label m_vCurrent = null!;

    [Needed] public Label m_vNext = null!;
    [Needed] public KQ_StrengthenSTAT m_vStrengthenSTAT = null!;
    [Needed] public KQ_SKillLearningBefore m_LearningBefore = null!;

    /// <summary>Played when the skill has changed.</summary>
    public Tween[] m_vFlashes = [];

    private SkillPage? m_vPage;

    public void Show(SkillPage vPage)
    {
        m_vPage = vPage;
        m_vBody.SetActive(vPage.Selected != null);
        m_vEmpty.SetActive(vPage.Selected == null);
        if (vPage.Selected is not { a_vCharSkillData: { } vRow } vSkill)
            return;

        ShowHeading(vSkill, vRow, vPage);
        for (int i = 0; i < m_STAT.Length; i++)
            m_STAT[i].Show(vSkill, i, i == vPage.a_IndexOfSTAT, vPage.CharLevel);

        int iLevel = vSkill.GetSkillLevel(vPage.a_IndexOfSTAT);
        ShowValues(vSkill, vPage.a_IndexOfSTAT, iLevel);
        m_vStrengthenSTAT.Owner.SetActive(vSkill.a_IsLearning);
        m_vStrengthenSTAT.SetUI(
            vRow.getCostOdin(iLevel), vRow.getCostGold(iLevel), vRow.getNeedCharLevel(iLevel), iLevel, vSkill.MaxLevel(), vPage.CharLevel,
            vSkill.a_IsLearning);
        m_LearningBefore.Owner.SetActive(!vSkill.a_IsLearning);
        m_LearningBefore.Show(vRow, vPage.CharLevel);
    }

    public void Flash()
    {
        foreach (var vTween in m_vFlashes)
            vTween.Restart();
    }

    public void OnSelectSTAT(int iIndex) => m_vPage.OrNone()?.SelectSTAT(iIndex);

    public void OnEQUIP() => m_vPage.OrNone()?.OnEQUIP();

    public void OnGoldLearning() => m_vPage.OrNone()?.OnGoldLearning();

    public void OnOdinLearning() => m_vPage.OrNone()?.OnOdinLearning();

    public void OnStrengthenSTATUseGold() => m_vPage.OrNone()?.OnStrengthenSTATUseGold();

    public void OnStrengthenSTATUseOdin() => m_vPage.OrNone()?.OnStrengthenSTATUseOdin();

    private void ShowHeading(KQ_CharSkillBase vSkill, KQ_CharSkillData vRow, SkillPage vPage)
    {
        bool bPassive = vPage is KQ_SkillComponent_Passive;
        bool bLinked = vPage is KQ_SkillComponent_Linked;
        m_vIcon.SpriteName = bPassive ? KQ_FormulaData.GetStatIcon(vSkill.StatAt(0)) : vRow.a_strIconSprite;
        m_vIcon.Material = KQ_SkillContent.LookOf(vSkill);
        ResetLocalizeKEY(m_vName, bPassive ? KQ_FormulaData.GetStatTypename(vSkill.StatAt(0)) : vRow.a_strNameKey);
        ResetLocalizeKEY(m_vExplain, vRow.a_strExplainKey);
        if (vRow.a_fReuseTime > 0)
            ResetFormatKEY(m_vCoolDown, "text_key_ui_skill_cooldown", vRow.a_fReuseTime);
        else
            ResetFormatKEY(m_vCoolDown, bPassive ? "text_key_ui_skill_kind_passive" : "text_key_ui_skill_kind_linked");

        bool bEquipped = vPage.IsEquipped(vSkill);
        m_vEquip.Owner.SetActive(vSkill.a_IsLearning && !bPassive);
        m_vEquip.Usable = bLinked || !bEquipped;
        string strWhenEquipped = bLinked ? "text_key_ui_skill_release" : "text_key_ui_skill_equipped";
        ResetFormatKEY(m_vEquip.Caption, bEquipped ? strWhenEquipped : "text_key_ui_skill_equip");
    }

    private void ShowValues(KQ_CharSkillBase vSkill, int iIndex, int iLevel)
    {
        var eStat = vSkill.StatAt(iIndex);
        m_vCurrent.Text = m_vNext.Text = "";
        if (eStat == SkillRules.UnusedStat)
            return;

        if (vSkill.a_IsLearning)
            ResetFormatKEY(m_vCurrent, KQ_SkillComponentBase.GetCurrentStatTypePerformance(eStat), vSkill.ValueAtLevel(iIndex, iLevel));
        else
            ResetFormatKEY(m_vCurrent, "text_key_ui_skill_passive_learn_beforce");

        int iNext = vSkill.a_IsLearning ? iLevel + 1 : iLevel;
        if (iNext <= vSkill.MaxLevel())
            ResetFormatKEY(m_vNext, KQ_SkillComponentBase.GetNextStatTypePerformance(eStat), vSkill.ValueAtLevel(iIndex, iNext));
    }
}
