namespace Orvane.Game;

// Use of skills. First a skill is chosen, by the player or the AI. When it can be used, it becomes the active skill. At
// its end, another skill can follow. In a room, the choice is sent to the service, and the unit uses the skill on all
// clients when the message comes back.
public partial class KQ_AnimatableUnit
{
    /// <summary>
    /// Seconds for which a hero waits for a skill that was sent to the room. After that, the stick works again.
    /// </summary>
    private const float LongestWaitForRoom = 3;

    /// <summary>Seconds after an attack in which a press of the button still continues the attack chain.</summary>
    private const float ChainTimeout = 0.35f;

    /// <summary>
    /// Bits of a state message's seed that contain the index of the attack in its chain. The message has no other field
    /// for it.
    /// </summary>
    private const int ChainStepBits = 7;

    /// <summary>Effect of a skill that does more damage because of its overforce charge.</summary>
    public SceneObject? m_vOverforceFX;

    /// <summary>Skill that the unit has chosen to use next.</summary>
    protected KQ_SkillBase? m_vAISkill;

    /// <summary>Target of the chosen skill.</summary>
    protected KQ_AnimatableUnit? m_vTarget;

    /// <summary>Skill that the unit is using.</summary>
    protected KQ_SkillBase? m_vActiveSkill;

    /// <summary>Target of the active skill. Null if the player uses the skill without one.</summary>
    protected KQ_AnimatableUnit? m_vActiveTarget;

    /// <summary>
    /// Next skill of an attack chain that has stopped, as long as a press of the button can continue it.
    /// </summary>
    private KQ_SkillBase? m_vPendingChain;

    private float m_fPendingChainTIME;

    /// <summary>Damage factor that the chosen skill has because of its overforce charge.</summary>
    private float m_fAIOverforceRate = 1;

    private float m_fWaitForRoomTIME;

    /// <summary>
    /// Skill that has ended last. The level script is told at the end of the frame, when there may be no active skill
    /// any more.
    /// </summary>
    public KQ_SkillBase? a_vEndedSkill { get; private set; }

    public override KQ_SkillBase? a_vActiveSkill => m_vActiveSkill;

    public override KQ_SkillBase? a_vAISkill => m_vAISkill;

    public virtual void UpdateSKILLs() => m_vUnitBaseDB?.UpdateSKILLs();

    /// <summary>
    /// Uses the skill of a button that the player has pressed. Returns false if the button should remember the press:
    /// to try again later, or to continue an attack chain.
    /// </summary>
    public virtual bool InvokeSkill(KQ_SkillSLOT eSlot)
    {
        var vSkill = m_vUnitBaseDB?.GetSKILL(eSlot);

        // A skill that is missing or on cooldown cannot be used, and the button forgets the press.
        if (vSkill == null || !vSkill.IsReady() || vSkill.GetAnimState() == m_iAnimNone)
            return true;

        var isInUse = vSkill == m_vActiveSkill || vSkill.GetAnimState() == m_iActiveAnimState;
        if (isInUse || IsBlocked() || m_vActiveSkill?.CanBreak() == false)
            return false;

        PickSkill(KQ_UIBaseEx.a_vCurrent3D, vSkill, IsMovingToTarget, bCheckAdvRate: false);

        // The player's skill is used even if there is nobody to hit. Units that are appearing, dying or in a grab
        // cannot be hit.
        var hasTarget = m_vTarget.OrNull()?.CanControl() == true;
        if (!hasTarget)
        {
            m_vAISkill = vSkill;
            m_vTarget = null;
            m_fAIOverforceRate = vSkill.GetOverforceRate();
        }

        ConfirmChoice(vSkill);

        // In a room, the choice has been sent and is no longer here.
        var isSent = m_vAISkill == null;
        if (!hasTarget && !isSent)
            return InvokeSkillWithoutTarget();

        // The basic attack is the only one that can be interrupted. Its button stays pressed, so that the next attack
        // of the chain follows.
        var isBasicAttack = vSkill.CanBreak();
        return !isBasicAttack;
    }

    /// <summary>Uses a skill because the level script says so.</summary>
    /// <param name="iAIIndex">Id of the skill.</param>
    public virtual void InvokeSkill(int iAIIndex)
    {
        var vSkill = m_vUnitBaseDB?.FindSKILL(iAIIndex);
        if (vSkill == null || IsBlocked() || vSkill.GetAnimState() == m_iAnimNone)
            return;

        PickSkill(KQ_UIBaseEx.a_vCurrent3D, vSkill, IsMovingToTarget, bCheckAdvRate: false);
        if (m_vAISkill != null)
            ConfirmChoice(m_vAISkill);

        // In a room, the choice has been sent and is no longer here. Otherwise, the AI uses the skill in its next
        // update.
        if (m_vAISkill != null)
            m_fAITime = 0;
    }

