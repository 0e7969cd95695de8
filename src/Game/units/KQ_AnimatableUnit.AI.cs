namespace Orvane.Game;

// Automatic control of a unit. The AI chooses a skill with a target, uses the skill as soon as it can, and then chooses
// the next one. KQ_MoveableUnit runs to the target in the meantime.
public partial class KQ_AnimatableUnit
{
    /// <summary>Seconds between two decisions of a unit that no player controls.</summary>
    public const float m_fAIDelay = 0.7f;

    /// <summary>Distance from the followed unit at which automatic play begins to catch up.</summary>
    public const float m_fAutoNavOUT = 3.5f;

    /// <summary>Distance from the followed unit at which automatic play stops catching up.</summary>
    public const float m_fAutoNavIN = 2.5f;

    /// <summary>Distance from the base position within which a unit counts as being there.</summary>
    public const float m_fBaseNavIN = 1;

    /// <summary>Seconds between two searches for enemies on the way back to a pinned position.</summary>
    public const float m_fPickTargetDelay = 2;

    /// <summary>
    /// If true, the unit sometimes gives up its target, turns in a random direction and chooses again.
    /// </summary>
    public bool m_bUsingResetTarget;

    /// <summary>Seconds after which the unit may give up its target.</summary>
    public float m_fResetTargetTime = 6;

    /// <summary>Probability in percent that it does so.</summary>
    public int m_fResetTargetRate = 100;

    /// <summary>Tells whether the unit can use the skill that it has chosen, or why it cannot.</summary>
    protected KQ_SkillStatus m_eAISkill = KQ_SkillStatus.None;

    private float m_fAITime;
    private float m_fPickTargetTIME;
    private float m_fResetTargetTimeleft;

    /// <summary>If true, the next call of <see cref="ResetAITime"/> ends the time until the next decision.</summary>
    [NotContent]
    public bool a_bResetAITime { get; set; }

    /// <summary>True if a player controls the unit with the stick, on this client or on another.</summary>
    private bool HasStick => m_vNetstick.CanUSE();

    /// <summary>
    /// True if automatic play looks for monsters in the whole stage. On a field or in a live raid, a hero could
    /// otherwise stand still forever after a revival far from the fight. Enemy players don't count, because they may be
    /// idle in their camp.
    /// </summary>
    private bool SearchesWholeStage
    {
        get
        {
            var isLargeStage = KQ_UIBase.CurrentMode is FieldMode or LiveRaidMode;
            var hasPlaceToStay = a_IsFixLoaction || a_vAutoNavBASE.Exists();
            return a_isAutoPlay && isLargeStage && KQ_UIBase.a_bCanUseNET && !CanREV() && !hasPlaceToStay;
        }
    }

    /// <summary>
    /// Updates the AI: checks its target, uses the chosen skill if possible, and chooses the next one. Returns the
    /// target of the chosen skill. Runs in every frame in which the stick doesn't move the unit.
    /// </summary>
    public virtual KQ_AnimatableUnit? UpdateAI()
    {
        if (KQ_UIBaseEx.a_vCurrent3D.OrNull() is not { } vHostUI)
            return null;

        var isMoving = ApplyRevise();
        var fDelta = KQ_TimeMGR.a_inst.a_fDelta;
        if (m_fAITime > 0)
            m_fAITime -= fDelta;

        if (m_fPickTargetTIME > 0)
            m_fPickTargetTIME -= fDelta;

        // Forgets a gate that has been destroyed.
        m_vSquadGate = a_vSquadGate;
        ReviewTargets(vHostUI, isMoving);
        m_eAISkill = GetStatusOfChoice(isMoving);

        if (KQ_UIBase.a_bCanPlay && m_fAITime <= 0)
        {
            UseChosenSkill(vHostUI);
            var isChosenByAI = !HasStick || a_isAutoPlay;
            if (m_vUnitBaseDB != null && isChosenByAI)
                ChooseNextSkill(vHostUI, isMoving);
        }

        if (HasStick)
            m_vNetstick.ResetDIR(Owner.Rotation, Owner.Position);

        return m_vTarget.OrNull();
    }

    /// <summary>Returns the next skill of automatic play, or null if the player chooses the skills.</summary>
    public virtual KQ_SkillBase? PickSkill()
    {
        var isChosenByPlayer = HasStick && !a_isAutoPlay;
        return isChosenByPlayer ? null : m_vUnitBaseDB?.PickSkill();
    }

