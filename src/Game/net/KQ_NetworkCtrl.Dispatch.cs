namespace Orvane.Game;

// Passes each message to the method that receives it. The session of a message is null if it came from a connection
// that has been replaced by a new one.
public partial class KQ_NetworkCtrl
{
    /// <summary>Handles one message or event of a session, on the main thread.</summary>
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
                    // Local events need no receiver, but each message from a server should have one.
                    Log.Warning(
                        $"The message {eID} of the session {vSession?.a_eType} is dropped: nothing " + "receives it."
                    );
                }
                break;
        }
    }

    /// <summary>
    /// Called when a client in the room has changed a shared object, such as a unit or a trigger. Passes the change to
    /// the screen.
    /// </summary>
    public virtual void OnCS_OBJACTION(KQ_Session? vHOST, CPacket vMSG)
    {
        if (vHOST == null)
            return;

        // The message begins with the kind of the change, the object, and the number of this change.
        short sKind = vMSG.GetSubData();
        CS_OBJACTION.GetObj(vMSG, out byte btObjType, out long lObjID, out int nSeq);
        if (MessageTable.ReadWhole(vMSG, new CS_OBJACTION(sKind)) is not { } vAction)
            return;

        // The next action of this client must have a higher number than this one.
        ResetNetSEQ((KQ_NetOBJType)btObjType, lObjID, nSeq);
        CurrentScreen?.OnOBJACTION_MSG(vAction, (CC_PROTOCOL)sKind, (KQ_NetOBJType)btObjType, lObjID);
    }

    public virtual void OnCS_OBJACTIONLIST(KQ_Session? vHOST, CS_OBJACTIONLIST vMSG)
    {
        foreach (var vAction in vMSG.lstObjAction)
            OnCS_OBJACTION(vHOST, vAction);
    }

    /// <summary>Called when the service has accepted or refused the login of a session.</summary>
    public virtual void OnCS_LOGIN_ACK(KQ_Session? vHOST, CS_LOGIN_ACK vMSG)
    {
        if (vHOST == null)
            return;

        if (vMSG.nResult != 0)
        {
            OnLoginError(vHOST, vMSG.nResult);
            if (KQ_Session.EndsAllSessions(vMSG.nResult))
                CloseAllSession();

            return;
        }

        // The client has closed the session before this reply arrived. The other sessions must not connect after it.
        if (vHOST.GetSockError() == SOCK_ERROR.SELF)
            return;

        // Identifies this client in the following logins. Another device with the same account has another number.
        m_lClientSeqNo = vMSG.lSeqNo;

        // The guild may have changed while its chat was disconnected.
        CatchUpWithGuild(vHOST);
        OnLogin(vHOST, vMSG.nGroupID, vMSG.btTeam);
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

    /// <summary>Called when the room wants to know the hero's class, experience and rating.</summary>
    public virtual void OnCS_CHARINFO_ACK(KQ_Session? vHOST, CS_CHARINFO_ACK vMSG) => vHOST?.SendCS_CHARINFO_REQ();

    public virtual void OnCS_FRIENDINSQUARE_ACK(KQ_Session? vHOST, CS_FRIENDINSQUARE_ACK vMSG) => Log.Info("Obsolete");

    /// <summary>Does nothing, because no screen sends the request for this reply.</summary>
    public virtual void OnCS_GUILDMEMBERCON_ACK(KQ_Session? vHOST, CS_GUILDMEMBERCON_ACK vMSG) { }

    /// <summary>Called when another client has sent a message to the whole room. Passes it to the screen.</summary>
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
