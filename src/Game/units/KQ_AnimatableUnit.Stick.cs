namespace Orvane.Game;

// Control by the player. In each frame, either the stick or the AI moves the unit. If the player presses a skill
// button, the stick only chooses the skill with a target. The AI then runs to the target and uses the skill there.
public partial class KQ_AnimatableUnit
{
    protected KQ_Netstick m_vNetstick = new();

    /// <summary>Direction of the stick when it last turned the unit.</summary>
    protected int m_iNetstickDIR = KQ_JoystickCtrl.m_iDirectionNone;

    public KQ_Netstick a_vNetstick => m_vNetstick;

    /// <summary>True for the hero of another player who uses automatic play.</summary>
    [NotContent]
    public bool a_bIsAutoUNIT { get; set; }

    /// <summary>Gives the unit a stick. With null, only the AI controls it.</summary>
    public virtual void ResetNetstick(KQ_Netstick? vNetstick)
    {
        vNetstick?.InitDIR(Owner.Rotation, Owner.Position);
        m_vNetstick = vNetstick ?? new KQ_Netstick();
    }

    /// <summary>Handles a message about the stick and buttons of another player.</summary>
    public virtual void OnCC_JOYCMD(KQ_UIBaseMMO vHostUI, CC_JOYCMD vMSG)
    {
        RevPOS(vMSG.m_fPosX, vMSG.m_fPosY, vMSG.m_fPosZ);
        m_vNetstick.OnCC_JOYCMD(vHostUI, vMSG);
    }

    /// <summary>
    /// Lets the stick or the AI control the unit, unless it is dead, grabbed or in the air. Runs in every frame.
    /// </summary>
    public virtual void UpdateAnimation()
    {
        if (!CanControl())
            return;

        var iMoveDIR = m_vNetstick.GetMoveDIR();
        var eJoyCMD = GetJoyCMD();
        var isMovedByPlayer = CanUseNetstick(eJoyCMD, iMoveDIR);
        m_vNetstick.a_bEnableCMD = isMovedByPlayer;

        // The room has to permit a run to another unit. Until then, the AI does nothing else.
        var isWaitingToRun = m_bRunTO;
        if (isMovedByPlayer)
            UpdateNetstick(eJoyCMD, iMoveDIR);
        else if (!isWaitingToRun)
            UpdateAI();
    }

    /// <summary>
    /// Returns the most important button that the player has pressed. The result is None for the hero of another
    /// client, because its skills come in state messages.
    /// </summary>
    public virtual KQ_JoyCMD GetJoyCMD()
    {
        if (IsRemote)
            return KQ_JoyCMD.None;

        // Only units that can move can dodge. They check that button themselves.
        ReadOnlySpan<KQ_JoyCMD> vMostImportantFirst =
        [
            KQ_JoyCMD.Craze,
            KQ_JoyCMD.Skill1,
            KQ_JoyCMD.Skill2,
            KQ_JoyCMD.Skill3,
            KQ_JoyCMD.Skill4,
            KQ_JoyCMD.Attack,
        ];
        foreach (var eJoyCMD in vMostImportantFirst)
        {
            if (m_vNetstick.GetTouched(eJoyCMD))
                return eJoyCMD;
        }

        return KQ_JoyCMD.None;
    }

    /// <summary>Returns the button of a skill, or None if it has no button.</summary>
    public virtual KQ_JoyCMD GetSkillJoyCMD(KQ_SkillBase? vSkill)
    {
        var eGroup = vSkill?.GetSkillGROUP() ?? KQ_SkillGroup.None;
        if (eGroup == KQ_SkillGroup.Active_Ancient)
            return KQ_JoyCMD.Skill4;

        // The groups of the other buttons have the same numbers as the buttons.
        return eGroup <= KQ_SkillGroup.Stun ? (KQ_JoyCMD)eGroup : KQ_JoyCMD.None;
    }

    /// <summary>
    /// True if the unit waits for a skill that it has sent to the room, cannot turn during its current skill, or is
    /// about to use a skill that nothing can interrupt.
    /// </summary>
    private bool IsBoundToSkill
    {
        get
        {
            var isWaitingForRoom = m_iNetSKILL >= 1;
            return isWaitingForRoom || m_vActiveSkill?.IsFixDIR() == true || m_vAISkill?.CanBreak() == false;
        }
    }

    /// <summary>
    /// Returns true if the stick controls the unit in this frame, and false if the AI does. The AI runs to the target
    /// of the skill that the player has chosen, until another button interrupts it.
    /// </summary>
    public virtual bool CanUseNetstick(KQ_JoyCMD eJoyCMD, int iMoveDIR)
    {
        if (!HasStick || !KQ_UIBase.a_bCanPlay || IsPowerHit(m_iActiveAnimState) || IsBoundToSkill)
            return false;

        if (IsMovedByStick(iMoveDIR))
            return true;

        // If the player presses the button of the chosen skill again, they still want the AI to use it.
        if (eJoyCMD != KQ_JoyCMD.None)
            return eJoyCMD != GetSkillJoyCMD(m_vAISkill);

        var isAIBusy = m_vAISkill != null || a_isAutoPlay;
        return !isAIBusy;
    }

