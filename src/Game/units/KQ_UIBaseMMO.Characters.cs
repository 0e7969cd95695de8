namespace Orvane.Game;

// Heroes of all players in the scene, and the messages that control them.
public partial class KQ_UIBaseMMO
{
    /// <summary>Heroes by their ID in messages. For a player's hero, this is the account number.</summary>
    protected readonly OrderedDictionary<long, KQ_CharacterCtrl> m_dicCHARs = [];

    /// <summary>ID of the bot that this client controls in a free fight. -1 for none.</summary>
    protected long m_lFreeFightBotID = -1;

    protected byte m_btFreeFightBotTeam = byte.MaxValue;

    /// <summary>True if this client controls a bot in a free fight.</summary>
    protected bool HasFreeFightBot => m_btFreeFightBotTeam != byte.MaxValue && m_lFreeFightBotID != -1;

    protected KQ_FieldPlayerListItemCtrl? m_vTargetCharCtrl;

    /// <summary>Entry of the player whom automatic play follows on a field.</summary>
    public KQ_FieldPlayerListItemCtrl? a_vTargetCharCtrl => m_vTargetCharCtrl.OrNull();

    /// <summary>Heroes by their ID in messages, including that of this client's player.</summary>
    public OrderedDictionary<long, KQ_CharacterCtrl> a_vDicCHARs => m_dicCHARs;

    /// <summary>Makes automatic play follow the player of a list entry. Null ends that.</summary>
    public void ResetTargetCharCtrl(KQ_FieldPlayerListItemCtrl? vEntry)
    {
        m_vMainChar.OrNull()?.ResetAutoNavBASE(vEntry.OrNull()?.a_vCharCtrl);
        m_vTargetCharCtrl = vEntry;
    }

    /// <summary>Changes the core level of a hero if the stage prescribes one. Only stages do.</summary>
    public virtual void RevCoreLevel(KQ_CharacterDB? vDB) { }

    /// <summary>Adds a hero to the scene. The last two parameters are only used in stages.</summary>
    /// <param name="lHostID">ID of the player whose mercenary the hero is, or 0.</param>
    /// <param name="bMercenarySkill">True if the mercenary may use its skills.</param>
    public virtual void RegCHAR(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill)
    {
        if (vChar.Exists())
            m_dicCHARs[vChar.m_lUnitID] = vChar;
    }

    public virtual void UnRegCHAR(long lUnitID) => m_dicCHARs.Remove(lUnitID);

    public virtual KQ_CharacterCtrl? FindCHAR(long lUnitID) => m_dicCHARs.GetValueOrDefault(lUnitID).OrNull();

    /// <summary>Removes a hero from the scene.</summary>
    /// <param name="bEnableUI">If true, the panel keeps showing the hero's gauges.</param>
    public virtual void RemoveCHAR(long lUnitID, bool bEnableUI)
    {
        if (!m_dicCHARs.TryGetValue(lUnitID, out var vChar))
            return;

        // The figure is removed at the end of the frame. That would be too late for the gauges, because the same player
        // can have them again by then.
        vChar.OrNull()?.EnableUnitUI(bEnableUI, bDetach: true);
        vChar.OrNull()?.OnLEAVE(bEnableUI);
        UnRegCHAR(lUnitID);
    }

    /// <summary>Removes all heroes that other clients control.</summary>
    public virtual void RemoveAllCHAR()
    {
        foreach (var lUnitID in m_dicCHARs.Keys.ToArray())
        {
            var isOwn = lUnitID == m_vMainChar.OrNull()?.m_lUnitID || lUnitID == m_lFreeFightBotID;
            if (!isOwn)
                RemoveCHAR(lUnitID, bEnableUI: false);
        }
    }

    /// <summary>
    /// Returns the unit with an ID from a message, or null. All units except heroes use their registry ID.
    /// </summary>
    public virtual T? FindUNIT<T>(KQ_UnitType eType, long lUnitID)
        where T : KQ_UnitBase
    {
        if (eType == KQ_UnitType.Char)
            return FindCHAR(lUnitID) as T;

        return FindUnit<T>(unchecked((int)lUnitID));
    }

    /// <summary>Returns the stage or unit to which a trigger or action in a message belongs, or null.</summary>
    public virtual KQ_OBJBase? FindNetObjHOST(KQ_NetOBJType eType, long lHostID) =>
        eType switch
        {
            KQ_NetOBJType.MainUI => this,
            KQ_NetOBJType.Unit => FindUNIT<KQ_UnitBase>(KQ_UnitType.None, lHostID),
            KQ_NetOBJType.Char => FindCHAR(lHostID),
            _ => null,
        };

