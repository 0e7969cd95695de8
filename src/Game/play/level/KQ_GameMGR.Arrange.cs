namespace Orvane.Game;

public partial class KQ_GameMGR
{
    /// <summary>
    /// Links the freshly loaded rows of a level: units to drops and AI sets, triggers to actions, spawn rows to groups.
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

    private void ArrangeTrigger()
    {
        a_vTriggers = null;
        foreach (var vActions in GetRows<KQ_ActionData>(KQ_ChartType.Action).GroupBy(vRow => vRow.a_iTriggerID))
        {
            if (GetData<KQ_TriggerData>(KQ_ChartType.Trigger, vActions.Key) is not { } vTrigger)
                continue;

            vTrigger.a_vActions = [.. vActions];
            foreach (var iTrap in vTrigger.a_dicTRAP.Keys)
                Listen(vTrigger, iTrap);
        }
    }

    // Triggers fire in the order in which the action table first names them.
    private void Listen(KQ_TriggerData vTrigger, int iTrap)
    {
        const int iKinds = (int)KQ_TriggerType.count;
        var vByKind = vTrigger.a_eTrapType switch
        {
            KQ_TrapType.none => a_vTriggers ??= new KQ_TriggerData[iKinds][],
            KQ_TrapType.act => GetData<KQ_ActionData>(KQ_ChartType.Action, iTrap)?.a_vTriggers ??= new KQ_TriggerData[
                iKinds
            ][],
            KQ_TrapType.unit or KQ_TrapType.Tutorial => GetData<KQ_SpawnGroupData>(
                KQ_ChartType.SpawnGroup,
                iTrap
            )?.a_vTriggers ??= new KQ_TriggerData[iKinds][],
            _ => null,
        };
        var iKind = (int)vTrigger.a_eType;
        if (vByKind != null && iKind < iKinds && vByKind[iKind]?.Contains(vTrigger) != true)
            vByKind[iKind] = [.. vByKind[iKind] ?? [], vTrigger];
    }

    private void ArrangeAI()
    {
        var vAIs = GetRows<KQ_AIData>(KQ_ChartType.AI).ToList();
        foreach (var vAI in vAIs)
            vAI.a_vSkill = GetData<KQ_UnitSkillData>(KQ_ChartType.UnitSkill, vAI.a_iSkill);

        // A series step is reached only through the row before it.
        var vOpeners = vAIs.Where(vAI => vAI.a_vSkill is { a_eType: not KQ_SkillType.series });
        foreach (var vSet in vOpeners.GroupBy(vAI => (vAI.a_iUnitID, vAI.a_iSetID)))
            GetData<KQ_UnitData>(KQ_ChartType.Unit, vSet.Key.a_iUnitID)?.a_dicAI[vSet.Key.a_iSetID] = [.. vSet];
    }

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
