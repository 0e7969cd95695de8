namespace Orvane.Game;

/// <summary>
/// The live triggers and actions of one object. In a room, what is dropped stays until its removal record comes back.
/// </summary>
public partial class KQ_TriggerCtrl : KQ_Component
{
    private readonly OrderedDictionary<int, KQ_TriggerBase> m_dicTRIGGER = [];
    private readonly OrderedDictionary<int, KQ_ActionBase> m_dicACTION = [];

    // Actions start and drop others while they are walked. The list is kept, so that copying makes no garbage.
    private readonly List<KeyValuePair<int, KQ_ActionBase>> m_vWalk = [];
    private KQ_OBJBase? m_vHost;

    [NotContent]
    public KQ_OBJBase? a_vHost
    {
        get => m_vHost.OrNull();
        set => m_vHost = value;
    }

    /// <summary>None unless the host is shared and this client speaks for it.</summary>
    private KQ_Session? MirrorRoom =>
        a_vHost.OrNull() switch
        {
            { a_eNetHostTYPE: KQ_NetOBJType.MainUI or KQ_NetOBJType.Unit } => RoomSession,
            KQ_UnitBase { a_eNetHostTYPE: KQ_NetOBJType.Char } vCharacter when !vCharacter.CanREV() => RoomSession,
            _ => null,
        };

