namespace Orvane.Game;

// Each frame either the stick or the AI drives the unit. The stick only chooses a skill with a target: the AI runs
// there and uses it.
public partial class KQ_AnimatableUnit
{
    /// <summary>Seconds for which whoever has been struck still wants the skill that he asked for.</summary>
    private const float SkillPatience = 0.5f;

    protected KQ_Netstick m_vNetstick = new();
    protected int m_iNetstickDIR = KQ_JoystickCtrl.m_iDirectionNone;

    private bool m_bPastBreak;

    public KQ_Netstick a_vNetstick => m_vNetstick;

    /// <summary>Another player's character that is on automatic play.</summary>
    [NotContent]
    public bool a_bIsAutoUNIT { get; set; }

    /// <summary>None leaves the unit to its AI.</summary>
    public virtual void ResetNetstick(KQ_Netstick? vNetstick)
    {
        vNetstick?.InitDIR(Owner.Rotation, Owner.Position);
        m_vNetstick = vNetstick ?? new KQ_Netstick();
    }

    public virtual void OnCC_JOYCMD(KQ_UIBaseMMO vHostUI, CC_JOYCMD vMSG)
    {
        RevPOS(vMSG.m_fPosX, vMSG.m_fPosY, vMSG.m_fPosZ);
        m_vNetstick.OnCC_JOYCMD(vHostUI, vMSG);
    }

    public virtual void UpdateAnimation()
    {
        if (!CanControl())
            return;

        var (iMoveDIR, eJoyCMD) = (m_vNetstick.GetMoveDIR(), GetJoyCMD());
        m_vNetstick.a_bEnableCMD = CanUseNetstick(eJoyCMD, iMoveDIR);
        if (m_vNetstick.a_bEnableCMD)
            UpdateNetstick(eJoyCMD, iMoveDIR);
        else if (!m_bRunTO)
            UpdateAI();
    }

    /// <summary>A remote unit's skills come with its state messages, not from its buttons.</summary>
    public virtual KQ_JoyCMD GetJoyCMD()
    {
        if (IsRemote)
            return KQ_JoyCMD.None;

        ReadOnlySpan<KQ_JoyCMD> vByRank =
        [
            KQ_JoyCMD.Craze,
            KQ_JoyCMD.Skill1,
            KQ_JoyCMD.Skill2,
            KQ_JoyCMD.Skill3,
            KQ_JoyCMD.Skill4,
            KQ_JoyCMD.Attack,
        ];
        foreach (var eJoyCMD in vByRank)
        {
            if (m_vNetstick.GetTouched(eJoyCMD))
                return eJoyCMD;
        }

        return KQ_JoyCMD.None;
    }

    public virtual KQ_JoyCMD GetSkillJoyCMD(KQ_SkillBase? vSkill) =>
        vSkill?.GetSkillGROUP() switch
        {
            <= KQ_SkillGroup.Stun and var eGroup => (KQ_JoyCMD)eGroup,
            KQ_SkillGroup.Active_Ancient => KQ_JoyCMD.Skill4,
            _ => KQ_JoyCMD.None,
        };

    public virtual bool CanUseNetstick(KQ_JoyCMD eJoyCMD, int iMoveDIR)
    {
        if (
            !m_vNetstick.CanUSE()
            || m_iNetSKILL >= 1
            || !KQ_UIBase.a_bCanPlay
            || IsPowerHit(m_iActiveAnimState)
            || m_vActiveSkill?.IsFixDIR() == true
            || m_vAISkill?.CanBreak() == false
        )
        {
            return false;
        }

        // A direction overrides a blow that automatic play has chosen, and a new one calls off the run at a far target.
        var bAsksForChoice = eJoyCMD != KQ_JoyCMD.None && eJoyCMD == GetSkillJoyCMD(m_vAISkill);
        var bOverrides = a_isAutoPlay || (m_eAISkill == KQ_SkillStatus.TooFar && iMoveDIR != m_iNetstickDIR);
        if (
            iMoveDIR != KQ_JoystickCtrl.m_iDirectionNone
            && (m_vAISkill?.IsMoveSKILL() != false || (bOverrides && !bAsksForChoice))
        )
        {
            return true;
        }

        return eJoyCMD != KQ_JoyCMD.None ? !bAsksForChoice : m_vAISkill == null && !a_isAutoPlay;
    }

