namespace Orvane.Game;

// Finds units of the scene. All conditions are optional, so callers name only those that they need.
public partial class KQ_UIBaseEx
{
    private const int AdvRateMAX = 100;

    /// <summary>Returns the unit with this id, or null if there is none or if it belongs to another class.</summary>
    public virtual T? FindUnit<T>(int iInstID)
        where T : KQ_UnitBase => m_dicUNIT.TryGetValue(iInstID, out var vUnit) ? vUnit.OrNull() as T : null;

    /// <summary>Returns true if the unit meets all given conditions.</summary>
    /// <param name="vHost">The unit that asks. Relation and distance are measured from it.</param>
    /// <param name="dicEXCEPT">Units that are left out, by id.</param>
    /// <param name="dicGrabBlends">The unit must be one that can be grabbed with one of these animations.</param>
    /// <param name="iLastHitSKILL">The skill that has hit the unit last. 0 for any.</param>
    /// <param name="iLastHitUNIT">The id of the attacker that has hit the unit last. 0 for any.</param>
    /// <param name="iGroupID">The spawn group of the unit. 0 for any.</param>
    /// <param name="bCheckSpawnGroup">The unit must belong to a spawn group.</param>
    /// <param name="bExceptRelationNone">Leaves out units that are neither friends nor enemies of anybody.</param>
    /// <param name="bCheckAdvRate">
    /// Includes the unit only with the probability of its spawn row (<see cref="KQ_UnitBase.a_iAdvRate"/>).
    /// </param>
    /// <param name="bCanControl">The unit must be one that skills can target now.</param>
    /// <param name="bSquadGate">The unit must be a gate.</param>
    /// <param name="fDistance">The greatest distance from <paramref name="vHost"/>. 0 or less for any.</param>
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
        where T : KQ_UnitBase
    {
        if (!vUnit.Exists() || vUnit is not T)
            return false;

        if (bCheckSpawnGroup && vUnit.a_vSpawnGroup == null)
            return false;

        if (bSquadGate && vUnit.a_vSpawnData?.a_eSquad != KQ_Squad.Gate)
            return false;

        if (bExceptRelationNone && vUnit.a_eRelationType == KQ_RelationType.none)
            return false;

        if (iLastHitSKILL != 0 && iLastHitSKILL != vUnit.a_iLastHitSKILL)
            return false;

        if (iLastHitUNIT != 0 && iLastHitUNIT != vUnit.a_iLastHitUNIT)
            return false;

        if (iGroupID != 0 && iGroupID != vUnit.a_iGroupID)
            return false;

        if (bCanControl && !vUnit.CanBeSkillTarget())
            return false;

        if (bCheckAttackable && !vUnit.CanAttack())
            return false;

        if (bCheckAlive && vUnit.IsDead())
            return false;

        if (eType != KQ_RelationType.all && eType != vUnit.GetRelationType(vHost))
            return false;

        if (dicGrabBlends != null && vUnit.GetAvailGrab(dicGrabBlends, iCountMAX: 1) == null)
            return false;

        if (dicEXCEPT != null && dicEXCEPT.ContainsKey(vUnit.a_iID))
            return false;

        // This draws a random number, and all players in a room must draw the same numbers. So it must stay exactly
        // here, after the conditions above and before the distance.
        if (bCheckAdvRate && !IsDrawnByAdvRate(vUnit))
            return false;

        return IsWithin(vHost, vUnit, fDistance);
    }

    /// <summary>
    /// Returns all units that meet the conditions, in the order in which they have appeared. Returns null if there are
    /// none. See <see cref="FilterUnit"/> for the conditions.
    /// </summary>
    /// <param name="iCountMAX">Ends the search after this number of units. 0 for all.</param>
    /// <param name="bNeedLastHIT">Only units that <paramref name="vHost"/> has just hit with its current skill.</param>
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
        var iLastHitUNIT = 0;
        var iLastHitSKILL = 0;
        if (bNeedLastHIT)
        {
            iLastHitUNIT = vHost.OrNull()?.a_iID ?? 0;
            iLastHitSKILL = vHost.OrNull()?.a_vActiveSkill?.GetHostSkillID() ?? 0;
            if (iLastHitUNIT == 0 || iLastHitSKILL == 0)
                return null;
        }

        // Without a host, there are neither friends nor enemies.
        if (!vHost.Exists())
            eType = KQ_RelationType.all;

        List<T>? vFound = null;
        foreach (var (_, vUnit) in m_dicUNIT)
        {
            var bIsIncluded = FilterUnit<T>(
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
            );
            if (!bIsIncluded)
                continue;

            vFound ??= [];
            vFound.Add((T)vUnit);
            if (vFound.Count == iCountMAX)
                break;
        }

        return vFound;
    }

    /// <summary>
    /// Returns the living units of a spawn group, or null if there are none. Group 0 means all groups, but without
    /// units that are neither friends nor enemies.
    /// </summary>
    public virtual List<T>? GetAliveUnit<T>(int iGroupID)
        where T : KQ_UnitBase =>
        GetUnitList<T>(
            vHost: null,
            iGroupID: iGroupID,
            bCheckAlive: true,
            bCheckSpawnGroup: true,
            bExceptRelationNone: iGroupID == 0
        );

    /// <summary>
    /// Returns true if a spawn group has living units. Group 0 means all groups. Then neutral units don't count,
    /// because nobody has to defeat them.
    /// </summary>
    // PERF: level scripts call this in every frame, so it creates no list.
    public virtual bool ExistsAliveUnit(int iGroupID)
    {
        var bMeansAllGroups = iGroupID == 0;
        foreach (var (_, vUnit) in m_dicUNIT)
        {
            var bIsIncluded = FilterUnit<KQ_UnitBase>(
                vHost: null,
                vUnit,
                iGroupID: iGroupID, // FilterUnit also takes 0 for all groups.
                bCheckAlive: true,
                bCheckSpawnGroup: true,
                bExceptRelationNone: bMeansAllGroups // Leaves out neutral units.
            );
            if (bIsIncluded)
                return true;
        }

        return false;
    }

    private static bool IsDrawnByAdvRate(KQ_UnitBase vUnit) =>
        vUnit.a_iAdvRate >= 1 && KQ_Util.Random(AdvRateMAX) < vUnit.a_iAdvRate;

    private static bool IsWithin(KQ_UnitBase? vHost, KQ_UnitBase vUnit, float fDistance)
    {
        if (fDistance <= 0 || !vHost.Exists())
            return true;

        return Vector3.DistanceSquared(vHost.Owner.Position, vUnit.Owner.Position) <= fDistance * fDistance;
    }
}
