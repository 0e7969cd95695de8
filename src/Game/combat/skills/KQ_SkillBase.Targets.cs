namespace Orvane.Game;

// Whom a skill can hit from a given place.
public partial class KQ_SkillBase
{
    /// <summary>The best target first; none, never an empty list, when nobody qualifies. A zero direction aims at the best one.</summary>
    public virtual List<T>? PickTargets<T>(
        KQ_UIBaseEx? vHostUI, KQ_AnimatableUnit? vUnit, Vector3 vPOS, Vector3 vDIR, float fRangeMIN, float fRangeMAX, bool bCheckAdvRate,
        IReadOnlyDictionary<int, KQ_UnitBase>? dicEXCEPT)
        where T : KQ_UnitBase
    {
        if (!vHostUI.Exists() || !vUnit.Exists())
        {
            return null;
        }

        if (GetTargetType() == KQ_RelationType.none)
        {
            return vUnit is T vSelf ? [vSelf] : null;
        }

        var vCandidates = vHostUI.GetUnitList<T>(
            vUnit, GetTargetType(), dicEXCEPT, bCheckAttackable: true, bCheckAlive: true, bExceptRelationNone: true,
            bCheckAdvRate: bCheckAdvRate, bCanControl: true, bNeedLastHIT: NeedLastHIT());
        var vAim = Heading(vDIR, Heading(vUnit.Owner.Forward));
        List<T> vRanked =
        [
            .. from vTarget in vCandidates ?? []
               where !(vUnit.m_bBot && vTarget.m_bBot)
               let fDistance = vUnit.GetDistance(vPOS, vTarget, bApplyRadius: !IsReturnSKILL(), bIgnoreY: IsReturnSKILL())
               where fDistance >= fRangeMIN && fDistance <= fRangeMAX && CheckDASH(vUnit, vTarget)
               orderby GetTargetPriority(vUnit, vTarget, vPOS, vAim, fDistance) descending
               select vTarget,
        ];
        if (vRanked.Count == 0)
        {
            return null;
        }

        var vCone = Heading(vDIR, Heading(vRanked[0].Owner.Position - vPOS, vAim));
        vRanked.RemoveAll(vTarget =>
            vUnit.IsOwnBot ? vTarget.m_lUnitID == vUnit.m_lUnitID : !CheckDIR(vCone, Heading(vTarget.Owner.Position - vPOS)));
        return vRanked.Count > 0 && vCone != Vector3.Zero ? vRanked : null;
    }

    /// <summary>A target straight ahead gains the direction weight, one behind loses it, and each metre costs a point.</summary>
    public virtual float GetTargetPriority<T>(KQ_AnimatableUnit vUnit, T vTarget, Vector3 vPOS, Vector3 vDIR, float fDistance)
        where T : KQ_UnitBase =>
        GetDirWeight() * Vector3.Dot(Heading(vTarget.Owner.Position - vPOS), vDIR) + vTarget.GetSelectWeight() - fDistance;

    /// <summary>Whether the unit can run at the target, or has it in reach as it stands.</summary>
    public virtual bool CheckDASH(KQ_UnitBase vUnit, KQ_UnitBase vTarget)
    {
        var vAimPOS = vTarget.GetPosAsTARGET(vUnit, this);
        var fDistance = vTarget.GetDistance(vAimPOS, vUnit, bApplyRadius: !IsReturnSKILL() || vUnit != vTarget, bIgnoreY: IsReturnSKILL());
        return vUnit.CanDash(vAimPOS) || vUnit.IsOwnBot || GetStatus(fDistance, bApplyRevise: false) != KQ_SkillStatus.TooFar;
    }

    /// <summary>The way over the ground as a unit vector; the other one for a way that leads nowhere.</summary>
    private static Vector3 Heading(Vector3 vWay, Vector3 vOther = default) =>
        vWay is { X: 0, Z: 0 } ? vOther : Vector3.Normalize(vWay with { Y = 0 });
}
