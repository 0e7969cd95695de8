namespace Orvane.Game;

// Questions to the registry. Every test is off unless it is asked for, so callers name the few that they want.
public partial class KQ_UIBaseEx
{
    private const int AdvRateMAX = 100;

    /// <summary>None when nobody has the id, or a unit of another class.</summary>
    public virtual T? FindUnit<T>(int iInstID)
        where T : KQ_UnitBase => m_dicUNIT.TryGetValue(iInstID, out var vUnit) ? vUnit.OrNull() as T : null;

    public virtual bool FilterUnit<T>(
        KQ_UnitBase? vHost,
        KQ_UnitBase? vUnit,
        KQ_RelationType eType = KQ_RelationType.all,
        IReadOnlyDictionary<int, KQ_UnitBase>? dicEXCEPT = null,
        IReadOnlyDictionary<int, int>? dicGrabBlends = null,
        int iLastHitSKILL = 0,
        int iLastHitUNIT = 0,
        int iGroupID = 0,
        bool bCheckAttackable = false,
        bool bCheckAlive = false,
        bool bCheckSpawnGroup = false,
        bool bExceptRelationNone = false,
        bool bCheckAdvRate = false,
        bool bCanControl = false,
        bool bSquadGate = false,
        float fDistance = -1
    )
        where T : KQ_UnitBase =>
        vUnit.Exists()
        && vUnit is T
        && (!bCheckSpawnGroup || vUnit.a_vSpawnGroup != null)
        && (!bSquadGate || vUnit.a_vSpawnData?.a_eSquad == KQ_Squad.Gate)
        && (!bExceptRelationNone || vUnit.a_eRelationType != KQ_RelationType.none)
        && (iLastHitSKILL == 0 || iLastHitSKILL == vUnit.a_iLastHitSKILL)
        && (iLastHitUNIT == 0 || iLastHitUNIT == vUnit.a_iLastHitUNIT)
        && (iGroupID == 0 || iGroupID == vUnit.a_iGroupID)
        && (!bCanControl || vUnit.CanBeSkillTarget())
        && (!bCheckAttackable || vUnit.CanAttack())
        && (!bCheckAlive || !vUnit.IsDead())
        && (eType == KQ_RelationType.all || eType == vUnit.GetRelationType(vHost))
        && (dicGrabBlends == null || vUnit.GetAvailGrab(dicGrabBlends, 1) != null)
        && (dicEXCEPT == null || !dicEXCEPT.ContainsKey(vUnit.a_iID))
        // This draws from the generator that a room shares: moving it up or down changes every later number.
        && (!bCheckAdvRate || (vUnit.a_iAdvRate >= 1 && KQ_Util.Random(AdvRateMAX) < vUnit.a_iAdvRate))
        && IsWithin(vHost, vUnit, fDistance);

    /// <summary>
    /// The units that pass the filter, in the order they came. None, never an empty list, when there are none.
    /// </summary>
    /// <param name="bNeedLastHIT">Only units whose last hit came from the skill that the host is using.</param>
    public virtual List<T>? GetUnitList<T>(
        KQ_UnitBase? vHost,
        KQ_RelationType eType = KQ_RelationType.all,
        IReadOnlyDictionary<int, KQ_UnitBase>? dicEXCEPT = null,
        IReadOnlyDictionary<int, int>? dicGrabBlends = null,
        int iGroupID = 0,
        int iCountMAX = 0,
        bool bCheckAttackable = false,
        bool bCheckAlive = false,
        bool bCheckSpawnGroup = false,
        bool bExceptRelationNone = false,
        bool bCheckAdvRate = false,
        bool bCanControl = false,
        bool bNeedLastHIT = false,
        bool bSquadGate = false,
        float fDistance = -1
    )
        where T : KQ_UnitBase
    {
        var iLastHitUNIT = bNeedLastHIT ? vHost.OrNull()?.a_iID ?? 0 : 0;
        var iLastHitSKILL = bNeedLastHIT ? vHost.OrNull()?.a_vActiveSkill?.GetHostSkillID() ?? 0 : 0;
        if (bNeedLastHIT && (iLastHitUNIT == 0 || iLastHitSKILL == 0))
            return null;

        eType = vHost.Exists() ? eType : KQ_RelationType.all;
        List<T>? vFound = null;
        foreach (var (_, vUnit) in m_dicUNIT)
        {
            if (
                !FilterUnit<T>(
                    vHost,
                    vUnit,
                    eType,
                    dicEXCEPT,
                    dicGrabBlends,
                    iLastHitSKILL,
                    iLastHitUNIT,
                    iGroupID,
                    bCheckAttackable,
                    bCheckAlive,
                    bCheckSpawnGroup,
                    bExceptRelationNone,
                    bCheckAdvRate,
                    bCanControl,
                    bSquadGate,
                    fDistance
                )
            )
            {
                continue;
            }

            (vFound ??= []).Add((T)vUnit);
            if (vFound.Count == iCountMAX)
                break;
        }

        return vFound;
    }

    /// <summary>
    /// The living units of a spawn group. Group 0 means all groups, without the units that take no side.
    /// </summary>
    public virtual List<T>? GetAliveUnit<T>(int iGroupID)
        where T : KQ_UnitBase =>
        GetUnitList<T>(
            null,
            iGroupID: iGroupID,
            bCheckAlive: true,
            bCheckSpawnGroup: true,
            bExceptRelationNone: iGroupID == 0
        );

    // PERF: level scripts ask this in every frame, so it makes no list.
    public virtual bool ExistsAliveUnit(int iGroupID)
    {
        foreach (var (_, vUnit) in m_dicUNIT)
        {
            if (
                FilterUnit<KQ_UnitBase>(
                    null,
                    vUnit,
                    iGroupID: iGroupID,
                    bCheckAlive: true,
                    bCheckSpawnGroup: true,
                    bExceptRelationNone: iGroupID == 0
                )
            )
            {
                return true;
            }
        }

        return false;
    }

    private static bool IsWithin(KQ_UnitBase? vHost, KQ_UnitBase vUnit, float fDistance) =>
        fDistance <= 0
        || !vHost.Exists()
        || Vector3.DistanceSquared(vHost.Owner.Position, vUnit.Owner.Position) <= fDistance * fDistance;
}
