namespace Orvane.Game;

/// <summary>Unit that a skill can target. The one with the highest priority is the best target.</summary>
public readonly record struct KQ_SkillTarget<T>(T a_vTarget, float a_fPriority)
    where T : KQ_UnitBase;

// Decides which units a skill can target.
public partial class KQ_SkillBase
{
    /// <summary>
    /// Returns the units that the skill can target, the best one first. Returns null, never an empty list, if there are
    /// none.
    /// </summary>
    /// <remarks>
    /// PERF: units call this all through a fight, so the result is always the same list. It is valid until the next
    /// call.
    /// </remarks>
    /// <param name="vPOS">Position from which the unit uses the skill.</param>
    /// <param name="vDIR">Direction of the skill. Zero means towards the best target.</param>
    /// <param name="bCheckAdvRate">
    /// If true, each unit is skipped at random, by the rate in its spawn row. The AI saves strong skills that way.
    /// </param>
    /// <param name="dicEXCEPT">Units to leave out, by their registry ID.</param>
    public virtual List<T>? PickTargets<T>(
        KQ_UIBaseEx? vHostUI,
        KQ_AnimatableUnit? vUnit,
        Vector3 vPOS,
        Vector3 vDIR,
        float fRangeMIN,
        float fRangeMAX,
        bool bCheckAdvRate,
        IReadOnlyDictionary<int, KQ_UnitBase>? dicEXCEPT
    )
        where T : KQ_UnitBase
    {
        if (!vHostUI.Exists() || !vUnit.Exists())
            return null;

        var vLists = Client.State<TargetLists<T>>();
        vLists.Clear();
        if (GetTargetType() == KQ_RelationType.none)
        {
            // The skill is for the unit itself.
            if (vUnit is not T vSelf)
                return null;

            vLists.Picked.Add(vSelf);
            return vLists.Picked;
        }

        var iLastHitUNIT = 0;
        var iLastHitSKILL = 0;
        if (NeedLastHIT())
        {
            iLastHitUNIT = vUnit.a_iID;
            iLastHitSKILL = vUnit.a_vActiveSkill?.GetHostSkillID() ?? 0;
            if (iLastHitUNIT == 0 || iLastHitSKILL == 0)
                return null;
        }

        var vAimDIR = GroundDirection(vDIR, vFallback: GroundDirection(vUnit.Owner.Forward));
        foreach (var (_, vOther) in vHostUI.a_dicUNIT)
        {
            // This comes first, because it draws the random numbers that all clients in a room share.
            var isCandidate = vHostUI.FilterUnit<T>(
                vUnit,
                vOther,
                GetTargetType(),
                dicEXCEPT,
                iLastHitSKILL: iLastHitSKILL,
                iLastHitUNIT: iLastHitUNIT,
                bCheckAttackable: true,
                bCheckAlive: true,
                bExceptRelationNone: true,
                bCheckAdvRate: bCheckAdvRate,
                bCanControl: true
            );
            if (!isCandidate)
                continue;

            // Bots don't fight each other.
            var vTarget = (T)vOther;
            if (vUnit.m_bBot && vTarget.m_bBot)
                continue;

            var fDistance = vUnit.GetDistance(vPOS, vTarget, bApplyRadius: !IsReturnSKILL(), bIgnoreY: IsReturnSKILL());
            var isInRange = fDistance >= fRangeMIN && fDistance <= fRangeMAX;
            if (isInRange && CheckDASH(vUnit, vTarget))
                vLists.AddRanked(vTarget, GetTargetPriority(vUnit, vTarget, vPOS, vAimDIR, fDistance));
        }

        return PickInDirection(vLists, vUnit, vPOS, vDIR, vAimDIR);
    }

    /// <summary>
    /// Rates a target. Targets straight ahead get the skill's direction weight and targets behind lose it. Each metre
    /// of distance costs one point.
    /// </summary>
    public virtual float GetTargetPriority<T>(
        KQ_AnimatableUnit vUnit,
        T vTarget,
        Vector3 vPOS,
        Vector3 vDIR,
        float fDistance
    )
        where T : KQ_UnitBase
    {
        var vTargetDIR = GroundDirection(vTarget.Owner.Position - vPOS);
        var fDirectionPoints = GetDirWeight() * Vector3.Dot(vTargetDIR, vDIR);
        return fDirectionPoints + vTarget.GetSelectWeight() - fDistance;
    }

    /// <summary>Returns true if the unit can run straight to the target, or doesn't have to come closer.</summary>
    public virtual bool CheckDASH(KQ_UnitBase vUnit, KQ_UnitBase vTarget)
    {
        if (vUnit.IsOwnBot || vUnit.CanDash(vTarget.GetPosAsTARGET(vUnit, this)))
            return true;

        var eStatus = GetStatus(vUnit, vTarget, bApplyRevise: false);
        return eStatus is not (KQ_SkillStatus.NoHost or KQ_SkillStatus.NoTarget or KQ_SkillStatus.TooFar);
    }

    /// <summary>Tells whether the unit can use the skill on the target now, or why it cannot.</summary>
    /// <param name="bApplyRevise">True if the unit is moving.</param>
    public virtual KQ_SkillStatus GetStatus(KQ_UnitBase? vUnit, KQ_UnitBase? vTarget, bool bApplyRevise)
    {
        if (!vTarget.Exists())
            return KQ_SkillStatus.NoTarget;

        if (!vUnit.Exists())
            return KQ_SkillStatus.NoHost;

        var fDistance = GetDistanceToTarget(vUnit, vTarget);
        var (fMIN, fMAX) = GetRange(isMoving: bApplyRevise);
        if (fDistance > fMAX)
            return KQ_SkillStatus.TooFar;

        if (fDistance < fMIN)
            return KQ_SkillStatus.TooClose;

        return IsReady() ? KQ_SkillStatus.Ready : KQ_SkillStatus.NotReady;
    }