    /// <summary>
    /// Chooses a skill with its best target. If there is no target, the unit goes back to its place instead, or does
    /// nothing.
    /// </summary>
    /// <param name="bApplyRevise">True if the unit is moving (see <see cref="KQ_SkillBase.GetStatus"/>).</param>
    /// <param name="bCheckAdvRate">True if the AI chooses, false if the player or the level script does.</param>
    public virtual void PickSkill(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill, bool bApplyRevise, bool bCheckAdvRate)
    {
        // The AI saves strong skills for strong enemies, unless the unit's health is low.
        var isSaved = bCheckAdvRate && vSkill?.IsAdvSKILL() == true && a_fHPpercentage >= a_fLowHP;
        var vTarget = FindBestTarget(vHostUI, vSkill, isSaved, GetSeekRange());
        m_vAISkill = vSkill;
        m_vTarget = vTarget;
        if (!m_vTarget.Exists() && bCheckAdvRate && SearchesWholeStage)
            m_vTarget = FindMonsterAnywhere(vHostUI, vSkill, isSaved);

        if (!m_vTarget.Exists())
        {
            m_vAISkill = KQ_SkillBase.GetReturnSkill();
            if (IsOwnBot)
                m_vTarget = FindBestTarget(vHostUI, m_vAISkill, isSaved, m_fMeleeBotRange);
            else if (bCheckAdvRate && a_isAutoPlay && IsAutoNavMode())
                m_vTarget = a_vAutoNavTARGET.OrNull() ?? this;
            else
                m_vTarget = null;
        }

        if (m_vAISkill == null || !m_vTarget.Exists())
            ClearChoice();

        m_eAISkill = m_vAISkill?.GetStatus(this, m_vTarget, bApplyRevise) ?? KQ_SkillStatus.None;
        m_fAIOverforceRate = m_vAISkill?.GetOverforceRate() ?? 1;
    }

    /// <summary>Returns the skill's targets around the unit, the best one first, or null if there are none.</summary>
    public List<KQ_AnimatableUnit>? GetTargets(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        bool bCheckAdvRate,
        float fRange
    ) =>
        vSkill?.PickTargets<KQ_AnimatableUnit>(
            vHostUI,
            this,
            vPOS: Owner.Position,
            vDIR: Vector3.Zero,
            fRangeMIN: 0,
            fRangeMAX: fRange,
            bCheckAdvRate,
            dicEXCEPT: null
        );

    /// <summary>
    /// Returns the target if it is alive and the unit can still use the skill on it. Otherwise returns null.
    /// </summary>
    public virtual KQ_AnimatableUnit? CheckTarget(KQ_SkillBase? vSkill, KQ_AnimatableUnit? vTarget)
    {
        if (vSkill == null || !vTarget.Exists() || vTarget.IsDead())
            return null;

        var hasSkill = m_vUnitBaseDB?.FindSKILL(vSkill.GetHostSkillID()) != null;
        var isValidTarget = vSkill.IsReturnSKILL() || vSkill.CheckTarget(this, vTarget);
        return hasSkill && isValidTarget ? vTarget : null;
    }

    /// <summary>
    /// Returns the target if it is still valid, otherwise null. Automatic play also gives up the way back if there is
    /// something better to do.
    /// </summary>
    public virtual KQ_AnimatableUnit? CheckTarget(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        KQ_AnimatableUnit? vTarget
    )
    {
        var isReturning = vHostUI.Exists() && a_isAutoPlay && vSkill?.IsReturnSKILL() == true;
        if (isReturning && StopsReturning(vHostUI!))
            return null;

        return CheckTarget(vSkill, vTarget);
    }

    /// <summary>
    /// Returns true if the unit is too far from the unit that it follows. Then it attacks nobody before it has caught
    /// up.
    /// </summary>
    public virtual bool NeedToGoAutoNavBASE()
    {
        if (a_vAutoNavBASE.OrNull() is not { } vFollowed)
            return false;

        return DistanceTo(vFollowed) > GetSeekRange() || !CanMoveTo(vFollowed);
    }

    /// <summary>
    /// Returns true if automatic play should go back: to the unit that it follows, or to the base position. In a room,
    /// it goes back to a position only if the player has pinned it.
    /// </summary>
    public virtual bool IsAutoNavMode()
    {
        if (a_vAutoNavTARGET.OrNull() is { } vFollowed)
            return DistanceTo(vFollowed) > m_fAutoNavOUT;

        var isAway = Vector3.DistanceSquared(m_vBasePOS, Owner.Position) >= m_fBaseNavIN;
        return isAway && (!KQ_UIBase.a_bCanUseNET || a_IsFixLoaction);
    }

