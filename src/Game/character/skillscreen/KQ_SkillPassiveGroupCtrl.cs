namespace Orvane.Game;

/// <summary>Column of the skill screen for one category of passive skills.</summary>
public class KQ_SkillPassiveGroupCtrl : KQ_SimpleComp
{
    public KQ_PassiveSection m_vPassiveType = KQ_PassiveSection.none;

    /// <summary>Title of the column. Highlighted while the category is selected.</summary>
    [Needed]
    public Button m_vSelect = null!;

    /// <summary>Mark on the title, if the player can learn or level up one of the skills.</summary>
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

    /// <summary>Returns true if the player can learn or level up one of the skills.</summary>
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
