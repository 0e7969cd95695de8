namespace Orvane.Game;

/// <summary>
/// Base of the three pages of the skill screen. The player selects a skill on the page. <see cref="SkillDetail"/> shows
/// it, and has the buttons that change it.
/// </summary>
public abstract class SkillPage : KQ_SkillComponentBase
{
    [TextKey]
    private const string OdinQuestionKey = "text_key_ui_format_skill_cost_odin";

    [Needed]
    public SkillDetail m_vDetail = null!;

    /// <summary>The selected skill, or null.</summary>
    public KQ_CharSkillBase? a_vCharSkillBase { get; private set; }

    /// <summary>Index of the selected stat among the stats of the skill.</summary>
    public int a_IndexOfSTAT { get; private set; }

    /// <summary>Level of the hero.</summary>
    public int CharLevel => m_vMainChar?.a_iLevel ?? 0;

    protected KQ_StrengthenSTAT m_vStrengthenSTAT => m_vDetail.m_vStrengthenSTAT;

    /// <summary>True if the hero can learn or level up one of the skills on this page.</summary>
    protected abstract bool CanImproveAny { get; }

    /// <summary>
    /// The selected skill, if the buttons can change it now. Null while the page is closed, a question is open, or the
    /// service has not replied yet.
    /// </summary>
    protected KQ_CharSkillBase? ChangeableSkill => a_IsEnable && m_vStrengthenSTAT.a_Collider ? a_vCharSkillBase : null;

    public bool IsEquipped(KQ_CharSkillBase vSkill) => m_vMainChar?.IsEquippedSkills(vSkill) == true;

    /// <summary>
    /// Selects one of the stats of the selected skill. If it is selected already, the player probably wants to level it
    /// up.
    /// </summary>
    public void SelectSTAT(int iIndex)
    {
        if (a_vCharSkillBase == null || a_vCharSkillBase.StatAt(iIndex) == SkillRules.UnusedStat)
            return;

        var isSelected = iIndex == a_IndexOfSTAT;
        a_IndexOfSTAT = iIndex;
        UpdateSKILL();
        if (isSelected)
            MoveFocusToNextStep();
    }

    /// <summary>Shows the current data of all skills, the selected skill, and the mark on the tab.</summary>
    public void UpdateSKILL()
    {
        ShowSkills();
        m_vDetail.UpdateDETAILINFO(this);
        UpdateTotalLearning(m_vTotalLearning);
    }

    /// <summary>Called by the equip button. Passive skills have none.</summary>
    public virtual void OnEQUIP() { }

    public void OnGoldLearning() => Learn(KQ_AccountCtrl.PayGold);

    public virtual void OnOdinLearning() => Learn(KQ_AccountCtrl.PayOdin);

    public override void OnStrengthenSTATUseGold() => LevelUp(KQ_AccountCtrl.PayGold);

    /// <summary>Asks whether to level up the selected stat for odin.</summary>
    public override void OnStrengthenSTATUseOdin()
    {
        if (ChangeableSkill is { } vSkill)
            AskForOdin(vSkill.GetNeedOdin(a_IndexOfSTAT), KQ_SkillStateType.after);
    }

    /// <summary>Called when the player has answered whether to pay with odin.</summary>
    /// <param name="eType">Whether to learn the skill or to level it up.</param>
    /// <param name="bActive">True if the answer was yes.</param>
    public void SendSkillUp(KQ_SkillStateType eType, bool bActive)
    {
        m_vStrengthenSTAT.a_Collider = true;
        if (bActive && eType == KQ_SkillStateType.after)
            LevelUp(KQ_AccountCtrl.PayOdin);
        else if (bActive)
            Learn(KQ_AccountCtrl.PayOdin);
    }

    public override void UpdateTotalLearning(KQ_CanLearningMarkCtrl? vCanLearning)
    {
        base.UpdateTotalLearning(vCanLearning);
        vCanLearning?.a_Enable = CanImproveAny;
    }

    /// <summary>Lets the player use the buttons again.</summary>
    public override void OnAPI_SKILL_UPDATE_FAILED() => m_vStrengthenSTAT.a_Collider = true;

