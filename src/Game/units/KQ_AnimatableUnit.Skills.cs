namespace Orvane.Game;

// A skill is chosen, then used, and may lead to the next. In a room a choice is sent away and used only when it comes
// back.
public partial class KQ_AnimatableUnit
{
    /// <summary>For the level's script, which hears of an end only when the active skill has been dropped.</summary>
    public KQ_SkillBase? a_vEndedSkill { get; private set; }

    /// <summary>Seconds after which the stick no longer waits for a skill that the room has not sent back.</summary>
    private const float EchoPatience = 3;

    /// <summary>Seconds for which a chain stays open.</summary>
    private const float ChainPatience = 0.35f;

    /// <summary>
    /// A state message has no field for the blow of a chain, so that travels in these bits of its seed.
    /// </summary>
    private const int ChainBits = 7;

    /// <summary>Played with a skill that strikes harder for having been held back.</summary>
    public SceneObject? m_vOverforceFX;

    protected KQ_SkillBase? m_vAISkill;
    protected KQ_AnimatableUnit? m_vTarget;
    protected KQ_SkillBase? m_vActiveSkill;
    protected KQ_AnimatableUnit? m_vActiveTarget;

    /// <summary>
    /// A chain whose last blow has played out without the next. A press that comes soon still goes on with it.
    /// </summary>
    private KQ_SkillBase? m_vOpenChain;

    private float m_fOpenChainTIME;

    private float m_fAIOverforceRate = 1;
    private float m_fEchoTIME;

    public override KQ_SkillBase? a_vActiveSkill => m_vActiveSkill;

    public override KQ_SkillBase? a_vAISkill => m_vAISkill;

    public virtual void UpdateSKILLs() => m_vUnitBaseDB?.UpdateSKILLs();

    /// <summary>
    /// Obeys a button. True uses the press up; false leaves it for a later frame, or for the next blow of a chain.
    /// </summary>
    public virtual bool InvokeSkill(KQ_SkillSLOT eSlot)
    {
        if (
            m_vUnitBaseDB?.GetSKILL(eSlot) is not { } vSkill
            || !vSkill.IsReady()
            || vSkill.GetAnimState() == m_iAnimNone
        )
        {
            return true;
        }

        if (
            IsBlocked()
            || vSkill == m_vActiveSkill
            || vSkill.GetAnimState() == m_iActiveAnimState
            || m_vActiveSkill?.CanBreak() == false
        )
        {
            return false;
        }

        PickSkill(KQ_UIBaseEx.a_vCurrent3D, vSkill, ApplyRevise(), false);
        var bAimed = m_vAISkill != null && m_vTarget.OrNull()?.CanControl() != false;
        if (!bAimed)
            (m_vAISkill, m_vTarget, m_fAIOverforceRate) = (vSkill, null, vSkill.GetOverforceRate());

        CommitChoice(vSkill);
        return bAimed || m_vAISkill == null ? !vSkill.CanBreak() : InvokeSkillWithoutTarget();
    }

    /// <summary>Obeys the level's script.</summary>
    public virtual void InvokeSkill(int iAIIndex)
    {
        if (m_vUnitBaseDB?.FindSKILL(iAIIndex) is not { } vSkill || IsBlocked() || vSkill.GetAnimState() == m_iAnimNone)
            return;

        PickSkill(KQ_UIBaseEx.a_vCurrent3D, vSkill, ApplyRevise(), false);
        if (m_vAISkill != null)
            CommitChoice(m_vAISkill);

        if (m_vAISkill != null)
            m_fAITime = 0;
    }

    /// <summary>Uses the chosen skill on its target, if it can be used now.</summary>
    public virtual bool InvokeSkill(KQ_UIBaseEx? vHostUI)
    {
        if (m_vAISkill is not { } vSkill || CanUseSkill(vSkill, m_vTarget, m_eAISkill) != KQ_SkillStatus.Ready)
            return false;

        if (vSkill.GetAnimState() is m_iAnimNone or m_iAnimIdle)
            return vSkill.GetAnimState() == m_iAnimIdle;

        var bGrabs = vSkill.GetGrabCount() > 0;
        if (
            !(
                bGrabs
                    ? InvokeGrab(vHostUI, vSkill, m_vTarget)
                    : ResetAnimation(vSkill.GetAnimState(), vSkill.GetBlend())
            )
        )
        {
            return false;
        }

        LookAt(m_vTarget);
        if (!bGrabs)
        {
            DisableWeapon();
            Begin(vSkill);
        }

        return true;
    }

