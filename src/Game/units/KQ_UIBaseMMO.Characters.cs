namespace Orvane.Game;

// The players in the scene, by the id under which the room knows them, and the messages that steer them.
public partial class KQ_UIBaseMMO
{
    protected readonly OrderedDictionary<long, KQ_CharacterCtrl> m_dicCHARs = [];

    /// <summary>The bot that this client plays in a free fight.</summary>
    protected long m_lFreeFightBotID = -1;

    protected byte m_btFreeFightBotTeam = byte.MaxValue;

    protected KQ_FieldPlayerListItemCtrl? m_vTargetCharCtrl;

    /// <summary>The entry of the player whom automatic play hunts.</summary>
    public KQ_FieldPlayerListItemCtrl? a_vTargetCharCtrl => m_vTargetCharCtrl.OrNull();

    /// <summary>The player's own character is among them.</summary>
    public OrderedDictionary<long, KQ_CharacterCtrl> a_vDicCHARs => m_dicCHARs;

    public void ResetTargetCharCtrl(KQ_FieldPlayerListItemCtrl? vEntry)
    {
        m_vMainChar.OrNull()?.ResetAutoNavBASE(vEntry.OrNull()?.a_vCharCtrl);
        m_vTargetCharCtrl = vEntry;
    }

    /// <summary>A stage may impose a core level on every character in it.</summary>
    public virtual void RevCoreLevel(KQ_CharacterDB? vDB) { }

    /// <summary>Host and mercenary skill matter only in a stage.</summary>
    public virtual void RegCHAR(KQ_CharacterCtrl? vChar, long lHostID, bool bMercenarySkill)
    {
        if (vChar.Exists())
            m_dicCHARs[vChar.m_lUnitID] = vChar;
    }

    public virtual void UnRegCHAR(long lUnitID) => m_dicCHARs.Remove(lUnitID);

    public virtual KQ_CharacterCtrl? FindCHAR(long lUnitID) => m_dicCHARs.GetValueOrDefault(lUnitID).OrNull();

    public virtual void RemoveCHAR(long lUnitID, bool bEnableUI)
    {
        if (m_dicCHARs.TryGetValue(lUnitID, out var vChar))
        {
            // Not with the figure, which goes only after the frame: by then the slot may be his again.
            vChar.OrNull()?.EnableUnitUI(bEnableUI, true);
            vChar.OrNull()?.OnLEAVE(bEnableUI);
            UnRegCHAR(lUnitID);
        }
    }

    /// <summary>All but those that this client plays in the room.</summary>
    public virtual void RemoveAllCHAR()
    {
        foreach (var lUnitID in m_dicCHARs.Keys.ToArray())
        {
            if (lUnitID != m_vMainChar.OrNull()?.m_lUnitID && lUnitID != m_lFreeFightBotID)
                RemoveCHAR(lUnitID, false);
        }
    }

    /// <summary>Messages name a character by its unit id, and any other unit by its registry id.</summary>
    public virtual T? FindUNIT<T>(KQ_UnitType eType, long lUnitID)
        where T : KQ_UnitBase =>
        eType == KQ_UnitType.Char ? FindCHAR(lUnitID) as T : FindUnit<T>(unchecked((int)lUnitID));

    public virtual KQ_OBJBase? FindNetObjHOST(KQ_NetOBJType eType, long lHostID) =>
        eType switch
        {
            KQ_NetOBJType.MainUI => this,
            KQ_NetOBJType.Unit => FindUNIT<KQ_UnitBase>(KQ_UnitType.None, lHostID),
            KQ_NetOBJType.Char => FindCHAR(lHostID),
            _ => null,
        };

    public virtual KQ_OBJBase? FindNetObjHOST(long lNetObjID) =>
        FindNetObjHOST((KQ_NetOBJType)KQ_Util.ToNetHostTYPE(lNetObjID), KQ_Util.ToNetHostID(lNetObjID));

    /// <summary>
    /// The others introduce themselves anew, and a revival that was never confirmed is asked for again.
    /// </summary>
    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (vSession.a_eType == GROUP_TYPE.GAME_ROOM)
        {
            RemoveAllCHAR();
            Start(AwaitHost(AsStage is { a_bGameStarted: true } ? SecondsToReturn : SecondsToArrive));
            if (m_vMainChar.OrNull() is { } vChar && vChar.a_iRevival < vChar.a_iNextRevival)
                vChar.OnRevival(false, vChar.Owner.Position, vChar.Owner.Euler, vChar);
        }

        return base.OnSessionLogin(vSession);
    }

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

    public virtual void OnCC_RUN_TO(CC_RUN_TO vMSG)
    {
        if (FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btUnitType, vMSG.m_lUnitID).OrNull() is not { } vUnit)
            return;

        vUnit.m_bRunTO = false;
        vUnit.RevPOS(vMSG.m_fPosX, vMSG.m_fPosY, vMSG.m_fPosZ);
        vUnit.RunTO(FindUNIT<KQ_AnimatableUnit>((KQ_UnitType)vMSG.m_btGoalType, vMSG.m_lGoalID));
    }

    public virtual void OnCC_ACTION(KQ_OBJBase? vHost, CC_ACTION vMSG, int iActionID, bool bDoAction) =>
        ScriptOf(vHost, vMSG.m_bDeleted)
            .OrNull()
            ?.OnCC_ACTION(
                vMSG,
                FindNetObjHOST((KQ_NetOBJType)vMSG.m_btNetHostTYPE, vMSG.m_lNetHostID),
                iActionID,
                bDoAction
            );

    public virtual void OnCC_TRIGGER(KQ_OBJBase? vHost, CC_TRIGGER vMSG, int iTriggerID) =>
        ScriptOf(vHost, vMSG.m_bDeleted).OrNull()?.OnCC_TRIGGER(vMSG, iTriggerID);

    /// <summary>None is made only to hear that something in it has ended.</summary>
    private static KQ_TriggerCtrl? ScriptOf(KQ_OBJBase? vHost, bool bDeleted) =>
        bDeleted ? vHost.OrNull()?.a_vTriggerCtrl : vHost.OrNull()?.InitTriggerCtrl();
}
