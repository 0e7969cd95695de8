namespace Orvane.Game;

/// <summary>The screen on which the current character's skills are learned, strengthened and equipped.</summary>
public class KQ_SkillUI : KQ_UIBase
{
    /// <summary>The tab that is selected when the screen opens.</summary>
    [Needed]
    public KQ_SkillTabCtrl? m_vInitalizeTab;

    public KQ_SkillTabCtrl[] m_vTabCtrls = [];

    /// <summary>What the skill tutorial runs first.</summary>
    public List<Callback> m_vTutorialINITs { get; } = [];

    /// <summary>The message group that explains the first tab. The others' follow in the tabs' order.</summary>
    private const int HelpMessages = 3;

    private KQ_SkillTabCtrl? m_vCurrentTab;

    public override KQ_UITYPE a_eUITYPE => KQ_UITYPE.SkillUI;

    public List<Callback> a_vTutorialINITs => m_vTutorialINITs;

    public virtual void OnTabSelect(KQ_SkillTabCtrl? vSelectTab)
    {
        if (!vSelectTab.Exists() || vSelectTab == m_vCurrentTab)
            return;

        foreach (var vTab in m_vTabCtrls)
            vTab.a_TabActive = vTab == vSelectTab;
        m_vCurrentTab = vSelectTab;
        vSelectTab.ResetComponent();
    }

    public void ResetTab() => ShowAfresh(m_vInitalizeTab);

    public void ExplainTab() =>
        CheckMsgCtrl().OrNull()?.InitMessage(HelpMessages + Math.Max(0, Array.IndexOf(m_vTabCtrls, m_vCurrentTab)));

    public void CheckNewSkillMARK()
    {
        if (Account.GetCharacterDB()?.CheckNewSkill() == false)
            a_bHasNewSKILL = false;
    }

    public void SaveSkillInformation() => Account.SaveToLocal();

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

    protected override void OnFirstFrame()
    {
        base.OnFirstFrame();
        InitPages();
        a_vTopMenu.OrNull()?.SwitchCurrSceneMark(KQ_CurrnetSceneMark.Skill);
        a_vTopMenu.OrNull()?.SwitchShortCutButton(KQ_CurrnetSceneMark.Skill);
        a_bNewSkillCheckAtOnce = false;

        // The page may begin at a raise, and nobody pays for one by the strokes that have led him there.
        MisclickGuard.NotePayment();
        ResetTab();
        RememberLevel();
        KQ_TutorialMGR.a_inst.BeginTutorial();
    }

    protected override void OnReloaded()
    {
        base.OnReloaded();
        InitPages();
        Array.ForEach(m_vTabCtrls, vTab => vTab.UpdateTotalLearning());
        (m_vCurrentTab.OrNull()?.m_vTabComponent as SkillPage)?.UpdateSKILL();
    }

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

    private void ShowAfresh(KQ_SkillTabCtrl? vSelected)
    {
        m_vCurrentTab = null;
        OnTabSelect(vSelected);
        foreach (var vTab in m_vTabCtrls)
            vTab.UpdateTotalLearning();
    }
}