    public virtual KQ_OBJBase? FindNetObjHOST(long lNetObjID)
    {
        var eType = (KQ_NetOBJType)KQ_Util.ToNetHostTYPE(lNetObjID);
        return FindNetObjHOST(eType, KQ_Util.ToNetHostID(lNetObjID));
    }

    /// <summary>
    /// Called when the client has entered a room, or has returned to it. All other players introduce themselves again,
    /// so their heroes are removed.
    /// </summary>
    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (vSession.a_eType == GROUP_TYPE.GAME_ROOM)
        {
            RemoveAllCHAR();

            // A mercenary only stays with the player who has hired them. That player may still be loading a new stage.
            var hasStarted = AsStage is { a_bGameStarted: true };
            Start(LeaveIfHostIsMissing(hasStarted ? SecondsToReturn : SecondsToArrive));

            // The room's reply to a revival was lost with the connection. OnRevival asks for the revival again.
            if (m_vMainChar.OrNull() is { IsRevivalRequested: true } vHero)
                vHero.OnRevival(isPay: false, vHero.Owner.Position, vHero.Owner.Euler, vHero);
        }

        return base.OnSessionLogin(vSession);
    }

    /// <summary>Handles a message that another client has sent to the room.</summary>
    public override void OnSESSION_MSG(CS_BROADCASTING vRecord, CC_PROTOCOL eKind)
    {
        switch (vRecord.sub)
        {
            case CC_ENTER vMSG:
                OnCC_ENTER(vMSG);
                break;
            case CC_EQUIPITEMINFO vMSG:
                OnCC_EQUIPINFO(vMSG);
                break;
            case CC_JOYCMD vMSG:
                OnCC_JOYCMD(vMSG);
                break;
            case CC_RUN_TO vMSG:
                OnCC_RUN_TO(vMSG);
                break;
            default:
                Mode.OnModeRecord(vRecord.sub);
                base.OnSESSION_MSG(vRecord, eKind);
                break;
        }
    }

    public virtual void OnCC_FIXLOCATION(CC_FIXLOCATION vMSG) =>
        FindCHAR(vMSG.m_lUnitID).OrNull()?.OnCC_FIXLOCATION(vMSG);

    public virtual void OnCC_JOYCMD(CC_JOYCMD vMSG) =>
        FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btUnitTYPE, vMSG.m_lUnitID).OrNull()?.OnCC_JOYCMD(this, vMSG);

    /// <summary>Makes a unit run to another one, after the room has confirmed it.</summary>
    public virtual void OnCC_RUN_TO(CC_RUN_TO vMSG)
    {
        var vUnit = FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btUnitType, vMSG.m_lUnitID).OrNull();
        if (vUnit == null)
            return;

        vUnit.m_bRunTO = false;
        vUnit.RevPOS(vMSG.m_fPosX, vMSG.m_fPosY, vMSG.m_fPosZ);
        vUnit.RunTO(FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btGoalType, vMSG.m_lGoalID));
    }

    /// <summary>Handles the message about an action of a level script.</summary>
    /// <param name="vHost">Stage or unit to which the action belongs.</param>
    /// <param name="bDoAction">False if the action ran before this client entered the room.</param>
    public virtual void OnCC_ACTION(KQ_OBJBase? vHost, CC_ACTION vMSG, int iActionID, bool bDoAction)
    {
        var vActionHost = FindNetObjHOST((KQ_NetOBJType)vMSG.m_btNetHostTYPE, vMSG.m_lNetHostID);
        FindScript(vHost, vMSG.m_bDeleted).OrNull()?.OnCC_ACTION(vMSG, vActionHost, iActionID, bDoAction);
    }

    public virtual void OnCC_TRIGGER(KQ_OBJBase? vHost, CC_TRIGGER vMSG, int iTriggerID) =>
        FindScript(vHost, vMSG.m_bDeleted).OrNull()?.OnCC_TRIGGER(vMSG, iTriggerID);

    /// <summary>
    /// Returns the triggers and actions of a host. They are created if necessary, but not just to delete one.
    /// </summary>
    private static KQ_TriggerCtrl? FindScript(KQ_OBJBase? vHost, bool bDeleted) =>
        bDeleted ? vHost.OrNull()?.a_vTriggerCtrl : vHost.OrNull()?.InitTriggerCtrl();
}
