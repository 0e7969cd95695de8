namespace Orvane.Game;

// The level's script in a room: its triggers, actions and monsters take effect when their records come back.
public partial class KQ_PlayUI
{
    // The spawns that this client has announced and not heard of since.
    private readonly Dictionary<int, Action> m_dicAnnounced = [];

    private readonly HashSet<int> m_vHeardSpawns = [];

    // The monsters whose deaths have been played here to the end.
    private readonly HashSet<int> m_vBuried = [];

    /// <summary>Connected, and told how things stand there.</summary>
    internal bool IsInRoom => a_bOBJReady && KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady();

    /// <summary>
    /// Of how many spawn rows of these groups the room has ever told, whether their monsters live or not.
    /// </summary>
    public int CountHeardOf(ReadOnlySpan<int> vGroups)
    {
        var iCount = 0;
        foreach (var iSpawnID in m_vHeardSpawns)
        {
            iCount +=
                Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, iSpawnID) is { } vRow
                && vGroups.Contains(vRow.a_iGroupID)
                    ? 1
                    : 0;
        }

        return iCount;
    }

    public override void OnOBJACTION_MSG(CS_OBJACTION vRecord, CC_PROTOCOL eKind, KQ_NetOBJType eType, long lObjID)
    {
        switch (vRecord.sub)
        {
            case CC_TRIGGER vMSG:
                OnCC_TRIGGER(vMSG, lObjID);
                break;
            case CC_ACTION vMSG:
                OnCC_ACTION(vMSG, lObjID);
                break;
            case CC_UNIT vMSG:
                OnCC_UNIT(vMSG, lObjID);
                break;
        }
    }

    public virtual void OnCC_TRIGGER(CC_TRIGGER vMSG, long lNetObjID)
    {
        if (a_bOBJReady || !vMSG.m_bDeleted)
            OnCC_TRIGGER(FindNetObjHOST(lNetObjID), vMSG, KQ_Util.ToObjID(lNetObjID));
    }

    public virtual void OnCC_ACTION(CC_ACTION vMSG, long lNetObjID)
    {
        if (a_bOBJReady || !vMSG.m_bDeleted)
            OnCC_ACTION(FindNetObjHOST(lNetObjID), vMSG, KQ_Util.ToObjID(lNetObjID), a_bOBJReady);
    }

    public virtual void OnCC_UNIT(CC_UNIT vMSG, long lNetObjID)
    {
        var iInstID = unchecked((int)lNetObjID);
        var vUnit = FindUnit<KQ_UnitBase>(iInstID).OrNull();
        m_dicAnnounced.Remove(iInstID);
        m_vHeardSpawns.Add(vMSG.m_iSpawnID);

        // Characters have registry ids too, but no such record is ever about one.
        if (vUnit is KQ_CharacterCtrl)
            return;

        // The room passes a living monster on only when it has been spawned anew, which a faster client may do over
        // this one's corpse.
        if (
            vUnit is { a_vSpawnData: not null }
            && vUnit.IsDie()
            && !vMSG.m_bDeleted
            && vMSG.m_vDATA.m_iHP > 0
            && (vMSG.IsAnnouncement || !a_bOBJReady)
        )
        {
            vUnit.Remove();
            vUnit = null;
        }

        if (vUnit.Exists())
        {
            ApplyToUnit(vUnit, vMSG);
        }
        else if (m_dicSpawnDATA.ContainsKey(iInstID) && !vMSG.m_bDeleted && vMSG.m_fSpawnDELAY > 0)
        {
            RegSpawnDATA(iInstID, vMSG.m_vDATA);
        }
        else
        {
            UnRegSpawnDATA(iInstID);
            if (!vMSG.m_bDeleted && iInstID == FirstMonsterID + vMSG.m_iSpawnID && !IsBuried(iInstID, vMSG))
                SpawnAnnounced(iInstID, vMSG);
        }
    }

    public override void UnRegUNIT(int iInstID)
    {
        if (FindUnit<KQ_UnitBase>(iInstID).OrNull()?.IsDie() == true)
            m_vBuried.Add(iInstID);
        base.UnRegUNIT(iInstID);
    }

    public override void SendCC_UNIT(
        CC_UNIT_DATA? vDATA,
        Vector3 vBasePOS,
        long lUnitID,
        int iSpawnID,
        float fSpawnDELAY,
        bool bDeleted
    )
    {
        m_dicAnnounced[(int)lUnitID] = () =>
            base.SendCC_UNIT(vDATA, vBasePOS, lUnitID, iSpawnID, fSpawnDELAY, bDeleted);
        m_dicAnnounced[(int)lUnitID]();
    }

    public void OnNetworkClose() => m_bCannotUseNetOnExitMission = true;

    /// <summary>Lets the result window close the room as soon as there is one.</summary>
    public IEnumerator Unconnect()
    {
        while (!a_vResultUI.Exists())
            yield return null;

        a_vResultUI.UnconnectState();
    }

    /// <summary>
    /// The room keeps a corpse for whoever was away, if its driver has left before he could take it off.
    /// </summary>
    private bool IsBuried(int iInstID, CC_UNIT vMSG) => vMSG.m_vDATA.m_iHP <= 0 && m_vBuried.Contains(iInstID);

    private void ApplyToUnit(KQ_UnitBase vUnit, CC_UNIT vMSG)
    {
        if (vMSG.m_bDeleted && a_bOBJReady)
        {
            vUnit.OnLEAVE(false);
        }
        else if (vMSG.m_bDeleted && vUnit.IsDie() && !vUnit.IsDead())
        {
            // It has fallen while this client was away, and dies by itself: the level waits for that.
        }
        else if (vMSG.m_bDeleted)
        {
            vUnit.Remove();
        }
        else if (!vMSG.IsAnnouncement || !vUnit.IsDie())
        {
            ClaimGauge(vUnit);
            vUnit.OnCC_UNIT_DATA(vMSG.m_vDATA, false);
        }
    }

    // Monsters that share a gauge take it in turns: it shows the one that was heard of last.
    private void ClaimGauge(KQ_UnitBase vUnit)
    {
        if (
            vUnit is { a_vSpawnData: { } vSpawn, a_vUnitBaseDB: { } vDB }
            && !vUnit.IsDie()
            && a_vGamePanel.OrNull() is { } vPanel
            && vPanel.a_strBossNameKey != vDB.a_strNameKey
        )
        {
            vPanel.ResetUnitGaugeHP(vUnit, vDB.a_strNameKey, vSpawn.a_iGaugeHP);
        }
    }

    // A wave whose announcement was lost with the connection would never come, and the level never end.
    private void AnnounceLostSpawns()
    {
        foreach (var vAnnounce in m_dicAnnounced.Values)
            vAnnounce();
    }

    private void SpawnAnnounced(int iInstID, CC_UNIT vMSG)
    {
        var vPOS = new Vector3(vMSG.m_vDATA.m_fPosX, vMSG.m_vDATA.m_fPosY, vMSG.m_vDATA.m_fPosZ);
        var vBasePOS = new Vector3(vMSG.m_fBaseX, vMSG.m_fBaseY, vMSG.m_fBaseZ);
        if (
            Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, vMSG.m_iSpawnID) is { } vSpawn
            && UnitOf(vSpawn) is { } vRow
            && KQ_UnitBase.IsPlausible(vPOS)
            && KQ_UnitBase.IsPlausible(vBasePOS)
            && float.IsFinite(vMSG.m_fSpawnDELAY)
        )
        {
            DoSpawnUnit(
                vSpawn,
                KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(vRow),
                vBasePOS,
                vPOS,
                iInstID,
                vMSG.m_fSpawnDELAY,
                vMSG.m_vDATA
            );
        }
    }
}
