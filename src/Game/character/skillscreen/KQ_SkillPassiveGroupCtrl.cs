namespace Orvane.Game;

/// <summary>One category of passive skills, with its list.</summary>
public class KQ_SkillPassiveGroupCtrl : KQ_SimpleComp
{
    public KQ_PassiveSection m_vPassiveType = KQ_PassiveSection.none;

    /// <summary>The heading, which shows whether the category is selected.</summary>
    [Needed]
    public Button m_vSelect = null!;

    [Needed]
    public SceneObject m_vCanLearning = null!;

    [Needed]
    public ListView m_vList = null!;

    public IReadOnlyList<KQ_CharSkillBase> a_vCharSkillBases { get; private set; } = [];

    public KQ_SkillComponent_Passive Page { get; private set; } = null!;

    public void Reset(KQ_CharacterDB? vMainChar, KQ_SkillComponent_Passive vPage)
    {
        Page = vPage;
        a_vCharSkillBases = vMainChar?.GetBySkillGroups(KQ_SkillGroup.Passive_Attack + (byte)m_vPassiveType) ?? [];
    }

    public bool CalcCanLearningCount() =>
        a_vCharSkillBases.Any(vSkill => KQ_SkillTabItemPassiveCtrl.CalcStatCanLearning(vSkill, Page.CharLevel));

    public void UpdatePassiveSKill(bool bSelected)
    {
        m_vSelect.Chosen = bSelected;
        m_vCanLearning.SetActive(CalcCanLearningCount());
        m_vList.Show(a_vCharSkillBases, (KQ_SkillTabItemPassiveCtrl vRow, KQ_CharSkillBase vSkill) =>
            vRow.ResetITEM(vSkill, this)
        );
    }

    public void OnTap() => Page.OnSelectSection(this);
}