    /// <summary>Counts a hit, and starts those actions of a completed trigger that are not running.</summary>
    public virtual void Invoke(KQ_TriggerData? vData, KQ_OBJBase? vHost, int iTrap)
    {
        if (vData == null || GetTRIGGER(vData)?.Invoke(this, vHost, iTrap) != true)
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

    public virtual void ClearTrigger() => Array.ForEach([.. m_dicTRIGGER.Keys], ResetTrigger);

    public virtual void ClearAction() => Array.ForEach([.. m_dicACTION.Keys], ResetAction);

    /// <summary>For a host that leaves: nothing waits for the room's answer.</summary>
    public virtual void ClearALL()
    {
        ClearTrigger();
        ClearAction();
        Remove();
    }

    /// <summary>Forgets everything and tells nobody.</summary>
    public new void Remove()
    {
        m_dicTRIGGER.Clear();
        m_dicACTION.Clear();
    }

    /// <summary>A bundle around the unit's state, with all that is live here.</summary>
    public virtual CC_ENTER ToCC_ENTER(KQ_UnitBase vUnit) =>
        new(vUnit.GetCC_UNIT_DATA())
        {
            m_vTRIGGERs =
            [
                .. m_dicTRIGGER.Select(vLive => new CC_CHAR_TRIGGER(vLive.Value.ToCC_TRIGGER(false))
                {
                    m_iTriggerID = vLive.Key,
                    m_lUnitID = vUnit.m_lUnitID,
                }),
            ],
            m_vACTIONs =
            [
                .. m_dicACTION.Select(vLive => new CC_CHAR_ACTION(vLive.Value.ToCC_ACTION(a_vHost, false))
                {
                    m_iActionID = vLive.Key,
                    m_lUnitID = vUnit.m_lUnitID,
                }),
            ],
        };

    public virtual void OnCC_TRIGGER(CC_TRIGGER vRecord, int iID)
    {
        if (vRecord.m_bDeleted)
            m_dicTRIGGER.Remove(iID);
        else if (KQ_GameMGR.a_inst.GetData<KQ_TriggerData>(KQ_ChartType.Trigger, iID) is { } vData)
            GetTRIGGER(vData)?.OnCC_TRIGGER(vRecord);
    }

    public virtual void OnCC_ACTION(CC_ACTION vRecord, KQ_OBJBase? vHost, int iID, bool bRun)
    {
        if (vRecord.m_bDeleted)
        {
            m_dicACTION.Remove(iID);
        }
        else if (
            KQ_GameMGR.a_inst.GetData<KQ_ActionData>(KQ_ChartType.Action, iID) is { } vData
            && !KQ_ActionBase.IsPrivate(vData)
        )
        {
            GetACTION(vData)?.OnCC_ACTION(vRecord, vHost, bRun);
        }
    }

    /// <summary>For whoever comes back to a room: the level would wait for them for ever.</summary>
    public void RunOrphans()
    {
        foreach (var vAction in m_dicACTION.Values.Where(vAction => vAction.IsOrphaned).ToList())
            vAction.DoAction(a_vHost);
    }

    public virtual void SendCC_TRIGGER(KQ_TriggerBase vTrigger, bool bDeleted)
    {
        if (MirrorRoom is { } vRoom)
        {
            var (iID, vRecord) = (vTrigger.a_vTriggerData.a_iID, vTrigger.ToCC_TRIGGER(bDeleted));
            Mirror(vRoom, vTrigger, iID, vRecord, lUnitID => new CC_CHAR_TRIGGER(vRecord)
            {
                m_iTriggerID = iID,
                m_lUnitID = lUnitID,
            });
        }
    }

    /// <summary>False when there is no room to send it to.</summary>
    public virtual bool SendCC_ACTION(KQ_ActionBase vAction, KQ_OBJBase? vHost, bool bDeleted)
    {
        if (MirrorRoom is not { } vRoom)
            return false;

        SendAction(vRoom, vAction, vAction.ToCC_ACTION(vHost, bDeleted));
        return true;
    }

    public virtual void RemoveCC_TRIGGER(KQ_TriggerBase vTrigger) => SendCC_TRIGGER(vTrigger, bDeleted: true);

    public virtual void RemoveCC_ACTION(KQ_ActionBase vAction) => SendCC_ACTION(vAction, null, bDeleted: true);

    public virtual KQ_TriggerBase? GetTRIGGER(KQ_TriggerData vData)
    {
        if (
            !m_dicTRIGGER.TryGetValue(vData.a_iID, out var vLive)
            && (vLive = KQ_TriggerBase.CreateTrigger(vData)) != null
        )
        {
            m_dicTRIGGER[vData.a_iID] = vLive;
        }

        return vLive;
    }

    public virtual KQ_ActionBase? GetACTION(KQ_ActionData vData)
    {
        if (
            !m_dicACTION.TryGetValue(vData.a_iID, out var vLive)
            && (vLive = KQ_ActionBase.CreateAction(vData, this)) != null
        )
        {
            m_dicACTION[vData.a_iID] = vLive;
        }

        return vLive;
    }

    protected override void OnFrame()
    {
        base.OnFrame();
        m_vWalk.Clear();
        m_vWalk.AddRange(m_dicACTION);
        foreach (var (iID, vAction) in m_vWalk)
        {
            if (m_dicACTION.ContainsKey(iID) && vAction.UpdateAction(a_vHost) && m_dicACTION.Remove(iID))
                RemoveCC_ACTION(vAction);
        }
    }

    private void SendAction(KQ_Session vRoom, KQ_ActionBase vAction, CC_ACTION vRecord)
    {
        var iID = vAction.a_vActionData.a_iID;
        Mirror(vRoom, vAction, iID, vRecord, lUnitID => new CC_CHAR_ACTION(vRecord)
        {
            m_iActionID = iID,
            m_lUnitID = lUnitID,
        });
    }

    // The room keeps the last state of the level and of monsters for those who join later; a character brings its own
    // along.
    private void Mirror(
        KQ_Session vRoom,
        KQ_NetOBJ vOBJ,
        int iID,
        CC_RECORD vRecord,
        Func<long, CC_RECORD> vForCharacter
    )
    {
        var vHost = m_vHost!;
        if (vHost.a_eNetHostTYPE == KQ_NetOBJType.Char)
        {
            vRoom.SendCS_BROADCASTING(EveryoneInRoom, vForCharacter(vHost.a_lNetHostID));
        }
        else
        {
            vRoom.SendCS_OBJACTION(
                vOBJ.a_eNetHostTYPE,
                KQ_Util.ToNetObjID(vHost.a_eNetHostTYPE, vHost.a_lNetHostID, iID),
                vRecord
            );
        }
    }
}
