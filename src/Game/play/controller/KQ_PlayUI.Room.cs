namespace Orvane.Game;

// The level script in a room. Its triggers, actions and monsters are first sent to the room, and take effect when the
// room sends them to all clients, including this one.
public partial class KQ_PlayUI
{
    // Monsters that this client has announced and the room has not confirmed yet. Each value sends the announcement
    // again.
    private readonly Dictionary<int, Action> m_dicUnconfirmedSpawns = [];

    // Ids of all spawn rows whose monsters have ever appeared in this room.
    private readonly HashSet<int> m_vAppearedSpawns = [];

    // Registry ids of the monsters that have died here and were removed.
    private readonly HashSet<int> m_vRemovedMonsters = [];

    /// <summary>True if the client is connected to the room and has received its list of objects.</summary>
    internal bool IsInRoom => a_bOBJReady && KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady();

    /// <summary>
    /// Number of spawn rows of some groups whose monsters have ever appeared in this room, whether they still live or
    /// not.
    /// </summary>
    public int CountAppearedSpawns(ReadOnlySpan<int> vGroups)
    {
        var iCount = 0;
        foreach (var iSpawnID in m_vAppearedSpawns)
        {
            var vRow = Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, iSpawnID);
            if (vRow != null && vGroups.Contains(vRow.a_iGroupID))
                iCount++;
        }

