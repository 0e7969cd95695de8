namespace Orvane.Game;

public partial class KQ_GameMGR
{
    private const int TriggerTypeCount = (int)KQ_TriggerType.count;

    /// <summary>
    /// Connects the rows of a newly loaded level with each other: units with their drops and AI, triggers with actions,
    /// and spawn groups with their rows.
    /// </summary>
    public void ArrangeLevel()
    {
        ArrangeUnitData();
        ArrangeTrigger();
        ArrangeAI();
        ArrangeSpawn();
    }

    private void ArrangeUnitData()
    {
        foreach (var vUnit in GetRows<KQ_UnitData>(KQ_ChartType.Unit))
            vUnit.ArrangeData();
    }

    /// <summary>
    /// Gives each trigger its actions, and registers it at its traps. A trap is what can cause a trigger: a spawn
    /// group, an action or the level itself. For example, the death of a spawn group can cause a trigger whose action
    /// opens a gate.
    /// </summary>
    private void ArrangeTrigger()
    {
        // Forgets the triggers that the last level itself could cause. RegisterTrigger creates the array again.
        a_vTriggers = null;
        foreach (var vActions in GetRows<KQ_ActionData>(KQ_ChartType.Action).GroupBy(vRow => vRow.a_iTriggerID))
        {
            if (GetData<KQ_TriggerData>(KQ_ChartType.Trigger, vActions.Key) is not { } vTrigger)
                continue;

            vTrigger.a_vActions = [.. vActions];
            foreach (var iTrap in vTrigger.a_dicTRAP.Keys)
                RegisterTrigger(vTrigger, iTrap);
        }
    }

    /// <summary>
    /// Adds a trigger to the list of the level, the action or the spawn group that can cause it. Triggers fire in the
    /// order in which the action table first names them.
    /// </summary>
    /// <param name="iTrap">Id of the action or spawn group. Ignored for triggers of the level.</param>
    private void RegisterTrigger(KQ_TriggerData vTrigger, int iTrap)
    {
        var iType = (int)vTrigger.a_eType;
        if (iType >= TriggerTypeCount || GetTriggerLists(vTrigger.a_eTrapType, iTrap) is not { } vLists)
            return;

        var vTriggers = vLists[iType] ?? [];
        if (!vTriggers.Contains(vTrigger))
            vLists[iType] = [.. vTriggers, vTrigger];
    }

    /// <summary>
    /// Returns the triggers that the level, an action or a spawn group can cause. The array has one list for each
    /// <see cref="KQ_TriggerType"/>, and is created if necessary. Returns null if there is no such action or group.
    /// </summary>
    /// <param name="iTrap">ID of the action or the spawn group.</param>
    private KQ_TriggerData[]?[]? GetTriggerLists(KQ_TrapType eTrapType, int iTrap)
    {
        switch (eTrapType)
        {
            // The level itself causes these triggers.
            case KQ_TrapType.none:
                return a_vTriggers ??= CreateLists();

            case KQ_TrapType.act:
                var vAction = GetData<KQ_ActionData>(KQ_ChartType.Action, iTrap);
                return vAction?.a_vTriggers ??= CreateLists();

            // The triggers of the tutorial also belong to spawn groups.
            case KQ_TrapType.unit:
            case KQ_TrapType.Tutorial:
                var vGroup = GetData<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup, iTrap);
                return vGroup?.a_vTriggers ??= CreateLists();

            default:
                return null;
        }

        static KQ_TriggerData[]?[] CreateLists() => new KQ_TriggerData[TriggerTypeCount][];
    }

    /// <summary>Gives each AI rule its skill, and each unit its sets of AI rules.</summary>
    private void ArrangeAI()
    {
        var vRules = GetRows<KQ_AIData>(KQ_ChartType.AI).ToList();
        foreach (var vRule in vRules)
            vRule.a_vSkill = GetData<KQ_UnitSkillData>(KQ_ChartType.UnitSkill, vRule.a_iSkill);

        // A unit never chooses the later skills of a series, because they follow the first one by themselves.
        var vChoices = vRules.Where(vRule => vRule.a_vSkill is { a_eType: not KQ_SkillType.series });
        foreach (var vSet in vChoices.GroupBy(vRule => (vRule.a_iUnitID, vRule.a_iSetID)))
        {
            var vUnit = GetData<KQ_UnitData>(KQ_ChartType.Unit, vSet.Key.a_iUnitID);
            vUnit?.a_dicAI[vSet.Key.a_iSetID] = [.. vSet];
        }
    }

    /// <summary>Connects each spawn group with its rows.</summary>
    private void ArrangeSpawn()
    {
        foreach (var vRows in GetRows<KQ_SpawnData>(KQ_ChartType.Spawn).GroupBy(vRow => vRow.a_iGroupID))
        {
            var vGroup = GetData<KQ_SpawnGroupData>(KQ_ChartType.SpawnGroup, vRows.Key);
            vGroup?.a_vSpawnData = [.. vRows];
            foreach (var vRow in vRows)
                vRow.a_vSpawnGroup = vGroup;
        }
    }
}
