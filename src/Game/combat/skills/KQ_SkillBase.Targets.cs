namespace Orvane.Game;

/// <summary>Somebody whom a skill can reach, and how good a target he is.</summary>
public readonly record struct KQ_SkillTarget<T>(T a_vTarget, float a_fPriority)
    where T : KQ_UnitBase;

// Whom a skill can hit from a given place.
public partial class KQ_SkillBase
{
    /// <summary>
    /// The best target first; none, never an empty list, when nobody qualifies. A zero direction aims at the best one.
    /// </summary>
    /// <remarks>
    /// Units ask all through a fight, so there is only one list: it is good until anybody picks again.
    /// </remarks>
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

        var (vRanked, vPicked) = Client.State<Ranking<T>>().Emptied();
        if (GetTargetType() == KQ_RelationType.none)
        {
            if (vUnit is not T vSelf)
                return null;

            vPicked.Add(vSelf);
            return vPicked;
        }

        var (iLastHitUNIT, iLastHitSKILL) = NeedLastHIT()
            ? (vUnit.a_iID, vUnit.a_vActiveSkill?.GetHostSkillID() ?? 0)
            : (0, 0);
        if (NeedLastHIT() && (iLastHitUNIT == 0 || iLastHitSKILL == 0))
            return null;

        var vAim = Heading(vDIR, Heading(vUnit.Owner.Forward));
        foreach (var (_, vOther) in vHostUI.a_dicUNIT)
        {
            if (
                vOther is not T vTarget
                || !vHostUI.FilterUnit<T>(
                    vUnit,
                    vTarget,
                    GetTargetType(),
                    dicEXCEPT,
                    null,
                    iLastHitSKILL,
                    iLastHitUNIT,
                    bCheckAttackable: true,
                    bCheckAlive: true,
                    bExceptRelationNone: true,
                    bCheckAdvRate: bCheckAdvRate,
                    bCanControl: true
                )
                || (vUnit.m_bBot && vTarget.m_bBot)
            )
            {
                continue;
            }

            var fDistance = vUnit.GetDistance(vPOS, vTarget, bApplyRadius: !IsReturnSKILL(), bIgnoreY: IsReturnSKILL());
            if (fDistance < fRangeMIN || fDistance > fRangeMAX || !CheckDASH(vUnit, vTarget))
                continue;

            var (fPriority, iPlace) = (GetTargetPriority(vUnit, vTarget, vPOS, vAim, fDistance), vRanked.Count);
            while (iPlace > 0 && vRanked[iPlace - 1].a_fPriority < fPriority)
                iPlace--;

            vRanked.Insert(iPlace, new(vTarget, fPriority));
        }

        if (vRanked.Count == 0)
            return null;

        var vCone = Heading(vDIR, Heading(vRanked[0].a_vTarget.Owner.Position - vPOS, vAim));
        foreach (var (vTarget, _) in vRanked)
        {
            if (
                vUnit.IsOwnBot
                    ? vTarget.m_lUnitID != vUnit.m_lUnitID
                    : CheckDIR(vCone, Heading(vTarget.Owner.Position - vPOS))
            )
            {
                vPicked.Add(vTarget);
            }
        }