        return iCount;
    }

    /// <summary>Called when the room sends a change of a trigger, an action or a monster.</summary>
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

    /// <summary>
    /// Updates a trigger of the level script. While the room still sends its list of objects, removed triggers are
    /// ignored.
    /// </summary>
    public virtual void OnCC_TRIGGER(CC_TRIGGER vMSG, long lNetObjID)
    {
        if (a_bOBJReady || !vMSG.m_bDeleted)
            OnCC_TRIGGER(FindNetObjHOST(lNetObjID), vMSG, KQ_Util.ToObjID(lNetObjID));
    }

    /// <summary>
    /// Starts or updates an action of the level script. While the room still sends its list of objects, removed actions
    /// are ignored.
    /// </summary>
    public virtual void OnCC_ACTION(CC_ACTION vMSG, long lNetObjID)
    {
        if (a_bOBJReady || !vMSG.m_bDeleted)
            OnCC_ACTION(FindNetObjHOST(lNetObjID), vMSG, KQ_Util.ToObjID(lNetObjID), a_bOBJReady);
    }

    /// <summary>
    /// Called when the room sends the state of a monster, which may also be new or removed. All clients get the
    /// message, including the one that has sent it to the room.
    /// </summary>
    public virtual void OnCC_UNIT(CC_UNIT vMSG, long lNetObjID)
    {
        // The room knows the monster now, so this client need not announce it again after a lost connection.
        var iInstID = unchecked((int)lNetObjID);
        m_dicUnconfirmedSpawns.Remove(iInstID);

        // The action that has spawned the monster need not run again, even if the monster is dead.
        m_vAppearedSpawns.Add(vMSG.m_iSpawnID);

        // Heroes have IDs of the same kind. A wrong message must not change or replace a hero.
        var vUnit = FindUnit<KQ_UnitBase>(iInstID).OrNull();
        if (vUnit is KQ_CharacterCtrl)
            return;

        if (vUnit.Exists() && IsSpawnedAgain(vUnit, vMSG))
        {
            vUnit.Remove();
            vUnit = null;
        }

        if (vUnit.Exists())
            UpdateMonster(vUnit, vMSG);
        else
            SpawnNowOrLater(iInstID, vMSG);
    }

    /// <summary>
    /// Handles the state of a monster that is not in the stage. It appears now, or when its delay is over. Does nothing
    /// if it has died already.
    /// </summary>
    private void SpawnNowOrLater(int iInstID, CC_UNIT vMSG)
    {
        if (IsWaitingForDelay(iInstID, vMSG))
        {
            // The monster will appear with this newer state.
            RegSpawnDATA(iInstID, vMSG.m_vDATA);
            return;
        }

        // From now on, the monster does not wait for a delay.
        UnRegSpawnDATA(iInstID);
        var hasDied = vMSG.m_bDeleted || HasDiedHere(iInstID, vMSG);

        // The ID of a monster follows from that of its row in the spawn table. Any other ID is wrong.
        var hasValidID = iInstID == FirstMonsterID + vMSG.m_iSpawnID;
        if (hasValidID && !hasDied)
            SpawnFromRoom(iInstID, vMSG);
    }

    /// <summary>
    /// True if this client already knows the monster, and it still has a delay. For a new monster, the delay begins in
    /// <see cref="SpawnFromRoom"/>.
    /// </summary>
    private bool IsWaitingForDelay(int iInstID, CC_UNIT vMSG) =>
        m_dicSpawnDATA.ContainsKey(iInstID) && !vMSG.m_bDeleted && vMSG.m_fSpawnDELAY > 0;

    /// <summary>
    /// Called when a unit is removed from the stage. Remembers dead monsters, so that the room's list does not bring
    /// them back.
    /// </summary>
    public override void UnRegUNIT(int iInstID)
    {
        if (FindUnit<KQ_UnitBase>(iInstID).OrNull()?.IsDie() == true)
            m_vRemovedMonsters.Add(iInstID);

        base.UnRegUNIT(iInstID);
    }

    /// <summary>
    /// Sends the state of a monster to the room, and remembers the message until the room has confirmed it.
    /// </summary>
    public override void SendCC_UNIT(
        CC_UNIT_DATA? vDATA,
        Vector3 vBasePOS,
        long lUnitID,
        int iSpawnID,
        float fSpawnDELAY,
        bool bDeleted
    )
    {
        Action onSend = () => base.SendCC_UNIT(vDATA, vBasePOS, lUnitID, iSpawnID, fSpawnDELAY, bDeleted);
        m_dicUnconfirmedSpawns[(int)lUnitID] = onSend;
        onSend();
    }

    /// <summary>Called when the stage no longer uses its room.</summary>
    public void OnNetworkClose() => HasLeftRoom = true;

    /// <summary>Waits until a result window is open, and lets it show that the room is lost.</summary>
    public IEnumerator Unconnect()
    {
        while (!a_vResultUI.Exists())
            yield return null;

        a_vResultUI.UnconnectState();
    }

    /// <summary>
    /// True if the monster is dead and was already removed here. The room still lists such a monster if the client that
    /// moved it has left before removing it.
    /// </summary>
    private bool HasDiedHere(int iInstID, CC_UNIT vMSG) =>
        vMSG.m_vDATA.m_iHP <= 0 && m_vRemovedMonsters.Contains(iInstID);

    /// <summary>
    /// True if the message is about a new monster that takes the place of a dead one. Another client may spawn it
    /// before the dead one has disappeared here.
    /// </summary>
    private bool IsSpawnedAgain(KQ_UnitBase vUnit, CC_UNIT vMSG)
    {
        var isDeadMonster = vUnit.a_vSpawnData != null && vUnit.IsDie();
        var isNowAlive = !vMSG.m_bDeleted && vMSG.m_vDATA.m_iHP > 0;
        return isDeadMonster && isNowAlive && (vMSG.IsAnnouncement || !a_bOBJReady);
    }

    /// <summary>Updates or removes a monster as the room says.</summary>
    private void UpdateMonster(KQ_UnitBase vUnit, CC_UNIT vMSG)
    {
        if (vMSG.m_bDeleted)
        {
            RemoveMonster(vUnit);
            return;
        }

        // An announcement is about a new monster. It must not change one that has died here.
        if (vMSG.IsAnnouncement && vUnit.IsDie())
            return;

        ShowOnSharedGauge(vUnit);
        vUnit.OnCC_UNIT_DATA(vMSG.m_vDATA, bCharEnter: false);
    }

    /// <summary>Removes a monster that has left the stage, usually because it was killed.</summary>
    private void RemoveMonster(KQ_UnitBase vUnit)
    {
        // After a lost connection, the room first sends the list of its objects.
        var isListComplete = a_bOBJReady;
        if (isListComplete)
        {
            // Removes the monster at the end of the frame, after the level script has been told.
            vUnit.OnLEAVE(bEnableUI: false);
            return;
        }

        // The monster was killed while this client was disconnected. If it has no health here either, it is about to
        // die by itself, and the level script waits for that. Otherwise, it just disappears.
        var hasBegunToDie = vUnit.IsDead();
        var isAboutToDie = vUnit.HasNoHealth && !hasBegunToDie;
        if (!isAboutToDie)
            vUnit.Remove();
    }

    /// <summary>Bosses can share one gauge on the display. It shows the boss whose state has arrived last.</summary>
    private void ShowOnSharedGauge(KQ_UnitBase vUnit)
    {
        if (vUnit.IsDie() || a_vGamePanel.OrNull() is not { } vPanel)
            return;

        if (vUnit is not { a_vSpawnData: { } vSpawn, a_vUnitBaseDB: { } vDB })
            return;

        if (vPanel.a_strBossNameKey != vDB.a_strNameKey)
            vPanel.ResetUnitGaugeHP(vUnit, vDB.a_strNameKey, vSpawn.a_iGaugeHP);
    }

    /// <summary>
    /// Sends the announcements of monsters again that may have been lost with the connection. Without this, their wave
    /// would never come, and the level would never end.
    /// </summary>
    private void AnnounceSpawnsAgain()
    {
        foreach (var onSend in m_dicUnconfirmedSpawns.Values)
            onSend();
    }

    /// <summary>Spawns a monster that a client has announced, unless the message contains impossible values.</summary>
    private void SpawnFromRoom(int iInstID, CC_UNIT vMSG)
    {
        var vSpawn = Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, vMSG.m_iSpawnID);
        if (vSpawn == null || FindUnitRow(vSpawn) is not { } vRow)
            return;

        var vPOS = new Vector3(vMSG.m_vDATA.m_fPosX, vMSG.m_vDATA.m_fPosY, vMSG.m_vDATA.m_fPosZ);

        // Place to which the monster returns when it has no target.
        var vBasePOS = new Vector3(vMSG.m_fBaseX, vMSG.m_fBaseY, vMSG.m_fBaseZ);
        var isPlausible = KQ_UnitBase.IsPlausible(vPOS) && KQ_UnitBase.IsPlausible(vBasePOS);
        if (!isPlausible || !float.IsFinite(vMSG.m_fSpawnDELAY))
            return;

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
