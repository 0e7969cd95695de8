namespace Orvane.Game;

// The level's script in a room: its triggers, actions and monsters take effect when their records come back.
public partial class KQ_PlayUI
{
    /// <summary>Play starts, or goes on, once the room has told what stands in it.</summary>
    public override bool OnSessionLogin(KQ_Session vSession)
    {
        if (vSession.a_eType != GROUP_TYPE.GAME_ROOM)
            return true;

        a_vGamePanel.OrNone()?.InitChannelDisplay(a_eStageType);
        vSession.SendCS_OBJACT_LIST_REQ();
        a_bOBJReady = false;
        return true;
    }

    public override void OnCS_OBJACT_LIST_ACK(KQ_Session vSession, CS_OBJACT_LIST_ACK vRecord)
    {
        if (KQ_ResMGR.a_inst.a_vNetworkCtrl.IsReady())
        {
            base.OnSessionLogin(vSession);
            StartGame();
        }

        a_bOBJReady = true;
    }

    public override void OnOBJACTION_MSG(CS_OBJACTION vRecord, CC_PROTOCOL eKind, KQ_NetOBJType eType, long lObjID)
    {
        switch (vRecord.sub)
        {
            case CC_TRIGGER vTrigger when a_bOBJReady || !vTrigger.m_bDeleted:
                OnCC_TRIGGER(FindNetObjHOST(lObjID), vTrigger, KQ_Util.ToObjID(lObjID));
                break;
            case CC_ACTION vAction when a_bOBJReady || !vAction.m_bDeleted:
                OnCC_ACTION(FindNetObjHOST(lObjID), vAction, KQ_Util.ToObjID(lObjID), a_bOBJReady);
                break;
            case CC_UNIT vUnit:
                OnCC_UNIT(vUnit, lObjID);
                break;
        }
    }

    public virtual void OnCC_UNIT(CC_UNIT vMSG, long lNetObjID)
    {
        var iInstID = (int)lNetObjID;
        if (FindUnit<KQ_UnitBase>(iInstID).OrNone() is { } vUnit)
            ApplyToUnit(vUnit, vMSG);
        else if (m_dicSpawnDATA.ContainsKey(iInstID) && !vMSG.m_bDeleted && vMSG.m_fSpawnDELAY > 0)
            RegSpawnDATA(iInstID, vMSG.m_vDATA);
        else if (a_bOBJReady || !vMSG.m_bDeleted)
        {
            UnRegSpawnDATA(iInstID);
            if (!vMSG.m_bDeleted)
                SpawnAnnounced(iInstID, vMSG);
        }
    }

    public void OnNetworkClose() => m_bCannotUseNetOnExitMission = true;

    /// <summary>Lets the result window close the room as soon as there is one.</summary>
    public IEnumerator Unconnect()
    {
        while (!a_vResultUI.Exists())
            yield return null;

        a_vResultUI.UnconnectState();
    }

    private void ApplyToUnit(KQ_UnitBase vUnit, CC_UNIT vMSG)
    {
        if (vMSG.m_bDeleted && a_bOBJReady)
            vUnit.OnLEAVE(false);
        else if (vMSG.m_bDeleted)
            vUnit.Remove();
        else
            vUnit.OnCC_UNIT_DATA(vMSG.m_vDATA, false);
    }

    private void SpawnAnnounced(int iInstID, CC_UNIT vMSG)
    {
        var vPOS = new Vector3(vMSG.m_vDATA.m_fPosX, vMSG.m_vDATA.m_fPosY, vMSG.m_vDATA.m_fPosZ);
        var vBasePOS = new Vector3(vMSG.m_fBaseX, vMSG.m_fBaseY, vMSG.m_fBaseZ);
        if (Level.GetData<KQ_SpawnData>(KQ_ChartType.Spawn, vMSG.m_iSpawnID) is { } vSpawn && UnitOf(vSpawn) is { } vRow
            && float.IsFinite((vPOS + vBasePOS).Length() + vMSG.m_fSpawnDELAY))
            DoSpawnUnit(vSpawn, KQ_UnitBaseDB.CreateUnitBaseDB<KQ_UnitDB>(vRow), vBasePOS, vPOS, iInstID, vMSG.m_fSpawnDELAY, vMSG.m_vDATA);
    }
}