    public virtual bool InvokeSkillWithoutTarget()
    {
        var vSkill = m_vAISkill;
        DropChoice();
        if (vSkill == null || vSkill.GetAnimState() == m_iAnimIdle)
            return true;

        if (vSkill.GetGrabCount() > 0)
            vSkill.ResetGrabBlend(null);

        if (
            vSkill.GetAnimState() == m_iAnimNone
            || IsBlocked()
            || !ResetAnimation(vSkill.GetAnimState(), vSkill.GetBlend())
        )
        {
            return false;
        }

        ReleaseAllGrab();
        Begin(vSkill);
        MakeActive(vSkill, null);
        m_fAITime = GetAIDelay() + vSkill.GetDelay();
        return !vSkill.CanBreak();
    }

    /// <param name="eStatus">What the skill has said already, or None to have it asked.</param>
    public virtual KQ_SkillStatus CanUseSkill(KQ_SkillBase? vSkill, KQ_AnimatableUnit? vTarget, KQ_SkillStatus eStatus)
    {
        if (vSkill == null)
            return KQ_SkillStatus.None;

        if (IsBlocked() || !KQ_UIBase.a_bCanPlay || m_vActiveSkill?.CanBreak() == false)
            return KQ_SkillStatus.Waiting;

        if (!CheckTarget(vSkill, vTarget).Exists() || (!vSkill.IsMoveSKILL() && !vTarget!.CanBeSkillTarget()))
            return KQ_SkillStatus.NoTarget;

        return eStatus == KQ_SkillStatus.None ? vSkill.GetStatus(this, vTarget, ApplyRevise()) : eStatus;
    }

    /// <summary>In a room, sends the choice away and forgets it. Offline it stays.</summary>
    public virtual void ResetNetSKILL()
    {
        if (m_vAISkill is not { } vSkill || !KQ_UIBase.a_bCanUseNET)
            return;

        var vTarget = m_vTarget.OrNull();
        vTarget.OrNull()?.SendCC_UNIT(false, true);
        DropChoice();

        // Waiting for the echo of what never left would lock the stick for good.
        if (m_vNetstick.CanUSE() && (CanREV() || (SendsState && RoomSession != null)))
            (m_iNetSKILL, m_fEchoTIME) = (vSkill.a_iID, EchoPatience);

        if (CanREV())
        {
            m_fAIOverforceRate = 1;
            return;
        }

        m_eNextTargetTYPE = vTarget.OrNull()?.m_eUnitTYPE ?? KQ_UnitType.None;
        m_lNextTargetID = vTarget.OrNull()?.m_lUnitID ?? 0;
        (m_iNextSKILL, m_fNextOverforceRate) = (vSkill.a_iID, m_fAIOverforceRate);
        m_iNextSEED = (KQ_Util.Random() & ~ChainBits) | vSkill.a_iChainStep;
        SendCC_UNIT(false, true);
        (m_eNextTargetTYPE, m_lNextTargetID, m_iNextSKILL, m_fNextOverforceRate) = (KQ_UnitType.None, 0, 0, 1);

        // The room keeps a monster's last message for latecomers, who must not play the skill again.
        if (a_eNetHostTYPE == KQ_NetOBJType.Unit)
            SendCC_UNIT(false, true);
    }

    public override bool OnNetSKILL(CC_UNIT_DATA vMSG)
    {
        if (vMSG.m_iSKILL == KQ_SkillBase.m_iDodgeSkillID)
        {
            vMSG.m_iSKILL = 0;
            DoDODGE();
        }

        if (!base.OnNetSKILL(vMSG) || m_vUnitBaseDB == null || CurrentScreen is not KQ_UIBaseMMO vScreen)
            return false;

        m_vTarget =
            vMSG.m_lTargetID == 0
                ? null
                : vScreen.FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btTargetTYPE, vMSG.m_lTargetID);
        m_vAISkill = m_vUnitBaseDB.FindSKILL(vMSG.m_iSKILL);
        m_fAIOverforceRate = float.IsFinite(vMSG.m_fOverforceRate) ? vMSG.m_fOverforceRate : 1;
        if (m_vAISkill == null)
            return true;

        ApplyNetSEED();
        m_vAISkill.InitBlend();
        m_vAISkill.a_iChainStep = vMSG.m_iSEED & ChainBits;
        if (!m_vTarget.Exists())
            InvokeSkillWithoutTarget();