    /// <summary>Uses the chosen skill on its target. Returns false if that isn't possible now.</summary>
    public virtual bool InvokeSkill(KQ_UIBaseEx? vHostUI)
    {
        if (m_vAISkill is not { } vSkill || CanUseSkill(vSkill, m_vTarget, m_eAISkill) != KQ_SkillStatus.Ready)
            return false;

        var iAnimState = vSkill.GetAnimState();
        if (iAnimState == m_iAnimNone)
            return false;

        // A run to a target is also a skill. It is ready when the unit has arrived, and then there is nothing to play.
        if (iAnimState == m_iAnimIdle)
            return true;

        // InvokeGrab starts the animation and the cooldown itself.
        if (vSkill.GetGrabCount() > 0)
        {
            if (!InvokeGrab(vHostUI, vSkill, m_vTarget))
                return false;

            LookAt(m_vTarget);
            return true;
        }

        if (!ResetAnimation(iAnimState, vSkill.GetBlend()))
            return false;

        LookAt(m_vTarget);
        DisableWeapon();
        BeginSkill(vSkill);
        return true;
    }

    /// <summary>
    /// Uses the chosen skill in the direction in which the unit looks. Returns false if the button should remember the
    /// press.
    /// </summary>
    public virtual bool InvokeSkillWithoutTarget()
    {
        var vSkill = m_vAISkill;
        ClearChoice();
        if (vSkill == null || vSkill.GetAnimState() == m_iAnimIdle)
            return true;

        // Selects the animation that grabs nobody.
        if (vSkill.GetGrabCount() > 0)
            vSkill.ResetGrabBlend(null);

        if (vSkill.GetAnimState() == m_iAnimNone || IsBlocked())
            return false;

        if (!ResetAnimation(vSkill.GetAnimState(), vSkill.GetBlend()))
            return false;

        ReleaseAllGrab();
        BeginSkill(vSkill);

        // If there is a target, UseChosenSkill does this.
        SetActiveSkill(vSkill, vTarget: null);
        m_fAITime = GetAIDelay() + vSkill.GetDelay();

        // The button of the basic attack stays pressed, so that the next attack of the chain follows.
        var isBasicAttack = vSkill.CanBreak();
        return !isBasicAttack;
    }

    /// <summary>Tells whether the unit can use a skill on a target now, or why it cannot.</summary>
    /// <param name="eStatus">Status that the skill has returned for the target, or None to get it now.</param>
    public virtual KQ_SkillStatus CanUseSkill(KQ_SkillBase? vSkill, KQ_AnimatableUnit? vTarget, KQ_SkillStatus eStatus)
    {
        if (vSkill == null)
            return KQ_SkillStatus.None;

        if (IsBlocked() || !KQ_UIBase.a_bCanPlay || m_vActiveSkill?.CanBreak() == false)
            return KQ_SkillStatus.Waiting;

        if (!CheckTarget(vSkill, vTarget).Exists())
            return KQ_SkillStatus.NoTarget;

        if (!vSkill.IsMoveSKILL() && !vTarget!.CanBeSkillTarget())
            return KQ_SkillStatus.NoTarget;

        return eStatus == KQ_SkillStatus.None ? vSkill.GetStatus(this, vTarget, IsMovingToTarget) : eStatus;
    }

    /// <summary>
    /// In a room, sends the chosen skill to all clients and forgets it here. The unit uses the skill when the message
    /// comes back (<see cref="OnNetSKILL"/>). Does nothing offline.
    /// </summary>
    public virtual void ResetNetSKILL()
    {
        if (m_vAISkill is not { } vSkill || !KQ_UIBase.a_bCanUseNET)
            return;

        // All clients should see the target where this client sees it.
        var vTarget = m_vTarget.OrNull();
        vTarget?.SendState();
        ClearChoice();

        // The stick waits for the message, which comes from the client that controls the unit. If this is that client,
        // but cannot send, the message would never come.
        var isMessageComing = IsControlledElsewhere || (SendsState && RoomSession != null);
        if (HasStick && isMessageComing)
        {
            m_iNetSKILL = vSkill.a_iID;
            m_fWaitForRoomTIME = LongestWaitForRoom;
        }

        // Only the client that controls the unit sends its skills. On the others, the choice has no effect, so its
        // charge is forgotten.
        if (IsControlledElsewhere)
            m_fAIOverforceRate = 1;
        else
            SendSkillToRoom(vSkill, vTarget);
    }

