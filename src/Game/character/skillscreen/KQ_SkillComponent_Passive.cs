namespace Orvane.Game;

/// <summary>Categories of passive skills, in the order of their skill groups.</summary>
public enum KQ_PassiveSection : byte
{
    Passive_AttackSection,
    Passive_DefenseSection,
    Passive_AssistantSection,
    count,
    none = 255,
}

/// <summary>
/// Page of the passive skills. It has a list for each category, and the player can select one skill in all of them.
/// </summary>
public class KQ_SkillComponent_Passive : SkillPage
{
    /// <summary>Categories by <see cref="KQ_PassiveSection"/>.</summary>
    public KQ_SkillPassiveGroupCtrl[] m_vPassiveCategory = [];

    private KQ_SkillPassiveGroupCtrl? m_vCurrentPassiveSection;

    protected override bool CanImproveAny => m_vPassiveCategory.Any(vCategory => vCategory.CalcCanLearningCount());

    public override void InitSkillData(KQ_TopMenuCtrl? vTopmenu)
    {
        base.InitSkillData(vTopmenu);
        foreach (var vCategory in m_vPassiveCategory)
            vCategory.Reset(m_vMainChar, this);
    }

    public override void ResetComponent()
    {
        m_vCurrentPassiveSection = null;
        CategorySelect(KQ_PassiveSection.Passive_AttackSection);
    }

    /// <summary>Selects a category and its first skill. Returns false if the category is already selected.</summary>
    public bool CategorySelect(KQ_PassiveSection eCategory)
    {
        var vCategory = m_vPassiveCategory.At((int)eCategory);
        if (vCategory == null || vCategory == m_vCurrentPassiveSection)
            return false;

        m_vCurrentPassiveSection = vCategory;
        Select(vCategory.a_vCharSkillBases.FirstOrDefault());
        return true;
    }

    public void OnSelectSection(KQ_SkillPassiveGroupCtrl vCategory) => CategorySelect(vCategory.m_vPassiveType);

    /// <summary>Selects a skill. Passive skills have only one stat, and the player sees its name.</summary>
    public void SelectStat(KQ_SkillPassiveGroupCtrl vCategory, KQ_CharSkillBase vSkill)
    {
        var isSelected = vSkill == a_vCharSkillBase;
        m_vCurrentPassiveSection = vCategory;
        Select(vSkill);
        if (isSelected)
            MoveFocusToNextStep();
    }

    /// <summary>Asks whether to learn the selected skill for odin.</summary>
    public override void OnOdinLearning()
    {
        if (ChangeableSkill?.a_vCharSkillData is { } vRow)
            AskForOdin(vRow.a_iUseOdinLearn, KQ_SkillStateType.before);
    }

    protected override void ShowSkills()
    {
        foreach (var vCategory in m_vPassiveCategory)
            vCategory.UpdatePassiveSKill(vCategory == m_vCurrentPassiveSection);
    }
}