    private float GetDistanceToTarget(KQ_UnitBase vUnit, KQ_UnitBase vTarget)
    {
        // A unit that goes home uses the return skill on itself. Its target position is then its home.
        var isGoingHome = IsReturnSKILL() && vUnit == vTarget;
        return vTarget.GetDistance(
            vTarget.GetPosAsTARGET(vUnit, this),
            vUnit,
            bApplyRadius: !isGoingHome,
            bIgnoreY: IsReturnSKILL()
        );
    }

    /// <summary>
    /// Returns the lowest and the highest distance for the skill. For a moving unit, the range is narrower, so that the
    /// unit goes a little further before it stops.
    /// </summary>
    private (float Min, float Max) GetRange(bool isMoving)
    {
        var fMAX = Math.Max(0, GetRangeMAX() - (isMoving ? GetReviseMAX() : 0));
        var fMIN = GetRangeMIN() + (isMoving ? GetReviseMIN() : 0);
        return (Math.Clamp(fMIN, 0, fMAX), fMAX);
    }

    /// <summary>
    /// Returns true if the skill is for units like the target, and the target is alive. Objects of the scene, such as
    /// gates, stay valid targets after their death.
    /// </summary>
    public virtual bool CheckTarget(KQ_UnitBase? vUnit, KQ_UnitBase? vTarget)
    {
        if (!vUnit.Exists() || !vTarget.Exists())
            return false;

        var isRightKind = GetTargetType() == KQ_RelationType.all || GetTargetType() == vUnit.GetRelationType(vTarget);
        return isRightKind && (vTarget.m_eUnitTYPE == KQ_UnitType.Scene || !vTarget.IsDead());
    }

    /// <summary>Returns true if the skill can grab the target, or doesn't grab at all.</summary>
    public virtual bool CheckGrabBlend(KQ_UnitBase? vTarget)
    {
        if (!vTarget.Exists())
            return false;

        return GetGrabCount() < 1 || vTarget.GetAvailGrab(GetGrabBlends(), GetGrabCount()) is { Count: > 0 };
    }

    /// <summary>
    /// Selects a random animation of those that can grab the target. If there are none, selects the animation without a
    /// grab and returns false.
    /// </summary>
    public virtual bool ResetGrabBlend(KQ_UnitBase? vTarget)
    {
        // The first animation of a skill is the one without a grab.
        m_iBlendINDEX = 0;

        // A target that is dead or in a grab already cannot act now (CanControl), and cannot be grabbed.
        if (!vTarget.Exists() || !vTarget.CanControl())
            return false;

        var dicIndexByAnimation = GetGrabBlends();
        if (dicIndexByAnimation == null)
            return false;

        var vPossibleAnimations = vTarget.GetAvailGrab(dicIndexByAnimation, GetGrabCount());
        if (vPossibleAnimations is not { Count: > 0 })
            return false;

        // The animator has its own numbers for the animations in the skill's list.
        var iAnimation = vPossibleAnimations[KQ_Util.Random(vPossibleAnimations.Count)];
        m_iBlendINDEX = dicIndexByAnimation[iAnimation];
        return true;
    }

    /// <summary>
    /// Returns the ranked targets within the skill's angle, or null if there are none. A bot of this client can hit in
    /// all directions.
    /// </summary>
    private List<T>? PickInDirection<T>(
        TargetLists<T> vLists,
        KQ_AnimatableUnit vUnit,
        Vector3 vPOS,
        Vector3 vDIR,
        Vector3 vAimDIR
    )
        where T : KQ_UnitBase
    {
        if (vLists.Ranked.Count == 0)
            return null;

        var vBestTargetDIR = GroundDirection(vLists.Ranked[0].a_vTarget.Owner.Position - vPOS, vFallback: vAimDIR);
        var vSkillDIR = GroundDirection(vDIR, vFallback: vBestTargetDIR);
        foreach (var (vTarget, _) in vLists.Ranked)
        {
            var isHit = vUnit.IsOwnBot
                ? vTarget.m_lUnitID != vUnit.m_lUnitID
                : CheckDIR(vSkillDIR, GroundDirection(vTarget.Owner.Position - vPOS));
            if (isHit)
                vLists.Picked.Add(vTarget);
        }

        return vLists.Picked.Count > 0 && vSkillDIR != Vector3.Zero ? vLists.Picked : null;
    }

    /// <summary>
    /// Returns the horizontal direction of a vector, or the fallback if the vector is vertical or zero.
    /// </summary>
    private static Vector3 GroundDirection(Vector3 vVector, Vector3 vFallback = default)
    {
        var isVertical = vVector.X == 0 && vVector.Z == 0;
        return isVertical ? vFallback : Vector3.Normalize(vVector with { Y = 0 });
    }

    /// <summary>Lists that <see cref="PickTargets"/> uses again in each call.</summary>
    private sealed class TargetLists<T>
        where T : KQ_UnitBase
    {
        /// <summary>Targets within range, the highest priority first.</summary>
        public readonly List<KQ_SkillTarget<T>> Ranked = new(64);

        /// <summary>Result of the call.</summary>
        public readonly List<T> Picked = new(64);

        public void Clear()
        {
            Ranked.Clear();
            Picked.Clear();
        }

        /// <summary>Inserts a target behind all targets with the same or a higher priority.</summary>
        public void AddRanked(T vTarget, float fPriority)
        {
            var iIndex = Ranked.Count;
            while (iIndex > 0 && Ranked[iIndex - 1].a_fPriority < fPriority)
                iIndex--;

            Ranked.Insert(iIndex, new(vTarget, fPriority));
        }
    }
}