    /// <summary>Sends a state message of the unit that also contains a skill.</summary>
    private void SendSkillToRoom(KQ_SkillBase vSkill, KQ_AnimatableUnit? vTarget)
    {
        // State messages are filled with these values. The random seed also contains the number of the attack in its
        // chain, because there is no other field for it.
        m_eNextTargetTYPE = vTarget?.m_eUnitTYPE ?? KQ_UnitType.None;
        m_lNextTargetID = vTarget?.m_lUnitID ?? 0;
        m_iNextSKILL = vSkill.a_iID;
        m_fNextOverforceRate = m_fAIOverforceRate;
        m_iNextSEED = (KQ_Util.Random() & ~ChainStepBits) | vSkill.a_iChainStep;
        SendState();

        // The following state messages contain no skill.
        m_eNextTargetTYPE = KQ_UnitType.None;
        m_lNextTargetID = 0;
        m_iNextSKILL = 0;
        m_fNextOverforceRate = 1;

        // The room keeps the last message of a monster for clients that enter later. They must not play the skill
        // again, so the last message is one without a skill.
        if (a_eNetHostTYPE == KQ_NetOBJType.Unit)
            SendState();
    }

    /// <summary>
    /// Uses the skill or dodge in a state message from the room. Returns false if there is no skill in it.
    /// </summary>
    public override bool OnNetSKILL(CC_UNIT_DATA vMSG)
    {
        // A dodge is sent like a skill, but it isn't one.
        if (vMSG.m_iSKILL == KQ_SkillBase.m_iDodgeSkillID)
        {
            vMSG.m_iSKILL = 0;
            DoDODGE();
        }

        if (!base.OnNetSKILL(vMSG) || m_vUnitBaseDB == null || CurrentScreen is not KQ_UIBaseMMO vScreen)
            return false;

        m_vTarget = null;
        if (vMSG.m_lTargetID != 0)
            m_vTarget = vScreen.FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btTargetTYPE, vMSG.m_lTargetID);

        m_vAISkill = m_vUnitBaseDB.FindSKILL(vMSG.m_iSKILL);
        m_fAIOverforceRate = float.IsFinite(vMSG.m_fOverforceRate) ? vMSG.m_fOverforceRate : 1;

        // The message contains a skill, but one that the unit doesn't have here.
        if (m_vAISkill == null)
            return true;

        // All clients must draw the same animation. A few bits of the seed contain the number of the attack in its
        // chain.
        UseSharedRandomNumbers();
        m_vAISkill.InitBlend();
        m_vAISkill.a_iChainStep = vMSG.m_iSEED & ChainStepBits;

        // A skill with a target is used by the next update of the AI.
        if (!m_vTarget.Exists())
            InvokeSkillWithoutTarget();

