namespace Orvane.Game;

// From a packet to the one operation that receives it. A handler's session is none when the packet came on a replaced
// socket.
public partial class KQ_NetworkCtrl
{
    public virtual void DoSESSION_MSG(CPacket vMSG)
    {
        var vHost = vMSG.SHost;
        var vSession = vHost as KQ_Session;
        var eID = (CS_PROTOCOL)vMSG.GetID();
        switch (eID)
        {
            case (CS_PROTOCOL)LOCAL_EVENT.SESSION_CONNECT:
                OnConnect(vSession);
                break;
            case (CS_PROTOCOL)LOCAL_EVENT.SESSION_CLOSE:
                OnClose(vHost);
                break;
            case CS_PROTOCOL.CS_BROADCASTING:
                OnBroadcast(vSession, vMSG);
                break;
            case CS_PROTOCOL.CS_OBJACTION:
                OnCS_OBJACTION(vSession, vMSG);
                break;
            default:
                if (MessageTable.Find(eID) is { } onReceive)
                {
                    onReceive.Invoke(this, vSession, vMSG);
                }
                else if (!Enum.IsDefined((LOCAL_EVENT)eID))
                {
                    Log.Warning(
                        $"The message {eID} of the session {vSession?.a_eType} is dropped: nothing receives it."
                    );
                }
                break;
        }
    }

    public virtual void OnCS_OBJACTION(KQ_Session? vHOST, CPacket vMSG)
    {
        if (vHOST == null)
            return;
        short sSubID = vMSG.GetSubData();
        CS_OBJACTION.GetObj(vMSG, out byte btObjType, out long lObjID, out int nSeq);
        if (MessageTable.ReadWhole(vMSG, new CS_OBJACTION(sSubID)) is not { } vAction)
            return;
        ResetNetSEQ((KQ_NetOBJType)btObjType, lObjID, nSeq);
        CurrentScreen?.OnOBJACTION_MSG(vAction, (CC_PROTOCOL)sSubID, (KQ_NetOBJType)btObjType, lObjID);
    }

    public virtual void OnCS_OBJACTIONLIST(KQ_Session? vHOST, CS_OBJACTIONLIST vMSG)
    {
        foreach (var vAction in vMSG.lstObjAction)
            OnCS_OBJACTION(vHOST, vAction);
    }

    public virtual void OnCS_LOGIN_ACK(KQ_Session? vHOST, CS_LOGIN_ACK vMSG)
    {
        if (vHOST == null)
            return;
        if (vMSG.nResult != 0)
        {
            OnLoginError(vHOST, vMSG.nResult);
            if (KQ_Session.EndsAllSessions(vMSG.nResult))
                CloseAllSession();
        }
        else if (vHOST.GetSockError() != SOCK_ERROR.SELF)
        {
            // An answer that was still waiting when the session was closed must not start the chain again.
            m_lClientSeqNo = vMSG.lSeqNo;
            CatchUpWithGuild(vHOST);
            OnLogin(vHOST, vMSG.nGroupID, vMSG.btTeam);
        }
    }

    public virtual void OnCS_LEAVE_ACK(KQ_Session? vHOST, CS_LEAVE_ACK vMSG) => vHOST?.OnCS_LEAVE_ACK(vMSG);

    public virtual void OnCS_DEFEND_ACK(KQ_Session? vHOST, CS_DEFEND_ACK vMSG) => vHOST?.OnCS_DEFEND_ACK(vMSG);

    public virtual void OnCS_OBJACT_LIST_ACK(KQ_Session? vHOST, CS_OBJACT_LIST_ACK vMSG) =>
        vHOST?.OnCS_OBJACT_LIST_ACK(vMSG);

    public virtual void OnCS_MAINTAIN_ACK(KQ_Session? vHOST, CS_MAINTAIN_ACK vMSG) => vHOST?.OnCS_MAINTAIN_ACK(vMSG);

    public virtual void OnCS_GAMEROOMLIST_ACK(KQ_Session? vHOST, CS_GAMEROOMLIST_ACK vMSG) =>
        vHOST?.OnCS_GAMEROOMLIST_ACK(vMSG);

    public virtual void OnCS_MONITEMDROP_ACK(KQ_Session? vHOST, CS_MONITEMDROP_ACK vMSG) =>
        vHOST?.OnCS_MONITEMDROP_ACK(vMSG);

    public virtual void OnCS_MONSPAWN_ACK(KQ_Session? vHOST, CS_MONSPAWN_ACK vMSG) => vHOST?.OnCS_MONSPAWN_ACK(vMSG);

    public virtual void OnCS_BOSSSPAWN_ACK(KQ_Session? vHOST, CS_BOSSSPAWN_ACK vMSG) => vHOST?.OnCS_BOSSSPAWN_ACK(vMSG);

    public virtual void OnCS_DEFENDLIST_ACK(KQ_Session? vHOST, CS_DEFENDLIST_ACK vMSG)
    {
        foreach (var vHit in vMSG.lstDefend)
            vHOST?.OnCS_DEFEND_ACK(vHit);
    }

    public virtual void OnCS_ADVERTISEMENT_ACK(KQ_Session? vHOST, CS_ADVERTISEMENT_ACK vMSG) =>
        CurrentScreen?.OnReceiveBMInfoMessage(vMSG);

    public virtual void OnCS_BATTLESCHEDULE_ACK(KQ_Session? vHOST, CS_BATTLESCHEDULE_ACK vMSG)
    {
        if (vHOST != null)
            CurrentScreen?.OnBattleSchedule([.. vMSG.iStart], [.. vMSG.iDuration]);
    }

    public virtual void OnCS_CHARINFO_ACK(KQ_Session? vHOST, CS_CHARINFO_ACK vMSG) => vHOST?.SendCS_CHARINFO_REQ();

    public virtual void OnCS_FRIENDINSQUARE_ACK(KQ_Session? vHOST, CS_FRIENDINSQUARE_ACK vMSG) => Log.Info("Obsolete");

    /// <summary>Answers a request that no screen makes.</summary>
    public virtual void OnCS_GUILDMEMBERCON_ACK(KQ_Session? vHOST, CS_GUILDMEMBERCON_ACK vMSG) { }

    private static void OnBroadcast(KQ_Session? vHOST, CPacket vMSG)
    {
        if (vHOST == null)
            return;
        short sSubID = vMSG.GetSubData();
        vMSG.ReadPreData();
        if (MessageTable.ReadWhole(vMSG, new CS_BROADCASTING(sSubID)) is { } vRecord)
            CurrentScreen?.OnSESSION_MSG(vRecord, (CC_PROTOCOL)sSubID);
    }
}