        return true;
    }

    /// <summary>True when the skill is over for good and this client decides what follows.</summary>
    public virtual bool OnEndSKILL()
    {
        if (m_vActiveSkill?.a_bImmortal == true)
            m_fSkillTailTIME = m_fSkillTailDELAY;

        if (CanREV() || DoSERIES())
            return false;

        a_vEndedSkill = m_vActiveSkill;
        DoSpawnTRAP(KQ_TriggerType.endskill);
        return true;
    }

    /// <summary>Chooses the next step of the running skill; false when the series ends here.</summary>
    public virtual bool DoSERIES()
    {
        if (m_vActiveSkill == null)
            return true;

        ApplyNetSEED();
        var vStep = m_vActiveSkill.GetNextSKILL();
        if ((vStep ?? ClosingOf(m_vActiveSkill)) is not { } vNext)
            return false;

        // Automatic play goes on with a chain by choosing the skill again, but would never choose what closes it.
        (m_vOpenChain, m_fOpenChainTIME) = (vNext, ChainPatience);
        var bNeedsPress = m_vNetstick.CanUSE() && (vStep == null ? !a_isAutoPlay : vNext.CanBreak());

        // Whoever has called for a skill in the last moment of the blow gets that, not the next blow.
        var bHasChosen = m_iNetSKILL >= 1 || m_vAISkill?.CanBreak() == false;
        if (
            (bNeedsPress && (bHasChosen || !m_vNetstick.GetTouched(GetSkillJoyCMD(m_vActiveSkill))))
            || !FollowWith(vNext)
        )
        {
            return false;
        }

        m_vOpenChain = null;
        return true;
    }

    public virtual bool NeedReTARGET(KQ_SkillBase? vSKILL)
    {
        if (vSKILL == null || m_vActiveSkill == null || m_vActiveTarget.OrNull() is not { } vTarget || vTarget.IsDie())
            return true;

        if (
            vSKILL.NeedLastHIT()
            && (vTarget.a_iLastHitSKILL != m_vActiveSkill.GetHostSkillID() || vTarget.a_iLastHitUNIT != a_iID)
        )
        {
            return true;
        }

        return !(m_vActiveSkill.GetGrabCount() > 0 && m_vActiveSkill.CheckGrabBlend(vTarget))
            && !vTarget.CanBeSkillTarget();
    }

    /// <summary>
    /// Chooses a skill that follows the running one, on the same target if that will do. False when it finds none.
    /// </summary>
    protected bool FollowWith(KQ_SkillBase vSkill)
    {
        var vTarget = m_vActiveTarget;
        if (vSkill.IsReTARGET() || NeedReTARGET(vSkill))
        {
            // Whoever is out of life cannot be attacked, so the old target is not found again.
            if (GetTargets(KQ_UIBaseEx.a_vCurrent3D, vSkill, false, GetSeekRange()) is not { } vTargets)
                return false;

            vTarget = vTargets[vSkill.IsReTARGET() ? ^1 : 0];
        }

        (m_vAISkill, m_vTarget, m_fAITime) = (vSkill, vTarget, 0);
        ResetNetSKILL();
        return true;
    }

    /// <summary>
    /// What strikes after the last blow of a chain: the power of a weapon, while it is worn and rested.
    /// </summary>
    private KQ_SkillBase? ClosingOf(KQ_SkillBase vSkill) =>
        m_vUnitBaseDB?.FindSKILL(vSkill.GetLastID()) is { } vLast && vLast.IsReady() ? vLast : null;

    private void DropChoice() => (m_vAISkill, m_vTarget) = (null, null);

    private void CommitChoice(KQ_SkillBase vSkill)
    {
        ApplyNetSEED();
        if (vSkill != m_vOpenChain)
            vSkill.InitBlend();

        ResetNetSKILL();
    }

    private void Begin(KQ_SkillBase vSkill)
    {
        // Until the old clip has faded out, its events must not switch a weapon on for the new skill.
        m_bWeaponCollider = false;
        vSkill.Invoke(this);
        for (var eSlot = KQ_SkillSLOT.skill_start; vSkill.a_bAncient && eSlot < KQ_SkillSLOT.skill_end; eSlot++)
            m_vUnitBaseDB?.GetSKILL(eSlot)?.AncientGroupTime();

        DoSpawnTRAP(KQ_TriggerType.usingskill);
    }

    private void MakeActive(KQ_SkillBase vSkill, KQ_AnimatableUnit? vTarget)
    {
        (m_vActiveSkill, m_vActiveTarget, m_fActiveOverforceRate) = (vSkill, vTarget, m_fAIOverforceRate);
        m_vNetstick.MarkServed(GetSkillJoyCMD(vSkill));
        if (m_fActiveOverforceRate > 1)
            InvokeFX(m_vOverforceFX);
    }

    private void AwaitEcho()
    {
        if (m_iNetSKILL >= 1 && !CanREV() && (m_fEchoTIME -= Time.Delta) <= 0)
            m_iNetSKILL = 0;
    }
}
