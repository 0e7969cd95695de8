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

    /// <summary>
    /// Bits of a state message's seed that contain the index of the attack in its chain. The message has no other field
    /// for it.
    /// </summary>
    private const int ChainStepBits = 7;

    // Results of a method that uses a skill: whether the button forgets that the player has pressed it. It remembers
    // the press to try again later, or to continue an attack chain.
    private const bool ForgetPress = true;
    private const bool RememberPress = false;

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
    /// Uses the skill of a button that the player has pressed. Returns whether the button forgets the press, or
    /// remembers it to try again later.
    /// </summary>
    public virtual bool InvokeSkill(KQ_SkillSLOT eSlot)
    {
        var vSkill = m_vUnitBaseDB?.GetSKILL(eSlot);
        if (vSkill == null || !vSkill.IsReady() || vSkill.GetAnimState() == m_iAnimNone)
            return ForgetPress;

        var isInUse = vSkill == m_vActiveSkill || vSkill.GetAnimState() == m_iActiveAnimState;
        if (isInUse || IsBlocked() || m_vActiveSkill?.CanBreak() == false)
            return RememberPress;

        var hasTarget = ChooseForPlayer(vSkill);
        UseSharedRandomNumbers();
        vSkill.InitBlend();

        // If the choice is sent, the unit uses the skill when the message comes back.
        var isSentToRoom = SendChoiceToRoom();

        // Otherwise, the AI uses the skill in its next update, but only if there is a target.
        if (!isSentToRoom && !hasTarget)
            return InvokeSkillWithoutTarget();

        // The button of the basic attack stays pressed, so that the next attack of its chain follows.
        return IsBasicAttack(vSkill) ? RememberPress : ForgetPress;
    }

    /// <summary>
    /// Chooses a skill and its best target. If there is nobody to hit, chooses the skill without a target and returns
    /// false, because the player wants to see it anyway.
    /// </summary>
    private bool ChooseForPlayer(KQ_SkillBase vSkill)
    {
        // This stores the best target in m_vTarget. With bCheckAdvRate, a strong skill would ignore weak targets at
        // random, as it does for the AI.
        PickSkill(KQ_UIBaseEx.a_vCurrent3D, vSkill, IsMovingToTarget, bCheckAdvRate: false);

        // CanControl returns false for units that are appearing, dying or in a grab. They are no targets.
        var hasTarget = m_vTarget.OrNull()?.CanControl() == true;
        if (!hasTarget)
        {
            m_vAISkill = vSkill;
            m_vTarget = null;
            m_fAIOverforceRate = vSkill.GetOverforceRate();
        }

        return hasTarget;
    }

    /// <summary>Returns true for the basic attack, the only one that can be interrupted.</summary>
    private static bool IsBasicAttack(KQ_SkillBase vSkill) => vSkill.CanBreak();

    /// <summary>Uses a skill because the level script says so.</summary>
    public virtual void InvokeSkill(int iSkillID)
    {
        var vSkill = m_vUnitBaseDB?.FindSKILL(iSkillID);
        if (vSkill == null || IsBlocked() || vSkill.GetAnimState() == m_iAnimNone)
            return;

        // PickSkill forgets the earlier choice. If there is no target, it may choose nothing instead.
        PickSkill(KQ_UIBaseEx.a_vCurrent3D, vSkill, IsMovingToTarget, bCheckAdvRate: false);
        if (m_vAISkill == null)
            return;

        UseSharedRandomNumbers();
        m_vAISkill.InitBlend();

        // Without a room, the AI uses the skill in its next update.
        var isSentToRoom = SendChoiceToRoom();
        if (!isSentToRoom)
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
    /// Uses the chosen skill in the direction in which the unit looks. Returns whether its button forgets the press, or
    /// remembers it to try again later. The skill is no longer chosen after this.
    /// </summary>
    public virtual bool InvokeSkillWithoutTarget()
    {
        var vSkill = m_vAISkill;
        ClearChoice();
        if (vSkill == null)
            return ForgetPress;

        // A run to a target is also a skill. Without a target, there is nothing to do.
        if (vSkill.GetAnimState() == m_iAnimIdle)
            return ForgetPress;

        // Selects the animation that grabs nobody.
        if (vSkill.GetGrabCount() > 0)
            vSkill.ResetGrabBlend(vTarget: null);

        // If the skill cannot start now, the remembered press chooses it again in the next frame.
        var bCanStart = vSkill.GetAnimState() != m_iAnimNone && !IsBlocked();
        if (!bCanStart || !ResetAnimation(vSkill.GetAnimState(), vSkill.GetBlend()))
            return RememberPress;

        ReleaseAllGrab();
        BeginSkill(vSkill);
        SetActiveSkill(vSkill, vTarget: null);
        m_fAITime = GetAIDelay() + vSkill.GetDelay();

        // The button of the basic attack stays pressed, so that the next attack of its chain follows.
        return IsBasicAttack(vSkill) ? RememberPress : ForgetPress;
    }

    /// <summary>Tells whether the unit can use a skill on a target now, or why it cannot.</summary>
    /// <param name="eStatus">Result of the skill's GetStatus, or None if the caller doesn't have it yet.</param>
    public virtual KQ_SkillStatus CanUseSkill(KQ_SkillBase? vSkill, KQ_AnimatableUnit? vTarget, KQ_SkillStatus eStatus)
    {
        if (vSkill == null)
            return KQ_SkillStatus.None;

        if (IsBlocked() || !KQ_UIBase.a_bCanPlay || m_vActiveSkill?.CanBreak() == false)
            return KQ_SkillStatus.Waiting;

        // CheckTarget returns null if the target is dead, or if the skill is not for units like it.
        if (!CheckTarget(vSkill, vTarget).Exists())
            return KQ_SkillStatus.NoTarget;

        // The unit can also run to a target that cannot be hit now.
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

        // Until the message comes back, the stick must not interrupt the skill on any client.
        if (HasStick)
            WaitForSkillFromRoom(vSkill);

        // The AI chooses skills on all clients, but only the client that controls the unit sends them. The others also
        // forget the charge of the skill: 1 stands for normal damage.
        if (IsControlledElsewhere)
        {
            m_fAIOverforceRate = 1;
            return;
        }

        SendSkillToRoom(vSkill, vTarget);
    }

    /// <summary>
    /// Makes the stick wait until the message with a skill arrives. If this client should send it but cannot, there is
    /// nothing to wait for.
    /// </summary>
    private void WaitForSkillFromRoom(KQ_SkillBase vSkill)
    {
        var isMessageComing = IsControlledElsewhere || (SendsState && RoomSession != null);
        if (!isMessageComing)
            return;

        m_iNetSKILL = vSkill.a_iID;
        m_fWaitForRoomTIME = LongestWaitForRoom;
    }

    /// <summary>Sends a state message of the unit that also contains a skill.</summary>
    private void SendSkillToRoom(KQ_SkillBase vSkill, KQ_AnimatableUnit? vTarget)
    {
        PutIntoNextMessage(vSkill, vTarget);
        SendState();
        RemoveFromNextMessage();

        // The room keeps the last message of a monster for clients that enter later. They must not play the skill
        // again, so the last message is one without a skill.
        if (a_eNetHostTYPE == KQ_NetOBJType.Unit)
            SendState();
    }

    private void PutIntoNextMessage(KQ_SkillBase vSkill, KQ_AnimatableUnit? vTarget)
    {
        m_eNextTargetTYPE = vTarget?.m_eUnitTYPE ?? KQ_UnitType.None;
        m_lNextTargetID = vTarget?.m_lUnitID ?? 0;
        m_iNextSKILL = vSkill.a_iID;
        m_fNextOverforceRate = m_fAIOverforceRate;

        // The random seed also contains the number of the attack in its chain, because there is no other field for it.
        m_iNextSEED = (KQ_Util.Random() & ~ChainStepBits) | vSkill.a_iChainStep;
    }

    private void RemoveFromNextMessage()
    {
        m_eNextTargetTYPE = KQ_UnitType.None;
        m_lNextTargetID = 0;
        m_iNextSKILL = 0;
        m_fNextOverforceRate = 1;
    }

    /// <summary>
    /// Uses the skill or dodge in a state message from the room. Returns false if there is no skill in it.
    /// </summary>
    public override bool OnNetSKILL(CC_UNIT_DATA vMSG)
    {
        // A dodge is sent like a skill, but it isn't one. Without it, the message contains no skill.
        if (vMSG.m_iSKILL == KQ_SkillBase.m_iDodgeSkillID)
        {
            vMSG.m_iSKILL = 0;
            DoDODGE();
            return false;
        }

        if (!base.OnNetSKILL(vMSG) || m_vUnitBaseDB == null || CurrentScreen is not KQ_UIBaseMMO vScreen)
            return false;

        ReadChoice(vMSG, m_vUnitBaseDB, vScreen);

        // If there is a target, the next update of the AI uses the skill.
        var hasOnlySkill = m_vAISkill != null && !m_vTarget.Exists();
        if (hasOnlySkill)
            InvokeSkillWithoutTarget();

        return true;
    }

    /// <summary>Chooses the skill and the target in a state message.</summary>
    private void ReadChoice(CC_UNIT_DATA vMSG, KQ_UnitBaseDB vRecord, KQ_UIBaseMMO vScreen)
    {
        m_vTarget = null;
        if (vMSG.m_lTargetID != 0)
            m_vTarget = vScreen.FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btTargetTYPE, vMSG.m_lTargetID);

        m_vAISkill = vRecord.FindSKILL(vMSG.m_iSKILL);
        m_fAIOverforceRate = float.IsFinite(vMSG.m_fOverforceRate) ? vMSG.m_fOverforceRate : 1;
        if (m_vAISkill == null)
            return;

        // Draws one of the skill's animations, the same one on all clients.
        UseSharedRandomNumbers();
        m_vAISkill.InitBlend();

        // The lowest bits of the seed are not random: they contain the number of the attack in its chain.
        m_vAISkill.a_iChainStep = vMSG.m_iSEED & ChainStepBits;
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
    /// Chooses the skill that follows the active one. The basic attack, for example, is a chain of several attacks, and
    /// can end with the skill of the weapon, its finisher.
    /// </summary>
    /// <returns>False if the active skill is over, because no other one follows.</returns>
    public virtual bool DoSERIES()
    {
        // False would mean that a skill is over, but there is none.
        if (m_vActiveSkill == null)
            return true;

        UseSharedRandomNumbers();
        var vNextStep = m_vActiveSkill.GetNextSKILL();
        var isFinisher = vNextStep == null;
        var vNext = vNextStep ?? FindReadyFinisher(m_vActiveSkill);
        if (vNext == null)
            return false;

        var isPressMissing = HasStick && NeedsPress(vNext, isFinisher) && !IsChainContinuedByPlayer(m_vActiveSkill);
        return !isPressMissing && ChooseFollowUp(vNext);
    }

    /// <summary>
    /// Returns true if the player has to press the button for a skill that follows another. That is so for each attack
    /// of a chain. In automatic play, the finisher follows by itself, because the AI never chooses it.
    /// </summary>
    private bool NeedsPress(KQ_SkillBase vNext, bool isFinisher)
    {
        var isAttackOfChain = vNext.CanBreak();
        return isFinisher ? !a_isAutoPlay : isAttackOfChain;
    }

    /// <summary>Returns true if a follow-up skill cannot use the target of the active skill.</summary>
    public virtual bool NeedReTARGET(KQ_SkillBase? vSKILL)
    {
        if (vSKILL == null || m_vActiveSkill == null)
            return true;

        if (m_vActiveTarget.OrNull() is not { } vTarget || vTarget.HasNoHealth)
            return true;

        // Some follow-ups are only for a target that the active skill has hit.
        if (vSKILL.NeedLastHIT() && !WasHitBy(m_vActiveSkill, vTarget))
            return true;

        // Other units cannot attack a grabbed target, but this unit can go on with it.
        var isGrabbed = m_vActiveSkill.GetGrabCount() > 0 && m_vActiveSkill.CheckGrabBlend(vTarget);
        var bCanBeHit = isGrabbed || vTarget.CanBeSkillTarget();
        return !bCanBeHit;
    }

    /// <summary>Returns true if the last hit on the target was by this unit with this skill.</summary>
    private bool WasHitBy(KQ_SkillBase vSkill, KQ_AnimatableUnit vTarget)
    {
        // Targets remember a step of a series by the ID of the first step, the host skill.
        return vTarget.a_iLastHitSKILL == vSkill.GetHostSkillID() && vTarget.a_iLastHitUNIT == a_iID;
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
            // The list contains all possible targets, the best one first.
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

    /// <summary>
    /// In a room, sends the chosen skill to all clients. The unit uses the skill when the message comes back.
    /// </summary>
    /// <returns>False if the skill is still chosen here, because there is no room.</returns>
    private bool SendChoiceToRoom()
    {
        ResetNetSKILL();
        return m_vAISkill == null;
    }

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
