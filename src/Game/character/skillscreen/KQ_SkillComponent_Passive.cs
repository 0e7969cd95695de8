namespace Orvane.Game;

/// <summary>The categories of passive skills, in the order of their skill groups.</summary>
public enum KQ_PassiveSection : byte
{
    Passive_AttackSection,
    Passive_DefenseSection,
    Passive_AssistantSection,
    count,
    none = 255,
}

/// <summary>The passive skills: three lists side by side, with one selection among them.</summary>
public class KQ_SkillComponent_Passive : SkillPage
{
    /// <summary>In the order of <see cref="KQ_PassiveSection"/>.</summary>
    public KQ_SkillPassiveGroupCtrl[] m_vPassiveCategory = [];

    private KQ_SkillPassiveGroupCtrl? m_vCurrentPassiveSection;

    protected override bool HasMark => m_vPassiveCategory.Any(vCategory => vCategory.CalcCanLearningCount());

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

    /// <summary>Selects a category and its first skill; false when it is selected already.</summary>
    public bool CategorySelect(KQ_PassiveSection eCategory)
    {
        if (m_vPassiveCategory.At((int)eCategory) is not { } vCategory || vCategory == m_vCurrentPassiveSection)
            return false;

        m_vCurrentPassiveSection = vCategory;
        Select(vCategory.a_vCharSkillBases.FirstOrDefault());
        return true;
    }

    public void OnSelectSection(KQ_SkillPassiveGroupCtrl vCategory) => CategorySelect(vCategory.m_vPassiveType);

    public void SelectStat(KQ_SkillPassiveGroupCtrl vCategory, KQ_CharSkillBase vSkill)
    {
        m_vCurrentPassiveSection = vCategory;
        Select(vSkill);
    }

    public override void OnOdinLearning()
    {
        if (Target?.a_vCharSkillData is { } vRow)
            AskForOdin(vRow.a_iUseOdinLearn, KQ_SkillStateType.before);
    }

    protected override void ShowSkills()
    {
        foreach (var vCategory in m_vPassiveCategory)
            vCategory.UpdatePassiveSKill(vCategory == m_vCurrentPassiveSection);
    }
}
