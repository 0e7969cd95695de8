namespace Orvane.Game;

/// <summary>
/// Active triggers and actions of a stage or a unit. In a room, removing one only sends a record. The trigger or action
/// is removed on every client when the record comes back.
/// </summary>
public partial class KQ_TriggerCtrl : KQ_Component
{
    private readonly OrderedDictionary<int, KQ_TriggerBase> m_dicTRIGGER = [];
    private readonly OrderedDictionary<int, KQ_ActionBase> m_dicACTION = [];

    /// <summary>
    /// Copy of the actions for the update in each frame, because actions can start and remove others. PERF: the list is
    /// used again, so that a frame allocates nothing.
    /// </summary>
    private readonly List<KeyValuePair<int, KQ_ActionBase>> m_vActionsToUpdate = [];

    private KQ_OBJBase? m_vHost;

    /// <summary>Stage or unit to which the triggers and actions belong.</summary>
    [NotContent]
    public KQ_OBJBase? a_vHost
    {
        get => m_vHost.OrNull();
        set => m_vHost = value;
    }

    /// <summary>
    /// Room that gets the records of these triggers and actions. Null if the host is not in a room, or if it is a hero
    /// that another client controls.
    /// </summary>
    private KQ_Session? RoomForRecords =>
        a_vHost.OrNull() switch
        {
            { a_eNetHostTYPE: KQ_NetOBJType.MainUI or KQ_NetOBJType.Unit } => RoomSession,
            KQ_UnitBase { a_eNetHostTYPE: KQ_NetOBJType.Char } vHero when !vHero.IsControlledElsewhere => RoomSession,
            _ => null,
        };

    /// <summary>
    /// Counts an event. If the trigger is complete, starts those of its actions that are not active yet.
    /// </summary>
    public virtual void Invoke(KQ_TriggerData? vData, KQ_OBJBase? vHost, int iTrap)
    {
        if (vData == null)
            return;

        var isComplete = GetTRIGGER(vData)?.Invoke(this, vHost, iTrap) == true;
        if (!isComplete)
            return;

        foreach (var vAction in vData.a_vActions ?? [])
        {
            if (!m_dicACTION.ContainsKey(vAction.a_iID))
                GetACTION(vAction)?.Invoke(vHost.OrNull() ?? a_vHost);
        }
    }

    public virtual void ResetTrigger(int iID)
    {
        if (!KQ_UIBase.a_bCanUseNET)
            m_dicTRIGGER.Remove(iID);
        else if (m_dicTRIGGER.TryGetValue(iID, out var vTrigger))
            RemoveCC_TRIGGER(vTrigger);
    }

    public virtual void ResetAction(int iID)
    {
        if (!KQ_UIBase.a_bCanUseNET)
            m_dicACTION.Remove(iID);
        else if (m_dicACTION.TryGetValue(iID, out var vAction))
            RemoveCC_ACTION(vAction);
    }

    public virtual void ClearTrigger()
    {
        foreach (var iID in m_dicTRIGGER.Keys.ToArray())
            ResetTrigger(iID);
    }

    public virtual void ClearAction()
    {
        foreach (var iID in m_dicACTION.Keys.ToArray())
            ResetAction(iID);
    }

    /// <summary>
    /// Removes everything, here and in the room. Used when the host leaves the stage, so nothing waits for the room.
    /// </summary>
    public virtual void ClearALL()
    {
        ClearTrigger();
        ClearAction();
        Remove();
    }

    /// <summary>Removes everything on this client only. The room isn't told.</summary>
    public new void Remove()
    {
        m_dicTRIGGER.Clear();
        m_dicACTION.Clear();
    }

    /// <summary>
    /// Creates the record with which a hero introduces itself to other clients: its state, triggers and actions.
    /// </summary>
    public virtual CC_ENTER ToCC_ENTER(KQ_UnitBase vUnit)
    {
        var lHeroID = vUnit.m_lUnitID;
        return new(vUnit.GetCC_UNIT_DATA())
        {
            m_vTRIGGERs = [.. m_dicTRIGGER.Values.Select(vTrigger => ToHeroRecord(vTrigger, lHeroID, bDeleted: false))],
            m_vACTIONs =
            [
                .. m_dicACTION.Values.Select(vAction => ToHeroRecord(vAction, a_vHost, lHeroID, bDeleted: false)),
            ],
        };
    }

    private static CC_CHAR_TRIGGER ToHeroRecord(KQ_TriggerBase vTrigger, long lHeroID, bool bDeleted) =>
        new(vTrigger.ToCC_TRIGGER(bDeleted)) { m_iTriggerID = vTrigger.a_vTriggerData.a_iID, m_lUnitID = lHeroID };

    private static CC_CHAR_ACTION ToHeroRecord(KQ_ActionBase vAction, KQ_OBJBase? vHost, long lHeroID, bool bDeleted) =>
        new(vAction.ToCC_ACTION(vHost, bDeleted)) { m_iActionID = vAction.a_vActionData.a_iID, m_lUnitID = lHeroID };

    /// <summary>Handles the record of a trigger from the room.</summary>
    public virtual void OnCC_TRIGGER(CC_TRIGGER vRecord, int iID)
    {
        if (vRecord.m_bDeleted)
            m_dicTRIGGER.Remove(iID);
        else if (KQ_GameMGR.a_inst.GetData<KQ_TriggerData>(KQ_ChartType.Trigger, iID) is { } vData)
            GetTRIGGER(vData)?.OnCC_TRIGGER(vRecord);
    }