        return vPicked.Count > 0 && vCone != Vector3.Zero ? vPicked : null;
    }

    /// <summary>
    /// A target straight ahead gains the direction weight, one behind loses it, and each metre costs a point.
    /// </summary>
    public virtual float GetTargetPriority<T>(
        KQ_AnimatableUnit vUnit,
        T vTarget,
        Vector3 vPOS,
        Vector3 vDIR,
        float fDistance
    )
        where T : KQ_UnitBase =>
        GetDirWeight() * Vector3.Dot(Heading(vTarget.Owner.Position - vPOS), vDIR)
        + vTarget.GetSelectWeight()
        - fDistance;

    /// <summary>Whether the unit can run at the target, or has it in reach as it stands.</summary>
    public virtual bool CheckDASH(KQ_UnitBase vUnit, KQ_UnitBase vTarget) =>
        vUnit.CanDash(vTarget.GetPosAsTARGET(vUnit, this))
        || vUnit.IsOwnBot
        || GetStatus(vUnit, vTarget, bApplyRevise: false)
            is not (KQ_SkillStatus.NoHost or KQ_SkillStatus.NoTarget or KQ_SkillStatus.TooFar);

    /// <summary>
    /// Whether the unit can use the skill on that target now. The revised range is narrower at both ends.
    /// </summary>
    public virtual KQ_SkillStatus GetStatus(KQ_UnitBase? vUnit, KQ_UnitBase? vTarget, bool bApplyRevise)
    {
        if (!vTarget.Exists())
            return KQ_SkillStatus.NoTarget;

        if (!vUnit.Exists())
            return KQ_SkillStatus.NoHost;

        var vAimPOS = vTarget.GetPosAsTARGET(vUnit, this);
        var fDistance = vTarget.GetDistance(
            vAimPOS,
            vUnit,
            bApplyRadius: !IsReturnSKILL() || vUnit != vTarget,
            bIgnoreY: IsReturnSKILL()
        );
        var fMAX = Math.Max(0, GetRangeMAX() - (bApplyRevise ? GetReviseMAX() : 0));
        if (fDistance > fMAX)
            return KQ_SkillStatus.TooFar;

        if (fDistance < Math.Clamp(GetRangeMIN() + (bApplyRevise ? GetReviseMIN() : 0), 0, fMAX))
            return KQ_SkillStatus.TooClose;

        return IsReady() ? KQ_SkillStatus.Ready : KQ_SkillStatus.NotReady;
    }

    /// <summary>
    /// Whether the target is on the side that the skill is for, and alive unless it is a part of the scene.
    /// </summary>
    public virtual bool CheckTarget(KQ_UnitBase? vUnit, KQ_UnitBase? vTarget) =>
        vUnit.Exists()
        && vTarget.Exists()
        && (GetTargetType() == KQ_RelationType.all || GetTargetType() == vUnit.GetRelationType(vTarget))
        && (vTarget.m_eUnitTYPE == KQ_UnitType.Scene || !vTarget.IsDead());

    /// <summary>Whether the target can be grabbed, should the skill grab at all.</summary>
    public virtual bool CheckGrabBlend(KQ_UnitBase? vTarget) =>
        vTarget.Exists()
        && (GetGrabCount() < 1 || vTarget.GetAvailGrab(GetGrabBlends(), GetGrabCount()) is { Count: > 0 });

    /// <summary>
    /// Takes one of the grabs that the target offers as the blend; false leaves the blend without a grab.
    /// </summary>
    public virtual bool ResetGrabBlend(KQ_UnitBase? vTarget)
    {
        m_iBlendINDEX = 0;
        if (
            !vTarget.Exists()
            || !vTarget.CanControl()
            || GetGrabBlends() is not { } dicBlends
            || vTarget.GetAvailGrab(dicBlends, GetGrabCount()) is not { Count: > 0 } vOffered
        )
        {
            return false;
        }

        m_iBlendINDEX = dicBlends[vOffered[KQ_Util.Random(vOffered.Count)]];
        return true;
    }

    /// <summary>The way over the ground as a unit vector; the other one for a way that leads nowhere.</summary>
    private static Vector3 Heading(Vector3 vWay, Vector3 vOther = default) =>
        vWay is { X: 0, Z: 0 } ? vOther : Vector3.Normalize(vWay with { Y = 0 });

    private sealed class Ranking<T>
        where T : KQ_UnitBase
    {
        private readonly List<KQ_SkillTarget<T>> m_vRanked = new(64);
        private readonly List<T> m_vPicked = new(64);

        public (List<KQ_SkillTarget<T>> Ranked, List<T> Picked) Emptied()
        {
            m_vRanked.Clear();
            m_vPicked.Clear();
            return (m_vRanked, m_vPicked);
        }
    }
}
