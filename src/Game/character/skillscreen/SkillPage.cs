namespace Orvane.Game;

/// <summary>
/// What the three pages of the skill screen share: one skill is selected, the detail column shows it, and the column's
/// buttons act on it. A page keeps only what is selected; all that it shows is read from the records after every
/// change.
/// </summary>
public abstract class SkillPage : KQ_SkillComponentBase
{
    [TextKey]
    private const string OdinQuestionKey = "text_key_ui_format_skill_cost_odin";

    [Needed]
    public SkillDetail m_vDetail = null!;

    /// <summary>The selected skill.</summary>
    public KQ_CharSkillBase? a_vCharSkillBase { get; private set; }

    /// <summary>The place of the selected stat among the skill's.</summary>
    public int a_IndexOfSTAT { get; private set; }

    public int CharLevel => m_vMainChar?.a_iLevel ?? 0;

    protected KQ_StrengthenSTAT m_vStrengthenSTAT => m_vDetail.m_vStrengthenSTAT;

    /// <summary>Whether any of the page's skills bears a mark.</summary>
    protected abstract bool HasMark { get; }

    /// <summary>The skill that a tap acts on: none while the page is hidden or a request is under way.</summary>
    protected KQ_CharSkillBase? Target => a_IsEnable && m_vStrengthenSTAT.a_Collider ? a_vCharSkillBase : null;

    public bool IsEquipped(KQ_CharSkillBase vSkill) => m_vMainChar?.IsEquippedSkills(vSkill) == true;

    public void SelectSTAT(int iIndex)
    {
        if (a_vCharSkillBase == null || a_vCharSkillBase.StatAt(iIndex) == SkillRules.UnusedStat)
            return;

        a_IndexOfSTAT = iIndex;
        UpdateSKILL();
    }

    /// <summary>Draws what is selected from its record.</summary>
    public void UpdateSKILL()
    {
        ShowSkills();
        m_vDetail.UpdateDETAILINFO(this);
        UpdateTotalLearning(m_vTotalLearning);
    }

    public virtual void OnEQUIP() { }

    public void OnGoldLearning() => Learn(KQ_AccountCtrl.PayGold);

    public virtual void OnOdinLearning() => Learn(KQ_AccountCtrl.PayOdin);

    public override void OnStrengthenSTATUseGold() => Strengthen(KQ_AccountCtrl.PayGold);

    public override void OnStrengthenSTATUseOdin()
    {
        if (Target is { } vSkill)
            AskForOdin(vSkill.GetNeedOdin(a_IndexOfSTAT), KQ_SkillStateType.after);
    }

    /// <summary>The answer to the question whether to pay with the premium currency.</summary>
    public void SendSkillUp(KQ_SkillStateType eType, bool bActive)
    {
        m_vStrengthenSTAT.a_Collider = true;
        if (bActive && eType == KQ_SkillStateType.after)
            Strengthen(KQ_AccountCtrl.PayOdin);
        else if (bActive)
            Learn(KQ_AccountCtrl.PayOdin);
    }

    public override void UpdateTotalLearning(KQ_CanLearningMarkCtrl? vCanLearning)
    {
        base.UpdateTotalLearning(vCanLearning);
        vCanLearning?.a_Enable = HasMark;
    }

    public override void OnAPI_SKILL_UPDATE_FAILED() => m_vStrengthenSTAT.a_Collider = true;

    public override void OnAPI_SKILL_EQUIP_COMPLETE()
    {
        // The focus frame goes on to where the skill is raised for gold.
        MisclickGuard.NotePayment();
        Celebrate("ui_equip");
    }

    public override void OnAPI_SKILL_LEARN_COMPLETE()
    {
        base.OnAPI_SKILL_LEARN_COMPLETE();

        // Where he has learned the skill he could now raise it.
        MisclickGuard.NotePayment();
        Celebrate("ui_levelup");
    }

    public override void OnAPI_SKILL_STATUP_COMPOLETE()
    {
        base.OnAPI_SKILL_STATUP_COMPOLETE();
        Celebrate("ui_reward");
    }

    /// <summary>Brings the page's own columns up to date.</summary>
    protected abstract void ShowSkills();

    protected void Select(KQ_CharSkillBase? vSkill)
    {
        (a_vCharSkillBase, a_IndexOfSTAT) = (vSkill, 0);
        UpdateSKILL();
    }

    protected void AskForOdin(int iPrice, KQ_SkillStateType eType)
    {
        m_vStrengthenSTAT.a_Collider = false;
        var vYes = CreateEventDelegate(this, nameof(SendSkillUp), eType, true);
        var vNo = CreateEventDelegate(this, nameof(SendSkillUp), eType, false);
        CurrentScreen?.AskToConfirm(Localization.Format(OdinQuestionKey, iPrice), vYes, onNo: vNo);
    }

    /// <summary>The buttons take no tap until the call has ended, however it ends.</summary>
    protected void Request(IEnumerator vCall)
    {
        CurrentScreen?.Start(Locked());

        IEnumerator Locked()
        {
            m_vStrengthenSTAT.a_Collider = false;
            yield return Account.Start(vCall);
            m_vStrengthenSTAT.a_Collider = true;
        }
    }

    private void Learn(byte btCost)
    {
        if (Target is { a_IsLearning: false } vSkill)
            Request(Account.DoAPI_SKILL_LEARN(vSkill, btCost));
    }

    private void Strengthen(byte btCost)
    {
        if (Target is { a_IsLearning: true } vSkill)
            Request(Account.DoAPI_SKILL_STATUP(vSkill, (byte)a_IndexOfSTAT, btCost, false));
    }

    private void Celebrate(string strSound)
    {
        UpdateSKILL();
        m_vDetail.Flash();
        Sounds.Play(strSound);
    }
}

/// <summary>What a payment is for: before a skill is learned, or after.</summary>
public enum KQ_SkillStateType
{
    before,
    after,
    count,
}