    public override void OnAPI_SKILL_EQUIP_COMPLETE()
    {
        ShowChange("ui_equip");

        // After removing a skill, the focus stays at the same button, which can equip it again.
        if (a_vCharSkillBase is { } vSkill && IsEquipped(vSkill))
            MoveFocusToNextStep();
    }

    public override void OnAPI_SKILL_LEARN_COMPLETE()
    {
        base.OnAPI_SKILL_LEARN_COMPLETE();

        ShowChange("ui_levelup");
        MoveFocusToNextStep();
    }

    public override void OnAPI_SKILL_STATUP_COMPOLETE()
    {
        base.OnAPI_SKILL_STATUP_COMPOLETE();
        ShowChange("ui_reward");
    }

    /// <summary>Shows the current data of all skills on the page.</summary>
    protected abstract void ShowSkills();

    /// <summary>Selects a skill and its first stat.</summary>
    protected void Select(KQ_CharSkillBase? vSkill)
    {
        a_vCharSkillBase = vSkill;
        a_IndexOfSTAT = 0;
        UpdateSKILL();
    }

    /// <summary>Moves the keyboard focus to the button that the player most likely needs next.</summary>
    protected void MoveFocusToNextStep()
    {
        if (a_vCharSkillBase is { } vSkill)
            FocusOrder.MoveFocusTo(FindNextButton(vSkill));
    }

    /// <summary>Returns the button for the next step: to learn the skill, equip it or level it up for gold.</summary>
    private SceneObject FindNextButton(KQ_CharSkillBase vSkill)
    {
        if (!vSkill.a_IsLearning)
            return m_vDetail.m_LearningBefore.m_GOLDLEARN.m_vButton.Owner;

        // A skill has no effect until it is equipped, so that comes before the next level.
        if (m_vDetail.CanFillEmptySlot)
            return m_vDetail.m_vEquipCompoent.Owner;

        // Equipping the skill would replace another one now, so that comes after the next level.
        var vLevelUpButton = m_vStrengthenSTAT.m_GOLD.m_vButton;
        if (vLevelUpButton.Usable)
            return vLevelUpButton.Owner;

        // A skill that is passive or already equipped can't be equipped.
        var vEquipButton = m_vDetail.m_vEquipCompoent.Owner;
        var bCanEquip = vEquipButton.Active && !IsEquipped(vSkill);
        return bCanEquip ? vEquipButton : vLevelUpButton.Owner;
    }

    /// <summary>Asks whether to pay this much odin. If the player has less, the service refuses the payment.</summary>
    protected void AskForOdin(int iPrice, KQ_SkillStateType eType)
    {
        // The buttons do nothing until SendSkillUp gets the answer.
        m_vStrengthenSTAT.a_Collider = false;
        var onYes = CreateEventDelegate(this, nameof(SendSkillUp), eType, true);
        var onNo = CreateEventDelegate(this, nameof(SendSkillUp), eType, false);
        CurrentScreen?.AskToConfirm(Localization.Format(OdinQuestionKey, iPrice), onYes, onNo: onNo);
    }

    /// <summary>Sends a call to the service, and ignores the buttons until it has ended.</summary>
    protected void SendWithButtonsLocked(IEnumerator vCall)
    {
        CurrentScreen?.Start(Send());

        IEnumerator Send()
        {
            m_vStrengthenSTAT.a_Collider = false;
            yield return Account.Start(vCall);
            m_vStrengthenSTAT.a_Collider = true;
        }
    }

    private void Learn(byte btCostType)
    {
        if (ChangeableSkill is { a_IsLearning: false } vSkill)
            SendWithButtonsLocked(Account.DoAPI_SKILL_LEARN(vSkill, btCostType));
    }

    private void LevelUp(byte btCostType)
    {
        if (ChangeableSkill is { a_IsLearning: true } vSkill)
        {
            SendWithButtonsLocked(
                Account.DoAPI_SKILL_STATUP(vSkill, (byte)a_IndexOfSTAT, btCostType, bTutorial: false)
            );
        }
    }

    /// <summary>Shows a skill that has changed, with an animation and a sound.</summary>
    private void ShowChange(string strSound)
    {
        UpdateSKILL();
        m_vDetail.Flash();
        Sounds.Play(strSound);
    }
}

/// <summary>What the player pays for: "before" to learn a skill, "after" to level up a learned one.</summary>
public enum KQ_SkillStateType
{
    before,
    after,
    count,
}