        return true;
    }

    /// <summary>
    /// Called when the animation of the active skill ends. Chooses the skill that follows, if any. Returns true if
    /// there is none and this client controls the unit.
    /// </summary>
    public virtual bool OnEndSKILL()
    {
        if (m_vActiveSkill?.a_bImmortal == true)
            m_fSkillTailTIME = m_fSkillTailDELAY;

        if (IsControlledElsewhere || DoSERIES())
            return false;

        a_vEndedSkill = m_vActiveSkill;
        TellLevelScript(KQ_TriggerType.endskill);
        return true;
    }

    /// <summary>
    /// Chooses the next step of the active skill's series, or the weapon skill that ends an attack chain. Returns false
    /// if the series is over or the player doesn't continue it.
    /// </summary>
    public virtual bool DoSERIES()
    {
        // Without an active skill, there is no series that could be over.
        if (m_vActiveSkill == null)
            return true;

        UseSharedRandomNumbers();
        var vNextStep = m_vActiveSkill.GetNextSKILL();
        var vNext = vNextStep ?? FindReadyFinisher(m_vActiveSkill);
        if (vNext == null)
            return false;

        // If the player presses the button a little later, the chain goes on with this step and doesn't begin again.
        m_vPendingChain = vNext;
        m_fPendingChainTIME = ChainTimeout;

        // Each attack of a chain (CanBreak) needs a press. The steps of other skills follow by themselves. Automatic
        // play "presses" by choosing the same skill again. It would never choose the finisher, which is the skill of
        // the weapon, so only players have to press for that.
        var isFinisher = vNextStep == null;
        var isPressNeeded = isFinisher ? !a_isAutoPlay : vNext.CanBreak();
        if (HasStick && isPressNeeded && !IsChainContinuedByPlayer(m_vActiveSkill))
            return false;

        if (!ChooseFollowUp(vNext))
            return false;

        m_vPendingChain = null;
        return true;
    }

    /// <summary>Returns true if a follow-up skill cannot use the target of the active skill.</summary>
    public virtual bool NeedReTARGET(KQ_SkillBase? vSKILL)
    {
        if (vSKILL == null || m_vActiveSkill == null)
            return true;

        if (m_vActiveTarget.OrNull() is not { } vTarget || vTarget.HasNoHealth)
            return true;

        // All steps of a series count as its first skill, the host skill.
        var isHitByActiveSkill =
            vTarget.a_iLastHitSKILL == m_vActiveSkill.GetHostSkillID() && vTarget.a_iLastHitUNIT == a_iID;
        if (vSKILL.NeedLastHIT() && !isHitByActiveSkill)
            return true;

        // Other units cannot attack a grabbed target, but this unit can go on with it.
        var isGrabbed = m_vActiveSkill.GetGrabCount() > 0 && m_vActiveSkill.CheckGrabBlend(vTarget);
        return !isGrabbed && !vTarget.CanBeSkillTarget();
    }

    /// <summary>
    /// Chooses a skill that follows the active one, on the same target if possible. Returns false if there is no
    /// target.
    /// </summary>
    protected bool ChooseFollowUp(KQ_SkillBase vSkill)
    {
        var vTarget = m_vActiveTarget;
        if (vSkill.IsReTARGET() || NeedReTARGET(vSkill))
        {
            // All targets are considered. The AI skips some at random only when it begins a strong skill.
            var vTargets = GetTargets(KQ_UIBaseEx.a_vCurrent3D, vSkill, bCheckAdvRate: false, fRange: GetSeekRange());
            if (vTargets == null)
                return false;

            // A skill that wants another target gets the worst one, so that it is hardly ever the same again.
            vTarget = vSkill.IsReTARGET() ? vTargets[^1] : vTargets[0];
        }

        m_vAISkill = vSkill;
        m_vTarget = vTarget;
        m_fAITime = 0;
        SendChoiceToRoom();
        return true;
    }

    /// <summary>
    /// Returns true if the player holds or has pressed the button of an attack chain. Another skill that they have
    /// chosen in the last moment of the attack comes first.
    /// </summary>
    private bool IsChainContinuedByPlayer(KQ_SkillBase vChain)
    {
        var hasChosenOther = m_iNetSKILL >= 1 || m_vAISkill?.CanBreak() == false;
        return !hasChosenOther && m_vNetstick.GetTouched(GetSkillJoyCMD(vChain));
    }

    /// <summary>
    /// Returns the weapon skill that can follow the last attack of an attack chain, or null if the unit has none or the
    /// skill is still on cooldown.
    /// </summary>
    private KQ_SkillBase? FindReadyFinisher(KQ_SkillBase vChain)
    {
        var vFinisher = m_vUnitBaseDB?.FindSKILL(vChain.GetFinisherID());
        return vFinisher != null && vFinisher.IsReady() ? vFinisher : null;
    }

    private void ClearChoice()
    {
        m_vAISkill = null;
        m_vTarget = null;
    }

    /// <summary>Selects the animation of the chosen skill. In a room, also sends the choice.</summary>
    private void ConfirmChoice(KQ_SkillBase vSkill)
    {
        UseSharedRandomNumbers();

        // An attack chain that goes on keeps its place in the chain.
        if (vSkill != m_vPendingChain)
            vSkill.InitBlend();

        SendChoiceToRoom();
    }

    /// <summary>In a room, sends the chosen skill to all clients. Does nothing offline.</summary>
    private void SendChoiceToRoom() => ResetNetSKILL();

    /// <summary>Starts the cooldown of a skill, and tells the level script that the unit is using it.</summary>
    private void BeginSkill(KQ_SkillBase vSkill)
    {
        // The animation of the skill before still fades out. Its events must not switch on a weapon for the new skill.
        m_bWeaponCollider = false;
        vSkill.Invoke(this);

        // After an ancient skill, all other skills have to wait for a moment, too.
        if (vSkill.a_bAncient)
        {
            for (var eSlot = KQ_SkillSLOT.skill_start; eSlot < KQ_SkillSLOT.skill_end; eSlot++)
                m_vUnitBaseDB?.GetSKILL(eSlot)?.AncientGroupTime();
        }

        TellLevelScript(KQ_TriggerType.usingskill);
    }

    private void SetActiveSkill(KQ_SkillBase vSkill, KQ_AnimatableUnit? vTarget)
    {
        m_vActiveSkill = vSkill;
        m_vActiveTarget = vTarget;
        m_fActiveOverforceRate = m_fAIOverforceRate;
        m_vNetstick.MarkServed(GetSkillJoyCMD(vSkill));
        if (m_fActiveOverforceRate > 1)
            InvokeFX(m_vOverforceFX);
    }

    /// <summary>Stops waiting for a skill that has not come back from the room in time. Runs in every frame.</summary>
    private void UpdateWaitForRoom()
    {
        if (m_iNetSKILL < 1 || IsControlledElsewhere)
            return;

        m_fWaitForRoomTIME -= Time.Delta;
        if (m_fWaitForRoomTIME <= 0)
            m_iNetSKILL = 0;
    }
}