    /// <summary>Handles the record of an action from the room.</summary>
    /// <param name="bRun">False if the action ran before this client entered the room.</param>
    public virtual void OnCC_ACTION(CC_ACTION vRecord, KQ_OBJBase? vHost, int iID, bool bRun)
    {
        if (vRecord.m_bDeleted)
        {
            m_dicACTION.Remove(iID);
            return;
        }

        var vData = KQ_GameMGR.a_inst.GetData<KQ_ActionData>(KQ_ChartType.Action, iID);
        if (vData != null && !KQ_ActionBase.IsPrivate(vData))
            GetACTION(vData)?.OnCC_ACTION(vRecord, vHost, bRun);
    }

    /// <summary>
    /// Runs the actions that nobody has carried out. Called when this client returns to a room, because the level could
    /// not go on without them.
    /// </summary>
    public void RunOrphans()
    {
        var vOrphans = m_dicACTION.Values.Where(vAction => vAction.IsOrphaned).ToList();
        foreach (var vAction in vOrphans)
            vAction.DoAction(a_vHost);
    }

    /// <summary>Sends the counts of a trigger to the room, or that it has been removed.</summary>
    public virtual void SendCC_TRIGGER(KQ_TriggerBase vTrigger, bool bDeleted)
    {
        if (RoomForRecords is not { } vRoom)
            return;

        if (BelongsToHero)
            SendToMembers(vRoom, ToHeroRecord(vTrigger, HeroID, bDeleted));
        else
            StoreInRoom(vRoom, vTrigger, vTrigger.a_vTriggerData.a_iID, vTrigger.ToCC_TRIGGER(bDeleted));
    }

    /// <summary>
    /// Sends the record that starts an action on all clients, or that removes it (<paramref name="bDeleted"/>). Returns
    /// false if there is no room to send it to.
    /// </summary>
    public virtual bool SendCC_ACTION(KQ_ActionBase vAction, KQ_OBJBase? vHost, bool bDeleted)
    {
        if (RoomForRecords is not { } vRoom)
            return false;

        // The room stores the records of stages and monsters for clients that enter later. Those of a hero need not be
        // stored, because the hero's client sends them to each new client.
        if (BelongsToHero)
            SendToMembers(vRoom, ToHeroRecord(vAction, vHost, HeroID, bDeleted));
        else
            StoreInRoom(vRoom, vAction, vAction.a_vActionData.a_iID, vAction.ToCC_ACTION(vHost, bDeleted));

        return true;
    }

    public virtual void RemoveCC_TRIGGER(KQ_TriggerBase vTrigger) => SendCC_TRIGGER(vTrigger, bDeleted: true);

    public virtual void RemoveCC_ACTION(KQ_ActionBase vAction) => SendCC_ACTION(vAction, vHost: null, bDeleted: true);

    /// <summary>
    /// Returns the active trigger of a table row, and creates it if necessary. Returns null if its type is unknown.
    /// </summary>
    public virtual KQ_TriggerBase? GetTRIGGER(KQ_TriggerData vData)
    {
        if (m_dicTRIGGER.TryGetValue(vData.a_iID, out var vActive))
            return vActive;

        var vNew = KQ_TriggerBase.CreateTrigger(vData);
        if (vNew != null)
            m_dicTRIGGER[vData.a_iID] = vNew;

        return vNew;
    }

    /// <summary>
    /// Returns the active action of a table row, and creates it if necessary. Returns null if its type is unknown.
    /// </summary>
    public virtual KQ_ActionBase? GetACTION(KQ_ActionData vData)
    {
        if (m_dicACTION.TryGetValue(vData.a_iID, out var vActive))
            return vActive;

        var vNew = KQ_ActionBase.CreateAction(vData, this);
        if (vNew != null)
            m_dicACTION[vData.a_iID] = vNew;

        return vNew;
    }

    /// <summary>Updates all active actions, and removes those that have ended.</summary>
    protected override void OnFrame()
    {
        base.OnFrame();
        m_vActionsToUpdate.Clear();
        m_vActionsToUpdate.AddRange(m_dicACTION);
        foreach (var (iID, vAction) in m_vActionsToUpdate)
        {
            // An earlier action in this loop may have removed this one.
            if (!m_dicACTION.ContainsKey(iID))
                continue;

            var hasEnded = vAction.UpdateAction(a_vHost);
            if (hasEnded && m_dicACTION.Remove(iID))
                RemoveCC_ACTION(vAction);
        }
    }

    private bool BelongsToHero => m_vHost!.a_eNetHostTYPE == KQ_NetOBJType.Char;

    private long HeroID => m_vHost!.a_lNetHostID;

    /// <summary>
    /// Sends the record of a hero. The room doesn't keep it, because heroes introduce themselves to clients that enter
    /// later, with all their triggers and actions.
    /// </summary>
    private static void SendToMembers(KQ_Session vRoom, CC_RECORD vRecord) =>
        vRoom.SendCS_BROADCASTING(EveryoneInRoom, vRecord);

    /// <summary>
    /// Sends the record of a stage or a monster. The room keeps the latest one for clients that enter later.
    /// </summary>
    private void StoreInRoom(KQ_Session vRoom, KQ_NetOBJ vOBJ, int iID, CC_RECORD vRecord)
    {
        var vHost = m_vHost!;
        var lNetObjID = KQ_Util.ToNetObjID(vHost.a_eNetHostTYPE, vHost.a_lNetHostID, iID);
        vRoom.SendCS_OBJACTION(vOBJ.a_eNetHostTYPE, lNetObjID, vRecord);
    }
}