    /// <summary>Moves the unit with the stick, and does what its buttons say.</summary>
    public virtual void UpdateNetstick(KQ_JoyCMD eJoyCMD, int iMoveDIR)
    {
        ClearChoice();
        UpdateNetstickDIR(iMoveDIR);
        DoJoyCMD(eJoyCMD);
    }

    /// <summary>Turns the unit in the direction of the stick, if it can turn now.</summary>
    public virtual void UpdateNetstickDIR(int iMoveDIR)
    {
        if (!CanLookAt())
            return;

        Owner.Rotation = m_vNetstick.GetDIR(Owner.Position);
        m_iNetstickDIR = iMoveDIR;
    }

    public virtual void DoJoyCMD(KQ_JoyCMD eJoyCMD)
    {
        switch (eJoyCMD)
        {
            case KQ_JoyCMD.Attack:
                DoATTACK();
                break;
            case KQ_JoyCMD.Skill1:
                DoSKILL1();
                break;
            case KQ_JoyCMD.Skill2:
                DoSKILL2();
                break;
            case KQ_JoyCMD.Skill3:
                DoSKILL3();
                break;
            case KQ_JoyCMD.Skill4:
                DoSKILL4();
                break;
            case KQ_JoyCMD.Craze:
                DoCRAZE();
                break;
            case KQ_JoyCMD.Dodge:
                DoDODGE();
                break;
        }
    }

    public virtual void DoATTACK() => UseSkillSlot(KQ_SkillSLOT.basic_attack, KQ_JoyCMD.Attack);

    public virtual void DoSKILL1() => UseSkillSlot(KQ_SkillSLOT.skill_TakeDown, KQ_JoyCMD.Skill1);

    public virtual void DoSKILL2() => UseSkillSlot(KQ_SkillSLOT.skill_AirBorne, KQ_JoyCMD.Skill2);

    public virtual void DoSKILL3() => UseSkillSlot(KQ_SkillSLOT.skill_Stun, KQ_JoyCMD.Skill3);

    public virtual void DoSKILL4() => UseSkillSlot(KQ_SkillSLOT.ancient_Active, KQ_JoyCMD.Skill4);

    /// <summary>Only forgets the press, because this button has no skill.</summary>
    public virtual void DoCRAZE() => m_vNetstick.ResetTouched(KQ_JoyCMD.Craze);

    /// <summary>Does nothing for a unit that cannot move.</summary>
    public virtual void DoDODGE() { }

    /// <summary>Animation event: the attack can end here, without the rest of its animation.</summary>
    public virtual void CheckSkillBreak() => AtEndOfFrame(m_vCheckSkillBreak);

    public virtual void DoCheckSkillBreak()
    {
        if (!CanSkillBreak())
            return;

        m_vNetstick.ResetTouched(GetSkillJoyCMD(m_vActiveSkill));
        RequestCancel();
    }

    /// <summary>
    /// Returns true if the current attack ends early: because it has no living target, or because the player controls
    /// the unit. While the attack button is pressed, the attack is played to its end, so that its chain can go on.
    /// </summary>
    public virtual bool CanSkillBreak()
    {
        if (!KQ_UIBase.a_bCanPlay || m_vActiveSkill?.CanBreak() != true)
            return false;

        var isChainContinued = m_vNetstick.GetTouched(GetSkillJoyCMD(m_vActiveSkill));
        if (isChainContinued)
            return false;

        var hasLivingTarget = m_vActiveTarget.OrNull() is { } vTarget && !vTarget.IsDead();
        if (!hasLivingTarget || CheckRunTO())
            return true;

        // The stick of another player also controls the hero during automatic play, but gives no direction then.
        var isInAutoPlayElsewhere =
            a_bIsAutoUNIT && IsRemote && m_vNetstick.GetMoveDIR() == KQ_JoystickCtrl.m_iDirectionNone;
        return m_vNetstick.a_bEnableCMD && !isInAutoPlayElsewhere;
    }

    /// <summary>Returns true if the unit runs to another one, or has asked the room for it.</summary>
    public virtual bool CheckRunTO() => m_bRunTO || (m_vTarget.Exists() && m_vAISkill?.IsRunToSKILL() == true);

    /// <summary>
    /// Returns true if the direction of the stick moves the unit. An attack that the player has chosen goes on instead.
    /// In automatic play, it only goes on if the target is already in reach, so that the player can run away.
    /// </summary>
    private bool IsMovedByStick(int iMoveDIR)
    {
        if (iMoveDIR == KQ_JoystickCtrl.m_iDirectionNone)
            return false;

        var hasChosenAttack = m_vAISkill != null && !m_vAISkill.IsMoveSKILL();
        return !hasChosenAttack
            || (a_isAutoPlay && CanUseSkill(m_vAISkill, m_vTarget, m_eAISkill) != KQ_SkillStatus.Ready);
    }

    /// <summary>
    /// Uses the skill of a button. If that isn't possible now, the button remembers the press for a moment, and this
    /// method runs again.
    /// </summary>
    private void UseSkillSlot(KQ_SkillSLOT eSlot, KQ_JoyCMD eJoyCMD)
    {
        var isPressUsed = InvokeSkill(eSlot);
        if (isPressUsed)
            m_vNetstick.ResetTouched(eJoyCMD);
    }
}