    public virtual void UpdateNetstick(KQ_JoyCMD eJoyCMD, int iMoveDIR)
    {
        DropChoice();
        UpdateNetstickDIR(iMoveDIR);

        // A blow stays on its target, or whoever strikes with a key still down would swing at the air.
        if (
            m_iActiveAnimState == m_iAnimAttack
            && eJoyCMD != KQ_JoyCMD.Dodge
            && m_vActiveTarget.Exists()
            && !m_vActiveTarget.IsDie()
        )
        {
            LookAt(m_vActiveTarget.Owner.Position);
            m_vNetstick.ResetDIR(Owner.Rotation, Owner.Position);
        }

        DoJoyCMD(eJoyCMD);
    }

    public virtual void UpdateNetstickDIR(int iMoveDIR)
    {
        if (CanLookAt())
        {
            Owner.Rotation = m_vNetstick.GetDIR(Owner.Position);
            m_iNetstickDIR = iMoveDIR;
        }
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

    public virtual void DoATTACK() => UseSlot(KQ_SkillSLOT.basic_attack, KQ_JoyCMD.Attack);

    public virtual void DoSKILL1() => UseSlot(KQ_SkillSLOT.skill_TakeDown, KQ_JoyCMD.Skill1);

    public virtual void DoSKILL2() => UseSlot(KQ_SkillSLOT.skill_AirBorne, KQ_JoyCMD.Skill2);

    public virtual void DoSKILL3() => UseSlot(KQ_SkillSLOT.skill_Stun, KQ_JoyCMD.Skill3);

    public virtual void DoSKILL4() => UseSlot(KQ_SkillSLOT.ancient_Active, KQ_JoyCMD.Skill4);

    public virtual void DoCRAZE() => m_vNetstick.ResetTouched(KQ_JoyCMD.Craze);

    public virtual void DoDODGE() { }

    /// <summary>A clip has come to where the player may break off, now or at any time until its end.</summary>
    public virtual void CheckSkillBreak() => AtEndOfFrame(m_vCheckSkillBreak);

    public virtual void DoCheckSkillBreak()
    {
        m_bPastBreak = true;
        if (CanSkillBreak())
        {
            m_vNetstick.ResetTouched(GetSkillJoyCMD(m_vActiveSkill));
            RequestCancel();
        }
    }

    public virtual bool CanSkillBreak()
    {
        if (
            !KQ_UIBase.a_bCanPlay
            || m_vActiveSkill?.CanBreak() != true
            || m_vNetstick.GetTouched(GetSkillJoyCMD(m_vActiveSkill))
        )
        {
            return false;
        }

        if (m_vActiveTarget.OrNull()?.IsDead() != false || CheckRunTO())
            return true;

        // Who stands still finishes the blow, so that his next tap goes on with the chain instead of beginning it anew.
        return m_vNetstick.a_bEnableCMD && m_vNetstick.GetMoveDIR() != KQ_JoystickCtrl.m_iDirectionNone;
    }

    public virtual bool CheckRunTO() => m_bRunTO || (m_vTarget.Exists() && m_vAISkill?.IsRunToSKILL() == true);

    /// <summary>A skill that he cannot use yet comes after his own blow, or as soon as he has caught himself.</summary>
    private void KeepSkills()
    {
        for (var eJoyCMD = KQ_JoyCMD.Skill1; eJoyCMD <= KQ_JoyCMD.Skill4; eJoyCMD++)
            m_vNetstick.KeepTouched(eJoyCMD, m_vActiveSkill == null ? SkillPatience : float.PositiveInfinity);
    }

    private void UseSlot(KQ_SkillSLOT eSlot, KQ_JoyCMD eJoyCMD)
    {
        if (InvokeSkill(eSlot))
            m_vNetstick.ResetTouched(eJoyCMD);
        else if (GetSkillJoyCMD(m_vActiveSkill) == eJoyCMD || m_iActiveAnimState == m_iAnimDodge)
            m_vNetstick.KeepTouched(eJoyCMD);
    }
}