    /// <summary>Changes the base position, so that automatic play goes there when it has no enemies.</summary>
    public void PickAutoTarget(Vector3 vTargetPOS) => m_vBasePOS = vTargetPOS;

    /// <summary>Returns the enemy gate that is nearest to a point and that the unit can reach, or null.</summary>
    public KQ_AnimatableUnit? FindSquadGATE(Vector3 vTarget)
    {
        var vGates = KQ_UIBaseEx
            .a_vCurrent3D.OrNull()
            ?.GetUnitList<KQ_AnimatableUnit>(
                this,
                KQ_RelationType.enemy,
                bCheckAttackable: true,
                bCheckAlive: true,
                bCheckSpawnGroup: true,
                bExceptRelationNone: true,
                bSquadGate: true
            );
        return vGates
            ?.OrderBy(vGate => GetDistance(vTarget, vGate, bApplyRadius: true, bIgnoreY: true))
            .FirstOrDefault(vGate => CanMoveTo(vGate));
    }

    /// <summary>Returns the seconds between two decisions. Heroes with a stick decide in every frame.</summary>
    public virtual float GetAIDelay() => HasStick ? 0 : m_fAIDelay;

    /// <summary>
    /// Returns true if the unit is moving to its target. It then goes a little further into the skill's range before it
    /// stops.
    /// </summary>
    public virtual bool ApplyRevise() => false;

    /// <summary>
    /// Counts down the time until the unit may give up its target. Returns false if it has just done so and turned in a
    /// random direction.
    /// </summary>
    public virtual bool CheckResetTarget()
    {
        if (!m_bUsingResetTarget || CanREV())
            return true;

        m_fResetTargetTimeleft -= Time.Delta;
        if (m_fResetTargetTimeleft > 0)
            return true;

        m_fResetTargetTimeleft = m_fResetTargetTime;
        var isTargetKept = LocalRandom.Range(1, 100) > m_fResetTargetRate;
        if (isTargetKept)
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

    /// <summary>Returns the horizontal distance between the edges of both units.</summary>
    protected float DistanceTo(KQ_UnitBase vUnit) =>
        GetDistance(Owner.Position, vUnit, bApplyRadius: true, bIgnoreY: true);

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
        var isKnockedDown = IsPowerHit(m_iActiveAnimState);
        var isDodging = m_iActiveAnimState == m_iAnimDodge;
        var bCanTurn = m_vActiveSkill?.IsFixDIR() != true && !isDodging && !isKnockedDown;
        if (m_vActiveTarget.Exists())
        {
            m_vActiveTarget = CheckTarget(m_vActiveSkill, m_vActiveTarget);
            if (bCanTurn)
                LookAt(m_vActiveTarget);

            return;
        }

        if (!ReviewChoice(vHostUI))
            ClearChoice();
        else if (bCanTurn && !isMoving)
            LookAt(m_vTarget);
    }

    /// <summary>
    /// Returns true if the unit should keep its chosen skill and target. Also counts down the time after which it gives
    /// up a target.
    /// </summary>
    private bool ReviewChoice(KQ_UIBaseEx vHostUI)
    {
        if (m_vTarget.OrNull() is not { } vTarget || m_vAISkill is not { } vSkill || !KQ_UIBase.a_bCanPlay)
            return false;

        // A unit that cannot walk needs another target.
        var isOutOfRange = m_eAISkill is KQ_SkillStatus.TooClose or KQ_SkillStatus.TooFar;
        if (isOutOfRange && a_eSpawnType != KQ_SpawnType.Moveable)
            return false;

        if (!CheckResetTarget())
            return false;

        // The player's own choice is dropped as soon as the target cannot be hit. The AI waits until it can be hit
        // again.
        var isChosenByPlayer = HasStick && !a_isAutoPlay && !vSkill.IsMoveSKILL();
        if (isChosenByPlayer && !vTarget.CanBeSkillTarget())
            return false;

        return CheckTarget(vHostUI, vSkill, vTarget).Exists();
    }

