namespace Orvane.Game;

/// <summary>Tab of the skill screen. It shows or hides its page, and tells it about replies of the service.</summary>
public class KQ_SkillTabCtrl : KQ_SimpleComp
{
    /// <summary>Mark on the tab, if the page has a skill to learn or level up.</summary>
    public KQ_CanLearningMarkCtrl m_vCanLearning = new();

    [Needed]
    public Button m_vButton = null!;

    /// <summary>The page that belongs to the tab.</summary>
    [Needed]
    public KQ_SkillComponentBase m_vTabComponent = null!;

    /// <summary>True while the page is open.</summary>
    [NotContent]
    public bool a_TabActive
    {
        set
        {
            m_vButton.Chosen = value;
            m_vTabComponent.Enable(value);
        }
    }

    public void InitSkillData(KQ_TopMenuCtrl? vTopmenu) => m_vTabComponent.InitSkillData(vTopmenu);

    public void ResetComponent() => m_vTabComponent.ResetComponent();

    public void UpdateTotalLearning() => m_vTabComponent.UpdateTotalLearning(m_vCanLearning);

    public void OnAPI_SKILL_UPDATE_FAILED()
    {
        if (m_vTabComponent.a_IsEnable)
            m_vTabComponent.OnAPI_SKILL_UPDATE_FAILED();
    }

    public void OnAPI_SKILL_EQUIP_COMPLETE() => m_vTabComponent.OnAPI_SKILL_EQUIP_COMPLETE();

    public void OnAPI_SKILL_LEARN_COMPLETE() => m_vTabComponent.OnAPI_SKILL_LEARN_COMPLETE();

    public void OnAPI_SKILL_STATUP_COMPLETE() => m_vTabComponent.OnAPI_SKILL_STATUP_COMPOLETE();
}
