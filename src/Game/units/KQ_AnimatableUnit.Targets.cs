namespace Orvane.Game;

// Search for targets, and the way back. Automatic play returns to the unit that it follows, or to its base position,
// when there are no enemies near.
public partial class KQ_AnimatableUnit
{
    /// <summary>Distance from the followed unit at which automatic play begins to catch up.</summary>
    public const float m_fAutoNavOUT = 3.5f;

    /// <summary>Distance from the followed unit at which automatic play stops catching up.</summary>
    public const float m_fAutoNavIN = 2.5f;

    /// <summary>Distance from the base position within which a unit counts as being there.</summary>
    public const float m_fBaseNavIN = 1;

    /// <summary>Seconds between two searches for enemies on the way back to a pinned position.</summary>
    public const float m_fPickTargetDelay = 2;

    /// <summary>Seconds until automatic play looks for enemies again on its way to a pinned position.</summary>
    private float m_fPickTargetTIME;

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
            return a_isAutoPlay && isLargeStage && KQ_UIBase.a_bCanUseNET && !IsControlledElsewhere && !hasPlaceToStay;
        }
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
        // Neutral units and those without a spawn group take no part in the fight.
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

    /// <summary>Returns the horizontal distance between the edges of both units.</summary>
    protected float DistanceTo(KQ_UnitBase vUnit) =>
        GetDistance(Owner.Position, vUnit, bApplyRadius: true, bIgnoreY: true);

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

    /// <summary>
    /// Returns where a unit without enemies goes back to, or null if it stays where it is. The unit itself stands for
    /// its base position.
    /// </summary>
    private KQ_AnimatableUnit? FindTargetOfReturn(KQ_UIBaseEx? vHostUI, bool isSaved, bool isChosenByAI)
    {
        if (IsOwnBot)
            return FindBestTarget(vHostUI, KQ_SkillBase.GetReturnSkill(), isSaved, m_fMeleeBotRange);

        var isReturning = isChosenByAI && a_isAutoPlay && IsAutoNavMode();
        return isReturning ? a_vAutoNavTARGET.OrNull() ?? this : null;
    }

    /// <summary>Returns the skill's best target among all monsters of the stage, or null.</summary>
    /// <param name="bSkipsWeakMonsters">True to skip weak monsters at random, because the skill is strong.</param>
    private KQ_AnimatableUnit? FindMonsterAnywhere(KQ_UIBaseEx? vHostUI, KQ_SkillBase? vSkill, bool bSkipsWeakMonsters)
    {
        var vBestFirst = vSkill?.PickTargets<KQ_MonsterCtrl>(
            vHostUI,
            this,
            vPOS: Owner.Position,
            vDIR: Vector3.Zero,
            fRangeMIN: 0,
            fRangeMAX: float.MaxValue,
            bCheckAdvRate: bSkipsWeakMonsters,
            dicEXCEPT: null
        );

        // PickTargets returns null, and never an empty list, if there are no targets.
        return vBestFirst?[0];
    }

    /// <summary>
    /// Returns true if automatic play stops going back, either to a position or to a unit that it follows.
    /// </summary>
    private bool StopsReturning(KQ_UIBaseEx vHostUI) =>
        a_vAutoNavTARGET.OrNull() is { } vFollowed ? TryStopOnWayTo(vFollowed) : StopsOnWayToPosition(vHostUI);

    /// <summary>
    /// Returns true if automatic play sees an enemy on its way to a position. If the position is pinned, it only looks
    /// for enemies from time to time.
    /// </summary>
    private bool StopsOnWayToPosition(KQ_UIBaseEx vHostUI)
    {
        var isPinned = a_IsFixLoaction;
        var isTimeToLook = m_fPickTargetTIME <= 0;
        if (isTimeToLook)
            m_fPickTargetTIME = m_fPickTargetDelay;

        return (isTimeToLook || !isPinned) && SeesEnemy(vHostUI);
    }

    /// <summary>
    /// Returns true if automatic play stops on its way to the followed unit: when it has arrived, or to attack a gate
    /// that is in its way.
    /// </summary>
    private bool TryStopOnWayTo(KQ_AnimatableUnit vFollowed)
    {
        var hasArrived = DistanceTo(vFollowed) <= m_fAutoNavIN;
        if (hasArrived)
        {
            StopRunning();
            return true;
        }

        if (CanMoveTo(vFollowed))
            return false;

        // The unit attacks this gate until it is destroyed.
        m_vSquadGate = FindSquadGATE(vFollowed.Owner.Position);
        return m_vSquadGate.Exists();
    }

    /// <summary>Returns true if an enemy that can be attacked is near enough.</summary>
    private bool SeesEnemy(KQ_UIBaseEx vHostUI)
    {
        // PERF: runs in every frame on the way back, so it creates no list.
        foreach (var (_, vUnit) in vHostUI.a_dicUNIT)
        {
            // Neutral units and those without a spawn group take no part in the fight.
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
