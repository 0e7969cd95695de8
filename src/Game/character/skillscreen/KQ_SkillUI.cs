namespace Orvane.Game;

/// <summary>The screen on which the player learns, levels up and equips the skills of the selected hero.</summary>
public class KQ_SkillUI : KQ_UIBase
{
    /// <summary>The tab that is open at first.</summary>
    [Needed]
    public KQ_SkillTabCtrl? m_vInitalizeTab;

    public KQ_SkillTabCtrl[] m_vTabCtrls = [];

    /// <summary>Callbacks that the tutorial of the skill screen runs when it begins.</summary>
    public List<Callback> m_vTutorialINITs { get; } = [];

    /// <summary>Id of the explanation for the first tab. Those for the other tabs follow.</summary>
    private const int FirstHelpMessage = 3;

    private KQ_SkillTabCtrl? m_vCurrentTab;

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.SkillUI;

    public List<Callback> a_vTutorialINITs => m_vTutorialINITs;

    /// <summary>Opens a tab.</summary>
    public virtual void OnTabSelect(KQ_SkillTabCtrl? vSelectTab)
    {
        if (!vSelectTab.Exists() || vSelectTab == m_vCurrentTab)
            return;

        foreach (var vTab in m_vTabCtrls)
            vTab.a_TabActive = vTab == vSelectTab;

        m_vCurrentTab = vSelectTab;
        vSelectTab.ResetComponent();
    }

    /// <summary>Opens the first tab, and updates the marks of all tabs.</summary>
    public void ResetTab()
    {
        m_vCurrentTab = null;
        OnTabSelect(m_vInitalizeTab);
        foreach (var vTab in m_vTabCtrls)
            vTab.UpdateTotalLearning();
    }

    /// <summary>Called by the help button: explains the open tab.</summary>
    public void ExplainTab()
    {
        var iTab = Math.Max(0, Array.IndexOf(m_vTabCtrls, m_vCurrentTab));
        CheckMsgCtrl().OrNull()?.InitMessage(FirstHelpMessage + iTab);
    }

    /// <summary>Hides the mark on the skill menu if there is nothing left to learn or level up.</summary>
    public void CheckNewSkillMARK()
    {
        if (Account.GetCharacterDB()?.CheckNewSkill() == false)
            a_bHasNewSKILL = false;
    }

    public void SaveSkillInformation() => Account.SaveToLocal();

    // The account calls these methods when the service has replied to a skill call.
    public void OnAPI_SKILL_EQUIP_COMPLETE() => m_vCurrentTab.OrNull()?.OnAPI_SKILL_EQUIP_COMPLETE();

    public void OnAPI_SKILL_LEARN_COMPLETE()
    {
        m_vCurrentTab.OrNull()?.OnAPI_SKILL_LEARN_COMPLETE();
        CheckNewSkillMARK();
    }

    public void OnAPI_SKILL_STATUP_COMPLETE()
    {
        m_vCurrentTab.OrNull()?.OnAPI_SKILL_STATUP_COMPLETE();
        CheckNewSkillMARK();
    }

    public virtual void OnAPI_SKILL_UPDATE_FAILED() => m_vCurrentTab.OrNull()?.OnAPI_SKILL_UPDATE_FAILED();

    /// <summary>Opens the first tab, and starts the tutorial if the player is in it.</summary>
    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitPages();
        a_vTopMenu.OrNull()?.SwitchCurrSceneMark(KQ_CurrnetSceneMark.Skill);
        a_vTopMenu.OrNull()?.SwitchShortCutButton(KQ_CurrnetSceneMark.Skill);
        a_bNewSkillCheckAtOnce = false;

        ResetTab();
        RememberLevel();
        KQ_TutorialMGR.a_inst.BeginTutorial();
    }

    /// <summary>
    /// Saves the hero's level. The mark on the skill menu appears again when a higher level allows something new.
    /// </summary>
    private static void RememberLevel()
    {
        var vLevels = KQ_ResMGR.a_inst.a_iClassLevel;
        if (Account.GetCharacterDB() is not { } vCharacter || Account.a_btSlotIndex >= vLevels.Length)
            return;

        vLevels[Account.a_btSlotIndex] = vCharacter.a_iLevel;
        KQ_ResMGR.a_inst.SaveClassLevel();
    }

    private void InitPages()
    {
        foreach (var vTab in m_vTabCtrls)
            vTab.InitSkillData(a_vTopMenu);
    }
}
