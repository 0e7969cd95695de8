namespace Orvane.Game;

// Automatic control of a unit. The AI chooses a skill with a target, uses the skill as soon as it can, and then chooses
// the next one. KQ_MoveableUnit runs to the target in the meantime.
public partial class KQ_AnimatableUnit
{
    /// <summary>Seconds between two decisions of a unit that no player controls.</summary>
    public const float m_fAIDelay = 0.7f;

    /// <summary>
    /// If true, the unit sometimes gives up its target, turns in a random direction and chooses again.
    /// </summary>
    public bool m_bUsingResetTarget;

    /// <summary>Seconds after which the unit may give up its target.</summary>
    public float m_fResetTargetTime = 6;

    /// <summary>Probability in percent that the unit gives up its target after this time.</summary>
    public int m_fResetTargetRate = 100;

    /// <summary>Tells whether the unit can use the skill that it has chosen, or why it cannot.</summary>
    protected KQ_SkillStatus m_eAISkill = KQ_SkillStatus.None;

    /// <summary>Seconds until the next decision.</summary>
    private float m_fAITime;

    /// <summary>Seconds until the unit may give up its target.</summary>
    private float m_fResetTargetTimeleft;

    /// <summary>If true, the next call of <see cref="ResetAITime"/> ends the time until the next decision.</summary>
    [NotContent]
    public bool a_bResetAITime { get; set; }

    /// <summary>True if a player controls the unit with the stick, on this client or on another.</summary>
    private bool HasStick => m_vNetstick.CanUSE();

    /// <summary>True if the player chooses the unit's skills. In automatic play, the AI does.</summary>
    private bool IsPlayedByHand => HasStick && !a_isAutoPlay;

    /// <summary>True if the unit is on its way to a target.</summary>
    private bool IsMovingToTarget => ApplyRevise();