    private KQ_SkillStatus GetStatusOfChoice(bool isMoving)
    {
        if (m_vAISkill == null)
            return KQ_SkillStatus.None;

        var isBusy = m_vActiveSkill != null && (!m_vActiveSkill.CanBreak() || m_vActiveSkill == m_vAISkill);
        if (isBusy)
            return KQ_SkillStatus.Waiting;

        var eStatus = m_vAISkill.GetStatus(this, m_vTarget, isMoving);
        if (eStatus != KQ_SkillStatus.TooClose || CanRetreatFrom(m_vTarget!))
            return eStatus;

        // A unit with its back to the wall uses the skill anyway. Otherwise it would stand there and do nothing.
        return m_vAISkill.IsReady() ? KQ_SkillStatus.Ready : KQ_SkillStatus.NotReady;
    }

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
            var isBusy = m_vActiveSkill != null || m_iNetSKILL >= 1;
            if (HasStick && isBusy)
                return;

            PickSkill(vHostUI, PickSkill(), isMoving, bCheckAdvRate: true);
        }
        else if (IsTargetTooFarFromHome())
        {
            m_vAISkill = KQ_SkillBase.GetReturnSkill();
            m_vTarget = this;
        }
        else
        {
            return;
        }

        ResetNetSKILL();
        if (m_fAITime <= 0)
            m_fAITime = GetAIDelay();
    }

    /// <summary>Returns true if a monster's target has left the area around the monster's base position.</summary>
    private bool IsTargetTooFarFromHome()
    {
        var fReturnRange = m_vUnitBaseDB!.GetReturnRange();
        if (m_vAISkill!.IsReturnSKILL() || fReturnRange <= 0)
            return false;

        return GetDistance(m_vBasePOS, m_vTarget, bApplyRadius: true, bIgnoreY: true) > fReturnRange;
    }

    /// <summary>
    /// Returns the skill's best target, or null. A unit that must catch up with the unit that it follows has no targets
    /// except that unit.
    /// </summary>
    private KQ_AnimatableUnit? FindBestTarget(
        KQ_UIBaseEx? vHostUI,
        KQ_SkillBase? vSkill,
        bool bCheckAdvRate,
        float fRange
    )
    {
        var vTargets = GetTargets(vHostUI, vSkill, bCheckAdvRate, fRange);
        if (vTargets is not { Count: > 0 })
            return null;

        var vBest = vTargets[0];
        return vBest == a_vAutoNavTARGET || !NeedToGoAutoNavBASE() ? vBest : null;
    }

    private KQ_AnimatableUnit? FindMonsterAnywhere(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill, bool bCheckAdvRate)
    {
        var vMonsters = vSkill?.PickTargets<KQ_MonsterCtrl>(
            vHostUI,
            this,
            vPOS: Owner.Position,
            vDIR: Vector3.Zero,
            fRangeMIN: 0,
            fRangeMAX: float.MaxValue,
            bCheckAdvRate,
            dicEXCEPT: null
        );
        return vMonsters?[0];
    }

    /// <summary>
    /// Returns true if automatic play stops going back: because it sees an enemy, because it has arrived, or because a
    /// gate is in its way. It attacks the gate then.
    /// </summary>
    private bool StopsReturning(KQ_UIBaseEx vHostUI)
    {
        if (a_vAutoNavTARGET.OrNull() is not { } vFollowed)
        {
            // On the way to a pinned position, it only looks for enemies from time to time.
            var isTimeToLook = m_fPickTargetTIME <= 0;
            if (isTimeToLook)
                m_fPickTargetTIME = m_fPickTargetDelay;

            return (isTimeToLook || !a_IsFixLoaction) && SeesEnemy(vHostUI);
        }

        if (DistanceTo(vFollowed) <= m_fAutoNavIN)
        {
            StopRunning();
            return true;
        }

        if (CanMoveTo(vFollowed))
            return false;

        m_vSquadGate = FindSquadGATE(vFollowed.Owner.Position);
        return m_vSquadGate.Exists();
    }

    private bool SeesEnemy(KQ_UIBaseEx vHostUI)
    {
        // PERF: runs in every frame on the way back, so it creates no list.
        foreach (var (_, vUnit) in vHostUI.a_dicUNIT)
        {
            var isEnemy = vHostUI.FilterUnit<KQ_AnimatableUnit>(
                this,
                vUnit,
                KQ_RelationType.enemy,
                bCheckAttackable: true,
                bCheckAlive: true,
                bCheckSpawnGroup: true,
                bExceptRelationNone: true,
                fDistance: GetSeekRange()
            );
            if (isEnemy)
                return true;
        }

        return false;
    }
}