    /// <summary>
    /// Updates the AI: checks its target, uses the chosen skill if possible, and chooses the next one. Runs in every
    /// frame in which the stick doesn't move the unit. Returns the target of the chosen skill, to which the unit may
    /// have to walk.
    /// </summary>
    public virtual KQ_AnimatableUnit? UpdateAI()
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vHostUI)
            return null;

        CountDownAITimes();
        ForgetDestroyedGate();
        var isMoving = IsMovingToTarget;
        ReviewTargets(vHostUI, isMoving);

        // m_eAISkill says whether the unit can use its chosen skill now.
        m_eAISkill = GetStatusOfChoice(isMoving);

        var isTimeToDecide = KQ_UIBase.a_bCanPlay && m_fAITime <= 0;
        if (isTimeToDecide)
        {
            UseChosenSkill(vHostUI);

            // A unit without a record has no skills.
            var hasSkills = m_vUnitBaseDB != null;
            if (hasSkills && !IsPlayedByHand)
                ChooseNextSkill(vHostUI, isMoving);
        }

        // The unit may have turned to its target. The stick must know the new direction.
        if (HasStick)
            m_vNetstick.ResetDIR(Owner.Rotation, Owner.Position);

        return m_vTarget.OrNull();
    }

    private void CountDownAITimes()
    {
        var fDelta = KQ_TimeMGR.a_inst.a_fDelta;
        if (m_fAITime > 0)
            m_fAITime -= fDelta;

        // On its way back, the unit only looks for enemies when this time is over.
        if (m_fPickTargetTIME > 0)
            m_fPickTargetTIME -= fDelta;
    }

    /// <summary>Forgets the enemy gate that was in the way, once it has been destroyed.</summary>
    private void ForgetDestroyedGate()
    {
        if (!a_vSquadGate.Exists())
            m_vSquadGate = null;
    }

    /// <summary>Returns the next skill of automatic play, or null if the player chooses the skills.</summary>
    public virtual KQ_SkillBase? PickSkill() => IsPlayedByHand ? null : m_vUnitBaseDB?.PickSkill();

    /// <summary>
    /// Chooses the best target for a skill. If there is none, the unit goes back to its place instead, or does nothing.
    /// </summary>
    /// <param name="bApplyRevise">True if the unit is moving (see <see cref="KQ_SkillBase.GetStatus"/>).</param>
    /// <param name="bCheckAdvRate">True if the AI chooses, false if the player or the level script does.</param>
    public virtual void PickSkill(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill, bool bApplyRevise, bool bCheckAdvRate)
    {
        (m_vAISkill, m_vTarget) = FindChoice(vHostUI, vSkill, isChosenByAI: bCheckAdvRate);
        m_eAISkill = m_vAISkill?.GetStatus(this, m_vTarget, bApplyRevise) ?? KQ_SkillStatus.None;

        // A skill that was charged before does more damage.
        m_fAIOverforceRate = m_vAISkill?.GetOverforceRate() ?? 1;
    }

    /// <summary>
    /// Returns a skill with its best target. If it has none, returns the skill that leads the unit back, or nothing.
    /// </summary>
    private (KQ_SkillBase? Skill, KQ_AnimatableUnit? Target) FindChoice(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        bool isChosenByAI
    )
    {
        // The AI saves strong skills for strong enemies, unless the unit's health is low. A saved skill ignores most
        // weak enemies: each has a rate that decides at random whether it is a target.
        var isSaved = isChosenByAI && vSkill?.IsAdvSKILL() == true && a_fHPpercentage >= a_fLowHP;
        var vTarget = FindBestTarget(vHostUI, vSkill, isSaved, GetSeekRange());
        if (vTarget == null && isChosenByAI && SearchesWholeStage)
            vTarget = FindMonsterAnywhere(vHostUI, vSkill, isSaved);

        if (vTarget != null)
            return (vSkill, vTarget);

        // The target is the unit to return to, or the unit itself for its own place.
        vTarget = FindTargetOfReturn(vHostUI, isSaved, isChosenByAI);
        return vTarget == null ? (null, null) : (KQ_SkillBase.GetReturnSkill(), vTarget);
    }

    /// <summary>Returns the seconds between two decisions. Heroes with a stick decide in every frame.</summary>
    public virtual float GetAIDelay() => HasStick ? 0 : m_fAIDelay;

    /// <summary>
    /// Returns true if the unit is moving to its target. It then goes a little further into the skill's range before it
    /// stops.
    /// </summary>
    public virtual bool ApplyRevise() => false;

    /// <summary>
    /// Decides at random, from time to time, whether the unit gives up its target. If so, the unit turns in a random
    /// direction.
    /// </summary>
    /// <returns>True if the unit keeps its target.</returns>
    public virtual bool CheckResetTarget()
    {
        if (!m_bUsingResetTarget || IsControlledElsewhere)
            return true;

        m_fResetTargetTimeleft -= Time.Delta;
        if (m_fResetTargetTimeleft > 0)
            return true;

        m_fResetTargetTimeleft = m_fResetTargetTime;
        var iPercentToGiveUp = m_fResetTargetRate;
        if (LocalRandom.Range(1, 100) > iPercentToGiveUp)
            return true;

        Owner.Euler = new Vector3(0, LocalRandom.Range(0f, 360f), 0);
        return false;
    }

    /// <summary>Ends the time until the next decision, if <see cref="a_bResetAITime"/> allows it once.</summary>
    public virtual void ResetAITime()
    {
        if (!a_bResetAITime)
            return;

        a_bResetAITime = false;
        m_fAITime = 0;
    }

    /// <summary>Ends the current skill and forgets the chosen one. Called when the unit dies.</summary>
    public override void ClearAI()
    {
        ReleaseAllGrab();

        // The animation of the interrupted attack still fades out. Its events must not switch the weapon on again.
        m_bWeaponCollider = false;
        ClearChoice();
        m_vActiveSkill = null;
        m_vActiveTarget = null;
        base.ClearAI();
    }

    /// <summary>Makes the unit run to another one. Null stops the run.</summary>
    public override void RunTO(KQ_AnimatableUnit? vTO)
    {
        m_vAISkill = vTO.Exists() ? KQ_SkillBase.GetMoveSkill() : null;
        m_vTarget = vTO.OrNull();
        base.RunTO(vTO);
    }

    public override void OnChangeAutoNavBASE(KQ_AnimatableUnit? vUNIT)
    {
        base.OnChangeAutoNavBASE(vUNIT);
        if (!vUNIT.Exists())
            StopRunning();
    }

    public virtual void LookAt(KQ_UnitBase? vTarget)
    {
        if (vTarget.Exists())
            LookAt(vTarget.Owner.Position);
    }

    /// <summary>Returns true if there is room for the unit to step back from a target that is too close.</summary>
    protected virtual bool CanRetreatFrom(KQ_AnimatableUnit vTarget) => true;

    private void StopRunning()
    {
        if (!IsRemote)
            m_vNetstick.RunTO(this, vGoal: null);
    }

    /// <summary>
    /// Turns the unit to its target: that of the current skill, or else that of the chosen skill. Forgets targets that
    /// are no longer valid.
    /// </summary>
    /// <param name="isMoving">If true, the unit looks where it is going and not at the chosen target.</param>
    private void ReviewTargets(KQ_UIBaseEx vHostUI, bool isMoving)
    {
        if (m_vActiveTarget.Exists())
            ReviewActiveTarget();
        else if (!ShouldKeepChoice(vHostUI))
            ClearChoice();
        else if (CanTurnToTarget() && !isMoving)
            LookAt(m_vTarget);
    }

    private void ReviewActiveTarget()
    {
        // The result is null if the target is no longer valid. The unit then keeps its direction.
        m_vActiveTarget = CheckTarget(m_vActiveSkill, m_vActiveTarget);
        if (CanTurnToTarget())
            LookAt(m_vActiveTarget);
    }

    private bool CanTurnToTarget()
    {
        var isKnockedDown = IsPowerHit(m_iActiveAnimState);
        var isDodging = m_iActiveAnimState == m_iAnimDodge;
        return m_vActiveSkill?.IsFixDIR() != true && !isDodging && !isKnockedDown;
    }

    /// <summary>Returns true if the unit should keep its chosen skill and target.</summary>
    private bool ShouldKeepChoice(KQ_UIBaseEx vHostUI)
    {
        if (m_vTarget.OrNull() is not { } vTarget || m_vAISkill is not { } vSkill || !KQ_UIBase.a_bCanPlay)
            return false;

        // A unit that cannot walk needs another target.
        var isOutOfRange = m_eAISkill is KQ_SkillStatus.TooClose or KQ_SkillStatus.TooFar;
        if (isOutOfRange && a_eSpawnType != KQ_SpawnType.Moveable)
            return false;

        // From time to time, units of some kinds give up their target at random.
        if (!CheckResetTarget())
            return false;

        // The player's attack is dropped as soon as its target cannot be hit. The AI waits until it can be hit again.
        var isAttack = !vSkill.IsMoveSKILL();
        if (IsPlayedByHand && isAttack && !vTarget.CanBeSkillTarget())
            return false;

        var isTargetValid = CheckTarget(vHostUI, vSkill, vTarget).Exists();
        return isTargetValid;
    }

    /// <summary>Tells whether the unit can use its chosen skill now, or why it cannot.</summary>
    private KQ_SkillStatus GetStatusOfChoice(bool isMoving)
    {
        if (m_vAISkill == null)
            return KQ_SkillStatus.None;

        // A skill cannot interrupt itself. If it is chosen again, it has to end first.
        var isBusy = m_vActiveSkill != null && (!m_vActiveSkill.CanBreak() || m_vActiveSkill == m_vAISkill);
        if (isBusy)
            return KQ_SkillStatus.Waiting;

        var eStatus = m_vAISkill.GetStatus(this, m_vTarget, isMoving);

        // A unit with its back to the wall uses the skill anyway. Otherwise it would stand there and do nothing.
        var isCornered = eStatus == KQ_SkillStatus.TooClose && !CanRetreatFrom(m_vTarget!);
        if (isCornered)
            return m_vAISkill.IsReady() ? KQ_SkillStatus.Ready : KQ_SkillStatus.NotReady;

        return eStatus;
    }

    /// <summary>
    /// Uses the chosen skill if it is possible now. The unit then waits for a moment before its next decision.
    /// </summary>
    private void UseChosenSkill(KQ_UIBaseEx vHostUI)
    {
        if (m_vAISkill is not { } vSkill || !InvokeSkill(vHostUI))
            return;

        if (IsSkillState(vSkill.GetAnimState()))
            SetActiveSkill(vSkill, m_vTarget);

        m_fAITime = GetAIDelay() + vSkill.GetDelay();
        m_fResetTargetTimeleft = m_fResetTargetTime;
        ClearChoice();
    }

    /// <summary>Chooses a skill if the unit has none, or if it must go home. In a room, sends the choice.</summary>
    private void ChooseNextSkill(KQ_UIBaseEx vHostUI, bool isMoving)
    {
        if (m_vAISkill == null)
        {
            // Automatic play of a hero waits until the last skill is over, or has come back from the room.
            var isWaitingForRoom = m_iNetSKILL >= 1;
            if (HasStick && (m_vActiveSkill != null || isWaitingForRoom))
                return;

            // First the next skill, and then the best target for it. The second call stores both.
            var vNextSkill = PickSkill();
            PickSkill(vHostUI, vNextSkill, isMoving, bCheckAdvRate: true);
        }
        else if (IsTargetTooFarFromHome())
        {
            // As the target of a return, the unit itself stands for its own place.
            m_vAISkill = KQ_SkillBase.GetReturnSkill();
            m_vTarget = this;
        }
        else
        {
            return;
        }

        SendChoiceToRoom();
        if (m_fAITime <= 0)
            m_fAITime = GetAIDelay();
    }
}
